#include <algorithm>
#include <deque>
#include <ranges>

#include "framework/codes/registration_numbers.h"
#include "framework/reports/report.h"
#include "framework/tables/table_groups.h"
#include "orders/billed_notes.h"
#include "orders/record/item_scan.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/products/product_reports.h"
#include "reports_commercial/products/sold_item.h"

namespace {

const char* const kMoney = "@E 999,999,999.99";

struct TFRMRELDESTINOMATERIAIS : Report {
    TFRMRELDESTINOMATERIAIS()
        : Report(
              {.routine = "REL_DESTINOMATERIAIS",
               .title = "RELATÓRIO DE DESTINO DOS PRODUTOS POR CNPJ",
               .caption = "Parâmetros para Relatório de Destino dos Produtos",
               .width = 130,
               .explanation = {"   Esta função irá emitir um Relatório considerando as Notas",
                               "emitidas no período selecionado para o processamento. As Notas que",
                               "eventualmente foram canceladas, não serão aqui consideradas.",
                               "   O objetivo deste relatório é apresentar todos os produtos",
                               "faturados pela empresa para quais clientes foram destinados,",
                               "apresentando os respectivos CNPJs e endereços de cada um deles.",
                               "   Parte do pressuposto que poderão existir vários clientes",
                               "cadastrados com o mesmo CNPJ, embora com códigos de clientes", "distintos.",
                               "   Dependendo do período solicitado será utilizado também o Cadastro",
                               "Histórico, além do Cadastro principal."},
               .waitMessage = "Aguarde. Emitindo o Relatório de destino dos produtos por CNPJ...",
               .headings =
                   {"No. da    Data da     Data do             Valor total             Quan-                     Valor total                  Movimenta",
                    "NF/RPS    emissão      Vecto    CFOP        da Nota     Dep.     tidade   Valor unitário    do produto    Valor do IPI   Estoque ?",
                    "-------   -------      -----    ----        -------     ----     ------   --------------    -----------   ------------   ---------"},
               .tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &CONTACLI.table << &ESTOQMAT.table}) {
        lookUp(TXTCNPJCLI, [this] { CONTACLI.MANUT(&TXTCNPJCLI, "CGCCLI"); });
    }

    DateRange& period = dates(rangeOfIssueDays("Data emissão"));
    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    TextRange& cfops = codes(rangeOfCfops("CODFIS"), LIVROFIS);
    TextRange& products = codes(rangeOfProducts("CODMATPEM"), ESTOQMAT);
    LineEdit& TXTCNPJCLI = single("TXTCNPJCLI", "CNPJ do cliente", *new LineEdit(40));

    struct Row {
        SoldItem item;
        SharedText cnpj, deposit;
        QDate due;
        double totalOfNote;
        bool isFirstOfNote;  // of its selected items: the sums take the note's total once

        auto key() const { return std::tuple(cnpj, item.customer, item.product, item.issued.toJulianDay()); }
        bool operator<(const Row& other) const { return key() < other.key(); }
    };
    SoldItem::Texts itemTexts;
    SharedTexts cnpjs{14}, deposits;
    std::deque<Row> rows;

    void collect(const Table& note) {
        const QString customer = note.text("CODCLIPED"), cfop = billedCfopOf(note);
        if (!customers.contains(customer) || !cfops.contains(cfop) || !CONTACLI.seek({customer})) return;
        const QString cnpj = CONTACLI.table.text("CGCCLI"), wanted = TXTCNPJCLI.text().trimmed();
        if (!wanted.isEmpty() && wanted != cnpj) return;
        bool isFirst = true;
        forEachItem(note.integer("NUMEROPED"), "M", [&](const Table& line) {
            if (!products.contains(line.text("CODMATPEM"))) return;
            rows.push_back({SoldItem(note, cfop, line, itemTexts), cnpjs.of(cnpj),
                            deposits.of(line.text("CODTDEPEM")), note.date("VECTOPED"),
                            note.number("VALCONTPED"), std::exchange(isFirst, false)});
        });
    }

    void printHeadings(const GroupBreaks& groups, const Row& row) {
        const auto heading = [this](const QString& text) { oPRINT.TEXTO_COM_CRLF(2, oPRINT.COLESQ, text); };
        oPRINT.MANTEM_JUNTAS(4 + 2 * groups.begins(0) + 3 * groups.begins(1));
        const QString name = CONTACLI.PESQNOME(row.item.customer.text());
        const Table& customer = CONTACLI.table;
        if (groups.begins(0))
            heading("CNPJ: " + TzncnpjieTRATA::CGC_EDITA(row.cnpj.text()) +
                    " - Grupo: " + customer.text("GRUPOCLI"));
        if (groups.begins(1))
            heading("Cliente: " + name + " - " + customer.text("ENDERECLI") + "/" +
                    customer.text("CIDADECLI") + "/" + customer.text("ESTADOCLI"));
        const QString& product = row.item.product.text();
        const QString description = ESTOQMAT.seek({product}) ? ESTOQMAT.table.text("DESCRMAT") : QString();
        heading("Produto: " + ESTOQMAT.PESQNOME(product) + " - " + description);
        oPRINT.LINHA(1);
    }

    void printRow(const Row& row) {
        oPRINT.LINHA(1)
            .COLUNA(0, row.item.noteNumber, "999999")
            .COLUNA(2, row.item.issued)
            .COLUNA(2, row.due)
            .COLUNA(2, row.item.cfop.text(), 5)
            .COLUNA(2, row.totalOfNote, kMoney)
            .COLUNA(4, row.deposit.text(), 2);
        row.item.printFigures(oPRINT, 5);
    }

    void printTotal(const QString& caption, const Totals& totals) {
        oPRINT.LINHA(2)
            .COLUNA(0, caption.rightJustified(38))
            .COLUNA(1, totals[0], kMoney)
            .COLUNA(21, totals[1], kMoney)
            .COLUNA(1, totals[2], kMoney)
            .COLUNA(1, totals[3], kMoney);
    }

    void list() override {
        showSelection("Ordem: CNPJ/Código do cliente/Data emissão", period, customers, cfops, products);
        GroupBreaks groups({[this](const QString& cnpj, const Totals& totals) {
                                printTotal("Total do CNPJ " + TzncnpjieTRATA::CGC_EDITA(cnpj) + ":", totals);
                            },
                            nullptr, nullptr});
        // Each row gives up its memory to the pages, which over years need as much again.
        const auto printFirst = [&](size_t) {
            const Row& row = rows.front();
            if (groups.enter({row.cnpj.text(), row.item.customer.text(), row.item.product.text()}))
                printHeadings(groups, row);
            printRow(row);
            groups.add(
                {row.isFirstOfNote ? row.totalOfNote : 0, row.item.unitValue, row.item.value, row.item.ipi});
            rows.pop_front();
        };
        if (!forEach(BilledNotes(period), [this](const Table& note) { collect(note); })) return;
        std::stable_sort(rows.begin(), rows.end());
        if (!forEach(std::views::iota(size_t(0), rows.size()), printFirst)) return;
        end(groups);
        printTotal("Total geral do período: ", groups.total());
    }
};

}  // namespace

void REL_DESTINOMATERIAIS() {
    TFRMRELDESTINOMATERIAIS().run();
}
