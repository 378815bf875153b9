// Sale prices. A product has a price of its own or one in each price table, in reais or in the products'
// currency; a customer's own price (CONTATPR) comes before both.
#pragma once

#include <QDate>
#include <QList>
#include <optional>

#include "framework/registers/register.h"

class TZNGETFLOAT;

extern const Register ESTOQPRE;  // the price tables

constexpr int kRightToPrices = 138;  // to change them

// In which a document states its prices, at the quotation of that day. Without a code: in reais.
struct DocumentCurrency {
    QString code = {};
    QDate day = {};
};

// What one unit of it is worth in reais; 0 when it is not known. The user is asked for a missing quotation.
double quotationOf(const DocumentCurrency& currency);

struct SalePrice {
    double value = 0;                 // for the product's price unit
    bool vtISPRECOdoCLIENTE = false;  // it is the customer's own
    QString ofTable = {};             // by which it was quoted
};
// Of the current product; table and customer may be empty. A price in currency without a quotation of the day
// is 0, and the user is asked for the quotation: not for use inside a ChangeGroup.
SalePrice IDENTIFICA_PRECOdeVENDA(const QString& priceTable, const QString& customer,
                                  const DocumentCurrency& currency = {});

// Whether the customer has a price or a discount of his own for the current product.
bool isPricedForCustomer(const QString& customer);
bool isPricedForCustomer(const QString& customer, const QString& product);
bool hasFixedPriceFor(const QString& customer);  // and not a discount

// A price that was computed: in cents, or with all the decimals that prices have where a cent is much of it, as it is
// of a screw.
double roundedPrice(double price);

// By which a discount is judged: as above, but a product that has its prices in tables only has the lowest of
// them where none was chosen, or one that it has left since. Without a quotation of the day the last one may
// do, or any discount would pass.
enum class Quotations { OfTheDay, OrTheLast };
double priceForDiscounts(const QString& priceTable, const QString& customer, const DocumentCurrency& currency,
                         Quotations quotations);

// Offers what the current product costs the customer by each table, below the field that takes a price. The code of
// the chosen table; empty when none was chosen.
QString SELECIONA_PRECOdoPRODUTO(TZNGETFLOAT& field, const QString& customer,
                                 const DocumentCurrency& currency = {});

// What a product has in one price table.
struct TKTBMATPRECOS {
    QString PRE_CODPREMPR, PRE_DESCRPRE, PRE_OBSPRE;
    double PRE_PREVENMPR = 0, PRE_PREMOEMPR = 0, PRE_PESLIQMPR = 0, PRE_PESBRUMPR = 0;
    // fmINICIALIZA: nothing is stored; fmSEMALTERACAO: as stored; fmALTERACAO: to be written.
    TfmINCALT PRE_FLAGALT = fmINICIALIZA;
    // In reais and in currency, gross and net, as they were read.
    std::pair<double, double> loadedPrices, loadedWeights;

    bool operator==(const TKTBMATPRECOS&) const = default;
    bool isEmpty() const;  // all four values are zero
    // Whether the product is in this table, or will be once the row is written.
    bool exists() const { return PRE_FLAGALT == fmALTERACAO ? !isEmpty() : PRE_FLAGALT == fmSEMALTERACAO; }
    double price() const { return PRE_PREVENMPR != 0 ? PRE_PREVENMPR : PRE_PREMOEMPR; }
};
using PriceRows = QList<TKTBMATPRECOS>;

// One row for each price table, in the order of their codes.
PriceRows ESTOQMPR_LEITEM(const QString& product);
// Writes the rows marked fmALTERACAO, all or none; an empty one is deleted. False: the user was told.
[[nodiscard]] bool ESTOQMPR_GRAVAITEM(const QString& product, const PriceRows& rows);
// The product's row in a table; null when it is not in it.
const TKTBMATPRECOS* PESQUISA_PRECOnaTABELA(const PriceRows& rows, const QString& priceTable);

// What is wrong with a price, or with weights, of a product or of a row; empty when nothing is.
QString faultOfPrices(double inReais, double inCurrency);
QString faultOfWeights(double gross, double net);
