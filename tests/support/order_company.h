// The trading company with its orders.
#pragma once

#include "orders/record/order.h"
#include "support/trading_company.h"

struct OrderCompany : TradingCompany {
    // As the menus find a company: with every table of the module, and none of them open.
    void closeAndCreateAllTables();

    // New orders, right as they are, under the next number.
    static TmanFATURPED goodsOrder(const QList<std::pair<QString, double>>& quantities = {{"A7", 10}});
    static TmanFATURPED serviceOrder(double value);  // a base of PIS, COFINS and CSLL
    static TTKTBPEMSERePRO& addProduct(TmanFATURPED& order, const QString& code, double quantity,
                                       double price = 100);
    // Of goods that were sold today with that note. A key is named in its number's place.
    static void makeReturn(TmanFATURPED& order, const char* cfop, int note, const QString& key = {});

    // Saves a new or a loaded one, which is expected to pass.
    static TmanFATURPED saved(TmanFATURPED order);
    static TmanFATURPED loaded(int number, TcadARQUIVO from = cadFATURPED);
    // Issues it today, as its issuer would.
    static TmanFATURPED issued(TmanFATURPED order, int noteNumber);
    static void moveToHistory(int number);

    // So many pieces of A7 are in the deposit, and no more can be sold.
    static void limitStock(double quantity, const Installation::Values& more = {});
};
