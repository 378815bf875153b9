#include <numeric>

#include "billing_tables/services/municipal_services.h"
#include "company/company_panel.h"
#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/nfse/city_runs.h"
#include "einvoice/nfse/nfse_result.h"
#include "einvoice/nfse/rps_dispatch.h"
#include "einvoice/rps_files/rps_files.h"
#include "framework/codes/note_situation.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/tables/municipality_lookup.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "framework/ui/new_day.h"
#include "framework/ui/ranges.h"
#include "orders/integration/order_locks.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"
#include "platform/files/station_lock.h"
#include "platform/ui/text_color.h"

namespace {

Table& orders = DMFATURA.TBFATURPED;

// Why an order was not sent, in the order of the totals.
enum Reason {
    KSEMMUNICIPIO,
    KJAEMITIDOS,
    KJACANCELADAS,
    KPEDMODELODIFERENTE,
    KSEMCODSERFEDERAL,
    KPEDNAOSELECIONADO,
    KFORALIMITE,
    KAGUARDANDORETORNO,
    KJAENVIADOSeCONFIRMADOS,
    KNOTASdeFORA,
};

constexpr std::pair<const char*, const char*> reasonLines[] = {
    {"   - Município fora da Tabela........: ", ""},
    {"   - Pedidos Já Emitidos.............: ", ""},
    {"   - Notas Fiscais já Canceladas.....: ", ""},
    {"   - Pedidos somente de Produtos.....: ", " [Nota sem serviço]"},
    {"   - Serviço sem o Código Atividade..: ", " [Tabela de Serviços Municipais]"},
    {"   - Pedidos Não selecionados........: ", " [Selecao pelo No. da RPS]"},
    {"   - Pedidos FORA limite Desconto....: ", " [precisa de aprovação]"},
    {"   - Já enviados aguardando retorno..: ", " [Fazer a consulta da Situação]"},
    {"   - Já enviados e confirmados.......: ", " [Falta emitir a NFe de Serviço, em Relatórios]"},
    {"   - Emitidos antes, sem a NFS-e.....: ", " [Informe-a, ou selecione o pedido]"},
};

struct Skipped {
    Reason reason;
    QString message = {};
};

// An RPS that was issued here and has no NFS-e yet. Receipts are never meant for the city.
bool isOpenRps(const OrderStage& stage) {
    return stage.CONTEUDPED == "S" && (stage.GRANFEPED == "N" || stage.GRANFEPED == "S") &&
           !stage.hasVerificationCode && !stage.hasNfseNumber;
}

std::optional<Reason> reasonToPass(const OrderStage& stage) {
    if ((stage.SITUAPED == "S" && !isOpenRps(stage)) || stage.EMITENFPED != "S") return KJAEMITIDOS;
    if (isCancelledSituation(stage.SITUAPED)) return KJACANCELADAS;
    if (stage.CONTEUDPED != "S") return KPEDMODELODIFERENTE;
    if (stage.hasVerificationCode) return KJAENVIADOSeCONFIRMADOS;
    return std::nullopt;
}

// Of the current order. One that is asked for by its number goes again although the city has it.
std::optional<Skipped> SELECIONA_PEDIDOparaREMESSA(const NumberRange& range) {
    const QString situation = orders.text("SITUAPED"), customer = orders.text("CODCLIPED");
    const bool wasSent = orders.text("GRANFEPED") == "S";
    if (const auto reason = reasonToPass(OrderStage::of(orders))) return {{*reason}};
    if (!CONTACLI.seek({customer}))
        return {{KPEDNAOSELECIONADO,
                 "PEDIDO COM CÓDIGO DE CLIENTE INEXISTENTE NO CADASTRO DE CLIENTES. Cliente: " + customer}};
    if (!range.contains(orders.integer("NUMEROPED"))) return {{KPEDNAOSELECIONADO}};
    if (situation != "S" && !wasSent &&
        (orders.text("TIPOSERPED") == "L" || getsReceipt(orders.number("VALCONTPED"))))
        return {{KPEDNAOSELECIONADO, "PEDIDO PARA EMISSÃO DE RECIBO. NÃO É ENVIADO PARA A PREFEITURA."}};
    if (orders.text("CODDESPED") == "F")
        return {{KFORALIMITE, "PEDIDO FORA DO LIMITE DE VENDA. PRECISA DE APROVAÇÃO ANTES DA REMESSA."}};
    // One without an answer goes again under its number: it is either taken or known there, and São Paulo makes its
    // note anew in place of the first one.
    const QString receipt = orders.text("RECNFEPED");
    const bool isWithCity =
        (!receipt.isEmpty() && receipt != RECIBO_SEM_RESPOSTA(orders.integer("NUMEROPED"))) ||
        orders.integer("ARQRPSPED") != 0;
    if (range.from <= 0 && wasSent && isWithCity) return {{KAGUARDANDORETORNO}};
    return std::nullopt;
}

// Those that had no answer go last, and first of them the one that was tried longest ago: a city that drops
// the same ones each time gets all others before.
QList<quint32> byAttempts(QList<quint32> records) {
    const auto order = cursorByKey(orders);
    QHash<quint32, QString> attempts;
    for (const quint32 record : std::as_const(records))
        if (order->goTo(record) &&
            order->text("RECNFEPED") == RECIBO_SEM_RESPOSTA(order->integer("NUMEROPED")))
            attempts[record] = order->date("DATNFEPED").toString(Qt::ISODate) + order->text("HORNFEPED");
    std::ranges::stable_sort(records, {}, [&](quint32 record) { return attempts.value(record); });
    return records;
}

// Campinas knows municipalities by their SIAFI codes alone, which the delivered table lacks.
std::optional<Skipped> objectionToSiafiCode(const Table& municipality) {
    if (!municipality.isEmpty("FLAG_MUN")) return std::nullopt;
    return {{KSEMMUNICIPIO, "AINDA NÃO FOI INFORMADO O CÓDIGO DO SIAFI PARA O MUNICÍPIO: " +
                                municipality.text("CIDADEMUN") + " / " + municipality.text("ESTADOMUN")}};
}

std::optional<Skipped> VALIDA_MUNICIPIOeSERVICOdoPEDIDO(TcodprvNFeS provider) {
    const Table& customer = CONTACLI.table;
    const QString city = customer.text("CIDADECLI"), state = customer.text("ESTADOCLI");
    if (!CONTAMUN_DBSEEK(city, state, msgSEM_MENSAGEM, tpinfOPCIONAL))
        return {{KSEMMUNICIPIO, "MUNICÍPIO DO CLIENTE INEXISTENTE NA TABELA DE MUNICÍPIOS. Cliente: " +
                                    customer.text("CODIGOCLI") + " / " + city + " / " + state}};
    if (provider == codprvDSFdeCAMPINAS) {
        if (const auto objection = objectionToSiafiCode(CONTAMUN.table)) return objection;
        if (const QString place = orders.text("MUNPREPED");
            !place.isEmpty() && VERIFICAseCODIGO_ZUNO_EXISTE(place, msgSEM_MENSAGEM))
            if (const auto objection = objectionToSiafiCode(CONTAMUN.table)) return objection;
    }
    const QString service = orders.text("CODSERPED"), &municipality = znGERAL.vtCODIGO_ZUNOdaEMPRESA;
    if (!PESQUISA_SERVICO_MUNICIPAL({service, municipality})) return {{KSEMCODSERFEDERAL, KMENS_GERAL}};
    if (activityOf({service, municipality}).isEmpty())
        return {{KSEMCODSERFEDERAL, "CÓDIGO DA ATIVIDADE NÃO FOI INFORMADO. Serviço Municipal: " + service +
                                        " - Código Zuno: " + municipality}};
    return std::nullopt;
}

class TFRMAEXREMESSAXMLSERVICO : public Report {
  public:
    TFRMAEXREMESSAXMLSERVICO()
        : Report(
              {.routine = "AEX_REMESSAXMLSERVICO",
               .title = "REMESSA DE RPSs PARA APROVAÇÃO NA PREFEITURA",
               .caption = "Remessa de RPSs para a Prefeitura para aprovação",
               .width = 100,
               .explanation = {"   Esta função irá providenciar o envio de lotes de RPS já emitidas",
                               "a Prefeitura Municipal para aprovação e posterior emissão das",
                               "respectivas Notas fiscais eletrônicas.",
                               "   O Cadastro de Pedidos de Vendas será ordenado pelo Número da RPS",
                               "para que o arquivo gerado também esteja nesta ordem ficando portanto",
                               "na mesma sequência em que serão emitidas as Notas Fiscais eletrônicas.",
                               "   Se nenhum parâmetro for informado serão geradas as notas a partir",
                               "dos últimos RPSs emitidos e que ainda não foram considerados para",
                               "aprovação. Se houver seleção, serão submetidos somente os RPSs",
                               "selecionados."},
               .waitMessage = "Aguarde. Enviando lotes de RPSs para aprovação...",
               .headings =
                   {" No. do   No.do   Código       Data da    Data do          Valor do          Valor ",
                    " Pedido    RPS   Cliente       emissão   Vencimento         Serviço         Líquido  Obs ",
                    " ------   -----  -------       -------   ----------        --------         -------  ---"},
               .tables = tablesOfOrderChanges(),
               .right = KFUNCAO_REMESSAdeRPS}) {}

  private:
    // --- The form ---

    NumberRange& range = numbers(
        {"NUMEROPED", "No. do Pedido",
         "NÚMERO DO PEDIDO DE VENDA INICIAL MAIOR QUE NÚMERO DO PEDIDO DE VENDA FINAL.", "No. Pedido"});
    QCheckBox& CHKFAZESTIMATIVA = option("CHKFAZESTIMATIVA", "Faz somente estimativa, sem aprovar ?");
    CONTROL(QLabel, LBLNUMRPSEMP);
    CONTROL(LineEdit, TXTUSUARIO_PM, 15);
    CONTROL(LineEdit, TXTSENHA_PM);

    TznNFEMeNFES& services() { return oznTRATANFeM->oznNFEMeNFES; }
    bool needsLogin() { return services().KCODIGOdoPROVEDORdaNFeS == codprvFIORILLIdeMORUNGABA; }
    CityLogin login() const { return {TXTUSUARIO_PM.text().trimmed(), TXTSENHA_PM.text()}; }

    bool prepare() override {
        if (!VALIDA_PREFEITURA_COM_NFeS(tpprefeitCOM_XML)) return false;
        warnOfNationalEmitter();
        return oznTRATANFeM.emplace().NFE_INICIALIZA_COMPONENTES(tpnfDESERVICO);
    }

    void layOutRest(Panel place) override {
        CHKFAZESTIMATIVA.setToolTip(
            "Apresenta uma estimativa de quantos pedidos serão enviados, se confirmado");
        if (needsLogin()) askForLogin(place.group("Login no Site da Prefeitura"));
        LBLNUMRPSEMP.setNum(DMARQUIVOS.TBEMPREINS.integer("NUMRPSEMP") + 1);
        setTextColor(LBLNUMRPSEMP, Qt::darkRed);
        place.row("Número da próxima RPS:", LBLNUMRPSEMP);
        showCompanyIn(place);
    }

    void askForLogin(Panel group) {
        const CityLogin kept = readCityLogin(services().oznCERTIFICADO);
        TXTUSUARIO_PM.setText(kept.user);
        TXTSENHA_PM.setEchoMode(QLineEdit::Password);
        TXTSENHA_PM.setText(kept.password);
        setMandatory(TXTUSUARIO_PM);
        setMandatory(TXTSENHA_PM);
        group.row("Usuário", TXTUSUARIO_PM);
        group.row("Senha", TXTSENHA_PM);
    }

    bool checkSelection() override {
        if (needsLogin() && login().user.isEmpty())
            return refuse(
                TXTUSUARIO_PM,
                "PARA PROVEDOR FIORILLI PRECISA SER INFORMADO O CÓDIGO DO USUÁRIO PARA ACESSAR O SITE DA PREFEITURA.");
        if (needsLogin() && login().password.isEmpty())
            return refuse(
                TXTSENHA_PM,
                "PARA PROVEDOR FIORILLI PRECISA SER INFORMADA A SENHA DO USUÁRIO PARA ACESSAR O SITE DA PREFEITURA.");
        return CHKFAZESTIMATIVA.isChecked() || takeSending();
    }

    // Two stations would hand in the same RPS.
    bool takeSending() {
        if (m_sending.emplace(DMARQUIVOS.TBEMPREINS.path() + ".REMESSA").isHeld()) return true;
        return APRESENTA_KMENS(
            "OUTRA ESTAÇÃO ESTÁ ENVIANDO RPSs PARA A PREFEITURA NESTE INSTANTE.\r\n"
            "Tente mais tarde, assim que a remessa em andamento for concluída.");
    }

    // --- The run ---

    void list() override {
        if (needsLogin()) keepCityLogin(login(), services().oznCERTIFICADO);
        showSelection(range);
        oPRINT.TITESQ_HORA();
        forEachOf(orders, byAttempts(siftOrders(reasonToPass, m_skipped)), [this] { treatOrder(); });
        m_sending.reset();  // others need not wait for the listing to be read
        IMPRIME_TOTAISdoPROCESSAMENTO();
    }

    // Whoever begins to send RPSs has made the notes of all former ones elsewhere. Over a network the history
    // takes seconds to read: where they have been sent for years, its first order will do.
    bool hadBegunToSend(const QDate& day) {
        for (const TcadARQUIVO table : {cadFATURHPE, cadFATURPED}) {
            const auto order = tableOfOrders(table).newCursor();
            for (bool found = !m_isFirstKnown && order->first(); found && m_firstSending > day;
                 found = order->next())
                if (const QDate sent = order->date("DATGRANFE"); sent.isValid())
                    m_firstSending = std::min(m_firstSending, sent);
        }
        m_isFirstKnown |= m_firstSending > day;
        return m_firstSending <= day;
    }

    // Of one that was issued here and not sent. The Simples Nacional has another place for them. The last
    // ones are named: somebody may have printed them first.
    std::optional<Skipped> objectionToIssued() {
        if (orders.text("SITUAPED") != "S" || orders.text("GRANFEPED") != "N") return std::nullopt;
        const QDate issued = orders.date("DATCONTPED"), today = znGERAL.DATADIA;
        const bool wasInSimples = orders.text("REGITRIPED") == "1";
        if (wasInSimples && issued >= kNationalEmitterOfSimples) return {{KNOTASdeFORA}};
        if (hadBegunToSend(issued)) return std::nullopt;
        if (wasInSimples != znGERAL.isInSimples() || issued < today.addDays(-kDaysForRemittance))
            return {{KNOTASdeFORA}};
        return {
            {KNOTASdeFORA,
             "RPS EMITIDO ANTES DA PRIMEIRA REMESSA. SE A NOTA AINDA NÃO FOI FEITA, SELECIONE O PEDIDO."}};
    }

    void treatOrder() {
        std::optional<Skipped> skipped = SELECIONA_PEDIDOparaREMESSA(range);
        if (!skipped && range.from <= 0) skipped = objectionToIssued();
        if (!skipped) skipped = VALIDA_MUNICIPIOeSERVICOdoPEDIDO(services().KCODIGOdoPROVEDORdaNFeS);
        if (skipped && skipped->message.isEmpty()) {
            ++m_skipped[skipped->reason];
            return;
        }
        const Position position(orders);
        TmanFATURPED order;
        FATURPED_PREPVAR(order, fmALTERACAO);
        if (const QString fault = faultOfWaitingServices(order); !skipped && !fault.isEmpty())
            skipped = {KPEDNAOSELECIONADO, fault};
        if (!skipped && m_silences == kMostSilences)
            skipped = {KPEDNAOSELECIONADO,
                       "A PREFEITURA NÃO ESTÁ RESPONDENDO. NÃO FOI ENVIADO. REPITA A REMESSA MAIS TARDE."};
        if (skipped) ++m_skipped[skipped->reason];
        if (skipped) return LISTA_PEDIDO_COM_MENSAGEM(order, {skipped->message});
        const RpsSending sending =
            CHKFAZESTIMATIVA.isChecked() ? RpsSending() : sendRps(*oznTRATANFeM, order, login());
        m_silences = sending.isSilent ? m_silences + 1 : 0;
        m_selected.add({order.campVALCONTPED, order.campVALLIQPED});
        LISTA_PEDIDO_COM_MENSAGEM(order, sending.faults);
    }

    // --- The listing ---

    void LISTA_PEDIDO_COM_MENSAGEM(const StoredOrder& order, const QStringList& faults) {
        const bool hasItsDay = order.campSITUAPED == "S" || order.campGRANFEPED == "S";
        oPRINT.LINHA(1)
            .COLUNA(0, order.campNUMEROPED, "9999999")
            .COLUNA(2, numberInColumn(order.campNUMNFPED, "999999"))
            .COLUNA(2, order.campCODCLIPED, 10)
            .COLUNA(2, hasItsDay ? order.campDATCONTPED : znGERAL.DATADIA)
            .COLUNA(2, order.campVECTOPED)
            .COLUNA(2, order.campVALCONTPED, "@E 999,999,999.99")
            .COLUNA(2, order.campVALLIQPED, "@E 999,999,999.99");
        if (faults.isEmpty()) oPRINT.COLUNA(1, "Considerado");
        if (faults.isEmpty() && order.campNUMNFEPED != 0)
            oPRINT.TEXTO_COM_CRLF(
                1, oPRINT.COLESQ + 5,
                "NFS-e " + numberAtCity(order) + " emitida. Código de verificação: " + order.campCODVERNFEP);
        for (const QString& fault : faults) oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ + 5, fault);
    }

    void IMPRIME_TOTAISdoPROCESSAMENTO() {
        const auto line = [this](int lines, const QString& text) {
            oPRINT.CHARcomCABEC(lines, oPRINT.COLAUX, text);
        };
        const auto count = [](int number) { return TRANSF(number, "@E 9999,999"); };
        const auto number = [](int order) { return TRANSF(order, "@T 9,999,999"); };
        const auto money = [](double value) { return moneyText(value); };
        if (m_selected.count == 0)
            oPRINT.TEXTO_CENTRALIZADO_COM_BORDA(
                2, "NÃO FORAM ENCONTRADOS PEDIDOS DISPONÍVEIS PARA REMESSA PARA APROVAÇÃO NA PREFEITURA");
        oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempIDENTIFICA_EMPRESA_PARCIAL);
        line(2, QString("Faz somente uma estimativa ?.........: ") +
                    (CHKFAZESTIMATIVA.isChecked() ? "Sim" : "Não"));
        line(1, "Número do Pedido - Inicial/Final.....: " +
                    (range.isOpen() ? "Não houve seleção de pedido"
                                    : rangeInWords(range.from ? number(range.from) : "", number(range.to))));
        const int skipped = std::reduce(m_skipped.begin(), m_skipped.end());
        line(3, "Total de Pedidos Pesquisados.........: " + count(skipped + m_selected.count));
        line(2, "Total de Pedidos Não Considerados....: " + count(skipped));
        for (size_t reason = 0; reason < m_skipped.size(); ++reason)
            line(1, reasonLines[reason].first + count(m_skipped[reason]) + reasonLines[reason].second);
        line(2, "Total de Pedidos com RPS selecionados: " + count(m_selected.count));
        line(1, "   - Valor Total dos Serviços (R$)...: " + money(m_selected[0]));
        line(1, "   - Total Total Líquido (R$)........: " + money(m_selected[1]));
    }

    std::optional<TznTRATANFeM> oznTRATANFeM;
    std::optional<StationLock> m_sending;
    std::array<int, std::size(reasonLines)> m_skipped{};
    Totals m_selected;  // value and net value
    int m_silences = 0;
    QDate m_firstSending = znGERAL.DATADIA;  // as far as it was read
    bool m_isFirstKnown = false;
};

}  // namespace

void AEX_REMESSAXMLSERVICO() {
    offerNewDay();
    TFRMAEXREMESSAXMLSERVICO().run();
}
