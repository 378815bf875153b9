#include "order_forms/quotes/quote_grid.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/default_cfops.h"
#include "documents/quotes/quote_printout.h"
#include "framework/codes/currency_quotation.h"
#include "framework/state/ini.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "framework/ui/new_day.h"
#include "order_forms/finding/document_grid.h"
#include "order_forms/quotes/quote_form.h"
#include "order_forms/quotes/quote_query.h"
#include "order_forms/quotes/situation_form.h"
#include "order_forms/typing/copied_goods.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/receivables.h"
#include "orders/order_codes.h"
#include "orders/quotes/quote_lines.h"
#include "orders/quotes/quote_mark.h"
#include "orders/quotes/quote_save.h"
#include "orders/quotes/quote_store.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "parties/customers.h"

namespace {

Table& quotes = DMFATURA.TBFATURCTV;
Table& installation = DMARQUIVOS.TBARQINS;
constexpr int kRightToMaintain = 130, kRightToDelete = 166;
constexpr const char *kSection = "ORCAMENTOVENDA", *kReserves = "FAZRESERVAMAT", *kDiscountBase = "DESCSOBRE";

// Shows that a quote in one of these situations is closed.
bool isOutside(const QString& situations, const StoredQuote& quote) {
    static const QHash<QString, QString> words = {{"D", "EM PRODUÇÃO E FATURAMENTO"},
                                                  {"F", "EM FATURAMENTO"},
                                                  {"C", "JÁ BAIXADA"},
                                                  {"N", "JÁ CANCELADA"}};
    return quote.SITUACTV.isEmpty() || !situations.contains(quote.SITUACTV) ||
           APRESENTA_KMENS("COTAÇÃO DE VENDA \"" + words[quote.SITUACTV] +
                           "\". NÃO PODE MAIS SER ATUALIZADA.");
}

// The user's last choices are the next quote's proposals.
TmanFATURCTV proposedQuote() {
    TmanFATURCTV quote = newQuote();
    quote.ISFAZRESCTV = TiniTRATA(iniFATURAINI).LEITURA_INI(kSection, kReserves, "N") == "S";
    quote.DESTMERCTV = proposedDestination();
    if (const QString cfop = LEITURA_CFOPdaINSTALACAO(KCODFISPADR); !TznOBRVCL::ISSTREMPTY(cfop))
        quote.CODFISCTV = cfop;
    quote.CODTCPCTV = installation.text("CODTCPINS");
    return quote;
}

// They are only proposals: one that cannot be written is no loss.
void rememberChoices(const StoredQuote& quote, const QuoteHabits& habits, const QuoteHabits& before) {
    TiniTRATA settings(iniFATURAINI);
    settings.GRAVACAO_INI(kSection, kDiscountBase, habits.KDESCSOBRE);
    settings.GRAVACAO_INI(kSection, kReserves, quote.ISFAZRESCTV ? "S" : "N");
    const bool saysDestination = quote.CONTEUDCTV != "S" && isDestinationChosen(quote.CODCLICTV);
    const bool isPaid = quote.MEIOPAGCTV != "90";
    if ((!isPaid || writeColumn(installation, "CODTCPINS", quote.CODTCPCTV)) &&
        (!saysDestination || GRAVAFLAG(flg07DESTMERULT, quote.DESTMERCTV)))
        rememberReceivablesCodes(habits.receivables, before.receivables);
}

// On the quote, or where it was when it has been deleted.
void standWhereIs(int quote) {
    if (!seekQuote(quote) && !quotes.seekNearest({quote})) quotes.last();
}

bool typeQuote(const TmanFATURCTV& quote, const DocumentNumbers& numbers) {
    QuoteHabits habits;
    habits.KDESCSOBRE = TiniTRATA(iniFATURAINI).LEITURA_INI(kSection, kDiscountBase, "0");
    DEFAULTparaCONTASaRECEBERdePEDIDOS(habits.receivables, arqgerLEITURA);
    const QuoteHabits before = habits;
    TFRMFATURCTVINCALT form(quote, numbers, habits);
    if (!form.exec()) return false;
    if (!quote.asLoaded) rememberChoices(form.quote(), habits, before);
    if (form.KISEMITEAGORACTV) REL_rvCOTACAOVENDA_AGORA(form.quote());
    standWhereIs(form.quote().NUMCOTCTV);
    return true;
}

// Gives the quote a number, which goes back when it is not saved.
bool include(TmanFATURCTV quote, const std::function<bool(TmanFATURCTV&, const DocumentNumbers&)>& save) {
    DocumentNumbers numbers(NumberSeries::Quotes);
    quote.NUMCOTCTV = numbers.draw();
    if (quote.NUMCOTCTV != 0 && save(quote, numbers)) return true;
    numbers.giveBack();
    return false;
}

// The steps on a quote, which this station has marked. True: the table stands where the user goes on.

bool FATURCTV_INCALT(TmanFATURCTV& quote) {
    REGISTRA("FATURCTV_INCALT - " + OBR_TRTfmINCALT(fmALTERACAO));
    if (!isOutside("DFCN", quote)) return false;
    renewProposals(quote);
    quote.asOpened = std::make_shared<const StoredQuote>(quote);
    return typeQuote(quote, DocumentNumbers(NumberSeries::Quotes));
}

bool FATURCTV_EXCLUSAO(TmanFATURCTV& quote) {
    REGISTRA("FATURCTV_EXCLUSAO");
    if (!USUACESSO(kRightToDelete)) return false;
    if (QStringList{"D", "F", "C"}.contains(quote.SITUACTV))
        return APRESENTA_KMENS(
            "COTAÇÃO DE VENDA JÁ FOI FATURADA OU BAIXADA. ANTES DA EXCLUSÃO PRECISA SER CANCELADA.");
    if (!SIM_NAO("Confirma EXCLUSÃO da Cotação de Venda ? ",
                 QString("N_%1 - ").arg(quote.NUMCOTCTV) + quote.CODCLICTV) ||
        !deleteQuote(quote))
        return false;
    tellOfFreeAdvance(quote.CODCLICTV, quote.PREREFECTV);
    standWhereIs(quote.NUMCOTCTV);
    return true;
}

// As the copy of an order does.
bool takeWhatCanBeSold(StoredQuote& quote) {
    TKTBPEMSERePRO& products = quote.KTBCTVPRODUTOS;
    LeftOut left;
    products.removeIf([&](const auto& line) {
        if (isReleasedAgain(line)) return false;
        left.ended << line.PEM_CODMATPEM;
        return true;
    });
    return left.accept(!products.isEmpty());
}

// What takes the place of a cancelled one costs as much.
QString tellOfFormerPrices(const StoredQuote& quote) {
    if (quote.SITUACTV == "N") return {};
    TKTBPEMSERePRO products = quote.KTBCTVPRODUTOS;
    for (auto& line : products)  // typed as a table had it, which is the only one to have a price
        if (QChar& by = proposerOf(line, ProposedOfProduct::Price);
            by == kTyped && line.PEM_CUSDIGPEM == line.CTV_PRECOVENCTV)
            by = kUsual;
    return remarkOnFormerPrices(products, [&quote](const TTKTBPEMSERePRO& line) {
        const double price = isFree(quote, line) ? 0 : listPriceToday(quote, line);
        return cents(line.PEM_VALITEPEM * ratio(price, line.PEM_CUSDIGPEM));  // with its discount
    });
}

// The copy is another sale, though it may be the same sofa in leather. That of a refused or cancelled quote
// takes over its advance, and billed ones can't be altered.
QString tellOfAdvance(const StoredQuote& quote) {
    if (QString("BDFCN").contains(quote.SITUACTV) || leftOfAdvance(quote.CODCLICTV, quote.PREREFECTV) == 0)
        return {};
    return "\r\n\r\nFica com a cotação copiada: o adiantamento " + quote.PREREFECTV +
           ".\r\nPara substituí-la, responda Não e altere-a.";
}

bool FATURCTV_DUPLICACAO(TmanFATURCTV& quote) {
    REGISTRA("FATURCTV_DUPLICACAO");
    const TznADM::QuotedRun quotations;  // a missing one is asked for once, not for each product
    offerNewDay();
    const QString formerCodes =
        remarkOnFormerCodes(quote.CODCLICTV, quote.ORIGENSCTV, quote.CODTCPCTV, quote.CODVENCTV);
    if (!SIM_NAO(QString("No. da Cotação: %1").arg(quote.NUMCOTCTV) + "\r\nCondição pagto: " +
                     quote.CODTCPCTV + "\r\nValor Cotação: " + moneyInColumn(quote.TOTALCTV) +
                     "\r\nCódigo Cliente: " + quote.CODCLICTV +
                     purchaseOrdersToCopy(quote.NUMPCOCTV, quote.KTBCTVPRODUTOS, "\r\n") + formerCodes +
                     tellOfFormerPrices(quote) + tellOfAdvance(quote),
                 "N_Confirma Duplicação da Cotação selecionada ?") ||
        !CONTACLI.DBSEEK(quote.CODCLICTV) || !CLI_VERIFICAseLIBERADOparaFATURAMENTO())
        return false;
    TmanFATURCTV copy = duplicateOf(quote);
    if (!takeWhatCanBeSold(copy)) return false;
    copy.ISFAZRESCTV = copy.ISFAZRESCTV && acceptsReservations(copy);
    return include(copy, FATURCTV_MANUT_KMENS);
}

bool FATURCTV_ATUALIZA_SITUACAO(TmanFATURCTV& quote) {
    REGISTRA("FATURCTV_ATUALIZA_SITUACAO");
    offerNewDay();  // orders are made of it
    return isOutside("N", quote) && chooseSituation(quote);
}

constexpr DocumentGrid::Words kWords{"TXTNUMCOTCTVALT",
                                     6,
                                     "No. da Cotação de Venda :",
                                     "Cotação inexistente",
                                     "NÃO EXISTE COTAÇÃO COM O NÚMERO INFORMADO: ",
                                     "NÃO EXISTEM REGISTROS DISPONÍVEIS PARA A FUNÇÃO SOLICITADA.",
                                     "A COTAÇÃO SELECIONADA FOI EXCLUÍDA POR OUTRO USUÁRIO."};

class TFRMFATURCTVMANUT : public DocumentGrid {
  public:
    TFRMFATURCTVMANUT() : DocumentGrid(quotes, kWords, COTACAOdeVENDA_ARQUIVOS) {
        setWindowTitle("Manutenção do Cadastro de Cotações de Vendas");
        showColumns({{"No.Cotação", "NUMCOTCTV", 100},
                     {"Cliente", "CODCLICTV", 130},
                     {"Data Cotação", "DATSOLCTV", 110},
                     situationColumn(quotes),
                     totalColumn("Total cotação", quotes)});
        addLegend({{"A", "Em aberto"},
                   {"B", "Não aprovada"},
                   {"P", "Em Produção"},
                   {"F", "Em faturamento"},
                   {"N", "Cancelada"}},
                  SITUACTV_QUALCOLOR);
        actions(BTNNOVA, BTNALTERA, BTNEXCLUI, BTNCONSULTA, BTNDUPLICA, BTNATUALIZA);
        BTNDUPLICA.setToolTip(" Efetua a Duplicação da Cotação de Venda selecionada ");
        BTNATUALIZA.setToolTip(" Atualiza a Situação da Cotação de Venda  selecionada ");

        whenPressed(BTNNOVA, [] {
            offerNewDay();
            return include(proposedQuote(), typeQuote);
        });
        whenPressedOnQuote(BTNALTERA, FATURCTV_INCALT);
        whenPressedOnQuote(BTNEXCLUI, FATURCTV_EXCLUSAO);
        whenPressedOnQuote(BTNDUPLICA, FATURCTV_DUPLICACAO);
        whenPressedOnQuote(BTNATUALIZA, FATURCTV_ATUALIZA_SITUACAO);
        whenPressed(BTNCONSULTA, [] {
            FATURCTV_CONSULTA(cadFATURCTV);
            return true;
        });
    }

  private:
    void whenPressedOnQuote(Button& button, bool (*step)(TmanFATURCTV&)) {
        whenPressedOnChosen(button, [step] {
            const QuoteMark mark(quotes.integer("NUMCOTCTV"));
            if (!mark) return false;
            TmanFATURCTV quote = loadQuote(quotes);
            return step(quote);
        });
    }

    CONTROL(Button, BTNNOVA, "&Nova", "document-new");
    CONTROL(Button, BTNDUPLICA, "&Duplica", "edit-copy");
    CONTROL(Button, BTNATUALIZA, "A&tualiza", "go-next");
};

}  // namespace

void FATURCTV_MANUT() {
    REGISTRA("=1=>FATURCTV_MANUT");
    if (!USUACESSO(kRightToMaintain)) return;
    const OpenTables tables(quotes, COTACAOdeVENDA_ARQUIVOS());
    if (!tables) return;
    quotes.last();
    TFRMFATURCTVMANUT().exec();
}
