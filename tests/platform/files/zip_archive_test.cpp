#include "platform/files/zip_archive.h"

#include <QProcess>
#include <QTemporaryDir>

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

TEST(ZipArchive, HoldsTheFilesWithoutTheirFolders) {
    const QTemporaryDir home;
    files::useInstallation(home.path());
    ASSERT_TRUE(files::makeFolder("C:\\XML") && files::writeFile("C:\\XML\\Ação.XML", "<a/>") &&
                files::writeFile("C:\\B.XML", QByteArray(100000, 'b')));

    EXPECT_TRUE(files::writeZip("C:\\NFE.ZIP", {"C:\\XML\\Ação.XML", "C:\\B.XML"}));
    EXPECT_FALSE(files::writeZip("C:\\NFE.ZIP", {"C:\\B.XML", "C:\\NADA.XML"}));
    EXPECT_FALSE(files::writeZip("C:\\NFE.ZIP", {"C:\\B.XML", "C:\\B.XML"}));
    EXPECT_FALSE(files::writeZip("C:\\NADA\\NFE.ZIP", {"C:\\B.XML"}));

    QProcess python;
    python.start("/usr/bin/python3", {"-c",
                                      "import sys, zipfile; z = zipfile.ZipFile(sys.argv[1]); z.testzip()\n"
                                      "for i in z.infolist(): print(i.filename, i.file_size)",
                                      files::hostPath("C:\\NFE.ZIP")});
    ASSERT_TRUE(python.waitForFinished());
    EXPECT_EQ(python.readAllStandardOutput(), "Ação.XML 4\nB.XML 100000\n");
}
