#include <QRegularExpression>

#include "billing_tables/services/municipal_services.h"
#include "finance/registers/bank_accounts.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/report.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/calculation/order_values.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_items.h"
#include "orders/texts/text_lines.h"
#include "orders/usual_ranges.h"
#include "parties/areas.h"
#include "products/fiscal/cfop_totals.h"
#include "reports_fiscal/billing/billing_reports.h"
#include "reports_fiscal/note_columns.h"

using namespace fiscalReports;
using TzncnpjieTRATA::IE_EDITA;
using TznOBRVCL::DTOC;

namespace {

// The amounts of a note, and from kFirstTax on those of its line of taxes.
const QList<const char*> kAmounts = {"VALMATPED", "VALSERPED", "VALCONTPED", "VALLIQPED",  "VALICMPED",
                                     "VALSTRPED", "VALIPIPED", "VRETINSPED", "VRETIRFPED", "VALRETPIS",
                                     "VALRETFIN", "VALRETCSO", "VALISSRPED", "DESPACEPED"};
constexpr int kFirstTax = 4, kEnd = 14;
const char* const kTaxHeading =
    "     I.C.M.S.    ICMS - ST       I.P.I.     I.N.S.S.     I.R.R.F.       P.I.S.       COFINS     C.S.S.L.       I.S.S.   Acessórias";
const char* const kTax = "@E 9,999,999.99";

enum Kind { Billed, Cancelled, Incoming, Other, Kinds };

// The word for a note that is not valid; null for one that is.
const char* cancellationOf(const Table& note) {
    const QString situation = note.text("SITUAPED");
    return situation == "C"   ? "Cancelada"
           : situation == "D" ? "Denegada"
           : situation == "I" ? "Inutilizada"
                              : nullptr;
}

std::pair<Kind, const char*> kindOf(const Table& note) {
    if (ABREFLAG(note, flg07TIPONFPED) == "E") return {Incoming, "NF entrada"};
    if (const char* word = cancellationOf(note)) return {Cancelled, word};
    if (note.text("MATBASFATP") == "+") return {Billed, "NF Saida"};
    return {Other, "Outras"};
}

QString customerLine(const TmanCONTAAFI& customer) {
    const QString name = customerWithCity(customer);
    if (customer.campRAZSOCAFI.isEmpty()) return name;
    return name + " - " + TzncnpjieTRATA::CGC_EDITA(customer.campCGCCPFAFI).trimmed() + " / " +
           IE_EDITA(customer.campINSCRAFI, customer.campESTADOAFI, deftamTAMANHO_FIXO);
}

// Returns the ICMS of the note's items.
double addToCfops(const Table& note, TmanTBCFOP& totals) {
    const TKTBPEMSERePRO items = FATURPEM_LEITEMdePEDIDOVENDA(note.integer("NUMEROPED"), "M");
    // The values in the order of CfopValue. A complementary note has no items, only its own.
    if (items.isEmpty()) {
        const auto of = [&](const char* column) { return note.number(column); };
        totals.KTBVALORparaTOTALIZAR = {0,
                                        of("VALCONTPED"),
                                        0,
                                        of("INCICMPED"),
                                        of("ICMISENTO"),
                                        of("ICMOUTRAS"),
                                        of("VALICMPED"),
                                        of("INCIPIPED"),
                                        of("ISEIPIPED"),
                                        of("OUTIPIPED"),
                                        of("VALIPIPED"),
                                        of("INCSTRPED"),
                                        of("VALSTRPED"),
                                        0,
                                        of("INCFINCPED"),
                                        of("VALFINCPED"),
                                        of("INCPISCPED"),
                                        of("VALPISCPED")};
        totals.TOTALIZACAOdosVALORES(note.text("CODFISPED1"));
        return of("VALICMPED");
    }
    double icms = 0;
    for (const auto& item : items) {
        const bool chargesSubstitution =
            !wasWithheldEarlier(note.text("REGITRIPED"), item.PEM_CSTICMPEM, item.PEM_CSOSNPEM);
        totals.KTBVALORparaTOTALIZAR = {0,
                                        item.PEM_VALCONTPEM,
                                        0,
                                        item.PEM_INCICMPEM,
                                        item.PEM_ISEICMPEM,
                                        item.PEM_OUTICMPEM,
                                        item.PEM_VALICMPEM,
                                        item.PEM_INCIPIPEM,
                                        item.PEM_ISEIPIPEM,
                                        item.PEM_OUTIPIPEM,
                                        item.PEM_VALIPIPEM,
                                        chargesSubstitution ? item.PEM_INCSTRPEM : 0,
                                        chargesSubstitution ? item.PEM_VALSTRPEM : 0,
                                        0,
                                        item.PEM_INCFINCPEM,
                                        item.PEM_VALFINCPEM,
                                        item.PEM_INCPISCPEM,
                                        item.PEM_VALPISCPEM};
        totals.TOTALIZACAOdosVALORES(item.PEM_CODFISPEM);
        icms += item.PEM_VALICMPEM;
    }
    return icms;
}

struct TFRMRELNOTASEMITIDAS : Report {
    TFRMRELNOTASEMITIDAS()
        : Report(
              {.routine = "REL_NOTASEMITIDAS",
               .title = "RELATÓRIO DE NOTAS FISCAIS EMITIDAS",
               .caption = "Parâmetros para Relatório de Notas Fiscais emitidas",
               .width = 134,
               .explanation = {"   Esta função irá emitir um Relatório considerando todas as Notas",
                               "fiscais emitidas no período selecionado para o processamento.",
                               "Em seguida serão solicitados alguns parâmetros para seleção de notas,",
                               "se for o caso, bem como a classificação desejada.",
                               "   Dependendo do período selecionado será considerado o Cadastro de",
                               "Pedidos e também o Cadastro Histórico de Pedidos."},
               .waitMessage = "Aguarde. Emitindo o Relatório de Notas fiscais emitidas...",
               .headings =
                   {"No. do  No. da  Código do  Ven-   Cond.  Data da    Data do   CFOP/     Valor dos     Valor dos   Valor Total       Líquido",
                    "Pedido  NF/RPS   Cliente   dedor  Pagto  emissão     Vecto    SERV.     Produtos       Serviços     da Nota         da Nota  Obs.",
                    "------  ------   -------   -----  -----  -------     -----    -----     ---------      --------     -------         -------  ----"},
               .tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &CONTACLI.table << &LIVROFIS.table}) {
        lookUp(TXTCODSERPEDMUL, [this] { addService(); });
    }

    DateRange& period = dates(rangeOfDays("DATCONTPED", "Data emissão da Nota", "Data emissão"));
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    TextRange& carriers = codes(rangeOfCarriers("CODTRANPED"), FATURTRA);
    TextRange& cfops = codes(rangeOfCfops("CODFIS"), LIVROFIS);
    TextRange& areas = codes(rangeOfAreas(), CONTAARE);
    TextRange& groups = texts(rangeOfCustomerGroups(), 10);
    LineEdit& TXTCODCCCPED = code("TXTCODCCCPED", "Conta Corrente", CONTACCC);
    LineEdit& TXTCODSERPEDMUL = single("TXTCODSERPEDMUL", "Código(s) de Serviço(s)", *new LineEdit);
    RadioGroup& RADCONTEUDPED = choice("RADCONTEUDPED", "Tipo de Nota Fiscal emitida", contentChoices(), 2);
    QCheckBox& CHKLISTACLIENTES = remembered(option("CHKLISTACLIENTES", "Lista dados dos Clientes ?"),
                                             "RELNOTASEMITIDAS", "LSTDADOSCLIENTES");
    QCheckBox& CHKLISTAIMPOSTOS = remembered(option("CHKLISTAIMPOSTOS", "Lista dados dos Impostos ?"),
                                             "RELNOTASEMITIDAS", "LSTDADOSIMPOSTOS");
    QCheckBox& CHKLISTAOBSERVACOES = option("CHKLISTAOBSERVACOES", "Lista dados das Observações ?");

    Totals byKind[Kinds];
    TmanTBCFOP byCfop;
    GroupBreaks byCustomer, byMonth;
    CustomersOfNotes customersOfNotes;
    QHash<QString, int> nextNumbers;  // by model and series

    // The chosen code takes the place of what stands behind the last comma.
    void addService() {
        QLineEdit chosen;
        LIVROSMU.MANUT(&chosen);
        const QString typed = TXTCODSERPEDMUL.text();
        if (!chosen.text().isEmpty())
            TXTCODSERPEDMUL.setText(typed.left(typed.lastIndexOf(',') + 1) + chosen.text());
    }

    bool isCustomerSelected(const QString& code) const {
        if (!customers.contains(code)) return false;
        return (areas.isOpen() && groups.isOpen()) || !CONTACLI.seek({code}) ||
               (areas.contains(CONTACLI.table.text("CODARECLI")) &&
                groups.contains(CONTACLI.table.text("GRUPOCLI")));
    }

    // Commas, semicolons or blanks stand between the codes, and the code of one service may be part of
    // another's.
    bool isServiceSelected(const Table& note) const {
        const QString services = TXTCODSERPEDMUL.text().trimmed(), code = note.text("CODSERPED");
        if (services.isEmpty()) return true;
        if (note.text("CONTEUDPED") == "M" || code.isEmpty()) return false;
        const QRegularExpression whole("(^|[,; ])" + QRegularExpression::escape(code) + "([,; ]|$)");
        return whole.match(services).hasMatch();
    }

    bool isSelected(const Table& note) const {
        if (note.text("SITUAPED") == "N" || note.text("EMITENFPED") != "S") return false;
        return cfops.contains(note.text("CODFISPED1")) && salesmen.contains(note.text("CODVENPED")) &&
               carriers.contains(note.text("CODTRANPED")) &&
               takesContent(RADCONTEUDPED, note.text("CONTEUDPED")) && isOfAccount(note, TXTCODCCCPED) &&
               isCustomerSelected(note.text("CODCLIPED")) && isServiceSelected(note);
    }

    // A number that the selection has left out is no gap in the numbering.
    bool takesAllOfThePeriod() const {
        return std::ranges::all_of(std::array{&salesmen, &customers, &carriers, &cfops, &areas, &groups},
                                   &TextRange::isOpen) &&
               TXTCODCCCPED.text().trimmed().isEmpty() && TXTCODSERPEDMUL.text().trimmed().isEmpty() &&
               RADCONTEUDPED.index() == 2;
    }

    void printAboveNote(const Table& note) {
        if (CHKLISTACLIENTES.isChecked() || CHKLISTAIMPOSTOS.isChecked()) {
            oPRINT.MANTEM_JUNTAS(4);
            oPRINT.LINHA(1);
        }
        if (CHKLISTACLIENTES.isChecked() && byCustomer.enter({note.text("CODCLIPED")}))
            oPRINT.LINHA(1).COLUNA(0, customerLine(customersOfNotes.of(note)));
        if (byMonth.enter({DTOC(note.date("DATCONTPED")).mid(3)}) && !nextNumbers.isEmpty()) oPRINT.LINHA(1);
        // An NF-e and an RPS may have the same number.
        const QString series = note.text("ESPECIEPED") + " " + note.text("SERIEPED");
        const int number = note.integer("NUMNFPED"), expected = nextNumbers.value(series, number);
        if (takesAllOfThePeriod() && number > expected)
            oPRINT.LINHA(1)
                .COLUNA(8, numberOfNote(expected))
                .COLUNA(2, "Nota fiscal não disponível para listagem");
        nextNumbers[series] = number + 1;
    }

    void printAmounts(const auto& amounts, int from, int to, const char* picture) {
        for (int i = from; i < to; ++i) oPRINT.COLUNA(1, amounts[i], picture);
    }

    void printTexts(const Table& note) {
        const auto text = [&](TextType type, int lines = kAllLines) {
            return FATUROPE_LEITEM({note.integer("NUMEROPED"), type}, lines);
        };
        printServiceNote(oPRINT, 1, note);
        if (cancellationOf(note))
            oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ + 5,
                                  "Motivo do cancelamento: " + asRunningText(text(opeMOTIVOdoCANCELAMENTO)));
        if (!note.isEmpty("DATCCEPED"))
            oPRINT.LINHA(1).COLUNA(5, "Carta de Correção em " + DTOC(note.date("DATCCEPED")) + ": " +
                                          asRunningText(text(opeCARTAdeCORRECAO)).left(97));
        if (!CHKLISTAOBSERVACOES.isChecked()) return;
        const auto printRemarks = [this](const QStringList& lines, const char* caption) {
            if (countOfLines(lines) > 0) oPRINT.EMITE_TB_COM_AJUSTE(1, oPRINT.COLESQ, lines, caption);
        };
        printRemarks(text(opeOBSERVACAOdoFISCO, note.integer("TOTHISTPED")), "Obs. do Fisco");
        printRemarks(text(opeOBSERVACAOdaEMPRESA), "Obs. Empresa.:");
    }

    void printNote(const Table& note) {
        const QList<double> amounts = amountsOf(note, kAmounts);
        const auto [kind, status] = kindOf(note);
        const bool isOfServices = note.text("CONTEUDPED") == "S";
        printAboveNote(note);
        oPRINT.LINHA(1)
            .COLUNA(0, note.number("NUMEROPED"), "9999999")
            .COLUNA(1, note.number("NUMNFPED"), kNumber)
            .COLUNA(1, note.text("CODCLIPED"), 10)
            .COLUNA(1, note.text("CODVENPED"), 8)
            .COLUNA(1, note.text("CODTCPPED"), 3)
            .COLUNA(1, note.date("DATCONTPED"))
            .COLUNA(1, note.date("VECTOPED"))
            .COLUNA(2, note.text(isOfServices ? "CODSERPED" : "CODFISPED1"), 5);
        printAmounts(amounts, 0, kFirstTax, "@E 99,999,999.99");
        oPRINT.COLUNA(1, status);
        if (CHKLISTAIMPOSTOS.isChecked()) {
            oPRINT.LINHA(1);
            printAmounts(amounts, kFirstTax, kEnd, kTax);
        }
        printTexts(note);

        byKind[kind].add(cancellationOf(note) ? QList<double>() : amounts);
        if (cancellationOf(note) || isOfServices) return;
        const double icms = note.number("VALICMPED"), icmsOfItems = addToCfops(note, byCfop);
        if (FLOAT_ROUND(icms - icmsOfItems, 2) != 0)
            oPRINT.LINHA(1).COLUNA(0, "ATENÇÃO: ICMS DIVERGENTE - NO PEDIDO: " + TRANSF(icms, kTax) +
                                          " - TOTALIZADO NOS PRODUTOS: " + TRANSF(icmsOfItems, kTax));
    }

    void printTotal(int lines, const char* caption, Kind kind) {
        oPRINT.LINHA(lines).COLUNA(33, caption + numberInColumn(byKind[kind].count, "@E 99,999"));
        if (kind != Cancelled) printAmounts(byKind[kind], 0, kFirstTax, "@E 99,999,999.99");
    }

    void printTaxes(const char* caption, Kind kind, int lines) {
        oPRINT.LINHA(2).COLUNA(0, caption).LINHA(2).COLUNA(0, kTaxHeading).LINHA(lines);
        printAmounts(byKind[kind], kFirstTax, kEnd, kTax);
    }

    void printTotals() {
        printTotal(2, "      Total do faturamento: ", Billed);
        printTotal(2, "       Total de canceladas: ", Cancelled);
        printTotal(1, "Total de Devoluções/outras: ", Other);
        printTotal(1, "       Total de NF Entrada: ", Incoming);
        if (CHKLISTAIMPOSTOS.isChecked()) {
            printTaxes("Impostos referentes ao Total de NF Entrada: ", Incoming, 1);
            printTaxes("Impostos referentes ao Total de Devoluções / Outras: ", Other, 1);
            printTaxes("Impostos referentes ao Total do faturamento: ", Billed, 2);
        }
        if (byCfop.VERIFICAseTEMcfopTOTALIZADO(msgSEM_MENSAGEM)) byCfop.IMPRIME_TOTAISporCFOP(oPRINT);
    }

    void list() override {
        if (period.isOpen()) showSelection("Data emissão: Não informada");
        showSelection(period);
        oPRINT.TITESQ_MONTA_GERAL("Conta corrente", TXTCODCCCPED.text());
        showSelection(salesmen, carriers, customers, cfops);
        oPRINT.TITESQ_MONTA_GERAL("Código Serviço", TXTCODSERPEDMUL.text());
        showSelection(areas, groups);
        if (CHKLISTAIMPOSTOS.isChecked()) {
            oPRINT.ADDCAB(kTaxHeading);
            oPRINT.ADDCAB(
                "     --------    ---------       ------     --------     --------       ------       ------     --------       ------   ----------");
        }
        SortedRecords notes;
        const bool isRead = forEach(
            OrdersOfPeriod(period.from, within("DATCONTPED", period), {within("CODCLIPED", customers)}),
            [&](Table& note) {
                if (isSelected(note)) notes.add(note, keyByNumber(note));
            });
        if (!isRead) return;
        if (notes.size() == 0 || forEach(notes, [this](const Table& note) { printNote(note); }))
            printTotals();
    }
};

}  // namespace

void REL_NOTASEMITIDAS() {
    TFRMRELNOTASEMITIDAS().run();
}
