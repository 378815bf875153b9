// The months that a module is working on. Months are "mm/yyyy".
#pragma once

#include <QStringList>

// Whether the first and last updated month and the month in entry fit together, twelve months at most; the
// reason in KMENS_GERAL.
bool VALIDA_MESESemPROCESSAMENTO(const QString& first, const QString& last, const QString& current);
// Whether the last updated month is the one ("mm") in which the fiscal year closes; shown when not.
bool VALIDA_MES_EXERCICIO_ENCERRAMENTO(const QString& last, const QString& closingMonth);
// Whether the fiscal year that accounting is working on has been closed.
bool VERIFICAseEXERCICIO_FECHADO();

// The months from the first to the last one, twelve at most.
QStringList SIS_MONTA_TBMESES(const QString& first, const QString& last);
// Lets the user choose one of them; without a last one there are twelve. Empty when he chose none.
QString SIS_NOVOMES(const QString& first, const QString& current, const QString& last = {});

// Takes the day up to which receivables are closed into the program's state.
void PREP_DATAdoBLOQeLIBdoMES();
