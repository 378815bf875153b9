#include "orders/integration/shared_registers.h"

#include "framework/tables/opening.h"
#include "framework/tables/table_groups.h"
#include "framework/tables/tables_elsewhere.h"
#include "orders/integration/open_balances.h"
#include "orders/integration/shared_stock.h"
#include "parties/customers.h"
#include "parties/suppliers.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "products/catalogue/products.h"

static const QMap<QString, QStringList> registersOfColumns{{"", {"CADMAT", "CADCLI", "CADFOR"}},
                                                           {"CADMAT", {"CADMAT"}},
                                                           {"CADCLI", {"CADCLI"}},
                                                           {"CADFOR", {"CADFOR"}},
                                                           {"CADCOM", {"CADCLI", "CADFOR"}}};

QStringList registersOf(const Table& module, const QString& companyFolder, const QString& column) {
    QStringList paths;
    for (const QString& each : registersOfColumns.value(column)) {
        const QString path = module.text(each);
        paths << files::absolutePath(path.contains('\\') ? path : companyFolder + path).toUpper();
    }
    return paths;
}

void recountRegisters(QStringList paths) {
    paths.removeDuplicates();
    for (const QString& path : std::as_const(paths)) {
        const QString folder = path.section('\\', 0, -2) + "\\", name = path.section('\\', -1);
        if (name == ESTOQMAT.name()) {
            const TablesElsewhere stock(ESTOQMAT_ARQUIVOS(), folder);
            if (files::fileExists(ESTOQMAT.table.path())) (void)recountReservations();
        } else {
            (void)recountBalances(name == CONTACLI.name() ? CONTACLI : CONTAFOR, folder);
        }
    }
}
