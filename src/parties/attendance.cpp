#include "parties/attendance.h"

#include <QLineEdit>

#include "billing_tables/services/contracts.h"
#include "framework/state/ini.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/opening.h"
#include "framework/text/contact_data.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/option_grid.h"
#include "parties/customers.h"

// "0000-00-00" stands for no date.
static QString webDate(const QDate& date) {
    return date.isValid() ? date.toString("yyyy-MM-dd") : QString("0000-00-00");
}

bool TEMfrequenciaNAweb() {
    const QString company = LEITURA_PARAMETRO("FREQUENCIA", "EMPRESA");
    return !company.isEmpty() && company == znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO;
}

// Customers

// Of the customer on whom the table stands, in the order of the columns on the web.
static QVariantList valuesOfCustomer() {
    const Table& customer = CONTACLI.table;
    TELEFONE mobile;
    CONSISTENCIAePADRONIZACAO_TELEFONE(customer.text("CELULARCLI"), tpinfOPCIONAL, tiptelTELEFONE, &mobile);
    const bool hasAreaCode = !mobile.vtDDDdoTELEFONE.isEmpty() && mobile.vtDDDdoTELEFONE != "00";
    const OpenTables opened(CONTACON.table);
    const Position position(CONTACON.table);
    const ULTIMO_CONTRATO contract = PESQUISAdosCONTRATOSdoCLIENTE(customer.text("CODIGOCLI"));
    return {customer.text("CODIGOCLI"),
            customer.text("RAZSOCCLI"),
            customer.text("NOMEFANCLI").left(40),
            customer.text("SITUATICLI"),
            hasAreaCode ? mobile.vtDDDdoTELEFONE : QString("11"),
            mobile.vtNUMEROdoTELEFONE,
            webDate(contract ? contract.vtULTIMO_CONTRATO_INICIO : QDate()),
            webDate(contract ? contract.vtULTIMO_CONTRATO_VECTOouRESCISAO : QDate())};
}

bool ORCAMAPO_sqlATUALIZACAOdeCLIENTE(TMySqlCONEXAO& web) {
    REGISTRA("ORCAMAPO_sqlATUALIZACAOdeCLIENTE");
    return web.MYSQL_EXECSQL(
        "INSERT INTO T05CADASTROdeCLIENTES ( T05CODIGOCLI, T05RAZSOCCLI, T05NOMEFANCLI, T05SITUATICLI, "
        "T05PREFIXOCLI, T05CELULARCLI, T05INICIOultimoCONTRATO, T05VECTOultimoCONTRATO ) "
        "VALUES( ?, ?, ?, ?, ?, ?, ?, ? ) ON DUPLICATE KEY UPDATE T05RAZSOCCLI = VALUES( T05RAZSOCCLI ), "
        "T05NOMEFANCLI = VALUES( T05NOMEFANCLI ), T05SITUATICLI = VALUES( T05SITUATICLI ), "
        "T05PREFIXOCLI = VALUES( T05PREFIXOCLI ), T05CELULARCLI = VALUES( T05CELULARCLI ), "
        "T05INICIOultimoCONTRATO = VALUES( T05INICIOultimoCONTRATO ), "
        "T05VECTOultimoCONTRATO = VALUES( T05VECTOultimoCONTRATO )",
        valuesOfCustomer());
}

void ATUALIZA_CLIENTEnaFREQUENCIA() {
    TMySqlCONEXAO web;
    if (web.MYSQL_INICIALIZA_CONEXAO(KTAGdaFREQUENCIA)) ORCAMAPO_sqlATUALIZACAOdeCLIENTE(web);
}

void EXCLUI_CLIENTEdaFREQUENCIA(const QString& code) {
    REGISTRA("ORCAMAPO_sqlEXCLUSAOdeCLIENTE");
    TMySqlCONEXAO web;
    if (web.MYSQL_INICIALIZA_CONEXAO(KTAGdaFREQUENCIA))
        web.MYSQL_EXECSQL("DELETE FROM T05CADASTROdeCLIENTES WHERE T05CODIGOCLI = ?", {code});
}

// Classes

static constexpr CodeForms situations[] = {{u"N", u"0", u"Aula Normal"},
                                           {u"R", u"1", u"Aula de Reposição"},
                                           {u"A", u"2", u"Falta COM aviso"},
                                           {u"S", u"3", u"Falta SEM aviso"},
                                           {u"F", u"4", u"Feriado"},
                                           {u"P", u"5", u"Falta JÁ Reposta"},
                                           {u"Não Identificado", u"5", u"Código Inválido"}};
static constexpr CodeWay situationWays[] = {{0, 1}, {1, 0}, {0, 2}};
const CodeDecoder<TtrgerTRADUZ> ORCAMAPO_TRSITUAAPO(situations, situationWays);

QColor SITUAAPO_QUALCOLOR(const QString& situation) {
    return situation == "N" ? QColor(0, 128, 0) : situation == "A" ? QColor(255, 0, 0) : QColor(0, 0, 255);
}

// One class is known by its day, time, customer and unit.
static const QString KCHAVE =
    " WHERE T04DATADIAAPO = ? AND T04HORARIOAPO = ? AND T04CODCLIAPO = ? AND T04CODUNIDAPO = ?";

void TmanORCAMAPO::ORCAMAPO_sqlPREPVAR(TfmINCALT mode, int place) {
    const QVariantMap row = mode == fmINCLUSAO ? QVariantMap() : oMySqlCONEXAO.MYSQLQUERY.value(place);
    const auto text = [&](const char* column, const char* missing = "") {
        return row.isEmpty() ? QString(missing) : row[column].toString();
    };
    campCODCLIAPO = text("T04CODCLIAPO");
    campCODPROFAPO = text("T04CODPROFAPO");
    campCODUNIDAPO = text("T04CODUNIDAPO", "UVS");
    campHORARIOAPO = text("T04HORARIOAPO", "00:00");
    campHORREPOAPO = text("T04HORREPOAPO", "00:00");
    campOBSFREAPO = text("T04OBSFREAPO");
    campSITUAAPO = antSITUAAPO = text("T04SITUAAPO", "N");
    campDATADIAAPO = row["T04DATADIAAPO"].toDate();
    campDATREPOAPO = row["T04DATREPOAPO"].toDate();
}

bool TmanORCAMAPO::VERIFICA_sqlEXISTENCIAdoCLIENTEnoDIA(const QString& customer, const QDate& day) {
    return oMySqlCONEXAO.MYSQL_ACTIVE(
               "SELECT * FROM T04APONTAMENTOSdeFREQUENCIA WHERE T04DATADIAAPO = ? AND T04CODCLIAPO = ?",
               {webDate(day), customer}) &&
           !oMySqlCONEXAO.MYSQLQUERY.isEmpty();
}

bool TmanORCAMAPO::ORCAMAPO_sqlATUALIZACAOdeAPONTAMENTO() {
    REGISTRA("ORCAMAPO_sqlATUALIZACAOdeAPONTAMENTO");
    const QVariantList key{webDate(campDATADIAAPO), campHORARIOAPO, campCODCLIAPO, campCODUNIDAPO};
    if (!oMySqlCONEXAO.MYSQL_ACTIVE("SELECT * FROM T04APONTAMENTOSdeFREQUENCIA" + KCHAVE, key)) return false;
    const bool isNew = oMySqlCONEXAO.MYSQLQUERY.isEmpty();
    if (isNew &&
        !oMySqlCONEXAO.MYSQL_EXECSQL("INSERT INTO T04APONTAMENTOSdeFREQUENCIA ( T04DATADIAAPO, "
                                     "T04HORARIOAPO, T04CODCLIAPO, T04CODUNIDAPO ) VALUES( ?, ?, ?, ? )",
                                     key))
        return false;
    return oMySqlCONEXAO.MYSQL_EXECSQL(
        QString(
            "UPDATE T04APONTAMENTOSdeFREQUENCIA SET %1 = ?, %2 = ?, T04DATREPOAPO = ?, T04HORREPOAPO = ?, "
            "T04OBSFREAPO = ?, T04CODPROFAPO = ?, T04SITUAAPO = ?")
                .arg(isNew ? "T04DATAINC" : "T04DATAALT", isNew ? "T04QUEMINC" : "T04QUEMALT") +
            KCHAVE,
        QVariantList{webDate(znGERAL.DATADIA), znGERAL.CODIGOUSU, webDate(campDATREPOAPO), campHORREPOAPO,
                     campOBSFREAPO, campCODPROFAPO, campSITUAAPO} +
            key);
}

bool TmanORCAMAPO::ATUALIZA_sqlCONTRAPARTEdeREPOSICAO(const QString& time, const QString& customer,
                                                      const QString& situation, const QString& unit,
                                                      const QDate& day) {
    REGISTRA("ATUALIZA_sqlCONTRAPARTEdeREPOSICAO");
    const bool isMadeUp = situation == "P";
    return oMySqlCONEXAO.MYSQL_EXECSQL(
        "UPDATE T04APONTAMENTOSdeFREQUENCIA SET T04SITUAAPO = ?, T04DATREPOAPO = ?, T04HORREPOAPO = ?" +
            KCHAVE,
        {situation, webDate(isMadeUp ? campDATADIAAPO : QDate()), isMadeUp ? campHORARIOAPO : QString(""),
         webDate(day), time, customer, unit});
}

bool TmanORCAMAPO::ORCAMAPO_sqlEXCLUSAOdeAPONTAMENTO() {
    REGISTRA("ORCAMAPO_sqlEXCLUSAOdeAPONTAMENTO");
    constexpr int KDIREITO = 33;
    if (!USUACESSO(KDIREITO)) return false;
    if (campSITUAAPO == "P")
        return APRESENTA_KMENS(
            "NÃO É POSSIVEL EXCLUIR O APONTAMENTO DE FALTA QUE JÁ FOI REPOSTA.\r\nPRIMEIRO PRECISA TIRAR A REPOSIÇÃO DO APONTAMENTO:\r\nData do apontamento: " +
            TznOBRVCL::DTOC(campDATREPOAPO) + "\r\nHorário do apontamento: " + campHORREPOAPO);
    if (!SIM_NAO("Confirma EXCLUSÃO do Apontamento selecionado ?", "N_Código: " + campCODCLIAPO))
        return false;
    if (campSITUAAPO == "R" && !ATUALIZA_sqlCONTRAPARTEdeREPOSICAO(campHORREPOAPO, campCODCLIAPO, "A",
                                                                   campCODUNIDAPO, campDATREPOAPO))
        return false;
    if (!oMySqlCONEXAO.MYSQL_EXECSQL(
            "DELETE FROM T04APONTAMENTOSdeFREQUENCIA" + KCHAVE,
            {webDate(campDATADIAAPO), campHORARIOAPO, campCODCLIAPO, campCODUNIDAPO}))
        return false;
    GRAVALOG(eventoEXCLUSAO,
             "Apo: " + TznOBRVCL::DTOC(campDATADIAAPO) + "|" + campHORARIOAPO + "|" + campCODCLIAPO);
    TznOBRVCL::MENSAGEM("Exclusão do Apontamento concluída com sucesso.", somSUCESSO,
                        "Exclusão de Apontamento");
    return true;
}

void APRESENTAobsAPONTAMENTO(QLineEdit& remark) {
    REGISTRA("APRESENTAobsAPONTAMENTO");
    TobropcFIXO options(1);
    options.TAMANHOprimeiraCOLUNA = 170;
    for (const char* text : {"FERIAS", "FERIAS STUDIO", "AULA CORTESIA", "AULA EXPERIMENTAL", "1a. AULA",
                             "RETORNO", "FERIADO", "FALTA COM AVISO"})
        options.OPC_ADDITEM(text);
    options.GRID_SELECAO_STRING(remark);
}
