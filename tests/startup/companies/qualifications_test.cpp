#include "startup/companies/qualifications.h"

#include <gtest/gtest.h>

#include <QComboBox>

#include "support/installation.h"

TEST(Qualifications, OwnWordsAndUnknownCodes) {
    QComboBox box;
    PREPARA_COMBOBOXdasQUALIFICACOES(box, "999 Procuradora ");
    EXPECT_EQ(box.count(), 47);
    EXPECT_EQ(box.currentIndex(), 46);
    EXPECT_EQ(TRQUALIFICACOES("999 Procuradora ").name, "Procuradora");
    for (const char* unknown : {"", "555"}) {
        PREPARA_COMBOBOXdasQUALIFICACOES(box, unknown);
        EXPECT_EQ(box.currentIndex(), 1);
        EXPECT_EQ(TRQUALIFICACOES(unknown).code, "001");
    }
}

TEST(Qualifications, OfAllWhoSignForTheCompany) {
    Installation company({"EMPREINS"});
    company.open();
    company.change("EMPREINS", {{"QUALIFTIT1", "205"}, {"QUALIFTIT2", "999Síndica"}, {"QUALIFCONT", "900"}});
    TtrtQUALIFICACOES signatories;
    const auto signsAccounting = [&](const char* flags) {
        company.change("EMPREINS", {{"FLAG_EMP", flags}});
        signatories.PREPARA_TABELAdasQUALIFICACOES();
        return std::array{signatories.vtQUALIFtit1_RESP_ECD, signatories.vtQUALIFtit2_RESP_ECD,
                          signatories.vtQUALIFcont_RESP_ECD};
    };
    EXPECT_EQ(signsAccounting(""), (std::array{true, false, false}));
    EXPECT_EQ(signsAccounting("  NSS"), (std::array{false, true, true}));
    EXPECT_EQ(signatories.vtQUALIFtit1_CODIGO + signatories.vtQUALIFtit1_NOME, "205Administrador");
    EXPECT_EQ(signatories.vtQUALIFtit2_CODIGO + signatories.vtQUALIFtit2_NOME, "999Síndica");
    EXPECT_EQ(signatories.vtQUALIFcont_CODIGO + signatories.vtQUALIFcont_NOME, "900Contabilista");
}
