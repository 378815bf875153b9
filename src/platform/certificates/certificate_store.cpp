#include "platform/certificates/certificate_store.h"

#include <QCryptographicHash>
#include <QFile>
#include <QStandardPaths>
#include <map>

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

namespace certificateStore {

static std::map<QString, Certificate> unlockedByFile;

static QString fileOf(const QByteArray& pem, const char* extension) {
    return folder() + '\\' + QCryptographicHash::hash(pem, QCryptographicHash::Sha256).toHex().left(32) +
           extension;
}

QString folder() {
    return files::storedPath(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) +
                             "/faturamento/certificados");
}

QList<StoredCertificate> all() {
    QList<StoredCertificate> found;
    for (const QString& name : files::list(folder() + "\\*.pem", files::Entries::Files)) {
        const QByteArray pem = files::readFile(folder() + '\\' + name).value_or(QByteArray());
        const std::optional<CertificateDetails> details = certificateDetails(pem);
        const QString file = fileOf(pem, ".pfx");
        if (details && files::fileExists(file)) found.append({*details, file});
    }
    return found;
}

bool add(const QString& storedPath, const Certificate& certificate) {
    const QByteArray& pem = certificate.certificatePem();
    const std::optional<QByteArray> content = files::readFile(storedPath);
    const bool added = content && files::makeFolder(folder()) &&
                       QFile::setPermissions(files::hostPath(folder()),
                                             QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner) &&
                       files::writeFile(fileOf(pem, ".pfx"), *content) &&
                       files::writeFile(fileOf(pem, ".pem"), pem);
    if (added) keepUnlocked(certificate);
    return added;
}

void keepUnlocked(const Certificate& certificate) {
    unlockedByFile.insert_or_assign(fileOf(certificate.certificatePem(), ".pfx"), certificate);
}

std::optional<Certificate> unlocked(const StoredCertificate& certificate) {
    const auto found = unlockedByFile.find(certificate.file);
    return found == unlockedByFile.end() ? std::nullopt : std::optional(found->second);
}

void lockAll() {
    unlockedByFile.clear();
}

}  // namespace certificateStore
