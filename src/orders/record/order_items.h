// The product and service lines of orders and quotes, in memory and in the items table.
#pragma once

#include <QStringList>
#include <algorithm>
#include <ranges>

#include "framework/state/options.h"

class Cursor;
class Table;

// How the CFOP of a product was last typed, or proposed, and for whom: see saving/main_cfop.h
struct TypedCfop {
    QString own;         // empty: it went with the main one
    QString main;        // beside which it was typed
    QString other;       // in its place since, as one of gifts: it doesn't tell what the goods are
    QString isProposed;  // "S": the main one was what the customer is usually sold under
    QString customer, ofCustomer, state, taxpayer;  // with his own code, and kindOfTaxpayer()

    bool operator==(const TypedCfop&) const = default;
};

// Fields are named after the columns of the items table. As constructed it is a new, blank line.
struct TTKTBPEMSERePRO {
    // fmSEMALTERACAO as read, fmINCLUSAO, fmALTERACAO, or fmEXCLUSAO: removed, but still shown by the forms.
    TfmINCALT PEM_FLAGALT = fmINCLUSAO;
    QString PEM_TIPODOCPEM;  // of an order: "M" product, "S" service; of a quote: "C" product, "R" service
    QString PEM_CODMATPEM;   // the product, or a service's item number, right-aligned in 10
    QString PEM_CLASFISPEM, PEM_CODBARPEM, PEM_CODNCMPEM, PEM_CODFISPEM, PEM_CODPREPEM, PEM_CODUNIPEM;
    QString PEM_CODTDEPEM = "01";
    QString PEM_UNIVALPEM = "U";  // the price is for "U" one, "D" ten, "C" a hundred, "M" a thousand
    bool PEM_ISMOVESTPEM = true;
    bool PEM_ISSEMCOBRANCA = false;  // computed: its CFOP is no billing
    QString PEM_NUMPCOPEM;           // the customer's purchase order, and the item in it
    int PEM_ITEMPCOPEM = 0;
    QString PEM_INFORMADOS;   // what was typed, and what proposed the rest: see saving/proposals.h
    TypedCfop PEM_CFODIGPEM;  // without a main one: as it is, and for the document's customer
    QStringList PEM_TBDESCRMATSER{QString()}, PEM_TBINFADICPROD{QString()};

    double PEM_QTDITEPEM = 0;
    double PEM_QTDITEPEMANT = 0;  // what it held when it was read
    double PEM_CUSDIGPEM = 0;     // as typed: the unit value, or the line's total where the CFOP says so
    double PEM_CUSDIGANT = 0;     // before a customer's own price took its place; quotes don't store it
    double PEM_CUSUNIPEM = 0, PEM_VALITEPEM = 0, PEM_VALCONTPEM = 0;
    double PEM_DIASCONPEM = 0, PEM_HORASERPEM = 0;
    double PEM_PESOLIQPEM = 0, PEM_PESOBRUPEM = 0;
    double PEM_PRECOVENPED = 0, PEM_DESMAXPED = 0;  // list price and discount limit; computed, not stored

    // Shares of the note's expenses, and discounts
    double PEM_VALFRETPEM = 0, PEM_VALOUTRPEM = 0, PEM_VALSEGUPEM = 0;
    double PEM_VALDCOMPEM = 0, PEM_VALDESCPEM = 0, PEM_VALZICMPEM = 0, PEM_VALZIPIPEM = 0;

    // Taxes. A block that is INFORMADO was typed, and only follows its amount: see calculation/typed_taxes.h
    QString PEM_CSOSNPEM;
    double PEM_VALCREICMM = 0;

    QString PEM_CSTICMPEM;
    double PEM_ALIQICMPEM_AliquotaPropria = 0, PEM_INCICMPEM = 0, PEM_ISEICMPEM = 0, PEM_OUTICMPEM = 0;
    double PEM_PREDICMPEM = 0, PEM_VALICMPEM = 0;
    double PEM_INCICMANT = 0;  // typed by a state's list: what it comes to, also while the price is higher
    bool PEM_ISICMSINFORMADO = false;
    // What was typed for another customer or CFOP, until somebody reads that it is computed again.
    bool hasLostTypedIcms = false, hasLostTypedSubstitution = false, hasLostTypedContributions = false,
         hasLostTypedIpi = false;

    double PEM_AICMUFDPEM_AliquotaInterna = 0, PEM_PICMPRVPEM = 0, PEM_VICMUFDPEM = 0, PEM_VICMUFRPEM = 0;
    double PEM_BICMUFDPEM = 0, PEM_PICMFCPPEM = 0, PEM_VICMFCPPEM = 0;

    QString PEM_TIPSTRCPEM = "P";
    double PEM_ALIQICMPEM_PropriaOriginal = 0, PEM_INCSTRPEM = 0, PEM_STRPERPEM_IVAdoST = 0;
    double PEM_VALSTRPEM = 0, PEM_VDEDSTRPEM = 0;
    bool PEM_ISSTRINFORMADO = false;

    QString PEM_CENQIPIPEM, PEM_CSTIPIPEM;
    double PEM_ALIQIPIPEM = 0, PEM_INCIPIPEM = 0, PEM_ISEIPIPEM = 0, PEM_OUTIPIPEM = 0, PEM_PREDIPIPEM = 0;
    double PEM_VALIPIPEM = 0;
    bool PEM_ISIPIINFORMADO = false;

    QString PEM_CSTPISPEM, PEM_TIPPISCPEM = "P";
    double PEM_ALIPISCPEM = 0, PEM_INCPISCPEM = 0, PEM_VALPISCPEM = 0;
    bool PEM_ISPISINFORMADO = false;

    QString PEM_CSTFINPEM, PEM_TIPFINCPEM = "P";
    double PEM_ALIFINCPEM = 0, PEM_INCFINCPEM = 0, PEM_VALFINCPEM = 0;
    bool PEM_ISFININFORMADO = false;

    // Services: the withholdings whose base the value enters, and whether it is spread over the instalments
    bool PEM_ISCODBASINS = false, PEM_ISCODBASIRF = false, PEM_ISCODBASISS = false, PEM_ISCODBASPCC = false;
    bool PEM_ISCRIPARSER = true;
    QString PEM_CODMATVIN;  // what it bills of a contract: see contract_billing/billed_months.h

    QString PEM_CODCESTPEM, PEM_CODNVEPEM, PEM_NUMFCIPEM;
    double PEM_PERCFCIPEM = 0;
    int PEM_PDEVMATPEM = 0;  // returns: percent of the goods, and their IPI
    double PEM_VDEVIPIPEM = 0;

    // Approximate tax burden
    double PEM_ALIQESTPEM = 0, PEM_ALIQFEDPEM = 0, PEM_ALIQMUNPEM = 0, PEM_ALIQTOTPEM = 0;
    double PEM_TRIBESTPEM = 0, PEM_TRIBFEDPEM = 0, PEM_TRIBMUNPEM = 0, PEM_TRIBTOTPEM = 0;

    // Imports
    double PEM_VALBASIMPM = 0, PEM_VALIMPIMPM = 0, PEM_VALIOFIMPM = 0, PEM_VALSISCOMM = 0;
    int PEM_NUMADICPEM = 0, PEM_SEQADICPEM = 0;
    QString PEM_DRAWBACPEM, PEM_NREGEXPPEM;

    // Quotes only: description, list price, discount limit, and what has been delivered
    QStringList CTV_TBDESCRMATSER{QString()};
    double CTV_PRECOVENCTV = 0, CTV_DESMAXCTV = 0, CTV_QTDENTPEM = 0, CTV_VUNIENTPEM = 0, CTV_VITEENTPEM = 0;
    double CTV_CUSUNIANT = 0;  // less its discount, before it was confirmed anew without it; not stored

    bool isLive() const { return PEM_FLAGALT != fmEXCLUSAO; }
    QString PEM_CSTICM_TAB_A() const { return PEM_CSTICMPEM.left(1); }    // origin of the goods
    QString PEM_CSTICM_TAB_B() const { return PEM_CSTICMPEM.mid(1, 2); }  // situation
    double PEM_TOTALdeACESSORIAS() const { return PEM_VALFRETPEM + PEM_VALOUTRPEM + PEM_VALSEGUPEM; }

    bool operator==(const TTKTBPEMSERePRO&) const = default;
};

// The lines of one kind. The forms take no more than the maximum; whatever is stored is read.
using TKTBPEMSERePRO = QList<TTKTBPEMSERePRO>;
constexpr int KMAXIMOdeITENS = 100;

// for (auto& line : liveLines(order.KTBPEDPRODUTOS))
inline auto liveLines(auto& lines) {
    return lines | std::views::filter(&TTKTBPEMSERePRO::isLive);
}
int countLive(const TKTBPEMSERePRO& lines);
// The lines of text that the live ones have in that description.
int countTextLines(const TKTBPEMSERePRO& lines, QStringList TTKTBPEMSERePRO::*description);

// Appends a blank line of the kind.
TTKTBPEMSERePRO& FATURPEM_PREPITEM(TKTBPEMSERePRO& lines, const QString& kind);
// Null when there is none; removed lines are found too.
auto* PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(auto& lines, const QString& code) {
    const auto found = std::ranges::find(lines, code, &TTKTBPEMSERePRO::PEM_CODMATPEM);
    return found == lines.end() ? nullptr : &*found;
}
TTKTBPEMSERePRO* PEM_PESQUISA_SERVICOnaTABELA(TKTBPEMSERePRO& lines, int itemNumber);
// The product as it was saved, when what was agreed on still stands: no more of it is ordered now, nor for
// less, and what was given away isn't sold. Null otherwise. Another customer has what was usual or typed, but
// not where the former one has a price of his own, by which a typed one was judged.
const TTKTBPEMSERePRO* agreedLine(const TKTBPEMSERePRO& saved, const TTKTBPEMSERePRO& line,
                                  const QString& formerCustomer = {});

QString PREPARA_NUMEROdoITEM(const QString& code);  // "3" is "003)"
// The billing service that a line's code names: "002-00015" is the second item, of service "00015".
QString serviceOfItem(const QString& code);
inline QString TRISINFORMADOpeloUSUARIO(bool isTyped) {
    return isTyped ? "I" : "C";
}

// Classification, NCM, unit and bar code from the current product.
void COMPLEMENTA_PRODUTOcomCADASTRO(TTKTBPEMSERePRO& line);
// What a new line takes from it besides: FCI and CEST.
void takeFciAndCest(TTKTBPEMSERePRO& line);

// The stored lines of a document with their texts, in the order of their codes.
TKTBPEMSERePRO FATURPEM_LEITEMdePEDIDOVENDA(int order, const QString& kind);
TKTBPEMSERePRO FATURPEM_LEITEMdeCOTACAOVENDA(int quote, const QString& kind);
// Those of another company's order, without their texts, from its own table of items.
TKTBPEMSERePRO productsElsewhere(const Table& ofCompany, int order);
// The current one of an order's products, without its texts.
TTKTBPEMSERePRO productOf(const Cursor& item);
TypedCfop typedCfopOf(const Cursor& item);
// Makes the live lines the stored ones of that kind, whatever their state; all others go, with their texts.
// Inside the caller's ChangeGroup. False: another station has a record.
[[nodiscard]] bool FATURPEM_GRAVAITEMdePEDIDOVENDA(int order, const QString& kind,
                                                   const TKTBPEMSERePRO& lines);
[[nodiscard]] bool FATURPEM_GRAVAITEMdeCOTACAOVENDA(int quote, const QString& kind,
                                                    const TKTBPEMSERePRO& lines);
