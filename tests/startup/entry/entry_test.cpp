#include <gtest/gtest.h>
#include <sys/stat.h>

#include <QMenuBar>

#include "framework/state/folders.h"
#include "framework/state/ini.h"
#include "framework/state/session_end.h"
#include "framework/tables/catalogue.h"
#include "orders/integration/order_locks.h"
#include "platform/files/file_operations.h"
#include "platform/files/station_lock.h"
#include "platform/files/stored_path.h"
#include "startup/entry/integrations.h"
#include "startup/entry/module_setup.h"
#include "startup/entry/program.h"
#include "startup/installation/first_installation.h"
#include "startup/mainwindow/menu_window.h"
#include "startup/menu_functions.h"
#include "startup/start_installation.h"
#include "support/backup_windows.h"
#include "support/ui/security_password.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::StartsWith;

class Entry : public testing::Test {
  protected:
    void logInAs(const QString& code, const QStringList& messages = {}) {
        user.inForm("TFRMINIENTRADA", [=, this] {
            for (const QString& message : messages) user.answer(message);
            user.type("TXTCODIGOUSU", code);
            user.type("TXTSENHAUSU", "SEGREDO");
            user.press("BTNOK");
        });
    }
    // As after a new start of the program.
    void startAnew() {
        DBCLOSEGERAL();
        znGERAL = TznGERAL();
    }
    StartInstallation installation;
    TMDIENTRADA window{startupFunctions()};
    TestUser user;
};

TEST_F(Entry, TheStartSetsEveryHook) {
    hooks = {};  // without the tests' own
    hooks.endProcess = [] { throw ProgramEnded(); };
    logInAs("ANA");
    INI_SETUP();
    // A further hook does not compile until it stands here.
    const auto& [logout, backup, password, choice, expansion, company, folders, others, sharers, quotation,
                 settings, day, end] = hooks;
    EXPECT_TRUE(logout && backup && password && choice && expansion && company && folders && others &&
                sharers && quotation && settings && day && end);
}

TEST_F(Entry, TheExitOffersABackupThatIsOverdue) {
    const QDate typedWrong = QDate::currentDate().addYears(1);
    installation.change("EMPREINS", {{"DIASBACK", 15}, {"DTULTBACK", typedWrong}});
    logInAs("ANA");
    INI_SETUP();
    user.answer("Confirma saida do sistema ?", "Sim");
    user.answer("BACK UP já foi ultrapassado", "Sim");
    user.inForm("TFRMZNBACRECBACKUP", [this] {
        user.answer("NÃO FOI LOCALIZADA NO DISCO", "Sim");
        user.answer("Back Up concluído com sucesso.");
        user.press("BTNOK");
    });
    EXPECT_TRUE(window.close());
    EXPECT_TRUE(files::fileExists("C:\\ZUNOBACK\\DADOS\\EMP01\\FATURPED.D01"));
}

TEST_F(Entry, FromTheStartToTheExitAndInAgain) {
    installation.add("FATURPED", {{"NUMEROPED", 1},
                                  {"SITUAPED", "N"},
                                  {"EMITENFPED", "N"},
                                  {"VECTOPED", QDate::currentDate().addDays(4)}});
    installation.add("FATURPED", {{"NUMEROPED", 2},
                                  {"SITUAPED", "N"},
                                  {"EMITENFPED", "N"},
                                  {"VECTOPED", QDate::currentDate().addDays(5)}});
    installation.change("FATURINS", {{"FLAG_FAT", installation.flags("NNNN") + QString(18, ' ') + "05"}});
    for (int run = 1; run <= 2; ++run) {
        logInAs("ANA");
        INI_SETUP();
        EXPECT_EQ(window.LBLPEDIDOS_PENDENTES.text(), "Pedidos pendentes de emissão: 1");
        EXPECT_THAT(window.LBLDATAPOSICAO.text().toStdString(), StartsWith("Posição em: "));
        EXPECT_EQ(window.LBLSTATUSdoCERTIFICADO.text(), "Não tem registro de Certificado Digital");
        EXPECT_TRUE(window.AMMPRINCIPAL.isEnabled());
        user.answer("Confirma saida do sistema ?", "Sim");
        EXPECT_TRUE(window.close());
        EXPECT_EQ(installation.read("ZUNOPUSU", "LOGINUSU"), "N");
        startAnew();
    }
    const QStringList log = installation.usageLog();
    const QString version = QString(znGERAL.KVERSAOemUSOdoEXECUTAVEL_7).remove('.');
    EXPECT_EQ(log.filter("905 ==>" + QDate::currentDate().toString("dd/MM/yy ") + version + ' ').size(), 2);
    EXPECT_EQ(log.filter("935 <=====").size(), 2);
}

TEST_F(Entry, ANewCompanyIsAskedWhoItIs) {
    installation.change("EMPREINS", {{"RAZAOSOC", ""}});
    installation.create({"LIVROEST"});
    logInAs("ANA");
    user.inForm("TFRMINSdaEMPRESA", [&] { user.press("BTNCANCELA"); });
    INI_SETUP();
}

TEST_F(Entry, SwitchingAnIntegrationOnIsNoAbnormalEnd) {
    installation.create({"ESTOQMAT", "ESTOQDEP", "ESTOQSAL", "ESTOQTDE", "FATURPEM", "FATURCTV"});
    installation.add("ESTOQMAT", {{"CODIGOMAT", "A7"}});
    installation.add("FATURPED", {{"NUMEROPED", 1}, {"SITUAPED", "N"}, {"FLAG_PED", "      S"}});
    installation.add(
        "FATURPEM",
        {{"NUMPEDPEM", 1}, {"TIPODOCPEM", "M"}, {"CODMATPEM", "A7"}, {"CODTDEPEM", "01"}, {"QTDITEPEM", 10}});
    TiniTRATA(iniZUNOINST).GRAVACAO_INI("SENHAS", "INTEGRACAO", "ABRE");
    logInAs("ANA");
    INI_SETUP();
    EXPECT_EQ(znGERAL.STR_I_LIVROS, defintSEM_INTEGRACAO);
    typeSecurityPassword(user, "abre");
    user.answer("FOI ATIVADA A INTEGRAÇÃO COM O SISTEMA SOLICITADO.");
    user.answer("SERÁ NECESSÁRIO SAIR DO SISTEMA");
    EXPECT_TRUE(endsTheProgram([] { POSICIONA_INTEGRACAO(znESTOQUE); }));
    Table& products = DMESTOQUE.TBESTOQmat;
    EXPECT_TRUE(products.open() && products.first());
    EXPECT_EQ(products.number("QTDEPED"), -10) << "the open order releases them when it is issued";
    startAnew();
    logInAs("ANA");
    INI_SETUP();
    EXPECT_TRUE(znGERAL.IS_I_ESTOQUE);
    EXPECT_FALSE(znGERAL.IS_I_CONTAS);

    typeSecurityPassword(user, "abre");
    user.answer("as canceladas continuam nele.");
    POSICIONA_INTEGRACAO(znESTOQUE);
    EXPECT_TRUE(products.open() && products.first());
    EXPECT_EQ(products.number("QTDEPED"), 0) << "nobody would release them";
}

TEST_F(Entry, WhatAnotherStationSwitchesCountsFromTheNextWorkOn) {
    logInAs("ANA");
    INI_SETUP();
    auto& receivables = *window.findChild<QAction*>("arq_conscontacom");
    EXPECT_FALSE(receivables.isEnabled() || tablesOfOrderChanges().contains(&DMCONTAS.TBCONTACOM));

    installation.change("FATURINS", {{"FLAG_FAT", installation.flags("SNSS")}});
    installation.change("EMPREINS", {{"TIPOEMPSIM", "M"}, {"MODOEMINFE", "3"}});
    EXPECT_TRUE(tablesOfOrderChanges().contains(&DMCONTAS.TBCONTACOM));
    EXPECT_TRUE(receivables.isEnabled() && znGERAL.IS_I_ESTOQUE && znGERAL.keepsBooks());
    EXPECT_TRUE(znGERAL.isInSimples());
    EXPECT_EQ(znGERAL.KNFEmMODOdeEMISSAO, "3");

    const Table &products = DMESTOQUE.TBESTOQmat, &orders = DMFATURA.TBFATURPED;
    installation.change("FATURINS", {{"CADMAT", "\\DADOS\\COMUM\\ESTOQMAT"}});
    {
        const OpenTables atWork(DMFATURA.TBFATURPED);
        (void)tablesOfOrderChanges();
        EXPECT_TRUE(orders.isOpen() && products.folder() == ".");
    }
    (void)tablesOfOrderChanges();
    EXPECT_EQ(products.folder(), "\\DADOS\\COMUM\\");
}

TEST_F(Entry, AccountingThatCouldNotBeReachedAtTheStartTakesPartAsSoonAsItCan) {
    installation.change("FATURINS", {{"FLAG_FAT", installation.flags("NSNN")}});
    user.answer("FOI DESATIVADA A INTEGRAÇÃO CONTÁBIL");
    logInAs("ANA");
    INI_SETUP();
    (void)tablesOfOrderChanges();
    EXPECT_EQ(znGERAL.STR_I_CONTABIL, defintSEM_INTEGRACAO);
    installation.create({"CONTBINS"});
    (void)tablesOfOrderChanges();
    EXPECT_EQ(znGERAL.STR_I_CONTABIL, defintCOM_INTEGRACAO_LOCAL);
}

TEST_F(Entry, CancellingTheLoginEndsTheProgramAndLeavesOthersAtWork) {
    installation.change("ZUNOPUSU", {{"LOGINUSU", "S"}, {"FLAG_USU", "  5"}});
    user.inForm("TFRMINIENTRADA", [&] {
        user.answer("SENHA NÃO FOI INFORMADA");
        user.type("TXTCODIGOUSU", "ANA");
        user.press("BTNOK");
        user.press("BTNCANCELA");
    });
    EXPECT_TRUE(endsTheProgram([] { INI_SETUP(); }));
    EXPECT_EQ(installation.read("ZUNOPUSU", "LOGINUSU"), "S");
}

TEST_F(Entry, LostIndexesAreMadeAnew) {
    installation.create({"LIVRON03"});
    const QStringList indexes = {"FATURPED.CDX", "ZUNOUEMP.ADI", "LIVRON03.CDX"};
    for (const QString& index : indexes) ASSERT_TRUE(files::removeFile(installation.folder() + index));
    logInAs("ANA");
    INI_SETUP();
    for (const QString& index : indexes) EXPECT_TRUE(files::fileExists(installation.folder() + index));
}

TEST_F(Entry, ALostIndexOfTheCompaniesIsMadeAnewBeforeTheOthers) {
    installation.create({"ZUNOEMPR"});
    installation.add("ZUNOEMPR", {{"EMPNOME", "MATRIZ"}, {"EMPDIRETOR", "EMP01"}, {"EMPBLOQUE", "N"}});
    ASSERT_TRUE(files::removeFile(installation.folder() + "ZUNOEMPR.CDX"));
    for (int number = 1; number <= KTOTALdeARQUIVOS; ++number) TBZNTABELAS(number) = {};
    logInAs("ANA");
    INI_SETUP();
    EXPECT_EQ(znGERAL.KNOMEdaEMPRESAemUSO, "MATRIZ");
}

TEST_F(Entry, DamagedTablesDoNotLockTheirRestorerOut) {
    for (const char* file : {"CONTAMUN.DBF", "ESTOQINS.DBF", "FATURPED.DBF"})
        ASSERT_TRUE(files::writeFile(installation.folder() + file, "damaged"));
    user.answer("CONTAMUN.DBF");
    logInAs("ANA", {"ESTOQINS.DBF", "FATURPED.DBF"});
    INI_SETUP();
    EXPECT_TRUE(znGERAL.ESTA_LOGADO());
}

TEST_F(Entry, WhoMayNotWorkInTheFirstCompanyBeginsInAnother) {
    installation.create({"ZUNOEMPR"});
    for (const auto& [name, folder] :
         {std::pair{"MATRIZ", "EMP01"}, {"CENTRO", "EMP03"}, {"FILIAL", "EMP02"}})
        installation.add("ZUNOEMPR", {{"EMPNOME", name}, {"EMPDIRETOR", folder}, {"EMPBLOQUE", "N"}});
    for (const char* refused : {"MATRIZ", "CENTRO"})
        installation.add("ZUNOUEMP", {{"CODUSUUEM", "ANA"}, {"EMPNOMEUEM", refused}, {"LIBERAUEM", "N"}});
    files::makeFolder("C:\\DADOS\\EMP02");
    for (const QString& name : files::list(installation.folder() + "*", files::Entries::Files))
        ASSERT_TRUE(files::copyFile(installation.folder() + name, "C:\\DADOS\\EMP02\\" + name));
    logInAs("ANA");
    INI_SETUP();
    EXPECT_EQ(znGERAL.KNOMEdaEMPRESAemUSO, "FILIAL");
    EXPECT_EQ(files::currentFolder(), "C:\\DADOS\\EMP02");
    EXPECT_EQ(window.CMBEMPRESAS.currentText(), "FILIAL");
}

TEST_F(Entry, TheRegisterOfCompaniesDecides) {
    installation.create({"ZUNOEMPR"});
    user.answer("INEXISTENTE NO CADASTRO DE EMPRESAS: EMP01");
    installation.add("ZUNOEMPR", {{"EMPNOME", "OUTRA"}, {"EMPDIRETOR", "EMP02"}, {"EMPBLOQUE", "N"}});
    EXPECT_TRUE(endsTheProgram([] { INI_SETUP(); }));
    installation.add("ZUNOEMPR", {{"EMPNOME", "MATRIZ"}, {"EMPDIRETOR", "EMP01"}, {"EMPBLOQUE", "S"}});
    user.answer("ESTÁ BLOQUEADA PARA PROCESSAMENTO");
    EXPECT_TRUE(endsTheProgram([] { INI_SETUP(); }));
    {
        // Somebody works on the register alone.
        Table companies(installation.folder() + "ZUNOEMPR.DBF");
        ASSERT_TRUE(companies.open(OpenMode::Exclusive));
        user.answer("EM USO NA REDE");
        user.answer("SISTEMA NÃO ESTÁ CONSEGUINDO ABRIR O CADASTRO DE EMPRESAS");
        EXPECT_TRUE(endsTheProgram([] { INI_SETUP(); }));
    }
    DBCLOSEGERAL();
    files::removeFile(installation.folder() + "ZUNOEMPR.DBF");
    TiniTRATA(iniZUNOINST).GRAVACAO_INI("EMPRESAS", "DIRTABEMP", "C:\\DADOS\\ZUNOEMPR.DBF");
    user.answer("CADASTRO DE EMPRESAS NÃO LOCALIZADO NO DISCO");
    EXPECT_TRUE(endsTheProgram([] { INI_SETUP(); }));
}

TEST_F(Entry, WithoutTheInstallationsTableAskedForARestore) {
    ASSERT_TRUE(files::removeFile(installation.folder() + "FATURINS.DBF"));
    user.answer("Não foi localizado o arquivo de instalação do sistema.", "Não");
    EXPECT_TRUE(endsTheProgram([] { INI_SETUP(); }));
}

TEST_F(Entry, ADamagedTableOffersTheRestoreThatNobodyCouldReach) {
    installation.create({"ZUNOEMPR"});
    for (const char* file :
         {"FATURINS.DBF", "EMPREINS.ADT", "ZUNOPINS.DBF", "ZUNOPUSU.DBF", "ZUNOUEMP.ADT"}) {
        const QString path = installation.folder() + file;
        const QByteArray whole = *files::readFile(path);
        // Of a full disk comes a table without the end of its only record.
        for (const QByteArray& damaged : {QByteArray("damaged"), whole.chopped(60)}) {
            ASSERT_TRUE(files::writeFile(path, damaged));
            user.answer(file, "Não");
            EXPECT_TRUE(endsTheProgram([] { INI_SETUP(); })) << file;
            startAnew();
        }
        ASSERT_TRUE(files::writeFile(path, whole));
    }
    ASSERT_TRUE(files::writeFile(installation.folder() + "ZUNOEMPR.DBF", "damaged"));
    user.answer("ZUNOEMPR.DBF", "Não");
    logInAs("ANA");
    INI_SETUP();
    EXPECT_TRUE(znGERAL.ESTA_LOGADO());
}

TEST_F(Entry, WhatTellsWhereTheTablesAreComesBackFromTheBackupToo) {
    installation.create({"ZUNOEMPR", "FATURHPE", "CONTACLI"});
    installation.add("ZUNOEMPR", {{"EMPNOME", "MATRIZ"}, {"EMPDIRETOR", "EMP01"}, {"EMPBLOQUE", "N"}});
    installation.add("ZUNOEMPR", {{"EMPNOME", "FILIAL"}, {"EMPDIRETOR", "EMP02"}, {"EMPBLOQUE", "N"}});
    files::makeFolder("C:\\DADOS\\EMP02");
    ASSERT_TRUE(files::copyFile(installation.folder() + "FATURINS.DBF", "C:\\DADOS\\EMP02\\FATURINS.DBF"));
    Table branch("C:\\DADOS\\EMP02\\FATURINS.DBF");
    Installation::change(branch, {{"CADCLI", "\\DADOS\\EMP01\\CONTACLI"}});
    branch.close();
    installation.logIn("ANA");
    backUp(user);
    installation.add("CONTACLI", {{"CODIGOCLI", "C1"}});
    for (const auto& [file, knowsCompanies] : {std::pair("FATURINS.DBF", true), {"ZUNOEMPR.DBF", false}}) {
        startAnew();
        ASSERT_TRUE(files::writeFile(installation.folder() + file, "damaged"));
        user.answer(file, "Sim");
        user.inForm("TFRMZNBACRECRESTORE", [&, asks = knowsCompanies] {
            user.choosePath(kBackupFolder);
            user.press("BTNOPENDIR");
            if (asks) user.answer("Empresas: FILIAL", "Sim");
            user.answer("Recuperação concluída com sucesso");
            user.press("BTNOK");
        });
        EXPECT_TRUE(endsTheProgram([] { INI_SETUP(); }));
        EXPECT_EQ(installation.count("CONTACLI"), knowsCompanies ? 1 : 0);
    }
    startAnew();
    logInAs("ANA");
    INI_SETUP();
    EXPECT_TRUE(znGERAL.ESTA_LOGADO());
}

TEST_F(Entry, OneCopyAtATimeWorksForAnAccountHoweverTheLastOneHasEnded) {
    {
        const Installation::Station first([](Installation::Station& station) {
            VERIFICA_PROGRAMA_EM_USO();
            station.ready();
            station.stay();
        });
        const Installation::Station second([this](Installation::Station&) {
            user.answer("ESTE PROGRAMA JÁ ESTÁ SENDO UTILIZADO NESTE EQUIPAMENTO.");
            EXPECT_TRUE(endsTheProgram(VERIFICA_PROGRAMA_EM_USO));
        });
    }
    const Installation::Station next([](Installation::Station&) { VERIFICA_PROGRAMA_EM_USO(); });
}

TEST_F(Entry, NothingStartsWhereNothingCanBeWritten) {
    user.answer("NÃO CONSEGUE GRAVAR NA PASTA DA INSTALAÇÃO.\nPasta: /proc/instalacao");
    EXPECT_TRUE(endsTheProgram([] { enterInstallation({"/proc/instalacao", {}}); }));
}

TEST(Program, LetsOtherAccountsWorkWithItsFilesWhereTheyMayWrite) {
    const Installation host;
    for (const auto& [folder, file] : {std::pair{0775, 0664}, {0777, 0666}, {0755, 0644}}) {
        const Installation::Station station([=](Installation::Station&) {
            const QTemporaryDir shared;
            umask(022);
            ASSERT_EQ(chmod(qPrintable(shared.path()), folder), 0);
            enterInstallation({shared.path(), {}});
            const StationLock lock(files::storedPath(shared.filePath("LOCK")));
            struct stat info {};
            ASSERT_EQ(stat(qPrintable(shared.filePath("LOCK")), &info), 0);
            EXPECT_EQ(info.st_mode & 0777, file);
        });
    }
}

TEST(Program, DoesNotPassOverADamagedCompany) {
    const Installation host;
    for (const char* file : {"ALFA\\EMPREINS.ADT", "BETA\\FATURINS.DBF"}) {
        const QString path = QString("C:\\ZUNO\\") + file;
        ASSERT_TRUE(files::makeFolder(path.section('\\', 0, -2)) && files::writeFile(path, {}));
    }
    enterCompanyFolder({});
    EXPECT_EQ(files::currentFolder(), "C:\\ZUNO\\ALFA");
}

TEST(Program, GoesOnInTheMainCompanyWhateverOthersAreCalled) {
    const Installation host;
    ASSERT_TRUE(makeFirstInstallation("C:\\ZUNO"));
    ASSERT_TRUE(files::makeFolder("C:\\ZUNO\\ALFA") && files::writeFile("C:\\ZUNO\\ALFA\\FATURINS.DBF", {}));
    enterCompanyFolder({});
    EXPECT_EQ(files::currentFolder(), "C:\\ZUNO\\" + KDIR_PRIMEIRA_EMPRESA);
}

}  // namespace
