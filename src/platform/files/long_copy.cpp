#include "platform/files/long_copy.h"

#include <openssl/evp.h>

#include <QFile>
#include <memory>

#include "platform/files/stored_path.h"

// OpenSSL's digest, for it uses the processor's own instructions and Qt's is ten times slower.
QByteArray files::commonDigest(const QString& one, const QString& other, const GoOn& goOn) {
    QFile first(hostPath(one)), second(hostPath(other));
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> hash(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    if (!first.open(QIODevice::ReadOnly) || !second.open(QIODevice::ReadOnly) ||
        !EVP_DigestInit(hash.get(), EVP_sha256()))
        return {};
    QByteArray block(kCopyBlock, Qt::Uninitialized), twin(kCopyBlock, Qt::Uninitialized);
    for (qint64 length = kCopyBlock; length > 0;) {
        length = first.read(block.data(), kCopyBlock);
        if (length < 0 || second.read(twin.data(), kCopyBlock) != length ||
            memcmp(block.constData(), twin.constData(), size_t(length)) != 0 ||
            !EVP_DigestUpdate(hash.get(), block.constData(), size_t(length)) || !goOn())
            return {};
    }
    QByteArray digest(EVP_MD_get_size(EVP_sha256()), '\0');
    return EVP_DigestFinal(hash.get(), reinterpret_cast<unsigned char*>(digest.data()), nullptr)
               ? digest
               : QByteArray();
}
