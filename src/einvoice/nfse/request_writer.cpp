#include "einvoice/nfse/request_writer.h"

#include "framework/text/numbers.h"

QString decimal(double value, int decimals) {
    return QString::number(FLOAT_ROUND(value, decimals), 'f', decimals);
}

RequestWriter::RequestWriter(const QString& root, const QString& attributes, const QString& prefix)
    : m_prefix(prefix), m_openGroups{root} {
    m_message.XML_INICIALIZA_MENSAGEM(element(root, {}, attributes));
}

void RequestWriter::group(const QString& name, const QString& attributes, const Content& content) {
    const QString own = qualified(name);
    const bool isInNamesake = m_openGroups.contains(own);
    const QString marked = isInNamesake ? "LIXO" + own : own;
    m_message.INCLUSAOdeGRUPOnoXML(marked, m_openGroups.last(), attributes.trimmed());
    m_openGroups << marked;
    content();
    m_openGroups.removeLast();
    m_message.ATUALIZA_ULTIMO_GRUPO_XML(m_openGroups.last());
    if (isInNamesake) m_message.XML_ELIMINA_REDUNCANCIA(own);
}

void RequestWriter::required(const QString& name, const QString& text, int length) {
    m_message.INCLUSAOdeTAGnoXML(qualified(name), tptagOBRIGATORIO, text, length);
}

void RequestWriter::unlessEmpty(const QString& name, const QString& text, int length) {
    m_message.INCLUSAOdeTAGnoXML(qualified(name), tptagOPCIONALSTRING, text, length);
}

void RequestWriter::unlessZero(const QString& name, double value, int decimals) {
    m_message.INCLUSAOdeTAGnoXML(qualified(name), tptagOPCIONALNUMERICO, decimal(value, decimals));
}
