// The CFOPs that the company's orders and contracts begin with, in the module's installation record. All
// routines work on DMARQUIVOS.TBARQINS, which is open.
#pragma once

#include "framework/tables/packed_flags.h"
#include "products/fiscal/cfop_parts.h"

// "dentro" and "fora": for customers in the company's own state, and in others.
enum class TflgCODFISINS {
    KCODFISPADR = flagAt(1, 15),   // used last in an order
    KCODFISMTSD = flagAt(16, 15),  // contracts with products and services, dentro
    KCODFISMTSF = flagAt(31, 15),  // ... fora
    KCODFISSERD = flagAt(46, 15),  // contracts with services only, dentro
    KCODFISSERF = flagAt(61, 15),  // ... fora
    KCODFISPEDD = flagAt(76, 15),  // sales orders, dentro
    KCODFISPEDF = flagAt(91, 15),  // ... fora
};
using enum TflgCODFISINS;
inline FlagColumn columnOfFlags(TflgCODFISINS) {
    return {DMARQUIVOS.TBARQINS, "CODFISINS"};
}

// One that nobody has filled in is empty or an empty entry by mask (see TznOBRVCL::ISSTREMPTY).
QString LEITURA_CFOPdaINSTALACAO(TflgCODFISINS which);
[[nodiscard]] bool ATUALIZA_CFOP_ARQUIVO(TflgCODFISINS which, const QString& cfop);

// The current customer's own, as his place wants it, and whether he is a taxpayer; empty when he has none.
QString ownCfopOf(const Cursor& customer);

// What to propose for an order of the current customer: his own CFOP, or the one for his state, or the given one, as his
// place wants it, and whether he is a taxpayer. The tables of customers and of the company are open too.
QString IDENTIFICACAOdoCFOPdoCLIENTE(const QString& otherwise);
// The same kind of operation with the current customer, where his place has another code for it. What was
// another one's may have been for a taxpayer, too, and so may his own before he has changed as one.
QString cfopAtCustomers(const QString& cfop, bool wasAnothers);
// Free trade zones have codes of their own, under which goods are free of ICMS: the one for who has to pay it.
QString cfopWithoutRelief(const QString& cfop);
// The code of a product's operation where the main one goes, for the current customer. Empty where it has none.
QString cfopBeside(const QString& main, const QString& cfop);
// What isn't under the main operation comes back beside a return.
QString ownOperationBeside(const QString& main, const QString& cfop);
// What the main operation has for such goods, at home.
QString cfopOfGoods(const QString& main, KindOfGoods goods);
