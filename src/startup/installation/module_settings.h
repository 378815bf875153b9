// "Instalação do Faturamento desta empresa": how the company works with orders, invoices and contracts.
#pragma once

void INS_doMODULO();
