#include "products/stock/stock_document.h"

#include "framework/text/numbers.h"
#include "products/stock/numbered_movements.h"
#include "products/stock/stock_changes.h"

static constexpr QChar kSeparator = u'/';

bool StockDocument::writeAs(TmanESTOQMOV& movement, const QString& number, StockBatch& batch) {
    movement.NUMNOTAMOV = m_lastNumber = number;
    movement.TIPCODMOV = m_partyKind;
    movement.CLIFORMOV = m_party;
    if (FLOAT_ROUND(movement.QTDEMOV, 4) == 0) return true;
    if (!writeMovement(movement, batch)) return false;
    m_written << movement.key();
    return true;
}

QList<TmanESTOQMOV> StockDocument::storedOf(const QString& product) const {
    auto stored = movementsOf(product, m_number) + numberedMovementsOf(product, m_number, kSeparator);
    stored.removeIf([&](const TmanESTOQMOV& movement) {
        return movement.CLIFORMOV != m_party || (!m_party.isEmpty() && movement.TIPCODMOV != m_partyKind);
    });
    return stored;
}

bool StockDocument::hasMoved(const QString& product, const QString& deposit,
                             const QString& counterpart) const {
    return std::ranges::any_of(storedOf(product), [&](const TmanESTOQMOV& stored) {
        return stored.CODTDEMOV == deposit && stored.SGCODTDEMV == counterpart;
    });
}

bool StockDocument::hasMovedOn(const QDate& day, const QString& product) const {
    return std::ranges::any_of(storedOf(product),
                               [&](const TmanESTOQMOV& stored) { return stored.DATCONTMOV == day; });
}

// That of the line as it was written before, else the first one that is free on both sides of a transfer.
QString StockDocument::numberFor(const TmanESTOQMOV& line) const {
    for (const TmanESTOQMOV& stored : storedOf(line.CODMATMOV))
        if (stored.CODTDEMOV == line.CODTDEMOV && stored.SGCODTDEMV == line.SGCODTDEMV &&
            !m_written.contains(stored.key()))
            return stored.NUMNOTAMOV;
    const auto movement = movementsByKey();
    QString number = m_number.right(KTAMANHOdoNUMNOTA);
    for (int rank = 2; movement->seek(line.CODMATMOV, number, line.CODTDEMOV) ||
                       movement->seek(line.CODMATMOV, number, line.SGCODTDEMV);
         ++rank)
        number = numberedDocument(m_number, kSeparator, rank);
    return number;
}

bool StockDocument::write(QList<TmanESTOQMOV> lines, const StockQuantities& ofOrder) {
    QStringList products;
    QList<StockPosition> positions;
    for (TmanESTOQMOV& line : lines) {
        line.NUMNOTAMOV = m_number;
        products << productsMovedBy(line);
        positions << line.position();
    }
    return changeStock([&] {
        if (!lockProducts(products)) return false;
        lockAhead(positions);
        StockBatch batch;
        batch.addLater("QTDEPED", ofOrder);
        for (TmanESTOQMOV& line : lines) {
            batch.settle(line.CODMATMOV);
            if (!writeAs(line, numberFor(line), batch)) return false;
        }
        if (!batch.addRest()) return false;
        batch.write();
        return true;
    });
}

bool StockDocument::writeCounterpart(TmanESTOQMOV mirror) {
    return changeStock([&] {
        StockBatch batch;
        if (!writeAs(mirror, QString(m_lastNumber), batch)) return false;
        batch.write();
        return true;
    });
}

bool StockDocument::remove(const QString& product) {
    return changeStock([&] {
        return lockProducts({product}) &&
               std::ranges::all_of(storedOf(product), [](const TmanESTOQMOV& stored) {
                   return ESTOQMOV_EXCLUSAO(stored.CODMATMOV, stored.NUMNOTAMOV, stored.CODTDEMOV);
               });
    });
}
