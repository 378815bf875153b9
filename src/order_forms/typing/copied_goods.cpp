#include "order_forms/typing/copied_goods.h"

#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "order_forms/typing/typed_product.h"
#include "orders/saving/order_checks.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"

bool isSoldAnew(const QString& cfop) {
    return !IDENTIFICAseCFOPcomRETORNO(cfop) && !IDENTIFICAseCFOPdeREMESSAdeCONSIGNACAO(cfop) &&
           !IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(cfop) && !isForEndedGoods(cfop);
}

bool hasEnded(const TTKTBPEMSERePRO& line) {
    return !ESTOQMAT_DBSEEK_VALIDANDO_SITUACAO(line.PEM_CODMATPEM, msgSEM_MENSAGEM) ||
           ABREFLAG(flg12BLOQFATMAT) == "B";
}

bool isReleasedAgain(const TTKTBPEMSERePRO& line) {
    return !hasEnded(line) && areReleasedForBilling({line});
}

void LeftOut::tell(bool isAnyLeft, const QString& advice) const {
    QString text = isAnyLeft ? "A CÓPIA FICA SEM O QUE NÃO PODE SER VENDIDO AGORA."
                             : "NENHUM PRODUTO PODE SER VENDIDO AGORA.";
    if (!ended.isEmpty()) text += "\r\nInativo ou bloqueado para venda: " + ended.join(", ");
    if (!missing.isEmpty()) text += "\r\nFalta no estoque: " + missing.join(", ");
    APRESENTA_KMENS(isAnyLeft ? text + advice : text);
}
