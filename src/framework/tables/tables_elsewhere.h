// Has tables in another folder for a scope.
#pragma once

#include "framework/tables/opening.h"

class TablesElsewhere {
  public:
    TablesElsewhere(const Tables& tables, const QString& folder) {
        for (Table* table : tables) {
            m_places.append({table, table->folder()});
            PREPDATABASENAME(*table, folder);
        }
    }
    ~TablesElsewhere() {
        for (const auto& [table, folder] : m_places) PREPDATABASENAME(*table, folder);
    }
    Q_DISABLE_COPY(TablesElsewhere)

  private:
    QList<std::pair<Table*, QString>> m_places;
};
