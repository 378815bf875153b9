// How the numbers of electronic documents look in print, and the checks of rarer ones.
#pragma once

#include <QDateTime>
#include <QString>

#include "nfe_model/errors.h"
#include "nfe_model/text_utilities.h"

struct TNFe;

namespace DFeUtil {

template <class Value>
Value SeSenao(bool condition, const Value& whenTrue, const Value& whenFalse) {
    return EscolheValor(condition, whenTrue, whenFalse);
}

// The forms with a message throw it as an EDFeException.
inline bool EstaVazio(const QString& text) {
    return text.trimmed().isEmpty();
}
inline bool NaoEstaVazio(const QString& text) {
    return !EstaVazio(text);
}
void EstaVazio(const QString& text, const QString& message);
inline bool EstaZerado(double number) {
    return number == 0;
}
inline bool NaoEstaZerado(double number) {
    return number != 0;
}
void EstaZerado(int number, const QString& message);
inline bool TamanhoIgual(const QString& text, int length) {
    return text.size() == length;
}
inline bool TamanhoIgual(int number, int length) {
    return TamanhoIgual(QString::number(number), length);
}
void TamanhoIgual(const QString& text, int length, const QString& message);
void TamanhoIgual(int number, int length, const QString& message);
inline bool TamanhoMenor(const QString& text, int length) {
    return text.size() < length;
}

// Texts of a fixed length; what is too long keeps its first characters, except in CortaE.
inline QString CortaD(const QString& text, int length) {
    return text.left(length);
}
inline QString CortaE(const QString& text, int length) {
    return text.right(length);
}
inline QString PadD(const QString& text, int length, QChar fill = ' ') {
    return AjustarEsquerda(text, length, fill);
}
inline QString PadE(const QString& text, int length, QChar fill = ' ') {
    return text.leftJustified(length, fill, true);
}
QString padC(const QString& text, int length, QChar fill = ' ');
inline QString Poem_Zeros(const QString& text, int length) {
    return CompletarZeros(text, length);
}
inline QString Poem_Zeros(qint64 number, int length) {
    return InteiroComZeros(number, length);
}
using ::PosLast;
inline int PosEx(const QString& part, const QString& text, int start = 1) {
    return PosicaoAPartirDe(part, text, start);
}
inline QString LimpaNumero(const QString& text) {
    return SoDigitos(text);
}
inline QString LasString(const QString& text) {
    return text.right(1);
}

QString FormatarCEP(const QString& code);  // nine blanks without a code
QString FormatarCNPJ(const QString& number);
QString FormatarCPF(const QString& number);
QString FormatarCNPJCPF(const QString& number);
QString FormatarFone(const QString& number);
QString FormatarIE(const QString& registration, const QString& state);
QString FormatarPlaca(const QString& plate);
QString FormatarChaveAcesso(const QString& key);
QString FormatarNumeroDocumentoFiscal(const QString& number);
QString FormatarNumeroDocumentoFiscalNFSe(const QString& number);

// Dates as people write them: dd/mm/yyyy, with hh:mm:ss or less of it. What is none gives an empty text or no
// date.
QString FormatDate(const QDate& date);
QString FormatDate(const QString& date);
QString FormatDateTime(const QString& moment);
QDate StringToDate(const QString& text);
QTime StringToTime(const QString& text);
// "#,##0.00": digits that are always there, optional ones, and points between thousands. 1234.5 gives
// "1.234,50".
QString FormatFloat(double value, const QString& picture);
// With decimal comma or point, but without points between thousands.
double StringToFloat(const QString& text, bool* ok = nullptr);
double StringToFloatDef(const QString& text, double otherwise);

QString TrataString(const QString& text);  // fit for XML
QString TrataString(const QString& text, int length);
QString CollateBr(const QString& text);   // for sorting: capitals without accents
QString UpperCase2(const QString& text);  // capitals with their accents

bool ValidaUFCidade(int state, int municipality);
void ValidaUFCidade(int state, int municipality, const QString& message);
QString Modulo11(const QString& digits, int first = 2, int last = 9);

// Numbers of foreign trade and incentives, also with punctuation; those with a year take last year to next
// year.
bool ValidaDIDSI(const QString& number);
bool ValidaDIRE(const QString& number);
bool ValidaRE(const QString& number);
bool ValidaDrawback(const QString& number);
bool ValidaSUFRAMA(const QString& number);
bool ValidaRECOPI(const QString& number);
inline bool ValidaNVE(const QString&) {
    return true;
}

// The program's own folder, as a stored path with its closing "\".
QString PathAplication();
// Nothing depends on the user's regional settings, which this prepared once.
inline void ConfAmbiente() {}

}  // namespace DFeUtil

namespace NotaUtil {

using DFeUtil::CollateBr;
using DFeUtil::FormatarCEP;
using DFeUtil::FormatarChaveAcesso;
using DFeUtil::FormatarFone;
using DFeUtil::PathAplication;
using DFeUtil::UpperCase2;

// The key of the layout without form of issue, 44 digits.
QString ChaveAcesso(int state, const QDate& issued, const QString& cnpj, int series, int number, int code,
                    int model = 55);
QString Modulo11(const QString& digits);
// Empty when the key is not valid.
QString ExtraiCNPJChaveAcesso(const QString& key);
QString ExtraiModeloChaveAcesso(const QString& key);
QDateTime StringToDateTime(const QString& text);
// The second key of an invoice issued in contingency, 36 digits.
QString GerarChaveContingencia(const TNFe& note);
QString FormatarChaveContigencia(const QString& key);
// The picture for FormatFloat: 2 gives "0.00".
QString PreparaCasasDecimais(int decimals);

}  // namespace NotaUtil
