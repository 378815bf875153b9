// Titles change at random, from two stations in turn. After every step the customer's balance, his months,
// the bank and accounting must agree with them. Other courses of events: --gtest_random_seed=2, 3...
#include <QTimer>
#include <random>

#include "finance/commitments/commitment_deletion.h"
#include "finance_company.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "platform/tables/change_group.h"
#include "support/sums.h"

namespace {

struct Agreement : FinanceCompany {
    Agreement() {
        znGERAL.IS_I_RECON = true;
        company.create({"RECONLAN", "RECONHLA"});
        company.logIn("MARIA");
        Accounting::addEventLine("TITULO", "LIQUI", Accounting::customers, Accounting::sales, "TITULO %");
        Accounting::addEventLine("OUTRO", "LIQUI", Accounting::customers, Accounting::taxes, "OUTRO %");
        Accounting::addEventLine("RECEBE", "LIQUI", Accounting::taxesDue, Accounting::customers, "BAIXA %");
    }

    int dice(int sides) { return int(random() % unsigned(sides)); }
    QString any(const char* situation) {
        const QStringList titles = Accounting::rows("CONTACOM", {"SITUACOM", "REFECOM"}).filter(situation);
        return titles.isEmpty() ? QString() : titles[dice(int(titles.size()))].mid(2);
    }

    // Steps

    void type() { store(title("R", QString("%1").arg(dice(1'000'000)), 0)); }
    void alter() {
        if (const QString reference = any("A|"); !reference.isEmpty()) store(load(reference));
    }
    void store(TmanCONTACOM c) {
        c.campVALTITCZ = c.campVALCONTCOM = (1 + dice(500'000)) / 100.0;
        c.DATCONTCOM = QDate(2026, 3 + dice(2), 1);
        c.campPRELIQCOM = QDate(2026, 5 + dice(2), 4);
        c.CODEVECOM = dice(3) ? "TITULO" : "OUTRO";
        EXPECT_TRUE(c.COMPETENCIA_INTEGRACAO_COM_CONTABIL(orilctLEITURA_ARQUIVO));
        write(c);
    }
    void pay() {
        if (const QString reference = any("A|"); !reference.isEmpty()) payTitle(reference);
    }
    void payTitle(const QString& reference) {
        TmanCONTACOM c = load(reference);
        c.campDATLIQCOM = QDate(2026, 4, 20);
        c.campCZLIQUI = dice(2) ? c.campVALLIQCZ : FLOAT_ROUND(c.campVALLIQCZ / 2, 2);
        c.CODEVEBAI = "RECEBE";
        EXPECT_TRUE(c.BAIXA_INTEGRACAO_COM_CONTABIL(orilctLEITURA_ARQUIVO));
        settle(reference, c.campCZLIQUI, c.campCZLIQUI < c.campVALLIQCZ);
        change(reference, {{"CODCCCCOM", "1234-5"}, {"CODEVEBAI", "RECEBE"}});
        company.add("RECONLAN", {{"CODCONTA", "1234-5"},
                                 {"CODCOMLAN", "DUP"},
                                 {"CLIFORLAN", "123"},
                                 {"REFELAN", reference},
                                 {"RECONBAN", "N"}});
        EXPECT_TRUE(c.GRAVA_INTEGRACAO_COM_CONTABIL());
    }
    void reverse() {
        const OpenTables tables(CONTACOM.table);
        if (CONTACOM.seek({"123", any("T|")})) EXPECT_TRUE(EFETUA_REVERSAOdaBAIXAdoCOMPROMISSO());
    }
    void remove() { EXPECT_TRUE(EXCLUSAO_PARCELASdoCONTAS("123", {any("|")})); }
    // Somebody pays it while the user is asked, who is asked anew.
    void removeWhilePaid() {
        const QString reference = any("A|");
        if (reference.isEmpty()) return;
        const bool agrees = dice(2);
        QTimer::singleShot(0, [&] { payTitle(reference); });
        user.answer("Referência: " + reference, "Sim");
        user.answer("ALTERADO EM OUTRO EQUIPAMENTO", agrees ? "Sim" : "Não");
        EXPECT_EQ(CONTACOM_EXCLUSAO("123", reference, opcCOM_CONFIRMACAO), agrees);
    }
    void takeEntries() { accounting.takeEntries(); }

    void expectAgreement() {
        const auto isOpen = [](const QString& key) { return key.startsWith('A'); };
        EXPECT_EQ(Sums("CONTACLI", {"CODIGOCLI"}, "TOTALCZCLI"),
                  Sums("CONTACOM", {"SITUACOM", "CLIFORCOM"}, "VALLIQCZ", isOpen).byLastKey());
        const Sums documents("CONTACOM", {"SITUACOM"}, "VALCONTCOM"),
            paid("CONTACOM", {"SITUACOM"}, "CZLIQUI");
        EXPECT_EQ(Sums("CONTATOT", {"TIPCODTOT"}, "CONACUMES").total("C"), documents.total("A"));
        EXPECT_EQ(Sums("CONTATOT", {"TIPCODTOT"}, "BAIACUMES").total("C"), documents.total("T"));
        EXPECT_EQ(Accounting::rows("RECONLAN", {}).size(),
                  Accounting::rows("CONTACOM", {"SITUACOM"}).count("T"));

        // Accounting has taken some of the entries, whatever has happened to their titles since.
        Sums entries, taken;
        qsizetype count = 0;
        for (const char* file : {"CONTBINT", "CONTBL03", "CONTBL04"}) {
            count += Accounting::rows(file, {}).size();
            for (const auto& [origin, value] : Sums(file, {"ORIGEMLAN"}, "VALORLAN")) {
                entries.add(origin, value);
                if (file != QLatin1String("CONTBINT")) taken.add("A", value);
            }
        }
        EXPECT_EQ(entries.total("F"), Sums("CONTACOM", {"TIPOCOMCOM"}, "VALLIQCZ").total("R"));
        EXPECT_EQ(entries.total("E"), paid.total("T"));
        EXPECT_EQ(count, Accounting::rows("CONTBLOG", {}).size());
        EXPECT_EQ(Sums("CONTBPLA", {"TIPOPLA"}, "TOTALDEB"), taken);
    }

    const Accounting accounting{company};
    std::mt19937 random{unsigned(GTEST_FLAG_GET(random_seed))};
};

TEST_F(Agreement, OfTitlesBalancesMonthsBankAndAccounting) {
    using Step = void (Agreement::*)();
    constexpr std::pair<const char*, Step> steps[] = {
        {"type", &Agreement::type},        {"type", &Agreement::type},
        {"alter", &Agreement::alter},      {"alter", &Agreement::alter},
        {"pay", &Agreement::pay},          {"pay", &Agreement::pay},
        {"reverse", &Agreement::reverse},  {"remove", &Agreement::remove},
        {"take", &Agreement::takeEntries}, {"remove while paid", &Agreement::removeWhilePaid}};
    const auto work = [&](auto&&...) {
        for (int i = 0; i < 6 && !HasFailure(); ++i) {
            const auto& [name, step] = steps[dice(int(std::size(steps)))];
            (this->*step)();
            expectAgreement();
            if (HasFailure()) ADD_FAILURE() << "after " << name << ", seed " << GTEST_FLAG_GET(random_seed);
        }
    };
    for (int turn = 0; turn < 3 && !HasFailure(); ++turn) {
        work();
        Installation::Station other(work);
        random.discard(100);  // it draws the same numbers
    }
}

}  // namespace
