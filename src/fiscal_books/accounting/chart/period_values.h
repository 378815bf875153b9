// What an account has had before, in and after some months; for displays, listings and fiscal files.
#pragma once

#include <QString>

// Balances are positive on the side on which the account grows. The chart and CONTBSAL are open.
struct TctbCALCMES {
    double vtplaSALANTPLA = 0, vtplaDEBMES = 0, vtplaCREMES = 0, vtplaSALATUPLA = 0;
    double vtplaSALMES = 0;                              // what the period has added to the balance
    QString vtplaINDSALANT = "D", vtplaINDSALATU = "D";  // the sides of the two balances, ...
    double vtplaSALANTRED = 0, vtplaSALATURED = 0;       // ... and the same without their sign

    // Months begin with their two digits, "03" or "03/2026"; "99" as the first of the period is the whole
    // fiscal year. Without an account it is the chart's current one. False: it has neither balance nor
    // movement.
    bool APURACAOdosVALORESdoPERIODO(const QString& firstOfYear, const QString& first, const QString& last,
                                     const QString& account = {});

    // Only vtplaSALATURED and vtplaINDSALATU, of the current account's "SALDOATU" or "SALATUEXE".
    void VALIDA_SE_CONTA_REDUTORA(const char* column);
};

// Carries the sub-group of an account down to those below it, while a listing walks the chart by its codes.
struct TsubgrpAPURACAO {
    QString vtSUBGRUPLA = "N";  // of the current account, after the call
    QString KGRAUPLAANT = "Z";

    void APURACAOdoSUB_GRUPO();
};
