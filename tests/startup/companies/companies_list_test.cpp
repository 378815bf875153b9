#include "startup/companies/companies_list.h"

#include <gtest/gtest.h>

#include <QTimer>

#include "billing_tables/services/contracted_services.h"
#include "company/company_record.h"
#include "framework/state/folders.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "platform/files/file_operations.h"
#include "platform/files/station_lock.h"
#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
#include "startup/companies/company_code.h"
#include "startup/companies/company_creation.h"
#include "startup/companies/company_removal.h"
#include "startup/companies/initialisation.h"
#include "startup/entry/module_setup.h"
#include "startup/entry/table_folders.h"
#include "startup/installation/first_installation.h"
#include "startup/installation/first_records.h"
#include "support/installation.h"
#include "support/ui/security_password.h"
#include "support/ui/test_user.h"

namespace {

// MATRIZ in EMP01, which is in use, and FILIAL in EMP02 with the same tables.
class Companies : public testing::Test {
  protected:
    void SetUp() override {
        installation.logIn("CHEFE");
        znGERAL.KSENHAdoUSUARIO_ATUAL = "SEGREDO";
        znGERAL.KNOMEdaEMPRESAemUSO = "MATRIZ";
        znGERAL.KDIR_EMPRESAPADRAO = znGERAL.KDIR_EMPRESAATUAL;
        // As in the program, the module's installation table is that of the current folder.
        PREPENDENTRADA(DMARQUIVOS.TBARQINS, "FATURINS.DBF");
        hooks.enterCompany = [] { ARQ_PREPARA_CAMINHO(); };
        hooks.endProcess = [] { throw ProgramEnded(); };
        installation.add("CONTACOM", {{"CLIFORCOM", "000001"}, {"REFECOM", "1"}});
        installation.add("FATURPED", {{"NUMEROPED", 1}});
        installation.add("ZUNOPUSU", {{"CODUSU", "CHEFE"}, {"LOGINUSU", "S"}});
        change("EMP01", "EMPREINS.ADT", "FLAG_EMP", withFlag("", flg08NFEmAMBIENTE, "P"));
        change("EMP01", "EMPREINS.ADT", "LOCALBACK", "C:\\BACKUP\\EMP01");
        change("EMP01", "EMPREINS.ADT", "MODOEMINFE", "3");
        change("EMP01", "EMPREINS.ADT", "DTULTBACK", QDate::currentDate());
        change("EMP01", "EMPREINS.ADT", "CODEMPINS", "01");
        change("EMP01", "EMPREINS.ADT", "NUMNFNEMP", 40);
        change("EMP01", "EMPREINS.ADT", "CODEANINS", "789123400007");
        change("EMP01", "EMPREINS.ADT", "CARICGCINS", "RUA AZUL, 10");
        change("EMP01", "FATURINS.DBF", "NUMPEDINS", 12);
        copyCompany("EMP02");
        for (const auto& [name, folder] : {std::pair("MATRIZ", "EMP01"), std::pair("FILIAL", "EMP02")}) {
            installation.add("ZUNOEMPR", {{"EMPNOME", name}, {"EMPDIRETOR", folder}, {"EMPBLOQUE", "N"}});
            installation.add("ZUNOUEMP", {{"CODUSUUEM", "MARIA"}, {"EMPNOMEUEM", name}, {"LIBERAUEM", "N"}});
        }
    }
    struct ProgramEnded {};

    static QString pathOf(const QString& company, const QString& file) {
        return "C:\\DADOS\\" + company + "\\" + file;
    }
    static void copyCompany(const QString& company) {
        files::makeFolder("C:\\DADOS\\" + company);
        for (const QString& name : files::list(pathOf("EMP01", "*")))
            ASSERT_TRUE(files::copyFile(pathOf("EMP01", name), pathOf(company, name)));
    }
    static void change(const QString& company, const QString& file, const char* column,
                       const QVariant& value) {
        Table record(pathOf(company, file));
        ASSERT_TRUE(record.open(OpenMode::Shared, IndexUse::Ignore) && record.edit());
        record.set(column, value);
        record.post();
    }
    static int count(const QString& company, const QString& file) {
        Table table(pathOf(company, file));
        return table.open(OpenMode::Shared, IndexUse::Ignore) ? int(table.count()) : -1;
    }
    static QString read(const QString& company, const QString& file, const char* column) {
        Table table(pathOf(company, file));
        return table.open(OpenMode::Shared, IndexUse::Ignore) ? table.text(column) : "-";
    }
    static void choose(const QString& company) { ASSERT_TRUE(DMARQUIVOS.TBZUNOEMPR.seek(company)); }

    void maintain(const std::function<void()>& work) {
        user.inForm("TFRMZUNOEMPRMANUT", [&] {
            work();
            user.press("BTNSAIDA");
        });
        ZUNOEMPR_MANUT();
    }
    void typeNewCompany(const QString& model) {
        user.type("TXTEMPNOME", "nova");
        user.type("TXTEMPDIRETOR", "emp03");
        user.type("TXTEMPMODELO", model);
    }
    void remove(const QString& company, const std::function<void()>& answers) {
        choose(company);
        typeSecurityPassword(user, "segredo");
        answers();
        user.press("BTNEXCLUI");
    }
    Installation installation{{"FATURINS", "ZUNOPINS", "EMPREINS", "ZUNOEMPR", "ZUNOUEMP", "ZUNOPUSU",
                               "ZUNOULOG", "ZUNOPLOG", "CONTAMUN", "LIVROEST", "CONTACLI", "CONTASER",
                               "CONTACOM", "CONTAHCO", "CONTASUS", "FATURPED", "FATURHPE", "ESTOQINS",
                               "CONTBHIS", "CONTAMOE", "LIVROFIS"}};
    TestUser user;
};

TEST_F(Companies, NewOneEmptiesOnlyWhatIsItsOwn) {
    // The model works with the commitments of the other company.
    change("EMP02", "FATURINS.DBF", "CADCOM", "\\DADOS\\EMP01\\CONTACOM");
    for (const char* picture : {"NFELOGO.JPG", "PRODUTO.JPG"})
        ASSERT_TRUE(files::writeFile(pathOf("EMP02", picture), "picture"));
    maintain([&] {
        user.inForm("TFRMZUNOEMPRINCALT", [&] {
            typeNewCompany("emp02");
            user.picture("companies_new");
            user.press("BTNOK");
        });
        user.answer("OS PEDIDOS, COTAÇÕES E DEMAIS MOVIMENTOS CONTINUAM SOMENTE NA EMPRESA MODELO");
        user.answer("Cadastro de Compromissos");  // kept
        user.answer("EMPRESA CRIADA COM SUCESSO");
        user.inForm("TFRMINSdaEMPRESA", [&] { user.press("BTNCANCELA"); });
        user.inForm("TFRMINSdoMODULO", [&] { user.press("BTNCANCELA"); });
        user.press("BTNNOVO");
        user.picture("companies_list");
    });
    EXPECT_EQ(count("EMP01", "CONTACOM.DBF"), 1);
    EXPECT_EQ(count("EMP01", "FATURPED.DBF"), 1);
    EXPECT_EQ(count("EMP02", "FATURPED.DBF"), 1);
    EXPECT_EQ(count("EMP03", "FATURPED.DBF"), 0);
    EXPECT_FALSE(files::fileExists(pathOf("EMP03", "CONTACOM.DBF")));
    EXPECT_FALSE(files::fileExists(pathOf("EMP03", "ZUNOEMPR.DBF")));
    EXPECT_TRUE(files::fileExists(pathOf("EMP03", "PRODUTO.JPG")));
    EXPECT_FALSE(files::fileExists(pathOf("EMP03", "NFELOGO.JPG"))) << "the model's, for its notes";
    EXPECT_EQ(read("EMP03", "ESTOQINS.DBF", "PRIMESATUE"),
              znGERAL.DATADIA.addMonths(-2).toString("MM/yyyy"));
    // It issues nothing in the model's name, and nobody is at work there.
    EXPECT_EQ(read("EMP03", "EMPREINS.ADT", "FLAG_EMP").mid(7, 1), "N");
    EXPECT_EQ(read("EMP03", "EMPREINS.ADT", "MODOEMINFE"), "1");
    EXPECT_EQ(read("EMP03", "EMPREINS.ADT", "DTULTBACK"), "") << "the model's backup has nothing of it";
    EXPECT_EQ(read("EMP03", "EMPREINS.ADT", "LOCALBACK"), "C:\\BACKUP\\EMP01");
    EXPECT_EQ(read("EMP03", "EMPREINS.ADT", "CODEANINS"), "") << "they would draw the same bar codes";
    EXPECT_EQ(read("EMP03", "EMPREINS.ADT", "CARICGCINS"), "") << "the model's stamp, for letters";
    EXPECT_EQ(read("EMP03", "ZUNOPUSU.DBF", "LOGINUSU"), "N");
    EXPECT_EQ(read("EMP03", "EMPREINS.ADT", "CODEMPINS"), "02") << "both others have 01";
    EXPECT_EQ(read("EMP03", "EMPREINS.ADT", "NUMNFNEMP") + read("EMP03", "FATURINS.DBF", "NUMPEDINS"), "0");
    EXPECT_EQ(znGERAL.KNOMEdaEMPRESAemUSO, "NOVA");
    EXPECT_EQ(files::currentFolder(), "C:\\DADOS\\EMP03");
}

// What a station writes into several tables would be copied by halves.
TEST_F(Companies, NobodyWritesIntoTheModelWhileItIsCopied) {
    int tries = 0;
    QTimer colleague;
    QObject::connect(&colleague, &QTimer::timeout, [&] {
        const QString copies = "C:\\DADOS\\" + files::list("C:\\DADOS\\NOVAEMPR*").value(0) + "\\";
        if (!files::fileExists(copies + "CONTACLI.DBF") || files::fileExists(copies + "FATURPED.DBF")) return;
        ++tries;
        colleague.stop();
        const Installation::Station other([](Installation::Station&) {
            Table customers(pathOf("EMP02", "CONTACLI.DBF"));
            EXPECT_FALSE(customers.open(OpenMode::Shared, IndexUse::Ignore));
        });
    });
    colleague.start(0);
    EXPECT_TRUE(makeCompany({"NOVA", "EMP03", "EMP02", {}, {}}));
    EXPECT_EQ(tries, 1);
}

TEST_F(Companies, NothingIsLeftOfACreationThatFails) {
    const Installation::Station other([](Installation::Station& station) {
        Table orders("C:\\DADOS\\EMP02\\FATURPED.DBF");
        EXPECT_TRUE(orders.open(OpenMode::Shared, IndexUse::Ignore));
        station.stay();
    });
    maintain([&] {
        user.inForm("TFRMZUNOEMPRINCALT", [&] {
            typeNewCompany("EMP02");
            user.answer("POSSIVELMENTE DEVE TER ALGUM USUÁRIO UTILIZANDO A EMPRESA");
            user.press("BTNOK");
            EXPECT_EQ(user.text("TXTEMPDIRETOR"), "emp03");
            user.press("BTNCANCELA");
        });
        user.press("BTNNOVO");
    });
    EXPECT_EQ(files::list("C:\\DADOS\\*"), QStringList({"EMP01", "EMP02"}));
    EXPECT_EQ(installation.count("ZUNOEMPR"), 2);
}

TEST_F(Companies, NewOneMustNotTouchWhatExists) {
    maintain([&] {
        user.inForm("TFRMZUNOEMPRINCALT", [&] {
            typeNewCompany("");
            const auto refused = [&](const char* field, const char* text, const char* message) {
                user.type(field, text);
                user.answer(message);
                user.press("BTNOK");
            };
            refused("TXTEMPMODELO", "", "EMPRESA MODELO NÃO FOI INFORMADA");
            refused("TXTEMPMODELO", "CRIACAO", "JÁ EXISTEM EMPRESAS CRIADAS");
            refused("TXTEMPMODELO", "EMP09", "EMPRESA MODELO NÃO LOCALIZADA NO DISCO: EMP09");
            refused("TXTEMPMODELO", "EMP03", "IGUAL AO DA EMPRESA MODELO");
            user.type("TXTEMPMODELO", "");
            user.inForm("TFRMZNOPCAOcomTREE", [&] {
                user.choose("TREOPCOES", "MATRIZ");
                user.press("BTNOK");
            });
            user.key(Qt::Key_F8);
            EXPECT_EQ(user.text("TXTEMPMODELO"), "EMP01");
            refused("TXTEMPDIRETOR", "EMP02", "A SER CRIADA JÁ EXISTENTE: EMP02");
            refused("TXTEMPDIRETOR", "A\\B", "NÃO PODE CONTER");
            user.type("TXTEMPDIRETOR", "EMP03");
            refused("TXTEMPNOME", "filial", "NOME DA EMPRESA JÁ EXISTENTE NA TABELA: FILIAL");
            refused("TXTNOMEMPCON", "Outra, Filial", "NÃO PODE CONSOLIDAR NELA PRÓPRIA");
            user.press("BTNCANCELA");
        });
        user.press("BTNNOVO");
    });
}

TEST_F(Companies, QueryShowsAllOfACompany) {
    maintain([&] {
        user.inForm("TFRMZNCONSULTA", [&] {
            user.inForm("TFRMZUNOEMPRMOSTRA", [&] {
                EXPECT_EQ(user.text("LBLEMPBLOQUE"), "N - Não");
                user.picture("companies_details");
                user.press("BTNSAIDA");
            });
            user.press("BTNABRECONSULTA");
            user.press("BTNSAIDA");
        });
        user.press("BTNCONSULTA");
    });
}

TEST_F(Companies, ConsolidatorsAreCounted) {
    const auto consolidate = [&](const QString& names) {
        choose("FILIAL");
        user.inForm("TFRMZUNOEMPRINCALT", [&] {
            user.type("TXTNOMEMPCON", names);
            user.press("BTNOK");
        });
        user.press("BTNALTERA");
    };
    maintain([&] {
        consolidate("matriz");
        remove("MATRIZ", [&] { user.answer("ESTÁ LOCALIZADO NA EMPRESA SOLICITADA"); });
        choose("MATRIZ");
        EXPECT_EQ(DMARQUIVOS.TBZUNOEMPR.integer("EMPTOTCON"), 1);
        consolidate("");
        choose("MATRIZ");
        EXPECT_EQ(DMARQUIVOS.TBZUNOEMPR.text("EMP_DADORA"), "N");
        user.answer("EMPRESA EM USO NO MOMENTO. NÃO PODE SER BLOQUEADA");
        user.press("BTNBLOQUEIO_LIBERACAO");
        choose("FILIAL");
        user.press("BTNBLOQUEIO_LIBERACAO");
        EXPECT_EQ(DMARQUIVOS.TBZUNOEMPR.text("EMPBLOQUE"), "S");
        EXPECT_EQ(user.text("BTNBLOQUEIO_LIBERACAO"), "&Liberação");
    });
}

// The one that keeps a shared table may not empty it either.
TEST_F(Companies, MovementsOfOthersStay) {
    change("EMP02", "FATURINS.DBF", "CADCOM", "\\DADOS\\EMP01\\CONTACOM");
    user.answer("CONTINUAM SOMENTE NA EMPRESA MODELO");
    user.answer("Cadastro de Compromissos");
    INICIALIZA_SOMENTE_MOVTOS(oriMUDANCAdeEMPRESA);
    EXPECT_EQ(count("EMP01", "CONTACOM.DBF"), 1);
    EXPECT_EQ(count("EMP01", "FATURPED.DBF"), 0);
    const OpenTables opened(DMARQUIVOS.TBARQINS);
    EXPECT_EQ(DMARQUIVOS.TBARQINS.text("SITUAPRO"), "I") << "the books begin anew";
}

TEST_F(Companies, InterruptedDeletionIsUndone) {
    installation.open({"ZUNOEMPR", "ZUNOUEMP"});
    {
        const ChangeGroup interrupted;
        choose("FILIAL");
        EXPECT_TRUE(ZUNOEMPR_EXCMESMO());
        EXPECT_EQ(count("EMP01", "ZUNOUEMP.ADT"), 1);
    }
    EXPECT_EQ(count("EMP01", "ZUNOUEMP.ADT"), 2);
    EXPECT_EQ(count("EMP01", "ZUNOEMPR.DBF"), 2);
}

TEST_F(Companies, DeletedOnlyWhenNobodyNeedsItsTables) {
    change("EMP01", "FATURINS.DBF", "CADCLI", "\\DADOS\\EMP02\\CONTACLI");
    maintain([&] { remove("FILIAL", [&] { user.answer("OUTRAS EMPRESAS UTILIZAM ARQUIVOS"); }); });
    change("EMP01", "FATURINS.DBF", "CADCLI", "CONTACLI");
    {
        const Installation::Station other([](Installation::Station& station) {
            Table customers("C:\\DADOS\\EMP02\\CONTACLI.DBF");
            EXPECT_TRUE(customers.open(OpenMode::Shared, IndexUse::Ignore));
            station.stay();
        });
        maintain([&] { remove("FILIAL", [&] { user.answer("Arquivo em uso: CONTACLI.DBF"); }); });
    }
    {
        const Installation::Station idle([](Installation::Station& station) {
            const StationLock presence(fileOfStationsIn("C:\\DADOS\\EMP02"), 0, StationLock::Together);
            station.stay();
        });
        maintain([&] { remove("FILIAL", [&] { user.answer("Arquivo em uso: EMUSO.LCK"); }); });
    }
    EXPECT_EQ(count("EMP02", "CONTACOM.DBF"), 1);
    change("EMP02", "FATURINS.DBF", "CADMAT", "\\DADOS\\EMP01\\ESTOQMAT");
    change("EMP02", "FATURPED.DBF", "SITUAPED", "N");
    maintain([&] { remove("FILIAL", [&] { user.answer("FICARIAM NOS ARQUIVOS EM COMUM"); }); });
    change("EMP02", "FATURPED.DBF", "SITUAPED", "S");
    change("EMP02", "EMPREINS.ADT", "CODEMPINS", "02");
    change("EMP02", "FATURINS.DBF", "CADCLI", "\\DADOS\\EMP01\\CONTACLI");
    installation.add("CONTASER", {{"CODCLICON", "C1"}, {"CODEMPSER", "01"}});
    installation.add("CONTASER",
                     {{"CODCLICON", "C2"}, {"CODEMPSER", "02"}, {"DATFINSER", QDate(2020, 1, 31)}});
    installation.add("CONTASER", {{"CODCLICON", "C3"}, {"CODEMPSER", "02"}});
    maintain([&] {
        remove("FILIAL", [&] {
            user.answer("SÓ ESTA EMPRESA FATURA OS CONTRATOS DE C3.", "Sim");
            user.answer("EXCLUSÃO DA EMPRESA CONCLUÍDA COM SUCESSO");
        });
    });
    EXPECT_FALSE(files::folderExists("C:\\DADOS\\EMP02"));
    EXPECT_EQ(count("EMP01", "ZUNOEMPR.DBF"), 1);
    EXPECT_EQ(read("EMP01", "ZUNOUEMP.ADT", "EMPNOMEUEM"), "MATRIZ");
    EXPECT_EQ(count("EMP01", "CONTACOM.DBF"), 1);
    EXPECT_EQ(freeCompanyCode(), "03") << "what is left in common tables stays that of 02";
}

// An installation of one company has its tables in the root folder until then.
TEST_F(Companies, FirstOneTakesTheInstallationWithIt) {
    znGERAL.KDIR_RAIZCOMDRIVE = "C:\\DADOS\\EMP01";
    znGERAL.KNOMEdaEMPRESAemUSO.clear();
    change("EMP01", "FATURINS.DBF", "CADCLI", "\\DADOS\\EMP01\\CONTACLI");
    {
        Table companies(pathOf("EMP01", "ZUNOEMPR.DBF"));
        ASSERT_TRUE(companies.open(OpenMode::Exclusive, IndexUse::Ignore));
        companies.zap();
    }
    user.inForm("TFRMZUNOEMPRMANUT", [&] {
        user.inForm("TFRMZUNOEMPRINCALT", [&] {
            typeNewCompany("CRIACAO");
            user.answer("Estrutura para Multi-Empresa criada com Sucesso");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
    });
    EXPECT_THROW(ZUNOEMPR_MANUT(), ProgramEnded);
    EXPECT_EQ(files::list("C:\\DADOS\\EMP01\\*.DBF"), QStringList());
    EXPECT_EQ(read("EMP01\\EMP03", "FATURINS.DBF", "CADCLI"), "CONTACLI");
    ASSERT_TRUE(files::setCurrentFolder("C:\\DADOS\\EMP01"));
    OBR_ACHA_DIRETORIOS("nova");
    EXPECT_EQ(files::currentFolder(), "C:\\DADOS\\EMP01\\EMP03");
}

// The whole way of a new installation: the first login, then a second company beside the first.
TEST(NewInstallation, GetsASecondCompany) {
    const Installation host;
    ASSERT_TRUE(makeFirstInstallation("C:\\ZUNO"));
    ASSERT_TRUE(files::setCurrentFolder("C:\\ZUNO\\" + KDIR_PRIMEIRA_EMPRESA));
    OBR_ACHA_DIRETORIOS();
    TestUser user;
    user.inForm("TFRMINIENTRADA", [&] {
        EXPECT_EQ(user.text("TXTCODIGOUSU"), KPRIMEIRO_USUARIO);  // nobody could know
        user.answer("Este é o primeiro acesso");
        user.inForm("TFRMZUNOPUSUTROCASEN", [&] {
            user.type("TXTSENHANOVA1", "abc123");
            user.type("TXTSENHANOVA2", "abc123");
            user.press("BTNOK");
        });
        user.inForm("TFRMINSdaEMPRESA", [&] { user.press("BTNCANCELA"); });
        user.press("BTNOK");
    });
    INI_SETUP();
    for (const char* name :
         {"LIVRON12.DBF", "LIVROMER.DBF", "CONTBINT.DBF", "CONTBL12.DBF", "CONTBLAN.DBF"}) {
        Table documents("C:\\ZUNO\\" + KDIR_PRIMEIRA_EMPRESA + "\\" + name);
        ASSERT_TRUE(documents.open());
        Installation::add(documents, {});
    }
    Installation::add("CONTASER", {{"CODCLICON", "C1"}, {"CODSERCON", "VIGIA"}});
    Installation::add("CONTBPLA",
                      {{"CODIGOPLA", "1"}, {"SALDOANT", 100}, {"TOTALDEB", 20}, {"SALDOATU", 120}});
    for (const char* module : {"ESTOQINS", "CONTBINS"})
        Installation::change(module, {{"BLOMESINS", "BBBBBBBBBBBL"}});
    user.inForm("TFRMZUNOEMPRMANUT", [&] {
        user.inForm("TFRMZUNOEMPRINCALT", [&] {
            user.type("TXTEMPNOME", "SEGUNDA");
            user.type("TXTEMPDIRETOR", "EMPRESA2");
            user.type("TXTEMPMODELO", KDIR_PRIMEIRA_EMPRESA);
            user.press("BTNOK");
        });
        user.answer("ELIMINAR todos os dados", "Sim");
        user.answer("OS CONTRATOS DOS CLIENTES CONTINUAM SENDO FATURADOS SOMENTE PELA EMPRESA MODELO");
        user.answer("EMPRESA CRIADA COM SUCESSO");
        user.inForm("TFRMINSdaEMPRESA", [&] { user.press("BTNCANCELA"); });
        user.inForm("TFRMINSdoMODULO", [&] { user.press("BTNCANCELA"); });
        user.press("BTNNOVO");
        user.press("BTNSAIDA");
    });
    ZUNOEMPR_MANUT();
    EXPECT_EQ(znGERAL.KNOMEdaEMPRESAemUSO, "SEGUNDA");
    EXPECT_EQ(files::currentFolder(), "C:\\ZUNO\\EMPRESA2");
    for (const char* name :
         {"LIVRON12.DBF", "LIVROMER.DBF", "CONTBINT.DBF", "CONTBL12.DBF", "CONTBLAN.DBF"}) {
        Table documents(QString("C:\\ZUNO\\EMPRESA2\\") + name);
        ASSERT_TRUE(documents.open());
        EXPECT_EQ(documents.count(), 0U) << name << " has nothing of its model's";
    }
    {
        const OpenTables chart(DMCTGERAL.TBCONTBPLA);
        EXPECT_TRUE(DMCTGERAL.TBCONTBPLA.seek("1"));
        EXPECT_EQ(DMCTGERAL.TBCONTBPLA.number("SALDOATU"), 0) << "its accounts, but not its balances";
    }
    for (Table* module : Tables{&DMESTOQUE.TBESTOQins, &DMCTGERAL.TBCONTBINS}) {
        const OpenTables opened(*module);
        EXPECT_EQ(module->text("BLOMESINS"), "") << "all months are open";
    }
    {
        const OpenTables services(DMCONTAS.TBCONTASER);
        EXPECT_TRUE(isBilledElsewhere(DMCONTAS.TBCONTASER)) << "both would charge the customer";
    }
    // Both have the same users and the same installation.
    EXPECT_FALSE(files::fileExists("C:\\ZUNO\\EMPRESA2\\ZUNOPUSU.DBF"));
    EXPECT_TRUE(ABRE_NAO_TEM_INDICE(DMARQUIVOS.TBZUNOPUSU, OpenMode::Shared));
    EXPECT_TRUE(ABRE_COM_INDICE(DMCONTAS.TBCONTACLI, OpenMode::Shared));
}

}  // namespace
