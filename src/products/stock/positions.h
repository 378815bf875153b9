// Stock positions: how much of a product lies in a deposit, and whose it is.
//
// Whoever changes any stock figure of a product holds the lock of the product's record until his group of
// changes ends. It stands for the product's positions, monthly balances and movements too.
#pragma once

#include <QStringList>
#include <QVariantList>

#include "framework/registers/register.h"

inline const QString KDEPOSITO_CENTRAL = "01";

// {product, deposit} alone are the company's own goods in its own hands.
struct StockPosition {
    QString product;
    QString deposit = KDEPOSITO_CENTRAL;
    QString possession = "E";  // "E" own, "P" own but with others, "T" of others
    QString possessorKind =
        "N";  // "C" customer, "F" supplier; means nothing for own goods, nor does his code
    QString possessor = {};

    bool isOwn() const { return possession == "E"; }
    QVariantList key() const { return {product, deposit, possession, isOwn() ? QString() : possessor}; }
    static StockPosition of(const Cursor& positions);  // of the current record
};

using StockQuantities = QList<std::pair<StockPosition, double>>;

// CONSULTA() is the query of the main menu; MOSTRA() shows the current position.
extern const Register ESTOQDEP;

enum class TflgFLAGDEP { flg01TEMINVDEP = flagAt(1) };  // "S": is being counted
using enum TflgFLAGDEP;
inline FlagColumn columnOfFlags(TflgFLAGDEP) {
    return {DMESTOQUE.TBESTOQdep, "FLAG_DEP"};
}

// Puts ESTOQDEP.table on the position. False: nothing has been there yet, all its figures are zero.
bool ESTOQDEP_LESALDOS(const StockPosition& position);

// Whose goods lie in the current position, and where: "Da empresa em seu poder", "Em: C-0000000123".
QString TRADUZ_LITERALdaPOSSE();

// Those of a product, in the order of their deposits.
QList<StockPosition> positionsOf(const QString& product);

// What is there, less what is promised, plus what is ordered: of the current position.
double APURA_SALDO_TOTALdaQTDEdoDEPOSITO();

// What lies in the current position, at the average cost of its product, on which ESTOQMAT stands: the stored value is
// that of its last movement.
double valueOfPosition();

struct StockAvailability {
    double quantity = 0;  // as above; zero in a position that does not exist
    QString shortage;     // what to tell the user when it is not enough
};
// `inOrder` or `inQuote` is what the document being edited has reserved already: the text shows what the others
// hold.
StockAvailability availabilityOf(const StockPosition& position, double inOrder = 0, double inQuote = 0);

// Takes the locks of the products, in the order of their codes, until the caller's ChangeGroup ends. A
// document with several products calls it before its first change, so that two stations never wait for each
// other. False, after the user was told: one is in use.
[[nodiscard]] bool lockProducts(QStringList codes);

struct OpeningBalance {
    QString location;
    double quantity = 0, value = 0;
};
// Records the opening balance of a position, and corrects that of its product by the difference. What is as
// it was loaded stays as it is by now. False: nothing was written, the reason in KMENS_GERAL unless the user
// knows it.
[[nodiscard]] bool ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO(const StockPosition& position, OpeningBalance opening,
                                                       const std::optional<OpeningBalance>& loaded = {});

// Works out the current quantities and values of a position and its product. With the kind "R" the average
// cost begins with that of the opening balance once more, before all movements are counted again. Failures
// as above.
[[nodiscard]] bool CALCULA_SALDO_ATUALdoPRODUTO(const StockPosition& position, const QString& kind);

// Why the position cannot be deleted; empty when it holds nothing, nor has promised anything.
QString whyPositionMustStay(const StockPosition& position);
// Deletes it unless it must stay. Failures as above.
[[nodiscard]] bool ESTOQDEP_EXCLUSAO(const StockPosition& position);

// The window with the opening balances of a product in its deposits. The product must have been recorded.
void ESTOQDEP_INCALT(const QString& product, const QString& name);
