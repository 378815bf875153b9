#include <QScopeGuard>

#include "framework/net/outgoing_mail.h"
#include "framework/state/folders.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/net/ping.h"
#include "platform/tables/table_files.h"
#include "platform/ui/form.h"
#include "utilities/support/support_tools.h"

namespace {

// The server is a shared folder: it does its job when a table can be written there, and a lock keeps others
// out.
bool servesTables(const QString& folder) {
    if (!files::folderExists(folder)) return false;
    const CURSORESPERA wait;
    const QString path = files::temporaryPath(folder, "DBFAUX", ".DBF");
    const auto removal = qScopeGuard([&] { files::removeFile(path); });
    try {
        Structure structure;
        structure.columns = {{"DADOS1", ColumnType::Text, 10}};
        createTable(path, structure);
        Table table(path), other(path);
        return table.open(OpenMode::Exclusive, IndexUse::Ignore) &&
               appendLines({"TESTE"}, table, "DADOS1") == 1 &&
               !other.open(OpenMode::Exclusive, IndexUse::Ignore);
    } catch (const TableError& error) {
        VARIAVELREG(error.text());
        return false;
    }
}

class TFRMESPTESTAADS : public Form {
  public:
    TFRMESPTESTAADS() {
        setWindowTitle("Conexão com o Servidor");
        body().row("Endereço da conexão", TXTENDEREdaCONEXAO);
        TXTENDEREdaCONEXAO.setMaxLength(260);
        TXTENDEREdaCONEXAO.setText(znGERAL.KDIR_RAIZCOMDRIVE);
        setEnterButton(BTNOK);
    }

  private:
    bool confirm() override {
        const QString folder = TXTENDEREdaCONEXAO.text().trimmed();
        if (folder.isEmpty()) return APRESENTA_KMENS("ENDEREÇO DE CONEXÃO NÃO FOI INFORMADO.");
        if (!servesTables(folder)) return APRESENTA_KMENS("NÃO CONSEGUIU FAZER A CONEXÃO COM O SERVIDOR.");
        TznOBRVCL::MENSAGEM("CONEXÃO COM SERVIDOR EFETUADA COM SUCESSO.", somSUCESSO);
        return false;
    }

    CONTROL(LineEdit, TXTENDEREdaCONEXAO, 50);
};

class TFRMESPPINGREDE : public Form {
  public:
    TFRMESPPINGREDE() : Form(Close) {
        setWindowTitle("Ping na Rede");
        body().row("Endereço", TXTENDEREdaREDE, BTNPING);
        body().add(MEMRESULTADO);
        MEMRESULTADO.setReadOnly(true);
        TXTENDEREdaREDE.setText(LEITURA_PARAMETRO("SITESDEINTERESSE", "ping_rede"));
        setEnterButton(BTNPING);
        connect(&BTNPING, &QPushButton::clicked, this, [this] {
            const CURSORESPERA wait;
            for (int request = 0; request < 4; ++request) MEMRESULTADO.appendPlainText(nextReply());
            MEMRESULTADO.appendPlainText({});
        });
    }

  private:
    QString nextReply() {
        const auto echo = ping(TXTENDEREdaREDE.text().trimmed(), ++m_sequence);
        if (!echo) return "ERRO....";
        return QString("%1 bytes de %2: sequencia#=%3 tempo-de-vida(ttl)=%4 tempo%5%6ms")
            .arg(echo->bytes)
            .arg(echo->from)
            .arg(m_sequence)
            .arg(echo->timeToLive)
            .arg(echo->milliseconds ? "=" : "<1")  // "<10ms"
            .arg(echo->milliseconds);
    }

    int m_sequence = 0;
    CONTROL(LineEdit, TXTENDEREdaREDE, 50);
    CONTROL(Button, BTNPING, "&Ping");
    CONTROL(MemoEdit, MEMRESULTADO, 12);
};

void TESTA_ENVIOdeMAIL(bool throughMaker) {
    REGISTRA("TESTA_ENVIOdeMAIL");
    TtrataEMAIL account;
    if (throughMaker)
        account.IDENTIFICA_EMAILdaZUNO();
    else
        account.IDENTIFICA_EMAILdaEMPRESA();
    const auto yesNo = [](bool value) { return QString(value ? "Sim" : "Não"); };
    const Table& company = DMARQUIVOS.TBEMPREINS;
    TsmtpENVIAEMAIL mail(throughMaker ? origemSERVIDORdaZUNO : origemSERVIDORdaPROPRIA_EMPRESA);
    mail.KEMAIL_ASSUNTO = throughMaker ? "E-mail com Servidor da Zuno" : "E-mail com Servidor do Cliente";
    mail.KEMAILdoDESTINATARIO = LEITURA_PARAMETRO("SUPORTE", "EMAIL");
    mail.oSTR_CORPOdaOCORRENCIA = {
        "E-mail enviado com sucesso...",
        "",
        "Host SMTP: " + account.vtHOSTdoSMTP,
        "Porta SMTP: " + QString::number(account.vtPORTAdoSMTP),
        "User Name: " + account.vtUSERNAMEdoEMAIL,
        account.vtSENHAdoEMAIL.isEmpty() ? "Password: " : "Password: ********",  // not even its length
        "Servidor SMTP requer autenticação ?: " + yesNo(account.vtISSMTPAUTENTICA),
        "Servidor SMTP com Porta Segura ?: " + yesNo(account.vtISSMTPPORTASEGURA),
        QString("Protocolo do Servidor SMTP: ") +
            (account.vtPPROTOCOLOportaSEGURA == "0" ? "0 - SSL" : "1 -TLS"),
        "",
        znGERAL.KRAZAOSOCIAL,
        PREP_ENDERECO_EMPRESA(prependEMPRESA),
        company.text("CEPINS") + " - " + company.text("CIDADEINS") + " - " + company.text("ESTADOINS")};
    mail.PREPARACAOdaOCORRENCIA_ZUNO();
    mail.REMESSAdoEMAIL();
}

class TFRMESPTESTAEMAIL : public Form {
  public:
    TFRMESPTESTAEMAIL() {
        setWindowTitle("Teste para a remessa de E-mail");
        body().add(RADQUALREMETENTE);
        RADQUALREMETENTE.setIndex(0);
        setEnterButton(BTNOK);
    }

  private:
    bool confirm() override {
        if (const OpenTables company(DMARQUIVOS.TBEMPREINS); company)
            TESTA_ENVIOdeMAIL(RADQUALREMETENTE.index() == 1);
        return false;
    }

    CONTROL(RadioGroup, RADQUALREMETENTE, "Definição do remetente do E-mail",
            {"Utiliza os dados do Servidor da empresa (Instalação)",
             "Utiliza os dados do Servidor padrão ( Zuno )"});
};

}  // namespace

void ESP_CONEXAO_COM_ADS() {
    REGISTRA("ESP_CONEXAO_COM_ADS");
    TFRMESPTESTAADS().exec();
}

void ESP_PINGREDE() {
    REGISTRA("ESP_PINGREDE");
    TFRMESPPINGREDE().exec();
}

void ESP_TESTEdeEMAIL() {
    REGISTRA("ESP_TESTEdeEMAIL");
    TFRMESPTESTAEMAIL().exec();
}
