// Numbers of service notes, receipts and batches, from the counters of the company's record, which is open.
// A number is on its order before anything is printed or sent, and is never drawn for another one, also when its
// counter was set back: the city of São Paulo would cancel the note that has it.
#pragma once

struct TmanFATURPED;

enum class ServiceCounter { Rps, RentalReceipt, CustomerReceipt, Batch };

// The next number, inside a ChangeGroup and before the lock of an order. 0: another station keeps the record.
[[nodiscard]] int drawNumber(ServiceCounter counter);

// Gives a loaded order its campNUMNFPED: the one that it has, or else the next one, which is written at once.
// Refuses an order that has changed since it was loaded, and loads it anew. Alone, or in a ChangeGroup that
// holds no order yet. False: nothing was written, and the user is told.
[[nodiscard]] bool takeNoteNumber(TmanFATURPED& order, ServiceCounter counter);
