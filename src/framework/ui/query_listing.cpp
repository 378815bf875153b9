#include "framework/ui/query_listing.h"

#include "framework/reports/text_report.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"

namespace {

constexpr int kPixelsPerCharacter = 7;

struct ListedColumn {
    int place;  // in the table; -1: what is drawn comes from elsewhere
    int width;
    std::function<void(GridCell& cell)> draw;
};

// Columns of floating numbers do not tell their places; prices and quantities have up to four.
int decimalsOf(const Column& column) {
    const bool isFloating = column.type == ColumnType::Float || column.type == ColumnType::Double;
    return isFloating && !column.decimals ? 4 : column.decimals;
}

// Numbers stand on the right, and their titles with them.
bool isNumber(const Column& column) {
    return !QStringLiteral("CMLDT").contains(QLatin1Char(char(column.type)));
}

// Characters that the longest value takes.
int widthOf(const Column& column) {
    switch (column.type) {
        case ColumnType::Text:
        case ColumnType::Memo:
        case ColumnType::Logical:
            return column.length;
        case ColumnType::Date:
            return 10;
        case ColumnType::DateTime:
            return 16;
        default: {
            const int decimals = decimalsOf(column), fraction = decimals ? decimals + 1 : 0;
            const int digits = column.type == ColumnType::Numeric ? column.length - fraction : 10;
            return digits + (digits - 1) / 3 + fraction;  // with points between the thousands
        }
    }
}

QString valueOf(const Cursor& record, const ListedColumn& listed) {
    const Column& column = record.columns()[listed.place];
    switch (column.type) {
        case ColumnType::Text:
        case ColumnType::Memo:
        case ColumnType::Logical:
            return record.text(listed.place);
        case ColumnType::Date:
            return TznOBRVCL::DtoBRANCO(record.date(listed.place));
        case ColumnType::DateTime:
            return record.value(listed.place).toDateTime().toString("dd/MM/yyyy HH:mm");
        default: {
            const int decimals = decimalsOf(column);
            const QString fraction = decimals ? "." + QString(decimals, '9') : QString();
            return TRANSF(record.number(listed.place), "@T 999,999,999,999" + fraction)
                .rightJustified(listed.width);
        }
    }
}

// What the cell shows of the record on which the table stands.
GridCell drawn(const ListedColumn& listed, const Table& table) {
    GridCell cell = plainCell(table, listed.place);
    listed.draw(cell);
    cell.text = cell.text.trimmed();
    return cell;
}

}  // namespace

void LISTAGEMdaCONSULTA(Table& table, const QList<GridColumn>& columns) {
    QList<ListedColumn> listed;
    QStringList titles, rules;
    for (const GridColumn& column : columns) {
        ListedColumn& added = listed.emplace_back(table.columnIndex(column.field), 0, column.draw);
        if (added.place < 0 && !added.draw) {
            listed.removeLast();
            continue;
        }
        const int stored = added.place < 0 ? 0 : widthOf(table.columns()[added.place]);
        const int shown = added.draw ? column.width / kPixelsPerCharacter : 0;
        added.width = qMax(int(column.title.size()), qMax(stored, shown));
        const bool standsRight = added.draw ? drawn(added, table).alignment.testFlag(Qt::AlignRight)
                                            : isNumber(table.columns()[added.place]);
        titles +=
            standsRight ? column.title.rightJustified(added.width) : column.title.leftJustified(added.width);
        rules += QString(added.width, '-');
    }

    TznPRINT oPRINT;
    const Printout printout{
        .title = "LISTAGEM DO GRID DA CONSULTA",
        .width = qMax(80, int(titles.join("  ").size())),
        .explanation = {"   Esta função irá emitir uma listagem contendo todos os itens que",
                        "estão aparencendo na tela inicial de consulta. Poderão ser",
                        "selecionados alguns registros conforme os parâmetros disponíveis em",
                        "\"Consulta por: \""},
        .headings = {titles.join("  "), rules.join("  ")}};
    oPRINT.run(printout, [&] {
        // A cursor of its own: the window below goes on showing its rows.
        const auto records = table.newCursor();
        oPRINT.IMPINICIALIZA(int(table.recordCount()), "Aguarde. Imprimindo a listagem de Consulta...");
        oPRINT.TITESQ_INICIALIZA("Arquivo em uso: " + OBTENCAOdoNOMEdoARQUIVO(table));
        for (bool found = records->first(); found && !oPRINT.INTERROMPE_EMISSAO(); found = records->next()) {
            ++oPRINT.KREGLISTADOS;
            oPRINT.LINHA(1);
            for (int i = 0; i < listed.size(); ++i) {
                const int gap = i ? 2 : 0, width = listed[i].width;
                if (!listed[i].draw) {
                    oPRINT.COLUNA(gap, valueOf(*records, listed[i]), width);
                    continue;
                }
                const Position position(table);
                table.goTo(records->recordNumber());
                const GridCell cell = drawn(listed[i], table);
                const bool standsRight = cell.alignment.testFlag(Qt::AlignRight);
                oPRINT.COLUNA(gap, standsRight ? cell.text.rightJustified(width) : cell.text, width);
            }
        }
        oPRINT.LINHA(2).COLUNA(0, "Total de Registros: " + TRANSF(oPRINT.KREGLISTADOS, "@T 99,999,999"));
        return true;
    });
}
