#include "products/fiscal/cfop_totals.h"

#include <QRegularExpression>

#include "framework/reports/text_report.h"
#include "platform/pages/page_output.h"
#include "support/installation.h"
#include "support/open_pages.h"
#include "support/ui/test_user.h"

namespace {

class CfopTotals : public testing::Test {
  protected:
    CfopTotals() {
        for (const auto& [cfop, base] :
             {std::pair{"1.202", "-"}, {"5.102", "+"}, {"5.949", "N"}, {"6.102", "+"}})
            company.add("LIVROFIS", {{"CODIGOFIS", cfop}, {"MATBASFFIS", base}});
        company.open();
    }
    void add(const char* cfop, double value, double pis = 0) {
        totals.KTBVALORparaTOTALIZAR[totCONTABIL] += value;
        totals.KTBVALORparaTOTALIZAR[totVALOR_PIS] += pis;
        totals.TOTALIZACAOdosVALORES(cfop);
    }
    QStringList printed() {
        OpenPages print;
        print.QTDCOLUNAS = 130;
        print.KDEVICE_SOLICITADOparaIMPRESSAO = opcdevVIDEO;
        EXPECT_TRUE(print.OPCAOdoUSUARIOparaEMISSAO("VENDAS"));
        print.IMPINICIALIZA(-1);
        totals.IMPRIME_TOTAISporCFOP(print);
        return print.document() ? plainText(*print.document()).split("\r\n") : QStringList();
    }

    Installation company{{"LIVROFIS", "EMPREINS"}};
    TestUser user;
    TmanTBCFOP totals;
};

TEST_F(CfopTotals, AreSortedAndSummedByEntriesAndExits) {
    add("6.102", 100.10);
    add("5.102", 0.10, 0.01);
    add("", 1000);  // is added to the next item
    add("5.102", 0.20);
    add("1.202", 30);
    add("5.949", 7);
    const QStringList lines = printed();
    const auto valueBehind = [&](const char* start) {
        const QStringList found = lines.filter(QRegularExpression(QString("^ *") + start));
        EXPECT_EQ(found.size(), 1) << start;
        return found.value(0).mid(27, 14).trimmed();
    };
    EXPECT_EQ(valueBehind("1\\.202 +Subtrai"), "30,00");
    EXPECT_EQ(valueBehind("5\\.102 +Soma"), "1.000,30");
    EXPECT_EQ(valueBehind("6\\.102 +Soma"), "100,10");
    EXPECT_EQ(valueBehind("Total das Entradas:"), "30,00");
    EXPECT_EQ(valueBehind("Total das Saidas:"), "1.107,40");
    EXPECT_EQ(lines.filter("PIS Operac").size(), 2);
    EXPECT_TRUE(lines.filter("COFINS").isEmpty());
    const QStringList codes = lines.filter(QRegularExpression("^\\d\\.\\d"));
    EXPECT_TRUE(std::is_sorted(codes.begin(), codes.end()));
}

TEST_F(CfopTotals, OneCodeNeedsNoGrandTotal) {
    EXPECT_FALSE(totals.VERIFICAseTEMcfopTOTALIZADO(msgSEM_MENSAGEM));
    EXPECT_TRUE(printed().isEmpty());
    add("5.102", 10);
    EXPECT_TRUE(totals.VERIFICAseTEMcfopTOTALIZADO(msgSEM_MENSAGEM));
    EXPECT_TRUE(printed().filter("Total das").isEmpty());
}

}  // namespace
