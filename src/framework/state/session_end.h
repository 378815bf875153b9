// How a run of the program begins to exist and how it ends.
#pragma once

#include <QString>

// Returns only when no other copy of the program works on this computer in the same installation.
void VERIFICA_PROGRAMA_EM_USO();

// Asks whether to leave; on "yes" notes the logout, reminds of the backup and closes all tables.
bool INI_ENCERRAMENTO();

// Shows the message, notes the logout, closes everything and ends the process at once.
[[noreturn]] void INI_ABORTA(const QString& message);

// Whether backups may go to the folder; the reason in KMENS_GERAL.
bool INS_LOCALBACKKMENS(const QString& folder);

// The question before a function that can't be undone. Account and history stand in it when they are given.
bool CONFIRMACAOdeBACKUP(int historyCode, const QString& account, const QString& accountName,
                         const QString& history, const QString& message);
