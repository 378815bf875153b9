// Orders and numbers that an outage or a refusal of the authority has left in the air, and the way out for each
// through the windows.
#include "company/company_record.h"
#include "einvoice/engine/service_addresses.h"
#include "einvoice/nfe/results.h"
#include "einvoice/nfe/sending_run.h"
#include "einvoice/tools/tools.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "order_forms/finding/order_grids.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "platform/files/file_operations.h"
#include "platform/tables/table_sync.h"
#include "support/accounting.h"
#include "support/backup_windows.h"
#include "support/nfe/issuing.h"
#include "support/order_company.h"
#include "support/pdf_files.h"

namespace {

const QString kSilence = "WEB SERVICE NÃO RESPONDEU";

struct Outage : Issuing {
    Outage() {
        const OpenTables tables(DMARQUIVOS.TBEMPREINS);
        EXPECT_TRUE(GRAVAFLAG(flg08NFEmAMBIENTE, "P"));
    }

    void switchContingency() {
        user.inForm("TFRMPFATCONTINGENCIA", [this] {
            if (user.findWidget("MEMJUSTIFCEMP").isEnabled())
                user.type("MEMJUSTIFCEMP", "SEFAZ fora do ar desde cedo");
            user.press("BTNOK");
        });
        PFAT_CONTINGENCIA();
    }

    // In the grid, with the questions and the password that it asks for.
    void remove(int order, const QStringList& questions) {
        company.logIn("MARIA");
        znGERAL.KSENHAdoUSUARIO_ATUAL = "SEGREDO";
        user.inForm("TFRMFATURPEDMANUT", [=, this] {
            user.type("TXTNUMEROPEDALT", QString::number(order));
            user.answer(questions.first(), "Sim");
            user.inForm("TFRMZUNOCONFSENHA", [this] {
                user.typeHere("SEGREDO");
                user.press("BTNOK");
            });
            for (const QString& question : questions.mid(1)) user.answer(question, "Sim");
            user.press("BTNEXCLUI");
            user.press("BTNSAIDA");
        });
        FATURPED_MANUT();
    }

    QString notes() {
        const OpenTables tables(DMFATURA.TBFATURPED);
        return OrderCompany::rows("FATURPED", "NUMEROPED SITUAPED SERIEPED NUMNFPED");
    }
    const QString book = znGERAL.DATADIA.toString("'LIVRON'MM");
    void keepBooks() {
        company.create({book, "LIVROMER", "LIVROOBS", "CONTAAFI"});
        znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    }
    QString documents() { return Accounting::rows(book, {"SERIEDOC", "NUMNOTADOC", "SITUADOC"}).join(';'); }

    // What the order's note cost its customer, once.
    void expectPosted(int notes) {
        EXPECT_EQ(Installation::count("CONTACOM"), notes);
        EXPECT_EQ(Installation::count("ESTOQMOV"), notes);
    }
};

TEST_F(Outage, AnOrderThatFoundNoConnectionGoesOutUnderItsNumberInContingencyToo) {
    const auto addresses = files::readFile(ARQUIVOdeENDERECOS()).value();
    ASSERT_TRUE(files::writeFile(ARQUIVOdeENDERECOS(),
                                 addresses + "SP production authorisation https://127.0.0.1:1/\n"));
    const int order = addOrder();
    EXPECT_THAT(send(order, {kSilence}), Says("SEM CONEXÃO COM A SEFAZ"));
    EXPECT_EQ(notes(), "1|N|1|101");
    switchContingency();
    send(order);
    collect();
    EXPECT_EQ(notes(), "1|S|1|101");
    EXPECT_EQ(authority.requests("situation").size(), 0);
    expectPosted(1);
}

TEST_F(Outage, ANoteWithoutAnAnswerIsReplacedInContingencyAndSettledLater) {
    keepBooks();
    for (const char* delivery : {"lost", "silence"}) {  // the first one was authorised
        addOrder();
        authority.next("authorisation", {.delivery = delivery});
    }
    send(0, {kSilence, kSilence});
    const QString authorised = stored(1).campIDENFEPED;
    switchContingency();

    const auto sendWhileTheStateIsSilent = [&](int order, const char* answer) {
        authority.next("situation", {.delivery = "silence"});
        return run(AEX_REMESSAXMLPRODUTO, [&] {
            user.inForm("TFRMAEXREMESSAXMLPRODUTO", [&] {
                user.type("TXTNUMEROPEDINI", QString::number(order));
                user.press("BTNOK");
            });
            user.answer(kSilence);
            user.answer("PODE TER RECEBIDO.", answer);
        });
    };
    EXPECT_THAT(sendWhileTheStateIsSilent(1, "Não"), Says("NÃO PODE SER ENVIADO NOVAMENTE"));
    EXPECT_EQ(notes(), "1|N|1|101;2|N|1|102");
    sendWhileTheStateIsSilent(1, "Sim");
    sendWhileTheStateIsSilent(2, "Sim");
    authority.next("situation", {.delivery = "silence"});
    EXPECT_THAT(collect({kSilence}), Says("NOTA FISCAL 101, SEM RESPOSTA, DO PEDIDO 1: A SEFAZ AINDA"));
    EXPECT_EQ(notes(), "1|S|889|1;2|S|889|2");
    expectPosted(2);

    switchContingency();
    const QString report = collect();
    EXPECT_THAT(report, Says("DO PEDIDO 1: AUTORIZADA PELA SEFAZ E CANCELADA."));
    EXPECT_THAT(report, Says("DO PEDIDO 2: NÃO CONSTA NA SEFAZ."));
    EXPECT_THAT(authority.requests("event").value(0), Says("<chNFe>" + authorised));
    EXPECT_THAT(collect(), testing::Not(Says("SEM RESPOSTA")));
    expectPosted(2);
    EXPECT_EQ(documents(), "889|000001|S;889|000002|S;1|000101|C");

    const int next = addOrder();
    send(next);
    collect();
    EXPECT_EQ(notes(), "1|S|889|1;2|S|889|2;3|S|1|102");
}

TEST_F(Outage, TheNumberOfADeletedOrderGoesToTheNextNote) {
    const int refused = addOrder(), issued = addOrder();
    authority.next("authorisation", {.status = 778});
    send();
    collect();
    remove(refused, {"AGUARDANDO APROVAÇÃO", "Nota fiscal No.: 101"});
    EXPECT_EQ(notes(), "2|S|1|102");
    for (int order = 0; order < 2; ++order) addOrder();
    send();
    collect();
    EXPECT_EQ(notes(), "2|S|1|102;3|S|1|101;4|S|1|103");
    expectPosted(issued + 1);
}

TEST_F(Outage, TheNoteOfAnOrderThatWasDeletedBeforeItsAnswerIsCancelled) {
    keepBooks();
    authority.next("authorisation", {.delivery = "lost"});
    send(addOrder(), {kSilence});
    remove(1, {"será cancelada no próximo Retorno", "Nota fiscal No.: 101"});
    addOrder();
    company.change("FATURPED", {{"NUMEROPED", 1}});  // which is another order's now
    authority.next("event", {.status = 501});
    const QString report = run(AEX_RETORNOXMLPRODUTO, [&] {
        user.answer("Código: 501");
        user.answer("NÃO A CANCELOU", "Sim");
    });
    EXPECT_THAT(report, Says("DO PEDIDO 1: AUTORIZADA PELA SEFAZ E AINDA NÃO CANCELADA."));
    EXPECT_THAT(collect(), Says("DO PEDIDO 1: AUTORIZADA PELA SEFAZ E CANCELADA. LANCE-A NOS LIVROS"));
    EXPECT_EQ(documents(), "");
    send(addOrder());
    EXPECT_EQ(notes().section('|', -1), "102");
}

TEST_F(Outage, WhoDeletesADeniedOrderIsNotSentForItsAnswer) {
    authority.next("authorisation", {.status = 302});
    send(addOrder());
    collect();
    remove(1, {"NOTA FISCAL DENEGADA", "Nota fiscal No.: 101"});
    EXPECT_EQ(notes(), "");
}

// It gets to the batch only after it was asked, and by then the number is the next note's.
TEST_F(Outage, ANoteThatASlowAuthorityAuthorisesAfterItsNumberWasFreedIsCancelled) {
    authority.next("authorisation", {.delivery = "lost"});
    send(addOrder(), {kSilence});
    remove(1, {"será cancelada no próximo Retorno", "Nota fiscal No.: 101"});
    authority.next("situation", {.status = 217});
    EXPECT_THAT(collect(), Says("O NÚMERO FICOU LIVRE"));
    send(addOrder());
    EXPECT_THAT(collect(), Says("DO PEDIDO 1: AUTORIZADA PELA SEFAZ E CANCELADA."));
    send();
    EXPECT_THAT(collect(), testing::Not(Says("SEM RESPOSTA")));
    EXPECT_EQ(notes(), "2|S|1|102");
    EXPECT_EQ(authority.requests("event").size(), 1);
}

TEST_F(Outage, NorDoesItStayWhenTheNextOrderIsDeletedBeforeItsAnswer) {
    for (const int order : {1, 2}) {
        authority.next("authorisation", {.delivery = "lost"});
        send(addOrder(), {kSilence});
        remove(order, {"será cancelada no próximo Retorno", "Nota fiscal No.: 101"});
        if (order == 1) authority.next("situation", {.status = 217});
        collect();
    }
    EXPECT_THAT(collect(), Says("DO PEDIDO 1: AUTORIZADA PELA SEFAZ E CANCELADA."));
    EXPECT_THAT(collect(), testing::Not(Says("SEM RESPOSTA")));
}

TEST_F(Outage, AnOrderWhoseNumberIsAnotherNotesGetsTheNextOne) {
    send(addOrder());
    company.change("EMPREINS", {{"NUMNFNEMP", 100}});
    addOrder();
    send();
    EXPECT_THAT(collect(), Says("POR OUTRA NOTA FISCAL"));
    EXPECT_EQ(notes(), "1|S|1|101;2|N|1|0");
    send();
    collect();
    EXPECT_EQ(notes(), "1|S|1|101;2|S|1|102");
}

// The company came from another program, which had issued these.
TEST_F(Outage, ANumberThatAnOldNoteHasIsGivenUpForGood) {
    const QDate today = znGERAL.DATADIA;
    znGERAL.DATADIA = today.addMonths(-8);
    for (const int old : {101, 103}) TaxAuthority::issue(old);
    znGERAL.DATADIA = today;
    TaxAuthority::issue(500);  // since then the authority tells nothing about the old ones

    addOrder();
    send();
    EXPECT_THAT(collect(), Says("POR OUTRA NOTA FISCAL"));
    send();
    collect();
    EXPECT_EQ(notes(), "1|S|1|102");

    addOrder();
    send();
    remove(2, {"AGUARDANDO APROVAÇÃO", "Nota fiscal No.: 103"});  // before its answer was read
    EXPECT_THAT(collect(), Says("É DE OUTRA NOTA FISCAL"));
    addOrder();
    send();
    collect();
    EXPECT_EQ(notes(), "1|S|1|102;3|S|1|104");
}

TEST_F(Outage, TestNotesAndRealOnesNeverGetEachOthersNumbers) {
    const auto workIn = [](const char* environment) {
        const OpenTables tables(DMARQUIVOS.TBEMPREINS);
        ASSERT_TRUE(GRAVAFLAG(flg08NFEmAMBIENTE, environment));
        znGERAL.KNFEmAMBIENTE = environment;
    };
    const auto refuse = [this](int order) {
        authority.next("authorisation", {.status = 778});
        send(order);
        collect();
        (void)authority.takeFaults();  // tests have rules of their own
    };
    workIn("H");
    refuse(addOrder());
    refuse(addOrder());
    workIn("P");
    remove(1, {"AGUARDANDO APROVAÇÃO", "Nota fiscal No.: 101"});
    user.inForm("TFRMFATURPEDMANUT", [this] {
        user.type("TXTNUMEROPEDALT", "2");
        user.answer("É DE OUTRO AMBIENTE");
        user.press("BTNINUTILIZACAO");
        user.press("BTNSAIDA");
    });
    FATURPED_MANUT();
    refuse(2);
    EXPECT_EQ(notes(), "2|N|1|103");
    const int waiting = addOrder();
    authority.next("authorisation", {.delivery = "lost"});
    send(waiting, {kSilence});

    workIn("H");
    refuse(2);
    EXPECT_THAT(collect(), Says("ENVIADA NO AMBIENTE DE PRODUÇÃO"));
    workIn("P");
    send(2);
    collect();
    EXPECT_EQ(notes(), "2|S|1|103;3|S|1|104");
    expectPosted(2);
}

TEST_F(Outage, AfterARestoreTheNumbersGoOnBehindTheNotesThatWereSentSince) {
    send(addOrder());
    const int refused = addOrder();
    authority.next("authorisation", {.status = 778});
    send(refused);
    collect();
    addOrder();
    backUp(user);
    {
        const OpenTables tables(DMFATURA.TBFATURPED);
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, refused));
        Installation::change(DMFATURA.TBFATURPED, {{"NOMENAT", "VENDA CORRIGIDA"}});
    }
    send(refused);
    send();
    addOrder();
    send();
    collect();
    EXPECT_EQ(notes(), "1|S|1|101;2|S|1|102;3|S|1|103;4|S|1|104");

    // Once more after the next note: the backup is still the last one.
    for (const char* lost : {"NF-e 104", "NF-e 104, NF-e 105"}) {
        const QString told =
            "aguardam o Retorno: 2, 3\nNotas enviadas depois do Backup, cujos pedidos se perderam: ";
        restoreBackup(user, told + lost);
        EXPECT_EQ(notes(), "1|S|1|101;2|N|1|102;3|N|1|103");
        const int next = addOrder();
        send();
        collect();
        EXPECT_EQ(notes(), QString("1|S|1|101;2|S|1|102;3|S|1|103;%1|S|1|%2").arg(next).arg(100 + next));
        EXPECT_EQ(authority.authorised().size(), next);
        expectPosted(4);
    }
}

TEST_F(Outage, ANoteThatALostOrderAwaitedIsCancelled) {
    backUp(user);
    send(addOrder());
    restoreBackup(user, "canceladas no próximo Retorno se autorizadas: 101");
    EXPECT_THAT(collect(), Says("DO PEDIDO 1: AUTORIZADA PELA SEFAZ E CANCELADA."));
    send(addOrder());
    collect();
    EXPECT_EQ(notes(), "2|S|1|102");
}

// Its tables can be read once the next entry has brought them up to date.
TEST_F(Outage, ABackupOfAFormerVersionHasNoNoteSentTwice) {
    addOrder();
    backUp(user, "6.73");
    send();
    collect();
    restoreBackup(user, "Recuperação concluída com sucesso");
    company.change("FATURINS", {{"VERSAO", znGERAL.KVERSAOemUSOdoEXECUTAVEL_4()}});
    user.answer("aguardam o Retorno: 1");
    settleRestoredOrders();
    send();
    collect();
    EXPECT_EQ(notes(), "1|S|1|101");
    EXPECT_EQ(authority.authorised().size(), 1);
}

TEST_F(Outage, ABackupFromTheTimeOfTestsHasNoRealNoteSentTwice) {
    const auto workIn = [](const char* environment) {
        const OpenTables tables(DMARQUIVOS.TBEMPREINS);
        ASSERT_TRUE(GRAVAFLAG(flg08NFEmAMBIENTE, environment));
        znGERAL.KNFEmAMBIENTE = environment;
    };
    workIn("H");
    addOrder();
    backUp(user);
    workIn("P");
    send();
    addOrder();
    send();
    collect();
    restoreBackup(user,
                  "Antes de enviar notas, escolha Produção em Vários > Instalação da Empresa.\n"
                  "A numeração continua depois das notas que já foram enviadas.\n"
                  "Pedidos que já foram enviados depois do Backup, e aguardam o Retorno: 1\n"
                  "Notas enviadas depois do Backup, cujos pedidos se perderam: NF-e 102");
    workIn("P");
    addOrder();
    send();
    collect();
    EXPECT_EQ(notes(), "1|S|1|101;3|S|1|103");
    EXPECT_EQ(authority.authorised().size(), 3);
}

TEST_F(Outage, NotesThatWereCancelledSinceTheBackupAreCancelledAgain) {
    const auto cancel = [this](int order) {
        user.inForm("TFRMFATURPEDMANUT", [=, this] {
            user.type("TXTNUMEROPEDALT", QString::number(order));
            user.answer("IRREVERSIVEL", "Sim");
            user.inForm("TFRMFATURPEDCANCELANFeM", [this] {
                user.type("MEMDESCRCANPED", "Cliente desistiu da compra");
                user.press("BTNOK");
            });
            user.answer("E-MAIL DO REMETENTE");
            user.answer("Cancelamento concluído com Sucesso.");
            user.press("BTNNFCANCELA");
            user.press("BTNSAIDA");
        });
        FATURPED_MANUT();
    };
    company.logIn("MARIA");
    send(addOrder());
    collect();
    addOrder();
    backUp(user);
    send();
    collect();
    for (const int order : {1, 2}) cancel(order);
    restoreBackup(user, "Notas canceladas depois do Backup, que devem ser canceladas outra vez: 101\n");
    expectPosted(1);
    EXPECT_THAT(collect(), Says("JÁ FOI CANCELADA NA SEFAZ"));
    expectPosted(2);
    for (const int order : {1, 2}) cancel(order);
    EXPECT_EQ(notes(), "1|C|1|101;2|C|1|102");
    EXPECT_EQ(Installation::count("CONTACOM"), 0);
}

TEST_F(Outage, TheTablesThatTheBackupReplacesMayBeDamaged) {
    send(addOrder());
    collect();
    backUp(user);
    finishTables();
    ASSERT_TRUE(files::writeFile(company.folder() + "FATURPED.DBF", "lixo"));
    restoreBackup(user, "Recuperação concluída com sucesso");
    expectPosted(1);
}

// As when somebody copies the tables back by hand: counters, orders and notes begin once more.
TEST_F(Outage, AnOrderNeverTakesTheNoteOfAnotherThatHadItsNumbersBefore) {
    const auto copyTables = [](const QString& from, const QString& to) {
        finishTables();
        for (const QString& name : files::list(from + "*.*", files::Entries::Files))
            ASSERT_TRUE(files::copyFile(from + name, to + name));
    };
    ASSERT_TRUE(files::makeFolder("C:\\COPIA"));
    copyTables(company.folder(), "C:\\COPIA\\");
    send(addOrder());
    collect();
    const QString lost = stored(1).campIDENFEPED;
    copyTables("C:\\COPIA\\", company.folder());

    Draft other;  // of the same value, and for the same customer
    other.order.campNOMENATPED = "OUTRA VENDA";
    ASSERT_EQ(addOrder(other), 1);
    send();
    EXPECT_THAT(collect(), Says("POR OUTRA NOTA FISCAL. Chave de acesso: " + lost));
    send();
    collect();
    EXPECT_EQ(notes(), "1|S|1|102");
    EXPECT_EQ(authority.authorised().size(), 2);

    // Nor is it cancelled with an order that was deleted before its answer.
    copyTables("C:\\COPIA\\", company.folder());
    addOrder(other);
    send();
    remove(1, {"AGUARDANDO APROVAÇÃO", "Nota fiscal No.: 101"});
    collect();
    EXPECT_EQ(authority.requests("event").size(), 0);
}

}  // namespace
