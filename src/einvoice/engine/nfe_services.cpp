// The operations of the state authorities' NF-e 4.00 services.
#include "einvoice/engine/service_addresses.h"
#include "einvoice/engine/web_services.h"
#include "framework/codes/dates.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "nfe_model/key_reading.h"
#include "nfe_model/xml_message.h"
#include "nfe_model/xml_store.h"
#include "platform/files/file_operations.h"

using TznOBRVCL::INTtoSTR_ZEROS;
using TznxmlTRATA::EXTRACAOdeTAGdoXML;

struct NfeService {
    const char* name;  // in the file of addresses
    const char* wsdl;
    const char* operation;
    const char* files;  // their kind, without "-env" and "-pro"
    int attempts = 1;
    bool namesItsOperation = false;  // in an element around the message
};

namespace {

constexpr NfeService authorisation{"authorisation", "NFeAutorizacao4", "nfeAutorizacaoLote", "lote"};
constexpr NfeService receiptQuery{"receipt", "NFeRetAutorizacao4", "nfeRetAutorizacaoLote", "recibo", 11};
constexpr NfeService voiding{"voiding", "NFeInutilizacao4", "nfeInutilizacaoNF", "inutNFe"};
constexpr NfeService situation{"situation", "NFeConsultaProtocolo4", "nfeConsultaNF", "consSitNFe"};
constexpr NfeService status{"status", "NFeStatusServico4", "nfeStatusServicoNF", "consStatServ"};
constexpr NfeService registry{"registry", "CadConsultaCadastro4", "consultaCadastro", "ConsCad"};
constexpr NfeService correctionLetter{"event", "NFeRecepcaoEvento4", "nfeRecepcaoEvento", "CartaCe"};
constexpr NfeService cancellation{"event", "NFeRecepcaoEvento4", "nfeRecepcaoEvento", "EveCancela"};
constexpr NfeService distribution{
    "distribution", "NFeDistribuicaoDFe", "nfeDistDFeInteresse", "distDFeInt", 1, true};

const QString& companysState() {
    return znGERAL.vtSIGLAdaUFdaEMPRESA;
}

QString companysCnpj() {
    return DMARQUIVOS.TBEMPREINS.text("CGCINS");
}

QString addressOf(const NfeService& service, const QString& state = companysState(),
                  bool contingency = EMISSAOemCONTINGENCIA()) {
    return ENDERECOdoSERVICO(AUTORIZADORdoESTADO(state, contingency), znGERAL.KNFEmAMBIENTE, service.name);
}

QString root(const QString& name, const QString& version = "4.00", const QString& content = {}) {
    return element(name, content, xmlns({}, KNAMESPACEdaNFe) + attribute("versao", version));
}

QString namespaceOf(const NfeService& service) {
    return KNAMESPACEdaNFe + "/wsdl/" + service.wsdl;
}

QString envelopeOf(const NfeService& service, const QString& message) {
    QString body = element("nfeDadosMsg", message, xmlns({}, namespaceOf(service)));
    if (service.namesItsOperation) body = element(service.operation, body, xmlns({}, namespaceOf(service)));
    return TznNFEMeNFES::XML_INICIALIZA_COPRPOdaMENSAGEM() + "<soap12:Body>" + body +
           "</soap12:Body></soap12:Envelope>";
}

// The authorities refuse a batch of one note that does not ask to be processed at once.
QString batchOf(int batch, const QString& signedNote) {
    return root("enviNFe", "4.00",
                QString("<idLote>%1</idLote><indSinc>1</indSinc>").arg(batch) + signedNote);
}

QString batchComplement(int order, const QString& receipt) {
    return INTtoSTR_ZEROS(order, 7) + '-' + receipt;
}

QString notInContingency(const QString& caption) {
    const QString text = "ATENÇÃO: Esse serviço não está disponível para o Ambiente de Contingência.";
    TznOBRVCL::MENSAGEM(text, somERRO, caption);
    return text;
}

std::pair<QString, QString> cnpjOrCpf(const QString& place, const QString& number) {
    return {place + (number.size() == 11 ? "_CPF" : "_CNPJ"), number};
}

void addTags(XmlMessage& message, std::initializer_list<std::pair<QString, QString>> tags) {
    for (const auto& [tag, value] : tags) message.INCLUSAOdeTAGnoXML(tag, tptagOBRIGATORIO, value);
}

}  // namespace

QString RECIBO_SEM_RESPOSTA(int order) {
    return "WEB_ERRO-" + INTtoSTR_ZEROS(order, 7);
}

QString RECIBOdaRESPOSTA(const QString& answer, int order, int batch) {
    if (EXTRACAOdeTAGdoXML(answer, "cStat").isEmpty()) return RECIBO_SEM_RESPOSTA(order);
    for (const char* tag : {"nRec", "nProt"})
        if (const QString number = EXTRACAOdeTAGdoXML(answer, tag); !number.isEmpty()) return number;
    return "LOTE-" + INTtoSTR_ZEROS(batch, 10);
}

QString TznNFEMeNFES::ACESSA_WEBSERVICEdoESTADO(const NfeService& service, const QString& address,
                                                const QString& envelope) {
    REGISTRA(QString("ACESSA_WEBSERVICEdoESTADO: ") + service.wsdl);
    znGERAL.KHORAinicioACESSO = TznDATAS::HORA_TO_STRING(dtHORA_MICROtoHH2pMM2pSS8);
    const QString answer =
        post({address, namespaceOf(service) + '/' + service.operation, "1.2", envelope, service.attempts});
    znGERAL.KHORAfimACESSO = TznDATAS::HORA_TO_STRING(dtHORA_MICROtoHH2pMM2pSS8);
    return answer;
}

QString TznNFEMeNFES::exchange(const NfeService& service, const QString& address, const QString& message,
                               const QString& complement) {
    if (!VALIDA_XMLcomESQUEMA(message)) return {};
    const QString envelope = envelopeOf(service, message), kind = service.files;
    // A question may go without a trace; what was signed changes something at the authority.
    if (!GRAVACAO_ARQUIVO_XML(envelope, kind + "-env", complement) && message == XML_ASSINADO) return {};
    const QString answer = ACESSA_WEBSERVICEdoESTADO(service, address, envelope);
    if (!answer.isEmpty()) GRAVACAO_ARQUIVO_XML(answer, kind + "-pro", complement);
    return answer;
}

bool TznNFEMeNFES::NFeM_4_1_GRAVACAOdoLOTE(int order, int batch, const QString& signedNote) {
    const QString message = batchOf(batch, signedNote);
    return VALIDA_XMLcomESQUEMA(message) &&
           GRAVACAO_ARQUIVO_XML(message, "lote-env", batchComplement(order, RECIBO_SEM_RESPOSTA(order)));
}

QString TznNFEMeNFES::NFeM_4_1_TRANSMISSAO_LOTE_MERCADORIA(int order, int batch, const QString& signedNote) {
    const QString answer = ACESSA_WEBSERVICEdoESTADO(authorisation, addressOf(authorisation),
                                                     envelopeOf(authorisation, batchOf(batch, signedNote)));
    if (answer.isEmpty()) return {};
    const QString receipt = RECIBOdaRESPOSTA(answer, order, batch),
                  complement = batchComplement(order, receipt);
    if (ISSISTEMAcomGRAVACAOdeLOG && receipt != RECIBO_SEM_RESPOSTA(order)) {
        const QString renamed = TznxmlTRATA::NOMEparaGRAVACAO(ZNDiretorioLog, "lote-env", complement, {});
        if (files::renameFile(KNOMEdoULTIMOarquivoENVIADO, renamed)) KNOMEdoULTIMOarquivoENVIADO = renamed;
    }
    GRAVACAO_ARQUIVO_XML(answer, "loteMat-pro", complement);
    return answer;
}

QString TznNFEMeNFES::NFeM_4_2_CONSULTA_PROCESSAMENTO_LOTE(const QString& receipt, int order,
                                                           const QString& key) {
    XML_INICIALIZA_MENSAGEM(root("consReciNFe"));
    addTags(*this, {{"BP03_tpAmb", AMBIENTEdaSEFAZ()}, {"BP04_nRec", receipt}});
    const bool contingency =
        key.isEmpty() ? EMISSAOemCONTINGENCIA() : TchaveNfeTRATA::ehCHAVEdeCONTINGENCIA(key);
    return exchange(receiptQuery, addressOf(receiptQuery, companysState(), contingency), XML_TXTGERAL,
                    INTtoSTR_ZEROS(order, 7));
}

QString TznNFEMeNFES::NFeM_4_4_INUTILIZACAOdeNUMERACAO(int note, const QString& reason,
                                                       const QString& series) {
    if (EMISSAOemCONTINGENCIA()) return notInContingency("Inutilização de Numeração");
    const int seriesNumber = (series.isEmpty() ? DMARQUIVOS.TBEMPREINS.text("SERNFNEMP") : series).toInt();
    const QString state = CODIGOdoIBGEdoESTADO(companysState()), year = znGERAL.DATADIA.toString("yy");
    const QString id = state + year + companysCnpj() + "55" + INTtoSTR_ZEROS(seriesNumber, 3) +
                       INTtoSTR_ZEROS(note, 9).repeated(2);
    const QString number = QString::number(note);
    XML_INICIALIZA_MENSAGEM(root("inutNFe"));
    INCLUSAOdeGRUPOnoXML("DP03_infInut", "inutNFe", "Id=\"ID" + id + '"');
    addTags(*this, {{"DP05_tpAmb", AMBIENTEdaSEFAZ()},
                    {"DP06_xServ", "INUTILIZAR"},
                    {"DP07_cUF", state},
                    {"DP08_ano", year},
                    {"DP09_CNPJ", companysCnpj()},
                    {"DP10_mod", "55"},
                    {"DP11_serie", QString::number(seriesNumber)},
                    {"DP12_nNFIni", number},
                    {"DP13_nNFFin", number},
                    {"DP14_xJust", reason}});
    if (!ASSINAR_ZUNO(XML_TXTGERAL, "inutNFe")) return {};
    return exchange(voiding, addressOf(voiding), XML_ASSINADO, number);
}

QString TznNFEMeNFES::NFeM_4_5_CONSULTA_SITUACAO_ATUAL_NFeM(int note, const QString& key,
                                                            const QString& issuerState) {
    const QString state = issuerState == "EX" ? companysState() : issuerState;
    if (CODIGOdoIBGEdoESTADO(state).isEmpty()) {
        TznOBRVCL::MENSAGEM("ESTADO DO EMITENTE DA NOTA FISCAL NÃO É VÁLIDO: " + state, somERRO);
        return {};
    }
    XML_INICIALIZA_MENSAGEM(root("consSitNFe"));
    addTags(*this, {{"EP03_tpAmb", AMBIENTEdaSEFAZ()}, {"EP04_xServ", "CONSULTAR"}, {"EP05_chNFe", key}});
    const auto ask = [&](bool contingency) {
        return exchange(situation, addressOf(situation, state, contingency), XML_TXTGERAL,
                        TznADM::noteNumber(note));
    };
    if (!TchaveNfeTRATA::ehCHAVEdeCONTINGENCIA(key)) return ask(false);
    // After a contingency the events of its notes go to the state, which however learns of those notes only
    // later, and says meanwhile that there are none.
    const QString answer = EMISSAOemCONTINGENCIA() ? QString() : ask(false);
    return answer.contains("<protNFe") ? answer : ask(true);
}

QString TznNFEMeNFES::NFeM_URL_STATUSdoSERVICO() const {
    return addressOf(status);
}

QString TznNFEMeNFES::NFeM_4_6_STATUSdoSERVICO_NFeM() {
    if (!oznCERTIFICADO.VERIFICAseCERTIFICADOestaCONECTADO()) return {};
    XML_INICIALIZA_MENSAGEM(root("consStatServ"));
    addTags(*this, {{"FP03_tpAmb", AMBIENTEdaSEFAZ()},
                    {"FP04_cUF", CODIGOdoIBGEdoESTADO(companysState())},
                    {"FP05_xServ", "STATUS"}});
    return exchange(status, addressOf(status), XML_TXTGERAL, {});
}

QString TznNFEMeNFES::NFeM_4_7_CONSULTA_CADASTRO(const QString& cnpj) {
    if (EMISSAOemCONTINGENCIA()) return notInContingency("Consulta Cadastro de Contribuintes");
    XML_INICIALIZA_MENSAGEM(root("ConsCad", "2.00"));
    INCLUSAOdeGRUPOnoXML("GP03_infCons", "ConsCad");
    addTags(*this, {{"GP04_xServ", "CONS-CAD"}, {"GP05_UF", companysState()}, cnpjOrCpf("GP07", cnpj)});
    return exchange(registry, addressOf(registry), XML_TXTGERAL, cnpj);
}

// The authorities go by the clock, whatever day the user works in: they refuse an event that is older than its note's
// authorisation. The time may be from before midnight.
static QDate dayOfEvent(const QString& time) {
    const QDateTime now = QDateTime::currentDateTime();
    return now.date().addDays(QTime::fromString(time, "HH:mm:ss") > now.time() ? -1 : 0);
}

// The note's issuer has to be the event's author, also when the company has the CNPJ of another branch since.
static QString authorOfEvent(const QString& key) {
    const QString issuer = TchaveNfeTRATA::EMITENTEdaCHAVE(key), company = companysCnpj();
    return issuer.left(8) == company.left(8) ? issuer : company;
}

void TznNFEMeNFES::beginEvent(const QString& type, const QString& key, int sequence, const QString& time) {
    XML_INICIALIZA_MENSAGEM(root("envEvento", "1.00"));
    addTags(*this, {{"HP03_idLote", "1"}});
    INCLUSAOdeGRUPOnoXML("HP04_evento", "envEvento", R"(versao="1.00")");
    const QString id = type + TEXTOparaXML(key).remove('"') + INTtoSTR_ZEROS(sequence, 2);
    INCLUSAOdeGRUPOnoXML("HP06_infEvento", "evento", "Id=\"ID" + id + '"');
    addTags(*this, {{"HP08_cOrgao", CODIGOdoIBGEdoESTADO(companysState())},
                    {"HP09_tpAmb", AMBIENTEdaSEFAZ()},
                    cnpjOrCpf("HP10", authorOfEvent(key)),
                    {"HP12_chNFe", key},
                    {"HP13_dhEvento", TznDATAS::UTC_GERACAOdeDATAeHORA(dayOfEvent(time), time, dtutcCOM_TZD)},
                    {"HP14_tpEvento", type},
                    {"HP15_nSeqEvento", QString::number(sequence)},
                    {"HP16_verEvento", "1.00"}});
    INCLUSAOdeGRUPOnoXML("HP17_detEvento", "infEvento", R"(versao="1.00")");
}

// Who stands in for the state registers nothing but the cancellation of his own notes.
QString TznNFEMeNFES::sendEvent(const NfeService& service, int order, int sequence, const QString& key) {
    if (!ASSINAR_ZUNO(XML_TXTGERAL, "evento")) return {};
    const bool contingency =
        EMISSAOemCONTINGENCIA() && &service == &cancellation && TchaveNfeTRATA::ehCHAVEdeCONTINGENCIA(key);
    return exchange(service, addressOf(service, companysState(), contingency), XML_ASSINADO,
                    INTtoSTR_ZEROS(order, 7) + '-' + INTtoSTR_ZEROS(sequence, 2));
}

QString TznNFEMeNFES::NFeM_4_8_EVENTOdeCARTAdeCORRECAO_NFeM(int order, int sequence, const QString& key,
                                                            const QString& correction, const QString& time) {
    const QString conditions =
        "A Carta de Correcao e disciplinada pelo paragrafo 1o-A do art. 7o do Convenio S/N, de 15 de dezembro de 1970 e pode ser utilizada para regularizacao de erro ocorrido na emissao de documento fiscal, desde que o erro nao esteja relacionado com: I - as variaveis que determinam o valor do imposto tais como: base de calculo, aliquota, diferenca de preco, quantidade, valor da operacao ou da prestacao; II - a correcao de dados cadastrais que implique mudanca do remetente ou do destinatario; III - a data de emissao ou de saida.";
    beginEvent("110110", key, sequence, time);
    addTags(*this, {{"HP19_descEvento", "Carta de Correcao"},
                    {"HP20_xCorrecao", correction},
                    {"HP20a_xCondUso", conditions}});
    return sendEvent(correctionLetter, order, sequence, key);
}

QString TznNFEMeNFES::NFeM_4_9_EVENTOdeCANCELAMENTO(int order, int sequence, const QString& key,
                                                    const QString& protocol, const QString& reason,
                                                    const QString& time) {
    beginEvent("110111", key, sequence, time);
    addTags(*this, {{"HP19_descEvento", "Cancelamento"}, {"HP20_nProt", protocol}, {"HP21_xJust", reason}});
    return sendEvent(cancellation, order, sequence, key);
}

QString TznNFEMeNFES::NFeM_CONSULTA_NFeM_DESTINADAS(const QString& cnpj, const QString& last) {
    XML_INICIALIZA_MENSAGEM(root("distDFeInt", "1.01"));
    addTags(*this, {{"A03_tpAmb", AMBIENTEdaSEFAZ()},
                    {"A04_cUFAutor", CODIGOdoIBGEdoESTADO(companysState())},
                    cnpjOrCpf("A05", cnpj)});
    INCLUSAOdeGRUPOnoXML("A07_distNSU", "distDFeInt");
    addTags(*this, {{"A08_ultNSU", last}});
    return exchange(distribution, ENDERECOdoSERVICO("AN", znGERAL.KNFEmAMBIENTE, distribution.name),
                    XML_TXTGERAL, cnpj);
}
