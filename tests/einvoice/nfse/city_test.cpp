// Service orders on their way to the cities and back, through the windows.
#include <gmock/gmock.h>

#include <QDeadlineTimer>
#include <QScopedValueRollback>

#include "documents/services/service_issue.h"
#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/engine/service_addresses.h"
#include "einvoice/nfse/city_runs.h"
#include "einvoice/nfse/provider_operations.h"
#include "einvoice/nfse/requests.h"
#include "fiscal_books/books/month_book.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "nfe_model/xml_store.h"
#include "order_forms/finding/order_actions.h"
#include "order_forms/finding/order_grids.h"
#include "order_forms/typing/order_entry.h"
#include "orders/integration/cancellation.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_save.h"
#include "platform/files/file_operations.h"
#include "platform/files/station_lock.h"
#include "platform/tables/change_group.h"
#include "support/backup_windows.h"
#include "support/listings.h"
#include "support/nfe/tax_authority.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

namespace {

struct City {
    const char *provider, *ibgeCode, *activity;
    bool issuesAtOnce;
};
constexpr City kGinfes{"Ginfes", "3548708", "14.01/140101", false},
    kRio{"Rio", "3304557", "14.01/140101", false}, kFiorilli{"Fiorilli", "3532009", "14.01/1", true},
    kDsf{"Dsf", "3509502", "9511-8/00-00", true}, kSaoPaulo{"SaoPaulo", "3550308", "07498", true};
const QString kPassword = "s3nh@ <&>";

// Sees what is on the disk while a message stands on the screen: all that others would find of a station
// that dies there.
struct WatchingUser : TestUser {
    using TestUser::answer;
    int answer(QDialog& dialog) override {
        if (watch) watch();
        return TestUser::answer(dialog);
    }
    std::function<void()> watch;
};

class CityTest : public testing::Test, public OrderCompany {
  protected:
    void settleIn(const City& city) {
        znGERAL.KNFEsAMBIENTE = "P";
        znGERAL.KRAZAOSOCIAL = "EMPRESA AÇÃO LTDA";
        Installation::change(
            "EMPREINS",
            {{"CCMINS", "12345678"}, {"NUMRPSEMP", 122}, {"NUMLOTRPSI", 6}, {"TELEMPINS", "(13) 3222-1000"}});
        Installation::add("CONTAMUN", {{"CIDADEMUN", "SANTOS"},
                                       {"ESTADOMUN", "SP"},
                                       {"CODZUNOMUN", "SEDE"},
                                       {"CODIBGEMUN", city.ibgeCode},
                                       {"FLAG_MUN", "6291"}});
        znGERAL.vtCODIGOdoIBGEdaEMPRESA = city.ibgeCode;
        znGERAL.vtCODIGO_ZUNOdaEMPRESA = "SEDE";
        znGERAL.vtCODIGO_SIAFdaEMPRESA = "6291";
        change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"FLAG_MUN", "7107"}});
        change("LIVROSER", {"1401"}, {{"CODATIVSMU", city.activity}});
        TiniTRATA(iniFATURAINI).GRAVACAO_INI("NFELETRONICA", "CODIGUSUARIOPM", "empresa");
        TiniTRATA(iniFATURAINI).GRAVACAO_INI("NFELETRONICA", "SENHAUSUARIOPM", kPassword);
    }

    static TmanFATURPED issuedRps(double value, int number) {
        TmanFATURPED order = issued(saved(serviceOrder(value)), number);
        change("FATURPED", {order.campNUMEROPED}, {{"GRANFEPED", "N"}});
        return loaded(order.campNUMEROPED);
    }

    // The listing, with single blanks.
    QString listingOf(void (*run)(), const std::function<void()>& answers) {
        return printedOnce(user, run, answers).join('\n').simplified();
    }
    void choose(const std::function<void()>& typing = [] {}) {
        user.inForm("TFRMAEXREMESSAXMLSERVICO", [this, typing] {
            typing();
            user.press("BTNOK");
        });
    }
    QString send(const std::function<void()>& typing = [] {}) {
        return listingOf(AEX_REMESSAXMLSERVICO, [&] { choose(typing); });
    }
    // No answer arrives.
    QString sendInVain() {
        return listingOf(AEX_REMESSAXMLSERVICO, [&] {
            choose();
            user.answer("WEB SERVICE NÃO RESPONDEU");
        });
    }
    // In the window over the orders.
    void inOrders(const std::function<void()>& work) {
        user.inForm("TFRMFATURPEDMANUT", [this, work] {
            work();
            user.press("BTNSAIDA");
        });
        FATURPED_MANUT();
    }
    // The note that the selected order has at the city.
    void typeNfse(const char* number, const char* code, const char* question, const char* day = "") {
        user.inForm("TFRMFATURPEDINFORMANFeS", [=, this] {
            user.type("TXTNUMNFEPED", number);
            user.type("TXTCODVERNFEP", code);
            if (*day) user.type("TXTDATEMINFE", day);
            user.answer(question, "Sim");
            user.press("BTNOK");
        });
        user.press("BTNINFORMANFES");
    }

    QString fetch() {
        return listingOf(AEX_RETORNOXMLSERVICO, [] {});
    }

    void askToCancel() {
        user.answer("IRREVERSIVEL", "Sim");
        user.inForm("TFRMFATURPEDCANCELANFeS", [&] {
            user.type("MEMDESCRCANPED", QString("SERVIÇO NÃO FOI PRESTADO. ").repeated(4));
            user.press("BTNOK");
        });
    }
    static bool cancel(int order, TcadARQUIVO table = cadFATURPED) {
        return seekOrder(tableOfOrders(table), order) && FATURPED_CANCELAMENTO(table);
    }

    QString sent(const char* element) {
        return ProviderAnswer(authority.requests("nfse").last()).value(element);
    }
    static QString states() { return rows("FATURPED", "NUMNFPED GRANFEPED NUMNFEPED CODVERNFEP"); }
    static QString counters() { return rows("EMPREINS", "NUMRPSEMP NUMLOTRPSI"); }

    TaxAuthority authority;
    WatchingUser user;
};

#define EXPECT_HAS(text, part) EXPECT_THAT((text).toStdString(), testing::HasSubstr(part))

class EachCity : public CityTest, public testing::WithParamInterface<City> {
    void SetUp() override { settleIn(GetParam()); }
};
INSTANTIATE_TEST_SUITE_P(Providers, EachCity, testing::Values(kGinfes, kRio, kFiorilli, kDsf, kSaoPaulo),
                         [](const auto& info) { return info.param.provider; });

TEST_P(EachCity, TakesAnRpsOnceWhateverItsCustomerLacks) {
    TmanFATURPED withheld = serviceOrder(6000.19);
    withheld.KTBOBSPEDFISCO = {"P&D <OBRA> ]]>"};
    saved(withheld);
    TmanFATURPED other = serviceOrder(19.99);
    other.campCODCLIPED = "C2";
    saved(other);
    change(
        "CONTACLI", {"C1"},
        {{"CCMCLI", "8.765.432-1"}, {"TELEFOCLI", "(11) 98888-7777"}, {"ENDERECLI", "ENTRONCAMENTO NORTE"}});
    change("CONTACLI", {"C2"},
           {{"CGCCLI", "ISENTO"}, {"INSCRCLI", "ISENTO"}, {"EMAILCLI", ""}, {"CEPCLI", ""}});
    change("CONTAMUN", {"CURITIBA", "PR"}, {{"FLAG_MUN", "7535"}});

    const QString listing = send();
    EXPECT_HAS(listing, "19,99 19,99 Considerado");
    EXPECT_EQ(listing.contains("NFS-e 501 emitida. Código de verificação: CODE0501"),
              GetParam().issuesAtOnce);
    EXPECT_EQ(states(),
              GetParam().issuesAtOnce ? "123|S|501|CODE0501;124|S|502|CODE0502" : "123|S|0|;124|S|0|");
    EXPECT_EQ(counters(), "124|8");
    EXPECT_FALSE(loaded(2).campRECNFEPED.isEmpty());
    EXPECT_HAS(send(),
               GetParam().issuesAtOnce ? "confirmados.......: 2 [Falta emitir" : "aguardando retorno..: 2");
    EXPECT_EQ(authority.requests("nfse").size(), 2);
}

TEST_P(EachCity, TaxesAtTheSeatWhatItsCustomersCityDoesNotTax) {
    const QMap<QString, std::array<const char*, 3>> elements = {
        {kGinfes.provider, {"NaturezaOperacao", "1", "2"}},
        {kRio.provider, {"NaturezaOperacao", "1", "2"}},
        {kFiorilli.provider, {"MunicipioIncidencia", "3532009", "4106902"}},
        {kDsf.provider, {"Tributacao", "T", "N"}},
        {kSaoPaulo.provider, {"TributacaoRPS", "T", "F"}}};
    const auto [element, atSeat, elsewhere] = elements[GetParam().provider];
    znGERAL.KISTEMNFdePRODUTO = false;
    change("CONTAMUN", {"CURITIBA", "PR"}, {{"FLAG_MUN", "7535"}});
    for (const auto& [item, expected] : {std::pair{"17.19", atSeat}, {"07.10", elsewhere}}) {
        change("LIVROSER", {"1401"}, {{"CODSERFED", item}});
        user.inForm("TFRMPEDINCALTSERVICOS", [&] {
            user.type("TXTCODCLIPED", "C2");
            user.type("TXTCODTCPPED", "1X");
            user.type("TXTCODSERPED", "1401");
            user.type("TXTNOMENATPED", "SERVIÇOS DO MÊS");
            user.inForm("TFRMPEDDIGSERVICO", [&] {
                user.type("TXTQTDITEPEM", "1");
                user.type("TXTCUSDIGPEM", "870");
                user.type("GRDDESCRSER", "SERVIÇOS DO MÊS");
                user.press("BTNSEROK");
                user.press("BTNSAIDA");
            });
            user.press("BTNSERVICOS");
            EXPECT_EQ(user.text("TXTMUNPREPED"), "CURIT");
            user.press("BTNOK");
        });
        EXPECT_TRUE(OrderEntry().FATURPED_INCALT(fmINCLUSAO));
        send();
        EXPECT_EQ(sent(element), expected) << item;
    }
}

// Hours that were not served come off the bill, and a customer may have a guard at each of many doors.
TEST_P(EachCity, TakesANoteWithADeductionAndOneWithManyServices) {
    TmanFATURPED deduction = serviceOrder(870), many = serviceOrder(10);
    for (int number = 2; number <= 26; ++number) {
        many.KTBPEDSERVICOS << many.KTBPEDSERVICOS[0];
        many.KTBPEDSERVICOS.last().PEM_CODMATPEM = QString::number(number).rightJustified(10);
    }
    deduction.KTBPEDSERVICOS << deduction.KTBPEDSERVICOS[0];
    deduction.KTBPEDSERVICOS[1].PEM_CODMATPEM = QString("2").rightJustified(10);
    deduction.KTBPEDSERVICOS[1].PEM_CUSDIGPEM = -166.67;
    saved(deduction);
    saved(many);
    const QString listing = send();
    for (const char* line : {"703,33 703,33 Considerado", "260,00 260,00 Considerado"})
        EXPECT_HAS(listing, line);
}

TEST_P(EachCity, ARefusedRpsGoesAgainUnderItsNumber) {
    saved(serviceOrder(100));
    saved(serviceOrder(200));
    authority.next("nfse", {.status = 207});
    EXPECT_HAS(send(), "207 - Recusado por A & B");
    EXPECT_EQ(loaded(1).campRECNFEPED, "");
    EXPECT_EQ(loaded(2).campNUMNFPED, 124);

    EXPECT_HAS(send(), "100,00 100,00 Considerado");
    EXPECT_EQ(loaded(1).campNUMNFPED, 123);
    EXPECT_EQ(counters(), "124|9");
}

// Its tax belongs to the month of the day that the city has.
TEST_P(EachCity, AnRpsKeepsItsDayWhileTheCityMayHaveIt) {
    for (const auto& [answer, day] :
         {std::pair{TaxAuthority::Behaviour{.status = 207}, 6}, {{.delivery = "lost"}, 5}}) {
        znGERAL.DATADIA = QDate(2026, 3, 5);
        const int number = saved(serviceOrder(100)).campNUMEROPED;
        authority.next("nfse", answer);
        answer.status ? send() : sendInVain();
        znGERAL.DATADIA = QDate(2026, 3, 6);
        EXPECT_EQ(issueDayOf(loaded(number)).day(), day);
        EXPECT_HAS(send(), day == 5 ? "C1 05/03/2026" : "C1 06/03/2026");
        EXPECT_EQ(loaded(number).campDATCONTPED.day(), day);
    }
}

TEST_P(EachCity, AnRpsThatNeverArrivedLeavesUnderANewDayWhereItsFirstOneIsRefused) {
    const bool makesItAnew = GetParam().ibgeCode == kSaoPaulo.ibgeCode;
    for (const auto& [delivery, day] : {std::pair{"silence", 6}, {"lost", makesItAnew ? 6 : 5}}) {
        znGERAL.DATADIA = QDate(2026, 3, 5);
        const int number = saved(serviceOrder(100)).campNUMEROPED;
        authority.next("nfse", {.delivery = delivery});
        sendInVain();
        znGERAL.DATADIA = QDate(2026, 3, 6);
        authority.next("nfse", {.status = 207});
        send();
        EXPECT_EQ(sent("DataEmissao|DataEmissaoRPS").left(10), "2026-03-06");
        EXPECT_EQ(loaded(number).campDATCONTPED.day(), day) << delivery;
    }
    EXPECT_EQ(authority.validNfse().size(), 2);
}

TEST_P(EachCity, ANoteWhoseAnswerWasLostIsTypedInAndCancelled) {
    issuedRps(1500, 40);
    QString onDisk;
    authority.next("nfse", {.delivery = "lost"});
    user.watch = [&] { onDisk = rows("FATURPED", "NUMNFPED GRANFEPED RECNFEPED"); };
    EXPECT_HAS(sendInVain(), "botão \"NFS-e\"");
    user.watch = {};
    EXPECT_EQ(onDisk, "40|S|WEB_ERRO-0000001");
    const QString again = send();
    if (GetParam().ibgeCode == kSaoPaulo.ibgeCode) {  // which makes the note anew
        EXPECT_EQ(states(), "40|S|502|CODE0502");
        EXPECT_EQ(authority.validNfse(), QStringList("502"));
        return;
    }
    // Refused as a second one, which says nothing about the first.
    for (const char* line : {"10 - RPS já informado.", "PODE TER RECEBIDO O RPS"}) EXPECT_HAS(again, line);

    inOrders([&] { typeNfse("501", "CODE0501", "Confira os dados"); });
    EXPECT_EQ(states(), "40|S|501|CODE0501");
    EXPECT_EQ(rows("CONTACOM", "NUMNFECOM"), "501");
    EXPECT_HAS(send(), "com RPS selecionados: 0");
    inOrders([&] {
        askToCancel();
        user.answer("Cancelamento concluído com Sucesso.");
        user.press("BTNNFCANCELA");
    });
    EXPECT_EQ(loaded(1).campSITUAPED, "C");
}

TEST_P(EachCity, ACityThatIsDownPutsOnlyAFewNotesInDoubt) {
    for (int order = 1; order <= 5; ++order) saved(serviceOrder(100));
    authority.next("nfse", {.delivery = "html", .times = 9});
    EXPECT_HAS(send(), "REPITA A REMESSA MAIS TARDE");
    EXPECT_EQ(rows("FATURPED", "GRANFEPED"), "S;S;S;A;A");
    authority.forget();
    // It drops these three again.
    authority.next("nfse", {.times = 2});
    authority.next("nfse", {.delivery = "html", .times = 3});
    send();
    EXPECT_THAT(rows("FATURPED", "RECNFEPED").toStdString(),
                testing::AllOf(testing::HasSubstr("WEB_ERRO-0000003"),
                               testing::Not(testing::HasSubstr("WEB_ERRO-0000004"))));
    send();
    EXPECT_EQ(authority.validNfse().size(), 5);
    if (GetParam().ibgeCode != kGinfes.ibgeCode) return;
    authority.next("nfse", {.delivery = "silence", .times = 9});
    const auto dismiss = [&] {
        for (int message = 0; message < 3; ++message) user.answer("WEB SERVICE NÃO RESPONDEU");
    };
    EXPECT_HAS(listingOf(AEX_RETORNOXMLSERVICO, dismiss), "REPITA A CONSULTA MAIS TARDE");
}

TEST_F(CityTest, AnRpsOfAFormerRegimeDoesNotLeaveUnderANewDay) {
    settleIn(kFiorilli);
    saved(serviceOrder(100));
    authority.next("nfse", {.delivery = "silence"});
    sendInVain();
    znGERAL.DATADIA = QDate(2026, 3, 6);
    znGERAL.TIPOEMPSIM = znGERAL.isInSimples() ? "N" : "S";
    authority.next("nfse", {.status = 207});
    send();
    EXPECT_EQ(authority.validNfse().size(), 0);
}

TEST_F(CityTest, ATypedNoteIsIssuedUnderItsDayAlsoWhenThatWasMistypedFirst) {
    settleIn(kFiorilli);
    for (const int day : {5, 6}) {
        znGERAL.DATADIA = QDate(2026, 3, day);
        if (day == 5) saved(serviceOrder(100));
        authority.next("nfse", {.delivery = "silence"});
        sendInVain();
    }
    change("FATURPED", {1}, {{"DATCONTPED", znGERAL.DATADIA}});  // it left under the new day
    for (const auto& [typed, day] : {std::pair{"05022026", QDate(2026, 2, 5)}, {"05032026", {2026, 3, 5}}}) {
        inOrders([&] { typeNfse("501", "CODE0501", "Confira os dados", typed); });
        EXPECT_EQ(issueDayOf(loaded(1)), day);
    }
}

// After another program, whose last number nobody has told this one.
TEST_P(EachCity, AnRpsNumberThatTheCityHasIsGivenUpByAnOrderThatWasNeverSent) {
    if (GetParam().ibgeCode == kSaoPaulo.ibgeCode) return;  // which refuses none
    saved(serviceOrder(100));
    send();
    change("FATURPED", {1}, {{"NUMNFPED", 0}, {"SITUAPED", "C"}});
    Installation::change("EMPREINS", {{"NUMRPSEMP", 122}});
    saved(serviceOrder(200));
    EXPECT_HAS(send(), "outro número na próxima remessa");
    EXPECT_EQ(loaded(2).campNUMNFPED, 0);
    EXPECT_HAS(send(), "200,00 200,00 Considerado");
    EXPECT_EQ(loaded(2).campNUMNFPED, 124);
}

TEST_P(EachCity, ACounterThatWasSetBackGivesNoOtherOrdersNumber) {
    saved(serviceOrder(100));
    send();
    Installation::change("EMPREINS", {{"NUMRPSEMP", 122}});
    saved(serviceOrder(200));
    EXPECT_HAS(send(), "200,00 200,00 Considerado");
    EXPECT_EQ(loaded(2).campNUMNFPED, 124);
    EXPECT_EQ(authority.validNfse().size(), 2);
}

TEST_P(EachCity, ARestoreNeitherCancelsNorRepeatsANote) {
    saved(serviceOrder(100));
    backUp(user);
    company.open();
    send();
    saved(serviceOrder(200));
    send();
    restoreBackup(
        user, "aguardam o Retorno: 1\nNotas enviadas depois do Backup, cujos pedidos se perderam: RPS 124");
    company.open();
    saved(serviceOrder(300));
    send();
    EXPECT_EQ(loaded(1).campNUMNFPED, 123);
    EXPECT_EQ(loaded(3).campNUMNFPED, 125);
    EXPECT_EQ(authority.validNfse().size(), 3);
}

TEST_F(CityTest, ARestoreNamesTheNotesThatWereCancelledSince) {
    settleIn(kFiorilli);
    issuedRps(1500, 40);
    send();
    backUp(user);
    company.open();
    askToCancel();
    user.answer("Cancelamento concluído");
    EXPECT_TRUE(cancel(1));
    restoreBackup(user, "que devem ser canceladas outra vez: NFS-e 501");
}

TEST_P(EachCity, OnlyItsOwnWordCancelsANote) {
    issuedRps(1500, 40);
    send();
    if (!GetParam().issuesAtOnce) change("FATURPED", {1}, {{"NUMNFEPED", 501}, {"CODVERNFEP", "CODE0501"}});
    const bool isAsked = GetParam().ibgeCode != kSaoPaulo.ibgeCode;
    if (isAsked) {
        for (const TaxAuthority::Behaviour& refusal :
             {TaxAuthority::Behaviour{.delivery = "html"}, {.status = 207}}) {
            authority.next("nfse", refusal);
            askToCancel();
            user.answer(refusal.status ? "Recusado por A & B" : "NÃO CONFIRMOU");
            user.answer("ALGUMA IRREGULARIDADE", "Não");
            EXPECT_FALSE(cancel(1));
        }
    }
    EXPECT_EQ(rows("CONTACOM", "NUMNFECOM"), GetParam().issuesAtOnce ? "501" : "0");

    askToCancel();
    if (!isAsked) user.answer("ALGUMA IRREGULARIDADE", "Sim");
    user.answer(isAsked ? "Sucesso." : "CANCELE-A TAMBÉM NO SITE DA PREFEITURA.");
    EXPECT_TRUE(cancel(1));
    EXPECT_EQ(loaded(1).campSITUAPED, "C");
    EXPECT_EQ(Installation::count("CONTACOM"), 0);
}

// One code of the city may stand for several services of the company, each with an activity and a rate of its own.
TEST_F(CityTest, AContractsNoteHasTheActivityOfItsOwnService) {
    settleIn(kSaoPaulo);
    change("LIVROSER", {"1401"}, {{"FLAG_SMU", "  N"}});  // all others are exempt
    for (const auto& [service, activity, rate] :
         {std::tuple{"", "01234", 3}, {"SUP", "02919", 2}, {"DEV", "02684", 5}, {"OLD", "", 4}}) {
        if (*service) company.add("FATURTSE", {{"CODSERCON", service}, {"CODSERTSE", "1401"}});
        company.add("LIVROSER", {{"CODSERSMU", "1401"},
                                 {"CODMUNSMU", "SEDE"},
                                 {"CODFATSMU", service},
                                 {"ALIQISSSMU", rate},
                                 {"CODATIVSMU", activity}});
    }
    for (const auto& [service, expected] : {std::pair{"DEV", "0.0500 02684"}, {"OLD", "0.0400 01234"}}) {
        TmanFATURPED order = serviceOrder(1000);
        order.KTBPEDSERVICOS[0].PEM_CODMATPEM = QString("001-") + service;
        saved(order);
        send();
        EXPECT_EQ(sent("AliquotaServicos") + ' ' + sent("CodigoServico"), expected);
    }
}

TEST_F(CityTest, AnRpsHasWhatIsWithheldWhenItLeavesAndKeepsIt) {
    settleIn(kSaoPaulo);
    const TmanFATURPED deleted = saved(serviceOrder(3000)), order = saved(serviceOrder(4500));
    ASSERT_TRUE(deleteOpenOrder(deleted));
    EXPECT_HAS(send(), "4.500,00 4.500,00 Considerado");
    EXPECT_HAS(sent("Discriminacao"), "VALOR LIQUIDO: R$ 4.500,00");
    saved(serviceOrder(3000));
    EXPECT_HAS(send(), "3.000,00 2.651,25 Considerado");
    TmanFATURPED note = loaded(order.campNUMEROPED);
    ASSERT_TRUE(issueServiceOrder(note));
    EXPECT_EQ(note.campVALLIQPED, 4500);
}

// Or the station dies in that moment.
TEST_F(CityTest, ANoteThatCouldNotBeStoredIsToldWithTheNextSending) {
    settleIn(kFiorilli);
    issuedRps(1500, 40);
    {
        Installation::Station other([&](Installation::Station& station) {
            company.open({"CONTACLI"});
            const ChangeGroup group;
            EXPECT_TRUE(holdRecord(DMCONTAS.TBCONTACLI));
            station.stay();
        });
        const QScopedValueRollback pause(KPAUSAdoLOCK_REG, 1);
        const auto answers = [&] {
            choose();
            user.answer("EM USO EM OUTRO EQUIPAMENTO");
        };
        EXPECT_HAS(listingOf(AEX_REMESSAXMLSERVICO, answers), "PEDIDO DE VENDA NÃO FOI ATUALIZADO");
    }
    EXPECT_HAS(send(), "PODE TER RECEBIDO O RPS");
}

TEST_F(CityTest, ARefusedServiceThatIsCorrectedIntoARentalIsNotSentAgain) {
    settleIn(kFiorilli);
    saved(serviceOrder(1500));
    authority.next("nfse", {.status = 207});
    send();
    EXPECT_EQ(states(), "123|S|0|");
    TmanFATURPED order = loaded(1);
    order.campTIPOSERPED = "L";
    user.answer("SE ELA FOR EMITIDA", "Sim");
    saved(order);
    EXPECT_EQ(states(), "0|A|0|");
    EXPECT_HAS(send(), "PEDIDO PARA EMISSÃO DE RECIBO");
    EXPECT_EQ(authority.requests("nfse").size(), 1);
}

// No city takes a note over nothing.
TEST_F(CityTest, AMonthThatIsFreeIsNotSent) {
    settleIn(kFiorilli);
    TmanFATURPED free = serviceOrder(50);
    free.KTBPEDSERVICOS << free.KTBPEDSERVICOS[0];
    free.KTBPEDSERVICOS[1].PEM_CODMATPEM = QString("2").rightJustified(10);
    free.KTBPEDSERVICOS[1].PEM_CUSDIGPEM = -50;
    saved(free);
    EXPECT_HAS(send(), "PEDIDO PARA EMISSÃO DE RECIBO");
    EXPECT_TRUE(authority.requests("nfse").isEmpty());
}

TEST_F(CityTest, ATitleThatIsPaidDuringTheQuestionKeepsItsNote) {
    settleIn(kFiorilli);
    issuedRps(1500, 40);
    send();
    authority.next("nfse", {.status = 207});
    askToCancel();
    user.watch = [&] {
        if (user.messages().filter("Recusado").isEmpty()) return;
        Installation::change("CONTACOM", {{"SITUACOM", "T"}});
    };
    user.answer("Recusado por A & B");
    user.answer("ALGUMA IRREGULARIDADE", "Sim");
    user.answer("COMPROMISSO JÁ BAIXADO");
    EXPECT_FALSE(cancel(1));
    EXPECT_EQ(Installation::count("CONTACOM"), 1);
}

TEST_F(CityTest, AnRpsThatLeavesWhileItsCancellationIsTypedIsCancelledWithTheCity) {
    settleIn(kFiorilli);
    issuedRps(1500, 40);
    user.answer("IRREVERSIVEL", "Sim");
    user.inForm("TFRMFATURPEDCANCELANFeM", [&] {
        change("FATURPED", {1}, {{"GRANFEPED", "S"}, {"RECNFEPED", "P501"}});
        user.type("MEMDESCRCANPED", "SERVIÇO NÃO FOI PRESTADO");
        user.press("BTNOK");
    });
    user.answer("ENVIADO PARA A PREFEITURA POR OUTRA ESTAÇÃO");
    EXPECT_FALSE(cancel(1));
    EXPECT_EQ(loaded(1).campSITUAPED, "S");
}

TEST_F(CityTest, ANoteThatWasReplacedAndCancelledAtTheCitysSiteIsSoHere) {
    settleIn(kFiorilli);
    for (const double value : {100, 200}) saved(serviceOrder(value));
    send();
    inOrders([&] {
        user.type("TXTNUMEROPEDALT", "1");
        typeNfse("503", "CODE0503", "SÓ INFORME OUTRA SE ELA FOI SUBSTITUÍDA");
    });
    EXPECT_EQ(states(), "123|S|503|CODE0503;124|S|502|CODE0502");

    authority.next("nfse", {.delivery = "lost"});
    askToCancel();
    user.answer("WEB SERVICE NÃO RESPONDEU");
    user.answer("ALGUMA IRREGULARIDADE", "Não");
    EXPECT_FALSE(cancel(2));
    askToCancel();
    user.answer("JÁ ESTAVA CANCELADA NA PREFEITURA");
    user.answer("Cancelamento concluído com Sucesso.");
    EXPECT_TRUE(cancel(2));
}

TEST_F(CityTest, ANoteOfTheHistoryIsCancelledThereToo) {
    settleIn(kFiorilli);
    issuedRps(1500, 40);
    send();
    moveToHistory(1);
    askToCancel();
    user.answer("Cancelamento concluído");
    EXPECT_TRUE(cancel(1, cadFATURHPE));
    EXPECT_EQ(sent("Numero"), "501");
    EXPECT_EQ(rows("FATURHPE", "SITUAPED"), "C");
}

TEST_F(CityTest, ANumberThatBeginsWithItsYearIsStoredAndCancelledWhole) {
    settleIn(kFiorilli);
    TmanFATURPED order = issuedRps(1500, 40);
    send();
    const ProviderAnswer answer("<Numero>202600000000012</Numero><CodigoVerificacao>A1</CodigoVerificacao>");
    ASSERT_EQ(storeNfse(order, answer.nfse("Numero", "DataEmissao").value()), NfseStorage::Stored);
    EXPECT_EQ(rows("FATURPED", "NUMNFEPED PROTNFEPED"), "12|202600000000012");

    askToCancel();
    user.answer("Recusado por A & B");
    user.answer("ALGUMA IRREGULARIDADE", "Não");
    EXPECT_FALSE(cancel(1));
    EXPECT_EQ(sent("Numero"), "202600000000012");
}

TEST_F(CityTest, CampinasIsSentNoMunicipalityWithoutItsCode) {
    settleIn(kDsf);
    TmanFATURPED order = serviceOrder(100);
    order.campCODCLIPED = "C2";
    order.campMUNPREPED = "CURIT";
    saved(order);
    EXPECT_HAS(send(), "CÓDIGO DO SIAFI PARA O MUNICÍPIO: CURITIBA / PR");
    EXPECT_THAT(authority.requests("nfse"), testing::IsEmpty());
    change("CONTAMUN", {"CURITIBA", "PR"}, {{"FLAG_MUN", "7535"}});
    EXPECT_HAS(send(), "100,00 100,00 Considerado");
}

TEST_F(CityTest, SelectsAndEstimatesWithoutAChange) {
    settleIn(kGinfes);
    Installation::add("LIVROSER", {{"CODSERSMU", "0107"}});
    change("CONTACLI", {"C2"}, {{"CIDADECLI", "ATLÂNTIDA"}});
    const QList<Installation::Values> oddities = {{},
                                                  {{"SITUAPED", "S"}, {"GRANFEPED", "N"}},
                                                  {{"GRANFEPED", "S"}, {"RECNFEPED", "P1"}},
                                                  {{"SITUAPED", "S"}, {"GRANFEPED", "S"}, {"ARQRPSPED", 3}},
                                                  {{"SITUAPED", "S"}},  // a receipt
                                                  {{"EMITENFPED", "N"}},
                                                  {{"SITUAPED", "C"}},
                                                  {{"CONTEUDPED", "M"}},
                                                  {{"CODDESPED", "F"}},
                                                  {{"VALISSCPED", 9}},  // the rate was another one
                                                  {{"TIPOSERPED", "L"}},
                                                  {{"CODCLIPED", "C9"}},
                                                  {{"CODCLIPED", "C2"}},
                                                  {{"CODSERPED", "0107"}}};
    const Installation::Values issuedToday{{"DATCONTPED", znGERAL.DATADIA}};
    for (const Installation::Values& oddity : oddities)
        change("FATURPED", {saved(serviceOrder(100)).campNUMEROPED}, issuedToday + oddity);
    const QString before = states();

    const auto estimate = [&] { choose([&] { user.press("CHKFAZESTIMATIVA"); }); };
    const QString listing =
        printed(user, AEX_REMESSAXMLSERVICO, "rps_sending_run", estimate).join('\n').simplified();
    for (const char* line : {"Cliente: C2 / ATLÂNTIDA / PR", "Serviço Municipal: 0107",
                             "Não Considerados....: 12", "Já Emitidos.............: 2",
                             "aguardando retorno..: 2", "com RPS selecionados: 2", "(R$)...: 200,00"})
        EXPECT_HAS(listing, line);
    EXPECT_EQ(states(), before);
    EXPECT_EQ(counters(), "122|6");
    EXPECT_THAT(authority.requests("nfse"), testing::IsEmpty());

    send([&] { user.type("TXTNUMEROPEDINI", "3"); });  // by its number it goes again
    EXPECT_EQ(rows("FATURPED", "RECNFEPED"), ";;P501;;;;;;;;;;;");
}

TEST_F(CityTest, TheYearlyCorrectionIsToldInTheFirstRpsThatIsTaken) {
    settleIn(kSaoPaulo);
    TiniTRATA(iniFATURAINI).GRAVACAO_INI("DADOSDAIMPLANTACAO", "AVISOCORRECAO", "S");
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", QString(16, ' ') + "S"}});
    for (const double value : {100, 200, 300}) saved(serviceOrder(value));
    authority.next("nfse", {.status = 207});
    send();
    QStringList told;
    for (const QString& request : authority.requests("nfse")) told << (request.contains("anual") ? "S" : "N");
    EXPECT_EQ(told.join(""), "SSN");
}

TEST_F(CityTest, ManyServicesLeaveRoomForWhatIsDue) {
    settleIn(kSaoPaulo);
    TmanFATURPED order = serviceOrder(100);
    for (int number = 2; number <= 100; ++number) {
        order.KTBPEDSERVICOS << order.KTBPEDSERVICOS[0];
        order.KTBPEDSERVICOS.last().PEM_CODMATPEM = QString::number(number).rightJustified(10);
    }
    order.KTBOBSPEDFISCO = QStringList(99, "SERVIÇOS PRESTADOS NO ENDEREÇO ACIMA");
    saved(order);
    send();
    EXPECT_HAS(sent("Discriminacao"), "1 REVISAO DAS MAQUINAS 100,00 100,00|1 REVISAO");
    EXPECT_HAS(sent("Discriminacao"), "ENDERECO ACIMA");
    EXPECT_HAS(sent("Discriminacao"), "VALOR LIQUIDO: R$ 9.535,00 - Vencimento em: 04/04/2026");
}

TEST_F(CityTest, GinfesGivesTheNoteLater) {
    settleIn(kGinfes);
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
    TmanFATURPED order = serviceOrder(1500);
    order.KTBOBSPEDFISCO = {QString(40, 'A'), "B", "C"};
    issued(saved(order), 40);
    change("FATURPED", {1}, {{"GRANFEPED", "N"}});
    TiniTRATA(iniFATURAINI).GRAVACAO_INI("DADOSDAIMPLANTACAO", "HISTGERSER", "OBRIGADO PELA PREFERENCIA");
    znGERAL.DATADIA = znGERAL.DATADIA.addDays(1);
    send([&] { user.type("TXTNUMEROPEDINI", "1"); });
    EXPECT_EQ(sent("DataEmissao"), "2026-03-05T00:00:00");
    EXPECT_EQ(sent("InscricaoMunicipal"), "1234567");
    EXPECT_EQ(sent("ItemListaServico") + '/' + sent("CodigoTributacaoMunicipio"), "1401/140101");
    EXPECT_HAS(sent("Tomador"), "<ns4:InscricaoMunicipal>0<");
    EXPECT_THAT(
        sent("Discriminacao").toStdString(),
        testing::ContainsRegex(R"(\|OBRIGADO PELA PREFERENCIA *\| \|A{40}B *\|C *\| \|VALOR LIQUIDO)"));

    authority.next("nfse", {.status = 2});
    EXPECT_HAS(fetch(), "AGUARDE: Lote ainda não Processado");
    for (const int status : {4, 207}) {
        authority.next("nfse", {.status = 3});
        authority.next("nfse", {.status = status});
        EXPECT_HAS(fetch(), "Erro na Consulta do Lote: ");
    }
    EXPECT_EQ(states(), "40|S|0|");

    EXPECT_HAS(printed(user, AEX_RETORNOXMLSERVICO, "rps_results").join(' '),
               "[Já tem o código de verificação]");
    EXPECT_EQ(states(), "40|S|501|CODE0501");
    EXPECT_EQ(loaded(1).campHOREMINFE, "14:03:59");
    EXPECT_EQ(rows("CONTACOM", "NUMNFECOM"), "501");
    EXPECT_EQ(counters(), "122|7");
    const TabrfecLIVRODOC march(3);
    EXPECT_EQ(DMLIVROS.TBLIVRODOC.count(), 1);
    EXPECT_EQ(DMLIVROS.TBLIVRODOC.text("NUMNOTADOC").toInt(), 501);
}

TEST_F(CityTest, ANoteIsToldThatComesForACancelledOrderOrIsAlsoAnotherOnes) {
    settleIn(kGinfes);
    for (const int rps : {40, 41, 42}) issuedRps(100, rps);
    send();
    askToCancel();
    user.answer("AINDA NÃO TEM O NÚMERO");
    user.answer("ALGUMA IRREGULARIDADE", "Sim");
    user.answer("PODE TER EMITIDO A NOTA");
    EXPECT_TRUE(cancel(1));
    inOrders([&] {
        user.type("TXTNUMEROPEDALT", "2");
        typeNfse("503", "CODE0503", "Confira os dados");
    });
    const QString listing = fetch();
    EXPECT_HAS(listing, "CANCELE-A NO SITE DA PREFEITURA. No. da NFeS: 501");
    EXPECT_HAS(listing, "O PEDIDO 2 TAMBÉM TEM A NFeS 503");
}

TEST_F(CityTest, GinfesTellsLaterThatItHasAnotherRpsOfThatNumber) {
    settleIn(kGinfes);
    saved(serviceOrder(100));
    send();
    authority.next("nfse", {.status = 4});
    authority.next("nfse", {.status = 10});
    EXPECT_HAS(fetch(), "outro número na próxima remessa");
    send();
    EXPECT_EQ(loaded(1).campNUMNFPED, 124);
}

// Another number would give it a second note.
TEST_F(CityTest, GinfesMayMeanTheRpsThatWasSentInAMonthBefore) {
    settleIn(kGinfes);
    znGERAL.DATADIA = QDate(2026, 1, 31);
    saved(serviceOrder(100));
    authority.next("nfse", {.delivery = "silence"});
    sendInVain();
    for (const QDate& day : {QDate(2026, 2, 28), QDate(2026, 3, 5)}) {
        znGERAL.DATADIA = day;
        send([&] { user.type("TXTNUMEROPEDINI", "1"); });
        authority.next("nfse", {.status = 4});
        authority.next("nfse", {.status = 10});
        EXPECT_HAS(fetch(), "Se a nota já existe na Prefeitura, informe-a");
        EXPECT_EQ(loaded(1).campNUMNFPED, 123);
    }
}

TEST_F(CityTest, ANumberWhoseAnswerWasLostGoesToNoOtherOrder) {
    settleIn(kDsf);
    saved(serviceOrder(100));
    saved(serviceOrder(200));
    authority.next("nfse", {.delivery = "lost"});
    EXPECT_HAS(sendInVain(), "NÃO CONSEGUIU TRANSMITIR");
    EXPECT_EQ(states(), "123|S|0|;124|S|502|CODE0502");
}

TEST_F(CityTest, WhatNeverLeftOrNeverArrivedIsSentAgain) {
    settleIn(kGinfes);
    saved(serviceOrder(100));
    const QString address = "GINFES production nfse http://127.0.0.1:1/";
    const QString known = QString::fromUtf8(files::readFile(ARQUIVOdeENDERECOS()).value_or(""));
    ASSERT_TRUE(files::writeFile(ARQUIVOdeENDERECOS(), (known + "\r\n" + address).toUtf8()));
    EXPECT_FALSE(sendInVain().contains("PODE TER RECEBIDO"));
    EXPECT_EQ(rows("FATURPED", "GRANFEPED RECNFEPED"), "A|");

    ASSERT_TRUE(files::writeFile(ARQUIVOdeENDERECOS(), known.toUtf8()));
    authority.next("nfse", {.delivery = "silence"});
    EXPECT_HAS(sendInVain(), "PODE TER RECEBIDO O RPS");
    EXPECT_HAS(fetch(), "se não existe, o RPS será enviado novamente");
    EXPECT_HAS(send(), "100,00 Considerado");
    EXPECT_EQ(rows("FATURPED", "NUMNFPED RECNFEPED"), "123|P501");
}

TEST_F(CityTest, ATypedNoteBelongsToASentRpsAndToNoOtherOrder) {
    settleIn(kDsf);
    issuedRps(100, 40);
    issuedRps(200, 41);
    inOrders([&] {
        const auto refuse = [&](const Installation::Values& values, const char* message) {
            change("FATURPED", {1}, values);
            user.answer(message);
            user.press("BTNINFORMANFES");
        };
        user.type("TXTNUMEROPEDALT", "1");
        refuse({{"SITUAPED", "N"}}, "Relatórios > Pedidos de RPS");
        refuse({{"ORIGEMPED", "T"}}, "Relatórios > Nota Fiscal de Contrato");
        refuse({{"SITUAPED", "C"}}, "JÁ ESTÁ CANCELADA");
        refuse({{"CONTEUDPED", "M"}}, "NÃO É DE NOTA FISCAL DE SERVIÇO");
        change("FATURPED", {2}, {{"NUMNFEPED", 501}});
        change("FATURPED", {1}, {{"SITUAPED", "S"}, {"CONTEUDPED", "S"}, {"GRANFEPED", "S"}});
        user.inForm("TFRMFATURPEDINFORMANFeS", [&] {
            user.picture("typed_nfse");
            for (const auto& [number, message] : {std::pair("5O1", "INVÁLIDO"),
                                                  {"501", "OUTRO PEDIDO. Número Pedido: 2"},
                                                  {"502", "CÓDIGO DE"}}) {
                user.type("TXTNUMNFEPED", number);
                user.answer(message);
                user.press("BTNOK");
            }
            user.type("TXTCODVERNFEP", "CODE0502");
            user.type("TXTDATEMINFE", "31/12/2023");
            user.answer("FICARÁ NOS LIVROS COM A DATA DELE", "Não");
            user.press("BTNOK");
            user.press("BTNCANCELA");
        });
        user.press("BTNINFORMANFES");
    });
}

// The note is right, and was typed for an order that was not.
TEST_F(CityTest, TheCopyOfACancelledOrderTakesItsTypedNoteOver) {
    settleIn(kSaoPaulo);
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVRON12", "LIVRON01", "LIVROMER", "LIVROOBS", "CONTAAFI"});
    znGERAL.DATADIA = QDate(2025, 12, 31);
    for (const int number : {1, 2}) {
        issuedRps(number * 1000, 40 + number);
        inOrders([&] {
            user.type("TXTNUMEROPEDALT", QString::number(number));
            typeNfse("501", "ABCD", "No. da NFeS: 501");
        });
        TmanFATURPED order = loaded(number);
        if (number == 1) EXPECT_TRUE(cancelIssuedOrder(order));
        znGERAL.DATADIA = znGERAL.DATADIA.addDays(1);
    }
    EXPECT_EQ(rows("FATURPED", "SITUAPED NUMNFEPED CODVERNFEP"), "C|0|;S|501|ABCD");
    EXPECT_EQ(rows("LIVRON12", "NUMNOTADOC"), "");
    EXPECT_EQ(rows("LIVRON01", "NUMNOTADOC SITUADOC VALCONTDOC"), "00000501|S|2000");
}

TEST_F(CityTest, ATypedNumberComesAgainNextYearWhereTheCityHasNoCodes) {
    settleIn(kSaoPaulo);
    for (const int number : {1, 2, 3}) {
        znGERAL.DATADIA = QDate(number == 1 ? 2025 : 2026, 1, 5);
        issuedRps(number * 1000, 40 + number);
    }
    inOrders([&] {
        for (const auto& [order, answer] : {std::pair("1", "No. da NFeS: 1"), {"2", "NUMERAÇÃO RECOMEÇOU"}}) {
            user.type("TXTNUMEROPEDALT", order);
            typeNfse("1", "0", answer);
        }
        user.type("TXTNUMEROPEDALT", "3");
        user.inForm("TFRMFATURPEDINFORMANFeS", [&] {
            user.type("TXTNUMNFEPED", "1");
            user.type("TXTCODVERNFEP", "0");
            user.answer("OUTRO PEDIDO. Número Pedido: 2");
            user.press("BTNOK");
            user.press("BTNCANCELA");
        });
        user.press("BTNINFORMANFES");
    });
    EXPECT_EQ(rows("FATURPED", "NUMNFEPED"), "1;1;0");
}

TEST_F(CityTest, AnOrderThatIsAlteredWhileItIsSentIsToldBesideItsNote) {
    settleIn(kFiorilli);
    saved(serviceOrder(100));
    authority.next("nfse", {.delivery = "slow"});
    const Installation::Station other([&](Installation::Station& station) {
        company.open({"FATURPED"});
        station.ready();
        for (const QDeadlineTimer end(20'000);
             rows("FATURPED", "RECNFEPED").isEmpty() && !end.hasExpired();) {
        }
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && writeColumn(DMFATURA.TBFATURPED, "VALSERPED", 200));
    });
    EXPECT_HAS(send(), "A NOTA TEM OS DADOS ANTERIORES: R$ 100,00");
}

TEST_F(CityTest, AnOrderThatIsAlteredBeforeItsNoteIsFetchedIsToldBesideThat) {
    settleIn(kGinfes);
    TmanFATURPED order = saved(serviceOrder(100));
    send();
    order = loaded(1);
    order.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = order.KTBPEDSERVICOS[0].PEM_CUSUNIPEM = 200;
    user.answer("O RPS DESTE PEDIDO JÁ FOI ENVIADO", "Sim");
    EXPECT_EQ(saved(order).campVALSERPED, 200);
    EXPECT_HAS(fetch(), "A NOTA TEM OS DADOS ANTERIORES: R$ 100,00");
}

TEST_F(CityTest, ATypedNoteReplacesNoneThatHasComeMeanwhile) {
    settleIn(kSaoPaulo);
    issuedRps(100, 40);
    authority.next("nfse", {.delivery = "lost"});
    sendInVain();
    inOrders([&] {
        user.inForm("TFRMFATURPEDINFORMANFeS", [&] {
            change("FATURPED", {1}, {{"NUMNFEPED", 502}, {"CODVERNFEP", "CODE0502"}});
            user.type("TXTNUMNFEPED", "501");
            user.type("TXTCODVERNFEP", "CODE0501");
            user.answer("Confira os dados", "Sim");
            user.answer("POR OUTRA ESTAÇÃO");
            user.press("BTNOK");
            user.press("BTNCANCELA");
        });
        user.press("BTNINFORMANFES");
    });
    EXPECT_EQ(states(), "40|S|502|CODE0502");
}

TEST_F(CityTest, TheSimplesReadsAtOnceWhereItsNotesAreMadeAndTypesThemIn) {
    settleIn(kSaoPaulo);
    issuedRps(100, 40);
    issuedRps(200, 39);  // has the city's note 17; the national emitter begins at 1 again
    change("FATURPED", {2}, {{"NUMNFEPED", 17}, {"CODVERNFEP", "ABCD1234"}, {"GRANFEPED", "S"}});
    znGERAL.TIPOEMPSIM = "M";
    znGERAL.DATADIA = QDate(2026, 12, 1);
    user.answer("SÓ PODEM EMITIR NOTAS DE SERVIÇO NO EMISSOR NACIONAL");
    send([&] { user.press("CHKFAZESTIMATIVA"); });
    inOrders([&] {
        user.type("TXTNUMEROPEDALT", "1");
        typeNfse("17", "00000000172612345678", "O PEDIDO 2 TEM UMA NFeS COM ESSE NÚMERO");
        user.inForm("TFRMFATURPEDINFORMANFeS", [&] {
            EXPECT_EQ(user.text("TXTCODVERNFEP"), "00000000172612345678");
            user.type("TXTNUMNFEPED", "18");
            user.answer("No. da NFeS: 18", "Sim");
            user.press("BTNOK");
        });
        user.press("BTNINFORMANFES");
    });
    EXPECT_EQ(states(), "40|S|18|00000000172612345678;39|S|17|ABCD1234");
    EXPECT_EQ(rows("CONTACOM", "NUMNFECOM"), "0;18");
}

TEST_F(CityTest, WhatTheCityHasApprovedIsNotAlteredButCancelledBeforeItIsPrinted) {
    settleIn(kDsf);
    saved(serviceOrder(100));
    send();
    TmanFATURPED order = loaded(1);
    order.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = 90;
    user.answer("JÁ FOI APROVADA PELA PREFEITURA");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmALTERACAO));

    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
    inOrders([&] {
        askToCancel();
        user.answer("Cancelamento concluído com Sucesso.");
        user.press("BTNNFCANCELA");
    });
    EXPECT_EQ(rows("FATURPED", "SITUAPED NUMNFEPED"), "C|501");
    const TabrfecLIVRODOC march(3);
    EXPECT_EQ(DMLIVROS.TBLIVRODOC.count(), 1);
    EXPECT_EQ(DMLIVROS.TBLIVRODOC.text("SITUADOC"), "C");
}

TEST_F(CityTest, FiorilliTellsWhatHasBecomeOfABatch) {
    settleIn(kFiorilli);
    saved(serviceOrder(100));
    send();
    TznTRATANFeM invoices;
    ASSERT_TRUE(invoices.NFE_INICIALIZA_COMPONENTES(tpnfDESERVICO));
    invoices.oznNFEMeNFES.XML_ASSINADO = fiorilliQuery(currentIssuer(), loaded(1).campRECNFEPED);
    const ProviderAnswer answer =
        NFeS_4_5_6_CONSULTAdoLOTEdeRPS_FIORILLI(invoices.oznNFEMeNFES, 1, {"empresa", kPassword});
    EXPECT_EQ(answer.value("Situacao") + ' ' + answer.value("Numero"), "4 501");
}

TEST_F(CityTest, AnRpsHasTheSeriesOfItsNumber) {
    settleIn(kGinfes);
    saved(serviceOrder(200));
    company.change("EMPREINS", {{"SERRPSEMP", "B"}});
    send();
    EXPECT_EQ(sent("Serie"), "B");
    EXPECT_EQ(rows("FATURPED", "SERIEPED"), "B");
}

TEST_F(CityTest, AnRpsHasTheRegimeOfTheDayOfItsIssue) {
    settleIn(kGinfes);
    change("CONTACLI", {"C1"}, {{"CGCCLI", "52998224725"}});  // a person, who withholds nothing
    znGERAL.TIPOEMPSIM = "M";
    issuedRps(100, 40);
    saved(serviceOrder(200));
    znGERAL.TIPOEMPSIM = "N";
    for (const char* regime : {"1", "2"}) {
        send([&] {
            for (const char* field : {"TXTNUMEROPEDINI", "TXTNUMEROPEDFIN"}) user.type(field, regime);
        });
        EXPECT_EQ(sent("OptanteSimplesNacional"), regime);
    }
}

TEST_F(CityTest, AnRpsOfTheSimplesHasTheIssRateOfItsMonth) {
    settleIn(kSaoPaulo);
    znGERAL.TIPOEMPSIM = "M";
    saved(serviceOrder(1000));
    change("LIVROSER", {"1401"}, {{"ALIQISSSMU", 3}});
    EXPECT_HAS(send(), "1.000,00 1.000,00 Considerado");
    EXPECT_EQ(sent("AliquotaServicos"), "0.0300");
    EXPECT_EQ(rows("FATURPED", "ALIQISSPED VALISSCPED"), "3|30");
}

// The first run after a company had left the Simples Nacional made a second note of all that it had billed.
TEST_F(CityTest, AnRpsWhoseNoteWasMadeElsewhereGoesOnlyWhenItsOrderIsAskedFor) {
    settleIn(kSaoPaulo);
    issuedRps(100, 40);
    znGERAL.DATADIA = znGERAL.DATADIA.addDays(1);
    issuedRps(200, 41);
    const QString listing = send();
    EXPECT_HAS(listing, "100,00 100,00 RPS EMITIDO ANTES DA PRIMEIRA REMESSA. SE A NOTA AINDA NÃO FOI FEITA");
    EXPECT_HAS(listing, "sem a NFS-e.....: 1 [Informe-a, ou selecione o pedido]");
    issuedRps(300, 42);
    moveToHistory(2);
    znGERAL.TIPOEMPSIM = "M";
    znGERAL.DATADIA = QDate(2026, 11, 1);
    issuedRps(400, 43);
    znGERAL.TIPOEMPSIM = "N";
    znGERAL.DATADIA = znGERAL.DATADIA.addDays(1);
    EXPECT_HAS(send(), "sem a NFS-e.....: 2 ");
    EXPECT_EQ(states(), "40|N|0|;42|S|502|CODE0502;43|N|0|");
    send([&] { user.type("TXTNUMEROPEDINI", "1"); });
    EXPECT_EQ(states(), "40|S|503|CODE0503;42|S|502|CODE0502;43|N|0|");
}

TEST_F(CityTest, OneStationSendsAtATime) {
    settleIn(kDsf);
    const QString lock = DMARQUIVOS.TBEMPREINS.path() + ".REMESSA";
    Installation::Station other([&](Installation::Station& station) {
        const StationLock sending(lock);
        station.ready();
        station.stay();
    });
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.inForm("TFRMAEXREMESSAXMLSERVICO", [&] {
        user.answer("OUTRA ESTAÇÃO ESTÁ ENVIANDO");
        user.press("BTNOK");
        user.press("BTNCANCELA");
    });
    AEX_REMESSAXMLSERVICO();
}

TEST_F(CityTest, ThePasswordIsNeitherShownNorStored) {
    settleIn(kFiorilli);
    saved(serviceOrder(100));
    const auto keptPassword = [] {
        return TiniTRATA(iniFATURAINI).LEITURA_INI("NFELETRONICA", "SENHAUSUARIOPM");
    };
    send([&] {
        EXPECT_FALSE(keptPassword().contains("s3nh"));
        EXPECT_EQ(user.find<QLineEdit>("TXTSENHA_PM").echoMode(), QLineEdit::Password);
        user.picture("rps_sending_run_with_login");
    });
    EXPECT_EQ(states(), "123|S|501|CODE0501");
    EXPECT_FALSE(keptPassword().contains("s3nh"));
    EXPECT_HAS(sent("Discriminacao"), R"(\s\nVALOR LIQUIDO)");
    EXPECT_EQ(sent("ItemListaServico"), "14.01");
    const QStringList stored = TznxmlTRATA::PESQUISA_ARQUIVOS_XMLnaPASTA(
        msgSEM_MENSAGEM, TznxmlTRATA::DIRETORIOdosGRAVADOS(znGERAL.DATADIA));
    ASSERT_EQ(stored.size(), 2);
    EXPECT_TRUE(stored.first().endsWith("0000001-loteSer-env.xml", Qt::CaseInsensitive));
    EXPECT_TRUE(files::readFile(stored.first())->contains("<username></username><password></password>"));

    // As after a change of the certificate.
    TiniTRATA(iniFATURAINI).GRAVACAO_INI("NFELETRONICA", "SENHAUSUARIOPM", "{RSA}AAAA");
    listingOf(AEX_REMESSAXMLSERVICO, [&] {
        choose([&] {
            user.press("BTNOK");
            user.type("TXTSENHA_PM", kPassword);
        });
        user.answer("PRECISA SER INFORMADA A SENHA");
    });
    saved(serviceOrder(200));
    EXPECT_HAS(send(), "200,00 Considerado");
}

TEST_F(CityTest, WhoDeletesAnRpsWithoutAnAnswerHearsOfTheCitysNote) {
    settleIn(kDsf);
    saved(serviceOrder(100));
    authority.next("nfse", {.delivery = "lost"});
    sendInVain();
    inOrders([&] {
        user.answer("A PREFEITURA PODE TER EMITIDO A NOTA", "Não");
        user.press("BTNEXCLUI");
    });
}

}  // namespace
