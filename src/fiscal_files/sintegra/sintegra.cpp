#include "fiscal_files/sintegra/sintegra.h"

#include "company/company_record.h"
#include "fiscal_books/books/document.h"
#include "fiscal_files/sintegra/sintegra_form.h"
#include "fiscal_files/sintegra/sintegra_report.h"
#include "fiscal_files/text_files/file_writer.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "orders/order_scan.h"
#include "orders/record/order_stages.h"

using namespace TznOBRVCL;

namespace {

// An order has no rate of its own: it is that of its taxed items when they agree.
double commonIcmsRate(const FiscalDocument& document) {
    double rate = 0;
    for (const FiscalItem& item : document.items) {
        if (item.icmsRate == 0 || item.icmsBase == 0) continue;
        if (rate != 0 && rate != item.icmsRate) return 0;
        rate = item.icmsRate;
    }
    return rate;
}

// In the books the last item gives the document its CFOP, and the last taxed one its rate.
void takeFromItems(FiscalDocument& document) {
    document.cfop.clear();
    int place = 0;
    for (FiscalItem& item : document.items) {
        ++place;
        document.cfop = item.cfop;
        if (item.icmsRate != 0) document.icmsRate = item.icmsRate;
        if (ISSTRSPACE(item.description.value(0)))
            item.description = {
                QString("SEM HISTORICO-ITEM: %1-NF.: %2").arg(place).arg(document.number).left(40)};
    }
}

class SintegraRun {
  public:
    explicit SintegraRun(TznSISTEMAS module) : m_isOfBooks(module == znLIVROS) {}
    void AEX_MESMOGRAVASINTEGRA(const QString& month);

  private:
    using Use = std::function<void(const FiscalDocument&)>;
    // False: the user has stopped it.
    bool select(const Use& use, const OrderDocuments::Needs& needs = {.isWhole = false}) {
        if (m_isOfBooks) GRAVACAOdaESCRITA_FISCAL(use);
        return m_isOfBooks || GRAVACAOdoFATURAMENTO(use, needs);
    }
    bool GRAVACAOdoFATURAMENTO(const Use& use, const OrderDocuments::Needs& needs);
    void GRAVACAOdaESCRITA_FISCAL(const Use& use);
    bool lacksState(const FiscalDocument& document);
    void SINTEGRA_LEITURAdoCADASTROdeCONHECIMENTOS(SintegraFile& file);
    void add(SintegraFile& file, const FiscalDocument& document);
    void finish(SintegraFile& file, const QString& name);
    bool writeOneFile();
    bool writeFileOfEachState();

    const bool m_isOfBooks;
    SintegraOptions m_options;
    SintegraCounts m_counts;
    SintegraReport m_report;
};

bool SintegraRun::GRAVACAOdoFATURAMENTO(const Use& use, const OrderDocuments::Needs& needs) {
    OrderDocuments documents(needs);
    OrdersOfPeriod orders({}, {"DATCONTPED", m_options.period.first, m_options.period.last});
    int withoutCfop = 0;  // in the period
    const bool isRead = forEachOrder(orders, [&](const Table& order) {
        if (order.isEmpty("CODFISPED1")) {
            ++withoutCfop;
            return;
        }
        FiscalDocument document = documents.documentOf(order);
        if (document.situation == "N" ||               // may have a date, but is no document
            document.party.campSEQCODAFI.isEmpty()) {  // only a registered customer has a version
            ++m_counts.KDOCTOnaoTRATADO;
            return;
        }
        document.icmsRate = commonIcmsRate(document);
        use(document);
    });
    m_counts.KDOCTOLIDOS = orders.all();
    const int allWithoutCfop = orders.all(std::not_fn(&OrderStage::hasCfop));
    m_counts.KDOCTOnaoTRATADO += allWithoutCfop;
    m_counts.KDOCTOforaPERIODO = orders.ofOtherDays() - (allWithoutCfop - withoutCfop);
    return isRead;
}

bool SintegraRun::lacksState(const FiscalDocument& document) {
    if (!ISSTRSPACE(document.party.campESTADOAFI) || document.isCancelled() ||
        VERIFICA_MODELOdoREGISTRO61(fileModelOf(document.species)))
        return false;
    constexpr int mostShown = 10;
    if (++m_counts.KDOCTOsemESTADO <= mostShown)
        MENSAGEM("Documento com estado em branco.\r\nCliente/Fornecedor: " + document.partyCode +
                     "\r\nNo. do documento: " + document.number +
                     "\r\nData do documento: " + DTOC(document.day),
                 somERRO);
    return true;
}

void SintegraRun::GRAVACAOdaESCRITA_FISCAL(const Use& use) {
    const auto read = [&](const Table& stored) {
        ++m_counts.KDOCTOLIDOS;
        FiscalDocument document = documentOfBooks();
        takeFromItems(document);
        const QString ownCfop = stored.text("CODFISDOC");
        const bool isService =
            document.cfop.isEmpty() &&
            IDENTIFICA_NOTA_FISCALdeSERVICO(document.species, ownCfop, consCONSIDERA_RECIBO);
        if (document.cfop.isEmpty()) document.cfop = ownCfop;  // it completes another one
        if (isService)
            ++m_counts.KDOCTOnaoTRATADO;
        else if (!m_options.period.contains(document.day))
            ++m_counts.KDOCTOforaPERIODO;
        else if (!lacksState(document))
            use(document);
    };
    // There are only twelve files: a longer period would give their documents twice.
    for (const QDate& month : m_options.period.months().mid(0, 12))
        forEachBookDocument(month.month(), msgCOM_MENSAGEM,
                            "Aguarde. Lendo documentos do mês " + month.toString("MM/yyyy"), read);
}

void SintegraRun::SINTEGRA_LEITURAdoCADASTROdeCONHECIMENTOS(SintegraFile& file) {
    Table& carriers = DMFATURA.TBFATURTRA;
    if (!DMLIVROS.TBLIVROcte.isOpen() || !carriers.isOpen()) return;
    forEachRecord(DMLIVROS.TBLIVROcte, "Aguarde. Gravando os conhecimentos de transportes",
                  [&](const Table& bill) {
                      if (m_options.period.contains(bill.date("DATCONTCTE")) &&
                          seekByKey(carriers, {bill.text("CODTRANCTE")}))
                          file.GRAVA_70_CONHECIMENTO(bill, carriers);
                  });
}

void SintegraRun::add(SintegraFile& file, const FiscalDocument& document) {
    const bool isWritten = file.add(document);
    ++(isWritten ? m_counts.KDOCTOGRAVADOS : m_counts.KDOCTOnaoTRATADO);
    if (isWritten && m_options.listsDocuments) m_report.LISTA_DOCUMENTO_GRAVADO(document);
}

void SintegraRun::finish(SintegraFile& file, const QString& name) {
    const QString path = GERA_NOMEARQSAIDA({.folder = "SINTEGRA",
                                            .name = name,
                                            .start = DTOC(m_options.period.first),
                                            .end = DTOC(m_options.period.last)});
    const bool isWritten = file.GRAVA_90_TOTAL_ARQUIVO(path);
    m_report.IMPRIME_TOTAISdoPROCESSAMENTO((isWritten ? "Arquivo gravado: " : "ARQUIVO NÃO GRAVADO: ") + path,
                                           m_options, m_counts, file);
}

bool SintegraRun::writeOneFile() {
    SintegraFile file(m_options);
    if (!select([&](const FiscalDocument& document) { add(file, document); },
                {.isWhole = false, .product = [&](const QString& code) { return !file.hasProduct(code); }}))
        return false;
    if (m_isOfBooks && m_options.CONVENIO() != 1) SINTEGRA_LEITURAdoCADASTROdeCONHECIMENTOS(file);
    finish(file, "SINTEGRA");
    return true;
}

bool SintegraRun::writeFileOfEachState() {
    QStringList states;  // as they were met
    QHash<QString, QList<FiscalDocument>> documents;
    const bool isRead = select([&](const FiscalDocument& document) {
        const QString state = SIS_CHRLIMPA(document.party.campESTADOAFI, 0, chrCOMPLETO);
        if (state == DMARQUIVOS.TBEMPREINS.text("ESTADOINS")) return;
        if (!states.contains(state)) states << state;
        documents[state] << document;
    });
    if (!isRead) return false;
    if (states.isEmpty()) MENSAGEM("NÃO EXISTEM OPERAÇÕES INTERESTADUAIS NO PERÍODO SELECIONADO.", somERRO);
    for (const QString& state : std::as_const(states)) {
        SintegraFile file(m_options);
        m_report.oPRINT.LINATU = 9999;  // a new page
        for (const FiscalDocument& document : documents.take(state)) add(file, document);
        finish(file, "SINT_" + state);
    }
    return !states.isEmpty();
}

void SintegraRun::AEX_MESMOGRAVASINTEGRA(const QString& month) {
    m_options.period = FiscalPeriod::ofMonths(month, month);
    m_report.run(month, [this] {
        return VALIDA_INSTALACAOdaEMPRESA() && askSintegraOptions(m_options) &&
               (m_options.isPerState ? writeFileOfEachState() : writeOneFile());
    });
}

}  // namespace

void AEX_GRAVASINTEGRA(TznSISTEMAS module) {
    REGISTRA("=1=>AEX_GRAVASINTEGRA: " + OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO, int(module)));
    if (!USUACESSO(KFUNCAO_ARQUIVOS_FISCAIS)) return;
    const OpenTables tables(
        DMARQUIVOS.TBEMPREINS,
        Tables{&DMARQUIVOS.TBARQINS, &DMCONTAS.TBCONTACLI, &DMCONTAS.TBCONTAFOR, &DMFATURA.TBFATURTRA} +
            (module == znLIVROS ? Tables{&DMLIVROS.TBLIVROcte} : FATURPED_ARQUIVOS()));
    if (tables) SintegraRun(module).AEX_MESMOGRAVASINTEGRA(monthInProcess(module));
}
