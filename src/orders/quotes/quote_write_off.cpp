#include "orders/quotes/quote_write_off.h"

#include "finance/commitments/commitment.h"
#include "finance/commitments/commitment_tables.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/receivable_plan.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/all_or_nothing.h"
#include "orders/saving/order_save.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/stock/deposits.h"
#include "products/stock/movement_origins.h"
#include "products/stock/stock_document.h"

using TznOBRVCL::INTtoSTR_ZEROS;

namespace {

QString documentNumber(const QString& prefix, const StoredQuote& quote) {
    return prefix + "-" + INTtoSTR_ZEROS(quote.NUMCOTCTV, 6);
}

bool isOwed(const StoredQuote& quote) {
    return znGERAL.IS_I_CONTAS && quote.MATBASFATC == "+";
}

// "CV-000123-03/01" is the first of three, "CV0200012303/01" that of the company 02.
QStringList referencesFor(const StoredQuote& quote, const QString& company) {
    const QString &typed = quote.PREREFECTV,
                  own = "CV" + (company.isEmpty() ? "-" : company) + INTtoSTR_ZEROS(quote.NUMCOTCTV, 6);
    if (quote.TOTPARCCTV <= 1) return {typed.isEmpty() ? own : typed};
    const QString stem =
        typed.isEmpty() ? own + (company.isEmpty() ? "-" : "") + INTtoSTR_ZEROS(quote.TOTPARCCTV, 2) + "/"
                        : typed.left(12) + "-";
    QStringList references;
    for (int number = 1; number <= quote.TOTPARCCTV; ++number) references << stem + INTtoSTR_ZEROS(number, 2);
    return references;
}

// The company's code, or the former one under which the quote's titles were filed.
QString codeInReferences(const StoredQuote& quote) {
    const QString& own = znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO;
    const QString first = referencesFor(quote, own).first();
    constexpr int beforeCode = 2, codeEnd = 4;
    if (own.size() != codeEnd - beforeCode || !first.startsWith("CV" + own)) return own;
    for (const Register* place : {&CONTACOM, &CONTAHCO, &CONTASUS}) {
        if (!place->table.isOpen()) continue;
        const auto title = cursorByKey(place->table);
        for (title->seekNearest({quote.CODCLICTV, "CV"});
             !title->atEnd() && title->text("CLIFORCOM") == quote.CODCLICTV; title->next()) {
            const QString reference = title->text("REFECOM");
            if (!reference.startsWith("CV")) break;
            if (reference.mid(codeEnd) == first.mid(codeEnd) && isOfThisCompany(*title))
                return reference.mid(beforeCode, own.size());
        }
    }
    return own;
}

// With the products table on each in turn.
bool forEachProduct(const StoredQuote& quote, const std::function<bool(const TTKTBPEMSERePRO&)>& work) {
    return !znGERAL.IS_I_ESTOQUE ||
           std::ranges::all_of(liveLines(quote.KTBCTVPRODUTOS), [&](const auto& line) {
               return !ESTOQMAT.seek({line.PEM_CODMATPEM}) || work(line);
           });
}

// Companies may share the stock, and have a quote of this number each. The later one moves its products under
// its company's code, or it would take the place of the other. Movements of a customer's own goods name him.
StockDocument movementsOf(const StoredQuote& quote, const QString& company, const QString& owner = {}) {
    return StockDocument(documentNumber("COTV" + company, quote), owner.isEmpty() ? "N" : "C", owner);
}

// As in the order that it would have become.
bool leavesStock(const StoredQuote& quote, const TTKTBPEMSERePRO& line) {
    return !LIVROFIS.seek({quote.cfopOf(line)}) || ABREFLAG(flg11MOVESTFIS) != "N";
}

// Of the current product: what is bought costs what was agreed on.
double costOf(const StoredQuote& quote, const TTKTBPEMSERePRO& line) {
    return buys(quote.CODFISCTV)
               ? FLOAT_ROUND(ratio(inReais(line.PEM_VALITEPEM, quote), line.PEM_QTDITEPEM), 6)
               : ESTOQMAT.table.number("CUSMEDENT");
}

bool hasMovedAnyOf(const StoredQuote& quote, const QString& company, const QDate& day) {
    const StockDocument own = movementsOf(quote, company),
                        ofCustomer = movementsOf(quote, company, quote.CODCLICTV);
    return std::ranges::any_of(liveLines(quote.KTBCTVPRODUTOS), [&](const auto& line) {
        return own.standsFor(day, line.PEM_CODMATPEM) || ofCustomer.standsFor(day, line.PEM_CODMATPEM);
    });
}

bool writeReceivable(const StoredQuote& quote, const QString& reference, const QuoteInstalment& instalment) {
    // Writing would take the place of that one, even if it has been paid.
    if (VALIDA_EXISTENCIAdoCOMPROMISSO(quote.CODCLICTV, reference)) return false;
    TmanCONTACOM title;
    title.ORIGEMCOM = "F";
    if (!title.CONTACOM_PREPVAR(fmINCLUSAO, "R")) return false;
    title.CLIFORCOM = quote.CODCLICTV;
    title.REFECOM = reference;
    TmanFATURPED order;  // that it might have become
    order.campCODCLIPED = quote.CODCLICTV;
    order.campCODCCCPED = quote.CODCCCCTV;
    leaveClosedAccount(order);
    title.CODCCCCOM = order.campCODCCCPED;
    title.CODTCOCOM = quote.CODTCOCTV;
    title.CODPRJCOM = quote.CODPRJCTV;
    title.CODTCCCOM = quote.CODTCCCTV;
    title.CODVENCOM = quote.CODVENCTV;
    title.CODEVECOM = title.CODEVEBAI = title.SERIECOM = {};
    title.DATCONTCOM = znGERAL.DATADIA;
    title.ESPECIECOM = "OUTRO";
    title.ISINDNFeSCOM = quote.CONTEUDCTV == "S";
    title.NUMNOTACOM = INTtoSTR_ZEROS(quote.NUMCOTCTV, 6);
    title.KTBHISTdoCOMPROMISSO = quote.KTBHISTCOMCTV.join("").trimmed().isEmpty()
                                     ? QStringList{"RECEBIMENTO CONFORME " + documentNumber("CV", quote)}
                                     : quote.KTBHISTCOMCTV;
    // A quote may wait longer than until the agreed day.
    title.campVECTOCOM = title.campPRELIQCOM = qMax(instalment.due, znGERAL.DATADIA);
    title.campVALTITCZ = title.campVALCONTCOM = instalment.value;
    return title.CONTACOM_ATUALIZA1PARTE();
}

// What was chosen for the quote, or agreed on in advance, would be owed besides its instalments.
bool hasOtherTitles(const StoredQuote& quote) {
    TmanFATURPED delivery;
    delivery.campCODCLIPED = quote.CODCLICTV;
    delivery.campPREREFEPED = quote.PREREFECTV;
    delivery.campNUMCOTPED = quote.NUMCOTCTV;
    return VALIDA_EXISTENCIAdoCOMPROMISSO(quote.CODCLICTV, quote.PREREFECTV) || Advance(delivery).exists();
}

}  // namespace

bool COTACAO_GERACAO_MOVIMENTACAOdoESTOQUE(const StoredQuote& quote) {
    REGISTRA("COTACAO_GERACAO_MOVIMENTACAOdoESTOQUE");
    const QString company =
        hasMovedAnyOf(quote, {}, znGERAL.DATADIA) ? znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO : QString();
    const bool isBought = buys(quote.CODFISCTV);
    TmanESTOQMOV movement{
        .TIPONFMOV = isBought ? "E" : "S", .ORIGEMMOV = isBought ? KORIGEM_COMPRA : "60", .ORIGDOMOV = "F"};
    movement.DATCONTMOV = movement.DATAEMIMOV = znGERAL.DATADIA;
    if (CONTACLI.seek({quote.CODCLICTV})) movement.CONTAMOV = CONTACLI.table.text("CONTACTB");
    QList<TmanESTOQMOV> own, ofCustomer;
    return forEachProduct(quote,
                          [&](const TTKTBPEMSERePRO& line) {
                              if (!leavesStock(quote, line) || !line.PEM_ISMOVESTPEM) return true;
                              movement.CODMATMOV = line.PEM_CODMATPEM;
                              movement.CODTDEMOV = line.PEM_CODTDEPEM;
                              movement.CODPOSMOV = possessionOfDeposit(line.PEM_CODTDEPEM);
                              movement.QTDEMOV = line.PEM_QTDITEPEM;
                              movement.CUSUNITMOV = movement.VALUNIMOV = costOf(quote, line);
                              (movement.position().isOwn() ? own : ofCustomer) << movement;
                              return true;
                          }) &&
           movementsOf(quote, company).write(own) &&
           movementsOf(quote, company, quote.CODCLICTV).write(ofCustomer);
}

bool INT_CANCELAMENTO_EXCLUSAO_MOVIMENTACAOdoESTOQUE(const StoredQuote& quote) {
    REGISTRA("INT_CANCELAMENTO_EXCLUSAO_MOVIMENTACAOdoESTOQUE");
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    const auto record = recordOfQuote(quote.NUMCOTCTV);
    const QDate day = record ? record->date("DATAPRCTV") : QDate();
    const QString& code = znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO;
    const QString company = hasMovedAnyOf(quote, code, day) ? code : QString();
    StockDocument own = movementsOf(quote, company),
                  ofCustomer = movementsOf(quote, company, quote.CODCLICTV);
    return forEachProduct(quote, [&](const TTKTBPEMSERePRO& line) {
        const QString& product = line.PEM_CODMATPEM;
        // What this quote's CFOP has left in the stock may have been moved for another company's.
        return ((!leavesStock(quote, line) && !own.hasMovedOn(day, product)) || own.takeBack(product, day)) &&
               ofCustomer.takeBack(product, day);
    });
}

bool COTACAO_GERACAO_CONTASaRECEBER(StoredQuote& quote) {
    REGISTRA("COTACAO_GERACAO_CONTASaRECEBER");
    if (!isOwed(quote)) return true;
    StoredQuote owed = quote;
    owed.TOTALCTV = cents(inReais(valueToPay(quote), quote));
    if (owed.TOTALCTV == 0) return true;
    const QList<QuoteInstalment> instalments = APURA_VALORESdasPARCELAS(owed);
    quote.TOTPARCCTV = int(instalments.size());
    const QStringList references = receivablesOf(quote);
    if (!quote.PREREFECTV.isEmpty() && hasOtherTitles(quote))
        return refuse(
            "O CONTAS A RECEBER JÁ TEM COMPROMISSOS COM A REFERÊNCIA DA COTAÇÃO: " + quote.PREREFECTV +
            "\r\nRetire-a da cotação. O que o cliente já pagou não é descontado na baixa: dê-o como desconto.");
    for (qsizetype i = 0; i < instalments.size(); ++i)
        if (!writeReceivable(quote, references[i], instalments[i])) return false;
    return true;
}

QStringList receivablesOf(const StoredQuote& quote) {
    if (!isOwed(quote)) return {};
    // Companies may share the customer, and have a quote of this number each.
    const QStringList usual = referencesFor(quote, {}),
                      ofCompany = referencesFor(quote, codeInReferences(quote));
    const auto isOurs = [&](const QString& reference) {
        const FoundTitle title = findTitle(quote.CODCLICTV, reference);
        return title && isOfThisCompany(*title.record);
    };
    const auto isAnothers = [&](const QString& reference) {
        return findTitle(quote.CODCLICTV, reference) && !isOurs(reference);
    };
    const bool isByCompany = std::ranges::any_of(usual, isAnothers) ||
                             (std::ranges::none_of(usual, isOurs) && std::ranges::any_of(ofCompany, isOurs));
    return isByCompany ? ofCompany : usual;
}
