#include "products/stock/stock_document.h"

#include "framework/text/numbers.h"
#include "platform/tables/change_group.h"
#include "products/stock/numbered_movements.h"

static constexpr QChar kSeparator = u'/';

bool StockDocument::owns(const TmanESTOQMOV& stored) const {
    return stored.CLIFORMOV == m_party && (m_party.isEmpty() || stored.TIPCODMOV == m_partyKind);
}

bool StockDocument::isTaken(const QVariantList& key) const {
    const auto stored = movementsByKey();
    return m_written.contains(key) || (stored->seek(key) && !owns(TmanESTOQMOV::of(*stored)));
}

bool StockDocument::writeAs(TmanESTOQMOV& movement, const QString& number) {
    movement.NUMNOTAMOV = m_lastNumber = number;
    movement.TIPCODMOV = m_partyKind;
    movement.CLIFORMOV = m_party;
    if (FLOAT_ROUND(movement.QTDEMOV, 4) == 0) return true;
    if (!ESTOQMOV_ATUALIZA_MOVIMENTACAO(movement)) return false;
    m_written << movement.key();
    return true;
}

bool StockDocument::write(TmanESTOQMOV line) {
    ChangeGroup changes;
    line.NUMNOTAMOV = m_number;
    if (!lockProducts(productsMovedBy(line))) return false;
    // Both sides of a transfer have the same number.
    QString number = m_number.right(KTAMANHOdoNUMNOTA);
    for (int rank = 2; isTaken({line.CODMATMOV, number, line.CODTDEMOV}) ||
                       isTaken({line.CODMATMOV, number, line.SGCODTDEMV});
         ++rank)
        number = numberedDocument(m_number, kSeparator, rank);
    if (!writeAs(line, number)) return false;
    changes.commit();
    return true;
}

bool StockDocument::writeCounterpart(TmanESTOQMOV mirror) {
    return writeAs(mirror, QString(m_lastNumber));
}

bool StockDocument::remove(const QString& product) {
    ChangeGroup changes;
    if (!lockProducts({product})) return false;
    for (const TmanESTOQMOV& stored :
         movementsOf(product, m_number) + numberedMovementsOf(product, m_number, kSeparator)) {
        if (!owns(stored)) continue;
        if (!ESTOQMOV_EXCLUSAO(product, stored.NUMNOTAMOV, stored.CODTDEMOV)) return false;
        m_written.removeAll(stored.key());
    }
    changes.commit();
    return true;
}
