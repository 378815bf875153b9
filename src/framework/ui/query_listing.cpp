#include "framework/ui/query_listing.h"

#include "framework/reports/text_report.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"

namespace {

struct ListedColumn {
    int place;  // in the table
    int width;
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

}  // namespace

void LISTAGEMdaCONSULTA(const Table& table, const QList<GridColumn>& columns) {
    QList<ListedColumn> listed;
    QStringList titles, rules;
    for (const GridColumn& column : columns) {
        const int place = table.columnIndex(column.field);
        if (place < 0) continue;
        const int width = qMax(int(column.title.size()), widthOf(table.columns()[place]));
        listed += {place, width};
        titles += isNumber(table.columns()[place]) ? column.title.rightJustified(width)
                                                   : column.title.leftJustified(width);
        rules += QString(width, '-');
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
            for (int i = 0; i < listed.size(); ++i)
                oPRINT.COLUNA(i ? 2 : 0, valueOf(*records, listed[i]), listed[i].width);
        }
        oPRINT.LINHA(2).COLUNA(0, "Total de Registros: " + TRANSF(oPRINT.KREGLISTADOS, "@T 99,999,999"));
        return true;
    });
}
