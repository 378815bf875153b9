#include "framework/tables/stock_balance.h"

#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"

bool ESTOQSAL_LESALDOS(const QString& item, const QString& deposit, const QString& ownership,
                       const QString& owner, const QString& ownerKind) {
    Table& balances = DMESTOQUE.TBESTOQsal;
    const bool isOwn = ownership == "E";
    const QVariantList key{item, deposit, ownership, isOwn ? QString() : owner};
    if (balances.seek(key)) return true;
    if (!APPEND_REG(balances)) return false;
    balances.set("CODMATSAL", item);
    balances.set("CODTDESAL", deposit);
    balances.set("CODPOSSAL", ownership);
    balances.set("CLIFORSAL", isOwn ? QString() : owner);
    balances.set("TIPCODSAL", isOwn ? "N" : ownerKind);
    balances.set("DATAINC", znGERAL.DATADIA);
    balances.set("QUEMINC", znGERAL.CODIGOUSU);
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
