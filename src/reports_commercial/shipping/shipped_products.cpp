#include "reports_commercial/shipping/shipped_products.h"

#include "products/fiscal/cfop.h"

// What he has sold of his consignment is with the customer already, and some sales leave with another note.
static bool staysWhereItIs(const TTKTBPEMSERePRO& product) {
    const QString& cfop = product.PEM_CODFISPEM;
    return IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(cfop) || IDENTIFICAseCFOPdeVENDAsemREMESSA(cfop);
}

// Gifts and packaging beside it are in the van, too.
static bool isSoldFromVan(const TTKTBPEMSERePRO& product) {
    return IDENTIFICAseCFOPdeVENDAforaDOestabelecimento(product.PEM_CODFISPEM);
}

TKTBPEMSERePRO productsToShip(int order, bool isNamed) {
    const TKTBPEMSERePRO all = FATURPEM_LEITEMdePEDIDOVENDA(order, "M");
    TKTBPEMSERePRO shipped = all;
    if (std::ranges::any_of(all, isSoldFromVan)) shipped.clear();
    shipped.removeIf(staysWhereItIs);
    return shipped.isEmpty() && isNamed ? all : shipped;
}
