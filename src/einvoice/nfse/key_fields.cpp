#include "einvoice/nfse/key_fields.h"

#include "einvoice/nfse/request_writer.h"
#include "framework/text/texts.h"

QString digitsIn(const QString& code, int width) {
    return EXTRAE_NUMEROS(code).rightJustified(width, '0').right(width);
}

QString keyLine(const Rps& rps, const KeyFields& fields) {
    const auto cents = [](double value) { return digitsIn(decimal(value), 15); };
    constexpr double deductions = 0;
    return fields.registration + TEXTOparaXML(fields.series).leftJustified(5, ' ', true) +
           digitsIn(QString::number(rps.order.campNUMNFPED), 12) + digitsIn(rps.day(), 8) + fields.taxation +
           KSITUACAOdoRPS + (rps.withholdsIss() ? 'S' : 'N') + cents(rps.order.campVALSERPED) +
           cents(deductions) + fields.activity + fields.customer;
}
