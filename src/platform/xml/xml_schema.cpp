#include "platform/xml/xml_schema.h"

#include <libxml/parserInternals.h>
#include <libxml/xmlschemas.h>

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/xml/xml_document.h"

namespace {

// The folder of the schema that is being read. No other file is ever opened by the XML library.
QString schemaFolder;

xmlParserInput* openIncluded(const char* url, const char*, xmlParserCtxt* parser) {
    const QString name = QString::fromUtf8(url).section('/', -1);
    const QString path = schemaFolder + name;
    if (schemaFolder.isEmpty() || !files::fileExists(path)) return nullptr;
    return xmlNewInputFromFile(parser, QFile::encodeName(files::hostPath(path)).constData());
}

void addFault(void* faults, xmlError* error) {
    static_cast<QStringList*>(faults)->append(QString("[%1: %2] %3")
                                                  .arg(error->line)
                                                  .arg(error->int2)
                                                  .arg(QString::fromUtf8(error->message).trimmed()));
}

}  // namespace

QStringList schemaFaults(const QByteArray& xml, const QString& schemaPath) {
    const std::optional<QByteArray> schemaText = files::readFile(schemaPath);
    if (!schemaText) return {schemaPath};
    QString fault;
    const std::optional<XmlDocument> document = XmlDocument::read(xml, &fault);
    if (!document) return {fault};

    QStringList faults;
    const auto formerLoader = xmlGetExternalEntityLoader();
    xmlSetExternalEntityLoader(openIncluded);
    schemaFolder = files::absolutePath(schemaPath).section('\\', 0, -2) + '\\';
    xmlSchemaParserCtxt* parser = xmlSchemaNewMemParserCtxt(schemaText->constData(), int(schemaText->size()));
    xmlSchemaSetParserStructuredErrors(parser, addFault, &faults);
    xmlSchema* schema = xmlSchemaParse(parser);
    xmlSchemaFreeParserCtxt(parser);
    schemaFolder.clear();
    xmlSetExternalEntityLoader(formerLoader);
    if (!schema) return faults.isEmpty() ? QStringList(schemaPath) : faults;

    xmlSchemaValidCtxt* validator = xmlSchemaNewValidCtxt(schema);
    xmlSchemaSetValidStructuredErrors(validator, addFault, &faults);
    const int result = xmlSchemaValidateDoc(validator, document->document());
    xmlSchemaFreeValidCtxt(validator);
    xmlSchemaFree(schema);
    if (result != 0 && faults.isEmpty()) faults.append(schemaPath);
    return faults;
}
