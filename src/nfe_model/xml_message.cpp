#include "nfe_model/xml_message.h"

#include "framework/text/conversions.h"
#include "framework/text/texts.h"

QString NOMEdoELEMENTO(const QString& name) {
    return name.mid(name.indexOf('_') + 1);
}

QString element(const QString& name, const QString& content, const QString& attributes) {
    return '<' + name + attributes + '>' + content + "</" + name + '>';
}

// Apostrophes stay: they belong to names, such as D'Ávila. And square metres are no cubic ones.
QString TEXTOparaXML(const QString& text) {
    QStringList parts = QString(text).replace(u'²', u'2').replace(u'³', u'3').split('\'');
    for (QString& part : parts) part = SUBSTITUI_CARACTERES_ESPECIAIS(part);
    QString plain = parts.join('\'').replace("\r\n", " ");
    for (QChar& character : plain)
        if (character < ' ' || character > '~') character = ' ';
    return plain.trimmed();
}

void XmlMessage::XML_INICIALIZA_MENSAGEM(const QString& skeleton) {
    XML_TXTGERAL = skeleton;
    KULTIMO_GRUPO_INCLUIDO = skeleton.section("</", 1).chopped(1);
}

bool XmlMessage::insertInto(const QString& group, const QString& markup) {
    const qsizetype end = XML_TXTGERAL.lastIndexOf("</" + group + '>');
    if (end >= 0) XML_TXTGERAL.insert(end, markup);
    return end >= 0;
}

void XmlMessage::INCLUSAOdeGRUPOnoXML(const QString& group, const QString& parent,
                                      const QString& attributes) {
    KULTIMO_GRUPOdeREFERENCIA = parent;
    const QString name = NOMEdoELEMENTO(group);
    const QString start = attributes.isEmpty() ? name : name + ' ' + attributes;
    if (insertInto(NOMEdoELEMENTO(parent), '<' + start + "></" + name + '>')) KULTIMO_GRUPO_INCLUIDO = name;
}

void XmlMessage::INCLUSAOdeTAGnoXML(const QString& tag, TtptagOBRIG kind, const QString& value, int length) {
    QString text = TEXTOparaXML(value);
    if (length) text = text.left(length).trimmed();
    if (kind == tptagOPCIONALSTRING && text.isEmpty()) return;
    if (kind == tptagOPCIONALNUMERICO && TznOBRVCL::STR_FLOAT_GERAL(text) == 0) return;
    text.replace('<', "&lt;").replace('>', "&gt;");  // no ampersand is left in it
    const QString name = NOMEdoELEMENTO(tag);
    insertInto(KULTIMO_GRUPO_INCLUIDO, '<' + name + '>' + text + "</" + name + '>');
}

void XmlMessage::ATUALIZA_ULTIMO_GRUPO_XML(const QString& group) {
    KULTIMO_GRUPO_INCLUIDO = NOMEdoELEMENTO(group.isEmpty() ? KULTIMO_GRUPOdeREFERENCIA : group);
}

void XmlMessage::XML_ELIMINA_REDUNCANCIA(const QString& name) {
    XML_TXTGERAL.replace("<LIXO" + name, '<' + name).replace("</LIXO" + name, "</" + name);
}
