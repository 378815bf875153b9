// Checking XML documents against a schema.
#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

// What the schema file (a stored path) finds wrong in the document, each with line, column and reason:
// "[1: 0] Element 'CNPJ': ...". Empty when all is well. Schemas that it includes are taken from its own
// folder, whatever their address; nothing else is read.
QStringList schemaFaults(const QByteArray& xml, const QString& schemaPath);
