// Check digits of bank slips and bar codes.
#pragma once

#include <QDate>
#include <QString>

// Whether the digits of each product are added, or the product itself.
enum class TdacTIPOSOMA { dacSOMA_ALGARISMO, dacSOMA_PRODUTO };
using enum TdacTIPOSOMA;

// Weights and number have the same length: ("2121", "1234").
int OBR_SOMAparaDAC(const QString& weights, const QString& number, TdacTIPOSOMA kind);
QString OBR_DAC10(const QString& weights, const QString& number, TdacTIPOSOMA kind);
// `rule` is the bank's number, or "B" for the general digit of a slip's bar code.
QString OBR_DAC11(const QString& rule, const QString& weights, const QString& number);

// EAN-13; an empty code is valid. The reason of a failure is in KMENS_GERAL.
bool OBR_CONSISTE_CODIGOdeBARRAS(const QString& code);

// Days since 07/10/1997 in four characters; after 9999 (21/02/2025) it goes on at 1000.
QString OBR_FATORVECTO(const QDate& dueDate);
