// Walks the open commitments, then those of the history and the suspended ones.
//
//   TarqCOMHCOSKIP reader;
//   if (!reader.ABREARQeDATAINICIAL(firstDay)) return;
//   while (reader.ARQNEXT()) total += reader.oARQparaSKIPGERAL->number("VALLIQCZ");
#pragma once

#include "framework/tables/opening.h"
#include "framework/tables/sequential_reader.h"

class TarqCOMHCOSKIP : public TarqSKIPGERAL {
  public:
    // The history is left out where nothing from that day on can have been moved there.
    [[nodiscard]] bool ABREARQeDATAINICIAL(const QDate& firstDay);
    bool ARQNEXT();

    // What the current one counts with in a period: a settled one with what was paid and when, an open one
    // with its net value and when it is expected. By issue, the day is that of the document, if it has one.
    struct Counted {
        QDate vtDATA_SEL;
        double vtVALOR_SEL;
    };
    Counted APURA_DATAeVALOR_DEPENDENDOseBAIXADO(bool isByIssue) const;

    // Deletes the current record alone, without what hangs on it. False: another station has it.
    [[nodiscard]] bool COMPROMISSO_EXCMESMO();

  private:
    struct Source {
        Table* table;
        const char* name;
    };
    bool begin(const Source& source);

    QList<Source> m_sources;  // those that are still to come
    std::optional<OpenTables> m_tables;
};
