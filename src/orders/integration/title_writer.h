// Writes the titles of an order, and into them. All of it belongs inside a ChangeGroup, which false puts
// back.
#pragma once

#include <optional>

#include "company/tax_data.h"
#include "finance/commitments/commitment.h"
#include "orders/integration/receivable_plan.h"

// It is suspended, or was paid before, and may come back: with its note then. What was paid of a cancelled
// one has none any more: it is an advance.
[[nodiscard]] bool noteInTitle(const StoredOrder& order, const FoundTitle& title);
// In the current title, under which reference the order's customer pays in advance.
[[nodiscard]] bool noteAdvance(const StoredOrder& order, Table& titles);
// The same, where it charges orders under other references: none of it is deducted by itself.
[[nodiscard]] bool noteOthers(Table& titles);
// Whether the next order that is paid with the current one has its rebate, too.
[[nodiscard]] bool noteRebate(Table& titles, bool isKept);

// What was agreed on titles holds for those that come in their place.
void passOnRebate(TmanFATURPED& order, double rebate);
// For a message: among them is the one with which receivables have joined what is missing.
QString namesOfOpenTitlesFrom(double value, const QString& customer, const QStringList& others);
// Others were joined with it in receivables: it goes on charging `rest` for them when its order goes.
[[nodiscard]] bool leaveToOthers(const QString& customer, const TKTBFATURA& former, double rest);
// An open title that was typed in receivables is what the order is owed for: with one instalment it becomes
// that of the order, with several they take its place. `former` is the order as it was; null for a new one.
bool takesOverTitle(const TmanFATURPED& order, const StoredOrder* former);

// The order as it was when its titles were written last.
class TitleWriter {
  public:
    TitleWriter(TmanFATURPED& order, const StoredOrder* former) : m_order(order), m_former(former) {}

    [[nodiscard]] bool prepare();
    // Another one's title charges it.
    bool isJoined(const TKTBFATURA& instalment) const {
        return m_joined == Joined::Stay && !findTitle(m_order.campCODCLIPED, instalment.PAR_REFEPAR);
    }
    // Before they are written: titles that receivables have deleted, or renegotiated.
    void tellOfGone() const;
    [[nodiscard]] bool write(const TKTBFATURA& instalment) const;

  private:
    bool takeChosenTitle();
    const TKTBFATURA* formerOf(const QString& reference) const;
    void takeCodes(TmanCONTACOM& title, bool isOwn) const;
    bool hasAdvance(const TmanCONTACOM& title, const TKTBFATURA& former) const;
    double differenceOf(const TmanCONTACOM& title, const TKTBFATURA& former, const TKTBFATURA& now) const;
    [[nodiscard]] bool takeAmount(TmanCONTACOM& title, const TKTBFATURA& instalment,
                                  const TKTBFATURA* former) const;
    void takeDueDate(TmanCONTACOM& title, const TKTBFATURA& instalment, const TKTBFATURA* former) const;
    bool wasPaidBefore(const TKTBFATURA& instalment) const;

    TmanFATURPED& m_order;
    const StoredOrder* const m_former;
    TinsFISCAIS m_taxes;
    std::optional<TmanCONTACOM> m_chosen;
    // Those that are joined stay so until the instalments change: then each has its own value again.
    enum class Joined { None, Stay, Part } m_joined = Joined::None;
    MovedDebts m_moved;        // before that
    double m_lostAdvance = 0;  // was deducted, and isn't any more
};

// Salesman, project and current account of an issued note were corrected: its receivables follow, unless they
// were given others. `former` is the order as it was.
[[nodiscard]] bool correctReceivables(const StoredOrder& order, const StoredOrder& former);
