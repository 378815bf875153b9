#include "einvoice/nfse/key_fields.h"

#include <QBuffer>
#include <QCryptographicHash>

#include "einvoice/nfse/request_writer.h"
#include "framework/text/texts.h"
#include "platform/files/ansi_text.h"

QString digitsIn(const QString& code, int width) {
    return EXTRAE_NUMEROS(code).rightJustified(width, '0').right(width);
}

QString CALCULA_HASHdoFLUXO(QIODevice& stream, bool isSha1) {
    QCryptographicHash hash(isSha1 ? QCryptographicHash::Sha1 : QCryptographicHash::Md5);
    return hash.addData(&stream) ? hash.result().toHex() : QString();
}

QString CALCULA_HASHdoTEXTO(const QString& text, bool isSha1) {
    QByteArray bytes = files::toAnsi(text);
    QBuffer stream(&bytes);
    return stream.open(QIODevice::ReadOnly) ? CALCULA_HASHdoFLUXO(stream, isSha1) : QString();
}

QString keyLine(const Rps& rps, const KeyFields& fields) {
    const auto cents = [](double value) { return digitsIn(decimal(value), 15); };
    constexpr double deductions = 0;
    return fields.registration + TEXTOparaXML(fields.series).leftJustified(5, ' ', true) +
           digitsIn(QString::number(rps.order.campNUMNFPED), 12) + digitsIn(rps.day(), 8) + fields.taxation +
           KSITUACAOdoRPS + (rps.withholdsIss() ? 'S' : 'N') + cents(rps.order.campVALSERPED) +
           cents(deductions) + fields.activity + fields.customer;
}
