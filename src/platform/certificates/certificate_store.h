// The certificates that this user has installed on this computer, in a folder that nobody else may read.
//
// Each is its PKCS#12 file as it came, locked by its own password, with the public certificate beside it: so
// they can be listed without asking for anything. No password is written anywhere.
#pragma once

#include "platform/certificates/certificate.h"

struct StoredCertificate : CertificateDetails {
    QString file;  // stored path of the PKCS#12 file
};

namespace certificateStore {

QString folder();  // stored path
QList<StoredCertificate> all();

// Copies the file from which the certificate was read, and keeps it unlocked.
[[nodiscard]] bool add(const QString& storedPath, const Certificate& certificate);

// Certificates whose password was given stay usable, in memory only, until the program ends or they are
// locked.
void keepUnlocked(const Certificate& certificate);
std::optional<Certificate> unlocked(const StoredCertificate& certificate);
void lockAll();

}  // namespace certificateStore
