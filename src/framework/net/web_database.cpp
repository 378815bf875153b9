#include "framework/net/web_database.h"

#include "framework/codes/suite_codes.h"
#include "framework/net/clear_logins.h"
#include "framework/net/mysql_client.h"
#include "framework/state/ini.h"
#include "framework/state/parameters_xml.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"

static MySqlClient connection;
static MySqlClient::Address address;

TMySqlCONEXAO::TMySqlCONEXAO() {
    address = {};
}
TMySqlCONEXAO::~TMySqlCONEXAO() {
    connection.disconnect();
}

// From the installation's settings; what they lack, from the maker's site.
static bool findAddress(const QString& tag) {
    REGISTRA("INT_RECUPERA_PARAMETROSdoBANCOnoXML");
    const auto setting = [&](const char* key) { return LEITURA_PARAMETRO("MYSQL_" + tag, key).trimmed(); };
    MySqlClient::Address found{setting("HOSTNAME"), setting("DATABASE"), setting("USER_NAME"),
                               setting("PASSWORD")};
    if (const int port = setting("PORT").toInt()) found.port = port;
    if (found.server.isEmpty() || found.database.isEmpty() || found.user.isEmpty()) {
        const auto document = LEITURA_XMLdeINICIALIZACAO();
        if (!document) return false;
        const XmlElement published = document->find("VALIDACAO").find(tag);
        if (found.server.isEmpty()) found.server = published.text("HOSTNAME").trimmed();
        if (found.database.isEmpty()) found.database = published.text("DATABASE").trimmed();
        if (found.user.isEmpty()) found.user = published.text("USER_NAME").trimmed();
    }
    QString missing;
    if (found.database.isEmpty()) missing += ", DATABASE";
    if (found.server.isEmpty()) missing += ", HOSTNAME";
    if (found.password.isEmpty()) missing += ", PASSWORD";
    if (found.user.isEmpty()) missing += ", USER_NAME";
    if (missing.isEmpty()) {
        address = found;
        address.mayBeInClear = mayLogInInClear(found.server);
        return true;
    }
    TznOBRVCL::MENSAGEM(
        "Esta faltando alguma informação para Conexão com o Banco de dados\r\ndisponível na INTERNET.\r\n"
        "Passe para a Zuno essa informação: " +
            missing,
        somERRO);
    return false;
}

bool TMySqlCONEXAO::MYSQL_INICIALIZA_CONEXAO(const QString& tag) {
    REGISTRA("MYSQL_INICIALIZA_CONEXAO");
    return (!address.database.isEmpty() || findAddress(tag)) && MYSQL_EFETUA_CONEXAO();
}

bool TMySqlCONEXAO::MYSQL_EFETUA_CONEXAO() {
    REGISTRA("MYSQL_EFETUA_CONEXAO");
    if (connection.isConnected()) return true;
    QString error;
    {
        const CURSORESPERA wait;
        error = connection.connect(address);
    }
    if (error.isEmpty()) return true;
    TznOBRVCL::MENSAGEM(
        "Não foi possível se conectar com o servidor do MYSQL.\r\n\r\n"
        "Verifique se sua conexão com o Servidor esta ativada ou tente novamente.\r\nErro encontrado: " +
            error + "\r\nUserName: " + address.user +
            "\r\nPassword: " + APRESENTACAOdeSENHA(address.password) + "\r\nDatabase: " + address.database +
            "\r\nServer: " + address.server +
            (address.mayBeInClear ? QString() : howToLogInInClear(address.server)),
        somERRO);
    return false;
}

void TMySqlCONEXAO::MYSQL_TESTA_CONEXAO() {
    REGISTRA("MYSQL_TESTA_CONEXAO");
    if (MYSQL_INICIALIZA_CONEXAO("ROZEDID"))
        TznOBRVCL::MENSAGEM("Conexão com o Banco de Dados na INTERNET efetuada com sucesso.", somSUCESSO);
}

static QString failureText(const char* operation, const QString& statement, const QString& error) {
    return QString("%1: NÃO FOI POSSÍVEL EXECUTAR O SCRIPT NO BANCO DE DADOS MYSQL: \r\n").arg(operation) +
           statement + "\r\nErro encontrado: " + error;
}

bool TMySqlCONEXAO::MYSQL_ACTIVE(const QString& statement, const QVariantList& values) {
    REGISTRA("MYSQL_ACTIVE: " + statement);
    const CURSORESPERA wait;
    MySqlClient::Result result = connection.run(statement, values);
    if (!result.error.isEmpty()) {
        // The server closes a connection that was not used for a while.
        connection.disconnect();
        MYSQLQUERY.clear();
        if (!MYSQL_EFETUA_CONEXAO()) return false;
        result = connection.run(statement, values);
    }
    MYSQLQUERY = result.rows;
    if (result.error.isEmpty()) return true;
    TznOBRVCL::MENSAGEM(failureText("ACTIVE", statement, result.error), somERRO);
    return false;
}

bool TMySqlCONEXAO::MYSQL_EXECSQL(const QString& statement, const QVariantList& values) {
    REGISTRA("MYSQL_EXECSQL: " + statement);
    const CURSORESPERA wait;
    const MySqlClient::Result result = connection.run(statement, values);
    vtTOTALregistrosAFETADOSMYSQL = result.error.isEmpty() ? int(result.changedRows) : -1;
    if (result.error.isEmpty()) return true;
    KMENS_GERAL = failureText("EXECSQL", statement, result.error);
    return APRESENTA_KMENS(KMENS_GERAL);
}
