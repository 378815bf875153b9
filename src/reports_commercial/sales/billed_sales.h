// What the sales reports share: their tables, their explanation, the base of commissions.
#pragma once

#include "framework/reports/report.h"
#include "orders/billed_notes.h"
#include "orders/record/order_instalments.h"

// The orders, their history and items, the installation and the salesmen.
Tables salesTables();

// The next line begins a page with this left title: in a text file too, where titles otherwise stand once.
void beginTitledPage(TznPRINT& print, const QString& title);

// What the commission of an instalment is computed on, as the billing parameters have it.
double commissionBase(const TKTBFATURA& instalment);

// A report's own lines, followed by what is not counted and where the notes are looked for.
QStringList explainSales(const QStringList& lines);
