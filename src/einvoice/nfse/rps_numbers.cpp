#include "einvoice/nfse/rps_numbers.h"

#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "orders/integration/order_locks.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "orders/record/orders_of_note.h"

int drawNumber(ServiceCounter counter) {
    constexpr const char* columns[] = {"NUMRPSEMP", "NUMLOCEMP", "NUMRECEMP", "NUMLOTRPSI"};
    const char* const column = columns[int(counter)];
    Table& company = DMARQUIVOS.TBEMPREINS;
    if (!LOCK_REG(company)) return 0;
    const int number = company.integer(column) + 1;
    company.set(column, number);
    company.post();
    return number;
}

// A new number brings the series of its counter along: the company may have begun another since the order was saved.
static void takeSeries(TmanFATURPED& order, ServiceCounter counter) {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    if (order.campCONTEUDPED != "S" || counter == ServiceCounter::CustomerReceipt) return;
    order.campSERIEPED = company.text(counter == ServiceCounter::RentalReceipt ? "SERLOCEMP" : "SERRPSEMP");
}

bool takeNoteNumber(TmanFATURPED& order, ServiceCounter counter) {
    TmanFATURPED numbered = order;
    const bool isTaken = allOrNothing([&] {
        if (numbered.campNUMNFPED == 0) {
            takeSeries(numbered, counter);
            do numbered.campNUMNFPED = drawNumber(counter);
            while (numbered.campNUMNFPED != 0 && isNumberOfAnotherOrder(numbered));
        }
        return numbered.campNUMNFPED != 0 && lockUnchanged(order) &&
               writeOrderColumns(numbered, {"NUMNFPED", "SERIEPED"}) && lockAndReload(order, numbered);
    });
    if (isTaken) order = numbered;
    return isTaken;
}
