// Manufacturers, and the code and bar code that a product has at each of them.
#pragma once

#include "framework/registers/register.h"

extern const Register ESTOQFAB;
extern const Register ESTOQBAR;  // by product and manufacturer

// The window in which the manufacturers of a product are kept. Each is written at once.
void ESTOQBAR_INCALT(const QString& product, const QString& productName);

// The codes of a product's manufacturers; ESTOQBAR.table is open.
QStringList manufacturersOf(const QString& product);
// The first of them, or nothing.
QString PESQUISA_CODIGO_FABRICANTE(const QString& product);
// Of a product that was given up before it was written.
void removeManufacturersOf(const QString& product);
