#include "framework/codes/fiscal/tax_situations.h"
#include "framework/registers/check_up.h"
#include "framework/state/session_end.h"
#include "framework/ui/dialogs/option_menu.h"
#include "framework/ui/dialogs/record_choice.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/month_checks.h"
#include "framework/ui/option_grid.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

TEST(OptionGrid, FillsTheFieldThatItOpensUnder) {
    TobropcFIXO prices(3);
    prices.OPC_ADDITEM("1.234,50", "01/02/2026", "Tabela A");
    prices.OPC_ADDITEM("10,00", "02/02/2026", "Tabela B");
    TZNGETFLOAT price;
    TestUser user;
    user.inForm("TFRMZNOPCAOcomGRID", [&] { user.key(Qt::Key_Return); });
    EXPECT_TRUE(prices.GRID_SELECAO_FLOAT(price));
    EXPECT_EQ(price.ASFLOAT(), 1234.5);
    EXPECT_EQ(prices.vtINDRESULT, 0);
    EXPECT_EQ(prices.TERCOLSELECIONADA, "Tabela A");

    user.inForm("TFRMZNOPCAOcomGRID", [&] { user.key(Qt::Key_Escape); });
    EXPECT_FALSE(prices.GRID_SELECAO_FLOAT(price));
    EXPECT_EQ(price.ASFLOAT(), 1234.5);

    // Opens on the price that is there, as it stands while the field has the focus.
    prices.OPC_ADDITEM("3.590,00", "03/02/2026", "Tabela C");
    price.setText("3590,00");
    user.inForm("TFRMZNOPCAOcomGRID", [&] { user.key(Qt::Key_Return); });
    EXPECT_TRUE(prices.GRID_SELECAO_FLOAT(price));
    EXPECT_EQ(price.ASFLOAT(), 3590);

    QLineEdit code("50");
    user.inForm("TFRMZNOPCAOcomGRID", [&] {  // opens on the code that is there
        user.picture("option_grid");
        user.key(Qt::Key_Down);
        user.key(Qt::Key_E, Qt::AltModifier);
    });
    TmanCST_IPI().CST_IPI_SELECIONA(code);
    EXPECT_EQ(code.text(), "51");
}

TEST(OptionMenu, OffersGroupsAndOptionsAndReturnsTheirValues) {
    TznOPCOES menu;
    for (const char* option : {"Órfãos|ORF", "Limpeza", "1)Cadastros", "2)Clientes sem endereço|CLI"})
        menu.AADD_VERIFICA_ANTES_DUPLICIDADE(option);
    menu.AADD_VERIFICA_ANTES_DUPLICIDADE("Limpeza");
    EXPECT_EQ(menu.TEM_TEXTO("1)Cadastros"), 3);
    menu.KORDENA = ordCLASSIFICA;

    TestUser user;
    user.inForm("TFRMZNOPCAOcomTREE", [&] {
        user.answer("NENHUMA OPÇÃO FOI SELECIONADA");
        user.press("Escolha");
        EXPECT_EQ(user.focused(), "TREOPCOES");
        user.choose("TREOPCOES", "Cadastros");
        user.answer("A OPÇÃO ESCOLHIDA POSSUE SUB-ITENS");
        user.press("Escolha");
        user.choose("TREOPCOES", "Clientes sem endereço");
        user.picture("option_menu");
        user.press("Escolha");
    });
    EXPECT_TRUE(menu.MOSTRA_MENU());
    EXPECT_EQ(menu.vtOPCAOESCOLHIDA, "CLI");
    EXPECT_EQ(menu.KOPCAOESCOLHIDA, 2);
    EXPECT_EQ(menu.oSTRLMENU.last(), "Órfãos|ORF");

    menu.KOPCAOESCOLHIDA = 3;
    user.inForm("TFRMZNOPCAOcomTREE", [&] { user.key(Qt::Key_Return); });
    EXPECT_TRUE(menu.MOSTRA_MENU());
    EXPECT_EQ(menu.vtOPCAOESCOLHIDA, "Limpeza");

    menu.KOPCAOESCOLHIDA = 3;
    user.inForm("TFRMZNOPCAOcomTREE", [&] { user.press("Saida"); });
    EXPECT_FALSE(menu.MOSTRA_MENU());
    EXPECT_EQ(menu.vtOPCAOESCOLHIDA, "");
    EXPECT_FALSE(TznOPCOES().MOSTRA_MENU());
}

TEST(RecordChoice, LeavesTheTableOnTheChosenRecord) {
    Installation company({"CONTABAN"});
    company.add("CONTABAN", {{"BANCO", "001"}, {"NOMEBAN", "BANCO DO BRASIL"}});
    company.add("CONTABAN", {{"BANCO", "237"}, {"NOMEBAN", "BRADESCO"}});
    company.open();
    DMCONTAS.TBCONTABAN.first();
    TestUser user;
    TFRMZNESCOLHA window(DMCONTAS.TBCONTABAN, {{"Código", "BANCO", 85}, {"Nome", "NOMEBAN", 350}});
    window.LBLTEXTO1.setText("2 bancos");
    user.inForm("TFRMZNESCOLHA", [&] {
        user.key(Qt::Key_Down);
        user.picture("record_choice");
        user.press("Escolha");
    });
    EXPECT_TRUE(window.ESC_EXECUTA());
    EXPECT_EQ(DMCONTAS.TBCONTABAN.text("BANCO"), "237");
}

TEST(OptionGrid, OffersDatesAndCodesAndOpensWithoutAField) {
    TestUser user;
    const auto takeNext = [&] {
        user.inForm("TFRMZNOPCAOcomGRID", [&] {
            user.key(Qt::Key_Down);
            user.key(Qt::Key_Return);
        });
    };
    TobropcFIXO days(1);
    for (const char* day : {"01/02/2026", "02/02/2026", "03/02/2026"}) days.OPC_ADDITEM(day);
    TZNGETDATA field;
    takeNext();
    ASSERT_TRUE(days.GRID_SELECAO_DATA(field));
    EXPECT_EQ(field.ASDATETIME(), QDate(2026, 2, 2));
    takeNext();  // from the choice before
    ASSERT_TRUE(days.GRID_APRESENTA_STRING());
    EXPECT_EQ(days.vtINDRESULT, 2);

    QLineEdit creditBase("09");
    takeNext();
    TmanCST_PISCOFINS().BC_PC_SELECIONA(creditBase);
    EXPECT_EQ(creditBase.text(), "10");
}

TEST(Confirmations, OfFunctionsThatCannotBeUndone) {
    TestUser user;
    user.answer("Conta: 1.01 - CAIXA\nHistórico:  12 - VENDA", "Sim");
    EXPECT_TRUE(CONFIRMACAOdeBACKUP(12, "1.01", "CAIXA ", "VENDA", {}));
    user.answer("mudanças importantes", "Não");
    EXPECT_FALSE(CONFIRMACAOpeloUSUARIOdaOPCAO_SELECIONADA());
    EXPECT_TRUE(VALIDA_MES_EXERCICIO_ENCERRAMENTO("12/2025", "12"));
    user.answer("Último Mês Atualizado: 11");
    EXPECT_FALSE(VALIDA_MES_EXERCICIO_ENCERRAMENTO("11/2025", "12"));
}
