#include "platform/xml/xml_document.h"

#include <libxml/parser.h>
#include <libxml/tree.h>
#include <libxml/xmlsave.h>

#include <QStringList>
#include <functional>

namespace {

const xmlChar* toXml(const QByteArray& utf8) {
    return reinterpret_cast<const xmlChar*>(utf8.constData());
}

QString fromXml(const xmlChar* text) {
    return QString::fromUtf8(reinterpret_cast<const char*>(text));
}

QString takeText(xmlChar* text) {
    const QString result = fromXml(text);
    xmlFree(text);
    return result;
}

// Typed text may hold control characters, which no XML reader takes.
QByteArray contentOf(const QString& text) {
    QString clean = text;
    clean.removeIf(
        [](QChar c) { return (c < ' ' && c != '\t' && c != '\n' && c != '\r') || c.unicode() >= 0xFFFE; });
    return clean.toUtf8();
}

xmlNode* firstElement(xmlNode* parent, const QByteArray& name) {
    for (xmlNode* node = parent ? xmlFirstElementChild(parent) : nullptr; node;
         node = xmlNextElementSibling(node))
        if (xmlStrEqual(node->name, toXml(name))) return node;
    return nullptr;
}

QByteArray written(const std::function<void(xmlSaveCtxt*)>& save) {
    xmlBuffer* buffer = xmlBufferCreate();
    xmlSaveCtxt* writer = xmlSaveToBuffer(buffer, "UTF-8", XML_SAVE_NO_DECL | XML_SAVE_AS_XML);
    save(writer);
    xmlSaveClose(writer);
    QByteArray bytes(reinterpret_cast<const char*>(xmlBufferContent(buffer)), xmlBufferLength(buffer));
    xmlBufferFree(buffer);
    while (bytes.endsWith('\n')) bytes.chop(1);
    return bytes;
}

}  // namespace

QString XmlElement::name() const {
    return m_node ? fromXml(m_node->name) : QString();
}

QString XmlElement::text() const {
    return m_node ? takeText(xmlNodeGetContent(m_node)) : QString();
}

QString XmlElement::attribute(const QString& name) const {
    return m_node ? takeText(xmlGetProp(m_node, toXml(name.toUtf8()))) : QString();
}

QByteArray XmlElement::toBytes() const {
    return m_node ? written([this](xmlSaveCtxt* writer) { xmlSaveTree(writer, m_node); }) : QByteArray();
}

XmlElement XmlElement::find(const QString& path) const {
    xmlNode* node = m_node;
    for (const QString& name : path.split('/')) node = firstElement(node, name.toUtf8());
    return XmlElement(node);
}

QList<XmlElement> XmlElement::children(const QString& name) const {
    const QByteArray wanted = name.toUtf8();
    QList<XmlElement> result;
    for (xmlNode* node = m_node ? xmlFirstElementChild(m_node) : nullptr; node;
         node = xmlNextElementSibling(node))
        if (wanted.isEmpty() || xmlStrEqual(node->name, toXml(wanted))) result.append(XmlElement(node));
    return result;
}

XmlElement XmlElement::add(const QString& name, const QString& text) {
    const QByteArray prefix = name.contains(':') ? name.section(':', 0, 0).toUtf8() : QByteArray();
    xmlNs* nameSpace = prefix.isEmpty() ? nullptr : xmlSearchNs(m_node->doc, m_node, toXml(prefix));
    const QByteArray content = contentOf(text);
    return XmlElement(xmlNewTextChild(m_node, nameSpace, toXml(name.section(':', -1).toUtf8()),
                                      content.isEmpty() ? nullptr : toXml(content)));
}

void XmlElement::setAttribute(const QString& name, const QString& value) {
    xmlSetProp(m_node, toXml(name.toUtf8()), toXml(contentOf(value)));
}

XmlDocument::XmlDocument(_xmlDoc* document) : m_document(document, xmlFreeDoc) {}

std::optional<XmlDocument> XmlDocument::read(const QByteArray& xml, QString* fault) {
    const std::unique_ptr<xmlParserCtxt, void (*)(xmlParserCtxt*)> parser(xmlNewParserCtxt(),
                                                                          xmlFreeParserCtxt);
    const int options = XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_BIG_LINES;
    xmlDoc* parsed =
        xmlCtxtReadMemory(parser.get(), xml.constData(), int(xml.size()), nullptr, nullptr, options);
    if (parsed) {
        XmlDocument document(parsed);
        // Entities could stand for files, or for more text than the memory holds.
        if (!parsed->intSubset) return document;
        if (fault) *fault = "[1: 1] O documento não pode ter DOCTYPE.";
    } else if (fault) {
        const xmlError* error = xmlCtxtGetLastError(parser.get());
        *fault = error ? QString("[%1: %2] %3")
                             .arg(error->line)
                             .arg(error->int2)
                             .arg(QString(error->message).trimmed())
                       : QString("[1: 1] O documento está vazio.");
    }
    return std::nullopt;
}

XmlElement XmlDocument::root() const {
    return XmlElement(xmlDocGetRootElement(m_document.get()));
}

XmlElement XmlDocument::find(const QString& path) const {
    const XmlElement top = root();
    if (top.name() != path.section('/', 0, 0)) return {};
    return path.contains('/') ? top.find(path.section('/', 1)) : top;
}

QByteArray XmlDocument::toBytes(Declaration declaration) const {
    const QByteArray bytes = written([this](xmlSaveCtxt* writer) { xmlSaveDoc(writer, m_document.get()); });
    return declaration == Declaration::With ? "<?xml version=\"1.0\" encoding=\"UTF-8\"?>" + bytes : bytes;
}
