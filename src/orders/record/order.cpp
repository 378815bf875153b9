#include "orders/record/order.h"

#include <QHash>

#include "billing_tables/carriers.h"
#include "framework/codes/suite_codes.h"
#include "framework/text/numbers.h"

StoredOrder::OwnTransport StoredOrder::ownTransport(const QString& freightMode, bool isSentByCompany) {
    const bool isSenders = freightMode == kSendersTransport;
    if (!isSenders && freightMode != kRecipientsTransport) return OwnTransport::None;
    return isSenders == isSentByCompany ? OwnTransport::Companys : OwnTransport::Customers;
}

double StoredOrder::valueOfBilledGoods() const {
    double value = valueOfGoods();
    if (campMATBASFATP != "+") return value;
    for (const auto& line : liveLines(KTBPEDPRODUTOS))
        if (line.PEM_ISSEMCOBRANCA) value -= line.PEM_VALITEPEM;
    return FLOAT_ROUND(value, 2);
}

int TmanFATURPED::PED_APURACAOdoTOTALdeLINHAS(const QString& kinds) const {
    const bool products = kinds.contains('M') && PED_RETORNA_QTDE_PRODUTOS() > 0;
    const bool services = kinds.contains('S') && PED_RETORNA_QTDE_SERVICOS() > 0;
    return (products ? countTextLines(KTBPEDPRODUTOS, &TTKTBPEMSERePRO::PEM_TBDESCRMATSER) : 0) +
           (services ? countTextLines(KTBPEDSERVICOS, &TTKTBPEMSERePRO::PEM_TBDESCRMATSER) : 0) +
           (products && services ? 3 : 0);
}

int TmanFATURPED::purposeNumber() const {
    return OBR_TRFINANFExxx(notcmlCODIGOZUNOtoCODIGOSPED, campFINANFEPED).toInt();
}

static QString textOf(const QString& code, const QHash<QString, QString>& texts) {
    return code.trimmed().isEmpty() ? "Não disponível" : texts.value(code, "Código Inválido");
}

QString PED_TRORIGEMPED(const QString& code) {
    return textOf(code, {{"D", "Digitação"},
                         {"A", "Arquivo Externo"},
                         {"C", "Cotação Venda"},
                         {"P", "Pedido Duplicado"},
                         {"T", "Cobr.de Contrato"}});
}

QString PED_TRCODDESPED(const QString& code) {
    return textOf(code, {{"S", "Pedido SEM desconto"},
                         {"D", "Pedido COM desconto"},
                         {"F", "FORA limite - Bloqueado"},
                         {"A", "FORA limite JÁ Aprovado"}});
}
