#include "framework/ui/dialogs/calculator.h"

TEST(Calculator, WorksOutWhatIsTyped) {
    struct Case {
        const char *keys, *display;
    };
    const Case cases[] = {
        {"1+2+3=", "6"},
        {"0,1+.2=", "0,3"},
        {"1234,5*2=", "2469"},
        {"200+10%", "220"},
        {"200-10%=", "180"},
        {"10/4=/5=", "0,5"},
        {"12\b\b\b5", "5"},
        {"5+7X8=", "13"},
        {"7/0=", "Erro"},
        {"7/0=5+3", "Erro"},  // only C leaves it
        {"7/0=C5+3=", "8"},
        {"1/3=", "0,333333333333333"},
        {"0,00001*0,00001=", "0,0000000001"},
        {"9999999999999*9999999999999=", "Erro"},  // more than the display holds is not shown cut
        {"1234567890123456789012345678", "1234567890123456789012345"},
    };
    for (const Case& c : cases) {
        Calculator calculator;
        for (const char* key = c.keys; *key; ++key) (void)calculator.press(QLatin1Char(*key));
        EXPECT_EQ(calculator.display().toStdString(), c.display) << c.keys;
    }
    Calculator calculator;
    EXPECT_TRUE(calculator.press('5') && calculator.press(u'±'));
    EXPECT_EQ(calculator.value(), -5);
}
