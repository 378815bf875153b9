#include "reports_commercial/shipping/shipped_products.h"

#include "products/fiscal/cfop.h"

// What he has sold of his consignment is with the customer already, and what is billed before its delivery
// leaves with a later note.
static bool staysWhereItIs(const TTKTBPEMSERePRO& product) {
    const QString& cfop = product.PEM_CODFISPEM;
    return IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(cfop) || IDENTIFICAseCFOPdeENTREGA_FUTURA(cfop);
}

TKTBPEMSERePRO productsToShip(int order, bool isNamed) {
    const TKTBPEMSERePRO all = FATURPEM_LEITEMdePEDIDOVENDA(order, "M");
    TKTBPEMSERePRO shipped = all;
    shipped.removeIf(staysWhereItIs);
    return shipped.isEmpty() && isNamed ? all : shipped;
}
