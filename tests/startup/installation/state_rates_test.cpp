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

// "01" goes to all states alike but home, "02" is imported, nobody pays for "03".
TEST(StateRates, OfProductsAreSeenFromTheNewStateToo) {
    Installation company({"ESTOQRED"});
    company.open();
    const auto add = [&](const char* classification, const char* state, double own, double there) {
        company.add("ESTOQRED", {{"CLASFISRED", classification},
                                 {"ESTADORED", state},
                                 {"AICMPRORED", own},
                                 {"AICMINTRED", there}});
    };
    add("01", "SP", 18, 0);
    add("01", "BA", 7, 20.5);
    add("01", "TD", 12, 0);
    add("02", "SP", 25, 0);
    add("02", "MG", 4, 27);
    add("02", "RS", 4, 17);
    add("03", "SP", 99, 0);
    EXPECT_TRUE(PREPARA_ALIQUOTASdosPRODUTOS("MG", "SP"));
    QStringList rates;
    const Table& table = DMESTOQUE.TBESTOQred;
    for (bool found = DMESTOQUE.TBESTOQred.first(); found; found = DMESTOQUE.TBESTOQred.next())
        rates << QString("%1 %2 %3/%4")
                     .arg(table.text("CLASFISRED"), table.text("ESTADORED"))
                     .arg(table.number("AICMPRORED"))
                     .arg(table.number("AICMINTRED"));
    EXPECT_EQ(rates.join(';').toStdString(),
              "01 BA 7/20.5;01 MG 18/0;01 SP 12/18;01 TD 12/0;02 MG 27/0;02 RS 4/17;02 SP 4/25;03 SP 99/0");
}
