#include "fiscal_books/accounting/chart/balances.h"

#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/writing.h"
#include "framework/state/pending_work.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/progress.h"

static Table& accounts = DMCTGERAL.TBCONTBPLA;
static Table& months = DMCTGERAL.TBCONTBCSC;

QString MESDEB(int month) {
    return "MESDEB" + TznOBRVCL::INTtoSTR_ZEROS(month, 2);
}

QString MESCRE(int month) {
    return "MESCRE" + TznOBRVCL::INTtoSTR_ZEROS(month, 2);
}

double movedBalance(const QString& group, double balance, double debits, double credits) {
    const bool growsByDebits = IDENTIFICA_CONTA_CREDORAouDEVEDORA(group) == tipgrucredevDEVEDORA;
    return FLOAT_ROUND(balance + (growsByDebits ? debits - credits : credits - debits), 2);
}

// The months of the chart's current account, ready to be changed.
static bool editMonths() {
    const QString account = accounts.text("CODIGOPLA");
    if (!editStamped(months, months.seek(account))) return false;
    months.set("CODCTBSAL", account);
    return true;
}

static Posting postSide(const QString& account, const char* totalColumn, const QString& monthColumn,
                        double value) {
    if (TznOBRVCL::ISSTREMPTY(account)) return Posting::Done;
    if (!CONTBPLA.seek({CONTA_GRAVADA(account)})) {
        KMENS_GERAL = "CONTA INEXISTENTE NO PLANO DE CONTAS: " + account;
        return Posting::AccountMissing;
    }
    if (!LOCK_REG(accounts)) return Posting::Failed;
    addTo(accounts, totalColumn, value);
    accounts.set("SALDOATU", movedBalance(accounts.text("GRUPOPLA"), accounts.number("SALDOANT"),
                                          accounts.number("TOTALDEB"), accounts.number("TOTALCRE")));
    accounts.post();
    if (!editMonths()) return Posting::Failed;
    addTo(months, monthColumn, value);
    months.post();
    znintCONTABIL.ISFAZCASCATA = true;
    return Posting::Done;
}

bool holdChart() {
    const Position position(accounts);
    const auto first = cursorByKey(accounts);
    return !first->first() || (accounts.goTo(first->recordNumber()) && holdRecord(accounts));
}

Posting ATUALIZA_PLANOdeCONTAScomLACTO(int month, const QString& debit, const QString& credit, double value) {
    const QuietlyOpenTables opened({&accounts, &months});
    if (!opened) return Posting::Failed;
    const Position position(accounts);
    if (!holdChart()) return Posting::Failed;
    const Posting debited = postSide(debit, "TOTALDEB", MESDEB(month), value);
    if (debited == Posting::Failed) return debited;
    return std::max(debited, postSide(credit, "TOTALCRE", MESCRE(month), value));
}

// The cascade

namespace {

// All amounts of an account, or their sums: those in the chart, then those of its months.
class Amounts {
  public:
    static Amounts ofCurrentAccount() {
        Amounts own;
        const bool hasMonths = months.seek(accounts.text("CODIGOPLA"));
        for (size_t i = 0; i < kChart.size(); ++i) own.m_values[i] = accounts.number(kChart[i]);
        for (int i = 0; hasMonths && i < 24; ++i)
            own.m_values[kChart.size() + i] = months.number(monthColumn(i));
        return own;
    }

    void add(const Amounts& other) {
        for (size_t i = 0; i < m_values.size(); ++i)
            m_values[i] = FLOAT_ROUND(m_values[i] + other.m_values[i], 2);
    }

    bool writeIntoCurrentAccount() const {
        if (!LOCK_REG(accounts)) return false;
        for (size_t i = 0; i < kChart.size(); ++i) accounts.set(kChart[i], m_values[i]);
        accounts.post();
        if (!editMonths()) return false;
        for (int i = 0; i < 24; ++i) months.set(monthColumn(i), m_values[kChart.size() + i]);
        months.post();
        return true;
    }

  private:
    static QString monthColumn(int place) { return place < 12 ? MESDEB(place + 1) : MESCRE(place - 11); }
    static constexpr std::array kChart{"SALINIEXE", "SALDOANT", "TOTALDEB",
                                       "TOTALCRE",  "SALDOATU", "SALATUEXE"};
    std::array<double, kChart.size() + 24> m_values{};
};

// Backwards through the codes, every account is met after all that stand below it.
bool sumUpwards() {
    std::array<Amounts, AccountLayout::KMAXIMOdeGRAUS + 1> below;  // the next account of each grade
    bool hasMetAnalytic = false;
    TznBARRA bar;
    bar.INICIALIZA(int(accounts.recordCount()), "Aguarde. Atualizando Contas Sintéticas...");
    for (bool found = accounts.last(); found; found = accounts.prior()) {
        bar.SO_CONTA();
        const int grade = std::clamp(accounts.integer("GRAUPLA"), 1, AccountLayout::KMAXIMOdeGRAUS);
        if (accounts.text("TIPOPLA") == "A") {
            below[grade - 1].add(Amounts::ofCurrentAccount());
            hasMetAnalytic = true;
        } else if (hasMetAnalytic) {
            if (!below[grade].writeIntoCurrentAccount()) return false;
            below[grade - 1].add(std::exchange(below[grade], {}));
            hasMetAnalytic = grade > 1;
        }
    }
    return true;
}

GroupTotals totalsOfChart(const char* column) {
    GroupTotals totals;
    const auto account = accounts.newCursor();
    for (int digit = 1; digit <= 9; ++digit)
        if (account->seekPrefix(QString::number(digit)))
            totals.CONTABILIZA_TOTAISdosGRUPOS(account->text("GRUPOPLA"), account->number(column));
    return totals;
}

}  // namespace

void GroupTotals::CONTABILIZA_TOTAISdosGRUPOS(const QString& group, double balance) {
    if (group == "A") assets += balance;
    if (group == "P" || group == "L") liabilities += balance;
    if (group == "R") revenue += balance;
    if (group == "D") expenses += balance;
}

bool GroupTotals::areBalanced() const {
    return FLOAT_ROUND(assets - liabilities, 2) == FLOAT_ROUND(revenue - expenses, 2);
}

void CONTBPLA_CASCATA() {
    REGISTRA("CONTBPLA_CASCATA");
    const OpenTables chart(accounts), balances(months);
    if (!chart || !balances) return;
    const Position position(accounts);
    if (!sumUpwards()) return;
    VALIDA_PLANOdeCONTAS();
    znintCONTABIL.ISFAZCASCATA = false;
}

bool VALIDA_PLANOdeCONTAS() {
    REGISTRA("VALIDA_PLANOdeCONTAS");
    const OpenTables opened(accounts);
    if (!opened) return true;
    const GroupTotals now = totalsOfChart("SALDOATU");
    TznADM::KTBMENSPRINCIPAL(1) =
        "Posição em: " + TznOBRVCL::DTOC(znGERAL.DATADIA) + " as " + QTime::currentTime().toString();
    const std::pair<const char*, double> lines[] = {{"Ativo - Passivo....: ", now.assets - now.liabilities},
                                                    {"   Total do Ativo..: ", now.assets},
                                                    {"   Total do Passivo: ", now.liabilities},
                                                    {"Receita - Despesa..: ", now.revenue - now.expenses},
                                                    {"   Total da Receita: ", now.revenue},
                                                    {"   Total da Despesa: ", now.expenses}};
    int line = 1;
    for (const auto& [caption, value] : lines)
        TznADM::KTBMENSPRINCIPAL(++line) = caption + moneyInColumn(value);
    return now.areBalanced() && totalsOfChart("SALDOANT").areBalanced();
}
