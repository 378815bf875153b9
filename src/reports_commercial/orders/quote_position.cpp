#include "billing_tables/payment_conditions.h"
#include "framework/reports/report.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "orders/quotes/quote_codes.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/orders/order_listings.h"
#include "reports_commercial/orders/quote_values.h"

namespace {

Table& quotes = DMFATURA.TBFATURCTV;
const char* const kMoney = "@E 999,999,999.99";

struct SituationBox {
    const char *name, *caption, *title;
    QStringView situations;
};
constexpr SituationBox kSituationBoxes[] = {
    {"CHKEM_ABERTO", "Em Aberto", "Em aberto", u"A"},
    {"CHKNAOAPROVADA", "Não Aprovada", "Não aprovada", u"B"},
    {"CHKEMPRODUCAO", "Em Produção", "Em produção", u"PD"},
    {"CHKPRODeFATURAMENTO", "Em Produção e Faturamento", "Prod. e Fatura", u"D"},
    {"CHKFATURAMENTO", "Em Faturamento", "Em faturamento", u"DF"},
    {"CHKBAIXADA", "Baixada ", "Baixada", u"C"},
    {"CHKCANCELADA", "Cancelada", "Cancelada", u"N"},
};

struct TFRMRELPOSICAOdasCOTACOESVENDAS : Report {
    TFRMRELPOSICAOdasCOTACOESVENDAS()
        : Report(
              {.routine = "REL_POSICAOdasCOTACOESVENDAS",
               .title = "POSIÇÃO DAS COTAÇÕES DE VENDAS",
               .caption = "Parâmetros para a Posição das Cotações de Vendas",
               .width = 130,
               .explanation = {"   Esta função irá emitir uma Listagem contendo todas as Cotações",
                               "de vendas que ainda estão em aberto.",
                               "   Poderá haver seleção por período em relação a data da solicitação",
                               "da mesma, vendedor, cliente, etc..."},
               .waitMessage = "Aguarde. Emitindo a Posição das Cotações de Vendas...",
               .headings =
                   {"No. da    --Solicitação-          Prazo     Validade   %Des-  Limite de    Cond.                    Valor da",
                    "Cotação   Data      Hora  Turno  Entrega     Cotação   conto  desconto     Pagto  Vendedor           Cotação  Situação da Cotação",
                    "-------   ----      ----  -----  -------    ---------  -----  ----------   -----  --------          --------  -------------------"},
               .tables = {&CONTACLI.table, &quotes, &DMFATURA.TBFATUROPE, &FATURTCP.table,
                          &FATURVEN.table}}) {
        const QString group = "Situação da cotação";
        for (const SituationBox& box : kSituationBoxes)
            boxes << &option(box.name, box.caption, boxes.isEmpty(), group);
        CHKTODASasACIMA = &option("CHKTODASasACIMA", "Todas as acima", false, group);
        connect(CHKTODASasACIMA, &QCheckBox::clicked, this, [this] {
            for (QCheckBox* box : std::as_const(boxes)) box->setChecked(true);
        });
    }

    DateRange& request = dates(rangeOfDays("DATSOLCTV", "Data da Solicitação", "Solicitação"));
    DateRange& delivery = dates(rangeOfDeliveryDays("Prazo entrega"));
    TextRange& shifts = texts(rangeOfShifts(), 3);
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENCTV"), FATURVEN);
    TextRange& customers = codes(rangeOfCustomers("CODCLICTV"), CONTACLI);
    LineEdit& TXTCODTCPCTV = code("TXTCODTCPCTV", "Condição de Pagamento", FATURTCP);
    RadioGroup& RADCONTEUDCTV = choice("RADCONTEUDCTV", "Cotação de:", contentChoices(), 2);
    QList<QCheckBox*> boxes;
    QCheckBox* CHKTODASasACIMA;

    bool isWanted(const QString& situation) const {
        for (int i = 0; i < boxes.size(); ++i)
            if (boxes[i]->isChecked() && !situation.isEmpty() &&
                kSituationBoxes[i].situations.contains(situation))
                return true;
        return false;
    }

    bool isSelected() const {
        const QString terms = withoutTrailingBlanks(TXTCODTCPCTV.text());
        return request.contains(quotes.date("DATSOLCTV")) && delivery.contains(quotes.date("DATPRACTV")) &&
               customers.contains(quotes.text("CODCLICTV")) && salesmen.contains(quotes.text("CODVENCTV")) &&
               shifts.contains(quotes.text("TURNOPRCTV")) &&
               (terms.isEmpty() || terms == quotes.text("CODTCPCTV")) &&
               takesContent(RADCONTEUDCTV, quotes.text("CONTEUDCTV")) && isWanted(quotes.text("SITUACTV"));
    }

    void printQuote() {
        oPRINT.LINHA(1)
            .COLUNA(0, quotes.number("NUMCOTCTV"), "@E 999999")
            .COLUNA(2, quotes.date("DATSOLCTV"))
            .COLUNA(1, quotes.text("HORSOLCTV"), 5)
            .COLUNA(2, quotes.text("TURNOPRCTV"), 3)
            .COLUNA(2, quotes.date("DATPRACTV"))
            .COLUNA(2, quotes.date("DATVALCTV"))
            .COLUNA(2, quotes.number("PERDESCTV"), "@E 99.99")
            .COLUNA(2, FATURCTV_TRCODDESCTV(trcoddesTEXTOREDUZIDO, quotes.text("CODDESCTV")).toString(), 12)
            .COLUNA(2, quotes.text("CODTCPCTV"), 3)
            .COLUNA(3, quotes.text("CODVENCTV"), 11)
            .COLUNA(1, quotes.number("TOTALCTV"), kMoney)
            .COLUNA(2, TRSITUACTV.textOf(quotes.text("SITUACTV")), 20);
        printQuoteRemarks(oPRINT);
    }

    void printSummary(int situation, const QuoteValues& part, const QuoteValues& whole) {
        const auto share = [](double of, double in) {
            return TRANSF(CALCULA_PERCENTUAL(of, in, perNORMAL), "@E 999.9") + "%";
        };
        oPRINT.LINHA(situation == 0 ? 2 : 1)
            .COLUNA(19, TRSITUACTV(trgerNUMERICOtoTEXTO, {}, situation).toString(), 14)
            .COLUNA(0, ": " + numberInColumn(part.count, "@E 99,999"))
            .COLUNA(2, share(part.count, whole.count))
            .COLUNA(3, part.inReais, kMoney);
        const int end = oPRINT.COLATU;
        oPRINT.COLUNA(2, share(part.inReais, whole.inReais));
        part.printOtherCurrencies(oPRINT, kMoney, end);
    }

    void printTotal(const QString& caption, const QuoteValues& total) {
        oPRINT.LINHA(2)
            .COLUNA(3, caption + numberInColumn(total.count, "@E 99,999"))
            .COLUNA(11, total.inReais, kMoney);
        total.printOtherCurrencies(oPRINT, kMoney, oPRINT.COLATU);
    }

    void list() override {
        showSelection(request, delivery, salesmen, customers, shifts);
        oPRINT.TITESQ_MONTA_GERAL("Cond.Pagto", TXTCODTCPCTV.text());
        oPRINT.TITESQ_MONTA_SITUACAO(
            std::ranges::all_of(boxes, &QCheckBox::isChecked) && CHKTODASasACIMA->isChecked(), "Todas");
        for (int i = 0; i < boxes.size(); ++i)
            oPRINT.TITESQ_MONTA_SITUACAO(boxes[i]->isChecked(), kSituationBoxes[i].title);

        QuoteValues stored, selected, bySituation[KTOTALdeSITUACOESdaCOTACAO];
        GroupBreaks byCustomer;
        forEach(quotes, [&] {
            stored.add(quotes);
            if (!isSelected()) return;
            const QString customer = quotes.text("CODCLICTV");
            if (byCustomer.enter({customer})) {
                oPRINT.MANTEM_JUNTAS(3);
                oPRINT.LINHA(2).COLUNA(0, "Cliente: " + CONTACLI.PESQNOME(customer));
            }
            printQuote();
            selected.add(quotes);
            bySituation[TRSITUACTV(trgerCODIGOtoNUMERICO, quotes.text("SITUACTV")).toInt()].add(quotes);
        });
        for (int situation = 0; situation < KTOTALdeSITUACOESdaCOTACAO; ++situation)
            printSummary(situation, bySituation[situation], selected);
        printTotal("Total de cotações selecionadas: ", selected);
        printTotal(" Total de cotações cadastradas: ", stored);
    }
};

}  // namespace

void REL_POSICAOdasCOTACOESVENDAS() {
    TFRMRELPOSICAOdasCOTACOESVENDAS().run();
}
