// A company's certificate with its private key, as it comes in a PKCS#12 file (".PFX", ".P12").
//
// It signs documents ("platform/xml/xml_signature.h") and shows a server who asks ("platform/net/http.h").
// Copies share the key; its memory is wiped when the last one goes.
#pragma once

#include <QByteArray>
#include <QDateTime>
#include <QString>
#include <memory>
#include <optional>

class Certificate {
  public:
    // Nothing when there is no such file, it is no PKCS#12 file, it holds no private key, or the password is
    // wrong.
    static std::optional<Certificate> read(const QString& storedPath, const QString& password);

    // The owner's whole name, the most particular part first: "CN=EMPRESA LTDA:12345678000195, O=ICP-Brasil,
    // C=BR".
    const QString& subject() const { return m_subject; }
    const QString& serialNumber() const { return m_serialNumber; }  // hexadecimal
    const QDateTime& validFrom() const { return m_validFrom; }
    const QDateTime& validUntil() const { return m_validUntil; }

    // For the other layers of platform/, which hand them to libraries: PEM texts. The chain holds the
    // certificates of the issuers, when the file has them.
    const QByteArray& certificatePem() const { return m_certificatePem; }
    const QByteArray& chainPem() const { return m_chainPem; }
    const QByteArray& keyPem() const { return *m_keyPem; }

  private:
    Certificate() = default;

    QString m_subject, m_serialNumber;
    QDateTime m_validFrom, m_validUntil;
    QByteArray m_certificatePem, m_chainPem;
    std::shared_ptr<const QByteArray> m_keyPem;
};

// The name of a certificate's owner as Certificate::subject() gives it; empty when the PEM text holds no
// certificate.
QString certificateSubject(const QByteArray& pem);

// What anybody may read in a certificate.
struct CertificateDetails {
    QString subject;
    QDateTime validFrom, validUntil;
};
std::optional<CertificateDetails> certificateDetails(const QByteArray& pem);

// The certificates in the files of a folder (stored path), be they PEM or DER, as one PEM text.
QByteArray issuersIn(const QString& folder);
