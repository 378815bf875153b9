// The usage log: who did what and when, in one table for all modules of the suite.
#pragma once

#include <QString>

// Events beside the functions 1 to 175, which log themselves by their number.
enum TeventoLOG {
    eventoENTRADA = 900,  // plus the module
    eventoSAIDA = 930,    // plus the module
    eventoEXCLUSAO = 970,
    eventoMUDANCAdeEMPRESA = 971,
    eventoAMBIENTE_SEFAZ = 972,
    eventoCONTROLEdeACESSO = 973,
    eventoINCLUSAO = 976,
    eventoALTERACAO = 977
};

// Appends an event with up to 30 characters of text. A log that can't be written never stops the one who
// logs.
void GRAVALOG(int event, const QString& text);

// The event in words, its number in front: "935 - SAIDA: Faturamento/Emissão de Notas".
QString OBR_TRCODEVENT(int event);
