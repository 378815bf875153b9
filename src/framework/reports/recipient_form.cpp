#include "framework/reports/recipient_form.h"

#include "framework/net/mail_settings.h"
#include "framework/ui/messages.h"
#include "platform/ui/form.h"

namespace {

class TFRMDESTINATARIO : public Form {
  public:
    TFRMDESTINATARIO() {
        setWindowTitle("Remessa do relatório por E-mail");
        body().row("Informe o E-mail do destinatário", TXTEMAIL);
        body().row("", CHKZUNO);
        setEnterButton(BTNOK);
    }

    QString recipient;

  protected:
    bool confirm() override {
        recipient = TXTEMAIL.text().trimmed();
        if (recipient.isEmpty() && CHKZUNO.isChecked()) {
            TtrataEMAIL maker;
            maker.IDENTIFICA_EMAILdaZUNO();
            recipient = maker.vtEMAILdaEMPRESA;
        }
        if (VALIDA_CAMPOdeEMAIL(recipient, tpinfOBRIGATORIO)) return true;
        recipient.clear();
        if (!SIM_NAO("Erro no enderêço de E-mail informado:\r\n" + KMENS_GERAL,
                     "Quer corrigir o enderêço informado ?"))
            QDialog::reject();
        return false;
    }

  private:
    CONTROL(LineEdit, TXTEMAIL, 100);
    CONTROL(QCheckBox, CHKZUNO, "Quer enviar o E-mail para a ZUNO SOFTWARE ?");
};

}  // namespace

QString askRecipient() {
    TFRMDESTINATARIO form;
    return form.exec() == QDialog::Accepted ? form.recipient : QString();
}
