#include "platform/files/ansi_text.h"

TEST(AnsiText, ComesBackByteByByte) {
    QByteArray all;
    for (int i = 0; i < 256; ++i) all.append(char(i));
    EXPECT_EQ(files::toAnsi(files::fromAnsi(all)), all);
    EXPECT_EQ(files::toAnsi("Ação – 5 €"), "A\xE7\xE3o \x96 5 \x80");
    EXPECT_EQ(files::toAnsi("a\u0303 Ω 😀."), "\xE3 ? ?.");
}

TEST(AnsiText, TakesSensibleEquivalentsOfWhatThePageLacks) {
    struct Case {
        const char *text, *plain, *unstorable;
    };
    const Case cases[] = {
        {"AÇÃO à VISTA, Nº 5 - 3ª via § ü", "AÇÃO à VISTA, Nº 5 - 3ª via § ü", ""},
        {"“D’Ávila” – KM 5…", "\"D'Ávila\" - KM 5...", ""},
        {"Rua A​ B", "Rua A B", ""},
        {"Pão ﬁno, Iași, № ２", "Pão fino, Iasi, No 2", ""},
        {"ЖК 😀 ok 👍️", "ЖК 😀 ok 👍", "ЖК😀👍"},
    };
    for (const Case& c : cases) {
        const QString plain = files::withPlainSigns(c.text);
        EXPECT_EQ(plain.toStdString(), c.plain);
        EXPECT_EQ(files::unstorableIn(plain).toStdString(), c.unstorable);
        EXPECT_EQ(files::unstorableIn(files::withoutUnstorable(plain)), "");
    }
    EXPECT_EQ(files::toAnsi("Iași ‑ ﬁm 😀"), "Iasi - fim ?");
}
