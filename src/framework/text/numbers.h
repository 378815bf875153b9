// Amounts: rounding, comparing and laying them into pictures.
#pragma once

#include <QList>
#include <QString>
#include <string>
#include <string_view>

#include "framework/state/options.h"

// Rounds half away from zero, as the decimal number is written: 1.005 gives 1.01. All money goes through it.
double FLOAT_ROUND(double value, int decimals);
double FLOAT_TRUNCA(double value, int decimals);
// A tenth of the number, rounded half away from zero.
int INTEIRO_TRUNCA(int number);

// Lays an amount into a picture such as "@E 999,999.99". The picture always has "." for the decimals; "@E"
// writes it the Brazilian way, "@L" drops leading blanks, "@T" does both. What does not fit gives asterisks.
QString TRANSF(double value, const QString& picture);
QString TRANSF(double value, const char* picture);
std::string textInPicture(double value, std::string_view picture);  // the same, for what prints many
// The usual pictures of money: "1.234,50" for a sentence, and with blanks in front to 14 characters.
inline QString moneyText(double value) {
    return TRANSF(value, "@T 999,999,999.99");
}
inline QString moneyInColumn(double value) {
    return TRANSF(value, "@E 999,999,999.99");
}
// Lays a text into a mask of "0" or "#" and literals: "12345678" in "00000-000" gives "12345-678".
QString TRANSFGERAL(const QString& text, const QString& mask);

// Compares amounts to the cent; against exactly 0 a part of a cent still counts.
TcompFUNCAO COMPARACAO_DOIS_DOUBLES(double first, double second);

enum class TperTIPOCALCULO { perNORMAL, perVARIACAO };
using enum TperTIPOCALCULO;
double CALCULA_PERCENTUAL(double dividend, double divisor, TperTIPOCALCULO kind);
double CALCULA_MEDIA(double dividend, int divisor);
// How many groups of `size` hold `count`: pages, boxes.
int OBR_ACHAQTDE(int count, int size);
// Adds the items to the totals, position by position, and clears the items.
void SIS_TBSOMA(QList<double>& items, QList<double>& totals);
