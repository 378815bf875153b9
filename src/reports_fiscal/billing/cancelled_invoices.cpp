#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/texts/text_lines.h"
#include "orders/usual_ranges.h"
#include "reports_fiscal/billing/billing_reports.h"
#include "reports_fiscal/note_columns.h"

using namespace fiscalReports;
using TznOBRVCL::DTOC;

namespace {

const AmountColumns kColumns = {{1, "@E 9999,999,999.99"},
                                {1, "@E 99,999,999.99"},
                                {1, "@E 99,999,999.99"},
                                {1, "@E 999,999.99"},
                                {1, "@E 9999,999,999.99"}};

struct TFRMRELNOTASCANCELADAS : Report {
    TFRMRELNOTASCANCELADAS()
        : Report(
              {.routine = "REL_NOTASCANCELADAS",
               .title = "RELATÓRIO DE NOTAS FISCAIS CANCELADAS - OUTRAS",
               .caption = "Parâmetros para Relatório de Notas canceladas",
               .width = 130,
               .explanation = {"   Esta função irá emitir um Relatório com as Notas fiscais emitidas",
                               "no período selecionado e depois canceladas, e também com aquelas",
                               "cuja Codificação Fiscal não é base de faturamento.",
                               "   A ordem poderá ser pelo número do Pedido ou da Nota fiscal.",
                               "   Dependendo do período selecionado será considerado o Cadastro de",
                               "Pedidos e também o Cadastro Histórico de Pedidos."},
               .waitMessage = "Aguarde. Emitindo o Relatório de Notas fiscais canceladas/outras...",
               .headings =
                   {"No. do   No. da  Código do  Ven-    Cond.  Data da               Valor dos                                  Frete/     Valor Total",
                    "Pedido   NF/RPS   Cliente   dedor   Pagto  emissão    CFOP       Produtos        I.C.M.S.        I.P.I.     Seguro         da Nota",
                    "------   ------   -------   -----   -----  -------    ----       ---------       --------        ------     ------     -----------"},
               .tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &CONTACLI.table}) {}

    enum Wanted { Cancelled, Others, Both };

    DateRange& period = dates(rangeOfDays("DATAGER", "Data para seleção da Nota", {}));
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    RadioGroup& RADQUALDATAPED = choice("RADQUALDATAPED", "Data", {"da Emissão", "do Cancelamento"});
    RadioGroup& RADORDEMEMISSAO =
        choice("RADORDEMEMISSAO", "Ordem de emissão", {"No. do Pedido", "No. da Nota Fiscal"});
    RadioGroup& RADSITUAPED =
        choice("RADSITUAPED", "Nota a ser considerada", {"Canceladas", "Outras", "Ambas"});
    QCheckBox& CHKLISTACLI = option("CHKLISTACLI", "Lista dados dos Clientes com cada nota fiscal ?");

    GroupBreaks byMonth;
    CustomersOfNotes customersOfNotes;
    Totals incoming, outgoing;

    bool isByIssue() const { return RADQUALDATAPED.index() == 0; }
    bool isByNote() const { return RADORDEMEMISSAO.index() == 1; }

    bool isSelected(const Table& note) const {
        const int wanted = RADSITUAPED.index();
        // An order that has yet to be issued is no note.
        const bool isOther = note.text("MATBASFATP") != "+" && note.text("SITUAPED") != "N";
        return ((wanted != Others && isCancelledOrder(note)) || (wanted != Cancelled && isOther)) &&
               note.text("EMITENFPED") != "M" && salesmen.contains(note.text("CODVENPED"));
    }

    void printNote(const Table& note) {
        if (isByNote() && isByIssue() && byMonth.enter({DTOC(note.date("DATCONTPED")).mid(3)}))
            oPRINT.LINHA(1);
        if (CHKLISTACLI.isChecked()) oPRINT.LINHA(1).COLUNA(0, customerWithCity(customersOfNotes.of(note)));
        const QList<double> amounts =
            amountsOf(note, {"VALMATPED", "VALICMPED", "VALIPIPED", "DESPACEPED", "VALCONTPED"});
        oPRINT.LINHA(1)
            .COLUNA(0, note.number("NUMEROPED"), "9999999")
            .COLUNA(2, note.number("NUMNFPED"), kNumber)
            .COLUNA(2, note.text("CODCLIPED"), 10)
            .COLUNA(1, note.text("CODVENPED"), 8)
            .COLUNA(1, note.text("CODTCPPED"), 3)
            .COLUNA(2, note.date("DATCONTPED"))
            .COLUNA(2, note.text("CODFISPED1"), 5);
        printColumns(oPRINT, kColumns, amounts);
        printServiceNote(oPRINT, 2, note);
        if (isCancelledOrder(note))
            oPRINT.TEXTO_COM_CRLF(
                1, oPRINT.COLESQ,
                "Data Cancelamento: " + DTOC(note.date("DATACAN")) + " - Motivo: " +
                    asRunningText(FATUROPE_LEITEM({note.integer("NUMEROPED"), opeMOTIVOdoCANCELAMENTO})));
        (ABREFLAG(note, flg07TIPONFPED) == "S" ? outgoing : incoming).add(amounts);
    }

    void list() override {
        constexpr const char* kWanted[] = {"Notas Canceladas", "Notas: Outras", "Notas Canceladas/Outras"};
        showSelection(isByNote() ? "Ordem: No. da Nota" : "Ordem: No. do Pedido",
                      kWanted[RADSITUAPED.index()]);
        oPRINT.TITESQ_MONTA_GERAL(isByIssue() ? "Data emissão da Nota" : "Data cancelamento da Nota",
                                  period.from, period.to);
        showSelection(salesmen);
        SortedRecords notes;
        // A note that was cancelled later may be in the history already.
        OrdersOfPeriod orders(isByIssue() ? period.from : QDate(),
                              within(isByIssue() ? "DATCONTPED" : "DATACAN", period));
        const bool isRead = forEach(orders, [&](Table& note) {
            if (isSelected(note))
                notes.add(note, isByNote() ? keyByNumber(note) : note.evaluate("STR( NUMEROPED, 7 )"));
        });
        if (!isRead || notes.size() == 0 || !forEach(notes, [this](const Table& note) { printNote(note); }))
            return;
        printColumns(oPRINT.LINHA(2).COLUNA(31, "Total do Período - Entrada: "), kColumns, incoming);
        printColumns(oPRINT.LINHA(1).COLUNA(31, "                     Saída: "), kColumns, outgoing);
    }
};

}  // namespace

void REL_NOTASCANCELADAS() {
    TFRMRELNOTASCANCELADAS().run();
}
