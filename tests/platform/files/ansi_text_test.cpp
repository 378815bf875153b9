#include "platform/files/ansi_text.h"

TEST(AnsiText, ComesBackByteByByte) {
    QByteArray all;
    for (int i = 0; i < 256; ++i) all.append(char(i));
    EXPECT_EQ(files::toAnsi(files::fromAnsi(all)), all);
    EXPECT_EQ(files::toAnsi("Ação – 5 €"), "A\xE7\xE3o \x96 5 \x80");
    EXPECT_EQ(files::toAnsi("a\u0303 Ω 😀."), "\xE3 ? ?.");
}
