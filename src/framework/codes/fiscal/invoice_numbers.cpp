#include "framework/codes/fiscal/invoice_numbers.h"

#include "framework/state/options.h"

namespace TznADM {

bool NFe_CONSISTE_PROTOCOLO(const QString& protocol, const QString& species) {
    if (species != u"M55" && species != u"M57") return true;
    KMENS_GERAL.clear();
    if (protocol.isEmpty()) {
        KMENS_GERAL =
            "PROTOCOLO DE AUTORIZAÇÃO DO DOCUMENTO ELETRÔNICO NÃO FOI INFORMADA.\r\n"
            "CAMPO OBRIGATÓRIO PARA O MODELO DE DOCUMENTO INFORMADO: " +
            species;
    } else if (protocol.size() != 15) {
        KMENS_GERAL =
            "TAMANHO DO PROTOCOLO DE APROVAÇÃO DIFERENTE DO NECESSÁRIO. DEVERÁ TER 15 DÍGITOS: " + protocol;
    }
    return KMENS_GERAL.isEmpty();
}

bool NFe_ISPROTOCOLOEMPTY(const QString& protocol) {
    const QString text = protocol.trimmed();
    return text.isEmpty() || text == u"Lote_pendente";
}

QString noteNumber(int number) {
    return QString::number(number).rightJustified(6, '0');
}

QString IDENTIFICA_NUMEROdaNFouRPS(const QString& content, int number, qint64 serviceNumber) {
    if (content != u"S") return "Nota: " + IDENTIFICA_NUMEROdaNFouRPS(number, 0);
    return (serviceNumber != 0 ? "NFeS: " : "RPS.: ") + IDENTIFICA_NUMEROdaNFouRPS(number, serviceNumber);
}

QString IDENTIFICA_NUMEROdaNFouRPS(int number, qint64 serviceNumber) {
    return serviceNumber != 0 ? QString::number(serviceNumber).rightJustified(8, '0') : noteNumber(number);
}

}  // namespace TznADM
