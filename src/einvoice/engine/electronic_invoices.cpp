#include "einvoice/engine/electronic_invoices.h"

#include "einvoice/engine/service_addresses.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/company_logo.h"
#include "framework/codes/dates.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/net/internet.h"
#include "framework/net/outgoing_mail.h"
#include "framework/state/hooks.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/states.h"
#include "framework/ui/messages.h"
#include "nfe_model/xml_store.h"
#include "platform/files/file_operations.h"

using TznADM::noteNumber;
using TznOBRVCL::INTtoSTR_ZEROS;
using TznOBRVCL::MENSAGEM;
using TznxmlTRATA::EXTRACAOdeTAGdoXML;

static QString now() {
    return TznDATAS::HORA_TO_STRING(dtHORA_MICROtoHH2pMM2pSS8);
}

QString statusOf(const QString& answer) {
    return EXTRACAOdeTAGdoXML(answer, "cStat");
}

bool STATUSestaNaLISTA(const QString& code, const QString& codes) {
    return QString(codes).remove(' ').split(',', Qt::SkipEmptyParts).contains(code);
}

TznTRATANFeM::TznTRATANFeM() : KHORARIOdeINICIO(now()) {
    KMENS_GERAL.clear();
    oznNFEMeNFES.ISSISTEMAcomGRAVACAOdeLOG = znGERAL.KznSISTEMAATUAL == znFATURA;
    if (!oznNFEMeNFES.ISSISTEMAcomGRAVACAOdeLOG) return;
    oznNFEMeNFES.ZNDiretorioLog =
        TznxmlTRATA::DIRETORIOdosGRAVADOS(znGERAL.DATADIA, tpdirCOMcriacaodoDIRETORIO);
    ISCREATECLASSEOK = !oznNFEMeNFES.ZNDiretorioLog.isEmpty();
}

// A city may take the certificate of who works for the company, such as its accountant.
static bool mayUse(const TznCERTIFICADO& certificate, TtpntTRATADA kind) {
    const QString owner = certificate.CNPJdeOUTRA_EMPRESA();
    if (owner.isEmpty()) return true;
    const QString reason = "O CERTIFICADO ESCOLHIDO É DE OUTRA EMPRESA.\r\nCNPJ do certificado: " + owner +
                           "\r\nCNPJ desta empresa: " + DMARQUIVOS.TBEMPREINS.text("CGCINS");
    return kind == tpnfDESERVICO
               ? SIM_NAO(reason, "N_Confirma a utilização deste certificado ?")
               : APRESENTA_KMENS(
                     reason + "\r\nInforme o certificado desta empresa na opção \"Escolha de Certificado\".");
}

// The password is asked for now, not in the middle of a run.
bool TznTRATANFeM::prepareCertificate(TtpntTRATADA kind) {
    TznCERTIFICADO& certificate = oznNFEMeNFES.oznCERTIFICADO;
    return (certificate.OBTENCAOdoNOMEdoCERTIFICADO() || certificate.ESCOLHAdeCERTIFICADO()) &&
           certificate.VERIFICAseCERTIFICADOestaCONECTADO() && mayUse(certificate, kind) &&
           certificate.CERTIFICADOparaUSO();
}

bool TznTRATANFeM::NFE_INICIALIZA_COMPONENTES(TtpntTRATADA kind) {
    REGISTRA("NFE_INICIALIZA_COMPONENTES");
    if (!ISCREATECLASSEOK) return false;
    hooks.followSettings();
    if ((kind == tpnfDEMERCADORIA ? znGERAL.KNFEmAMBIENTE : znGERAL.KNFEsAMBIENTE) == "N")
        return APRESENTA_KMENS(
            "EMPRESA NÃO ESTÁ AINDA UTILIZANDO NOTA FISCAL ELETRÔNICA.\r\n"
            "ENTRE EM CONTATO COM A ZUNO SOFTWARE PARA SOLICITAR A HOMOLOGAÇÃO.");
    if (kind == tpnfDESERVICO) oznNFEMeNFES.PREPARA_WEBSERVICESdaPREFEITURA();
    return prepareCertificate(kind);
}

bool TznTRATANFeM::VERIFICA_STATUSdeRETORNO(const QString& codes, const QString& caption,
                                            const QString& answer) {
    if (STATUSestaNaLISTA(statusOf(answer), codes)) return true;
    APRESENTA_OCORRENCIA(caption, answer);
    return false;
}

static QString stateWithCode(const QString& ibgeCode) {
    const auto* const state = std::ranges::find(kStates, ibgeCode, &State::ibgeCode);
    return state == kStates.end() ? QString() : state->code.toString();
}

void TznTRATANFeM::APRESENTA_OCORRENCIA(const QString& caption, const QString& answer) {
    const auto value = [&](const char* tag) { return EXTRACAOdeTAGdoXML(answer, tag); };
    const auto known = [](const QString& text) { return text.isEmpty() ? "Não disponível" : text; };
    const QString localTime = now(), authorityTime = value("dhRecbto").mid(11, 8);
    TznADM::NFe_IDENTIFICA_LOGOdaEMPRESA();
    const QStringList lines = {
        "Código: " + known(value("cStat")) + " - " + known(value("xMotivo")),
        "Status da Internet: " + (answer.isEmpty() ? TR_STATUS_INTERNET_TEXTO() : "Internet ATIVA"),
        TznADM::NFe_TRAMBNFeXEMP(trambzunoCODIGOSEFAZtoTEXTO, AMBIENTEdaSEFAZ()).toString(),
        "SEFAZ de atendimento: " + known(stateWithCode(value(answer.contains("<cUF>") ? "cUF" : "cOrgao"))),
        QString("Modo de emissão: ") +
            (EMISSAOemCONTINGENCIA() ? "Emissão em Contingência" : "Emissão Normal"),
        "Versão do Layout da NFeM: " + znGERAL.KNFEmVersaoAtualCompleto,
        oznNFEMeNFES.NFeM_URL_STATUSdoSERVICO(),
        "",
        "Tempo Médio resposta (SEFAZ): " + QString::number(value("tMed").toInt()) + " segundo(s)",
        "Hora de inicio da consulta: " + KHORARIOdeINICIO,
        "Hora de término da consulta: " + localTime,
        "Tempo Médio resposta (Medido): " +
            TznDATAS::DIFERENCAentreHORAS(KHORARIOdeINICIO, localTime, ordNAO_CLASSIFICA) + " segundo(s)",
        "Defasagem de horário: " + TznDATAS::DIFERENCAentreHORAS(localTime, authorityTime, ordCLASSIFICA) +
            " (Micro:" + localTime + "-Sefaz:" + authorityTime + ")",
        oznNFEMeNFES.oznCERTIFICADO.vtVALIDADEdoCERTIFICADOemTEXTO,
        "Logotipo: " + TznADM::vtENDERECOdoLOGOdaEMPRESA};
    MENSAGEM(lines.join("\r\n"), somFINALIZA, caption);
}

static QString finalDocument(const QString& root, const QString& version, const QString& content) {
    return KDECLARACAO_XML + '<' + root + " versao=\"" + version + "\" xmlns=\"" + KNAMESPACEdaNFe + "\">" +
           content + "</" + root + "> ";
}

static QString whole(const QString& xml, const char* element) {
    return EXTRACAOdeTAGdoXML(xml, element, extxmlCOMaTAG);
}

bool TznTRATANFeM::GRAVACAO_XML_NOTA_EMITIDA(const QString& answer, const QString& signedNote, int note) {
    const QDate issued = TznxmlTRATA::EXTRAE_DATAdeEMISSAO(signedNote);
    const QString folder = TznxmlTRATA::DIRETORIOdosGRAVADOS(issued.isValid() ? issued : znGERAL.DATADIA,
                                                             tpdirCOMcriacaodoDIRETORIO);
    const QString document =
        finalDocument("nfeProc", "4.00", whole(signedNote, "NFe") + whole(answer, "protNFe"));
    return !folder.isEmpty() &&
           oznNFEMeNFES.GRAVACAO_ARQUIVO_XML(document, "procNFe", noteNumber(note), folder);
}

QString TznTRATANFeM::GRAVACAO_XML_COM_INUTILIZACAO(const QString& answer, const QString& signedRequest,
                                                    int note) {
    const QString document =
        finalDocument("InutilizaProc", "4.00", whole(signedRequest, "inutNFe") + whole(answer, "retInutNFe"));
    return oznNFEMeNFES.GRAVACAO_ARQUIVO_XML(document, "InutilizaProc", noteNumber(note)) ? document
                                                                                          : QString();
}

bool TznTRATANFeM::GRAVACAO_XML_RETORNOdeEVENTO(const QString& eventAnswer, const QString& signedRequest,
                                                int note, int sequence) {
    constexpr int logEvent = 16;
    const QString type = EXTRACAOdeTAGdoXML(signedRequest, "tpEvento");
    const QString label = type == "110110" ? "CCe" : type == "110111" ? "procCancNFe" : "---";
    GRAVALOG(logEvent, label + "(XML): " + QString::number(note));
    return oznNFEMeNFES.GRAVACAO_ARQUIVO_XML(
        finalDocument("procEventoNFe", "1.00", whole(signedRequest, "evento") + eventAnswer), "procEventoNFe",
        noteNumber(note) + '-' + label + '-' + INTtoSTR_ZEROS(sequence, 2));
}

bool TznTRATANFeM::EMAILdoXML_COM_ERRO(const QString& origin, const QString& status, const QString& reason) {
    TsmtpENVIAEMAIL mail(origemSERVIDORdaZUNO);
    mail.KEMAILdoDESTINATARIO = LEITURA_PARAMETRO("SUPORTE", "EMAIL");
    mail.KNOMEdoREMETENTE = "Zuno Software - XML com erro de formatação";
    mail.KEMAIL_ASSUNTO = znGERAL.KRAZAOSOCIAL;
    QStringList attachments = {oznNFEMeNFES.KNOMEdoULTIMOarquivoENVIADO,
                               oznNFEMeNFES.KNOMEdoULTIMOarquivoGRAVADO};
    attachments.removeDuplicates();
    for (const QString& file : attachments)
        if (files::fileExists(file)) mail.AADD_ANEXO(file);
    for (const QString& line :
         QStringList{"Origem da mensagem: " + origin, "Status do Serviço: " + status, "Motivo: " + reason,
                     "Versão do Layout - Sefaz: " + znGERAL.KNFEmVersaoAtualCompleto,
                     "Versão do Layout - Serviço: " + znGERAL.KNFEsVersaoAtualCompleto,
                     "HTTPS Acesso - Inicio: " + std::exchange(znGERAL.KHORAinicioACESSO, {}) +
                         " - Fim: " + std::exchange(znGERAL.KHORAfimACESSO, {})})
        mail.AADD_OCORRENCIA(line);
    mail.PREPARACAOdaOCORRENCIA_ZUNO();
    return mail.REMESSAdoEMAIL(msgSEM_MENSAGEM, msgSEM_MENSAGEM);
}

void whenPrepared(TtpntTRATADA kind, void (*work)(TznTRATANFeM&)) {
    const OpenTables tables(DMARQUIVOS.TBEMPREINS);
    if (!tables) return;
    TznTRATANFeM invoices;
    if (invoices.NFE_INICIALIZA_COMPONENTES(kind)) work(invoices);
}

void VERIFICA_STATUS_SERVICO_NFeM() {
    REGISTRA("=1=>VERIFICA_STATUS_SERVICO_NFeM");
    whenPrepared(tpnfDEMERCADORIA, [](TznTRATANFeM& invoices) {
        const QString answer = invoices.oznNFEMeNFES.NFeM_4_6_STATUSdoSERVICO_NFeM();
        if (!answer.isEmpty()) invoices.APRESENTA_OCORRENCIA("Status do Serviço", answer);
    });
}

void VERIFICA_STATUS_SERVICO_NFeS() {
    REGISTRA("=1=>VERIFICA_STATUS_SERVICO_NFeS");
    whenPrepared(tpnfDESERVICO, [](TznTRATANFeM& invoices) {
        INTERNET_EXPLORER(invoices.oznNFEMeNFES.KNFeS_URL_WEB_SERVICE_PADRAO);
    });
}

// The browser does not know this program's certificates, so the program itself shows its one to the
// authority.
void TESTA_CERTIFICADO_EMPRESA() {
    REGISTRA("=1=>TESTA_CERTIFICADO_EMPRESA");
    whenPrepared(tpnfDEMERCADORIA, [](TznTRATANFeM& invoices) {
        const QString answer = invoices.oznNFEMeNFES.NFeM_4_6_STATUSdoSERVICO_NFeM();
        const QString caption = "Teste do Certificado da Empresa";
        if (!answer.isEmpty() && invoices.VERIFICA_STATUSdeRETORNO("107, 108, 109", caption, answer))
            MENSAGEM("O CERTIFICADO DA EMPRESA FOI ACEITO PELA SEFAZ.\r\nWebService: " +
                         invoices.oznNFEMeNFES.NFeM_URL_STATUSdoSERVICO(),
                     somSUCESSO, caption);
    });
}

void REGISTRAR_DLLS() {
    REGISTRA("=1=>REGISTRAR_DLLS");
    MENSAGEM(
        "NÃO É NECESSÁRIO REGISTRAR NENHUMA DLL NESTE EQUIPAMENTO.\r\n"
        "Para instalar o certificado digital, acesse a opção \"Escolha de Certificado\".",
        somSUCESSO);
}
