#include "order_forms/events/note_events.h"

#include "fiscal_books/books/month_book.h"
#include "framework/state/hooks.h"
#include "framework/tables/data_modules.h"
#include "orders/integration/hand_over.h"
#include "orders/integration/note_numbers.h"
#include "orders/order_tables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "orders/texts/text_lines.h"
#include "platform/ui/controls.h"
#include "support/nfe/issued_note.h"
#include "support/order_company.h"

namespace {

using testing::SizeIs;

struct NoteEvents : IssuedNote {
    const OpenTables tables{PEDIDOdeVENDAS_ARQUIVOS()};

    // Types the text and presses OK; a form that stays open after its messages is left.
    void fill(const char* form, const char* memo, const QString& text, const QStringList& refusals) {
        user.inForm(form, [=, this] {
            user.find<MemoEdit>(memo).setText(text);
            for (const QString& message : refusals) user.answer(message);
            user.press("BTNOK");
            if (!refusals.isEmpty()) user.press("BTNNAO");
        });
    }
    bool cancel(const QString& reason, const QStringList& refusals = {}) {
        fill("TFRMFATURPEDCANCELANFeM", "MEMDESCRCANPED", reason, refusals);
        if (refusals.isEmpty()) user.answer("Cancelamento concluído com Sucesso.");
        TmanFATURPED order = stored(1);
        return FATURPED_CANCELANFeM(order);
    }
    bool correct(const QString& text, const QStringList& refusals = {}) {
        fill("TFRMFATURPEDCARTACORRECAO", "MEMDESCRCCEPED", text, refusals);
        if (refusals.isEmpty()) user.answer("enviada com Sucesso.");
        return seekOrder(DMFATURA.TBFATURPED, 1) && FATURPED_CARTACORRECAO();
    }
    // In a state where that is still done.
    bool voidNumber(int order, const QStringList& refusals = {}) {
        znGERAL.vtSIGLAdaUFdaEMPRESA = "RJ";
        fill("TFRMFATURPEDINUTILIZANFeM", "MEMDESCRCANPED", "Numeração pulada por engano", refusals);
        if (refusals.isEmpty()) user.answer("Inutilização concluída com Sucesso.");
        return seekOrder(DMFATURA.TBFATURPED, order) && FATURPED_INUTILIZANFeM();
    }
    static QString letter() { return FATUROPE_LEITEM({1, opeCARTAdeCORRECAO}).join(""); }

    const QString silence = "";  // whatever the transport says of it
};

TEST_F(NoteEvents, ANoteIsCancelledHereOnlyOnceTheAuthorityHasAgreed) {
    EXPECT_FALSE(cancel(" ", {"NÃO FOI INFORMADO"}));
    EXPECT_FALSE(cancel("  12345678901234  ", {"PELO MENOS 15 CARACTERES"}));
    authority.next("event", {.status = 222});
    EXPECT_FALSE(cancel("123456789012345", {"Código: 222"}));
    EXPECT_EQ(stored(1).campSITUAPED, "S");
    EXPECT_EQ(Installation::count("CONTACOM"), 1);

    authority.next("event", {.status = 155});
    EXPECT_TRUE(cancel("123456789012345"));
    EXPECT_EQ(stored(1).campSITUAPED, "C");
    EXPECT_THAT(stored(1).campPROTNFECAN, SizeIs(15));
    EXPECT_EQ(Installation::count("CONTACOM"), 0);
    EXPECT_THAT(documents("procCancNFe"), SizeIs(1));
    EXPECT_TRUE(mail.content("mail").contains("NFeM-000101-procCancNFe-01-procEventoNFe.xml"));
}

TEST_F(NoteEvents, OnAStationThatWasOpenOverTheNightACancellationIsOfTheNewDay) {
    hooks.beginDay = [](const QDate& day) { znGERAL.DATADIA = day; };
    const QDate today = znGERAL.DATADIA;
    znGERAL.DATADIA = today.addDays(-1);
    znGERAL.followsComputer = true;
    user.answer("O dia mudou", "Sim");
    EXPECT_TRUE(cancel("Cliente desistiu da compra"));
    EXPECT_EQ(stored(1).campDATACANPED, today);
}

TEST_F(NoteEvents, WhoWorksInAnEarlierDaySendsCorrectionsAndCancellationsOfTheClocksDay) {
    znGERAL.DATADIA = znGERAL.DATADIA.addDays(-2);
    company.change("FATURPED", {{"DATCONTPED", znGERAL.DATADIA}});
    EXPECT_TRUE(correct("Onde se le Rua A leia-se Rua B"));
    EXPECT_TRUE(cancel("Cliente desistiu da compra"));
    EXPECT_EQ(stored(1).campDATACANPED, znGERAL.DATADIA);
}

TEST_F(NoteEvents, NotesOfTheCompanysFormerCnpjAreStillCorrectedAndCancelled) {
    company.change("EMPREINS", {{"CGCINS", "11222333000262"}});
    EXPECT_TRUE(correct("Onde se le Rua A leia-se Rua B"));
    EXPECT_TRUE(cancel("Cliente desistiu da compra"));
}

TEST_F(NoteEvents, ACancellationWhoseAnswerWasLostIsFoundRegistered) {
    authority.next("event", {.delivery = "lost"});
    EXPECT_FALSE(cancel("Cabo <5m> e outro\nerrados", {silence}));
    EXPECT_EQ(stored(1).campSITUAPED, "S");
    EXPECT_TRUE(cancel("Um motivo diferente"));
    EXPECT_EQ(stored(1).campSITUAPED, "C");
    EXPECT_EQ(FATUROPE_LEITEM({1, opeMOTIVOdoCANCELAMENTO}).join(""), "Cabo <5m> e outro errados");
    EXPECT_THAT(documents("procCancNFe"), SizeIs(1));
}

TEST_F(NoteEvents, APaperNoteNeedsNoAuthorityButADecisionOnItsQuote) {
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}});
    company.change("FATURPED", {{"ESPECIEPED", "NF"}, {"NUMCOTPED", 7}});
    user.inForm("TFRMFATURPEDCANCELANFeM", [&] {
        user.type("MEMDESCRCANPED", "Cliente desistiu da compra");
        user.answer("NÃO FOI DEFINIDO SE A COTAÇÃO");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "RADCANCELACOTACAO");
        user.choose("RADCANCELACOTACAO", "Cancela a cotação");
        user.answer("Cancelamento concluído");
        user.press("BTNOK");
    });
    TmanFATURPED order = stored(1);
    EXPECT_TRUE(FATURPED_CANCELANFeM(order));
    EXPECT_EQ(OrderCompany::rows("FATURPED", "SITUAPED PROTNFECAN"), "C|");
    EXPECT_EQ(OrderCompany::rows("FATURCTV", "SITUACTV"), "N");
    EXPECT_THAT(authority.requests("event"), SizeIs(0));
    EXPECT_EQ(mail.count(), 0);
}

// They would come in twice.
TEST_F(NoteEvents, ANoteWhoseGoodsComeBackWhileTheReasonIsTypedIsNotCancelled) {
    TmanFATURPED order = stored(1);
    user.inForm("TFRMFATURPEDCANCELANFeM", [&] {
        user.type("MEMDESCRCANPED", "Cliente desistiu da compra");
        Draft back;
        back.order.campFINANFEPED = "D";
        back.order.campTIPONFPED = "E";
        back.order.campNFREFEPED = 101;
        back.order.campDTREFEPED = znGERAL.DATADIA;
        const int number = addOrder(back);
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, number));
        company.change(DMFATURA.TBFATURPED, {{"SITUAPED", "S"}, {"DATCONTPED", znGERAL.DATADIA}});
        user.answer("JÁ FORAM DEVOLVIDAS COM O PEDIDO 2");
        user.press("BTNOK");
        user.press("BTNNAO");
    });
    EXPECT_FALSE(FATURPED_CANCELANFeM(order));
    EXPECT_THAT(authority.requests("event"), SizeIs(0));
}

TEST_F(NoteEvents, LettersAreNumberedAndKeepTheTextThatTheAuthorityHas) {
    const QString first =
        "Onde se le Rua XV de Novembro numero 10 leia-se Rua XV, numero 100";  // a line ends in a blank
    EXPECT_TRUE(correct(first));
    user.inForm("TFRMFATURPEDCARTACORRECAO", [&] {
        EXPECT_EQ(user.text("LBLNUMEVECCEP"), "2");
        EXPECT_EQ(user.text("MEMDESCRCCEPED"), first);
        user.press("BTNNAO");
    });
    EXPECT_FALSE(FATURPED_CARTACORRECAO());

    authority.next("event", {.delivery = "silence"});
    authority.next("event", {.delivery = "lost"});
    EXPECT_FALSE(correct("Esta nunca chegou la", {silence}));
    EXPECT_FALSE(correct("Esta foi registrada", {silence}));
    EXPECT_TRUE(correct("Esta chegou tarde"));
    EXPECT_TRUE(user.messages().last().contains("Esta foi registrada"));
    EXPECT_EQ(letter(), "Esta foi registrada");
    EXPECT_EQ(OrderCompany::rows("FATURPED", "NUMEVECCEP"), "2");
    EXPECT_THAT(documents("CCe"), SizeIs(2));
    EXPECT_EQ(mail.count(), 2);

    company.change("FATURPED", {{"NUMEVECCEP", 0}});
    EXPECT_FALSE(correct("Fora da sequencia", {"Esperado:1", "Código: 573"}));
    EXPECT_EQ(letter(), "Esta foi registrada");
}

TEST_F(NoteEvents, OnlyAnAuthorisedProductNoteIsCorrected) {
    const std::tuple<const char*, QVariant, const char*> cases[] = {
        {"CONTEUDPED", "S", "NÃO ESTÁ DISPONÍVEL"},
        {"SITUAPED", "N", "AINDA NÃO EMITIDA"},
        {"SITUAPED", "D", "JÁ ESTÁ CANCELADA"},
        {"DATCONTPED", znGERAL.DATADIA.addDays(1), "É ANTERIOR"},
        {"EMITENFPED", "M", "COM CONTRATO"}};
    for (const auto& [column, value, message] : cases) {
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1));
        const QVariant before = DMFATURA.TBFATURPED.value(column);
        company.change("FATURPED", {{column, value}});
        user.answer(message);
        EXPECT_FALSE(FATURPED_CARTACORRECAO());
        company.change("FATURPED", {{column, before}});
    }
}

TEST_F(NoteEvents, AVoidingWhoseAnswerWasLostIsFinishedInTheSeriesOfItsOrder) {
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}});
    const int order = addOrder();
    OrderCompany::change("FATURPED", {order},
                         {{"NUMNFPED", 101}, {"SERIEPED", "900"}, {"NUMCOTPED", 7}, {"RECNFEPED", "1"}});
    user.answer("AGUARDANDO APROVAÇÃO");
    znGERAL.vtSIGLAdaUFdaEMPRESA = "RJ";
    EXPECT_FALSE(FATURPED_INUTILIZANFeM());

    OrderCompany::change("FATURPED", {order}, {{"PROTNFEPED", "Lote_pendente"}});
    authority.next("voiding", {.delivery = "lost"});
    EXPECT_FALSE(voidNumber(order, {silence}));
    // Nobody may delete the order, or give the number to another one, while it is perhaps voided.
    user.answer("ESTÁ SENDO INUTILIZADO");
    EXPECT_FALSE(allOrNothing([&] { return giveUpNoteNumber(stored(order)); }));
    EXPECT_TRUE(voidNumber(order));
    EXPECT_EQ(OrderCompany::rows("FATURPED", "SITUAPED NUMNFPED"), "S|101;I|101");
    EXPECT_THAT(stored(order).campPROTNFECAN, SizeIs(15));
    EXPECT_EQ(OrderCompany::rows("FATURCTV", "SITUACTV"), "A") << "another order may be typed for the quote";
    EXPECT_THAT(documents("InutilizaProc"), SizeIs(1));

    EXPECT_FALSE(voidNumber(1, {"Código: 241"}));  // it has a note
}

TEST_F(NoteEvents, WhereNumbersAreNoLongerVoidedTheFormSaysWhatToDo) {
    const int order = addOrder();
    OrderCompany::change("FATURPED", {order}, {{"NUMNFPED", 102}});
    znGERAL.DATADIA = QDate(2026, 11, 11);
    user.answer("a próxima nota utilizará o número");
    EXPECT_FALSE(FATURPED_INUTILIZANFeM());
}

TEST_F(NoteEvents, ANoteWhoseReceivableIsPaidMeanwhileIsNotCancelled) {
    user.inForm("TFRMFATURPEDCANCELANFeM", [&] {
        user.type("MEMDESCRCANPED", "Cliente desistiu da compra");
        company.change("CONTACOM", {{"SITUACOM", "T"}});
        user.answer("COMPROMISSO JÁ BAIXADO");
        user.press("BTNOK");
        user.press("BTNNAO");
    });
    TmanFATURPED order = stored(1);
    EXPECT_FALSE(FATURPED_CANCELANFeM(order));
    EXPECT_THAT(authority.requests("event"), SizeIs(0));
}

TEST_F(NoteEvents, TheFiscalBooksFollow) {
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVRON" + znGERAL.DATADIA.toString("MM"), "LIVROMER", "LIVROOBS", "CONTAAFI"});
    ASSERT_TRUE(GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(stored(1)));
    const int order = addOrder();
    OrderCompany::change("FATURPED", {order}, {{"NUMNFPED", 102}, {"DATCONTPED", znGERAL.DATADIA}});
    EXPECT_TRUE(correct("Onde se le 10 leia-se 100"));
    EXPECT_TRUE(cancel("Cliente desistiu da compra"));
    EXPECT_TRUE(voidNumber(order));
    const TabrfecLIVRODOC book(znGERAL.DATADIA.month());
    QStringList documents;
    Table& table = DMLIVROS.TBLIVRODOC;
    for (bool found = table.first(); found; found = table.next())
        documents << table.text("SITUADOC") + QString::number(table.integer("NUMEVECCED"));
    EXPECT_THAT(documents, testing::UnorderedElementsAre("C1", "I0"));
}

}  // namespace
