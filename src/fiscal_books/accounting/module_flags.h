// The switches in the installation records of two sister modules: accounting and fixed assets.
#pragma once

#include "framework/tables/packed_flags.h"

enum class TflgFLAGCTB {
    flg01RAZCOMQUE = flagAt(1),  // the ledger begins a page for each month
    flg02REPHISANT = flagAt(2),  // a new entry repeats the one before
    flg03PCTBSEMUSO = flagNotUsed(3),
    flg04ACELOTNAO = flagAt(4),  // a batch may close with debits other than its credits
    flg05RAZSEQSEP = flagAt(5),  // the ledger is bound by itself
    flg06a08PCTBSEMUSO = flagNotUsed(6),
    flg09SITUACTB =
        flagAt(9),  // the month: "L" in entry, "S" balances updated, "F" closed, "R" ledger printed
    flg10a12PCTBSEMUSO = flagNotUsed(10),
    flg11TITURAZAO = flagAt(13),  // in spite of its name
    flg14UTIEMPMOD = flagAt(14),
    flg15PCTBSEMUSO = flagNotUsed(15),
    flg16JACTBREFECD = flagAt(16),
    flg17JACTBREFFCON = flagAt(17),
};
using enum TflgFLAGCTB;
inline FlagColumn columnOfFlags(TflgFLAGCTB) {
    return {DMCTGERAL.TBCONTBINS, "FLAG_CTB"};
}

// This program has no component for the record of fixed assets: whoever opens it passes it to ABREFLAG and
// GRAVAFLAG.
enum class TflgFLAGATI {
    flg01PATI_I_CONTABIL = flagAt(1),  // works together with accounting
    flg02a03PATISEMUSO = flagNotUsed(2),
    flg04PATISEMUSO = flagNotUsed(4),
};
using enum TflgFLAGATI;
inline FlagColumn columnOfFlags(TflgFLAGATI) {
    return {DMARQUIVOS.TBARQINS, "FLAG_ATI"};
}

// How far the month of fixed assets is, in words.
inline QString INS_TRSITPROATI(const QString& situation) {
    if (situation == "C") return "Cálculo já efetuado";
    if (situation == "I") return "Mês inicializado (mudança)";
    return situation == "M" ? "Mês em lançamento" : "Situação não Identificada ";
}
