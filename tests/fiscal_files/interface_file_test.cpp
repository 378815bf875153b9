#include "fiscal_files/exports/interface_file.h"

#include "orders/integration/fiscal_book.h"
#include "platform/files/file_operations.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

namespace {

struct InterfaceFile : testing::Test, OrderCompany {
    TestUser user;
};

TEST_F(InterfaceFile, HasEveryFieldAtItsPlace) {
    TmanFATURPED goods = goodsOrder({{"A7", 2.5}, {"M3", 1}});
    goods.campVALFREPED = 0.29;
    goods.KTBOBSPEDFISCO = {"ENTREGAR ", "", "CEDO"};
    TmanLIVRODOC service = PREPARACAOdoDOCTO_FISCAL(issued(saved(serviceOrder(6000)), 8));
    service.CLIFORDOC = "GONE";
    service.campVALOUTDOC = 1'000'000;

    TfatgraDOCTOFISCAL file;
    file.GRAVA_INTERFACE_EXTERNA(PREPARACAOdoDOCTO_FISCAL(issued(saved(goods), 123)), true);
    file.GRAVA_INTERFACE_EXTERNA(service, true);
    const QString path = company.folder() + "NOTAS.TXT";
    ASSERT_TRUE(file.GRAVA_TRAILLER_INTERFACE(path));

    QStringList lines = QString::fromLatin1(files::readFile(path).value()).split("\r\n"), kinds;
    EXPECT_EQ(lines.takeLast(), "\x1A");
    for (const QString& line : lines) kinds << (line.size() == 200 ? line.left(2) : "?");
    ASSERT_EQ(kinds.join(' '), "00 20 21 30 32 34 36 36 40 30 32 34 40 99");

    const std::tuple<int, int, QString> fields[] = {
        {0, 3, "05/03/2611 "},
        {1, 18, "CC1        MERCADO"},
        {1, 139, "SÃO PAULO                SP010010001.01.02.001"},
        {2, 155, "CENTRO"},
        {3, 3, "000123         05/03/2605/03/260000000038532 "},
        {3, 77, "5.102SM55  1    C1        ENTREGAR CEDO"},
        {3, 183, "S         1N "},
        {4, 18, "00000000350290000000006305"},
        {4, 162, "00000029 "},
        {6, 30, "UN000002000000025000"},
        {6, 110, "A7        000PARAFUSO A7"},
        {6, 167, "015.102 "},
        {8, 40, "006501"},
        {8, 68, "030001 "},
        {11, 18, "00000060000000000120000200N1401"},
        {11, 119, "000001800000000060000000003900SPAUL0000000000000000******** "},
        {13, 3, "000000000000638532"},
        {13, 111, "000000000000012000 "},
    };
    for (const auto& [line, position, text] : fields)
        EXPECT_EQ(lines[line].mid(position - 1, text.size()), text) << line << " at " << position;
}

}  // namespace
