// What the settlement of a commitment brings about, and how it is taken back. The receivables module settles;
// the accounting entries of it are built by TmanCONTACOM::BAIXA_INTEGRACAO_COM_CONTABIL.
#pragma once

class Cursor;
class Table;

// Of an open one as it is today, of a settled one until it was paid.
struct Delay {
    bool isLate = false;  // or due today
    int days = 0;
};
Delay delayOf(const Cursor& commitment);
// What a query shows: of a settled one the delay that was noted, when it was written last.
Delay shownDelayOf(const Cursor& commitment);
// Notes it in a record that is being written. Nobody keeps that up to date afterwards.
void APURA_ATRASOdoCOMPROMISSO(Table& commitment);

enum class TtpajusteVALORESFISCAIS { tpajusteBAIXA_PARCIAL, tpajusteREVERSAOdaBAIXA };
using enum TtpajusteVALORESFISCAIS;
// One that is paid in part keeps that part of the withheld taxes and their bases. Changes a record that is
// being written, in which CZLIQUI is the amount paid.
void AJUSTEdosVALORES_FISCAISdoCOMPROMISSO(Table& commitment, TtpajusteVALORESFISCAIS adjustment);

// Makes the settled commitment on which DMCONTAS.TBCONTACOM stands an open one again. Its cheque, its bank
// entry and its accounting entries go. False: nothing has changed; the reason is in KMENS_GERAL, which is
// empty when the user knows it already.
[[nodiscard]] bool EFETUA_REVERSAOdaBAIXAdoCOMPROMISSO();
