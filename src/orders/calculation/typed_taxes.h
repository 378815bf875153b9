// Taxes that somebody has typed for a product in place of the computed ones. Each is the tax of an amount, and
// follows that when quantity, price, discount or expenses change.
#pragma once

#include "orders/calculation/product_lines.h"

class TypedTaxes {
  public:
    // The lines still have the amounts for which they were typed.
    TypedTaxes(const TmanFATURPED& order, const ProductLines& lines);

    // Each as soon as all is computed that its amount includes.
    void followIpi() const;
    void followIcmsAndContributions() const;
    void followSubstitution() const;

  private:
    using AmountOf = double (*)(const TmanFATURPED& order, const ProductLine& product);
    struct Tax {
        bool TTKTBPEMSERePRO::*isTyped;
        double TTKTBPEMSERePRO::*base, TTKTBPEMSERePRO::*rate, TTKTBPEMSERePRO::*value;
        AmountOf amountOf;
    };
    struct Change {
        double former, now;
    };
    Change changeOf(size_t i, AmountOf amountOf) const;
    double followList(size_t i, double formerPrice) const;  // 0 where none is meant
    void follow(const Tax& tax) const;

    const TmanFATURPED& m_order;
    const ProductLines& m_lines;
    std::vector<TTKTBPEMSERePRO> m_asTyped;  // none where they follow nothing
};
