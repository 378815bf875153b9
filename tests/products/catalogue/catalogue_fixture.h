// A company with one product, P1, and the codes that a product needs.
#pragma once

#include <gtest/gtest.h>

#include "framework/state/state.h"
#include "products/catalogue/product_record.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

class Catalogue : public testing::Test {
  protected:
    Catalogue() {
        znGERAL.DATADIA = QDate(2026, 2, 3);
        company.add("ESTOQUNI", {{"CODIGOUNI", "UN"}, {"NOMEUNI", "UNIDADE"}});
        company.add("ESTOQTMA", {{"CLASMAT", "01"}, {"NOMETMA", "REVENDA"}, {"TIPITEMTMA", "00"}});
        company.add(
            "ESTOQCLF",
            {{"CODIGOCLF", "01"}, {"NOMECLF", "FERRAGENS"}, {"ALIIPICLF", 5}, {"CODCESTCLF", "1005800"}});
        company.add("ESTOQFAB", {{"CODFAB", "F1"}, {"NOMEFAB", "METALÚRGICA SUL"}});
        company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}, {"DESCRPRE", "VENDAS NO ATACADO"}});
        company.add("ESTOQPRE", {{"CODIGOPRE", "VAREJO"}, {"DESCRPRE", "VENDAS NO BALCÃO"}});
        addProduct("P1", {{"NOMEMAT", "PARAFUSO"}});
    }

    void addProduct(const QString& code, const Installation::Values& values = {}) {
        company.add("ESTOQMAT", Installation::Values{{"CODIGOMAT", code},
                                                     {"NOMEMAT", "PRODUTO " + code},
                                                     {"CODUNIMAT", "UN"},
                                                     {"CODTMAMAT", "01"},
                                                     {"CLASFISMAT", "01"},
                                                     {"SITUATIMAT", "A"}} +
                                    values);
    }

    Installation company{{"EMPREINS", "ESTOQMAT", "ESTOQUNI", "ESTOQTMA", "ESTOQCLF", "ESTOQGRU", "ESTOQFAB",
                          "ESTOQBAR", "ESTOQPRE", "ESTOQMPR", "ZUNOPLOG"}};
    Table& products = ESTOQMAT.table;
    TestUser user;
};
