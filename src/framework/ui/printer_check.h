// The printer that reports go to.
#pragma once

#include <QStringList>

// "Impressora Padrão: EPSON LX-300+ (2a. de 3): Matricial"
QString IDENTIFICA_IMPRESSORA_PADRAO();
QString IDENTIFICA_IMPRESSORA_PADRAO(const QStringList& installed, const QString& chosen);

// Dot-matrix printers are known by their names.
bool VERIFICAseIMPRESSORAehMATRICIAL();

// Whether something can be printed; tells the user when not. Only printing needs it: preview, PDF and text
// files do without any printer.
bool VERIFICAsePRINTEROK();

// Lets the user choose the printer for the rest of this run of the program.
void SETUPdaIMPRESSORA();
