#include "products/stock/numbered_movements.h"

#include "framework/tables/records.h"
#include "products/stock/compositions.h"
#include "products/stock/movement_origins.h"

static constexpr int kMostDigits = 3;

std::unique_ptr<Cursor> movementsByKey() {
    return cursorBy(ESTOQMOV.table, "ESTOQMOV");
}

QString numberedDocument(const QString& document, QChar separator, int rank) {
    return (document + separator + QString::number(rank)).right(KTAMANHOdoNUMNOTA);
}

static QList<TmanESTOQMOV> movementsBeginningWith(const Table& table, const QString& product,
                                                  const QString& prefix) {
    QList<TmanESTOQMOV> found;
    const auto movement = cursorByKey(table);
    for (movement->seekNearest({product, prefix});
         !movement->atEnd() && movement->text("CODMATMOV") == product &&
         movement->rawText("NUMNOTA").startsWith(prefix);
         movement->next())
        found << TmanESTOQMOV::of(*movement);
    return found;
}

QList<TmanESTOQMOV> movementsOf(const QString& product, const QString& document, const Table& table) {
    return movementsBeginningWith(table, product,
                                  document.right(KTAMANHOdoNUMNOTA).leftJustified(KTAMANHOdoNUMNOTA));
}

QList<TmanESTOQMOV> numberedMovementsOf(const QString& product, const QString& document, QChar separator,
                                        const Table& table) {
    // A long document loses one more character with each digit of the rank.
    QStringList prefixes;
    for (int digits = 1; digits <= kMostDigits; ++digits)
        prefixes << (document + separator).right(KTAMANHOdoNUMNOTA - digits);
    prefixes.removeDuplicates();

    QList<TmanESTOQMOV> found;
    for (const QString& prefix : prefixes)
        for (const TmanESTOQMOV& movement : movementsBeginningWith(table, product, prefix)) {
            const int rank = movement.NUMNOTAMOV.mid(prefix.size()).toInt();
            if (rank > 0 && movement.NUMNOTAMOV == numberedDocument(document, separator, rank))
                found << movement;
        }
    return found;
}

// Several products may have been made under one document. Our exits name theirs; one that does not, as the
// stock module writes them, is the entry's unless the composition of another of these products explains it.
static bool belongsTo(const TmanESTOQMOV& exit, const TmanESTOQMOV& entry) {
    if (exit.isEntry() || exit.ORIGEMMOV != KORIGEM_SAIDA_PRODUCAO || exit.CODTDEMOV != entry.CODTDEMOV)
        return false;
    if (exit.REFEMOV != entry.REFEMOV) return exit.REFEMOV == entry.CODMATMOV;
    const QStringList madeOfIt = productsMadeOf(exit.CODMATMOV);
    return madeOfIt.contains(entry.CODMATMOV) || std::ranges::none_of(madeOfIt, [&](const QString& other) {
               return movementsByKey()->seek(other, entry.NUMNOTAMOV, entry.CODTDEMOV);
           });
}

QList<TmanESTOQMOV> componentExitsOf(const TmanESTOQMOV& entry) {
    QList<TmanESTOQMOV> exits;
    if (!entry.isEntry() || entry.ORIGEMMOV != KORIGEM_PRODUCAO) return exits;
    // The index begins with the product: leap from each one to the next, over all of its movements.
    const QString lastDocument(KTAMANHOdoNUMNOTA, u'ÿ');
    const auto movement = movementsByKey();
    for (movement->first(); !movement->atEnd();) {
        const QString product = movement->text("CODMATMOV");
        for (const TmanESTOQMOV& exit : numberedMovementsOf(product, entry.NUMNOTAMOV, u'-'))
            if (belongsTo(exit, entry)) exits << exit;
        movement->seekNearest({product, lastDocument});
        while (!movement->atEnd() && movement->text("CODMATMOV") == product) movement->next();
    }
    return exits;
}

bool hasProductionWithSameExits(const TmanESTOQMOV& entry) {
    if (!entry.isEntry() || entry.ORIGEMMOV != KORIGEM_PRODUCAO) return false;
    const int lastRank = int(ESTOQEXP_LEITEM(entry.CODMATMOV, msgSEM_MENSAGEM).size());
    const QString numberOfLast = numberedDocument(entry.NUMNOTAMOV, u'-', lastRank);
    if (lastRank == 0 || numberOfLast.size() < KTAMANHOdoNUMNOTA) return false;  // nothing is lost
    const auto other = movementsByKey();
    for (bool found = other->seek(entry.CODMATMOV); found && other->text("CODMATMOV") == entry.CODMATMOV;
         found = other->next())
        if (other->text("ORIGEMMOV") == KORIGEM_PRODUCAO && other->text("CODTDEMOV") == entry.CODTDEMOV &&
            other->text("NUMNOTA") != entry.NUMNOTAMOV &&
            numberedDocument(other->text("NUMNOTA"), u'-', lastRank) == numberOfLast)
            return true;
    return false;
}
