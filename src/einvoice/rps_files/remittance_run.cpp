#include <QLabel>

#include "billing_tables/services/municipal_services.h"
#include "einvoice/nfse/city_runs.h"
#include "einvoice/rps_files/remittance_file.h"
#include "einvoice/rps_files/remittance_layouts.h"
#include "einvoice/rps_files/rps_files.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/tables/municipality_lookup.h"
#include "framework/text/contact_data.h"
#include "framework/text/conversions.h"
#include "framework/ui/new_day.h"
#include "orders/order_tables.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_fields.h"
#include "parties/customers.h"
#include "platform/tables/range_walk.h"

using namespace TznOBRVCL;
using namespace TzncnpjieTRATA;

namespace {

const Table& company = DMARQUIVOS.TBEMPREINS;
const Table& customer = DMCONTAS.TBCONTACLI;
const QString kTaken = "Considerado";

// What becomes of an order, in the order of the totals.
enum Verdict {
    KSEMMUN,
    KNAOEMITIDOS,
    KFORAdoPERIODO,
    KPEDPRODUTOS,
    KNAOseAPLICA,
    KDESPREZADOSREGRAVACAO,
    KPEDnaoSELECIONADOS,
    KAGUARDANDORETORNO,
    KJAENVIADOSeCONFIRMADOS,
    KTOTNFSEMI
};
constexpr struct {
    const char *caption, *remark = "";
} kVerdicts[] = {{"   - Município fora da Tabela......: "},
                 {"   - Pedidos não Emitidos..........: ", " [Emita antes os RPSs, em Relatórios]"},
                 {"   - Fora do período selecionado...: "},
                 {"   - Pedidos somente de Produtos...: ", " [Nota sem serviço]"},
                 {"   - Pedidos que Não se aplica.....: ", " [Não grava RPS para Prefeitura]"},
                 {"   - Desprezados na Regravação.....: "},
                 {"   - Pedidos Não selecionados......: "},
                 {"   - Já enviados aguardando retorno: "},
                 {"   - Já enviados e confirmados.....: "},
                 {"Pedidos com RPS selecionados.......: "}};

struct Judgement {
    Verdict verdict;
    QString remark = {};  // an order with one is listed
};

struct ListedOrder {
    TmanFATURPED order;
    QString remark;
};

class TFRMAEXREMESSARPSSERVICO : public Report {
  public:
    TFRMAEXREMESSARPSSERVICO();
    bool wantsCitySite() const { return m_result == RemittanceResult::Written && CHKACESSAaPMSP.isChecked(); }

  private:
    bool prepare() override;
    bool checkSelection() override;
    void list() override;

    QString faultOfSelection() const;
    Judgement SELECIONA_PEDIDOparaREMESSA(const Cursor& order) const;
    QList<quint32> ordersToJudge();
    QList<ListedOrder> judgeOrders();
    void IMPRIME_PEDIDO_CONSIDERADO(const ListedOrder& listed);
    QString outcome() const;
    void printCompany();
    void IMPRIME_TOTAISdoPROCESSAMENTO(const QList<TmanFATURPED>& taken);

    bool isRewrite() const { return TXTARQRPSPED.ASINTEGER() != 0; }
    bool hasFirstNumber() const {
        return static_cast<const TZNGETINTEGER&>(rpsNumbers.first).ASINTEGER() != 0;
    }

    const QDate KDATASUPERIORparaREMESSA = znGERAL.DATADIA,
                KDATAINFERIORparaREMESSA = znGERAL.DATADIA.addDays(-kDaysForRemittance);

    DateRange& period = dates({"DATCONTPED", "Data emissão da Nota",
                               "DATA DA EMISSÃO DA NOTA INICIAL MAIOR QUE DATA FINAL.", "Data emissão"});
    TZNGETDATA &firstDay = static_cast<TZNGETDATA&>(period.first),
               &lastDay = static_cast<TZNGETDATA&>(period.last);
    NumberRange& rpsNumbers = numbers(
        {"NUMNFPED", "No. da RPS", "NÚMERO DA NFeM - RPS INICIAL MAIOR QUE NÚMERO FINAL.", "No. da RPS"}, 9);
    TZNGETINTEGER& TXTARQRPSPED = single("TXTARQRPSPED", "Regravação de um arquivo", *new TZNGETINTEGER(5));
    QLabel& LBLLIMITEPERMITIDO = single("LBLLIMITEPERMITIDO", "Limite permitido para emissão", *new QLabel);
    QLabel& LBLNOMEMUNICIPIO = single("LBLNOMEMUNICIPIO", "Município", *new QLabel);
    QLabel& LBLVERSAOdoARQUIVO = single("LBLVERSAOdoARQUIVO", "Versão do Arquivo", *new QLabel);
    QCheckBox& CHKLISTAosCONSIDERADOS =
        option("CHKLISTAosCONSIDERADOS", "Lista os RPSs selecionados para a gravação do arquivo ?", true);
    QCheckBox& CHKACESSAaPMSP =
        option("CHKACESSAaPMSP", "Acessa o site da Prefeitura do Município de São Paulo ?", true);
    QCheckBox& CHKFAZESTIMATIVA = option("CHKFAZESTIMATIVA", "Faz somente estimativa, sem gravar ?");

    std::array<int, KTOTNFSEMI + 1> m_counts{};
    RemittanceFile m_file;
    RemittanceResult m_result = RemittanceResult::Nothing;
};

TFRMAEXREMESSARPSSERVICO::TFRMAEXREMESSARPSSERVICO()
    : Report(
          {.routine = "AEX_REMESSARPSSERVICO",
           .title = "GRAVAÇÃO DE ARQUIVO REMESSA COM RPSs",
           .caption = "Gravacão do Arquivo Remessa com RPSs para a Prefeitura",
           .width = 118,
           .explanation = {"   Esta função irá possibilitar a geração de um Arquivo com os Recibos",
                           "Provisórios de Serviços(RPS) emitidos, para ser informado a Prefeitura",
                           "Municipal para permitir a emissão ou o registro das respectivas Notas",
                           "fiscais eletrônicas.",
                           "   O Cadastro de Pedidos de Vendas será ordenado pelo Número da RPS",
                           "para que o arquivo gerado também esteja nesta ordem ficando portanto",
                           "na mesma sequência em que serão emitidas as Notas Fiscais eletrônicas.",
                           "   Se nenhum parâmetro for informado serão geradas as notas a partir",
                           "dos últimos RPSs emitidos e que ainda não foram considerados para",
                           "gravação. Se houver seleção, serão gravados somente os RPSs", "selecionados."},
           .headings =
               {" No. do   No.do  Código        Data da    Data do          Valor do          Valor ",
                " Pedido    RPS   Cliente       emissão   Vencimento         Serviço         Líquido  CNPJ/CPF            Obs ",
                " ------   -----  -------       -------   ----------        --------         -------  ------------------  ---"},
           .tables = PEDIDOdeVENDAS_ARQUIVOS() + Tables{&LIVROSMU.table, &DMCONTAS.TBCONTAMUN},
           .right = KFUNCAO_REMESSAdeRPS}) {
    CHKFAZESTIMATIVA.setToolTip("Apresenta uma estimativa de quantos pedidos serão gravados, se confirmado");
}

bool TFRMAEXREMESSARPSSERVICO::prepare() {
    if (!VALIDA_PREFEITURA_COM_NFeS(tpprefeitCOM_TEXTO)) return false;
    warnOfNationalEmitter();
    const QString city = company.text("CIDADEINS");
    oPRINT.AADD(QString("   Último arquivo gravado: %1").arg(DMARQUIVOS.TBARQINS.integer("ARQRPSINS")));
    oPRINT.AADD("   Município: " + city);
    firstDay.SetASDATETIME(KDATAINFERIORparaREMESSA);
    lastDay.SetASDATETIME(KDATASUPERIORparaREMESSA);
    LBLLIMITEPERMITIDO.setText("[ De: " + DTOC(KDATAINFERIORparaREMESSA) + " até " +
                               DTOC(KDATASUPERIORparaREMESSA) + " ]");
    LBLNOMEMUNICIPIO.setText(city);
    LBLVERSAOdoARQUIVO.setText(znGERAL.KNFEsVersaoAtualCompleto);
    if (!VERIFICAseMESMO_MUNICIPIO("SÃO PAULO", city, msgSEM_MENSAGEM)) {
        CHKACESSAaPMSP.setChecked(false);
        leaveOut(CHKACESSAaPMSP);
    }
    return true;
}

QString TFRMAEXREMESSARPSSERVICO::faultOfSelection() const {
    const QDate from = firstDay.ASDATETIME(), to = lastDay.ASDATETIME();
    if (from.isNull()) return "DATA DA EMISSÃO DA NOTA INICIAL NÃO FOI INFORMADA.";
    if (to.isNull()) return "DATA DA EMISSÃO DA NOTA FINAL NÃO FOI INFORMADA.";
    if (from < KDATAINFERIORparaREMESSA)
        return "DATA DA EMISSÃO DA NOTA INICIAL MENOR QUE A DATA LIMITE PERMITIDA PARA GRAVAÇÃO DO ARQUIVO.\r\n"
               "Data limite: " +
               DTOC(KDATAINFERIORparaREMESSA);
    if (to > KDATASUPERIORparaREMESSA)
        return "DATA DA EMISSÃO DA NOTA FINAL MAIOR QUE A DATA LIMITE PERMITIDA PARA GRAVAÇÃO DO ARQUIVO.\r\n"
               "Data limite: " +
               DTOC(KDATASUPERIORparaREMESSA);
    if (from < kChangeOfTaxationCodes && to >= kChangeOfTaxationCodes)
        return "DATA DA EMISSÃO DA NOTA FINAL NÃO PODE SER IGUAL OU SUPERIOR A DATA DA MUDANÇA DO LAYOUT 3.5\r\n"
               "Data da mudança: " +
               DTOC(kChangeOfTaxationCodes);
    if (isRewrite() && hasFirstNumber())
        return "PARA EFETUAR A REGRAVAÇÃO DE UM DETERMINADO ARQUIVO NÃO PODERÁ HAVER SELEÇÃO POR No. DE RPS.\r\n"
               "O ARQUIVO DEVERÁ SER REGRAVADO EXATAMENTE IGUAL AO GERADO NO PROCESSAMENTO ANTERIOR.";
    return {};
}

bool TFRMAEXREMESSARPSSERVICO::checkSelection() {
    const QString fault = faultOfSelection();
    return fault.isEmpty() || refuse(firstDay, fault);
}

std::optional<Verdict> verdictOnStage(const OrderStage& stage) {
    if (stage.SITUAPED == "N" || stage.EMITENFPED != "S" || !stage.hasNoteNumber) return KNAOEMITIDOS;
    if (stage.CONTEUDPED != "S") return KPEDPRODUTOS;
    if (stage.GRANFEPED != "S" && stage.GRANFEPED != "N") return KNAOseAPLICA;
    return std::nullopt;
}

// Counts the orders that need no look, and returns the records of the others. Of the RPSs that were written
// before, only those of the period matter; a file that is written again may hold any order.
QList<quint32> TFRMAEXREMESSARPSSERVICO::ordersToJudge() {
    if (isRewrite()) return ordersAt([](const OrderStage&) { return true; });
    const auto reasonToPass = [](const OrderStage& stage) {
        const auto verdict = verdictOnStage(stage);
        return !verdict && stage.GRANFEPED == "S" ? KFORAdoPERIODO : verdict;
    };
    QList<quint32> records = siftOrders(reasonToPass, m_counts);
    const auto order = DMFATURA.TBFATURPED.newCursor();
    for (const quint32 record : ordersWithin({"DATCONTPED", period.from, period.to})) {
        if (!order->goTo(record) || !period.contains(order->date("DATCONTPED")) ||
            reasonToPass(OrderStage::of(*order)) != KFORAdoPERIODO || records.contains(record))
            continue;
        --m_counts[KFORAdoPERIODO];
        records << record;
    }
    return records;
}

Judgement TFRMAEXREMESSARPSSERVICO::SELECIONA_PEDIDOparaREMESSA(const Cursor& order) const {
    const QString code = order.text("CODCLIPED"), sent = order.text("GRANFEPED");
    const int number = order.integer("NUMNFPED");
    if (!CONTACLI.seek({code}))
        return {KPEDnaoSELECIONADOS,
                "PEDIDO COM CODIGO DE CLIENTE INEXISTENTE NO CADASTRO DE CLIENTES. Cliente: " + code};
    if (isRewrite())
        return {order.integer("ARQRPSPED") == TXTARQRPSPED.ASINTEGER() ? KTOTNFSEMI : KDESPREZADOSREGRAVACAO};
    if (const auto verdict = verdictOnStage(OrderStage::of(order))) return {*verdict};
    if (!period.contains(order.date("DATCONTPED")))
        return {KFORAdoPERIODO,
                sent == "N" ? "PEDIDO COM DATA DE EMISSÃO FORA DO PERÍODO SELECIONADO. Verifique." : ""};
    if (!rpsNumbers.contains(number)) return {KPEDnaoSELECIONADOS};
    if (sent == "S" && !hasFirstNumber())
        return {order.integer("NUMNFEPED") == 0 ? KAGUARDANDORETORNO : KJAENVIADOSeCONFIRMADOS};
    const QString city = customer.text("CIDADECLI"), state = customer.text("ESTADOCLI");
    if (!CONTAMUN_DBSEEK(city, state, msgSEM_MENSAGEM, tpinfOBRIGATORIO))
        return {KSEMMUN, "MUNICÍPIO DO CLIENTE INEXISTENTE NA TABELA DE MUNICÍPIOS. Cliente: " + code +
                             " / " + city + " / " + state};
    return {KTOTNFSEMI};
}

// Counts all orders; those that are taken or have a remark, in the order of their RPS.
QList<ListedOrder> TFRMAEXREMESSARPSSERVICO::judgeOrders() {
    const QList<quint32> records = ordersToJudge();
    TznBARRA bar;
    bar.INICIALIZA(int(records.size()), "Aguarde. Gravando o arquivo de RPSs...");
    TmanFATURPED order;
    QList<ListedOrder> listed;
    const auto record = DMFATURA.TBFATURPED.newCursor();
    for (const quint32 number : records) {
        bar.SO_CONTA();
        if (!record->goTo(number) || record->isDeleted()) continue;
        const auto [verdict, remark] = SELECIONA_PEDIDOparaREMESSA(*record);
        ++m_counts[verdict];
        if ((verdict == KTOTNFSEMI || !remark.isEmpty()) && loadOrder(order, record->integer("NUMEROPED")))
            listed.append({order, verdict == KTOTNFSEMI ? kTaken : remark});
    }
    std::ranges::stable_sort(listed, {}, [](const ListedOrder& one) {
        return std::pair(one.order.campNUMNFPED, one.order.campNUMEROPED);
    });
    return listed;
}

void TFRMAEXREMESSARPSSERVICO::list() {
    const QList<ListedOrder> listed = judgeOrders();
    QList<TmanFATURPED> taken;
    for (const ListedOrder& one : listed)
        if (one.remark == kTaken) taken << one.order;

    m_file = {period.from, period.to, TXTARQRPSPED.ASINTEGER()};
    if (!taken.isEmpty() && !CHKFAZESTIMATIVA.isChecked()) m_result = writeRemittance(m_file, taken);
    if (m_file.ARQRPSPED == 0) m_file.ARQRPSPED = DMARQUIVOS.TBARQINS.integer("ARQRPSINS") + 1;

    oPRINT.TITESQ_HORA();
    showSelection(period, rpsNumbers);
    oPRINT.TITESQ_MONTA_GERAL("Arquivo", m_file.ARQRPSPED);
    const bool listsTaken = CHKFAZESTIMATIVA.isChecked() ||
                            (CHKLISTAosCONSIDERADOS.isChecked() && m_result != RemittanceResult::Nothing);
    for (const ListedOrder& one : listed)
        if (listsTaken || one.remark != kTaken) IMPRIME_PEDIDO_CONSIDERADO(one);
    IMPRIME_TOTAISdoPROCESSAMENTO(taken);
}

void TFRMAEXREMESSARPSSERVICO::IMPRIME_PEDIDO_CONSIDERADO(const ListedOrder& listed) {
    const StoredOrder& order = listed.order;
    const QString cnpj = CONTACLI.seek({order.campCODCLIPED}) ? customer.text("CGCCLI") : "";
    oPRINT.LINHA(1)
        .COLUNA(0, order.campNUMEROPED, "9999999")
        .COLUNA(2, numberInColumn(order.campNUMNFPED, "999999"))
        .COLUNA(2, order.campCODCLIPED, 10)
        .COLUNA(2, order.campDATCONTPED)
        .COLUNA(2, order.campVECTOPED)
        .COLUNA(2, order.campVALSERPED, "@E 999,999,999.99")
        .COLUNA(2, order.campVALLIQPED, "@E 999,999,999.99")
        .COLUNA(2, CGC_EDITA(cnpj), 18);
    if (order.isCancelled()) oPRINT.COLUNA(2, "*CANCELADA*");
    // The line has room for one word only.
    if (listed.remark == kTaken && !order.isCancelled())
        oPRINT.COLUNA(2, kTaken);
    else
        oPRINT.LINHA(1).COLUNA(5, listed.remark);
}

QString TFRMAEXREMESSARPSSERVICO::outcome() const {
    const QString number = QString::number(m_file.ARQRPSPED);
    if (m_counts[KTOTNFSEMI] == 0)
        return "Atenção: Não foram encontrados RPSs disponíveis no período solicitado.";
    if (CHKFAZESTIMATIVA.isChecked())
        return "Não foi Gravado nenhum arquivo. Somente estimativa de gravação.";
    if (m_result == RemittanceResult::Nothing)
        return "Atenção: O arquivo NÃO foi gravado e nenhum pedido foi alterado. Repita a gravação.";
    if (m_result == RemittanceResult::OnlyMarked)
        return "Atenção: O arquivo NÃO foi gravado. Solicite a regravação do arquivo No. " + number;
    return (isRewrite() ? "Solicitado Regravação do arquivo No. " : "Gravação do arquivo No. ") + number;
}

void TFRMAEXREMESSARPSSERVICO::printCompany() {
    const QString state = company.text("ESTADOINS");
    oPRINT.TEXTO_CENTRALIZADO_SUBLINHADO(2, "Identificação da Empresa ");
    oPRINT.LINHA(1).COLUNA(0, "C.N.P.J.: " + CGC_EDITA(company.text("CGCINS")) + " - I.E.: " +
                                  IE_EDITA(company.text("INSCRINS"), state, deftamTAMANHO_FIXO) +
                                  " - C.C.M.: " + CCM_EDITA(company.text("CCMINS")));
    const QString street = JUNCAOdeSTRINGS(company.text("ENDEREINS"), company.text("NUMEROINS"), ", ");
    oPRINT.LINHA(1).COLUNA(
        0, QStringList{street, company.text("CIDADEINS"), state, company.text("CEPINS")}.join(" - "));
    oPRINT.LINHA(1).COLUNA(0, "Código do IBGE do município da empresa: " + znGERAL.vtCODIGOdoIBGEdaEMPRESA);
    oPRINT.LINHA(1).COLUNA(0, "Versão do Arquivo.....................: " + znGERAL.KNFEsVersaoAtualCompleto);
}

void TFRMAEXREMESSARPSSERVICO::IMPRIME_TOTAISdoPROCESSAMENTO(const QList<TmanFATURPED>& taken) {
    constexpr int kIndent = 10;
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(kIndent, ideempNAO_IDENTIFICA_EMPRESA);
    oPRINT.LINHA(2).COLUNA(
        0, "Período de Abrangência das informações: " + DTOC(period.from) + " até " + DTOC(period.to));
    printCompany();
    oPRINT.LINHA(2).COLUNA(0, outcome(), 0, CellStyle::Bold);
    oPRINT.LINHA(1).COLUNA(0, "Nome do Arquivo: " + m_file.path());

    oPRINT.LINHA(2)
        .COLUNA(kIndent, "Total de Pedidos Pesquisados.......: ")
        .COLUNA(0, std::accumulate(m_counts.begin(), m_counts.end(), 0), "@E 9999,999");
    for (size_t i = 0; i < m_counts.size(); ++i)
        oPRINT.LINHA(1)
            .COLUNA(kIndent, kVerdicts[i].caption)
            .COLUNA(0, m_counts[i], "@E 9999,999")
            .COLUNA(0, kVerdicts[i].remark);
    Totals totals;
    for (const TmanFATURPED& order : taken) totals.add({remittedValue(order), order.campVALLIQPED});
    oPRINT.LINHA(2)
        .COLUNA(kIndent, "Valor Total dos Serviços (R$)......: ")
        .COLUNA(0, totals[0], "@T 999,999,999.99");
    oPRINT.LINHA(1)
        .COLUNA(kIndent, "Total Total Líquido (R$)...........: ")
        .COLUNA(0, totals[1], "@T 999,999,999.99");
}

}  // namespace

void AEX_REMESSARPSSERVICO() {
    offerNewDay();
    TFRMAEXREMESSARPSSERVICO form;
    form.run();
    if (form.wantsCitySite() && !znGERAL.KURL_NFSE_ACESSOaoSITE.isEmpty())
        INTERNET_EXPLORER(znGERAL.KURL_NFSE_ACESSOaoSITE);
}
