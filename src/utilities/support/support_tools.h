// The tools of the maker's support. Those that reach into tables ask for a password first.
#pragma once

#include <QString>

// Whole files
void RENOMEIA_ARQUIVO();
void COPIA_ARQUIVO();
void MERGEdeARQUIVOS();
void ESP_REESTRUTURA();
void RECUPERACAOdeREGISTROS();
void VALIDACAO_ESTRUTURAS();

// Inside a table
void ESP_ESTRUTURA();
void ESP_EDICAOARQUIVO();
void ESP_SCRIPTsqlADSSERVER();

void ESP_CALCULOSDATA();
void ESP_CONEXAO_COM_ADS();
void ESP_PINGREDE();
void ESP_TESTEdeEMAIL();

// Asks for their password.
bool mayUseRestrictedTool(const QString& tool);
// What they say when another station has come between two of their steps.
QString tableWasTaken(const QString& path);
