#include "orders/texts/text_lines.h"

#include <gtest/gtest.h>

#include "framework/state/options.h"
#include "platform/tables/change_group.h"
#include "support/installation.h"

namespace {

struct TextLines : testing::Test {
    TextLines() { company.open(); }
    Installation company{{"FATUROPE"}};
    const QStringList five{"1", "2", "3", "4", "5"};
};

TEST_F(TextLines, ShorterTextLeavesLinesOnlyWhereTheOwnerCountsThem) {
    const DocumentText reason{7, opeMOTIVOdoCANCELAMENTO}, remark{7, opeOBSERVACAOdoFISCO};
    for (const QStringList& lines : {five, QStringList{"a", "b"}}) {
        ASSERT_TRUE(FATUROPE_GRAVAITEM(reason, lines));
        ASSERT_TRUE(FATUROPE_GRAVAITEM(remark, lines));
    }
    EXPECT_EQ(FATUROPE_LEITEM(reason), (QStringList{"a", "b"}));
    EXPECT_EQ(FATUROPE_LEITEM(remark, 2), (QStringList{"a", "b"}));
    EXPECT_EQ(Installation::count("FATUROPE"), 2 + 5);

    ASSERT_TRUE(FATUROPE_GRAVAITEM(reason, {"  /  / "}));
    EXPECT_EQ(FATUROPE_LEITEM(reason, kAllLines, 1), QStringList{""});
    ASSERT_TRUE(FATUROPE_GRAVAITEM(reason, {"again"}));
    EXPECT_EQ(FATUROPE_LEITEM(reason), QStringList{"again"});
}

TEST_F(TextLines, TextsOfItemsAndDocumentsStayApart) {
    ASSERT_TRUE(FATUROPE_GRAVAITEM({7, opeDESCRICAOdoPRODUTO, "A"}, {"of A"}));
    ASSERT_TRUE(FATUROPE_GRAVAITEM({7, opeDESCRICAOdoPRODUTO, "AB"}, five));
    ASSERT_TRUE(FATUROPE_GRAVAITEM({7, opeORS_DEFEITO_INFORMADO}, {"noise"}));
    ASSERT_TRUE(FATUROPE_GRAVAITEM({8, opeCARTAdeCORRECAO}, five));
    EXPECT_EQ(FATUROPE_LEITEM({7, opeDESCRICAOdoPRODUTO, "A"}, 2), (QStringList{"of A", ""}));

    ASSERT_TRUE(FATUROPE_EXCMESMO(7, eosPEDIDOdeVENDA));
    EXPECT_EQ(FATUROPE_LEITEM({7, opeORS_DEFEITO_INFORMADO}),
              QStringList{QString("noise").leftJustified(40)});
    EXPECT_EQ(Installation::count("FATUROPE"), 1 + 5);
}

TEST_F(TextLines, ReferenceKeepsAWholeAccessKeyAndNothingOfAnEarlierOne) {
    for (const QString& reference : {QString("1234").repeated(11), QString("NF 1234"), QString()}) {
        ASSERT_TRUE(writeOrderReference(7, reference));
        EXPECT_EQ(readOrderReference(7), reference);
    }
}

TEST_F(TextLines, ShareTheFateOfTheirDocument) {
    const DocumentText text{7, opeCARTAdeCORRECAO};
    ASSERT_TRUE(FATUROPE_GRAVAITEM(text, five));
    {
        const ChangeGroup abandoned;
        ASSERT_TRUE(FATUROPE_GRAVAITEM(text, {"other"}));
    }
    EXPECT_FALSE(FATUROPE_GRAVAITEM(text, QStringList(100, "too many")));
    EXPECT_TRUE(KMENS_GERAL.contains("99 LINHAS"));
    EXPECT_EQ(FATUROPE_LEITEM(text), five);
}

}  // namespace
