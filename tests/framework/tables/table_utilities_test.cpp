#include <gmock/gmock.h>

#include <QListWidget>

#include "framework/codes/suite_codes.h"
#include "framework/state/state.h"
#include "framework/tables/bulk_sql.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/file_names.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/municipality_lookup.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/tables/stock_balance.h"
#include "framework/tables/table_groups.h"
#include "framework/tables/upkeep/table_copies.h"
#include "framework/ui/company_lists.h"
#include "framework/ui/main_window.h"
#include "platform/files/stored_path.h"
#include "platform/tables/engine/closed_tables.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

TEST(FileNames, AreTakenApart) {
    const struct {
        const char* path;
        TdirFUNCAO part;
        const char* result;
    } cases[] = {{"C:\\DADOS\\EMP01\\CONTBL01.DBF", dirDIRETORIO_COMPLETO, "C:\\DADOS\\EMP01\\"},
                 {"C:\\DADOS\\EMP01\\CONTBL01.DBF", dirDIREMPRESA, "EMP01"},
                 {"C:\\DADOS\\EMP01\\CONTBL01.DBF", dirTIRARAIZ, ""},
                 {"\\DADOS\\EMP01", dirTIRARAIZ, "\\DADOS"},
                 {"\\DADOS", dirTIRARAIZ, "DADOS"},
                 {"C:\\DADOS\\EMP01\\CONTBL01.DBF", dirTIRAARQUIVO, "CONTBL01.DBF"},
                 {"C:\\DADOS\\EMP01\\CONTBL01.DBF", dirINCLUE_MES, "C:\\DADOS\\EMP01\\CONTBL12.DBF"},
                 {"LIVRON01", dirINCLUE_MES, "LIVRON12"},
                 {"\\\\192.168.0.10\\dados\\LIVRON01", dirINCLUE_MES, "\\\\192.168.0.10\\dados\\LIVRON12"},
                 {"\\\\192.168.0.10\\dados\\X.DBF", dirSEMEXTENSAO, "\\\\192.168.0.10\\dados\\X"},
                 {"CONTBL01.DBF", dirDIRETORIO_COMPLETO, ""},
                 {"  ", dirTIRAARQUIVO, ""}};
    for (const auto& [path, part, result] : cases)
        EXPECT_EQ(ARQUIVO_TRATAMENTOdoNOME(path, part, 12), result) << path << " " << int(part);
}

TEST(FileNames, TakeDatesNumbersAndExtensions) {
    znGERAL.DATADIA = QDate(2026, 3, 5);
    const struct {
        const char* path;
        int number;
        const char* result;
    } cases[] = {{"C:\\SAIDA\\NFDDMMAA.txt", 0, "C:\\SAIDA\\NF050326.txt"},
                 {"C:\\SAIDA\\", 0, "C:\\SAIDA\\ARQ050326.TXT"},
                 {"C:\\v1.5\\relMMAAAA", 0, "C:\\v1.5\\REL032026.TXT"},
                 {"NOTAXXXX", 27, "NOTA0027.TXT"},
                 {"NOTAXX", 12345, "NOTA12345.TXT"},
                 {"NOTAXX.", 0, "NOTAXX"}};
    for (const auto& [path, number, result] : cases)
        EXPECT_EQ(ARQUIVO_AJUSTEdoNOMEcomCURINGA(path, number), result);
    EXPECT_EQ(ARQUIVO_TRATAMENTOdaEXTENSAO("A.B.  "), "A.B.");
    znGERAL = TznGERAL();
}

TEST(Tables, ArePointedAtFiles) {
    Table table;
    PREPENDENTRADA(table, "C:\\DADOS\\CONTACLI");
    EXPECT_EQ(table.path(), "C:\\DADOS\\CONTACLI.DBF");
    PREPENDENTRADA(table, "ESTOQTDE.ADT");
    EXPECT_TRUE(table.kind() == TableKind::Adt && table.folder() == ".");
    PREPDATABASENAME(table, "C:\\DADOS\\EMP02\\QUALQUER.DBF");
    EXPECT_EQ(table.path(), "C:\\DADOS\\EMP02\\ESTOQTDE.ADT");
    EXPECT_EQ(OBTENCAOdoNOMEdoARQUIVO(table), u"Tabela de Depósitos de Produtos");
    EXPECT_EQ(OBTENCAOdoNOMEdoARQUIVO(Table("XYZ.DBF")), u"XYZ.DBF - SEM TAG DEFINIDA");
}

TEST(Tables, SendToTheBackupWhenAFileHasLostItsEnd) {
    Installation company({"CONTAMUN"});
    for (int city = 0; city < 200; ++city)
        company.add("CONTAMUN", {{"CIDADEMUN", QString::number(city)}, {"ESTADOMUN", "MG"}});
    Table& cities = DMCONTAS.TBCONTAMUN;
    closeAllNow();
    QFile file(files::hostPath(cities.path()));
    ASSERT_TRUE(file.resize(file.size() * 24 / 25));
    TestUser user;
    user.answer("CONTAMUN.DBF\nESTE ARQUIVO PERDEU");
    for (int time = 0; time < 2; ++time) EXPECT_TRUE(OpenTables(cities));
}

// A table whose facts in schema/ lead nowhere would never be opened, found or rebuilt.
TEST(Catalogue, KnowsEveryTableOfTheModule) {
    using testing::AnyOf;
    const Structure& installation = *Structure::expected("FATURINS");
    for (const Structure& table : Structure::all()) {
        SCOPED_TRACE(table.name.toStdString());
        const QHash<QString, QString>& facts = table.facts;
        EXPECT_THAT(facts["module"], AnyOf("", "accounting", "other"));
        EXPECT_THAT(facts["rebuild"], AnyOf("", "never", "after deletions"));
        if (facts.contains("folder")) EXPECT_GE(installation.indexOf(facts["folder"]), 0);
        if (facts.contains("beside"))
            EXPECT_TRUE(Structure::expected(facts["beside"])->facts.contains("folder"));
        const bool isOfModule = facts["module"] != "other" && table.name != installation.name;
        if (isOfModule) EXPECT_GT(ARQUIVO_IDENTIFICAseuNUMEROdeTAG(table.name), 0);
        if (isOfModule || facts.contains("folder") || facts.contains("beside"))
            EXPECT_TRUE(DataModule::find(table.name)) << "has no component in data_modules.h";
    }
}

TEST(Sql, WorksOnTheFolderOfTheTable) {
    Installation company({"CONTABAN"});
    TestUser user;
    company.add("CONTABAN", {{"BANCO", "237"}, {"NOMEBAN", "CAIXA D'AGUA"}});
    EXPECT_EQ(TRATA_CAMPOparaSQL("D'A'"), "D''A''");
    EXPECT_EQ(INCLUSAO_CAMPOparaSQL(""), "'',");
    const QString statement = "DELETE FROM CONTABAN WHERE NOMEBAN = ";
    EXPECT_TRUE(ARQ_EXECSQLLIBERA(DMCONTAS.TBCONTABAN, statement + "?", {"x' OR 'a' = 'a"}));
    EXPECT_EQ(vtSQL_REGISTROS_AFETADOS, 0);
    EXPECT_TRUE(
        ARQ_EXECSQLLIBERA(DMCONTAS.TBCONTABAN, statement + "'" + TRATA_CAMPOparaSQL("CAIXA D'AGUA") + "'"));
    EXPECT_EQ(vtSQL_REGISTROS_AFETADOS, 1);
    user.answer("O SISTEMA NÃO ESTÁ CONSEGUINDO EXECUTAR O SCRIPT DE SQL.");
    EXPECT_FALSE(ARQ_EXECSQLLIBERA(DMCONTAS.TBCONTABAN, "DELETE CONTABAN"));
}

TEST(Records, AreDeletedAfterRightAndQuestion) {
    Installation company({"CONTABAN"});
    TestUser user;
    Table& banks = DMCONTAS.TBCONTABAN;
    company.open();
    user.answer("NÃO EXISTEM REGISTROS DISPONÍVEIS");
    EXPECT_FALSE(VALIDA_EXCLUSAO(banks, -1, "Bancos", exeexclusaoFAZaEXCLUSAO));
    company.add("CONTABAN", {{"BANCO", "237"}});
    user.answer("Confirma a exclusão do registro selecionado ?", "Sim");
    EXPECT_TRUE(VALIDA_EXCLUSAO(banks, -1, "Bancos", exeexclusaoSOMENTECONFIRMA));
    user.answer("Cadastro de Bancos", "Não");
    EXPECT_FALSE(VALIDA_EXCLUSAO(banks, -1, "Bancos", exeexclusaoFAZaEXCLUSAO));
    company.logIn("MARIA", {12});
    user.answer("USUÁRIO NÃO ESTÁ AUTORIZADO A UTILIZAR ESTA FUNÇÃO");
    EXPECT_FALSE(VALIDA_EXCLUSAO(banks, 12, "Bancos", exeexclusaoFAZaEXCLUSAO));
    EXPECT_EQ(banks.count(), 1u);
    EXPECT_EQ(company.count("ZUNOPLOG"), 1);
    user.answer("Cadastro de Bancos", "Sim");
    EXPECT_TRUE(VALIDA_EXCLUSAO(banks, 13, "Bancos", exeexclusaoFAZaEXCLUSAO));
    EXPECT_EQ(banks.count(), 0u);
    company.add("CONTABAN", {{"BANCO", "341"}});
    ASSERT_FALSE(banks.last() && banks.next());
    user.answer("NÃO EXISTEM REGISTROS DISPONÍVEIS");
    EXPECT_FALSE(VALIDA_EXCLUSAO(banks, -1, "Bancos", exeexclusaoFAZaEXCLUSAO));
}

TEST(Records, AreCopiedByName) {
    Installation company({"FATURPED", "FATURHPE", "CONTABAN"});
    TestUser user;
    company.add("FATURPED", {{"NUMEROPED", 12}, {"CODCLIPED", "000123"}});
    company.open();
    EXPECT_TRUE(ARQ_IS_ESTRUTURAS_IGUAIS(DMFATURA.TBFATURPED, DMFATURA.TBFATURHPE));
    EXPECT_TRUE(ARQ_GRAVA_REG(DMFATURA.TBFATURPED, DMFATURA.TBFATURHPE));
    EXPECT_EQ(DMFATURA.TBFATURHPE.text("CODCLIPED"), "000123");
    EXPECT_THROW((void)ARQ_GRAVA_REG(DMFATURA.TBFATURPED, DMCONTAS.TBCONTABAN), TableError);
    EXPECT_EQ(DMCONTAS.TBCONTABAN.recordCount(), 0u);
    user.answer("Total de campos do C:\\DADOS\\EMP01\\CONTABAN.DBF");
    EXPECT_FALSE(ARQ_IS_ESTRUTURAS_IGUAIS(DMFATURA.TBFATURPED, DMCONTAS.TBCONTABAN));
}

TEST(Municipalities, AreFoundByNameAndState) {
    Installation company({"CONTAMUN"});
    TestUser user;
    company.add("CONTAMUN", {{"CIDADEMUN", "SANTOS"}, {"ESTADOMUN", "SP"}});
    company.open();
    EXPECT_TRUE(CONTAMUN_DBSEEK("SANTOS", "SP", msgCOM_MENSAGEM, tpinfOBRIGATORIO));
    EXPECT_TRUE(CONTAMUN_DBSEEK(" ", "", msgCOM_MENSAGEM, tpinfOPCIONAL));
    EXPECT_FALSE(CONTAMUN_DBSEEK("", "SP", msgSEM_MENSAGEM, tpinfOBRIGATORIO));
    user.answer("INEXISTENTE NA TABELA DE MUNICÍPIOS: SANTO - SP");
    EXPECT_FALSE(CONTAMUN_DBSEEK("SANTO", "SP", msgCOM_MENSAGEM, tpinfOBRIGATORIO));
}

// Two stations that sell the same products for the first time must not count them in two balances.
TEST(StockBalance, IsOneForAllStations) {
    Installation company({"ESTOQSAL"});
    const auto work = [] {
        for (int item = 0; item < 60; ++item)
            ASSERT_TRUE(ESTOQSAL_LESALDOS(QString::number(item), "01", "E", "000123", "C"));
    };
    {
        Installation::Station other([&](Installation::Station& station) {
            ASSERT_TRUE(DMESTOQUE.TBESTOQsal.open());
            station.ready();
            work();
        });
        company.open();
        work();
    }
    EXPECT_EQ(DMESTOQUE.TBESTOQsal.text("CLIFORSAL") + DMESTOQUE.TBESTOQsal.text("TIPCODSAL"), "N");
    EXPECT_EQ(company.count("ESTOQSAL"), 60);
}

TEST(ModulePeriods, ANewStockKeepsItsBalancesOverTheEndOfTheYear) {
    Installation company({"ESTOQINS"});
    for (const auto& [column, value] : firstStockYear({2026, 12, 27}))
        company.change(DMESTOQUE.TBESTOQins, {{qPrintable(column), value}});
    EXPECT_EQ(prEST_DIAINICIALdoEXERCICIO(), QDate(2026, 10, 1));
    EXPECT_EQ(prEST_DIAFINALdoEXERCICIO(), QDate(2027, 9, 30));
    EXPECT_EQ(prEST_MESdeENCERRAMENTOdoEXERCICIO(), "09");
}

TEST(ModulePeriods, AreThoseOfTheCompanyInUse) {
    Installation company({"ESTOQINS", "LIVROINS"});
    company.change(
        DMESTOQUE.TBESTOQins,
        {{"MESLACTOE", "03/2026"}, {"PRIMESATUE", "07/2025"}, {"FLAG_EST", "NNNN12"}, {"CODMOEPAD", "R$"}});
    company.change(DMLIVROS.TBLIVROINS, {{"MESLACTOL", "02/2024"}});
    EXPECT_EQ(prEST_MESemLANCAMENTO(), "03/2026");
    EXPECT_EQ(prEST_DIAFINALdoEXERCICIO(), QDate(2026, 6, 30));
    EXPECT_EQ(prEST_PERLIMENT(), 12);
    EXPECT_EQ(znGERAL.KCODMOEPAD, "R$");
    EXPECT_EQ(prLIV_DATA_FINALdoPERIODO(), QDate(2024, 2, 29));
    EXPECT_EQ(prLIV_DATA_INICIALdoPERIODO(), QDate(2024, 2, 1));
    EXPECT_EQ(DMLIVROS.TBLIVRODOC.fileName(), "LIVRON02.DBF");
    EXPECT_FALSE(DMESTOQUE.TBESTOQins.isOpen());

    EXPECT_FALSE(isAfterStockYear({2026, 6, 30}));
    EXPECT_TRUE(isAfterStockYear({2026, 7, 1}));

    company.change(DMESTOQUE.TBESTOQins, {{"MESLACTOE", "04/2026"}});
    EXPECT_EQ(prEST_MESemLANCAMENTO(), "03/2026");
    znGERAL.KDIR_EMPRESAATUAL = "\\DADOS\\EMP02";
    EXPECT_EQ(prEST_MESemLANCAMENTO(), "04/2026");
}

TEST(Companies, AreOfferedUnlessBlocked) {
    Installation company({"ZUNOEMPR"});
    TestUser user;
    MainWindow window;
    for (const char* name : {"BETA", "ALFA"}) company.add("ZUNOEMPR", {{"EMPNOME", name}});
    company.add("ZUNOEMPR", {{"EMPNOME", "GAMA"}, {"EMPBLOQUE", "S"}});
    znGERAL.KNOMEdaEMPRESAemUSO = "BETA";
    EMP_PREPARA_COMBOBOXdasEMPRESAS();
    EXPECT_EQ(window.CMBEMPRESAS.count(), 2);
    EXPECT_EQ(window.CMBEMPRESAS.currentText(), "BETA");
    QListWidget list;
    EXPECT_TRUE(EMP_PREPARA_LISTBOXdasEMPRESAS(list));
    EXPECT_EQ(list.count(), 1);
    EXPECT_TRUE(ARQ_EXECSQLLIBERA(DMARQUIVOS.TBZUNOEMPR, "DELETE FROM ZUNOEMPR WHERE EMPNOME = 'ALFA'"));
    user.answer("NENHUMA EMPRESA DISPONÍVEL");
    EXPECT_FALSE(EMP_PREPARA_LISTBOXdasEMPRESAS(list));
}

TEST(TableGroups, NestAndOpenAllOrNothing) {
    Installation company({"FATURINS", "CONTACLI", "CONTACOM", "CONTAHCO", "CONTASUS", "CONTBPLA"});
    TestUser user;
    Table& customers = DMCONTAS.TBCONTACLI;
    const OpenTables outer(customers);
    customers.append();
    {
        const OpenTables inner(MANUTENCAO_COMPROMISSOS_ARQUIVOS());
        EXPECT_TRUE(inner && DMCONTAS.TBCONTAHCO.isOpen());
        EXPECT_FALSE(DMCTGERAL.TBCONTBPLA.isOpen());
    }
    EXPECT_FALSE(DMCONTAS.TBCONTAHCO.isOpen());
    EXPECT_TRUE(customers.isAppending());
    customers.cancel();

    Installation::Station other([](Installation::Station& station) {
        ASSERT_TRUE(DMCONTAS.TBCONTASUS.open(OpenMode::Exclusive));
        station.stay();
    });
    user.answer("ARQUIVO ESTÁ EM USO NA REDE DE MODO EXCLUSIVO");
    const OpenTables refused(MANUTENCAO_COMPROMISSOS_ARQUIVOS());
    EXPECT_FALSE(refused || DMCONTAS.TBCONTACOM.isOpen());
    EXPECT_TRUE(customers.isOpen());
    znGERAL.KISCONSOLIDADORA = true;
    user.answer("empresa consolidadora", "Não");
    EXPECT_FALSE(MANUTENCAO_COMPROMISSOS_CONFIRMA());
}

TEST(ColumnTypes, HaveNumberAndName) {
    EXPECT_EQ(ESP_TRTIPOCAM(trgerCODIGOtoNUMERICO, "N"), 2);
    EXPECT_EQ(ESP_TRTIPOCAM(trgerCODIGOtoNUMERICO, "X"), 1);
    EXPECT_EQ(ESP_TRTIPOCAM(trgerNUMERICOtoCODIGO, {}, 1), "C");
    EXPECT_EQ(ESP_TRTIPOCAM(trgerCODIGOtoTEXTO, "N").toString(), u"Numérico");
    EXPECT_EQ(ESP_TRTIPOCAM(trgerCODIGOtoTEXTO, "X"), "X");
}

}  // namespace
