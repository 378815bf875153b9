// The checks of the billing tables. Each opens its tables, asks what it needs, and lists every record that it
// changes or deletes. A record that another station keeps stays as it is.
#pragma once

// Orders and their history against customers, salesmen and products; deletes items and instalments that
// belong to no document. Returns how many salesmen and products it had to make up.
int VALIDA_CADASTRO_PEDIDOS();
// The billing base of the orders against that of their CFOPs.
void AJUSTA_BASEdeFATURAMENTO();

// Instalments against the commitments that were made of them.
void BATIMENTOPEDIDOSEARECEBER();
// Gives commitments the salesman of their order or their customer.
void VALIDA_VENDEDORnoCOMPROMISSO();

// What products hold for open quotes is computed anew; what they hold for orders is set to zero.
void VERIFICA_JAEMCOTACOES();
void ZERAMENTO_JAEMPEDIDOS();
// The situation of each quote against the orders that were made of it.
void VALIDACAOdasCOTACOESdeVENDAS();

// Classification, unit and NCM of items, from their products.
void VALIDA_FATURPEM();
// The ISS that was withheld in a period against the rules.
void VALIDA_RETENCAOdoISS();
// The import taxes of the items in the fiscal books, from their orders.
void VERIFICA_PRODUTOS_FATURAMENTO();

// Orders that are in neither table come back: from FATURANT.DBF into the history, or whole from a backup.
void RECUPERACAOdePEDIDOSparaHISTORICO();
void RECUPERACAOdePEDIDOSdoBACKUP();
