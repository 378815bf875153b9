// Issuing and printing RPS, NFS-e and receipts.
#include <gmock/gmock.h>

#include "billing_tables/billing_parameters.h"
#include "documents/services/service_issue.h"
#include "documents/services/service_printing.h"
#include "documents/services/service_sheets.h"
#include "einvoice/nfse/nfse_result.h"
#include "framework/state/state.h"
#include "orders/contract_billing/contract_billing.h"
#include "orders/integration/cancellation.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "platform/files/file_operations.h"
#include "support/order_company.h"
#include "support/pdf_files.h"
#include "support/ui/test_user.h"

namespace {

struct Entry {
    const char* form;
    void (*run)();
};
constexpr Entry kOfOrders{"TFRMRELEMISSAODASNOTAS", [] { REL_EMISSAODASNOTAS(nfEMITE_RPSdePEDIDO); }},
    kOfContracts{"TFRMRELEMISSAODASNOTAS", [] { REL_EMISSAODASNOTAS(nfEMITE_RPSdeCONTRATO); }},
    kNfse{"TFRMRELrvEMISSAOdeNFeSERVICO", REL_rvEMISSAOdeNFeSERVICO},
    kRentals{"TFRMRELrvEMISSAOdoRECIBOLOCACAO", REL_rvEMISSAOdoRECIBOLOCACAO};

struct ServiceDocuments : testing::Test, OrderCompany {
    ServiceDocuments() {
        znGERAL.KRAZAOSOCIAL = "OFICINA PAULISTA DE MÁQUINAS LTDA";
        znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
        company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
        Installation::change("EMPREINS", {{"NUMRPSEMP", 122},
                                          {"NUMLOCEMP", 40},
                                          {"NUMRECEMP", 8},
                                          {"MODLOCEMP", "LOC"},
                                          {"CCMINS", "12345678"},
                                          {"ENDEREINS", "AV. DO ESTADO"},
                                          {"NUMEROINS", "1200"}});
    }

    void select(const Entry& entry, const QString& order = {}) {
        user.inForm("TFRMIMPTESTAIMPRAVE", [this] { user.press("BTNPDF"); });
        user.inForm(entry.form, [this, order] {
            if (!order.isEmpty()) user.type("TXTNUMEROPEDINI", order);
            user.press("BTNOK");
        });
    }
    QString print(const Entry& entry, const QString& name) {
        const QString pdf = "C:\\DADOS\\" + name + ".PDF";
        user.choosePath(pdf);
        entry.run();
        return textOfPdf(pdf, name);
    }
    QString issue(const Entry& entry, const QString& name, const char* question = "Pedidos a emitir") {
        select(entry);
        user.answer(question, "Sim");
        return print(entry, name);
    }
    static QString states() { return rows("FATURPED", "SITUAPED NUMNFPED GRANFEPED"); }
    static bool isForMailing(const QString& name) {
        return files::readFile("C:\\REMESSA\\EMP01\\" + name).has_value();
    }

    TestUser user;
};

TEST_F(ServiceDocuments, AnRpsIsPostedOnceAndReachesTheBooksAsAnNfse) {
    ASSERT_TRUE(GRAVAFLAG(flg71NUMVIASRPS, "2") && GRAVAFLAG(flg64GRAVAemPDF, "S"));
    TmanFATURPED order = serviceOrder(6000);
    order.campCODTCPPED = "2X";
    saved(order);
    for (const Installation::Values& oddity :
         {Installation::Values{{"CODDESPED", "F"}}, {{"CONTEUDPED", "A"}}, {{"EMITENFPED", "N"}}})
        change("FATURPED", {saved(serviceOrder(10)).campNUMEROPED}, oddity);
    saved(goodsOrder());

    select(kOfOrders);
    user.answer("NÃO PODEM SER EMITIDOS: 2");
    user.answer("6.000,00", "Não");
    kOfOrders.run();
    EXPECT_EQ(rows("EMPREINS", "NUMRPSEMP"), "122");

    select(kOfOrders);
    user.answer("NÃO PODEM SER EMITIDOS: 2");
    user.answer("Pedidos a emitir: 1", "Sim");
    const QString rps = print(kOfOrders, "rps");
    for (const char* text : {"000123", "2ª via", "REVISÃO DAS MÁQUINAS", "com os vencimentos"})
        EXPECT_THAT(rps, Says(text));
    EXPECT_EQ(states(), "S|123|N;N|0|A;N|0|A;N|0|A;N|0|A");
    EXPECT_TRUE(isForMailing("RECIBOPROVISORIO-_-C1-_-RPS000123-02--01.PDF"));
    EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC"), "");

    order = loaded(1);
    ASSERT_EQ(storeNfse(order, {501, "ABCD-1234", znGERAL.DATADIA, "14:03:59"}), NfseStorage::Stored);
    select(kNfse, "1");
    EXPECT_THAT(print(kNfse, "nfse"), testing::AllOf(Says("00000501"), Says("ABCD-1234")));
    EXPECT_TRUE(isForMailing("DANFSE-_-C1-_-501.PDF"));
    EXPECT_EQ(rows("CONTACOM", "REFECOM NUMNFECOM"), "RPS000123-02/01|501;RPS000123-02/02|501");
    EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC"), "00000501");

    // A second copy of it says what the city's note says.
    change("CONTACLI", {"C1"}, {{"CGCCLI", "45997418000234"}, {"ENDERECLI", "RUA NOVA"}});
    select(kNfse, "1");
    EXPECT_THAT(print(kNfse, "nfse_again"),
                testing::AllOf(Says("45.997.418/0001-53"), Says("RUA DAS FLORES")));
}

// By which the e-mail with it finds the city's note.
TEST_F(ServiceDocuments, AnRpsIsNamedByWhatItsCustomerStillOwesWhenHeHasPaidTheFirstInstalment) {
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                             {"REFECOM", "OBRA"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "T"},
                             {"VALTITCZ", 500},
                             {"VALLIQCZ", 500}});
    TmanFATURPED order = serviceOrder(1000);
    order.campCODTCPPED = "2X";
    order.campPREREFEPED = "OBRA";
    EXPECT_EQ(pdfNameOf(saved(order), ServiceDocument::Rps), "RECIBOPROVISORIO-_-C1-_-OBRA-02.PDF");
}

TEST_F(ServiceDocuments, AnNfseWithAMistypedNumberIsBookedUnderTheRightOneOnly) {
    TmanFATURPED order = saved(serviceOrder(1000));
    ASSERT_TRUE(issueServiceOrder(order));
    for (const int number : {512, 521}) {
        ASSERT_EQ(storeNfse(order, {number, "ABCD-1234", znGERAL.DATADIA, {}}), NfseStorage::Stored);
        EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC VALISSDOC") + ' ' + rows("CONTACOM", "NUMNFECOM"),
                  QString("00000%1|20 %1").arg(number));
    }
}

TEST_F(ServiceDocuments, TwoNfsesThatWereTypedAsEachOtherAreBothBookedAfterTheirCorrection) {
    TmanFATURPED orders[] = {saved(serviceOrder(1000)), saved(serviceOrder(500))};
    for (TmanFATURPED& order : orders) ASSERT_TRUE(issueServiceOrder(order));
    for (const auto& [which, number] : {std::pair{0, 513}, {1, 512}, {0, 512}, {1, 513}})
        ASSERT_EQ(storeNfse(orders[which], {number, which ? "EFGH" : "ABCD", znGERAL.DATADIA, {}}),
                  NfseStorage::Stored);
    EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC VALCONTDOC"), "00000512|1000;00000513|500");
}

TEST_F(ServiceDocuments, WhatTheCityHasNumberedKeepsItsNumberAndDay) {
    TmanFATURPED order = serviceOrder(100);
    for (int line = 2; line <= 45; ++line) {
        order.KTBPEDSERVICOS << order.KTBPEDSERVICOS.first();
        order.KTBPEDSERVICOS.last().PEM_CODMATPEM = QString::number(line).rightJustified(10);
    }
    saved(order);
    saved(serviceOrder(10));
    change("FATURPED", {1},
           {{"NUMNFPED", 77}, {"GRANFEPED", "S"}, {"NUMNFEPED", 501}, {"DATCONTPED", QDate(2026, 3, 2)}});
    const QString nfse = issue(kNfse, "nfse_long");
    EXPECT_EQ(nfse.count("REVISÃO DAS"), 45);
    EXPECT_EQ(nfse.count("VALORES (R$)"), 1);
    EXPECT_EQ(states(), "S|77|S;N|0|A");
    EXPECT_EQ(loaded(1).campDATCONTPED, QDate(2026, 3, 2));
    EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC") + ' ' + rows("CONTACOM", "NUMNFECOM"), "00000501 501");
}

TEST_F(ServiceDocuments, ReceiptsHaveTheirOwnCountersAndNeverGoToTheCity) {
    ASSERT_TRUE(GRAVAFLAG(flg64GRAVAemPDF, "S"));
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", QString(11, ' ') + "R   S"}});
    saved(serviceOrder(250.5));
    TmanFATURPED rental = serviceOrder(300);
    rental.campTIPOSERPED = "L";
    saved(rental);
    saved(serviceOrder(10));
    change("FATURPED", {3}, {{"SITUAPED", "S"}, {"NUMNFPED", 9}, {"GRANFEPED", "N"}});  // an RPS

    EXPECT_THAT(issue(kOfOrders, "service_receipt").toUpper(), Says("DUZENTOS E CINQ"));
    EXPECT_THAT(issue(kRentals, "rental_receipt"), Says("RECIBO DE LOCAÇÃO"));
    EXPECT_EQ(states(), "S|9|A;S|41|A;S|9|N");
    EXPECT_EQ(rows("EMPREINS", "NUMRPSEMP NUMRECEMP NUMLOCEMP"), "122|9|41");
    EXPECT_EQ(Installation::count("CONTACOM"), 2);
    EXPECT_TRUE(isForMailing("RECIBOSERVICO-_-C1-_-9.PDF") && isForMailing("RECIBOLOCACAO-_-C1-_-41.PDF"));

    change("FATURPED", {1}, {{"CODCLIPED", "C9"}});
    select(kOfOrders, "1");
    user.answer("CLIENTE INEXISTENTE NO CADASTRO: C9");
    kOfOrders.run();
}

// A subscriber had a month for nothing.
TEST_F(ServiceDocuments, WhatCostsNothingLeavesAsAReceipt) {
    TmanFATURPED free = serviceOrder(50);
    free.KTBPEDSERVICOS << free.KTBPEDSERVICOS[0];
    free.KTBPEDSERVICOS[1].PEM_CODMATPEM = QString("2").rightJustified(10);
    free.KTBPEDSERVICOS[1].PEM_CUSDIGPEM = -50;
    saved(free);
    EXPECT_THAT(issue(kOfOrders, "free_receipt"), Says("RECIBO DE PRESTAÇÃO DE SERVIÇOS"));
    EXPECT_EQ(states(), "S|9|A");
}

TEST_F(ServiceDocuments, OrdersWithinAContractShareItsNumberAndItsFate) {
    company.create({"CONTADSC", "CONTAETC"});
    company.open({"CONTADSC", "CONTAETC"});
    company.add("FATURTSE", {{"CODSERCON", "00015"},
                             {"DESCRTSE", "VIGIA"},
                             {"TOTDESTSE", 1},
                             {"CODSERTSE", "1401"},
                             {"CUSUNITSE", 100},
                             {"FLAG_TSE", "NNSN"}});
    company.add("CONTASER", {{"CODCLICON", "C1"},
                             {"CODSERCON", "00015"},
                             {"TIPOSERSER", "S"},
                             {"DIAVECTO", "10"},
                             {"QTDITESER", 1}});
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", QString("     M").leftJustified(15) + "S"}});
    for (TmanFATURPED order : {goodsOrder({{"A7", 2}}), serviceOrder(50)}) {
        order.campEMITENFPED = "M";
        order.campMESREFFAT = "03/2026";
        saved(order);
    }
    ContractBilling billing(
        {.services = {"03/2026", "01", "98", "S"}, .issueDate = {2026, 3, 10}, .isPreview = false}, {});
    ASSERT_TRUE(DMCONTAS.TBCONTACLI.first() && !billing.billCustomer().orders.isEmpty());
    billing.finish();

    const QString rps = issue(kOfContracts, "rps_of_contract", "contém produtos");
    for (const char* text : {"VIGIA", "PARAFUSO A7", "IPI E DESPESAS 20,00", "não é enviado"})
        EXPECT_THAT(rps, Says(text));
    EXPECT_EQ(states(), "S|123|A;S|123|A;S|123|N");
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALCONTCOM"), "RPS-000123|370");
    EXPECT_EQ(Installation::count("ESTOQMOV"), 1);
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEPED"), 0);

    TmanFATURPED note = loaded(8'000'001);
    ASSERT_TRUE(cancelIssuedOrder(note));
    EXPECT_EQ(rows("FATURPED", "SITUAPED"), "C;C;C");

    TmanFATURPED copy = serviceOrder(100);
    copy.campORIGEMPED = "P";
    copy.campMESREFFAT = "03/2026";
    saved(copy);
    EXPECT_THAT(issue(kOfContracts, "rps_of_copy"), Says("100,00"));
}

TEST_F(ServiceDocuments, WhatWasSavedUnderAnotherRegimeIsAlteredFirst) {
    znGERAL.TIPOEMPSIM = "M";
    TmanFATURPED order = serviceOrder(10'000);
    proposeWithholdings(order, order.KTBPEDSERVICOS[0]);
    order = saved(order);
    znGERAL.TIPOEMPSIM = "N";
    user.answer("A EMPRESA MUDOU DE REGIME");
    EXPECT_FALSE(issueServiceOrder(order));
    renewProposals(order);
    order = saved(order);
    EXPECT_TRUE(issueServiceOrder(order));
    EXPECT_EQ(rows("FATURPED", "SITUAPED VALLIQPED"), "S|9385");
}

TEST_F(ServiceDocuments, WhatWasSavedBeforeItsCustomerMovedOrGotHisCnpjIsAlteredFirst) {
    company.add("CONTAMUN", {{"CIDADEMUN", "MIAMI"}, {"ESTADOMUN", "EX"}, {"CODZUNOMUN", "FORA"}});
    change("CONTAMUN", {"CURITIBA", "PR"}, {{"RETISSMUN", "S"}});
    change("LIVROSER", {"1401"}, {{"CODSERFED", "11.02"}});  // taxed where it is rendered
    TmanFATURPED order = serviceOrder(10'000);
    proposeWithholdings(order, order.KTBPEDSERVICOS[0]);
    order = saved(order);
    const struct {
        Installation::Values customer;
        const char *refusal, *taxes;
    } changes[] = {
        {{{"CIDADECLI", "MIAMI"}, {"ESTADOCLI", "EX"}}, "O CLIENTE MUDOU DE ESTADO", "0|10000"},
        {{{"CIDADECLI", "SÃO PAULO"}, {"ESTADOCLI", "SP"}}, "O CLIENTE MUDOU DE ESTADO", "200|9385"},
        {{{"CIDADECLI", "CURITIBA"}, {"ESTADOCLI", "PR"}}, "O MUNICÍPIO DA PRESTAÇÃO MUDOU", "200|9185"},
        {{{"CIDADECLI", "SÃO PAULO"}, {"ESTADOCLI", "SP"}}, "O MUNICÍPIO DA PRESTAÇÃO MUDOU", "200|9385"},
        {{{"CGCCLI", "52998224725"}}, "PASSOU A TER CNPJ, OU DEIXOU", "200|10000"},
        {{{"CGCCLI", "45997418000153"}}, "PASSOU A TER CNPJ, OU DEIXOU", "200|9385"}};
    for (const auto& [customer, refusal, taxes] : changes) {
        change("CONTACLI", {"C1"}, customer);
        user.answer(refusal);
        EXPECT_FALSE(issueServiceOrder(order));
        order = loaded(1);
        renewProposals(order);
        order = saved(order);
        EXPECT_EQ(rows("FATURPED", "VALISSCPED VALLIQPED"), taxes);
    }
    change("FATURPED", {1}, {{"GRANFEPED", "S"}});  // the city has refused its RPS
    change("CONTACLI", {"C1"}, {{"CGCCLI", "52998224725"}});
    order = loaded(1);
    user.answer("PASSOU A TER CNPJ, OU DEIXOU");
    EXPECT_FALSE(issueServiceOrder(order));
    change("CONTACLI", {"C1"}, {{"CGCCLI", "45997418000153"}});
    EXPECT_TRUE(issueServiceOrder(order));
}

TEST_F(ServiceDocuments, WhatWasSavedAsAnExportAndOwesItsIssIsAlteredFirst) {
    change("CONTACLI", {"C1"}, {{"ESTADOCLI", "EX"}});
    TmanFATURPED order = saved(serviceOrder(1000));
    EXPECT_EQ(order.VALISSCPED, 0);
    change("LIVROSER", {"1401"}, {{"CODSERFED", "20.01"}});  // a mooring
    user.answer("O SERVIÇO DEVE ISS");
    EXPECT_FALSE(issueServiceOrder(order));
    order = saved(order);
    EXPECT_EQ(order.VALISSCPED, 20);
    EXPECT_TRUE(issueServiceOrder(order));
}

TEST_F(ServiceDocuments, WhatWouldHaveOtherTaxesTodayIsAlteredFirst) {
    TmanFATURPED order = saved(serviceOrder(10'000)), typed = serviceOrder(10'000);
    typed.ALIQISSPED = 4;
    typed = saved(typed);
    const struct {
        const char *table, *key;
        Installation::Values change;
        const char* refusal;
    } changes[] = {{"LIVROSER", "1401", {{"ALIQISSSMU", 5}}, "ISS: DE 200,00 PARA 500,00."},
                   {"CONTACLI",
                    "C1",
                    {{"FLAG_CLI", "S"}},
                    "PIS: DE 65,00 PARA 0,00; VALOR LÍQUIDO: DE 9.535,00 PARA 9.600,00"},
                   {"CONTACLI", "C1", {{"PERDESCLI", 3}}, "DESCONTO RETIDO: DE 0,00 PARA 300,00"}};
    for (const auto& [table, key, values, refusal] : changes) {
        change(table, {key}, values);
        user.answer(refusal);
        EXPECT_FALSE(issueServiceOrder(order));
        if (typed.campSITUAPED != "S") EXPECT_TRUE(issueServiceOrder(typed));
        order = loaded(1);
        renewProposals(order);
        order = saved(order);
    }
    EXPECT_TRUE(issueServiceOrder(order));
    EXPECT_EQ(rows("FATURPED", "SITUAPED VALISSCPED VALLIQPED"), "S|500|9300;S|400|9535");
}

// Its rate is another one each month.
TEST_F(ServiceDocuments, InTheSimplesOnlyAnIssThatIsWithheldStopsTheNote) {
    znGERAL.TIPOEMPSIM = "M";
    TmanFATURPED own = saved(serviceOrder(1000)), withheld = serviceOrder(1000);
    withheld.KTBPEDSERVICOS[0].PEM_ISCODBASISS = true;
    withheld = saved(withheld);
    change("LIVROSER", {"1401"}, {{"ALIQISSSMU", 3}});
    EXPECT_TRUE(issueServiceOrder(own));
    user.answer("ISS RETIDO: DE 20,00 PARA 30,00; VALOR LÍQUIDO: DE 980,00 PARA 970,00");
    EXPECT_FALSE(issueServiceOrder(withheld));
    EXPECT_EQ(rows("FATURPED", "SITUAPED ALIQISSPED VALISSCPED"), "S|3|30;N|2|20");
}

TEST_F(ServiceDocuments, ACnpjThatWithholdsNothingStopsNothing) {
    znGERAL.TIPOEMPSIM = "M";
    change("CONTACLI", {"C1"}, {{"CGCCLI", "ISENTO"}});
    TmanFATURPED order = serviceOrder(10'000);
    proposeWithholdings(order, order.KTBPEDSERVICOS[0]);
    order = saved(order);
    change("CONTACLI", {"C1"}, {{"CGCCLI", "45997418000153"}});
    EXPECT_TRUE(issueServiceOrder(order));
    EXPECT_EQ(rows("FATURPED", "SITUAPED VALLIQPED"), "S|10000");
}

TEST_F(ServiceDocuments, AnOrderThatAnotherStationHasIssuedDrawsNoNumber) {
    TmanFATURPED mine = saved(serviceOrder(100)), theirs = loaded(1);
    ASSERT_TRUE(issueServiceOrder(theirs));
    user.answer("EMITIDO POR OUTRA ESTAÇÃO");
    EXPECT_FALSE(issueServiceOrder(mine));
    EXPECT_EQ(rows("EMPREINS", "NUMRPSEMP") + ' ' + rows("CONTACOM", "REFECOM"), "123 RPS-000123");
}

}  // namespace
