// The purpose of an NF-e, and the earlier note that it refers to. Checks leave their reason in KMENS_GERAL.
#pragma once

#include <optional>

#include "orders/record/order.h"
#include "orders/saving/order_fault.h"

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
// The order with which goods of this note have come back, or went back to their seller; 0: there is none. One that the
// authority may still authorise counts, a refused one doesn't.
int orderReturning(const TmanFATURPED& note);
// The numbers of those that complete its values or taxes, and stand without it.
QStringList ordersCompleting(const TmanFATURPED& note);
// The number of a note of the customer's own that the books have, or of a branch, with which goods of this
// one have come back; empty: there is none.
QString otherNoteReturning(const TmanFATURPED& note);
// How much of each product of the note has come back, or went back to its seller, beside the order: with
// others, waiting ones too, and with notes of the customer's own or of a branch.
QMap<QString, double> returnedBeside(const TmanFATURPED& order, const ReferencedNote& note);

// What a complementary or adjusting note is about. It is kept in totals that such a note does not compute.
struct ComplementaryValues {
    double vtNFCBASECALCULO = 0, vtNFCVALORIMP = 0, vtNFCVALORUNITARIO = 0, vtNFCQUANTIDADE = 0;
    double vtNFCVALORAJUSTE = 0;
};
ComplementaryValues NOTA_COMPLEMENTAR_ABRE_VALORES(const TmanFATURPED& order);
void NOTA_COMPLEMENTAR_FECHA_VALORES(TmanFATURPED& order, const ComplementaryValues& values);

// What is wrong with the purpose and the references, for the current customer; empty when nothing is.
OrderFault CONSISTE_FINALIDADEdaEMISSAO(const TmanFATURPED& order);

bool CONSISTENCIAdosTRIBUTOS_DEVOLVIDOS(const QString& purpose, int returnedPercent, double returnedIpi);
