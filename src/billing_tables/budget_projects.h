// The projects of the suite's budgeting module, which maintains them. Their table is open.
#pragma once

#include "framework/codes/code_decoder.h"
#include "framework/registers/register.h"

extern const Register ORCAMPRO;

// The code of the one that the user chooses; empty when he cancels.
QString ESCOLHAdeCODIGOdoPROJETO(const QString& title = {});

extern const CodeDecoder<TtrgerTRADUZ> ORCAMPRO_TRMERCADO;
QString ORCAMPRO_TRFASEPRJ(const QString& phase);

// Puts a project into this phase; one that is not registered is passed over. False: its record is in use.
[[nodiscard]] bool PRJ_ATUFASEPRJ(const QString& project, const QString& phase);
