// The basic conversions between texts, numbers and dates, in the suite's own notation: decimal comma,
// dd/mm/yyyy.
#pragma once

#include <QDate>
#include <QString>

// Kinds of sound that go with a message.
enum class TsomOPCOES { somERRO, somSUCESSO, somFINALIZA, somPARA_TIP, somSIMNAO };
using enum TsomOPCOES;

// No conversion fails: what can't be converted gives 0, no date, or the blank form. A null QDate is "no
// date".
namespace TznOBRVCL {

// The dates that stand for an open start and an open end in ranges; they print as blank dates. Every date of
// the suite lies between them.
inline const QDate KDATAINICIALdoSECULO(1900, 1, 1);
inline const QDate KDATAFINALdoSECULO(2099, 12, 31);

// Lengths and edit masks of appropriation codes and of the chart of accounts; accounting sets them.
inline int KAPROP_TAMdoCODIGO = 8;
inline QString KAPROP_PICTURE;
inline int KCTBPLA_TAMdoCODIGO = 0;
inline QString KCTBPLA_PICTURE;
inline QString PICTSPED;

// Modal message with its sound. Without a caption it is "Atenção..." for errors and "Aviso..." for the rest.
void MENSAGEM(const QString& text, TsomOPCOES sound, const QString& caption = {});
void SIS_BEEP(TsomOPCOES sound);
// Waits while the windows stay painted but take no input.
void SIS_CONTADORdeTEMPO(int milliseconds);

// Texts of a fixed width. Filled on the left; the ZEROS keep the rightmost characters of what is too long,
// numbers that don't fit between blanks become asterisks.
QString COPY_RIGHT(const QString& text, int count);
QString REPL(const QString& item, int count);
QString INTtoSTR_ZEROS(qint64 number, int width);
QString INTtoSTR_ESPACOS(qint64 number, int width);
QString STRtoSTR_ZEROS(const QString& text, int width);
QString STRtoSTRING_VAZIO(const QString& text, int width);

// Rounded, with decimal comma, right-aligned: (2.345, 8, 2) gives "    2,35". Width 0 is as wide as needed.
QString FLOATtoSTR_ESPACOS(double value, int width, int decimals);
// Digits without a comma for files and keys: (19.99, 6, 2) gives "001999". Decimals beyond are cut, not
// rounded.
QString FLOATtoSTR_ZEROS(double value, int width, int decimals);

bool VERIFICAseEhCARACTERNUMERICO(const QString& character);
// A number as people type it, with a decimal comma alone: "1234.5", from the numeric keypad, is "1234,5", and
// "1.234" is "1234" where there is no room for three decimals.
QString semPONTOS(const QString& typed, int decimals);
// Reads the digits and signs among other characters: " 12a3 " is 123.
int STR_INT(const QString& text);
// Reads an amount as it stands in forms: "1.234,56". Ends at the first character that is no part of a number.
double STR_FLOAT_GERAL(const QString& text);
// The same for a text with decimal point: "1234.56".
double STR_FLOAT_SWAP_PONTO(const QString& text);
// "=10/4" is 2.5, "7" is 7.
double STR_FLOAT_CALCULANDO(const QString& text);

// Nothing but blanks and control characters.
bool ISSTRSPACE(const QString& text);
// Nothing but blanks and the marks of an edit mask: an empty "  /  /    " is empty.
bool ISSTREMPTY(const QString& text);

QString DTOC(const QDate& date);       // "dd/mm/yyyy" or "  /  /    "
QString DtoEDICAO(const QDate& date);  // "dd/mm/yyyy" or "   ----   "
QString DtoBRANCO(const QDate& date);  // "dd/mm/yyyy" or ""
QString DTOS(const QDate& date);       // "yyyymmdd" or 8 blanks
// Two-digit years are those from 95 years back to 4 years ahead.
QDate CTOD(const QString& text);

}  // namespace TznOBRVCL
