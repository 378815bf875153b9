// Qt 6.4.2 finds a QString different from an equal literal when one of its accents is followed by sixteen
// plain characters: text == "NÃO CONSEGUIU FAZER". This takes the place of Qt's routine in the whole program;
// it can go when the test TextComparison passes without it.
#include <QString>
#include <algorithm>

int QString::compare_helper(const QChar* data1, qsizetype length1, const char* data2, qsizetype length2,
                            Qt::CaseSensitivity sensitivity) noexcept {
    const QByteArrayView other(data2, length2 < 0 ? qsizetype(qstrlen(data2)) : length2);
    const QStringView text(data1, length1);
    const bool isPlain = std::all_of(other.begin(), other.end(), [](char c) { return c >= 0; });
    return isPlain ? text.compare(QLatin1String(other), sensitivity)
                   : text.compare(QString::fromUtf8(other), sensitivity);
}
