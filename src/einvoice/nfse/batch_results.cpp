// GINFES answers a batch with a protocol only, and issues the note later.
#include <numeric>

#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/nfse/city_runs.h"
#include "einvoice/nfse/provider_operations.h"
#include "einvoice/nfse/requests.h"
#include "framework/reports/count_lines.h"
#include "framework/reports/report.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "nfe_model/xml_store.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/order_locks.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_fields.h"
#include "parties/customers.h"

namespace {

Table& orders = DMFATURA.TBFATURPED;

const QString kNotTransmitted = "NÃO CONSEGUIU TRANSMITIR A CONSULTA PREPARADA PELO PEDIDO.";

enum Reason { KTOTNAOseAPLICA, KTOTNAOENVIADOS, KTOTJAAPROVADOS };

std::optional<Reason> reasonToPass(const OrderStage& stage) {
    if (stage.EMITENFPED != "S" || stage.GRANFEPED != "S" || stage.CONTEUDPED != "S") return KTOTNAOseAPLICA;
    if (!stage.hasReceipt) return KTOTNAOENVIADOS;
    if (stage.hasVerificationCode) return KTOTJAAPROVADOS;
    return std::nullopt;
}

bool sign(TznNFEMeNFES& services, const GinfesQuery& query, const StoredOrder& order) {
    return services.ASSINAR_ZUNO(ginfesQuery(query, currentIssuer(), order.campRECNFEPED), query.root);
}

// Both queries return what is in the way of the note, in lines for the listing.
QStringList CONSULTA_SITUACAOdoLOTE_GINFES(TznNFEMeNFES& services, const StoredOrder& order) {
    if (!sign(services, kSituationOfBatch, order))
        return {"NÃO CONSEGUIU ASSINAR A CONSULTA SITUAÇÃO DO LOTE DE RPS."};
    const ProviderAnswer answer =
        NFeS_3_5_2_CONSULTA_SITUACAOdoLOTEdeRPS_GINFES(services, order.campNUMEROPED);
    if (answer.isEmpty()) return {kNotTransmitted};
    const QString situation = answer.value("Situacao");
    if (situation.isEmpty())
        return answer.LISTA_ERROS_doRETORNO("Erro na Formatação da Consulta da Situação do Lote: ");
    if (situation == "1") return {"ERRO: Lote ainda não recebido pela Prefeitura"};
    if (situation == "2") return {"AGUARDE: Lote ainda não Processado pela Prefeitura. Tente em seguida."};
    if (situation == "3" || situation == "4") return {};  // processed, with errors or without
    return {"Codigo de Situação não identificado: " + situation};
}

// Else the RPS that the city has may be this one.
bool wasSentOnce(const StoredOrder& order) {
    const QDate first = qMin(order.campDATAPED, order.campDATCONTPED), last = order.campDATNFEPED;
    qsizetype attempts = 0;
    for (QDate month(first.year(), first.month(), 1); month.isValid() && month <= last;
         month = month.addMonths(1))
        attempts += TznxmlTRATA::ARQUIVOS_GRAVADOS(month, "-loteSer-env",
                                                   TznOBRVCL::INTtoSTR_ZEROS(order.campNUMEROPED, 7))
                        .size();
    return attempts == 1;
}

QStringList CONSULTA_LOTE_GINFES(TznNFEMeNFES& services, TmanFATURPED& order) {
    if (!sign(services, kNotesOfBatch, order)) return {"NÃO CONSEGUIU ASSINAR A CONSULTA DO LOTE DE RPS."};
    const ProviderAnswer answer = NFeS_3_5_5_CONSULTAdoLOTEdeRPS_GINFES(services, order.campNUMEROPED);
    if (answer.isEmpty()) return {kNotTransmitted};
    const std::optional<IssuedNfse> nfse = answer.nfse("Numero", "DataEmissao");
    if (!nfse && answer.knowsRps() && wasSentOnce(order))
        return answer.LISTA_ERROS_doRETORNO("Erro na Consulta do Lote: ") + giveUpRpsNumber(order);
    if (!nfse)
        return answer.LISTA_ERROS_doRETORNO("Erro na Consulta do Lote: ") + adviceOnRefused(order) +
               QStringList{
                   "Se a nota já existe na Prefeitura, informe-a na Manutenção de Pedidos, botão \"NFS-e\"."};
    if (storeNfse(order, *nfse) == NfseStorage::Failed)
        return {
            "A NOTA FOI EMITIDA PELA PREFEITURA, MAS O PEDIDO DE VENDA NÃO FOI ATUALIZADO. Repita a consulta."};
    const QString value = answer.value("ValorServicos");
    const bool isOfFormerOrder = !value.isEmpty() && cents(value.toDouble()) != cents(order.campVALSERPED);
    return (isOfFormerOrder ? adviceOnFormerNote(value.toDouble()) : QStringList()) +
           adviceOnValidNote(order);
}

class TAEXRETORNOXMLSERVICO : public Report {
  public:
    TAEXRETORNOXMLSERVICO()
        : Report({.routine = "AEX_RETORNOXMLSERVICO",
                  .title = "CONSULTA SITUAÇÃO DE APROVAÇÃO DE RPSs",
                  .width = 130,
                  .explanation = {"   Esta função irá consultar o site da Prefeitura para obter a",
                                  "situação de lotes enviados de RPS para aprovação e emissão da",
                                  "respectiva nota fiscal.",
                                  "   Com essa aprovação serão atualizados alguns dados que foram gerados",
                                  "quando da emissão da nota fiscal, como No. da nota, data da emissão,",
                                  "código de verificação, etc...",
                                  "   Se o Faturamento estiver integrado com o módulo de Conta a Receber",
                                  "o(s) respectivo(s) compromisso(s) de recebimento também será",
                                  "atualizado com o número da NFeS obtido na aprovação da Prefeitura."},
                  .waitMessage = "Aguarde. Pesquisando o " + OBTENCAOdoNOMEdoARQUIVO(orders) + "...",
                  .headings = {" No. do  No. do   No. da  Código de    Data da",
                               " Pedido  R.P.S.    NFeS   Verificação  Emissão   Valor do Serviço  Cliente",
                               " ------  ------   ------  -----------  -------   ----------------  -------"},
                  .tables = tablesOfOrderChanges(),
                  .right = KFUNCAO_REMESSAdeRPS}) {}

  private:
    bool prepare() override {
        return VALIDA_PREFEITURA_COM_NFeS(tpprefeitCOM_XML) &&
               oznTRATANFeM.emplace().NFE_INICIALIZA_COMPONENTES(tpnfDESERVICO) &&
               (isGinfes(oznTRATANFeM->oznNFEMeNFES.KCODIGOdoPROVEDORdaNFeS) ||
                APRESENTA_KMENS(
                    "O PROVEDOR UTILIZADO POR ESSE MUNICÍPIO NÃO NECESSITA FAZER CONSULTA SITUAÇÃO DA APROVAÇÃO.."));
    }

    void list() override {
        oPRINT.TITESQ_HORA();
        forEachOf(orders, siftOrders(reasonToPass, m_skipped), [this] {
            if (const auto reason = reasonToPass(OrderStage::of(orders)))
                ++m_skipped[*reason];
            else
                askForNote();
        });
        IMPRIME_TOTAISdoPROCESSAMENTO();
    }

    void askForNote() {
        const Position position(orders);
        TznNFEMeNFES& services = oznTRATANFeM->oznNFEMeNFES;
        TmanFATURPED order;
        FATURPED_PREPVAR(order, fmALTERACAO);
        const bool isAsked = !isUnanswered(order) && m_silences < kMostSilences;
        QStringList faults = isAsked ? CONSULTA_SITUACAOdoLOTE_GINFES(services, order) : adviceOnUnanswered();
        if (!isAsked && !isUnanswered(order))
            faults = {"A PREFEITURA NÃO ESTÁ RESPONDENDO. REPITA A CONSULTA MAIS TARDE."};
        if (faults.isEmpty()) faults = CONSULTA_LOTE_GINFES(services, order);
        if (isAsked) m_silences = faults.contains(kNotTransmitted) ? m_silences + 1 : 0;
        if (faults.isEmpty())
            m_approved.add({order.campVALCONTPED});
        else
            ++KNFCOMERRO;
        AEX_LISTAKMENS(order, faults.isEmpty() ? QStringList{"Considerado"} : faults);
    }

    void AEX_LISTAKMENS(const StoredOrder& order, const QStringList& messages) {
        oPRINT.LINHA(1)
            .COLUNA(0, order.campNUMEROPED, "9999999")
            .COLUNA(2, numberInColumn(order.campNUMNFPED, "999999"))
            .COLUNA(1,
                    order.campNUMNFEPED ? numberInColumn(order.campNUMNFEPED, "99999999") : QString(8, ' '))
            .COLUNA(3, order.campCODVERNFEP, 9)
            .COLUNA(1, order.campDATEMINFE)
            .COLUNA(1, order.campVALCONTPED, "@E 99,999,999,999.99")
            .COLUNA(2, CONTACLI.PESQNOME(order.campCODCLIPED, sdaCOM_CODIGO), 63);
        for (const QString& message : messages) oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ + 10, message);
    }

    void IMPRIME_TOTAISdoPROCESSAMENTO() {
        oPRINT.CABEC_TOTAISdoPROCESSAMENTO(5, ideempIDENTIFICA_EMPRESA_PARCIAL);
        const int skipped = std::reduce(m_skipped.begin(), m_skipped.end());
        printCounts(oPRINT,
                    {{2, "Total de Pedidos Pesquisados.......: ", skipped + KNFCOMERRO + m_approved.count},
                     {1, "Total de Pedidos Não Considerados..: ", skipped},
                     {1, "   - Pedidos Não Enviados..........: ", m_skipped[KTOTNAOENVIADOS],
                      " [Precisa enviar para aprovação]"},
                     {1, "   - Pedidos que Não se aplica.....: ", m_skipped[KTOTNAOseAPLICA],
                      " [Não grava RPS para Prefeitura]"},
                     {1, "   - Pedidos Já Aprovados..........: ", m_skipped[KTOTJAAPROVADOS],
                      " [Já tem o código de verificação]"},
                     {2, "Notas Fiscais Com Erro.............: ", KNFCOMERRO},
                     {1, "Notas Fiscais Consideradas.........: ", m_approved.count}});
        oPRINT.CHARcomCABEC(
            2, oPRINT.COLAUX,
            "Valor Considerado do período.......: " + TRANSF(m_approved[0], "@E 999,999,999,999.99"));
    }

    std::optional<TznTRATANFeM> oznTRATANFeM;
    std::array<int, KTOTJAAPROVADOS + 1> m_skipped{};
    int KNFCOMERRO = 0, m_silences = 0;
    Totals m_approved;
};

}  // namespace

void AEX_RETORNOXMLSERVICO() {
    TAEXRETORNOXMLSERVICO().run();
}
