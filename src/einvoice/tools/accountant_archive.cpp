// Once a month the accountant gets the final documents of the notes, in one archive.
#include "einvoice/tools/tools.h"
#include "fiscal_files/exports/covering_letter.h"
#include "framework/codes/dates.h"
#include "framework/codes/registration_numbers.h"
#include "framework/net/mail_settings.h"
#include "framework/reports/selection_form.h"
#include "framework/reports/text_report.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "nfe_model/key_reading.h"
#include "nfe_model/xml_store.h"
#include "platform/files/file_operations.h"
#include "platform/files/zip_archive.h"

namespace {

struct TFRMAEXZIPANFEXML : SelectionForm {
    TFRMAEXZIPANFEXML() : SelectionForm("Gravação de NF Eletrônicas de mercadorias para Contabilidade") {
        setMandatory(month);
        setMandatory(address);
    }

    TZNGETMES& month = remembered(single("TXTMESREFGRAVACAO", "Mês de Referência", *new TZNGETMES),
                                  "DADOSRELGERALEMP", "MESREFGRAEMP", iniCONFIG_EMPRESA);
    LineEdit& address =
        remembered(single("TXTEMAILdoCONTADOR", "E-mail para a remessa do arquivo gerado", *new LineEdit(60)),
                   "DADOSCONTADOR", "EMAILCONTADOR", iniCONFIG_EMPRESA);

    bool checkSelection() override {
        REGISTRA("ZIPAXML_MANUT_KMENS");
        if (!TznDATAS::CONSISTE_MES_GERAL(month.ASSTRING(), {}, {}, tpinfOBRIGATORIO, msgSEM_MENSAGEM))
            return refuse(month, KMENS_GERAL);
        return VALIDA_CAMPOdeEMAIL(address.text(), tpinfOBRIGATORIO) || refuse(address, KMENS_GERAL);
    }
};

struct Mailing {
    TxmlzipORIGEM origin;
    QString month, address, folder, archive;
    int filesRead = 0;
    QStringList documents = {};
    bool isSent = false, isKept = false;
};

bool ENVIA_EMAIL(const Mailing& mailing, const QString& archive) {
    return sendCoveringLetter(
        {.address = mailing.address,
         .subject = "Remessa de NF eletrônicas de Mercadoria",
         .file = archive,
         .addressee = DMARQUIVOS.TBEMPREINS.text("NOMEESCRIT"),
         .attention = "A/c do Depto Fiscal",
         .reference = "XML das Notas fiscais do Mês: " + mailing.month,
         .text = {"     Segue em anexo o arquivo gerado pelo Sistema Zuno,",
                  "conforme o período de referência especificado acima, para",
                  "integração com o Sistema de Escrituração Fiscal da empresa.", "",
                  "Total de arquivos XML anexados: " + QString::number(mailing.documents.size())}});
}

void tellInTestMode(const QString& text) {
    if (znGERAL.KISMODOTESTE) TznOBRVCL::MENSAGEM(text, somFINALIZA);
}

// Cancellations and correction letters are filed in the month in which they were registered. Those of notes of this
// month belong to it all the same: it is the one that the accountant closes.
void addLaterEvents(QStringList& documents, const QDate& month) {
    using namespace TznxmlTRATA;
    constexpr int monthsForEvents = 2;
    const auto nameOf = [](const QString& file) { return file.section('\\', -1); };
    for (int later = 1; later <= monthsForEvents; ++later)
        for (const QString& file :
             PESQUISA_ARQUIVOS_XMLnaPASTA(msgSEM_MENSAGEM, DIRETORIOdosGRAVADOS(month.addMonths(later)))) {
            if (!file.endsWith("-procEventoNFe.xml", Qt::CaseInsensitive)) continue;
            const QString key = EXTRACAOdeTAGdoXML(LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM), "chNFe");
            // The archive takes a name once. One that another series has goes with its own month alone.
            if (TchaveNfeTRATA::MESdaCHAVE(key) == month &&
                std::ranges::find(documents, nameOf(file), nameOf) == documents.end())
                documents << file;
        }
}

// Who tried the program before he issued real notes has both in one folder, and the accountant would book the tests.
bool isOfTests(const QString& file) {
    using namespace TznxmlTRATA;
    return znGERAL.KNFEmAMBIENTE == "P" &&
           EXTRACAOdeTAGdoXML(LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM), "tpAmb") == "2";
}

void PROC_CRIACAO_ARQUIVO_AUXILIAR(Mailing& mailing) {
    REGISTRA("PROC_CRIACAO_ARQUIVO_AUXILIAR");
    QStringList all = TznxmlTRATA::PESQUISA_ARQUIVOS_XMLnaPASTA(msgCOM_MENSAGEM, mailing.folder);
    if (mailing.origin == xmlzipFATURAMENTO) addLaterEvents(all, firstDayOf(mailing.month));
    mailing.filesRead = int(all.size());
    for (const QString& file : all)
        if (mailing.origin == xmlzipESCRITA_FISCAL ||
            (file.section('\\', -1).startsWith("NFEM-", Qt::CaseInsensitive) && !isOfTests(file)))
            mailing.documents << file;
    if (mailing.documents.isEmpty() || !CRIA_DIR_PROVISORIO()) return;

    const QString archive = GET_DIR_PROVISORIO() + '\\' + mailing.archive;
    tellInTestMode("Diretório do XML: " + mailing.folder);
    tellInTestMode("Nome do arquivo Zipado SEM pasta: " + mailing.archive);
    tellInTestMode("Nome do arquivo Zipado COM pasta: " + archive);
    if (!files::removeFile(archive)) {
        APRESENTA_KMENS(
            "JÁ EXISTE UM ARQUIVO DE NFe GERADO ANTERIORMENTE NA PASTA.\r\nO Sistema Zuno não está conseguindo elimina-lo. Deve estar sendo utilizado por algum outro processo.\r\nVerifique o motivo e uma vez identificado e corrigido, tente fazer a geração novamente.\r\nArquivo: " +
            archive);
        return;
    }
    tellInTestMode("Vai criar o arquivo zipado na pasta: " + archive);
    TznBARRA bar;
    bar.INICIALIZA(1, "Aguarde. Criando o arquivo com os documentos Zipado...");
    const bool isWritten = files::writeZip(archive, mailing.documents);
    bar.ENCERRA();
    if (!isWritten) return APRESENTA_KMENSdeERROcriacaoARQUIVO(archive);
    tellInTestMode("Criou o arquivo zipado na pasta.");
    mailing.isSent = ENVIA_EMAIL(mailing, archive);
    // Who can't send it from here takes it to the accountant in another way.
    if (!mailing.isSent) mailing.isKept = files::moveFile(archive, mailing.folder + '\\' + mailing.archive);
    files::removeFile(archive);
}

void IMPRIME_TOTAISdoPROCESSAMENTO(TznPRINT& report, const Mailing& mailing) {
    REGISTRA("IMPRIME_TOTAISdoPROCESSAMENTO");
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const auto line = [&](int below, const QString& text) {
        report.TEXTO_COM_CRLF(below, report.COLAUX, text);
    };
    const auto count = [](qsizetype files) { return TRANSF(double(files), "@E 9999,999"); };
    report.CABEC_TOTAISdoPROCESSAMENTO(5, ideempNAO_IDENTIFICA_EMPRESA);
    line(2, "Mês de Referência da gravação.: " + mailing.month);
    line(1, "Formato de gravação do arquivo: ZIPADO");
    line(1, "Pasta de localização das notas: " + mailing.folder);
    line(1, "E-Mail do contador............: " + mailing.address);
    line(1, "Identificação da Empresa......: ");
    line(1, "   - C.N.P.J.: " + TzncnpjieTRATA::CGC_EDITA(company.text("CGCINS")) + " - I.E.: " +
                TzncnpjieTRATA::IE_EDITA(company.text("INSCRINS"), company.text("ESTADOINS"),
                                         deftamTAMANHO_VARIAVEL));
    line(1, "   - " + QStringList{PREP_ENDERECO_EMPRESA(prependEMPRESA), company.text("CIDADEINS"),
                                  company.text("ESTADOINS"), company.text("CEPINS")}
                          .join('/'));
    line(2, "Total de Arquivos XML lidos...: " + count(mailing.filesRead));
    line(1, "Total de Arquivos Gravados....: " + count(mailing.documents.size()));
    line(1, "Outros tipos de arquivos......: " + count(mailing.filesRead - mailing.documents.size()));
    line(2, mailing.documents.isEmpty() ? "Não foram encontradas NF Eletrônicas no período solicitado."
            : mailing.isSent            ? "Nome do Arquivo Enviado por E-mail: " + mailing.archive
                             : "ATENÇÃO: O arquivo NÃO foi enviado por E-mail: " + mailing.archive);
    if (mailing.isKept) line(1, "Ele ficou na pasta das notas, para ser enviado de outra forma.");
}

const QStringList kExplanation = {"   Esta função irá possibilitar a gravação de um Arquivo com as",
                                  "Notas Fiscais eletrônicas de produtos, que já foram tratadas",
                                  "pelos módulos do Sistema Zuno, para que possa ser utilizado na",
                                  "Escrituração fiscal pelo Sistema utilizado pela empresa",
                                  "destinatária do e-mail que aqui será gerado.",
                                  "   Para esta gravação deverá ser fornecido, um mês de Referência",
                                  "de tratamento das Notas fiscais eletrônicas. Todas as notas tratadas",
                                  "neste mês serão consideradas para a geração do arquivo.",
                                  "   As notas que foram canceladas terão um arquivo específico com as",
                                  "informações do cancelamento bem como eventuais cartas de correções.",
                                  "Portanto as notas tratadas poderão ter dois ou mais arquivos XML",
                                  "dentro do arquivo gerado.",
                                  "   O Arquivo gerado está compactado no formato ZIP. Poderá ser aberto",
                                  "por qualquer programa que reconheça esse formato."};

}  // namespace

void AEX_ZIPANFEXML(TxmlzipORIGEM origin) {
    REGISTRA("=1=>AEX_ZIPANFEXML");
    const OpenTables tables(DMARQUIVOS.TBEMPREINS);
    if (!tables) return;
    TznPRINT report;
    const bool ofBilling = origin == xmlzipFATURAMENTO;
    const char* const whichFiles = ofBilling ? "   Serão gravados todos os arquivos com o prefixo: NFEM-"
                                             : "   Serão gravados todos os arquivos XML existentes na pasta.";
    const Printout printout{.title = "PROTOCOLO DE REMESSA DE NF-e DE MERCADORIAS",
                            .width = 100,
                            .explanation = kExplanation + QStringList{whichFiles}};
    report.run(printout, [&] {
        TFRMAEXZIPANFEXML form;
        if (!form.exec()) return false;
        report.TITESQ_HORA();

        const QString month = form.month.ASSTRING();
        Mailing mailing{origin, month, form.address.text().trimmed(),
                        TznxmlTRATA::GERACAOdeNOMEdoDIRETORIOparaXML(
                            month, ofBilling ? tpdirGRAVADOpeloFATURAMENTO : tpdirLIDOpeloFISCAL,
                            tpdirSEMcriacaodoDIRETORIO),
                        (ofBilling ? "NFE_Faturamento_" : "NFE_EscritaFiscal_") +
                            znGERAL.KDIR_EMPRESAATUAL.section('\\', -1) + '_' + month.right(4) + '-' +
                            month.left(2) + ".ZIP"};
        PROC_CRIACAO_ARQUIVO_AUXILIAR(mailing);
        IMPRIME_TOTAISdoPROCESSAMENTO(report, mailing);
        return true;
    });
}
