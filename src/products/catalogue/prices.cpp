#include "products/catalogue/prices.h"

#include <algorithm>
#include <functional>

#include "framework/codes/currency_quotation.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "framework/ui/option_grid.h"
#include "parties/customer_prices.h"
#include "platform/tables/change_group.h"

namespace {

Table &products = DMESTOQUE.TBESTOQmat, &tablePrices = DMESTOQUE.TBESTOQmpr;

double lastQuotationOf(const QString& currency) {
    const OpenTables opened(DMCONTAS.TBCONTACOT);
    if (!opened) return 0;
    const auto quotation = cursorByKey(DMCONTAS.TBCONTACOT);
    quotation->seekNearest({currency, QString(5, QChar(0xFF))});
    const bool isFound = quotation->atEnd() ? quotation->last() : quotation->prior();
    return isFound && quotation->text("CODMOE") == currency ? quotation->number("VALORCOT") : 0;
}

// Turns prices, which stand in reais or in the products' currency, into those of a document. The user is
// asked for a missing quotation when it is needed, and once.
class PriceConversion {
  public:
    explicit PriceConversion(const DocumentCurrency& target, Quotations quotations = Quotations::OfTheDay)
        : m_target(target), m_quotations(quotations) {}

    double fromReais(double price) {
        if (m_target.code.isEmpty()) return price;
        if (!m_quotation) m_quotation = rateOf(m_target);
        return *m_quotation == 0 ? 0 : FLOAT_ROUND(price / *m_quotation, 4);
    }
    double operator()(double inReais, double inCurrency) {
        if (inCurrency == 0) return fromReais(inReais);
        if (!m_target.code.isEmpty() && m_target.code == znGERAL.KCODMOEMAT) return inCurrency;
        if (!m_ofProducts) m_ofProducts = rateOf({znGERAL.KCODMOEMAT, znGERAL.DATADIA});
        return fromReais(roundedPrice(inCurrency * *m_ofProducts));
    }

  private:
    double rateOf(const DocumentCurrency& currency) const {
        const double rate = quotationOf(currency);
        return rate != 0 || m_quotations == Quotations::OfTheDay ? rate : lastQuotationOf(currency.code);
    }

    const DocumentCurrency m_target;
    const Quotations m_quotations;
    std::optional<double> m_quotation, m_ofProducts;
};

// What the current product costs for everybody.
double listPrice(const QString& priceTable, PriceConversion& convert) {
    double inReais = products.number("PRECOVEN"), inCurrency = products.number("PREVENMOE");
    if (!TznOBRVCL::ISSTRSPACE(priceTable)) {
        const OpenTables opened(tablePrices);
        if (!opened) return 0;
        if (tablePrices.seek(products.text("CODIGOMAT"), priceTable)) {
            inReais = tablePrices.number("PREVENMPR");
            inCurrency = tablePrices.number("PREMOEMPR");
        }
    }
    return convert(inReais, inCurrency);
}

double lowestTablePrice(PriceConversion& convert) {
    double lowest = 0;
    for (const TKTBMATPRECOS& row : ESTOQMPR_LEITEM(products.text("CODIGOMAT"))) {
        const double price = row.exists() ? convert(row.PRE_PREVENMPR, row.PRE_PREMOEMPR) : 0;
        if (price != 0 && (lowest == 0 || price < lowest)) lowest = price;
    }
    return lowest;
}

using ListPrice = std::function<double(PriceConversion&)>;

SalePrice priceOfCustomer(const QString& customer, PriceConversion& convert, const ListPrice& list) {
    if (TznOBRVCL::ISSTRSPACE(customer)) return {list(convert)};
    const OpenTables opened(CONTATPR.table);
    if (!opened) return {};
    if (!isPricedForCustomer(customer)) return {list(convert)};
    const double fixed = CONTATPR.table.number("PREVENTPR"), discount = CONTATPR.table.number("PERCPRETPR");
    const double price =
        fixed != 0 ? convert.fromReais(fixed) : FLOAT_ROUND((100 - discount) * list(convert) / 100, 4);
    return {price, price != 0};
}

// Another station may have changed the prices of a row whose weights the user has changed, or the other way round.
// Two that must agree with each other are written together.
bool writeRow(const QString& product, const TKTBMATPRECOS& row) {
    const bool isStored = tablePrices.seek(product, row.PRE_CODPREMPR);
    if (row.isEmpty()) return !isStored || removeRecord(tablePrices);
    if (!editStamped(tablePrices, isStored)) return false;
    tablePrices.set("CODMATMPR", product);
    tablePrices.set("CODPREMPR", row.PRE_CODPREMPR);
    if (!isStored || row.loadedPrices != std::pair(row.PRE_PREVENMPR, row.PRE_PREMOEMPR)) {
        tablePrices.set("PREVENMPR", row.PRE_PREVENMPR);
        tablePrices.set("PREMOEMPR", row.PRE_PREMOEMPR);
    }
    if (!isStored || row.loadedWeights != std::pair(row.PRE_PESBRUMPR, row.PRE_PESLIQMPR)) {
        tablePrices.set("PESBRUMPR", row.PRE_PESBRUMPR);
        tablePrices.set("PESLIQMPR", row.PRE_PESLIQMPR);
    }
    tablePrices.post();
    return true;
}

}  // namespace

double quotationOf(const DocumentCurrency& currency) {
    const OpenTables opened(DMCONTAS.TBCONTAMOE, {&DMCONTAS.TBCONTACOT});
    const bool isKnown =
        opened && TznADM::ACHA_COTACAO(currency.code, TznOBRVCL::DTOC(currency.day), msgCOM_MENSAGEM);
    if (!isKnown) TznADM::QuotedRun::addWithoutValue("Produto " + products.text("CODIGOMAT"), currency.code);
    return isKnown ? TznADM::znVALORdaCOTACAO : 0;
}

double roundedPrice(double price) {
    return FLOAT_ROUND(price, price < 1 ? 4 : 2);
}

SalePrice IDENTIFICA_PRECOdeVENDA(const QString& priceTable, const QString& customer,
                                  const DocumentCurrency& currency) {
    PriceConversion conversion(currency);
    return priceOfCustomer(customer, conversion,
                           [&](PriceConversion& convert) { return listPrice(priceTable, convert); });
}

bool isPricedForCustomer(const QString& customer) {
    return isPricedForCustomer(customer, products.text("CODIGOMAT"));
}
bool isPricedForCustomer(const QString& customer, const QString& product) {
    const OpenTables opened(CONTATPR.table);
    return opened && CONTATPR.seek({customer, product});
}

bool hasFixedPriceFor(const QString& customer) {
    const OpenTables opened(CONTATPR.table);
    return isPricedForCustomer(customer) && CONTATPR.table.number("PREVENTPR") != 0;
}

double priceForDiscounts(const QString& priceTable, const QString& customer, const DocumentCurrency& currency,
                         Quotations quotations) {
    PriceConversion conversion(currency, quotations);
    const ListPrice list = [&](PriceConversion& convert) {
        const double price = listPrice(priceTable, convert);
        return price != 0 ? price : lowestTablePrice(convert);
    };
    return priceOfCustomer(customer, conversion, list).value;
}

QString SELECIONA_PRECOdoPRODUTO(TZNGETFLOAT& field, const QString& customer,
                                 const DocumentCurrency& currency) {
    const QString product = products.text("CODIGOMAT");
    PriceRows rows = ESTOQMPR_LEITEM(product);
    rows.removeIf([](const TKTBMATPRECOS& row) { return !row.exists(); });
    if (rows.isEmpty()) {
        APRESENTA_KMENS("NÃO EXISTE TABELA DE PREÇOS PARA O PRODUTO INFORMADO: " + product);
        return {};
    }
    PriceConversion conversion(currency);
    TobropcFIXO options(2);
    options.TAMANHOprimeiraCOLUNA = 130;
    for (const TKTBMATPRECOS& row : std::as_const(rows)) {
        const SalePrice price = priceOfCustomer(customer, conversion, [&row](PriceConversion& convert) {
            return convert(row.PRE_PREVENMPR, row.PRE_PREMOEMPR);
        });
        options.OPC_ADDITEM(TRANSF(price.value, "@T 999,999,999.9999"), row.PRE_CODPREMPR);
    }
    return options.GRID_SELECAO_FLOAT(field) ? options.SEGCOLSELECIONADA : QString();
}

// The rows of a product

bool TKTBMATPRECOS::isEmpty() const {
    return PRE_PREVENMPR == 0 && PRE_PREMOEMPR == 0 && PRE_PESLIQMPR == 0 && PRE_PESBRUMPR == 0;
}

PriceRows ESTOQMPR_LEITEM(const QString& product) {
    const OpenTables opened(ESTOQPRE.table, {&tablePrices});
    if (!opened) return {};
    PriceRows rows;
    const auto priceTable = ESTOQPRE.table.newCursor();
    for (bool found = priceTable->first(); found; found = priceTable->next()) {
        TKTBMATPRECOS& row = rows.emplace_back(priceTable->text("CODIGOPRE"), priceTable->text("DESCRPRE"),
                                               priceTable->text("OBSPRE"));
        if (!tablePrices.seek(product, row.PRE_CODPREMPR)) continue;
        row.PRE_PREVENMPR = tablePrices.number("PREVENMPR");
        row.PRE_PREMOEMPR = tablePrices.number("PREMOEMPR");
        row.PRE_PESBRUMPR = tablePrices.number("PESBRUMPR");
        row.PRE_PESLIQMPR = tablePrices.number("PESLIQMPR");
        row.loadedPrices = {row.PRE_PREVENMPR, row.PRE_PREMOEMPR};
        row.loadedWeights = {row.PRE_PESBRUMPR, row.PRE_PESLIQMPR};
        row.PRE_FLAGALT = fmSEMALTERACAO;
    }
    return rows;
}

bool ESTOQMPR_GRAVAITEM(const QString& product, const PriceRows& rows) {
    const auto isChanged = [](const TKTBMATPRECOS& row) { return row.PRE_FLAGALT == fmALTERACAO; };
    if (std::ranges::none_of(rows, isChanged)) return true;
    const OpenTables opened(tablePrices);
    if (!opened) return false;
    ChangeGroup changes;
    for (const TKTBMATPRECOS& row : rows)
        if (isChanged(row) && !writeRow(product, row)) return false;
    changes.commit();
    return true;
}

const TKTBMATPRECOS* PESQUISA_PRECOnaTABELA(const PriceRows& rows, const QString& priceTable) {
    const auto row = std::ranges::find(rows, priceTable, &TKTBMATPRECOS::PRE_CODPREMPR);
    return row != rows.end() && row->exists() ? &*row : nullptr;
}

QString faultOfPrices(double inReais, double inCurrency) {
    if (inCurrency == 0) return {};
    if (inReais != 0) return "PREÇO DE VENDA INFORMADO EM REAIS E EM MOEDA. SÓ PODE TER UM DELES.";
    return znGERAL.KCODMOEMAT.trimmed().isEmpty() ? "PREÇO DE VENDA EM MOEDA SEM A DEFINIÇÃO DA MESMA." : "";
}

QString faultOfWeights(double gross, double net) {
    return gross != 0 && net > gross ? "PESO LÍQUIDO MAIOR QUE PESO BRUTO." : "";
}
