// Small services that many parts of the suite share.
#pragma once

#include <QString>

#include "framework/state/modules.h"
#include "framework/state/options.h"

namespace TznADM {

// The 13 lines about pending work on the main window, from 1. Start-up routines fill them in.
QString& KTBMENSPRINCIPAL(int line);
void INICIALIZA_TBMENSPRINCIPAL();

// A flag for loops that treat their first pass apart.
void PRIMEIRA_PASSADA_INICIALIZA();
bool PRIMEIRA_PASSADA_VERIFICACAO();  // true once
bool PRIMEIRA_PASSADA_ALTERNANDO();   // true, false, true ...

// Only electronic documents ("M55", "M57") need a protocol; the reason of a failure is in KMENS_GERAL.
bool NFe_CONSISTE_PROTOCOLO(const QString& protocol, const QString& species);
bool NFe_ISPROTOCOLOEMPTY(const QString& protocol);

// Whether this installation works together with the module; tells the user when it does not.
bool VERIFICA_INTEGRACAOcomMODULO(TznSISTEMAS module);

// The tax on `base`, or the value that was typed when an existing record is changed.
double CALCULA_VALOR_IMPOSTO(TfmINCALT mode, double base, double rate, double typedValue);

// Three digits, "001" to "999"; the reason of a failure is in KMENS_GERAL.
bool CONSISTE_CODIGOdoBANCO(const QString& code, TtpinfOBRIG mandatory);

// "Nota: 000015", "NFeS: 00000007" or "RPS.: 000015", by what the order contains.
QString IDENTIFICA_NUMEROdaNFouRPS(const QString& content, int number, int serviceNumber);
QString IDENTIFICA_NUMEROdaNFouRPS(int number, int serviceNumber);

// Whether the company pays on presumed profit by quarters and the month ("mm/yyyy") ends one.
bool IDENTIFICA_FIMdoTRIMESTRE_PRESUMIDO(const QString& month);

// Marks the sales quotation on which its table stands; false when another station has it.
[[nodiscard]] bool ADM_CANCELAMENTOMESMOdaCOTACAOdeVENDA(const QString& situation);
// Notes in the module's installation record how far the fiscal books are; nothing to do after 0 changes.
// False when the record could not be written.
[[nodiscard]] bool ATUALIZA_SITUACAO_PROCESSAMENTOdoLIVROS(int changes, const QString& situation);

}  // namespace TznADM
