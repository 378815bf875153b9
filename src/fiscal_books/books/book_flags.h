// The switches of the books' documents, of their items, and of the installation record of the books' module.
#pragma once

#include "framework/tables/packed_flags.h"

enum class TflgFLAGDOC {
    flg02DOCEXCECAO = flagAt(2),
    flg04ORIGEMDOC = flagAt(4),
    flg09FLGNOTDNF = flagAt(9),
    flg12CODFRETDOC = flagAt(12),
    flg13NFPROPRDOC = flagAt(13),
    flg16INDPRESDOC = flagAt(16),
    flg38a40NDOCIMPDOC = flagAt(38, 3),  // end of an import document's number, too long for DOCIMPDOC
};
using enum TflgFLAGDOC;
inline FlagColumn columnOfFlags(TflgFLAGDOC) {
    return {DMLIVROS.TBLIVRODOC, "FLAG_DOC"};
}

enum class TflgFLAGMER {
    flg01MOVESTMER = flagAt(1),  // blank: yes
    flg02RESSICMMER = flagAt(2),
};
using enum TflgFLAGMER;
inline FlagColumn columnOfFlags(TflgFLAGMER) {
    return {DMLIVROS.TBLIVROMER, "FLAG_MER"};
}

enum class TflgFLAGLIV {
    flg02LISTA_FOR = flagAt(2),
    flg03PLIV_I_CONTABIL = flagAt(3),  // blank: no
    flg04PERTRIICM_VAZIO = flagAt(4),
    flg08PERTRIIPI_VAZIO = flagAt(8),
    flg10PLIVGERLANDIG = flagAt(10),  // "S": a document's entries go to the integration file at once
    flg12LISNFSREG = flagAt(12),
    flg13a15ULTPAGISS = flagAt(13, 3),  // last page and number of the book of services
    flg16a18NUMLIVISS = flagAt(16, 3),
    flg20PLIVATUCLIFOR = flagAt(20),
    flg24PLIV_I_ESTOQUE = flagAt(24),
    flg25PLIV_I_CONTAS = flagAt(25),
};
using enum TflgFLAGLIV;
inline FlagColumn columnOfFlags(TflgFLAGLIV) {
    return {DMLIVROS.TBLIVROINS, "FLAG_LIV"};
}
