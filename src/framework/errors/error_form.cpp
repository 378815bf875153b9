#include "framework/errors/error_form.h"

#include "framework/reports/text_report.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/ui/text_color.h"

// An error's text may hold a whole statement; the rest of it stands in the report.
static constexpr int KTEXTOnaTELA = 1200;

static void setLook(QLabel& label, const QColor& color, bool bold) {
    setTextColor(label, color);
    QFont font = label.font();
    font.setBold(bold);
    label.setFont(font);
    label.setTextFormat(Qt::PlainText);
    label.setWordWrap(true);
}

TFRMERROSYS::TFRMERROSYS(const OCORRENCIA& occurrence, const QString& advice)
    : Form(Close), m_occurrence(occurrence), m_supportAddress(osmtpENVIAEMAIL.KEMAILdoREMETENTE) {
    setWindowTitle("Zuno Software - Ocorrência no processamento");
    const QColor darkBlue(0, 0, 128);
    LBLERRO.setText(QString(occurrence.vtTEXTOdoERRO).remove('\r').left(KTEXTOnaTELA));
    setLook(LBLERRO, darkBlue, true);
    LBLERRO.setAlignment(Qt::AlignCenter);
    LBLERRO.setMinimumWidth(600);
    body().group("Mensagem da ocorrência").add(LBLERRO);

    LBLSISTEMA.setText(OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO));
    LBLVERSAO.setText("Executável - Versão: " + znGERAL.KVERSAOemUSOdoEXECUTAVEL_7);
    for (QLabel* label : {&LBLSISTEMA, &LBLVERSAO}) {
        label->setAlignment(Qt::AlignCenter);
        body().add(*label);
    }

    Panel attention = body().group("Atenção");
    setLook(LBLATENCAO, colors::Red, true);
    LBLORIENTACAO.setText(
        "O que estava gravado continua gravado. O que ainda estava sendo digitado não foi gravado e precisará ser digitado novamente.\n"
        "Ao sair desta tela o Sistema será encerrado. " +
        advice);
    setLook(LBLORIENTACAO, palette().color(QPalette::WindowText), false);
    setLook(LBLSITUACAO, palette().color(QPalette::WindowText), false);
    attention.add(LBLATENCAO);
    attention.add(LBLORIENTACAO);
    attention.add(LBLSITUACAO);

    BTNIMPRIME.setToolTip(" Imprime esta mensagem de erro para passar para a ZUNO ");
    BTNEMAIL.setToolTip(" Envia esta mensagem de erro para a ZUNO por e-mail ");
    BTNCANCELA.setToolTip(" Abandona o processamento sem tratar o erro apresentado ");
    body().group("Informe SEU E-mail para receber o retorno").row(TXTEMAILRETORNO, BTNIMPRIME, BTNEMAIL);
    setEnterButton(BTNEMAIL);
    connect(&BTNIMPRIME, &QPushButton::clicked, this, &TFRMERROSYS::printReport);
    connect(&BTNEMAIL, &QPushButton::clicked, this, &TFRMERROSYS::GERA_EMAILparaZUNO);
}

void TFRMERROSYS::prepareReport() {
    osmtpENVIAEMAIL.KLIMPA_CORPO_MENSAGEM_APOS_ENVIO = limpemailNAO_LIMPA_MENSAGEM;
    osmtpENVIAEMAIL.KEMAIL_ASSUNTO = znGERAL.KRAZAOSOCIAL;
    osmtpENVIAEMAIL.oSTR_CORPOdaOCORRENCIA = PREPARA_TEXTOdaOCORRENCIA(m_occurrence);
    osmtpENVIAEMAIL.PREPARACAOdaOCORRENCIA_ZUNO();
    osmtpENVIAEMAIL.oSTR_CORPOdaMENSAGEM += PREPARA_DETALHESdaOCORRENCIA(m_occurrence);
}

void TFRMERROSYS::sendReport() {
    osmtpENVIAEMAIL.KEMAILdoDESTINATARIO = m_supportAddress;
    osmtpENVIAEMAIL.KNOMEdoREMETENTE = "Sistema Zuno - Ocorrência Automática";
    const bool sent = osmtpENVIAEMAIL.REMESSAdoEMAIL(msgSEM_MENSAGEM, msgSEM_MENSAGEM);
    LBLSITUACAO.setText(sent ? "Esta ocorrência já foi enviada para a ZUNO."
                             : "Não foi possível enviar esta ocorrência para a ZUNO automaticamente.");

    // Before a company is known, or when its server is gone, there are no settings to look into.
    if (znGERAL.KDIR_EMPRESAATUAL.isEmpty() || !files::folderExists(znGERAL.KDIR_EMPRESAATUAL)) return;
    TtrataEMAIL company;
    company.IDENTIFICA_EMAILdaEMPRESA();
    if (company.vtEMAILdoSUPORTE.trimmed().isEmpty()) return;
    osmtpENVIAEMAIL.KEMAILdoDESTINATARIO = company.vtEMAILdoSUPORTE;
    osmtpENVIAEMAIL.KNOMEdoREMETENTE = "Sistema Zuno - Ocorrência Automática (Cópia para suporte da empresa)";
    osmtpENVIAEMAIL.REMESSAdoEMAIL();
}

void TFRMERROSYS::APRESENTA_ERRO_AO_USUARIO() {
    REGISTRA("APRESENTA_ERRO_AO_USUARIO");
    prepareReport();
    // The user reads what has happened while the mail looks for its server.
    LBLSITUACAO.setText("Enviando esta ocorrência para a ZUNO. Aguarde...");
    setWindowModality(Qt::ApplicationModal);
    show();
    sendReport();
    exec();
}

void TFRMERROSYS::printReport() {
    TznPRINT oPRINT;
    const Printout printout{
        .title = "Relatório de Ocorrência",
        .explanation = {"   Ocorreu alguma irregularidade no processamento do sistema. Em",
                        "seguida será apresentada uma listagem contendo todas as informações",
                        "necessárias para a análise da ocorrência pela ZUNO Software.",
                        "   Você poderá gerar um arquivo no preview do relatório e remete-lo",
                        "para o e-mail \"" + m_supportAddress + "\"."},
        .header = opccabecSEM_CABECALHO};
    oPRINT.run(printout, [&] {
        oPRINT.FAZ_CABECALHO_TEXTO();
        for (const QString& line : osmtpENVIAEMAIL.oSTR_CORPOdaMENSAGEM)
            oPRINT.CHARcomCABEC(1, oPRINT.COLESQ, line);
        return true;
    });
}

void TFRMERROSYS::GERA_EMAILparaZUNO() {
    const QString address = TXTEMAILRETORNO.text();
    if (!VALIDA_CAMPOdeEMAIL(address, tpinfOBRIGATORIO)) {
        APRESENTA_KMENS(KMENS_GERAL);
        return;
    }
    // The answer must not go back to where the report came from.
    if (ENDERECOSdeEMAIL(LEITURA_PARAMETRO("SUPORTE", "EMAILSdaZUNO"))
            .contains(address.trimmed(), Qt::CaseInsensitive)) {
        TznOBRVCL::MENSAGEM(
            "NÃO PODE SER INFORMADO UM E-MAIL DA ZUNO PARA A RESPOSTA.\r\n"
            "INFORME O SEU E-MAIL PARA RECEBER UM RETORNO SOBRE A OCORRÊNCIA.\r\n"
            "E-Mail informado (que NÃO pode): " +
                address,
            somERRO);
        return;
    }
    osmtpENVIAEMAIL.KEMAILdoDESTINATARIO = m_supportAddress;
    osmtpENVIAEMAIL.KNOMEdoREMETENTE = "Sistema Zuno - Ocorrência enviada pelo usuário";
    osmtpENVIAEMAIL.AADD_MENSAGEM();
    osmtpENVIAEMAIL.AADD_MENSAGEM("E-mail de Retorno: " + address);
    if (osmtpENVIAEMAIL.REMESSAdoEMAIL()) accept();
}
