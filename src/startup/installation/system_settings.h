// "Instalação do Sistema": what holds for every module and every company of the installation.
#pragma once

#include <functional>

void INS_doSISTEMA();

// Empties the company's files for a new beginning. The companies' maintenance gives it; without it the form
// does not offer it.
inline std::function<void()> INICIALIZA_GERAL;
