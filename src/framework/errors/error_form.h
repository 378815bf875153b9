// The window that tells the user about an error and lets him print the report or send it with his address.
#pragma once

#include "framework/errors/occurrence.h"
#include "framework/net/outgoing_mail.h"
#include "platform/ui/form.h"

class TFRMERROSYS : public Form {
    Q_OBJECT
  public:
    TFRMERROSYS(const OCORRENCIA& occurrence, const QString& advice);

    // Mails the report while the user reads, then waits until he leaves.
    void APRESENTA_ERRO_AO_USUARIO();

  private:
    void prepareReport();
    void sendReport();
    void printReport();
    void GERA_EMAILparaZUNO();

    OCORRENCIA m_occurrence;
    TsmtpENVIAEMAIL osmtpENVIAEMAIL{origemSERVIDORdaZUNO};  // its text is the report
    QString m_supportAddress;

    CONTROL(QLabel, LBLERRO);
    CONTROL(QLabel, LBLSISTEMA);
    CONTROL(QLabel, LBLVERSAO);
    CONTROL(QLabel, LBLATENCAO, "Passe essa mensagem para a ZUNO por E-Mail e aguarde um retorno.");
    CONTROL(QLabel, LBLORIENTACAO);
    CONTROL(QLabel, LBLSITUACAO);
    CONTROL(LineEdit, TXTEMAILRETORNO, 60);
    CONTROL(Button, BTNIMPRIME, "&Imprime", "document-print");
    CONTROL(Button, BTNEMAIL, "&Enviar Email para Zuno", "mail-send");
};
