#include "billing_tables/services/contracts.h"

#include "billing_tables/services/contracted_service_record.h"
#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/descriptions.h"
#include "billing_tables/services/work_scales.h"
#include "framework/codes/dates.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "parties/customers.h"
#include "support/register_test.h"

namespace {

struct Contracts : RegisterTest {
    Contracts()
        : RegisterTest({"CONTACLI", "CONTACON", "CONTASER", "CONTADSC", "CONTAETC", "CONTAMOE", "CONTACOT",
                        "CONTAMUN", "FATURPED", "FATURTSE", "FATURTCP", "FATURCAR", "ZUNOPLOG"}) {
        znGERAL.DATADIA = QDate(2024, 5, 2);
        company.add("CONTACLI", {{"CODIGOCLI", "C1"}});
        company.add("FATURTSE",
                    {{"CODSERCON", "LIMP"}, {"DESCRTSE", "LIMPEZA"}, {"TOTDESTSE", 1}, {"CUSUNITSE", 10}});
        company.add("FATURTSE", {{"CODSERCON", "VIGIA"}, {"DESCRTSE", "VIGILÂNCIA"}});
        company.add("CONTAETC",
                    {{"CODIGOETC", "UTEIS"}, {"CALENDETC", "S"}, {"FLAG_ETC", "NSSSSSN"}, {"FATORETC", 22}});
        company.add("CONTAETC", {{"CODIGOETC", "SDOM"}, {"CALENDETC", "M"}, {"FLAG_ETC", "S"}});
        company.add("CONTAETC", {{"CODIGOETC", "FIXO"}, {"CALENDETC", "N"}});
        company.add("CONTAMOE", {{"CODMOE", "UFIR"}, {"TIPOMOE", "M"}});
        company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", "01"}, {"NUMCONTCON", "2024/1"}});
    }
    // Stands on a new service of the customer.
    void addService(const Installation::Values& values) {
        company.open();
        company.add(CONTASER.table, Installation::Values{{"CODCLICON", "C1"},
                                                         {"CODSERCON", "LIMP"},
                                                         {"CODCONCLI", "01"},
                                                         {"DIAVECTO", "10"},
                                                         {"QTDITESER", 2},
                                                         {"TIPOSERSER", "S"}} +
                                        values);
        CONTASER.table.last();
    }
    static QStringList descriptionOf(int record) {
        CONTASER.table.goTo(record);
        return PREPARA_DESCRICAOdoSERVICO();
    }
    void inServiceForm(const char* button, const QStringList& lines, const Entries& entries = {}) {
        user.inForm("TFRMCONTASERINCALT", [&] {
            enter(entries);
            user.focus("GRDDESCRSER");
            for (const QString& line : lines) {
                user.typeHere(line);
                user.key(Qt::Key_Down);
            }
            user.press("BTNOK");
        });
        user.press(button);
    }
};

TEST_F(Contracts, CostOfAMonth) {
    const auto march = [](int day) { return QDate(2024, 3, day); };
    const std::pair<Installation::Values, double> cases[] = {
        {{}, 20},
        {{{"CUSUNICON", 3}, {"DIASCON", 30}, {"HORASCON", 8}}, 1440},
        {{{"DIASCON", 26}, {"CODETCSER", "SDOM"}, {"DATINISER", march(15)}}, 20 * 14},
        {{{"DIASCON", 26}, {"CODETCSER", "SDOM"}, {"DATINISER", march(1)}, {"DATFINSER", march(31)}},
         20 * 26},
        {{{"DIASCON", 22},
          {"CODETCSER", "UTEIS"},
          {"DATINISER", QDate(2023, 3, 9)},
          {"DATFINSER", march(10)}},
         20 * 6},
        {{{"DIASCON", 30}, {"CODETCSER", "FIXO"}, {"DATINISER", march(15)}}, 20 * 30},
        // From a Saturday on, the month has no working day left.
        {{{"DIASCON", 22}, {"CODETCSER", "UTEIS"}, {"DATINISER", march(30)}}, 0},
        // Of the price of a month its part is due: 14 of the 26 days that are no Sundays.
        {{{"CODETCSER", "SDOM"}, {"DATINISER", march(15)}}, 2 * 5.384615},
        {{{"CODETCSER", "FIXO"}, {"DATINISER", march(15)}}, 20},
        {{{"CUSUNICON", 10}, {"CODMOESER", "UFIR"}, {"DTMOEDA", "99/9999"}}, 50},
        {{{"CUSUNICON", 10}, {"CODMOESER", "UFIR"}, {"DTMOEDA", "03/2024"}}, 50},
        // Its part is taken of the price in reais, as in the bill.
        {{{"CUSUNICON", 1},
          {"CODMOESER", "UFIR"},
          {"DTMOEDA", "99/9999"},
          {"CODETCSER", "SDOM"},
          {"DATINISER", march(15)}},
         2 * 1.346154},
        // The billing service's cost is in that one's currency.
        {{{"CODMOESER", "UFIR"}, {"DTMOEDA", "99/9999"}}, 20},
        {{{"CODSERCON", "RONDA"}}, 50},
    };
    company.add("FATURTSE", {{"CODSERCON", "RONDA"}, {"CUSUNITSE", 10}, {"CODMOETSE", "UFIR"}});
    company.add("CONTACOT", {{"CODMOE", "UFIR"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, march(1))},
                             {"VALORCOT", 2.5}});
    for (const auto& [values, cost] : cases) {
        addService(values);
        EXPECT_EQ(CALCULA_CUSTO_TOTALdoSERVICO("03/2024"), cost) << CONTASER.table.recordNumber();
    }
}

TEST_F(Contracts, ACustomersCurrentContractIsTheLatestThatHasBegun) {
    znGERAL.DATADIA = QDate(2024, 3, 5);
    company.add("CONTACLI", {{"CODIGOCLI", "C2"}, {"DATAINC", QDate(2019, 5, 6)}});
    const auto add = [&](const char* code, int year, const QDate& rescission = {}) {
        company.add("CONTACON", {{"CODCLICON", "C3"},
                                 {"CODIGOCON", code},
                                 {"NUMCONTCON", QString("%1/1").arg(year)},
                                 {"DATINICON", QDate(year, 1, 1)},
                                 {"DATVENCON", QDate(year, 12, 31)},
                                 {"DATRESCON", rescission}});
    };
    add("01", 2020);
    add("02", 2022, QDate(2022, 6, 30));
    add("03", 2030);
    const ULTIMO_CONTRATO current = PESQUISAdosCONTRATOSdoCLIENTE("C3"),
                          none = PESQUISAdosCONTRATOSdoCLIENTE("C2");
    EXPECT_EQ(current.vtTOTALdeCONTRATOSdoALUNO, 3);
    EXPECT_EQ(current.vtCONDATAdaENTRADA, QDate(2020, 1, 1));
    EXPECT_EQ(current.vtULTIMO_CONTRATO_CODIGO + " " + current.vtULTIMO_CONTRATO_NUMEROdoCONTRATO,
              "02 2022/1");
    EXPECT_EQ(current.vtULTIMO_CONTRATO_VENCIMENTO, QDate(2022, 12, 31));
    EXPECT_EQ(current.vtULTIMO_CONTRATO_VECTOouRESCISAO, QDate(2022, 6, 30));
    EXPECT_FALSE(none);
    EXPECT_EQ(none.vtCONDATAdaENTRADA, QDate(2019, 5, 6));
    EXPECT_EQ(none.vtULTIMO_CONTRATO_VECTOouRESCISAO, znGERAL.DATADIA);
}

TEST_F(Contracts, SelectionForBilling) {
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
    const std::pair<Installation::Values, bool> cases[] = {
        {{}, true},
        {{{"DIAVECTO", "99"}}, false},
        {{{"DIAVECTO", "04"}}, false},
        {{{"TIPOSERSER", "L"}}, false},
        {{{"DATINISER", QDate(2024, 3, 31)}, {"CODEMPSER", "01"}}, true},
        {{{"DATINISER", QDate(2024, 4, 1)}}, false},
        {{{"DATFINSER", QDate(2024, 3, 1)}}, true},
        {{{"DATFINSER", QDate(2023, 12, 31)}}, false},
        {{{"CODEMPSER", "02"}}, false},
        {{{"CODCONCLI", "02"}}, false},
        {{{"CODCONCLI", "03"}}, true},
    };
    for (const auto& [code, rescission] : {std::pair{"02", QDate(2024, 2, 29)}, {"03", QDate(2024, 3, 1)}})
        company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", code}, {"DATRESCON", rescission}});
    for (const auto& [values, isBilled] : cases) {
        addService(values);
        EXPECT_EQ(SELECIONA_SERVICOparaFATURAMENTO({.month = "03/2024", .firstDay = "05", .kind = "S"}),
                  isBilled)
            << CONTASER.table.recordNumber();
    }
}

TEST_F(Contracts, ContractIsCheckedDuplicatedAndShown) {
    inList(
        [] { CONTACON_MANUT("C2"); },
        [&] {
            user.answer("NÃO EXISTE NENHUM CONTRATO CADASTRADO PARA O CLIENTE SELECIONADO: C2");
            user.press("BTNMNUDUPLICA");
            expectForm(
                "TFRMCONTACONINCALT",
                {{{{"TXTCODIGOCON", "01"}, {"TXTDATINICON", "010324"}, {"TXTDATDEVCON", "050324"}},
                  "AINDA NÃO DEVOLVIDO"},
                 {{{"RADDEVOLUCCON", "Sim"}, {"TXTDATVENCON", "010224"}}, "DATA DO VENCIMENTO MENOR"},
                 {{{"TXTDATVENCON", "010325"}, {"CHKDIASEM3", ""}, {"TXTHORARIO3", "22"}, {"CHKDIASEM5", ""}},
                  "FREQUÊNCIA: Quinta"},
                 {{{"CHKDIASEM5", ""}, {"TXTHORARIO4", "8"}}, "FREQUÊNCIA INFORMADO: 8"},
                 {{{"CHKDIASEM4", ""}}, "das 06:00 as 21:00"},
                 {{{"TXTHORARIO3", "21"}}, "PERIODICIDADE DO CONTRATO NÃO FOI INFORMADA."},
                 {{{"CMBPERIODCON", "Mensal"}}}});
            user.press("BTNNOVO");
            user.inForm("TFRMCONTACONDUPLICA", [&] {
                user.type("TXTNOVCODIGOCON", "01");
                user.answer("NÃO PODE SER IGUAL AO CONTRATO SELECIONADO");
                user.press("BTNOK");
                user.type("TXTNOVCODIGOCON", "02");
                user.answer("Novo Contrato: 02", "Sim");
                user.press("BTNOK");
            });
            user.press("BTNMNUDUPLICA");
        });
    EXPECT_EQ(stored(CONTACON, {"C2", "01"}, "FLAG_CNT"), "SJ");
    EXPECT_EQ(stored(CONTACON, {"C2", "02"}, "FLAG_CNT"), "NJ");
    EXPECT_EQ(stored(CONTACON, {"C2", "02"}, "HORARIOCON"), "00002108000000");

    user.inForm("TFRMZNOPCAOcomTREE", [&] {
        user.choose("TREOPCOES", "02");
        user.press("BTNOK");
    });
    user.inForm("TFRMCONTACONINCALT", [&] {
        EXPECT_EQ(user.text("TXTCODIGOCON"), "02");
        user.picture("TFRMCONTACONINCALT_shown");
        user.press("BTNSAIDA");
    });
    user.inForm("TFRMZNOPCAOcomTREE", [&] { user.press("BTNCANCELA"); });
    CONTACON_MATRIZ_MOSTRA("C2");
    user.answer("NÃO EXISTEM CONTRATOS DISPONÍVEIS PARA CONSULTA.");
    CONTACON_MATRIZ_MOSTRA("C");
}

TEST_F(Contracts, AContractStaysUntilItsServicesAreCancelled) {
    addService({});
    for (const bool isCancelled : {false, true}) {
        if (isCancelled) company.change(CONTASER.table, {{"DIAVECTO", "99"}});
        inList([] { CONTACON_MANUT("C1"); },
               [&] {
                   isCancelled ? user.answer("Confirma a exclusão", "Sim")
                               : user.answer("CONTRATO AINDA INFORMADO NO ARQUIVO DE SERVIÇOS POR CLIENTE.");
                   user.press("BTNEXCLUI");
               });
        EXPECT_EQ(Installation::count("CONTACON"), isCancelled ? 0 : 1);
    }
}

TEST_F(Contracts, WhoSignsForACommonCustomerBillsHim) {
    company.open();
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "02";
    for (const QStringList& companies : {QStringList{"EMP02"}, {"EMP01", "EMP02"}}) {
        hooks.foldersOfSharers = [=](const Table&) { return [=](const QString&) { return companies; }; };
        TmanCONTASER service;
        service.PREPVAR(fmINCLUSAO);
        EXPECT_EQ(service.CODEMPSER, companies.size() > 1 ? "02" : "");
    }
}

TEST_F(Contracts, ServiceIsCheckedRuleByRule) {
    inList([] { CONTASER_MANUT("C1"); },
           [&] {
               expectForm("TFRMCONTASERINCALT",
                          {{{}, "CÓDIGO DO SERVIÇO PARA FATURAMENTO NÃO FOI INFORMADO."},
                           {{{"TXTCODTSESER", "VIGIA"}, {"TXTCODCONSER", "02"}}, "AINDA NÃO CADASTRADO."},
                           {{{"TXTCODCONSER", "01"}, {"TXTDIAVECTO", "9"}}, "COM 2 DÍGITOS"},
                           {{{"TXTDIAVECTO", "00"}}, "FORA DO INTERVALO VÁLIDO"},
                           {{{"TXTDIAVECTO", "09"}, {"TXTCODMOESER", "UFIR"}}, "MOEDA INFORMADA SEM"},
                           {{{"TXTDTMOEDASER", "132024"}}, "DA MOEDA INFORMADO NÃO É VÁLIDO."},
                           {{{"TXTDTMOEDASER", "012024"}}, "SEM A DATA DO PRÓXIMO REAJUSTE."},
                           {{{"TXTDTMOEDASER", "999999"}, {"TXTDATPRXREA", "012025"}},
                            "NÃO PODE TER DATA DO PRÓXIMO"},
                           {{{"TXTDTMOEDASER", ""}, {"TXTCODMOESER", ""}, {"TXTDATFINSER", "010124"}},
                            "SEM A INFORMAÇÃO DO INÍCIO"},
                           {{{"TXTDATFINSER", ""}, {"TXTMUNPRESER", "ITU"}}, "MUNICÍPIOS: ITU"},
                           {{{"TXTMUNPRESER", ""}}, "QUANTIDADE DE SERVIÇO NÃO FOI INFORMADA."},
                           {{{"TXTQTDITESER", "2"}}, "SEM CUSTO UNITÁRIO DEFINIDO."},
                           {{{"TXTCODETCSER", "UTEIS"},
                             {"TXTVALORTOTALAUX", "880"},
                             {"tab", "Correção"},
                             {"TXTINICORSER", "012024"}},
                            "SEM O RESPECTIVO MES FINAL"},
                           {{{"TXTFINCORSER", "122024"}, {"TXTULTCORSER", "022025"}}, "2024"},
                           {{{"TXTULTCORSER", ""}}, "PERCENTUAL DE CORREÇÃO"},
                           {{{"TXTPERCORSER", "5"}, {"tab", "Geral"}}}});
               user.press("BTNNOVO");
           });
    for (const auto& [column, value] : {std::pair{"DIASCON", 22}, {"CUSUNICON", 20}, {"CUSINICOR", 20}})
        EXPECT_EQ(stored(CONTASER, {"C1"}, column).replace(',', '.').toDouble(), value) << column;
    display(CONTASER, "TFRMCONTASERINCALT", [&] { EXPECT_EQ(user.text("LBLTOTSERVICO"), "880,000000"); });

    company.open();
    expectForm("TFRMCONTASERINCALT", {{}});
    EXPECT_TRUE(CONTASER_CORRECAO("06/2025"));
    EXPECT_EQ(CONTASER.table.text("DATPRXREA"), "06/2025");
}

TEST_F(Contracts, WhatAServiceTakesFromAnotherFieldFollowsItAndNothingElse) {
    addService({{"CODETCSER", "UTEIS"}, {"CUSUNICON", 1000}});
    user.inForm("TFRMCONTASERINCALT", [&] {
        const auto daysAfter = [&](const char* scale) {
            user.type("TXTCODETCSER", scale);
            user.key(Qt::Key_Return);
            return user.text("TXTDIASCONSER");
        };
        for (const char* scale : {"UTEIS", "FIXO"})
            EXPECT_EQ(daysAfter(scale), "0,000");  // the price of a month
        EXPECT_EQ(daysAfter("UTEIS"), "22,000");
        EXPECT_EQ(daysAfter(""), "0,000");
        user.type("TXTDIASCONSER", "15");
        EXPECT_EQ(daysAfter("UTEIS"), "15,000");

        // What was typed for a whole month, until a unit cost is.
        for (const auto& [control, text, cost, total] :
             {std::tuple{"TXTCUSUNICON", "0", "0,000000", "300,000000"},  // the service's own
              {"TXTVALORTOTALAUX", "8800", "293,333333", "8.799,999990"},
              {"TXTVALORTOTALAUX", "600", "20,000000", "600,000000"},
              {"TXTQTDITESER", "1", "40,000000", "600,000000"},
              {"TXTCUSUNICON", "30", "30,000000", "450,000000"},
              {"TXTQTDITESER", "2", "30,000000", "900,000000"}}) {
            user.showTab("Geral");
            user.type(control, text);
            user.key(Qt::Key_Return);
            EXPECT_EQ(user.text("TXTCUSUNICON") + " " + user.text("LBLTOTSERVICO"),
                      cost + QString(" ") + total);
        }

        const auto baseAfter = [&](const char* control, const char* text) {
            user.showTab(QString(control) == "TXTCUSUNICON" ? "Geral" : "Correção");
            user.type(control, text);
            user.key(Qt::Key_Return);
            return user.text("TXTCUSINICOR");
        };
        EXPECT_EQ(baseAfter("TXTPERCORSER", "5"), "30,000000");
        EXPECT_EQ(baseAfter("TXTCUSUNICON", "0"), "0,000000");
        EXPECT_EQ(baseAfter("TXTCUSUNICON", "100"), "100,000000");
        EXPECT_EQ(baseAfter("TXTCUSINICOR", "90"), "90,000000");
        EXPECT_EQ(baseAfter("TXTCUSUNICON", "110"), "90,000000");
        user.answer("o que foi digitado ?", "Sim");
        user.key(Qt::Key_Escape);
    });
    EXPECT_FALSE(CONTASER_CORRECAO({}));
}

TEST_F(Contracts, AMonthThatWasBilledGetsThePriceOfACorrectionThatWasPutRight) {
    addService({{"CUSUNICON", 110},
                {"PERCORSER", 10},
                {"CUSINICOR", 100},
                {"INICORSER", "01/2024"},
                {"FINCORSER", "12/2024"},
                {"ULTCORSER", "01/2024"}});
    for (const auto& [quantity, percentage, last] : {std::tuple{"3", "10", "01/2024"}, {"3", "5", ""}}) {
        expectForm("TFRMCONTASERINCALT",
                   {{{{"TXTQTDITESER", quantity}, {"tab", "Correção"}, {"TXTPERCORSER", percentage}}}});
        EXPECT_TRUE(CONTASER_CORRECAO({}));
        EXPECT_EQ(CONTASER.table.text("ULTCORSER"), last);
    }
    Installation::change(CONTASER.table, {{"ULTCORSER", "12/2024"}});
    expectForm("TFRMCONTASERINCALT",
               {{{{"tab", "Correção"}, {"TXTINICORSER", "032025"}, {"TXTFINCORSER", "082025"}}}});
    EXPECT_TRUE(CONTASER_CORRECAO({}));
    EXPECT_EQ(CONTASER.table.text("INICORSER") + CONTASER.table.text("ULTCORSER"), "03/2025");
    EXPECT_EQ(CONTASER.table.number("CUSINICOR"), 110);  // or the price would fall
    // Also when somebody has cleared the months of the former one.
    Installation::change(CONTASER.table, {{"CUSUNICON", 120}, {"INICORSER", ""}, {"FINCORSER", ""}});
    expectForm("TFRMCONTASERINCALT",
               {{{{"tab", "Correção"}, {"TXTINICORSER", "032026"}, {"TXTFINCORSER", "082026"}}}});
    EXPECT_TRUE(CONTASER_CORRECAO({}));
    EXPECT_EQ(CONTASER.table.number("CUSINICOR"), 120);

    // The next bill has yet to bring the step of March, or after one for the quarter that of February, too.
    for (const auto& [cost, last, months] : {std::tuple{120, "02/2025", "01"}, {110, "01/2025", "03"}}) {
        Installation::change(CONTASER.table, {{"CUSUNICON", cost},
                                              {"PERCORSER", 10},
                                              {"CUSINICOR", 100},
                                              {"INICORSER", "01/2025"},
                                              {"FINCORSER", "03/2025"},
                                              {"ULTCORSER", last},
                                              {"FLAG_SER", QString("S%1       %2").arg(last, months)}});
        company.change(CONTACLI.table, {{"ULTMESSCLI", last}});
        expectForm("TFRMCONTASERINCALT",
                   {{{{"tab", "Correção"}, {"TXTINICORSER", "012026"}, {"TXTFINCORSER", "012026"}}}});
        EXPECT_TRUE(CONTASER_CORRECAO({}));
        EXPECT_EQ(CONTASER.table.number("CUSUNICON"), 130);
        EXPECT_EQ(CONTASER.table.number("CUSINICOR"), 130);
    }
    Installation::change(CONTASER.table,
                         {{"CUSINICOR", 120}, {"INICORSER", "03/2026"}, {"FINCORSER", "08/2026"}});

    // Postponed before it begins: the cheaper first months aren't what it has led to.
    znGERAL.DATADIA = QDate(2025, 3, 5);
    Installation::change(CONTASER.table, {{"CUSUNICON", 80}});
    expectForm("TFRMCONTASERINCALT",
               {{{{"tab", "Correção"}, {"TXTINICORSER", "092026"}, {"TXTFINCORSER", "092026"}}}});
    EXPECT_TRUE(CONTASER_CORRECAO({}));
    EXPECT_EQ(CONTASER.table.number("CUSINICOR"), 120);
}

TEST_F(Contracts, ServicesNeverShareTheirDescriptions) {
    // Whoever is asked for a complement loses the place where billing puts the month.
    hooks.expandHistory = [](QString&, bool withComplement) { EXPECT_FALSE(withComplement); };
    // Two with one sequence, of which the customer's counter knows nothing.
    for (const char* first : {"A", "B"})
        addService({{"NUMSEQSER", 1}, {"DESCRSER", first}, {"TOTDESSER", 2}});
    company.add(
        "CONTADSC",
        {{"CODIGODSC", "C1"}, {"CODSERDSC", 1}, {"TIPCODDSC", "C"}, {"NUMSEQDSC", 2}, {"HISTDSC", "OLD"}});
    inList([] { CONTASER_MANUT("C1"); },
           [&] {
               inServiceForm("BTNALTERA", {"1", "ER"});
               inServiceForm("BTNNOVO", {"C", "NEW"},
                             {{"TXTCODTSESER", "LIMP"},
                              {"TXTCODCONSER", "01"},
                              {"TXTDIAVECTO", "99"},
                              {"TXTQTDITESER", "1"}});
           });
    EXPECT_EQ(descriptionOf(1), (QStringList{"A1", "OLDER"}));
    EXPECT_EQ(descriptionOf(2), (QStringList{"B", "OLD"}));
    EXPECT_EQ(descriptionOf(3), (QStringList{"C", "NEW"}));
    EXPECT_EQ(stored(CONTACLI, {"C1"}, "SEQSERCLI").toInt(), 3);

    inList([] { CONTASER_MANUT("C1"); },
           [&] {
               user.answer("Confirma a exclusão", "Sim");
               user.press("BTNEXCLUI");
           });
    EXPECT_EQ(Installation::count("CONTADSC"), 2);
    addService({});
    EXPECT_EQ(PREPARA_DESCRICAOdoSERVICO(), QStringList{"LIMPEZA"});
}

// May is billed on the 1st of June, and who leaves before that has to pay for it. What was suspended has
// nothing to come.
TEST_F(Contracts, DeletingAServiceTellsSinceWhenItWasNotBilled) {
    znGERAL.DATADIA = QDate(2024, 5, 28);
    company.change(CONTACLI.table, {{"ULTMESSCLI", "04/2024"}, {"FLAG_CLI", "     M"}});
    for (const auto& [day, question] :
         {std::pair{"10", "NÃO FOI FATURADO DESDE 01/05/2024"}, {"99", "exclusão do registro selecionado"}}) {
        addService({{"FLAG_SER", "S04/2024       1"}, {"DIAVECTO", day}, {"NUMSEQSER", 1}});
        inList([] { CONTASER_MANUT("C1"); },
               [&] {
                   user.answer(question, "Sim");
                   user.press("BTNEXCLUI");
               });
        EXPECT_EQ(Installation::count("CONTASER"), 0);
    }
}

// Or the next run would take the others as billed with it.
TEST_F(Contracts, AServiceThatGoesTakesItsBilledMonthAlong) {
    znGERAL.DATADIA = QDate(2024, 3, 5);
    for (const char* flags : {"S03/20248000002", "S02/20248000001"})
        addService({{"FLAG_SER", flags}, {"NUMSEQSER", CONTASER.table.recordCount() + 1}});
    for (const bool isDeleted : {false, true}) {
        company.open();
        ASSERT_TRUE(CONTACLI.table.first());
        company.change(CONTACLI.table, {{"ULTMESSCLI", "03/2024"}});
        inList([] { CONTASER_MANUT("C1"); },
               [&] {
                   if (isDeleted) {
                       user.answer("DIGITADO DE NOVO, INFORME 01/04/2024 COMO INÍCIO", "Sim");
                       return user.press("BTNEXCLUI");
                   }
                   user.inForm("TFRMCONTASERINCALT", [&] {
                       user.choose("RADTIPOSERSER", "Recibo de Locação");
                       user.press("BTNOK");
                   });
                   user.press("BTNALTERA");
               });
        EXPECT_EQ(stored(CONTACLI, {"C1"}, "ULTMESSCLI"), "02/2024");
        company.open();
        ASSERT_TRUE(CONTASER.table.first());
        company.change(CONTASER.table, {{"TIPOSERSER", "S"}});
    }
}

// A tenant has paid for the year, and leaves in May; or he stays after all.
TEST_F(Contracts, WhatWasBilledForOtherDaysIsToldOnceAServiceEndsSooner) {
    addService({{"DATINISER", QDate(2024, 1, 1)}, {"FLAG_SER", "S01/2024       12"}, {"NUMSEQSER", 1}});
    ASSERT_TRUE(CONTACLI.table.first());
    company.change(CONTACLI.table, {{"ULTMESSCLI", "01/2024"}, {"FLAG_CLI", "     A"}});
    // The last day of the service, or else of its contract.
    const auto end = [&](bool isContracts, const char* day, const QString& message) {
        inList([=] { isContracts ? CONTACON_MANUT("C1") : CONTASER_MANUT("C1"); },
               [&] {
                   user.inForm(isContracts ? "TFRMCONTACONINCALT" : "TFRMCONTASERINCALT", [&] {
                       user.type(isContracts ? "TXTDATRESCON" : "TXTDATFINSER", day);
                       if (!message.isEmpty()) user.answer(message);
                       user.press("BTNOK");
                   });
                   user.press("BTNALTERA");
               });
    };
    // Its note may have been cancelled just to bill the right days.
    const QString message = "COM OUTRO PERÍODO DE COBRANÇA.\nSe a nota ainda vale";
    end(false, "311224", {});
    end(false, "310524", message);
    end(false, "", message);
    end(true, "310524", message);
}

// 150.00 were charged for a month of 100.00: its bill had been made before the contract was corrected. Or the
// fee was agreed on in another currency, the work is done in another town, or began within the month.
TEST_F(Contracts, WhoCorrectsAServiceReadsWhichBillKeepsTheFormerOne) {
    company.add("CONTAMUN", {{"CIDADEMUN", "ITU"}, {"ESTADOMUN", "SP"}, {"CODZUNOMUN", "ITU"}});
    addService({{"CUSUNICON", 150},
                {"DATINISER", QDate(2024, 3, 16)},
                {"FLAG_SER", "S03/2024       1"},
                {"NUMSEQSER", 1}});
    ASSERT_TRUE(CONTACLI.table.first());
    company.change(CONTACLI.table, {{"ULTMESSCLI", "03/2024"}, {"FLAG_CLI", "     M"}});
    for (const auto& [number, origin, month] :
         {std::tuple{1, "D", ""}, {8000001, "T", "02/2024"}, {8000002, "T", "03/2024"}})
        company.add("FATURPED", {{"NUMEROPED", number},
                                 {"CODCLIPED", "C1"},
                                 {"SITUAPED", "N"},
                                 {"ORIGEMPED", origin},
                                 {"TIPOSERPED", "S"},
                                 {"MESREFFAT", month}});
    const QString ofBill = "SE ESTAVA ERRADO, EXCLUA-OS E GERE-OS DE NOVO: 8000002";
    const std::pair<Entries, QString> cases[] = {
        {{{"TXTDIAVECTO", "20"}}, {}},
        {{{"TXTCUSUNICON", "100"}}, ofBill},
        {{{"TXTCODMOESER", "UFIR"}, {"TXTDTMOEDASER", "999999"}}, ofBill},
        {{{"TXTMUNPRESER", "ITU"}}, ofBill},
        {{{"TXTCODETCSER", "SDOM"}}, "COM OUTRO PERÍODO DE COBRANÇA"}};
    for (const auto& [entries, message] : cases)
        inList([] { CONTASER_MANUT("C1"); },
               [&] {
                   user.inForm("TFRMCONTASERINCALT", [&] {
                       enter(entries);
                       if (!message.isEmpty()) user.answer(message);
                       user.press("BTNOK");
                   });
                   user.press("BTNALTERA");
               });
}

// Its last bill was right, and there is nothing to settle. But whoever renews a yearly fee before the run of
// December would lose that month.
TEST_F(Contracts, AFeeIsTakenToTheNextYearWithoutAWarningOnceItWasBilledToItsEnd) {
    for (const auto& [last, message] :
         {std::pair{"12/2024", ""}, {"11/2024", "JÁ FOI FATURADO ATÉ 30/11/2024"}}) {
        company.open();
        addService({{"DATINISER", QDate(2024, 1, 1)},
                    {"DATFINSER", QDate(2024, 12, 31)},
                    {"FLAG_SER", QString("S%1       1").arg(last)},
                    {"NUMSEQSER", 1}});
        ASSERT_TRUE(CONTACLI.table.first());
        company.change(CONTACLI.table, {{"ULTMESSCLI", last}, {"FLAG_CLI", "     M"}});
        inList([] { CONTASER_MANUT("C1"); },
               [&] {
                   user.inForm("TFRMCONTASERINCALT", [&] {
                       user.type("TXTDATINISER", "010125");
                       user.type("TXTDATFINSER", "311225");
                       if (*message) user.answer(message);
                       user.press("BTNOK");
                   });
                   user.press("BTNALTERA");
               });
        company.open();
        ASSERT_TRUE(CONTASER.table.first() && removeRecord(CONTASER.table));
    }
}

// A lift stands still while it is rebuilt. But a first bill may have come too early.
TEST_F(Contracts, AServiceBeginsAgainWithoutAWarningOnceItHadSeveralBills) {
    for (const auto& [first, message] :
         {std::pair{"01/2024", ""}, {"03/2024", "JÁ FOI FATURADO ATÉ 31/03/2024"}}) {
        company.open();
        addService({{"FLAG_SER", QString("S03/2024       1   %1").arg(first)}, {"NUMSEQSER", 1}});
        ASSERT_TRUE(CONTACLI.table.first());
        company.change(CONTACLI.table, {{"ULTMESSCLI", "03/2024"}, {"FLAG_CLI", "     M"}});
        inList([] { CONTASER_MANUT("C1"); },
               [&] {
                   user.inForm("TFRMCONTASERINCALT", [&] {
                       user.type("TXTDATINISER", "010724");
                       if (*message) user.answer(message);
                       user.press("BTNOK");
                   });
                   user.press("BTNALTERA");
               });
        company.open();
        ASSERT_TRUE(CONTASER.table.first() && removeRecord(CONTASER.table));
    }
}

// Else the customer would be billed for it again.
TEST_F(Contracts, ServiceThatAnotherStationHasDeletedComesBackOnlyWhenTheUserWantsIt) {
    for (const int quantity : {1, 2, 3}) addService({{"QTDITESER", quantity}});
    for (const auto& [answer, closing, quantities] :
         {std::tuple{"Não", "BTNCANCELA", QList<int>{2, 3}}, {"Sim", "", {3, 7}}}) {
        inList([] { CONTASER_MANUT("C1"); },
               [&, reply = answer, button = QString(closing)] {
                   user.inForm("TFRMCONTASERINCALT", [&] {
                       Installation::Station([](Installation::Station& station) {
                           Table services(CONTASER.table.path());
                           ASSERT_TRUE(services.open() && services.first() && services.remove());
                           station.ready();
                       });
                       user.type("TXTQTDITESER", "7");
                       user.answer("Deseja incluí-lo novamente ?", reply);
                       user.press("BTNOK");
                       if (!button.isEmpty()) user.press(button);
                   });
                   user.press("BTNALTERA");
               });
        QList<int> left;
        company.open({"CONTASER"});
        forEachServiceOf("C1", [&](const Cursor& service) { left << service.integer("QTDITESER"); });
        EXPECT_EQ(left, quantities) << answer;
    }
}

TEST_F(Contracts, DaysFollowACorrectedScaleUnlessTheyWereTyped) {
    company.add("CONTAETC", {{"CODIGOETC", "12X36"}, {"CALENDETC", "N"}, {"FATORETC", 15}});
    addService({{"CODETCSER", "UTEIS"}, {"DIASCON", 22}});
    inList([] { CONTASER_MANUT("C1"); },
           [&] {
               user.inForm("TFRMCONTASERINCALT", [&] {
                   const auto correct = [&](const char* scale) {
                       user.type("TXTCODETCSER", scale);
                       user.focus("TXTQTDITESER");
                       return user.text("TXTDIASCONSER");
                   };
                   EXPECT_EQ(correct("12X36"), "15,000");
                   user.type("TXTDIASCONSER", "16");
                   EXPECT_EQ(correct("UTEIS"), "16,000");
                   user.press("BTNOK");
               });
               user.press("BTNALTERA");
           });
}

TEST_F(Contracts, WhoTakesDaysOrHoursAwayReadsThatTheMonthIsStillCharged) {
    addService({{"CUSUNICON", 850}, {"DIASCON", 21}, {"HORASCON", 2}});
    user.inForm("TFRMCONTASERINCALT", [&] {
        for (const auto& [field, former, charged] :
             {std::tuple{"TXTDIASCONSER", "21", "3.400,00"}, {"TXTHORASERSER", "2", "35.700,00"}}) {
            user.type(field, "0");
            user.answer(QString("cobrado assim mesmo: %1.").arg(charged), "Não");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), field);
            user.type(field, former);
        }
        user.type("TXTDIASCONSER", "0");
        user.type("TXTDIAVECTO", "99");
        user.press("BTNOK");
    });
    EXPECT_TRUE(CONTASER_CORRECAO({}));
}

TEST_F(Contracts, ServiceOfACustomerIsFoundByItsCode) {
    addService({{"CODCLICON", "C0"}, {"CODSERCON", "VIGIA"}});
    for (const char* code : {"LIMP", "VIGIA"}) addService({{"CODSERCON", code}});
    company.open();
    inList([] { CONTASER_MANUT("C1"); },
           [&] {
               user.typeHere("VIG");
               EXPECT_EQ(CONTASER.table.recordNumber(), 3);
               user.type("TXTCHAVEPESQ", "RONDA");
               user.answer("INEXISTENTE NO ARQUIVO: RONDA");
               user.key(Qt::Key_Return);
           });
}

TEST_F(Contracts, ServiceFormMakesAMissingContractFromItsList) {
    inList([] { CONTASER_MANUT("NEW"); },
           [&] {
               user.inForm("TFRMCONTASERINCALT", [&] {
                   enter({{"TXTCODTSESER", "LIMP"},
                          {"TXTDIAVECTO", "10"},
                          {"TXTQTDITESER", "1"},
                          {"TXTCODCONSER", ""}});
                   user.inForm("TFRMZNMANUT", [&] {
                       expectForm("TFRMCONTACONINCALT", {{{{"TXTCODIGOCON", "07"}}}});
                       user.press("BTNNOVO");
                       user.press("BTNESCOLHA");
                   });
                   user.key(Qt::Key_F8);
                   user.press("BTNOK");
               });
               user.press("BTNNOVO");
           });
    EXPECT_EQ(stored(CONTASER, {"NEW"}, "CODCONCLI"), "07");
}

TEST_F(Contracts, WorkScale) {
    maintain(CONTAETC, "BTNNOVO", "TFRMCONTAETCINCALT",
             {{{{"TXTCODIGOETC", "FDS"},
                {"TXTNOMEETC", "FIM DE SEMANA"},
                {"RADCALENDETC", "Dias indicados no período"}},
               "SEM A INFORMAÇÃO DO(S) DIA(S)"},
              {{{"CHKDIASEM1", ""}, {"CHKDIASEM7", ""}}}});
    EXPECT_EQ(stored(CONTAETC, {"FDS"}, "FLAG_ETC"), "SNNNNNS");
    EXPECT_TRUE(listing(CONTAETC).contains("S          7,00"));

    addService({{"CODETCSER", "FDS"}});
    company.open();
    ASSERT_TRUE(CONTAETC.seek({"FDS"}));
    user.answer("Cliente/Serviço: C1 / LIMP");
    CONTAETC.EXCLUSAO();
    EXPECT_TRUE(CONTAETC.seek({"FDS"}));
}

}  // namespace
