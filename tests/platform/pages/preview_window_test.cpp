#include "platform/pages/preview_window.h"

#include <QAbstractScrollArea>
#include <QRadioButton>
#include <QScrollBar>
#include <QSpinBox>

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/pages/page_document.h"
#include "support/installed_printer.h"
#include "support/paths.h"
#include "support/ui/test_user.h"

namespace {

TEST(PreviewWindow, WalksThroughManyPagesAndSavesThem) {
    files::useInstallation(testOutputFolder());
    files::removeFile("C:\\LISTA.PDF");
    PageDocument document("Lista: Clientes/Fornecedores", {.columns = 130, .pitch = Pitch::Cpi15});
    for (int i = 1; i <= 300; ++i) {
        Page& page = document.addPage();
        for (int line = 1; line <= 66; ++line)
            page.write(line, 1, QString("Página %1, linha %2").arg(i).arg(line));
    }
    QString saved;
    int sent = 0;
    TestUser user;
    user.inForm("preview", [&] {
        EXPECT_EQ(user.text("page"), "1");
        user.key(Qt::Key_End);
        EXPECT_EQ(user.text("page"), "300");
        user.press("nextPage");
        EXPECT_EQ(user.text("page"), "300");
        user.press("previousPage");
        EXPECT_EQ(user.text("page"), "299");
        user.type("page", "150");
        user.key(Qt::Key_Return);
        user.press("zoomIn");
        EXPECT_EQ(user.text("zoom"), "130%");
        EXPECT_EQ(user.text("page"), "150");
        user.press("fitPage");
        EXPECT_EQ(user.text("page"), "150");
        user.press("fitWidth");

        // A page that is higher than the window takes several steps, and the next one begins at the top.
        const auto place = [&] {
            return user.find<QAbstractScrollArea>("pages").verticalScrollBar()->value();
        };
        user.press("firstPage");
        user.press("nextPage");
        const int secondPage = place();
        user.key(Qt::Key_Home);
        user.key(Qt::Key_PageDown);
        EXPECT_LT(place(), secondPage);
        for (int step = 0; step < 5 && place() < secondPage; ++step) user.key(Qt::Key_PageDown);
        EXPECT_EQ(place(), secondPage);

        user.choosePath("C:\\LISTA.PDF");
        user.press("savePdf");
        user.press("sendMail");
        user.press("close");
    });
    EXPECT_TRUE(showPreview(
        document, {.zoom = 120,
                   .stripedPaper = true,
                   .sendMail = [&](const PageDocument& shown) { return (sent = shown.pageCount()) > 0; },
                   .saved = [&](const QString& path) { saved = path; }}));
    EXPECT_EQ(saved, "C:\\LISTA.PDF");
    EXPECT_GT(files::fileSize("C:\\LISTA.PDF"), 100'000);
    EXPECT_EQ(sent, 300);
}

TEST(PreviewWindow, SaysWhatToDoWhenItCannotSaveOrPrint) {
    files::useInstallation(testOutputFolder());
    PageDocument document("Recibo");
    document.addPage().write(1, 1, "Recibo");
    TestUser user;
    user.inForm("preview", [&] {
        user.choosePath("C:\\NAO_EXISTE\\RECIBO.PDF");
        user.answer("Não foi possível gravar o arquivo C:\\NAO_EXISTE\\RECIBO.PDF.");
        user.press("savePdf");
        user.press("close");
    });
    EXPECT_FALSE(showPreview(document));
}

TEST(PreviewWindow, PrintsAsThePrintDialogSays) {
    InstalledPrinter printer;
    PageDocument document("Recibo");
    document.addPage().write(1, 1, "Recibo");
    TestUser user;
    user.inForm("preview", [&] {
        user.inForm("QPrintDialog", [&] {
            user.find<QSpinBox>("copies").setValue(3);
            user.find<QRadioButton>("duplexLong").setChecked(true);
            user.key(Qt::Key_Return);
        });
        user.press("print");
        user.press("close");
    });
    EXPECT_TRUE(showPreview(document));
    for (const char* option : {"copies=3", "sides=two-sided-long-edge"})
        EXPECT_TRUE(printer.jobs.value(0).options.contains(option)) << option;
}

}  // namespace
