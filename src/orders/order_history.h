// Orders and quotes of a period, wherever the clean-ups have left them.
#pragma once

#include "framework/tables/opening.h"
#include "framework/tables/sequential_reader.h"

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
