#include "products/stock/stock_document.h"

#include "framework/text/numbers.h"
#include "products/stock/balances.h"
#include "products/stock/numbered_movements.h"

static constexpr QChar kSeparator = u'/';

bool StockDocument::writeAs(TmanESTOQMOV& movement, const QString& number) {
    movement.NUMNOTAMOV = m_lastNumber = number;
    movement.TIPCODMOV = m_partyKind;
    movement.CLIFORMOV = m_party;
    if (FLOAT_ROUND(movement.QTDEMOV, 4) == 0) return true;
    if (!ESTOQMOV_ATUALIZA_MOVIMENTACAO(movement)) return false;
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

bool StockDocument::write(TmanESTOQMOV line) {
    line.NUMNOTAMOV = m_number;
    return changeStock([&] { return lockProducts(productsMovedBy(line)) && writeAs(line, numberFor(line)); });
}

bool StockDocument::writeCounterpart(TmanESTOQMOV mirror) {
    return writeAs(mirror, QString(m_lastNumber));
}

bool StockDocument::remove(const QString& product) {
    return changeStock([&] {
        return lockProducts({product}) &&
               std::ranges::all_of(storedOf(product), [](const TmanESTOQMOV& stored) {
                   return ESTOQMOV_EXCLUSAO(stored.CODMATMOV, stored.NUMNOTAMOV, stored.CODTDEMOV);
               });
    });
}
