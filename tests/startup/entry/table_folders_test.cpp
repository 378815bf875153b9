#include "startup/entry/table_folders.h"

#include <gtest/gtest.h>

#include <QTableWidget>

#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/tables/catalogue.h"
#include "platform/files/file_operations.h"
#include "platform/tables/table_files.h"
#include "startup/companies/table_owners.h"
#include "startup/entry/table_folders_form.h"
#include "support/installation.h"
#include "support/ui/security_password.h"
#include "support/ui/test_user.h"

static void makeElsewhere(const char* folder, const char* table) {
    files::makeFolder(folder);
    createTable(QString(folder) + "\\" + table + ".DBF", *Structure::expected(table));
}

TEST(TableFolders, FollowTheModulesRecord) {
    Installation company({"FATURINS", "ZUNOPINS", "ZUNOPUSU", "CONTBINS"});
    makeElsewhere("C:\\DADOS\\COMUM", "CONTACLI");
    company.change("FATURINS", {{"CADCLI", "\\DADOS\\COMUM\\CONTACLI"},
                                {"CADFOR", "\\DADOS\\EMP07\\CONTAFOR"},
                                {"CADVEN", "FATURVEN"},
                                {"CADPLA", "\\DADOS\\COMUM\\CONTBPLA"},
                                {"CADUSU", "\\DADOS\\VAZIO\\ZUNOPUSU"},
                                {"ZUNINS", ""}});
    TBZNTABELAS(DMCTGERAL.TBCONTBCEN.number()).ISTBEXISTE = true;
    DMFATURA.TBFATURPED.setFolder("C:\\DADOS\\ANTES\\");  // of the company before
    ARQ_PREPARA_CAMINHO();
    EXPECT_EQ(DMCONTAS.TBCONTACLI.folder(), "\\DADOS\\COMUM\\");
    EXPECT_EQ(DMFATURA.TBFATURTCP.folder(), "\\DADOS\\COMUM\\");
    EXPECT_EQ(DMFATURA.TBFATURVEN.folder(), ".");
    EXPECT_EQ(DMFATURA.TBFATURPED.folder(), ".");
    EXPECT_EQ(DMCTGERAL.TBCONTBCEN.folder(), "\\DADOS\\COMUM\\");  // with the accounting module's record
    // Not where they should be, but in the company's folder.
    EXPECT_EQ(DMARQUIVOS.TBZUNOPUSU.folder(), "\\DADOS\\EMP01\\");
    EXPECT_EQ(DMARQUIVOS.TBZUNOULOG.folder(), "\\DADOS\\EMP01\\");
    EXPECT_EQ(DMARQUIVOS.TBZUNOUEMP.folder(), ".");
    // Without customers their common tables are the suppliers'.
    EXPECT_EQ(DMCONTAS.TBCONTAEND.folder(), "\\DADOS\\EMP07\\");
    TBZNTABELAS(DMCONTAS.TBCONTACLI.number()).ISTBEXISTE = true;
    ARQ_PREPARA_CAMINHO();
    EXPECT_EQ(DMCONTAS.TBCONTAEND.folder(), "\\DADOS\\COMUM\\");
}

TEST(TableFolders, NothingStartsWithoutTheInstallationsRecord) {
    Installation company({"FATURINS"});
    struct Ended {};
    hooks.endProcess = [] { throw Ended(); };
    TestUser user;
    user.answer("NÃO ESTÁ LOCALIZANDO O ARQUIVO DE INSTALAÇÃO DO SISTEMA - C:\\DADOS\\EMP01\\ZUNOPINS.DBF");
    EXPECT_THROW(ARQ_PREPARA_CAMINHO(), Ended);
}

TEST(TableFoldersForm, LeavesADamagedTable) {
    Installation company({"FATURINS", "ZUNOPINS", "ZUNOPUSU", "LIVROEST", "CONTACOM"});
    company.change("FATURINS", {{"ZUNINS", "ZUNOPINS"},
                                {"CADUSU", "ZUNOPUSU"},
                                {"TABEST", "LIVROEST"},
                                {"CADCOM", "CONTACOM"}});
    makeElsewhere("C:\\DADOS\\EMP02", "CONTACOM");
    ASSERT_TRUE(files::writeFile("C:\\DADOS\\EMP01\\CONTACOM.DBF", "damaged"));
    company.logIn("ANA");
    znGERAL.KSENHAdoUSUARIO_ATUAL = "ABC";
    TestUser user;
    typeSecurityPassword(user, "abc");
    user.inForm("TFRMARQCONFIGURA", [&] {
        auto& grid = user.find<QTableWidget>("DBGDIRETORIOS");
        grid.setFocus();
        grid.setCurrentCell(2, 1);
        user.typeHere("\\dados\\emp02\\contacom");
        user.key(Qt::Key_Return);
        user.press("BTNOK");
    });
    ARQ_CONFIGURA();
    EXPECT_EQ(DMCONTAS.TBCONTACOM.folder(), "\\DADOS\\EMP02\\");
}

TEST(TableFoldersForm, KeepsOnlyPathsThatLeadToATable) {
    Installation company(
        {"FATURINS", "ZUNOPINS", "ZUNOPUSU", "LIVROEST", "CONTACLI", "ZUNOEMPR", "LIVRON01"});
    company.change("FATURINS", {{"ZUNINS", "ZUNOPINS"},
                                {"CADUSU", "ZUNOPUSU"},
                                {"TABEST", "LIVROEST"},
                                {"CADCLI", "CONTACLI"},
                                {"CADDOC", "LIVRODOC"}});
    company.add("LIVRON01", {{"NUMNOTADOC", "1"}});
    makeElsewhere("C:\\DADOS\\EMP02", "CONTACLI");
    makeElsewhere("C:\\DADOS\\EMP02", "LIVRON01");
    makeElsewhere("C:\\DADOS\\EMP02", "FATURINS");
    Installation::Values none;
    Table second("C:\\DADOS\\EMP02\\FATURINS.DBF");
    Installation::add(second, none);
    company.add("ZUNOEMPR", {{"EMPNOME", "ALFA"}, {"EMPDIRETOR", "EMP01"}});
    company.add("ZUNOEMPR", {{"EMPNOME", "BETA"}, {"EMPDIRETOR", "EMP02"}});
    company.add("ZUNOEMPR", {{"EMPNOME", "GAMA"}, {"EMPDIRETOR", "EMP03"}});
    company.logIn("ANA");
    znGERAL.KSENHAdoUSUARIO_ATUAL = "ABC";
    znGERAL.KDIR_EMPRESAPADRAO = znGERAL.KDIR_EMPRESAATUAL;

    TestUser user;
    typeSecurityPassword(user, "abc");
    user.inForm("TFRMARQCONFIGURA", [&] {
        auto& grid = user.find<QTableWidget>("DBGDIRETORIOS");
        ASSERT_EQ(grid.rowCount(), 5);
        EXPECT_EQ(grid.item(2, 0)->text(), "Cadastro de Clientes");
        grid.setFocus();
        grid.setCurrentCell(2, 1);
        user.answer("Procurado: \\DADOS\\EMP09\\CONTACLI.DBF");
        user.typeHere("\\dados\\emp09\\contacli");
        user.key(Qt::Key_Return);
        EXPECT_EQ(grid.item(2, 1)->text(), "CONTACLI");
        grid.setCurrentCell(2, 1);
        user.typeHere("\\dados\\emp02\\contacli");
        user.key(Qt::Key_Return);
        grid.setCurrentCell(2, 1);
        user.picture("table_folders");
        user.answer("Empresas Alteradas: 2");
        user.press("BTNGERAL");
        grid.setFocus();
        grid.setCurrentCell(3, 1);
        user.typeHere("\\dados\\emp02\\livrodoc");
        user.key(Qt::Key_Return);
        grid.setCurrentCell(4, 1);
        user.answer("Não têm este arquivo em sua pasta: BETA");
        user.press("BTNGERAL");
        grid.setCurrentCell(3, 1);
        for (const char* button : {"BTNGERAL", "BTNOK"}) {
            user.answer("NÃO SERÃO MAIS ENCONTRADOS", "Não");
            user.press(button);
        }
        user.answer("NÃO SERÃO MAIS ENCONTRADOS", "Sim");
        user.press("BTNOK");
    });
    ARQ_CONFIGURA();
    EXPECT_EQ(DMCONTAS.TBCONTACLI.folder(), "\\DADOS\\EMP02\\");
    openWithAnyIndex(second);
    EXPECT_EQ(second.text("CADCLI"), "\\DADOS\\EMP02\\CONTACLI");
}

TEST(TableFoldersForm, AsksBeforeOrdersPassToWhoeverHasTheirCodesThere) {
    Installation company({"FATURINS", "ZUNOPINS", "ZUNOPUSU", "LIVROEST", "CONTACLI", "ESTOQMAT", "FATURPED",
                          "FATURCTV", "FATURPEM"});
    company.change("FATURINS", {{"ZUNINS", "ZUNOPINS"},
                                {"CADUSU", "ZUNOPUSU"},
                                {"TABEST", "LIVROEST"},
                                {"CADCLI", "CONTACLI"},
                                {"CADMAT", "ESTOQMAT"}});
    files::makeFolder("C:\\DADOS\\EMP02");
    const auto enter = [&](const char* name, const Installation::Values& here,
                           const Installation::Values& there) {
        company.add(name, here);
        Table other("C:\\DADOS\\EMP02\\" + Installation::table(name).fileName());
        if (!files::fileExists(other.path())) createTable(other.path(), *Structure::expected(name));
        Installation::add(other, there);
    };
    const auto customer = [&](const char* code, const char* here, const char* there, const char* cnpj) {
        enter("CONTACLI", {{"CODIGOCLI", code}, {"RAZSOCCLI", here}, {"CGCCLI", "45997418000153"}},
              {{"CODIGOCLI", code}, {"RAZSOCCLI", there}, {"CGCCLI", cnpj}});
    };
    customer("1", "ANA", "BIA", "12223242000123");
    customer("2", "CAIO", "CAIO LTDA", "45997418000153");
    customer("3", "DORA", "EVA", "12223242000123");  // in no document
    customer("4", "FABIO", "GIL", "ISENTO");
    enter("ESTOQMAT", {{"CODIGOMAT", "P"}, {"NOMEMAT", "PORCA"}, {"CODUNIMAT", "CX"}},
          {{"CODIGOMAT", "P"}, {"NOMEMAT", "PORCA"}, {"CODUNIMAT", "UN"}});
    for (const char* code : {"1", "2", "5"}) company.add("FATURPED", {{"CODCLIPED", code}});
    company.add("FATURCTV", {{"CODCLICTV", "4"}});
    company.add("FATURPEM", {{"CODMATPEM", "P"}});
    company.create({"ESTOQDEP"});
    for (const int left : {0, 5}) company.add("ESTOQDEP", {{"CODMATDEP", "P"}, {"QTDEATU", left}});
    company.logIn("ANA");
    znGERAL.KSENHAdoUSUARIO_ATUAL = "ABC";
    znGERAL.KDIR_EMPRESAPADRAO = "\\DADOS\\EMP02";
    TestUser user;
    typeSecurityPassword(user, "abc");
    user.inForm("TFRMARQCONFIGURA", [&] {
        for (const int row : {2, 3}) {
            user.find<QTableWidget>("DBGDIRETORIOS").setCurrentCell(row, 1);
            user.press("BTNPADRAO");
        }
        const QString changed = "1: ANA -> BIA\n4: FABIO -> GIL\nP: PORCA CX -> PORCA UN\nAltere";
        user.answer(changed, "Não");
        user.press("BTNOK");
        EXPECT_EQ(DMARQUIVOS.TBARQINS.text("CADCLI"), "CONTACLI");
        user.answer(changed, "Sim");
        user.answer("NÃO SERÃO MAIS ENCONTRADOS, COBRADOS NEM CANCELADOS.\nArquivo da Posição do Estoque",
                    "Sim");
        user.press("BTNOK");
    });
    ARQ_CONFIGURA();
    EXPECT_EQ(DMCONTAS.TBCONTACLI.folder(), "\\DADOS\\EMP02\\");
}

TEST(TableFoldersForm, TellsWhoGetsTheRatesOfAnotherState) {
    Installation company(
        {"FATURINS", "ZUNOPINS", "ZUNOPUSU", "LIVROEST", "ESTOQCLF", "ESTOQRED", "EMPREINS", "ZUNOEMPR"});
    company.change(
        "FATURINS",
        {{"ZUNINS", "ZUNOPINS"}, {"CADUSU", "ZUNOPUSU"}, {"TABEST", "LIVROEST"}, {"TABCLF", "ESTOQCLF"}});
    company.change("EMPREINS", {{"ESTADOINS", "PE"}});
    files::makeFolder("C:\\DADOS\\EMP02");
    for (const QString& name : files::list("C:\\DADOS\\EMP01\\*", files::Entries::Files))
        ASSERT_TRUE(files::copyFile("C:\\DADOS\\EMP01\\" + name, "C:\\DADOS\\EMP02\\" + name));
    for (const char* folder : {"EMP01", "EMP02"})
        company.add("ZUNOEMPR", {{"EMPNOME", folder}, {"EMPDIRETOR", folder}});
    hooks.foldersOfSharers = foldersOfSharers;
    company.logIn("ANA");
    znGERAL.KSENHAdoUSUARIO_ATUAL = "ABC";
    znGERAL.KDIR_EMPRESAPADRAO = "\\DADOS\\EMP02";
    Table seat("C:\\DADOS\\EMP02\\EMPREINS.ADT");
    TestUser user;
    const auto press = [&](const char* button, const QStringList& told = {}, bool isForAll = false) {
        typeSecurityPassword(user, "abc");
        user.inForm("TFRMARQCONFIGURA", [&] {
            auto& grid = user.find<QTableWidget>("DBGDIRETORIOS");
            grid.setCurrentCell(
                grid.findItems("Tabela de Classificação Fiscal", Qt::MatchStartsWith).first()->row(), 1);
            user.press(button);
            for (const QString& text : told) user.answer(text);
            if (isForAll) user.press("BTNGERAL");
            user.press("BTNOK");
        });
        ARQ_CONFIGURA();
    };
    const QString warning = "COM UMA DE OUTRO ESTADO.\nTabela de Alíquotas do ICMS\n";
    press("BTNPADRAO");
    press("BTNCORRENTE");
    Installation::change(seat, {{"ESTADOINS", "PB"}});
    press("BTNPADRAO", {warning});
    press("BTNCORRENTE");
    znGERAL.KDIR_EMPRESAPADRAO = znGERAL.KDIR_EMPRESAATUAL;
    press("BTNPADRAO", {"Empresas Alteradas: 2", warning}, true);
}
