// The note as a whole, its identification and its parties.
#include "einvoice/nfe/note_xml.h"

#include "billing_tables/billing_parameters.h"
#include "company/company_record.h"
#include "einvoice/engine/note_key.h"
#include "einvoice/engine/service_addresses.h"
#include "einvoice/engine/web_services.h"
#include "einvoice/nfe/note_builder.h"
#include "framework/codes/dates.h"
#include "framework/net/mail_settings.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/municipality_lookup.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "nfe_model/access_key.h"
#include "nfe_model/key_reading.h"
#include "orders/calculation/order_rates.h"
#include "parties/customers.h"
#include "parties/places/countries.h"
#include "parties/places/free_trade_zones.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_destination.h"

static constexpr int nameLength = 60;

// --- The customer ---

static bool seekMunicipality(const TKTBENDERECO& place) {
    return CONTAMUN_DBSEEK(place.END_CIDADE, place.END_ESTADO, msgSEM_MENSAGEM, tpinfOBRIGATORIO);
}

static QString ofMunicipality(const TKTBENDERECO& place, const char* column) {
    return seekMunicipality(place) ? DMCONTAS.TBCONTAMUN.text(column) : QString();
}

static QString municipalityFault(const TKTBENDERECO& place, const QString& which,
                                 const QString& withoutCode) {
    if (!seekMunicipality(place))
        return KMENS_GERAL + " - SERÁ NECESSÁRIO EFETUAR O CADASTRAMENTO DO MUNICÍPIO DO ENDEREÇO " + which +
               " PARA SELECIONAR ESSE CLIENTE.";
    return DMCONTAS.TBCONTAMUN.isEmpty("CODIBGEMUN") ? withoutCode : QString();
}

QString PREP_CONTACLIparaEMISSAOdaNFeM(const QString& code) {
    REGISTRA("PREP_CONTACLIparaEMISSAOdaNFeM - Cliente: " + code);
    if (!CONTACLI.DBSEEK(code, msgSEM_MENSAGEM)) return KMENS_GERAL;
    TmanCONTAEND addresses(CONTACLI.table);
    addresses.LEITURAdosENDERECOS();
    const QString fault = municipalityFault(
        addresses.KTBENDERECO(endPRINCIPAL), "PRINCIPAL",
        "AINDA NÃO FOI INFORMADO O CÓDIGO DO IBGE PARA O MUNICÍPIO DO CLIENTE. ESTE CAMPO É OBRIGATÓRIO PARA TODOS OS MUNICÍPIOS CADASTRADOS QUANDO ESTÁ ENQUADRADA NA NFe.");
    const TKTBENDERECO& delivery = addresses.KTBENDERECO(endENTREGA);
    if (!fault.isEmpty() || delivery.END_TIPOEND != "E") return fault;
    return municipalityFault(
        delivery, "DE ENTREGA",
        "AINDA NÃO FOI INFORMADO O CÓDIGO DO IBGE PARA O MUNICÍPIO DE ENTREGA DO CLIENTE. - ESTE CAMPO É OBRIGATORIO PARA TODOS OS MUNICÍPIOS CADASTRADOS QUANDO ESTÁ ENQUADRADA NA NFe. Município: " +
            delivery.END_CIDADE);
}

// --- The whole ---

bool FORMATACAOdoXMLdaNFdePRODUTOS(TmanFATURPED& order, TznNFEMeNFES& services, NotePurpose purpose) {
    REGISTRA("FORMATACAOdoXMLdaNFdePRODUTOS");
    if (!order.campDATCONTPED.isValid()) order.campDATCONTPED = znGERAL.DATADIA;
    const bool refersToNote =
        order.purposeNumber() == 2 || order.purposeNumber() == 4 || !order.campIDEREFEPED.isEmpty();
    const std::optional<ReferencedNote> referenced =
        refersToNote ? PESQUISA_NF_REFERENCIADA(order) : ReferencedNote();
    if (!referenced) {
        TznOBRVCL::MENSAGEM(KMENS_GERAL, somERRO, "Pesquisa NF Referenciada");
        return false;
    }
    if (!CONTACLI.DBSEEK(order.campCODCLIPED, msgCOM_MENSAGEM)) return false;
    order.campIDENFEPED =
        TchaveNfeTRATA::GERACAOdaCHAVEdeACESSO(order.campSERIEPED, order.campDATCONTPED, order.campNUMNFPED);
    if (!ValidaChave(order.campIDENFEPED)) {
        TznOBRVCL::MENSAGEM(
            "Erro ao gerar a chave da NFe!\r\nVerifique o C.N.P.J., o estado e a série na instalação da empresa. Quem tem C.P.F. utiliza uma série de 920 a 969.",
            somERRO);
        return false;
    }
    return services.ASSINAR_ZUNO(TxmldePRODUTOS(order, *referenced, purpose).build(), "NFe");
}

TxmldePRODUTOS::TxmldePRODUTOS(const TmanFATURPED& order, const ReferencedNote& referenced,
                               NotePurpose purpose)
    : m_order(order),
      m_referenced(referenced),
      m_purpose(purpose),
      m_company(DMARQUIVOS.TBEMPREINS),
      m_customer(CONTACLI.table),
      m_addresses(CONTACLI.table),
      KFINNFE_SPED(order.purposeNumber()),
      KIDDEST_SPED(destinationOfCfop(order.campCODFISPED1)),
      KISOPERACAOINTERESTADUALnaoCONTRIBUINTE(VERIFICAseOPERACAO_INTERESTADUAL(order, 0)) {
    m_addresses.LEITURAdosENDERECOS();
}

QString TxmldePRODUTOS::build() {
    m_message.XML_INICIALIZA_MENSAGEM("<NFe xmlns=\"" + KNAMESPACEdaNFe + "\"></NFe>");
    group("infNFe", "NFe", "Id=\"NFe" + m_order.campIDENFEPED + "\" versao=\"4.00\"");
    FORMATA_GRUPO_B_IDENTIFICACAOdaNFE();
    FORMATA_GRUPO_BA_DOCUMENTO_FISCAL_REFERENCIADO();
    FORMATA_GRUPO_C_IDENTIFICACAOdoEMITENTE();
    FORMATA_GRUPO_E_IDENTIFICACAOdoDESTINATARIO();
    FORMATA_GRUPO_G_IDENTIFICACAOdoLOCALdeENTREGA();
    FORMATA_GRUPO_GA_AUTORIZACAOparaOBTER_XML();
    if (isComplement())
        FORMATA_GRUPO_H_DETALHA_PRODUTOS_NOTA_COMPLEMENTAR();
    else
        FORMATA_GRUPO_H_DETALHA_PRODUTOS_NOTA_NORMAL();
    FORMATA_GRUPO_W_VALORES_TOTAISdaNFe();
    FORMATA_GRUPO_X_DETALHAMENTOdoTRANSPORTE();
    FORMATA_GRUPO_Y_DADOSdaCOBRANCA();
    FORMATA_GRUPO_YA_INFORMACOESdePAGAMENTO();
    FORMATA_GRUPO_Z_INFORMACOES_ADICIONAIS();
    FORMATA_GRUPO_ZA_INFORMACOESdeCOMERCIO_EXTERIOR();
    FORMATA_GRUPO_ZD_RESPONSAVEL_TECNICO();
    return m_message.XML_TXTGERAL;
}

// --- Tags ---

void TxmldePRODUTOS::group(const QString& name, const QString& parent, const QString& attributes) {
    m_message.INCLUSAOdeGRUPOnoXML(name, parent, attributes);
}

void TxmldePRODUTOS::backTo(const QString& name) {
    m_message.ATUALIZA_ULTIMO_GRUPO_XML(name);
}

void TxmldePRODUTOS::tag(const QString& name, const QString& value, int length) {
    m_message.INCLUSAOdeTAGnoXML(name, tptagOBRIGATORIO, value, length);
}

void TxmldePRODUTOS::optionalTag(const QString& name, const QString& value, int length) {
    m_message.INCLUSAOdeTAGnoXML(name, tptagOPCIONALSTRING, value, length);
}

void TxmldePRODUTOS::amount(const QString& name, double value, int decimals) {
    tag(name, TznOBRVCL::FLOATtoSTR_ESPACOS(value, 0, decimals).replace(',', '.'));
}

void TxmldePRODUTOS::optionalAmount(const QString& name, double value, int decimals) {
    if (FLOAT_ROUND(value, decimals) != 0) amount(name, value, decimals);
}

void TxmldePRODUTOS::dateTag(const QString& name, const QDate& value) {
    tag(name, value.toString(Qt::ISODate));
}

void TxmldePRODUTOS::cnpjOrCpf(const QString& number) {
    if (number.size() == 11)
        tag("CPF", number);
    else
        tag("CNPJ", number.size() == 14 ? number : QString());
}

// --- Identification ---

static QString withSuffix(const QString& name, const QString& suffix) {
    return name.left(nameLength - suffix.size()) + suffix;
}

QString TxmldePRODUTOS::natureOfOperation() const {
    QString suffix;
    if (m_purpose == NotePurpose::Preview)
        suffix = QString(" * PRÉVIA v.%1 - Ped: %2 *")
                     .arg(znGERAL.KVERSAOemUSOdoEXECUTAVEL_7)
                     .arg(m_order.campNUMEROPED);
    else if (m_order.isCancelled())
        suffix = " ***** CANCELADA *****";
    if (m_order.campEMITENFPED == "N") suffix += " - Pendente";
    return withSuffix(m_order.campNOMENATPED, suffix);
}

// What the key has is taken from the key: the two must agree.
void TxmldePRODUTOS::FORMATA_GRUPO_B_IDENTIFICACAOdaNFE() {
    const QString& key = m_order.campIDENFEPED;
    const QString now = TznDATAS::HORA_TO_STRING(dtHORA_MICROtoHH2pMM2pSS8);
    const auto moment = [](const QDate& day, const QString& time) {
        return TznDATAS::UTC_GERACAOdeDATAeHORA(day, time, dtutcCOM_TZD);
    };
    group("ide", "infNFe");
    tag("cUF", key.left(2));
    tag("cNF", key.mid(35, 8));
    tag("natOp", natureOfOperation());
    tag("mod", "55");
    amount("serie", key.mid(22, 3).toInt(), 0);
    amount("nNF", m_order.campNUMNFPED, 0);
    tag("dhEmi", moment(m_order.campDATCONTPED, now));
    if (m_order.campDSAIMERPED.isValid()) tag("dhSaiEnt", moment(m_order.campDSAIMERPED, now));
    tag("tpNF", m_order.campTIPONFPED == "E" ? "0" : "1");
    tag("idDest", KIDDEST_SPED);
    tag("cMunFG", znGERAL.vtCODIGOdoIBGEdaEMPRESA);
    tag("tpImp", EMP_TRTPIMPDANFE(trtpdanfeCODIGOtoXML, ABREFLAG(flg09TPIMPDANFE)).toString());
    tag("tpEmis", TchaveNfeTRATA::TIPOdeEMISSAOdaCHAVE(key));
    tag("cDV", key.right(1));
    tag("tpAmb", AMBIENTEdaSEFAZ());
    amount("finNFe", KFINNFE_SPED, 0);
    // Who is no taxpayer is a consumer, also when goods come back from him.
    const bool isConsumer = m_order.campDESTMERPED == "S" || (customerIsNoTaxpayer() && KIDDEST_SPED != "3");
    tag("indFinal", isConsumer ? "1" : "0");
    tag("indPres", m_order.INDPRESPED);
    // A sale at a distance is refused unless it says whether it went through a marketplace.
    if (QStringList{"2", "3", "4", "9"}.contains(m_order.INDPRESPED)) tag("indIntermed", "0");
    tag("procEmi", "0");
    tag("verProc", QString("ZNv%1-P.%2").arg(znGERAL.KVERSAOemUSOdoEXECUTAVEL_7).arg(m_order.campNUMEROPED),
        20);
    if (!EMISSAOemCONTINGENCIA()) return;
    const QString since = m_company.text("HORINICEMP");
    tag("dhCont", moment(m_company.date("DATINICEMP"), since + QString("00:00:00").mid(since.size())));
    tag("xJust", m_company.text("JUSTIFCEMP"));
}

void TxmldePRODUTOS::FORMATA_GRUPO_BA_DOCUMENTO_FISCAL_REFERENCIADO() {
    const bool isCoupon = IDENTIFICAseCFOPdeCUPOM_FISCAL(m_order.campCODFISPED1);
    if (!isCoupon && KFINNFE_SPED != 2 && KFINNFE_SPED != 4) return;
    group("NFref", "ide");
    if (isCoupon && m_order.campIDEREFEPED.isEmpty()) {
        group("refECF", "NFref");
        tag("mod", "2D");
        amount("nECF", m_order.campNFREFEPED, 0);
        amount("nCOO", m_order.campNFFAZREFE, 0);
    } else if (!m_referenced.vtpedNFR_IDENFEPED.isEmpty()) {
        tag("refNFe", m_referenced.vtpedNFR_IDENFEPED);
    } else {
        group("refNF", "NFref");
        tag("cUF", CODIGOdoIBGEdoESTADO(m_company.text("ESTADOINS")));
        tag("AAMM", m_order.campDTREFEPED.toString("yyMM"));
        tag("CNPJ", m_company.text("CGCINS"));
        tag("mod", "01");
        tag("serie", "0");
        amount("nNF", m_order.campNFREFEPED, 0);
    }
}

// --- Parties ---

static QString lettersAndDigits(const QString& registration) {
    return SIS_CHRLIMPA(registration, 0, chrCOMPLETO);
}

void TxmldePRODUTOS::address(const TKTBENDERECO& place, const QString& municipalityCode) {
    tag("xLgr", place.END_ENDERECO, nameLength);
    tag("nro", place.END_NUMERO);
    optionalTag("xCpl", place.END_COMPLEMENTO);
    tag("xBairro", place.END_BAIRRO);
    tag("cMun", municipalityCode);
    tag("xMun", place.END_ESTADO == "EX" ? "EXTERIOR" : place.END_CIDADE);
    tag("UF", place.END_ESTADO);
}

void TxmldePRODUTOS::contact(const TKTBENDERECO& place, const QString& countryCode) {
    tag("CEP", TRATAMENTOdeCEP(cepTRCEP9toCEP8, place.END_CEP, place.END_ESTADO));
    optionalTag("cPais", countryCode);
    optionalTag("xPais", TRPAISES(countryCode), nameLength);
    TELEFONE telephone;
    if (CONSISTENCIAePADRONIZACAO_TELEFONE(place.END_TELEFONE, tpinfOPCIONAL, tiptelTELEFONE, &telephone))
        optionalTag("fone", telephone.vtDDDcomTELEFONE_COMPLETO);
}

void TxmldePRODUTOS::FORMATA_GRUPO_C_IDENTIFICACAOdoEMITENTE() {
    TKTBENDERECO place;
    place.END_ENDERECO = m_company.text("ENDEREINS");
    place.END_NUMERO = m_company.text("NUMEROINS");
    place.END_COMPLEMENTO = m_company.text("COMPLEINS");
    place.END_BAIRRO = m_company.text("BAIRROINS");
    place.END_CIDADE = m_company.text("CIDADEINS");
    place.END_ESTADO = m_company.text("ESTADOINS");
    place.END_CEP = m_company.text("CEPINS");
    place.END_TELEFONE = m_company.text("TELEMPINS");

    group("emit", "infNFe");
    cnpjOrCpf(m_company.text("CGCINS"));
    tag("xNome", m_company.text("RAZAOSOC"));
    optionalTag("xFant", m_company.text("NOMEFANINS"));
    group("enderEmit", "emit");
    address(place, znGERAL.vtCODIGOdoIBGEdaEMPRESA);
    contact(place, "1058");
    backTo("emit");
    tag("IE", lettersAndDigits(m_company.text("INSCRINS")));
    optionalTag("IEST", lettersAndDigits(m_order.INSSUBTPED));
    tag("CRT", m_order.campREGITRIPED);
}

// The layout takes no blanks in it, and nothing in place of a short one.
static QString foreignDocument(const Table& customer) {
    const QString document = customer.text("DOCEXTECLI").remove(' ');
    return document.size() >= 5 ? document : QString();
}

static QString recipientName(const Table& customer) {
    if (znGERAL.KNFEmAMBIENTE == "H") return "NF-E EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL";
    return withSuffix(customer.text("RAZSOCCLI"), ABREFLAG(flg03EMICODCLINF) == "S"
                                                      ? " (" + customer.text("CODIGOCLI").trimmed() + ')'
                                                      : QString());
}

// Of several addresses that do not fit, the first: half an address is of no use.
static QString recipientMail() {
    const QString all = IDENTIFICA_EMAILS_FISCAISdoCLIENTE().vtPRIMEIRO_EMAIL_FISCALdoCLIENTE;
    const QString chosen = all.size() <= nameLength ? all : ENDERECOSdeEMAIL(all).value(0);
    return chosen.size() <= nameLength ? chosen : QString();
}

QString TxmldePRODUTOS::customersDocument() const {
    return znGERAL.KNFEmAMBIENTE == "H" ? "99999999000191" : m_customer.text("CGCCLI");
}

// Who has moved away may still have his in the register, where the authority refuses it.
QString TxmldePRODUTOS::suframaRegistration() const {
    const TKTBENDERECO& place = m_addresses.KTBENDERECO(endPRINCIPAL);
    return isInAreaOfSuframa(place.END_CIDADE, place.END_ESTADO)
               ? EXTRAE_NUMEROS(m_customer.text("INSCSUFRA"))
               : QString();
}

void TxmldePRODUTOS::FORMATA_GRUPO_E_IDENTIFICACAOdoDESTINATARIO() {
    const TKTBENDERECO& place = m_addresses.KTBENDERECO(endPRINCIPAL);
    group("dest", "infNFe");
    if (place.END_ESTADO == "EX")
        tag("idEstrangeiro", foreignDocument(m_customer));
    else
        cnpjOrCpf(customersDocument());
    tag("xNome", recipientName(m_customer));
    group("enderDest", "dest");
    address(place, ofMunicipality(place, "CODIBGEMUN"));
    contact(place, ofMunicipality(place, "CODPAISMUN"));
    backTo("dest");
    const auto registration = TzncnpjieTRATA::IDENTIFICA_INDICADORdaIEdoDESTINATARIO(
        place.END_ESTADO, m_customer.text("INSCRCLI"), ABREFLAG(flg16CONTICMCLI));
    tag("indIEDest", registration.indicador);
    // The layout has digits only: no rural producer's "P".
    optionalTag("IE", EXTRAE_NUMEROS(registration.vtKindIEDestNUMEROdoIEjaFORMATADO));
    optionalTag("ISUF", suframaRegistration());
    optionalTag("email", recipientMail());
}

void TxmldePRODUTOS::FORMATA_GRUPO_G_IDENTIFICACAOdoLOCALdeENTREGA() {
    const TKTBENDERECO& place = m_addresses.KTBENDERECO(endENTREGA);
    // What comes back is delivered here, whoever sends it.
    if (KFINNFE_SPED != 1 || m_order.campTIPONFPED == "E" || place.END_TIPOEND != "E") return;
    group("entrega", "infNFe");
    cnpjOrCpf(place.END_CGCCPF.isEmpty() ? m_addresses.KTBENDERECO(endPRINCIPAL).END_CGCCPF
                                         : place.END_CGCCPF);
    address(place, ofMunicipality(place, "CODIBGEMUN"));
}

void TxmldePRODUTOS::FORMATA_GRUPO_GA_AUTORIZACAOparaOBTER_XML() {
    for (const QString& number : EMPREINS_OBTERXML()) {
        if (number.trimmed().isEmpty()) continue;
        group("autXML", "infNFe");
        cnpjOrCpf(number.trimmed());
    }
}
