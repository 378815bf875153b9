#include "products/fiscal/cfop_parts.h"

constexpr int kWidth = 5;  // of a code in its operation

// And how their goods come back.
constexpr std::pair<const char*, const char*> kOperations[] = {
    {kSale, kSaleBack},
    {kSaleToZones, ".203 .204"},
    {".103 .104", kSaleBack},  // from a van, or at a fair
    {".105 .106", kSaleBack},  // delivered by others
    {".111 .112", kSaleBack},  // of consigned goods, to the industry
    {".113 .114", kSaleBack},  // ... to shops
    {".115 .115", kSaleBack},  // ... that others have left with the company
    {kSaleBilledBefore, kSaleBack},
    {kSaleByOrder, kSaleBack},  // of the buyer
    {".120", kSaleBack},        // ... sent to him by the factory
    {".122 .123", kSaleBack},   // ... to be processed
    {".929", kSaleBack},        // sold at the till
    {kSaleForExport, ".503 .504"},
    {kSaleToMembers, ".215 .216"},  // of a cooperative
    {kSaleOfAssets, ".553"},
    {kTransfer, ".208 .209 .208 .209 .209 .209"},
    {".901", ".902"},   // to be processed
    {".901", ".903"},   // ... and wasn't
    {".905", ".906"},   // stored
    {".908", ".909"},   // lent
    {".912", ".913"},   // shown
    {".915", ".916"},   // repaired
    {".917", ".918"},   // consigned
    {".920", ".921"},   // packaging
    {".924", ".925"}};  // to be processed, by order of the buyer

static QString usualCode(const QString& cfop) {
    const QString code = cfop.mid(1, 4);
    return code == ".107" ? ".101" : code == ".108" ? ".102" : code;
}

QString operationOf(const QString& cfop) {
    const QString code = usualCode(cfop);
    for (const auto& [operation, back] : kOperations)
        for (const char* codes : {operation, back})
            if (code.size() == 4 && QString(codes).contains(code)) return codes;
    return code;
}

QString reverseOf(const QString& operation) {
    for (const auto& [there, back] : kOperations) {
        if (operation == there) return back;
        if (operation == back) return there;
    }
    return operation;
}

QString codeOf(const QString& operation, KindOfGoods goods) {
    return operation.size() < kWidth ? operation : operation.mid(kWidth * int(goods), kWidth - 1);
}

std::optional<KindOfGoods> goodsOf(const QString& cfop) {
    const QString operation = operationOf(cfop);
    if (operation.size() < kWidth) return std::nullopt;
    return KindOfGoods(operation.lastIndexOf(usualCode(cfop)) / kWidth);
}
