// "Instalação do Sistema": what holds for every module and every company of the installation.
#pragma once

void INS_doSISTEMA();
