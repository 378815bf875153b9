#include "documents/nfe/legal_form.h"

#include <QDateTime>

QRectF LegalForm::take(double height) {
    y += height;
    return {kLeft, y - height, kWidth, height};
}

void LegalForm::title(const QString& text) {
    page.text(take(kTitleHeight).bottomLeft() - QPointF(0, 0.7), text, font(6.5, true));
}

void LegalForm::row(const QList<Field>& fields) {
    double left = kWidth;
    for (const Field& one : fields) left -= one.width;
    QRectF area = take(kRowHeight);
    for (const Field& one : fields) {
        area.setWidth(one.width ? one.width : left);
        field(area, one);
        area.moveLeft(area.right());
    }
}

void LegalForm::field(const QRectF& area, const Field& field) {
    constexpr double captionHeight = 2.6;
    page.box(area);
    const QRectF inside = area.adjusted(kPadding, 0.2, -kPadding, -0.1);
    fit({inside.topLeft(), QSizeF(inside.width(), captionHeight)}, field.caption, font(6), Qt::AlignLeft);
    fit(inside.adjusted(0, captionHeight - 0.2, 0, 0), field.value, font(10, field.isBold), field.alignment);
}

void LegalForm::fit(const QRectF& area, const QString& text, PageFont font, Qt::Alignment alignment) {
    // A number stays in one piece.
    const bool mayBreak = text.contains(' ') || text.contains('\n');
    const auto fits = [&] {
        if (!mayBreak) return textWidth(text, font) < area.width();
        return wrapText(text, font, area.width()).size() * lineHeight(font) <= area.height();
    };
    if (text.isEmpty()) return;
    while (!fits() && font.points > 2) font.points -= 0.25;
    page.textBlock(area, text, font, alignment | Qt::AlignVCenter);
}

void LegalForm::lines(QPointF corner, const QStringList& texts, const PageFont& font) {
    // They fit already: the room is only there so that none is broken or left out.
    page.textBlock({corner, QSizeF(kWidth, kBottom)}, texts.join('\n'), font);
}

void LegalForm::accessKeyBars(const QRectF& area, const QString& key) {
    page.box(area);
    if (!page.barcode(area.adjusted(5, 1.5, -5, -1.5), BarcodeKind::Code128, key))
        fit(area, key, font(8), Qt::AlignHCenter);
}

void LegalForm::footer(const QString& system) {
    const double base = kBottom + 2.5;
    page.text({kLeft, base}, "Impresso em " + QDateTime::currentDateTime().toString("dd/MM/yyyy hh:mm:ss"),
              font(6));
    page.text({kLeft + kWidth, base}, system, font(6), Qt::AlignRight);
}
