#include "framework/net/web_database.h"

#include "framework/state/trace.h"
#include "mariadb_server.h"
#include "support/installation.h"
#include "support/test_certificates.h"
#include "support/ui/test_user.h"

namespace {

class WebDatabase : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        server = new MariaDbServer(
            "CREATE DATABASE web CHARACTER SET utf8mb4;\n"
            "CREATE USER 'maria'@'%' IDENTIFIED BY 's3gredo';\n"
            "GRANT ALL ON web.* TO 'maria'@'%';\n"
            "CREATE TABLE web.T02USUARIOS (CODIGO VARCHAR(11), NOME TEXT, VALOR DECIMAL(10,2), DIA DATE);\n");
    }
    static void TearDownTestSuite() {
        delete server;
        server = nullptr;
    }
    static void configure(const QString& password, int port = server->port()) {
        configureWebDatabase("LOJA", port, "web", "maria", password);
    }

    Installation company;
    TestUser user;
    static inline MariaDbServer* server = nullptr;
};

TEST_F(WebDatabase, KeepsValuesOutOfStatements) {
    configure("s3gredo");
    TMySqlCONEXAO web;
    ASSERT_TRUE(web.MYSQL_INICIALIZA_CONEXAO("LOJA"));
    const QString name = "D'Ávila\\'; DROP TABLE T02USUARIOS; -- \"" + QString(1000, 'x');
    EXPECT_TRUE(web.MYSQL_EXECSQL("INSERT INTO T02USUARIOS VALUES (?, ?, ?, ?), ('2', NULL, 0, NULL)",
                                  {"1", name, 12.5, QDate(2026, 3, 5)}));
    EXPECT_EQ(web.vtTOTALregistrosAFETADOSMYSQL, 2);
    ASSERT_TRUE(web.MYSQL_ACTIVE("SELECT * FROM T02USUARIOS WHERE NOME = ?", {name}));
    ASSERT_EQ(web.MYSQLQUERY.size(), 1);
    EXPECT_EQ(web.MYSQLQUERY[0]["NOME"].toString(), name);
    EXPECT_EQ(web.MYSQLQUERY[0]["VALOR"].toDouble(), 12.5);
    EXPECT_EQ(web.MYSQLQUERY[0]["DIA"].toDate(), QDate(2026, 3, 5));
    ASSERT_TRUE(web.MYSQL_ACTIVE("SELECT NOME FROM T02USUARIOS WHERE CODIGO = '2'"));
    EXPECT_TRUE(web.MYSQLQUERY[0]["NOME"].isNull());
    for (const QString& line : KTBERROLOG.newestFirst()) EXPECT_FALSE(line.contains("vila"));
}

TEST_F(WebDatabase, ConnectsAgainForAQueryButNotForAChange) {
    configure("s3gredo");
    TMySqlCONEXAO web;
    ASSERT_TRUE(web.MYSQL_INICIALIZA_CONEXAO("LOJA"));
    user.answer("EXECSQL: NÃO FOI POSSÍVEL EXECUTAR O SCRIPT");
    EXPECT_FALSE(web.MYSQL_EXECSQL("KILL CONNECTION_ID()"));
    EXPECT_EQ(web.vtTOTALregistrosAFETADOSMYSQL, -1);
    user.answer("EXECSQL: NÃO FOI POSSÍVEL EXECUTAR O SCRIPT");
    EXPECT_FALSE(web.MYSQL_EXECSQL("DELETE FROM T02USUARIOS"));
    EXPECT_TRUE(web.MYSQL_ACTIVE("SELECT 1 AS UM"));
    EXPECT_EQ(web.MYSQLQUERY.value(0)["UM"].toInt(), 1);
    user.answer("ACTIVE: NÃO FOI POSSÍVEL EXECUTAR O SCRIPT");
    EXPECT_FALSE(web.MYSQL_ACTIVE("SELECT * FROM NADA"));
}

TEST_F(WebDatabase, ReceivesThePasswordOverTlsOnlyAndWithATrustedCertificate) {
    const TestCertificates certificates;
    const MariaDbServer secure(
        "CREATE DATABASE web;\nGRANT ALL ON web.* TO 'maria'@'%' IDENTIFIED BY 's3gredo';\n",
        {"--ssl-cert=" + certificates.serverCertificate(), "--ssl-key=" + certificates.serverKey()});
    const auto trust = qScopeGuard([] { setTrustedIssuers({}); });
    for (const int port : {secure.port(), server->port()}) {
        configure("s3gredo", port);
        TiniTRATA(iniZUNOINST).GRAVACAO_INI("SEM_CONEXAO_SEGURA", "127.0.0.1", "N");
        TMySqlCONEXAO stranger;
        user.answer("a linha: 127.0.0.1=S");
        EXPECT_FALSE(stranger.MYSQL_INICIALIZA_CONEXAO("LOJA"));
    }
    configure("s3gredo", secure.port());
    TiniTRATA(iniZUNOINST).GRAVACAO_INI("SEM_CONEXAO_SEGURA", "127.0.0.1", "N");
    setTrustedIssuers(files::storedPath(certificates.authority()));
    TMySqlCONEXAO web;
    ASSERT_TRUE(web.MYSQL_INICIALIZA_CONEXAO("LOJA"));
    ASSERT_TRUE(web.MYSQL_ACTIVE("SHOW SESSION STATUS LIKE 'Ssl_version'"));
    EXPECT_TRUE(web.MYSQLQUERY.value(0)["VALUE"].toString().startsWith("TLS"));
}

TEST_F(WebDatabase, NeverShowsThePassword) {
    configure("errada!");
    TMySqlCONEXAO web;
    user.answer("Password: *******\n");
    EXPECT_FALSE(web.MYSQL_INICIALIZA_CONEXAO("LOJA"));
    EXPECT_FALSE(user.messages().join("").contains("errada!"));
}

}  // namespace
