#include "platform/certificates/key_operations.h"

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

#include <QCryptographicHash>

#include "platform/certificates/certificate.h"

namespace {

using Context = std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)>;

Context contextOf(const Certificate& certificate) {
    const QByteArray& pem = certificate.keyPem();
    BIO* const source = BIO_new_mem_buf(pem.constData(), int(pem.size()));
    EVP_PKEY* const key = PEM_read_bio_PrivateKey(source, nullptr, nullptr, nullptr);
    Context context(key ? EVP_PKEY_CTX_new(key, nullptr) : nullptr, EVP_PKEY_CTX_free);
    EVP_PKEY_free(key);
    BIO_free(source);
    return context;
}

struct Operation {
    decltype(&EVP_PKEY_sign_init) begin;
    decltype(&EVP_PKEY_sign) run;
    int padding;
    const EVP_MD* digest = nullptr;
};

QByteArray apply(const Operation& operation, const QByteArray& bytes, const Certificate& certificate) {
    const Context context = contextOf(certificate);
    if (!context) return {};
    size_t size = size_t(EVP_PKEY_get_size(EVP_PKEY_CTX_get0_pkey(context.get())));
    QByteArray result(qsizetype(size), '\0');
    const bool isDone =
        operation.begin(context.get()) > 0 &&
        EVP_PKEY_CTX_set_rsa_padding(context.get(), operation.padding) > 0 &&
        (!operation.digest || EVP_PKEY_CTX_set_signature_md(context.get(), operation.digest) > 0) &&
        operation.run(context.get(), reinterpret_cast<uchar*>(result.data()), &size,
                      reinterpret_cast<const uchar*>(bytes.constData()), size_t(bytes.size())) > 0;
    ERR_clear_error();
    return isDone ? result.left(qsizetype(size)) : QByteArray();
}

}  // namespace

QByteArray signWithSha1(const QByteArray& bytes, const Certificate& certificate) {
    return apply({EVP_PKEY_sign_init, EVP_PKEY_sign, RSA_PKCS1_PADDING, EVP_sha1()},
                 QCryptographicHash::hash(bytes, QCryptographicHash::Sha1), certificate);
}

QByteArray encryptFor(const QByteArray& secret, const Certificate& certificate) {
    return apply({EVP_PKEY_encrypt_init, EVP_PKEY_encrypt, RSA_PKCS1_OAEP_PADDING}, secret, certificate);
}

QByteArray decryptWith(const QByteArray& encrypted, const Certificate& certificate) {
    return apply({EVP_PKEY_decrypt_init, EVP_PKEY_decrypt, RSA_PKCS1_OAEP_PADDING}, encrypted, certificate);
}

bool isSignedBy(const QByteArray& bytes, const QByteArray& signature, const QByteArray& publicKey) {
    const auto raw = [](const QByteArray& data) { return reinterpret_cast<const uchar*>(data.constData()); };
    const uchar* encoded = raw(publicKey);
    EVP_PKEY* const key = d2i_PUBKEY(nullptr, &encoded, publicKey.size());
    EVP_MD_CTX* const context = EVP_MD_CTX_new();
    const bool isSigned = key && context &&
                          EVP_DigestVerifyInit(context, nullptr, EVP_sha256(), nullptr, key) == 1 &&
                          EVP_DigestVerify(context, raw(signature), size_t(signature.size()), raw(bytes),
                                           size_t(bytes.size())) == 1;
    EVP_MD_CTX_free(context);
    EVP_PKEY_free(key);
    ERR_clear_error();
    return isSigned;
}
