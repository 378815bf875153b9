// Standard histories: numbered texts that entries, payments and remarks use in place of typing them.
#pragma once

#include "framework/registers/register.h"

// CONTBHIS.MANUT(&field) puts the chosen code into the field, MANUT(&field, "DESCPADHIS") its text.
extern const Register CONTBHIS;

// All of these open the table when it is closed.

// Code 0 is "none".
[[nodiscard]] bool CONTBHIS_DBSEEK(int code, TmsgOPCAO option, TtpinfOBRIG mandatory);
// The text, empty when there is none, with a complement that is given in the place of its symbol.
QString CONTBHIS_PESQNOME(int code, const QString& complement = {}, TsdaGERAL output = sdaSEM_CODIGO);

// Settings and events keep a history as free text, as a code, or as codes with commas between them. Its
// lines; an unknown code stays as it is.
QStringList HISTORICO_PREPARA_STRINGtoMATRIZ(const QString& text, TmsgOPCAO option = msgSEM_MENSAGEM);
// Whether its codes exist; the reason is in KMENS_GERAL.
bool HISTORICO_CONSISTE_TEXTO(const QString& text);

// A line that was typed: a code alone becomes its text, and the user is asked for each complement, if wanted.
// False: no such code, or a blank line that is mandatory.
bool HISTORICO_TRATA_PADRAOeCOMPLEMENTO(QString& line, bool asksComplement, TmsgOPCAO option,
                                        TtpinfOBRIG mandatory = tpinfOPCIONAL);
// Lets the user choose a history and returns its text; empty when he chose none.
QString CONTBHIS_ESCOLHE();
