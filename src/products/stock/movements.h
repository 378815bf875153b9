// Stock movements: the one way in which quantities of products change. Nothing here opens a window, except
// where it says so.
//
// Writing a movement takes back the stored one of its key, by that one's own date, position, quantity and
// total, and then applies the new one: to the product, the position and the months, all or nothing. What is
// dated outside the stock's fiscal year is stored, and changes no balance.
//
// Notes, quotes and the fiscal books go through StockDocument (stock_document.h).
#pragma once

#include <QDate>
#include <optional>

#include "products/stock/positions.h"

// seek({product, document, deposit}).
extern const Register ESTOQMOV;

// What must be open while movements are written or deleted.
QList<Table*> stockMovementTables();

constexpr int KTAMANHOdoNUMNOTA = 15;  // longer document numbers lose their first characters

// A movement as a value; a new one has the defaults of an inclusion.
struct TmanESTOQMOV {
    // The key
    QString CODMATMOV = {}, NUMNOTAMOV = {}, CODTDEMOV = KDEPOSITO_CENTRAL;

    QString TIPONFMOV = {};   // "E" entry, "S" exit
    QString ORIGEMMOV = {};   // see movement_origins.h
    QString ORIGDOMOV = {};   // who has made it: "D" typed, "T" transfer, "F" billing, "L" books
    QString CODPOSMOV = "E";  // the possession of the deposit
    QString TIPCODMOV = "N", CLIFORMOV = {};  // customer "C" or supplier "F"
    QString SGCODTDEMV = {};                  // the deposit on the other side of a transfer
    QDate DATCONTMOV = {}, DATAEMIMOV = {};   // of the stock, of the document
    double QTDEMOV = 0;                       // never negative
    double CUSUNITMOV = 0, VALUNIMOV = 0;     // cost, and price on the document
    QString CONTAMOV = {}, CODPRJMOV = {}, CODTCCMOV = {}, CODVENMOV = {};
    QString REFEMOV =
        {};  // of the entry's payables; in the exit of a component, the product that it went into
    int TOTPARMOV = 0;
    bool ISBAIXAosCOMPONENTES = true;  // an entry by production brings the exits of its components along
    double averageBefore = 0;          // of a stored one: the product's average cost when it was written

    static TmanESTOQMOV of(const Cursor& movements);  // the current record
    bool operator==(const TmanESTOQMOV&) const = default;
    bool isEntry() const { return TIPONFMOV == "E"; }
    double TOTALMOV() const;
    StockPosition position() const { return {CODMATMOV, CODTDEMOV, CODPOSMOV, TIPCODMOV, CLIFORMOV}; }
    QVariantList key() const { return {CODMATMOV, NUMNOTAMOV.right(KTAMANHOdoNUMNOTA), CODTDEMOV}; }
};

// Before the ChangeGroup in which movements of that day are written: what the user has to be asked or told,
// such as a missing quotation of the stock's currency. False, after he was told: they cannot be written.
[[nodiscard]] bool ESTOQMOV_PREPARA_GRAVACAO(const QDate& day);

// These join the caller's ChangeGroup, if he has one, and leave ESTOQMAT where it stands. False: nothing was
// changed; after his group he shows KMENS_GERAL, which is empty when the user knows the reason already.
//
// An entry without a quantity is refused.
[[nodiscard]] bool ESTOQMOV_ATUALIZA_MOVIMENTACAO(const TmanESTOQMOV& movement);
// With the exits of its components and the other side of a transfer. One that does not exist is no failure.
[[nodiscard]] bool ESTOQMOV_EXCLUSAO(const QString& product, const QString& document, const QString& deposit);

// Deletes the movement on which TBESTOQhmo, the history, stands; it counts in no balance. False: in use.
[[nodiscard]] bool ESTOQHMO_EXCMESMO();

// The products whose stock a write of the movement changes, for lockProducts().
QStringList productsMovedBy(const TmanESTOQMOV& movement);
// The stored movement on the other side of a transfer.
std::optional<TmanESTOQMOV> counterpartOf(const TmanESTOQMOV& movement);
// Whether the day lies in the stock's fiscal year.
bool isInStockPeriod(const QDate& day);

double CALCULA_VALOR_TOTAL(double quantity, double unitCost);
// What a unit of the current product costs when it leaves.
double APURACAOdoCUSTO_UNITARIO();
// What so many units of the current product have cost when it came in last, and what stood on the document.
// Where the product's four decimals are few, as for a milligram or a thousand, with all that its movement
// has.
double lastEntryCost(double units = 1);
double lastEntryValue(double units);
// Whether the cost of an entry is near enough to the last one of the current product. With messages the user
// is asked whether to go on; without, the reason is in KMENS_GERAL.
bool CONSISTE_CUSTO_UNITARIOnoINTERVALO(TmsgOPCAO option, double unitCost);
