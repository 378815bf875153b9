#include "platform/xml/xml_signature.h"

#include <xmlsec/crypto.h>
#include <xmlsec/errors.h>
#include <xmlsec/xmldsig.h>
#include <xmlsec/xmlsec.h>
#include <xmlsec/xmltree.h>

#include "platform/certificates/certificate.h"
#include "platform/xml/xml_document.h"

namespace {

using Context = std::unique_ptr<xmlSecDSigCtx, void (*)(xmlSecDSigCtx*)>;

// Starts the signature library on its first use.
void prepareLibrary() {
    static const bool ready = [] {
        xmlSecErrorsDefaultCallbackEnableOutput(0);
        return xmlSecInit() == 0 && xmlSecCryptoAppInit(nullptr) == 0 && xmlSecCryptoInit() == 0;
    }();
    if (!ready) qFatal("xmlsec");
}

// All elements in document order.
template <typename Visit>
void forEachElement(xmlNode* node, const Visit& visit) {
    visit(node);
    for (xmlNode* child = xmlFirstElementChild(node); child; child = xmlNextElementSibling(child))
        forEachElement(child, visit);
}

QString qualifiedName(const xmlNode* node) {
    const QString name = reinterpret_cast<const char*>(node->name);
    return node->ns && node->ns->prefix ? reinterpret_cast<const char*>(node->ns->prefix) + (':' + name)
                                        : name;
}

// Makes "Id" attributes known as what references point at. False when two elements have the same one: a
// reader could then take another element for the signed one.
bool registerIds(xmlDoc* document) {
    bool unique = true;
    forEachElement(xmlDocGetRootElement(document), [&](xmlNode* node) {
        xmlAttr* attribute = xmlHasProp(node, BAD_CAST "Id");
        if (!attribute) return;
        xmlChar* value = xmlNodeListGetString(document, attribute->children, 1);
        if (value && xmlGetID(document, value)) unique = false;
        if (value && unique) xmlAddID(nullptr, document, value, attribute);
        xmlFree(value);
    });
    return unique;
}

bool liesInside(const xmlNode* node, const xmlNode* outer) {
    while (node && node != outer) node = node->parent;
    return node;
}

// The signature without its values, written without any blank since blanks would be signed too.
xmlNode* addTemplate(xmlNode* parent, const SignatureRequest& request) {
    xmlNode* signature = xmlNewChild(parent, nullptr, BAD_CAST "Signature", nullptr);
    xmlSetNs(signature, xmlNewNs(signature, xmlSecDSigNs, nullptr));
    XmlElement element(signature);
    if (!request.signatureId.isEmpty()) element.setAttribute("Id", request.signatureId);

    const QString canonical = reinterpret_cast<const char*>(xmlSecHrefC14N);
    XmlElement info = element.add("SignedInfo");
    info.add("CanonicalizationMethod").setAttribute("Algorithm", canonical);
    info.add("SignatureMethod").setAttribute("Algorithm", reinterpret_cast<const char*>(xmlSecHrefRsaSha1));
    XmlElement reference = info.add("Reference");
    reference.setAttribute("URI", request.signedId.isEmpty() ? "" : '#' + request.signedId);
    XmlElement transforms = reference.add("Transforms");
    transforms.add("Transform").setAttribute("Algorithm", reinterpret_cast<const char*>(xmlSecHrefEnveloped));
    transforms.add("Transform").setAttribute("Algorithm", canonical);
    reference.add("DigestMethod").setAttribute("Algorithm", reinterpret_cast<const char*>(xmlSecHrefSha1));
    reference.add("DigestValue");
    element.add("SignatureValue");
    element.add("KeyInfo").add("X509Data").add("X509Certificate");
    return signature;
}

xmlSecKey* keyOf(const Certificate& certificate) {
    const auto bytes = [](const QByteArray& pem) {
        return reinterpret_cast<const xmlSecByte*>(pem.constData());
    };
    const QByteArray& keyPem = certificate.keyPem();
    const QByteArray& pem = certificate.certificatePem();
    xmlSecKey* key = xmlSecCryptoAppKeyLoadMemory(bytes(keyPem), unsigned(keyPem.size()),
                                                  xmlSecKeyDataFormatPem, nullptr, nullptr, nullptr);
    if (key &&
        xmlSecCryptoAppKeyCertLoadMemory(key, bytes(pem), unsigned(pem.size()), xmlSecKeyDataFormatPem) < 0) {
        xmlSecKeyDestroy(key);
        return nullptr;
    }
    return key;
}

// Long values come in lines, which some receivers refuse.
void removeBlanks(xmlNode* node) {
    for (xmlNode *child = node->children, *next; child; child = next) {
        next = child->next;
        if (child->type != XML_TEXT_NODE) {
            removeBlanks(child);
            continue;
        }
        const QByteArray text =
            QByteArray(reinterpret_cast<const char*>(child->content)).simplified().replace(' ', "");
        xmlNodeSetContent(child, BAD_CAST text.constData());
    }
}

// Only plain enveloped RSA signatures over parts of the document itself: nothing that runs a style sheet,
// takes a shared secret for a key, or fetches something.
void restrictMethods(xmlSecDSigCtx* context) {
    context->enabledReferenceUris = xmlSecTransformUriTypeEmpty | xmlSecTransformUriTypeSameDocument;
    for (const xmlSecTransformId method : {xmlSecTransformInclC14NId, xmlSecTransformExclC14NId}) {
        xmlSecDSigCtxEnableReferenceTransform(context, method);
        xmlSecDSigCtxEnableSignatureTransform(context, method);
    }
    for (const xmlSecTransformId method : {xmlSecTransformEnvelopedId, xmlSecTransformSha1Id})
        xmlSecDSigCtxEnableReferenceTransform(context, method);
    xmlSecDSigCtxEnableSignatureTransform(context, xmlSecTransformRsaSha1Id);
}

SignatureCheck check(xmlNode* signature, bool idsAreUnique) {
    const XmlElement element(signature);
    SignatureCheck result;
    result.signedId = element.find("SignedInfo/Reference").attribute("URI").mid(1);
    const QByteArray pem =
        "-----BEGIN CERTIFICATE-----\n" +
        QByteArray::fromBase64(element.text("KeyInfo/X509Data/X509Certificate").toLatin1()).toBase64() +
        "\n-----END CERTIFICATE-----\n";
    result.signer = certificateSubject(pem);

    const Context context(xmlSecDSigCtxCreate(nullptr), xmlSecDSigCtxDestroy);
    restrictMethods(context.get());
    context->signKey = xmlSecCryptoAppKeyLoadMemory(reinterpret_cast<const xmlSecByte*>(pem.constData()),
                                                    unsigned(pem.size()), xmlSecKeyDataFormatCertPem, nullptr,
                                                    nullptr, nullptr);
    // A signature over several parts, or over some other choice than an element, is none of ours.
    const QByteArray id = result.signedId.toUtf8();
    const bool coversElement = id.isEmpty() || xmlGetID(signature->doc, BAD_CAST id.constData());
    result.isIntact = idsAreUnique && coversElement && context->signKey &&
                      element.find("SignedInfo").children("Reference").size() == 1 &&
                      xmlSecDSigCtxVerify(context.get(), signature) == 0 &&
                      context->status == xmlSecDSigStatusSucceeded;
    return result;
}

}  // namespace

SignedXml signXml(const QByteArray& xml, const SignatureRequest& request, const Certificate& certificate) {
    prepareLibrary();
    SignedXml result;
    const std::optional<XmlDocument> document = XmlDocument::read(xml, &result.fault);
    if (!document) return result;

    xmlNode* parent = nullptr;
    forEachElement(document->root().node(), [&](xmlNode* node) {
        if (qualifiedName(node) == request.parent && !liesInside(node, parent)) parent = node;
    });
    if (!parent) return {{}, "O documento não tem o elemento " + request.parent + "."};
    const QByteArray id = request.signedId.toUtf8();
    if (!registerIds(document->document()) ||
        (!id.isEmpty() && !xmlGetID(document->document(), BAD_CAST id.constData())))
        return {{}, "O documento não tem um único elemento com o Id " + request.signedId + "."};

    xmlNode* signature = addTemplate(parent, request);
    const Context context(xmlSecDSigCtxCreate(nullptr), xmlSecDSigCtxDestroy);
    context->signKey = keyOf(certificate);
    if (!context->signKey || xmlSecDSigCtxSign(context.get(), signature) < 0)
        return {{}, "O certificado não conseguiu assinar: " + certificate.subject()};
    removeBlanks(signature);

    const bool declared = xml.trimmed().startsWith("<?xml");
    result.xml =
        document->toBytes(declared ? XmlDocument::Declaration::With : XmlDocument::Declaration::Without);
    return result;
}

QList<SignatureCheck> checkSignatures(const QByteArray& xml) {
    prepareLibrary();
    const std::optional<XmlDocument> document = XmlDocument::read(xml);
    if (!document) return {};
    const bool idsAreUnique = registerIds(document->document());
    QList<SignatureCheck> result;
    forEachElement(document->root().node(), [&](xmlNode* node) {
        if (xmlSecCheckNodeName(node, xmlSecNodeSignature, xmlSecDSigNs))
            result.append(check(node, idsAreUnique));
    });
    return result;
}
