#include "orders/integration/fiscal_book.h"

#include "fiscal_books/books/document_store.h"
#include "framework/state/state.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/hand_over.h"
#include "orders/record/order_store.h"
#include "support/accounting.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

namespace {

struct NoteInBooks : testing::Test, OrderCompany {
    TestUser user;
    NoteInBooks() {
        znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
        company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
    }
    static TmanLIVRODOC inBooks(const TmanFATURPED& note) {
        const TabrfecLIVRODOC book(3);
        EXPECT_TRUE(LIVRODOC_DBSEEK(PREPARACAOdoDOCTO_FISCAL(note), msgSEM_MENSAGEM));
        return LIVRODOC_PREPVAR();
    }
};

TEST_F(NoteInBooks, HasItsItemsAndKeepsItsLetter) {
    TmanFATURPED note = issued(saved(goodsOrder({{"A7", 10}, {"M3", 2}})), 123);
    EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC ESPECIEDOC VALCONTDOC VALICMDOC VALIPIDOC ALIPISCDOC"),
              "000123|M55|1320|216|120|0.65");
    EXPECT_EQ(rows("LIVROMER", "HISTOPEMER QTDITEMER VALCONTMER VALICMMER"),
              "PARAFUSO A7|10|1100|180;PARAFUSO M3|2|220|36");
    note.KTBDESCRCCEPED = {"peso corrigido"};
    ASSERT_TRUE(writeBookLetter(note, 2, "135") && GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(note));
    EXPECT_EQ(inBooks(note).NUMEVECCED, 2);
    EXPECT_EQ(rows("LIVROOBS", "TIPREGOBS HISTOBS"), "CC|peso corrigido");
}

TEST_F(NoteInBooks, AVoidedNumberStandsThereWithItsReason) {
    TmanFATURPED order = saved(goodsOrder());
    order.campNUMNFPED = 9;
    order.campDATCONTPED = znGERAL.DATADIA;
    order.campPROTNFECAN = "135";
    order.KTBDESCRCANPED = {"falha na numeração"};
    ASSERT_TRUE(writeOrderColumns(order, {"NUMNFPED", "DATCONTPED"}) &&
                CANCELAMENTOdoPEDIDOdeVENDA(order, "I") && GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(order));
    EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC SITUADOC PROTNFECAN QUEMCAN"), "000009|I|135|CONVERSAO");
    EXPECT_EQ(inBooks(order).DATACANDOC, znGERAL.DATADIA);
    EXPECT_EQ(rows("LIVROOBS", "TIPREGOBS HISTOBS"), "CN|falha na numeração");
}

TEST_F(NoteInBooks, TenMillionsAreTakenAndWhatCannotFitStaysOutstanding) {
    user.answer("PIS/COFINS NÃO CABE");
    issued(saved(goodsOrder({{"A7", 60000}, {"M3", 60000}})), 1);
    EXPECT_EQ(rows("LIVRON03", "VALCONTDOC INCPISCDOC VALPISCDOC"), "13200000|0|78000");

    const TmanFATURPED order = saved(goodsOrder());
    change("FATURPED", {order.campNUMEROPED}, {{"VALSTRPED", 1e7}});
    user.answer("MAIOR QUE O PERMITIDO (VALSTRDOC)");
    user.answer("AINDA NÃO FOI LANÇADA NOS LIVROS FISCAIS");
    issued(order, 2);
}

TEST_F(NoteInBooks, AnRpsGivesWayToItsNfse) {
    TmanFATURPED service = issued(saved(serviceOrder(1000)), 7);
    ASSERT_TRUE(writeBookDocument(service));
    for (int time = 0; time < 2; ++time) {
        service.campNUMNFEPED = 7;
        ASSERT_TRUE(writeBookDocument(service));
        EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC VALCONTDOC"), "00000007|1000");
    }
}

TEST_F(NoteInBooks, ServicesOweThePisOfTheirIssueWhateverRegimeAndRatesAreLater) {
    for (const auto& [simples, rate] : {std::pair{"M", 0.0}, {"N", 0.65}}) {
        znGERAL.TIPOEMPSIM = simples;
        company.change("EMPREINS", {{"ALIQPISCAL", 0.65}, {"ALIQFINCAL", 3}});
        const TmanFATURPED note = issued(saved(serviceOrder(1000)), 1);
        znGERAL.TIPOEMPSIM = "N";
        company.change("EMPREINS", {{"ALIQPISCAL", 1.65}, {"ALIQFINCAL", 7.6}});
        const TmanLIVRODOC document = PREPARACAOdoDOCTO_FISCAL(note);
        EXPECT_EQ(document.ALIPISCDOC, rate);
        EXPECT_EQ(document.VALPISCDOC, 10 * rate);
        EXPECT_EQ(note.INCPISCPED, 0) << "stations with the former version enter such a note without its CST";
    }
}

TEST_F(NoteInBooks, AServiceWhoseNoteHasWaitedOwesThePisOfItsIssueInTheAccountsToo) {
    const Accounting accounting(company);
    Accounting::addEventLine("SERV", "PISNC", Accounting::taxes, Accounting::taxesDue, "PIS %", true);
    change("LIVROSER", {"1401"}, {{"CODEVETEC", "SERV"}});
    QList<TmanFATURPED> orders;
    for (const bool areWanted : {true, false}) {
        TmanFATURPED order = serviceOrder(1000);
        order.campCODEVEPED = "SERV";
        user.inForm("TFRMITCENTRACTB", [&] {
            user.answer("estão CORRETOS", areWanted ? "Sim" : "Não");
            if (!areWanted) user.answer("Corrige", "Não");
            user.press("BTNOK");
        });
        orders << saved(order);
    }
    company.change("EMPREINS", {{"ALIQPISCAL", 1.65}});
    for (const TmanFATURPED& order : orders)
        EXPECT_EQ(PREPARACAOdoDOCTO_FISCAL(issued(order, order.campNUMEROPED)).VALPISCDOC, 16.5);
    EXPECT_EQ(rows("CONTBINT", "VALORLAN"), "16.5") << "nobody wanted entries for the second one";
}

TEST_F(NoteInBooks, ExportedServicesOweNoPisAndCofins) {
    change("CONTACLI", {"C1"}, {{"ESTADOCLI", "EX"}, {"CIDADECLI", "MIAMI"}});
    const TmanFATURPED note = saved(serviceOrder(1000));
    change("CONTACLI", {"C1"}, {{"ESTADOCLI", "SP"}, {"CIDADECLI", "SÃO PAULO"}});  // he comes back later
    const TmanLIVRODOC document = PREPARACAOdoDOCTO_FISCAL(note);
    EXPECT_EQ(document.CSTPISDOC + document.CSTFINDOC, "0808");
    EXPECT_EQ(document.VALPISCDOC + document.VALFINCDOC, 0);
    const ContributionsOfNote posted = contributionsOf(note);
    EXPECT_EQ(posted.PIS + posted.COFINS, 0);
}

TEST_F(NoteInBooks, AServiceNeverTakesThePlaceOfGoodsWithItsNumber) {
    const TmanFATURPED goods = issued(saved(goodsOrder()), 123);
    TmanFATURPED service = issued(saved(serviceOrder(1000)), 123);
    ASSERT_TRUE(writeBookDocument(service));
    ASSERT_TRUE(cancelIssuedOrder(service));
    EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC SITUADOC"), "0000123|C;000123|S");

    service.campNUMNFEPED = 123;
    ASSERT_TRUE(writeBookDocument(service));
    const TmanLIVRODOC document = inBooks(service);
    EXPECT_EQ(document.NUMNOTADOC + " " + document.CSTPISDOC, "00000123 01");
    EXPECT_EQ((QList{document.INCISSDOC, document.VALPISCDOC, document.VALFINCDOC}),
              (QList<double>{1000, 6.5, 30}));
    EXPECT_TRUE(document.KTBMERSERePRO.isEmpty());

    service.campNUMNFEPED = 0;  // another RPS 123 of that customer, which the town has not numbered
    ASSERT_TRUE(EXCLUSAOouCANCELAMENTOdeDOCUMENTOnoFISCAL(service, ftEXCLUSAO));
    EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC"), "00000123;000123");

    issued(saved(goodsOrder()), 7000123);  // more digits than most
    EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC"), "00000123;000123;7000123");
}

TEST_F(NoteInBooks, AnEntryNoteHasItsCustomerAndACouponItsNumbers) {
    TmanFATURPED note = issued(saved(goodsOrder()), 5);
    note.campNUMNFPED = 6;
    note.campTIPONFPED = "E";
    note.campCODFISPED1 = "5.929";
    note.campNFREFEPED = 5;
    note.campNFFAZREFE = 1234;
    note.campISNFPROPRPED = false;
    note.KIS_NFdeIMPORTACAO = true;
    note.campVALSISCOMP = 8.2;
    note.campISSOMICMTOT = false;
    ASSERT_TRUE(writeBookDocument(note));
    EXPECT_TRUE(inBooks(note).IDENTIFICA_NOTAdoPROPRIO_EMITENTE());
    EXPECT_EQ(inBooks(note).NFREFEDOC, "ECF=005 / COO=001234");
    EXPECT_EQ(inBooks(note).omanCONTAAFI.campRAZSOCAFI, "MERCADO CENTRAL LTDA");
    EXPECT_EQ(inBooks(note).campVALOUTDOC, 8.2 + note.VALPISCPED + note.VALFINCPED);
}

TEST_F(NoteInBooks, AReturnKeepsItsReferenceToWhatWasCancelledLater) {
    const QString key = "35260311222333000181550010000000051070012342";
    issued(saved(goodsOrder()), 5);
    change("FATURPED", {1}, {{"IDENFEPED", key}, {"SITUAPED", "C"}});
    TmanFATURPED note = issued(saved(goodsOrder()), 6);
    note.campFINANFEPED = "D";
    note.campIDEREFEPED = key;
    EXPECT_EQ(PREPARACAOdoDOCTO_FISCAL(note).NFREFEDOC, key);
    note.campIDEREFEPED.clear();
    note.campTIPONFPED = "E";
    note.campNFREFEPED = 5;
    note.campDTREFEPED = znGERAL.DATADIA;
    EXPECT_EQ(PREPARACAOdoDOCTO_FISCAL(note).NFREFEDOC, key);
}

}  // namespace
