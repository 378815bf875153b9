#include "platform/files/file_operations.h"

#include <QTemporaryDir>

#include "platform/files/stored_path.h"
#include "support/full_disk.h"

namespace {

class FileOperations : public testing::Test {
  protected:
    FileOperations() { files::useInstallation(home.path()); }

    QTemporaryDir home;
};

TEST_F(FileOperations, ListByWildcards) {
    for (const char* name : {"b.dbf", "A.DBF", "LEIAME", "NOTA01.XML", "NOTA1.XML"})
        ASSERT_TRUE(files::writeFile(QString("C:\\") + name, "x"));
    ASSERT_TRUE(files::makeFolder("C:\\EMP01"));

    const std::map<QString, QStringList> lists{{"C:\\*.DBF", {"A.DBF", "b.dbf"}},
                                               {"C:*.dbf", {"A.DBF", "b.dbf"}},
                                               {"*.", {"EMP01", "LEIAME"}},
                                               {"\\NOTA??.XML", {"NOTA01.XML"}},
                                               {"LEIAME.*", {"LEIAME"}},
                                               {"C:\\EMP01\\*", {}},
                                               {"C:\\NADA\\*", {}},
                                               {"[AB].DBF", {}}};
    for (const auto& [pattern, names] : lists)
        EXPECT_EQ(files::list(pattern), names) << pattern.toStdString();
    EXPECT_EQ(files::list("C:\\*.*").size(), 6);
    EXPECT_EQ(files::list("C:\\*", files::Entries::Folders), QStringList("EMP01"));
}

TEST_F(FileOperations, ANameOfTheHostThatWouldBeAWayOutOfItsFolderIsNoName) {
    ASSERT_TRUE(files::makeFolder("C:\\KIT") && files::writeFile("C:\\KIT\\A.TXT", "a"));
    QFile trap(files::hostPath("C:\\KIT") + "/..\\..\\X.TXT");
    ASSERT_TRUE(trap.open(QIODevice::WriteOnly));
    EXPECT_EQ(files::list("C:\\KIT\\*"), QStringList("A.TXT"));
}

TEST_F(FileOperations, RenameNeverReplacesAndMoveDoes) {
    ASSERT_TRUE(files::writeFile("C:\\A.TXT", "a") && files::writeFile("C:\\B.TXT", "b"));
    EXPECT_FALSE(files::renameFile("C:\\A.TXT", "C:\\b.txt"));
    EXPECT_EQ(files::readFile("C:\\B.TXT"), "b");
    EXPECT_TRUE(files::renameFile("C:\\A.TXT", "C:\\a.txt"));
    EXPECT_EQ(files::list("C:\\*"), QStringList({"a.txt", "B.TXT"}));
    EXPECT_TRUE(files::moveFile("C:\\A.TXT", "C:\\B.TXT"));
    EXPECT_EQ(files::readFile("C:\\B.TXT"), "a");
    EXPECT_FALSE(files::fileExists("C:\\A.TXT"));
    EXPECT_FALSE(files::moveFile("C:\\A.TXT", "C:\\B.TXT"));
}

TEST_F(FileOperations, CopyKeepsContentAndTime) {
    ASSERT_TRUE(files::writeFile("C:\\A.TXT", QByteArray(3 << 20, 'a')) &&
                files::writeFile("C:\\B.TXT", "b"));
    QFile source(files::hostPath("C:\\A.TXT"));
    const QDateTime past(QDate(2020, 2, 3), QTime(4, 5, 6));
    ASSERT_TRUE(source.open(QIODevice::ReadWrite) &&
                source.setFileTime(past, QFileDevice::FileModificationTime));

    EXPECT_TRUE(files::copyFile("C:\\A.TXT", "C:\\B.TXT"));
    EXPECT_EQ(files::fileSize("C:\\B.TXT"), 3 << 20);
    EXPECT_EQ(files::fileTime("C:\\B.TXT"), past);
    EXPECT_TRUE(files::copyFile("C:\\A.TXT", "C:\\a.txt"));
    EXPECT_EQ(files::fileSize("C:\\A.TXT"), 3 << 20);
    EXPECT_FALSE(files::copyFile("C:\\NADA.TXT", "C:\\B.TXT"));
    EXPECT_EQ(files::fileSize("C:\\B.TXT"), 3 << 20);
}

TEST_F(FileOperations, AFullDiskIsAnErrorAndKeepsTheOldFile) {
    ASSERT_TRUE(files::writeFile("C:\\A.TXT", "antigo") &&
                files::writeFile("C:\\GRANDE.TXT", QByteArray(100000, 'g')));
    {
        const FullDisk disk(5000);
        EXPECT_FALSE(files::writeFile("C:\\A.TXT", QByteArray(6000, 'n')));
        EXPECT_FALSE(files::copyFile("C:\\GRANDE.TXT", "C:\\A.TXT"));
    }
    EXPECT_EQ(files::readFile("C:\\A.TXT"), "antigo");
    EXPECT_EQ(files::list("C:\\*").size(), 2);
}

TEST_F(FileOperations, RemovingWhatIsNotThereSucceeds) {
    ASSERT_TRUE(files::makeFolder("C:\\EMP01\\XML") && files::writeFile("C:\\EMP01\\A.TXT", "a"));
    EXPECT_TRUE(files::removeFile("C:\\NADA.TXT"));
    EXPECT_TRUE(files::removeFile("C:\\EMP01"));
    EXPECT_TRUE(files::removeFolder("C:\\NADA"));
    EXPECT_TRUE(files::removeFolder("C:\\EMP01\\xml"));
    EXPECT_FALSE(files::removeFolder("C:\\EMP01"));
    EXPECT_EQ(files::fileSize("C:\\EMP01"), -1);
    EXPECT_TRUE(files::removeFile("C:\\EMP01\\a.txt") && files::removeFolder("C:\\EMP01"));
}

TEST_F(FileOperations, TemporaryPathsAreNew) {
    const QString first = files::temporaryPath("C:\\", "TABAUX", ".DBF");
    EXPECT_TRUE(first.startsWith("C:\\TABAUX") && first.endsWith(".DBF"));
    EXPECT_NE(first, files::temporaryPath("C:\\", "TABAUX", ".DBF"));
}

}  // namespace
