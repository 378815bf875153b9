#include "order_forms/typing/receivables_form.h"

#include "billing_tables/billing_parameters.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/registers/apportionment_codes.h"
#include "finance/registers/bank_accounts.h"
#include "finance/registers/entry_codes.h"
#include "fiscal_books/accounting/registers/events.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/ui/edit_grid.h"
#include "framework/ui/messages.h"
#include "order_forms/typing/commitment_choice.h"
#include "order_forms/typing/typing_form.h"
#include "orders/integration/advances.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/order_save.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"

namespace {

using Order = TmanFATURPED;
Table& commitments = DMCONTAS.TBCONTACOM;

constexpr struct {
    QString Order::*value, Order::*forOthers;
    const char* ofTitle;
} kCodes[] = {{&Order::campCODCCCPED, &Order::defcliCODCCCINSF, "CODCCCCOM"},
              {&Order::campCODTCOPED, &Order::defcliCODCOMINS, "CODTCOCOM"},
              {&Order::campCODEVEBAIP, &Order::defcliCODEVEBAIP, "CODEVEBAI"},
              {&Order::campCODEVEPED, &Order::defcliCODEVEPED, "CODEVECOM"},
              {&Order::campCODPRJPED, &Order::defcliCODPRJINS, "CODPRJCOM"},
              {&Order::campCODTCCPED, &Order::defcliCODTCCINS, "CODTCCCOM"}};

class TFRMCOMINTEGRACAOFATURA : public TypingForm {
  public:
    explicit TFRMCOMINTEGRACAOFATURA(Order& order) : TypingForm("FATURPED"), m_order(order) {
        setWindowTitle("Integração com Contas a Receber");
        Panel page = body();
        setMinimumWidth(fontMetrics().averageCharWidth() * 80);  // room for whole names
        page.row("Conta Corrente", TXTCODCCCPED, nameOf(order.campCODCCCPED));
        LineEdit& entryCode = mandatory(code(order.campCODTCOPED, CONTATCO, "TXTCODTCOPED"));
        QLabel& entryName = nameOf(order.campCODTCOPED, "LBLNOMECOMTCO");
        page.row("Código Laçto", entryCode, entryName);
        whenChanged(entryCode, [this, &entryName] {
            markAccount();
            return CONTATCO_NALINHA("R", m_order.campCODTCOPED, entryName, fmALTERACAO);
        });
        MaskedEdit& share = apportionment(order.campCODTCCPED, "TXTCODTCCPED");
        page.row("Apropriação", share, nameOf(order.campCODTCCPED, CONTATCC));
        setMandatory(share, znGERAL.KISCODTCCOBRIGATORIO);
        LineEdit& projectCode = project(order.campCODPRJPED, "TXTCODPRJPED");
        page.row("Código Projeto", projectCode, nameOf(order.campCODPRJPED));
        setMandatory(projectCode, znGERAL.KISCODPRJOBRIGATORIO);

        page.group("Evento Contábil")
            .row("Competência", accountingEvent(order.campCODEVEPED, "TXTCODEVEPED"), "Baixa",
                 accountingEvent(order.campCODEVEBAIP, "TXTCODEVEBAIP"));
        page.group("Histórico do Compromisso")
            .add(mandatory(filledLines(order.KTBHISTCOMPED, 4, "GRDHISTCOMPED")));
        Panel reference = page.group("Referência do Recebimento");
        reference.row(TXTPREREFEPED, CHKAPRESENTABAIXADOS);
        reference.row("[Se informado, irá tratar o contas a receber de imediato, antes da emissão da nota]");
        lookUp(TXTPREREFEPED, [this] { PESQUISA_COMPROMISSO(); });
        markAccount();
    }

    // What was typed here is proposed for the orders to come. What this one has from its customer, its quote
    // or a title is for it alone.
    void proposeForOthers() {
        for (const auto& [code, forOthers, column] : kCodes) {
            const QString& value = m_order.*code;
            const auto [before, taken] = m_chosen.value(column);
            const bool isOfTitle = value == taken && taken != before;
            if (value != m_proposed.*code && !isOfTitle) m_order.*forOthers = value;
        }
    }

  private:
    LineEdit& accountingEvent(QString& value, const char* name) {
        LineEdit& edit = field(value, name);
        lookUp(edit, [&edit] { CONTBTEC_MANUT(&edit); });
        return edit;
    }

    void markAccount() {
        setMandatory(TXTCODCCCPED, VALIDA_CODIGO_UTILIZADO_PARA(m_order.campCODTCOPED, "RD"));
    }

    // What was paid in advance has been booked with its codes; an open one only fills the gaps. Those of one that was
    // chosen by mistake go with it.
    void PESQUISA_COMPROMISSO() {
        REGISTRA("PESQUISA_COMPROMISSO");
        takeValues();
        if (!ESCOLHE_COMPROMISSO({m_order.campCODCLIPED, "R", m_offersSettled ? "T" : "A"})) return;
        m_order.campPREREFEPED = commitments.text("REFECOM");
        for (const auto& [code, forOthers, column] : kCodes) {
            QString& value = m_order.*code;
            auto& [before, taken] = m_chosen[column];
            if (value == taken) value = before;
            before = value;
            if (m_offersSettled ? !commitments.isEmpty(column) : value.isEmpty())
                value = commitments.text(column);
            taken = value;
        }
        showValues();
        markAccount();
    }

    // Under a name of its own the order would be charged as a whole, though the customer has paid before.
    // What he has paid to another company isn't deducted here, and what he has paid of a note pays nothing
    // else.
    QString objectionToSettled(const QString& reference) const {
        const OpenTables tables(tablesOfTitles());
        const auto titleOf = [&](const QString& title) { return findTitle(m_order.campCODCLIPED, title); };
        QStringList titles = titlesUnder(reference, m_order);
        titles.removeIf([&](const QString& title) { return !titleOf(title).isOwedHere(); });
        if (titles.isEmpty())
            return "ESTE CLIENTE NÃO TEM RECEBIMENTO COM A REFERÊNCIA INFORMADA, E PAGARIA O PEDIDO INTEIRO. "
                   "PROCURE-A COM F8. SE ELA É NOVA, DESMARQUE: Apresenta os Já baixados (pagto antecipado)";
        const auto isOfNote = [&](const QString& title) { return titleOf(title).isOfIssuedNote(); };
        return std::ranges::all_of(titles, isOfNote)
                   ? "O QUE FOI PAGO COM ESTA REFERÊNCIA É DE UMA NOTA JÁ EMITIDA, E O CLIENTE PAGARIA O PEDIDO INTEIRO. "
                     "SE ELE A PAGOU DUAS VEZES, INCLUA O SEGUNDO PAGAMENTO NO CONTAS A RECEBER COM OUTRA REFERÊNCIA, E INFORME-A."
                   : QString();
    }

    bool confirmValues() override {
        REGISTRA("INTEGRACAOdoFATURA_MANUT_KMENS");
        const QString &reference = m_order.campPREREFEPED, &entryCode = m_order.campCODTCOPED;
        const QString &account = m_order.campCODCCCPED, &share = m_order.campCODTCCPED;
        const bool isOwn = m_order.asLoaded && m_order.asLoaded->campPREREFEPED == reference;
        if (!m_offersSettled && !isOwn && !reference.isEmpty() &&
            CONTACOM.seek({m_order.campCODCLIPED, reference}) && isOfThisCompany(commitments) &&
            commitments.text("SITUACOM") != "A")
            return refuse(
                reference,
                "REFERÊNCIA INFORMADA JÁ EXISTE PARA ESTE CLIENTE E COMPROMISSO JÁ ESTÁ BAIXADO. NÃO PODERÁ SER UTILIZADA.");
        if (m_offersSettled && !reference.isEmpty())
            if (const QString objection = objectionToSettled(reference); !objection.isEmpty())
                return refuse(reference, objection);
        if (!CONTATCO_DBSEEK(entryCode, msgSEM_MENSAGEM, tpinfOBRIGATORIO))
            return refuse(entryCode, KMENS_GERAL);
        if (const QString fault = faultOfCurrentAccount(m_order); !fault.isEmpty())
            return refuse(account, fault);
        if (share.isEmpty())
            return !znGERAL.KISCODTCCOBRIGATORIO ||
                   refuse(share, "CÓDIGO DA APROPRIAÇÃO NÃO FOI INFORMADO. É OBRIGATÓRIO.");
        return (CONTATCC_DBSEEK(share, msgSEM_MENSAGEM, tpinfOPCIONAL) &&
                CONSITENCIAdeCODIGOTCC_ANALITICO(share, tpinfOPCIONAL)) ||
               refuse(share, KMENS_GERAL);
    }

    Order& m_order;
    const Order m_proposed = m_order;
    bool m_offersSettled = false;
    QMap<QString, std::pair<QString, QString>> m_chosen;  // by column: the code before the choice, and since
    LineEdit& TXTCODCCCPED = code(m_order.campCODCCCPED, CONTACCC, "TXTCODCCCPED");
    LineEdit& TXTPREREFEPED = field(m_order.campPREREFEPED, "TXTPREREFEPED");
    QCheckBox& CHKAPRESENTABAIXADOS =
        field(m_offersSettled, "Apresenta os Já baixados (pagto antecipado)", "CHKAPRESENTABAIXADOS");
};

QString proposedHistory(const QString& customer) {
    const QString standard = CONTBHIS_PESQNOME(ABREFLAG(flg45a47HISINTCOM).toInt());
    const QString text =
        standard.isEmpty() && CONTACLI.seek({customer}) ? CONTACLI.table.text("RAZSOCCLI") : standard;
    return text.left(kTextLineLength);
}

}  // namespace

void forgetProposedHistory(QStringList& history, const QString& customer) {
    const Position position(CONTACLI.table);
    if (countOfLines(history) == 1 && history.first().trimmed() == proposedHistory(customer).trimmed())
        history = {QString()};
}

bool FATURA_INTEGRACAO_CONTAS_A_RECEBER(TmanFATURPED& order, QPushButton& button) {
    REGISTRA("FATURA_INTEGRACAO_CONTAS_A_RECEBER - Cliente: " + order.campCODCLIPED);
    if (order.campCODCLIPED.trimmed().isEmpty())
        return APRESENTA_KMENS(
            "CÓDIGO DO CLIENTE AINDA NÃO FOI INFORMADO. NÃO PODE ACESSAR O CONTAS A RECEBER SEM A IDENTIFICAÇÃO DO CLIENTE.");
    if (order.campTIPONFPED == "E")
        return APRESENTA_KMENS("NÃO É POSSÍVEL LANÇAR CONTAS A RECEBER PARA NOTA DE ENTRADA.");
    Order typed = order;
    if (countOfLines(typed.KTBHISTCOMPED) == 0) typed.KTBHISTCOMPED = {proposedHistory(typed.campCODCLIPED)};
    if (!typed.asLoaded && typed.campCODEVEPED.isEmpty() && accountingEventFor(typed).isEmpty())
        typed.campCODEVEPED = typed.defcliCODEVEPED;
    TFRMCOMINTEGRACAOFATURA form(typed);
    if (!form.exec()) return false;
    form.proposeForOthers();
    forgetProposedHistory(typed.KTBHISTCOMPED, typed.campCODCLIPED);
    order = typed;
    button.setText("&Receber !");
    return true;
}
