#include "company/company_record.h"

#include "framework/codes/registration_numbers.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/municipality_lookup.h"
#include "framework/tables/opening.h"
#include "framework/text/contact_data.h"
#include "framework/text/texts.h"
#include "framework/ui/main_window.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/tables/steady_records.h"

static Table& company() {
    return DMARQUIVOS.TBEMPREINS;
}

QString ABREFLAG(TflgFLAGEMP flag) {
    const QString value = ABREFLAG(company(), flag);
    const bool isEnvironment = flag == flg08NFEmAMBIENTE || flag == flg19NFEsAMBIENTE;
    return isEnvironment && value.isEmpty() ? "N" : value;
}

static bool isOn(TflgFLAGEMP flag) {
    return ABREFLAG(flag) == "S";
}

static void loadSwitches() {
    znGERAL.KISCODPRJOBRIGATORIO = isOn(flg20CODPRJOBR);
    znGERAL.KISCODTCCOBRIGATORIO = isOn(flg10CODTCCOBR);
    znGERAL.KISDATCONTOBRIGATORIO = isOn(flg15DATCONTOBR);
    znGERAL.KISNOMEdeFANTASIAnosRELATORIOS = isOn(flg23NOMEdeFANINS);
    znGERAL.KISVALICNPJCLI = isOn(flg01VALICNPJCLI);
    znGERAL.KISVALICNPJFOR = isOn(flg02VALICNPJFOR);
    znGERAL.KISCESTehOBRIG = isOn(flg24CESTehOBRIG);
}

static void loadNames() {
    const auto named = [](const char* column, const QString& otherwise) {
        const QString name = company().text(column);
        return name.isEmpty() ? otherwise : name;
    };
    const QString registered = znGERAL.KNOMEdaEMPRESAemUSO;
    znGERAL.KRAZAOSOCIAL = named("RAZAOSOC", registered);
    const QString name = znGERAL.KNOMEdeFANTASIAdaEMPRESA = named("NOMEFANINS", znGERAL.KRAZAOSOCIAL);
    if (!MDIENTRADA) return;
    MDIENTRADA->PANEMPRESA.setText(" Empresa atual: " + name +
                                   (registered.isEmpty() ? "" : " (" + registered + ")"));
}

static void loadElectronicInvoices() {
    znGERAL.KNFEmAMBIENTE = ABREFLAG(flg08NFEmAMBIENTE);
    znGERAL.KNFEmVersaoAtualCompleto = "versao=\"4.00\"";
    znGERAL.KNFEsAMBIENTE = ABREFLAG(flg19NFEsAMBIENTE);
    znGERAL.KNFEsVersaoAtualZuno = ABREFLAG(flg22NFEsVERSAO);
    znGERAL.KNFEsVersaoAtualCompleto = znGERAL.KNFEsVersaoAtualZuno == "1" ? "001" : "002";
    znGERAL.KNFEmMODOdeEMISSAO = company().text("MODOEMINFE");
    if (!MDIENTRADA) return;
    const bool contingency = znGERAL.KznSISTEMAATUAL == znFATURA && znGERAL.KNFEmMODOdeEMISSAO == "3";
    MDIENTRADA->LBLSTATUS_GERAL.setText(contingency ? "ATENÇÃO: Sistema em modo de emissão de Contingência"
                                                    : "");
}

static void loadKindOfCompany() {
    znGERAL.TIPOEMPSIM = company().text("TIPOEMPSIM");
    znGERAL.TIPOEMPICM = company().text("TIPOEMPICM");
    znGERAL.TIPOEMPIPI = company().text("TIPOEMPIPI");
    znGERAL.TIPOEMPSER = company().text("TIPOEMPSER");
    const QString documents = SIS_LEFTF(company().text("TEMTIPEMP"), 3);
    znGERAL.KISTEMNFdeSERVICO = documents[0] == 'S';
    znGERAL.KISTEMNFdePRODUTO = documents[1] == 'S';
    znGERAL.KISTEMRECIBOdeLOCACAO = documents[2] == 'S';
    znGERAL.KISTEMalgumSERVICO = znGERAL.KISTEMNFdeSERVICO || znGERAL.KISTEMRECIBOdeLOCACAO;
}

// The municipality may have been typed without its accents; only São Paulo is worth a second look-up.
static bool seekMunicipality() {
    const QString city = company().text("CIDADEINS"), state = company().text("ESTADOINS");
    if (CONTAMUN_DBSEEK(city, state, msgSEM_MENSAGEM, tpinfOBRIGATORIO)) return true;
    return VERIFICAseMESMO_MUNICIPIO(city, "SÃO PAULO", msgSEM_MENSAGEM) &&
           CONTAMUN_DBSEEK("SÃO PAULO", state, msgSEM_MENSAGEM, tpinfOBRIGATORIO);
}

static void loadMunicipality() {
    znGERAL.vtSIGLAdaUFdaEMPRESA = company().text("ESTADOINS");
    znGERAL.vtCODIGO_ZUNOdaEMPRESA.clear();
    znGERAL.vtCODIGOdoIBGEdaEMPRESA.clear();
    znGERAL.vtCODIGO_SIAFdaEMPRESA.clear();
    Table& municipalities = DMCONTAS.TBCONTAMUN;
    const OpenTables opened(municipalities);
    if (!opened) return;
    const Position position(municipalities);
    if (!seekMunicipality()) return;
    znGERAL.vtCODIGO_ZUNOdaEMPRESA = municipalities.text("CODZUNOMUN");
    znGERAL.vtCODIGOdoIBGEdaEMPRESA = municipalities.text("CODIBGEMUN");
    znGERAL.vtCODIGO_SIAFdaEMPRESA = municipalities.text("FLAG_MUN");
}

void PREPARA_VARIAVEIS_PUBLICASdaEMPRESA() {
    REGISTRA("PREPARA_VARIAVEIS_PUBLICASdaEMPRESA");
    znGERAL.KTAGdeCOMPRAaserUTILIZADA =
        TiniTRATA(iniCONFIG_EMPRESA).LEITURA_INI("COMPRASNAWEB", "TAGWEB", "ROZEDID");
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = company().text("CODEMPINS");
    loadSwitches();
    loadNames();
    loadElectronicInvoices();
    loadKindOfCompany();
    showingTableErrors(loadMunicipality);
}

QStringList settingsOfCompany() {
    const auto record = company().newCursor();
    const SteadyRecords steady(*record);
    QStringList settings;
    for (const char* column :
         {"CODEMPINS", "RAZAOSOC", "NOMEFANINS", "CIDADEINS", "ESTADOINS", "TIPOEMPSIM", "TIPOEMPICM",
          "TIPOEMPIPI", "TIPOEMPSER", "TEMTIPEMP", "MODOEMINFE", "FLAG_EMP"})
        settings << record->text(column);
    return settings;
}

static QString missingForFiscalFiles() {
    const auto isBlank = [](const char* column) { return company().text(column).trimmed().isEmpty(); };
    if (isBlank("NOMETIT")) return "NOME DO \"RESPONSÁVEL OU REPRESENTANTE LEGAL\" NÃO FOI INFORMADO.";
    if (isBlank("CPFRESPINS")) return "\"C.P.F. DO REPRESENTANTE LEGAL\" NÃO FOI INFORMADO.";
    if (isBlank("NOMECONTAD")) return "NOME DO CONTADOR NÃO FOI INFORMADO.";
    if (!VALIDA_CRC_GERAL(company().text("CRCCONTAD"), tpinfOBRIGATORIO)) return KMENS_GERAL;
    if (isBlank("CPFCONTEMP")) return "C.P.F. DO CONTADOR NÃO FOI INFORMADO.";
    if (!TzncnpjieTRATA::CGC_VALIDA(company().text("CPFCONTEMP"), tpinfOBRIGATORIO, msgSEM_MENSAGEM))
        return KMENS_GERAL;
    if (isBlank("TELEMPINS")) return "\"TELEFONE DA EMPRESA\" NÃO FOI INFORMADO.";
    if (isBlank("FAXINS")) return "\"FAX DA EMPRESA\" NÃO FOI INFORMADO.";
    if (isBlank("ENDEREINS")) return "NOME DO \"LOGRADOURO\" DO ENDEREÇO DA EMPRESA NÃO FOI INFORMADO.";
    if (isBlank("ATIECONEMP")) return "CÓDIGO DA ATIVIDADE ECONÔMICA DA EMPRESA (CNAE) NÃO FOI INFORMADO.";
    return {};
}

static QString textOfCompany(const QString& folder, const char* column) {
    Table record(folder + company().fileName());
    const bool isRead =
        files::fileExists(record.path()) && record.open(OpenMode::Shared, IndexUse::Ignore) && record.first();
    return isRead ? record.text(column) : QString();
}
QString codeOfCompany(const QString& folder) {
    return textOfCompany(folder, "CODEMPINS");
}
QString stateOfCompany(const QString& folder) {
    return textOfCompany(folder, "ESTADOINS");
}

bool VALIDA_INSTALACAOdaEMPRESA() {
    REGISTRA("VALIDA_INSTALACAOdaEMPRESA");
    QString message = missingForFiscalFiles();
    if (!message.isEmpty()) {
        message +=
            "\r\nANTES DE UTILIZAR ESTA OPÇÃO, ACESSE A \"Instalação da Empresa\" PARA CORRIGIR O ERRO AQUI APRESENTADO.";
    }
    return APRESENTA_KMENS(message);
}

static constexpr int obtainers = 5, obtainerWidth = 14;

QStringList EMPREINS_OBTERXML() {
    const QString packed = company().text("AUTOBTEXML");
    QStringList numbers;
    for (int i = 0; i < obtainers; ++i) numbers << packed.mid(i * obtainerWidth, obtainerWidth).trimmed();
    return numbers;
}

// In each table the last row is for all other codes and numbers.

// Code, number, text, and the values for FCONT, ECD and DACON.
static constexpr CodeForms companyKinds[] = {
    {u"P", u"1", u"2 - PJ em Geral - Lucro Presumido", u"10", u"2", u"01"},
    {u"C", u"2", u"3 - Financeiras - COSIF", u"20", u"3", u"03"},
    {u"S", u"3", u"4 - Seguradoras - SUSEP", u"00", u"4", u"02"},
    {u"I", u"4", u"5 - Imunes e Isentas em Geral", u"10", u"5", u"05"},
    {u"F", u"5", u"6 - Imunes e Isentas - Financeiras", u"20", u"6", u"05"},
    {u"G", u"6", u"7 - Imunes e Isentas - Seguradoras", u"00", u"7", u"05"},
    {u"B", u"7", u"8 - Entidades Previdência Complementar", u"00", u"8", u"04"},
    {u"L", u"8", u"9 - Partidos Políticos", u"10", u"9", u"06"},
    {u"A", u"9", u"10 - Financeiras - Lucro Presumido", u"20", u"10", u"05"},
    {u"R", u"0", u"1 - PJ em Geral - RFB", u"10", u"1", u"01"}};
static constexpr CodeWay companyKindWays[] = {{1, 0}, {0, 1}, {0, 2}, {0, 3}, {0, 4}, {0, 5}};
const CodeDecoder<TtrentrespTRADUZ> EMP_TRQUALPJEMP(companyKinds, companyKindWays);

// Code, number, text, value in the XML.
static constexpr CodeForms orientations[] = {{u"R", u"0", u"R - Retrato", u"1"},
                                             {u"P", u"1", u"%1 - Paisagem", u"2"}};
static constexpr CodeWay orientationWays[] = {{0, 1}, {1, 0}, {0, 2}, {0, 3}};
const CodeDecoder<TtrtpdanfeTRADUZ> EMP_TRTPIMPDANFE(orientations, orientationWays);

// Code, number, value in the digital accounting, that value's text, own text. The last two rows differ in the
// text of an unknown value.
static constexpr CodeForms registrations[] = {
    {u"C", u"1", u"0", u"0-Não tem Registro na Junta (Sem NIRE)", u"Registrado em Cartório"},
    {u"E", u"2", u"0", QStringView(), u"Registrado em Outras Entidades"},
    {u"J", u"0", u"1", u"1-Possui Registro na Junta (Tem NIRE)", u"Junta Comercial (NIRE)"},
    {u"J", u"0", u"1", u"%1-Não identificado Registro na Junta", u"Junta Comercial (NIRE)"}};
static constexpr CodeWay registrationWays[] = {{0, 1}, {1, 0}, {0, 2}, {2, 3}, {0, 4}};
const CodeDecoder<TtrtiporegTRADUZ> EMP_TRTIPOREGEMP(registrations, registrationWays);

static constexpr CodeForms scales[] = {
    {u"R", u"1", u"R - Relevante"}, {u"N", u"2", u"N - NÃO relevante"}, {u"S", u"0", u"%1 - Não se Aplica"}};
static constexpr CodeWay scaleWays[] = {{0, 1}, {1, 0}, {0, 2}};
const CodeDecoder<TtrgerTRADUZ> EMP_TREMPESCRELEV(scales, scaleWays);
