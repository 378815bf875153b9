// A message to an authority, put together as text: a skeleton, then groups and tags in the order of the
// layout.
//
//   message.XML_INICIALIZA_MENSAGEM("<ConsCad versao=\"2.00\"></ConsCad>");
//   message.INCLUSAOdeGRUPOnoXML("GP03_infCons", "ConsCad");
//   message.INCLUSAOdeTAGnoXML("GP05_UF", tptagOBRIGATORIO, "SP");
//
// A name may begin with the layout's item id: the element is what follows the first "_".
#pragma once

#include <QString>

enum class TtptagOBRIG {
    tptagOBRIGATORIO,       // also written when it is empty
    tptagOPCIONALSTRING,    // left out when it is empty
    tptagOPCIONALNUMERICO,  // left out when it is zero
};
using enum TtptagOBRIG;

// "infNFe" of "A01_infNFe".
QString NOMEdoELEMENTO(const QString& name);

// A value as the authorities take it: in one line, without accents and without blanks at its ends.
QString TEXTOparaXML(const QString& text);

// Pieces of markup. Attributes begin with a blank, so that they can be added up.
QString element(const QString& name, const QString& content, const QString& attributes = {});
inline QString attribute(const QString& name, const QString& value) {
    return ' ' + name + "=\"" + value + '"';
}
inline QString xmlns(const QString& prefix, const QString& nameSpace) {
    return attribute(prefix.isEmpty() ? "xmlns" : "xmlns:" + prefix, nameSpace);
}

// What has no place to go, because its group is not in the message, is skipped.
class XmlMessage {
  public:
    QString XML_TXTGERAL;

    // The root's start tag and its end tag. The root becomes the current group.
    void XML_INICIALIZA_MENSAGEM(const QString& skeleton);
    // An empty group at the end of the last element named `parent`; it becomes the current one.
    void INCLUSAOdeGRUPOnoXML(const QString& group, const QString& parent, const QString& attributes = {});
    // At the end of the current group, as TEXTOparaXML gives it, cut to `length` characters unless that is 0.
    void INCLUSAOdeTAGnoXML(const QString& tag, TtptagOBRIG kind, const QString& value, int length = 0);
    // Makes another group the current one; without a name, the parent of the last one inserted.
    void ATUALIZA_ULTIMO_GRUPO_XML(const QString& group = {});
    // An element inside one of the same name is inserted as "LIXO" + name; this gives it its own name.
    void XML_ELIMINA_REDUNCANCIA(const QString& name);

  private:
    bool insertInto(const QString& group, const QString& markup);

    QString KULTIMO_GRUPO_INCLUIDO, KULTIMO_GRUPOdeREFERENCIA;
};
