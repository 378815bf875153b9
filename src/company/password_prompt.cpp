#include "company/password_prompt.h"

#include "company/users_table.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "platform/ui/form.h"

namespace {

class TFRMZUNOCONFSENHA : public Form {
  public:
    TFRMZUNOCONFSENHA(const QString& caption, const QString& title) {
        setWindowTitle(caption);
        setMinimumWidth(320);
        if (!title.isEmpty()) {
            LBLTITULOdaSENHA.setText(title);
            body().add(LBLTITULOdaSENHA);
        }
        TXTSENHAdeSEGURANCA.setEchoMode(QLineEdit::Password);
        Panel group = body().group("Senha");
        group.row(TXTSENHAdeSEGURANCA);
        setEnterButton(BTNOK);
    }
    CONTROL(QLabel, LBLTITULOdaSENHA);
    CONTROL(LineEdit, TXTSENHAdeSEGURANCA, KTAMANHOdaSENHA);
};

}  // namespace

static QString reasonAgainst(const QString& typed, const QString& option) {
    const QString password = typed.toUpper();
    if (EhACESSOdoSUPORTE(znGERAL.CODIGOUSU, password)) return {};
    if (option == KSENHAdoPROPRIO_USUARIO) {
        if (password == znGERAL.KSENHAdoUSUARIO_ATUAL) return {};
        return "SENHA INFORMADA NÃO CONFERE COM A EXISTENTE NO CADASTRO DE USUÁRIOS.";
    }
    if (password == LEITURA_PARAMETRO("SENHAS", option).toUpper()) return {};
    return "SENHA INFORMADA NÃO CONFERE COM A NECESSÁRIA.";
}

bool SOLICITAaSENHAdoUSUARIO(const QString& option, const QString& title) {
    REGISTRA("SOLICITAaSENHAdoUSUARIO");
    TFRMZUNOCONFSENHA form(
        option == KSENHAdoPROPRIO_USUARIO ? "Informe a SUA senha" : "Informe a Senha específica da opção",
        title);
    if (!form.exec() || form.TXTSENHAdeSEGURANCA.text().isEmpty()) return false;
    const QString reason = reasonAgainst(form.TXTSENHAdeSEGURANCA.text(), option);
    if (reason.isEmpty()) return true;
    TznOBRVCL::MENSAGEM(reason, somERRO);
    return false;
}
