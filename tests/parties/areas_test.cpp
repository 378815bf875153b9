#include "parties/areas.h"

#include <gtest/gtest.h>

#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "support/installation.h"
#include "support/listings.h"
#include "support/ui/test_user.h"

// The register of areas, as an example of all registers.
class AreasTest : public testing::Test {
  protected:
    AreasTest() {
        company.add("FATURVEN", {{"CODIGOVEN", "MARIA"}, {"NOMEVEN", "MARIA DA SILVA"}});
        company.add("CONTAARE", {{"CODIGOARE", "IND"}, {"NOMEARE", "INDÚSTRIA"}, {"CODVENARE", "MARIA"}});
    }
    static QString area(const QString& code, const char* column) {
        const OpenTables opened(CONTAARE.table);
        return CONTAARE.seek({code}) ? CONTAARE.table.text(column) : QString("missing");
    }

    Installation company{{"CONTAARE", "FATURVEN", "CONTACLI", "CONTAFOR", "ZUNOPLOG"}};
    TestUser user;
};

TEST_F(AreasTest, NewAreaIsCheckedFieldByFieldAndNothingTypedIsLost) {
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTAAREINCALT", [&] {
            user.type("TXTCODIGOARE", "IND");
            user.answer("INCLUSÃO DE ÁREA JÁ EXISTENTE");
            user.focus("TXTNOMEARE");
            EXPECT_EQ(user.focused(), "TXTCODIGOARE");
            user.type("TXTCODIGOARE", "COM");
            user.type("TXTDESCRARE", "Lojas e mercados");

            user.answer("NOME DA ÁREA NÃO FOI INFORMADO.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTNOMEARE");
            user.type("TXTNOMEARE", "COMÉRCIO");
            user.answer("CÓDIGO DO COLABORADOR NÃO FOI INFORMADO.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTCODVENARE");
            user.inForm("TFRMZNMANUT", [&] { user.press("BTNESCOLHA"); });
            user.key(Qt::Key_F8);
            EXPECT_EQ(user.text("LBLCODVENARE"), "MARIA DA SILVA");
            user.picture("area");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        EXPECT_EQ(CONTAARE.table.text("CODIGOARE"), "COM");
        user.press("BTNSAIDA");
    });
    CONTAARE.MANUT();
    EXPECT_EQ(area("COM", "DESCRARE"), "Lojas e mercados");
    EXPECT_EQ(area("COM", "QUEMINC"), znGERAL.CODIGOUSU);
    EXPECT_EQ(area("IND", "NOMEARE"), "INDÚSTRIA");
}

TEST_F(AreasTest, TwoStationsChangeAnAreaAndNothingIsLost) {
    KPAUSAdoLOCK_REG = 1;
    std::optional<Installation::Station> other(std::in_place, [](Installation::Station& station) {
        Table areas(Installation::folder() + "CONTAARE.ADT");
        ASSERT_TRUE(areas.open());
        ASSERT_TRUE(areas.edit());
        areas.set("DESCRARE", "Changed by the other one");
        station.ready();
        station.stay();
        areas.post();
    });
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTAAREINCALT", [&] {
            user.type("TXTNOMEARE", "FÁBRICAS");
            user.answer("verifique se algum equipamento travou", "Não");
            user.press("BTNOK");
            EXPECT_EQ(user.text("TXTNOMEARE"), "FÁBRICAS");
            other.reset();  // once it has written
            user.press("BTNOK");
        });
        user.press("BTNALTERA");
        user.press("BTNSAIDA");
    });
    CONTAARE.MANUT();
    EXPECT_EQ(area("IND", "NOMEARE"), "FÁBRICAS");
    EXPECT_EQ(area("IND", "DESCRARE"), "Changed by the other one");
}

TEST_F(AreasTest, AreaIsDeletedOnlyWhenNobodyRefersToIt) {
    company.add("CONTACLI", {{"CODIGOCLI", "C1"}, {"CODARECLI", "IND"}});
    company.add("CONTAFOR", {{"CODIGOFOR", "F1"}, {"CODAREFOR", "IND"}});
    company.add("CONTAARE", {{"CODIGOARE", "ZZZ"}});
    user.inForm("TFRMZNMANUT", [&] {
        user.answer("Cliente: C1");
        user.answer("Fornecedor: F1");
        user.press("BTNEXCLUI");
        user.type("TXTCHAVEPESQ", "ZZ");
        user.answer("Confirma EXCLUSÃO do Código de Área ?", "Sim");
        user.press("BTNEXCLUI");
        user.press("BTNSAIDA");
    });
    CONTAARE.MANUT();
    EXPECT_EQ(area("IND", "NOMEARE"), "INDÚSTRIA");
    EXPECT_EQ(area("ZZZ", "NOMEARE"), "missing");
}

TEST_F(AreasTest, QueryShowsTheSameFormWithoutLettingAnythingChange) {
    user.inForm("TFRMZNCONSULTA", [&] {
        user.inForm("TFRMCONTAAREINCALT", [&] {
            EXPECT_EQ(user.text("LBLCODVENARE"), "MARIA DA SILVA");
            EXPECT_EQ(user.focused(), "BTNSAIDA");
            user.picture("area_shown");
            user.press("BTNSAIDA");
        });
        user.press("BTNABRECONSULTA");
        user.press("BTNSAIDA");
    });
    CONTAARE.CONSULTA();
}

TEST_F(AreasTest, CodesAreLookedUpWithOneSetOfMessages) {
    company.open();
    CONTAARE.table.last();
    EXPECT_TRUE(CONTAARE.DBSEEK(" ", msgSEM_MENSAGEM, tpinfOPCIONAL));
    EXPECT_FALSE(CONTAARE.DBSEEK(" ", msgSEM_MENSAGEM));
    EXPECT_EQ(KMENS_GERAL, "CÓDIGO DA ÁREA NÃO FOI INFORMADO.");
    EXPECT_FALSE(CONTAARE.DBSEEK("X%2", msgSEM_MENSAGEM, tpinfOPCIONAL));
    EXPECT_EQ(KMENS_GERAL, "CÓDIGO DE ÁREA INEXISTENTE NA TABELA DE ÁREAS DE ATUAÇÃO: X%2");
    EXPECT_EQ(CONTAARE.PESQNOME("IND"), "IND - INDÚSTRIA");
    EXPECT_EQ(CONTAARE.PESQNOME("IND", sdaSEM_CODIGO), "INDÚSTRIA");
    EXPECT_EQ(CONTAARE.PESQNOME("X"), "X - CÓDIGO INEXISTENTE");
    EXPECT_EQ(CONTAARE.PESQNOME(""), "<== Não informado");
}

TEST_F(AreasTest, AreaIsChosenFromAMenu) {
    company.open();
    user.inForm("TFRMZNOPCAOcomTREE", [&] {
        user.choose("TREOPCOES", "IND - INDÚSTRIA");
        user.press("Escolha");
    });
    EXPECT_EQ(SELECIONA_CODIGOdeAREA(), "IND");
}

TEST_F(AreasTest, Listing) {
    company.add("CONTAARE", {{"CODIGOARE", "COMERCIO10"},
                             {"NOMEARE", QString(40, 'N')},
                             {"CODVENARE", "12345678901"},
                             {"RESPONARE", QString(40, 'O')},
                             {"DESCRARE", "Lojas e mercados"},
                             {"DATAINC", QDate(2026, 3, 5)},
                             {"QUEMINC", "MARIA"}});
    const QStringList lines = printed(
        user, [] { CONTAARE.LISTA(); }, "areas_listing");
    EXPECT_TRUE(lines.contains("COMERCIO10  " + QString(40, 'N') + "  12345678901  " + QString(40, 'O') +
                               "  05/03/2026 MARIA"));
    EXPECT_EQ(lines.filter("Descrição: Lojas e mercados").size(), 1);
    EXPECT_EQ(lines.filter("Total de Áreas listadas:").value(0).simplified(), "Total de Áreas listadas: 2");
}
