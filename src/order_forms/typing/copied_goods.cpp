#include "order_forms/typing/copied_goods.h"

#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "order_forms/typing/typed_product.h"
#include "orders/calculation/amounts.h"
#include "orders/saving/proposals.h"
#include "parties/customers.h"
#include "parties/own_codes.h"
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
    return !hasEnded(line) && MAT_VERIFICAseLIBERADOparaFATURAMENTO(sdaCOM_CODIGO);
}

bool LeftOut::accept(bool isAnyLeft) const {
    if (isEmpty()) return true;
    QString text = isAnyLeft ? "A CÓPIA FICA SEM O QUE NÃO PODE SER VENDIDO AGORA."
                             : "NENHUM PRODUTO PODE SER VENDIDO AGORA.";
    if (!ended.isEmpty()) text += "\r\nInativo ou bloqueado para venda: " + ended.join(", ");
    // Many a clerk copies a wrong note first, and cancels it then. A loan is copied when it comes home.
    if (!missing.isEmpty())
        text += "\r\nFalta no estoque: " + missing.join(", ") +
                "\r\nO que uma nota errada levou só volta ao estoque quando ela é cancelada.";
    if (areLent)
        text += "\r\nO que ainda está fora volta num pedido novo, com o preço e os impostos da remessa.";
    if (areSent)
        text += "\r\nO que já foi vendido vai a quem o recebe num pedido novo, com os preços da venda.";
    for (const auto& [reason, products] : untaxed.asKeyValueRange())
        text += "\r\n" + reason + "\r\nProdutos: " + products.join(", ");
    if (isAnyLeft) {
        // Nobody has typed it, and what is added goes with it.
        if (!mainCfop.isEmpty()) text += "\r\nO CFOP principal da cópia é agora " + mainCfop + ".";
        text += "\r\nConfira na cópia o frete, os volumes e os pesos.";
    }
    APRESENTA_KMENS(text);
    return isAnyLeft;
}

QString remarkOnFormerPrices(const TKTBPEMSERePRO& products,
                             const std::function<double(const TTKTBPEMSERePRO&)>& valueToday) {
    QStringList changed;
    double rise = 0;
    for (TTKTBPEMSERePRO line : liveLines(products)) {
        const QChar by = proposerOf(line, ProposedOfProduct::Price);
        if (by == kTyped || by == kUnknown || hasEnded(line)) continue;
        const double value = valueToday(line), more = cents(value - line.PEM_VALITEPEM);
        if (value == 0 || more == 0) continue;
        changed << line.PEM_CODMATPEM;
        rise += more;
    }
    if (changed.isEmpty()) return {};
    return "\r\n\r\nA cópia mantém preços que mudaram desde então: " + changed.join(", ") +
           ".\r\nPelos de hoje custaria " + moneyText(std::abs(rise)) + (rise < 0 ? " a menos." : " a mais.");
}

QString remarkOnFormerCodes(const QString& customer, const QString& origins, const QString& terms,
                            const QString& salesman) {
    if (!CONTACLI.seek({customer})) return {};
    QStringList kept;
    const auto compare = [&](Brought value, const char* name, const QString& code, const char* column) {
        const Origin origin = originOf(origins, value);
        const bool isAgreed = origin == Origin::Typed || origin == Origin::Quote;
        const QString own = ownCodeOf(CONTACLI.table, column);
        if (!isAgreed && !code.isEmpty() && !own.isEmpty() && own != code)
            kept << QString("%1 %2 (no cadastro do cliente: %3)").arg(name, code, own);
    };
    compare(Brought::Terms, "a condição de pagamento", terms, "CODTCPCLI");
    compare(Brought::Salesman, "o vendedor", salesman, "CODVENCLI");
    return kept.isEmpty() ? QString() : "\r\n\r\nA cópia mantém " + kept.join(" e ") + ".";
}
