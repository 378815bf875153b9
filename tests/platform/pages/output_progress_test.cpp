#include "platform/pages/output_progress.h"

#include <QApplication>
#include <QDir>
#include <QPrinter>
#include <QProgressDialog>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/pages/page_document.h"
#include "platform/pages/preview_window.h"
#include "support/full_disk.h"
#include "support/paths.h"
#include "support/ui/test_user.h"

namespace {

class LongOutput : public testing::Test {
  protected:
    LongOutput() {
        files::useInstallation(testOutputFolder());
        for (int i = 1; i <= 60; ++i) document.addPage().write(1, 1, "folha " + QString::number(i));
        EXPECT_TRUE(files::writeFile(path, "anterior"));
    }

    // The timer fires whenever the output lets the windows work.
    void atPage20(const std::function<void(QProgressDialog&)>& act) {
        timer.disconnect();
        timer.callOnTimeout([act] {
            auto* window = qobject_cast<QProgressDialog*>(QApplication::activeModalWidget());
            if (window && window->labelText() == "Página 20 de 60") act(*window);
        });
        timer.start(0);
    }
    QStringList filesLeft() const { return QDir(folder.path()).entryList(QDir::Files | QDir::Hidden); }

    QTemporaryDir folder;
    const QString path = "Z:" + folder.filePath("LISTA.PDF").replace('/', '\\');
    PageDocument document{"Lista"};
    TestUser user;
    QTimer timer;
};

TEST_F(LongOutput, AStoppedSaveLeavesTheFormerFile) {
    const std::function<void(QProgressDialog&)> stops[] = {
        [](QProgressDialog& window) { window.findChild<QPushButton*>()->click(); },
        [](QProgressDialog& window) { QTest::keyClick(&window, Qt::Key_Escape); },
        [](QProgressDialog& window) { window.close(); }};
    for (const auto& stop : stops) {
        atPage20(stop);
        user.inForm("preview", [&] {
            user.choosePath(path);
            user.answer("Gravação interrompida.");
            user.press("savePdf");
            user.press("close");
        });
        showPreview(document, {.saved = [](const QString&) { ADD_FAILURE() << "reported as saved"; }});
        EXPECT_EQ(files::readFile(path), QByteArray("anterior"));
        EXPECT_EQ(filesLeft().size(), 1);
    }
}

TEST_F(LongOutput, AFullDiskIsAFailureAndLeavesTheFormerFile) {
    const QString whole = "C:\\INTEIRO.PDF";
    ASSERT_EQ(writePdfWithProgress(document, whole), OutputResult::Done);
    // In the middle, and with the very last bytes.
    for (const qint64 room : {qint64(4000), files::fileSize(whole) - 20}) {
        const FullDisk full(room);
        EXPECT_EQ(writePdfWithProgress(document, path), OutputResult::Failed);
        EXPECT_TRUE(files::readFile(path) == QByteArray("anterior"));
        EXPECT_EQ(filesLeft().size(), 1);
    }
}

TEST_F(LongOutput, PrintingCanBeStopped) {
    QPrinter printer;
    printer.setOutputFileName(folder.filePath("IMPRESSO.PDF"));
    atPage20([](QProgressDialog& window) { window.findChild<QPushButton*>()->click(); });
    user.answer("Impressão interrompida.");
    EXPECT_EQ(printWithProgress(document, printer), OutputResult::Stopped);
    EXPECT_FALSE(filesLeft().contains("IMPRESSO.PDF"));
}

}  // namespace
