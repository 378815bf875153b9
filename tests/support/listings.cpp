#include "support/listings.h"

#include <QFile>

#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "support/paths.h"
#include "support/ui/test_user.h"

QStringList printed(TestUser& user, const std::function<void()>& listing, const QString& name,
                    const std::function<void()>& answers) {
    const QString pdf = "C:\\DADOS\\" + name + ".PDF";
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    answers();
    user.inForm("preview", [&] {
        user.choosePath(pdf);
        user.press("savePdf");
        user.key(Qt::Key_Escape);
    });
    listing();
    const QString picture = testOutputFolder() + "/" + name + ".pdf";
    QFile::remove(picture);
    QFile::copy(files::hostPath(pdf), picture);
    return printedOnce(user, listing, answers);
}

QStringList printedOnce(TestUser& user, const std::function<void()>& listing,
                        const std::function<void()>& answers) {
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNARQUIVO_TEXTO"); });
    answers();
    user.choosePath("C:\\DADOS");
    user.answer("C:\\DADOS\\");
    listing();
    const QString path = user.messages().last().section("C:\\", 1).section(".TXT", 0, 0);
    const QByteArray text = files::readFile("C:\\" + path + ".TXT").value_or("");
    files::removeFile("C:\\" + path + ".TXT");  // the next run would ask whether to replace it
    return files::fromAnsi(text).split("\r\n");
}
