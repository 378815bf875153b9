#include "platform/pages/page_font.h"

#include <QFontMetricsF>
#include <QTextLayout>

namespace {

constexpr double kPoint = 25.4 / 72;

QString familyName(PageFont::Family family) {
    switch (family) {
        case PageFont::Family::Serif:
            return QStringLiteral("Liberation Serif");
        case PageFont::Family::Mono:
            return QStringLiteral("Liberation Mono");
        case PageFont::Family::Sans:
            break;
    }
    return QStringLiteral("Liberation Sans");
}

}  // namespace

QFont unscaledFont(const PageFont& font) {
    QFont result(familyName(font.family));
    result.setPixelSize(kUnscaledFontPixels);
    result.setHintingPreference(
        QFont::PreferNoHinting);  // hinted letters change their widths with the output
    result.setStyleStrategy(QFont::PreferAntialias);
    result.setKerning(false);
    result.setBold(font.bold);
    result.setItalic(font.italic);
    result.setUnderline(font.underline);
    return result;
}

double fontScale(const PageFont& font) {
    return font.points * kPoint / kUnscaledFontPixels;
}

double textWidth(const QString& text, const PageFont& font) {
    return QFontMetricsF(unscaledFont(font)).horizontalAdvance(text) * fontScale(font);
}

double lineHeight(const PageFont& font) {
    return QFontMetricsF(unscaledFont(font)).lineSpacing() * fontScale(font);
}

QStringList wrapText(const QString& text, const PageFont& font, double width) {
    if (text.isEmpty()) return {};
    QStringList lines;
    const QFont unscaled = unscaledFont(font);
    QString paragraphs = text;
    paragraphs.replace("\r\n", "\n").replace('\r', '\n');
    for (const QString& paragraph : paragraphs.split('\n')) {
        QTextLayout layout(paragraph, unscaled);
        QTextOption option;
        option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
        layout.setTextOption(option);
        layout.beginLayout();
        for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
            line.setLineWidth(width / fontScale(font));
            QString piece = paragraph.mid(line.textStart(), line.textLength());
            while (piece.endsWith(' ')) piece.chop(1);
            lines += piece;
        }
        layout.endLayout();
    }
    return lines;
}
