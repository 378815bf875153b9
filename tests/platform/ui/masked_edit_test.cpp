#include "platform/ui/masked_edit.h"

#include <QClipboard>

#include "platform/ui/form.h"
#include "support/ui/test_user.h"

TEST(MaskedEdit, PutsTextsIntoTheFormOfTheMask) {
    struct Case {
        const char *mask, *text, *expected;
    };
    const Case cases[] = {
        {"!99/99/9999;1; ", "", "  /  /    "},
        {"!99/99/9999;1; ", "31122026", "31/12/2026"},
        {"!99/99/9999;1; ", "31/12/2026", "31/12/2026"},
        {"!99/99/9999;1; ", "1/2/26", " 1/ 2/  26"},
        {"!99/99/9999;1; ", "1.2.26", " 1/ 2/  26"},
        {"!99/99/9999;1; ", "ab", "  /  /    "},
        {"!99/9999;1; ", "122026", "12/2026"},
        {"!99:99;1; ", "9:05", " 9:05"},
        {"!9999999;1; ", "42", "     42"},
        {"99999-999;1; ", "04567000", "04567-000"},
        {"99999-999;1; ", "04567", "04567-   "},
        {"a.aa.aaa;1; ", "1.02", "1.02.   "},
        {"a.aa.aaa;1; ", "1.02.   ", "1.02.   "},
        {"a.aa.aaa;1; ", "102A3B", "1.02.A3B"},
        {"9.999cccccccccc;1; ", "5102", "5.102          "},
        {"9.999cccccccccc;1; ", "5.102 A-1", "5.102 A-1      "},
        {"", "livre", "livre"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(MaskedEdit::formatted(c.text, c.mask).toStdString(), c.expected) << c.mask << " " << c.text;
}

TEST(MaskedEdit, TakesKeysAsPeoplePressThem) {
    class DateForm : public Form {
      public:
        DateForm() { body().row("Data", TXTDATA, "Fim", TXTFIM); }
        CONTROL(MaskedEdit, TXTDATA, "!99/99/9999;1; ");
        CONTROL(LineEdit, TXTFIM);
    } form;
    TestUser user;
    user.inForm("DateForm", [&] {
        user.type("TXTDATA", "31122026");
        EXPECT_EQ(user.text("TXTDATA"), "31/12/2026");
        for (int i = 0; i < 5; ++i) user.key(Qt::Key_Backspace);  // over the literal, too
        EXPECT_EQ(user.text("TXTDATA"), "31/1 /    ");
        user.typeHere("1x2027");
        EXPECT_EQ(user.text("TXTDATA"), "31/11/2027");
        user.key(Qt::Key_Home);
        user.typeHere("05");
        EXPECT_EQ(user.text("TXTDATA"), "05/11/2027");
        user.type("TXTDATA", "1//3/27");
        user.key(Qt::Key_Tab);
        EXPECT_EQ(user.text("TXTDATA"), " 1/ 3/  27");
        QApplication::clipboard()->setText("24.12.2026");
        user.focus("TXTDATA");
        user.key(Qt::Key_V, Qt::ControlModifier);
        user.key(Qt::Key_A, Qt::ControlModifier);
        user.typeHere("x");  // replaces nothing
        EXPECT_EQ(user.text("TXTDATA"), "24/12/2026");
        user.type("TXTDATA", "");
        EXPECT_TRUE(form.TXTDATA.isBlank());
        user.press("BTNCANCELA");
    });
    form.exec();
}
