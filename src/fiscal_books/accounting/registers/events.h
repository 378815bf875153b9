// Accounting events: for each kind of value of an operation, the accounts and the history of its entry.
#pragma once

#include "fiscal_books/accounting/entries/entries.h"
#include "framework/registers/register.h"

extern const Register CONTBTEC;

// As CONTBTEC.MANUT, but only with accounting integrated.
void CONTBTEC_MANUT(QLineEdit* field = nullptr);
void CONTBTEC_LISTA();
// As CONTBTEC.PESQNOME; only the code unless accounting is local.
QString CONTBTEC_PESQNOME(const QString& code, TsdaGERAL output = sdaCOM_CODIGO);

// Companies may have CFOPs and services in common, and events of their own: one that this company lacks is none.
QString ownEventOf(const QString& event);

struct TKTBDETEVENTOS {
    QString EVE_CTBDEBDET, EVE_CTBCREDET, EVE_CENDEBDET, EVE_CENCREDET;
    bool EVE_ISCONFDET = false;
    QString EVE_HISPADDET;
    // fmINICIALIZA: not in the event; fmSEMALTERACAO: as stored; fmALTERACAO, fmEXCLUSAO: by the user.
    TfmINCALT EVE_FLAGALT = fmINICIALIZA;

    bool isInUse() const { return EVE_FLAGALT == fmSEMALTERACAO || EVE_FLAGALT == fmALTERACAO; }
    auto accounts() const { return std::tie(EVE_CTBDEBDET, EVE_CTBCREDET, EVE_CENDEBDET, EVE_CENCREDET); }
    auto history() const { return std::tie(EVE_HISPADDET, EVE_ISCONFDET); }
};
using EventLines = std::array<TKTBDETEVENTOS, KTOTALdeVALORES_CONTABEIS>;

// The lines of an event by their kind of value; CONTBDET is open.
EventLines CONTBDET_LEITEM(const QString& event);
