#include "clerk.h"
#include "company/tax_data.h"
#include "orders/integration/cancellation.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/waiting_orders.h"

namespace {

constexpr const char* kHeader = "TFRMPEDINCALTSERVICOS";

struct ServiceOrderForm : Clerk {
    ServiceOrderForm() {
        znGERAL.KISTEMNFdePRODUTO = false;
        znGERAL.KISTEMalgumSERVICO = true;
        company.add("LIVROSER", {{"CODSERSMU", "1702"}, {"NOMESMU", "DIGITAÇÃO"}, {"ALIQISSSMU", 5}});
    }
    void inItems(const Work& work) {
        user.inForm("TFRMPEDDIGSERVICO", [&] {
            work();
            user.press("BTNSAIDA");
        });
        user.press("BTNSERVICOS");
    }
};

TEST_F(ServiceOrderForm, DaysAndHoursMultiplyAndTheNetValueFollows) {
    set(flg15TEMDIAHOR, "S");
    QString net;
    EXPECT_TRUE(include(kHeader, [&] {
        keys("||C1||||1401|");
        EXPECT_EQ(user.text("TXTMUNPREPED"), "SPAUL");
        EXPECT_EQ(user.text("LBLNOMESMU"), "MANUTENÇÃO");
        inItems([&] {
            keys("|1,5|50|3|2|");
            refused("BTNSEROK", "DESCRIÇÃO DO SERVIÇO NÃO FOI INFORMADA.", "GRDDESCRSER");
            keys("REVISÃO|DAS MÁQUINAS||");
            EXPECT_EQ(line("LBXSERVICOS", 0), "001)|REVISÃO|1,5000|300,000000|450,00");
            keys("||6000|||PROJETO||");
            user.picture("service item");
            keys("||||||");
            EXPECT_EQ(user.focused(), "BTNSAIDA");
        });
        net = user.text("LBLVALLIQPED");
        user.picture("service order");
        refused("BTNOK", "PRESTAÇÃO DE SERVIÇO NÃO FOI INFORMADA.", "TXTNOMENATPED");
        keys("REVISÃO");
        user.press("BTNOK");
    }));
    // 1.5 % of IRRF and, beyond the monthly limit, 4.65 %.
    EXPECT_EQ(net, "6.053,32");
    EXPECT_EQ(rows("FATURPED", "TIPOSERPED VALSERPED VALLIQPED"), "S|6450|6053.32");
    EXPECT_EQ(loaded(1).KTBPEDSERVICOS.value(0).PEM_TBDESCRMATSER, (QStringList{"REVISÃO", "DAS MÁQUINAS"}));
}

TEST_F(ServiceOrderForm, DaysThatAServiceHasAreShownWhateverTheSetting) {
    TmanFATURPED order = serviceOrder(100);
    order.KTBPEDSERVICOS[0].PEM_DIASCONPEM = 22;
    alter(saved(order).campNUMEROPED, kHeader, [&] {
        inItems([&] {
            user.type("TXTITEMSERPEM", "1");
            user.type("TXTDIASCONPEM", "20");
            user.press("BTNSEROK");
        });
        user.press("BTNOK");
    });
    EXPECT_EQ(rows("FATURPED", "VALSERPED"), "2000");
}

// Or was unknown until his city got its code.
TEST_F(ServiceOrderForm, APlaceThatWasTakenOutIsProposedAgain) {
    include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODSERPED", "1401");
        user.type("TXTMUNPREPED", "");
        user.type("TXTCODSERPED", "1401");
        user.key(Qt::Key_Tab);
        EXPECT_EQ(user.text("TXTMUNPREPED"), "SPAUL");
        giveUp();
    });
}

TEST_F(ServiceOrderForm, ValueBeyondItsColumnsIsRefusedAndCanBeCorrected) {
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODSERPED", "1401");
        user.type("TXTNOMENATPED", "REVISÃO");
        inItems([&] { keys("|50000|50000|PROJETO||"); });
        refused("BTNOK", "MAIOR QUE O PERMITIDO", "BTNSERVICOS");
        inItems([&] {
            user.type("TXTITEMSERPEM", "1");
            user.type("TXTQTDITEPEM", "1");
            user.press("BTNSEROK");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALSERPED"), "50000");
}

TEST_F(ServiceOrderForm, RateGoesWithItsServiceUnlessItWasTyped) {
    saved(serviceOrder(1000));
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODSERPED", "1702");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "ALIQISSPED VALISSCPED"), "5|50");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTALIQISSPED", "3");
        user.type("TXTCODSERPED", "1401");
        keys("||");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "ALIQISSPED VALISSCPED"), "3|30");
}

TEST_F(ServiceOrderForm, RateFollowsItsServiceWhenThatIsCorrectedMeanwhile) {
    const auto correct = [&](double rate) {
        user.focus("TXTCODSERPED");
        user.inForm("TFRMZNMANUT", [&] {
            change("LIVROSER", {"1401"}, {{"ALIQISSSMU", rate}});
            user.press("BTNSAIDA");
        });
        user.key(Qt::Key_F8);
        user.key(Qt::Key_Tab);
        return user.text("TXTALIQISSPED");
    };
    include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODSERPED", "1401");
        user.focus("TXTALIQISSPED");
        EXPECT_EQ(correct(4), "4,00");
        user.type("TXTALIQISSPED", "3");  // agreed on
        EXPECT_EQ(correct(5), "3,00");
        giveUp();
    });
}

TEST_F(ServiceOrderForm, AProposedRateFollowsItsRegisterAndATypedOneStays) {
    saved(serviceOrder(1000));
    TmanFATURPED typed = serviceOrder(1000);
    typed.ALIQISSPED = 3;
    saved(typed);
    change("LIVROSER", {"1401"}, {{"ALIQISSSMU", 4}});
    for (const int number : {1, 2}) EXPECT_TRUE(alter(number, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("FATURPED", "ALIQISSPED VALISSCPED"), "4|40;3|30");
    // Who puts the former one back has typed it.
    change("LIVROSER", {"1401"}, {{"ALIQISSSMU", 2}});
    for (const bool isPutBack : {true, false})
        EXPECT_TRUE(alter(1, kHeader, [&] {
            if (isPutBack) user.type("TXTALIQISSPED", "4");
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPED", "ALIQISSPED VALISSCPED"), "4|40;3|30");

    // What was typed for a wrong service is proposed for the right one.
    typed = serviceOrder(1000);
    typed.ALIQISSPED = 5;
    saved(typed);
    EXPECT_TRUE(alter(3, kHeader, [&] {
        user.type("TXTCODSERPED", "1702");
        user.press("BTNOK");
    }));
    change("LIVROSER", {"1702"}, {{"ALIQISSSMU", 3}});
    EXPECT_TRUE(alter(3, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("FATURPED", "ALIQISSPED").section(';', 2), "3");
}

// The former city's rate was agreed on for the next one, too.
TEST_F(ServiceOrderForm, ARateThatWasTypedForAnotherCityStays) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "07.10"}});
    company.add("LIVROSER", {{"CODSERSMU", "1401"}, {"CODMUNSMU", "CURIT"}, {"ALIQISSSMU", 5}});
    saved(serviceOrder(1000));
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTMUNPREPED", "CURIT");
        user.focus("TXTALIQISSPED");
        EXPECT_EQ(user.text("TXTALIQISSPED"), "5,00");
        user.type("TXTALIQISSPED", "2");
        user.press("BTNOK");
    }));
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("FATURPED", "ALIQISSPED VALISSCPED"), "2|20");
}

// The order was copied for somebody at home. Repairs are taxed at the seat, but Curitiba may have the tax of
// outsiders kept back all the same.
TEST_F(ServiceOrderForm, AnIssThatWasTypedForOneCityIsNotThatOfACustomerInAnother) {
    const std::tuple<const char*, bool, const char*> cases[] = {
        {"07.10", false, "2|20|0"}, {"14.01", false, "5|50|0"}, {"14.01", true, "2|20|0"}};
    for (const auto& [item, isWithheld, taxes] : cases) {
        change("LIVROSER", {"1401"}, {{"CODSERFED", item}});
        TmanFATURPED order = serviceOrder(1000);
        order.campCODCLIPED = "C2";
        order.campMUNPREPED = "CURIT";
        order.ALIQISSPED = 5;
        order.KTBPEDSERVICOS[0].PEM_ISCODBASISS = isWithheld;
        const int number = saved(order).campNUMEROPED;
        // The first time he was a mistake.
        for (const auto& [customer, expected] :
             {std::pair{"C2", isWithheld ? "5|50|50" : "5|50|0"}, {"C1", taxes}}) {
            EXPECT_TRUE(alter(number, kHeader, [&] {
                user.type("TXTCODCLIPED", "C1");
                user.key(Qt::Key_Return);
                user.type("TXTCODCLIPED", customer);
                user.press("BTNOK");
            }));
            EXPECT_EQ(rows("FATURPED", "ALIQISSPED VALISSCPED VALISSRPED").section(';', -1), expected)
                << item;
        }
    }
}

// The party stays in Curitiba, and somebody from São Paulo pays for it.
TEST_F(ServiceOrderForm, AnIssThatWasTypedForACityIsBackWithItWhoeverPays) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "03.05"}});
    TmanFATURPED order = serviceOrder(1000);
    order.campCODCLIPED = "C2";
    order.campMUNPREPED = "CURIT";
    order.ALIQISSPED = 5;
    saved(order);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.text("TXTALIQISSPED"), "2,00");
        user.type("TXTMUNPREPED", "CURIT");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODCLIPED MUNPREPED ALIQISSPED VALISSCPED"), "C1|CURIT|5|50");
}

TEST_F(ServiceOrderForm, WhatIsNotToBeWithheldStaysSoAfterHisRegisterHasAgreedWithItForAWhile) {
    saved(serviceOrder(10'000));  // without the IRRF
    for (const char* exempt : {"S", "N"}) {
        change("CONTACLI", {"C1"}, {{"FLAG_CLI", QString("      %1        S").arg(exempt)}});
        EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    }
    EXPECT_EQ(rows("FATURPED", "VALLIQPED"), "9535");
}

TEST_F(ServiceOrderForm, WhatNobodyHasTypedFollowsTheRegisterThoughTheOrderWasSavedInBetween) {
    const auto exempt = [](const char* fromIrrf) {
        change("CONTACLI", {"C1"}, {{"FLAG_CLI", QString("      %1        S").arg(fromIrrf)}});
    };
    exempt("S");
    saved(serviceOrder(10'000));
    exempt("N");
    saved(loaded(1));
    EXPECT_EQ(rows("FATURPED", "VALLIQPED"), "9535");
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("FATURPED", "VALLIQPED"), "9385");
}

TEST_F(ServiceOrderForm, NothingIsWithheldThatNobodyOwes) {
    TinsFISCAIS taxes;
    ASSERT_TRUE(taxes.LE_DADOSFISCAIS());
    taxes.LIMRETPCC = 0;
    ASSERT_TRUE(taxes.INS_GRADADOSFISCAIS());
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});
    const std::tuple<const char*, const char*, double> cases[] = {
        {"N", "45997418000153", 918.5},  // a company: IRRF, ISS, and PIS, COFINS and CSLL
        {"S", "45997418000153", 980},    // from the Simples it withholds the ISS alone
        {"N", "52998224725", 1000}};     // a person withholds nothing
    for (const auto& [simples, document, net] : cases) {
        znGERAL.TIPOEMPSIM = simples;
        change("CONTACLI", {"C1"}, {{"CGCCLI", document}});
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODSERPED", "1401");
            user.type("TXTNOMENATPED", "REVISÃO");
            inItems([&] { keys("||1000|REVISÃO||"); });
            user.press("BTNOK");
        }));
        EXPECT_EQ(DMFATURA.TBFATURPED.number("VALLIQPED"), net) << simples << document;
    }
}

TEST_F(ServiceOrderForm, NothingIsWithheldFromARentalUnlessTheClerkSaysSo) {
    znGERAL.KISTEMRECIBOdeLOCACAO = true;
    znGERAL.KISTEMNFdeSERVICO = false;
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODSERPED", "1401");
        user.type("TXTNOMENATPED", "LOCAÇÃO");
        inItems([&] { keys("||10000|COPIADORA||"); });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "TIPOSERPED VALLIQPED"), "L|10000");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        for (const auto& [kind, net] :
             {std::pair{"Prestação de Serviço", "9.385,00"}, {"Recibo de Locação", "10.000,00"}}) {
            user.choose("RADTIPOSERPED", kind);
            keys("|");
            EXPECT_EQ(user.text("LBLVALLIQPED"), net) << kind;
        }
        inItems([&] {
            user.type("TXTITEMSERPEM", "1");
            user.press("CHKCODBASIRF");
            user.press("BTNSEROK");
        });
        user.press("BTNOK");
    }));
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("FATURPED", "TIPOSERPED VALLIQPED"), "L|9850");
}

// Travel at cost counts up during the month, beside the work.
TEST_F(ServiceOrderForm, WhatIsWithheldFromACorrectedServiceDoesNotCountForTheNextNewOne) {
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODSERPED", "1401");
        user.type("TXTNOMENATPED", "ANÁLISES");
        inItems([&] {
            keys("||1000|COLETA||");
            user.press("CHKCODBASIRF");
            for (const char* expense : {"VIAGEM", "PEDÁGIO"}) {
                user.type("TXTCUSDIGPEM", "200");
                user.type("GRDDESCRSER", expense);
                user.press("BTNSEROK");
            }
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALLIQPED"), "1385");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            user.type("TXTITEMSERPEM", "2");
            user.type("TXTQTDITEPEM", "2");
            user.press("BTNSEROK");
            user.type("TXTCUSDIGPEM", "1000");
            user.type("GRDDESCRSER", "METAIS PESADOS");
            user.press("BTNSEROK");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALLIQPED"), "2570");
}

// The note has one mark for all of its services.
TEST_F(ServiceOrderForm, WithholdingOfTheIssGoesWithMunicipalityAndCustomerAndIsThatOfAllServices) {
    znGERAL.KNFEsAMBIENTE = "P";
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});
    change("LIVROSER", {"1401"}, {{"CODSERFED", "07.10"}});  // taxed where it is rendered
    change("CONTACLI", {"C2"}, {{"FLAG_CLI", QString(15, ' ') + "S  S"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODSERPED", "1401");
        user.type("TXTNOMENATPED", "REVISÃO");
        inItems([&] {
            keys("||1000|REVISÃO||");
            user.press("CHKCODBASISS");
            user.type("TXTCUSDIGPEM", "500");
            user.type("GRDDESCRSER", "PINTURA");
            user.press("BTNSEROK");
        });
        const std::tuple<const char*, const char*, const char*> changes[] = {
            {"TXTMUNPREPED", "CURIT", "0,00"},
            {"TXTMUNPREPED", "SPAUL", "20,00"},
            {"TXTCODCLIPED", "C2", "0,00"},
            {"TXTCODCLIPED", "C1", "20,00"}};
        for (const auto& [field, code, withheld] : changes) {
            user.type(field, code);
            keys("|");
            EXPECT_EQ(user.text("LBLVRETISSPED"), withheld) << code;
            inItems([&, place = code] {
                user.type("TXTITEMSERPEM", "2");
                user.focus("TXTQTDITEPEM");
                user.type("GRDDESCRSER", place);
                user.press("BTNSEROK");
            });
        }
        refused("BTNOK", "EM ALGUNS DOS SERVIÇOS", "BTNSERVICOS");
        inItems([&] {
            user.type("TXTITEMSERPEM", "2");
            user.press("CHKCODBASISS");
            user.press("BTNSEROK");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALBASISSP VALISSRPED VALISSCPED"), "1500|30|30");
}

// A builder types his note on the city's own site, with what it lets him take off.
TEST_F(ServiceOrderForm, TheIssIsWithheldFromTheWorkAloneWhereTheNoteIsMadeElsewhere) {
    change("CONTAMUN", {"CURITIBA", "PR"}, {{"RETISSMUN", "S"}});
    change("LIVROSER", {"1401"}, {{"CODSERFED", "07.02"}});
    TmanFATURPED order = serviceOrder(600);
    order.campMUNPREPED = "CURIT";
    order.KTBPEDSERVICOS[0].PEM_ISCODBASISS = true;
    order.KTBPEDSERVICOS.append(serviceOrder(400).KTBPEDSERVICOS[0]);
    order.KTBPEDSERVICOS[1].PEM_CODMATPEM = QString("2").rightJustified(10);
    saved(order);
    const char* const ofWork = "600|12|20|988";
    EXPECT_EQ(rows("FATURPED", "VALBASISSP VALISSRPED VALISSCPED VALLIQPED"), ofWork);
    const struct {
        const char *customer, *place, *taxes;
    } mistakes[] = {{"C1", "SPAUL", "0|0|20|1000"},
                    {"C1", "CURIT", ofWork},
                    {"C2", "SPAUL", "0|0|20|1000"},
                    {"C1", "CURIT", ofWork}};
    for (const auto& [customer, place, taxes] : mistakes) {
        EXPECT_TRUE(alter(1, kHeader, [&, who = customer, city = place] {
            user.type("TXTCODCLIPED", who);
            user.type("TXTMUNPREPED", city);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPED", "VALBASISSP VALISSRPED VALISSCPED VALLIQPED"), taxes) << customer << place;
    }
}

TEST_F(ServiceOrderForm, MaterialStaysOffTheIssIfTheCustomerIsCorrectedAfterIt) {
    for (const auto& [city, state] : {std::pair{"CURITIBA", "PR"}, {"SÃO PAULO", "SP"}})
        change("CONTAMUN", {city, state}, {{"RETISSMUN", "S"}});
    change("LIVROSER", {"1401"}, {{"CODSERFED", "07.02"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTCODSERPED", "1401");
        user.type("TXTNOMENATPED", "PISCINA");
        inItems([&] {
            keys("||600|MÃO DE OBRA||");
            user.type("TXTCUSDIGPEM", "400");
            user.press("CHKCODBASISS");
            user.type("GRDDESCRSER", "AZULEJOS");
            user.press("BTNSEROK");
        });
        user.type("TXTCODCLIPED", "C1");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "MUNPREPED VALBASISSP VALISSRPED"), "SPAUL|600|12");
}

// Such as the IRRF, which nobody withholds from what is built.
TEST_F(ServiceOrderForm, WhatWasTakenOffTheBasesStaysOffAfterAPrivateCustomer) {
    change("CONTACLI", {"C2"}, {{"CGCCLI", "52998224725"}});
    saved(serviceOrder(10000));
    for (const char* customer : {"C2", "C1"})
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPED", "CODCLIPED VALLIQPED"), "C1|9535");
}

TEST_F(ServiceOrderForm, OnlyWhatIsTaxedWhereItIsRenderedIsWithheldForAnotherCity) {
    change("CONTAMUN", {"CURITIBA", "PR"}, {{"RETISSMUN", "S"}});
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "SAO PAULO"}});  // as some write it
    const struct {
        const char *item, *flags, *withheld, *municipality, *customer = "C2";
    } services[] = {{"17.19", "", "0,00", "CURIT"},          // accounting
                    {"17.19", "S", "0,00", "SPAUL"},         // at the seat, whose city can't oblige him
                    {"17.19", "S", "20,00", "SPAUL", "C1"},  // who has his seat there
                    {"07.10", "", "20,00", "CURIT"},         // cleaning
                    {"07.10", "    S", "0,00", "CURIT"},     // always taxed at the seat
                    {"07.10", "S", "20,00", "SPAUL"},        // rendered only there
                    {"07.10", "", "20,00", "CURIT", "C1"},   // also for those of another city
                    {"16.01", "", "20,00", "CURIT"},         // a bus that leaves from there
                    {"16.01", "", "0,00", "CURIT", "C1"},   {"12.13", "", "0,00", "CURIT"},
                    {"12.07", "", "20,00", "CURIT"}};
    for (const auto& [item, flags, withheld, municipality, customer] : services) {
        change("LIVROSER", {"1401"}, {{"CODSERFED", item}, {"FLAG_SMU", flags}});
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.type("TXTCODSERPED", "1401");
            if (*flags == 0) user.type("TXTMUNPREPED", municipality);
            user.type("TXTNOMENATPED", "LIMPEZA");
            inItems([&] { keys("|1|1000|LIMPEZA||"); });
            EXPECT_EQ(user.text("LBLVRETISSPED"), withheld) << item;
            EXPECT_EQ(user.text("TXTMUNPREPED"), municipality) << item;
            user.press("BTNOK");
        }));
    }
}

// Which also tells whether its customers withhold it, wherever their building site is.
TEST_F(ServiceOrderForm, TheRateIsThatOfTheCityThatGetsTheTax) {
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});
    for (const auto& [item, rate, withheld] : {std::tuple{"14.01", 2, 20}, {"07.10", 5, 0}}) {
        change("LIVROSER", {"1401"}, {{"CODSERFED", item}});
        if (rate == 2)
            company.add("LIVROSER", {{"CODSERSMU", "1401"}, {"CODMUNSMU", "CURIT"}, {"ALIQISSSMU", 5}});
        TmanFATURPED order = serviceOrder(1000);
        order.campMUNPREPED = "CURIT";
        proposeWithholdings(order, order.KTBPEDSERVICOS[0]);
        order = saved(order);
        EXPECT_EQ(order.ALIQISSPED, rate) << item;
        EXPECT_EQ(order.VRETISSPED, withheld) << item;
    }
}

TEST_F(ServiceOrderForm, ACopyTellsThatItsCityIsAnotherOneSinceTheCustomerHasMoved) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "07.02"}});  // at the building site
    saved(serviceOrder(1000));
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "CURITIBA"}, {"ESTADOCLI", "PR"}});
    user.answer("Confirma Duplicação", "Sim");
    user.answer("MUDOU COM O CADASTRO DO CLIENTE: DE SPAUL PARA CURIT");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
}

// Both together reach the limit, from which on PIS, COFINS and CSLL are withheld.
TEST_F(ServiceOrderForm, WhoCopiesThisMonthsNoteReadsThatTheLimitCountsItUntilItIsCancelled) {
    TmanFATURPED note = issued(saved(serviceOrder(3000)), 1);
    const auto copy = [](int number) {
        return seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0);
    };
    user.answer("copiado: o que conta no limite mensal das retenções.", "Não");
    EXPECT_FALSE(copy(1));
    ASSERT_TRUE(cancelIssuedOrder(note));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(copy(1));
    EXPECT_EQ(issued(loaded(2), 2).VRETCSOPED, 0);
}

TEST_F(ServiceOrderForm, TheTaxThatIsWithheldIsThatOfTheNoteToTheCent) {
    TmanFATURPED order = serviceOrder(1333.33);
    order.KTBPEDSERVICOS[0].PEM_ISCODBASISS = true;
    order = saved(order);
    EXPECT_EQ(order.VRETISSPED, 26.66);
    EXPECT_EQ(order.VALISSCPED, 26.66);
}

TEST_F(ServiceOrderForm, WhatOwesNoIssHasNeitherRateNorValue) {
    for (const char* taxation : {"N", "M", "S"}) {
        change("LIVROSER", {"1401"}, {{"FLAG_SMU", QString("  ") + taxation}});
        EXPECT_EQ(saved(serviceOrder(1000)).VALISSCPED, 0) << taxation;
    }
    change("LIVROSER", {"1401"}, {{"FLAG_SMU", ""}});
    change("CONTACLI", {"C1"}, {{"ESTADOCLI", "EX"}});
    company.add("CONTAMUN", {{"CIDADEMUN", "SÃO PAULO"}, {"ESTADOMUN", "EX"}, {"CODZUNOMUN", "FORA"}});
    // Cleaning, which is taxed where it is done, is exported when it is done abroad.
    for (const auto& [item, place, tax] : {std::tuple{"14.01", "SPAUL", 0},
                                           {"07.10", "FORA", 0},
                                           {"07.10", "CURIT", 50},
                                           {"07.10", "SPAUL", 50}}) {
        change("LIVROSER", {"1401"}, {{"CODSERFED", item}});
        TmanFATURPED exported = serviceOrder(1000);
        exported.campMUNPREPED = place;
        exported.ALIQISSPED = 5;
        EXPECT_EQ(saved(exported).VALISSCPED, tax) << item << place;
    }
}

// Foreign companies that own something in the country have a CNPJ as well.
TEST_F(ServiceOrderForm, CustomersAbroadWithholdNothing) {
    company.add("CONTAMUN", {{"CIDADEMUN", "MIAMI"}, {"ESTADOMUN", "EX"}, {"CODZUNOMUN", "FORA"}});
    for (const auto& [state, net] : {std::pair{"SP", 8285.0}, {"EX", 10000.0}}) {
        change("CONTACLI", {"C1"}, {{"ESTADOCLI", state}});
        TmanFATURPED order = serviceOrder(10000);
        order.KTBPEDSERVICOS[0].PEM_ISCODBASIRF = order.KTBPEDSERVICOS[0].PEM_ISCODBASINS = true;
        EXPECT_EQ(saved(order).campVALLIQPED, net) << state;
    }
}

TEST_F(ServiceOrderForm, AStoredOrderIsRenderedAtItsNewCustomersUnlessThePlaceWasTyped) {
    saved(serviceOrder(100));
    const auto placeFor = [&](const char* customer, const char* typed = nullptr) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            if (typed) user.type("TXTMUNPREPED", typed);
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        }));
        return loaded(1).campMUNPREPED;
    };
    EXPECT_EQ(placeFor("C2"), "CURIT");
    EXPECT_EQ(placeFor("C2", "SPAUL"), "SPAUL");
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "CURITIBA"}, {"ESTADOCLI", "PR"}});
    EXPECT_EQ(placeFor("C1"), "SPAUL");
}

// A well is drilled on the farm that it was quoted for, also when a neighbour pays for it. An order that was
// saved for his own place waits for its note as it is.
TEST_F(ServiceOrderForm, QuotedWorkStaysWhereItIsWhoeverPays) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "07.02"}});  // taxed where it is done
    TmanFATURPED order = serviceOrder(100), neighbours = order;
    order.campNUMCOTPED = neighbours.campNUMCOTPED = 7;
    neighbours.campNUMEROPED = 2;
    neighbours.campCODCLIPED = "C2";
    neighbours.campMUNPREPED = "CURIT";
    saved(order);
    saved(neighbours);
    company.add("FATURCTV", {{"NUMCOTCTV", 7},
                             {"SITUACTV", "A"},
                             {"CODCLICTV", "C1"},
                             {"CODSERCTV", "1401"},
                             {"MUNPRECTV", "SPAUL"}});
    EXPECT_EQ(faultOfWaitingServices(loaded(2)), "");
    for (const auto& [field, code] : {std::pair{"TXTCODCLIPED", "C2"}, {"TXTCODSERPED", "1702"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type(field, code);
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(1).campMUNPREPED, "SPAUL") << field;
    }
}

TEST_F(ServiceOrderForm, ProposedNumberIsFreeAndTheInvoiceLimitsTheLines) {
    company.change("FATURINS", {{"TOTLINDET", 2}});
    TmanFATURPED order = serviceOrder(100);
    order.KTBPEDSERVICOS[0].PEM_CODMATPEM = QString("2").rightJustified(10);
    saved(order);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            EXPECT_EQ(user.text("TXTITEMSERPEM"), "3");
            refused("BTNSEREXCLUI", "INEXISTENTE NO PEDIDO", "TXTITEMSERPEM");
            keys("||20|LIMPEZA||||30|PINTURA");
            refused("BTNSEROK", "Limite de linhas: 2", "TXTITEMSERPEM");
            keys("2|");
            user.answer("Confirma EXCLUSÃO do Serviço", "Sim");
            user.press("BTNSEREXCLUI");
            EXPECT_EQ(line("LBXSERVICOS", 0), "002)|   * Excluído *|||");
            keys("2|1|70|JARDINAGEM||");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "VALITEPEM"), "70;20");
}

TEST_F(ServiceOrderForm, ServicesOfAContractAreAlteredAndNotAddedOnceMore) {
    TmanFATURPED order = serviceOrder(100);
    order.KTBPEDSERVICOS[0].PEM_CODMATPEM = "001-00015";
    order.KTBPEDSERVICOS.append(order.KTBPEDSERVICOS[0]);
    order.KTBPEDSERVICOS[1].PEM_CODMATPEM = "002-00015";
    saved(order);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            EXPECT_EQ(user.text("TXTITEMSERPEM"), "3");
            EXPECT_TRUE(line("LBXSERVICOS", 1).startsWith("002)"));
            user.type("TXTITEMSERPEM", "2");
            keys("||70");
            user.press("BTNSEROK");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM VALITEPEM"), "001-00015|100;002-00015|70");
}

// Who is billed once more for late extra work would pay it twice.
TEST_F(ServiceOrderForm, AServiceOfAContractThatIsDeletedAndTypedAgainIsStillBilled) {
    TmanFATURPED order = serviceOrder(100);
    order.KTBPEDSERVICOS[0].PEM_CODMATPEM = "001-00015";
    order.KTBPEDSERVICOS[0].PEM_CODMATVIN = "12/202603/1";
    saved(order);
    for (const char* underItsNumberOrWithItsText : {"1|1|70|VIGIA||", "|1|80|VIGIA||"})
        EXPECT_TRUE(alter(1, kHeader, [&] {
            inItems([&] {
                keys("1|");
                user.answer("Confirma EXCLUSÃO do Serviço", "Sim");
                user.press("BTNSEREXCLUI");
                keys(underItsNumberOrWithItsText);
            });
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CODMATVIN VALITEPEM"), "001-00015|12/202603/1|80");
}

TEST_F(ServiceOrderForm, TakesNoCustomerWhoseMunicipalityTheCityCouldNotTell) {
    znGERAL.KNFEsAMBIENTE = "P";
    change("CONTAMUN", {"CURITIBA", "PR"}, {{"CODIBGEMUN", ""}});
    change("CONTACLI", {"C1"}, {{"OUTROEND", "NE"}});
    Installation::add(
        "CONTAEND", {{"CLIFOREND", "C1"}, {"TIPOEND", "E"}, {"CIDADEEND", "ATLÂNTIDA"}, {"ESTADOEND", "PR"}});
    EXPECT_FALSE(include(kHeader, [&] {
        for (const auto& [customer, fault] :
             {std::pair("C2", "CÓDIGO DO IBGE PARA O MUNICÍPIO DO CLIENTE."),
              {"C1", "DO ENDEREÇO DE ENTREGA PARA SELECIONAR ESSE CLIENTE."}}) {
            user.type("TXTCODCLIPED", customer);
            user.answer(fault);
            keys("|");
            EXPECT_EQ(user.focused(), "TXTCODCLIPED");
        }
        giveUp();
    }));
}

TEST_F(ServiceOrderForm, TermsWithoutPaymentMakeItFree) {
    company.add("FATURTCP", {{"CODIGOTCP", "GR"}, {"TIPOTCP", "D"}, {"TOTPARCTCP", 1}, {"INFPAGTCP", "90"}});
    TmanFATURPED order = serviceOrder(2000);
    order.KTBPEDSERVICOS[0].PEM_ISCODBASISS = order.KTBPEDSERVICOS[0].PEM_ISCODBASIRF = true;
    order.campPREREFEPED = "REVISAO";
    order.campCOMIVENPED = 5;
    change("CONTACLI", {"C1"}, {{"PERDESCLI", 1}});
    saved(order);
    const std::tuple<const char*, const char*, const char*, const char*> cases[] = {
        {"GR", "0,00", "", "40|0|0|0|0"}, {"1X", "1.910,00", "1910", "40|40|30|20|100"}};
    for (const auto& [terms, net, owed, taxes] : cases) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODTCPPED", terms);
            keys("|");
            EXPECT_EQ(user.text("LBLVALLIQPED"), net);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("CONTACOM", "VALTITCZ"), owed) << terms;
        EXPECT_EQ(rows("FATURPED", "VALISSCPED VALISSRPED VRETIRFPED DESRETPED VALCOMIPED"), taxes) << terms;
    }
    // That the terms are free was a mistake.
    for (const auto& [means, owed] : {std::pair{"90", ""}, {"15", "1910"}}) {
        change("FATURTCP", {"GR"}, {{"INFPAGTCP", means}});
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODTCPPED", "GR");
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("CONTACOM", "VALTITCZ"), owed) << means;
    }
}

TEST_F(ServiceOrderForm, IsOfferedBesideProducts) {
    znGERAL.KISTEMNFdePRODUTO = true;
    user.inForm("TFRMZNOPCAOcomTREE", [&] {
        user.key(Qt::Key_End);
        keys("|");
    });
    EXPECT_FALSE(include(kHeader, [&] { user.key(Qt::Key_Escape); }));
}

}  // namespace
