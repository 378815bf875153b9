// Orders and stock change at random. After every step the modules must agree, as their records tell. Other
// courses of events: --gtest_random_seed=2, 3...
#include <random>

#include "framework/state/state.h"
#include "orders/integration/cancellation.h"
#include "orders/saving/order_save.h"
#include "products/stock/movements.h"
#include "support/order_company.h"
#include "support/sums.h"
#include "support/ui/test_user.h"

namespace {

struct Agreement : testing::Test, OrderCompany {
    Agreement() {
        znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
        company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
        addCfop("5.101", {{"FLAGTBFIS", "      S"}});  // totals are typed
        for (const char* cfop : {"5.101", "5.102", "6.102", "1.102"})
            change("LIVROFIS", {cfop}, {{"CODEVEFIS", "VENDA"}});
    }

    int dice(int sides) { return int(random() % unsigned(sides)); }
    double quantity() { return (1 + dice(50'000)) / 1000.0; }
    QString oneOf(const QStringList& all) { return all[dice(int(all.size()))]; }
    int anyOrder(const QString& situation) {
        QStringList numbers;
        for (const QString& order : Accounting::rows("FATURPED", {"SITUAPED", "NUMEROPED"}))
            if (order.startsWith(situation)) numbers << order.section('|', 1);
        return numbers.isEmpty() ? 0 : oneOf(numbers).toInt();
    }

    // Steps

    void save() {
        const int stored = dice(2) ? anyOrder("N") : 0;
        TmanFATURPED order = stored ? loaded(stored) : goodsOrder({});
        if (order.campFINANFEPED != "N") return;
        order.KTBPEDPRODUTOS.clear();
        order.campCODTCPPED = oneOf({"1X", "2X", "3X"});
        order.campCODFISPED1 = oneOf({"5.102", "6.102", "1.102"});
        order.campCODCLIPED = order.campCODFISPED1 == "6.102" ? "C2" : "C1";
        order.campPREREFEPED = dice(4) ? QString() : QString("REF%1").arg(order.campNUMEROPED);
        order.campVALFREPED = dice(5000) / 100.0;
        for (const char* product : {"A7", "M3"})
            addProduct(order, product, quantity(), dice(30'000) / 100.0 + 0.01).PEM_CODTDEPEM =
                oneOf({"01", "02"});
        saved(order);
    }
    // A complement of the substitution, of the IPI or of a value: without items, and owed all the same.
    void complement() {
        using Value = std::pair<const char*, double StoredOrder::*>;
        const Value values[] = {{"T", &StoredOrder::campVALSTRPED},
                                {"P", &StoredOrder::VALIPIPED},
                                {"U", &StoredOrder::campVALMATPED}};
        TmanFATURPED order = goodsOrder({});
        const auto& [purpose, value] = values[dice(3)];
        order.campFINANFEPED = purpose;
        order.*value = (1 + dice(9999)) / 100.0;
        order.campNFREFEPED = 1;
        order.campDTREFEPED = znGERAL.DATADIA;
        order.campCODTCPPED = oneOf({"1X", "2X", "3X"});
        EXPECT_EQ(saved(order).campVALLIQPED, order.*value);
    }
    void correct() {
        TmanFATURPED order;
        if (const int number = anyOrder("N")) order = loaded(number);
        if (!order.campCODFISPED1.startsWith("5.")) return;
        const double goods = order.campVALMATPED;
        order.campCODFISPED1 = order.campCODFISPED1 == "5.101" ? "5.102" : "5.101";
        for (auto& line : order.KTBPEDPRODUTOS) line.PEM_CODFISPEM = order.campCODFISPED1;
        EXPECT_EQ(saved(order).campVALMATPED, goods);
    }
    void issue() {
        if (const int order = anyOrder("N")) issued(loaded(order), ++m_lastNote);
    }
    void cancel() {
        TmanFATURPED note;
        if (const int order = anyOrder("S")) EXPECT_TRUE(cancelIssuedOrder(note = loaded(order)));
    }
    void remove() {
        if (const int order = anyOrder("N")) EXPECT_TRUE(deleteOpenOrder(loaded(order)));
    }
    void moveStock() {
        const bool isEntry = dice(2);
        EXPECT_TRUE(ESTOQMOV_ATUALIZA_MOVIMENTACAO({.CODMATMOV = oneOf({"A7", "M3"}),
                                                    .NUMNOTAMOV = QString::number(dice(5)),
                                                    .CODTDEMOV = oneOf({"01", "02"}),
                                                    .TIPONFMOV = isEntry ? "E" : "S",
                                                    .ORIGEMMOV = isEntry ? "50" : "60",
                                                    .ORIGDOMOV = "D",
                                                    .DATCONTMOV = znGERAL.DATADIA,
                                                    .QTDEMOV = quantity(),
                                                    .CUSUNITMOV = quantity()}));
    }

    void expectAgreement() {
        QMap<QString, QString> situations, directions;
        for (const QString& row : Accounting::rows("FATURPED", {"NUMEROPED", "SITUAPED", "CODFISPED1"})) {
            situations[row.section('|', 0, 0)] = row.section('|', 1, 1);
            directions[row.section('|', 0, 0)] = row.endsWith("1.102") ? "E" : "S";
        }
        // What the orders of a situation bring or take.
        const auto goodsOf = [&](const QString& situation) {
            return Sums("FATURPEM", {"NUMPEDPEM", "CODMATPEM"}, "QTDITEPEM",
                        [&](auto& key) {
                            const QString order = key.section('|', 0, 0);
                            return situations[order] != situation ? 0 : directions[order] == "E" ? 1 : -1;
                        })
                .byLastKey();
        };
        const auto moves = [](const QString& key) { return key.startsWith('E') ? 1 : -1; };
        const auto movesNote = [&](const QString& key) {
            return key.section('|', 1, 1) == "F" ? moves(key) : 0;
        };
        EXPECT_EQ(Sums("ESTOQMAT", {"CODIGOMAT"}, "QTDEPED"), goodsOf("N"));
        EXPECT_EQ(Sums("ESTOQMOV", {"TIPONFMOV", "ORIGDOMOV", "CODMATMOV"}, "QTDEMOV", movesNote).byLastKey(),
                  goodsOf("S"));
        EXPECT_EQ(Sums("ESTOQMAT", {"CODIGOMAT"}, "QTDEATU"),
                  Sums("ESTOQMOV", {"TIPONFMOV", "CODMATMOV"}, "QTDEMOV", moves).byLastKey());
        for (const char* column : {"QTDEPED", "QTDEATU"})
            EXPECT_EQ(Sums("ESTOQMAT", {"CODIGOMAT"}, column), Sums("ESTOQDEP", {"CODMATDEP"}, column));

        const auto isOwed = [&](const QString& key) {
            const QString order = key.section('|', 0, 0), reference = key.section('|', 1, 1);
            return directions[order] == "S" &&
                   (situations[order] == "S" || (situations[order] == "N" && !reference.isEmpty()));
        };
        const Sums owed =
            Sums("FATURPED", {"NUMEROPED", "PREREFEPED", "CODCLIPED"}, "VALLIQPED", isOwed).byLastKey();
        EXPECT_EQ(Sums("CONTACOM", {"CLIFORCOM"}, "VALLIQCZ"), owed);
        EXPECT_EQ(Sums("CONTACLI", {"CODIGOCLI"}, "TOTALCZCLI"), owed);

        const Sums notes = Sums("FATURPED", {"NUMEROPED", "SITUAPED"}, "VALCONTPED").byLastKey();
        const Sums books("LIVRON03", {"SITUADOC"}, "VALCONTDOC");
        for (const char* situation : {"S", "C"})
            EXPECT_EQ(books.total(situation), notes.total(situation)) << situation;
        EXPECT_EQ(Sums("CONTBINT", {"CONTAC"}, "VALORLAN").total(Accounting::sales), notes.total("S"));
    }

    const Accounting accounting{company};
    TestUser user;
    const unsigned seed = unsigned(GTEST_FLAG_GET(random_seed));
    std::mt19937 random{seed};
    int m_lastNote = 0;
};

TEST_F(Agreement, OfOrdersStockReceivablesBooksAndAccounting) {
    using Step = void (Agreement::*)();
    constexpr std::pair<const char*, Step> steps[] = {{"save", &Agreement::save},
                                                      {"save", &Agreement::save},
                                                      {"complement", &Agreement::complement},
                                                      {"correct", &Agreement::correct},
                                                      {"issue", &Agreement::issue},
                                                      {"issue", &Agreement::issue},
                                                      {"cancel", &Agreement::cancel},
                                                      {"remove", &Agreement::remove},
                                                      {"move", &Agreement::moveStock}};
    QStringList done;
    while (done.size() < 60 && !HasFailure()) {
        const auto& [name, step] = steps[dice(int(std::size(steps)))];
        done << name;
        (this->*step)();
        expectAgreement();
    }
    if (HasFailure()) ADD_FAILURE() << "seed " << seed << ": " << done.join(' ').toStdString();
}

}  // namespace
