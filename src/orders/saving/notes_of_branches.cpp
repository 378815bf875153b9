#include "orders/saving/notes_of_branches.h"

#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "orders/integration/shared_registers.h"
#include "orders/record/order_store.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

static QString placeOf(const Table& table) {
    return files::absolutePath(table.path()).toUpper();
}

void forEachBranch(
    const std::function<bool(const QString& folder, const Table& orders, TcadARQUIVO kind)>& goesOn) {
    QStringList folders;
    for (const Table* shared : {&DMESTOQUE.TBESTOQmat, &DMCONTAS.TBCONTACLI})
        folders += hooks.foldersOfSharers(*shared)("FATURPED");
    folders.removeDuplicates();
    for (const QString& folder : std::as_const(folders))
        for (const TcadARQUIVO kind : {cadFATURPED, cadFATURHPE}) {
            try {
                const Table& own = tableOfOrders(kind);
                Table orders(folder + own.fileName());
                if (placeOf(orders) != placeOf(own) && files::fileExists(orders.path()) &&
                    ABRE_COM_INDICE(orders, OpenMode::Shared, msgSEM_MENSAGEM) &&
                    !goesOn(folder, orders, kind))
                    return;
            } catch (const TableError&) {
                // Goods can come back without a company whose tables are damaged.
            }
        }
}

TKTBPEMSERePRO goodsOfBranch(const QString& folder, int order) {
    Table items(folder + DMFATURA.TBFATURPEM.fileName()), module(folder + DMARQUIVOS.TBARQINS.fileName());
    if (!ABRE_COM_INDICE(items, OpenMode::Shared, msgSEM_MENSAGEM) ||
        !ABRE_SEM_INDICE(module, OpenMode::Shared, msgSEM_MENSAGEM))
        return {};
    TKTBPEMSERePRO goods = productsElsewhere(items, order);
    const Table& own = DMESTOQUE.TBESTOQmat;
    Table products(registersOf(module, folder, "CADMAT").first() + own.fileName().right(4));
    if (placeOf(products) == placeOf(own)) return goods;
    if (!ABRE_COM_INDICE(products, OpenMode::Shared, msgSEM_MENSAGEM)) return {};
    const auto there = cursorByKey(products), here = cursorByKey(own);
    goods.removeIf([&](const TTKTBPEMSERePRO& line) {
        return !there->seek(line.PEM_CODMATPEM) || !here->seek(line.PEM_CODMATPEM) ||
               there->text("NOMEMAT") != here->text("NOMEMAT");
    });
    return goods;
}
