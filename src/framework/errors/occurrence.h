// The report that the maker's support gets about an error.
#pragma once

#include <QStringList>

// Where the user was when it happened.
struct OCORRENCIA {
    QString KCLASSEdoERRO;
    QString vtTEXTOdoERRO;  // lines separated by CR LF
    QString KACTIVEFORMNAME, KACTIVEFORMCAPTION, KACTIVECONTROL;
};

// The error itself, in lines of at most 80 characters; stands at the head of the report.
QStringList PREPARA_TEXTOdaOCORRENCIA(const OCORRENCIA& occurrence);

// What was going on: integrations, last form, open tables, routines and values. Whatever can't be found out
// any more is left out.
QStringList PREPARA_DETALHESdaOCORRENCIA(const OCORRENCIA& occurrence);
