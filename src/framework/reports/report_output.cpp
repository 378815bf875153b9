// Where finished reports go: screen, printer, text file, PDF, mail.

#include <QRegularExpression>

#include "framework/net/outgoing_mail.h"
#include "framework/reports/text_report.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/dialogs/value_dialog.h"
#include "framework/ui/messages.h"
#include "framework/ui/printer_check.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/pages/output_progress.h"
#include "platform/pages/page_output.h"
#include "platform/pages/preview_window.h"

using namespace TznOBRVCL;

// Titles become file names: without the characters that no file name may have.
static QString fileNameOf(QString title) {
    title.replace(QRegularExpression("[\\\\/:*?\"<>|\\x01-\\x1f]"), "-");
    if (title.endsWith(".PDF", Qt::CaseInsensitive)) title.chop(4);
    return title.trimmed().isEmpty() ? "RELATORIO_ANEXADO" : title;
}

static void showFileFailure(const QString& what, const QString& path) {
    MENSAGEM(
        what + "\r\nArquivo: " + path +
            "\r\nVerifique se o nome do arquivo gerado conter caracteres especiais que deverão ser retirado.",
        somERRO);
}

static bool writePdfFile(const PageDocument& document, const QString& path) {
    const OutputResult result = writePdfWithProgress(document, path);
    if (result != OutputResult::Failed) return result == OutputResult::Done;
    showFileFailure("NÃO FOI POSSÍVEL A CRIAÇÃO DO ARQUIVO AUXILIAR PARA A REMESSA DO PDF.", path);
    return false;
}

bool TznPRINT::ENCERRA_EMISSAO(TkrMENS kind) {
    REGISTRA("ENCERRA_EMISSAO");
    m_progress.ENCERRA();
    closeDocument();

    const bool isText = KDEVICE_SELECIONADO == opcdevARQUIVO;
    const bool isPrinter = KDEVICE_SELECIONADO == opcdevIMPRESSORA;
    QString message;
    if (m_pagesOfRun == 0) {
        if (isText || kind == krREGISTRO_DISPONIVEL || (isPrinter && kind == krPARA_CONTINUAR))
            message = "NENHUM REGISTRO DISPONÍVEL PARA LISTAGEM.";
    } else if (m_failed) {
        // The user knows already.
    } else if (isText) {
        message = "Gravação do Arquivo Texto já concluiída.\r\n" + KNOMEdoARQUIVO_TEXTO;
    } else if (isPrinter && kind == krPARA_CONTINUAR) {
        message = "Emissão do Relatório já concluída.";
    }

    const bool gotOut = m_pagesOfRun > 0 && !m_failed;
    forgetRun();
    if (!message.isEmpty()) MENSAGEM(message, somSUCESSO, "Final da emissão");
    return gotOut;
}

void TznPRINT::forgetRun() {
    m_progress.ENCERRA();
    m_page = nullptr;
    m_document.reset();
    m_pagesOfRun = 0;
    m_failed = false;
    m_textFolder.reset();
    KTITULOdaESQUERDA.clear();
    LINATU = 9999;
}

bool TznPRINT::ENCERRA_FOLHA(int line) {
    const bool hadPages = m_page != nullptr, gotOut = closeDocument();
    if (hadPages && KDEVICE_SELECIONADO == opcdevIMPRESSORA) {
        const auto issued = std::exchange(m_issued, {});
        if (!gotOut) breakOff();
        for (const auto& mark : issued)
            if (gotOut) mark();
    }
    if (line != 0) LINATU = line;
    KTITULOdaESQUERDA.clear();
    return gotOut;
}

QString TznPRINT::EMITEemPDF(int line) {
    if (!m_page) return {};
    const QString folder = TitulodoRelatorio.isEmpty() ? prDIR_TEMPORARIO() : files::currentFolder();
    const QString path = folder + "\\" + fileNameOf(TitulodoRelatorio) + ".PDF";
    if (!writePdfFile(*m_document, path)) return {};
    m_page = nullptr;
    m_document.reset();
    if (line != 0) LINATU = line;
    KTITULOdaESQUERDA.clear();
    return path;
}

bool TznPRINT::closeDocument() {
    if (!m_page) return false;
    REGISTRA("FECHAMESMO - ENTRADA");
    m_page = nullptr;
    // A text file takes all documents of a run; it is written anew after each.
    if (KDEVICE_SELECIONADO == opcdevARQUIVO) return !(m_failed = !writeText());
    bool gotOut = true;
    if (KDEVICE_SELECIONADO == opcdevIMPRESSORA)
        gotOut = sendToPrinter(*m_document);
    else
        m_wasOnlySeen |= !showPreview(
            *m_document, {.caption = KTITULO_PRINCIPAL,
                          .zoom = 120,
                          .stripedPaper = znGERAL.KISPAGZEBRADA,
                          .pinFeedStrips = znGERAL.KISCOMREMALINA,
                          .sendMail = [this](const PageDocument& document) { return sendMail(document); }});
    m_failed |= !gotOut;
    m_document.reset();
    REGISTRA("FECHAMESMO - SAIDA");
    return gotOut;
}

bool sendToPrinter(const PageDocument& document) {
    const OutputResult result = printWithProgress(document);
    if (result != OutputResult::Failed) return result == OutputResult::Done;
    MENSAGEM(
        "A IMPRESSORA INFORMADA NO SETUP DO WINDOWS NÃO ESTÁ DISPONÍVEL PARA USO.\r\n\r\n"
        "Verifique se a impressora encontra-se conectada e ligada.Não sendo possível encontrar o problema, reinicie o computador.",
        somERRO);
    return false;
}

bool confirmIssueOfSeenDocument() {
    return SIM_NAO(
        "O documento foi apenas visto na tela.\r\n"
        "Deve ser considerado como já emitido ?",
        "N_Confirme");
}

static QString pathIn(const QString& folder, const QString& file) {
    return folder + (folder.endsWith('\\') ? "" : "\\") + file;
}

// Where the file replaces none against the user's will; empty when he gives up.
static QString askFolderFor(const QString& file) {
    static QString lastFolder;
    while (true) {
        const QString folder =
            DIALOGO_ESCOLHER_DIRETORIO(lastFolder.isEmpty() ? prDIR_TEMPORARIO() : lastFolder,
                                       "Selecione o diretório para gravação dos arquivos...");
        if (folder.isEmpty()) return {};
        lastFolder = folder;
        const QString path = pathIn(folder, file);
        if (!files::fileExists(path) ||
            SIM_NAO("Este arquivo já existe:\r\n" + path + "\r\n\r\nQuer substituí-lo ?", "N_Confirme"))
            return folder;
    }
}

bool TznPRINT::writeText() {
    REGISTRA("GRAVACAOdoARQUIVO_TEXTO");
    KNOMEdoARQUIVO_TEXTO.clear();
    const QString file = fileNameOf(TitulodoRelatorio) + ".TXT";
    if (!m_textFolder) m_textFolder = askFolderFor(file);
    if (m_textFolder->isEmpty()) return false;
    const QString path = pathIn(*m_textFolder, file);
    if (!writeTextFile(*m_document, path)) {
        showFileFailure("NÃO FOI POSSÍVEL A CRIAÇÃO DO ARQUIVO TEXTO SOLICITADO.", path);
        return false;
    }
    KNOMEdoARQUIVO_TEXTO = path;
    return true;
}

// One or more valid addresses; empty when the user gives up.
static QString askRecipient() {
    TgetGERAL dialog;
    dialog.KCABECdaJANELA = "Remessa do relatório por E-mail";
    dialog.KCABEClimiteINI = "Informe o E-mail do destinatário";
    dialog.KTAMANHOdoCAMPO = 100;
    dialog.KCABECdoCHECKBOX = "Quer enviar o E-mail para a ZUNO SOFTWARE ?";
    while (dialog.GET_GERAL(getTIPO_CARACTER)) {
        if (VALIDA_CAMPOdeEMAIL(dialog.vtLIMINISTR, tpinfOBRIGATORIO)) return dialog.vtLIMINISTR;
        if (!SIM_NAO("Erro no enderêço de E-mail informado:\r\n" + KMENS_GERAL,
                     "Quer corrigir o enderêço informado ?"))
            break;
        dialog.KCAMPOanteriorINI = dialog.vtLIMINISTR;
    }
    return {};
}

// The preview's button "E-mail".
bool TznPRINT::sendMail(const PageDocument& document) {
    REGISTRA("ON_SENDMAIL");
    const QString recipient = KEMAILdoDESTINATARIO.isEmpty() ? askRecipient() : KEMAILdoDESTINATARIO;
    if (recipient.isEmpty() || !CRIA_DIR_PROVISORIO()) return false;
    const QString path = GET_DIR_PROVISORIO() + "\\" +
                         fileNameOf(KEMAIL_ASSUNTO.isEmpty() ? TitulodoRelatorio : KEMAIL_ASSUNTO) + ".PDF";
    if (!writePdfFile(document, path)) return false;

    TsmtpENVIAEMAIL mail(origemSERVIDORdaEMPRESAouZUNO);
    mail.KEMAILdoDESTINATARIO = recipient;
    mail.KEMAIL_1a_COPIA_COM = KEMAIL_COPIA_COM;
    mail.KEMAIL_ASSUNTO =
        (KEMAIL_ASSUNTO.isEmpty() ? "Remessa de Anexo por E-Mail" : KEMAIL_ASSUNTO) + " (*)";
    mail.AADD_ANEXO(path);
    mail.oSTR_CORPOdaMENSAGEM = QStringList{
        "",
        "   Qualquer dúvida sobre o conteúdo desse anexo favor entrar",
        "em contato com o responsável pelo atendimento de sua empresa.",
        "",
        "Atenciosamente,",
        "",
    };
    if (!KEMAILdoRESPONSAVEL.isEmpty()) mail.AADD_MENSAGEM(KEMAILdoRESPONSAVEL);
    mail.AADD_MENSAGEM(znGERAL.KRAZAOSOCIAL);
    mail.AADD_MENSAGEM();
    mail.AADD_MENSAGEM("(*) E-mail enviado pelo nosso Sistema de Gestão Financeira.");
    const bool isSent = mail.REMESSAdoEMAIL();
    files::removeFile(path);
    for (QString* field : {&KEMAILdoDESTINATARIO, &KEMAIL_COPIA_COM, &KEMAIL_ASSUNTO, &KEMAILdoRESPONSAVEL})
        field->clear();
    return isSent;
}

// Single sheets

bool TznPRINT::CONFIRMAseFORMULARIOestaPOSICIONADO() {
    return SIM_NAO("Formulário já está posiconado ?", "S_Posicionamento do Formulário");
}

bool TznPRINT::TESTAAVULSA(const QString& customer, int invoice, int order) {
    REGISTRA("TESTAAVULSA");
    if (KDEVICE_SELECIONADO == opcdevVIDEO) return true;
    QString text = "Posicione a Folha Avulsa. Confirme abaixo para continuar: \r\n";
    if (order != -1) text += "\r\nNúmero do Pedido de Venda: " + TRANSF(order, "@E 9999,999");
    text += "\r\nCliente: " + customer + "\r\nNota Fiscal No.: " + TRANSF(invoice, "@E 999,999");
    if (!SIM_NAO(text, "Formulário está Posicionado ?")) return false;
    while (!VERIFICAsePRINTEROK())
        if (!SIM_NAO(
                "Impressora para emissão de folhas\r\n  Avulsas não esta preparada.\r\n     (IMPRESSORA PARALELA)",
                "Impressora Não esta Preparada. Será ATIVADA ?"))
            return false;
    return true;
}
