// What the descriptions of the registers of customers and suppliers have in common.
#pragma once

#include "framework/registers/register.h"

// The code in the colour of the party's situation, state and name. The suffix is that of the columns.
QList<GridColumn> partyColumns(const char* title, const QString& suffix);

// A table whose records prevent the deletion; the message names it: "NO CADASTRO DE PEDIDOS DE VENDAS".
Register::Use partyUse(Table& table, const char* column, const QString& where, const QString& who,
                       const QString& condition = {});

// Why the party on which the table stands must stay: another company that has the same parties keeps commitments of his.
// This one's go with him.
QString commitmentsElsewhere(const Table& parties);

// Of the positions in which a customer "C" or supplier "F" has a quantity of our stock, or we of his.
QString stockHeldBy(const QString& kind);

// Asks, when the party on which its table stands has commitments, whether they may go with him.
[[nodiscard]] bool confirmLossOfCommitments(const Table& parties);
// Deletes what belongs to the party on which its table stands: commitments, totals, addresses, texts, fiscal
// history, codes that it has for our products. False, after the user was told.
[[nodiscard]] bool deletePartysRecords(Table& parties);

// How the record came into the register, by its letter.
QString originOf(const QString& code);
