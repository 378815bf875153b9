// Tools for contracted services and for equipment.
#pragma once

// Raises the prices of many services, or moves them to another month of their currency.
void CONTACLI_ATUALIZA_SERVICOS();
// Adds the equipment of a text file: serial number, contract, customer and product in fixed columns.
void FATUREQU_LECADASTRO();
