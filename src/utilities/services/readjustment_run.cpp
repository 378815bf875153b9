#include "billing_tables/job_positions.h"
#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/work_scales.h"
#include "company/company_record.h"
#include "framework/codes/currency_quotation.h"
#include "framework/codes/dates.h"
#include "framework/reports/report.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/table_groups.h"
#include "framework/text/numbers.h"
#include "framework/ui/ranges.h"
#include "orders/saving/order_fields.h"
#include "orders/usual_ranges.h"
#include "utilities/services/readjustment.h"
#include "utilities/services/service_tools.h"

namespace {

Table& customers = DMCONTAS.TBCONTACLI;
Table& services = DMCONTAS.TBCONTASER;

ReportDescription description() {
    return {
        .routine = "CONTACLI_ATUALIZA_SERVICOS",
        .title = "ATUALIZA SERVIÇOS DOS CLIENTES",
        .caption = "Atualiza Serviços dos Clientes",
        .width = 122,
        .explanation = {"   Esta função irá possibilitar a correção dos serviços cadastrados",
                        "cujos Clientes tenham cobrança periódica por contrato.",
                        "   Pela importancia e pelo impacto que pode ser produzido é importante",
                        "que seja efetuado um BackUp do sistema antes do acionamento dessa",
                        "opção para que possa ser utilizado, caso sejam identificados",
                        "resultados não previstos inicialmente.",
                        "   Em seguida serão solicitados alguns parâmetros que serão utilizados",
                        "para seleção e também para as correções necessárias."},
        .waitMessage = "Aguarde. Efetuando a correção dos serviços...",
        .headings =
            {"Cliente     Servico  Moeda     Qtde   No. dias   No. horas   Valor Unitário    Valor Total  Obs",
             "-------     -------  -----     ----   --------   ---------   --------------    -----------  ---"},
        .tables = Tables{&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS, &customers, &DMCONTAS.TBCONTACON,
                         &DMCONTAS.TBCONTADSC, &CONTAETC.table, &DMCONTAS.TBCONTAMUN, &services,
                         &FATURCAR.table, &FATURTSE.table} +
                  CONTAMOE_ARQUIVOS()};
}

class TFRMCONTACLIATUALIZASERVICO : public Report {
  public:
    TFRMCONTACLIATUALIZASERVICO() : Report(description()) {
        for (QWidget* needed :
             std::initializer_list<QWidget*>{&month, &company, &TXTDATPRXREAATU, &TXTDATPRXREANOV})
            setMandatory(*needed);
    }

  private:
    enum Presentation { Silent, Confirmation, Alteration };
    enum Outcome { Inactive, NoContract, NotSelected, NotConfirmed, Corrected, Outcomes };

    void layOutRest(Panel page) override;
    bool prepare() override;
    bool checkSelection() override;
    void list() override;

    std::pair<QDate, QString> firstUnbilledMonth() const;
    bool acceptsPriceOfUnbilledMonth() const;
    std::optional<Outcome> reasonToPassOver() const;
    bool isSelected() const;
    Outcome correctCustomer();
    bool correctService(bool& needsNotice);
    bool printService(bool isCorrected, const QString& remark);
    void printBlock(const QString& title, int column, const QStringList& lines);
    void printParameters();
    void printCounts(const std::array<int, Outcomes>& counts);

    TextRange& billingServices =
        codes({"CODTSESER", "Serviço", "CÓDIGO DO SERVICO INICIAL MAIOR QUE CÓDIGO FINAL.",
               "Código do Servico......"},
              FATURTSE);
    TextRange& customerRange =
        codes({"CODIGOCLI", "Cliente", rangeOfCustomers("").reversed, "Código do Cliente......"}, CONTACLI);
    TextRange& days = daysOfMonth({"DIAVECTO", "Dia", "DIA PARA SELEÇÃO/VECTO INICIAL MAIOR QUE DIA FINAL.",
                                   "Dia do Vencimento......"});
    TextRange& scales = codes({"CODETCSER", "Escala", "CÓDIGO DA ESCALA INICIAL MAIOR QUE CÓDIGO FINAL.",
                               "Código da Escala......."},
                              CONTAETC);
    TextRange& positions = codes(
        {"CODCARSER", "Cargo", "CÓDIGO DO CARGO INICIAL MAIOR QUE CÓDIGO FINAL.", "Código do Cargo........"},
        FATURCAR);
    LineEdit& company =
        single("TXTCODEMPSER", "Código da empresa [\"ZZ\" para selecionar todas]", *new LineEdit(2));
    TZNGETMES& month = single("TXTMESdeREFERENCIA", "Mês de Referência do faturamento", *new TZNGETMES);
    RadioGroup& kind =
        choice("RADTIPOSERSER", "Tipo de Serviço", {"Prestação de Serviço", "Recibo de Locação"},
               znGERAL.issuesOnlyRentReceipts() ? 1 : 0);
    RadioGroup& presentation =
        choice("RADAPRESENTAparaCONFIRMACAO", "Apresenta Serviços para confirmação/alteração ?",
               {"Não", "Confirmação", "Alteração"}, Confirmation);
    CONTROL(TZNGETMES, TXTDTMOEATU);
    CONTROL(TZNGETMES, TXTDATPRXREAATU);
    CONTROL(TZNGETMES, TXTDATPRXREANOV);
    CONTROL(TZNGETMES, TXTDTMOEPRX);
    CONTROL(TZNGETFLOAT, TXTPRIPERCCOR, 2, 6);
    CONTROL(TZNGETFLOAT, TXTPRIPROPORCAO, 2, 2);
    CONTROL(TZNGETFLOAT, TXTSEGPERCCOR, 2, 6);
    CONTROL(TZNGETFLOAT, TXTSEGPROPORCAO, 2, 2);

    Readjustment m_readjustment;
};

// The form

void TFRMCONTACLIATUALIZASERVICO::layOutRest(Panel page) {
    Panel present = page.group("Situação Atual do Serviço"), wanted = page.group("Dados para Correção");
    present.row("Próximo Reajuste", TXTDATPRXREAATU, "Data da Moeda", TXTDTMOEATU);
    wanted.row("Próximo Reajuste", TXTDATPRXREANOV, "Data da Moeda corrigida", TXTDTMOEPRX);
    wanted.row("1o. % correção", TXTPRIPERCCOR, "% proporção", TXTPRIPROPORCAO);
    wanted.row("2o. % correção", TXTSEGPERCCOR, "% proporção", TXTSEGPROPORCAO);
}

bool TFRMCONTACLIATUALIZASERVICO::prepare() {
    month.SetASSTRING(firstDayOf(DMARQUIVOS.TBARQINS.text("MESREFFAT")).addMonths(1).toString("MM/yyyy"));
    return true;
}

bool TFRMCONTACLIATUALIZASERVICO::checkSelection() {
    REGISTRA("CLICORRIGE_MANUT_KMENS");
    if (!TznDATAS::STRING_TO_BOOLEAN(dtCONSISTE_MES, month.ASSTRING(), tpinfOBRIGATORIO))
        return refuse(month, KMENS_GERAL);
    const qsizetype letters = company.text().trimmed().size();
    if (letters == 0)
        return refuse(
            company,
            "CÓDIGO DA EMPRESA PARA SELEÇÃO NÃO FOI INFORMADO.\r\nPODERÁ SER \"ZZ\" PARA CONSIDERAR TODOS OS SERVIÇOS.");
    if (letters != 2)
        return refuse(company, "CÓDIGO DA EMPRESA PARA SELEÇÃO PRECISA TER 2 DÍGITOS OU 2 CARACTERES.");

    // A service without a due day is not taken unasked.
    if (days.isOpen()) days.to = "99";
    if (days.from.isEmpty()) days.from = "01";
    m_readjustment = {.currencyMonth = TXTDTMOEATU.ASSTRING(),
                      .newCurrencyMonth = TXTDTMOEPRX.ASSTRING(),
                      .nextMonth = TXTDATPRXREAATU.ASSTRING(),
                      .newNextMonth = TXTDATPRXREANOV.ASSTRING(),
                      .firstPercent = TXTPRIPERCCOR.ASFLOAT(),
                      .firstShare = TXTPRIPROPORCAO.ASFLOAT(),
                      .secondPercent = TXTSEGPERCCOR.ASFLOAT(),
                      .secondShare = TXTSEGPROPORCAO.ASFLOAT(),
                      .isByHand = presentation.index() == Alteration};
    if (const QString objection = m_readjustment.objection(); !objection.isEmpty())
        return refuse(TXTDATPRXREAATU, objection);
    return acceptsPriceOfUnbilledMonth() &&
           (presentation.index() != Silent ||
            SIM_NAO("Confirma correção dos Serviços sem confirmação ? ", "Correção"));
}

// Of this company, or of another one that bills the service.
static QDate nextRunOf(const Cursor& service) {
    if (!isBilledElsewhere(service)) return firstDayOf(nextContractMonth());
    for (const QString& folder : hooks.foldersOfSharers(services)("EMPREINS")) {
        Table installation(folder + DMARQUIVOS.TBARQINS.fileName());
        if (codeOfCompany(folder) == service.text("CODEMPSER") &&
            installation.open(OpenMode::Shared, IndexUse::Ignore))
            return firstDayOf(installation.text("MESREFFAT")).addMonths(1);
    }
    return {};
}

// Of what is to be readjusted: services and rentals have runs of their own, and so have the days of a month. What was
// never billed waits for the next run. And whose it is: he may only have been away.
std::pair<QDate, QString> TFRMCONTACLIATUALIZASERVICO::firstUnbilledMonth() const {
    QMap<QString, QDate> nextRuns;  // by company
    std::pair<QDate, QString> unbilled;
    const Position customer(customers), service(services);
    for (bool found = services.first(); found; found = services.next()) {
        if (!isSelected() || !CONTACLI.seek({services.text("CODCLICON")}) || reasonToPassOver()) continue;
        QDate due = firstDayWithoutBill();
        if (due.isNull()) {
            const QString billedBy = services.text("CODEMPSER");
            if (!nextRuns.contains(billedBy)) nextRuns[billedBy] = nextRunOf(services);
            if (const QDate& next = nextRuns[billedBy]; next.isValid())
                due = qMax(next, firstDayOf(services.date("DATINISER").toString("MM/yyyy")));
        }
        if (due.isValid() && (unbilled.first.isNull() || due < unbilled.first) &&
            isChargedIn(due.toString("MM/yyyy")))
            unbilled = {due, services.text("CODCLICON")};
    }
    return unbilled;
}

// A service has one price: what is still to be billed for the months before gets the new one, too.
bool TFRMCONTACLIATUALIZASERVICO::acceptsPriceOfUnbilledMonth() const {
    const auto [unbilled, firstCustomer] = firstUnbilledMonth();
    const QString& readjusted = m_readjustment.nextMonth;
    return unbilled.isNull() || unbilled >= firstDayOf(readjusted) ||
           SIM_NAO(
               QString(
                   "Os contratos de %1 ainda não foram faturados.\r\nPrimeiro cliente: %2\r\nCom o reajuste, que é de %3, eles já serão cobrados com os novos valores.")
                   .arg(unbilled.toString("MM/yyyy"), firstCustomer, readjusted),
               "N_Reajusta antes do faturamento ?");
}

// The pass

bool TFRMCONTACLIATUALIZASERVICO::isSelected() const {
    const QDate first = firstDayOf(month.ASSTRING()), start = services.date("DATINISER"),
                end = services.date("DATFINSER");
    const QString day = services.text("DIAVECTO"), &currencyMonth = m_readjustment.currencyMonth;
    return billingServices.contains(services.text("CODSERCON")) && day != "99" && days.from <= day &&
           day <= days.to && scales.contains(services.text("CODETCSER")) &&
           positions.contains(services.text("CODCARSER")) &&
           (company.text() == "ZZ" || company.text() == services.text("CODEMPSER")) &&
           (currencyMonth.isEmpty() || currencyMonth == services.text("DTMOEDA")) &&
           services.text("DATPRXREA") == m_readjustment.nextMonth &&
           services.text("TIPOSERSER") == (kind.index() == 0 ? "S" : "L") && start < first.addMonths(1) &&
           (end.isNull() || end >= first);
}

bool TFRMCONTACLIATUALIZASERVICO::correctService(bool& needsNotice) {
    if (m_readjustment.isByHand) {
        const bool isSaved = CONTASER_CORRECAO(m_readjustment.newNextMonth);
        return printService(isSaved, isSaved ? "Alterado pelo usuário" : "Usuário abandonou a alteração");
    }
    const QString currency = services.text("CODMOESER");
    if (presentation.index() == Confirmation &&
        !SIM_NAO("Cliente: " + customers.text("CODIGOCLI") + " - " + customers.text("RAZSOCCLI") +
                     "\r\nServiço: " + services.text("CODSERCON") + "\r\nEscala: " +
                     services.text("CODETCSER") + "\r\nCargo: " + services.text("CODCARSER") +
                     "\r\nMoeda: " + currency + "\r\nData da Moeda: " + services.text("DTMOEDA"),
                 "Confirma reajuste deste Serviço ?"))
        return printService(false, "Não confirmado");
    // The price depends on whether the currency has fallen.
    if (m_readjustment.firstPercent == 0 && !currency.isEmpty())
        TznADM::ACHA_COTACAO(currency, m_readjustment.newCurrencyMonth, msgCOM_MENSAGEM);
    try {
        if (!m_readjustment.applyToService(needsNotice))
            return printService(false, "Em uso por outra estação");
    } catch (const TableError& error) {
        if (error.code() != TableError::ValueTooWide) throw;
        services.cancel();
        return printService(false, "NÃO CORRIGIDO: o novo valor não cabe no cadastro");
    }
    // Without a price of its own it follows that of its billing service, which has its own readjustments.
    const bool isFromTable = m_readjustment.firstPercent != 0 && services.number("CUSUNICON") == 0;
    return printService(true, isFromTable ? "SEM CORREÇÃO: preço da tabela" : "Corrigido");
}

// For the current customer, whatever services he has.
std::optional<TFRMCONTACLIATUALIZASERVICO::Outcome> TFRMCONTACLIATUALIZASERVICO::reasonToPassOver() const {
    if (ABREFLAG(flg06PERCONCLI) == "N") return NoContract;
    if (customers.text("SITUATICLI") == "N") return Inactive;
    if (!customerRange.contains(customers.text("CODIGOCLI"))) return NotSelected;
    return {};
}

TFRMCONTACLIATUALIZASERVICO::Outcome TFRMCONTACLIATUALIZASERVICO::correctCustomer() {
    if (const auto reason = reasonToPassOver()) return *reason;
    const QString code = customers.text("CODIGOCLI");

    Outcome outcome = NotSelected;
    bool needsNotice = false;
    for (bool found = CONTASER.seek({code}); found && services.text("CODCLICON") == code;
         found = services.next()) {
        const Position customer(customers), service(services);
        if (isSelected()) outcome = qMax(outcome, correctService(needsNotice) ? Corrected : NotConfirmed);
    }
    if (outcome == Corrected && !GRAVAFLAG(flg17TEMCORCON, needsNotice ? "S" : "N"))
        oPRINT.LINHA(1).COLUNA(12, "Cliente em uso por outra estação: o aviso de reajuste não foi gravado.");
    return outcome;
}

void TFRMCONTACLIATUALIZASERVICO::list() {
    REGISTRA("CORRECAOdosSERVICOS");
    oPRINT.TITESQ_HORA();
    std::array<int, Outcomes> counts{};
    forEach(customers, [&] { ++counts[correctCustomer()]; });
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempIDENTIFICA_EMPRESA_PARCIAL);
    printParameters();
    printCounts(counts);
}

// The report

bool TFRMCONTACLIATUALIZASERVICO::printService(bool isCorrected, const QString& remark) {
    const QString billed = customers.isEmpty("ULTMESSCLI") ? month.ASSTRING() : customers.text("ULTMESSCLI");
    const double total = CALCULA_CUSTO_TOTALdoSERVICO(billed);
    oPRINT.LINHA(1)
        .COLUNA(0, services.text("CODCLICON"), 10)
        .COLUNA(2, services.text("CODSERCON"), 5)
        .COLUNA(4, services.text("CODMOESER"), 4)
        .COLUNA(3, services.number("QTDITESER"), "@E 999.999")
        .COLUNA(4, services.number("DIASCON"), "@E 999.999")
        .COLUNA(2, services.number("HORASCON"), "@E 999.999999")
        .COLUNA(2, services.number("CUSUNICON"), "@E 9999,999.999999")
        .COLUNA(2, total, "@E 99,999,999.99")
        .COLUNA(2, remark);
    return isCorrected;
}

void TFRMCONTACLIATUALIZASERVICO::printBlock(const QString& title, int column, const QStringList& lines) {
    oPRINT.TEXTO_CENTRALIZADO_SUBLINHADO(2, title);
    oPRINT.EMITE_TB_SEM_AJUSTE(1, column, lines);
}

void TFRMCONTACLIATUALIZASERVICO::printParameters() {
    const Readjustment& r = m_readjustment;
    printBlock("Situação atual do Serviço", oPRINT.COLESQ,
               {"Mês de Referência......: " + month.ASSTRING(), "Data da Moeda..........: " + r.currencyMonth,
                "Próximo Reajuste.......: " + r.nextMonth + " [existente atualmente no cadastro]",
                QString("Tipo de Servico tratado: ") +
                    (kind.index() == 0 ? "Prestação de Serviço" : "Recibo de Locação")});
    QStringList selection;
    for (const TextRange* range : {&billingServices, &customerRange, &days, &scales, &positions})
        selection << MONTA_TEXTO(range->texts.title, range->from, range->to);
    printBlock("Parâmetros de Seleção", oPRINT.COLESQ,
               selection << "Código da Empresa......: " + company.text());

    const auto percentage = [](double percent, double share) {
        return TRANSF(percent, "@E 99.999999") + "  % proporção: " + TRANSF(share, "@E 99.99");
    };
    const QStringList presentations{"Não apresenta", "Apresenta para Confirmação",
                                    "Apresenta para Alteração"};
    printBlock("Dados para Correção", oPRINT.COLESQ,
               {"1o. % de Correção......: " + percentage(r.firstPercent, r.firstShare),
                "2o. % de Correção......: " + percentage(r.secondPercent, r.secondShare),
                "Data da Moeda corrigida: " + r.newCurrencyMonth,
                "Próximo Reajuste.......: " + r.newNextMonth + " [irá atualizar o cadastro]",
                "Apresenta Serviço ?....: " + presentations[presentation.index()]});
}

void TFRMCONTACLIATUALIZASERVICO::printCounts(const std::array<int, Outcomes>& counts) {
    const auto count = [](int number) { return TRANSF(number, "@E 9999,999"); };
    printBlock(
        "Totais obtidos no processamento", oPRINT.COLAUX,
        {"Total de Clientes Pesquisados......: " + count(std::accumulate(counts.begin(), counts.end(), 0)),
         "   - Clientes Inativos.............: " + count(counts[Inactive]),
         "   - Clientes Sem contrato.........: " + count(counts[NoContract]),
         "   - Clientes Não Selecionados.....: " + count(counts[NotSelected]) + " [parâmetros informados]",
         "   - Clientes Não Confirmadoss.....: " + count(counts[NotConfirmed]) + " [pelo usuário]"});
    oPRINT.CHARcomCABEC(2, oPRINT.COLAUX, "   - Clientes Corrigidos...........: " + count(counts[Corrected]));
}

}  // namespace

void CONTACLI_ATUALIZA_SERVICOS() {
    TFRMCONTACLIATUALIZASERVICO().run();
}
