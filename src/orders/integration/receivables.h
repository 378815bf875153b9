// The receivables of an order, one for each instalment. All that writes belongs inside a ChangeGroup; false
// puts it back, with the reason in KMENS_GERAL unless the user was told.
#pragma once

#include "orders/integration/receivable_plan.h"

class Table;

// One that a bank collects, say, goes only when the user agrees, also when that happens during the question
// about another. For before the ChangeGroup. All of the order's, or those that he doesn't keep.
[[nodiscard]] bool mayDeleteReceivables(const StoredOrder& order);
[[nodiscard]] QStringList receivablesToDelete(const QString& customer, QStringList references);

// A bank goes on collecting what the order cost before, or a title that the order takes over: whether the
// user wants it changed all the same.
[[nodiscard]] bool mayChangeReceivables(const TmanFATURPED& order);

// Of a note that was cancelled, or never came to be: deletes them. One that has been paid, or that may not be
// deleted, stays, and the user is told.
[[nodiscard]] bool withdrawReceivables(const StoredOrder& order);

// Of an order that is deleted. What was paid under its typed reference stays as an advance; of what else was
// paid the user has agreed to lose it.
[[nodiscard]] bool deleteReceivables(const StoredOrder& order);
// The same for those of a quote that was written off.
[[nodiscard]] bool deleteReceivables(const QString& customer, const QStringList& references);

// Calls `work` for each of the order's, with the table on it in which it stands now.
[[nodiscard]] bool forEachReceivable(const StoredOrder& order, const std::function<bool(Table& title)>& work);

// For an order with a typed reference, before it is written: notes references and advance payments in its
// instalments, and deletes the receivables that it had and has no longer. Refuses a reference under which
// another order is owed, and a change of what is owed when a part of that was paid or is suspended. `stored`
// is the order as it was; null for a new one.
[[nodiscard]] bool prepareReceivables(TmanFATURPED& order, const StoredOrder* stored);

// Then, once it is written: makes them, or writes them again. What was agreed in receivables since they were
// written stays, but for what differs from the order as it was.
[[nodiscard]] bool writeReceivables(TmanFATURPED& order, const StoredOrder* former);
// The same for a note that is being issued.
[[nodiscard]] bool FATURPED_TRATA_INTEGRACAOcomCONTASaRECEBER(TmanFATURPED& order);

// What an order that was saved, cancelled or deleted needs less of its advance than before pays the
// customer's others that wait for their issue, and the user is told of the rest. Outside any ChangeGroup.
// They owe what they did where that fails, which he is told, too. Whether it needs less.
bool passOnAdvance(const StoredOrder& order, const StoredOrder& before);

// Once a company that shares its receivables has a code of its own, and not that of another one any more: the
// titles of its orders get it.
[[nodiscard]] bool claimReceivables();

// Titles that an issued note has had and that are nowhere any more: they were lost, or receivables have
// deleted them, or joined them with others.
QStringList vanishedTitlesOf(const StoredOrder& note);

// For a note that was issued without them: makes those that are nowhere, open, settled or suspended, and
// leaves the others as they are. Notes the references as above.
struct AddedReceivables {
    int written = 0, existing = 0;
};
[[nodiscard]] bool addMissingReceivables(TmanFATURPED& order, AddedReceivables& added);
