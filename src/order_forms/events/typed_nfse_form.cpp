// Types in the NFS-e of an RPS: when the city's answer has not arrived, or when the note was made elsewhere.
#include "einvoice/nfse/city_runs.h"
#include "einvoice/nfse/nfse_result.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "order_forms/events/note_events.h"
#include "orders/integration/order_locks.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "parties/customers.h"
#include "platform/ui/form.h"

namespace {

constexpr int kWidthOfNumber = 15, kWidthOfCode = 20;

QString objectionTo(const StoredOrder& order) {
    if (order.campCONTEUDPED != "S") return "O PEDIDO SELECIONADO NÃO É DE NOTA FISCAL DE SERVIÇO.";
    if (order.isCancelled()) return "NOTA FISCAL JÁ ESTÁ CANCELADA NO CADASTRO DE PEDIDOS DE VENDAS.";
    // A note that was made elsewhere belongs to an RPS that was only issued here.
    if (order.campGRANFEPED == "S" || (order.campGRANFEPED == "N" && order.campSITUAPED == "S")) return {};
    return QString(
               "O RPS DESTE PEDIDO AINDA NÃO FOI ENVIADO PARA A PREFEITURA.\r\n"
               "Se a nota foi feita fora do sistema, emita primeiro o RPS em Relatórios > %1.")
        .arg(order.isOfContract() ? "Nota Fiscal de Contrato" : "Pedidos de RPS, Recibo de Serviço");
}

class TFRMFATURPEDINFORMANFeS : public Form {
  public:
    explicit TFRMFATURPEDINFORMANFeS(TmanFATURPED& order) : m_order(order) {
        setWindowTitle("Nota Fiscal emitida pela Prefeitura");
        Panel rps = body().group("Identificação do RPS");
        LBLNUMEROPED.setNum(order.campNUMEROPED);
        LBLNUMNFPED.setNum(order.campNUMNFPED);
        LBLVALSERPED.setText("R$ " + moneyText(order.campVALSERPED));
        LBLCODCLIPED.setText(CONTACLI.PESQNOME(order.campCODCLIPED));
        rps.row("No. do Pedido", LBLNUMEROPED, "No. da RPS", LBLNUMNFPED);
        rps.row("Cliente:", LBLCODCLIPED);
        rps.row("Valor dos Serviços:", LBLVALSERPED);
        Panel note = body().group("Nota no site da Prefeitura");
        note.row("No. da NFeS", TXTNUMNFEPED);
        note.row("Código de verificação", TXTCODVERNFEP);
        note.row("Data da emissão", TXTDATEMINFE);
        for (QWidget* field : std::initializer_list<QWidget*>{&TXTNUMNFEPED, &TXTCODVERNFEP, &TXTDATEMINFE})
            setMandatory(*field);
        TXTDATEMINFE.SetASDATETIME(order.campDATCONTPED);
        if (order.campNUMNFEPED == 0) return;
        TXTNUMNFEPED.setText(numberAtCity(order));
        TXTCODVERNFEP.setText(order.campCODVERNFEP);
        TXTDATEMINFE.SetASDATETIME(order.campDATEMINFE);
    }

  private:
    bool confirm() override {
        const auto refuse = [this](QWidget& field, const QString& why) {
            APRESENTA_KMENS(why);
            showField(field);
            return false;
        };
        IssuedNfse nfse{0, TXTCODVERNFEP.text().trimmed(), TXTDATEMINFE.ASDATETIME(), {}};
        nfse.takeNumber(TXTNUMNFEPED.text().trimmed());
        if (nfse.number <= 0) return refuse(TXTNUMNFEPED, "No. DA NFeS NÃO FOI INFORMADO OU É INVÁLIDO.");
        const NfseHolder other = otherHolderOfNfse(nfse, m_order.campNUMEROPED);
        if (other.isSameNote && !other.isGivenUp)
            return refuse(
                TXTNUMNFEPED,
                QString("A NFeS INFORMADA JÁ É A DE OUTRO PEDIDO. Número Pedido: %1\r\n"
                        "Se as notas dos dois foram trocadas, informe primeiro um número qualquer naquele.")
                    .arg(other.order));
        if (nfse.verificationCode.isEmpty())
            return refuse(TXTCODVERNFEP, "CÓDIGO DE VERIFICAÇÃO DA NFeS NÃO FOI INFORMADO.");
        if (nfse.date.isNull()) return refuse(TXTDATEMINFE, "DATA DA EMISSÃO DA NFeS NÃO FOI INFORMADA.");
        QString warning;
        if (other.order != 0 && !other.isGivenUp)
            warning +=
                QString(
                    "O PEDIDO %1 TEM UMA NFeS COM ESSE NÚMERO, DE %2. SÓ CONFIRME SE A NUMERAÇÃO RECOMEÇOU.\r\n")
                    .arg(other.order)
                    .arg(TznOBRVCL::DTOC(other.issued));
        // The city's own answers have their time. One that was typed may have been mistyped.
        if (m_order.campNUMNFEPED != 0 && !m_order.campHOREMINFE.isEmpty())
            warning += "O PEDIDO JÁ TEM A NOTA FISCAL DA PREFEITURA. No. da NFeS: " + numberAtCity(m_order) +
                       "\r\nSÓ INFORME OUTRA SE ELA FOI SUBSTITUÍDA NO SITE DA PREFEITURA.\r\n";
        // The tax of a note of December would be paid in February.
        if (m_order.campSITUAPED == "S" && nfse.date < m_order.campDATCONTPED)
            warning +=
                QString(
                    "A NOTA É ANTERIOR AO RPS, E FICARÁ NOS LIVROS COM A DATA DELE: %1\r\n"
                    "Para corrigir isso, cancele o pedido, duplique-o e emita o RPS no dia da nota.\r\n")
                    .arg(TznOBRVCL::DTOC(m_order.campDATCONTPED));
        return SIM_NAO(warning + "No. da NFeS: " + TXTNUMNFEPED.text() + "\r\nCódigo de verificação: " +
                           nfse.verificationCode + "\r\nConfira os dados com a nota no site da Prefeitura.",
                       "N_Confirma a NFeS do Pedido selecionado ?") &&
               allOrNothing([this] { return lockUnchanged(m_order); }) &&  // its RPS may have left once more
               storeNfse(m_order, nfse) != NfseStorage::Failed;
    }

    TmanFATURPED& m_order;
    CONTROL(QLabel, LBLNUMEROPED);
    CONTROL(QLabel, LBLNUMNFPED);
    CONTROL(QLabel, LBLCODCLIPED);
    CONTROL(QLabel, LBLVALSERPED);
    CONTROL(LineEdit, TXTNUMNFEPED, kWidthOfNumber);
    CONTROL(LineEdit, TXTCODVERNFEP, kWidthOfCode);
    CONTROL(TZNGETDATA, TXTDATEMINFE);
};

}  // namespace

bool FATURPED_INFORMANFeS() {
    REGISTRA("FATURPED_INFORMANFeS");
    if (!USUACESSO(KFUNCAO_REMESSAdeRPS)) return false;
    TmanFATURPED order;
    FATURPED_PREPVAR(order, fmALTERACAO);
    return APRESENTA_KMENS(objectionTo(order), QString("Número Pedido: %1").arg(order.campNUMEROPED)) &&
           TFRMFATURPEDINFORMANFeS(order).exec();
}
