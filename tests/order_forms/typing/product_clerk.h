// A clerk who types orders of goods.
#pragma once

#include "billing_tables/default_cfops.h"
#include "clerk.h"

struct ProductClerk : Clerk {
    static constexpr const char* kHeader = "TFRMPEDINCALTPRODUTOS";

    ProductClerk() {
        EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.102") &&
                    ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.102"));
    }
    void inItems(const Work& work) {
        user.inForm("TFRMPEDDIGPRODUTO", work);
        user.press("BTNPRODUTOS");
    }
    void typeItems(const QString& text) {
        inItems([&] { keys(text + "||"); });
    }
    void removeItem(const QString& code) {
        inItems([&] {
            keys(code + "|");
            user.answer("EXCLUSÃO", "Sim");
            user.press("BTNEXCLUSAOPRODUTO");
            user.press("BTNSAIDA");
        });
    }
    // A new order for C1, which is saved after the work on its items.
    TmanFATURPED withItems(const Work& work) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            inItems([&] {
                work();
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
        return loaded(DMFATURA.TBFATURPED.integer("NUMEROPED"));
    }
    // Number 7 of C1, with ten pieces of each product under its CFOP.
    void addQuote(const char* main, const QMap<QString, QString>& cfopsOfProducts) {
        company.add("FATURCTV",
                    {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"CODFISCTV", main}});
        for (const auto& [product, cfop] : cfopsOfProducts.asKeyValueRange())
            company.add("FATURPEM", {{"NUMPEDPEM", 7},
                                     {"TIPODOCPEM", "C"},
                                     {"CODMATPEM", product},
                                     {"QTDITEPEM", 10},
                                     {"CUSUNIPEM", 100},
                                     {"CODFISPEM", cfop}});
    }
    // Some of it, in a new order.
    void deliverQuoted(const QString& customer, const QString& items) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.type("TXTNUMCOTPED", "7");
            typeItems(items);
            user.press("BTNOK");
        }));
    }
};
