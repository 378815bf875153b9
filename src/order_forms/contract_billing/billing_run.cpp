#include "order_forms/contract_billing/billing_run.h"

#include "billing_tables/projects.h"
#include "finance/registers/apportionment_codes.h"
#include "finance/registers/bank_accounts.h"
#include "finance/registers/entry_codes.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/dates.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/new_day.h"
#include "framework/ui/ranges.h"
#include "orders/contract_billing/contract_billing.h"
#include "orders/saving/order_fields.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"
#include "platform/ui/text_color.h"

namespace {

const Table& installation = DMARQUIVOS.TBARQINS;
Table& customers = DMCONTAS.TBCONTACLI;
constexpr const char *kAmount = "@E 999,999,999.99", *kCount = "@E 9999,999";

// The columns of the report, and behind them the services' value.
enum Figure { Total, FirstWithholding, Net = 7, Services };
QList<double> figuresOf(const TmanFATURPED& order) {
    return {order.campVALCONTPED, order.VRETIRFPED, order.VRETINSPED,    order.VRETISSPED,   order.VRETPISPED,
            order.VRETFINPED,     order.VRETCSOPED, order.campVALLIQPED, order.campVALSERPED};
}

const std::pair<Exclusion, const char*> kExclusions[] = {
    {Exclusion::Inactive, "   - Clientes Inativos..................: "},
    {Exclusion::NoMunicipality, "   - Município fora da Tabela...........: "},
    {Exclusion::ReceiptsOnly, "   - Emitem somente Recibo..............: "},
    {Exclusion::NotSelected, "   - Clientes Não selecionados..........: "},
    {Exclusion::NoContract, "   - Não emite Cobrança de Contrato.....: "},
    {Exclusion::AlreadyBilled, "   - Fora do mês de referência..........: "},
    {Exclusion::Overdue, "   - Serviço vencido-não considerado....: "},
    {Exclusion::NoQuotation, "   - Serviço em Moeda sem cotação.......: "},
    {Exclusion::NoService, "   - Sem Serviço cadastrado.............: "},
};

QString objectionToDay(const QString& day, const QString& which) {
    if (day.size() != 2)
        return which + " DIA PARA SELEÇÃO/VECTO PRECISA SER INFORMADO COM 2 DÍGITOS. DE 01 a 98.";
    return day < "01" || day > "98" ? which + " DIA FORA DO PERÍODO VÁLIDO PARA SELEÇÃO - DE 01 a 98."
                                    : QString();
}

// Empty for the month of the last run and the one after it.
QString warningAboutMonth(const QString& month, const QString& last) {
    const QDate next = firstDayOf(last).addMonths(1);
    const QString typed = " PODE ESTAR ERRADO.\r\nMês Referência Informado: " + month;
    if (firstDayOf(month) < firstDayOf(last))
        return "O MÊS DE REFERÊNCIA INFORMADO É MENOR QUE A ÚLTIMA EMISSÃO JÁ EFETUADA." + typed +
               "\r\nÚltima emissão efetuada: " + last;
    if (next.isNull() || firstDayOf(month) <= next) return {};
    return "O MÊS DE REFERÊNCIA INFORMADO É MAIOR QUE O PRÓXIMO QUE SERIA ESPERADO PARA EMISSÃO." + typed +
           "\r\nPróximo Mês esperado: " + next.toString("MM/yyyy");
}

ReportDescription description() {
    return {
        .routine = "GERACAOdasNFeS",
        .title = "GERAÇÃO DE PEDIDOS PARA EMISSÃO DA NOTA FISCAL/RECIBO DE LOCAÇÃO DE CONTRATO",
        .caption = "Parâmetros para Geração de Notas fiscais/Recibos de Contratos",
        .width = 130,
        .explanation = {"   Esta função irá gerar os pedidos necessários para a emissão das",
                        "Notas fiscais de servicos e dos Recibos de locação, referentes aos",
                        "contratos para clientes que tenham disponíveis essas informações.",
                        "Para esses, serão também pesquisados pedidos, que eventualmente",
                        "tenham sido cadastrados, para que sejam emitidos juntamente com",
                        "essa nota fiscal.",
                        "   Poderão ser selecionados clientes que já foram emitidos anterior-",
                        "mente, através do seu código, a ser fornecido em seguida.",
                        "   Clientes, cuja data do próximo reajuste seja igual ou menor ao",
                        "mês desta emissão, poderão não ser selecionados para emissão, porém",
                        "serão apontados para correção e posterior emissão."},
        .waitMessage = "Aguarde. Gerando as Notas Fiscais solicitadas...",
        .headings =
            {"Codigo                      Retenção   Retenção   Retenção   Retenção   Retenção   Retenção                 Cond. Par-   Data  do",
             "Cliente     Total da Nota   I.R.R.F.   I.N.S.S.    I.S.S.     P.I.S.     Cofins    C.S.S.L.  Valor Líquido  pagto celas Vencimento",
             "-------     -------------   --------   --------   --------   --------   --------   --------  -------------  ----- ----- ----------"},
        .tables = tablesOfContractBilling(),
        .right = 19};
}

class TFRMNOTPARGERACAONFeS : public Report {
  public:
    TFRMNOTPARGERACAONFeS();

  private:
    void layOutRest(Panel page) override;
    bool prepare() override;
    bool checkSelection() override;
    bool checkReceivables();
    void list() override;

    ContractRun chosenRun() const;
    void printFigures(int gap, const Totals& figures);
    void EMITE_SOMENTE_TOTAL(const TmanFATURPED& order);
    void printInstalments(const TmanFATURPED& order);
    void IMPRIME_TOTAISdoPROCESSAMENTO();
    void printParameters();
    void printCounts();

    TextRange& range = codes(
        {"CODIGOCLI", "Código do Cliente", "CLIENTE INICIAL MAIOR QUE CLIENTE FINAL.", "Cliente"}, CONTACLI);
    TZNGETMES& month = single("TXTMESREFFATCON_MA7", "Mês de Referência", *new TZNGETMES);
    LineEdit& firstDay = single("TXTDIAPRIVECTO", "Primeiro Dia para seleção", *new LineEdit(2));
    LineEdit& lastDay = single("TXTDIAULTVECTO", "Último Dia para seleção", *new LineEdit(2));
    TZNGETDATA& issueDate = single("TXTDATCONTPED", "Data da Emissão", *new TZNGETDATA);
    RadioGroup& kind =
        choice("RADTIPOSERSER", "Tipo de Serviço", {"Prestação de Serviço", "Recibo de Locação"},
               znGERAL.issuesOnlyRentReceipts() ? 1 : 0);
    RadioGroup& generation = choice("RADTIPOdeGERACAO", "Tipo de Geração",
                                    {"Gravação dos Pedidos", "Prévia somente com Totais"}, 1);
    QCheckBox& listsServices =
        option("CHKLISTASERVICOS", "Somente para Prévia: emite os serviços da nota fiscal ?", true);

    CONTROL(LineEdit, TXTCODCCCINSF, 12);
    CONTROL(LineEdit, TXTCODCOMINS, 3);
    CONTROL(QLabel, LBLNOMECOMTCO);
    CONTROL(TznGETCODIGO, TXTCODTCCINS, tpediApropriacao);
    CONTROL(LineEdit, TXTCODPRJINS, 10);

    TmanFATURPED m_defaults;
    Totals m_totals;
    QMap<Exclusion, int> m_excluded;
    int m_billed = 0;  // customers, who may have several orders
};

// The form

TFRMNOTPARGERACAONFeS::TFRMNOTPARGERACAONFeS() : Report(description()) {
    const std::pair<QLineEdit*, const Register*> lookUps[] = {{&TXTCODCCCINSF, &CONTACCC},
                                                              {&TXTCODCOMINS, &CONTATCO},
                                                              {&TXTCODTCCINS, &CONTATCC},
                                                              {&TXTCODPRJINS, &CONTAPRJ}};
    for (const auto& [edit, codes] : lookUps) codes->offerIn(*this, *edit);
    whenLeft(TXTCODCCCINSF,
             [this] { return CONTACCC.DBSEEK(TXTCODCCCINSF.text(), msgCOM_MENSAGEM, tpinfOPCIONAL); });
    whenLeft(TXTCODCOMINS,
             [this] { return CONTATCO_NALINHA("R", TXTCODCOMINS.text(), LBLNOMECOMTCO, fmALTERACAO); });
    whenLeft(TXTCODTCCINS,
             [this] { return CONTATCC_DBSEEK(TXTCODTCCINS.text(), msgCOM_MENSAGEM, tpinfOPCIONAL); });
    whenLeft(TXTCODPRJINS,
             [this] { return CONTAPRJ_DBSEEK(TXTCODPRJINS.text(), msgCOM_MENSAGEM, tpinfOPCIONAL); });
    for (QWidget* field : std::initializer_list<QWidget*>{&month, &firstDay, &lastDay, &issueDate})
        setMandatory(*field);
    setMandatory(TXTCODCOMINS, znGERAL.IS_I_CONTAS);
    setMandatory(TXTCODTCCINS, znGERAL.KISCODTCCOBRIGATORIO);
    setMandatory(TXTCODPRJINS, znGERAL.KISCODPRJOBRIGATORIO);
    setTextColor(LBLNOMECOMTCO, colors::Red);
}

void TFRMNOTPARGERACAONFeS::layOutRest(Panel page) {
    Panel receivables = page.group("Contas a Receber");
    receivables.row("Conta Corrente", TXTCODCCCINSF);
    receivables.row("Código Lacto:", TXTCODCOMINS, LBLNOMECOMTCO);
    receivables.row("Apropriação", TXTCODTCCINS, "Código Projeto", TXTCODPRJINS);
}

bool TFRMNOTPARGERACAONFeS::prepare() {
    REGISTRA("GERACAO_MESMOdasNFeS");
    if (!VALIDA_IBGEdoMUNICIPIOdaEMPRESA()) return false;
    DEFAULTparaCONTASaRECEBERdeCONTRATOS(m_defaults, arqgerLEITURA);
    oPRINT.AADD("Última emissão:  " + installation.text("MESREFFAT"));
    month.SetASSTRING(installation.text("MESREFFAT"));
    const QString days = installation.isEmpty("DIAMENINS") ? "0198" : installation.text("DIAMENINS");
    firstDay.setText(days.left(2));
    lastDay.setText(days.mid(2));
    issueDate.SetASDATETIME(znGERAL.DATADIA);
    TXTCODCCCINSF.setText(m_defaults.defcliCODCCCINSF);
    TXTCODCOMINS.setText(m_defaults.defcliCODCOMINS);
    TXTCODTCCINS.setText(m_defaults.defcliCODTCCINS);
    TXTCODPRJINS.setText(m_defaults.defcliCODPRJINS);
    LBLNOMECOMTCO.setText(CONTATCO.PESQNOME(TXTCODCOMINS.text(), sdaSEM_CODIGO, tpinfOPCIONAL));
    return true;
}

bool TFRMNOTPARGERACAONFeS::checkReceivables() {
    if (!CONTACCC.DBSEEK(TXTCODCCCINSF.text(), msgSEM_MENSAGEM, tpinfOPCIONAL))
        return refuse(TXTCODCCCINSF, KMENS_GERAL);
    if (!CONTATCO_DBSEEK(TXTCODCOMINS.text(), msgSEM_MENSAGEM, tpinfDEPENDE))
        return refuse(TXTCODCOMINS, KMENS_GERAL);
    if (!CONTATCC_DBSEEK(TXTCODTCCINS.text(), msgSEM_MENSAGEM, tpinfDEPENDE))
        return refuse(TXTCODTCCINS, KMENS_GERAL);
    return CONTAPRJ_DBSEEK(TXTCODPRJINS.text(), msgSEM_MENSAGEM, tpinfOPCIONAL) ||
           refuse(TXTCODPRJINS, KMENS_GERAL);
}

bool TFRMNOTPARGERACAONFeS::checkSelection() {
    REGISTRA("NOTPARCON_MANUT_KMENS");
    if (!checkReceivables()) return false;
    const ContractRun run = chosenRun();
    const ServiceSelection& services = run.services;
    if (!TznDATAS::STRING_TO_BOOLEAN(dtCONSISTE_MES, services.month, tpinfOBRIGATORIO))
        return refuse(month, KMENS_GERAL);
    if (const QString fault = objectionToDay(services.firstDay, "PRIMEIRO"); !fault.isEmpty())
        return refuse(firstDay, fault);
    if (const QString fault = objectionToDay(services.lastDay, "ÚLTIMO"); !fault.isEmpty())
        return refuse(lastDay, fault);
    if (services.firstDay > services.lastDay)
        return refuse(firstDay, "PRIMEIRO DIA DE SELEÇÃO DO PERÍODO MAIOR QUE O ÚLTIMO.");
    if (run.issueDate.isNull()) return refuse(issueDate, "DATA DA EMISSÃO DA NOTA FISCAL NÃO FOI INFORMADA.");

    const QString warning = warningAboutMonth(services.month, installation.text("MESREFFAT"));
    if (warning.isEmpty() || SIM_NAO(warning, "N_Confirma o Mês de Referência informado ?")) return true;
    showField(month);
    return false;
}

ContractRun TFRMNOTPARGERACAONFeS::chosenRun() const {
    return {.services = {month.ASSTRING(), firstDay.text().trimmed(), lastDay.text().trimmed(),
                         kind.index() == 0 ? "S" : "L"},
            .issueDate = issueDate.ASDATETIME(),
            .firstCustomer = range.from,
            .lastCustomer = range.to,
            .isPreview = generation.index() == 1};
}

// The run

void TFRMNOTPARGERACAONFeS::list() {
    m_defaults.defcliCODCCCINSF = TXTCODCCCINSF.text();
    m_defaults.defcliCODCOMINS = TXTCODCOMINS.text();
    m_defaults.defcliCODTCCINS = STRINGtoCODTCCEDITADO(TXTCODTCCINS.text());
    m_defaults.defcliCODPRJINS = TXTCODPRJINS.text();
    const ContractRun run = chosenRun();
    oPRINT.TITESQ_HORA();
    showSelection(range,
                  "Tipo de Servico tratado: " +
                      TznADM::ADM_TRTIPOSERxxx(trtiposerCODIGOZUNOtoTEXTO, run.services.kind).toString());

    ContractBilling billing(run, m_defaults);
    forEach(customers, [&] {
        const auto [orders, exclusion, notes] = billing.billCustomer();
        ++(orders.isEmpty() ? m_excluded[exclusion] : m_billed);
        for (const TmanFATURPED& order : orders) {
            m_totals.add(figuresOf(order));
            if (run.isPreview) EMITE_SOMENTE_TOTAL(order);
        }
        if (notes.isEmpty()) return;
        oPRINT.LINHA(2).COLUNA(0, customers.text("CODIGOCLI"), 10).COLUNA(2, customers.text("RAZSOCCLI"), 40);
        for (const QString& note : notes) oPRINT.LINHA(1).COLUNA(5, note);
    });
    billing.finish();
    DEFAULTparaCONTASaRECEBERdeCONTRATOS(m_defaults, arqgerGRAVACAO);
    IMPRIME_TOTAISdoPROCESSAMENTO();
}

// The report

void TFRMNOTPARGERACAONFeS::printFigures(int gap, const Totals& figures) {
    oPRINT.COLUNA(gap, figures[Total], kAmount);
    for (int place = FirstWithholding; place < Net; ++place)
        oPRINT.COLUNA(1, figures[place], "@E 999,999.99");
    oPRINT.COLUNA(1, figures[Net], kAmount);
}

void TFRMNOTPARGERACAONFeS::printInstalments(const TmanFATURPED& order) {
    const QString caption = "Vencimentos: ";
    oPRINT.LINHA(1).COLUNA(0, caption);
    int number = 0;
    for (const TKTBFATURA& instalment : order.KTBFATURA) {
        const QString text = QString("%1) %2 em %3  ")
                                 .arg(++number)
                                 .arg(moneyText(instalment.PAR_VALLIQPAR), instalment.PAR_VECPARTXT);
        if (oPRINT.COLATU + text.size() > oPRINT.QTDCOLUNAS)
            oPRINT.LINHA(1).COLUNA(int(caption.size()), text);
        else
            oPRINT.COLUNA(0, text);
    }
}

void TFRMNOTPARGERACAONFeS::EMITE_SOMENTE_TOTAL(const TmanFATURPED& order) {
    oPRINT.LINHA(2).COLUNA(
        0, customers.text("RAZSOCCLI") + " - " + TzncnpjieTRATA::CGC_EDITA(customers.text("CGCCLI")));
    oPRINT.LINHA(1).COLUNA(0, order.campCODCLIPED, 10);
    Totals figures;
    figures.add(figuresOf(order));
    printFigures(1, figures);
    oPRINT.COLUNA(3, order.campCODTCPPED, 3)
        .COLUNA(3, order.campTOTPARCPED, "@E 99")
        .COLUNA(3, order.KTBFATURA.first().PAR_VECTOPAR);
    if (order.campTOTPARCPED > 1) printInstalments(order);
    if (!listsServices.isChecked()) return;
    for (const auto& item : order.KTBPEDSERVICOS)
        oPRINT.LINHA(1)
            .COLUNA(5, QString(item.PEM_CODMATPEM).remove(' '), 10)
            .COLUNA(1, item.PEM_TBDESCRMATSER.value(0), 40)
            .COLUNA(1, item.PEM_QTDITEPEM, "@E 999.99")
            .COLUNA(1, item.PEM_CUSUNIPEM, kAmount)
            .COLUNA(1, item.PEM_VALITEPEM, kAmount);
}

void TFRMNOTPARGERACAONFeS::printParameters() {
    QStringList lines{"Mês de referência...............: " + month.ASSTRING(),
                      "Dia para Seleção................: " + rangeInWords(firstDay.text(), lastDay.text()),
                      "Data para emissão...............: " + TznOBRVCL::DTOC(issueDate.ASDATETIME()),
                      "Empresa em processamento........: " + znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO,
                      QString("Tipo de Geração.................: ") +
                          (generation.index() == 0 ? "Gravação dos Pedidos" : "Prévia somente com Totais")};
    if (znGERAL.IS_I_CONTAS)
        lines << "Conta Corrente..........: " + m_defaults.defcliCODCCCINSF
              << "Código do Lançamento Bancário...: " + m_defaults.defcliCODCOMINS
              << "Código da Apropriação...........: " + m_defaults.defcliCODTCCINS
              << "Código do Projeto...............: " + m_defaults.defcliCODPRJINS;
    oPRINT.EMITE_TB_SEM_AJUSTE(2, oPRINT.COLAUX, lines);
}

void TFRMNOTPARGERACAONFeS::printCounts() {
    const int excluded = std::accumulate(m_excluded.cbegin(), m_excluded.cend(), 0);
    QStringList lines{"Total de Clientes Pesquisados...........: " + TRANSF(excluded + m_billed, kCount),
                      "Clientes Não Considerados...............: " + TRANSF(excluded, kCount)};
    for (const auto& [exclusion, caption] : kExclusions)
        lines << caption + TRANSF(m_excluded.value(exclusion), kCount) +
                     (exclusion == Exclusion::NotSelected ? " [parâmetros do usuário]" : "");
    if (const int others = m_excluded.value(Exclusion::Other))
        lines << "   - Outras ocorrências listadas acima..: " + TRANSF(others, kCount);
    lines << "Total de Clientes selecionados..........: " + TRANSF(m_billed, kCount)
          << "   - Valor Total dos Pedidos (R$).......: " + TRANSF(m_totals[Total], kAmount)
          << "   - Valor Total dos Serviços (R$)......: " + TRANSF(m_totals[Services], kAmount)
          << "   - Total Total Líquido (R$)...........: " + TRANSF(m_totals[Net], kAmount);
    oPRINT.EMITE_TB_SEM_AJUSTE(2, oPRINT.COLAUX, lines);
}

void TFRMNOTPARGERACAONFeS::IMPRIME_TOTAISdoPROCESSAMENTO() {
    REGISTRA("IMPRIME_TOTAISdoPROCESSAMENTO");
    oPRINT.LINHA(2);
    if (m_totals.count == 0) {
        oPRINT.COLUNA(0, "NÃO FORAM ENCONTRADOS CLIENTES DISPONÍVEIS PARA GERAÇÃO DE COBRANÇA POR CONTRATO.");
    } else {
        oPRINT.COLUNA(0, m_totals.count, kCount);
        printFigures(3, m_totals);
    }
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempIDENTIFICA_EMPRESA_PARCIAL);
    printParameters();
    printCounts();
}

}  // namespace

void GERACAOdasNFeS() {
    offerNewDay();
    TFRMNOTPARGERACAONFeS().run();
}
