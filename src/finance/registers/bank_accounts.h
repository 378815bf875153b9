// Banks, and the company's current accounts with them.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTABAN;
extern const Register CONTACCC;

// Empty for no account or an unknown one. CONTACCC is open and stays where it stands.
QString PESQUISA_CODIGOdoBANCO(const QString& account);

// One that the office has marked as inactive. CONTACCC is open.
bool isClosedAccount(const QString& account);
