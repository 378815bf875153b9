// Ranges from which reports and listings select: from a first to a last date, code, number or name.
#pragma once

#include <QDate>
#include <QString>

class QLineEdit;
class TZNGETDATA;
class TZNGETFLOAT;
class TZNGETINTEGER;

// A range without an end becomes the one value that it starts with. True when the start lies behind the end:
// the caller tells the user which field is wrong. Texts can be masked edits too.
bool ALINHA_INTERVALO_DATA(TZNGETDATA& start, TZNGETDATA& end);
bool ALINHA_INTERVALO_DATA(QDate& start, QDate& end);
bool ALINHA_INTERVALO_FLOAT(TZNGETFLOAT& start, TZNGETFLOAT& end);
bool ALINHA_INTERVALOdeNUMERO(TZNGETINTEGER& start, TZNGETINTEGER& end);
bool ALINHA_INTERVALOdeNUMERO(int& start, int& end);
bool ALINHA_INTERVALOdeNUMERO(double& start, double& end);
bool ALINHA_INTERVALO_STRING(QLineEdit& start, QLineEdit& end);
bool ALINHA_INTERVALO_STRING(QString& start, QString& end);

// An end that is still open becomes the highest value: "ÿÿÿÿÿÿ", the given maximum, the end of the century.
void AJUSTA_STRING_LIMITE(QLineEdit& end, int width);
void AJUSTA_STRING_LIMITE(QString& end, int width);
void AJUSTA_LIMITEdeNUMERO(TZNGETINTEGER& end, int maximum);
void AJUSTA_LIMITEdeNUMERO(int& end, int maximum);
void AJUSTA_LIMITEdeNUMERO(double& end, double maximum);
void AJUSTA_DATAS_LIMITE(TZNGETDATA& start, TZNGETDATA& end);
void AJUSTA_DATAS_LIMITE(QDate& start, QDate& end);

// Whether a record belongs to the range. "QQ" as the end takes every text but an empty one; only the whole
// century takes a record without a date.
bool SELECIONA_STRINGnoINTERVALO(const QString& text, const QString& start, const QString& end);
bool SELECIONA_DATAnoINTERVALO(const QDate& date, const QDate& start, const QDate& end);

// How the user reads it, on reports and everywhere else: "001 a 099", "001", "Até 099", "A partir de 001"; empty
// when it takes everything. A start alone is that one value.
QString rangeInWords(const QString& start, const QString& end);
QString rangeInWords(int start, int end);
QString rangeInWords(double start, double end, int decimals);
QString rangeInWords(const QDate& start, const QDate& end);
// The same behind its title: "Cliente: 001 a 099", "Emissão: Não informada".
QString MONTA_TEXTO(const QString& title, const QString& start, const QString& end);
QString MONTA_TEXTO(const QString& title, const QDate& start, const QDate& end);
