// The dialog for the codes, history and reference with which an order's instalments become receivables.
#pragma once

#include "orders/record/order.h"

class QPushButton;

// For the order's customer. Changes the order, in memory, only when the user confirms; the button that has
// opened the dialog gets a mark then.
bool FATURA_INTEGRACAO_CONTAS_A_RECEBER(TmanFATURPED& order, QPushButton& button);

// The history that the dialog proposes for that customer is not kept: a title without one gets that of its own.
void forgetProposedHistory(QStringList& history, const QString& customer);
