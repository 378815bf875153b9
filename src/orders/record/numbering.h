// Numbers of orders, quotes, work orders and contract orders, from the counters of the module's
// installation record. No two stations draw the same one, and none that is in use.
//
//   DocumentNumbers numbers(NumberSeries::Orders);
//   order.campNUMEROPED = numbers.draw();
//   if (!edit(order)) numbers.giveBack();
#pragma once

enum class NumberSeries { Orders, Quotes, WorkOrders, ContractOrders };
constexpr int kFirstContractOrder = 8'000'001;  // all others have lower numbers

// Takes the lock of the counters until the caller's ChangeGroup ends: no other station draws a number or adds
// an order meanwhile. It comes before all other locks.
[[nodiscard]] bool lockCounters();

class DocumentNumbers {
  public:
    explicit DocumentNumbers(NumberSeries series) : m_series(series) {}

    // The next free number. 0: another station keeps the record, or none is left; the user was told.
    [[nodiscard]] int draw();
    // The number drawn last was not used: it is the next one again, unless somebody has drawn since.
    void giveBack();
    // A document is stored under this number. When it was typed and not drawn, the counter goes on from it,
    // unless it only fills a gap: other stations may be typing documents with the numbers behind the last
    // one.
    [[nodiscard]] bool continueFrom(int number) const;

  private:
    NumberSeries m_series;
    int m_lastDrawn = 0;
};
