#include "platform/files/ini_file.h"

#include <sys/wait.h>
#include <unistd.h>

#include <QTemporaryDir>

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

namespace {

class IniFiles : public testing::Test {
  protected:
    IniFiles() { files::useInstallation(home.path()); }

    QTemporaryDir home;
    IniFile ini{"C:\\EMPREINI.INI"};
};

TEST_F(IniFiles, ChangeOneLineAndKeepTheRest) {
    ASSERT_TRUE(files::writeFile(
        "C:\\EMPREINI.INI",
        "; nota\r\n[ServidorEmail]\r\nHost = smtp.a.br \r\n;Host=x\r\n\r\n[CONEXAO]\r\nX=\"a=b \"\r\n"));
    EXPECT_EQ(ini.value("SERVIDOREMAIL", "HOST"), "smtp.a.br");
    EXPECT_EQ(ini.value("conexao", "x"), "a=b ");
    EXPECT_EQ(ini.value("CONEXAO", "HOST", "padrão"), "padrão");

    EXPECT_TRUE(ini.setValue("SERVIDOREMAIL", "HOST", "smtp.b.br"));
    EXPECT_TRUE(ini.setValue("SERVIDOREMAIL", "EMPRESA", "São José\r\n[X]"));
    EXPECT_TRUE(ini.setValue("NOVA", "VAZIO", ""));
    EXPECT_EQ(files::readFile("C:\\EMPREINI.INI"),
              "; nota\r\n[ServidorEmail]\r\nHOST=smtp.b.br\r\n;Host=x\r\nEMPRESA=S\xE3o Jos\xE9 "
              "[X]\r\n\r\n[CONEXAO]\r\n"
              "X=\"a=b \"\r\n\r\n[NOVA]\r\nVAZIO=\r\n");
    EXPECT_EQ(ini.value("NOVA", "VAZIO", "padrão"), "");
}

TEST_F(IniFiles, GiveBackWhatWasWritten) {
    for (const QString value : {" com brancos ", "\"entre aspas\"", "'", "a;b=c", "C:\\DADOS\\"}) {
        ASSERT_TRUE(ini.setValue("A", "B", value));
        EXPECT_EQ(ini.value("A", "B"), value);
    }
    EXPECT_FALSE(IniFile("C:\\NADA\\A.INI").setValue("A", "B", "c"));
}

TEST_F(IniFiles, KeepTheChangesOfAllStations) {
    const int stations = 4;
    const int changes = 25;
    for (int station = 0; station < stations; ++station) {
        if (fork() != 0) continue;
        bool good = true;
        for (int i = 0; i < changes; ++i)
            good =
                good && ini.setValue("ARQUIVOS", QString("E%1N%2").arg(station).arg(i), QString::number(i));
        _exit(good ? 0 : 1);
    }
    for (int station = 0; station < stations; ++station) {
        int status = 0;
        wait(&status);
        EXPECT_EQ(status, 0);
    }
    for (int station = 0; station < stations; ++station)
        for (int i = 0; i < changes; ++i)
            EXPECT_EQ(ini.value("ARQUIVOS", QString("e%1n%2").arg(station).arg(i)), QString::number(i));
}

}  // namespace
