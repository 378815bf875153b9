#include "framework/ui/pick_list.h"

#include <gtest/gtest.h>

#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "platform/ui/form.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

Table& customers = DMCONTAS.TBCONTACLI;

QList<GridColumn> customerColumns() {
    return {{"Cliente", "CODIGOCLI", 100,
             [](GridCell& cell) {
                 cell.color = customers.text("SITUATICLI") == "N" ? colors::Red : colors::Green;
             }},
            {"Estado", "ESTADOCLI", 55},
            {"Razão Social", "RAZSOCCLI", 450}};
}

// The register as its own code would describe it; each test changes what it is about.
struct Customers : PickList {
    Customers()
        : PickList{.table = customers,
                   .columns = customerColumns(),
                   .searchedColumn = "RAZSOCCLI",
                   .chosenColumn = "CODIGOCLI"} {
        PROC_INCALT = [this](TfmINCALT mode) { modes += mode; };
        PROC_CONSULTA = [] {};
    }
    QList<TfmINCALT> modes;
};

class PickListTest : public testing::Test {
  protected:
    PickListTest() {
        const char* names[] = {
            "MARIA DE LOURDES CONFECÇÕES LTDA", "PADARIA ESTRELA DO NORTE", "SUPERMERCADO CAMARGO",
            "CAIXA D'ÁGUA \"AZUL\" LTDA",       "TRANSPORTES BOA VIAGEM",   "Mercearia do João"};
        int number = 0;
        for (const char* name : names)
            company.add("CONTACLI", {{"CODIGOCLI", QString("C%1").arg(++number, 3, 10, QChar('0'))},
                                     {"RAZSOCCLI", name},
                                     {"ESTADOCLI", number % 2 ? "SP" : "MG"},
                                     {"SITUATICLI", number % 3 ? "A" : "N"}});
    }
    QStringList shown() {
        QStringList codes;
        const auto& grid = user.find<TableGrid>("DBGGRIDINICIAL");
        for (int row = 0; !grid.rowTexts(row).isEmpty(); ++row) codes += grid.rowTexts(row).first();
        return codes;
    }

    Installation company{{"CONTACLI", "ZUNOPLOG"}};
    TestUser user;
    Customers list;
    LineEdit field;
};

TEST_F(PickListTest, FindsByPartOfTheNameAndBringsTheCodeBack) {
    const struct {
        const char *typed, *codes;
    } cases[] = {
        {"=MAR", "C001 C003"},
        {"= mar ", "C001 C003"},
        {"=d'agua \"A", "C004"},
        {"=\" $ RAZSOCCLI OR \"\" = \"", ""},
        {"C00", "C001 C002 C003 C004 C005 C006"},
        {"=", "C001 C002 C003 C004 C005 C006"},
    };
    for (const auto& [typed, codes] : cases) {
        SCOPED_TRACE(typed);
        field.setText(typed);
        user.inForm("TFRMZNMANUT", [&] {
            EXPECT_EQ(shown().join(' '), codes);
            user.press("BTNSAIDA");
        });
        EXPECT_FALSE(MNTEXECUTA(list, &field));
        EXPECT_EQ(field.text(), typed);
        EXPECT_FALSE(customers.isOpen());
    }

    field.setText("=MAR");
    user.inForm("TFRMZNMANUT", [&] {
        EXPECT_EQ(user.focused(), "DBGGRIDINICIAL");
        user.key(Qt::Key_Down);
        user.key(Qt::Key_Return);
    });
    EXPECT_TRUE(MNTEXECUTA(list, &field));
    EXPECT_EQ(field.text(), "C003");
}

TEST_F(PickListTest, EnterBringsBackWhatWasJustAddedOrFound) {
    list.PROC_INCALT = [](TfmINCALT) { Installation::add(customers, {{"CODIGOCLI", "C007"}}); };
    list.PROC_CONSULTA = [] { EXPECT_TRUE(customers.seek("C003")); };
    for (const auto& [button, code] : {std::pair{"BTNNOVO", "C007"}, {"BTNCONSULTA", "C003"}}) {
        user.inForm("TFRMZNMANUT", [&] {
            user.focus(button);
            user.key(Qt::Key_Return);
            user.key(Qt::Key_Return);
        });
        EXPECT_TRUE(MNTEXECUTA(list, &field));
        EXPECT_EQ(field.text(), code);
    }
}

// A form with a field for the customer's code, as orders have it.
class TFRMPEDIDO : public Form {
  public:
    explicit TFRMPEDIDO(const PickList& list) {
        body().row("Cliente", TXTCODCLIPED);
        body().row("Vendedor", TXTCODVENPED);
        lookUp(TXTCODCLIPED, [&] { MNTEXECUTA(list, &TXTCODCLIPED); });
        whenLeft(TXTCODCLIPED, [this] { return TXTCODCLIPED.text() == "C002"; });
    }

  private:
    CONTROL(LineEdit, TXTCODCLIPED, 10);
    CONTROL(LineEdit, TXTCODVENPED, 10);
};

TEST_F(PickListTest, FillsTheFieldAndLeavesTheCallersRecordAlone) {
    company.open();
    ASSERT_TRUE(customers.seek("C005"));
    customers.setFilter("ESTADOCLI = \"SP\"");
    TFRMPEDIDO order(list);
    user.inForm("TFRMPEDIDO", [&] {
        user.type("TXTCODCLIPED", "=PADARIA");
        user.inForm("TFRMZNMANUT", [&] { user.press("BTNESCOLHA"); });
        user.key(Qt::Key_F8);
        EXPECT_EQ(user.text("TXTCODCLIPED"), "C002");
        EXPECT_EQ(user.focused(), "TXTCODCLIPED");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "TXTCODVENPED");
        user.press("BTNOK");
    });
    order.exec();
    EXPECT_EQ(customers.text("CODIGOCLI"), "C005");
    EXPECT_EQ(customers.filter(), "ESTADOCLI = \"SP\"");
}

TEST_F(PickListTest, JumpsWhileTheKeyIsTyped) {
    user.inForm("TFRMZNMANUT", [&] {
        EXPECT_EQ(user.focused(), "TXTCHAVEPESQ");
        user.typeHere("c004");
        EXPECT_EQ(customers.text("CODIGOCLI"), "C004");
        user.typeHere("X");  // nothing begins so: stays
        EXPECT_EQ(customers.text("CODIGOCLI"), "C004");
        user.focus("DBGGRIDINICIAL");
        EXPECT_EQ(user.text("TXTCHAVEPESQ"), "");
        user.typeHere("C002");
        EXPECT_EQ(customers.text("CODIGOCLI"), "C002");
        user.key(Qt::Key_Return);
        EXPECT_EQ(list.modes, QList{fmALTERACAO});
        EXPECT_FALSE(user.findWidget("BTNESCOLHA").isVisible());
        EXPECT_FALSE(user.findWidget("BTNMNUDUPLICA").isVisible());
        user.key(Qt::Key_Escape);
    });
    EXPECT_FALSE(MNTEXECUTA(list));
}

TEST_F(PickListTest, JumpsToNumbersToo) {
    company.create({"FATURPED"});
    Table& orders = DMFATURA.TBFATURPED;
    for (const int number : {5, 12, 1234567}) company.add(orders, {{"NUMEROPED", number}});
    user.inForm("TFRMZNMANUT", [&] {
        user.typeHere("12");
        EXPECT_EQ(orders.integer("NUMEROPED"), 12);
        user.typeHere("x");
        EXPECT_EQ(orders.integer("NUMEROPED"), 12);
        user.press("BTNSAIDA");
    });
    MNTEXECUTA({.table = orders, .columns = {{"Pedido", "NUMEROPED", 80}}});
}

// The texts that the usage log has got.
QStringList logged() {
    QStringList texts;
    Table& log = DMARQUIVOS.TBZUNOPLOG;
    const OpenTables opened(log);
    for (bool found = log.first(); found; found = log.next()) texts += log.text("CAMPOLOG");
    return texts;
}

TEST_F(PickListTest, LogsWhatWasDone) {
    znGERAL.CODIGOUSU = "ANA";
    list.isDuplicable = true;
    bool saves = false;
    list.PROC_INCALT = [&](TfmINCALT mode) {
        if (mode == fmALTERACAO) return;
        customers.last();  // to tell the last code in use
        customers.first();
        if (saves) company.add(customers, {{"CODIGOCLI", mode == fmINCLUSAO ? "C100" : "C200"}});
    };
    user.inForm("TFRMZNMANUT", [&] {
        user.typeHere("C003");
        user.press("BTNNOVO");
        EXPECT_EQ(customers.text("CODIGOCLI"), "C003");
        user.press("BTNALTERA");
        saves = true;
        user.press("BTNNOVO");
        EXPECT_EQ(customers.text("CODIGOCLI"), "C100");
        user.press("BTNMNUDUPLICA");
        user.answer("Confirma a exclusão do registro selecionado ?", "Não");
        user.press("BTNEXCLUI");
        user.answer("Confirma a exclusão do registro selecionado ?", "Sim");
        user.press("BTNEXCLUI");
        EXPECT_FALSE(shown().contains("C200"));
        user.press("BTNSAIDA");
    });
    MNTEXECUTA(list);
    EXPECT_EQ(logged(), QStringList({"Alt.: C003", "Inc.: C100", "Inc.: C200", "Exc.: C200"}));
}

TEST_F(PickListTest, OffersNothingOfAnEmptyList) {
    list.PROC_INCALT = [](TfmINCALT) { FAIL(); };
    list.PROC_EXCLUI = [] { FAIL(); };
    field.setText("=NINGUEM");
    user.inForm("TFRMZNMANUT", [&] {
        user.answer("NÃO EXISTEM REGISTROS DISPONÍVEIS PARA A ALTERAÇÃO SOLICITADA.");
        user.press("BTNALTERA");
        user.answer("NÃO EXISTEM REGISTROS DISPONÍVEIS PARA A EXCLUSÃO SOLICITADA.");
        user.press("BTNEXCLUI");
        user.press("BTNESCOLHA");
        user.press("BTNSAIDA");
    });
    EXPECT_FALSE(MNTEXECUTA(list, &field));
}

}  // namespace
