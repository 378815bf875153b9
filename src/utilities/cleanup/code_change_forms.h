// The windows in which old and new codes are entered. They keep all other users out.
#pragma once

void CONTACLI_ALTERACODIGO();
void ESTOQMAT_ALTERACODIGO();
void CONTAMUN_ALTERACODIGO();
