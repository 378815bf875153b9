#include "platform/tables/interrupted_changes.h"

#include <QFileInfo>

#include "platform/files/stored_path.h"
#include "platform/tables/engine/open_groups.h"
#include "platform/tables/table_error.h"

bool settleInterruptedChanges(const QString& folder) {
    try {
        bool othersAlive = false;
        return settleDeadGroups(QFileInfo(files::hostPath(folder)).canonicalFilePath().toStdString(),
                                othersAlive);
    } catch (const TableError&) {
        return false;
    }
}
