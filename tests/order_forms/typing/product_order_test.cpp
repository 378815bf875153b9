#include <QLineEdit>
#include <QToolTip>

#include "framework/state/folders.h"
#include "framework/tables/records.h"
#include "order_forms/typing/commitment_choice.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_expenses.h"
#include "orders/order_tables.h"
#include "orders/quotes/quote.h"
#include "orders/saving/proposals.h"
#include "orders/saving/waiting_orders.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"
#include "platform/ui/controls.h"
#include "product_clerk.h"

namespace {

struct ProductOrder : ProductClerk {};

TEST_F(ProductOrder, IsTypedByKeyboardAloneWithTotalsThatFollow) {
    set(flg16EMPTEMVEN, "S");
    set(flg48EMPTEMCON, "S");
    set(flg19DESTMERINS, "I");
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"NOMEVEN", "ANA SOUZA"}, {"COMISVEN", 3}});
    change(
        "CONTACLI", {"C1"},
        {{"CODVENCLI", "V1"}, {"CODTCPCLI", "2X"}, {"LIMCRECLI", 9000}, {"OBSCLI", "ENTREGAR PELA MANHÃ"}});
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
    EXPECT_TRUE(include(kHeader, [&] {
        EXPECT_EQ(user.text("LBLCREDISP"), "-----");
        keys("||C1|");
        EXPECT_EQ(user.text("LBLCREDISP").trimmed(), "9.000,00");
        EXPECT_EQ(user.text("TXTNOMENATPED"), "VENDA");
        for (int i = 0; i < 15 && user.focused() != "BTNPRODUTOS"; ++i) keys("|");
        user.inForm("TFRMPEDDIGPRODUTO", [&] {
            keys("Z1||10||A7||2,5|80|");
            EXPECT_EQ(line("LBXPRODUTOS", 1), "A7|PARAFUSO A7|01|5.102|2,5000|80,0000|200,00");
            EXPECT_EQ(user.text("LBLVALCONTPED"), "1.320,00");
            keys("Z1|");
            EXPECT_EQ(user.focused(), "TXTQTDITEPEM");
            for (const char* tab : {"Outras informações", "Importação", "Cálculos", "Geral"}) {
                user.showTab(tab);
                user.picture(QString("item ") + tab);
            }
            user.type("TXTQTDITEPEM", "5");
            keys("||||");
        });
        keys("|");
        EXPECT_EQ(user.text("BTNPRODUTOS"), "&Produtos !");
        EXPECT_EQ(user.text("LBLVALCONTPED"), "770,00");
        for (const char* tab :
             {"Volumes", "outras Informações", "OBservações", "Exterior", "Finalidade", "Geral"}) {
            user.showTab(tab);
            user.picture(QString("order ") + tab);
        }
        EXPECT_EQ(user.focused(), "BTNOK");
        keys("|");
    }));
    EXPECT_EQ(rows("FATURPED", "NUMEROPED CODTCPPED CODVENPED COMIVENPED VALCONTPED PESOBRUPED"),
              "1|2X|V1|3|770|11.25");
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM QTDITEPEM VALICMPEM"), "A7|2.5|36;Z1|5|90");
    EXPECT_EQ(figure("ESTOQMAT", {"Z1"}, "QTDEPED"), -5);
    EXPECT_EQ(Installation::count("CONTBLOG"), 1);
    EXPECT_EQ(rows("FATURINS", "CODTCPINS"), "2X");
}

TEST_F(ProductOrder, RefusalsLeadToTheirField) {
    set(flg16EMPTEMVEN, "S");
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}});
    const struct {
        const char *tab, *control, *wrong, *right, *message, *faulty;
    } cases[] = {
        {"Geral", "TXTCODVENPED", "", "V1", "VENDEDOR NÃO FOI INFORMADO", nullptr},
        {"Geral", "TXTCODTCPPED", "", "1X", "CONDIÇÃO DE PAGAMENTO NÃO", nullptr},
        {"Geral", "TXTNOMENATPED", "", "VENDA", "NATUREZA DA OPERAÇÃO", nullptr},
        {"Geral", "TXTCODFISPED1", "6102", "5102", "", nullptr},
        {"Geral", "TXTDSAIMERPED", "050426", "040426", "MAIS 30 DIAS", nullptr},
        {"Volumes", "TXTPLACAPED", "ABC-1234", "", "ESTADO DA PLACA", "TXTESTPLACPED"},
        {"Volumes", "TXTPLACAPED", "ABC", "", "7 (SETE) CARACTERES", nullptr},
        {"Volumes", "TXTVALFREPED", "10", "0", "MODALIDADE DO FRETE", "CMBCODFRETPED"},
        {"outras Informações", "TXTNFDOCLIPEDDAT", "060326", "", "NF DO CLIENTE", nullptr},
    };
    EXPECT_TRUE(include(kHeader, [&] {
        refused("BTNPRODUTOS", "CÓDIGO FISCAL AINDA NÃO DEFINIDO. NÃO PODE INFORMAR PRODUTOS.",
                "TXTCODFISPED1");
        refused("BTNOK", "CÓDIGO DO CLIENTE NÃO FOI INFORMADO. É OBRIGATÓRIO.", "TXTCODCLIPED");
        keys("C1|");
        refused("BTNOK", "NÃO FOI INFORMADO SERVIÇO E NEM PRODUTO", "BTNPRODUTOS");
        typeItems("A7||1||");
        for (const auto& [tab, control, wrong, right, message, faulty] : cases) {
            user.showTab(tab);
            user.type(control, wrong);
            user.showTab("Exterior");
            refused("BTNOK", message, faulty ? faulty : control);
            user.type(control, right);
        }
        user.showTab("Volumes");
        user.type("TXTCODTRANPED", "");
        user.choose("CMBCODFRETPED", "1-Destinatário(FOB)");
        refused("BTNOK", "TRANSPORTADORA NÃO FOI", "TXTCODTRANPED");
        user.choose("CMBCODFRETPED", "9-Sem Transporte");
        user.press("BTNOK");
    }));
}

// No check asks for PIS and COFINS, which stand before the declaration's number.
TEST_F(ProductOrder, EnterLeadsThroughAllThatWasPaidAtCustoms) {
    addCfop("3.102", {{"OPERAFIS", "C"}, {"CSTIPIFIS", "00"}, {"CSTPISFIS", "50"}, {"CSTFINFIS", "50"}});
    company.add("CONTACLI", {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "EX"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C3");
        user.type("TXTCODFISPED1", "3102");
        inItems([&] {
            user.answer("NÚMERO DA ADIÇÃO");
            keys("A7||1|100|1|1|||||");
            user.press("BTNSAIDA");
        });
        user.answer("NÚMERO DA DECLARAÇÃO");
        user.press("BTNOK");
        keys("2,10|9,65|||26BR0001234567|050326|SANTOS|SP|050326|");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALPISCPED VALFINCPED"), "2.1|9.65");
}

// Alt with a button's letter clicks it while the cursor stays in the field.
TEST_F(ProductOrder, ButtonsByTheirKeyCheckTheFieldFirstAndNeedOnlyTheTablesOfOrders) {
    set(flg13QTDNAODIS, "S");
    const auto byKey = [&](const char* button) { user.find<QPushButton>(button).click(); };
    DBCLOSEGERAL();
    const OpenTables tables(PEDIDOdeVENDAS_ARQUIVOS());
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C9");
        user.answer("INEXISTENTE");
        byKey("BTNPRODUTOS");
        keys("C2");
        user.inForm("TFRMPEDDIGPRODUTO", [&] {
            user.answer("Saldo se for confirmado", "Sim");
            keys("A7||1||");
            user.key(Qt::Key_Down);
            user.answer("Saldo se for confirmado", "Sim");
            keys("|2||||");
        });
        byKey("BTNPRODUTOS");
        user.inForm("TFRMCOMINTEGRACAOFATURA", [&] {
            user.focus("TXTPREREFEPED");
            user.answer("NÃO EXISTEM COMPROMISSOS");
            user.key(Qt::Key_F8);
            user.press("BTNCANCELA");
        });
        byKey("BTNRECEBER");
        user.inForm("TFRMPFATHISTORICOdoFATURAMENTO", [&] { user.key(Qt::Key_Escape); });
        user.press("BTNHISTORICO");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 VALICMPED"), "6.102|24");
}

TEST_F(ProductOrder, ShowsNothingOfACustomerWhoIsRefused) {
    change("CONTACLI", {"C2"}, {{"LIMCRECLI", 100}, {"TOTALCZCLI", 300}});
    EXPECT_FALSE(include(kHeader, [&] {
        for (const char* shown : {"-----", "0,00"}) {
            user.type("TXTCODCLIPED", "C2");
            user.answer("CLIENTE JÁ ESTÁ SEM CRÉDITO DISPONÍVEL.", "Não");
            user.key(Qt::Key_Return);
            EXPECT_EQ(user.text("LBLLIMCRECLI").trimmed(), shown);
            EXPECT_EQ(isEnabled("BTNHISTORICO"), *shown == '0');
            user.type("TXTCODCLIPED", "C1");
            user.key(Qt::Key_Return);
        }
        giveUp();
    }));
}

TEST_F(ProductOrder, GivingUpAsksFirstAndReturnsTheNumber) {
    EXPECT_FALSE(include(kHeader, [&] { user.key(Qt::Key_Escape); }));
    EXPECT_FALSE(include(kHeader, [&] {
        EXPECT_EQ(user.text("TXTNUMEROPED"), "1");
        user.type("TXTCODCLIPED", "C1");
        inItems([&] {
            keys("A7||3");
            user.answer("não foi confirmado", "Não");
            user.key(Qt::Key_Escape);
            keys("||||");
        });
        user.answer("Deseja abandonar", "Não");
        user.key(Qt::Key_Escape);
        EXPECT_EQ(user.text("LBLVALMATPED"), "300,00");
        giveUp();
    }));
    EXPECT_EQ(Installation::count("FATURPED"), 0);
    EXPECT_EQ(rows("FATURINS", "NUMPEDINS"), "0");
}

TEST_F(ProductOrder, AlterationChangesNothingByItselfAndKeepsWhatIsTypedWhenOvertaken) {
    TmanFATURPED order = goodsOrder();
    order.KTBOBSPEDEMPRESA = {"LIGAR ANTES"};
    order.KTBOBSPEDFISCO = {"ISENTO"};
    order.campNOMENATPED = "VENDA ESPECIAL";
    order = saved(order);
    const auto walkThrough = [&](const char* button) {
        return alter(1, kHeader, [&] {
            EXPECT_FALSE(isEnabled("TXTNUMEROPED"));
            for (int i = 0; i < 60 && user.focused() != "BTNOK"; ++i) user.key(Qt::Key_Tab);
            user.press(button);
        });
    };
    EXPECT_FALSE(walkThrough("BTNCANCELA"));
    EXPECT_TRUE(walkThrough("BTNOK"));
    EXPECT_TRUE(*loaded(1).asLoaded == *order.asLoaded);

    EXPECT_FALSE(alter(1, kHeader, [&] {
        user.type("TXTNOMENATPED", "OUTRA");
        issued(loaded(1), 77);
        user.answer("FOI EMITIDO POR OUTRA ESTAÇÃO");
        user.press("BTNOK");
        EXPECT_EQ(user.text("TXTNOMENATPED"), "OUTRA");
        giveUp();
    }));
    EXPECT_EQ(rows("FATURPED", "SITUAPED NOMENAT"), "S|VENDA ESPECIAL");
}

TEST_F(ProductOrder, CustomerIsAskedAboutOnceAndDoesNotOverwriteWhatIsTyped) {
    set(flg48EMPTEMCON, "S");
    company.change("FATURINS", {{"MESREFFAT", "02/2026"}});
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "2X"}, {"FLAG_CLI", "  S  N         S"}});
    include(kHeader, [&] {
        user.answer("BLOQUEADO", "Sim");
        keys("||C1|");
        user.type("TXTCODTCPPED", "3X");
        user.focus("TXTCODCLIPED");
        keys("|");
        EXPECT_EQ(user.text("TXTCODTCPPED"), "3X");
        EXPECT_FALSE(isEnabled("TXTMESREFFAT"));
        user.press("Contrato");
        EXPECT_EQ(user.text("TXTMESREFFAT"), "03/2026");
        user.answer("CLIENTE NÃO TEM COBRANÇA POR CONTRATO");
        keys("|");
        giveUp();
    });
}

TEST_F(ProductOrder, PurposeAndCfopChooseTheirFields) {
    for (const char* cfop : {"5.929", "7.501"}) company.add("LIVROFIS", {{"CODIGOFIS", cfop}});
    const auto usable = [&] {
        QStringList names;
        for (const QString name : {"NFCBASECALCULO", "NFCVALORUNITARIO", "NFCQUANTIDADE", "NFCVALORAJUSTE",
                                   "NFREFEPED", "NFFAZREFE_CUPOM", "IDEREFEPED"})
            if (user.findWidget("TXT" + name).isEnabled()) names << name;
        return names.join(' ');
    };
    const std::pair<const char*, const char*> purposes[] = {
        {"2b - NFe complementar de Sub.Tributária", "NFCBASECALCULO NFREFEPED"},
        {"2f - NFe complementar de Quantidade", "NFCQUANTIDADE NFREFEPED"},
        {"4 - NFe de Devolução", "NFREFEPED IDEREFEPED"},
        {"1 - NFe Normal", ""},
        {"3 - NFe de Ajuste", "NFCVALORAJUSTE"}};
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "5929");
        keys("|");
        EXPECT_EQ(usable(), "NFREFEPED NFFAZREFE_CUPOM IDEREFEPED");
        user.type("TXTCODFISPED1", "7501");
        keys("|");
        EXPECT_EQ(usable(), "IDEREFEPED");
        user.type("TXTCODFISPED1", "5102");
        keys("|");
        user.showTab("Finalidade");
        for (const auto& [purpose, fields] : purposes) {
            user.press(purpose);
            EXPECT_EQ(usable(), fields);
        }
        user.type("TXTNFCVALORAJUSTE", "45,6");
        user.press("2d - NFe complementar de Observações");
        refused("BTNOK", "SEM O RESPECTIVO TEXTO", "GRDOBSPEDFISCO");
        user.showTab("Finalidade");
        user.press("2a - NFe complementar de ICMS");
        user.type("TXTNFREFEPED", "12");
        refused("BTNOK", "SEM A RESPECTIVA DATA", "TXTDTREFEPED");
        user.type("TXTNFREFEPED", "0");
        user.press("3 - NFe de Ajuste");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(1).campVALICMPED, 45.6);
    EXPECT_FALSE(alter(1, kHeader, [&] {
        EXPECT_EQ(user.text("TXTNFCVALORAJUSTE"), "45,60");
        user.key(Qt::Key_Escape);
    }));
}

// A ship of granite blocks.
TEST_F(ProductOrder, WeightAndExpensesMayBeThoseOfAWholeShip) {
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        typeItems("A7||1||");
        user.showTab("Volumes");
        user.type("TXTCODTRANPED", "T1");
        user.choose("CMBCODFRETPED", "0-Remetente(CIF)");
        user.type("TXTVALFREPED", "1398650");
        user.type("TXTPESOBRUPED", "2700125,5");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALFREPED PESOBRUPED"), "1398650|2700125.5");
}

TEST_F(ProductOrder, TypedWeightsStayUntilTheyAreComputedAgain) {
    include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        typeItems("A7||2||");
        user.showTab("Volumes");
        EXPECT_EQ(user.text("TXTPESOBRUPED"), "3,000");
        user.type("TXTPESOBRUPED", "9");
        typeItems("M3||2||");
        EXPECT_TRUE(QToolTip::text().startsWith("O peso bruto digitado continua: 9,000 kg."));
        EXPECT_EQ(user.text("TXTPESOBRUPED"), "9,000");
        EXPECT_EQ(user.text("TXTPESOLIQPED"), "5,000");
        user.press("BTNRECALCULAPESO");
        EXPECT_EQ(user.text("TXTPESOBRUPED"), "6,000");
        giveUp();
    });
}

TEST_F(ProductOrder, QuoteMustBeUsable) {
    const struct {
        const char *situation, *message, *answer;
    } quotes[] = {{"B", "NÃO FOI APROVADA", "OK"},
                  {"N", "JÁ FOI CANCELADA", "OK"},
                  {"F", "No. da Cotação: 3", "Não"},
                  {"C", "No. da Cotação: 4", "Não"}};
    include(kHeader, [&] {
        int number = 0;
        for (const auto& [situation, message, answer] : quotes) {
            company.add("FATURCTV", {{"NUMCOTCTV", ++number}, {"SITUACTV", situation}});
            user.type("TXTNUMCOTPED", QString::number(number));
            user.answer(message, answer);
            user.key(Qt::Key_Tab);
            EXPECT_EQ(user.focused(), "TXTNUMCOTPED");
        }
        giveUp();
    });
}

// A typed one stays for whoever has none of his own.
TEST_F(ProductOrder, TheSalesmanOfAQuoteEarnsNothingFromTheNextCustomer) {
    set(flg16EMPTEMVEN, "S");
    for (const char* salesman : {"V1", "V3"})
        company.add("FATURVEN", {{"CODIGOVEN", salesman}, {"COMISVEN", 3}});
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"CODVENCTV", "V3"}});
    OrderEntry entry;
    QStringList proposed;
    for (const char* typed : {"V1", ""}) {
        user.inForm(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            if (*typed) user.type("TXTCODVENPED", typed);
            typeItems("A7||1||");
            user.press("BTNOK");
        });
        EXPECT_TRUE(entry.FATURPED_INCALT(fmINCLUSAO));
        user.inForm(kHeader, [&] {
            user.type("TXTCODCLIPED", "C2");
            user.focus("TXTCODTCPPED");
            proposed << user.text("TXTCODVENPED");
            giveUp();
        });
        EXPECT_FALSE(entry.FATURPED_INCALT(fmINCLUSAO));
    }
    EXPECT_EQ(proposed, (QStringList{"V1", ""}));
}

TEST_F(ProductOrder, PartOfAQuoteIsPaidAndEarnsAsAgreedUnlessSomethingElseIsTyped) {
    set(flg16EMPTEMVEN, "S");
    for (const char* salesman : {"V1", "V2", "V3"})
        company.add("FATURVEN", {{"CODIGOVEN", salesman}, {"COMISVEN", 3}});
    change("CONTACLI", {"C1"}, {{"CODVENCLI", "V1"}, {"CODTCPCLI", "1X"}});
    const QString proposed = withFlag({}, flg14a17INFORMADOS, "NNNN");  // by terms that were free by mistake
    for (const auto& [number, customer, means, flags] :
         {std::tuple{7, "C1", "15", QString()}, {8, "C2", "15", {}}, {9, "C1", "90", proposed}})
        company.add("FATURCTV", {{"NUMCOTCTV", number},
                                 {"SITUACTV", "A"},
                                 {"CODCLICTV", customer},
                                 {"CODTCPCTV", "3X"},
                                 {"INFPAGCTV", means},
                                 {"FLAG_CTV", flags},
                                 {"CODVENCTV", "V3"},
                                 {"COMIVENCTV", 5},
                                 {"CODPRJCTV", "OBRA"}});
    company.add("CONTAPRJ", {{"CODIGOPRJ", "OBRA"}});
    using Typed = QList<std::pair<const char*, const char*>>;
    const struct {
        Typed typed;
        const char* expected;
    } cases[] = {
        {{{"TXTCODCLIPED", "C1"}, {"TXTNUMCOTPED", "7"}}, "3X 15 V3 5"},
        {{{"TXTNUMCOTPED", "7"}, {"TXTCODCLIPED", "C1"}}, "3X 15 V3 5"},
        {{{"TXTCODCLIPED", "C1"}, {"TXTNUMCOTPED", "9"}}, "3X 99 V3 5"},
        {{{"TXTCODCLIPED", "C1"}, {"TXTNUMCOTPED", "7"}, {"TXTNUMCOTPED", ""}}, "1X 99 V1 3"},
        {{{"TXTCODCLIPED", "C1"}, {"TXTNUMCOTPED", "7"}, {"TXTNUMCOTPED", "8"}}, "1X 99 V1 3"},
        {{{"TXTCODCLIPED", "C2"}, {"TXTNUMCOTPED", "8"}, {"TXTCODCLIPED", "C1"}}, "1X 99 V1 3"},
        {{{"TXTCODCLIPED", "C1"}, {"TXTCODTCPPED", "2X"}, {"TXTCODVENPED", "V2"}, {"TXTNUMCOTPED", "7"}},
         "2X 99 V2 3"},
        {{{"TXTCODCLIPED", "C1"}, {"TXTNUMCOTPED", "7"}, {"TXTCODTCPPED", "1X"}, {"TXTCODVENPED", "V1"}},
         "1X 99 V1 3"},
        {{{"TXTCODCLIPED", "C1"},
          {"TXTNUMCOTPED", "7"},
          {"TXTCODTCPPED", "1X"},
          {"TXTCODVENPED", "V1"},
          {"TXTCODTCPPED", "3X"},
          {"TXTCODVENPED", "V3"}},
         "3X 15 V3 5"},
        {{{"TXTCODTCPPED", "2X"}, {"TXTCODCLIPED", "C2"}, {"TXTNUMCOTPED", "8"}}, "2X 99 V3 5"},
    };
    for (const auto& [typed, expected] : cases) {
        EXPECT_TRUE(include(kHeader, [&] {
            for (const auto& [field, text] : typed) user.type(field, text);
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        const TmanFATURPED order = loaded(DMFATURA.TBFATURPED.integer("NUMEROPED"));
        EXPECT_EQ(QString("%1 %2 %3 %4")
                      .arg(order.campCODTCPPED, order.campMEIOPAGPED, order.campCODVENPED)
                      .arg(order.campCOMIVENPED),
                  expected);
        EXPECT_EQ(order.campCODPRJPED, order.campNUMCOTPED != 0 ? "OBRA" : "");
    }
    // The same when it is corrected later.
    const auto correct = [&](const char* salesman, const char* terms) {
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1));
        user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
            user.type("TXTCODVENPED", salesman);
            user.type("TXTCODTCPPED", terms);
            user.press("BTNOK");
        });
        EXPECT_TRUE(OrderEntry().FATURPED_INCALT(fmALTERACAO));
        return rows("FATURPED", "CODTCPPED INFPAGPED CODVENPED COMIVENPED").section(';', 0, 0);
    };
    EXPECT_EQ(correct("V1", "1X"), "1X|99|V1|3");
    EXPECT_EQ(correct("V3", "3X"), "3X|15|V3|5");
}

TEST_F(ProductOrder, ADeliveryThatIsCorrectedIsPaidAndEarnsAsQuotedAsLongAsItIsForThatCustomer) {
    set(flg16EMPTEMVEN, "S");
    for (const char* salesman : {"V1", "V2", "V3"})
        company.add("FATURVEN", {{"CODIGOVEN", salesman}, {"COMISVEN", 3}});
    change("CONTACLI", {"C1"}, {{"CODVENCLI", "V1"}, {"CODTCPCLI", "1X"}});
    change("CONTACLI", {"C2"}, {{"CODVENCLI", "V2"}, {"CODTCPCLI", "1X"}});
    company.add("FATURCTV", {{"NUMCOTCTV", 7},
                             {"SITUACTV", "A"},
                             {"CODCLICTV", "C1"},
                             {"CODTCPCTV", "3X"},
                             {"CODVENCTV", "V3"},
                             {"COMIVENCTV", 5}});
    for (const auto& [terms, expected] : {std::pair{"1X", "C1|3X|V3|5"}, {"2X", "C1|2X|V3|5"}}) {
        change("CONTACLI", {"C2"}, {{"CODVENCLI", "V2"}});
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C2");
            user.type("TXTNUMCOTPED", "7");
            user.type("TXTCODTCPPED", terms);
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        const auto stored = [] {
            return rows("FATURPED", "CODCLIPED CODTCPPED CODVENPED COMIVENPED").section(';', -1);
        };
        const QString asSaved = stored();
        const auto correct = [&](const QStringList& customers, const char* cfop) {
            EXPECT_TRUE(alter(DMFATURA.TBFATURPED.integer("NUMEROPED"), kHeader, [&] {
                for (const QString& customer : customers) user.type("TXTCODCLIPED", customer);
                user.type("TXTCODFISPED1", cfop);
                user.press("BTNOK");
            }));
        };
        correct({"C1", "C2"}, "6102");
        EXPECT_EQ(stored(), asSaved);
        correct({"C1"}, "5102");
        EXPECT_EQ(stored(), expected);
        correct({"C2"}, "6102");
        EXPECT_EQ(stored(), QString("C2|%1|V2|3").arg(terms)) << "nothing was quoted to him";
        change("CONTACLI", {"C2"}, {{"CODVENCLI", "V3"}});
        correct({"C1"}, "5102");
        correct({"C2", "C1"}, "5102");
        EXPECT_EQ(stored(), expected);
        correct({"C2"}, "6102");
        EXPECT_EQ(stored(), QString("C2|%1|V3|3").arg(terms)) << "by the same salesman";
    }

    // In whatever order its quote and customer are corrected.
    using Typed = QList<std::pair<const char*, const char*>>;
    const std::pair<Typed, const char*> corrections[] = {
        {{{"TXTNUMCOTPED", "7"}, {"TXTCODCLIPED", "C1"}}, "C1|3X|V3|5"},
        {{{"TXTCODCLIPED", "C1"}, {"TXTNUMCOTPED", "7"}}, "C1|3X|V3|5"},
        {{{"TXTNUMCOTPED", "7"}, {"TXTCODCLIPED", "C1"}, {"TXTNUMCOTPED", ""}}, "C1|1X|V1|3"}};
    for (const auto& [typed, expected] : corrections) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C2");
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        EXPECT_TRUE(alter(DMFATURA.TBFATURPED.integer("NUMEROPED"), kHeader, [&] {
            for (const auto& [field, text] : typed) user.type(field, text);
            user.type("TXTCODFISPED1", "5102");
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPED", "CODCLIPED CODTCPPED CODVENPED COMIVENPED").section(';', -1), expected);
    }
}

// It was ordered before the prices of its quote were raised, and another school of the same payer gets it.
TEST_F(ProductOrder, ADeliveryThatPassesOnCostsWhatWasAgreedWhenItWasOrdered) {
    company.change("FATURINS", {{"DESMAXINS", 5}});
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"CODDESCTV", "D"}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 50}, {"CUSUNIPEM", 90}});
    deliverQuoted("C1", "A7||10||");
    change("FATURPEM", {7, "C", "A7"}, {{"CUSUNIPEM", 97.2}});
    for (const char* customer : {"C2", "C1"}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPED", "CODCLIPED VALMATPED CODDESPED"), QString("%1|900|D").arg(customer));
    }
}

// Both are of C1, who had 5.465,00 to pay in place of 3.308,15.
TEST_F(ProductOrder, AStoredDeliveryThatWasTypedUnderTheWrongQuoteHasThePricesAndTermsOfTheRightOne) {
    set(flg16EMPTEMVEN, "S");
    for (const char* salesman : {"V1", "V2", "V3"})
        company.add("FATURVEN", {{"CODIGOVEN", salesman}, {"COMISVEN", 3}});
    company.add("CONTAPRJ", {{"CODIGOPRJ", "OBRA"}});
    change("CONTACLI", {"C1"}, {{"CODVENCLI", "V1"}, {"CODTCPCLI", "1X"}});
    for (const auto& [number, terms, means, salesman, rate, project] :
         {std::tuple{7, "3X", "15", "V3", 5, "OBRA"}, {8, "2X", "", "V2", 4, ""}})
        company.add("FATURCTV", {{"NUMCOTCTV", number},
                                 {"SITUACTV", "A"},
                                 {"CODCLICTV", "C1"},
                                 {"CODTCPCTV", terms},
                                 {"INFPAGCTV", means},
                                 {"CODVENCTV", salesman},
                                 {"COMIVENCTV", rate},
                                 {"CODPRJCTV", project}});
    for (const auto& [quote, product, price] :
         {std::tuple{7, "A7", 81}, {7, "Z1", 70}, {8, "A7", 90}, {8, "M3", 60}, {8, "Z1", 50}})
        company.add("FATURPEM", {{"NUMPEDPEM", quote},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", product},
                                 {"QTDITEPEM", 10},
                                 {"CUSUNIPEM", price}});
    const auto stored = [](int number) {
        const TmanFATURPED order = loaded(number);
        QStringList values{order.campCODTCPPED, order.campMEIOPAGPED, order.campCODVENPED,
                           QString::number(order.campCOMIVENPED), order.campCODPRJPED};
        for (const auto& line : order.KTBPEDPRODUTOS) values << QString::number(line.PEM_CUSUNIPEM);
        return values.join(' ');
    };
    const auto correct = [&](int number, const QStringList& quotes) {
        EXPECT_TRUE(alter(number, kHeader, [&] {
            for (const QString& quote : quotes) {
                user.type("TXTNUMCOTPED", quote);
                inItems([&] { user.press("BTNSAIDA"); });
            }
            user.press("BTNOK");
        }));
    };
    const QString asQuoted = "3X 15 V3 5 OBRA 81 100 55";
    const struct {
        QList<QStringList> quotes;  // that are typed, each time that the order is altered
        QString expected;
        const char* terms = "3X";
    } cases[] = {{{{"8"}}, "2X 99 V2 4  90 60 55"},
                 {{{"8"}, {"7"}}, asQuoted},
                 {{{"8", "", "7"}}, asQuoted},
                 {{{""}}, "1X 99 V1 3  100 100 55"},
                 {{{"8"}, {""}}, "1X 99 V1 3  100 100 55"},
                 {{{"8"}}, "1X 99 V2 4  90 60 55", "1X"}};
    for (const auto& [quotes, expected, terms] : cases) {
        EXPECT_TRUE(include(kHeader, [&, typedTerms = terms] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            user.type("TXTCODTCPPED", typedTerms);
            typeItems("A7||1||M3||1||Z1||1|55|");
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        for (const QStringList& typed : quotes) correct(number, typed);
        EXPECT_EQ(stored(number), expected);
    }
    // What it was stored with holds, though the quote was reviewed since.
    change("FATURCTV", {7}, {{"CODTCPCTV", "2X"}, {"COMIVENCTV", 6}});
    change("FATURPEM", {7, "C", "A7"}, {{"CUSUNIPEM", 85}});
    correct(3, {"8", "7"});
    EXPECT_EQ(stored(3), asQuoted);
    correct(3, {"8"});
    EXPECT_EQ(loaded(3).campCODTCPPED, "2X");
}

TEST_F(ProductOrder, AStoredOrderIsPaidAndEarnsAsAgreedInTheQuoteThatItGetsAfterwards) {
    set(flg16EMPTEMVEN, "S");
    for (const char* salesman : {"V1", "V2"})
        company.add("FATURVEN", {{"CODIGOVEN", salesman}, {"COMISVEN", 3}});
    change("CONTACLI", {"C1"}, {{"CODVENCLI", "V1"}, {"CODTCPCLI", "1X"}});
    company.add("FATURCTV", {{"NUMCOTCTV", 7},
                             {"SITUACTV", "A"},
                             {"CODCLICTV", "C1"},
                             {"CODTCPCTV", "3X"},
                             {"CODVENCTV", "V2"},
                             {"COMIVENCTV", 5}});
    for (const auto& [number, terms, quoted, usual] :
         {std::tuple{1, "", "3X V2 5", "1X V1 3"}, {2, "2X", "2X V2 5", "2X V1 3"}}) {
        EXPECT_TRUE(include(kHeader, [&, typedTerms = terms] {
            user.type("TXTCODCLIPED", "C1");
            if (*typedTerms) user.type("TXTCODTCPPED", typedTerms);
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        for (const auto& [quote, expected] : {std::pair{"7", quoted}, {"", usual}}) {
            EXPECT_TRUE(alter(number, kHeader, [&, typed = quote] {
                user.type("TXTNUMCOTPED", typed);
                user.press("BTNOK");
            }));
            const TmanFATURPED order = loaded(number);
            EXPECT_EQ(
                QString("%1 %2 %3").arg(order.campCODTCPPED, order.campCODVENPED).arg(order.campCOMIVENPED),
                expected);
        }
    }
}

// Items

TEST_F(ProductOrder, ReceivablesTakeTheirCodesAndAChosenReference) {
    company.add("CONTATCO",
                {{"CODIGOTCO", "BOL"}, {"NOMECOMTCO", "BOLETO"}, {"TIPOLANTCO", "C"}, {"CODOPCTCO", "R"}});
    company.add("CONTACCC", {{"CODIGOCCC", "CC1"}, {"NOMECONCCC", "CONTA MOVIMENTO"}});
    for (const auto& [reference, situation] : {std::pair{"PAGO", "T"}, {"SINAL", "A"}})
        company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                                 {"REFECOM", reference},
                                 {"TIPOCOMCOM", "R"},
                                 {"SITUACOM", situation},
                                 {"CODCCCCOM", "CC1"},
                                 {"CODTCOCOM", "DIN"}});
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                             {"REFECOM", "OUTRO"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "A"},
                             {"CODPRJCOM", "OBRA"}});
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                             {"REFECOM", "FILIAL"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "T"},
                             {"CODEMPCOM", "02"}});
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                             {"REFECOM", "M55-000007"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "T"},
                             {"NUMNOTACOM", "000007"},
                             {"FLAG_COM", " F"}});
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},  // of the former program
                             {"REFECOM", "8490/1"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "T"},
                             {"ESPECIECOM", "M55"},
                             {"NUMNOTACOM", "008490"}});
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
    EXPECT_TRUE(include(kHeader, [&] {
        user.answer("NÃO PODE ACESSAR O CONTAS A RECEBER");
        user.press("BTNRECEBER");
        user.type("TXTCODCLIPED", "C1");
        typeItems("A7||1||");
        user.inForm("TFRMCOMINTEGRACAOFATURA", [&] {
            refused("BTNOK", "", "TXTCODTCOPED");
            keys("BOL");
            refused("BTNOK", "POR COBRANÇA BANCÁRIA", "TXTCODCCCPED");
            // Mistyped, another customer's, or paid to another company: he would pay twice.
            user.press("CHKAPRESENTABAIXADOS");
            for (const char* reference : {"PAG0", "FILIAL"}) {
                user.type("TXTPREREFEPED", reference);
                refused("BTNOK", "PAGARIA O PEDIDO INTEIRO", "TXTPREREFEPED");
            }
            for (const char* reference : {"M55-000007", "8490/1"}) {
                user.type("TXTPREREFEPED", reference);
                refused("BTNOK", "SE ELE A PAGOU DUAS VEZES", "TXTPREREFEPED");
            }
            user.press("CHKAPRESENTABAIXADOS");
            user.type("TXTPREREFEPED", "PAGO");
            refused("BTNOK", "JÁ ESTÁ BAIXADO", "TXTPREREFEPED");
            for (const char* chosen : {"OUTRO OBRA", "SINAL "}) {
                user.inForm("TFRMCONTACOMESCOLHECOMPROMISSO", [&] {
                    if (chosen == QString("SINAL ")) user.key(Qt::Key_Down);
                    keys("|");
                });
                user.key(Qt::Key_F8);
                EXPECT_EQ(user.text("TXTPREREFEPED") + " " + user.text("TXTCODPRJPED"), chosen);
            }
            user.type("TXTPREREFEPED", "PED1");
            user.picture("receivables");
            user.press("BTNOK");
        });
        user.press("BTNRECEBER");
        EXPECT_EQ(user.text("BTNRECEBER"), "&Receber !");
        EXPECT_EQ(user.focused(), "BTNOK");
        keys("|");
    }));
    EXPECT_EQ(rows("FATURPED", "CODCCCPED CODTCOPED"), "CC1|BOL");
    // It was only proposed, and is the title's as long as the customer is.
    EXPECT_EQ(loaded(1).KTBHISTCOMPED.join(""), "");
    EXPECT_EQ(figure("CONTACOM", {"C1", "PED1"}, "VALLIQCZ"), 110);
    EXPECT_EQ(rows("FATURINS", "CODCOMINS"), "BOL");
}

TEST_F(ProductOrder, AnEventThatWasTypedForOneOrderIsForOthersOnlyIfTheirCfopHasNone) {
    company.add("CONTATCO", {{"CODIGOTCO", "DIN"}, {"NOMECOMTCO", "DINHEIRO"}, {"TIPOLANTCO", "R"}});
    Accounting::addEventLine("BRINDE", "TOTMT", Accounting::taxes, Accounting::sales, "BRINDE");
    const auto type = [&](const QString& event) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            typeItems("A7||1||");
            user.inForm("TFRMCOMINTEGRACAOFATURA", [&] {
                user.type("TXTCODTCOPED", "DIN");
                if (!event.isEmpty()) user.type("TXTCODEVEPED", event);
                user.press("BTNOK");
            });
            user.press("BTNRECEBER");
            user.press("BTNOK");
        }));
    };
    for (const char* ofCfop : {"VENDA", ""}) {
        change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", ofCfop}});
        for (const char* typed : {"BRINDE", ""}) type(typed);
    }
    EXPECT_EQ(rows("FATURPED", "CODEVEPED"), "BRINDE;VENDA;BRINDE;BRINDE");
}

TEST_F(ProductOrder, ReceivablesOfTheNextCustomerHaveNothingOfTheOneBefore) {
    company.add("CONTATCO", {{"CODIGOTCO", "DIN"}, {"NOMECOMTCO", "DINHEIRO"}, {"TIPOLANTCO", "R"}});
    company.add("CONTACCC", {{"CODIGOCCC", "237-1"}, {"NOMECONCCC", "CONTA DO CLIENTE"}});
    company.add("CONTAPRJ", {{"CODIGOPRJ", "OBRA"}, {"NOMEPRJ", "OBRA DO CLIENTE"}});
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                             {"REFECOM", "SINAL"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "A"},
                             {"CODEVEBAI", "VENDA"}});
    change("CONTACLI", {"C1"}, {{"CODCONTACL", "237-1"}, {"CODPRJCLI", "OBRA"}});
    OrderEntry entry;
    for (const char* customer : {"C1", "C2"}) {
        user.inForm(kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            typeItems("A7||1||");
            if (customer == QString("C1")) {
                user.inForm("TFRMCOMINTEGRACAOFATURA", [&] {
                    user.type("TXTCODTCOPED", "DIN");
                    user.inForm("TFRMCONTACOMESCOLHECOMPROMISSO", [&] { keys("|"); });
                    user.focus("TXTPREREFEPED");
                    user.key(Qt::Key_F8);
                    user.press("BTNOK");
                });
                user.press("BTNRECEBER");
            }
            user.press("BTNOK");
        });
        EXPECT_TRUE(entry.FATURPED_INCALT(fmINCLUSAO));
    }
    EXPECT_EQ(rows("FATURPED", "CODTCOPED CODCCCPED CODPRJPED CODEVEBAIP"), "DIN|237-1|OBRA|VENDA;DIN|||");
}

TEST_F(ProductOrder, ANewAccountToCollectByIsForAllStationsWhoseListsAreOpen) {
    company.add("CONTATCO", {{"CODIGOTCO", "DIN"}, {"NOMECOMTCO", "DINHEIRO"}, {"TIPOLANTCO", "R"}});
    for (const char* account : {"001-1", "237-1"}) company.add("CONTACCC", {{"CODIGOCCC", account}});
    company.change("FATURINS", {{"CODCOMINS", "DIN"}, {"CODCCCINSF", "001-1"}});
    OrderEntry ours, theirs;
    for (OrderEntry* entry : {&ours, &theirs, &ours, &theirs}) {
        user.inForm(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            typeItems("A7||1||");
            if (rows("FATURPED", "NUMEROPED") == "1") {
                user.inForm("TFRMCOMINTEGRACAOFATURA", [&] {
                    user.type("TXTCODCCCPED", "237-1");
                    user.press("BTNOK");
                });
                user.press("BTNRECEBER");
            }
            user.press("BTNOK");
        });
        EXPECT_TRUE(entry->FATURPED_INCALT(fmINCLUSAO));
    }
    EXPECT_EQ(rows("FATURPED", "CODCCCPED"), "001-1;237-1;237-1;237-1");
}

TEST_F(ProductOrder, CommitmentsAreChosenByPartyKindAndSituation) {
    const char* commitments[][4] = {
        {"C1", "R1", "R", "A"}, {"C1", "R2", "R", "T"}, {"C2", "R3", "R", "A"}, {"F1", "P1", "P", "A"}};
    for (const auto& [party, reference, kind, situation] : commitments)
        company.add(
            "CONTACOM",
            {{"CLIFORCOM", party}, {"REFECOM", reference}, {"TIPOCOMCOM", kind}, {"SITUACOM", situation}});
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
    company.add("CONTACOM",
                {{"CLIFORCOM", "C1"}, {"REFECOM", "R4"}, {"TIPOCOMCOM", "R"}, {"CODEMPCOM", "02"}});
    const std::pair<CommitmentSelection, int> cases[] = {
        {{"C1", "R", "A"}, 1}, {{"C1"}, 2}, {{}, 3}, {{{}, "P"}, 1}};
    QLineEdit reference, party;
    for (const auto& [selection, count] : cases) {
        user.inForm("TFRMCONTACOMESCOLHECOMPROMISSO", [&, expected = count] {
            EXPECT_EQ(DMCONTAS.TBCONTACOM.count(), expected);
            user.press("BTNOK");
        });
        EXPECT_TRUE(ESCOLHE_COMPROMISSO(selection, &reference, &party));
    }
    EXPECT_EQ(party.text() + reference.text(), "F1P1");
    EXPECT_EQ(DMCONTAS.TBCONTACOM.text("REFECOM"), "P1");
}

TEST_F(ProductOrder, TheDestinationIsChosenOnlyWhereNobodyHasFixedIt) {
    set(flg19DESTMERINS, "I");
    // The test environment takes only consumers.
    for (const auto& [own, environment, isChosen, place] : {std::tuple("D", "P", true, 1),
                                                            {"S", "P", false, 0},
                                                            {"N", "P", false, 1},
                                                            {"N", "H", false, 0},
                                                            {"D", "H", true, 0}}) {
        ASSERT_TRUE(CONTACLI.seek({"C1"}) && GRAVAFLAG(flg18DESTMERCLI, own));
        znGERAL.KNFEmAMBIENTE = environment;
        EXPECT_FALSE(include(kHeader, [&] {
            keys("||C1|");
            EXPECT_EQ(isEnabled("RADDESTMERPED"), isChosen) << own << environment;
            EXPECT_EQ(user.find<RadioGroup>("RADDESTMERPED").index(), place) << own << environment;
            giveUp();
        }));
    }
}

TEST_F(ProductOrder, WhoIsNoTaxpayerBuysForHimself) {
    set(flg19DESTMERINS, "I");
    set(flg07DESTMERULT, "N");
    change("CONTACLI", {"C1"}, {{"INSCRCLI", "ISENTO"}});
    EXPECT_TRUE(include(kHeader, [&] {
        keys("||C1|");
        typeItems("A7||1||");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(1).campDESTMERPED + ABREFLAG(flg07DESTMERULT), "SN");
}

// The IPI is in a consumer's ICMS base.
TEST_F(ProductOrder, ADestinationThatIsChosenBeforeTheCustomerStays) {
    set(flg19DESTMERINS, "I");
    set(flg07DESTMERULT, "N");
    EXPECT_TRUE(include(kHeader, [&] {
        user.choose("RADDESTMERPED", "Consumidor Final");
        user.type("TXTCODCLIPED", "C1");
        typeItems("A7||10||");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALCONTPED VALICMPED"), "1100|198");
}

TEST_F(ProductOrder, AStoredOrderHasTheDestinationThatItsCustomerCanHave) {
    set(flg19DESTMERINS, "N");
    saved(goodsOrder());
    change("CONTACLI", {"C1"}, {{"INSCRCLI", "ISENTO"}});
    const auto destinationFor = [&](const char* customer, const char* cfop) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.type("TXTCODFISPED1", cfop);
            user.press("BTNOK");
        }));
        return loaded(1).campDESTMERPED;
    };
    EXPECT_EQ(destinationFor("C1", "5102"), "S");
    EXPECT_EQ(destinationFor("C2", "6102"), "N");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        for (const char* customer : {"C1", "C2"}) {  // C1 was a mistake
            user.type("TXTCODCLIPED", customer);
            keys("|");
        }
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(1).campDESTMERPED, "N");
}

// Nobody can choose it there, and the IPI is in a consumer's ICMS base.
TEST_F(ProductOrder, ADestinationThatTheRegisterFixesReachesStoredOrdersAndTheirCopies) {
    set(flg19DESTMERINS, "I");
    saved(goodsOrder());
    ASSERT_TRUE(CONTACLI.seek({"C1"}) && GRAVAFLAG(flg18DESTMERCLI, "S"));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("FATURPED", "INCICMPED VALICMPED"), "1100|198;1100|198");
}

// With what it needs.
static TmanFATURPED firstImport() {
    Installation::add("LIVROEST", {{"ESTADO", "EX"}, {"NOMEEST", "EXTERIOR"}, {"ALIQICM", 18}});
    Installation::add("CONTACLI", {{"CODIGOCLI", "C3"}, {"ESTADOCLI", "EX"}, {"SITUATICLI", "A"}});
    TradingCompany::addCfop("3.102", {{"OPERAFIS", "C"},
                                      {"CSTIPIFIS", "00"},
                                      {"CSTPISFIS", "50"},
                                      {"CSTFINFIS", "50"},
                                      {"FLAGTBFIS", "            S"}});
    TmanFATURPED import = OrderCompany::goodsOrder();
    import.campCODCLIPED = "C3";
    import.campCODFISPED1 = "3.102";
    import.campNDOCIMPPED = "1";
    import.campLOCEXTPED = "SANTOS";
    import.campESTEXTPED = "SP";
    import.campDTREGDIPED = import.campDATEXTPED = znGERAL.DATADIA;
    import.KTBPEDPRODUTOS[0].PEM_NUMADICPEM = import.KTBPEDPRODUTOS[0].PEM_SEQADICPEM = 1;
    return import;
}

TEST_F(ProductOrder, WhoCopiesAnImportIsToldThatItHasTheFormerDeclaration) {
    issued(saved(firstImport()), 7);
    user.answer("Para outra, digite-os de novo", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(rows("FATURPED", "DOCIMPPED"), "01;01");
}

TEST_F(ProductOrder, OnlyADestinationThatTheClerkHasChosenIsProposedAgain) {
    set(flg19DESTMERINS, "I");
    set(flg07DESTMERULT, "N");
    EXPECT_EQ(saved(firstImport()).campDESTMERPED, "S");
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));

    ASSERT_TRUE(CONTACLI.seek({"C2"}) && GRAVAFLAG(flg18DESTMERCLI, "S"));
    const auto destinationFor = [&](const char* customer) {
        user.type("TXTCODCLIPED", customer);
        keys("|");
        return user.find<RadioGroup>("RADDESTMERPED").index() == 0 ? "S" : "N";
    };
    EXPECT_TRUE(include(kHeader, [&] {
        EXPECT_STREQ(destinationFor("C2"), "S");
        EXPECT_STREQ(destinationFor("C1"), "N");
        EXPECT_STREQ(destinationFor("C2"), "S");
        typeItems("A7||1||");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(2).campDESTMERPED + ABREFLAG(flg07DESTMERULT), "SN");
}

// A sample, or a piece that was broken. Offices need not name the usual CFOPs.
TEST_F(ProductOrder, WhoComesAfterSomethingFreePays) {
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, {}));
    addCfop("5.949", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    company.add("FATURTCP", {{"CODIGOTCP", "GR"}, {"TIPOTCP", "D"}, {"TOTPARCTCP", 1}, {"INFPAGTCP", "90"}});
    for (const auto& [terms, cfop] : {std::pair{"GR", "5102"}, {"", ""}, {"", "5949"}, {"", ""}})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            if (*terms) user.type("TXTCODTCPPED", terms);
            if (*cfop) user.type("TXTCODFISPED1", cfop);
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPED", "CODTCPPED CODFISPED1 VALLIQPED"),
              "GR|5.102|0;1X|5.102|110;1X|5.949|0;1X|5.102|110");
}

// C2 buys free of ICMS, as a university may.
TEST_F(ProductOrder, WhoComesAfterACustomerWithACfopOfHisOwnBuysUnderTheUsualOne) {
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, {}));
    addCfop("5.102I");
    change("CONTACLI", {"C2"}, {{"ESTADOCLI", "SP"}, {"INSCRCLI", "110042490114"}, {"CODFISCLI", "5.102I"}});
    for (const auto& [customer, cfop] : {std::pair{"C1", "5102"}, {"C2", ""}, {"C1", ""}})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            if (*cfop) user.type("TXTCODFISPED1", cfop);
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.102;5.102I;5.102");
}

// 18 % of 1.000,00, or of what he pays with the IPI.
TEST_F(ProductOrder, GoodsAreForWhatTheyWereQuotedForUnlessSomethingElseIsTyped) {
    set(flg19DESTMERINS, "I");
    set(flg07DESTMERULT, "N");
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"FLAG_CTV", "  S"}});
    company.add("CONTACLI", {{"CODIGOCLI", "C3"},
                             {"SITUATICLI", "A"},
                             {"CGCCLI", "45997418000153"},
                             {"INSCRCLI", "110042490114"},
                             {"ESTADOCLI", "SP"},
                             {"CIDADECLI", "SÃO PAULO"}});
    for (const auto& [typed, tax] : {std::pair{QStringList{"7"}, 198},
                                     {{"7", ""}, 180},
                                     {{"", "7"}, 198},
                                     {{"7", "Revenda"}, 180},
                                     {{"7", "Revenda", "Consumidor Final", ""}, 180}}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            for (const QString& text : typed)
                text.size() > 1 ? user.choose("RADDESTMERPED", text) : user.type("TXTNUMCOTPED", text);
            typeItems("A7||10||");
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        EXPECT_EQ(loaded(number).campVALICMPED, tax) << typed.join(' ').toStdString();
        EXPECT_TRUE(alter(number, kHeader, [&] { user.press("BTNOK"); }));
        EXPECT_EQ(loaded(number).campVALICMPED, tax) << "opened again";
        EXPECT_TRUE(alter(number, kHeader, [&] {
            user.type("TXTCODCLIPED", "C3");
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(number).campVALICMPED, tax) << "for his branch";
        EXPECT_EQ(ABREFLAG(flg07DESTMERULT), "N");
    }
}

// Blocks are paid before, and leave in many loads: 350.00 for each lorry were charged to nobody, without a
// word.
TEST_F(ProductOrder, WhoTypesAFreightWhereNothingIsChargedIsTold) {
    for (const char* cfop : {"5.116", "5.908"}) addCfop(cfop, {{"MATBASFFIS", "N"}});
    addCfop("5.152", {{"MATBASFFIS", "N"}, {"OPERAFIS", "T"}});
    const auto typeFreight = [this](const char* freight) {
        user.showTab("Volumes");
        user.choose("CMBCODFRETPED", "0-Remetente(CIF)");
        user.type("TXTVALFREPED", freight);
        user.press("BTNOK");
    };
    for (const QString cfop : {"5116", "5102", "5152"}) {
        const auto answer = [&] {
            if (cfop == "5116") user.answer("NEM O FRETE DE 350,00");
        };
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", cfop);
            typeItems("A7||1|100|");
            answer();
            typeFreight("350,00");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        EXPECT_TRUE(alter(number, kHeader, [&] { user.press("BTNOK"); })) << "told once";
        EXPECT_TRUE(alter(number, kHeader, [&] { typeFreight("0"); }));
    }
    // A cooler is lent with its maintenance, which pays for both.
    TmanFATURPED order = serviceOrder(300);
    order.campCODFISPED1 = "5.908";
    order.KTBPEDPRODUTOS = goodsOrder().KTBPEDPRODUTOS;
    const int number = saved(order).campNUMEROPED;
    EXPECT_TRUE(alter(number, kHeader, [&] { typeFreight("50,00"); }));
    EXPECT_EQ(loaded(number).campVALLIQPED, 350);
}

TEST_F(ProductOrder, TheFreightOfAQuoteIsChargedOnceWithWhateverIsTypedForIt) {
    company.add(
        "FATURCTV",
        {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}, {"CODFRETCTV", "2"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}});
    const auto deliver = [&](const QStringList& quotes, const char* freight = nullptr,
                             const char* cfop = "5102", const char* items = "A7||1|100|") {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            for (const QString& quote : quotes) user.type("TXTNUMCOTPED", quote);
            user.type("TXTCODFISPED1", cfop);
            user.showTab("Volumes");
            if (freight) user.type("TXTVALFREPED", freight);
            typeItems(items);
            user.press("BTNOK");
        }));
        const TmanFATURPED order = loaded(DMFATURA.TBFATURPED.integer("NUMEROPED"));
        return QString("%1 %2").arg(order.campCODFRETPED).arg(order.campVALFREPED);
    };
    EXPECT_EQ(deliver({"7", ""}), "9 0");
    EXPECT_EQ(deliver({"7"}, "20,00"), "2 20");
    EXPECT_EQ(deliver({"7"}), "2 30");
    EXPECT_EQ(deliver({"7"}), "2 0");
    user.answer("Confirma Duplicação", "Sim");
    user.answer("A7: 7,000", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 2) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(loaded(5).campVALFREPED, 0);

    // Another station charges it while the next order is typed.
    change("FATURCTV", {7}, {{"VALFRECTV", 80}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        typeItems("A7||1|100|");
        change("FATURPED", {4}, {{"VALFREPED", 30}});
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(6).campVALFREPED, 0);

    // What is billed in advance has no ICMS yet: that is due with the notes that deliver it, on the freight,
    // too.
    company.add("ESTOQTRI", {{"CODIGOTRI", "090"}});
    addCfop("5.922", {{"OPERAFIS", "O"}, {"CSTICMFIS", "090"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    company.add(
        "FATURCTV",
        {{"NUMCOTCTV", 8}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}, {"CODFRETCTV", "2"}});
    EXPECT_EQ(deliver({"8"}, nullptr, "5922", "A7||2|100|"), "2 50");
    for (const char* freight : {"2 50", "2 0"}) EXPECT_EQ(deliver({"8"}, nullptr, "5117"), freight);
    EXPECT_EQ(rows("FATURPED", "NUMEROPED VALLIQPED INCICMPED").section(';', 6), "7|275|0;8|0|150;9|0|100");

    // What was sold at once has been taxed, and the rest of the 50,00 was let off.
    company.add(
        "FATURCTV",
        {{"NUMCOTCTV", 9}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}, {"CODFRETCTV", "2"}});
    for (const auto& [cfop, typed, freight] :
         {std::tuple{"5102", "30,00", "2 30"}, {"5922", "15,00", "2 15"}, {"5117", nullptr, "2 15"}})
        EXPECT_EQ(deliver({"9"}, typed, cfop), freight) << cfop;
    EXPECT_EQ(deliver({"9"}, nullptr, "1102"), "9 0") << "goods that come in";

    // Something is sold beside a gift.
    addCfop("5.910", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    company.add(
        "FATURCTV",
        {{"NUMCOTCTV", 10}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}, {"CODFRETCTV", "2"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "10");
        user.type("TXTCODFISPED1", "5910");
        inItems([&] {
            keys("A7||1||M3||1");
            user.type("TXTCODFISPEM", "5102");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        EXPECT_EQ(user.text("TXTVALFREPED"), "50,00") << "before it is saved";
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 VALFREPED VALLIQPED").section(';', -1), "5.910|50|162.5");

    // Nobody pays for these, and the ICMS of their freight is owed once all the same.
    change("FATURTCP", {"3X"}, {{"INFPAGTCP", "90"}});
    company.add("FATURCTV", {{"NUMCOTCTV", 11},
                             {"SITUACTV", "A"},
                             {"CODCLICTV", "C1"},
                             {"CODTCPCTV", "3X"},
                             {"VALFRECTV", 50},
                             {"CODFRETCTV", "2"}});
    for (const char* freight : {"2 50", "2 0"}) EXPECT_EQ(deliver({"11"}), freight);
}

// 77.77 on scrap of 199.87 were agreed on, and lacked in its note.
TEST_F(ProductOrder, WhatIsBoughtForAQuoteCostsItsFreightOnce) {
    change("LIVROFIS", {"1.102"}, {{"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    addQuote("1.102", {{"A7", ""}});
    change("FATURCTV", {7}, {{"VALFRECTV", 50}, {"CODFRETCTV", "2"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        user.type("TXTCODFISPED1", "5102");
        typeItems("M3||2||");  // sold beside it
        user.press("BTNOK");
    }));
    for (int i = 0; i < 2; ++i) deliverQuoted("C1", "A7||2||");
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 VALFREPED"), "5.102|0;1.102|50;1.102|0");
}

TEST_F(ProductOrder, TheFreightOfAQuoteThatAnotherStationChargesWhileAQuestionIsOpenIsChargedOnce) {
    company.add(
        "FATURCTV",
        {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 20}, {"CODFRETCTV", "2"}});
    change("FATURTCP", {"2X"}, {{"FLAG_TCP", "S"}});
    TmanFATURPED first = goodsOrder({{"A7", 1}});
    first.campNUMCOTPED = 7;
    first = saved(first);
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        user.type("TXTCODTCPPED", "2X");
        typeItems("A7||1|100|");
        user.inForm("TFRMPEDFATURAMENTO", [&] {
            first.campCODFRETPED = "2";
            first.campVALFREPED = 20;
            saved(first);
            user.press("BTNOK");
        });
        user.answer("DESPESA DA COTAÇÃO 7 ACABA DE SER COBRADO");
        user.press("BTNOK");
        user.inForm("TFRMPEDFATURAMENTO", [&] { user.press("BTNOK"); });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALFREPED VALLIQPED"), "20|132;0|110");
}

// Both clerks would charge it.
TEST_F(ProductOrder, AQuoteThatAnotherStationBillsWhileItsOrderIsTypedIsAskedAboutAgain) {
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        typeItems("A7||1|100|");
        change("FATURCTV", {7}, {{"SITUACTV", "F"}});
        const QString question = "Confirma utilização novamente";
        user.answer(question, "Não");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTNUMCOTPED");
        EXPECT_EQ(company.count("FATURPED"), 0);
        user.answer(question, "Sim");
        user.press("BTNOK");
    }));
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
}

// The quote gets the rate of the next day, and the first order is opened again.
TEST_F(ProductOrder, FreightThatWasQuotedInDollarsIsChargedOnceThoughTheirRateChanges) {
    company.add("FATURCTV", {{"NUMCOTCTV", 7},
                             {"SITUACTV", "A"},
                             {"CODCLICTV", "C1"},
                             {"CODFRETCTV", "2"},
                             {"CODMOECTV", "USD"}});
    const auto review = [](double freight, double rate) {
        change("FATURCTV", {7}, {{"VALFRECTV", freight}, {"VALCOTCTV", rate}});
    };
    for (const auto& [freight, rate, expected] :
         {std::tuple{100, 5.1274, "512.74"}, {100, 5.374, "512.74;0"}, {150, 5.4, "512.74;0;270"}}) {
        review(freight, rate);
        deliverQuoted("C1", "A7||1|100|");
        EXPECT_EQ(rows("FATURPED", "VALFREPED"), expected);
    }
    EXPECT_TRUE(deleteOpenOrder(loaded(3)));
    review(100, 5.4);
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("FATURPED", "VALFREPED"), "512.74;0");
    TmanFATURPED cancelled = issued(loaded(1), 1);
    ASSERT_TRUE(cancelIssuedOrder(cancelled) && seekOrder(DMFATURA.TBFATURPED, 1));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(alter(2, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("FATURPED", "VALFREPED"), "512.74;0;512.74");
}

TEST_F(ProductOrder, AStoredOrderThatIsCorrectedIntoADeliveryChargesTheFreightOfItsQuote) {
    addCfop("5.910", {{"MATBASFFIS", "N"}, {"NATUREFIS", "BRINDE"}});
    company.add(
        "FATURCTV",
        {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}, {"CODFRETCTV", "2"}});
    TmanFATURPED order = goodsOrder();
    order.campCODFRETPED = "9";
    saved(order);
    for (const auto& [control, typed, expected] : {std::tuple{"TXTCODFISPED1", "5910", "9 0"},
                                                   {"TXTNUMCOTPED", "7", "2 0"},
                                                   {"TXTCODFISPED1", "5102", "2 50"},
                                                   {"TXTNUMCOTPED", "", "9 0"},
                                                   {"TXTNUMCOTPED", "7", "2 50"},
                                                   {"TXTVALFREPED", "20,00", "2 20"},
                                                   {"TXTNUMCOTPED", "", "2 20"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            if (control == QString("TXTVALFREPED")) user.showTab("Volumes");
            user.type(control, typed);
            user.press("BTNOK");
        }));
        order = loaded(1);
        EXPECT_EQ(QString("%1 %2").arg(order.campCODFRETPED).arg(order.campVALFREPED), expected)
            << control << typed;
        if (expected != QString("2 20")) continue;
        TmanFATURPED next = goodsOrder();  // charges what the typed one has left
        next.campNUMCOTPED = 7;
        next.campVALFREPED = 30;
        saved(next);
    }
}

// While the first order is a gift, the second one charges all of the 80,00.
TEST_F(ProductOrder, ADeliveryFollowsItsQuoteThatWasReviewed) {
    addCfop("5.910", {{"MATBASFFIS", "N"}, {"NATUREFIS", "BRINDE"}});
    company.add("FATURTRA", {{"CODTRANS", "T2"}});
    const QString isTyped = withOrigin({}, Brought::Carrier, Origin::Typed);
    company.add("FATURCTV", {{"NUMCOTCTV", 7},
                             {"SITUACTV", "A"},
                             {"CODCLICTV", "C1"},
                             {"FLAG_CTV", withFlag({}, flg20a25ORIGENS, isTyped)}});
    const auto review = [](int freight, const char* mode, const char* carrier, const char* remark) {
        change("FATURCTV", {7}, {{"VALFRECTV", freight}, {"CODFRETCTV", mode}, {"CODTRANCTV", carrier}});
        ASSERT_TRUE(FATUROPE_GRAVAITEM({7, opeCTV_OBSERVACAOdoFISCO}, {remark}));
    };
    const auto deliver = [&] { deliverQuoted("C1", "A7||1|100|"); };
    const auto delivery = [](int number) {
        const TmanFATURPED order = loaded(number);
        return QString("%1 %2 %3 %4")
            .arg(order.campVALFREPED)
            .arg(order.campCODFRETPED, order.campCODTRANPED, order.KTBOBSPEDFISCO.join('/').trimmed());
    };
    review(50, "2", "T1", "LOTE 1");
    deliver();
    review(80, "1", "T2", "LOTE 2");
    for (const auto& [control, typed, expected] : {std::tuple{"TXTCODFISPED1", "5102", "80 1 T2 LOTE 2"},
                                                   {"TXTCODFISPED1", "5910", "0 1 T2 LOTE 2"},
                                                   {"TXTCODFISPED1", "5102", "0 1 T2 LOTE 2"},
                                                   {"TXTNUMCOTPED", "", "0 9 T2 "},
                                                   {"TXTNUMCOTPED", "7", "0 1 T2 LOTE 2"},
                                                   {"GRDOBSPEDFISCO", " A", "0 1 T2 LOTE 2 A"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            if (control == QString("GRDOBSPEDFISCO")) user.showTab("OBservações");
            user.type(control, typed);
            user.press("BTNOK");
        }));
        EXPECT_EQ(delivery(1), expected) << control << typed;
        if (typed == QString("5910")) deliver();
    }
    EXPECT_EQ(delivery(2), "80 1 T2 LOTE 2");
    review(80, "2", "T1", "LOTE 3");
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(delivery(1), "0 2 T1 LOTE 2 A");
}

// The first one was delivered whole, so nobody asks whether the copies are for it. The last one has no
// freight mode.
TEST_F(ProductOrder, TheCopyOfADeliveryIsDeliveredAsTheQuoteSaysForWhichItIsCorrected) {
    company.add("FATURTRA", {{"CODTRANS", "T2"}});
    const QString isTyped = withOrigin({}, Brought::Carrier, Origin::Typed);
    for (const auto& [quote, freight, mode, carrier] :
         {std::tuple{7, 50, "2", "T1"}, {8, 80, "1", "T2"}, {9, 60, "", "T2"}}) {
        company.add("FATURCTV", {{"NUMCOTCTV", quote},
                                 {"SITUACTV", "A"},
                                 {"CODCLICTV", "C1"},
                                 {"VALFRECTV", freight},
                                 {"CODFRETCTV", mode},
                                 {"CODTRANCTV", carrier},
                                 {"FLAG_CTV", withFlag({}, flg20a25ORIGENS, isTyped)}});
        ASSERT_TRUE(FATUROPE_GRAVAITEM({quote, opeCTV_OBSERVACAOdoFISCO}, {QString("LOTE %1").arg(quote)}));
    }
    deliverQuoted("C1", "A7||1|100|");
    for (int copies = 0; copies < 2; ++copies) {
        user.answer("Confirma Duplicação", "Sim");
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    }
    ASSERT_TRUE(GRAVAFLAG(flg10CODFRETINS, "3"));
    for (const auto& [order, typed, expected] : {std::tuple{3, "9", "60 3 T2 LOTE 9"},
                                                 {2, "", "50 2 T1 LOTE 7"},
                                                 {2, "8", "80 1 T2 LOTE 8"},
                                                 {2, "7", "0 2 T1 LOTE 7"}}) {
        EXPECT_TRUE(alter(order, kHeader, [&] {
            user.type("TXTNUMCOTPED", typed);
            user.press("BTNOK");
        }));
        const TmanFATURPED copy = loaded(order);
        EXPECT_EQ(QString("%1 %2 %3 %4")
                      .arg(copy.campVALFREPED)
                      .arg(copy.campCODFRETPED, copy.campCODTRANPED, copy.KTBOBSPEDFISCO.join('/').trimmed()),
                  expected)
            << typed;
    }
}

// The office has used another one since, too.
TEST_F(ProductOrder, ADeliveryHasTheFreightModeThatItsQuoteGetsLaterUnlessOneWasTyped) {
    ASSERT_TRUE(GRAVAFLAG(flg10CODFRETINS, "1"));
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"CODFRETCTV", "9"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 9}});
    for (const char* typed : {"", "1-Destinatário(FOB)"})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            typeItems("A7||1|100|");
            user.showTab("Volumes");
            if (*typed) user.choose("CMBCODFRETPED", typed);
            user.press("BTNOK");
        }));
    user.answer("Confirma Duplicação", "Sim");
    user.answer("mais uma entrega", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    ASSERT_TRUE(GRAVAFLAG(flg10CODFRETINS, "2"));
    for (const auto& [mode, expected] : {std::pair{"9", "1;2;1"}, {"3", "3;2;3"}}) {
        change("FATURCTV", {7}, {{"CODFRETCTV", mode}});
        QStringList found;
        for (const int number : {1, 2, 3}) {
            EXPECT_TRUE(alter(number, kHeader, [&] { user.press("BTNOK"); }));
            found << loaded(number).campCODFRETPED;
        }
        EXPECT_EQ(found.join(';'), expected);
    }
}

TEST_F(ProductOrder, TheOrderAfterAQuotesLeavesAsTheOneBeforeIt) {
    ASSERT_TRUE(GRAVAFLAG(flg10CODFRETINS, "1"));
    company.change("FATURINS", {{"CODTRANS", "T1"}});
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"CODFRETCTV", "4"}});
    for (const char* quote : {"7", ""})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", quote);
            typeItems("A7||1|100|");
            user.showTab("Volumes");
            if (*quote) user.type("TXTCODTRANPED", "");
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPED", "CODTRANPED"), ";T1");
    EXPECT_EQ(loaded(2).campCODFRETPED, "1");
}

TEST_F(ProductOrder, AStoredOrderIsForTheDestinationOfTheQuoteThatItGets) {
    EXPECT_TRUE(GRAVAFLAG(flg19DESTMERINS, "I") && GRAVAFLAG(flg07DESTMERULT, "N"));
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"FLAG_CTV", "  S"}});
    withItems([&] { keys("A7||2|100|"); });
    for (const auto& [quote, destination, tax] :
         {std::tuple{"", "Revenda", 36.0}, {"7", "Consumidor Final", 39.6}, {"", "Revenda", 36.0}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTNUMCOTPED", quote);
            user.focus("TXTCODFISPED1");
            EXPECT_EQ(user.text("RADDESTMERPED"), destination);
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(1).campVALICMPED, tax) << quote;
    }
}

// The order was put down to its customer before the quote was.
TEST_F(ProductOrder, ADeliveryIsForTheDestinationThatItsQuoteGetsWithTheRightCustomer) {
    EXPECT_TRUE(GRAVAFLAG(flg19DESTMERINS, "I") && GRAVAFLAG(flg07DESTMERULT, "N"));
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C2"}});
    withItems([&] { keys("A7||2|100|"); });
    const auto open = [&](const QString& quote) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTNUMCOTPED", quote);
            user.press("BTNOK");
        }));
        return loaded(1).campVALICMPED;
    };
    EXPECT_EQ(open("7"), 36.0);
    change("FATURCTV", {7}, {{"CODCLICTV", "C1"}, {"FLAG_CTV", "  S"}});
    EXPECT_EQ(open("7"), 39.6);
}

TEST_F(ProductOrder, WhoTakesOverAStoredDeliveryIsNoConsumerBecauseOfItsQuote) {
    EXPECT_TRUE(GRAVAFLAG(flg19DESTMERINS, "I") && GRAVAFLAG(flg07DESTMERULT, "N"));
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"FLAG_CTV", "  S"}});
    deliverQuoted("C1", "A7||10||");
    for (const auto& [customer, tax] : {std::pair{"C1", 198}, {"C2", 120}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(1).campVALICMPED, tax) << customer;
    }
}

// It was let off for a moment.
TEST_F(ProductOrder, AFreightThatIsPutBackToTheQuotedOneFollowsTheQuoteAgain) {
    for (const auto& [quote, freight] : {std::pair{7, 50}, {8, 0}})
        company.add("FATURCTV", {{"NUMCOTCTV", quote},
                                 {"SITUACTV", "A"},
                                 {"CODCLICTV", "C1"},
                                 {"VALFRECTV", freight},
                                 {"CODFRETCTV", "2"}});
    include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        const auto freightOf = [&](const char* quote) {
            user.showTab("Geral");
            user.type("TXTNUMCOTPED", quote);
            keys("|");
            return user.text("TXTVALFREPED");
        };
        EXPECT_EQ(freightOf("7"), "50,00");
        for (const auto& [typed, expected] : {std::pair{"0", "0,00|0,00"}, {"50", "0,00|50,00"}}) {
            user.showTab("Volumes");
            user.type("TXTVALFREPED", typed);
            const QString ofOther = freightOf("8");
            EXPECT_EQ(ofOther + '|' + freightOf("7"), expected);
        }
        giveUp();
    });
}

// With or without a quote, he was charged for a lorry that never came.
TEST_F(ProductOrder, WhoeverFetchesTheGoodsAfterAllPaysNoFreight) {
    company.add(
        "FATURCTV",
        {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}, {"CODFRETCTV", "2"}});
    for (const auto& [number, quote] : {std::pair{1, "0"}, {2, "7"}}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", quote);
            typeItems("A7||1|100|");
            user.showTab("Volumes");
            user.choose("CMBCODFRETPED", "1-Destinatário(FOB)");
            user.type("TXTVALFREPED", "50");
            user.press("BTNOK");
        }));
        EXPECT_TRUE(alter(number, kHeader, [&] {
            user.showTab("Volumes");
            user.choose("CMBCODFRETPED", "9-Sem Transporte");
            refused("BTNOK", "FOI INFORMADO O VALOR DO FRETE", "CMBCODFRETPED");
            user.type("TXTVALFREPED", "0");
            user.press("BTNOK");
        }));
    }
    EXPECT_EQ(rows("FATURPED", "VALFREPED VALCONTPED"), "0|110;0|110");
}

// Two deliveries become one: the first was deleted, the other is the copy of a cancelled one. What the
// customer was let off stays so.
TEST_F(ProductOrder, ADeliveryThatIsCorrectedChargesTheFreightThatADeletedOneHad) {
    company.add(
        "FATURCTV",
        {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}, {"CODFRETCTV", "2"}});
    const auto deliver = [&](const char* freight) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            typeItems("A7||1|100|");
            user.showTab("Volumes");
            if (*freight) user.type("TXTVALFREPED", freight);
            user.press("BTNOK");
        }));
        return DMFATURA.TBFATURPED.integer("NUMEROPED");
    };
    int numbers[2] = {};
    for (const auto& [typed, expected] : {std::pair{"0", 0}, {"", 50}}) {
        if (numbers[1] != 0) ASSERT_TRUE(deleteOpenOrder(loaded(numbers[1])));
        for (int& number : numbers) number = deliver(typed);
        TmanFATURPED cancelled = issued(loaded(numbers[1]), numbers[1]);
        ASSERT_TRUE(cancelIssuedOrder(cancelled) && seekOrder(DMFATURA.TBFATURPED, numbers[1]));
        user.answer("Confirma Duplicação", "Sim");
        ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
        numbers[1] = DMFATURA.TBFATURPED.integer("NUMEROPED");
        ASSERT_TRUE(deleteOpenOrder(loaded(numbers[0])));
        EXPECT_TRUE(alter(numbers[1], kHeader, [&] {
            typeItems("A7||2||");
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(numbers[1]).campVALFREPED, expected);
    }
    // The next one has a freight of its own. The quote is altered to what is missing, billed, and leaves.
    deliver("30");
    for (const auto& [situation, freight] : {std::pair{"A", 50}, {"A", 0}, {"F", 0}, {"", 0}}) {
        if (*situation)
            change("FATURCTV", {7}, {{"SITUACTV", situation}, {"VALFRECTV", freight}});
        else
            ASSERT_TRUE(seekQuote(7) && removeRecord(DMFATURA.TBFATURCTV));
        EXPECT_TRUE(alter(numbers[1], kHeader, [&] { user.press("BTNOK"); }));
        EXPECT_EQ(loaded(numbers[1]).campVALFREPED, 50) << situation << freight;
    }
}

// An order was typed twice, and the first one is deleted. What else is to be delivered could charge it, too.
TEST_F(ProductOrder, TheLastDeliveryOfAQuoteDoesNotLeaveWithoutItsFreight) {
    company.add(
        "FATURCTV",
        {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}, {"CODFRETCTV", "2"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}});
    for (int i = 0; i < 2; ++i) deliverQuoted("C1", "A7||10|100|");
    EXPECT_EQ(faultOfWaitingOrder(loaded(2)), "");
    ASSERT_TRUE(deleteOpenOrder(loaded(1)));
    EXPECT_TRUE(faultOfWaitingOrder(loaded(2)).contains("DE 0,00 PARA 50,00"));
    change("FATURPEM", {7, "C", "A7"}, {{"QTDITEPEM", 12}});
    EXPECT_EQ(faultOfWaitingOrder(loaded(2)), "");
    EXPECT_TRUE(alter(2, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("FATURPED", "VALFREPED"), "50");
}

// A delivery that comes back is paid back, and the next one charges its freight. Then the return was a
// mistake. Later the quote has more freight, and only that of its rest once this is to be billed.
TEST_F(ProductOrder, FreightThatAReturnHadPaidBackIsChargedOnceWhenThatIsCancelled) {
    addReturnCfop("1.202");
    int note = 50;
    for (const auto& [quote, currency, rate] : {std::tuple{7, "", 1}, {8, "USD", 6}}) {
        company.add("FATURCTV", {{"NUMCOTCTV", quote},
                                 {"SITUACTV", "A"},
                                 {"CODCLICTV", "C1"},
                                 {"VALFRECTV", 50},
                                 {"CODFRETCTV", "2"},
                                 {"CODMOECTV", currency},
                                 {"VALCOTCTV", 5}});
        const auto deliver = [&] {
            EXPECT_TRUE(include(kHeader, [&] {
                user.type("TXTCODCLIPED", "C1");
                user.type("TXTNUMCOTPED", QString::number(quote));
                typeItems("A7||1|100|");
                user.press("BTNOK");
            }));
            return loaded(DMFATURA.TBFATURPED.integer("NUMEROPED"));
        };
        const TmanFATURPED first = issued(deliver(), ++note);
        TmanFATURPED back = goodsOrder({{"A7", 1}});
        back.campNUMCOTPED = quote;
        back.campVALFREPED = first.campVALFREPED;
        back.campTIPONFPED = "E";
        makeReturn(back, "1.202", note);
        back = issued(saved(back), ++note);
        change("FATURCTV", {quote}, {{"VALCOTCTV", rate}});
        const TmanFATURPED next = deliver();
        EXPECT_EQ(next.campVALFREPED, 50 * rate);
        EXPECT_EQ(faultOfWaitingOrder(next), "");
        ASSERT_TRUE(cancelIssuedOrder(back));
        EXPECT_TRUE(faultOfWaitingOrder(next).startsWith("O FRETE")) << "which the first one has charged";
        for (const auto& [quoted, expected] : {std::pair{50, 0}, {80, 30}, {80, 30}, {20, 30}}) {
            change("FATURCTV", {quote}, {{"VALFRECTV", quoted}, {"DATAALT", znGERAL.DATADIA}});
            EXPECT_TRUE(alter(next.campNUMEROPED, kHeader, [&] { user.press("BTNOK"); }));
            EXPECT_EQ(loaded(next.campNUMEROPED).campVALFREPED, expected * rate) << quoted;
            if (quoted == 80) znGERAL.DATADIA = znGERAL.DATADIA.addDays(1);
        }
        // One that the authority has denied never paid anything back.
        change("FATURPED", {back.campNUMEROPED}, {{"SITUAPED", "D"}, {"DATACAN", znGERAL.DATADIA}});
        EXPECT_TRUE(alter(next.campNUMEROPED, kHeader, [&] { user.press("BTNOK"); }));
        EXPECT_EQ(loaded(next.campNUMEROPED).campVALFREPED, 30 * rate);
    }
}

TEST_F(ProductOrder, TheCarrierChosenForAQuoteTakesItsDeliveries) {
    company.add("FATURTRA", {{"CODTRANS", "T2"}, {"PLACATRA", "ABC-1234"}, {"ESTPLACTRA", "PR"}});
    const QString proposed = withOrigin({}, Brought::Carrier, Origin::Register);
    for (const auto& [number, origins] :
         {std::pair{7, withOrigin(proposed, Brought::Carrier, Origin::Typed)}, {8, proposed}})
        company.add("FATURCTV", {{"NUMCOTCTV", number},
                                 {"SITUACTV", "A"},
                                 {"CODCLICTV", "C1"},
                                 {"CODTRANCTV", "T2"},
                                 {"FLAG_CTV", withFlag({}, flg20a25ORIGENS, origins)}});
    for (const QStringList& quotes : {QStringList{"8"}, {"7", ""}, {"7"}})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            for (const QString& quote : quotes) user.type("TXTNUMCOTPED", quote);
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPED", "CODTRANPED PLACAPED"), "T1|;T1|;T2|ABC-1234");
    // Also the one that is chosen once a delivery waits, unless the clerk has typed another one for that.
    change("FATURCTV", {8},
           {{"FLAG_CTV", withFlag({}, flg20a25ORIGENS, withOrigin({}, Brought::Carrier, Origin::Typed))}});
    for (const auto& [typed, expected] : {std::pair{"", "T2"}, {"T1", "T1"}, {"", "T1"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.showTab("Volumes");
            if (*typed) user.type("TXTCODTRANPED", typed);
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(1).campCODTRANPED, expected) << typed;
    }
}

// It had given way to the own lorry, and the customer's last one took the goods.
TEST_F(ProductOrder, TheCarrierChosenForAQuoteComesBackWithAModeThatNeedsOne) {
    company.add("FATURTRA", {{"CODTRANS", "T2"}, {"CGCTRANS", "60746948000112"}});
    const QString isTyped = withOrigin({}, Brought::Carrier, Origin::Typed);
    company.add("FATURCTV", {{"NUMCOTCTV", 7},
                             {"SITUACTV", "A"},
                             {"CODCLICTV", "C1"},
                             {"CODTRANCTV", "T2"},
                             {"FLAG_CTV", withFlag({}, flg20a25ORIGENS, isTyped)}});
    const auto chooseModes = [&] {
        user.showTab("Volumes");
        for (const auto& [mode, carrier] :
             {std::pair{"3-Próprio do Remetente", ""}, {"0-Remetente(CIF)", "T2"}}) {
            user.choose("CMBCODFRETPED", mode);
            user.type("TXTVALFREPED", "");
            EXPECT_EQ(user.text("TXTCODTRANPED"), carrier);
        }
        user.press("BTNOK");
    };
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        typeItems("A7||1||");
        chooseModes();
    }));
    EXPECT_TRUE(alter(1, kHeader, chooseModes));
    // Also if the order was saved for the own lorry, and another one has had the customer's goods since.
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.showTab("Volumes");
        user.choose("CMBCODFRETPED", "3-Próprio do Remetente");
        user.press("BTNOK");
    }));
    change("CONTACLI", {"C1"}, {{"CODTRACLI", "T1"}});
    EXPECT_TRUE(alter(1, kHeader, chooseModes));
}

TEST_F(ProductOrder, ACarrierThatIsTypedForADeliveryStaysThoughItIsTheCustomersLastOne) {
    company.add("FATURTRA", {{"CODTRANS", "T2"}});
    for (const auto& [quote, origin] : {std::pair{7, Origin::Typed}, {8, Origin::Usual}})
        company.add("FATURCTV",
                    {{"NUMCOTCTV", quote},
                     {"SITUACTV", "A"},
                     {"CODCLICTV", "C1"},
                     {"CODTRANCTV", "T1"},
                     {"FLAG_CTV", withFlag({}, flg20a25ORIGENS, withOrigin({}, Brought::Carrier, origin))}});
    const auto typeOrder = [&](const char* quote, const char* carrier) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", quote);
            typeItems("A7||1|100|");
            user.showTab("Volumes");
            user.type("TXTCODTRANPED", carrier);
            user.press("BTNOK");
        }));
    };
    typeOrder("7", "T1");
    for (const char* quote : {"", "7", "8"}) typeOrder(quote, "T2");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.showTab("Volumes");
        user.type("TXTCODTRANPED", "T2");
        user.press("BTNOK");
    }));
    for (const int number : {1, 2, 3, 4}) {
        EXPECT_TRUE(alter(number, kHeader, [&] { user.press("BTNOK"); }));
        EXPECT_EQ(loaded(number).campCODTRANPED, "T2") << number;
    }
}

TEST_F(ProductOrder, RemarksThatWereQuotedAreOnTheNoteOfEachDelivery) {
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}});
    ASSERT_TRUE(FATUROPE_GRAVAITEM({7, opeCTV_OBSERVACAOdoFISCO}, {"TRATAMENTO HT BR-PR 123", "DOCA 4"}));
    const struct {
        QStringList quotes;
        const char *cfop, *typed, *expected;
    } cases[] = {{{"7"}, "5102", nullptr, "TRATAMENTO HT BR-PR 123/DOCA 4"},
                 {{"7", ""}, "5102", nullptr, ""},
                 {{"7"}, "5102", "DOCA 5", "DOCA 5"},
                 {{"7"}, "1102", nullptr, ""}};
    for (const auto& [quotes, cfop, typed, expected] : cases) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", cfop);
            user.showTab("OBservações");
            if (typed) user.type("GRDOBSPEDFISCO", typed);
            user.showTab("Geral");
            for (const QString& quote : quotes) user.type("TXTNUMCOTPED", quote);
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        const TmanFATURPED order = loaded(DMFATURA.TBFATURPED.integer("NUMEROPED"));
        EXPECT_EQ(order.KTBOBSPEDFISCO.join('/').trimmed(), expected);
    }
}

TEST_F(ProductOrder, AnOrderThatGetsItsQuoteAfterwardsHasItsCarrierAndRemarks) {
    company.add("FATURTRA", {{"CODTRANS", "T2"}});
    const QString isTyped = withOrigin({}, Brought::Carrier, Origin::Typed);
    for (const int number : {7, 8}) {
        company.add("FATURCTV", {{"NUMCOTCTV", number},
                                 {"SITUACTV", "A"},
                                 {"CODCLICTV", "C1"},
                                 {"CODTRANCTV", number == 7 ? "T1" : "T2"},
                                 {"CODFRETCTV", "2"},
                                 {"FLAG_CTV", withFlag({}, flg20a25ORIGENS, isTyped)}});
        ASSERT_TRUE(FATUROPE_GRAVAITEM({number, opeCTV_OBSERVACAOdoFISCO}, {QString("LOTE %1").arg(number)}));
    }
    TmanFATURPED order = goodsOrder();
    order.campCODFRETPED = "9";
    order.campCODTRANPED.clear();  // sold over the counter
    saved(order);
    for (const auto& [control, typed, expected] : {std::tuple{"TXTNUMCOTPED", "7", "2 T1 LOTE 7"},
                                                   {"TXTNUMCOTPED", "8", "2 T2 LOTE 8"},
                                                   {"TXTCODFISPED1", "1102", "9 T2 "},
                                                   {"TXTCODFISPED1", "5102", "2 T2 LOTE 8"},
                                                   {"TXTCODCLIPED", "C2", "2 T2 LOTE 8"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type(control, typed);
            user.press("BTNOK");
        }));
        order = loaded(1);
        EXPECT_EQ(order.campCODFRETPED + ' ' + order.campCODTRANPED + ' ' +
                      order.KTBOBSPEDFISCO.join('/').trimmed(),
                  expected)
            << control << typed;
    }
}

TEST_F(ProductOrder, FreightThatWasPaidBackIsOwedWithTheNextDelivery) {
    addCfop("1.202", {{"OPERAFIS", "D"}, {"MATBASFFIS", "N"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "090"}});
    addCfop("5.922", {{"OPERAFIS", "O"}, {"CSTICMFIS", "090"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    const QString key = "35260311222333000181550010000001011000001010";
    const auto withFreight = [](int quote, const char* cfop) {
        TmanFATURPED order = goodsOrder();
        order.campNUMCOTPED = quote;
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        order.campVALFREPED = 50;
        return order;
    };
    int quote = 6, note = 100;
    for (const auto& [cfop, isNamedByKey] : {std::pair{"5.102", true}, {"5.102", false}, {"5.117", false}}) {
        company.add("FATURCTV",
                    {{"NUMCOTCTV", ++quote}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}});
        company.add("FATURPEM",
                    {{"NUMPEDPEM", quote}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}});
        const TmanFATURPED next = withFreight(quote, cfop);
        const auto freightOfNext = [&next] { return quotedExpense(next, &StoredOrder::campVALFREPED); };
        if (next.campCODFISPED1 != "5.102") issued(saved(withFreight(quote, "5.922")), ++note);
        const TmanFATURPED sale = issued(saved(next), ++note);
        if (isNamedByKey) change("FATURPED", {sale.campNUMEROPED}, {{"IDENFEPED", key}});
        EXPECT_EQ(freightOfNext(), 0) << cfop;

        TmanFATURPED back = withFreight(quote, "1.202");
        makeReturn(back, "1.202", note, isNamedByKey ? key : QString());
        back.campTIPONFPED = "E";
        EXPECT_TRUE(FATURPED_ATUALIZA1PARTE(back));
        for (const auto& [situation, owed] : {std::pair{"N", 50}, {"D", 0}, {"S", 50}}) {
            change("FATURPED", {back.campNUMEROPED}, {{"SITUAPED", situation}});
            EXPECT_EQ(freightOfNext(), owed) << cfop << isNamedByKey << situation;
        }
    }
}

}  // namespace
