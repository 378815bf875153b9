#include <QTabWidget>

#include "framework/state/state.h"
#include "order_forms/finding/order_query.h"
#include "order_forms/finding/order_rows.h"
#include "orders/texts/text_lines.h"
#include "platform/ui/controls.h"
#include "platform/ui/table_grid.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

TEST(OrderRowsTest, InstalmentsTellTheirWithholdingsOnlyWhereTheOrderHasAny) {
    StoredOrder order;
    TKTBFATURA instalment;
    instalment.PAR_VECTOPAR = QDate(2026, 4, 4);
    instalment.PAR_REFEPAR = "NF-1";
    instalment.PAR_VALTOTPAR = 1234567.8;
    instalment.PAR_VALLIQPAR = 90;
    instalment.PAR_DESRETPAR = 10;
    order.KTBFATURA.fill(instalment, 3);
    ASSERT_EQ(instalmentRows(order).size(), 6);
    EXPECT_EQ(instalmentRows(order)[2],
              " 2) 04/04/2026             90,00      1.234.567,80              0,00    NF-1");
    order.campDESRETPED = 30;
    ASSERT_EQ(instalmentRows(order).size(), 12);
    EXPECT_TRUE(instalmentRows(order)[2].endsWith("0,00      10,00"));
}

TEST(OrderRowsTest, LinesHaveRowsForWhatTheyHave) {
    StoredOrder order;
    EXPECT_TRUE(productRows(order).join("").startsWith("NÃO EXISTEM PRODUTOS"));
    EXPECT_TRUE(serviceRows(order).join("").startsWith("NÃO EXISTEM SERVIÇOS"));
    auto& line = FATURPEM_PREPITEM(order.KTBPEDPRODUTOS, "M");
    line.PEM_TBDESCRMATSER = {"PARAFUSO", "SEXTAVADO"};
    const QStringList plain = productRows(order);
    EXPECT_EQ(plain.mid(5), QStringList({"Valor Cobntábil do produto: 0,00", " Descrição--> PARAFUSO",
                                         "              SEXTAVADO", ""}));

    // All taxes stand in one column, and a figure that is wider than its own can still be read.
    EXPECT_EQ(plain[1].indexOf("0,00", 36), plain[3].indexOf("0,00", 36));
    line.PEM_CODTDEPEM = "01";
    line.PEM_QTDITEPEM = 1250000;
    line.PEM_VALICMPEM = 1800000;
    EXPECT_TRUE(productRows(order)[0].contains(" 01 1250000,0000 "));
    EXPECT_TRUE(productRows(order)[1].contains(" %   1800000,00 "));
    line.PEM_QTDITEPEM = line.PEM_VALICMPEM = 0;

    line.PEM_CODCESTPEM = "0100100";
    line.PEM_CODNVEPEM = "AA0001";
    line.PEM_VDEDSTRPEM = 1200;
    line.PEM_ISSTRINFORMADO = true;
    line.PEM_CODFISPEM = "3.102";
    line.PEM_VALIMPIMPM = 7;
    QStringList added = productRows(order).mid(1);
    added.removeIf([&](const QString& row) { return plain.contains(row); });
    EXPECT_EQ(
        added,
        QStringList({"   ICMS ST-->I        0,00    0,00 %         0,00 IVA: 0,000 Valor Dedução: 1.200,00",
                     "Importação--> II - BC: 0,00 / Imp.:7,00   Siscomex: 0,00   IOF: 0,00",
                     "CEST: 0100100 - NVE: AA0001"}));
}

TEST(OrderRowsTest, ServicesShowTheirWholeQuantity) {
    StoredOrder order;
    auto& line = FATURPEM_PREPITEM(order.KTBPEDSERVICOS, "S");
    for (const auto& [quantity, shown] :
         {std::pair(7.5, "    7,5 "), {1.25, " 1,2500 "}, {10000, " 10000,0 "}}) {
        line.PEM_QTDITEPEM = quantity;
        EXPECT_EQ(serviceRows(order)[0].mid(45, qsizetype(strlen(shown))), shown);
    }
}

struct OrderViewTest : testing::Test, OrderCompany {
    void open(TcadARQUIVO table, const QStringList& firstRow, const std::function<void()>& look) {
        user.inForm("TFRMZNCONSULTA", [&] {
            EXPECT_EQ(user.find<TableGrid>("DBGGRIDINICIAL").rowTexts(0), firstRow);
            user.inForm("TFRMFATURPEDMOSTRA", [&] {
                look();
                user.press("BTNSAIDA");
            });
            user.press("BTNABRECONSULTA");
            user.press("BTNSAIDA");
        });
        FATURPED_CONSULTA(table);
    }
    QTabWidget& pages() { return *user.findWidget("LBLSITUAPED").window()->findChild<QTabWidget*>(); }
    TestUser user;
};

TEST_F(OrderViewTest, ShowsEveryPageOfANoteInTheHistory) {
    znGERAL.KISTEMNFdePRODUTO = true;
    TmanFATURPED order = goodsOrder();
    order.campCODTCPPED = "3X";
    issued(saved(order), 1234);
    change("FATURPED", {1}, {{"RECNFEPED", "3512345"}, {"PROTNFEPED", "135260000012345"}});
    ASSERT_TRUE(writeOrderReference(1, "35240511222333000181550010000012341070012342"));
    moveToHistory(1);
    saved(goodsOrder({{"M3", 1}}));
    open(cadFATURHPE, {"1", "C1", "1.100,00", "1.234", "0", "03/06/2026"}, [&] {
        for (int round = 0; round < 2; ++round)
            for (int page = 0; page < pages().count(); ++page) {
                user.showTab(pages().tabText(page));
                if (round == 0) user.picture(QString("order_view_%1").arg(page));
            }
        for (const auto& [name, text] : QList<std::pair<QString, QString>>{
                 {"LBLVALCONTPED", "1.100,00"},
                 {"LBLVALIPIPED", "100,00"},
                 {"LBLRECNFEPED", "35.12345"},
                 {"LBLPROTNFEPED", "1.35.26.0000012345"},
                 {"LBLDATEMINFE", "-----"},
                 {"LBLNFREFEPED_CUPOM", "---"},
                 {"LBLIDEREFEPED", "35.2405.11222333000181.55.001.000001234.107001234-2"},
                 {"LBLRETENCOES", "Retenções: Não existem para esse pedido."}})
            EXPECT_EQ(user.text(name), text) << qPrintable(name);
        EXPECT_EQ(user.find<ListBox>("LBXPARCELAS").count(), 6);
        EXPECT_TRUE(user.find<ListBox>("LBXPRODUTOS").lines().value(0).startsWith("A7"));
        EXPECT_FALSE(user.findWidget("BTNCONTABIL").isEnabled());
    });
}

TEST_F(OrderViewTest, AContractsOrderShowsItsMonthAndAServiceCompanyNoGoods) {
    const TmanFATURPED order = saved(serviceOrder(6000));
    change("FATURPED", {1},
           {{"EMITENFPED", "M"},
            {"MESREFFAT", "03/2026"},
            {"MUNPREPED", "XX"},
            {"RECNFEPED", "LOTE-0000000012"}});
    znGERAL.KISTEMNFdePRODUTO = false;
    open(cadFATURPED, {"1", "C1", "6.000,00", "0", "0", "03/2026"}, [&] {
        EXPECT_EQ(pages().count(), 9);
        EXPECT_EQ(user.text("LBLCODFISPED1"), order.campNOMENATPED);
        EXPECT_EQ(user.text("LBLRECNFEPED"), "LOTE-0000000012");
        user.answer("INEXISTENTE NA TABELA DE MUNICÍPIOS: XX");
        user.showTab("Serviços");
        user.picture("order_view_services");
        EXPECT_TRUE(user.find<ListBox>("LBXSERVICOS").lines().value(0).endsWith("6.000,00"));
    });
}
