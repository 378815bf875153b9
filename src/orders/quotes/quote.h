// A sales quote: an offer of products and services to a customer. A plain value, as an order is. What is done
// with it are functions, by subject:
//
//   quote_store.h       load, write, delete, note what happens to it
//   quote_mark.h        one station at a time works on it
//   quote_lines.h       values of its lines, discounts
//   quote_save.h        check and save; copy
//   quote_situation.h   it is refused, produced, billed, written off or cancelled
#pragma once

#include <QDate>
#include <memory>

#include "framework/tables/packed_flags.h"
#include "orders/record/order_instalments.h"
#include "orders/record/order_items.h"

enum class TflgFLAGCTV {
    flg01GERPEDCTV = flagAt(1),  // "S" has become orders, "B" was written off
    flg02FAZRESCTV = flagAt(2),  // "S": reserves its products while it is open
    flg03DESTMERCTV = flagAt(3),
    flg04a13SITMANTCTV = flagAt(4, 10),  // the user who is working on it
    flg14a17INFORMADOS = flagAt(14, 4),  // what was typed in place of proposals
    flg18CONTICMCTV = flagAt(18),        // kindOfTaxpayer() of its customer
    flg19COMINFORMADA = flagAt(19),      // whether the commission was typed in place of the salesman's own
    flg20a25ORIGENS = flagAt(20, 6),     // where it has from what comes with customer and carrier
    flg26ESTCLICTV = flagAt(26, 2),      // its customer's state
};
using enum TflgFLAGCTV;
// ABREFLAG(history, flag) reads those of the history.
inline FlagColumn columnOfFlags(TflgFLAGCTV) {
    return {DMFATURA.TBFATURCTV, "FLAG_CTV"};
}

// What saving a quote writes. Fields are named after their columns, which schema/FATURCTV.txt explains. As
// constructed it has the fixed defaults of a new quote.
struct StoredQuote {
    int NUMCOTCTV = 0;
    QString SITUACTV = "A";    // see TRSITUACTV
    QString ORIGEMCTV = "D";   // "D" typed, "P" duplicate
    QString CONTEUDCTV = "M";  // "M" products, "S" services, "A" both
    QDate DATSOLCTV;
    QString HORSOLCTV, TURNOPRCTV;
    QString CODCLICTV, NOMSOLCTV, TELEFOCTV, FAXCTV, EMAILCTV;
    QString CODVENCTV;
    double COMIVENCTV = 0;
    QString COMINFORMADACTV;  // "S": it was typed, "N": it was the salesman's own
    QString ORIGENSCTV;       // of what comes with customer and carrier: see saving/proposals.h

    // Conditions
    QDate DATVALCTV, DSAIMERCTV, DBASFATCTV, DATPRACTV;
    QString CODTCPCTV, MEIOPAGCTV = "99", FORMAPGCTV, OBSPAGCTV, OBSPRACTV;
    int TOTPARCCTV = 1;

    // Billing
    QString NUMPCOCTV, CODFISCTV, MATBASFATC;
    QString DESTMERCTV = "N";  // "S" final consumer, "N" resale
    QString ESTCLICTV;         // the customer's state when it was saved
    QString CONTICMCTV;        // "N": the customer was no taxpayer, and could have no other destination
    bool ISFAZRESCTV = false;
    QString CODMOECTV;
    QDate DATCOTCTV;
    double VALCOTCTV = 0;
    QString LOCEXTCTV, ESTEXTCTV;
    QDate DATEXTCTV;
    int NUMPEDCTV = 0, NUMNFSCTV = 0;  // the last of its orders, and of its notes

    // Totals. The discount is in the prices already, and only told.
    double VALMATCTV = 0, VALSERCTV = 0, TOTALCTV = 0;
    double campVALFRECTV = 0, campVALSEGCTV = 0, campVALOUTCTV = 0;
    double campPERDESCTV = 0, campVALDESCCTV = 0;
    QString campCODDESCTV = "S";  // see FATURCTV_TRCODDESCTV

    // Transport
    QString campCODFRETCTV = "9", campTPTRANSCTV = "9";
    QString campCODTRANCTV, campOBFRETECTV, campPLACACTV, campESTPLACCTV;
    QString campPACESPECTV, campPACMARCCTV, campPACNUMECTV;
    int campPACQTDECTV = 0;

    // Services
    QString CODSERCTV, MUNPRECTV, TIPOSERCTV = "N";
    double ALIQISSCTV = 0, ALIQIRFCTV = 0;
    QString INFORMADOSCTV;  // which of its proposals were typed over: see saving/proposals.h

    // Receivables
    QString CODCCCCTV, CODTCOCTV, CODPRJCTV, CODTCCCTV, PREREFECTV;

    TKTBPEMSERePRO KTBCTVPRODUTOS, KTBCTVSERVICOS;
    QStringList KTBOBSCTVEMPRESA, KTBOBSCTVFISCO, KTBHISTCOMCTV;

    // A product without a CFOP of its own has the quote's.
    const QString& cfopOf(const TTKTBPEMSERePRO& line) const {
        return line.PEM_CODFISPEM.isEmpty() ? CODFISCTV : line.PEM_CODFISPEM;
    }
    int CTV_RETORNA_QTDE_PRODUTOS() const { return countLive(KTBCTVPRODUTOS); }
    int CTV_RETORNA_QTDE_SERVICOS() const { return countLive(KTBCTVSERVICOS); }
    // Description lines of the products ("C"), the services ("R") or both, with three between them.
    int CTV_APURACAOdoTOTALdeLINHAS(const QString& kinds) const;

    double expenses() const { return campVALFRECTV + campVALSEGCTV + campVALOUTCTV; }
    // Products, services, discount and total, from the lines and the expenses.
    void CALCULA_VALOR_TOTALdaCOTACAO();

    bool operator==(const StoredQuote&) const = default;
};

struct TmanFATURCTV : StoredQuote {
    // The quote as it was loaded or last written; null for a new one.
    std::shared_ptr<const StoredQuote> asLoaded;
    QStringList TBCOMENTCTV;  // on its situation: running text, written by itself
    std::shared_ptr<const StoredQuote> asOpened = {};  // with the proposals of that moment, as an order
};

// What the quote holds of a product that it reserves: the rest has left with orders that were typed for it, or waits in
// some, which hold it then.
double leftToOrder(const TTKTBPEMSERePRO& line, double waiting);
double leftToOrder(const Cursor& item, double waiting);

// What its orders have done to a product, and nobody types.
void takeDelivered(TTKTBPEMSERePRO& line, const TTKTBPEMSERePRO& stored);

// Whether a product is lent or given away, by its CFOP.
bool isFree(const StoredQuote& quote, const TTKTBPEMSERePRO& product);
bool isFree(const Cursor& quote, const Cursor& item);
// Whether anybody is to pay for it: for one of its lines, or as long as it has none, by its CFOP.
bool isSold(const StoredQuote& quote);
// "+" when anything of it has to be paid, else "N".
QString billingBaseOf(const StoredQuote& quote);
// Of its total, in its currency.
double valueToPay(const StoredQuote& quote);

// Of an amount in the quote's currency, by the rate that it was moved on with.
double inReais(double value, const StoredQuote& quote);

struct QuoteInstalment {
    QDate due;
    double value;
};
// The total in the parts of the payment terms, whose table is open; the last takes what rounding leaves.
// Without terms all is due on the working day. What is shown of an order is due as that has it: its days and
// shares may have been typed.
QList<QuoteInstalment> APURA_VALORESdasPARCELAS(const StoredQuote& quote,
                                                const QList<TKTBFATURA>& ofOrder = {});
