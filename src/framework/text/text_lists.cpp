#include "framework/text/text_lists.h"

QStringList STRINGtoARRAY_COM_DELIMITADOR(const QString& text, QChar delimiter) {
    const QString trimmed = text.trimmed();
    if (trimmed.isEmpty()) return {};
    QStringList pieces = trimmed.split(delimiter);
    for (QString& piece : pieces) piece = piece.trimmed();
    return pieces;
}

QStringList STRINGtoARRAY_COM_TAMANHOsemDELIMITADOR(const QString& text) {
    constexpr int length = 40;
    const QString trimmed = text.trimmed();
    QStringList pieces;
    for (qsizetype i = 0; i < trimmed.size(); i += length) pieces << trimmed.mid(i, length);
    return pieces;
}

QStringList STRINGtoARRAY_COM_TAMANHOeDELIMITADOR(const QString& text, const QString& delimiter, int width) {
    width = qMax(width, 1);
    QStringList lines;
    QString rest = text.trimmed();
    if (rest.isEmpty()) return lines;
    const auto addLine = [&](const QString& line) {
        lines << (line.startsWith(delimiter) ? line.mid(delimiter.size()) : line);
    };

    // A following line starts with the delimiter that it was broken at, which counts for its width.
    while (rest.size() > width) {
        const qsizetype last = rest.lastIndexOf(delimiter, width);
        if (last == 0) {
            rest.remove(0, delimiter.size());
            continue;
        }
        const qsizetype end = last > 0 ? last : qMax(width - 1, 1);
        addLine(rest.left(end));
        rest.remove(0, end);
    }
    addLine(rest);
    return lines;
}

QString ARRAYtoSTRING(const QStringList& texts, const QString& delimiter) {
    QStringList filled = texts;
    filled.removeAll(QString());
    return filled.join(delimiter).trimmed();
}

bool VERIFICA_SEehARRAY(const QString& text, QChar delimiter) {
    return ARRAYtoSTRING(STRINGtoARRAY_COM_DELIMITADOR(text, delimiter), delimiter) == text;
}

int LOCALIZA_STRINGnaMATRIZ(const QStringList& texts, const QString& text) {
    return static_cast<int>(texts.indexOf(text));
}

void OBR_CLASSIFICA_MATRIZ(QStringList& texts) {
    std::sort(texts.begin(), texts.end());
}
