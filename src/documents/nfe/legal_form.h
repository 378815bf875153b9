// The look of the printouts of electronic documents: rows of captioned boxes across an upright A4 sheet, in
// Times.
#pragma once

#include "platform/pages/page_document.h"

// Filled from top to bottom. All in millimetres.
class LegalForm {
  public:
    static constexpr double kLeft = 6, kWidth = 198, kTop = 6, kBottom = 288;
    static constexpr double kRowHeight = 7.4, kTitleHeight = 4, kPadding = 0.8;

    explicit LegalForm(Page& sheet) : page(sheet) {}

    struct Field {
        double width;  // 0: what the others leave
        QString caption, value;
        Qt::Alignment alignment = Qt::AlignLeft;
        bool isBold = false;
    };
    void title(const QString& text);
    void row(const QList<Field>& fields);
    void field(const QRectF& area, const Field& field);
    // The next piece of the sheet.
    QRectF take(double height);

    // Nothing is ever cut: a text that is too long for its place gets smaller letters, and further lines
    // where there is room for them.
    void fit(const QRectF& area, const QString& text, PageFont font, Qt::Alignment alignment);
    // Lines below a top left corner.
    void lines(QPointF corner, const QStringList& texts, const PageFont& font);
    // Code 128 C with its white margins.
    void accessKeyBars(const QRectF& area, const QString& key);
    void footer(const QString& system);

    static PageFont font(double points, bool isBold = false) {
        return {points, PageFont::Family::Serif, isBold};
    }

    Page& page;
    double y = kTop;
};
