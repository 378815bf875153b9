// The companies of the installation, to choose from.
#pragma once

#include <QStringList>

class QListWidget;

// Puts these texts in place of what the list has.
void PREPARA_LISTBOX_GERAL(QListWidget& list, const QStringList& texts);

// All but blocked ones and the one in use; false after a message when there is none.
bool EMP_PREPARA_LISTBOXdasEMPRESAS(QListWidget& list);

// The main window's box: all but blocked ones, the one in use chosen.
void EMP_PREPARA_COMBOBOXdasEMPRESAS();
