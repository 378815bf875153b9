#include "platform/files/stored_path.h"

#include <QTemporaryDir>

#include "platform/files/file_operations.h"

namespace {

// Each test works in an installation of its own.
class StoredPaths : public testing::Test {
  protected:
    StoredPaths() { files::useInstallation(home.path()); }

    QString onDriveC(const QString& name) const { return home.path() + "/drive_c/" + name; }

    QTemporaryDir home;
};

TEST_F(StoredPaths, AreTakenFromTheCurrentFolderAndStayOnTheirDrive) {
    ASSERT_TRUE(files::makeFolder("C:\\DADOS\\EMP01"));
    ASSERT_TRUE(files::setCurrentFolder("c:/dados/emp01/"));
    EXPECT_FALSE(files::setCurrentFolder("C:\\NADA"));

    const std::map<QString, QString> wholePaths{{"NOTA.XML", "C:\\dados\\emp01\\NOTA.XML"},
                                                {"\\NOTA.XML", "C:\\NOTA.XML"},
                                                {"..\\NOTA.XML", "C:\\dados\\NOTA.XML"},
                                                {"C:\\..\\..\\etc", "C:\\etc"},
                                                {"c:NOTA.XML", "C:\\dados\\emp01\\NOTA.XML"},
                                                {"Z:NOTA.XML", "Z:\\NOTA.XML"},
                                                {"C:\\A \\B. ", "C:\\A\\B"},
                                                {"\\\\srv\\dados\\..\\x", "\\\\SRV\\DADOS\\x"},
                                                {"\\\\SRV", ""},
                                                {"", ""}};
    for (const auto& [path, whole] : wholePaths)
        EXPECT_EQ(files::absolutePath(path), whole) << path.toStdString();
}

TEST_F(StoredPaths, FindNamesWithoutRegardToCase) {
    ASSERT_TRUE(QDir().mkpath(onDriveC("Empresa/Imagens")));
    ASSERT_TRUE(files::writeFile("C:\\EMPRESA\\IMAGENS\\Ação.txt", "x"));
    EXPECT_TRUE(QFile::exists(onDriveC("Empresa/Imagens/Ação.txt")));
    EXPECT_TRUE(files::fileExists("c:\\empresa\\imagens\\AÇÃO.TXT"));
    EXPECT_EQ(files::hostPath("C:\\EMPRESA\\IMAGENS\\NOVA\\X.BMP"), onDriveC("Empresa/Imagens/NOVA/X.BMP"));
}

TEST_F(StoredPaths, ReachSharesNamedInTheInstallation) {
    QFile settings(home.filePath("drives.conf"));
    ASSERT_TRUE(settings.open(QIODevice::WriteOnly));
    settings.write("# the server\n\\\\Servidor\\Dados = rede\nF: = /srv/f\n");
    settings.close();
    files::useInstallation(home.path());

    EXPECT_EQ(files::hostPath("\\\\SERVIDOR\\DADOS\\A.DBF"), home.filePath("rede/A.DBF"));
    EXPECT_EQ(files::hostPath("F:\\A.DBF"), "/srv/f/A.DBF");
    EXPECT_EQ(files::hostPath("G:\\A.DBF"), "");
    EXPECT_FALSE(files::writeFile("G:\\A.DBF", "x"));
    EXPECT_EQ(files::storedPath(home.filePath("rede/a.dbf")), "\\\\SERVIDOR\\DADOS\\a.dbf");
    EXPECT_EQ(files::storedPath(onDriveC("a.dbf")), "C:\\a.dbf");
    EXPECT_EQ(files::storedPath("/media/usb/a.dbf"), "Z:\\media\\usb\\a.dbf");
}

}  // namespace
