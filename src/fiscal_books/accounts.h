// The chart of accounts and its cost centres, as far as registers need them.
#pragma once

#include "framework/registers/register.h"

class QLabel;
class QLineEdit;

extern const Register CONTBPLA;
extern const Register CONTBCEN;

// Whether the accounting module keeps its tables here. Working with it elsewhere, accounts are typed, but
// nothing can be looked up.
bool CONTABILIDADEehLOCAL();

// What leaving an account field does: an analytic account may be typed in full or by its reduced code, which
// becomes the full one. Words such as "CLIE" stand for accounts that each entry finds for itself. False,
// after a message, for any other account.
bool CONTBPLA_NALINHA(QLineEdit& account);

// "1.01.02.001 - CLIENTES" for the screen.
QString CONTBPLA_PESQNOME(const QString& account);
