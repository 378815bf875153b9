#include "upgrades/versions/version_change.h"

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QRandomGenerator>
#include <QThreadPool>
#include <csignal>

#include "framework/state/folders.h"
#include "framework/tables/catalogue.h"
#include "platform/files/file_operations.h"
#include "startup/entry/entry_sequence.h"
#include "support/failing_disk.h"
#include "support/full_disk.h"
#include "support/resolute_user.h"
#include "upgrades/versions/due_work.h"
#include "upgrades/versions/old_company.h"
#include "upgrades/versions/pending_conversions.h"
#include "upgrades/versions/table_places.h"
#include "upgrades/versions/version_chain.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class VersionChange : public testing::Test {
  protected:
    void expectAsInSchema(const QList<const TableUpgrade*>& upgrades) {
        for (const TableUpgrade* upgrade : upgrades) {
            for (const TableFile& file : upgrade->files) {
                for (const QString& path : pathsToUpgrade(file)) {
                    const Structure &actual = readStructure(path),
                                    &wanted = *Structure::expected(actual.name);
                    EXPECT_THAT(compareStructures(actual, wanted), IsEmpty()) << qPrintable(path);
                    EXPECT_EQ(actual.tags, wanted.tags) << qPrintable(path);
                }
            }
        }
    }
    void expectStop(const QString& message, const std::function<void()>& work) {
        user.answer(message);
        EXPECT_TRUE(endsTheProgram(work));
    }
    bool has(const char* table, const char* column) {
        return company.structureOf(table).indexOf(column) >= 0;
    }
    // What the last two versions change.
    void makeVersion675() {
        for (const auto& [upgrade, step] : {std::pair(&TverFATURCTV, 11),
                                            {&TverFATURPAR, 8},
                                            {&TverFATURPED, 42},
                                            {&TverFATURPEM, 36},
                                            {&TverFATURTCP, 7},
                                            {&TverLIVRODOC, 25},
                                            {&TverLIVROMER, 19},
                                            {&TverCONTACLI, 21},
                                            {&TverCONTAEND, 3},
                                            {&TverCONTAFOR, 11},
                                            {&TverCONTBPLA, 7}})
            company.atStep(*upgrade, step);
        company.setVersion("6.75");
    }

    TestUser user;
    OldCompany company;
};

TEST(StepLabels, CountFromOnePointTen) {
    for (const auto& [step, label] :
         {std::pair(0, "Todas"), {1, "1.10"}, {10, "2.00"}, {28, "3.80"}, {50, "Não Prevista"}})
        EXPECT_EQ(TRVERSAO(step), QString(" - Versão: ") + label);
}

TEST_F(VersionChange, TheOldestCompanyEndsWithTheSchemaAndASecondRunChangesNoByte) {
    company.makeOldest();
    company.put("FATURPED", {{"NUMPED", 7}, {"CODCLI", "JOÃO"}, {"TOTALPED", 1234.56}});
    company.put("CONTATCC", {{"CODTCC", "1.01.001"}});
    company.put("CONTACOM", {{"CODIGO", "JOÃO"}});
    company.set("EMPREINS", {{"CODEMPSER", "07"}});
    // An index of another program, by columns that are about to get other names.
    ASSERT_TRUE(files::writeFile(company.folder() + "FATURPED.CDX", QByteArray(3072, '\1')));
    ASSERT_TRUE(files::writeFile(company.folder() + "MINHA.BAK", "mine"));
    company.changeVersion(user);

    EXPECT_EQ(company.version(), znGERAL.KVERSAOemUSOdoEXECUTAVEL_4());
    expectAsInSchema(upgradesOfTheChain());
    expectAsInSchema({&TverCONTATRF, &TverZUNOPTXT});
    EXPECT_THAT(company.rows("FATURPED", "NUMEROPED CODCLIPED VALCONTPED"), ElementsAre("7|JOÃO|1234.56"));
    EXPECT_THAT(company.rows("CONTACOM", "CLIFORCOM CODEMPCOM ORICODBAR"), ElementsAre("JOÃO|07|D"));
    EXPECT_THAT(company.rows("EMPREINS", "CODREDUAPR QUALIFCONT"), ElementsAre("1|900"));
    EXPECT_EQ(company.structureOf("FATURHCT").columns, company.structureOf("FATURCTV").columns);
    EXPECT_TRUE(files::fileExists(company.folder() + "MINHA.BAK"));

    for (const TableUpgrade* upgrade : upgradesOfTheMenu()) {
        company.atStep(*upgrade, 0);
        company.run(*upgrade);
    }
    expectAsInSchema(upgradesOfTheMenu());

    const auto before = company.allFiles();
    for (const TableUpgrade* upgrade : upgradesOfTheChain() + upgradesOfTheMenu()) company.run(*upgrade);
    EXPECT_TRUE(company.allFiles() == before);
}

TEST_F(VersionChange, KilledAtAnyMomentItGoesOnAndFillsEverything) {
    constexpr int records = 300;
    company.makeOldest();
    for (int i = 1; i <= records; ++i) {
        company.put("FATURPED", {{"NUMPED", i}, {"CODVERNFE", "AB12"}, {"FLAG_PED", QString(18, ' ') + "X"}});
        company.put("CONTASER", {{"DTINICOBR", "03/15"}, {"DTPROX", QDate(2016, 3, 1)}});
        company.put("LIVROMER",
                    {{"CUSTOMAT", 10}, {"QTDITEMER", 4}, {"SITTRIMAT", "040"}, {"INCIDEICM", 10}});
    }
    DBCLOSEGERAL();
    QThreadPool::globalInstance()->waitForDone();  // a child would wait for painting threads that it lacks
    int kills = 0;
    for (int lifetime = 20; company.version() != znGERAL.KVERSAOemUSOdoEXECUTAVEL_4();
         lifetime += lifetime / 5) {
        const pid_t station = fork();
        if (station == 0) {
            company.changeVersion(user);
            std::_Exit(HasFailure());
        }
        usleep(1000 * lifetime + QRandomGenerator::global()->bounded(1000 * lifetime));
        kill(station, SIGKILL);
        int status = 0;
        waitpid(station, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status) ? WTERMSIG(status) == SIGKILL : WEXITSTATUS(status) == 0);
        kills += WIFSIGNALED(status);
    }
    EXPECT_GT(kills, 1);
    company.setVersion(znGERAL.KVERSAOemUSOdoEXECUTAVEL_4());
    expectAsInSchema(upgradesOfTheChain());
    EXPECT_EQ(company.rows("FATURPED", "CODVERNFEP TIPOSERPED"), QStringList(records, "AB12X|N"));
    EXPECT_EQ(company.rows("CONTASER", "DATPRXREA DATINISER"), QStringList(records, "03/2016|01/03/2015"));
    EXPECT_EQ(company.rows("LIVROMER", "CUSUNIMER ISEICMMER INCICMMER"), QStringList(records, "2.5|10|0"));
    company.open({"FATURPED"});
    EXPECT_TRUE(DMFATURA.TBFATURPED.seek(records));
    EXPECT_THAT(files::list(company.folder() + "~*"), IsEmpty());
    recallDueWork();
    EXPECT_EQ(znGERAL.KEVENTOcomTROCAdaVERSAO, evetrcNOVA_CARGA_TRIBUTARIA);
    EXPECT_EQ(znGERAL.KQUALINDEXARGERAL, idxREORGANIZA_TODOS);
}

TEST_F(VersionChange, OnAFailingDiskItGoesOnFromTheLastWholeStep) {
    const int stride = qEnvironmentVariableIsSet("LONG_TESTS") ? 1 : 37;
    makeVersion675();
    for (int i = 1; i <= 30; ++i) company.put("CONTAFOR", {{"CODIGOFOR", QString::number(100 + i)}});
    int failures = 0;
    for (int first = 1; company.version() != znGERAL.KVERSAOemUSOdoEXECUTAVEL_4() && !HasFailure(); first += stride) {
        SCOPED_TRACE(first);
        const ResoluteUser clerk;
        const FailingDisk disk(first);
        try {
            company.open({"FATURINS"});
            TROCAdaVERSAO();
        } catch (const ProgramEnded&) {
        } catch (const TableError&) {
            // The program shows it.
        }
        failures += disk.hasFailed();
    }
    EXPECT_GT(failures, 1);
    expectAsInSchema({&TverFATURPED, &TverFATURPEM, &TverCONTACLI, &TverCONTAFOR, &TverLIVROMER});
    EXPECT_EQ(company.rows("CONTAFOR", "CODIGOFOR").size(), 30);
}

TEST_F(VersionChange, KilledInTheMiddleOfAFillItLeavesTheStepDue) {
    company.atStep(TverCONTACLI, 19);
    for (const char* code : {"A", "B", "C"}) company.put("CONTACLI", {{"CODIGO", code}});
    TableUpgrade fatal = TverCONTACLI;
    for (Step& step : fatal.steps)
        step.fill = everyRecord([](Table& record) {
            if (record.recordNumber() == 2) raise(SIGKILL);
        });
    DBCLOSEGERAL();
    EXPECT_EXIT(company.run(fatal), testing::KilledBySignal(SIGKILL), "");
    EXPECT_FALSE(has("CONTACLI", "SITUATICLI"));
    company.run(TverCONTACLI);
    EXPECT_THAT(company.rows("CONTACLI", "CODIGOCLI SITUATICLI"), ElementsAre("A|A", "B|A", "C|A"));
}

TEST_F(VersionChange, RefusesNewerAndTooOldTablesAndTakesNoForAnAnswer) {
    TROCAdaVERSAO();
    for (const auto& [version, message] : {std::pair("9.99", "é anterior a versão informada"),
                                           {"6.10", "defasagem de versões"},
                                           {"6.75", ""}}) {
        company.setVersion(version);
        DBCLOSEGERAL();
        const auto before = company.allFiles();
        company.open({"FATURINS"});
        if (*message) {
            user.answer(message);
        } else {
            user.inForm("TFRMTROCAVERSAO", [&] {
                EXPECT_TRUE(user.text("LBLTEXTOdaTROCA")
                                .repeated(2)
                                .contains("De: 6.75 para: " + znGERAL.KVERSAOemUSOdoEXECUTAVEL_4()));
                user.press("BTNCANCELA");
            });
        }
        EXPECT_TRUE(endsTheProgram(TROCAdaVERSAO));
        EXPECT_TRUE(company.allFiles() == before) << version;
    }
}

TEST_F(VersionChange, ACurrentCompanyAlsoGetsRoomForWhatItsOrdersHaveToNote) {
    company.atStep(TverFATURPED, 43);
    company.atStep(TverFATURPEM, 37);
    company.atStep(TverFATURPAR, 8);
    company.put("FATURPED", {{"NUMEROPED", 7}, {"FLAG_PED", "1C"}});
    user.answer("Checkup do Sistema, \"Pedidos de Vendas X Cadastro de compromissos a Receber\"");
    TROCAdaVERSAO();
    expectAsInSchema({&TverFATURPED, &TverFATURPEM, &TverFATURPAR});
    EXPECT_THAT(company.rows("FATURPED", "NUMEROPED FLAG_PED"), ElementsAre("7|1C"));
    const auto before = company.allFiles();
    TROCAdaVERSAO();
    EXPECT_TRUE(company.allFiles() == before);
}

TEST_F(VersionChange, AColleagueInATableStopsItAtTheLastWholeVersion) {
    makeVersion675();
    {
        Installation::Station colleague([](Installation::Station& station) {
            Table suppliers(OldCompany::pathOf("CONTAFOR"));
            EXPECT_TRUE(suppliers.open(OpenMode::Shared, IndexUse::Ignore));
            station.stay();
        });
        user.inForm("TFRMTROCAVERSAO", [&] { user.press("BTNOK"); });
        expectStop("ARQUIVO ESTÁ EM USO NA REDE: C:\\DADOS\\EMP01\\CONTAFOR.DBF", TROCAdaVERSAO);
        EXPECT_EQ(company.version(), "6.80");
        EXPECT_EQ(znGERAL.KPRIMEIRAVERSAOcomTROCA, "6.80");
    }
    company.changeVersion(user);
    EXPECT_EQ(company.version(), znGERAL.KVERSAOemUSOdoEXECUTAVEL_4());
    EXPECT_TRUE(has("CONTAFOR", "CELULARFOR"));
}

TEST_F(VersionChange, ADamagedTableCanBeRestoredAlthoughNobodyGetsToTheMenu) {
    makeVersion675();
    ASSERT_TRUE(files::writeFile(company.pathOf("CONTAFOR"), {}));
    for (const char* answer : {"Não", "Sim"}) {
        user.inForm("TFRMTROCAVERSAO", [&] { user.press("BTNOK"); });
        user.answer("ARQUIVO DANIFICADO: C:\\DADOS\\EMP01\\CONTAFOR.DBF", answer);
        if (*answer == 'S') user.inForm("TFRMZNBACRECRESTORE", [&] { user.key(Qt::Key_Escape); });
        EXPECT_TRUE(endsTheProgram([&] {
            company.open({"FATURINS"});
            TROCAdaVERSAO();
        }));
    }
    EXPECT_EQ(company.version(), "6.80");
}

TEST_F(VersionChange, TakesTheStepsUpToTheOneAskedForInEachFileThatLacksThem) {
    company.atStep(TverFATURPED, 38);
    company.run(TverFATURPED, 38);
    EXPECT_FALSE(has("FATURPED", "PESOBRUPED"));
    znGERAL.IS_I_FATURA = false;
    company.run(TverFATURPED);
    EXPECT_FALSE(has("FATURPED", "PESOBRUPED"));
    znGERAL.IS_I_FATURA = true;
    company.run(TverFATURPED, 41);
    EXPECT_TRUE(has("FATURHPE", "ALIQFEDPED"));
    EXPECT_FALSE(has("FATURHPE", "VICMFCPPED"));

    ASSERT_TRUE(deleteTable(company.pathOf("FATURPED")));
    expectStop("Arquivo Não localizado no disco: C:\\DADOS\\EMP01\\FATURPED.DBF",
               [&] { company.run(TverFATURPED); });
    company.create({"FATURPED"});
    company.run(TverFATURPED);
    expectAsInSchema({&TverFATURPED});
}

TEST_F(VersionChange, AValueThatDoesNotFitOrAFullDiskLeavesTheTableAsItWas) {
    const auto expectUntouched = [&](const char* table, const QString& message,
                                     const std::function<void()>& work) {
        const auto before = company.allFiles().value(QString(table) + ".DBF");
        user.answer(message, message.startsWith("Libere") ? "OK" : "Não");  // restore the backup
        EXPECT_TRUE(endsTheProgram(work));
        EXPECT_EQ(company.allFiles().value(QString(table) + ".DBF"), before) << table;
        EXPECT_THAT(files::list(company.folder() + "~*"), IsEmpty());
    };
    company.atStep(TverFATURPEM, 36);
    company.atStep(TverFATURPED, 39);
    company.atStep(TverLIVROMER, 6);
    company.atStep(TverCONTACLI, 21);
    company.put("FATURPEM", {{"NUMPEDPEM", 1}, {"PEMVALOR1", 999.99}});
    company.put("FATURPEM", {{"NUMPEDPEM", 2}, {"PEMVALOR1", 1000}});
    company.put("FATURPED", {{"NUMPED", 3}, {"DOCIMPPED", "12345678901234"}});
    company.put("LIVROMER", {{"CUSTOMAT", 99999999}, {"QTDITEMER", 0.001}});
    for (int i = 0; i < 50; ++i) company.put("CONTACLI", {});
    expectUntouched("FATURPEM", "Registro 2 (NUMPEDPEM: 2", [&] { company.run(TverFATURPEM); });
    expectUntouched("FATURPED", "12345678901234 da coluna DOCIMPPED", [&] { company.run(TverFATURPED); });
    expectUntouched("LIVROMER", "não cabe na coluna CUSUNIMER", [&] { company.run(TverLIVROMER); });
    expectUntouched("CONTACLI", "Libere espaço no disco", [&] {
        const FullDisk disk(20000);
        company.run(TverCONTACLI);
    });

    // Once the record is deleted it is in nobody's way.
    Table items(company.pathOf("FATURPEM"));
    ASSERT_TRUE(items.open(OpenMode::Shared, IndexUse::Ignore) && items.goTo(2) && items.remove());
    items.close();
    company.run(TverFATURPEM);
    EXPECT_THAT(company.rows("FATURPEM", "PERCFCIPEM"), ElementsAre("999.99"));
}

TEST_F(VersionChange, FindsSharedTablesWhereTheInstallationRecordSays) {
    ASSERT_TRUE(files::makeFolder("C:\\DADOS\\COMUM"));
    company.set("FATURINS", {{"CADVEN", "C:\\DADOS\\COMUM\\FATURVEN"}});
    company.atStep(TverFATURVEN, 4);
    ASSERT_TRUE(files::renameFile("C:\\DADOS\\COMUM\\FATURVEN.DBF", "C:\\DADOS\\COMUM\\VENDEDOR.DBF"));
    company.set("FATURINS", {{"CADVEN", "C:\\DADOS\\COMUM\\VENDEDOR"}});
    company.run(TverFATURVEN);
    company.run(TverFATURCAR);
    EXPECT_EQ(readStructure("C:\\DADOS\\COMUM\\VENDEDOR.DBF").tags.value(0).name, "VENDEDOR");
    EXPECT_TRUE(tableExists("C:\\DADOS\\COMUM\\FATURCAR.ADT"));
}

TEST_F(VersionChange, PassesWithoutTheTablesThatACompanyNeedNotHave) {
    znGERAL.STR_I_CONTABIL = defintCOM_INTEGRACACAO_REMOTA;
    znGERAL.STR_I_LIVROS = defintSEM_INTEGRACAO;
    for (const TableUpgrade* upgrade :
         {&TverCONTBINS, &TverCONTBPLA, &TverCONTBHIS, &TverLIVROMER, &TverLIVRODOC, &TverLIVROOBS})
        company.run(*upgrade);

    company.atStep(TverESTOQMAT, 23);
    company.put("ESTOQMAT", {{"CODMAT", "P1"}, {"QTDEATU", 12}});
    company.atStep(TverESTOQMOV, 0);
    ASSERT_TRUE(deleteTable(company.pathOf("ESTOQHMO")));
    const QList made = {&TverESTOQMOV, &TverESTOQDEP, &TverESTOQCRE, &TverESTOQRED, &TverCONTARFI};
    for (const TableUpgrade* upgrade : made) company.run(*upgrade);
    expectAsInSchema(made);
    EXPECT_THAT(company.rows("ESTOQDEP", "CODMATDEP CODTDEDEP CODPOSDEP TIPCODDEP QTDEATU"),
                ElementsAre("P1|01|E|N|12"));

    znGERAL.STR_I_CONTABIL = defintCOM_INTEGRACAO_LOCAL;
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    for (const TableUpgrade* upgrade : {&TverCONTBPLA, &TverLIVROMER})
        expectStop("Arquivo Não localizado no disco", [&] { company.run(*upgrade); });
}

TEST_F(VersionChange, StationsThatStartTogetherMakeAMissingTableOnce) {
    company.atStep(TverESTOQMAT, 23);
    company.put("ESTOQMAT", {{"CODMAT", "P1"}});
    ASSERT_TRUE(deleteTable(company.pathOf("ESTOQDEP")));
    TableUpgrade first = TverESTOQDEP;
    first.files[0].firstRecords = [&](TverTROCAVERSAO& change, Table& made) {
        expectStop("ARQUIVO ESTÁ EM USO NA REDE: C:\\DADOS\\EMP01\\ESTOQDEP.ADT",
                   [&] { company.run(TverESTOQDEP); });
        company.open({"FATURINS"});
        TverESTOQDEP.files[0].firstRecords(change, made);
    };
    company.run(first);
    EXPECT_THAT(company.rows("ESTOQDEP", "CODMATDEP"), ElementsAre("P1"));
}

TEST_F(VersionChange, AManualConversionCanBeUsedAtOnceAndSaysWhenThereWasNothingToDo) {
    company.atStep(TverFATURPED, 40);
    for (int number : {9, 4}) company.put("FATURPED", {{"NUMPED", number}});
    for (const char* name : {"FATURPED", "CONTAARE"})
        TBZNTABELAS(ARQUIVO_IDENTIFICAseuNUMEROdeTAG(name)).ISTBEXISTE = true;
    const QString orders = "Troca - FATURPED - Cadastro de Pedidos de Vendas";
    const QString areas = "Criação - CONTAARE - Tabela de Áreas de atuação", nothing = "NÃO EXISTEM TROCAS";
    for (const auto& [choice, message] : {std::pair(orders, orders),
                                          {orders, nothing},
                                          {areas, areas},
                                          {areas, nothing},
                                          {"Emissão de Cheques", nothing}}) {
        user.inForm("TFRMZNOPCAOcomTREE", [this, choice] {
            user.choose("TREOPCOES", choice);
            user.press("BTNOK");
        });
        user.answer(message);
    }
    user.inForm("TFRMZNOPCAOcomTREE", [&] { user.press("BTNCANCELA"); });
    DBCLOSEGERAL();
    TtrcverPENDENTES::CONVERSOES_PENDENTES();
    company.open({"FATURPED", "CONTAARE"});
    EXPECT_TRUE(DMFATURA.TBFATURPED.seek(4));
    EXPECT_EQ(DMFATURA.TBFATURPED.recordNumber(), 2u);
}

TEST_F(VersionChange, TheEntryOpensTheOldestCompany) {
    company.makeOldest();
    company.create({"CONTAMUN"});
    company.set("FATURINS", {{"FLAG_FAT", StartInstallation::flags("SNSS")}});
    company.put("FATURPED", {{"NUMPED", 7}});
    DBCLOSEGERAL();
    user.inForm("TFRMTROCAVERSAO", [&] {
        user.picture("version_change");
        user.press("BTNOK");
    });
    user.answer("A troca de versão foi concluída com sucesso.");
    user.answer(
        "Os arquivos abaixo não foram reorganizados");  // those without steps, which this company lacks
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.key(Qt::Key_Escape); });  // of the tax burden
    PRO_ENTRADA(oriMUDANCAdeEMPRESA);
    EXPECT_EQ(company.version(), znGERAL.KVERSAOemUSOdoEXECUTAVEL_4());
    company.open({"FATURPED"});
    EXPECT_TRUE(DMFATURA.TBFATURPED.seek(7));
}

TEST(DueWork, IsDoneByTheNextEntryOnce) {
    TestUser user;
    StartInstallation installation;
    noteAsDue(DueWork::TaxBurdenReload);
    noteAsDue(DueWork::IndexRebuild);
    user.answer("Os arquivos abaixo não foram reorganizados");  // which this small company lacks
    installation.create({"ESTOQCLF", "LIVROSER"});
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.key(Qt::Key_Escape); });  // of the tax burden
    for (int entry = 0; entry < 2; ++entry) PRO_ENTRADA(oriMUDANCAdeEMPRESA);
}

}  // namespace
