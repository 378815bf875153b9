#include "einvoice/nfe/sending_run.h"

#include <numeric>

#include "einvoice/engine/service_addresses.h"
#include "einvoice/nfe/note_dispatch.h"
#include "einvoice/nfe/note_settlement.h"
#include "einvoice/nfe/note_xml.h"
#include "einvoice/nfe/notes_left_behind.h"
#include "einvoice/nfe/order_run.h"
#include "einvoice/nfe/sending_form.h"
#include "einvoice/nfe/sending_lock.h"
#include "einvoice/nfe/technical_contact.h"
#include "framework/codes/note_situation.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "framework/ui/new_day.h"
#include "orders/order_tables.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_save.h"
#include "orders/saving/waiting_orders.h"
#include "parties/places/municipalities.h"

namespace {

// Why an order was not sent, in the order of the totals.
enum Reason {
    KSEMMUNICIPIO,
    KJAEMITIDOS,
    KPEDPENDENTES,
    KJACANCELADAS,
    KPEDMODELODIFERENTE,
    KPEDNAOSELECIONADO,
    KFORALIMITE,
    KPEDIDOcomPENDENCIA,
    KCLIENTEcomPENDENCIA,
    KAGUARDANDORETORNO,
};

constexpr struct {
    const char *caption, *hint;
} reasonLines[] = {
    {"   - Município fora da Tabela.........: ", ""},
    {"   - Pedidos Já Emitidos..............: ", ""},
    {"   - Pedidos Pendentes de emissão.....: ", "precisa liberar a emissão"},
    {"   - Notas Fiscais já Canceladas......: ", ""},
    {"   - Pedidos somente de Serviços......: ", "Nota sem produto"},
    {"   - Pedidos Não selecionados.........: ", "Selecao pelo No. do Pedido"},
    {"   - Pedidos FORA limite Desconto.....: ", "precisa de aprovação"},
    {"   - Pedidos com alguma pendência.....: ", "pendência listada no relatório"},
    {"   - Clientes com alguma pendência....: ", "pendência listada no relatório"},
    {"   - Já enviados aguardando retorno...: ", "Fazer a consulta da Situação"},
};

struct Objection {
    Reason reason;
    QString message = {};
};

const Objection alreadySent{
    KAGUARDANDORETORNO,
    "PEDIDO JÁ ENVIADO PARA A SEFAZ. NÃO PODE SER ENVIADO NOVAMENTE. PRECISA ANTES CONSULTAR O RETORNO DO PROCESSAMENTO."};

std::optional<Reason> reasonToPass(const OrderStage& stage) {
    if (isCancelledSituation(stage.SITUAPED)) return KJACANCELADAS;
    if (stage.SITUAPED == "S") return KJAEMITIDOS;
    if (stage.EMITENFPED != "S") return KPEDPENDENTES;
    return std::nullopt;
}

// An order whose batch got no answer is not simply waiting: the authority may never have seen it.
std::optional<Objection> PEDIDO_DISPONIVELparaREMESSA(const Cursor& order, const SendingChoice& choice) {
    const QString receipt = order.text("RECNFEPED");
    const int number = order.integer("NUMEROPED");
    const bool wasTaken =
        !receipt.isEmpty() && (receipt != RECIBO_SEM_RESPOSTA(number) || order.integer("NUMNFPED") == 0);
    const QDate leaving = order.date("DSAIMERPED");
    if (const auto reason = reasonToPass(OrderStage::of(order))) return {{*reason}};
    if (order.text("CODDESPED") == "F")
        return {{KFORALIMITE, "PEDIDO FORA DO LIMITE DE VENDA. PRECISA DE APROVAÇÃO ANTES DA REMESSA."}};
    // Only a contract's receipt has goods beside its services. Any other order with both would be billed by nobody.
    const QString content = order.text("CONTEUDPED");
    const bool hasToBeParted =
        content == "A" && !StoredOrder::isOfContract(order.text("ORIGEMPED"), order.text("MESREFFAT"));
    if (content != "M" && !hasToBeParted) return {{KPEDMODELODIFERENTE}};
    if (number < choice.first || number > choice.last) return {{KPEDNAOSELECIONADO}};
    if (!choice.first && wasTaken) return {{KAGUARDANDORETORNO}};
    if (leaving.isValid() && leaving < znGERAL.DATADIA)
        return {{KPEDIDOcomPENDENCIA,
                 "DATA DA SAÍDA DA MERCADORIA MENOR QUE A DATA DA EMISSÃO: " + TznOBRVCL::DTOC(leaving)}};
    if (order.number("VALSERPED") != 0)
        return {
            {KPEDIDOcomPENDENCIA,
             order.number("VALMATPED") == 0
                 ? "PEDIDO CADASTRADO COM SERVIÇO PARA NOTA FISCAL DE PRODUTO."
                 : "PEDIDO CADASTRADO COM PRODUTO E SERVIÇO. NÃO PODE QUANDO A EMPRESA TEM AUTORIZAÇÃO PARA EMITIR NFe. PRECISA CADASTRAR SEPARADO UM PEDIDO PARA OS PRODUTOS PARA EMISSÃO DA NOTA DE MERCADORIA E UM PEDIDO COM OS SERVIÇOS PARA EMITIR O RPS."}};
    // In contingency the user may have another one issued.
    if (wasTaken && order.isEmpty("PROTNFEPED") && !EMISSAOemCONTINGENCIA()) return alreadySent;
    return std::nullopt;
}

// Its form takes a company without one, for those that only render services.
QString lackOfRegistration() {
    return DMARQUIVOS.TBEMPREINS.isEmpty("INSCRINS")
               ? "NÃO FOI INFORMADA A INSCRIÇÃO ESTADUAL NA INSTALAÇÃO DA EMPRESA. SEM ELA A SEFAZ RECUSA TODAS AS NOTAS."
               : "";
}

class SendingRun : OrderRun {
  public:
    void AEX_MESMOREMESSAXMLPRODUTO() {
        const QStringList explanation = {
            "   Esta função irá enviar para aprovação na SEFAZ os Pedidos já",
            "cadastrados no sistema. Haverá uma seleção automática dos pedidos",
            "que ainda não foram enviados ou ja emitidos anteriormente.",
            "   Poderão ainda ser selecionados, pedidos através do seu número,",
            "a ser fornecido em seguida,",
            QString("Total de Pedidos: %1").arg(DMFATURA.TBFATURPED.recordCount())};
        run("REMESSA DE NOTA FISCAL ELETRÔNICA PARA APROVAÇÃO NA SEFAZ", explanation,
            [this] { return sendAll(); });
    }

  private:
    bool sendAll() {
        if (!VALIDA_IBGEdoMUNICIPIOdaEMPRESA() || !APRESENTA_KMENS(lackOfRegistration()) ||
            !APRESENTA_KMENS(lackOfTechnicalContact()))
            return false;
        const std::optional<SendingChoice> choice = askWhatToSend();
        if (!choice) return false;
        m_choice = *choice;
        if (m_choice.first) oPRINT.TITESQ_MONTA_GERAL("No. Pedido", m_choice.first, m_choice.last);
        const QList<quint32> open = siftOrders(reasonToPass, m_skipped);
        KPEDPESQUISADOS = std::reduce(m_skipped.begin(), m_skipped.end());
        walk("Aguarde. Enviando as Notas Fiscais para aprovação...", open, [this](const Cursor& record) {
            m_protocol.clear();
            const std::optional<Objection> objection = send(record);
            if (!objection) return printAccepted(m_protocol);
            ++m_skipped[objection->reason];
            if (!objection->message.isEmpty()) IMPRIME_LINHAdoPEDIDO(objection->message);
        });
        // Other stations need not wait for the report to be read.
        NFeM_LIBERACAOparaREMESSAdeNOTAS_FISCAIS();
        IMPRIME_TOTAISdoPROCESSAMENTO();
        return true;
    }

    std::optional<Objection> send(const Cursor& record) {
        if (record.text("CODDESPED") == "F") renewDiscountCode(record.integer("NUMEROPED"));
        if (const auto objection = PEDIDO_DISPONIVELparaREMESSA(record, m_choice)) return objection;
        TmanFATURPED order;
        if (!loadOrder(order, record.integer("NUMEROPED"))) return {{KPEDNAOSELECIONADO}};
        // Once more: what is loaded now is what will be sent, and another station may have changed it since.
        if (const auto objection = PEDIDO_DISPONIVELparaREMESSA(record, m_choice)) return objection;
        if (const QString fault = PREP_CONTACLIparaEMISSAOdaNFeM(order.campCODCLIPED); !fault.isEmpty())
            return {{KCLIENTEcomPENDENCIA, fault}};
        if (!m_choice.onlyEstimates && !order.campRECNFEPED.isEmpty()) {
            const NoteOutcome earlier = CONSULTA_RECIBOdoPEDIDO(oznTRATANFeM, order);
            const bool isFree = earlier.kind == NoteOutcome::NumberTaken
                                    ? GRAVA_PEDIDOcomRESULTADO(oznTRATANFeM, order, earlier)
                                    : earlier.allowsSending() || mayBeSentAnew(order, earlier);
            if (!isFree) return alreadySent;
        }
        if (const QString fault = faultOfWaitingOrder(order); !fault.isEmpty())
            return {{KPEDIDOcomPENDENCIA, fault}};

        ++KTOTPEDSELECIONADOS;
        KVALCONTPEDdoPERIODO = FLOAT_ROUND(KVALCONTPEDdoPERIODO + order.campVALCONTPED, 2);
        if (m_choice.onlyEstimates) return std::nullopt;
        const auto [fault, protocol] = EFETUA_REMESSAdoXML(oznTRATANFeM, order, m_choice.copiesSupport);
        m_protocol = protocol;
        return fault.isEmpty() ? std::nullopt : std::optional(Objection{KCLIENTEcomPENDENCIA, fault});
    }

    QString selectionInWords() const {
        const auto number = [](int value) { return TRANSF(value, "@T 9,999,999"); };
        if (!m_choice.first) return "Não houve seleção de pedido";
        if (m_choice.first == m_choice.last) return number(m_choice.first);
        return "de " + number(m_choice.first) + " a " + number(m_choice.last);
    }

    void IMPRIME_TOTAISdoPROCESSAMENTO() {
        // Right below the notes: whoever reads that they are authorised mostly reads no further.
        if (KTOTPEDSELECIONADOS && !m_choice.onlyEstimates)
            printLine("Faça agora o Retorno do Processamento: só com ele as notas ficam emitidas no sistema.",
                      2);
        oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempIDENTIFICA_EMPRESA_PARCIAL);
        printLine("Faz somente uma estimativa ?.: " +
                      TRSIMNAO(BOLtoSTR(m_choice.onlyEstimates), sdaSEM_CODIGO, trsnNAOASSUMENADA),
                  2);
        printLine("Número do Pedido para seleção: " + selectionInWords());
        EMISSAOdosDADOSdoCERTIFICADOeAMBIENTE();
        if (!KTOTPEDSELECIONADOS)
            oPRINT.TEXTO_CENTRALIZADO_COM_BORDA(
                2, "NÃO FORAM ENCONTRADOS PEDIDOS DISPONÍVEIS PARA REMESSA PARA APROVAÇÃO NA SEFAZ");
        printCount("Total de Pedidos Pesquisados..........: ", KPEDPESQUISADOS, {}, 2);
        printCount("Total de Pedidos Não Considerados.....: ",
                   std::accumulate(m_skipped.begin(), m_skipped.end(), 0));
        for (size_t reason = 0; reason < m_skipped.size(); ++reason)
            printCount(reasonLines[reason].caption, m_skipped[reason], reasonLines[reason].hint);
        printCount("Total de Pedidos selecionados.........: ", KTOTPEDSELECIONADOS);
        printValue("   - Valor Considerado do período.....: ", KVALCONTPEDdoPERIODO);
    }

    SendingChoice m_choice;
    QString m_protocol;  // of the order being visited, when its note was authorised at once
    std::array<int, std::size(reasonLines)> m_skipped{};
    int KTOTPEDSELECIONADOS = 0;
    double KVALCONTPEDdoPERIODO = 0;
};

}  // namespace

void AEX_REMESSAXMLPRODUTO() {
    REGISTRA("=1=>AEX_REMESSAXMLPRODUTO");
    if (!USUACESSO(KFUNCAO_EMISSAOdeNFeM)) return;
    offerNewDay();
    const OpenTables tables(EMISSAOnfePRODUTOS_ARQUIVOS() + PEDIDOdeVENDAS_ARQUIVOS());
    if (!tables || !NFeM_VERIFICAseLIBERADOparaREMESSA()) return;
    const auto release =
        qScopeGuard([] { notingErrors("AEX_REMESSAXMLPRODUTO", NFeM_LIBERACAOparaREMESSAdeNOTAS_FISCAIS); });
    SendingRun().AEX_MESMOREMESSAXMLPRODUTO();
}
