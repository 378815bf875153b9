// Finds the order of a note by the note's number, among the orders and in their history.
#pragma once

#include "einvoice/engine/electronic_invoices.h"
#include "framework/tables/opening.h"
#include "orders/record/order.h"

Tables noteSearchTables();

struct FoundNote {
    TcadARQUIVO table;
    int order;
    QString series, key, situation;
    QDate issued;
};
// Each series counts its notes by itself, so there may be several.
QList<FoundNote> findNotes(int number, TtpntTRATADA kind);

// Loads the order of a note that an authority knows, and puts the customers on its customer. Among several
// the user chooses. False: he has given up, or was told why not.
[[nodiscard]] bool loadNote(TmanFATURPED& order, int number, TtpntTRATADA kind);
// The same with a number that the user is asked for, again after each refusal. False: he has given up.
[[nodiscard]] bool IDENTIFICA_NUMEROdaNOTA_FISCAL(TmanFATURPED& order, TtpntTRATADA kind);
