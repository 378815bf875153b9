// The e-mail with which a file goes to an office outside the company, from the company's own account.
#pragma once

#include <QStringList>

#include "framework/state/options.h"

struct CoveringLetter {
    QString address, subject, file;
    QString addressee, attention;  // "ESCRITÓRIO SILVA", "A/c do Depto Fiscal"
    QString reference;
    QStringList text;
};

// The company's record is open. False: not sent, which was shown.
bool sendCoveringLetter(const CoveringLetter& letter, TmsgOPCAO success = msgCOM_MENSAGEM);
