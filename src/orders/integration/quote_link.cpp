#include "orders/integration/quote_link.h"

#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/tables/upkeep/quote_cancellation.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"

bool seekQuote(int quote) {
    Table& quotes = DMFATURA.TBFATURCTV;
    return quote != 0 && quotes.isOpen() && seekByKey(quotes, {quote});
}

bool FATURCTV_DBSEEK(int quote, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    if (quote == 0)
        return mandatory == tpinfOPCIONAL ||
               MENS_DBSEEK("NÚMERO DA COTAÇÃO DE VENDA NÃO FOI INFORMADA.", option);
    return seekQuote(quote) ||
           MENS_DBSEEK(
               QString("NÚMERO DA COTAÇÃO INEXISTENTE NO CADASTRO DE COTAÇÕES DE VENDAS: %1").arg(quote),
               option);
}

bool ATUALIZA_POSICAO_ENTREQUE_COTACAOdeVENDA(const StoredOrder& note, Delivery delivery) {
    REGISTRA("ATUALIZA_POSICAO_ENTREQUE_COTACAOdeVENDA");
    if (!seekQuote(note.campNUMCOTPED)) return true;
    if (delivery == Delivery::Add && !writeColumn(DMFATURA.TBFATURCTV, "NUMNFSCTV", note.campNUMNFPED))
        return false;
    Table& items = DMFATURA.TBFATURPEM;
    const int sign = delivery == Delivery::Add ? 1 : -1;
    for (const auto& line : liveLines(note.KTBPEDPRODUTOS)) {
        const Sought sought = seekAndLock(items, {note.campNUMCOTPED, "C", line.PEM_CODMATPEM});
        if (sought == Sought::Refused) return false;
        if (sought == Sought::Missing) continue;
        items.set("QTDENTPEM", FLOAT_ROUND(items.number("QTDENTPEM") + sign * line.PEM_QTDITEPEM, 4));
        items.set("VITEENTPEM", FLOAT_ROUND(items.number("VITEENTPEM") + sign * line.PEM_VALITEPEM, 2));
        if (delivery == Delivery::Add) items.set("VUNIENTPEM", line.PEM_CUSUNIPEM);
        items.post();
    }
    return true;
}

bool CANCELAMENTOdaCOTACAOdeVENDA(int quote) {
    REGISTRA("CANCELAMENTOdaCOTACAOdeVENDA");
    return !seekQuote(quote) || TznADM::ADM_CANCELAMENTOMESMOdaCOTACAOdeVENDA("N");
}
