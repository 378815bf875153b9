#include "parties/fiscal_history.h"

#include <gtest/gtest.h>

#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

// Customers and suppliers alike.
class FiscalHistory : public testing::TestWithParam<QString> {
  protected:
    FiscalHistory() {
        company.add("CONTACLI", {{"CODIGOCLI", "X1"},
                                 {"RAZSOCCLI", "LOJA"},
                                 {"ENDERECLI", "RUA A"},
                                 {"CIDADECLI", "SANTOS"},
                                 {"ESTADOCLI", "SP"},
                                 {"CGCCLI", "11222333000181"},
                                 {"INSCRCLI", "ISENTO"}});
        company.add("CONTAFOR", {{"CODIGOFOR", "X1"},
                                 {"RAZSOCFOR", "LOJA"},
                                 {"ENDEREFOR", "RUA A"},
                                 {"CIDADEFOR", "SANTOS"},
                                 {"ESTADOFOR", "SP"},
                                 {"CGCFOR", "11222333000181"},
                                 {"INSCRFOR", "ISENTO"}});
        company.open();
    }
    QString record(const QDate& day) {
        EXPECT_TRUE(party.GRAVACAOdoARQUIVO_FISCAL(GetParam(), "X1", day, ""));
        return party.campSEQCODAFI;
    }
    void change(const QString& column, const QString& value) {
        Table& parties = isCustomer ? DMCONTAS.TBCONTACLI : DMCONTAS.TBCONTAFOR;
        ASSERT_TRUE(parties.seek("X1") && parties.edit());
        parties.set(column + (isCustomer ? "CLI" : "FOR"), value);
        parties.post();
    }
    const bool isCustomer = GetParam() == "S";
    Table& history = DMCONTAS.TBCONTAAFI;
    Installation company{{"CONTACLI", "CONTAFOR", "CONTAAFI"}};
    TestUser user;
    TmanCONTAAFI party;
};

// The party of an entry note that the company issues itself is a customer. A supplier may have the same code.
TEST_P(FiscalHistory, OwnEntryNotesKeepTheCustomersData) {
    if (!isCustomer) GTEST_SKIP();
    Table& suppliers = DMCONTAS.TBCONTAFOR;
    ASSERT_TRUE(suppliers.seek("X1") && suppliers.edit());
    suppliers.set("RAZSOCFOR", "MOINHO");
    suppliers.set("CGCFOR", "60746948000112");
    suppliers.post();
    const auto recorded = [&](TmanCONTAAFI of) {
        EXPECT_TRUE(of.GRAVACAOdoARQUIVO_FISCAL("E", "X1", {2026, 3, 10}, ""));
        TmanCONTAAFI stored;
        EXPECT_TRUE(stored.RECUPERACAOdoARQUIVO_FISCAL("E", "X1", of.campSEQCODAFI));
        return stored.campTIPCODAFI + stored.campRAZSOCAFI + stored.campCGCCPFAFI;
    };
    for (int twice = 0; twice < 2; ++twice) {
        EXPECT_EQ(recorded({}), "FMOINHO60746948000112");
        EXPECT_EQ(recorded(TmanCONTAAFI::asRegistered("C", "X1")), "FLOJA11222333000181");
    }
}

TEST_P(FiscalHistory, DocumentsKeepTheDataTheyWereIssuedWith) {
    EXPECT_EQ(record({2026, 3, 10}), "0000");
    EXPECT_EQ(record({2026, 2, 5}), "0000");
    EXPECT_EQ(Installation::count("CONTAAFI"), 1);
    ASSERT_TRUE(history.seek(isCustomer ? "C" : "F", "X1"));
    EXPECT_EQ(history.date("DATPRIAFI"), QDate(2026, 2, 5));
    EXPECT_EQ(history.date("DATULTAFI"), QDate(2026, 3, 10));

    change("BAIRRO", "CENTRO");  // was empty
    EXPECT_EQ(record({2026, 4, 1}), "0000");
    EXPECT_EQ(history.text("BAIRROAFI"), "CENTRO");
    change("COMPEND", "SALA 1");  // was empty too, but with the street this is another address
    change("ENDERE", "RUA B");
    EXPECT_EQ(record({2026, 5, 1}), "0001");
    EXPECT_EQ(record({2026, 5, 2}), "0001");
    change("INSCR", "110042490114");
    EXPECT_EQ(record({2026, 6, 1}), "0002");
    EXPECT_EQ(party.campCONTICMAFI, "S");

    EXPECT_TRUE(party.RECUPERACAOdoARQUIVO_FISCAL(GetParam(), "X1", "0000"));
    EXPECT_EQ(party.campENDEREAFI + party.campCOMPENDAFI + party.campCONTICMAFI, "RUA AN");
    EXPECT_FALSE(party.RECUPERACAOdoARQUIVO_FISCAL(GetParam(), "X1", "0009"));
    EXPECT_EQ(party.campSEQCODAFI + party.campENDEREAFI, "0002RUA B");
    EXPECT_EQ(DMCONTAS.TBCONTACLI.integer("SEQCODCAD"), isCustomer ? 2 : 0);
}

TEST_P(FiscalHistory, AllVersionsChangeOrGoTogetherAndNobodyElses) {
    record({2026, 3, 10});
    change("ENDERE", "RUA B");
    record({2026, 3, 11});
    company.add("CONTAAFI",
                {{"TIPCODAFI", isCustomer ? "F" : "C"}, {"CODIGOAFI", "X1"}, {"SEQCODAFI", "0000"}});
    company.add("CONTAAFI",
                {{"TIPCODAFI", isCustomer ? "C" : "F"}, {"CODIGOAFI", "X12"}, {"SEQCODAFI", "0000"}});

    const QString kind = isCustomer ? "C" : "F";
    ASSERT_TRUE(
        ALTERA_TODOS_OS_REGISTROS(kind, "X1", {{"ENDEREAFI", "RUA C"}, {"INSCRAFI", "110042490114"}}));
    for (const char* version : {"0000", "0001"}) {
        ASSERT_TRUE(party.RECUPERACAOdoARQUIVO_FISCAL(kind, "X1", version));
        EXPECT_EQ(party.campENDEREAFI + party.campCONTICMAFI, "RUA CS");
    }
    ASSERT_TRUE(CONTAAFI_EXCLUSAO(kind, "X1"));
    EXPECT_EQ(Installation::count("CONTAAFI"), 2);
}

TEST_P(FiscalHistory, PartyWithoutRegisterRecordHasVersionsToo) {
    for (const char* version : {"0000", "0001"}) {
        party.campRAZSOCAFI = QString("EMPRESA ") + version;
        ASSERT_TRUE(party.GRAVACAOdoARQUIVO_FISCAL(GetParam(), "OUTRO", {2026, 3, 10}, ""));
        EXPECT_EQ(party.campSEQCODAFI, version);
    }
}

INSTANTIATE_TEST_SUITE_P(Parties, FiscalHistory, testing::Values("S", "E"));

}  // namespace
