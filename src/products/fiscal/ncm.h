// Fiscal classifications: products carry a code of two characters that leads to their NCM, the eight digits
// by which customs and tax authorities know goods, and to its rates.
//
// An NCM is held as "8471.30.12". Routines that look one up leave ESTOQCLF.table on it; their callers read
// further columns there.
#pragma once

#include "framework/registers/register.h"

extern const Register ESTOQCLF;

enum class TflgFLAGCLF { flgORIGALICLF = flagAt(1) };  // tax burden rates: "I" published table, "P" own
using enum TflgFLAGCLF;
inline FlagColumn columnOfFlags(TflgFLAGCLF) {
    return {DMESTOQUE.TBESTOQclf, "FLAG_CLF"};
}

QString CODIGOncmZUNOtoFISCAL(const QString& ncm);        // "8471.30.12" to "84713012", as documents have it
QString CODNCM_FISCALtoZUNO(const QString& digits);       // and back
bool CONSISTENCIAdoCODIGO_NCM(const QString& storedNcm);  // the reason in KMENS_GERAL

enum class TclfncmOPCAO { clfncmCOM_EDICAO, clfncmSEM_EDICAO };
using enum TclfncmOPCAO;
// The NCM of a classification, with points or as digits. An unknown classification stands for itself, an
// empty one gives a row of hyphens, or nothing where digits are wanted.
QString PESQUISA_CLASFIStoNCM(const QString& classification, TclfncmOPCAO option);

// By an NCM as it is held: its classifications, its name, and whether its goods count for the social
// contribution.
QStringList PESQUISA_NCMtoCLASFIS(const QString& ncm);
QString ESTOQCLF_PESQNOME(const QString& ncm, TsdaGERAL output = sdaCOM_CODIGO);
bool CONSIDERA_NCMparaINSS(const QString& ncm);
