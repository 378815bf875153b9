// Tables that are opened and closed together.
#pragma once

#include "platform/tables/table.h"

enum class TarqFUNCAO { arqABERTURA, arqFECHAMENTO };
using enum TarqFUNCAO;

// For further groups.
enum class Index { With, Without };
void openOrClose(TarqFUNCAO function, std::initializer_list<Table*> tables, Index index = Index::With);

// Each opens its tables for all stations, or closes them. A refusal is shown and sets znGERAL.ARQUIVOSOK; the
// others are opened all the same.
void FATURPED_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function);
void ESTOQPDCeESTOQCTC_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function);
void ESTOQMAT_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function);  // when this module uses products
void CONTAMOE_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function);
void CONTACCC_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function);
void CONTACOM_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function);
void COMPROMISSOS_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function);

// Only with accounting integrated.
void CONTBTEC_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function);
void CONTBPLA_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function);
void CONTBLOG_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function);
void CONTABIL_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function);

// All that the maintenance of payables and receivables works with. False when the user would rather not touch
// a consolidating company, or when a table could not be opened; whatever was opened is closed again then.
[[nodiscard]] bool MANUTENCAO_COMPROMISSOS_ABRE_ARQUIVOS();
void MANUTENCAO_COMPROMISSOS_FECHA_ARQUIVOS();

// The installation table in which accounting entries count their lots and lines; null: the function at work
// makes none.
inline Table* oARQINSLACTO = nullptr;
