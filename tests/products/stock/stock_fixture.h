// A company with stock, whose fiscal year is 2026, and what the tests of the stock ask of it.
#pragma once

#include <gtest/gtest.h>

#include "framework/state/state.h"
#include "framework/tables/module_periods.h"
#include "products/stock/movements.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

class StockTest : public testing::Test {
  protected:
    StockTest() {
        znGERAL.IS_I_ESTOQUE = true;
        znGERAL.DATADIA = QDate(2026, 1, 20);
        company.change("ESTOQINS",
                       {{"PRIMESATUE", "01/2026"}, {"ULTMESATUE", "01/2026"}, {"MESLACTOE", "01/2026"}});
        for (const char* code : {"A", "B", "C", "KIT"})
            company.add("ESTOQMAT", {{"CODIGOMAT", code},
                                     {"NOMEMAT", QString("PRODUTO ") + code},
                                     {"SITUATIMAT", "A"},
                                     {"CODUNIMAT", "UN"}});
        company.add("ESTOQTDE", {{"CODTDE", "01"}, {"NOMETDE", "CENTRAL"}, {"CODPOSTDE", "E"}});
        company.add("ESTOQTDE", {{"CODTDE", "02"}, {"NOMETDE", "FILIAL"}, {"CODPOSTDE", "E"}});
        company.add("ESTOQTDE", {{"CODTDE", "03"}, {"NOMETDE", "CONSIGNADO"}, {"CODPOSTDE", "P"}});
        company.add("CONTACLI", {{"CODIGOCLI", "C1"}, {"RAZSOCCLI", "LOJA DO PORTO"}});
        company.add("CONTAFOR", {{"CODIGOFOR", "F1"}, {"RAZSOCFOR", "METALÚRGICA SUL"}});
        company.open();
    }

    // An entry for origins below 60, else an exit.
    static TmanESTOQMOV movement(const QString& product, const QString& document, const QString& origin,
                                 double quantity, double cost = 10, QDate day = {2026, 1, 15}) {
        return {.CODMATMOV = product,
                .NUMNOTAMOV = document,
                .TIPONFMOV = origin < "60" ? "E" : "S",
                .ORIGEMMOV = origin,
                .ORIGDOMOV = "D",
                .DATCONTMOV = day,
                .DATAEMIMOV = day,
                .QTDEMOV = quantity,
                .CUSUNITMOV = cost,
                .VALUNIMOV = cost};
    }
    static void write(const TmanESTOQMOV& movement) {
        EXPECT_TRUE(ESTOQMOV_ATUALIZA_MOVIMENTACAO(movement)) << KMENS_GERAL.toStdString();
    }

    // -1 when there is no such record.
    static double figure(Table& table, const QVariantList& key, const QString& column) {
        const auto record = table.newCursor();
        return record->seek(key) ? record->number(column) : -1;
    }
    static double product(const QString& code, const char* column) {
        return figure(DMESTOQUE.TBESTOQmat, {code}, column);
    }
    static double position(const StockPosition& where, const char* column) {
        return figure(DMESTOQUE.TBESTOQdep, where.key(), column);
    }
    static double month(const StockPosition& where, const QString& column) {
        return figure(DMESTOQUE.TBESTOQsal, where.key(), column);
    }
    // "A NF1 01 E 10"
    static QStringList movements() {
        QStringList all;
        const auto record = ESTOQMOV.table.newCursor();
        for (bool found = record->first(); found; found = record->next())
            all << QStringList{record->text("CODMATMOV"), record->text("NUMNOTA"), record->text("CODTDEMOV"),
                               record->text("TIPONFMOV"), QString::number(record->number("QTDEMOV"))}
                       .join(' ');
        return all;
    }

    Installation company{{"FATURINS", "EMPREINS", "ESTOQINS", "ESTOQMAT", "ESTOQMOV", "ESTOQDEP", "ESTOQSAL",
                          "ESTOQTDE", "ESTOQEXP", "ESTOQLOC", "ESTOQBAR", "CONTACLI", "CONTAFOR", "CONTAMOE",
                          "CONTACOT", "ZUNOPLOG"}};
    TestUser user;
};
