// Official forms of boxes and texts at fixed places, described line by line.
#pragma once

#include "framework/reports/text_report.h"

namespace fiscalReports {

struct FormText {
    int column;
    QString text;
    CellStyles styles = {};
};
struct FormBoxes {  // side by side, from the line down
    QList<int> borders = {};
    int height = 0;
};
struct FormLine {
    int advance;  // lines below the one before
    QList<FormText> texts = {};
    QList<FormBoxes> boxes = {};
};

inline void printForm(TznPRINT& oPRINT, const QList<FormLine>& lines) {
    for (const FormLine& line : lines) {
        oPRINT.INCLINHAsemCABEC(line.advance);
        for (const auto& [borders, height] : line.boxes)
            for (qsizetype i = 1; i < borders.size(); ++i)
                oPRINT.CAIXABOX(0, borders[i - 1], borders[i], height);
        for (const auto& [column, text, styles] : line.texts)
            if (!text.isEmpty()) oPRINT.CHARSAY(column, text, styles);
    }
}

}  // namespace fiscalReports
