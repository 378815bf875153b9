// What a certificate's RSA key does to plain bytes. Each result is empty when it could not be done.
#pragma once

#include <QByteArray>

class Certificate;

// PKCS#1 signature of their SHA-1 digest.
QByteArray signWithSha1(const QByteArray& bytes, const Certificate& certificate);

// Encrypts a short secret, such as a password, so that only those can read it who have the private key.
QByteArray encryptFor(const QByteArray& secret, const Certificate& certificate);
QByteArray decryptWith(const QByteArray& encrypted, const Certificate& certificate);

// Whether it is the signature of their SHA-256 digest by the owner of a public key (DER).
bool isSignedBy(const QByteArray& bytes, const QByteArray& signature, const QByteArray& publicKey);
