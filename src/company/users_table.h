// The users of all modules of the suite: one table, shared by all stations. What stands in it is read by
// other programs too. All routines work on the current record of DMARQUIVOS.TBZUNOPUSU, which is open.
#pragma once

#include "framework/tables/packed_flags.h"

enum class TflgFLAGUSU {
    flg01BLOQUSU = flagAt(1),           // "S": may not log in
    flg02a03KP_SISTEMA = flagAt(2, 2),  // the module he works in, " 5" for billing, "00" for none
    flg04a07RAMALUSU = flagAt(4, 4),    // telephone extension
    flg08FOIBLOQGER = flagAt(8),        // "S": blocked together with all others, and released with them
};
using enum TflgFLAGUSU;
inline FlagColumn columnOfFlags(TflgFLAGUSU) {
    return {DMARQUIVOS.TBZUNOPUSU, "FLAG_USU"};
}

// The function that lets its users manage all others.
inline constexpr int KDIREITO_SUPERVISOR = 2;

// Where ACESSOUSU has, behind the rights, one character for each module of the suite: "N" refuses it.
inline constexpr int KPRIMEIRO_SISTEMA = 230;

// Whether it is the one who has logged in here.
bool EhUSUARIO_ATUAL();

// Stands on the user with that code, upper or lower case; false and the same place when there is none.
[[nodiscard]] bool ZUNOPUSU_DBSEEK(const QString& code);

inline constexpr int KTAMANHOdaSENHA = 10;

enum class TcripFUNCAO { cripCRIPTOGRAFADOtoNORMAL, cripNORMALtoCRIPTOGRAFADO };
using enum TcripFUNCAO;
// A password as the table keeps it, 10 characters, and back.
QString CRIPTOGRAFIAdeSENHA(const QString& text, TcripFUNCAO function);

// The user's password, unscrambled.
QString ZUNOPUSU_SENHA();
[[nodiscard]] bool ZUNOPUSU_GRAVASENHA(const QString& password);
// Whether the table keeps all its characters as they were typed; with others their owner would be locked out.
bool ZUNOPUSU_SENHAaceita(const QString& password);

// The text that stands in place of the password of a user who has none of his own yet: he enters without one
// and is asked for one at once.
QString KSENHAdeQUEMnaoTEMsenha();
bool ZUNOPUSU_TEM_SENHA();

// Whether these are code and password of the maker's support, as the installation's settings have them. They
// are never anybody else's password.
bool EhACESSOdoSUPORTE(const QString& code, const QString& password);

// Notes that the user has left the module.
bool ATUALIZA_LOGOUTdoUSUARIO();
// The same for the logged user, wherever the table is and whether or not it is open.
void REGISTRA_LOGOUTdoUSUARIO_ATUAL();
