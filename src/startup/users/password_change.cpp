#include "startup/users/password_change.h"

#include "company/users_table.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "platform/ui/form.h"

static bool hasLettersAndDigits(const QString& password) {
    const auto isLetter = [](QChar c) { return c.isLetter(); };
    const auto isDigit = [](QChar c) { return c.isDigit(); };
    return std::any_of(password.begin(), password.end(), isLetter) &&
           std::any_of(password.begin(), password.end(), isDigit);
}

// The user's last passwords before the current one, so many as may not come back.
static QStringList earlierPasswords(int kept, const QString& current) {
    QStringList passwords;
    const auto earlier = DMARQUIVOS.TBZUNOULOG.newCursor();
    for (bool found = earlier->first(); found; found = earlier->next()) {
        if (earlier->text("CODUSULOG").toUpper() == znGERAL.CODIGOUSU.toUpper())
            passwords << CRIPTOGRAFIAdeSENHA(earlier->rawText("PASSWLOG"), cripCRIPTOGRAFADOtoNORMAL);
    }
    if (!passwords.isEmpty() && passwords.last() == current) passwords.removeLast();
    return passwords.mid(qMax(0, passwords.size() - kept));
}

namespace {

class TFRMZUNOPUSUTROCASEN : public Form {
  public:
    TFRMZUNOPUSUTROCASEN();

  protected:
    bool confirm() override;

  private:
    QString reasonAgainstCurrent() const;
    QString reasonAgainstNew() const;
    bool save() const;

    const QString KPASSWUSUATUAL = ZUNOPUSU_SENHA();
    const bool m_hasPassword = ZUNOPUSU_TEM_SENHA();
    QString KPASSWUSUNOVA;

    CONTROL(QLabel, LBLCODUSU);
    CONTROL(LineEdit, TXTSENHAATUAL, KTAMANHOdaSENHA);
    CONTROL(LineEdit, TXTSENHANOVA1, KTAMANHOdaSENHA);
    CONTROL(LineEdit, TXTSENHANOVA2, KTAMANHOdaSENHA);
};

TFRMZUNOPUSUTROCASEN::TFRMZUNOPUSUTROCASEN() {
    setWindowTitle("Troca de Senha");
    LBLCODUSU.setText(DMARQUIVOS.TBZUNOPUSU.text("CODUSU"));
    Panel user = body().group("Usuário");
    user.row("Código", LBLCODUSU);
    if (m_hasPassword) user.row("Senha Atual", TXTSENHAATUAL);
    Panel password = body().group("Nova Senha");
    password.row("Digite", TXTSENHANOVA1);
    password.row("Repita", TXTSENHANOVA2);
    for (LineEdit* edit : {&TXTSENHAATUAL, &TXTSENHANOVA1, &TXTSENHANOVA2})
        edit->setEchoMode(QLineEdit::Password);
    TXTSENHAATUAL.setToolTip(" Informe a sua senha atual de acesso ao Sistema ZUNO ");
    TXTSENHANOVA1.setToolTip(" Informe a sua nova senha de acesso ao Sistema ZUNO ");
    TXTSENHANOVA2.setToolTip(" Confirme a sua nova senha de acesso ao Sistema ZUNO ");
}

QString TFRMZUNOPUSUTROCASEN::reasonAgainstCurrent() const {
    if (!m_hasPassword) return {};
    const QString typed = TXTSENHAATUAL.text().toUpper();
    if (typed.isEmpty()) return "SENHA ATUAL NÃO FOI INFORMADA.";
    if (typed != KPASSWUSUATUAL && !EhACESSOdoSUPORTE(znGERAL.CODIGOUSU, typed))
        return "SENHA ATUAL INFORMADA NÃO CONFERE COM A EXISTENTE NO CADASTRO DE USUÁRIOS.";
    return {};
}

QString TFRMZUNOPUSUTROCASEN::reasonAgainstNew() const {
    const Table& rules = DMARQUIVOS.TBZUNOPINS;
    const int least = rules.integer("NUMMINSEN"), kept = rules.integer("NUMSENREP");
    if (KPASSWUSUNOVA.isEmpty()) return "NOVA SENHA (1) NÃO FOI INFORMADA.";
    if (KPASSWUSUNOVA.contains(' ')) return "NOVA SENHA (1) NÃO PODE CONTER ESPACOS EM BRANCO.";
    if (!ZUNOPUSU_SENHAaceita(KPASSWUSUNOVA))
        return "NOVA SENHA (1) SÓ PODE CONTER LETRAS, NÚMEROS E SINAIS COMUNS.";
    if (KPASSWUSUNOVA.size() < least) {
        return QString(
                   "TAMANHO DA NOVA SENHA (1) É MENOR QUE O TAMANHO MÍNIMO DEFINIDO.\r\n"
                   "Tamanho da senha informada: %1\r\nTamanho mínimo definido: %2")
            .arg(KPASSWUSUNOVA.size())
            .arg(least);
    }
    if (KPASSWUSUNOVA == KPASSWUSUATUAL) return "NOVA SENHA (1) NÃO PODE SER IGUAL A SENHA ATUAL.";
    if (KPASSWUSUNOVA == znGERAL.CODIGOUSU.toUpper())
        return "NOVA SENHA (1) NÃO PODE SER IGUAL AO CÓDIGO DO USUÁRIO.";
    if (TXTSENHANOVA2.text().isEmpty()) return "NOVA SENHA (2) NÃO FOI REDIGITADA.";
    if (TXTSENHANOVA1.text() != TXTSENHANOVA2.text())
        return "REDIGITAÇÃO NÃO BATE COM A NOVA SENHA (1) INFORMADA.";
    if (kept && earlierPasswords(kept, KPASSWUSUATUAL).contains(KPASSWUSUNOVA))
        return "NOVA SENHA JÁ FOI UTILIZADA RECENTEMENTE. NÃO PODE SER RE-UTILIZADA. INFORME UMA NOVA SENHA.";
    if (rules.text("CONTSENHA") == "L" && !hasLettersAndDigits(KPASSWUSUNOVA))
        return "NOVA SENHA DEVERÁ POSSUIR LETRAS E NÚMEROS. INFORME UMA NOVA SENHA COM ESSE CONTEÚDO.";
    return {};
}

bool TFRMZUNOPUSUTROCASEN::save() const {
    if (!ZUNOPUSU_GRAVASENHA(KPASSWUSUNOVA)) return false;
    znGERAL.KSENHAdoUSUARIO_ATUAL = KPASSWUSUNOVA;
    Table& used = DMARQUIVOS.TBZUNOULOG;
    if (DMARQUIVOS.TBZUNOPINS.integer("NUMSENREP") && APPEND_REG(used)) {
        used.set("CODUSULOG", znGERAL.CODIGOUSU);
        used.set("QUEMINC", znGERAL.CODIGOUSU);
        used.set("DATAINC", znGERAL.DATADIA);
        used.set("PASSWLOG", DMARQUIVOS.TBZUNOPUSU.rawText("PASSWUSU"));
        used.post();
    }
    return true;
}

bool TFRMZUNOPUSUTROCASEN::confirm() {
    REGISTRA("TROCSENHA_MANUT_KMENS");
    KPASSWUSUNOVA = TXTSENHANOVA1.text().trimmed().toUpper();
    QString reason = reasonAgainstCurrent();
    if (reason.isEmpty()) reason = reasonAgainstNew();
    if (APRESENTA_KMENS(reason) && save()) return true;
    showField(m_hasPassword ? TXTSENHAATUAL : TXTSENHANOVA1);
    return false;
}

}  // namespace

bool ZUNOPUSU_TROCASENHA() {
    REGISTRA("=1=>ZUNOPUSU_TROCASENHA");
    const OpenTables rules(DMARQUIVOS.TBZUNOPINS);
    const OpenTables users(DMARQUIVOS.TBZUNOPUSU);
    const OpenTables used(DMARQUIVOS.TBZUNOULOG);
    return rules && users && used && ZUNOPUSU_DBSEEK(znGERAL.CODIGOUSU) && TFRMZUNOPUSUTROCASEN().exec();
}
