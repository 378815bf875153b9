#include "products/stock/stock_document.h"

#include "framework/state/state.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/opening.h"
#include "framework/text/numbers.h"
#include "framework/ui/dialogs/month_blocking.h"
#include "platform/files/file_operations.h"
#include "products/stock/average_cost.h"
#include "products/stock/movement_origins.h"
#include "products/stock/numbered_movements.h"
#include "products/stock/stock_changes.h"

static constexpr QChar kSeparator = u'/';

// Today, also for who works in an earlier day: the balances of a closed year count nothing more.
static QDate openDay() {
    return std::max(znGERAL.DATADIA, prEST_DIAINICIALdoEXERCICIO());
}

static bool isOfClosedYear(const QDate& day) {
    return day.isValid() && day < prEST_DIAINICIALdoEXERCICIO();
}

// Also a month that is blocked, as long as there is an open day to turn to.
static bool isClosed(const QDate& day) {
    return isOfClosedYear(day) || TblolibMESES(blolibORIGEM_ESTOQUE).hasToMove(day, openDay());
}

bool StockDocument::writeAs(TmanESTOQMOV& movement, const QString& number, StockBatch& batch) {
    movement.NUMNOTAMOV = m_lastNumber = number;
    movement.TIPCODMOV = m_partyKind;
    movement.CLIFORMOV = m_party;
    if (FLOAT_ROUND(movement.QTDEMOV, 4) == 0) return true;
    if (movement.DATCONTMOV.isNull() || isClosed(movement.DATCONTMOV)) {
        const auto stored = movementsByKey();
        movement.DATCONTMOV = stored->seek(movement.key()) ? stored->date("DATACONT") : openDay();
    }
    if (!writeMovement(movement, batch)) return false;
    m_written << movement.key();
    return true;
}

QList<TmanESTOQMOV> StockDocument::storedOf(const QString& product, const Table& table) const {
    auto stored =
        movementsOf(product, m_number, table) + numberedMovementsOf(product, m_number, kSeparator, table);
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

static QString numberOfAnswer(const TmanESTOQMOV& closed) {
    return ("C" + closed.NUMNOTAMOV).right(KTAMANHOdoNUMNOTA);
}

// Whether it was taken back later: it stays, and whoever moves the goods again has a movement of his own.
static bool isAnswered(const TmanESTOQMOV& movement) {
    const auto stored = movementsByKey();
    if (!isClosed(movement.DATCONTMOV) ||
        !stored->seek(movement.CODMATMOV, numberOfAnswer(movement), movement.CODTDEMOV))
        return false;
    const TmanESTOQMOV answer = TmanESTOQMOV::of(*stored);
    return !isOfClosedYear(answer.DATCONTMOV) && answer.isEntry() != movement.isEntry() &&
           answer.CLIFORMOV == movement.CLIFORMOV && answer.QTDEMOV == movement.QTDEMOV;
}

// That of the line as it was written before, else the first one that is free on both sides of a transfer.
QString StockDocument::numberFor(const TmanESTOQMOV& line) const {
    for (const TmanESTOQMOV& stored : storedOf(line.CODMATMOV))
        if (stored.CODTDEMOV == line.CODTDEMOV && stored.SGCODTDEMV == line.SGCODTDEMV &&
            !m_written.contains(stored.key()) && !isAnswered(stored))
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
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();  // its module may have closed the year since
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

// Under a number of its own: the movement that it answers stays, as the closed balances count it.
static TmanESTOQMOV answerTo(const TmanESTOQMOV& closed) {
    TmanESTOQMOV answer = closed;
    answer.TIPONFMOV = closed.isEntry() ? "S" : "E";
    answer.ORIGEMMOV = closed.isEntry() ? KORIGEM_DEVOLUCAO_COMPRA : KORIGEM_DEVOLUCAO_VENDA;
    answer.DATCONTMOV = answer.DATAEMIMOV = openDay();
    answer.TOTPARMOV = 0;
    const QString number = answer.NUMNOTAMOV = numberOfAnswer(closed);
    for (int rank = 2; movementsByKey()->seek(answer.key()); ++rank)
        answer.NUMNOTAMOV = numberedDocument(number, kSeparator, rank);
    return answer;
}

// What it has moved on a day that was closed since, and nobody has taken back. Another year's note may have its
// number.
QList<TmanESTOQMOV> StockDocument::closedOf(const QString& product, const QDate& day) const {
    const auto isOther = [&](const TmanESTOQMOV& movement) {
        return (isOfClosedYear(day) && movement.DATAEMIMOV != day) || isAnswered(movement);
    };
    Table& history = DMESTOQUE.TBESTOQhmo;
    QList<TmanESTOQMOV> moved = storedOf(product);
    moved.removeIf(isOther);
    if (moved.isEmpty() && isOfClosedYear(day) && files::fileExists(history.path()))
        if (const OpenTables opened(history); opened) moved = storedOf(product, history);
    moved.removeIf(isOther);
    return moved;
}

bool StockDocument::standsFor(const QDate& day, const QString& product) const {
    return isClosed(day) ? !closedOf(product, day).isEmpty() : hasMoved(product);
}

// A purchase takes its part of the average cost along, as long as that can still be computed without it.
static bool staysForGood(const TmanESTOQMOV& movement) {
    const QDate& day = movement.DATCONTMOV;
    return isOfClosedYear(day) || (isClosed(day) && !hasSayInAverage(movement));
}

bool StockDocument::takeBack(const QString& product, const QDate& day) {
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    if (!isClosed(day)) return remove(product);
    return changeStock([&] {
        return lockProducts({product}) &&
               std::ranges::all_of(closedOf(product, day), [](const TmanESTOQMOV& movement) {
                   return staysForGood(movement) ? ESTOQMOV_ATUALIZA_MOVIMENTACAO(answerTo(movement))
                                                 : ESTOQMOV_EXCLUSAO(movement.CODMATMOV, movement.NUMNOTAMOV,
                                                                     movement.CODTDEMOV);
               });
    });
}
