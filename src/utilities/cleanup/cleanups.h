// Keeping the working tables small: old records move to their history, and leave it at last.
#pragma once

enum class TcadARQUIVO;

void LIMPEZA_PEDIDOS(TcadARQUIVO table);           // cadFATURPED or cadFATURHPE
void LIMPEZA_COTACOESdeVENDAS(TcadARQUIVO table);  // cadFATURCTV or cadFATURHCT
void LIMPA_ZUNOPLOG();                             // the usage log has no history
