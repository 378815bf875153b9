#include "platform/certificates/certificate.h"

#include <openssl/bn.h>
#include <openssl/crypto.h>
#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/provider.h>
#include <openssl/x509.h>

#include "platform/files/file_operations.h"

namespace {

template <auto release>
struct Release {
    template <typename T>
    void operator()(T* object) const {
        release(object);
    }
};
using Bio = std::unique_ptr<BIO, Release<BIO_free_all>>;
using Key = std::unique_ptr<EVP_PKEY, Release<EVP_PKEY_free>>;
using Issued = std::unique_ptr<X509, Release<X509_free>>;
using Pkcs12 = std::unique_ptr<PKCS12, Release<PKCS12_free>>;

void freeChain(STACK_OF(X509) * chain) {
    sk_X509_pop_free(chain, X509_free);
}
using Chain = std::unique_ptr<STACK_OF(X509), Release<freeChain>>;

QByteArray contentOf(const Bio& bio) {
    char* data = nullptr;
    const long size = BIO_get_mem_data(bio.get(), &data);
    return QByteArray(data, size);
}

QByteArray pemOf(X509* certificate) {
    const Bio bio(BIO_new(BIO_s_mem()));
    PEM_write_bio_X509(bio.get(), certificate);
    return contentOf(bio);
}

std::shared_ptr<const QByteArray> pemOf(EVP_PKEY* key) {
    const Bio bio(BIO_new(BIO_s_secmem()));
    PEM_write_bio_PrivateKey(bio.get(), key, nullptr, nullptr, 0, nullptr, nullptr);
    return {new QByteArray(contentOf(bio)), [](QByteArray* pem) {
                OPENSSL_cleanse(pem->data(), size_t(pem->size()));
                delete pem;
            }};
}

QString subjectOf(const X509* certificate) {
    const Bio bio(BIO_new(BIO_s_mem()));
    const unsigned long asReadersExpect =
        XN_FLAG_SEP_CPLUS_SPC | XN_FLAG_DN_REV | XN_FLAG_FN_SN | ASN1_STRFLGS_UTF8_CONVERT;
    X509_NAME_print_ex(bio.get(), X509_get_subject_name(certificate), 0, asReadersExpect);
    return QString::fromUtf8(contentOf(bio));
}

QString serialOf(X509* certificate) {
    BIGNUM* number = ASN1_INTEGER_to_BN(X509_get_serialNumber(certificate), nullptr);
    char* text = BN_bn2hex(number);
    const QString result = text;
    OPENSSL_free(text);
    BN_free(number);
    return result;
}

QDateTime timeOf(const ASN1_TIME* time) {
    tm parts{};
    ASN1_TIME_to_tm(time, &parts);
    return QDateTime(QDate(parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday),
                     QTime(parts.tm_hour, parts.tm_min, parts.tm_sec), Qt::UTC)
        .toLocalTime();
}

}  // namespace

std::optional<Certificate> Certificate::read(const QString& storedPath, const QString& password) {
    // Most certificates on the market are still packed with ciphers that count as old.
    static const OSSL_PROVIDER* oldCiphers = OSSL_PROVIDER_try_load(nullptr, "legacy", 1);
    Q_UNUSED(oldCiphers);

    const std::optional<QByteArray> content = files::readFile(storedPath);
    if (!content) return std::nullopt;
    const Bio bio(BIO_new_mem_buf(content->constData(), int(content->size())));
    const Pkcs12 file(d2i_PKCS12_bio(bio.get(), nullptr));
    EVP_PKEY* keyFound = nullptr;
    X509* certificateFound = nullptr;
    STACK_OF(X509)* chainFound = nullptr;
    const bool opened = file && PKCS12_parse(file.get(), password.toUtf8().constData(), &keyFound,
                                             &certificateFound, &chainFound);
    const Key key(keyFound);
    const Issued issued(certificateFound);
    const Chain chain(chainFound);
    if (!opened || !key || !issued) return std::nullopt;

    Certificate result;
    result.m_subject = subjectOf(issued.get());
    result.m_serialNumber = serialOf(issued.get());
    result.m_validFrom = timeOf(X509_get0_notBefore(issued.get()));
    result.m_validUntil = timeOf(X509_get0_notAfter(issued.get()));
    result.m_certificatePem = pemOf(issued.get());
    for (int i = 0; i < sk_X509_num(chain.get()); ++i)
        result.m_chainPem += pemOf(sk_X509_value(chain.get(), i));
    result.m_keyPem = pemOf(key.get());
    return result;
}

std::optional<CertificateDetails> certificateDetails(const QByteArray& pem) {
    const Bio bio(BIO_new_mem_buf(pem.constData(), int(pem.size())));
    const Issued issued(PEM_read_bio_X509(bio.get(), nullptr, nullptr, nullptr));
    if (!issued) return std::nullopt;
    return CertificateDetails{subjectOf(issued.get()), timeOf(X509_get0_notBefore(issued.get())),
                              timeOf(X509_get0_notAfter(issued.get()))};
}

QString certificateSubject(const QByteArray& pem) {
    return certificateDetails(pem).value_or(CertificateDetails()).subject;
}

QByteArray issuersIn(const QString& folder) {
    QByteArray issuers;
    for (const QString& name : files::list(folder + "\\*", files::Entries::Files)) {
        const QByteArray content = files::readFile(folder + '\\' + name).value_or(QByteArray());
        const Bio bio(BIO_new_mem_buf(content.constData(), int(content.size())));
        while (const Issued issued{PEM_read_bio_X509(bio.get(), nullptr, nullptr, nullptr)})
            issuers += pemOf(issued.get());
        const auto* bytes = reinterpret_cast<const unsigned char*>(content.constData());
        if (const Issued issued{d2i_X509(nullptr, &bytes, content.size())}) issuers += pemOf(issued.get());
    }
    ERR_clear_error();  // the ends of the files; the next TLS connection would take them for its own
    return issuers;
}
