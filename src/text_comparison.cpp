// Qt 6.4.2 finds a QString different from an equal literal when one of its accents is followed by sixteen
// plain characters: text == "NÃO CONSEGUIU FAZER". This takes the place of Qt's routine in the whole program;
// it can go when the test TextComparison passes without it.
#include <QString>

int QString::compare_helper(const QChar* data1, qsizetype length1, const char* data2, qsizetype length2,
                            Qt::CaseSensitivity sensitivity) noexcept {
    const QString other = QString::fromUtf8(data2, length2);
    return QStringView(data1, length1).compare(other, sensitivity);
}
