// Small tools for texts and files of the electronic documents. Positions count from 1, 0 is "not there".
#pragma once

#include <QByteArray>
#include <QFunctionPointer>
#include <QString>

#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "platform/files/ansi_text.h"

class QLibrary;

template <class Value>
Value EscolheValor(bool condition, const Value& whenTrue, const Value& whenFalse) {
    return condition ? whenTrue : whenFalse;
}

// Digits
inline QString SoDigitos(const QString& text) {
    return EXTRAE_NUMEROS(text);
}
inline QString SomenteDigitos(const QString& text) {
    return EXTRAE_NUMEROS(text);
}
inline bool EhDigito(QChar character) {
    return character >= '0' && character <= '9';
}
// True for an empty text too.
inline bool ValidaSomenteDigitos(const QString& text) {
    return EXTRAE_NUMEROS(text).size() == text.size();
}

// Fitting to a length. What is too long keeps its first characters, except in IntToStrZeros, which keeps the
// last.
inline QString AjustarEsquerda(const QString& text, int length, QChar fill) {
    return text.left(length).rightJustified(length, fill);
}
inline QString CompletarZeros(const QString& text, int length) {
    return AjustarEsquerda(text.trimmed(), length, '0');
}
inline QString InteiroComZeros(qint64 number, int length) {
    return CompletarZeros(QString::number(number), length);
}
inline QString IntToStrZeros(qint64 number, int length) {
    return TznOBRVCL::INTtoSTR_ZEROS(number, length);
}
inline QString Espacos(int count) {
    return QString(count, ' ');
}

// Parts of texts
inline int PosicaoAPartirDe(const QString& part, const QString& text, int start) {
    return int(text.indexOf(part, start - 1)) + 1;
}
inline int PosLast(const QString& part, const QString& text) {
    return int(text.lastIndexOf(part)) + 1;
}
inline QString RemoverOcorrencias(const QString& part, QString text) {
    return text.remove(part);
}
// Whether the text begins with an entry of a list such as "|Transforms|/Reference|".
bool TagNaLista(const QString& text, const QString& list);

// The number of a house; on request "7" becomes "007".
QString AjustaNumeroEndereco(bool fill, const QString& number);

// Numbers and bytes as hexadecimal digits. What is no such digit gives a blank.
QByteArray HexParaBinario(const QByteArray& digits);
inline QString HexParaTexto(const QString& digits) {
    return files::fromAnsi(HexParaBinario(digits.toLatin1()));
}
inline int HexParaInteiro(const QString& digits) {
    return digits.toInt(nullptr, 16);
}
inline QByteArray BinarioParaHex(const QByteArray& bytes) {
    return bytes.toHex().toUpper();
}

// Texts of page 1252
inline QString TextoAnsiParaTexto(const QByteArray& text) {
    return files::fromAnsi(text);
}
inline QByteArray TextoParaAnsi(const QString& text) {
    return files::toAnsi(text);
}

// Files, by stored paths
QString DiretorioComBarra(const QString& folder);
// Adds the text in page 1252 to the file, or writes a new one; false when it can't.
[[nodiscard]] bool AnexarEmArquivo(const QString& path, const QString& text, bool append, bool lineBreak);
bool HaArquivosNaMascara(const QString& pattern);

// A function of a shared library, which stays loaded; null when there is none. `module` becomes the library.
QFunctionPointer ObterFuncaoEModulo(const QString& library, const char* function, QLibrary& module);
QFunctionPointer ObterFuncaoDeBiblioteca(const QString& library, const char* function);
