// The apportionment codes that a report is asked for.
#pragma once

#include <QString>

class QLineEdit;

struct ApportionmentRanges {
    // Takes the range from the fields, where one without an end becomes its start. False: the start lies
    // behind the end.
    bool ALINHA_INTERVALO_CODTCC_EDITADO(QLineEdit& start, QLineEdit& end);
    // Without a start everything is selected, else no record without a code.
    bool SELECIONA_CODTCCnoINTERVALO(const QString& code) const;

    QString vtCODTCCxxx_EDITADOINI, vtCODTCCxxx_EDITADOFIN;
};
