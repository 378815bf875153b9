// XML documents: reading by path and building.
//
// Elements are found by their names without prefix, in any namespace. What is missing reads as empty text,
// and so does everything below it. Documents with a DOCTYPE are refused, and nothing outside a document is
// ever read.
#pragma once

#include <QByteArray>
#include <QList>
#include <QString>
#include <memory>
#include <optional>

struct _xmlDoc;
struct _xmlNode;

// One element of a document, for as long as that document lives. An empty one stands for an element that is
// missing.
class XmlElement {
  public:
    XmlElement() = default;
    explicit XmlElement(_xmlNode* node) : m_node(node) {}

    explicit operator bool() const { return m_node; }
    bool operator==(const XmlElement& other) const = default;

    QString name() const;
    QString text() const;  // with that of all elements inside
    QString attribute(const QString& name) const;
    QByteArray toBytes() const;  // with its tags, in UTF-8

    // The element at a path of names below this one, the first of each name: "infNFe/emit/CNPJ".
    XmlElement find(const QString& path) const;
    QString text(const QString& path) const { return find(path).text(); }
    // The elements right below, all or those of one name.
    QList<XmlElement> children(const QString& name = {}) const;

    // Adds an element at the end, in the namespace of this one or of the name's prefix ("soap:Body").
    XmlElement add(const QString& name, const QString& text = {});
    void setAttribute(const QString& name, const QString& value);

    _xmlNode* node() const { return m_node; }  // for platform/xml

  private:
    _xmlNode* m_node = nullptr;
};

// A document and its elements; copies are the same document.
class XmlDocument {
  public:
    // Nothing when the text is no XML; the fault says where and why: "[3: 17] Opening and ending tag
    // mismatch".
    static std::optional<XmlDocument> read(const QByteArray& xml, QString* fault = nullptr);

    XmlElement root() const;
    // By a path that begins with the root's name: "VALIDACAO/PARAMETROS/MENSAGEM".
    XmlElement find(const QString& path) const;
    QString text(const QString& path) const { return find(path).text(); }

    // In UTF-8, exactly as built or read: no indentation, no line break at the end.
    enum class Declaration { With, Without };
    QByteArray toBytes(Declaration declaration = Declaration::With) const;

    _xmlDoc* document() const { return m_document.get(); }  // for platform/xml

  private:
    explicit XmlDocument(_xmlDoc* document);

    std::shared_ptr<_xmlDoc> m_document;
};
