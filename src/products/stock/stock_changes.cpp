#include "products/stock/stock_changes.h"

#include <QDeadlineTimer>
#include <QScopedValueRollback>

#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/records.h"
#include "framework/tables/stock_balance.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/month_checks.h"
#include "platform/tables/change_group.h"
#include "platform/tables/steady_records.h"
#include "products/catalogue/products.h"
#include "products/stock/average_cost.h"
#include "products/stock/movements.h"
#include "products/stock/numbered_movements.h"

static Table& products = DMESTOQUE.TBESTOQmat;
static Table& positions = DMESTOQUE.TBESTOQdep;
static Table& months = DMESTOQUE.TBESTOQsal;

// Records

void setColumns(Table& table, const ColumnValues& values) {
    for (const auto& [column, value] : values) table.set(column, value);
}

static void fillAndPost(Table& table, const ColumnValues& values) {
    setColumns(table, values);
    table.post();
}

bool writeColumns(Table& table, const ColumnValues& values) {
    if (!LOCK_REG(table)) return false;
    fillAndPost(table, values);
    return true;
}

bool writeStamped(Table& table, bool isStored, const ColumnValues& values) {
    if (!editStamped(table, isStored)) return false;
    fillAndPost(table, values);
    return true;
}

bool changeStock(const std::function<bool()>& work) {
    const Position place(products);
    KMENS_GERAL.clear();
    try {
        ChangeGroup changes;
        if (!work()) return false;
        changes.commit();
        return true;
    } catch (const TableError& error) {
        if (error.code() != TableError::ValueTooWide) throw;
        KMENS_GERAL =
            "QUANTIDADE OU VALOR MAIOR QUE O SUPORTADO PELO ESTOQUE. VERIFIQUE OS DADOS INFORMADOS.\r\n"
            "Campo: " +
            error.column();
        return false;
    }
}

static bool editPosition(const StockPosition& position) {
    const Sought sought = ESTOQDEP.seekAndLock(position.key());
    if (sought != Sought::Missing) return sought == Sought::Locked;
    if (!editStamped(positions, false)) return false;
    positions.set("CODMATDEP", position.product);
    positions.set("CODTDEDEP", position.deposit);
    positions.set("CODPOSDEP", position.possession);
    positions.set("CLIFORDEP", position.key().last().toString());
    positions.set("TIPCODDEP", position.isOwn() ? "N" : position.possessorKind);
    return true;
}

StockBatch::StockBatch()
    : m_movements(ESTOQMOV.table), m_products(products), m_positions(positions), m_months(months) {}

void StockBatch::settle(const QString& product) {
    if (m_codes.contains(withoutTrailingBlanks(product))) write();
}

// By deposit first: a product that changes again in the next one has all of the former one written with it.
static QString placeOf(const StockPosition& position) {
    return position.deposit + position.possession + (position.isOwn() ? QString() : position.possessor) +
           '\n' + position.product;
}

bool StockBatch::change(const StockPosition& position, const std::function<bool()>& work) {
    settle(position.product);
    if (!editPosition(position) || !LOCK_REG(products)) return false;
    for (const Addition& addition : m_later.take(placeOf(position)))
        addQuantity(addition.column, addition.quantity);
    if (!work()) return false;
    m_products.take();
    m_positions.take();
    m_codes << withoutTrailingBlanks(position.product);
    return true;
}

void StockBatch::takeMonth() {
    m_months.take();
}

void StockBatch::takeMovement() {
    m_codes << ESTOQMOV.table.text("CODMATMOV");
    m_movements.take();
}

void StockBatch::addLater(const QString& column, const StockQuantities& quantities) {
    QList<StockPosition> changed;
    for (const auto& [position, quantity] : quantities) {
        m_later[placeOf(position)].append({column, position, quantity});
        changed << position;
    }
    lockAhead(changed);
}

bool StockBatch::addRest() {
    while (!m_later.isEmpty()) {
        const StockPosition position = m_later.first().first().position;
        if (!ESTOQMAT.seek({position.product}))
            m_later.remove(m_later.firstKey());
        else if (!change(position, [] { return true; }))
            return false;
    }
    return true;
}

void StockBatch::write() {
    for (RecordBatch* records : {&m_movements, &m_products, &m_positions, &m_months}) records->write();
    m_codes.clear();
}

// Quantities and values

// Balances have a decimal less than movements. Rounded before it is added, a quantity leaves no rest when it
// is taken out again.
static void add(Table& balance, const QString& column, double quantity) {
    balance.set(column, FLOAT_ROUND(balance.number(column) + FLOAT_ROUND(quantity, 3), 3));
}

void addQuantity(const QString& column, double quantity) {
    add(products, column, quantity);
    add(positions, column, quantity);
}

void lockAhead(const QList<StockPosition>& changed) {
    QList<QVariantList> keys;
    for (const StockPosition& position : changed) keys << position.key();
    ESTOQDEP.lockAhead(keys);
}

bool addQuantities(const QString& column, const StockQuantities& quantities) {
    StockBatch batch;
    batch.addLater(column, quantities);
    if (!batch.addRest()) return false;
    batch.write();
    return true;
}

// Of the product or of its position; both are valued at the costs of the product.
static void revalue(Table& balance) {
    const double current =
        FLOAT_ROUND(balance.number("QTDEANT") + balance.number("QTDEENT") - balance.number("QTDESAI"), 3);
    const auto valueAt = [&](const char* cost) {
        return FLOAT_ROUND(std::max(current, 0.0) * products.number(cost), 2);
    };
    setColumns(balance, {{"QTDEATU", current},
                         {"VALESTATU", valueAt("CUSMEDENT")},
                         {"VALATUMOE", valueAt("CUSMEDMOE")},
                         {"VALESTREP", valueAt("ULTCUSENT")},
                         {"VALREPMOE", valueAt("ULTCUSMOE")}});
}

void CALCULA_SALDO_ATUALdoPRODUTO(double averageCost) {
    const double average = FLOAT_ROUND(averageCost, 6), quotation = products.number("ULTCOTAC");
    if (average != products.number("CUSMEDENT"))
        setColumns(products, {{"CUSMEDENT", average},
                              {"CUSMEDMOE", quotation ? FLOAT_ROUND(averageCost / quotation, 6) : 0.0}});
    revalue(products);
    revalue(positions);
}

// The stock module's months

static QString monthOf(const QDate& day) {
    return TznDATAS::DATA_TO_STRING(dtDATAtoMMbAAAA7, day);
}

static QString lastMonthWith(const QDate& day) {
    const QString last = prEST_ULTIMOmesATUALIZADO(), month = monthOf(day);
    return TznDATAS::COMPARACAO_DOIS_MESES(last, month) == compPRIMEIRO_MAIOR_QUE_SEGUNDO ? last : month;
}

QString faultOfStockMonths(const QDate& day) {
    const QScopedValueRollback reason(KMENS_GERAL);
    const QString first = prEST_PRIMEIROmesATUALIZADO(), last = lastMonthWith(day);
    if (monthOf(day) == prEST_MESemLANCAMENTO() || VALIDA_MESESemPROCESSAMENTO(first, last, monthOf(day)))
        return {};
    return "MOVIMENTAÇÃO DE ESTOQUE FORA DO PERÍODO PERMITIDO.\r\nPrimeiro mês atualizado: " + first +
           "\r\nÚltimo mês atualizado: " + last + "\r\nData do movimento: " + TznOBRVCL::DTOC(day);
}

// Tells the stock module that its months must be processed again. All stations share that record: it is only
// taken when something in it changes.
static bool INT_ATUALIZA_INSTALACAO_ESTOQUE(const QDate& day) {
    Table& installation = DMESTOQUE.TBESTOQins;
    if (!znGERAL.IS_I_ESTOQUE || !installation.first() || !faultOfStockMonths(day).isEmpty()) return true;
    if (installation.text("SITUAPRO") == "M" && installation.text("MESLACTOE") == monthOf(day)) return true;
    if (!LOCK_REG(installation)) return false;
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    ColumnValues values{{"SITUAPRO", "M"}};
    if (prEST_MESemLANCAMENTO() != monthOf(day))
        values += ColumnValues{{"MESLACTOE", monthOf(day)}, {"ULTMESATUE", lastMonthWith(day)}};
    fillAndPost(installation, values);
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    return true;
}

// The month of the position; the average cost of all positions stands with the central deposit.
static bool addToMonth(const TmanESTOQMOV& movement, const QString& column, double quantity,
                       StockBatch& batch) {
    const QString month = movement.DATCONTMOV.toString("MM");
    const StockPosition position = movement.position(), central{position.product};
    if (!editStockBalance(position.product, position.deposit, position.possession, position.possessor,
                          position.possessorKind))
        return false;
    add(months, column + month, quantity);
    months.set("VALESTAT" + month, positions.number("VALESTATU"));
    if (position.key() != central.key()) {
        batch.takeMonth();
        if (!editStockBalance(central.product, central.deposit, central.possession, {}, "N")) return false;
    }
    months.set("CUSMEDEN" + month, products.number("CUSMEDENT"));
    batch.takeMonth();
    return true;
}

// Movements

static bool book(const Cursor& stored, const TmanESTOQMOV& movement, double quantity, double averageCost,
                 StockBatch& batch) {
    REGISTRA("ATUALIZA_CADASTROdePRODUTOScomMOVIMENTACAO");
    const char* column = movement.isEntry() ? "QTDEENT" : "QTDESAI";
    addQuantity(column, quantity);
    for (Table* balance : {&products, &positions}) balance->set("ULTCOTAC", stored.number("VALORCOT"));
    CALCULA_SALDO_ATUALdoPRODUTO(averageCost);
    return addToMonth(movement, column, quantity, batch) &&
           INT_ATUALIZA_INSTALACAO_ESTOQUE(movement.DATCONTMOV);
}

static double lastCostOf(double value) {
    return FLOAT_ROUND(value, 4);
}

static bool gaveLastCost(const TmanESTOQMOV& movement) {
    return hasSayInAverage(movement) && products.number("ULTCUSENT") == lastCostOf(movement.CUSUNITMOV);
}

// Whether the product has the date of its last entry or exit from this movement.
static bool wasLast(const TmanESTOQMOV& movement, const char* column) {
    return products.date(column) == movement.DATCONTMOV &&
           (!hasSayInAverage(movement) || gaveLastCost(movement));
}

// Of two on one day the one that was typed last.
static std::pair<QDate, quint32> placeInTime(const Cursor& movement) {
    return {movement.date("DATACONT"), movement.recordNumber()};
}

// Up to the end of the stock's year, without the record `except`; null: there is none.
enum class Entries { All, WithCost };
static std::unique_ptr<Cursor> latestEntryOf(const QString& product, quint32 except = 0,
                                             Entries entries = Entries::All) {
    std::pair<QDate, quint32> latest;
    auto movement = movementsByKey();
    const SteadyRecords steady(*movement);
    for (bool found = movement->seek(product); found && movement->text("CODMATMOV") == product;
         found = movement->next())
        if (const auto entered = placeInTime(*movement);
            movement->text("TIPONFMOV") == "E" && !isAfterStockYear(entered.first) && entered > latest &&
            movement->recordNumber() != except &&
            (entries == Entries::All || hasSayInAverage(TmanESTOQMOV::of(*movement))))
            latest = entered;
    return latest.second != 0 && movement->goTo(latest.second) ? std::move(movement) : nullptr;
}

static ColumnValues lastCosts(const Cursor& entry) {
    const auto cost = [&](const char* name) { return lastCostOf(entry.number(name)); };
    return {{"ULTCUSENT", cost("CUSUNIT")},
            {"ULTCUSMOE", cost("CUSUNIMOE")},
            {"ULTVALENT", cost("VALUNIMOV")},
            {"ULTVALMOE", cost("VALUNIMOE")}};
}

// Of the latest purchase, with all decimals: the product keeps four. Without a stock there are no movements.
// An order asks for each of its products several times, and one that is sold daily has thousands of them.
static double inFull(const char* kept, const char* column) {
    static QHash<QString, double> known;
    static QDeadlineTimer expiry;
    const double last = products.number(kept);
    if (!ESTOQMOV.table.isOpen()) return last;
    if (expiry.hasExpired()) {
        known.clear();
        expiry.setRemainingTime(std::chrono::minutes(1));
    }
    const QString product = products.text("CODIGOMAT"), key = column + product + '|' + ESTOQMOV.table.path();
    if (!known.contains(key) || lastCostOf(known[key]) != last) {
        const auto entry = latestEntryOf(product, 0, Entries::WithCost);
        const double full = entry ? entry->number(column) : last;
        known[key] = lastCostOf(full) == last ? full : last;
    }
    return known[key];
}

double lastEntryCost(double units) {
    const double last = products.number("ULTCUSENT");
    return units * (units == 1 && last >= 0.1 ? last : inFull("ULTCUSENT", "CUSUNIT"));
}

double lastEntryValue(double units) {
    return units * (units == 1 ? products.number("ULTVALENT") : inFull("ULTVALENT", "VALUNIMOV"));
}

// Once an entry has no part in them any more. Purchases of former years may be gone: then there is the
// average that they had left.
static ColumnValues lastCostsWithout(const TmanESTOQMOV& gone, const std::unique_ptr<Cursor>& latest) {
    if (latest) return lastCosts(*latest);
    const double former = lastCostOf(gone.averageBefore);
    return {{"ULTCUSENT", former}, {"ULTVALENT", former}};
}

// Of purchases that are taken back one after the other, the last one leaves what there was before the first.
static bool passOnFormerAverage(const TmanESTOQMOV& deleted, quint32 record) {
    const quint32 first = hasSayInAverage(deleted) ? firstPurchase() : 0;
    if (first <= record) return true;
    const Position place(ESTOQMOV.table);
    return ESTOQMOV.table.goTo(first) && writeColumn(ESTOQMOV.table, "CUSMEDENT", deleted.averageBefore);
}

bool forgetEntry(const TmanESTOQMOV& deleted, quint32 record) {
    ColumnValues values;
    if (deleted.isEntry() && wasLast(deleted, "DTULTENT")) {
        const auto latest = latestEntryOf(deleted.CODMATMOV);
        values.append({"DTULTENT", latest ? latest->date("DATACONT") : QDate()});
    }
    if (gaveLastCost(deleted))
        values += lastCostsWithout(deleted, latestEntryOf(deleted.CODMATMOV, 0, Entries::WithCost));
    if (!values.isEmpty()) {
        if (!LOCK_REG(products)) return false;
        setColumns(products, values);
        revalue(products);
        products.post();
    }
    return passOnFormerAverage(deleted, record);
}

// The last entry or exit, unless there has been a later one. When that was this movement itself, with a date
// typed wrong, the right one takes its place, or an entry that is the latest by now.
static void noteAsLast(const Cursor& stored, const TmanESTOQMOV& movement,
                       const std::optional<Correction>& correction) {
    const TmanESTOQMOV* before = correction && correction->before ? &*correction->before : nullptr;
    // A new one has no number yet, and will be the last.
    const quint32 record = correction ? stored.recordNumber() : std::numeric_limits<quint32>::max();
    const char* column = movement.isEntry() ? "DTULTENT" : "DTULTSAI";
    const bool replacesLast = before && before->isEntry() == movement.isEntry() && wasLast(*before, column);
    const auto isLast = [&](const Table& balance) {
        return balance.date(column) <= movement.DATCONTMOV ||
               (replacesLast && balance.date(column) == before->DATCONTMOV);
    };
    if (isLast(positions)) positions.set(column, movement.DATCONTMOV);
    // Returned goods, which have no cost of their own, may have come in since.
    const bool correctsLastCost = before && gaveLastCost(*before), bringsCost = hasSayInAverage(movement);
    std::unique_ptr<Cursor> other;
    if (correctsLastCost || (bringsCost && (correction || !isLast(products))))
        other = latestEntryOf(movement.CODMATMOV, record, Entries::WithCost);
    if (bringsCost && !(other && placeInTime(*other) > std::pair(movement.DATCONTMOV, record)))
        setColumns(products, lastCosts(stored));
    else if (correctsLastCost)
        setColumns(products, lastCostsWithout(*before, other));

    if (!isLast(products)) return;
    QDate day = movement.DATCONTMOV;
    if (replacesLast && movement.isEntry() && day < before->DATCONTMOV)
        if (const auto later = latestEntryOf(movement.CODMATMOV, record))
            day = std::max(day, later->date("DATACONT"));
    products.set(column, day);
}

bool applyMovement(const Cursor& movement, const std::optional<Correction>& correction, StockBatch& batch) {
    const TmanESTOQMOV applied = TmanESTOQMOV::of(movement);
    return batch.change(applied.position(), [&] {
        noteAsLast(movement, applied, correction);
        const double average = correction                 ? correction->averageCost
                               : hasSayInAverage(applied) ? averageWith(applied)
                                                          : products.number("CUSMEDENT");
        return book(movement, applied, applied.QTDEMOV, average, batch);
    });
}

bool takeBackMovement(const Cursor& movement, double averageCost) {
    const TmanESTOQMOV stored = TmanESTOQMOV::of(movement);
    StockBatch batch;
    const bool isDone = batch.change(stored.position(), [&] {
        return book(movement, stored, -stored.QTDEMOV, averageCost, batch);
    });
    if (isDone) batch.write();
    return isDone;
}
