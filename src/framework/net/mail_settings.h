// Mail accounts: the company's own, and the maker's mailbox for reports.
#pragma once

#include <QStringList>
#include <optional>

#include "framework/state/options.h"

struct TtrataEMAIL {
    QString vtEMAILdaEMPRESA;  // the sender's address
    QString vtEMAILdoSUPORTE;  // the company's own support, which gets a copy of every error report
    QString vtHOSTdoSMTP;
    int vtPORTAdoSMTP = 0;
    QString vtUSERNAMEdoEMAIL, vtSENHAdoEMAIL;
    bool vtISSMTPAUTENTICA = true;
    bool vtISSMTPPORTASEGURA = false;
    QString vtPPROTOCOLOportaSEGURA =
        "0";  // "0": only over TLS; anything else: over TLS when the server offers it

    // The company's settings, or the installation's when the company has none; false when there is no
    // address.
    bool IDENTIFICA_EMAILdaEMPRESA();
    // The maker's mailbox, for error reports and for companies without a password of their own.
    void IDENTIFICA_EMAILdaZUNO();
};

// The maker's mailbox as his site published it at the start of this run; the password is never published.
inline std::optional<TtrataEMAIL> vtEMAILdaZUNO_PUBLICADO;

// "NAO_TEM_EMAIL" stands for a party who is known to have none.
bool isNoAddress(const QString& address);

// Checks a field with one or more addresses, separated by ";". The reason of a refusal is in KMENS_GERAL.
bool VALIDA_CAMPOdeEMAIL(const QString& field, TtpinfOBRIG mandatory);

// The addresses of such a field.
QStringList ENDERECOSdeEMAIL(const QString& field);
