// A company that issues NF-e from its orders, against the authority for tests, with receivables and stock.
#pragma once

#include "orders/calculation/order_rates.h"
#include "support/installation.h"
#include "support/nfe/tax_authority.h"
#include "support/ui/test_user.h"

// Its customers are "C1" of Santos, "BA" a consumer in Salvador and "EX" abroad; its product is "P1". No
// table is left open.
class Issuing : public testing::Test {
  protected:
    Issuing();

    // Company and "C1" move to Natal, RN, whose authority lets reliefs pass without their code and voids numbers.
    void moveToNatal();

    // An order with what its taxes are computed from. As it is made: 10 of "P1" at 12.34 for "C1", ICMS 18%.
    struct Draft {
        Draft();
        TTKTBPEMSERePRO& line() { return order.KTBPEDPRODUTOS[0]; }
        void setCfop(const QString& cfop) { order.campCODFISPED1 = line().PEM_CODFISPEM = cfop; }

        TmanFATURPED order;
        OrderRates rates;
        ProductRates product;  // of every line
    };
    // Computes and stores it with one instalment; returns its number, the next one. The company's regime is then that of
    // the order.
    int addOrder(Draft draft = {});
    static TmanFATURPED stored(int order);

    // "Remessa", for one order or all, and "Retorno". Each returns its report, with single blanks between the
    // words. `messages` come up during the run.
    QString send(int order = 0, const QStringList& messages = {});
    QString collect(const QStringList& messages = {});
    QString run(const std::function<void()>& function, const std::function<void()>& answers);

    Installation company;
    TaxAuthority authority;
    TestUser user;
};
