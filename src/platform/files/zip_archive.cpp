#include "platform/files/zip_archive.h"

#include <zip.h>

#include <QFile>

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

namespace files {
namespace {

bool add(zip_t* zip, const QString& path) {
    if (!fileExists(path)) return false;
    zip_source_t* source = zip_source_file(zip, QFile::encodeName(hostPath(path)).constData(), 0, -1);
    if (!source) return false;
    const QByteArray name = absolutePath(path).section('\\', -1).toUtf8();
    if (zip_file_add(zip, name.constData(), source, ZIP_FL_ENC_UTF_8) >= 0) return true;
    zip_source_free(source);
    return false;
}

}  // namespace

bool writeZip(const QString& archive, const QStringList& paths) {
    const QString host = hostPath(archive);
    if (host.isEmpty() || paths.isEmpty()) return false;
    zip_t* zip = zip_open(QFile::encodeName(host).constData(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    if (!zip) return false;
    // The archive is written when it is closed, beside the old one, whose place it takes at the end.
    const bool complete =
        std::all_of(paths.begin(), paths.end(), [&](const QString& path) { return add(zip, path); });
    if (complete && zip_close(zip) == 0) return true;
    zip_discard(zip);
    return false;
}

}  // namespace files
