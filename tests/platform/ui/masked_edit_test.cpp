#include "platform/ui/masked_edit.h"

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
