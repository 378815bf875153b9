#include "support/paths.h"

#include <QDir>

// From the test program's own place, so that a checkout can be moved with its build.
static QString fromProgram(const QString& way) {
    return QDir::cleanPath(QFileInfo("/proc/self/exe").canonicalPath() + "/" + way);
}

QString testDataFolder() {
    return fromProgram(WAY_TO_TESTS);
}

QString testOutputFolder() {
    const QString folder = fromProgram("../test-output");
    QDir().mkpath(folder);
    return folder;
}
