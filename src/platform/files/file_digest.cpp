#include "platform/files/file_digest.h"

#include <QCryptographicHash>
#include <QFile>

#include "platform/files/stored_path.h"

QByteArray files::fileDigest(const QString& path) {
    QFile file(hostPath(path));
    QCryptographicHash hash(QCryptographicHash::Sha256);
    return file.open(QIODevice::ReadOnly) && hash.addData(&file) ? hash.result() : QByteArray();
}
