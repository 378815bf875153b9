#include "billing_tables/trade_bill_layout.h"
#include "documents/papers/papers.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/amount_in_words.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/receivable_plan.h"
#include "orders/order_tables.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "orders/usual_ranges.h"
#include "parties/addresses/extra_addresses.h"
#include "platform/tables/range_walk.h"

using namespace TznOBRVCL;
using namespace TzncnpjieTRATA;

namespace {

Table& orders = DMFATURA.TBFATURPED;
Table& customer = DMCONTAS.TBCONTACLI;
constexpr int kLinesOfLooseSheet = 66;

// Goes over the form: the layout counts lines from the line before, and columns from the end of the text
// before. A distance that was left at 0 is the least one, so that nothing is printed over something else.
class Bill {
  public:
    struct Text {
        int line, column;
        QString text;
    };
    explicit Bill(int skippedLines) : m_line(skippedLines) {}

    Bill& below(int lines, int column, const QString& text) {
        m_line += std::max(lines, 1);
        m_column = 0;
        return after(column, text);
    }
    Bill& after(int columns, const QString& text) {
        m_column += std::max(columns, 1);
        texts.append({m_line, m_column, text});
        m_column += int(text.size());
        return *this;
    }

    QList<Text> texts;

  private:
    int m_line, m_column = 0;
};

// With what the customer withholds, if he wants to see that.
double billedFor(const TKTBFATURA& instalment, double net) {
    if (ABREFLAG(flg22EMIBRUCLI) != "S") return net;
    return cents(net + instalment.PAR_VRETPISPAR + instalment.PAR_VRETFINPAR + instalment.PAR_VRETCSOPAR +
                 instalment.PAR_VRETISSPAR + instalment.PAR_VRETIRFPAR + instalment.PAR_VRETINSPAR +
                 instalment.PAR_DESRETPAR);
}

// What is still to be paid, and when, as receivables have it by now. Nothing for one that was paid.
struct Debt {
    double value;
    QString due;
};
std::optional<Debt> debtOf(const StoredOrder& note, const TKTBFATURA& instalment) {
    const FoundTitle title = znGERAL.IS_I_CONTAS && receivablesOf(note).contains(instalment.PAR_REFEPAR)
                                 ? findTitle(note.campCODCLIPED, instalment.PAR_REFEPAR)
                                 : FoundTitle();
    // Others that were joined with it have bills of their own.
    const double owed =
        title ? title.record->number("VALLIQCZ") - movedDebtsOf(note).ofOthers.value(instalment.PAR_REFEPAR)
        : areJoined(note) ? 0
                          : owedOf(instalment);
    if (owed <= 0 || (title && !title.isOpen() && !title.isSuspended)) return {};
    const QDate due = title ? title.record->date("VECTOCOM") : instalment.PAR_VECTOPAR;
    return Debt{billedFor(instalment, owed),
                due == instalment.PAR_VECTOPAR ? instalment.PAR_VECPARTXT : DTOC(due)};
}

void writeInvoice(Bill& bill, const TdupLAYOUT& layout, const StoredOrder& note, int index,
                  const Debt& debt) {
    const auto money = [](double value) { return TRANSF(value, "@E 99,999,999.99"); };
    const QString number = TznADM::noteNumber(note.campNUMNFEPED ? note.campNUMNFEPED : note.campNUMNFPED);
    bill.below(1, layout.GER_13a14COLINIXX, note.campNOMENATPED.left(layout.FAT_11a12TAMNATXX))
        .below(layout.FAT_15a16LINDATXX, layout.GER_13a14COLINIXX, DTOC(note.campDATCONTPED))
        .below(layout.FAT_01a02TOTLIN04, layout.FAT_03a04COLINIXX, number);
    double total = 0;
    for (const TKTBFATURA& instalment : note.KTBFATURA)
        total += billedFor(instalment, instalment.PAR_VALLIQPAR);
    if (layout.FAT_17a18COLNUMXX != 0) bill.after(layout.FAT_17a18COLNUMXX, money(total));
    bill.after(layout.FAT_05a06COLVAL03, money(debt.value))
        .after(layout.FAT_07a08COLORD05, number + "/" + INTtoSTR_ZEROS(index + 1, 2))
        .after(layout.FAT_09a10COLVEN04, debt.due);
}

void writeAddressee(Bill& bill, const TdupLAYOUT& layout) {
    TmanCONTAEND addresses(customer);
    addresses.LEITURAdosENDERECOS();
    const TKTBENDERECO &seat = addresses.ENDERECO_ESCOLHIDO(endPRINCIPAL),
                       &payment = addresses.ENDERECO_ESCOLHIDO(endCOBRANCA);
    const QString code = layout.DES_65ISTEMCLI_N ? " (" + customer.text("CODIGOCLI") + ")" : "";
    const int left = layout.DES_53a54COLINIXX;
    bill.below(layout.DES_51a52TOTLIN05, left, customer.text("RAZSOCCLI") + code)
        .below(layout.DES_61a62LINENDXX, left, SIS_LEFTF(seat.END_ENDCOMPLETO40(), 40))
        .after(layout.DES_55a56COLCEPXX, seat.END_CEP)
        .below(1, left, SIS_LEFTF(seat.END_CIDADE, 25))
        .after(layout.DES_57a58COLESTXX, seat.END_ESTADO)
        .below(layout.DES_66a67LINPRAXX, left, payment.END_CIDADE + " - " + payment.END_ESTADO)
        .below(layout.DES_63a64LINCGCXX, left, SIS_LEFTF(CGC_EDITA(customer.text("CGCCLI")), 18))
        .after(layout.DES_59a60COLIESXX,
               IE_EDITA(customer.text("INSCRCLI"), seat.END_ESTADO, deftamTAMANHO_VARIAVEL));
}

// An amount that needs more lines than the form has for it gets them all the same.
void writeWords(Bill& bill, const TdupLAYOUT& layout, double value) {
    TvalEXTENSO words;
    words.SIS_EXTENSO(value, layout.EXT_35a36TAMLIN55, tipCOMCENTAVOS);
    const QStringList lines =
        QStringList(words.vtTBEXTENSO.begin(), words.vtTBEXTENSO.end()) + words.furtherLines;
    for (int line = 0; line < lines.size(); ++line)
        if (line < layout.EXT_37a38LINEXT02 || !QString(lines[line]).remove('*').trimmed().isEmpty())
            bill.below(line == 0 ? layout.EXT_31a32TOTLIN02 : 1, layout.EXT_33a34COLINIXX, lines[line]);
}

// The customers stand on the note's.
Bill billOf(const TdupLAYOUT& layout, const StoredOrder& note, int index, const Debt& debt) {
    Bill bill(layout.GER_PULINIDUP);
    writeInvoice(bill, layout, note, index, debt);
    writeAddressee(bill, layout);
    writeWords(bill, layout, debt.value);
    return bill;
}

class TFRMRELEMISSAODUPLICATAS : public Report {
  public:
    TFRMRELEMISSAODUPLICATAS()
        : Report({.routine = "REL_EMISSAODUPLICATAS",
                  .title = "EMISSÃO DE DUPLICATAS",
                  .caption = "Parâmetros para emissão de Duplicatas",
                  .explanation = {"   Esta função irá emitir, no formulário pré-impresso, uma duplicata",
                                  "para cada parcela das notas já emitidas que pedem duplicata.",
                                  "   As posições são as definidas no Lay Out da Duplicata."},
                  .waitMessage = "Aguarde. Emitindo as Duplicatas...",
                  .tables = PEDIDOdeVENDAS_ARQUIVOS(),
                  .right = 19,
                  .header = opccabecSEM_CABECALHO}) {}

    QList<int> printedOrders;  // that are not marked yet
    bool isOnPaper = false;    // or in a file: not only seen, and no print has failed

  private:
    bool prepare() override {
        m_layout.LAY_DUPPREPVARIAVEIS();
        oPRINT.KISFOLHAAVULSA = m_layout.GER_ISDUPAVULSA;
        oPRINT.TAMANHOQTELINHAS = m_layout.GER_ISDUPAVULSA ? kLinesOfLooseSheet : m_layout.GER_PULADUP;
        if (oPRINT.TAMANHOQTELINHAS == 0)
            return APRESENTA_KMENS(
                "O LAY OUT DA DUPLICATA AINDA NÃO FOI DEFINIDO.\r\nInforme as posições do formulário em \"Lay Out da Duplicata\".");
        if (!m_layout.hasRoomForWords())
            return APRESENTA_KMENS(
                "O VALOR POR EXTENSO NÃO CABE NO LAY OUT DA DUPLICATA.\r\nAumente o tamanho da linha do extenso em \"Lay Out da Duplicata\".");
        StoredOrder sample;
        sample.KTBFATURA = {{}};
        return billOf(m_layout, sample, 0, {}).texts.last().line <= oPRINT.TAMANHOQTELINHAS ||
               APRESENTA_KMENS(
                   "AS POSIÇÕES DO LAY OUT DA DUPLICATA ULTRAPASSAM O TOTAL DE LINHAS DO FORMULÁRIO.");
    }

    bool checkSelection() override {
        return !CHKREEMISSAO.isChecked() || !notes.isOpen() || !period.isOpen() ||
               refuse(notes.first, "PARA EMITIR NOVAMENTE INFORME O NÚMERO DA NOTA OU A DATA DA EMISSÃO.");
    }

    bool wantsBills(const OrderStage& stage) const {
        return (stage.EMITDUPPED == "S" || (stage.EMITDUPPED == "J" && CHKREEMISSAO.isChecked())) &&
               stage.SITUAPED == "S" && stage.EMITENFPED == "S";
    }

    // The records among which the selected orders are.
    QList<quint32> candidates() const {
        if (!notes.isOpen()) return ordersWithin({"NUMNFPED", notes.from, notes.to});
        if (!period.isOpen()) return ordersWithin({"DATCONTPED", period.from, period.to});
        return ordersAt([this](const OrderStage& stage) { return wantsBills(stage); });
    }

    bool isSelected(const Cursor& order) const {
        return wantsBills(OrderStage::of(order)) && order.number("VALLIQPED") > 0 &&
               notes.contains(order.integer("NUMNFPED")) && period.contains(order.date("DATCONTPED")) &&
               customers.contains(order.text("CODCLIPED"));
    }

    // False: the user has no further sheet, or one did not get out.
    bool print(const StoredOrder& note) {
        const bool isFedByHand = m_layout.GER_ISDUPAVULSA && oPRINT.KDEVICE_SELECIONADO == opcdevIMPRESSORA;
        bool isOwed = false;  // what was paid in advance has no bills
        for (int index = 0; index < note.KTBFATURA.size(); ++index) {
            const std::optional<Debt> debt = debtOf(note, note.KTBFATURA[index]);
            if (!debt) continue;
            isOwed = true;
            const Bill bill = billOf(m_layout, note, index, *debt);
            for (int copy = 0; copy < m_layout.GER_19NUMVIAS01; ++copy) {
                if (isFedByHand &&
                    !oPRINT.TESTAAVULSA(note.campCODCLIPED, note.campNUMNFPED, note.campNUMEROPED))
                    return false;
                oPRINT.FAZ_CABECALHO_TEXTO();
                for (const auto& [line, column, text] : bill.texts)
                    oPRINT.CHARsemCABEC(line - oPRINT.LINATU, column, text);
                if (isFedByHand && !oPRINT.ENCERRA_FOLHA(0)) return false;
            }
        }
        if (isOwed && note.campEMITDUPPED == "S") printedOrders << note.campNUMEROPED;
        return true;
    }

    void list() override {
        SortedRecords selected;
        for (const quint32 record : candidates())
            if (orders.goTo(record) && isSelected(orders))
                selected.add(orders, INTtoSTR_ZEROS(orders.integer("NUMNFPED"), 9));
        bool goesOn = true;
        (void)forEach(selected, [&](Table&) {
            TmanFATURPED note;
            FATURPED_PREPVAR(note, fmALTERACAO);
            if (!goesOn || note.KTBFATURA.isEmpty() || !CONTACLI.DBSEEK(note.campCODCLIPED, msgCOM_MENSAGEM))
                return;
            goesOn = print(note);
        });
    }

    void whenPrinted() override { isOnPaper = !oPRINT.wasOnlySeen(); }

    NumberRange& notes =
        numbers({"NUMNFPED", "No. da NFeM - RPS", "NÚMERO DA NFeM - RPS INICIAL MAIOR QUE NÚMERO FINAL."}, 9);
    DateRange& period = dates(rangeOfDays("DATCONTPED", "Data emissão da Nota", "Emissão"));
    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    QCheckBox& CHKREEMISSAO = option("CHKREEMISSAO", "Emite novamente as duplicatas já emitidas ?");
    TdupLAYOUT m_layout;
};

}  // namespace

void REL_EMISSAODUPLICATAS() {
    TFRMRELEMISSAODUPLICATAS report;
    report.run();
    // Only the user knows whether the forms lay right, or whether he has printed from the preview.
    if (report.printedOrders.isEmpty() ||
        !SIM_NAO(
            "As duplicatas foram impressas corretamente ?\r\nAs notas serão marcadas como \"Já emitiu\".",
            report.isOnPaper ? "S" : "N"))
        return;
    const OpenTables tables(orders);
    for (const int number : std::as_const(report.printedOrders))
        if (!tables || (seekOrder(orders, number) && !writeColumn(orders, "EMITDUPPED", "J"))) return;
}
