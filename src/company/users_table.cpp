#include "company/users_table.h"

#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/texts.h"

static Table& users() {
    return DMARQUIVOS.TBZUNOPUSU;
}

bool EhUSUARIO_ATUAL() {
    return users().text("CODUSU").compare(znGERAL.CODIGOUSU, Qt::CaseInsensitive) == 0;
}

bool ZUNOPUSU_DBSEEK(const QString& code) {
    const QString wanted = code.trimmed().toUpper();
    if (wanted.isEmpty()) return false;
    const std::unique_ptr<Cursor> user = users().newCursor();
    for (bool found = user->first(); found; found = user->next()) {
        if (user->text("CODUSU").toUpper() == wanted) return users().goTo(user->recordNumber());
    }
    return false;
}

// Where each character of the password stands in the stored one, and how far its code is moved.
struct ScrambledCharacter {
    int place, shift;
};
static constexpr ScrambledCharacter scramble[KTAMANHOdaSENHA] = {{1, -4}, {3, -3}, {2, -2}, {0, -1}, {4, -6},
                                                                 {5, -5}, {6, -4}, {7, -3}, {8, -2}, {9, -1}};

static QString scrambled(const QString& password) {
    const QString padded = SIS_LEFTF(password, KTAMANHOdaSENHA);
    QString stored(KTAMANHOdaSENHA, ' ');
    for (int i = 0; i < KTAMANHOdaSENHA; ++i)
        stored[scramble[i].place] = QChar(padded[i].unicode() + scramble[i].shift);
    return stored;
}

static QString unscrambled(const QString& stored) {
    const QString padded = SIS_LEFTF(stored, KTAMANHOdaSENHA);
    QString password;
    for (int i = 0; i < KTAMANHOdaSENHA; ++i) {
        password += QChar(padded[scramble[i].place].unicode() - scramble[i].shift);
        // All programs of the suite drop blanks from the fifth character on, those inside too.
        while (i >= 4 && password.endsWith(' ')) password.chop(1);
    }
    return password;
}

QString CRIPTOGRAFIAdeSENHA(const QString& text, TcripFUNCAO function) {
    return function == cripNORMALtoCRIPTOGRAFADO ? scrambled(text) : unscrambled(text);
}

QString ZUNOPUSU_SENHA() {
    return unscrambled(users().rawText("PASSWUSU"));
}

bool ZUNOPUSU_GRAVASENHA(const QString& password) {
    if (!LOCK_REG(users())) return false;
    users().set("DATULTTRO", znGERAL.DATADIA);
    users().set("PASSWUSU", scrambled(password.toUpper()));
    users().post();
    return true;
}

bool ZUNOPUSU_SENHAaceita(const QString& password) {
    const QString kept = password.toUpper();
    return kept.size() <= KTAMANHOdaSENHA && std::all_of(kept.begin(), kept.end(), [](QChar c) {
               return (c > ' ' && c <= '~') || (c >= QChar(0xC0) && c <= QChar(0xDE));
           });
}

QString KSENHAdeQUEMnaoTEMsenha() {
    return LEITURA_PARAMETRO("ACESSO", "SENHAINICIAL");
}

bool ZUNOPUSU_TEM_SENHA() {
    return ZUNOPUSU_SENHA() != KSENHAdeQUEMnaoTEMsenha();
}

bool EhACESSOdoSUPORTE(const QString& code, const QString& password) {
    const QString supportCode = LEITURA_PARAMETRO("ACESSO", "USUARIOSUPORTE").toUpper();
    const QString supportPassword = LEITURA_PARAMETRO("ACESSO", "SENHASUPORTE").toUpper();
    return !supportCode.isEmpty() && !supportPassword.isEmpty() && code.toUpper() == supportCode &&
           password.toUpper() == supportPassword;
}

bool ATUALIZA_LOGOUTdoUSUARIO() {
    if (!LOCK_REG(users())) return false;
    users().set("LOGINUSU", "N");
    const bool noted = GRAVAFLAG(flg02a03KP_SISTEMA, "00");
    users().post();
    return noted;
}

void REGISTRA_LOGOUTdoUSUARIO_ATUAL() {
    REGISTRA("REGISTRA_LOGOUTdoUSUARIO_ATUAL");
    const QString folder = znGERAL.KDIRENTRADACADUSU;
    if (!folder.isEmpty() && users().folder() != folder) PREPDATABASENAME(users(), folder);
    const OpenTables opened(users());
    if (opened && ZUNOPUSU_DBSEEK(znGERAL.CODIGOUSU)) (void)ATUALIZA_LOGOUTdoUSUARIO();
}
