// Keys of records that a program numbers by itself.
#pragma once

#include <QString>

// What becomes of a key that is too long: the prefix alone, or its last characters.
enum class TsaidaTRUNCANDO { saidaSEM_TRUNCAMENTO, saidaCOM_TRUNCAMENTO };
using enum TsaidaTRUNCANDO;

// "PED-7" of "PED" and 7; the number alone without a prefix.
QString APURA_PROXIMA_CHAVE_SEQUENCIAL(const QString& prefix, int number, int maximum,
                                       TsaidaTRUNCANDO whenTooLong);
