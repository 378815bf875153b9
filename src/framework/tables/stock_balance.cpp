#include "framework/tables/stock_balance.h"

#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"

static Table& balances = DMESTOQUE.TBESTOQsal;

static QVariantList keyOf(const QString& item, const QString& deposit, const QString& ownership,
                          const QString& owner) {
    return {item, deposit, ownership, ownership == "E" ? QString() : owner};
}

bool editStockBalance(const QString& item, const QString& deposit, const QString& ownership,
                      const QString& owner, const QString& ownerKind) {
    const QVariantList key = keyOf(item, deposit, ownership, owner);
    const Sought sought = seekAndLock(balances, key);
    if (sought != Sought::Missing) return sought == Sought::Locked;
    if (!APPEND_REG(balances)) return false;
    balances.set("CODMATSAL", item);
    balances.set("CODTDESAL", deposit);
    balances.set("CODPOSSAL", ownership);
    balances.set("CLIFORSAL", key.last().toString());
    balances.set("TIPCODSAL", ownership == "E" ? "N" : ownerKind);
    balances.set("DATAINC", znGERAL.DATADIA);
    balances.set("QUEMINC", znGERAL.CODIGOUSU);
    return true;
}

bool ESTOQSAL_LESALDOS(const QString& item, const QString& deposit, const QString& ownership,
                       const QString& owner, const QString& ownerKind) {
    const QVariantList key = keyOf(item, deposit, ownership, owner);
    if (balances.seek(key)) return true;
    if (!editStockBalance(item, deposit, ownership, owner, ownerKind)) return false;
    balances.post();
    // Another station may have created the same balance in this moment. The first one counts for both.
    const quint32 created = balances.recordNumber();
    if (balances.seek(key) && balances.recordNumber() != created) {
        const quint32 first = balances.recordNumber();
        if (balances.goTo(created)) (void)balances.remove();
        balances.goTo(first);
    }
    return true;
}
