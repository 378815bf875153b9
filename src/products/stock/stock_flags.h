// The switches of the stock module, in its installation record. The caller has opened TBARQINS on that one.
#pragma once

#include "framework/tables/data_modules.h"
#include "framework/tables/packed_flags.h"

enum class TflgFLAGEST {
    flg01NUMSOLFOL = flagAt(1),  // requests for quotations on a printed sheet
    flg02PESTSEMUSO = flagNotUsed(2),
    flg03PEST_I_CONTAS = flagAt(3),    // integration with receivables and payables
    flg04PEST_I_CONTABIL = flagAt(4),  // with accounting
    flg05a06PERLIMENT = flagAt(5, 2),  // how far the cost of an entry may be from the last, in percent
    flg07PESTSEMUSO = flagNotUsed(7),
    flg08PESTAPUPOSICAO = flagAt(8),  // read by the stock module only
};
using enum TflgFLAGEST;
inline FlagColumn columnOfFlags(TflgFLAGEST) {
    return {DMARQUIVOS.TBARQINS, "FLAG_EST"};
}

// What a listing of the installation says of them.
inline QStringList describeStockFlags() {
    return {"Solicitação de Cotação - No. por Folha: " + ABREFLAG(flg01NUMSOLFOL),
            "Limite para valor unitário das entradas: " + ABREFLAG(flg05a06PERLIMENT).trimmed() + " %"};
}
