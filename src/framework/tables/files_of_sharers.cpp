#include "framework/tables/files_of_sharers.h"

#include "framework/tables/opening.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_files.h"

QStringList ARQUIVOSdaTABELA(const Table& table, const QStringList& foldersOfOthers) {
    const QStringList own = ARQUIVOSdaTABELA(table);
    QStringList paths = own, known;
    for (const QString& path : own) known << files::absolutePath(path).toUpper();
    for (const QString& folder : foldersOfOthers)
        for (const QString& path : own)
            if (const QString other = (folder + path.section('\\', -1)).toUpper();
                !known.contains(other) && tableExists(other))
                paths << other;
    return paths;
}
