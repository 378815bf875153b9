#include "utilities/orders/order_tools.h"

#include <gmock/gmock.h>

#include <QTimer>

#include "framework/state/state.h"
#include "support/accounting.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

struct OrderTools : testing::Test {
    OrderTools() { znGERAL.DATADIA = QDate(2025, 3, 15); }
    QString column(const char* table, const char* name) {
        company.open();
        return Accounting::rows(table, {name}).join("");
    }

    Installation company{QString("FATURINS ZUNOPINS FATURPED FATURHPE FATURCTV CONTAFOR").split(' ')};
    TestUser user;
};

}  // namespace

TEST_F(OrderTools, ApprovesTheOrderFoundByItsNumber) {
    for (int number : {1, 2, 1234567})
        company.add("FATURPED", {{"NUMEROPED", number}, {"CODDESPED", number == 2 ? "D" : "F"}});
    user.inForm("TFRMAPROVACAO", [&] {
        user.type("TXTNUMEROPEDALT", "2");
        user.press("BTNINDIVIDUAL");
        user.type("TXTNUMEROPEDALT", "1234567");
        user.press("BTNINDIVIDUAL");
        user.press("BTNSAIDA");
    });
    user.answer("NÃO DEPENDE DE APROVAÇÃO: 2");
    user.answer("No. do Pedido: 1234567", "Sim");
    FATURPED_APROVACAO();
    EXPECT_EQ(column("FATURPED", "CODDESPED"), "FDA");
}

TEST_F(OrderTools, AnApprovalIsForTheCustomerWhoWasNamed) {
    company.add("FATURPED", {{"NUMEROPED", 1}, {"CODDESPED", "F"}, {"CODCLIPED", "C1"}, {"VALCONTPED", 800}});
    user.inForm("TFRMAPROVACAO", [&] {
        QTimer::singleShot(0, [this] { company.change("FATURPED", {{"CODCLIPED", "C2"}}); });
        user.press("BTNINDIVIDUAL");
        user.press("BTNSAIDA");
    });
    user.answer("Código Cliente: C1", "Sim");
    user.answer("ALTERADO POR OUTRO USUÁRIO");
    FATURPED_APROVACAO();
    EXPECT_EQ(column("FATURPED", "CODDESPED"), "F");
}

TEST_F(OrderTools, AnApprovalIsForTheMarkedOrderAlone) {
    for (int number : {1, 2}) company.add("FATURPED", {{"NUMEROPED", number}, {"CODDESPED", "F"}});
    user.inForm("TFRMAPROVACAO", [&] {
        company.change("FATURPED", {{"CODDESPED", "A"}});  // the first one, at another station
        user.answer("ALTERADO POR OUTRO USUÁRIO. A APROVAÇÃO NÃO FOI EFETUADA: 1");
        user.press("BTNINDIVIDUAL");
        user.answer("No. do Pedido: 2", "Sim");
        user.press("BTNINDIVIDUAL");
        user.answer("NÃO EXISTEM PEDIDOS");
        user.press("BTNINDIVIDUAL");
        user.press("BTNSAIDA");
    });
    FATURPED_APROVACAO();
    EXPECT_EQ(column("FATURPED", "CODDESPED"), "AA");
}

TEST_F(OrderTools, ApprovingAllQuotesTouchesOnlyTheBlockedOnes) {
    int number = 0;
    for (const char* code : {"F", "S", "F", "D"})
        company.add("FATURCTV", {{"NUMCOTCTV", ++number}, {"CODDESCTV", code}, {"TOTALCTV", 10.25}});
    company.add("FATURCTV", {{"NUMCOTCTV", 5}, {"CODDESCTV", "F"}, {"CODMOECTV", "USD"}, {"TOTALCTV", 100}});
    user.inForm("TFRMAPROVACAO", [&] { user.press("BTNAPROVAGERAL"); });
    user.answer("todas as Cotações", "Sim");
    user.answer("20,50\nValor total aprovado em USD:         100,00");
    user.answer("NÃO EXISTEM COTAÇÕES");
    FATURCTV_APROVACAO();
    FATURCTV_APROVACAO();
    EXPECT_EQ(column("FATURCTV", "CODDESCTV"), "ASADA");
}

TEST_F(OrderTools, EstimatesTheUseOfFormsAndKeepsTheRestOfTheColumn) {
    company.change("FATURINS", {{"NOTFISINS", QString(60, ' ') + "RESTO"}});
    for (const auto& [note, day] :
         {std::pair{1, QDate(2024, 12, 14)}, {101, QDate(2025, 1, 1)}, {700, QDate(2025, 3, 2)}})
        company.add("FATURPED",
                    {{"NUMEROPED", note}, {"NUMNFPED", note}, {"DATCONTPED", day}, {"SITUAPED", "S"}});
    user.inForm("TFRMCTRFORM", [&] {
        user.type("TXTDATULTCOM", "31/01/2024");
        user.type("TXTQTDCOM", "1000");
        user.type("TXTCUSTOT", "250");
        user.press("BTNCALCULAR");
        user.press("BTNOK");
    });
    CTR_FORMULARIO();
    company.open();
    EXPECT_EQ(DMARQUIVOS.TBARQINS.text("NOTFISINS"),
              "31/01/2024 1000    250,00  300      0,2510/05/2024          RESTO");
}
