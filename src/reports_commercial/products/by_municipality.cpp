#include <map>

#include "framework/reports/report.h"
#include "framework/tables/table_groups.h"
#include "orders/billed_notes.h"
#include "orders/record/item_scan.h"
#include "orders/usual_ranges.h"
#include "parties/places/municipalities.h"
#include "reports_commercial/products/product_reports.h"
#include "reports_commercial/products/sold_item.h"

namespace {

struct TFRMRELPRODUTOporMUNICIPIO : Report {
    TFRMRELPRODUTOporMUNICIPIO()
        : Report(
              {.routine = "REL_PRODUTOporMUNICIPIO",
               .title = "RELATÓRIO DE PRODUTOS POR MUNICÍPIOS",
               .caption = "Parâmetros para Relatório de produtos por Municípios",
               .width = 112,
               .explanation = explanationOfSoldProducts(
                   {"   Opcionalmente poderão ser listados os dados correspondentes as",
                    "Notas fiscais nas quais os produtos deram saida."}),
               .waitMessage = "Aguarde. Emitindo o Relatório de Produtos por Município...",
               .headings =
                   {"No. da    Data da             Código do         Quan-                     Valor total                  Movimenta",
                    "NF/RPS    emissão   CFOP       cliente         tidade   Valor unitário    do  produto  Valor do IPI    Estoque ?",
                    "-------   -------   ----       -------         ------   --------------    -----------  ------------    ---------"},
               .tables = FATURPED_ARQUIVOS() + Tables{&DMARQUIVOS.TBARQINS, &CONTACLI.table, &ESTOQMAT.table,
                                                      &LIVROEST.table, &LIVROFIS.table}}) {
        CONTAMUN.offerIn(*this, TXTCIDADECLI);
    }

    DateRange& period = dates(rangeOfIssueDays("Data da emissão"));
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    TextRange& products = codes(rangeOfProducts("CODMATPEM"), ESTOQMAT);
    LineEdit& TXTESTADOCLI = code("TXTESTADOCLI", "Estado", LIVROEST);
    LineEdit& TXTCIDADECLI = single("TXTCIDADECLI", "Município", *new LineEdit(25));
    QCheckBox& CHKLISTANOTA = option("CHKLISTANOTA", "Lista as notas fiscais juntamente com  o Produto ?");

    SoldItem::Texts itemTexts;
    SharedTexts states{2}, cities;
    // By product and place, then by note and order: notes of different series may have one number.
    std::map<std::tuple<SharedText, SharedText, SharedText, int, int>, SoldItem> rows;

    void collect(const Table& note) {
        if (!salesmen.contains(note.text("CODVENPED")) || !LIVROFIS.seek({note.text("CODFISPED1")}) ||
            !CONTACLI.seek({note.text("CODCLIPED")}))
            return;
        const QString state = CONTACLI.table.text("ESTADOCLI"), city = CONTACLI.table.text("CIDADECLI");
        const auto takes = [](const LineEdit& edit, const QString& value) {
            return edit.text().trimmed().isEmpty() || edit.text().trimmed() == value;
        };
        if (!takes(TXTESTADOCLI, state) || !takes(TXTCIDADECLI, city)) return;
        const int order = note.integer("NUMEROPED");
        const QString cfop = billedCfopOf(note);
        forEachItem(order, "M", [&](const Table& line) {
            if (!isSold(line) || !products.contains(line.text("CODMATPEM"))) return;
            const SoldItem item(note, cfop, line, itemTexts);
            const auto [row, isNew] = rows.try_emplace(
                {item.product, states.of(state), cities.of(city), item.noteNumber, order}, item);
            if (!isNew) row->second.add(item);
        });
    }

    // A large quantity pushes its caption to the left, so that all sums stay under their columns.
    void printTotal(const QString& caption, const Totals& totals) {
        oPRINT.LINHA(2)
            .COLUNA(0, (caption + ": " + numberInColumn(totals[0], "@E 99,999.9999")).rightJustified(53))
            .COLUNA(3, totals[1], "@E 999,999,999.99")
            .COLUNA(1, totals[2], "@E 999,999,999.99")
            .COLUNA(1, totals[3], "@E 99,999,999.99");
    }

    GroupBreaks::Footing footing(const char* caption, int width) {
        return [=, this](const QString& key, const Totals& totals) {
            printTotal(caption + SIS_LEFTF(key, width), totals);
        };
    }

    void printNote(const SoldItem& item) {
        oPRINT.LINHA(1)
            .COLUNA(0, item.noteNumber, "999999")
            .COLUNA(2, item.issued)
            .COLUNA(2, item.cfop.text(), 5)
            .COLUNA(5, item.customer.text(), 11);
        item.printFigures(oPRINT, 4);
    }

    void list() override {
        showSelection(period, products);
        oPRINT.TITESQ_MONTA_GERAL("do estado", TXTESTADOCLI.text());
        oPRINT.TITESQ_MONTA_GERAL("do município", TXTCIDADECLI.text());
        showSelection(salesmen);
        GroupBreaks groups({footing("Total do Produto ", 14), footing("Total do Estado ", 2),
                            footing("Total do Município ", 20)});
        GroupBreaks places;
        const auto print = [&](const auto& entry) {
            const auto& [key, item] = entry;
            const QString &state = std::get<1>(key).text(), &city = std::get<2>(key).text();
            if (groups.enter({item.product.text(), state, city}) && groups.total().count > 0) oPRINT.LINHA(1);
            if (groups.begins(2)) oPRINT.MANTEM_JUNTAS(groups.begins(0) ? 5 : 3);
            if (groups.begins(0))
                oPRINT.LINHA(1).COLUNA(0, "Produto: " + ESTOQMAT.PESQNOME(item.product.text())).LINHA(1);
            if (places.enter({SIS_LEFTF(state, 2) + city}))
                oPRINT.LINHA(1)
                    .COLUNA(0, "Estado: " + LIVROEST.PESQNOME(state) + " - Município: " + city)
                    .LINHA(1);
            if (CHKLISTANOTA.isChecked()) printNote(item);
            groups.add({item.quantity, item.unitValue, item.value, item.ipi});
        };
        if (!forEach(BilledNotes(period), [this](const Table& note) { collect(note); }) ||
            !forEach(rows, print) || wasStopped())
            return;
        groups.end();
        printTotal("Total Geral", groups.total());
    }
};

}  // namespace

void REL_PRODUTOporMUNICIPIO() {
    TFRMRELPRODUTOporMUNICIPIO().run();
}
