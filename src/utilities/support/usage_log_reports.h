// Reading the usage log. All of it is for those who may see the log, and know their own password.
#pragma once

enum class TrellogTIPORELATORIO { rellogGERAL, rellogCONTROLE_ACESSO };  // the second: refused accesses only
using enum TrellogTIPORELATORIO;

void ZUNOPLOG_LISTA(TrellogTIPORELATORIO kind);
void ZUNOPLOG_CONSULTA();
