// The earlier note that an NF-e refers to.
#pragma once

#include <optional>

#include "orders/record/order.h"

struct ReferencedNote {
    QString vtpedNFR_IDENFEPED, vtpedNFR_CGCCLI, vtpedNFR_CODFIS1, vtpedNFR_TIPONFPED;
    QString taxRegime, destination;  // of its goods: for use ("S") or not; only our own notes tell
    TKTBPEMSERePRO goods = {};       // what stands of them in the orders or in the books
    // Where a note of the company itself stands; number 0 for any other.
    int orderNumber = 0;
    TcadARQUIVO table = cadFATURPED;
    bool hasAllTaxes = false;  // as only orders have them, the company's or a branch's
    bool isCancelled = false;  // by a branch; the company's own is refused
};
// His CNPJ or CPF. Who is abroad has another one there, or only his code here.
QString documentOfCustomer(const QString& code);
// Moves no table. A referenced access key is taken as it is, unless the company or a branch has cancelled
// that note.
std::optional<ReferencedNote> PESQUISA_NF_REFERENCIADA(const TmanFATURPED& order);
// The sale or loan whose goods come back with the order, or the purchase whose goods it sends back, where we
// have its goods.
std::optional<ReferencedNote> returnedNote(const TmanFATURPED& order);
// What the note has of a product. Blank: nothing, or there is no note.
TTKTBPEMSERePRO lineOf(const std::optional<ReferencedNote>& note, const QString& product);
// What was bought or sold by the box and is kept by the piece has taxes that can be compared, but neither
// price nor quantity.
void forgetOtherUnits(TKTBPEMSERePRO& goods);
