// Tables that are opened together, by OpenTables. Groups are added to each other with "+".
#pragma once

#include "framework/tables/opening.h"

Tables FATURPED_ARQUIVOS();
Tables ESTOQMAT_ARQUIVOS();
Tables CONTAMOE_ARQUIVOS();
Tables CONTACOM_ARQUIVOS();
Tables COMPROMISSOS_ARQUIVOS();

// Empty unless accounting is integrated.
Tables CONTBTEC_ARQUIVOS();
Tables CONTBPLA_ARQUIVOS();
Tables CONTBLOG_ARQUIVOS();
Tables CONTABIL_ARQUIVOS();

// All that the maintenance of payables and receivables works with, and what is asked before it: whether the
// user wants to, when the company is a consolidating one.
Tables MANUTENCAO_COMPROMISSOS_ARQUIVOS();
[[nodiscard]] bool MANUTENCAO_COMPROMISSOS_CONFIRMA();
