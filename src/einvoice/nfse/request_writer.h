// A request to a city's provider, written in the shape of its layout:
//
//   RequestWriter xml("CancelarNfseEnvio", xmlns({}, nameSpace));
//   xml.group("Pedido", [&] { xml.required("Numero", 12); });
#pragma once

#include <QStringList>
#include <functional>

#include "nfe_model/xml_message.h"

inline const QString kDeclaresXsi = xmlns("xsi", "http://www.w3.org/2001/XMLSchema-instance");
inline const QString kDeclaresXsd = xmlns("xsd", "http://www.w3.org/2001/XMLSchema");
inline const QString kNamespaceOfSaoPaulo = "http://www.prefeitura.sp.gov.br/nfe";

// With a decimal point: "1500.00".
QString decimal(double value, int decimals = 2);

class RequestWriter {
  public:
    // Names without a prefix of their own get `prefix` ("ns4:").
    RequestWriter(const QString& root, const QString& attributes, const QString& prefix = {});

    using Content = std::function<void()>;
    void group(const QString& name, const QString& attributes, const Content& content);
    void group(const QString& name, const Content& content) { group(name, {}, content); }

    // Texts are cut to `length` unless that is 0.
    void required(const QString& name, const QString& text, int length = 0);
    void required(const QString& name, int number) { required(name, QString::number(number)); }
    void unlessEmpty(const QString& name, const QString& text, int length = 0);
    void unlessZero(const QString& name, double value, int decimals = 2);

    const QString& text() const { return m_message.XML_TXTGERAL; }

  private:
    QString qualified(const QString& name) const { return name.contains(':') ? name : m_prefix + name; }

    XmlMessage m_message;
    const QString m_prefix;
    QStringList m_openGroups;
};
