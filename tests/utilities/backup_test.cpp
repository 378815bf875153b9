#include "utilities/backup/backup.h"

#include <sys/time.h>
#include <sys/wait.h>
#include <QKeyEvent>
#include <csignal>

#include "framework/tables/opening.h"
#include "platform/files/stored_path.h"
#include "platform/net/test_server.h"
#include "platform/tables/change_group.h"
#include "platform/tables/table_sync.h"
#include "support/failing_disk.h"
#include "support/full_disk.h"
#include "support/resolute_user.h"
#include "utilities/backup/backup_set.h"
#include "utilities/backup/file_download.h"
#include "utilities/backup/folder_swap.h"
#include "utilities/backup/version_update.h"
#include "utilities/tool_company.h"

namespace {

const QString kFolder = "C:\\ZUNOBACK\\DADOS\\EMP01";

QMap<QString, QByteArray> contentOf(const QString& folder) {
    QMap<QString, QByteArray> content;
    for (const QString& name : filesIn(folder)) content[name] = *files::readFile(folder + "\\" + name);
    return content;
}

class Backup : public ToolTest {
  protected:
    Backup() {
        addCity("SANTOS");
        user.inForm("TFRMZNBACRECBACKUP", [this] { user.press("BTNOK"); });
        user.answer("NÃO FOI LOCALIZADA NO DISCO", "Sim");
        user.answer("Back Up concluído com sucesso.");
        ZNBACREC_BACKUP(true);
        addCity("VOTUPORANGA");
    }

    static void addCity(const char* name) {
        Installation::add("CONTAMUN", {{"CIDADEMUN", name}, {"ESTADOMUN", "SP"}});
    }

    void confirmRestore() {
        typePassword();
        user.answer("Recuperação dos Arquivos", "Sim");
    }
    void restore(const QStringList& messages, const QList<std::pair<QString, QString>>& questions = {}) {
        znGERAL.CODIGOUSU = "JOAO";
        confirmRestore();
        user.inForm("TFRMZNBACRECRESTORE", [this] { user.press("BTNOK"); });
        for (const auto& [question, button] : questions) user.answer(question, button);
        for (const QString& message : messages) user.answer(message);
        EXPECT_THROW(ZNBACREC_RESTORE(opcCOM_CONFIRMACAO), ProgramEnded);
    }
    // As the program offers it when its tables can't be used.
    void restoreWithoutLogin() {
        user.inForm("TFRMZNBACRECRESTORE", [this] {
            user.choosePath(kFolder);
            user.press("BTNOPENDIR");
            user.answer("Recuperação concluída com sucesso");
            user.press("BTNOK");
        });
        EXPECT_THROW(ZNBACREC_RESTORE(opcSEM_CONFIRMACAO), ProgramEnded);
    }
    void expectRefusedRestore(const QString& reason) {
        restore({reason, "não foi concluída satisfatoriamente"});
        EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), "SANTOS|VOTUPORANGA");
        EXPECT_EQ(column("ZUNOPUSU", "FLAG_USU").count('S'), 0);
    }
};

TEST_F(Backup, NamesTheFoldersWhoseTablesItLacks) {
    const QString shared = "C:\\DADOS\\EMP02\\CONTAFOR.DBF";
    ASSERT_TRUE(files::makeFolder("C:\\DADOS\\EMP02") && files::writeFile(shared, "DBF"));
    PREPENDENTRADA(DMCONTAS.TBCONTAFOR, shared);
    user.inForm("TFRMZNBACRECBACKUP", [this] { user.press("BTNOK"); });
    user.answer("A QUE PERTENCEM:\nC:\\DADOS\\EMP02");
    ZNBACREC_BACKUP(true);
}

TEST_F(Backup, WritesItsFilesBetweenTwoControlTables) {
    const QString data = "C:\\DADOS\\EMP02", target = "C:\\COPIA";
    ASSERT_TRUE(files::makeFolder(data) && files::makeFolder(target));
    for (const char* name :
         {"X.INI", "B.ADI", "b.adt", "A.CDX", "A.DBF", "A.FPT", "NOTA.XML", "ZUNOHEAD.DBF"})
        ASSERT_TRUE(files::writeFile(data + "\\" + name, name));
    QStringList order;
    EXPECT_EQ(writeBackup(data, filesToBackUp(data), target,
                          [&](const QString& name) { order << nameInBackup(name); }),
              "");
    EXPECT_EQ(order.join(' '), "ZUNOHEAD.D01 A.D01 A.F01 A.C01 B.A01 B.X01 X.I01 ZUNOBACK.D01");
    EXPECT_TRUE(contentOf(target)["ZUNOHEAD.D01"].contains(
        "15/03/25MARIA     FATURINSC:\\DADOS\\EMP02                  8   "));
    EXPECT_EQ(restoredName("A.B.N01"), "A.B.CDX");
}

// As a copy from a pen drive leaves them on a Linux disk.
TEST_F(Backup, TakesAFileOnceThatAlsoStandsThereInSmallLetters) {
    const QString cities = files::hostPath("CONTAMUN.DBF");
    ASSERT_TRUE(QFile::copy(cities, QFileInfo(cities).path() + "/contamun.dbf"));
    user.inForm("TFRMZNBACRECBACKUP", [this] { user.press("BTNOK"); });
    user.answer("Back Up concluído com sucesso.");
    ZNBACREC_BACKUP(true);
    addCity("UBATUBA");
    restore({"Recuperação concluída com sucesso"});
    EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), "SANTOS|VOTUPORANGA");
}

TEST_F(Backup, EscStopsItWithinAFile) {
    ASSERT_TRUE(files::makeFolder("C:\\COPIA") && files::writeFile("GRANDE.INI", QByteArray(2'000'000, 'x')));
    QWidget window;
    const auto pressEsc = [&](const QString&) {
        qApp->postEvent(&window, new QKeyEvent(QEvent::KeyPress, Qt::Key_Escape, {}));
    };
    EXPECT_EQ(writeBackup(znGERAL.KDIR_EMPRESAATUAL, {"GRANDE.INI"}, "C:\\COPIA", pressEsc),
              "O BACKUP FOI INTERROMPIDO PELO USUÁRIO.");
    EXPECT_TRUE(filesIn("C:\\COPIA").isEmpty());
}

TEST_F(Backup, ComesBackWithItsIndexesAndWithoutBlockedUsers) {
    EXPECT_EQ(column("EMPREINS", "DTULTBACK") + column("EMPREINS", "LOCALBACK"), "15/03/2025" + kFolder);
    EXPECT_EQ(column("ZUNOPUSU", "FLAG_USU").count('S'), 0);
    restore({"Recuperação concluída com sucesso"});
    EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), "SANTOS");
    EXPECT_EQ(column("EMPREINS", "DTULTREC"), "15/03/2025");
    EXPECT_EQ(column("ZUNOPUSU", "FLAG_USU").count('S'), 0);
    EXPECT_TRUE(files::readFile("TROCA.ANT\\CONTAMUN.DBF")->contains("VOTUPORANGA"));
    EXPECT_FALSE(files::fileExists("ZUNOHEAD.DBF"));
}

TEST_F(Backup, ServesACompanyThatNobodyCanEnter) {
    for (const QString& name : filesIn(".")) files::removeFile(name);
    znGERAL.CODIGOUSU = KUSUARIO_SEM_LOGIN;
    restoreWithoutLogin();
    EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), "SANTOS");
    EXPECT_EQ(column("ZUNOPUSU", "FLAG_USU").count('S'), 0);
}

TEST_F(Backup, IsRefusedWhenOneOfItsFilesIsMissingOrDamaged) {
    const auto whole = contentOf(kFolder);
    const std::pair<QString, QString> losses[] = {
        {"CONTAMUN.C01", "INCOMPLETO"}, {"ZUNOHEAD.D01", "INCOMPLETO"}, {"ZUNOBACK.D01", "não corresponde"}};
    for (const auto& [name, reason] : losses) {
        files::removeFile(kFolder + "\\" + name);
        expectRefusedRestore(reason);
        ASSERT_TRUE(files::writeFile(kFolder + "\\" + name, whole[name]));
    }
    ASSERT_TRUE(files::writeFile(kFolder + "\\CONTAMUN.D01",
                                 QByteArray(whole["CONTAMUN.D01"]).replace("SANTOS", "SANTAS")));
    expectRefusedRestore("não confere");
}

TEST_F(Backup, OfAnotherCompanyIsNeitherReplacedNorRestoredUnasked) {
    const QString other = "C:\\DADOS\\EMP02";
    ASSERT_TRUE(files::makeFolder(other) && files::removeTree(kFolder) && files::makeFolder(kFolder));
    for (const QString& name : filesIn(".")) ASSERT_TRUE(files::copyFile(name, other + "\\" + name));
    ASSERT_EQ(writeBackup(other, filesToBackUp(other), kFolder, [](const QString&) {}), "");
    const auto ofOther = contentOf(kFolder);
    addCity("SOROCABA");
    user.inForm("TFRMZNBACRECBACKUP", [this] {
        user.answer("Pasta de origem: C:\\DADOS\\EMP02", "Não");
        user.press("BTNOK");
    });
    ZNBACREC_BACKUP(true);
    EXPECT_TRUE(contentOf(kFolder) == ofOther);

    for (const auto& [answer, result, cities] :
         {std::tuple{"Não", "não foi concluída", "SANTOS|SOROCABA|VOTUPORANGA"},
          {"Sim", "concluída com sucesso", "SANTOS|VOTUPORANGA"}}) {
        restore({result}, {{"confere com a Pasta atual", answer}});
        EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), cities);
    }
}

TEST_F(Backup, LeavesCompaniesAndUsersAsTheyAreToday) {
    company.create({"ZUNOEMPR"});
    company.addUser("RITA", "NOVA");
    for (const char* name : {"MATRIZ", "FILIAL"}) Installation::add("ZUNOEMPR", {{"EMPNOME", name}});
    restore({"Recuperação concluída com sucesso"});
    EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), "SANTOS");
    EXPECT_EQ(column("ZUNOEMPR", "EMPNOME"), "FILIAL|MATRIZ");
    EXPECT_THAT(column("ZUNOPUSU", "CODUSU").toStdString(), testing::HasSubstr("RITA"));

    ASSERT_TRUE(files::writeFile("ZUNOPUSU.DBF", "lixo"));
    restoreWithoutLogin();
    EXPECT_EQ(column("ZUNOPUSU", "CODUSU"), "ANA|MARIA|JOAO");
    EXPECT_EQ(column("ZUNOEMPR", "EMPNOME"), "FILIAL|MATRIZ");
}

// One that was opened after the user had been told that nobody has any.
TEST_F(Backup, ASwapIsCalledOffWhenAStationHasOneOfTheTables) {
    const FolderSwap swap(znGERAL.KDIR_EMPRESAATUAL, FolderSwap::SameTables);
    ASSERT_TRUE(swap.begin());
    ASSERT_EQ(unpackBackup(kFolder, *readBackupLabel(kFolder), swap.newFolder(), [](const QString&) {}), "");
    {
        Installation::Station other([](Installation::Station& station) {
            Table cities("CONTAMUN.DBF");
            EXPECT_TRUE(cities.open());
            station.ready();
            station.stay();
            cities.append();
            cities.set("CIDADEMUN", "SOROCABA");
            cities.post();
        });
        EXPECT_FALSE(swap.commit());
    }
    EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), "SANTOS|SOROCABA|VOTUPORANGA");
}

TEST_F(Backup, OfTablesThatOthersWorkWithIsNotRestoredUnasked) {
    hooks.companiesWithOurTables = [] { return QStringList{"FILIAL"}; };
    restore({"não foi concluída"},
            {{"ACOMPANHAM OS PEDIDOS", "Não"}, {"VOLTARÃO À POSIÇÃO DO BACKUP PARA TODAS", "Não"}});
    EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), "SANTOS|VOTUPORANGA");
}

TEST_F(Backup, IsNotRestoredUnderOtherStations) {
    {
        const Installation::Station other([](Installation::Station& station) {
            Table cities("CONTAMUN.DBF");
            EXPECT_TRUE(cities.open());
            station.ready();
            station.stay();
        });
        expectRefusedRestore("ARQUIVO EM USO");
    }
    company.logIn("MARIA");
    Installation::change("ZUNOPUSU", {{"LOGINUSU", "S"}});
    confirmRestore();
    user.inForm("TFRMZNBACRECRESTORE", [this] {
        user.inForm("TFRMZUNOPUSULOGADO", [this] { user.press("BTNSAIDA"); });
        user.press("BTNOK");
        user.press("BTNSAIDA");
    });
    ZNBACREC_RESTORE(opcCOM_CONFIRMACAO);
}

TEST_F(Backup, IsNeverTakenWhileAnotherStationCanWrite) {
    const auto former = contentOf(kFolder);
    user.inForm("TFRMZNBACRECBACKUP", [this] {
        user.answer("Arquivo em uso: " + znGERAL.KDIR_EMPRESAATUAL + "\\CONTAMUN.DBF");
        user.answer("não foi concluído satisfatoriamente");
        const Installation::Station other([](Installation::Station& station) {
            Table cities("CONTAMUN.DBF");
            EXPECT_TRUE(cities.open());
            station.ready();
            station.stay();
        });
        user.press("BTNOK");
    });
    ZNBACREC_BACKUP(false);
    EXPECT_TRUE(contentOf(kFolder) == former);

    const TablesHeld held(znGERAL.KDIR_EMPRESAATUAL);
    EXPECT_EQ(held.inUse(), "");
    const Installation::Station other([](Installation::Station&) {
        Table cities("CONTAMUN.DBF");
        EXPECT_FALSE(cities.open());
    });
}

TEST_F(Backup, HasTheTablesThatOthersMadeWhileItsUserWasAsked) {
    struct SlowUser : ResoluteUser {
        int answer(QDialog& dialog) override {
            const auto* question = qobject_cast<QMessageBox*>(&dialog);
            if (!question || !question->text().contains("NÃO FOI LOCALIZADA NO DISCO"))
                return ResoluteUser::answer(dialog);
            EXPECT_TRUE(files::copyFile("CONTAMUN.DBF", "NOVA.DBF"));
            dialog.show();
            question->buttons().first()->click();
            return dialog.result();
        }
    } const clerk;
    ASSERT_TRUE(files::removeTree(kFolder));
    ZNBACREC_BACKUP(true);
    EXPECT_TRUE(contentOf(kFolder).contains("NOVA.D01"));
}

TEST_F(Backup, KeepsTheFormerOneOnAFullDisk) {
    const auto former = contentOf(kFolder);
    ASSERT_TRUE(files::writeFile("GRANDE.INI", QByteArray(2'000'000, 'x')));
    znGERAL.DATADIA = QDate(2025, 4, 1);
    user.inForm("TFRMZNBACRECBACKUP", [this] {
        user.answer("GRANDE.INI");
        user.answer("não foi concluído satisfatoriamente");
        const FullDisk full(1'000'000);
        user.press("BTNOK");
    });
    ZNBACREC_BACKUP(true);
    EXPECT_TRUE(contentOf(kFolder) == former);
    EXPECT_EQ(column("EMPREINS", "DTULTBACK"), "15/03/2025");
}

// From one write on, whichever it is. A swap of files that it has stopped is finished later.
TEST_F(Backup, OnAFailingDiskBackupAndRestoreAreWholeOrNotDone) {
    const int stride = qEnvironmentVariableIsSet("LONG_TESTS") ? 1 : 23;
    const auto failFrom = [](int first, const std::function<void()>& work) {
        finishTables();  // what the next event would bring to the disk
        const FailingDisk disk(first);
        try {
            work();
        } catch (const ProgramEnded&) {
        } catch (const TableError&) {
            // The program shows it, and goes on.
        }
        return disk.hasFailed();
    };
    bool hasFailed = true;
    for (int first = 1; hasFailed && !HasFailure(); first += stride) {
        SCOPED_TRACE(first);
        const auto former = contentOf(kFolder);
        const FolderSwap swap(kFolder, FolderSwap::AllFiles);
        const ResoluteUser clerk;
        hasFailed = failFrom(first, [] { ZNBACREC_BACKUP(true); });
        const bool mayBeNew = clerk.wasTold("concluído com sucesso") || swap.isPending();
        EXPECT_TRUE(swap.finish());
        const auto now = contentOf(kFolder);
        EXPECT_TRUE(mayBeNew ? now.keys() == former.keys() : now == former);
    }
    hasFailed = true;
    for (int first = 1; hasFailed && !HasFailure(); first += stride) {
        SCOPED_TRACE(first);
        addCity("SOROCABA");
        const QString before = column("CONTAMUN", "CIDADEMUN");
        const ResoluteUser clerk;
        hasFailed = failFrom(first, [] { ZNBACREC_RESTORE(opcSEM_CONFIRMACAO); });
        finishInterruptedRestore();
        const bool isRestored = clerk.wasTold("concluída com sucesso") || clerk.wasTold("concluída agora");
        EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), isRestored ? "SANTOS|VOTUPORANGA" : before);
    }
}

TEST_F(Backup, KeepsTheLastGoodCopyOfADamagedOrDeletedTable) {
    const auto former = contentOf(kFolder);
    const auto expectKept = [&] {
        user.inForm("TFRMZNBACRECBACKUP", [this] {
            user.answer("PERDIDOS NA PASTA DA EMPRESA: CONTAMUN.DBF", "Não");
            user.press("BTNOK");
        });
        ZNBACREC_BACKUP(true);
        EXPECT_TRUE(contentOf(kFolder) == former);
    };
    // The repair of the disk has emptied the last record.
    QByteArray cities = *files::readFile("CONTAMUN.DBF");
    cities.replace(cities.lastIndexOf("VOTUPORANGA") - 1, 100, QByteArray(100, '\0'));
    ASSERT_TRUE(files::writeFile("CONTAMUN.DBF", cities));
    expectKept();
    ASSERT_TRUE(files::writeFile("CONTAMUN.DBF", "lixo"));
    expectKept();
    ASSERT_TRUE(files::removeFile("CONTAMUN.DBF"));
    expectKept();
}

TEST_F(Backup, KeepsTheLastGoodCopyOfATableThatWasSaidToHaveLostItsEnd) {
    for (int city = 0; city < 20; ++city) addCity("ILHABELA");
    QFile cities(files::hostPath("CONTAMUN.DBF"));
    ASSERT_TRUE(cities.resize(cities.size() / 2));
    user.answer("CONTAMUN.DBF\nESTE ARQUIVO PERDEU");
    EXPECT_TRUE(OpenTables(DMCONTAS.TBCONTAMUN));
    const auto former = contentOf(kFolder);
    // A pen drive has nothing to keep, neither now nor the next evening. That changes nothing for the usual
    // folder.
    for (const bool isNew : {true, false}) {
        user.inForm("TFRMZNBACRECBACKUP", [&] {
            user.type("TXTLOCALBACK", "C:\\PENDRIVE\\EMP01");
            if (isNew) user.answer("NÃO FOI LOCALIZADA NO DISCO", "Sim");
            user.answer("Back Up concluído com sucesso.");
            user.press("BTNOK");
        });
        ZNBACREC_BACKUP(true);
    }
    for (const char* evening : {"Não", "Não", "Sim"}) {
        user.inForm("TFRMZNBACRECBACKUP", [&] {
            user.type("TXTLOCALBACK", kFolder);
            user.answer("Confirma a Limpeza", "Sim");
            user.answer("PERDIDOS NA PASTA DA EMPRESA: CONTAMUN.DBF", evening);
            if (evening == QString("Sim")) user.answer("Back Up concluído com sucesso.");
            user.press("BTNOK");
        });
        ZNBACREC_BACKUP(true);
        EXPECT_EQ(contentOf(kFolder) == former, evening == QString("Não"));
    }
    user.inForm("TFRMZNBACRECBACKUP", [this] { user.press("BTNOK"); });
    user.answer("Back Up concluído com sucesso.");
    ZNBACREC_BACKUP(true);
}

TEST_F(Backup, ADeadStationsTransactionIsNotRolledBackIntoTheRestoredTables) {
    const auto dieWhileChanging = [](const Installation::Values& values) {
        const Installation::Station dying([&](Installation::Station&) {
            const ChangeGroup unfinished;
            Table& records = DMCONTAS.TBCONTAMUN;
            openWithAnyIndex(records);
            Installation::change(records, values);
            std::_Exit(0);
        });
    };
    Installation::change("CONTAMUN", {{"CIDADEMUN", "SOROCABA"}});
    dieWhileChanging({{"CIDADEMUN", "SUZANO"}});
    ASSERT_TRUE(files::writeFile("CONTAMUN.DBF", "lixo"));
    restore({"Recuperação concluída com sucesso"});
    // Whoever cleans up after the next dead station takes all the undo files that he finds.
    EXPECT_EQ(files::list("undo\\*"), QStringList());
    dieWhileChanging({{"ESTADOMUN", "RJ"}});
    EXPECT_EQ(column("CONTAMUN", "CIDADEMUN") + column("CONTAMUN", "ESTADOMUN"), "SANTOSSP");
}

TEST_F(Backup, NeverGoesToAFolderOfTheSystem) {
    user.inForm("TFRMZNBACRECBACKUP", [this] {
        for (const char* folder :
             {"C:\\DADOS\\EMP01", "C:\\DADOS", "C:\\dados\\emp01\\XML", "C:\\DADOS\\EMP02\\A", "A:"}) {
            user.type("TXTLOCALBACK", folder);
            user.answer("BACKUP");
            user.press("BTNOK");
        }
        user.press("BTNSAIDA");
    });
    ZNBACREC_BACKUP(false);
}

TEST_F(Backup, ASwapThatIsKilledLeavesOneWholeSet) {
    const QString folder = "C:\\TROCA";
    const FolderSwap swap(folder, FolderSwap::SameTables);
    const auto fill = [](const QString& target, int set) {
        files::makeFolder(target);
        for (int file = 0; file < 12; ++file) {
            QFile out(files::hostPath(target + QString("\\T%1.DBF").arg(file)));
            if (out.open(QIODevice::WriteOnly)) out.write(QByteArray::number(set));
        }
    };
    fill(folder, 0);
    for (int round = 1; round <= 25; ++round) {
        const pid_t station = fork();
        if (station == 0) {
            // The alarm kills it at another step in each round.
            const itimerval after{{}, {0, 400 * round}};
            setitimer(ITIMER_REAL, &after, nullptr);
            for (int set = 1000 * round; swap.begin(); ++set) {
                fill(swap.newFolder(), set);
                if (!swap.commit()) break;
            }
            _exit(1);
        }
        int status = 0;
        waitpid(station, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status) && swap.finish());
        const QList<QByteArray> contents = contentOf(folder).values();
        EXPECT_EQ(contents.count(contents.value(0)), 12);
    }
}

TEST_F(Backup, AnInterruptedRestoreIsCompletedAtTheNextStart) {
    ASSERT_TRUE(files::makeFolder("TROCA.PRO"));
    ASSERT_EQ(unpackBackup(kFolder, *readBackupLabel(kFolder), "TROCA.PRO", [](const QString&) {}), "");
    ASSERT_TRUE(files::makeFolder("TROCA.ANT") && files::moveFile("FATURINS.DBF", "TROCA.ANT\\FATURINS.DBF"));
    user.answer("foi concluída agora");
    finishInterruptedRestore();
    EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), "SANTOS");
    EXPECT_EQ(column("ZUNOPUSU", "FLAG_USU").count('S'), 0);
}

class VersionUpdate : public ToolTest {
  protected:
    ~VersionUpdate() override { setTrustedIssuers({}); }
};

TEST_F(VersionUpdate, KeepsOnlyAWholeModuleThatTheMakerHasSigned) {
    const TestCertificates certificates;
    const TestServer server("http", &certificates);
    setTrustedIssuers(files::storedPath(certificates.authority()));
    const auto openssl = [&](const QStringList& arguments) {
        QProcess process;
        process.start("openssl", arguments);
        process.waitForFinished();
        return process.readAllStandardOutput();
    };
    TiniTRATA settings(iniZUNOINST);
    settings.GRAVACAO_INI("ATUALIZACAO", "ENDERECO", QString("https://127.0.0.1:%1").arg(server.port()));
    znGERAL.KVERSAOatualSITE_7 = "9.99.99";
    user.answer("Solicite a chave à ZUNO SOFTWARE");
    ZN_ATUALIZAVERSAO();
    settings.GRAVACAO_INI(
        "ATUALIZACAO", "CHAVEPUBLICA",
        openssl({"pkey", "-in", certificates.serverKey(), "-pubout", "-outform", "DER"}).toBase64());
    const QString onServer = server.folder() + "/mudaver/ZnFATURA99999.exe",
                  module = files::storedPath(onServer);
    ASSERT_TRUE(files::makeFolder(module.section('\\', 0, -2)) &&
                files::writeFile(module, QByteArray(10'240'000, 'm')));
    openssl({"dgst", "-sha256", "-sign", certificates.serverKey(), "-out", onServer + ".sig", onServer});

    const QString target = "C:\\ZUNO_TROCA_VERSAO\\ZnFATURA99999.exe";
    user.inForm("TFRMZNATUALIZAVERSAO", [&] {
        user.answer("baixado com sucesso");
        user.press("BtnBaixar");
        EXPECT_EQ(user.text("LabAndamento"), "10.000 de 10.000 KB");
        EXPECT_EQ(files::fileSize(target), 10'240'000);
        for (const auto& [size, reason] :
             {std::pair{9'000'000, "assinatura"}, {7'999'999, "Tamanho baixado: 7999999"}}) {
            EXPECT_TRUE(files::writeFile(module, QByteArray(size, 'm')));
            user.answer(reason);
            user.press("BtnBaixar");
            EXPECT_FALSE(files::fileExists(target));
        }
        user.press("BtnCancelar");
    });
    ZN_ATUALIZAVERSAO();
    EXPECT_EQ(GetNetFile(QString("https://127.0.0.1:%1/missing").arg(server.port())).error, deOpenURL);
    EXPECT_EQ(GetNetFile("http://127.0.0.1/modulo").error, deInvalidURL);
}

TEST_F(VersionUpdate, OffersNothingThatIsNotNewer) {
    for (const auto& [latest, message] : {std::pair{znGERAL.KVERSAOemUSOdoEXECUTAVEL_7, "já está atualizada"},
                                          {"", "identificar"},
                                          {"6.80.02", "mais atualizada"}}) {
        znGERAL.KVERSAOatualSITE_7 = latest;
        user.answer(message);
        ZN_ATUALIZAVERSAO();
    }
}

}  // namespace
