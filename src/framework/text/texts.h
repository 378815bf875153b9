// Cutting, filling and cleaning texts. Positions count from 1.
#pragma once

#include <QString>

enum class TladoPOSICAO { ladoDIREITO, ladoESQUERDO, ladoCENTRALIZA, ladoAMBOS_OS_LADOS };
using enum TladoPOSICAO;
// What becomes of an empty text: stays, becomes "-----", or is given back without filling.
enum class TcontCAMPO { contNAO_TEM_TRATAMENTO, contCOMPLEMENTO_PADRAO, contRETORNA_VAZIO };
using enum TcontCAMPO;
// The code without its check digit, the check digit, or both.
enum class TchrFUNCAO { chrSO_PRINCIPAL, chrSO_DAC, chrCOMPLETO };
using enum TchrFUNCAO;

// Fitting to a width
QString STR_AJUSTA(const QString& text, int width, TladoPOSICAO alignment, TladoPOSICAO trim,
                   TcontCAMPO empty);
QString SPACE(int count);
QString SIS_LEFTF(const QString& text, int width);
QString SUBSTRF(const QString& text, int start, int width);
QString SUBSTRV(const QString& text, int start, int width);
QString OBR_CENTRALIZA(const QString& text, int width);
QString withoutTrailingBlanks(QString text);

// Joining and replacing
QString JUNCAOdeSTRINGS(const QString& text, const QString& appended, const QString& separator);
// The value behind its caption; nothing at all without a value.
QString ifGiven(const QString& caption, const QString& value);
// Fills the characters from the left into the places of a mask, as far as they reach: "#####-###".
QString laidOut(const QString& text, QStringView mask);
int POS_RIGHT(const QString& part, const QString& text);
int QTDEdeOCORRENCIAS(QChar character, const QString& text);
// Swaps the first `replaced` for `substitute` and cuts the result to `maximum` characters unless that is -1.
QString STUFF_COMPLEMENTA(const QString& text, const QString& substitute, const QString& replaced,
                          int maximum);
QString STUFF_BASICO(const QString& text, const QString& part, int column, int count);

// Cleaning. A width of 0 (texts: -1) keeps the length; codes are filled with "0" or keep their last
// characters.
QString SIS_TIRA_CRLF(const QString& text);
QString SIS_TIRASTRING(const QString& text, int width);
QString SIS_TIRANUMERO(const QString& text, TladoPOSICAO side, int width);
QString SIS_CHRLIMPA(const QString& text, int width, TchrFUNCAO part);
QString EXTRAE_NUMEROS(const QString& text);
int CAMPOEDITADOtoINTEIRO(const QString& text);
QString CAMPOEDITADOtoSTRING(const QString& text, int maximum);
// Accented letters become plain ones; the length stays.
QString withoutAccents(QString text);
// For files that know only plain characters: the same, and points for what is none.
QString SUBSTITUI_CARACTERES_ESPECIAIS(const QString& text);
// For comparing names: no accents, no blanks, upper case.
QString OBR_STRINGLIMPA(const QString& text);

// Questions about characters
bool VERIFICAseEhDIGITO(const QString& text);
bool VERIFICAseEhALFA(const QString& text);
bool VERIFICAseEhLOWER(const QString& text);
bool VERIFICAseCAMPOREDUNDANTE(const QString& text);
bool VERIFICAseCAMPONUMERICO(const QString& text);

// Next codes: "0Z" gives "10"; "PED-099" gives "PED-100" and "2014/12" gives "2015/01".
QString OBR_SOMA_STRING(const QString& code);
QString APURA_PROXIMA_CHAVE_GERAL(const QString& key);

// What stands in place of the description of a code that is empty or unknown.
QString INFORMAcodigoINEXISTENTE(const QString& code);
QString BOLtoSTR(bool value);
