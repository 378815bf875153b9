#include "orders/record/order_stages.h"

#include <set>

#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/tables/upkeep/history_cleanup.h"
#include "platform/tables/key_counts.h"
#include "platform/tables/range_walk.h"

namespace {

constexpr const char* kTag = "FATURPED4";

bool isDeleted(const QString& key) {
    return key[0] == '*';
}

OrderStage stageOf(const QString& key) {
    const auto letter = [&](int place) { return key.mid(place, 1).trimmed(); };
    return {letter(1),      letter(2),      letter(3),
            letter(4),      letter(5),      key[6] == 'P' || key[6] == 'C' || key[7] == 'S',
            key[8] == 'S',  key[9] == 'S',  key[10] == 'S',
            key[11] == 'S', key[12] == 'S', key[13] == 'S'};
}

std::unique_ptr<Cursor> cursorByStage(const Table& orders = DMFATURA.TBFATURPED) {
    return cursorBy(orders, kTag);
}

}  // namespace

OrderStage OrderStage::of(const Cursor& order) {
    static const QString key =
        std::ranges::find(Structure::expected("FATURPED")->tags, QString(kTag), &Tag::name)->key;
    return stageOf(order.evaluate(key).leftJustified(14));
}

QList<quint32> ordersAt(const std::function<bool(const OrderStage&)>& isWanted) {
    return ordersAt(DMFATURA.TBFATURPED, isWanted);
}

QList<quint32> ordersAt(const Table& orders, const std::function<bool(const OrderStage&)>& isWanted) {
    const auto order = cursorByStage(orders);
    std::set<std::pair<int, quint32>> found;  // by the order's number
    for (const quint32 record :
         recordsOfKeys(*order, [&](const QString& key) { return !isDeleted(key) && isWanted(stageOf(key)); }))
        if (order->goTo(record)) found.insert({order->integer("NUMEROPED"), record});
    QList<quint32> records;
    for (const auto& [number, record] : found) records << record;
    return records;
}

QList<quint32> ordersWithin(const ColumnRange& range) {
    Table& orders = DMFATURA.TBFATURPED;
    const Position position(orders);
    QList<quint32> records;
    for (RangeWalk walk(orders, {range}); walk.next();) records << orders.recordNumber();
    return records;
}

QMap<int, quint32> countOrders(const std::function<std::optional<int>(const OrderStage&)>& kindOf) {
    constexpr int kNone = -1;
    QMap<int, quint32> counts = countKeys(*cursorByStage(), [&](const QString& key) {
        return isDeleted(key) ? kNone : kindOf(stageOf(key)).value_or(kNone);
    });
    counts.remove(kNone);
    return counts;
}

QList<quint32> siftOrders(const std::function<std::optional<int>(const OrderStage&)>& reasonToPass,
                          std::span<int> counts) {
    for (const auto& [reason, count] : countOrders(reasonToPass).toStdMap())
        counts[size_t(reason)] += int(count);
    return ordersAt([&](const OrderStage& stage) { return !reasonToPass(stage); });
}

int countOrdersSince(const QDate& firstDay, const std::function<bool(const OrderStage&)>& isCounted) {
    const auto countIn = [&](const Table& table, const char* tag) {
        const auto classOf = [&](const QString& key) {
            return !isDeleted(key) && (!isCounted || isCounted(stageOf(key)));
        };
        return int(countKeys(*cursorBy(table, tag), classOf).value(true));
    };
    const bool withHistory = TmanLIMPEZAARQINS().ARQ_PRECISA_LER_HISTORICO(firstDay);
    return countIn(DMFATURA.TBFATURPED, kTag) + (withHistory ? countIn(DMFATURA.TBFATURHPE, "FATURHPE6") : 0);
}
