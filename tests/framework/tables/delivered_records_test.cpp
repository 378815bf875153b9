#include "framework/tables/delivered_records.h"

#include <gtest/gtest.h>

#include "support/installation.h"

// The check digit of IBGE codes holds but for nine municipalities.
TEST(DeliveredTables, MunicipalitiesHaveValidCodes) {
    Installation company(deliveredTables());
    fillDeliveredTables(Installation::folder());
    company.open();
    Table& municipalities = DMCONTAS.TBCONTAMUN;
    QSet<QString> ownCodes, names;
    int exceptions = 0;
    for (bool found = municipalities.first(); found; found = municipalities.next()) {
        const QString code = municipalities.text("CODIBGEMUN");
        int sum = 0;
        for (int i = 0; i < 6; ++i) {
            const int product = code[i].digitValue() * (1 + i % 2);
            sum += product / 10 + product % 10;
        }
        exceptions += (10 - sum % 10) % 10 != code[6].digitValue();
        ownCodes << municipalities.text("CODZUNOMUN");
        names << municipalities.text("CIDADEMUN") + municipalities.text("ESTADOMUN");
    }
    EXPECT_EQ(exceptions, 9);
    EXPECT_EQ(ownCodes.size(), 5571);
    EXPECT_EQ(names.size(), 5571);
    ASSERT_TRUE(municipalities.seek("SÃO PAULO", "SP"));
    EXPECT_EQ(municipalities.text("CODZUNOMUN"), "SPAUL");
}
