// Numbers and protocols of invoices.
#pragma once

#include <QString>

namespace TznADM {

// Only electronic documents ("M55", "M57") need a protocol; the reason of a failure is in KMENS_GERAL.
bool NFe_CONSISTE_PROTOCOLO(const QString& protocol, const QString& species);
bool NFe_ISPROTOCOLOEMPTY(const QString& protocol);

// A note's number in references, names and papers: "000123", and all digits of a longer one.
QString noteNumber(int number);

// "Nota: 000015", "NFeS: 00000007" or "RPS.: 000015", by what the order contains.
QString IDENTIFICA_NUMEROdaNFouRPS(const QString& content, int number, qint64 serviceNumber);
QString IDENTIFICA_NUMEROdaNFouRPS(int number, qint64 serviceNumber);

}  // namespace TznADM
