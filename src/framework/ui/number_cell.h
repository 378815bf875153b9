// A column of a grid that shows its number in a picture: {"Preço", "PRECO", 100, inPicture(prices, "PRECO",
// ...)}.
#pragma once

#include "framework/text/numbers.h"
#include "platform/ui/table_page.h"

inline std::function<void(GridCell&)> inPicture(const Table& table, const char* column, const char* picture) {
    return [&table, column, picture](GridCell& cell) {
        cell.text = TRANSF(table.number(column), picture).trimmed();
        cell.alignment = Qt::AlignRight;
    };
}
