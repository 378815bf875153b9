// A company in São Paulo that sells goods and services, with stock and receivables; its day is 05/03/2026.
#pragma once

#include <gtest/gtest.h>

#include "support/installation.h"

// Customers: "C1" in São Paulo and "C2" in Curitiba, both taxpayers with a CNPJ. Products "A7", "M3", "Z1":
// list price 100, average cost 60, ICMS 18 % here and 12 % in Paraná, IPI 10 %. Terms: "1X" in 30 days, "2X",
// "3X". CFOPs "5.102", "6.102", the purchase "1.102". Service "1401" with ISS 2 %. Carrier "T1". Deposits
// "01", "02". Withheld: PIS, COFINS and CSLL 4.65 % beyond 5000 a month, IRRF 1.5 %, INSS 11 %. All tables
// are open.
struct TradingCompany {
    TradingCompany();
    Installation company;

    // One more CFOP of a sale, like "5.102" but for these columns.
    static void addCfop(const QString& code, const Installation::Values& others = {});
    // And one by which sold goods come back.
    static void addReturnCfop(const QString& code, const Installation::Values& others = {});

    // Records with ";" between them, their columns with "|": rows("FATURPAR", "NUMPARCPAR VALLIQPAR").
    static QString rows(const QString& table, const QString& columns);
    // Of the record with this key.
    static void change(const QString& table, const QVariantList& key, const Installation::Values& values);
    static double figure(const QString& table, const QVariantList& key, const char* column);
};
