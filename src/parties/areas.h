// Areas of activity, which group customers and suppliers. Each has a collaborator who answers for it.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTAARE;

// Lets the user choose an area from a menu; CONTAARE.table is on it then. Empty when he gives up.
QString SELECIONA_CODIGOdeAREA();

// The unit of a customer in the attendance records on the web: his area, "UVS" when he has none.
QString CODIGOdeAREAemTRATAMENTO(const QString& area);
