// Tax situation codes of the ICMS (CST): one digit for the origin of the goods (table A), two for the
// taxation (table B). "070" is national, with reduced base and tax substitution.
#pragma once

#include "framework/codes/code_decoder.h"
#include "framework/codes/code_tables.h"
#include "framework/registers/register.h"

extern const Register ESTOQTRI;  // the codes in use

// The same as ESTOQTRI.PESQNOME, but for "A00", which stands for "00" with any origin.
QString ESTOQTRI_PESQNOME(const QString& code, TsdaGERAL output = sdaCOM_CODIGO);

extern const CodeDecoder<TtrsaiBTRADUZ> ESTOQTRI_TRCODIGOTRI_B;  // table B, with its place in drop-down lists

// Rules of a code, whether it is in use or not.
QString TRCODIGOTRI(const QString& code);                // the origin of the goods, in words
QString CST_ICMS_TIPOdaTRIBUTACAO(const QString& code);  // "Tributado", "Isento", "Outras"; empty: no code
bool VERIFICAseICMS_COM_ST(const QString& code);
bool VERIFICAseICMS_COM_REDUCAO_BASE(const QString& code);
