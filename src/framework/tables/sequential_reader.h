// Base of the readers that walk a table and its history from the first to the last record.
#pragma once

#include <optional>

#include "framework/tables/upkeep/history_cleanup.h"
#include "framework/ui/progress.h"
#include "platform/tables/table.h"

// Derived readers open their tables and set the period. For each table in turn they set oARQparaSKIPGERAL and
// KNUMEROARQsendoLIDO, and call SKPGERAL_INICIA_LEITURAdoARQUIVO.
class TarqSKIPGERAL {
  public:
    TarqSKIPGERAL() = default;
    virtual ~TarqSKIPGERAL();
    TarqSKIPGERAL(const TarqSKIPGERAL&) = delete;
    TarqSKIPGERAL& operator=(const TarqSKIPGERAL&) = delete;

    // Deleted records are read too, for as long as the reader lives.
    void SKPGERAL_APRESENTA_OS_DELETADOS() { m_deletedVisible.emplace(); }

    Table* oARQparaSKIPGERAL = nullptr;  // the table being read, standing on the current record
    int KNUMEROARQsendoLIDO = -1;        // its number in the catalogue; -1: none
    QString KSTRQUALARQLENDO;            // its name, for titles
    QString KFILTROSKIP;                 // which records; empty: all
    bool KISPRECISALERHISTORICO = true, KISPRECISALERSUSPENSO = false;
    QDate KDATAINICIALdaLEITURA;
    int KTOTREGISTROSPESQUISADOS = 0;
    TznBARRA oznBARRA;
    TmanLIMPEZAARQINS omanLIMPEZAARQINS;

  protected:
    // Goes to the first record that the filter shows; false when there is none.
    bool SKPGERAL_INICIA_LEITURAdoARQUIVO();

  private:
    void removeFilter();

    Table* m_filtered = nullptr;  // carries this reader's filter
    QString m_filter;
    std::optional<DeletedRecordsVisible> m_deletedVisible;
};
