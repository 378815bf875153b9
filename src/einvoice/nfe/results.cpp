#include "einvoice/nfe/results.h"

#include <numeric>

#include "einvoice/nfe/note_settlement.h"
#include "einvoice/nfe/notes_left_behind.h"
#include "einvoice/nfe/order_run.h"
#include "einvoice/nfe/sending_lock.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/text/numbers.h"
#include "nfe_model/xml_store.h"
#include "orders/integration/hand_over.h"
#include "orders/order_tables.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"

namespace {

// Why an order was not issued in this run, in the order of the totals.
enum Reason {
    KTOTNAOENVIADOS,
    KPEDIDOSjaEMITIDOS,
    KTOTNAOseAPLICA,
    KTOTjaAPROVADOS,
    KPEDIDOScomPENDENCIA,
    KPEDIDOScomCORRECAO,
    KPEDIDOSmesANTERIOR,
};

constexpr struct {
    const char *caption, *hint;
} reasonLines[] = {
    {"   - Pedidos Não Enviados..........: ", "Precisa enviar para aprovação"},
    {"   - Pedidos Já emitidos...........: ", "Pedidos já emitidos, cancelados"},
    {"   - Pedidos que Não se aplica.....: ", "Não grava NFeM para a SEFAZ"},
    {"   - Pedidos Já Aprovados..........: ", "Já tem o protocolo de aprovação"},
    {"   - Pedidos com alguma pendência..: ", "pendência listada no relatório"},
    {"   - Pedidos que foram Corrigidos..: ", "correção listada no relatório"},
    {"   - Pedidos de mês anterior.......: ", "listado no relatório"},
};

std::optional<Reason> reasonNotToAsk(const OrderStage& stage) {
    if (stage.EMITENFPED != "S" || stage.CONTEUDPED != "M") return KTOTNAOseAPLICA;
    if (stage.SITUAPED != "N") return KPEDIDOSjaEMITIDOS;
    if (!stage.hasReceipt) return KTOTNAOENVIADOS;
    return std::nullopt;
}

// Outstanding postings are reported whatever else is to be said of the order.
std::optional<Reason> reasonToPass(const OrderStage& stage) {
    return stage.hasOutstandingPostings ? std::nullopt : reasonNotToAsk(stage);
}

std::optional<Reason> PEDIDO_AGUARDANDOparaCONSULTA(const Cursor& order) {
    if (const auto reason = reasonNotToAsk(OrderStage::of(order))) return reason;
    const QString protocol = order.text("PROTNFEPED").trimmed();
    if (!protocol.isEmpty() && protocol != KLOTE_PENDENTE) return KTOTjaAPROVADOS;
    return std::nullopt;
}

class Collection : OrderRun {
  public:
    void AEX_MESMORETORNOXMLPRODUTO() {
        const QStringList explanation = {"   Esta função irá efetuar a consuta do Processamento dos lotes de",
                                         "notas fiscais enviados a SEFAZ para aprovação.",
                                         "   Com essa aprovação serão atualizados os dados referentes a ",
                                         "emissão da nota fiscal, como data da aprovação, protocolo, código",
                                         "de verificação, etc...",
                                         "   Se o Faturamento estiver integrado com o módulo de Contas a",
                                         "Receber o respectivo compromisso de recebimento será gerado, bem",
                                         "como todas as demais integracoes desse modulo como Estoque,",
                                         "Escrita fiscal e contabilidade."};
        run("CONSULTA PROCESSAMENTO DE LOTES DA SEFAZ", explanation, [this] {
            collectAll();
            return true;
        });
    }

  private:
    void collectAll() {
        postOutstandingNotes();
        const QStringList ofFormerNotes = std::exchange(m_remarks, {});
        const QList<quint32> open = siftOrders(reasonToPass, m_skipped);
        KPEDPESQUISADOS = std::reduce(m_skipped.begin(), m_skipped.end());
        walk(
            "Aguarde. Pesquisando o " + OBTENCAOdoNOMEdoARQUIVO(DMFATURA.TBFATURPED) + "...", open,
            [this](const Cursor& record) {
                if (const std::optional<Reason> reason = collect(record)) ++m_skipped[*reason];
                if (hasOutstandingPostings(record))
                    IMPRIME_LINHAdoPEDIDO(
                        "NOTA FISCAL COM LANÇAMENTO PENDENTE NOS DEMAIS MÓDULOS. SERÁ TENTADO NOVAMENTE NO PRÓXIMO RETORNO.");
            });
        for (const QString& line : ofFormerNotes + settleNotesLeftBehind(oznTRATANFeM) + m_remarks)
            printLine(line, 2);
        IMPRIME_TOTAISdoPROCESSAMENTO();
    }

    std::optional<Reason> collect(const Cursor& record) {
        if (const auto reason = PEDIDO_AGUARDANDOparaCONSULTA(record)) return reason;
        TmanFATURPED order;
        if (!loadOrder(order, record.integer("NUMEROPED"))) return KTOTNAOseAPLICA;
        // Once more: another station may have settled it before it was loaded.
        if (const auto reason = PEDIDO_AGUARDANDOparaCONSULTA(record)) return reason;
        if (const auto reason = settle(order)) return reason;

        ++KTOTPEDSELECIONADOS;
        KTOTVALCONTPED = FLOAT_ROUND(KTOTVALCONTPED + order.campVALCONTPED, 2);
        printAccepted(order.campPROTNFEPED);
        return std::nullopt;
    }

    // Nothing when the order is issued now.
    std::optional<Reason> settle(TmanFATURPED& order) {
        // A note that another station is just sending has not arrived yet, but it will.
        const bool wasSending = NFeM_REMESSAemANDAMENTO();
        NoteOutcome outcome = CONSULTA_RECIBOdoPEDIDO(oznTRATANFeM, order);
        if (outcome.kind == NoteOutcome::NotReceived && wasSending)
            outcome = {NoteOutcome::Unknown,
                       "EXISTE UMA REMESSA EM ANDAMENTO. REPITA O RETORNO QUANDO ELA TERMINAR."};

        if (!GRAVA_PEDIDOcomRESULTADO(oznTRATANFeM, order, outcome)) {
            IMPRIME_LINHAdoPEDIDO(
                QString(outcome.kind == NoteOutcome::Authorised ? "NOTA FISCAL AUTORIZADA. " : "") +
                "O RESULTADO NÃO FOI GRAVADO NO PEDIDO. REPITA O RETORNO DO PROCESSAMENTO.");
            return KPEDIDOScomPENDENCIA;
        }
        if (outcome.kind == NoteOutcome::Authorised) {
            warnOfOtherValue(order, outcome.signedNote);
            if (!outcome.message.isEmpty()) IMPRIME_LINHAdoPEDIDO(outcome.message);
            return std::nullopt;
        }
        IMPRIME_LINHAdoPEDIDO(outcome.message);
        if (order.isCancelled()) return KPEDIDOScomCORRECAO;
        const QDate month(znGERAL.DATADIA.year(), znGERAL.DATADIA.month(), 1);
        return order.campDATCONTPED < month ? KPEDIDOSmesANTERIOR : KPEDIDOScomPENDENCIA;
    }

    // An attempt may reach the authority after it has denied having it, and after the order was changed.
    void warnOfOtherValue(const TmanFATURPED& order, const QString& note) {
        const double value = TznxmlTRATA::EXTRACAOdeTAGdoXML(note, "vNF").toDouble();
        if (COMPARACAO_DOIS_DOUBLES(value, order.campVALCONTPED) != compPRIMEIRO_IGUAL_SEGUNDO)
            IMPRIME_LINHAdoPEDIDO(
                "ATENÇÃO: A SEFAZ AUTORIZOU UMA REMESSA ANTERIOR À ALTERAÇÃO DO PEDIDO, NO VALOR DE R$ " +
                TRANSF(value, "@T 999,999,999,999.99") + ". CONFIRA A NOTA E, SE PRECISO, CANCELE-A.");
    }

    void IMPRIME_TOTAISdoPROCESSAMENTO() {
        oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempIDENTIFICA_EMPRESA_PARCIAL);
        EMISSAOdosDADOSdoCERTIFICADOeAMBIENTE();
        printCount("Total de Pedidos Pesquisados.......: ", KPEDPESQUISADOS, {}, 2);
        printCount("Total de Pedidos Não Considerados..: ",
                   std::accumulate(m_skipped.begin(), m_skipped.end(), 0));
        for (size_t reason = 0; reason < m_skipped.size(); ++reason)
            printCount(reasonLines[reason].caption, m_skipped[reason], reasonLines[reason].hint);
        printCount("Total de Pedidos Aprovados na Sefaz: ", KTOTPEDSELECIONADOS);
        printValue("   - Valor Considerado do período..: ", KTOTVALCONTPED);
    }

    std::array<int, std::size(reasonLines)> m_skipped{};
    int KTOTPEDSELECIONADOS = 0;
    double KTOTVALCONTPED = 0;
};

}  // namespace

void AEX_RETORNOXMLPRODUTO() {
    REGISTRA("=1=>AEX_RETORNOXMLPRODUTO");
    if (!USUACESSO(KFUNCAO_EMISSAOdeNFeM)) return;
    const OpenTables tables(EMISSAOnfePRODUTOS_ARQUIVOS() + PEDIDOdeVENDAS_ARQUIVOS());
    if (tables) Collection().AEX_MESMORETORNOXMLPRODUTO();
}
