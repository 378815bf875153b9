#include "orders/integration/shared_registers.h"

#include "framework/state/hooks.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/tables/tables_elsewhere.h"
#include "orders/integration/open_balances.h"
#include "orders/integration/shared_stock.h"
#include "parties/customers.h"
#include "parties/suppliers.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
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

void carryMonthlyTotals(const QString& companyFolder, const QString& former, const QString& current) {
    const QString name = DMCONTAS.TBCONTAATL.fileName();
    Table company(companyFolder + DMARQUIVOS.TBEMPREINS.fileName()),
        from(former.section('\\', 0, -2) + "\\" + name), to(current.section('\\', 0, -2) + "\\" + name);
    if (from.path() == to.path() || !files::fileExists(from.path()) || !files::fileExists(to.path()) ||
        !ABRE_NAO_TEM_INDICE(company, OpenMode::Shared) || !ABRE_COM_INDICE(from, OpenMode::Shared) ||
        !ABRE_COM_INDICE(to, OpenMode::Shared))
        return;
    const QString own = files::absolutePath(company.path()).toUpper(), cnpj = company.text("CGCINS");
    const auto isOfSameFirm = [&](const QString& folder) {
        Table other(folder + company.fileName());
        return other.path().toUpper() != own && ABRE_NAO_TEM_INDICE(other, OpenMode::Shared) &&
               other.text("CGCINS") == cnpj;
    };
    const bool isCountedThere =
        std::ranges::any_of(hooks.foldersOfSharers(Table(current))("EMPREINS"), isOfSameFirm);
    ChangeGroup changes;
    for (bool found = from.first(); found; found = from.next()) {
        if (from.text("FLAG_TOT") != cnpj) continue;
        // It may have been there before, or another company of its CNPJ, which goes on counting.
        if (!to.seek(from.text("CODIGOTOT"), from.text("TIPCODTOT"), from.text("MESREFTOT"), cnpj))
            to.append();
        else if (isCountedThere)
            continue;
        else if (!LOCK_REG(to))
            return;
        for (const Column& column : from.columns()) to.set(column.name, from.value(column.name));
        to.post();
    }
    changes.commit();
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
