// What stations do to each other, and what is left when they die.
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QScopedValueRollback>
#include <iostream>
#include <random>
#include <thread>

#include "billing_tables/billing_parameters.h"
#include "einvoice/nfse/rps_numbers.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/hand_over.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/shared_stock.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_save.h"
#include "platform/tables/change_group.h"
#include "platform/ui/dialogs.h"
#include "products/stock/positions.h"
#include "support/quote_company.h"

namespace {

// Refusals are part of the game.
struct Indifferent : dialogs::User {
    int answer(QDialog&) override { return QDialog::Rejected; }
};

class ManyStations : public testing::Test, protected QuoteCompany {
  protected:
    // A process that has none of this one's tables.
    pid_t start(const std::function<void()>& work) {
        DBCLOSEGERAL();
        const pid_t process = fork();
        if (process != 0) return process;
        try {
            company.open();
            KPAUSAdoLOCK_REG = 20;
            Indifferent user;
            dialogs::setUser(&user);
            work();
        } catch (const TableError& error) {
            std::cerr << error.table().toStdString() << ": " << error.what() << '\n';
        }
        std::_Exit(0);
    }

    static void shuffle(TmanFATURPED& order, std::mt19937& choice) {
        const bool isLocal = choice() % 2;
        order.campCODCLIPED = isLocal ? "C1" : "C2";
        order.campCODFISPED1 = isLocal ? "5.102" : "6.102";
        order.campCODTCPPED = QString("%1X").arg(1 + choice() % 3);
        order.campPREREFEPED = QString("PED%1").arg(order.campNUMEROPED);
        order.campNUMCOTPED = isLocal && choice() % 2 ? 1 : 0;
        order.campCODTRANPED = "T1";
        order.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = 1 + choice() % 300'000 / 100.0;
        order.KTBPEDPRODUTOS.clear();
        for (const char* product : {"Z1", "A7", "M3"})
            if (choice() % 3) addProduct(order, product, 1 + double(choice() % 20));
    }

    static void issue(TmanFATURPED& order) {
        TmanFATURPED note = order;
        const auto writeIssue = [&] {
            note.campSITUAPED = "S";
            note.campDATCONTPED = znGERAL.DATADIA;
            return ATUALIZA_PEDIDO_COM_DADOSdaEMISSAO(note);
        };
        (void)handOverIssuedOrder(order, writeIssue,
                                  [&] { return takeNoteNumber(note, ServiceCounter::Rps); });
    }

    // The customer has second thoughts about the quote that all are delivering.
    static void changeQuote(std::mt19937& choice) {
        if (!seekQuote(1)) return;
        TmanFATURCTV quote = loadQuote(DMFATURA.TBFATURCTV);
        quote.ISFAZRESCTV = choice() % 3;
        quote.KTBCTVPRODUTOS[0].PEM_QTDITEPEM = 1 + double(choice() % 40);
        (void)ATUALIZA_COTACAOdeVENDA(quote, DocumentNumbers(NumberSeries::Quotes));
    }

    [[noreturn]] static void clerk(unsigned seed) {
        std::mt19937 choice(seed);
        for (;;) {
            if (choice() % 8 == 0) changeQuote(choice);
            TmanFATURPED order;
            const int last = DMARQUIVOS.TBARQINS.integer("NUMPEDINS");
            const bool isOld = choice() % 3 && loadOrder(order, last - int(choice() % 8));
            if (isOld && order.isIssuedOrCancelled()) {
                (void)cancelIssuedOrder(order);
                continue;
            }
            if (const unsigned end = choice() % 6; isOld && end < 3) {
                end == 0 ? issue(order) : void(deleteOpenOrder(order));
                continue;
            }
            if (!isOld) order = serviceOrder(1);
            // Read while another station was writing it.
            if (order.KTBPEDSERVICOS.isEmpty()) continue;
            shuffle(order, choice);
            (void)FATURPED_MANUT_KMENS(order, isOld ? fmALTERACAO : fmINCLUSAO);
        }
    }

    using Sums = std::map<QString, qint64>;
    static void add(Sums& sums, const QString& key, double value) {
        if ((sums[key] += qRound64(value * 100)) == 0) sums.erase(key);
    }

    static Sums sumsOfOrders() {
        Sums sums;
        std::map<QString, double> ofQuote;
        QSet<int> numbers, notes;
        const auto orders = cursorByKey(DMFATURA.TBFATURPED);
        for (orders->first(); !orders->atEnd(); orders->next()) {
            const TmanFATURPED order = loaded(orders->integer("NUMEROPED"));
            SCOPED_TRACE(order.campNUMEROPED);
            EXPECT_FALSE(numbers.contains(order.campNUMEROPED));
            numbers << order.campNUMEROPED;
            EXPECT_EQ(sumOf(order.KTBPEDPRODUTOS, &TTKTBPEMSERePRO::PEM_VALITEPEM), order.campVALMATPED);
            EXPECT_EQ(sumOf(order.KTBPEDSERVICOS, &TTKTBPEMSERePRO::PEM_VALITEPEM), order.campVALSERPED);
            add(sums, "items", double(order.KTBPEDPRODUTOS.size() + order.KTBPEDSERVICOS.size()));
            add(sums, "instalments", order.campTOTPARCPED);
            if (order.campNUMNFPED != 0) notes << order.campNUMNFPED;
            if (order.isCancelled()) continue;
            add(sums, "balance " + order.campCODCLIPED, order.campVALLIQPED);
            const QString fate = order.campSITUAPED == "S" ? "moved " : "reserved ";
            for (const auto& line : order.KTBPEDPRODUTOS) {
                add(sums, fate + line.PEM_CODMATPEM, line.PEM_QTDITEPEM);
                if (order.campNUMCOTPED == 1) ofQuote[line.PEM_CODMATPEM] += line.PEM_QTDITEPEM;
            }
            for (const TKTBFATURA& part : order.KTBFATURA) {
                add(sums, "owed " + order.campCODCLIPED + part.PAR_REFEPAR, part.PAR_VALLIQPAR);
                const QString month = order.campCODCLIPED + part.PAR_VECTOPAR.toString(" yyyy/MM");
                add(sums, "billed " + month, part.PAR_VALSERCSO);
                add(sums, "base " + month, part.PAR_VALBASCSO);
            }
        }
        add(sums, "notes", double(notes.size()));
        EXPECT_TRUE(seekQuote(1));
        const TmanFATURCTV quote = loadQuote(DMFATURA.TBFATURCTV);
        for (const auto& line : quote.KTBCTVPRODUTOS) {
            add(sums, "items", 1);
            if (holdsProducts(quote))
                add(sums, "quoted " + line.PEM_CODMATPEM,
                    std::max(0.0, line.PEM_QTDITEPEM - ofQuote[line.PEM_CODMATPEM]));
        }
        return sums;
    }

    Sums sumsOfOtherTables() const {
        Sums sums;
        const auto walk = [&](const char* table, const char* name, const char* key, const char* column,
                              int sign = 1) {
            const auto record = cursorByKey(Installation::table(table));
            for (record->first(); !record->atEnd(); record->next())
                add(sums, (name + record->evaluate(key)).simplified(), sign * record->number(column));
        };
        add(sums, "items", company.count("FATURPEM"));
        add(sums, "instalments", company.count("FATURPAR"));
        add(sums, "notes", DMARQUIVOS.TBEMPREINS.integer("NUMRPSEMP"));
        walk("ESTOQMAT", "reserved ", "CODIGOMAT", "QTDEPED", -1);
        walk("ESTOQMAT", "quoted ", "CODIGOMAT", "QTDEJACOT", -1);
        walk("ESTOQMAT", "moved ", "CODIGOMAT", "QTDEATU", -1);
        walk("ESTOQMAT", "difference ", "CODIGOMAT", "QTDEATU");
        walk("ESTOQMOV", "difference ", "CODMATMOV", "QTDEMOV");
        walk("CONTACLI", "balance ", "CODIGOCLI", "TOTALCZCLI");
        walk("CONTACOM", "owed ", "SUBSTR(CLIFORCOM,1,2)+REFECOM", "VALTITCZ");
        walk("CONTATOT", "billed ", "CLIFORTOT+MESREFTOT", "FATACUMES");
        walk("CONTATOT", "base ", "CLIFORTOT+MESREFTOT", "FATBASMES");
        return sums;
    }
};

TEST_F(ManyStations, NeverDrawTheSameNumber) {
    QList<pid_t> stations;
    for (int i = 0; i < 2; ++i)
        stations << start([] {
            DocumentNumbers numbers(NumberSeries::Orders);
            for (int drawn = 0; drawn < 1000;) drawn += numbers.draw() != 0;
        });
    for (const pid_t station : stations) waitpid(station, nullptr, 0);
    EXPECT_EQ(rows("FATURINS", "NUMPEDINS"), "2000");
}

TEST_F(ManyStations, ChangeOneOrderOfAQuoteAtATime) {
    EXPECT_TRUE(GRAVAFLAG(flg37PFAT_I_ESTOQUE, "S"));
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 10);
    stored(quote);
    TmanFATURPED order = goodsOrder({{"A7", 4}}), next = goodsOrder({{"A7", 3}});
    order.campNUMCOTPED = next.campNUMCOTPED = 1;
    order = saved(order);
    const QScopedValueRollback pause(KPAUSAdoLOCK_REG, 1);
    Indifferent user;
    dialogs::User* before = dialogs::setUser(&user);
    {
        // It is to hold nothing any more, but that isn't final yet, and is put back.
        const Installation::Station other([&](Installation::Station& station) {
            company.open();
            const ChangeGroup group;
            EXPECT_TRUE(seekQuote(1) && GRAVAFLAG(flg02FAZRESCTV, "N"));
            station.stay();
        });
        EXPECT_FALSE(FATURPED_MANUT_KMENS(next, fmINCLUSAO));
        EXPECT_FALSE(deleteOpenOrder(order));
        EXPECT_FALSE(recountReservations());
        TmanFATURPED note = order;
        note.campSITUAPED = "S";
        note.campNUMNFPED = 5;
        note.campDATCONTPED = znGERAL.DATADIA;
        EXPECT_TRUE(handOverIssuedOrder(order, [&] { return ATUALIZA_PEDIDO_COM_DADOSdaEMISSAO(note); }));
    }
    dialogs::setUser(before);
    const auto held = [] { return rows("ESTOQMAT", "QTDEPED QTDEJACOT").section(';', 0, 0); };
    EXPECT_EQ(held(), "-4|-6");
    postOutstandingNotes();
    EXPECT_EQ(held(), "0|-6");
}

// One clerk cancels the billing of a quote while another one alters the second of its orders.
TEST_F(ManyStations, TakeAllOrdersOfAQuoteBeforeTheQuote) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1);
    stored(quote);
    QList<TmanFATURPED> orders{serviceOrder(100), serviceOrder(200)};
    for (TmanFATURPED& order : orders) {
        order.campNUMCOTPED = 1;
        order = saved(order);
    }
    Installation::Station other([&](Installation::Station& station) {
        company.open();
        ChangeGroup group;
        EXPECT_TRUE(lockAndReload(orders[1], orders[1]));
        station.stay();
        EXPECT_TRUE(lockAllOf({&orders[1]}));
    });
    other.leaveAfter(0);
    EXPECT_TRUE(allOrNothing([&] { return lockForDeletion(orders); }));
}

// In the morning one station counts what is reserved, while another one has begun to clear up.
TEST_F(ManyStations, CountWhatIsReservedWithoutAnOrderThatGoesMeanwhile) {
    EXPECT_TRUE(GRAVAFLAG(flg37PFAT_I_ESTOQUE, "S"));
    TmanFATURPED first = saved(goodsOrder({{"A7", 4}}));
    const TmanFATURPED second = saved(goodsOrder({{"A7", 3}}));
    Installation::Station other([&](Installation::Station& station) {
        company.open();
        ChangeGroup group;
        EXPECT_TRUE(lockAndReload(first, first));
        station.stay();
        EXPECT_TRUE(deleteOpenOrder(second));
        group.commit();
    });
    other.leaveAfter(0);
    EXPECT_TRUE(recountReservations());
    EXPECT_EQ(rows("ESTOQMAT", "QTDEPED").section(';', 0, 0), "-4");
}

// Who counts what is reserved needs all of it, while others are at work.
TEST_F(ManyStations, CountWhatIsReservedInTheOrderOfAllOthers) {
    EXPECT_TRUE(GRAVAFLAG(flg37PFAT_I_ESTOQUE, "S"));
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 2);
    stored(quote);
    TmanFATURPED extra = goodsOrder({{"Z1", 3}}), contract = serviceOrder(100);
    extra.campEMITENFPED = "M";
    extra.campMESREFFAT = "03/2026";
    extra = saved(extra);
    contract.campNUMEROPED = kFirstContractOrder;
    contract = saved(contract);
    const std::function<bool()> firstLocks[] = {[&] { return lockProducts({"A7"}); },
                                                [&] { return lockAndReload(contract, contract); }},
                                laterLocks[] = {[&] { return lockProducts({"Z1"}); },
                                                [&] { return lockAndReload(extra, extra); }};
    for (const int other : {0, 1}) {
        Installation::Station station([&](Installation::Station& itself) {
            company.open();
            const ChangeGroup group;
            EXPECT_TRUE(firstLocks[other]());
            itself.stay();
            EXPECT_TRUE(laterLocks[other]());
        });
        station.leaveAfter(200);  // when it has begun to wait
        EXPECT_TRUE(recountReservations());
    }
    EXPECT_EQ(rows("ESTOQMAT", "QTDEPED QTDEJACOT"), "0|-2;0|0;-3|0");
}

TEST_F(ManyStations, LeaveOnlyWholeOrdersWhenTheyAreKilled) {
    TmanFATURCTV quoted = emptyQuote();
    quoted.ISFAZRESCTV = true;
    for (const char* product : {"A7", "M3"}) quoteProduct(quoted, product, 20);
    stored(quoted);
    std::mt19937 random(14);
    const auto hire = [&] { return start([seed = unsigned(random())] { clerk(seed); }); };
    const auto killClerk = [](pid_t process) {
        int status = 0;
        kill(process, SIGKILL);
        waitpid(process, &status, 0);
        EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL) << "it has ended by itself";
    };
    QList<pid_t> clerks;
    for (int i = 0; i < 8; ++i) clerks << hire();
    // On a slow machine it takes longer until there is something to look at.
    const int deaths = qEnvironmentVariableIntValue("LONG_TESTS") ? 2000 : 60;
    for (int death = 0; death < deaths || (death < 20 * deaths && company.count("FATURPED") < 10); ++death) {
        std::this_thread::sleep_for(std::chrono::microseconds(20'000 + random() % 60'000));
        pid_t& victim = clerks[random() % 8];
        killClerk(victim);
        victim = hire();
    }
    for (const pid_t process : clerks) killClerk(process);

    company.open();
    postOutstandingNotes();
    EXPECT_GT(company.count("FATURPED"), 3);
    EXPECT_EQ(sumsOfOrders(), sumsOfOtherTables());
}

}  // namespace
