// Enveloped XML signatures with a company's certificate.
#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

class Certificate;

struct SignatureRequest {
    // The element that takes the signature as its last child, named as in the text
    // ("ns3:EnviarLoteRpsEnvio"); of several, the one that ends last.
    QString parent;
    // The "Id" of the element that is signed; empty signs the whole document.
    QString signedId;
    // An "Id" for the signature itself, when it shall have one.
    QString signatureId;
};

struct SignedXml {
    QByteArray xml;  // empty when it could not be signed
    QString fault;
};

// The document with its signature, which has no blanks or line breaks and holds the certificate; all else
// stays as it was, with the XML declaration when there was one.
SignedXml signXml(const QByteArray& xml, const SignatureRequest& request, const Certificate& certificate);

struct SignatureCheck {
    bool isIntact = false;  // what was signed has not changed since
    QString signedId;       // the "Id" of the element that the signature covers; empty for the whole document
    QString signer;         // owner of the certificate in it; whether to trust him is for the caller to say
};

// One entry for each signature of the document, in its order; none for a text that is no XML.
QList<SignatureCheck> checkSignatures(const QByteArray& xml);
