#include "reports_commercial/orders/order_listings.h"

#include <gmock/gmock.h>

#include "support/installation.h"
#include "support/listings.h"
#include "support/ui/test_user.h"

using testing::Contains;

TEST(OrderListing, GoesOnBehindAMissingCustomer) {
    Installation company({"FATURPED", "FATURPEM", "FATUROPE", "CONTACLI"});
    company.add("CONTACLI", {{"CODIGOCLI", "C001"}, {"RAZSOCCLI", "PADARIA"}});
    company.add("FATURPED", {{"NUMEROPED", 2000},
                             {"CODCLIPED", "A0"},
                             {"SITUAPED", "N"},
                             {"EMITENFPED", "N"},
                             {"VALCONTPED", 10.0}});
    company.add("FATURPED", {{"NUMEROPED", 1234},
                             {"NUMNFPED", 57},
                             {"CODCLIPED", "C001"},
                             {"CODVENPED", "V01"},
                             {"CODFISPED1", "5102"},
                             {"DATAPED", QDate(2024, 3, 5)},
                             {"DATCONTPED", QDate(2024, 3, 6)},
                             {"VECTOPED", QDate(2024, 4, 5)},
                             {"TOTPARCPED", 3},
                             {"VALCONTPED", 1234.5},
                             {"SITUAPED", "S"}});
    TestUser user;
    const QStringList lines = printed(user, REL_LISTAPEDIDOS, "order_listing", [&] {
        user.inForm("TFRMRELLISTAPEDIDOS", [&] {
            user.choose("RADORDEMEMISSAO", "Código Cliente");
            user.press("BTNOK");
        });
    });
    EXPECT_THAT(lines, Contains("PEDIDO PARA CLIENTE INEXISTENTE NO CADASTRO DE CLIENTES: A0"));
    EXPECT_THAT(lines, Contains("   1.234      57       0 C001       V01         5102   05/03/2024 "
                                "06/03/2024 05/04/2024     3        1.234,50 Já emitido"));
    EXPECT_EQ(lines.filter("Total de Pedidos").value(0).simplified(), "Total de Pedidos: 2 - R$: 1.244,50");
}

TEST(QuoteListings, TakeTheSituationsAndContentsThatAreChosen) {
    Installation company({"FATURCTV", "FATUROPE", "CONTACLI"});
    double value = 1;
    for (const auto& [situation, content] : {std::pair{"A", "M"}, {"P", "S"}, {"D", "A"}, {"F", "M"}}) {
        company.add("FATURCTV", {{"NUMCOTCTV", value},
                                 {"CODCLICTV", "C1"},
                                 {"SITUACTV", situation},
                                 {"CONTEUDCTV", content},
                                 {"TOTALCTV", value}});
        value *= 2;
    }
    TestUser user;
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"", "Independe", "0 0,00"},
        {"CHKPRODeFATURAMENTO", "Independe", "1 4,00"},
        {"CHKEMPRODUCAO", "Independe", "2 6,00"},
        {"CHKTODASasACIMA", "Independe", "4 15,00"},
        {"CHKTODASasACIMA", "Produto", "3 13,00"},
        {"CHKTODASasACIMA", "Serviço", "2 6,00"}};
    for (const auto& [box, content, total] : cases) {
        const QStringList lines = printed(user, REL_POSICAOdasCOTACOESVENDAS, "quote_position", [&] {
            user.inForm("TFRMRELPOSICAOdasCOTACOESVENDAS", [&] {
                user.press("CHKEM_ABERTO");
                if (*box) user.press(box);
                user.choose("RADCONTEUDCTV", content);
                user.press("BTNOK");
            });
        });
        EXPECT_EQ(lines.filter("selecionadas").value(0).section(':', 1).simplified(), total);
        EXPECT_EQ(lines.filter("cadastradas").value(0).section(':', 1).simplified(), "4 15,00");
    }
    const QStringList lines = printed(user, REL_COTBAIXADAS, "quotes_in_billing", [&] {
        user.inForm("TFRMRELCOTBAIXADAS", [&] { user.press("BTNOK"); });
    });
    EXPECT_EQ(lines.filter("faturadas").value(0).section(':', 1).simplified(), "2 12,00");
}

TEST(QuoteListings, AddNoOtherCurrencyToReais) {
    Installation company({"FATURCTV", "FATUROPE", "CONTACLI"});
    int number = 0;
    for (const auto& [currency, value] : {std::pair{"", 10}, {"USD", 100}, {"USD", 50}, {"EUR", 1}})
        company.add("FATURCTV", {{"NUMCOTCTV", ++number},
                                 {"CODCLICTV", "C1"},
                                 {"SITUACTV", "F"},
                                 {"CODMOECTV", currency},
                                 {"TOTALCTV", value}});
    TestUser user;
    const std::tuple<void (*)(), const char*, const char*, const char*> listings[] = {
        {REL_COTBAIXADAS, "TFRMRELCOTBAIXADAS", nullptr, "faturadas: 4 10,00 EUR 1,00 USD 150,00"},
        {REL_POSICAOdasCOTACOESVENDAS, "TFRMRELPOSICAOdasCOTACOESVENDAS", "CHKTODASasACIMA",
         "Em Faturamento: 4 100,0% 10,00 100,0% EUR 1,00 USD 150,00"},
        {REL_POSICAOdasCOTACOESVENDAS, "TFRMRELPOSICAOdasCOTACOESVENDAS", "CHKTODASasACIMA",
         "selecionadas: 4 10,00 EUR 1,00 USD 150,00"}};
    for (const auto& [listing, name, situation, total] : listings) {
        const auto choose = [&, form = name, box = situation] {
            user.inForm(form, [&user, box] {
                if (box) user.press(box);
                user.press("BTNOK");
            });
        };
        const QString text = printed(user, listing, name, choose).join(' ').simplified();
        EXPECT_TRUE(text.contains(total)) << text.toStdString();
        EXPECT_EQ(text.count("Valores em: USD"), 2);
    }
}
