// The tables that sales orders and the issue of product invoices work with, opened and closed as a whole.
#pragma once

// Whether the user may maintain orders and all tables are open; otherwise none is left open.
[[nodiscard]] bool PEDIDOdeVENDAS_ABRE_ARQUIVOS();
void PEDIDOdeVENDAS_FECHA_ARQUIVOS();

// Whether all tables are open. The caller has checked the user's right and closes them in every case.
[[nodiscard]] bool EMISSAOnfePRODUTOS_ABRE_ARQUIVOS();
void EMISSAOnfePRODUTOS_FECHA_ARQUIVOS();
