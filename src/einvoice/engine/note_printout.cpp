// Hands a stored note to the printout of the DANFE.
#include "company/company_record.h"
#include "einvoice/engine/electronic_invoices.h"
#include "framework/codes/company_logo.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/ui/messages.h"
#include "nfe_model/document_set.h"
#include "nfe_model/errors.h"
#include "platform/files/file_operations.h"

static const QString pdfFolder = "C:\\DOCUMENTOS_GRAVADOS_PDF\\";

QString PREP_NOMEdoARQUIVOdaNFEemPDF(const QString& key) {
    const QString usual = pdfFolder + key + "-nfe.PDF";
    return files::fileExists(usual) ? usual : pdfFolder + key + ".PDF";
}

static void setOptions(TNFeDANFEClass& printout) {
    TznADM::NFe_IDENTIFICA_LOGOdaEMPRESA();
    printout.Logo = TznADM::vtENDERECOdoLOGOdaEMPRESA;
    printout.Sistema = "Zuno Software Ltda - v." + znGERAL.KVERSAOemUSOdoEXECUTAVEL_7;
    printout.CasasDecimais.setvUnCom(4);
    printout.ExibirResumoCanhoto = true;
    printout.TipoDANFE = tiRetrato;
    printout.NumCopias = std::max(ABREFLAG(flg17NUMVIASDANFE).toInt(), 1);
    printout.setPathPDF(pdfFolder);
}

static bool printFile(TNFeDANFEClass& printout, const QString& file, bool writesPdf) {
    const QString fileLine = "\r\nNota solicitada: " + file;
    if (!files::fileExists(file))
        return APRESENTA_KMENS("NOTA FISCAL SOLICITADA PARA EMISSÃO NÃO FOI LOCALIZADA NO DISCO." + fileLine);
    const auto malformed = [&](const char* step) {
        return QString(
                   "NOTA FISCAL SOLICITADA PARA EMISSÃO ESTÁ COM ERRO DE FORMATAÇÃO. NÃO FOI POSSÍVEL FAZER ") +
               step +
               ".\r\nPoderá ser utilizado o site validador da SEFAZ do R.S. para verificar o problema apresentado." +
               fileLine;
    };
    TNFeComponente documents;
    documents.setDANFE(&printout);
    QString failure = malformed("SUA LEITURA");  // of the step at work
    try {
        documents.NotasFiscais.LoadFromFile(file);
        for (int index = 0; index < documents.NotasFiscais.Count(); ++index)
            if (documents.NotasFiscais[index].NFe.Ide.modelo == 65)
                return APRESENTA_KMENS(
                    "O ARQUIVO É DE UMA NFC-e (MODELO 65), QUE NÃO PODE SER IMPRESSA COMO NF-e." + fileLine);
        failure = malformed("A EMISSÃO");
        documents.NotasFiscais.Imprimir();
        failure =
            "NÃO CONSEGUIU GRAVAR O ARQUIVO PDF SOLICITADO.\r\nVerifique se a pasta informada é válida; se tem autorização para gravar nessa pasta;\r\nse tem espaço disponível; etc...";
        if (writesPdf) documents.NotasFiscais.ImprimirPDF();
        return true;
    } catch (const DocumentError&) {
        return APRESENTA_KMENS(failure);
    }
}

bool TznTRATANFeM::IMPRIMIR_DANFE_RAVE(TNFeDANFEClass& printout, const DanfeRequest& request) {
    REGISTRA("IMPRIMIR_DANFE_RAVE");
    setOptions(printout);
    printout.MostrarPreview = request.showsPreview;
    if (!request.file.isEmpty()) return printFile(printout, request.file, request.writesPdf);

    if (!CRIA_DIR_PROVISORIO() ||
        !oznNFEMeNFES.GRAVACAO_ARQUIVO_XML(oznNFEMeNFES.XML_ASSINADO, "TEMP", "999999", GET_DIR_PROVISORIO()))
        return false;
    const bool printed = printFile(printout, oznNFEMeNFES.KNOMEdoULTIMOarquivoGRAVADO, request.writesPdf);
    files::removeFile(oznNFEMeNFES.KNOMEdoULTIMOarquivoGRAVADO);
    return printed;
}
