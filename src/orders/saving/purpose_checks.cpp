#include "orders/saving/purpose_checks.h"

#include <algorithm>

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/text_lists.h"
#include "nfe_model/key_reading.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/referenced_note.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_parts.h"

namespace {

using Order = TmanFATURPED;
using Line = TTKTBPEMSERePRO;

// The authority refuses a return, also of a single line, that does not say what it returns, and whatever
// stands beside returned goods, such as kegs that were lent.
OrderFault checkReturnedGoods(const Order& order) {
    if (!becomesNfe(order)) return {};
    const bool isReturn = order.purposeNumber() == 4;
    QStringList cfops{order.campCODFISPED1};
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS)) cfops << order.cfopOf(line);
    const auto found = std::ranges::find(cfops, !isReturn, IDENTIFICAseCFOPdeDEVOLUCAO);
    if (found == cfops.end()) return {};
    if (isReturn)
        return {"O CFOP " + *found +
                    " NÃO É DE DEVOLUÇÃO, E A FINALIDADE DA NOTA É \"DEVOLUÇÃO\". NÃO PODE.\r\n"
                    "Faça outro pedido, com a finalidade \"1 - NFe Normal\", para o que não é devolvido. "
                    "Se o CFOP for de devolução, informe isso na sua \"Operação\".",
                kItemsField};
    const QString refusal =
        "O CFOP " + *found + " É DE DEVOLUÇÃO, E A FINALIDADE DA NOTA É \"NORMAL\". NÃO PODE.\r\n";
    if (found != cfops.begin())  // somebody exchanges one colour for another
        return {
            refusal + "Faça outro pedido, com a finalidade \"4 - NFe de Devolução\", para o que é devolvido.",
            kItemsField};
    return {
        refusal + "Escolha a finalidade \"4 - NFe de Devolução\" e informe a nota que está sendo devolvida.",
        "FINANFEPED"};
}

OrderFault checkAccessKey(const Order& order) {
    if (TchaveNfeTRATA::NFe_CONSISTE_CHAVEdeACESSO(order.campIDEREFEPED, 0, "M55", {})) return {};
    return {KMENS_GERAL, "IDEREFEPED"};
}

// A sale that a till has registered already refers to its coupon, which today is an NFC-e and has a key, and
// goods that were received for export to the note that they came with; no other normal note refers to
// anything.
OrderFault checkNormalNote(const Order& order) {
    if (const OrderFault fault = checkReturnedGoods(order)) return fault;
    const bool isOfTill = IDENTIFICAseCFOPdeCUPOM_FISCAL(order.campCODFISPED1);
    if (isOfTill && order.campIDEREFEPED.isEmpty()) {
        if (order.campNFREFEPED == 0) return "NÚMERO DE ORDEM SEQUENCIAL DO ECF NÃO FOI INFORMADO.";
        if (order.campNFFAZREFE == 0)
            return {"NÚMERO DO CONTADOR DE ORDEM DE OPERAÇÃO - COO NÃO FOI INFORMADO.", "NFFAZREFE"};
    } else if (order.campNFREFEPED != 0 || !order.campDTREFEPED.isNull()) {
        return {
            "FOI INFORMADO O NÚMERO DA NOTA FISCAL REFERENCIADA E/OU A DATA PARA FINALIDADE \"NORMAL\". NÃO PODE.",
            order.campNFREFEPED != 0 ? "NFREFEPED" : "DTREFEPED"};
    }
    if (order.campIDEREFEPED.isEmpty()) return {};
    if (isOfTill || IDENTIFICAseCFOPdeEXPORTACAO_INDIRETA(order.campCODFISPED1)) return checkAccessKey(order);
    return {"FOI INFORMADA A CHAVE DE ACESSO REFERENCIADA PARA FINALIDADE \"NORMAL\". NÃO PODE.",
            "IDEREFEPED"};
}

OrderFault checkReference(const Order& order) {
    const bool hasNumber = order.campNFREFEPED != 0, hasDate = !order.campDTREFEPED.isNull();
    if (hasNumber && !hasDate)
        return {"FOI INFORMADO O NÚMERO DA NOTA FISCAL REFERENCIADA SEM A RESPECTIVA DATA CONTÁBIL.",
                "DTREFEPED"};
    if (hasDate && !hasNumber)
        return "FOI INFORMADA A DATA CONTÁBIL DO DOCUMENTO REFERENCIADO SEM O RESPECTIVO NÚMERO DA NOTA FISCAL.";
    if (order.campIDEREFEPED.isEmpty()) return {};
    if (hasNumber)
        return {
            "FOI INFORMADO O NÚMERO DA NOTA FISCAL REFERENCIADA E A CHAVE DE ACESSO REFERENCIADA. NÃO PODE. TEM QUE SER UM DELES.",
            "IDEREFEPED"};
    if (order.purposeNumber() != 4)
        return {
            "SOMENTE PODE SER INFORMADA A CHAVE DE ACESSO REFERENCIADA PARA FINALIDADE \"DEVOLUÇÃO\".\r\n"
            "PARA AS DEMAIS FINALIDADES DEVERAO SER INFORMADOS O NÚMERO DA NOTA FISCAL E A DATA CONTÁBIL.",
            "IDEREFEPED"};
    return checkAccessKey(order);
}

OrderFault checkContent(const Order& order) {
    if (order.purposeNumber() == 4) return {};
    if (order.campFINANFEPED == "O" && ARRAYtoSTRING(order.KTBOBSPEDFISCO, {}).trimmed().isEmpty())
        return {"NOTA FISCAL COMPLEMENTAR DE OBSERVAÇÃO SEM O RESPECTIVO TEXTO DA OBSERVAÇÃO.",
                "OBSPEDFISCO"};
    if (order.PED_RETORNA_QTDE_SERVICOS() > 0)
        return {"NOTA FISCAL COMPLEMENTAR / OBSERVAÇÃO OU DE AJUSTE NÃO PODE TER SERVIÇO INFORMADO.",
                kItemsField};
    if (order.PED_RETORNA_QTDE_PRODUTOS() > 0)
        return {"NOTA FISCAL COMPLEMENTAR / OBSERVAÇÃO OU DE AJUSTE NÃO PODE TER PRODUTO INFORMADO.",
                kItemsField};
    // Whoever had typed the difference among the products has just taken it out there.
    if (order.campFINANFEPED == "U" && order.campVALMATPED + order.expenses() == 0)
        return {
            "A NOTA FISCAL COMPLEMENTAR NÃO TEM VALOR.\r\nInforme a diferença na aba \"Finalidade\", em \"Valor unitário\".",
            "FINANFEPED"};
    return {};
}

OrderFault checkReferencedNote(const Order& order) {
    if (znGERAL.KNFEmAMBIENTE == "N") return {};
    const QString& cfop = order.campCODFISPED1;
    if (IDENTIFICAseCFOPdeCUPOM_FISCAL(cfop))
        return {
            "PARA CFOP DECORRENTE DA EMISSÃO DE CUPOM FISCAL A FINALIDADE DA EMISSÃO DA NF DEVE SER \"NORMAL\".",
            "FINANFEPED"};
    const bool settlesConsignment = IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(cfop);
    if (order.purposeNumber() == 3 && !settlesConsignment) return {};
    const auto note = PESQUISA_NF_REFERENCIADA(order);
    if (!note) return KMENS_GERAL;
    if (!order.campIDEREFEPED.isEmpty()) return {};  // a key tells nothing that could be compared
    if (order.purposeNumber() == 4 && note->vtpedNFR_IDENFEPED.isEmpty())
        return {
            "A NOTA FISCAL REFERENCIADA ESTÁ SEM A CHAVE DE ACESSO NO CADASTRO, E A SEFAZ RECUSA DEVOLUÇÕES SEM ELA.\r\n"
            "Informe a chave de acesso no lugar do número e da data.",
            "IDEREFEPED"};
    // Its goods tell the NCM and the taxes.
    const bool lacksSomething =
        note->vtpedNFR_IDENFEPED.isEmpty() || (order.campISNFPROPRPED && note->goods.isEmpty());
    if (order.purposeNumber() == 2 && note->orderNumber == 0 && lacksSomething)
        return {
            "A NOTA FISCAL REFERENCIADA ESTÁ NOS LIVROS FISCAIS SEM A CHAVE DE ACESSO OU SEM OS PRODUTOS. INFORME-OS LÁ.",
            "NFREFEPED"};

    const QString cfopOfNote = "\r\nCFOP da nota referenciada: " + note->vtpedNFR_CODFIS1;
    // Beside a main one under which nothing is charged, it is that of the goods that were sold.
    const auto isMeant = [&](const QString& own) { return own == cfop.trimmed() || fixesPriceOf(cfop, own); };
    const bool isSameCfop =
        isMeant(note->vtpedNFR_CODFIS1) || std::ranges::any_of(note->goods, isMeant, &Line::PEM_CODFISPEM);
    if (settlesConsignment && !isSameCfop) {
        if (IDENTIFICAseCFOPdeREMESSAdeCONSIGNACAO(note->vtpedNFR_CODFIS1)) return {};
        return "CFOP PRINCIPAL DA NOTA REFERENCIADA NAO É UM CFOP DE REMESSA EM CONSIGNAÇÃO: " + cfopOfNote +
               "\r\nCFOP deste pedido: " + cfop;
    }
    if (order.purposeNumber() != 2) return {};
    const QString document = documentOfCustomer(order.campCODCLIPED);
    if (note->vtpedNFR_CGCCLI != document)
        return "CNPJ DO CLIENTE DA NOTA FISCAL REFERENCIADA DIFERENTE DO CNPJ DO CLIENTE INFORMADO NO PEDIDO: \r\n"
               "CNPJ da nota referenciada: " +
               note->vtpedNFR_CGCCLI + "\r\nCNPJ da nota complementar: " + document;
    if (isSameCfop) return {};
    return "CFOP PRINCIPAL DA NOTA FISCAL REFERENCIADA DIFERENTE DO CFOP PRINCIPAL DA NOTA COMPLEMENTAR: " +
           cfopOfNote + "\r\nCFOP da nota complementar: " + cfop;
}

using Values = ComplementaryValues;
const struct {
    QStringView purpose;
    double Values::*value;
    double Order::*total;
} kComplements[] = {
    {u"S", &Values::vtNFCBASECALCULO, &Order::campINCICMPED},
    {u"S", &Values::vtNFCVALORIMP, &Order::campVALICMPED},
    {u"T", &Values::vtNFCBASECALCULO, &Order::campINCSTRPED},
    {u"T", &Values::vtNFCVALORIMP, &Order::campVALSTRPED},
    {u"P", &Values::vtNFCBASECALCULO, &Order::INCIPIPED},
    {u"P", &Values::vtNFCVALORIMP, &Order::VALIPIPED},
    {u"U", &Values::vtNFCVALORUNITARIO, &Order::campVALMATPED},
    {u"Q", &Values::vtNFCQUANTIDADE, &Order::campVALMATPED},
    {u"A", &Values::vtNFCVALORAJUSTE, &Order::campVALICMPED},
};

}  // namespace

ComplementaryValues NOTA_COMPLEMENTAR_ABRE_VALORES(const TmanFATURPED& order) {
    ComplementaryValues values;
    for (const auto& [purpose, value, total] : kComplements)
        if (purpose == order.campFINANFEPED) values.*value = order.*total;
    return values;
}

void NOTA_COMPLEMENTAR_FECHA_VALORES(TmanFATURPED& order, const ComplementaryValues& values) {
    for (const auto& [purpose, value, total] : kComplements)
        if (purpose == order.campFINANFEPED) order.*total = values.*value;
}

OrderFault CONSISTE_FINALIDADEdaEMISSAO(const TmanFATURPED& order) {
    REGISTRA("INT_CONSISTE_FINALIDADEdaEMISSAO");
    if (order.purposeNumber() == 1) return checkNormalNote(order);
    for (const auto check : {checkContent, checkReference, checkReferencedNote})
        if (const OrderFault fault = check(order)) return fault;
    return order.purposeNumber() == 4 ? checkReturnedGoods(order) : OrderFault();
}

bool CONSISTENCIAdosTRIBUTOS_DEVOLVIDOS(const QString& purpose, int returnedPercent, double returnedIpi) {
    REGISTRA("CONSISTENCIAdosTRIBUTOS_DEVOLVIDOS");
    KMENS_GERAL.clear();
    if (returnedPercent == 0)
        return returnedIpi == 0 ||
               refuse(
                   "FOI INFORMADO UM VALOR DO IPI DEVOLVIDO SEM O RESPECTIVO PERCENTUAL DE MERCADORIA DEVOLVIDA.");
    if (returnedIpi == 0)
        return refuse(
            "FOI INFORMADO UM PERCENTUAL DE MERCADORIA DEVOLVIDA SEM O RESPECTIVO VALOR DO IPI DEVOLVIDO.");
    return purpose == "D" ||
           refuse(
               "FOI INFORMADO UM PERCENTUAL DE MERCADORIA DEVOLVIDA PARA UMA FINALIDADE DIFERENTE DE \"DEVOLUÇÃO\".");
}
