// "Dados Fiscais do Sistema": rates, revenue codes, due days and limits for the whole installation.
#pragma once

void INS_DADOSFISCAIS();
