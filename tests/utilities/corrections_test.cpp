#include "utilities/corrections/corrections.h"

#include <gmock/gmock.h>
#include <sys/wait.h>

#include <QScopedValueRollback>
#include <QTimer>

#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "platform/files/file_operations.h"
#include "platform/ui/controls.h"
#include "support/installation.h"
#include "support/listings.h"
#include "support/other_threads.h"
#include "support/ui/test_user.h"

namespace {

struct PatientUser : TestUser {
    using TestUser::answer;
    int answer(QDialog& dialog) override {
        if (whileWaiting && dialog.windowTitle() == "Registro em uso") whileWaiting();
        return TestUser::answer(dialog);
    }
    std::function<void()> whileWaiting;  // for a record that is in use
};

struct Corrections : testing::Test {
    Corrections() {
        company.add("ESTOQMAT", {{"CODIGOMAT", "A"}, {"PRECOVEN", 10.5}, {"QTDEATU", 4}, {"VALESTATU", 100}});
        company.add("ESTOQMAT", {{"CODIGOMAT", "B"}, {"PREVENMOE", 0.4}, {"VALESTATU", 5}});
        company.add("ESTOQMAT", {{"CODIGOMAT", "C"}, {"PRECOVEN", 7}, {"SITUATIMAT", "N"}});
        company.add("ESTOQDEP", {{"CODMATDEP", "A"}, {"CODTDEDEP", "1"}, {"QTDEATU", 1}});
        company.add("ESTOQDEP", {{"CODMATDEP", "A"}, {"CODTDEDEP", "2"}, {"QTDEATU", 3}});
        company.add("ESTOQDEP", {{"CODMATDEP", "AB"}, {"CODTDEDEP", "1"}, {"QTDEATU", 3}});
    }
    void fill(const char* form, bool isReal) {
        user.inForm(form, [this, isReal] {
            user.type("TXTFATOR", "1,1");
            user.type("TXTCODIGOMATINI", "0");
            user.type("TXTCODIGOMATFIN", "Z");
            if (isReal) user.press("CHKFAZESTIMATIVA");
            user.press("BTNOK");
        });
    }
    QString correctBalances() {
        return printedOnce(user, ESTOQMAT_CORRIGESALDOATUAL,
                           [&] { fill("TFRMESTOQMATCORRIGESALDOATUAL", true); })
            .join(' ');
    }
    QList<double> numbers(const char* table, const char* column) {
        company.open();
        Table& records = company.table(table);
        QList<double> values;
        for (bool found = records.first(); found; found = records.next()) values << records.number(column);
        return values;
    }

    // As another station sees it.
    static double priceOfA() {
        Table products(Installation::table("ESTOQMAT").path());
        return products.open() && products.seek("A") ? products.number("PRECOVEN") : 0;
    }

    Installation company{QString("FATURINS EMPREINS ZUNOPINS ESTOQMAT ESTOQBAR ESTOQDEP").split(' ')};
    PatientUser user;
};

}  // namespace

TEST_F(Corrections, RoundsPricesButNeverAgainstTheCorrectionAndAnEstimateWritesNothing) {
    company.add("ESTOQMAT", {{"CODIGOMAT", "D"}, {"PRECOVEN", 1.35}});  // 1.485 would be 1
    const QStringList estimate = printed(user, ESTOQMAT_CORRIGEPRECO, "price_correction",
                                         [&] { fill("TFRMESTOQMATCORRIGEPRECO", false); });
    EXPECT_TRUE(estimate.join(' ').simplified().contains("10,50 possível 12,0000"));
    const QStringList listing =
        printedOnce(user, ESTOQMAT_CORRIGEPRECO, [&] { fill("TFRMESTOQMATCORRIGEPRECO", true); });
    EXPECT_TRUE(listing.join(' ').simplified().contains("10,50 corrigido 12,0000"));
    EXPECT_EQ(listing.filter("Centavos mantidos").size(), 2);
    EXPECT_EQ(numbers("ESTOQMAT", "PRECOVEN"), (QList<double>{12, 0, 7, 1.49}));
    EXPECT_EQ(numbers("ESTOQMAT", "PREVENMOE"), (QList<double>{0, 0.44, 0, 0}));
    // Whoever starts it again is told of it, also in another company with these products.
    files::makeFolder("C:\\DADOS\\EMP02");
    znGERAL.KDIR_EMPRESAATUAL = "\\DADOS\\EMP02";
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] {
        EXPECT_TRUE(user.find<ListBox>("LBXTEXTO").lines().last().contains("fator 1,1000"));
        user.press("BTNCANCELA");
    });
    ESTOQMAT_CORRIGEPRECO();
}

TEST_F(Corrections, AreForThoseWhoMayChangePrices) {
    constexpr int rightToPrices = 138;
    company.logIn("ANA", {rightToPrices});
    for (const auto correct : {ESTOQMAT_CORRIGEPRECO, ESTOQMAT_CORRIGESALDOATUAL}) {
        user.answer("Atualiza Preço de Venda dos produtos");
        correct();
    }
}

TEST_F(Corrections, RevaluesTheStockAndItsDeposits) {
    EXPECT_TRUE(correctBalances().simplified().contains("Depósitos que Foram Corrigidos.........: 2"));
    EXPECT_EQ(numbers("ESTOQMAT", "VALESTATU"), (QList<double>{110, 5, 0}));
    EXPECT_EQ(numbers("ESTOQMAT", "CUSMEDENT"), (QList<double>{27.5, 0, 0}));
    EXPECT_EQ(numbers("ESTOQDEP", "VALESTATU"), (QList<double>{27.5, 82.5, 0}));
}

TEST_F(Corrections, AllProductsStayAsTheyWereWhenADepositIsInUse) {
    company.add("ESTOQMAT", {{"CODIGOMAT", "0"}, {"QTDEATU", 1}, {"VALESTATU", 10}});
    const QScopedValueRollback pause(KPAUSAdoLOCK_REG, 0);
    Installation::Station other([](Installation::Station& station) {
        Table deposits(Installation::folder() + "ESTOQDEP.ADT");
        ASSERT_TRUE(deposits.open() && deposits.next() && deposits.edit());
        station.stay();
    });
    const QStringList listing = printedOnce(user, ESTOQMAT_CORRIGESALDOATUAL, [&] {
        fill("TFRMESTOQMATCORRIGESALDOATUAL", true);
        user.answer("");
    });
    EXPECT_EQ(listing.filter("NENHUM PRODUTO FOI CORRIGIDO").size(), 1);
    EXPECT_EQ(listing.filter("corrigido").size(), 0);
    EXPECT_EQ(numbers("ESTOQMAT", "VALESTATU"), (QList<double>{10, 100, 5, 0}));
    EXPECT_EQ(numbers("ESTOQDEP", "VALESTATU"), (QList<double>{0, 0, 0}));
}

TEST_F(Corrections, ARunThatDiesHalfwayHasCorrectedNothing) {
    Installation::Station other([](Installation::Station& station) {
        Table products(Installation::table("ESTOQMAT").path());
        ASSERT_TRUE(products.open() && products.seek("B") && products.edit());
        station.stay();
    });
    endOtherThreads();
    if (const pid_t run = fork(); run == 0) {
        QTimer death;  // by then it waits for the second product
        QObject::connect(&death, &QTimer::timeout, [] {
            if (priceOfA() == 12) std::_Exit(0);
        });
        death.start(1);
        printedOnce(user, ESTOQMAT_CORRIGEPRECO, [&] { fill("TFRMESTOQMATCORRIGEPRECO", true); });
        std::_Exit(1);
    } else {
        int status = 0;
        waitpid(run, &status, 0);
        EXPECT_EQ(status, 0) << "it came to its end";
    }
    EXPECT_EQ(priceOfA(), 10.5);
}

TEST_F(Corrections, AMovementThatIsPostedMeanwhileSurvives) {
    const QScopedValueRollback pause(KPAUSAdoLOCK_REG, 0);
    std::optional<Installation::Station> other;
    other.emplace([](Installation::Station& station) {
        Table products(Installation::table("ESTOQMAT").path());
        ASSERT_TRUE(products.open() && products.edit());
        station.stay();
        products.set("QTDEATU", 6);
        products.set("VALESTATU", 180);
        products.post();
    });
    // The correction has read the product by then.
    user.whileWaiting = [&] { other.reset(); };
    printedOnce(user, ESTOQMAT_CORRIGESALDOATUAL, [&] {
        fill("TFRMESTOQMATCORRIGESALDOATUAL", true);
        user.answer("Deseja tentar novamente", "Sim");
    });
    EXPECT_EQ(numbers("ESTOQMAT", "QTDEATU").first(), 6);
    EXPECT_EQ(numbers("ESTOQMAT", "VALESTATU").first(), 198);
    EXPECT_EQ(numbers("ESTOQMAT", "CUSMEDENT").first(), 33);
}
