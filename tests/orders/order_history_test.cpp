// Orders and quotes before and after a clean-up, and their codes.
#include "orders/order_history.h"

#include "orders/order_codes.h"
#include "orders/order_tables.h"
#include "platform/ui/style.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

const QDate LIMIT(2026, 7, 1);
const QString CLEANED = "15/08/2026MARIA     01/07/2026";

TEST(OrderHistory, ReadsQuotesAndThenTheirHistory) {
    Installation company({"FATURINS", "FATURCTV", "FATURHCT"});
    company.open({"FATURINS"});
    company.change("FATURINS", {{"LIMPCOTVD", CLEANED}});
    const auto read = [](const QDate& from) {
        TarqCTVHCTSKIP quotes;
        EXPECT_TRUE(quotes.ABREARQeDATAINICIAL(from));
        QStringList numbers;
        while (quotes.ARQNEXT()) numbers += quotes.oARQparaSKIPGERAL->text("NUMCOTCTV");
        return numbers.join(' ');
    };
    EXPECT_EQ(read(LIMIT), "");
    company.add("FATURHCT", {{"NUMCOTCTV", 1}});
    EXPECT_EQ(read(LIMIT.addDays(-1)), "1");  // also without any current quote
    company.add("FATURCTV", {{"NUMCOTCTV", 2}});
    company.add("FATURCTV", {{"NUMCOTCTV", 3}});
    EXPECT_EQ(read(LIMIT.addDays(-1)), "2 3 1");
    EXPECT_EQ(read(LIMIT), "2 3");
    EXPECT_FALSE(DMFATURA.TBFATURCTV.isOpen());

    const OpenTables callers(DMFATURA.TBFATURCTV);
    EXPECT_EQ(read(LIMIT), "2 3");
    EXPECT_TRUE(DMFATURA.TBFATURCTV.isOpen());
}

TEST(OrderTables, AreAllOpenOrNone) {
    Installation company({"FATURINS", "EMPREINS", "CONTBHIS"});
    for (const DataModule* module :
         std::initializer_list<DataModule*>{&DMCONTAS, &DMESTOQUE, &DMFATURA, &DMLIVROS})
        for (const Table* table : module->tables()) company.create({table->fileName()});
    TestUser user;
    const auto openTables = [] {
        int count = 0;
        for (const DataModule* module : DataModule::all())
            for (const Table* table : module->tables()) count += table->isOpen();
        return count;
    };
    {
        const OpenTables tables(PEDIDOdeVENDAS_ARQUIVOS());
        EXPECT_TRUE(tables && DMFATURA.TBFATURPED.isOpen() && DMCONTAS.TBCONTACLI.isOpen());
        EXPECT_FALSE(DMESTOQUE.TBESTOQmov.isOpen());  // only with stock integrated
    }
    EXPECT_EQ(openTables(), 0);

    Installation::Station other([](Installation::Station& station) {
        ASSERT_TRUE(DMFATURA.TBFATURTRA.open(OpenMode::Exclusive));
        station.stay();
    });
    user.answer("");
    const OpenTables refused(EMISSAOnfePRODUTOS_ARQUIVOS());
    EXPECT_FALSE(refused);
    EXPECT_EQ(openTables(), 0);
}

TEST(OrderCodes, HaveFormsForUnknownOnesToo) {
    EXPECT_EQ(PED_TREMITDUPPED(trgerCODIGOtoNUMERICO, "X"), 1);
    EXPECT_EQ(PED_TREMITDUPPED(trgerCODIGOtoTEXTO, "X"), "Inválido ");
    EXPECT_EQ(PED_TREMITDUPPED(trgerNUMERICOtoCODIGO, {}, 2), "J");
    EXPECT_FALSE(PED_TREMITDUPPED(trgerNUMERICOtoTEXTO, {}, 2).isValid());
    EXPECT_EQ(INS_TREMIETIINS(trgerCODIGOtoTEXTO, " "), "Não determinado");
    EXPECT_EQ(INS_TREMIETIINS(trgerCODIGOtoTEXTO, ""), "Código Inválido");
    EXPECT_EQ(PRC_TREMITENFPED(tremipedCODIGOtoTEXTO, "s"), "Não Identificada");
    EXPECT_EQ(PED_TRNFDEMOPED(trgerNUMERICOtoCODIGO, {}, 7), "N");
    EXPECT_EQ(SITUACTV_QUALCOLOR("b"), colors::Red);
    EXPECT_EQ(SITUACTV_QUALCOLOR("D"), colors::Purple);
}

}  // namespace
