// The access key by which everybody finds an electronic invoice: state 2, year and month 4, CNPJ or CPF 14,
// model 2, series 3, number 9, form of issue 1, code 8, check digit 1.
#pragma once

#include <QDate>
#include <QString>

// What a key takes as its code in place of a given one.
inline constexpr int randomCode = 0, codeFromNumber = -1, codeZero = -2;

// "NFe" and the 44 digits; empty without a date or with a negative number.
QString GeraChaveNFe(int state, int code, const QString& cnpj, const QDate& issued, int issueForm, int number,
                     int series, int model);
// The key before version 2.00, without the form of issue and with nine digits of code, after "CTe".
QString GeraChaveLayout1(int state, int code, const QString& cnpj, const QDate& issued, int number,
                         int series, int model);
int CodigoNumericoDoNumero(int number);

// All 44 digits are there and the check digit, state, month and CNPJ are right. Other characters do not
// matter.
bool ValidaChave(const QString& key);
int DigitoDaChave(const QString& key);  // calculated from 43 digits; -1 for any other text
int DigitoFinalDaChave(const QString& key);
int CodigoNumericoDaChave(const QString& key, double version);
