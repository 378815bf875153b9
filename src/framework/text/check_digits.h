// Check digits of document numbers, bank slips and bar codes.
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

// By modulus 11 with the weights from the last digit on, from `first` up to `last` and then again from 2. -1
// when there is something else than digits and capitals, which CNPJs have since 2026.
int DigitoModulo11(QStringView number, int first = 2, int last = 9);
// Whether the last two digits are such ones, as in a CPF (weights up to 11) and a CNPJ (up to 9).
bool endsInCheckDigits(QStringView number, int last);

// EAN-13; an empty code is valid. The reason of a failure is in KMENS_GERAL.
bool OBR_CONSISTE_CODIGOdeBARRAS(const QString& code);

// Days since 07/10/1997 in four characters; after 9999 (21/02/2025) it goes on at 1000.
QString OBR_FATORVECTO(const QDate& dueDate);
