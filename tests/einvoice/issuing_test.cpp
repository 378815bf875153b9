// "Remessa" and "Retorno": no note is issued twice, lost, or left pending once the authority has it.
#include "support/nfe/issuing.h"
#include "support/other_threads.h"

#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QDeadlineTimer>

#include "einvoice/engine/web_services.h"
#include "einvoice/events/note_registration.h"
#include "einvoice/nfe/results.h"
#include "einvoice/nfe/sending_lock.h"
#include "einvoice/nfe/sending_run.h"
#include "finance/commitments/commitment_tables.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "nfe_model/xml_store.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "platform/xml/xml_signature.h"
#include "support/accounting.h"
#include "support/listings.h"

using namespace TznxmlTRATA;

MATCHER_P(Says, text, "") {
    return arg.contains(text);
}

static const QString silence = "WEB SERVICE NÃO RESPONDEU";

class Sending : public Issuing {
  protected:
    // The order has this note, the authority has it, and its file holds the very text that was authorised.
    void expectIssued(int number, int note) {
        const TmanFATURPED order = stored(number);
        EXPECT_EQ(order.campSITUAPED + QString::number(order.campNUMNFPED), QString("S%1").arg(note));
        EXPECT_THAT(authority.authorised(), testing::Contains(order.campIDENFEPED));
        const QString file = LEITURA_XMLtoTEXTO(
            LOCALIZA_NOTA_AUTORIZADA(order.campIDENFEPED, msgSEM_MENSAGEM), msgSEM_MENSAGEM);
        EXPECT_THAT(file, Says(QString("-P.%1<").arg(number)));
        EXPECT_THAT(file, Says("<nProt>" + order.campPROTNFEPED + '<'));
        EXPECT_EQ(EXTRACAOdeTAGdoXML(file, "digVal"), EXTRACAOdeTAGdoXML(file, "DigestValue"));
        EXPECT_TRUE(checkSignatures(file.toUtf8()).value(0).isIntact);
    }
    void expectNotesPostedOnce(int notes) {
        EXPECT_EQ(authority.authorised().size(), notes);
        EXPECT_EQ(Installation::count("CONTACOM"), notes);
        EXPECT_EQ(Installation::count("ESTOQMOV"), notes);
    }
    // Returns the name of the month's file.
    QString keepBooks() {
        const QString book = znGERAL.DATADIA.toString("'LIVRON'MM");
        company.create({book, "LIVROMER", "LIVROOBS", "CONTAAFI"});
        znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
        return book;
    }
    static void changeOrder(int number, const Installation::Values& values) {
        const OpenTables tables(DMFATURA.TBFATURPED);
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, number));
        Installation::change(DMFATURA.TBFATURPED, values);
    }
};

TEST_F(Sending, AccountsForTheOrdersThatItDoesNotRead) {
    const QList<Installation::Values> stages = {{},
                                                {{"SITUAPED", "S"}},
                                                {{"SITUAPED", "S"}},
                                                {{"SITUAPED", "S"}, {"CONTEUDPED", "S"}},
                                                {{"SITUAPED", "C"}},
                                                {{"SITUAPED", "I"}},
                                                {{"EMITENFPED", "N"}},
                                                {{"CONTEUDPED", "S"}},
                                                {}};
    for (const Installation::Values& stage : stages) {
        const int number = addOrder();
        const OpenTables opened(DMFATURA.TBFATURPED);
        ASSERT_TRUE(DMFATURA.TBFATURPED.seek(number));
        Installation::change(DMFATURA.TBFATURPED, stage);
        if (number == stages.size()) EXPECT_TRUE(DMFATURA.TBFATURPED.remove());
    }
    EXPECT_THAT(send(), testing::AllOf(Says("Pesquisados..........: 8 "), Says("Não Considerados.....: 7 "),
                                       Says("Já Emitidos..............: 3 "), Says("de emissão.....: 1 "),
                                       Says("Canceladas......: 2 "), Says("de Serviços......: 1 "),
                                       Says("selecionados.........: 1 ")));
    EXPECT_THAT(collect(), testing::AllOf(Says("Pesquisados.......: 8 "), Says("Já emitidos...........: 4 "),
                                          Says("se aplica.....: 3 "), Says("na Sefaz: 1 ")));
}

TEST_F(Sending, NotesAreIssuedWhetherTheAuthorityAnswersAtOnceOrWithAReceipt) {
    for (int order = 0; order < 3; ++order) addOrder();
    authority.next("authorisation", {.givesReceipt = true});
    authority.next("authorisation", {.status = 150});
    const QString sent = send();
    EXPECT_EQ(sent.count("Considerado"), 3 + 2);  // two captions of the totals have the word
    EXPECT_EQ(sent.count(" autorizada. Protocolo: "), 2);
    EXPECT_THAT(send(), Says("aguardando retorno...: 3"));
    EXPECT_THAT(send(2), Says("PODE SER ENVIADO NOVAMENTE"));

    const QString collected = collect();
    EXPECT_THAT(collected, Says("Aprovados na Sefaz: 3"));
    for (int order = 1; order <= 3; ++order)
        EXPECT_THAT(collected, Says(QString("Nota Fiscal %1 autorizada. Protocolo: %2")
                                        .arg(100 + order)
                                        .arg(stored(order).campPROTNFEPED)));
    EXPECT_EQ(authority.requests("receipt").size() + authority.requests("situation").size(), 1);
    collect();
    for (int order = 1; order <= 3; ++order) expectIssued(order, 100 + order);
    expectNotesPostedOnce(3);
}

TEST_F(Sending, ANoteNeverFallsDueBeforeItsIssue) {
    const int order = addOrder();
    changeOrder(order, {{"VECTOPED", znGERAL.DATADIA.addDays(-2)}});
    {
        const OpenTables tables(DMFATURA.TBFATURPAR);
        ASSERT_TRUE(DMFATURA.TBFATURPAR.seek(order));
        Installation::change(DMFATURA.TBFATURPAR, {{"VECTOPAR", znGERAL.DATADIA.addDays(-2)}});
    }
    send();
    collect();
    expectIssued(order, 101);
    EXPECT_THAT(LEITURA_XMLtoTEXTO(LOCALIZA_NOTA_AUTORIZADA(stored(order).campIDENFEPED, msgSEM_MENSAGEM),
                                   msgSEM_MENSAGEM),
                testing::AllOf(Says("<fat>"), testing::Not(Says("<dup>"))));  // it is paid at once
    EXPECT_EQ(stored(order).campVECTOPED, znGERAL.DATADIA);
    const OpenTables tables(DMCONTAS.TBCONTACOM);
    EXPECT_TRUE(DMCONTAS.TBCONTACOM.first());
    EXPECT_EQ(DMCONTAS.TBCONTACOM.date("VECTOCOM"), znGERAL.DATADIA);
}

TEST_F(Sending, ANoteCollectsWhatWasNotPaidYet) {
    const int order = addOrder();
    const double net = stored(order).campVALLIQPED;
    {
        const OpenTables tables(DMFATURA.TBFATURPAR);
        ASSERT_TRUE(DMFATURA.TBFATURPAR.seek(order));
        Installation::change(DMFATURA.TBFATURPAR, {{"PARVALOR1", net - 20}, {"REFEPAR", "PED"}});
    }
    Installation::change("FATURPED", {{"PREREFEPED", "PED"}});
    const QDate postponed = znGERAL.DATADIA.addDays(50);
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                             {"REFECOM", "PED"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "T"},
                             {"FLAG_COM", withFlag("", flg12BXPARCIALCOM, "S")},
                             {"VECTOCOM", postponed},
                             {"VALTITCZ", 20},
                             {"CZLIQUI", 7.5}});
    send();
    collect();
    const QString note = LEITURA_XMLtoTEXTO(
        LOCALIZA_NOTA_AUTORIZADA(stored(order).campIDENFEPED, msgSEM_MENSAGEM), msgSEM_MENSAGEM);
    for (const char* tag : {"vOrig", "vLiq", "vDup"})
        EXPECT_EQ(EXTRACAOdeTAGdoXML(note, tag), "12.50") << tag;
    EXPECT_EQ(EXTRACAOdeTAGdoXML(note, "dVenc"), postponed.toString(Qt::ISODate));
    EXPECT_EQ(EXTRACAOdeTAGdoXML(note, "vPag").toDouble(), net);
}

TEST_F(Sending, NothingIsSentWithoutAWholeAccessKey) {
    const int order = addOrder();
    for (const char* cnpj : {"1122233300018", ""}) {
        Installation::change("EMPREINS", {{"CGCINS", cnpj}});
        send(0, {"Erro ao gerar a chave da NFe!"});
        EXPECT_EQ(stored(order).campNUMNFPED, 0);
    }
    EXPECT_TRUE(authority.requests("authorisation").isEmpty());
}

TEST_F(Sending, AFarmerWithoutACnpjSignsWithHisCpfInSeriesOfItsOwn) {
    moveToNatal();
    const int order = addOrder();
    Installation::change("EMPREINS", {{"CGCINS", "11222333023"}});
    send(0, {"Quem tem C.P.F. utiliza uma série de 920 a 969."});
    Installation::change("EMPREINS", {{"SERNFNEMP", "920"}});
    send();
    collect();
    expectIssued(order, 101);

    Installation::change("EMPREINS", {{"SERCONEMP", "921"},
                                      {"DATINICEMP", znGERAL.DATADIA},
                                      {"HORINICEMP", "08:00:00"},
                                      {"JUSTIFCEMP", "SEFAZ fora do ar desde cedo"}});
    znGERAL.KNFEmMODOdeEMISSAO = "3";
    const int urgent = addOrder();
    send(urgent);
    collect();
    EXPECT_EQ(stored(urgent).campSITUAPED + stored(urgent).campSERIEPED, "S921");
    znGERAL.KNFEmMODOdeEMISSAO = "1";

    const TmanFATURPED note = stored(order);
    const OpenTables tables(DMARQUIVOS.TBEMPREINS);
    EXPECT_THAT(objectionToVoidingNumbers(), Says("DE QUEM A EMITE COM C.P.F."));
    TznNFEMeNFES services;
    ASSERT_TRUE(services.oznCERTIFICADO.OBTENCAOdoNOMEdoCERTIFICADO());
    for (const QString& answer :
         {services.NFeM_4_8_EVENTOdeCARTAdeCORRECAO_NFeM(order, 1, note.campIDENFEPED,
                                                         "O gado é da fazenda Boa Vista", "comhoraatual"),
          services.NFeM_4_9_EVENTOdeCANCELAMENTO(order, 1, note.campIDENFEPED, note.campPROTNFEPED,
                                                 "O gado não foi embarcado", "comhoraatual"),
          services.NFeM_CONSULTA_NFeM_DESTINADAS("11222333023")})
        EXPECT_THAT(answer, testing::AnyOf(Says("<cStat>135<"), Says("<cStat>137<")));
}

TEST_F(Sending, OnlyOrdersThatAreDueGetANumberAndAnEstimateNone) {
    const Installation::Values unfit[] = {{{"SITUAPED", "C"}},
                                          {{"EMITENFPED", "N"}},
                                          {{"CODDESPED", "F"}},
                                          {{"CONTEUDPED", "S"}},
                                          {{"DSAIMERPED", znGERAL.DATADIA.addDays(-1)}},
                                          {{"CONTEUDPED", "A"}, {"VALSERPED", 5}},
                                          {{"CODCLIPED", "NINGUEM"}},
                                          {{"CODCLIPED", "SEMCIDADE"}}};
    company.add("CONTACLI", {{"CODIGOCLI", "SEMCIDADE"}, {"CIDADECLI", "ATLANTIDA"}, {"ESTADOCLI", "SP"}});
    for (const Installation::Values& values : unfit) changeOrder(addOrder(), values);
    const int due = addOrder();

    const QString estimate = printed(user, AEX_REMESSAXMLPRODUTO, "remessa",
                                     [&] {
                                         user.inForm("TFRMAEXREMESSAXMLPRODUTO", [&] {
                                             user.type("TXTNUMEROPEDINI", "9");
                                             user.type("TXTNUMEROPEDFIN", "8");
                                             user.press("BTNOK");
                                             user.type("TXTNUMEROPEDINI", "1");
                                             user.type("TXTNUMEROPEDFIN", "9");
                                             user.press("CHKFAZESTIMATIVA");
                                             user.press("BTNOK");
                                         });
                                         user.answer("INICIAL MAIOR QUE");
                                     })
                                 .join(' ')
                                 .simplified();
    for (const char* text : {"FORA DO LIMITE", "MERCADORIA MENOR QUE", "COM PRODUTO E SERVI", "CADASTRAMENTO",
                             "Considerados.....: 8", "selecionados.........: 1", ".: 123,40"})
        EXPECT_THAT(estimate, Says(text));
    EXPECT_EQ(stored(due).campNUMNFPED, 0);

    send();
    EXPECT_THAT(printed(user, AEX_RETORNOXMLPRODUTO, "retorno").join(' '), Says("Aprovados na Sefaz"));
    expectIssued(due, 101);
    expectNotesPostedOnce(1);
}

// Another one has had too much of it, or it was approved only after the order was typed.
TEST_F(Sending, ADeliveryNeedsNoApprovalOnceItsQuoteCoversIt) {
    company.create({"CONTATPR", "ESTOQMPR", "ESTOQTRI"});
    company.change("FATURINS", {{"DESMAXINS", 10}});
    company.change("ESTOQMAT", {{"PRECOVEN", 20}, {"CLASFISMAT", "01"}, {"SITUATIMAT", "A"}});
    {
        Table& cfops = DMLIVROS.TBLIVROFIS;
        const OpenTables opened(cfops);
        ASSERT_TRUE(seekByKey(cfops, {"5.102"}) && writeColumn(cfops, "MATBASFFIS", "+"));
    }
    company.add("LIVROEST", {{"ESTADO", "SP"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "000"}});
    company.add("ESTOQCLF", {{"CODIGOCLF", "01"}, {"CODNCMCLF", "7318.15.00"}});
    company.add("ESTOQRED", {{"CLASFISRED", "01"}, {"ESTADORED", "TD"}, {"AICMINTRED", 18}});
    const int order = addOrder();
    changeOrder(order, {{"CODDESPED", "F"}, {"NUMCOTPED", 7}});
    company.add("FATURPEM", {{"NUMPEDPEM", 7},
                             {"TIPODOCPEM", "C"},
                             {"CODMATPEM", "P1"},
                             {"QTDITEPEM", 10},
                             {"CUSUNIPEM", 12.34}});
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}, {"CODDESCTV", "F"}});
    EXPECT_THAT(send(), Says("FORA DO LIMITE"));
    company.change("FATURCTV", {{"CODDESCTV", "A"}});
    send();
    collect();
    expectIssued(order, 101);
    EXPECT_EQ(stored(order).campCODDESPED, "A");
}

TEST_F(Sending, AfterSilenceTheNoteIsAskedForByItsKeyAndKeepsItsNumber) {
    for (const char* delivery : {"lost", "silence", "html", "answer"}) {
        addOrder();
        authority.next("authorisation", {.delivery = delivery});
    }
    send(0, {silence, silence});
    authority.next("situation", {.delivery = "silence", .times = 3});
    send(0, {silence, silence, silence});
    EXPECT_EQ(authority.requests("authorisation").size(), 4);

    send(2);
    EXPECT_THAT(collect(), Says("CONSTA NA SEFAZ"));
    send();
    collect();
    EXPECT_EQ(authority.requests("authorisation").size(), 6);
    for (int order = 1; order <= 4; ++order) expectIssued(order, 100 + order);
    expectNotesPostedOnce(4);
}

TEST_F(Sending, ABatchStillAtWorkIsNotSentAgainAndIsCollectedInTheNextMonth) {
    const QDate issued = znGERAL.DATADIA;
    addOrder();
    authority.next("authorisation", {.givesReceipt = true});
    send();
    authority.next("receipt", {.status = 105});
    authority.next("receipt", {.delivery = "silence", .times = 11});
    authority.next("receipt", {.status = 105});
    authority.next("receipt", {.status = 106});
    EXPECT_THAT(collect(), Says("STATUS: 105"));
    EXPECT_THAT(collect({silence}), Says("ERRO NA TENTATIVA DE CONSULTA DO LOTE"));
    send(1);
    changeOrder(1, {{"PROTNFEPED", "Lote_pendente"}});  // as other programs of the suite leave it
    send(1);
    EXPECT_EQ(authority.requests("authorisation").size(), 1);

    znGERAL.DATADIA = issued.addMonths(1);
    collect();
    expectIssued(1, 101);
    EXPECT_EQ(stored(1).campDATCONTPED, issued);
}

TEST_F(Sending, ARefusedNoteIsSentAgainUnderItsNumber) {
    for (const TaxAuthority::Behaviour refusal : {TaxAuthority::Behaviour{778}, {778, true}, {108}}) {
        addOrder();
        authority.next("authorisation", refusal);
    }
    const QString report = send();
    EXPECT_THAT(report, Says("NOTA FISCAL. STATUS: 778"));
    EXPECT_THAT(report, Says("ATENDENDO NESTE INSTANTE. STATUS: 108"));
    EXPECT_EQ(collect().count("STATUS: 778"), 2);
    EXPECT_EQ(stored(2).campPROTNFEPED, "Lote_pendente");

    send();
    EXPECT_EQ(authority.authorised().size(), 1);
    send(1);
    send(2);
    collect();
    for (int order = 1; order <= 3; ++order) expectIssued(order, 100 + order);
    expectNotesPostedOnce(3);
}

TEST_F(Sending, AFailureAtTheAuthorityIsToldAndTheNoteAskedForBeforeItGoesAgain) {
    addOrder();
    authority.next("authorisation", {.status = 999});
    EXPECT_THAT(send(), Says("PROCESSADO. STATUS: 999"));
    send();
    EXPECT_EQ(authority.requests("authorisation").size(), 1);
    EXPECT_THAT(collect(), Says("CONSTA NA SEFAZ"));
    send();
    collect();
    expectIssued(1, 101);
}

TEST_F(Sending, OfSeveralAttemptsTheOneThatTheAuthorityHasIsTheNote) {
    // Each first attempt arrives, but the authority does not know it yet when it is asked.
    Draft ofSimples;
    ofSimples.order.campREGITRIPED = "1";
    ofSimples.line().PEM_CSOSNPEM = "101";
    ofSimples.product.icmsTaxation = "Outras";
    ofSimples.product.allowsSimplesCredit = true;
    ofSimples.rates.simplesCredit = 2.5;
    for (const bool inNextMonth : {false, true}) {
        company.change("EMPREINS", {{"ALIQSIMCAL", 2.5}});
        const QDate issued = znGERAL.DATADIA;
        const int order = addOrder(ofSimples);
        authority.next("authorisation", {.delivery = "lost"});
        authority.next("situation", {.status = 217});
        send(order, {silence});
        const QString key = stored(order).campIDENFEPED;
        collect();
        changeOrder(order, {{"NOMENAT", "OUTRA NATUREZA"}});
        if (inNextMonth) znGERAL.DATADIA = issued.addMonths(1);
        company.change("EMPREINS", {{"ALIQSIMCAL", 3.1}});
        send(order);
        collect();
        expectIssued(order, 100 + order);
        EXPECT_EQ(stored(order).campIDENFEPED, key);
        EXPECT_EQ(stored(order).campDATCONTPED, issued);
        EXPECT_EQ(stored(order).campALISIMCPED, 2.5);
    }
    expectNotesPostedOnce(2);
}

TEST_F(Sending, AnOrderNeverTakesTheNoteOfAnotherThatHasItsNumber) {
    addOrder();
    send();
    company.change("EMPREINS", {{"NUMNFNEMP", 100}});
    addOrder();
    send();
    EXPECT_THAT(collect(), Says("POR OUTRA NOTA FISCAL"));
    expectIssued(1, 101);
    EXPECT_EQ(stored(2).campSITUAPED, "N");
    expectNotesPostedOnce(1);
}

TEST_F(Sending, DeniedAndVoidedNumbersEndTheirOrders) {
    const QString book = keepBooks();
    for (const int quote : {7, 8}) {
        company.add("FATURCTV", {{"NUMCOTCTV", quote}, {"SITUACTV", "D"}});
        changeOrder(addOrder(), {{"NUMCOTPED", quote}, {"ORIGEMPED", "C"}});
    }
    addOrder();
    authority.next("authorisation", {.status = 302});
    authority.next("authorisation", {.status = 206, .givesReceipt = true});
    authority.next("authorisation", {.status = 206});
    send();
    {
        const OpenTables tables(DMFATURA.TBFATURPED);
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 2) && GRAVAFLAG(flg30INUTILIZANDO, "S"));
    }
    const QString report = collect();
    EXPECT_THAT(report, Says("IRREGULARIDADE NO DESTINAT"));
    EXPECT_THAT(report, Says("Corrigidos..: 2"));
    EXPECT_THAT(report, Says("INUTILIZADO NA SEFAZ. A nota terá outro número"));  // nobody had asked for that
    EXPECT_EQ(stored(3).campSITUAPED + QString::number(stored(3).campNUMNFPED), "N0");
    const TmanFATURPED denied = stored(1), voided = stored(2);
    EXPECT_EQ(denied.campSITUAPED + voided.campSITUAPED + voided.campPROTNFEPED, "DINF Inutilizada");
    EXPECT_EQ(denied.campPROTNFECAN.size(), 15);
    EXPECT_EQ(Accounting::rows("FATURCTV", {"NUMCOTCTV", "SITUACTV"}), (QStringList{"7|N", "8|N"}));
    EXPECT_EQ(Accounting::rows(book, {"NUMNOTADOC", "SITUADOC"}), (QStringList{"000101|D", "000102|I"}));
    expectNotesPostedOnce(0);
}

// In the order in which the clerks take them: else both would wait for each other.
TEST_F(Sending, ADenialTakesTheQuoteBeforeTheCustomer) {
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "D"}});
    changeOrder(addOrder(), {{"NUMCOTPED", 7}, {"ORIGEMPED", "C"}});
    authority.next("authorisation", {.status = 302});
    send();
    Installation::Station clerk([](Installation::Station& station) {
        Table quotes(DMFATURA.TBFATURCTV.path()), customers(DMCONTAS.TBCONTACLI.path());
        ASSERT_TRUE(quotes.open() && quotes.seek(7) && quotes.edit());
        station.stay();
        EXPECT_TRUE(customers.open() && customers.seek("C1") && customers.edit());
    });
    clerk.leaveAfter(1000);  // while the denial waits for the quote
    collect();
    EXPECT_EQ(stored(1).campSITUAPED, "D");
}

TEST_F(Sending, APostingThatFailsLeavesTheNoteIssuedAndIsMadeUpFor) {
    addOrder();
    send();
    {
        const Installation::Station clerk([](Installation::Station& station) {
            Table customers(DMCONTAS.TBCONTACLI.path());
            ASSERT_TRUE(customers.open() && customers.seek("C1") && customers.edit());
            station.stay();
        });
        const int pause = std::exchange(KPAUSAdoLOCK_REG, 0);
        EXPECT_THAT(
            collect(),  // nobody has to answer anything
            testing::AllOf(Says("EM USO"), Says("AINDA NÃO FOI LANÇADA"), Says("PENDENTE NOS DEMAIS")));
        KPAUSAdoLOCK_REG = pause;
    }
    expectIssued(1, 101);
    EXPECT_EQ(Installation::count("CONTACOM"), 0);
    collect();
    expectNotesPostedOnce(1);
}

TEST_F(Sending, ANoteIsNotGivenUpWhileAnotherStationIsSending) {
    addOrder();
    authority.next("authorisation", {.delivery = "silence"});
    send(0, {silence});
    const Installation::Station sender([](Installation::Station& station) {
        const OpenTables tables(DMARQUIVOS.TBARQINS);
        ASSERT_TRUE(NFeM_VERIFICAseLIBERADOparaREMESSA());
        station.stay();
    });
    EXPECT_THAT(collect(), Says("REMESSA EM ANDAMENTO"));
    EXPECT_NE(stored(1).campRECNFEPED, "");
    user.answer("Já existe um usuário efetuando remessa");
    AEX_REMESSAXMLPRODUTO();
}

// Whatever changes a file or reaches the authority.
static bool leavesTraces(unsigned long long call) {
    return call == SYS_pwrite64 || call == SYS_ftruncate || call == SYS_fsync || call == SYS_fdatasync ||
           call == SYS_renameat2 || call == SYS_connect || call == SYS_sendto;
}

// Runs the work in a process that is killed just before its n-th such call. False: it came to its end before.
static bool dieAtStep(int step, const std::function<void()>& work) {
    endOtherThreads();
    const pid_t process = fork();
    if (process == 0) {
        alarm(120);
        if (ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) == 0 && raise(SIGSTOP) == 0) work();
        std::_Exit(testing::Test::HasFailure());
    }
    int status = 0;
    waitpid(process, &status, 0);
    ptrace(PTRACE_SETOPTIONS, process, nullptr, PTRACE_O_TRACESYSGOOD | PTRACE_O_EXITKILL);
    while (step > 0 && WIFSTOPPED(status)) {
        const bool isOwnStop = WSTOPSIG(status) == SIGSTOP || WSTOPSIG(status) == (SIGTRAP | 0x80);
        ptrace(PTRACE_SYSCALL, process, nullptr, isOwnStop ? 0L : long(WSTOPSIG(status)));
        waitpid(process, &status, 0);
        __ptrace_syscall_info call{};
        ptrace(PTRACE_GET_SYSCALL_INFO, process, sizeof call, &call);
        if (call.op == PTRACE_SYSCALL_INFO_ENTRY && leavesTraces(call.entry.nr)) --step;
    }
    if (!WIFSTOPPED(status)) {
        EXPECT_EQ(status, 0);
        return false;
    }
    kill(process, SIGKILL);
    waitpid(process, &status, 0);
    return true;
}

// Every 31st step; KILL_EVERY=1 tries them all.
TEST_F(Sending, WhereverTheProgramIsKilledTheOrderEndsWithOneNotePostedOnce) {
    const int stride =
        qEnvironmentVariableIsSet("KILL_EVERY") ? qEnvironmentVariableIntValue("KILL_EVERY") : 31;
    const QString book = keepBooks();
    int order = 0;
    bool died = true;
    for (int step = 1 + stride / 2; died && !HasFailure(); step += stride) {
        SCOPED_TRACE(step);
        order = addOrder();
        died = dieAtStep(step, [&] {
            send();
            collect();
        });
        if (order % 2) collect();
        send();
        collect();
        expectIssued(order, 100 + order);
        expectNotesPostedOnce(order);
        EXPECT_EQ(Accounting::rows(book, {"NUMNOTADOC"}).size(), order);
    }
    EXPECT_GT(order * stride, 40) << "the program could not be watched";
}
