#include "parties/administrators.h"

#include <gtest/gtest.h>

#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

class Administrators : public testing::Test {
  protected:
    Administrators() {
        company.add("CONTAMUN", {{"CIDADEMUN", "SANTOS"}, {"ESTADOMUN", "SP"}});
        company.add("LIVROEST", {{"ESTADO", "SP"}});
        company.add("CONTAADM", {{"CODIGOADM", "LAR"},
                                 {"NOMEADM", "LAR ADMINISTRADORA"},
                                 {"CONTATOADM", "ANA"},
                                 {"TELEFOADM", "(13) 3222-1234"},
                                 {"DATAINC", QDate(2026, 3, 5)},
                                 {"QUEMINC", "MARIA"},
                                 {"OBSADM", "Só à tarde"}});
        company.add("CONTACLI", {{"CODIGOCLI", "C1"}, {"CODADMCLI", "LAR"}});
    }
    Installation company{{"CONTAADM", "CONTACLI", "CONTAMUN", "LIVROEST", "ZUNOPLOG"}};
    TestUser user;
};

TEST_F(Administrators, OnlyCodeNameAndAddressAreNeeded) {
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTAADMINCALT", [&] {
            user.type("TXTCODIGOADM", "NOVA");
            user.type("TXTNOMEADM", "NOVA ADMINISTRADORA");
            user.type("TXTCIDADEADM", "SANTOS");
            user.type("TXTTELEFOADM", "ABC");
            user.answer("TELEFONE");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTTELEFOADM");
            user.type("TXTTELEFOADM", "");
            user.answer("ENDEREÇO DA ADIMINSTRADORA NÃO FOI INFORMADO.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTENDEREADM");
            user.type("TXTENDEREADM", "RUA A, 1");
            user.picture("administrator");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.answer("Código do cliente: C1");
        user.type("TXTCHAVEPESQ", "LAR");
        user.press("BTNEXCLUI");
        user.press("BTNSAIDA");
    });
    CONTAADM.MANUT();
    EXPECT_EQ(Installation::count("CONTAADM"), 2);
    company.open();
    ASSERT_TRUE(CONTAADM.seek({"NOVA"}));
    EXPECT_EQ(CONTAADM.table.text("ESTADOADM"), "SP");
}

TEST_F(Administrators, Listing) {
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.answer("Em que ordem", "pelo Código");
    user.inForm("preview", [&] {
        user.picture("administrators_listing");
        user.key(Qt::Key_Escape);
    });
    CONTAADM.LISTA();
}

}  // namespace
