#include <gmock/gmock.h>

#include "framework/state/state.h"
#include "framework/text/texts.h"
#include "order_forms/work_orders/equipment.h"
#include "order_forms/work_orders/work_order_windows.h"
#include "orders/work_orders/work_order.h"
#include "parties/customers.h"
#include "platform/ui/controls.h"
#include "reports_commercial/services/service_listings.h"
#include "support/listings.h"
#include "support/order_company.h"
#include "support/pdf_files.h"
#include "support/ui/test_user.h"

namespace {

// Its 40th character is a blank.
const QString kDefect =
    "NAO LIGA DEPOIS DA CHUVA DE ONTEM E FAZ UM RUIDO ESTRANHO NA VENTOINHA QUANDO ESQUENTA, URGENTE";

struct WorkOrders : testing::Test, OrderCompany {
    WorkOrders() {
        company.create({"FATURSER", "FATUREQU", "FATURCCM"});
        company.open({"FATURSER", "FATUREQU", "FATURCCM"});
        change("CONTACLI", {"C1"}, {{"NOMECONCLI", "ANA"}, {"TELEFOCLI", "11 3333-4444"}});
        company.add("FATURVEN", {{"CODIGOVEN", "T1"}, {"NOMEVEN", "JOSÉ"}});
        company.add("FATURCCM", {{"CODCONCCM", "K1"},
                                 {"CODCLICCM", "C1"},
                                 {"INIVIGCCM", QDate(2025, 3, 4)},
                                 {"PRZEMPCCM", 12},
                                 {"FORGRTCCM", "B"}});
        company.add("FATUREQU", {{"NUMSEREQU", "S1"},
                                 {"CODCLIEQU", "C1"},
                                 {"CODMATEQU", "A7"},
                                 {"CODCONEQU", "K1"},
                                 {"ENDEREEQU", "RUA A, 1"},
                                 {"CIDADEEQU", "SÃO PAULO"},
                                 {"ESTADOEQU", "SP"},
                                 {"CEPEQU", "01001-000"}});
    }

    void inList(const std::function<void()>& work) {
        user.inForm("TFRMFATURORSMANUT", [&] {
            work();
            user.press("BTNSAIDA");
        });
        FATURORS_MANUT();
    }
    void inFormOf(const char* button, const char* form, const std::function<void()>& work) {
        user.inForm(form, work);
        user.press(button);
    }
    static TmanFATURORS opened(int number) {
        TmanFATURORS order = FATURORS_PREPVAR(fmINCLUSAO);
        order.NUMORDSER = number;
        order.NUMSERSER = "S1";
        order.CODCLIORS = "C1";
        order.NUMVIASOS = 2;
        order.VALOROSORS = 80;
        order.TBHISDEFINFO = kDefect;
        EXPECT_TRUE(openWorkOrder(order));
        return order;
    }
    static double openOrders() { return figure("FATUREQU", {"S1"}, "QTDOSEQU"); }

    TestUser user;
};

}  // namespace

TEST(OccurrenceCode, ComesFromDayAndTime) {
    EXPECT_EQ(ORD_GERAOCO({2015, 1, 5}, {8, 7}), "57117");
    EXPECT_EQ(ORD_GERAOCO({2015, 5, 20}, {14, 35}), "35124");
    EXPECT_EQ(ORD_GERAOCO({2015, 11, 5}, {8, 7}), "11127");
}

TEST_F(WorkOrders, ThePlaceOfAMistypedEquipmentGoesWithIt) {
    company.add("FATUREQU", {{"NUMSEREQU", "S2"},
                             {"CODCLIEQU", "C1"},
                             {"ENDEREEQU", "RUA B, 2"},
                             {"CIDADEEQU", "CAMPINAS"},
                             {"ESTADOEQU", "SP"}});
    inList([&] {
        inFormOf("BTNNOVA", "TFRMFATURORSINCALT", [&] {
            const auto placeOf = [&](const char* serial) {
                user.type("TXTNUMSERSER", serial);
                user.key(Qt::Key_Return);
                return user.text("TXTENDERESER") + user.text("TXTCIDADESER") + user.text("TXTCODCONSER");
            };
            EXPECT_EQ(placeOf("S1"), "RUA A, 1SÃO PAULOK1");
            EXPECT_EQ(placeOf("S2"), "RUA B, 2CAMPINAS");
            user.type("TXTENDERESER", "RUA C, 3");
            EXPECT_EQ(placeOf("S1"), "RUA C, 3SÃO PAULOK1");
            user.answer("o que foi digitado ?", "Sim");
            user.key(Qt::Key_Escape);
        });
    });
}

TEST_F(WorkOrders, AreOpenedConfirmedAndClosedOut) {
    inList([&] {
        inFormOf("BTNNOVA", "TFRMFATURORSINCALT", [&] {
            user.type("TXTNUMSERSER", "S1");
            user.type("MEMHISDEFINFO", kDefect);
            EXPECT_EQ(user.text("TXTNOMESOLORS") + user.text("LBLSITUACAOdoCONTRATO"), "ANAFORA da Garantia");
            user.type("TXTNUMVIASOS", "2");
            user.press("CHKEMITEOS");
            user.answer("FORA DA GARANTIA E TIPO DA O.S. NÃO É AVULSA");
            user.press("BTNOK");
            user.choose("RADTIPORDSER", "Avulsa");
            user.press("BTNOK");
        });
        EXPECT_EQ(rows("FATURSER", "NUMORDSER CODCLI CODCONSER SITORDSER TOTHISSOL FLAG_ORS GARATESER"),
                  "1|C1|K1|A|3|2|04/03/2026");
        EXPECT_EQ(FATURORS_PREPVAR(fmALTERACAO).TBHISDEFINFO, kDefect);
        EXPECT_EQ(openOrders(), 1);

        inFormOf("BTNNOVA", "TFRMFATURORSINCALT", [&] {
            EXPECT_EQ(user.text("TXTNUMVIASOS"), "2");
            user.type("TXTNUMSERSER", "S1");
            user.answer("JÁ EXITE ORDEM DE SERVIÇO ABERTA", "Não");
            user.key(Qt::Key_Tab);
        });
        EXPECT_EQ(rows("FATURINS", "NUMORDINS"), "1");

        inFormOf("BTNALTERA", "TFRMFATURORSINCALT", [&] {
            user.inForm("TFRMFATURORSHISTORS", [&] {
                EXPECT_TRUE(
                    user.find<ListBox>("LSTHISTORICO").lines().contains(SPACE(44) + "ESQUENTA, URGENTE"));
                user.press("BTNSAIDA");
            });
            user.press("BTNHISTORS");
            user.press("BTNOK");
        });
        inFormOf("BTNATUALIZA", "TFRMFATURORSATUALIZA", [&] {
            user.type("TXTCODTECSER", "T1");
            user.type("TXTHORACONF", "2561");
            user.answer("HORÁRIO INFORMADO NÃO É VÁLIDO: 25:61");
            user.press("BTNOK");
            user.type("TXTHORACONF", "1435");
            user.choose("CMBSITORDSER", "Laboratório");
            user.type("MEMHISDEFCONS", "FONTE QUEIMADA");
            user.press("BTNOK");
        });
        EXPECT_EQ(rows("FATURSER", "SITORDSER CODTECSER DATACONF"), "L|T1|05/03/2026");
        EXPECT_EQ(openOrders(), 1);

        inFormOf("BTNBAIXA", "TFRMFATURORSBAIXA", [&] {
            user.type("TXTHORAINC", "0900");
            user.type("TXTHORATERM", "1030");
            user.answer("SERVIÇO EFETUADO NÃO FOI INFORMADO.");
            user.press("BTNOK");
            user.type("MEMHISSEREFET", "TROCA DA FONTE");
            user.press("BTNOK");
        });
        EXPECT_EQ(rows("FATURSER", "SITORDSER DATAVIS HORATERM TOTHISDFC TOTHISEXE"),
                  "C|05/03/2026|10:30|1|1");
        user.answer("O.S. JÁ BAIXADA.");
        user.press("BTNATUALIZA");
    });
    EXPECT_EQ(openOrders(), 0);

    user.inForm("TFRMFATURORSMOSTRA", [&] {
        inFormOf("BTNBAIXA", "TFRMFATURORSCSBAIXA", [&] { user.key(Qt::Key_Escape); });
        user.key(Qt::Key_Escape);
    });
    FATURORS_MOSTRA();
}

// The copied call came on the last day of the machine's warranty. Then it gets the next contract.
TEST_F(WorkOrders, ACopyIsACallOfToday) {
    opened(1);
    change("FATURSER", {1},
           {{"DATASOL", QDate(2026, 3, 4)},
            {"CODCONSER", "K1"},
            {"NOMESOL", "ANA"},
            {"TELESOL", "11 3333-4444"},
            {"ENDERESER", "RUA A, 1"},
            {"CIDADESER", "SÃO PAULO"},
            {"ESTADOSER", "SP"}});
    inList([&] {
        inFormOf("BTNDUPLICA", "TFRMFATURORSINCALT", [&] {
            user.press("CHKEMITEOS");
            user.answer("FORA DA GARANTIA E TIPO DA O.S. NÃO É AVULSA");
            user.press("BTNOK");
            user.choose("RADTIPORDSER", "Avulsa");
            user.press("BTNOK");
        });
    });
    company.add("FATURCCM", {{"CODCONCCM", "K2"}, {"INIVIGCCM", QDate(2026, 3, 5)}, {"PRZEMPCCM", 12}});
    change("FATUREQU", {"S1"}, {{"CODCONEQU", "K2"}});
    inList([&] {
        user.type("TXTNUMORDSERALT", "1");
        inFormOf("BTNDUPLICA", "TFRMFATURORSINCALT", [&] { user.press("BTNOK"); });
    });
    EXPECT_EQ(rows("FATURSER", "NUMORDSER DATASOL TIPORDSER CODCONSER"),
              "1|04/03/2026|G|K1;2|05/03/2026|A|K1;3|05/03/2026|G|K2");
}

TEST_F(WorkOrders, APaidCallStaysOneWhenTheContractIsRenewed) {
    TmanFATURORS call = FATURORS_PREPVAR(fmINCLUSAO);
    call.NUMORDSER = call.NUMVIASOS = 1;
    call.NUMSERSER = "S1";
    call.CODCLIORS = "C1";
    call.CODCONSER = "K1";
    call.TIPORDSER = "A";
    call.NOMESOLORS = "ANA";
    call.TELESOLORS = "11 3333-4444";
    call.ENDERESER = "RUA A, 1";
    call.CIDADESER = "SÃO PAULO";
    call.ESTADOSER = "SP";
    call.TBHISDEFINFO = kDefect;
    ASSERT_TRUE(openWorkOrder(call));
    change("FATURCCM", {"K1"}, {{"INIVIGCCM", QDate(2026, 3, 10)}});
    const auto correctTo = [&](const char* value, const char* warranty) {
        inList([&] {
            inFormOf("BTNALTERA", "TFRMFATURORSINCALT", [&] {
                EXPECT_EQ(user.text("LBLSITUACAOdoCONTRATO"), warranty);
                user.type("TXTVALOROSORS", value);
                user.press("BTNOK");
            });
        });
        return rows("FATURSER", "TIPORDSER VALOROS");
    };
    EXPECT_EQ(correctTo("350,00", ""), "A|350");

    // Extended: from 12 months to 24.
    change("FATURCCM", {"K1"}, {{"INIVIGCCM", QDate(2025, 3, 4)}});
    change("FATUREQU", {"S1"}, {{"PRZEMPEQU", 24}});
    EXPECT_EQ(correctTo("380,00", "DENTRO da Garantia"), "A|380");
}

// Their copies are calls of the new one.
TEST_F(WorkOrders, StayTheFormerOwnersWhenTheEquipmentIsSold) {
    opened(1);
    change("FATURSER", {1},
           {{"NOMESOL", "ANA"},
            {"TELESOL", "11 3333-4444"},
            {"ENDERESER", "RUA A, 1"},
            {"CIDADESER", "SÃO PAULO"},
            {"ESTADOSER", "SP"}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "C9"}, {"NOMECONCLI", "NOVO DONO"}, {"TELEFOCLI", "41 3333-4444"}});
    change("FATUREQU", {"S1"},
           {{"CODCLIEQU", "C9"},
            {"ENDEREEQU", "RUA Z, 9"},
            {"CIDADEEQU", "CURITIBA"},
            {"ESTADOEQU", "PR"},
            {"CEPEQU", ""}});
    inList([&] {
        inFormOf("BTNALTERA", "TFRMFATURORSINCALT", [&] {
            user.type("TXTVALOROSORS", "350,00");
            user.press("BTNOK");
        });
        inFormOf("BTNDUPLICA", "TFRMFATURORSINCALT", [&] {
            user.press("CHKEMITEOS");
            user.choose("RADTIPORDSER", "Avulsa");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURSER", "CODCLI VALOROS NOMESOL TELESOL ENDERESER CIDADESER"),
              "C1|350|ANA|11 3333-4444|RUA A, 1|SÃO PAULO;C9|350|NOVO DONO|41 3333-4444|RUA Z, 9|CURITIBA");
}

TEST_F(WorkOrders, CountOnTheirEquipmentWhileTheyAreOpen) {
    opened(1);
    const TmanFATURORS second = opened(2);
    user.answer("JÁ EXISTENTE");
    EXPECT_FALSE(openWorkOrder(second));
    for (int times = 0; times < 2; ++times) EXPECT_TRUE(closeOutWorkOrder(second));
    user.answer("JÁ BAIXADA");
    EXPECT_FALSE(updateWorkOrder(second));
    for (const int left : {1, 0}) {
        DMFATURA.TBFATURors.last();
        user.answer("Confirma a exclusão", "Sim");
        FATURORS_EXCLUSAO();
        EXPECT_EQ(openOrders(), left);
    }
    EXPECT_EQ(Installation::count("FATUROPE"), 0);
    user.answer("FOI EXCLUÍDA POR OUTRA ESTAÇÃO");
    EXPECT_FALSE(alterWorkOrder(second));
}

TEST_F(WorkOrders, TheLastCallOfAnEquipmentIsOneThatStays) {
    opened(1);
    TmanFATURORS first = FATURORS_PREPVAR(fmALTERACAO);
    first.DATASOLORS = QDate(2026, 3, 2);
    ASSERT_TRUE(alterWorkOrder(first));
    const auto last = [] { return rows("FATUREQU", "QTDOSEQU ULTOSEQU DTULTEQU"); };
    EXPECT_EQ(last(), "1|1|02/03/2026");
    for (const bool isClosed : {false, true}) {
        const TmanFATURORS second = opened(2);
        EXPECT_EQ(last(), "2|2|05/03/2026");
        if (isClosed) EXPECT_TRUE(closeOutWorkOrder(second));
        user.answer("Confirma a exclusão", "Sim");
        FATURORS_EXCLUSAO();
        EXPECT_EQ(last(), "1|1|02/03/2026");
    }
}

TEST_F(WorkOrders, KeepWhatAnotherStationHasWrittenMeanwhile) {
    opened(1);
    TmanFATURORS request = FATURORS_PREPVAR(fmALTERACAO), confirmation = request, visit = request;
    confirmation.CODTECSER = "T1";
    confirmation.SITORDSER = "L";
    ASSERT_TRUE(updateWorkOrder(confirmation));
    ASSERT_TRUE(updateWorkOrder(visit));
    EXPECT_EQ(rows("FATURSER", "SITORDSER"), "L");
    confirmation.CODTECSER = "T2";
    user.answer("JÁ FOI CONFIRMADA PARA OUTRO TÉCNICO: T1");
    EXPECT_FALSE(updateWorkOrder(confirmation));
    visit.VALOROSORS = 350;
    visit.TBHISDEFCONS = "FONTE QUEIMADA";
    ASSERT_TRUE(closeOutWorkOrder(visit));
    confirmation.VALOROSORS = 80;
    user.answer("JÁ BAIXADA");
    EXPECT_FALSE(closeOutWorkOrder(confirmation));
    request.NOMESOLORS = "RUI";
    ASSERT_TRUE(alterWorkOrder(request));
    EXPECT_EQ(rows("FATURSER", "NOMESOL CODTECSER VALOROS SITORDSER"), "RUI|T1|350|C");
}

TEST_F(WorkOrders, ANumberThatDoesNotExistChoosesNoOtherOrder) {
    opened(1);
    inList([&] {
        user.focus("TXTNUMORDSERALT");
        user.typeHere("12");
        user.answer("COM O NÚMERO INFORMADO: 12");
        user.press("BTNBAIXA");
    });
}

TEST_F(WorkOrders, NeedNoTablesOfSales) {
    DMFATURA.TBFATURTRA.close();
    const Installation::Station other([](Installation::Station& station) {
        Table carriers(Installation::folder() + "FATURTRA.DBF");
        ASSERT_TRUE(carriers.open(OpenMode::Exclusive));
        station.stay();
    });
    inList([&] { inFormOf("BTNNOVA", "TFRMFATURORSINCALT", [&] { user.key(Qt::Key_Escape); }); });
}

TEST_F(WorkOrders, ArePrintedOnceUnlessAskedForByNumber) {
    TmanFATURPED sale = goodsOrder();
    sale.KTBPEDPRODUTOS[0].PEM_TBDESCRMATSER = {"PARAFUSO COM GRAVACAO"};
    moveToHistory(issued(saved(sale), 77).campNUMEROPED);
    change("FATUREQU", {"S1"}, {{"NUMNFVEQU", 77}});
    opened(1);
    opened(2);
    const QStringList lines = printed(user, REL_ORDEMSERVICO, "work_order", [&] {
        user.inForm("TFRMRELORDEMSERVICO", [&] {
            user.type("TXTNUMORDSERINI", "2");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(lines.filter("No. de Chamado: 2/2026").size(), 2);
    EXPECT_EQ(lines.filter("Equipamento: PARAFUSO COM GRAVACAO").size(), 2);
    EXPECT_EQ(rows("FATURSER", "JAEMITSER"), "N;S");

    change("FATURSER", {1}, {{"JAEMITSER", "S"}});
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.inForm("TFRMRELORDEMSERVICO", [&] { user.press("BTNOK"); });
    user.answer("NÃO EXISTEM O.Ss. DISPONÍVEIS PARA EMISSÃO");
    REL_ORDEMSERVICO();
}

TEST_F(WorkOrders, LongTextsPushTheRestOfTheSheetDown) {
    TmanFATURORS order = opened(1);
    order.NUMVIASOS = 1;
    order.CODCLIORS = "CONDOMINIO";
    company.add("CONTACLI", {{"CODIGOCLI", order.CODCLIORS}, {"RAZSOCCLI", QString(60, 'X')}});
    const auto words = [](const char* mark, int count) {
        QStringList all;
        for (int word = 1; word <= count; ++word)
            all << QString("%1%2.").arg(mark).arg(word, 4, 10, QChar('0'));
        return all.join(' ');
    };
    for (const auto& [reported, found, done] :
         {std::array{20, 0, 0}, {120, 160, 200}, {480, 20, 20}, {20, 20, 600}, {900, 900, 900}}) {
        SCOPED_TRACE(reported);
        order.TBHISDEFINFO = words("R", reported);
        order.TBHISDEFCONS = words("F", found);
        order.TBHISSEREFET = words("D", done);
        const QString name = QString("work_order_%1_%2").arg(reported).arg(done);
        const QString text = printed(
                                 user, [&] { printWorkOrder(order); }, name, [] {})
                                 .join('\n');
        EXPECT_EQ(collisionsInPdf("C:\\DADOS\\" + name + ".PDF").join("; ").toStdString(), "");
        EXPECT_EQ(text.count(QRegularExpression("[RFD]\\d{4}\\.")), reported + found + done);
        EXPECT_EQ(text.count("Aceite do Cliente"), 1);
    }
}

TEST_F(WorkOrders, AreListedBySituation) {
    opened(1);
    TmanFATURORS closed = opened(2);
    closed.TBHISSEREFET = "TROCA DA FONTE";
    closed.CODTECSER = "T1";
    ASSERT_TRUE(closeOutWorkOrder(closed));
    const auto listed = [&](void (*listing)(), const char* form) {
        return printed(user, listing, form, [&] { user.inForm(form, [&] { user.press("BTNOK"); }); })
            .join('\n')
            .simplified();
    };
    EXPECT_THAT(listed(REL_POSICAOdasORDENSSERVICOS, "TFRMRELPOSICAOdasORDENSSERVICOS").toStdString(),
                testing::HasSubstr("E FAZ A - Aberta UM RUIDO ESTRANHO NA VENTOINHA QUANDO ES QUENTA, "
                                   "URGENTE Total de O.Ss listadas: 1 80,00"));
    EXPECT_THAT(listed(REL_OSBAIXADAS, "TFRMRELOSBAIXADAS").toStdString(),
                testing::HasSubstr("05/03/2026 80,00 TROCA DA FONTE Total de O.Ss Baixadas: 1 80,00"));
}

TEST_F(WorkOrders, ListingWrapsLongNames) {
    change("CONTACLI", {"C1"}, {{"RAZSOCCLI", QString("CLIENTE ").repeated(7) + "FIM"}});
    change("FATURVEN", {"T1"}, {{"NOMEVEN", "TECNICO DE NOME COMPRIDO ATÉ O SEU FINAL"}});
    TmanFATURORS closed = opened(1);
    closed.CODTECSER = "T1";
    ASSERT_TRUE(closeOutWorkOrder(closed));
    const QStringList lines = printed(user, REL_OSBAIXADAS, "work_orders_long_names", [&] {
        user.inForm("TFRMRELOSBAIXADAS", [&] { user.press("BTNOK"); });
    });
    EXPECT_THAT(lines, testing::Each(testing::Property(&QString::size, testing::Le(125))));
    EXPECT_THAT(lines.join(' ').simplified().toStdString(), testing::HasSubstr("O SEU FINAL"));
}

TEST_F(WorkOrders, EquipmentTakesPlaceAndWarrantyFromItsContract) {
    TmanFATUREQU blank;
    ASSERT_TRUE(CONTACLI.seek({"C1"}));
    blank.takePlaceOfCustomer();
    EXPECT_EQ(blank.ENDEREEQU + "|" + blank.CIDADEEQU, "RUA DAS FLORES,10|SÃO PAULO");

    user.inForm("TFRMFATUREQUINCALT", [&] {
        user.type("TXTNUMSEREQU", "S2");
        user.type("TXTENDEREEQU", "GALPÃO 3");
        user.type("TXTCODCONEQU", "K1");
        for (const char* customer : {"C2", "C1"}) user.type("TXTCODCLIEQU", customer);
        user.type("TXTCODMATEQU", "M3");
        user.showTab("Garantia");
        user.type("TXTNUMNFEEQU", "77");
        user.picture("equipment_warranty");
        user.answer("DADOS DA EXTENSÃO ESTÃO INCOMPLETOS.");
        user.press("BTNOK");
        user.type("TXTNUMNFEEQU", "0");
        user.press("BTNOK");
    });
    FATUREQU.INCALT(fmINCLUSAO);
    opened(1);
    ASSERT_TRUE(FATUREQU.seek({"S1"}));
    user.inForm("TFRMFATUREQUINCALT", [&] {
        EXPECT_EQ(user.text("TXTQTDOSEQU"), "1");
        user.key(Qt::Key_Escape);
    });
    FATUREQU.MOSTRA();
    EXPECT_EQ(rows("FATUREQU", "NUMSEREQU CODCLIEQU ENDEREEQU CIDADEEQU FORGRTEQU PRZEMPEQU").section(';', 1),
              "S2|C1|GALPÃO 3|SÃO PAULO|B|12");
}

TEST_F(WorkOrders, WhatAMistypedContractBroughtToAnEquipmentGoesWithIt) {
    company.add("FATURCCM", {{"CODCONCCM", "K2"},
                             {"CODCLICCM", "C2"},
                             {"PRZEMPCCM", 24},
                             {"NUMNFECCM", 66},
                             {"DTEMISCCM", QDate(2025, 3, 4)},
                             {"PRZEXTCCM", 6}});
    user.inForm("TFRMFATUREQUINCALT", [&] {
        const auto follow = [&](const char* contract) {
            user.type("TXTCODCONEQU", contract);
            user.key(Qt::Key_Return);
            return user.text("TXTCODCLIEQU") + "|" + user.text("TXTPRZEMPEQU") + "|" +
                   user.text("TXTNUMNFEEQU") + "|" + user.text("TXTPRZEXTEQU") + "|" +
                   user.text("TXTNUMNFVEQU");
        };
        user.showTab("Garantia");
        user.type("TXTNUMNFVEQU", "123");
        user.showTab("Geral");
        EXPECT_EQ(follow("K2"), "C2|24|66|6|123");
        EXPECT_EQ(follow("K1"), "C1|12|0|0|123");
        EXPECT_EQ(user.text("TXTENDEREEQU"), "RUA DAS FLORES,10");
        EXPECT_EQ(follow(""), "C1|0|0|0|123");
        user.answer("o que foi digitado ?", "Sim");
        user.key(Qt::Key_Escape);
    });
    FATUREQU.INCALT(fmINCLUSAO);

    // One that is stored keeps its invoice when it gets its next contract, but not the warranty of the last.
    change("FATUREQU", {"S1"}, {{"PRZEMPEQU", 12}, {"NUMNFVEQU", 123}, {"TELEFONEQU", "11 3333-4444"}});
    user.inForm("TFRMFATUREQUINCALT", [&] {
        for (const char* contract : {"", "K2"}) {
            user.type("TXTCODCONEQU", contract);
            user.key(Qt::Key_Return);
        }
        user.press("BTNOK");
    });
    FATUREQU.INCALT(fmALTERACAO);
    EXPECT_EQ(rows("FATUREQU", "CODCONEQU CODCLIEQU PRZEMPEQU NUMNFVEQU"), "K2|C1|24|123");
}

TEST_F(WorkOrders, EquipmentStaysUntilItsOrdersAreConcluded) {
    TmanFATURORS order = opened(1);
    ASSERT_TRUE(FATUREQU.seek({"S1"}));
    user.answer("EM ANDAMENTO. NÃO PODE SER EXCLUÍDO.");
    FATUREQU.EXCLUSAO();
    ASSERT_TRUE(closeOutWorkOrder(order));
    user.answer("Confirma a exclusão", "Sim");
    FATUREQU.EXCLUSAO();
    EXPECT_EQ(rows("FATUREQU", "NUMSEREQU"), "");
}
