// E-mails of the suite: reports, invoices for customers, and what goes to the maker's support.
//
//   TsmtpENVIAEMAIL mail(origemSERVIDORdaPROPRIA_EMPRESA);
//   mail.KEMAILdoDESTINATARIO = "cliente@empresa.com.br;contador@escritorio.com.br";
//   mail.KEMAIL_ASSUNTO = "Nota fiscal 123";
//   mail.AADD_MENSAGEM("Segue a nota fiscal.");
//   mail.AADD_ANEXO("C:\\EMPRESA\\NOTA.PDF");
//   if (mail.REMESSAdoEMAIL()) ...
#pragma once

#include "framework/net/mail_settings.h"
#include "framework/net/server_origin.h"

enum class TlimpemailFUNCAO { limpemailLIMPA_MENSAGEM, limpemailNAO_LIMPA_MENSAGEM };
using enum TlimpemailFUNCAO;

// Sends any number of messages, one after the other, from one account.
class TsmtpENVIAEMAIL {
  public:
    explicit TsmtpENVIAEMAIL(TorigemSERVIDOR origin);

    QString KEMAILdoREMETENTE, KNOMEdoREMETENTE;  // the account's address and the company's trade name
    // Lists separated by ";". The first address of all is the recipient, the others get copies. Without any,
    // the mail goes to the sender.
    QString KEMAILdoDESTINATARIO, KEMAIL_1a_COPIA_COM, KEMAIL_2a_COPIA_COM;
    QString KEMAIL_ASSUNTO;
    QStringList oSTR_CORPOdaMENSAGEM, oSTR_CORPOdaOCORRENCIA, oSTR_NOMEdoARQUIVOdeANEXO;
    QString KEMAILdaPROPRIA_EMPRESA;
    bool KISENVIA_COPIAparaPROPRIA_EMPRESA = true;
    bool KISBACKUPZUNO = false;  // a copy to the maker's backup service
    TlimpemailFUNCAO KLIMPA_CORPO_MENSAGEM_APOS_ENVIO = limpemailLIMPA_MENSAGEM;

    void AADD_MENSAGEM(const QString& line = {});
    void AADD_OCORRENCIA(const QString& line);
    // A stored path; an empty one counts for nothing. A mail is not sent without all of its files.
    void AADD_ANEXO(const QString& file);

    // The letter head for the current customer, and the standard closing.
    void PREPARA_CABECALHOdaMENSAGEM();
    void PREPARA_RODAPEdaMENSAGEM();
    // Who and what runs here, with the lines of AADD_OCORRENCIA, for the maker's support.
    void PREPARACAOdaOCORRENCIA_ZUNO();

    // True when sent. Afterwards files and copies are cleared, and the text unless it is to be kept.
    bool REMESSAdoEMAIL(TmsgOPCAO failure = msgCOM_MENSAGEM, TmsgOPCAO success = msgCOM_MENSAGEM);
    QString vtMENSAGEMdeERROdeENVIOdeEMAIL;  // why the last mail was not sent

    void INICIALIZA_REMESSAdeEMAIL();

  private:
    QString send();

    TtrataEMAIL m_account;
};
