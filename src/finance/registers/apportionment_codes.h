// Apportionment codes: what money is spent on and earned with, in grades ("1.02.003"). Only codes of the last
// grade, the analytic ones, take values.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTATCC;

// Takes the grades of the company's codes into TznOBRVCL::KAPROP_PICTURE and KAPROP_TAMdoCODIGO.
void PREPVAR_APROPRIACAO();
// "102003" is "1.02.003", "102" is "1.02".
QString STRINGtoCODTCCEDITADO(const QString& code);

// Takes the code as a masked field gives it, and the words "BRANCO", "RATEIO", "LIMPAR" and "SERIE". With
// tpinfDEPENDE it is mandatory where the company demands it.
[[nodiscard]] bool CONTATCC_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory);
// The reason is in KMENS_GERAL.
bool CONSITENCIAdeCODIGOTCC_ANALITICO(const QString& code, TtpinfOBRIG mandatory);
