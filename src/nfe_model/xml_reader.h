// Reads groups and elements out of the text of an XML document without building a tree.
#pragma once

#include <QDateTime>
#include <QIODevice>
#include <QString>
#include <QVariant>
#include <array>
#include <string_view>
#include <vector>

#include "nfe_model/code_conversion.h"
#include "nfe_model/enumerations.h"

// The name of an element with a number for it, so that most elements are passed by with one comparison. Names
// that differ only in capitals have the same number.
struct XmlName {
    constexpr XmlName() = default;
    template <size_t size>
    consteval XmlName(const char16_t (&name)[size]) : XmlName(QStringView(name, size - 1)) {}
    constexpr explicit XmlName(QStringView name)
        : text(name), key(keyOf({name.utf16(), static_cast<size_t>(name.size())})) {}

    static constexpr char16_t upper(char16_t c) { return c >= u'a' && c <= u'z' ? char16_t(c - 32) : c; }
    static constexpr quint32 keyOf(std::u16string_view name) {
        quint32 key = 2166136261U;
        for (const char16_t c : name) key = (key ^ upper(c)) * 16777619U;
        return key;
    }

    QStringView text;
    quint32 key = 0;
};

// The elements of a text in the order in which they begin, found in one pass. Elements without content or
// without a closing tag are left out; comments, prefixes and entities mean nothing here.
class XmlElements {
  public:
    struct Element {
        int begin, content;   // where the opening tag and what follows it begin
        int contentEnd, end;  // and where the closing tag begins and ends
        int next;             // the first element behind this one and what it contains
        bool hasAttributes;
    };

    XmlElements() = default;
    explicit XmlElements(const QString& document);

    const QString& text() const { return source; }
    int count() const { return static_cast<int>(elements.size()); }
    const Element& operator[](int index) const { return elements[static_cast<size_t>(index)]; }

    // The first element of that name from index `first` on, `last` when there is none before it.
    int find(const XmlName& name, int first, int last) const;
    // The same for one whose name has that prefix: "ns2" finds <ns2:Lote>.
    int findPrefix(QStringView prefix, int first, int last) const;

  private:
    QString source;
    std::vector<Element> elements;
    std::vector<quint32> keys;  // of their names
    bool hasPrefixes = false;   // most documents have none, and nobody looks for them
};

// Conversions of an element's content. Numbers that are none are 0, an empty date is none; a date that does
// not exist ends the reading with an ENFeException.
void readXmlValue(QStringView content, QString& value);
void readXmlValue(QStringView content, int& value);  // its digits, whatever stands between them
void readXmlValue(QStringView content, qint64& value);
void readXmlValue(QStringView content, double& value);
void readXmlValue(QStringView content, QDate& value);
void readXmlValue(QStringView content, QTime& value);
void readXmlValue(QStringView content, QDateTime& value);
template <class E>
requires std::is_enum_v<E>
void readXmlValue(QStringView content, E& value) {
    value = CodeToEnum<E>()(content);
}

// The reader keeps the whole document as level 0 and the group extracted last for each level below; a group
// is looked for in the group of the level above.
class TLeitor {
  public:
    TLeitor() = default;
    Q_DISABLE_COPY_MOVE(TLeitor)

    const QString& Arquivo() const { return document.text(); }
    void setArquivo(const QString& text);
    // From a file (a stored path): as its byte-order mark says, else UTF-8, else page 1252. False when it
    // can't be read or is far too large.
    [[nodiscard]] bool CarregarArquivo(const QString& path);
    void CarregarArquivo(QIODevice& stream);

    // The group in which elements and attributes are read: the one extracted last, or any text.
    QStringView Grupo() const { return current.text(); }
    void setGrupo(const QString& text);

    // Extracts the item-th group of that name, with its tags; empty when there is none. The name may go on
    // with attributes: `det nItem="2"`. The name may also be the prefix of the group's own.
    QStringView rExtrai(int level, const XmlName& tag, int item = 1);
    // Sister modules also name the closing tag, which follows from the opening one.
    QStringView rExtrai(int level, const XmlName& tag, const XmlName& /*closingTag*/, int item = 1) {
        return rExtrai(level, tag, item);
    }

    // Reads the first element of that name in the group, at any depth and whatever its capitals; one with
    // attributes does not count. With a stop tag only an element that begins before it is read.
    QVariant rCampo(TcnvTipoCampo type, const XmlName& tag, const XmlName& stopTag = u"") const;
    QStringView rConteudo(const XmlName& tag, const XmlName& stopTag = u"") const;
    // CNPJ, or else CPF
    QString rCampoCNPJCPF(const XmlName& stopTag = u"") const;
    // The value after the first such name in the group: rAtributo(u"versao=").
    QString rAtributo(QStringView name) const;

  private:
    struct Group {
        const XmlElements* source = nullptr;
        int begin = 0, end = 0;   // in the text
        int first = 0, last = 0;  // its elements
        int item = 0;
        QStringView tag = {};  // with which the item was asked for
        QStringView text() const;
    };
    Group whole(const XmlElements& source) const;

    XmlElements document, other;
    std::array<Group, 10> levels;
    Group current;
};
