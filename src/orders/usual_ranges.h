// The ranges by which most reports, files and tools select, with their usual words. The argument names the
// controls: codes(rangeOfCustomers("CODCLIPED"), CONTACLI).
#pragma once

#include "billing_tables/carriers.h"
#include "framework/reports/selection_form.h"
#include "parties/collaborators.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"

inline RangeTexts rangeOfCustomers(const char* name) {
    return {name, "Código do Cliente", "CÓDIGO DO CLIENTE INICIAL MAIOR QUE CÓDIGO FINAL.", "Cliente"};
}
inline RangeTexts rangeOfSalesmen(const char* name) {
    return {name, "Código do Vendedor", "CÓDIGO DO VENDEDOR INICIAL MAIOR QUE CÓDIGO FINAL.", "Vendedor"};
}
inline RangeTexts rangeOfCarriers(const char* name) {
    return {name, "Código da Transportadora", "CÓDIGO DA TRANSPORTADORA INICIAL MAIOR QUE CÓDIGO FINAL.",
            "Transportadora"};
}
inline RangeTexts rangeOfProducts(const char* name) {
    return {name, "Código do Produto", "CÓDIGO DO PRODUTO INICIAL MAIOR QUE CÓDIGO FINAL.", "Produto"};
}
inline RangeTexts rangeOfProductGroups() {
    return {"GRUPOMAT", "Grupo do Produto", "CÓDIGO DO GRUPO INICIAL MAIOR QUE CÓDIGO FINAL.", "Grupo"};
}
inline RangeTexts rangeOfCfops(const char* name) {
    return {name, "Código Fiscal", "CÓDIGO FISCAL INICIAL MAIOR QUE CÓDIGO FINAL.", "CFOP"};
}
inline RangeTexts rangeOfOrders(const char* name) {
    return {name, "Número do Pedido", "NÚMERO DO PEDIDO INICIAL MAIOR QUE NÚMERO FINAL.", "No. Pedido"};
}
inline RangeTexts rangeOfDays(const char* name, const QString& caption, const QString& title) {
    return {name, caption, "DATA INICIAL MAIOR QUE DATA FINAL.", title};
}
inline RangeTexts rangeOfIssueDays(const QString& title) {
    return {"DATCONTPED", "Data emissão da Nota", "DATA DA EMISSÃO DA NOTA INICIAL MAIOR QUE DATA FINAL.",
            title};
}
inline RangeTexts rangeOfAreas() {
    return {"CODARECLI", "Código de Área", "CÓDIGO DO ÁREA INICIAL MAIOR QUE CÓDIGO FINAL.", "Área"};
}
inline RangeTexts rangeOfCustomerGroups() {
    return {"GRUPOCLI", "Grupo do Cliente", "GRUPO DO CLIENTE INICIAL MAIOR QUE GRUPO FINAL.", "Grupo"};
}
inline RangeTexts rangeOfDeliveryDays(const QString& title) {
    return {"DATPRACTV", "Prazo de Entrega", "PRAZO DE ENTREGA INICIAL MAIOR QUE DATA FINAL.", title};
}
inline RangeTexts rangeOfShifts() {
    return {"TURNOPRCTV", "Turno de Produção", "TURNO DE PRODUÇÃO INICIAL MAIOR QUE CÓDIGO FINAL.", "Turno"};
}

// The choice "Serviço", "Produto", "Independe", and whether it takes a document of this content: "S", "M", or
// "A" for both.
inline QStringList contentChoices() {
    return {"Serviço", "Produto", "Independe"};
}
inline bool takesContent(const RadioGroup& choice, const QString& content) {
    return choice.index() == 2 || content == "A" || content == (choice.index() == 0 ? "S" : "M");
}
