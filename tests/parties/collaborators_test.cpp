#include "parties/collaborators.h"

#include <gtest/gtest.h>

#include <QCheckBox>

#include "billing_tables/job_positions.h"
#include "framework/net/mariadb_server.h"
#include "framework/net/web_database.h"
#include "framework/state/state.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

class Collaborators : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        server = new MariaDbServer(
            "CREATE DATABASE compras CHARACTER SET utf8mb4;\n"
            "CREATE USER 'site'@'%' IDENTIFIED BY 'x';\n"
            "GRANT ALL ON compras.* TO 'site'@'%';\n"
            "CREATE TABLE compras.T02USUARIOS (T02CODIGOdoUSUARIO VARCHAR(11), T02AUTORIZACAO CHAR(1), "
            "T02NOMEdoUSUARIO VARCHAR(40), T02SENHAdoUSUARIO VARCHAR(20));\n");
    }
    static void TearDownTestSuite() {
        delete server;
        server = nullptr;
    }
    Collaborators() {
        znGERAL.KTAGdeCOMPRAaserUTILIZADA = "TESTE";
        connect(true);
        company.add("CONTAMUN", {{"CIDADEMUN", "SANTOS"}, {"ESTADOMUN", "SP"}});
        company.add("LIVROEST", {{"ESTADO", "SP"}, {"NOMEEST", "SÃO PAULO"}});
        company.add("FATURCAR", {{"CODIGOCAR", "VEND"}, {"NOMECAR", "VENDEDOR"}});
    }
    ~Collaborators() override {
        connect(true);
        TMySqlCONEXAO web;
        EXPECT_TRUE(web.MYSQL_INICIALIZA_CONEXAO("TESTE") && web.MYSQL_EXECSQL("DELETE FROM T02USUARIOS"));
    }
    // Whether the site can be reached.
    static void connect(bool reachable) {
        configureWebDatabase("TESTE", reachable ? server->port() : 1, "compras", "site", "x");
    }
    // Access, name and password on the site.
    static QString onSite(const QString& code) {
        TMySqlCONEXAO web;
        EXPECT_TRUE(web.MYSQL_INICIALIZA_CONEXAO("TESTE"));
        EXPECT_TRUE(web.MYSQL_ACTIVE("SELECT * FROM T02USUARIOS WHERE T02CODIGOdoUSUARIO = ?", {code}));
        if (web.MYSQLQUERY.isEmpty()) return "missing";
        const QVariantMap& row = web.MYSQLQUERY[0];
        return row["T02AUTORIZACAO"].toString() + "|" + row["T02NOMEDOUSUARIO"].toString() + "|" +
               row["T02SENHADOUSUARIO"].toString();
    }
    void addMaria() {
        company.add("FATURVEN", {{"CODIGOVEN", "MARIA"},
                                 {"NOMEVEN", "MARIA"},
                                 {"ENDEREVEN", "RUA A"},
                                 {"NUMENDVEN", "1"},
                                 {"AUTOWEBVEN", "T"},
                                 {"FLAG_VEN", "N"}});
    }
    // In the form of the only collaborator.
    void alter(const std::function<void()>& work) {
        user.inForm("TFRMZNMANUT", [&] {
            user.inForm("TFRMFATURVENINCALT", [&] {
                work();
                user.press("BTNOK");
            });
            user.press("BTNALTERA");
            user.press("BTNSAIDA");
        });
        FATURVEN.MANUT();
    }

    Installation company{
        {"FATURVEN", "FATURCAR", "CONTAMUN", "LIVROEST", "CONTACLI", "CONTAARE", "FATURPED", "ZUNOPLOG"}};
    TestUser user;
    static inline MariaDbServer* server = nullptr;
};

TEST_F(Collaborators, NewOneIsCheckedAndArrivesOnTheSite) {
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMFATURVENINCALT", [&] {
            user.type("TXTCODIGOVEN", "D'ÁVILA");
            user.type("TXTNOMEVEN", "JOSÉ D'ÁVILA");
            user.type("TXTENDEREVEN", "RUA DO PORTO");
            user.type("TXTNUMENDVEN", "S/N");
            user.type("TXTCIDADEVEN", "SANTOS");
            user.type("TXTCGCVEN", "11222333000182");
            user.answer("C.N.P.J.");
            user.focus("TXTRGVEN");
            EXPECT_EQ(user.text("TXTESTADOVEN"), "SP");
            user.type("TXTCGCVEN", "11222333000181");
            user.type("TXTCODCARVEN", "VEND");
            user.type("TXTCOMISVEN", "2,5");
            user.choose("RADAUTOWEBVEN", "Visualiza somente as suas");
            user.answer("SOLICITADO PARA RECEBER MUDANCA DE SITUAÇÃO POREM O E-MAIL NÃO FOI INFORMADO.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTEMAILVEN");
            user.type("TXTEMAILVEN", "jose@loja.com.br");
            EXPECT_EQ(user.text("LBLCODCARVEN"), "VENDEDOR");
            user.picture("collaborator");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.inForm("TFRMZNCONSULTA", [&] {
            user.inForm("TFRMFATURVENINCALT", [&] {
                EXPECT_EQ(user.text("TXTCGCVEN"), "11.222.333/0001-81");
                EXPECT_TRUE(user.text("LBLPENDEQUVEN").endsWith("Não"));
                user.picture("collaborator_shown");
                user.press("BTNSAIDA");
            });
            user.press("BTNABRECONSULTA");
            user.press("BTNSAIDA");
        });
        user.press("BTNCONSULTA");
        user.press("BTNSAIDA");
    });
    FATURVEN.MANUT();
    EXPECT_EQ(onSite("D'ÁVILA"), "E|JOSÉ D'ÁVILA|WOLPEXNAZT");
}

TEST_F(Collaborators, WhoCorrectsACommissionReadsWhichOrdersKeepTheFormerOne) {
    addMaria();
    for (const auto& [number, situation, rate] :
         {std::tuple{1, "S", 25.0}, {2, "N", 25.0}, {3, "N", 2.5}, {4, "N", 25.0}})
        company.add("FATURPED", {{"NUMEROPED", number},
                                 {"SITUAPED", situation},
                                 {"CODVENPED", number == 4 ? "ANA" : "MARIA"},
                                 {"COMIVENPED", rate}});
    alter([&] {
        user.type("TXTCOMISVEN", "2,5");
        user.answer("SE ELA ESTAVA ERRADA, ALTERE-OS: 2");
    });
    alter([&] { user.type("TXTNOMEVEN", "MARIA LUÍSA"); });
}

TEST_F(Collaborators, OnlyThoseWithAccessAreKnownToTheSite) {
    connect(false);
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMFATURVENINCALT", [&] {
            user.type("TXTCODIGOVEN", "ana");
            user.type("TXTNOMEVEN", "ANA");
            user.type("TXTENDEREVEN", "RUA A");
            user.type("TXTNUMENDVEN", "S/N");
            user.press("CHKRECEMAIVEN");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.press("BTNSAIDA");
    });
    FATURVEN.MANUT();
    connect(true);
    alter([&] { user.choose("RADAUTOWEBVEN", "Visualiza todas solicitações"); });
    EXPECT_EQ(onSite("ANA"), "T|ANA|WOLPEXNAZT");
}

TEST_F(Collaborators, WithdrawnAccessIsSentUntilItHasArrived) {
    addMaria();
    alter([&] { user.type("TXTNOMEVEN", "MARIA SILVA"); });
    EXPECT_EQ(onSite("MARIA"), "T|MARIA SILVA|WOLPEXNAZT");
    {
        TMySqlCONEXAO web;
        ASSERT_TRUE(web.MYSQL_INICIALIZA_CONEXAO("TESTE"));
        ASSERT_TRUE(web.MYSQL_EXECSQL("UPDATE T02USUARIOS SET T02SENHAdoUSUARIO = 'dela'"));
    }
    connect(false);
    alter([&] {
        user.choose("RADAUTOWEBVEN", "Não autorizado");
        user.press("CHKELSENHAVEN");
        user.answer("Não foi possível se conectar");
    });
    connect(true);
    EXPECT_EQ(onSite("MARIA"), "T|MARIA SILVA|dela");
    alter([&] { user.type("TXTRGVEN", "1"); });
    EXPECT_EQ(onSite("MARIA"), "N|MARIA SILVA|WOLPEXNAZT");

    connect(false);  // nothing to send: nobody notices
    alter([&] {
        EXPECT_FALSE(user.find<QCheckBox>("CHKELSENHAVEN").isChecked());
        user.type("TXTRGVEN", "2");
    });
}

TEST_F(Collaborators, DeletionTakesTheAccessAlong) {
    addMaria();
    alter([&] { user.type("TXTNOMEVEN", "MARIA SILVA"); });
    company.add("FATURVEN", {{"CODIGOVEN", "ANA"}, {"NOMEVEN", "ANA"}});
    company.add("FATURVEN", {{"CODIGOVEN", "RUI"}, {"NOMEVEN", "RUI"}, {"AUTOWEBVEN", "N"}});
    company.add("CONTACLI", {{"CODIGOCLI", "C1"}, {"CODVENCLI", "ANA"}});
    company.add("FATURPED", {{"NUMEROPED", 15}, {"CODVENPED", "ANA"}});
    user.inForm("TFRMZNMANUT", [&] {
        user.answer("CADASTRO DE CLIENTES COM O CÓDIGO DO COLABORADOR");
        user.answer("Número do Pedido: 15");
        user.press("BTNEXCLUI");
        connect(false);
        user.type("TXTCHAVEPESQ", "RUI");  // the site never heard of him
        user.answer("Confirma EXCLUSÃO do Colaborador ?", "Sim");
        user.press("BTNEXCLUI");
        user.type("TXTCHAVEPESQ", "MARIA");
        user.answer("Confirma EXCLUSÃO do Colaborador ?", "Sim");
        user.answer("Não foi possível se conectar");
        user.answer("O ACESSO DO COLABORADOR AO SITE", "Não");
        user.press("BTNEXCLUI");
        EXPECT_EQ(Installation::count("FATURVEN"), 2);
        connect(true);
        user.answer("Confirma EXCLUSÃO do Colaborador ?", "Sim");
        user.press("BTNEXCLUI");
        user.press("BTNSAIDA");
    });
    FATURVEN.MANUT();
    EXPECT_EQ(Installation::count("FATURVEN"), 1);
    EXPECT_EQ(onSite("MARIA"), "missing");
}

TEST_F(Collaborators, HaveJobPositions) {
    addMaria();
    company.add("FATURCAR", {{"CODIGOCAR", "ZELADOR"}, {"NOMECAR", "ZELADOR"}});
    company.add("FATURVEN", {{"CODIGOVEN", "ZE"}, {"CODCARVEN", "ZELADOR"}});
    alter([&] {
        user.focus("TXTCODCARVEN");
        user.inForm("TFRMZNMANUT", [&] {
            user.inForm("TFRMFATURCARINCALT", [&] {
                user.type("TXTCODIGOCAR", "COMPRAS");
                user.type("TXTNOMECAR", "COMPRADOR");
                user.type("TXTDEPTOCAR", "SUPRIMENTOS");
                user.picture("job_position");
                user.press("BTNOK");
            });
            user.press("BTNNOVO");
            user.type("TXTCHAVEPESQ", "ZEL");
            user.answer("Colaborador: ZE");
            user.press("BTNEXCLUI");
            user.type("TXTCHAVEPESQ", "COMP");
            user.press("BTNESCOLHA");
        });
        user.key(Qt::Key_F8);
        EXPECT_EQ(user.text("LBLCODCARVEN"), "COMPRADOR");
    });
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.inForm("preview", [&] {
        user.picture("job_positions_listing");
        user.key(Qt::Key_Escape);
    });
    FATURCAR.LISTA();
}

TEST_F(Collaborators, Listing) {
    addMaria();
    company.add("FATURVEN", {{"CODIGOVEN", "12345678901"},
                             {"NOMEVEN", QString(40, 'A')},
                             {"CODCARVEN", "VENDEDORES"},
                             {"OBSCARVEN", QString(40, 'O')},
                             {"COMISVEN", 2.5},
                             {"PERIRVEN", 99.99},
                             {"DATAINC", QDate(2026, 3, 5)},
                             {"EMAILVEN", "ana@loja.com.br"}});
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.answer("Em que ordem", "Alfabética");
    user.inForm("preview", [&] {
        user.picture("collaborators_listing");
        user.key(Qt::Key_Escape);
    });
    FATURVEN.LISTA();
}

}  // namespace
