#include "company/tax_data.h"
#include "finance/registers/bank_accounts.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/state.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "orders/billed_notes.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_items.h"
#include "orders/texts/text_lines.h"
#include "orders/texts/unit_price.h"
#include "orders/usual_ranges.h"
#include "reports_fiscal/billing/billing_reports.h"
#include "reports_fiscal/note_columns.h"

using namespace fiscalReports;

namespace {

enum Amount { Products, Icms, Ipi, Freight, Total, Services, Inss, Irrf, Iss, Net, Contributions };

QList<double> billedAmounts(const Table& note) {
    return amountsOf(note, {"VALMATPED", "VALICMPED", "VALIPIPED", "DESPACEPED", "VALCONTPED", "VALSERPED",
                            "VRETINSPED", "VRETIRFPED", "VALISSRPED", "VALLIQPED"})
           << note.number("VALRETPIS") + note.number("VALRETFIN") + note.number("VALRETCSO");
}

constexpr const char *kValue = "@E 9999,999,999.99", *kTax = "@E 9999,999.99", *kSmall = "@E 999,999.99";
// A note of goods: what it sells with its four taxes, and then its total and net value.
const AmountColumns kTaxedColumns = {{1, kValue}, {1, kTax}, {1, kTax}, {1, kTax}, {1, kTax}};
const AmountColumns kTotalColumns = {{1, kValue}, {1, "@E 99,999,999.99"}};
// A note of services, behind its total.
const AmountColumns kWithheldColumns = {{1, kSmall}, {1, kSmall}, {1, kSmall}, {1, kSmall}, {1, kValue}};

const QStringList kServiceHeadings = {
    " No. do  No. da   Data da     Data  do   Código do  Cond.   Valor Total  ------------ Valores retidos ------------   Valor liquido",
    " Pedido  NF/RPS   Emissão    Vencimento   Cliente   Pagto     da nota    I.N.S.S.   I.R.R.F.     I.S.S.  Pis/C/Csl     da Nota",
    " ------  ------   -------    ----------  ---------  -----     -------    --------   --------     ------  ---------   -------------"};
const QStringList kGoodsHeadings = {
    "No. do  No. da   Data    Cond.             Produtos/   I.C.M.S./     I.P.I./            frete+Seguro     Valor Total Valor Líquido",
    "Pedido  NF/RPS  Emissão  Pagto CFOP         Serviços    I.N.S.S.    I.R.R.F. Pis/Cof/Csl      I.S.S.       da Nota      da Nota",
    "------  ------  -------  ----- ----       ----------   ---------    -------- -----------      ------     ----------- -------------"};
const char* const kItemHeading =
    "Produto/Depósito   Descrição do produto                      Quantidade  Valor unitário     Valor Total  %/Valor IPI  %/Valor ICMS";

struct NoteOrder {
    const char *title, *key;
};
constexpr NoteOrder kOrders[] = {{"Ordem: No. do Pedido", "STR( NUMEROPED, 7 )"},
                                 {"Ordem: No. da Nota", "STR( NUMNFPED, 9 )"},
                                 {"Ordem: Código cliente", "CODCLIPED+STR( NUMNFPED, 9 )"}};

struct TFRMRELFATURAMENTO : Report {
    TFRMRELFATURAMENTO()
        : Report({.routine = "REL_FATURAMENTO",
                  .title = "RELATÓRIO DO FATURAMENTO",
                  .caption = "Parâmetros para emissão do Relatório do faturamento",
                  .width = 130,
                  .explanation = {"   Esta função irá emitir um Relatório com as Notas fiscais emitidas",
                                  "no período selecionado: nota a nota (analítico) ou somente com o",
                                  "total do período.",
                                  "   Ficam de fora as Notas canceladas e aquelas cuja Codificação",
                                  "Fiscal não é base de faturamento.",
                                  "   Quando o período exigir, o Cadastro Histórico de Pedidos será lido",
                                  "junto com o Cadastro de Pedidos."},
                  .waitMessage = "Aguarde. Emitindo o Relatório de Faturamento...",
                  .tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &CONTACLI.table}) {
        if (!znGERAL.KISTEMNFdePRODUTO) leaveOut(CHKLISTAPRODUTOS);
    }

    DateRange& period = dates(rangeOfIssueDays("Data emissão"));
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    TextRange& cfops = codes(rangeOfCfops("CODFIS"), LIVROFIS);
    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    NumberRange& noteNumbers =
        numbers({"NUMNFPED", "No. da NFeM - RPS", "NÚMERO DA NOTA FISCAL/RPS INICIAL MAIOR QUE NÚMERO FINAL.",
                 "No. da NF/RPS"},
                9);
    LineEdit& TXTCODCCCPED = code("TXTCODCCCPED", "Conta Corrente", CONTACCC);
    RadioGroup& RADTIPOREL = choice("RADTIPOREL", "Tipo de Relatório", {"Analítico", "Só total"});
    RadioGroup& RADORDEMEMISSAO = choice("RADORDEMEMISSAO", "Ordem de emissão",
                                         {"No. do Pedido", "No. da Nota Fiscal", "Código do Cliente"});
    RadioGroup& RADDESTMERPED =
        choice("RADDESTMERPED", "Destino da Mercadoria", {"Consumidor final", "Revenda", "Independente"}, 2);
    QCheckBox& CHKLISTACLIENTES = option("CHKLISTACLIENTES", "Lista dados com cada nota ?");
    QCheckBox& CHKLISTAPRODUTOS = option("CHKLISTAPRODUTOS", "Lista Produtos da Nota Fiscal ?");

    QString KDESTMERPED;  // "D": any
    GroupBreaks byCustomer;
    CustomersOfNotes customersOfNotes;
    // The columns of services have no place for goods and their taxes; those of goods take both.
    bool hasServiceColumns = znGERAL.KISTEMalgumSERVICO;

    bool isSelected(const Table& note) const {
        return isOfAccount(note, TXTCODCCCPED) && salesmen.contains(note.text("CODVENPED")) &&
               customers.contains(note.text("CODCLIPED")) && noteNumbers.contains(note.integer("NUMNFPED")) &&
               cfops.contains(billedCfopOf(note)) &&
               (KDESTMERPED == "D" || ABREFLAG(note, flg02DESTMERPED) == KDESTMERPED);
    }

    void printCustomer(const Table& note) {
        const TmanCONTAAFI customer = customersOfNotes.of(note);
        oPRINT.INICIALIZA_TBDETALHES(" - ");
        for (const QString& text :
             {customerWithCity(customer), TzncnpjieTRATA::CGC_EDITA(customer.campCGCCPFAFI),
              TzncnpjieTRATA::IE_EDITA(customer.campINSCRAFI, customer.campESTADOAFI,
                                       deftamTAMANHO_VARIAVEL)})
            oPRINT.ADDTBDETALHES({}, text.trimmed());
        if (CONTACLI.seek({customer.campCLIFORAFI}))
            oPRINT.ADDTBDETALHES("Grupo", CONTACLI.table.text("GRUPOCLI"));
        oPRINT.IMPRIME_TBDETALHES(1);
    }

    void printItem(const TTKTBPEMSERePRO& item) {
        const QStringList& description = item.PEM_TBDESCRMATSER;
        oPRINT.LINHA(1)
            .COLUNA(0, item.PEM_CODMATPEM, 14)
            .COLUNA(1, item.PEM_CODTDEPEM, 2)
            .COLUNA(2, description.value(0), 40);
        const double price = unitPriceOf(item);
        printColumns(
            oPRINT,
            {{0, "@E 999,999.9999"}, {2, pictureOfUnitPrice(price)}, {2}, {8, "@E 99.99"}, {9, "@E 99.99"}},
            {item.PEM_QTDITEPEM, price, item.PEM_VALITEPEM, item.PEM_ALIQIPIPEM,
             item.PEM_ALIQICMPEM_AliquotaPropria});
        oPRINT.LINHA(1).COLUNA(19, description.value(1), 40);
        printColumns(oPRINT, {{47, kSmall}, {4, kSmall}}, {item.PEM_VALIPIPEM, item.PEM_VALICMPEM});
        if (!description.value(2).isEmpty()) oPRINT.LINHA(1).COLUNA(19, description[2]);
    }

    void printNoteOfGoods(const Table& note, const QList<double>& of) {
        const bool hasGoods = of[Products] != 0, hasServices = of[Services] != 0;
        // What is withheld stands once, with the services, as in the totals.
        const QList<double> goods = {of[Products], of[Icms], of[Ipi], hasServices ? 0 : of[Contributions],
                                     of[Freight]},
                            services = {of[Services], of[Inss], of[Irrf], of[Contributions], of[Iss]};
        oPRINT.COLUNA(1, note.number("NUMNFPED"), kNumber)
            .COLUNA(1, note.date("DATCONTPED"))
            .COLUNA(1, note.text("CODTCPPED"), 3)
            .COLUNA(2, note.isEmpty("CODFISPED1") ? "Serv." : billedCfopOf(note), 5);
        printColumns(oPRINT, kTaxedColumns, hasGoods || !hasServices ? goods : services);
        printColumns(oPRINT, kTotalColumns, {of[Total], of[Net]});
        if (note.text("CONTEUDPED") == "S") {
            // What notes of services among themselves have in columns of their own.
            oPRINT.LINHA(1)
                .COLUNA(8, "Cliente: " + note.text("CODCLIPED").leftJustified(10))
                .COLUNA(1, "Vencimento: " + TznOBRVCL::DTOC(note.date("VECTOPED")));
            printServiceNote(oPRINT, 3, note);
        }
        if (hasGoods && hasServices) {
            oPRINT.LINHA(1).COLUNA(8, note.number("NUMNFEPED"), kNumber).COLUNA(4, "Dados do serviço: ");
            printColumns(oPRINT, kTaxedColumns, services);
        }
        if (hasGoods && CHKLISTAPRODUTOS.isChecked())
            for (const auto& item : FATURPEM_LEITEMdePEDIDOVENDA(note.integer("NUMEROPED"), "M"))
                printItem(item);
    }

    void printNoteOfServices(const Table& note, const QList<double>& of) {
        oPRINT.COLUNA(2, note.number("NUMNFPED"), kNumber)
            .COLUNA(2, note.date("DATCONTPED"))
            .COLUNA(2, note.date("VECTOPED"))
            .COLUNA(2, note.text("CODCLIPED"), 10)
            .COLUNA(1, note.text("CODTCPPED"), 3)
            .COLUNA(0, of[Total], kValue);
        printColumns(oPRINT, kWithheldColumns, {of[Inss], of[Irrf], of[Iss], of[Contributions], of[Net]});
        printServiceNote(oPRINT, 3, note);
    }

    void printNote(const Table& note, const QList<double>& amounts) {
        if (CHKLISTAPRODUTOS.isChecked()) oPRINT.LINHA(1);
        if (CHKLISTACLIENTES.isChecked() && byCustomer.enter({note.text("CODCLIPED")})) printCustomer(note);
        oPRINT.LINHA(1).COLUNA(0, note.number("NUMEROPED"), "9999999");
        if (hasServiceColumns)
            printNoteOfServices(note, amounts);
        else
            printNoteOfGoods(note, amounts);
        const QString remark = asRunningText(
            FATUROPE_LEITEM({note.integer("NUMEROPED"), opeOBSERVACAOdoFISCO}, note.integer("TOTHISTPED")));
        if (!remark.isEmpty()) oPRINT.LINHA(1).COLUNA(0, "Obs.: " + remark.left(120));
    }

    void printTotalsOfServices(const Totals& of) {
        oPRINT.LINHA(2).COLUNA(37, "Total do Período:").COLUNA(1, of[Total], kValue);
        if (std::max({of[Inss], of[Irrf], of[Iss], of[Contributions]}) <= 999999)
            return printColumns(oPRINT, kWithheldColumns,
                                {of[Inss], of[Irrf], of[Iss], of[Contributions], of[Net]});
        // Too wide to stand side by side: every other one goes a line down.
        printColumns(oPRINT, {{8}, {8}, {1, kValue}}, {of[Irrf], of[Contributions], of[Net]});
        printColumns(oPRINT.LINHA(1), {{67}, {8}, {12, kValue}}, {of[Inss], of[Iss], of[Net]});
    }

    void printTotalsOfGoods(const Totals& of) {
        oPRINT.LINHA(2).COLUNA(0, QString("Notas: %1").arg(of.count), 18).COLUNA(0, "Dados do Produto: ");
        printColumns(oPRINT, kTaxedColumns + kTotalColumns,
                     {of[Products], of[Icms], of[Ipi], 0, of[Freight], of[Total], of[Net]});
        const QList<double> services = {of[Services], of[Inss], of[Irrf], of[Contributions], of[Iss]};
        if (services.count(0.0) < services.size())
            printColumns(oPRINT.LINHA(1).COLUNA(18, "Dados do Serviço: "), kTaxedColumns, services);
    }

    void list() override {
        const NoteOrder& order = kOrders[RADORDEMEMISSAO.index()];
        KDESTMERPED =
            INS_TRDESTMERxxx(destmerNUMERICOGERALtoCODIGOCLIENTE, {}, RADDESTMERPED.index()).toString();
        showSelection(order.title, period);
        oPRINT.TITESQ_MONTA_GERAL("Conta corrente", TXTCODCCCPED.text());
        showSelection(salesmen, customers, cfops, noteNumbers);
        if (KDESTMERPED != "D")
            showSelection("Destino: " +
                          INS_TRDESTMERxxx(destmerCODIGOVARIADOtoTEXTO, KDESTMERPED).toString());

        SortedRecords notes;
        const bool isRead =
            forEach(BilledNotes(period, {within("CODCLIPED", customers), within("NUMNFPED", noteNumbers)}),
                    [&](Table& note) {
                        if (!isSelected(note)) return;
                        notes.add(note, note.evaluate(order.key));
                        if (note.text("CONTEUDPED") != "S") hasServiceColumns = false;
                    });
        if (!isRead) return;
        for (const QString& heading : hasServiceColumns ? kServiceHeadings : kGoodsHeadings)
            oPRINT.ADDCAB(heading);
        if (CHKLISTAPRODUTOS.isChecked() && !hasServiceColumns) oPRINT.ADDCAB(kItemHeading);
        Totals totals;
        const auto take = [&](const Table& note) {
            const QList<double> amounts = billedAmounts(note);
            if (RADTIPOREL.index() == 0) printNote(note, amounts);
            totals.add(amounts);
        };
        if (!forEach(notes, take)) return;
        if (hasServiceColumns)
            printTotalsOfServices(totals);
        else
            printTotalsOfGoods(totals);
    }
};

}  // namespace

void REL_FATURAMENTO() {
    TFRMRELFATURAMENTO().run();
}
