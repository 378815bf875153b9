#include "support/paths.h"

#include <QDir>

QString testDataFolder() { return QStringLiteral(TEST_DATA_FOLDER); }

QString testOutputFolder() {
    const QString folder = QStringLiteral(TEST_OUTPUT_FOLDER);
    QDir().mkpath(folder);
    return folder;
}
