// Orders between memory and their tables. The tables are open (orders/order_tables.h).
//
// Whatever writes finds the order by its number, in the table that it came from, and leaves that table on it.
// False: nothing was written, for another station has the record or has removed it; the user was told.
#pragma once

#include "orders/record/order.h"

class Cursor;
class Table;

Table& tableOfOrders(TcadARQUIVO which);  // the orders or their history
// In the order of CODCLIPED and EMITENFPED.
std::unique_ptr<Cursor> cursorByCustomer(TcadARQUIVO which);
// Those that have one, in the order of NUMCOTPED.
std::unique_ptr<Cursor> cursorByQuote(TcadARQUIVO which);

// fmINCLUSAO: a new order, which keeps a few values of the one before. Any other mode loads the current
// record of the orders, whole; fmDUPLICACAO as the model of a new one.
void FATURPED_PREPVAR(TmanFATURPED& order, TfmINCALT mode);
// Loads the current record of the history, whole.
void FATURHPE_PREPVAR(TmanFATURPED& order);
// Loads by number. False, and nothing changes, when the table has no such order.
[[nodiscard]] bool loadOrder(TmanFATURPED& order, int number, TcadARQUIVO from = cadFATURPED);

// Of a record of the orders.
QList<TKTBFATURA> instalmentsOf(const Cursor& order);

// Takes what follows from the main CFOP, and leaves the table of the CFOPs on it.
void takeMainCfop(TmanFATURPED& order);

// Writes the whole order as not issued, unchecked and without stock or receivables: FATURPED_MANUT_KMENS is
// for those. A new order is only ever appended: one whose number has been taken meanwhile is refused.
[[nodiscard]] bool FATURPED_ATUALIZA1PARTE(TmanFATURPED& order);
// Only what may still change after the issue: transport, salesman, the company's remarks, receivables codes.
[[nodiscard]] bool FATURPED_ATUALIZA2PARTE(TmanFATURPED& order);

// Writes the fields of these columns and nothing else: writeOrderColumns(order, {"IDENFEPED", "NUMNFPED"}).
// DATAALT and DATAIMP take the working day; QUEMALT, QUEMIMP and QUEMCAN the user.
[[nodiscard]] bool writeOrderColumns(const TmanFATURPED& order, const QStringList& columns);

// Date, time, number and receipt of the batch that was sent.
[[nodiscard]] bool ATUALIZA_PEDIDO_COM_REMESSAdeNFeSeNFeM(const TmanFATURPED& order);
// Number, verification code, date and time of the NFS-e; PROTNFEPED has a number that is too long for its
// column. False also when the order has exactly these already.
[[nodiscard]] bool ATUALIZA_PEDIDO_COM_RETORNOdaNFeS(const TmanFATURPED& order);
// Date, number and situation of the note, and who issued it.
[[nodiscard]] bool ATUALIZA_PEDIDO_COM_DADOSdaEMISSAO(const TmanFATURPED& order);
// The order's customer remembers this note as his last one.
[[nodiscard]] bool ATUALIZA_CLIENTEcomULTIMO_FATURAMENTO(const TmanFATURPED& order, int noteNumber);

// Puts the table on the order, whatever its tag and filter. Without a word.
[[nodiscard]] bool seekOrder(Table& orders, int number);
// The orders or their history, standing on that order; null when neither has it.
Table* tableWithOrder(int number);
// Of a record of either table.
bool isCancelledOrder(const Cursor& order);
QString markOfCopies(const Cursor& order);  // as that of the order
// Why a new order can't have this number; empty when it can.
QString objectionToNewNumber(int number);

// Inside a ChangeGroup, which keeps the lock: takes the order's record and reads the order as it is now.
[[nodiscard]] bool lockAndReload(const TmanFATURPED& order, TmanFATURPED& stored);

// Delete the current record, with its items, instalments, texts and accounting entries, and log it. With a
// mode other than fmEXCLUSAO the record goes alone, as when it has moved to the history.
[[nodiscard]] bool FATURPED_EXCMESMO(TfmINCALT mode);
// The entries of an order that is only too old for the history stay in the books.
enum class BookEntries { Removed, Kept };
[[nodiscard]] bool FATURHPE_EXCMESMO(BookEntries entries = BookEntries::Removed);
