// The packed switches of orders and of their items, for those who read the tables themselves. A loaded order
// has them as fields.
#pragma once

#include "framework/tables/packed_flags.h"
#include "framework/text/numbers.h"

enum class TflgFLAGPED {
    flg01CODTRIBPED = flagAt(1),
    flg02DESTMERPED = flagAt(2),
    flg03JAEMIINSS = flagAt(3),  // "S": the INSS payment form was printed
    flg04CODFRETPED = flagAt(4),
    flg05INDPRESPED = flagAt(5),  // blank stands for "9"
    flg06NFDEMOPED = flagAt(6),
    flg07TIPONFPED = flagAt(7),
    flg08EMIETIPED = flagAt(8),
    flg12RETISSPED = flagAt(12),
    flg13FINANFEPED = flagAt(13),
    flg14JAEMIFICEMB = flagAt(14),  // "S": the packing list was printed
    flg17SOMICMTOT = flagAt(17),
    flg18ORIGALIPED = flagAt(18),
    flg20NFPROPRPED = flagAt(20),
    flg21INTEGRACAO = flagAt(21),  // the note: "P" has yet to reach the other modules, "S" has, "C" all but
                                   // accounting, which couldn't be reached
    flg22FALTALIVRO = flagAt(22),  // "S": it has yet to reach the fiscal books
    flg23a29PEDCONTRATO = flagAt(23, 7),  // the contract order that this one is in; 0: deleted since
    flg30INUTILIZANDO = flagAt(30),       // "S": the authority was asked to void the note's number
    flg31a40PEDIDOARQ = flagAt(31, 10),   // which order of a file it is, or a copy of: campPEDIDOARQ
    flg41ESTCLIPED = flagAt(41, 2),       // the customer's state, for which the goods are taxed
    flg43CONTICMPED = flagAt(43),         // kindOfTaxpayer(), for which they are taxed
    flg44a46NDOCIMPPED = flagAt(44, 3),   // end of an import document's number, too long for DOCIMPPED
    flg47CLIRETPED = flagAt(47),          // "S", "N": whether he withholds taxes from services
    flg48a50ORIGENS = flagAt(48, 3),      // first digits of campORIGENSPED
    flg51a56INFORMADOS = flagAt(51, 6),   // what was typed in place of proposals
    flg57COMINFORMADA = flagAt(57),       // whether the commission was
    flg58a60ORIGENS = flagAt(58, 3),      // the other ones
};
using enum TflgFLAGPED;
// ABREFLAG(history, flag) reads those of the history.
inline FlagColumn columnOfFlags(TflgFLAGPED) {
    return {DMFATURA.TBFATURPED, "FLAG_PED"};
}

// campORIGENSPED
inline QString originsOf(const Cursor& order) {
    return ABREFLAG(order, flg48a50ORIGENS) + ABREFLAG(order, flg58a60ORIGENS);
}

// campVALCOTPED, which has six decimals. The column has two, so it tells the price of ten thousand.
inline double quotedRateOf(const Cursor& order) {
    return FLOAT_ROUND(order.number("PEDVALOR8") / 10000, 6);
}

// In reais. A note that completes a quantity has that in the column of the goods.
inline double valueOfGoods(const Cursor& order) {
    return ABREFLAG(order, flg13FINANFEPED) == "Q" ? 0 : order.number("VALMATPED");
}

enum class TflgFLAGPEM {
    flg01PPEMCODBASIRF = flagAt(1),
    flg02PPEMCODBASINS = flagAt(2),
    flg03MOVESTPEM = flagAt(3),  // "N": the item does not move stock
    flg04PPEMCODBASPCC = flagAt(4),
    flg05PPEMDESBASEICM = flagAt(5),
    flg06PPEMISINFICMS = flagAt(6),
    flg07PPEMISINFST = flagAt(7),
    flg08PPEMISINFPIS = flagAt(8),
    flg09PPEMISINFFIN = flagAt(9),
    flg10PPEMISINFIPI = flagAt(10),
    flg11PPEMCODBASISS = flagAt(11),
    flg12CRIPARSERPEM = flagAt(12),      // "N": the service is charged whole, with the last instalment
    flg13a15INFORMADOS = flagAt(13, 3),  // first letters of PEM_INFORMADOS
    flg16SEMCOBRANCA = flagAt(16),       // "S": the goods are not charged, whatever they are worth
    flg17a20INFORMADOS = flagAt(17, 4),  // the others
};
using enum TflgFLAGPEM;
inline FlagColumn columnOfFlags(TflgFLAGPEM) {
    return {DMFATURA.TBFATURPEM, "FLAG_PEM"};
}
