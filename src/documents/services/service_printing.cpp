#include "documents/services/service_printing.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/services/municipal_services.h"
#include "documents/drawn_document.h"
#include "documents/services/service_sheets.h"
#include "framework/reports/report_totals.h"
#include "framework/state/documents_to_mail.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "framework/ui/new_day.h"
#include "orders/integration/hand_over.h"
#include "orders/integration/order_locks.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "orders/usual_ranges.h"
#include "platform/files/file_operations.h"
#include "platform/pages/page_output.h"
#include "platform/tables/range_walk.h"

namespace {

constexpr int kRightToIssue = 19;

// What tells one entry from the others.
struct Entry {
    const char *routine, *form;
    QString title, caption;
    QStringList explanation;
    bool (*takes)(const Cursor& order);
    bool printsNfse = false;
};

bool isRental(const Cursor& order) {
    return order.text("TIPOSERPED") == "L";
}
bool isOfContract(const Cursor& order) {
    return StoredOrder::isOfContract(order.text("ORIGEMPED"), order.text("MESREFFAT"));
}

struct IssueForm : SelectionForm {
    explicit IssueForm(const Entry& entry) : SelectionForm(entry.caption) {
        setObjectName(entry.form);
        CHKGRAVAemPDF.setChecked(ABREFLAG(flg64GRAVAemPDF) == "S");
        CHKGRAVAemPDF.setToolTip("Um arquivo por documento, na pasta do envio de documentos por e-mail");
    }
    // Whoever names orders or days wants those that are issued already, too.
    bool reprints() const { return !orders.isOpen() || !period.isOpen(); }

    NumberRange& orders = numbers(rangeOfOrders("NUMEROPED"));
    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    DateRange& period = dates(rangeOfDays("DATCONTPED", "Data da Emissão", "Emissão"));
    QCheckBox& CHKGRAVAemPDF = option("CHKGRAVAemPDF", "Emite o documento em PDF para emissão Normal ?");
};

bool isPrintable(const OrderStage& stage, const IssueForm& form) {
    return (stage.SITUAPED == "N" || (stage.SITUAPED == "S" && form.reprints())) && stage.EMITENFPED == "S" &&
           stage.CONTEUDPED != "M";
}

class TrelEMISSAODASNOTAS : public TznRAVEREPORT {
  public:
    explicit TrelEMISSAODASNOTAS(const Entry& entry) : m_entry(entry) {}
    void run();

  private:
    void select(const IssueForm& form);
    bool confirm() const;
    void issue();
    void writePdfFiles() const;
    void RavePrint() override;
    ServiceDocument kindOf(const StoredOrder& order) const {
        return m_entry.printsNfse ? ServiceDocument::Nfse : documentOf(order);
    }

    const Entry m_entry;
    QList<TmanFATURPED> m_orders;
    QStringList m_objections;
};

void TrelEMISSAODASNOTAS::run() {
    REGISTRA(QString("=1=>") + m_entry.routine);
    if (!USUACESSO(kRightToIssue)) return;
    const OpenTables tables(tablesOfOrderChanges() + Tables{&LIVROSMU.table, &DMCONTAS.TBCONTAMUN});
    if (!tables) return;
    for (const QString& line : m_entry.explanation) AADD(line);
    AADD("   Sem seleção serão emitidos todos os pedidos liberados. Informe o");
    AADD("número do pedido ou a data da emissão para imprimir novamente um");
    AADD("documento já emitido: a reimpressão não faz nenhum lançamento.");
    ISTEMRQUIVOparaPDF = KISSEMPRE_RETRATO = true;
    if (!RV_OPCAOdoUSUARIOparaEMISSAO(rvArial, m_entry.title, opccabecSEM_CABECALHO)) return;
    IssueForm form(m_entry);
    if (form.exec() != QDialog::Accepted) return;
    const QString alsoAsPdf = form.CHKGRAVAemPDF.isChecked() ? "S" : "N";
    if (alsoAsPdf != ABREFLAG(flg64GRAVAemPDF)) (void)GRAVAFLAG(flg64GRAVAemPDF, alsoAsPdf);

    postOutstandingNotes();
    select(form);
    if (!confirm()) return;
    issue();
    if (alsoAsPdf == "S") writePdfFiles();
    Execute();
    ENCERRA_EMISSAO();
}

// The records among which the chosen orders are, by their numbers.
QList<quint32> candidatesOf(const IssueForm& form) {
    if (!form.orders.isOpen()) return ordersWithin({"NUMEROPED", form.orders.from, form.orders.to});
    return ordersAt([&](const OrderStage& stage) { return isPrintable(stage, form); });
}

void TrelEMISSAODASNOTAS::select(const IssueForm& form) {
    const CURSORESPERA wait;
    const auto record = cursorByKey(DMFATURA.TBFATURPED);
    for (const quint32 candidate : candidatesOf(form)) {
        if (!record->goTo(candidate)) continue;
        const QString situation = record->text("SITUAPED");
        const bool isWanted = isPrintable(OrderStage::of(*record), form) &&
                              form.orders.contains(record->integer("NUMEROPED")) &&
                              form.customers.contains(record->text("CODCLIPED")) && m_entry.takes(*record);
        const char* const issued = m_entry.printsNfse ? "DATEMINFE" : "DATCONTPED";
        if (!isWanted || (situation == "S" && !form.period.contains(record->date(issued)))) continue;
        TmanFATURPED order;
        if (!loadOrder(order, record->integer("NUMEROPED")) ||
            !form.period.contains(m_entry.printsNfse ? order.campDATEMINFE : issueDayOf(order)))
            continue;
        const QString objection = situation == "N" ? objectionToIssuing(order) : objectionToPrinting(order);
        if (!objection.isEmpty())
            m_objections << QString("Pedido %1: ").arg(order.campNUMEROPED) + objection;
        else
            m_orders << order;
    }
}

// An issue can only be undone by cancelling, whatever output was chosen.
bool TrelEMISSAODASNOTAS::confirm() const {
    constexpr int kMostObjections = 15;
    if (!m_objections.isEmpty())
        APRESENTA_KMENS(QString("PEDIDOS QUE NÃO PODEM SER EMITIDOS: %1\r\n").arg(m_objections.size()) +
                        m_objections.mid(0, kMostObjections).join("\r\n"));
    if (m_orders.isEmpty())
        return m_objections.isEmpty() &&
               APRESENTA_KMENS("NENHUM PEDIDO DISPONÍVEL PARA A EMISSÃO SOLICITADA.");
    Totals open;
    QString warnings;
    for (const TmanFATURPED& order : m_orders) {
        if (order.isIssuedOrCancelled()) continue;
        open.add({order.campVALCONTPED});
        if (order.campCONTEUDPED != "S")
            warnings += QString("\r\nO pedido %1 contém produtos e não será enviado a Prefeitura.")
                            .arg(order.campNUMEROPED);
    }
    return open.count == 0 ||
           SIM_NAO(
               QString(
                   "Os pedidos serão numerados, marcados como emitidos e lançados.\r\nPedidos a emitir: %1\r\n"
                   "Valor total: R$ %2")
                       .arg(open.count)
                       .arg(TRANSF(open[0], "@T 9,999,999,999.99")) +
                   warnings,
               "S_Confirma a emissão ?");
}

// What fails, or is not reached when the user stops, stays open and is not printed.
void TrelEMISSAODASNOTAS::issue() {
    TznBARRA bar;
    bar.INICIALIZA(int(m_orders.size()), "Aguarde. Emitindo os documentos...");
    for (TmanFATURPED& order : m_orders) {
        if (bar.RECUPERA_FLAGINTERROMPE()) break;
        bar.SO_CONTA();
        if (!order.isIssuedOrCancelled()) (void)issueServiceOrder(order);
    }
    m_orders.removeIf([](const TmanFATURPED& order) { return order.campSITUAPED != "S"; });
}

void TrelEMISSAODASNOTAS::writePdfFiles() const {
    const QString folder = prDIR_REMESSA();
    files::makeFolder(folder);
    for (const TmanFATURPED& order : m_orders) {
        PageDocument document(m_entry.title);
        drawServiceDocument(document, order, kindOf(order));
        const QString path = folder + "\\" + pdfNameOf(order, kindOf(order));
        if (writePdf(document, path)) continue;
        APRESENTA_KMENS(
            "NÃO CONSEGUIU GRAVAR O ARQUIVO PDF SOLICITADO.\r\nArquivo: " + path +
            "\r\nOs documentos estão emitidos. Imprima-os novamente para obter os arquivos que faltam.");
        return;
    }
}

void TrelEMISSAODASNOTAS::RavePrint() {
    const int copiesOfRps = std::max(ABREFLAG(flg71NUMVIASRPS).toInt(), 1);
    for (const TmanFATURPED& order : std::as_const(m_orders)) {
        const ServiceDocument kind = kindOf(order);
        drawServiceDocument(pages(), order, kind, kind == ServiceDocument::Rps ? copiesOfRps : 1);
    }
}

}  // namespace

void REL_EMISSAODASNOTAS(TnfEMITE origin) {
    offerNewDay();
    const bool ofContracts = origin == nfEMITE_RPSdeCONTRATO;
    const QString source = ofContracts ? "Contratos" : "Pedidos";
    TrelEMISSAODASNOTAS({"REL_EMISSAODASNOTAS",
                         "TFRMRELEMISSAODASNOTAS",
                         "EMISSÃO DE RPS E RECIBOS DE SERVIÇO DE " + source.toUpper(),
                         "Parâmetros para emissão de RPS e Recibos de Serviço de " + source,
                         {"   Esta função irá emitir os Recibos Provisórios de Serviços (RPS) dos",
                          source + ", ou o Recibo de Serviço para os clientes que o recebem."},
                         ofContracts
                             ? +[](const Cursor& order) { return !isRental(order) && isOfContract(order); }
                             : +[](const Cursor& order) { return !isRental(order) && !isOfContract(order); }})
        .run();
}

void REL_rvEMISSAOdeNFeSERVICO() {
    TrelEMISSAODASNOTAS({"REL_rvEMISSAOdeNFeSERVICO",
                         "TFRMRELrvEMISSAOdeNFeSERVICO",
                         "EMISSÃO DA NOTA FISCAL ELETRÔNICA DE SERVIÇO",
                         "Parâmetros para Nota fiscal Eletrônica de Serviço ",
                         {"   Esta função irá emitir as Notas Fiscais de Serviço dos pedidos que",
                          "já receberam o número da nota da Prefeitura."},
                         [](const Cursor& order) { return order.integer("NUMNFEPED") != 0; },
                         true})
        .run();
}

void REL_rvEMISSAOdoRECIBOLOCACAO() {
    offerNewDay();
    TrelEMISSAODASNOTAS({"REL_rvEMISSAOdoRECIBOLOCACAO",
                         "TFRMRELrvEMISSAOdoRECIBOLOCACAO",
                         "EMISSÃO DO RECIBO DE LOCAÇÃO",
                         "Parâmetros para emissão do Recibo de Locação ",
                         {"   Esta função irá emitir os Recibos de Locação de pedidos e contratos."},
                         isRental})
        .run();
}
