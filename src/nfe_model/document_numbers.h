// Checks the numbers and codes that an electronic document carries. Numbers without punctuation, unless said.
#pragma once

#include <QString>

#include "framework/text/check_digits.h"

// Numbers of one repeated digit count as valid.
bool ValidaCNPJ(const QString& cnpj);
bool ValidaCPF(const QString& cpf);
// State registration, also with punctuation; on request whatever digits it begins with.
bool ValidaIE(const QString& registration, const QString& state, bool anyFirstDigits = false);
// SUFRAMA registration, also with punctuation.
bool ValidaISUF(const QString& registration);

bool ValidaMunicipio(int code);  // 9999999 is abroad
bool ValidaCodigoPais(int code);
bool ValidaAAMM(const QString& yearAndMonth);
bool ValidaListaServico(int code);  // without its point: 1401
inline bool ValidaModeloNF(int model) {
    return model == 1;
}

// States: 35 and "SP". Code 90 also stands for DF, "EX" for abroad.
bool ValidaCodigoUF(int code);
bool ValidaUF(const QString& state);
QString UFDoCodigo(int code);          // empty when there is no such state
int CodigoDaUF(const QString& state);  // 0 when there is no such state, and for "EX"
