// What the routines of accounting share that may run inside the ChangeGroup of a document.
#pragma once

#include <list>

#include "framework/tables/opening.h"
#include "framework/tables/records.h"

// OpenTables without a window: the reason of a refusal is left in KMENS_GERAL.
class QuietlyOpenTables {
  public:
    explicit QuietlyOpenTables(const Tables& tables);
    explicit operator bool() const { return m_areOpen; }

  private:
    std::list<OpenTables> m_tables;
    bool m_areOpen = true;
};

// All of the work or nothing. Its failure is shown, if wanted, when everything has been put back.
[[nodiscard]] bool writeTogether(TmsgOPCAO option, const std::function<bool()>& work);

// Adds to a column of the record that is being edited, to the cent.
void addTo(Table& table, const ColumnRef& column, double value);
