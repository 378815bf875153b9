#include "startup/installation/state_rates.h"

#include <gtest/gtest.h>

#include "support/installation.h"

TEST(StateRates, AreThoseOfTheCompanysState) {
    Installation company({"LIVROEST"});
    for (const char* state : {"BA", "ES", "EX", "PR", "SP"}) company.add("LIVROEST", {{"ESTADO", state}});
    company.open();
    const auto rates = [] {
        QList<double> list;
        for (bool found = DMLIVROS.TBLIVROEST.first(); found; found = DMLIVROS.TBLIVROEST.next())
            list << DMLIVROS.TBLIVROEST.number("ALIQICM");
        return list;
    };
    EXPECT_TRUE(PREPARA_ALIQUOTASdosESTADOS("SP"));
    EXPECT_EQ(rates(), QList<double>({7, 7, 0, 12, 18}));
    EXPECT_TRUE(PREPARA_ALIQUOTASdosESTADOS("BA"));  // somebody may have changed them
    EXPECT_EQ(rates(), QList<double>({7, 7, 0, 12, 18}));

    ASSERT_TRUE(DMLIVROS.TBLIVROEST.seek("ES"));
    company.change(DMLIVROS.TBLIVROEST, {{"ALIQICM", 9}});
    EXPECT_TRUE(PREPARA_ALIQUOTASdosESTADOS("PR", "SP"));  // a company made after one of another state
    EXPECT_EQ(rates(), QList<double>({7, 9, 0, 19.5, 12}));
}
