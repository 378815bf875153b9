// Orders and quotes of a period, wherever the clean-ups have left them.
#pragma once

#include "framework/tables/opening.h"
#include "framework/tables/sequential_reader.h"

// The table with the orders of the period: the orders or their history. Null, after a message, when they are
// divided between both. Null dates: all that is in the orders. The module's installation table must be open;
// the one returned is neither opened nor closed here.
Table* REL_ABRE_PEDouHPE(const QDate& from, const QDate& to);

// Whether the current order of either table does not count as billing.
bool REL_NAOeBASEFATURAMENTO(const Table& orders);

// Reads the quotes and then, when the period began before the last clean-up, their history. The date chooses
// the tables, not the records:
//
//   TarqCTVHCTSKIP quotes;
//   if (!quotes.ABREARQeDATAINICIAL(from)) return;
//   while (quotes.ARQNEXT()) use(*quotes.oARQparaSKIPGERAL);
class TarqCTVHCTSKIP : public TarqSKIPGERAL {
  public:
    // Opens the tables until the reader ends. False: one is in use, which was shown.
    bool ABREARQeDATAINICIAL(const QDate& from);
    bool ARQNEXT();  // whether there is a record

  private:
    bool chooseNextTable();
    enum { NotStarted, Quotes, History } KQUALARQLENDOSKIP = NotStarted;
    std::optional<OpenTables> m_tables;
};
