// The orders against their commitments.
#include "finance/commitments/commitment_tables.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/tables/upkeep/history_cleanup.h"
#include "framework/text/conversions.h"
#include "orders/integration/receivable_plan.h"
#include "orders/quotes/quote_store.h"
#include "orders/quotes/quote_write_off.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/record/orders_of_note.h"
#include "parties/customers.h"
#include "upgrades/check_ups/checks.h"
#include "upgrades/check_ups/instalment_walk.h"

namespace {

Table& instalments = DMFATURA.TBFATURPAR;
Table& commitments = DMCONTAS.TBCONTACOM;
constexpr const char* madeByBilling = "F";

class ReceivablesCheck : CheckReport {
  public:
    void run();

  private:
    void checkInstalment(const Table& order);
    void checkReopened();
    void printTotals();

    InstalmentWalk m_walk{*this};
    TmanLIMPEZAARQINS m_cleanUps;
    int m_withoutReference = 0, m_missing = 0, m_undue = 0, m_found = 0, m_typed = 0, m_rightlyWithout = 0;
};

// A sale whose mark had no room in a column that was too narrow.
bool wasNeverHandedOver(const Table& order) {
    return order.text("SITUAPED") == "S" && order.text("EMITENFPED") == "S" &&
           order.text("MATBASFATP") == "+" && ABREFLAG(order, flg07TIPONFPED) != "E" &&
           ABREFLAG(order, flg21INTEGRACAO).isEmpty();
}

// Earlier versions took whatever was paid in advance for the whole order.
bool isOwedBesideItsAdvance(const Table& order) {
    if (order.isEmpty("PREREFEPED")) return false;
    const Position position(instalments);
    TmanFATURPED note;
    const int number = instalments.integer("NUMPARCPAR");
    if (!loadOrder(note, order.integer("NUMEROPED"),
                   &order == &DMFATURA.TBFATURHPE ? cadFATURHPE : cadFATURPED) ||
        number > note.KTBFATURA.size() || !isOwed(note) || owedOf(note.KTBFATURA[number - 1]) == 0)
        return false;
    planReceivables(note, receivablesOf(note));
    return owedOf(note.KTBFATURA[number - 1]) != 0;
}

// The title of an order that was typed again after this one had been cancelled.
bool isOfLaterOrder(const Table& order, const QString& reference) {
    const Position position(instalments);
    StoredOrder former;
    former.campNUMEROPED = order.integer("NUMEROPED");
    former.campCODCLIPED = order.text("CODCLIPED");
    return titlesOfOthers(former).contains(reference);
}

void ReceivablesCheck::checkInstalment(const Table& order) {
    if (instalments.isEmpty("REFEPAR")) {
        ++m_withoutReference;
        if (wasNeverHandedOver(order)) {
            m_walk.list("Nota emitida que não chegou ao Contas a Receber e ao Estoque");
        } else if (order.text("SITUAPED") == "S" && isOwedBesideItsAdvance(order)) {
            ++m_missing;
            m_walk.list("Parcela não paga pelo adiantamento e sem Compromisso");
        }
        return;
    }
    const FoundTitle title = findTitle(order.text("CODCLIPED"), instalments.text("REFEPAR"));
    const bool exists = title && isOfThisCompany(*title.record);
    const QString origin = exists ? ABREFLAG(*title.record, flg02ORIGEMCOM) : QString();
    if (order.text("SITUAPED") == "S") {
        m_found += exists;
        // Older ones have been cleaned away.
        if (exists || instalments.date("VECTOPAR") < m_cleanUps.KHIS_DATAllimiteUTILIZADA) return;
        ++m_missing;
        m_walk.list("Compromisso não localizado");
    } else if (!exists || isOfLaterOrder(order, instalments.text("REFEPAR"))) {
        ++m_rightlyWithout;
    } else if (origin != madeByBilling) {
        ++m_typed;
    } else {
        ++m_undue;
        m_walk.list(isCancelledOrder(order) ? "Compromisso para Pedido Cancelado"
                                            : "Compromisso para Pedido Não emitido");
    }
}

// The payment of an instalment was taken back after its order had been corrected, and then had gone.
void ReceivablesCheck::checkReopened() {
    forEach(commitments, "Validando o", [&] {
        const QString customer = commitments.text("CLIFORCOM"), reference = commitments.text("REFECOM"),
                      advance = ABREFLAG(flg13a27ADIANTAMENTO);
        if (advance.isEmpty() || commitments.text("SITUACOM") != "A" ||
            commitments.text("NUMNOTACOM").toInt() != 0 || ABREFLAG(flg02ORIGEMCOM) != madeByBilling ||
            !Advance(customer, advance).openBesideOrders().titles.contains(reference))
            return;
        ++m_undue;
        CKP_AEXLISTA_MENSAGEM("Compromisso em aberto sem Pedido: " + customer + "/" + reference);
    });
}

void ReceivablesCheck::printTotals() {
    const auto cleanUp = [this](int lines, const char* caption, const QDate& day, const QDate& limit) {
        oPRINT.LINHA(lines).COLUNA(
            0, caption + TznOBRVCL::DTOC(day) + " - Data Limite utilizada: " + TznOBRVCL::DTOC(limit));
    };
    beginTotals();
    cleanUp(2,
            "Data da Última limpeza do Cadastro de Compromissos..........: ", m_cleanUps.KARQ_DATAdaLIMPEZA,
            m_cleanUps.KARQ_DATAllimiteUTILIZADA);
    cleanUp(1,
            "Data da Última limpeza do Cadastro Histórico de compromissos: ", m_cleanUps.KHIS_DATAdaLIMPEZA,
            m_cleanUps.KHIS_DATAllimiteUTILIZADA);
    total(3, "Total de Parcelas Pesquisadas...............: ", m_walk.read);
    total(1, "   - Parcelas excluídas.....................: ", m_walk.KPAREXCLUIDAS);
    total(1, "   - Parcelas Sem Referência................: ", m_withoutReference);
    total(1, "   - Compromissos NAO localizados...........: ", m_missing, " [listados no relatório]");
    total(1, "   - Parcela Não emitiida com Compromisso...: ", m_undue, " [listados no relatório]");
    total(2, "   - Compromissos Localizados do Fatura.....: ", m_found, " [Gerados pelo faturamento]");
    total(1, "   - Compromissos Localizados do Contas.....: ", m_typed,
          " [Cadastrados no Contas pelo usuário]");
    total(1, "   - Parcelas SEM Compromissos (corretas)...: ", m_rightlyWithout,
          " [Não emitidos ou Cancelados]");
}

void ReceivablesCheck::run() {
    const Printout printout{
        .title = "PEDIDOS DE VENDAS X COMPROMISSOS A RECEBER",
        .width = 115,
        .explanation = {"   A referência de cada parcela, que indica que o compromisso a receber foi",
                        "gerado, será procurada no Cadastro de Compromissos, no seu Histórico e nos",
                        "Compromissos Suspensos.",
                        "   Parcelas que não pertencerem a nenhum pedido serão excluídas e listadas."}};
    CheckReport::run(printout, [this] {
        oPRINT.ADDCAB("     No. do    Data      Vecto        Valor");
        oPRINT.ADDCAB("(*)  Pedido   Pedido    parcela      parcela Cliente    Referência      Ocorrência");
        oPRINT.ADDCAB("---  ------   ------    -------      ------- -------    ----------      ----------");
        oPRINT.TITESQ_MONTA_GERAL("(*) Pedidos ou Histórico");
        m_cleanUps.LE_DADOSLIMPEZA(DMCONTAS.TBCONTAINS.rawText("LIMPCOMP"));
        m_walk.run([this](const Table& order) { checkInstalment(order); });
        checkReopened();
        printTotals();
        return true;
    });
}

// Older commitments have it in their reference only: "NF-000123", "NFS000123-01" and "NFS-000123" are of
// note 123. 0 when there is none.
int noteOfCommitment() {
    if (const int note = commitments.text("NUMNOTACOM").toInt()) return note;
    const QString reference = commitments.text("REFECOM");
    return std::max(0, reference.mid(reference.mid(3, 1) == "-" ? 4 : 3, 6).toInt());
}

// The instalments are ordered by reference.
std::optional<QString> salesmanOfInstalment(const QString& customer, const QString& reference) {
    for (bool found = instalments.seek(reference); found && instalments.text("REFEPAR") == reference;
         found = instalments.next())
        for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE})
            if (const auto order = cursorByKey(tableOfOrders(table));
                order->seek(instalments.integer("NUMPEDPAR")) && order->text("CODCLIPED") == customer)
                return order->text("CODVENPED");
    return {};
}

// A quote that was written off is owed under its own number.
std::optional<QString> salesmanOfQuote(const QString& customer, const QString& reference) {
    for (Table* quotes : {&DMFATURA.TBFATURCTV, &DMFATURA.TBFATURHCT}) {
        const auto record = cursorByKey(*quotes);
        if (!record->seek(commitments.text("NUMNOTACOM").toInt()) || record->text("SITUACTV") != "C" ||
            record->text("CODCLICTV") != customer)
            continue;
        const TmanFATURCTV quote = loadQuote(*record);
        if (receivablesOf(quote).contains(reference)) return quote.CODVENCTV;
    }
    return {};
}

// What nobody has sold belongs to nobody. Notes of different kinds share their numbers, so the customer must be the
// same too.
QString salesmanOfCommitment() {
    const QString customer = commitments.text("CLIFORCOM"), reference = commitments.text("REFECOM");
    for (const auto salesman : {salesmanOfInstalment, salesmanOfQuote})
        if (const std::optional<QString> code = salesman(customer, reference)) return *code;
    const int note = noteOfCommitment();
    if (note == 0) return {};
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const auto order = cursorByNote(table);
        for (bool found = order->seek(note); found && order->integer("NUMNFPED") == note;
             found = order->next())
            if (order->text("CODCLIPED") == customer) return order->text("CODVENPED");
    }
    return CONTACLI.seek({customer}) ? CONTACLI.table.text("CODVENCLI") : QString();
}

}  // namespace

void BATIMENTOPEDIDOSEARECEBER() {
    REGISTRA("BATIMENTOPEDIDOSEARECEBER");
    const OpenTables tables(DMCONTAS.TBCONTAINS, FATURPED_ARQUIVOS() + Tables{&commitments, &CONTAHCO.table,
                                                                              &CONTASUS.table, &instalments});
    if (tables) ReceivablesCheck().run();
}

void VALIDA_VENDEDORnoCOMPROMISSO() {
    REGISTRA("VALIDA_VENDEDORnoCOMPROMISSO");
    const OpenTables tables(FATURPED_ARQUIVOS() + Tables{&commitments, &CONTACLI.table, &instalments,
                                                         &DMFATURA.TBFATURCTV, &DMFATURA.TBFATURHCT});
    CheckReport report;
    if (!tables) return;
    const Printout printout{
        .title = "VERIFICA CÓDIGO DO VENDEDOR NOS COMPROMISSOS",
        .width = 90,
        .explanation = {"   O código do vendedor dos compromissos, usado no relatório de compromissos a",
                        "receber em aberto, será obtido do Pedido de Venda quando estiver em branco. Se o",
                        "pedido não for localizado, será usado o vendedor do Cadastro de Clientes."}};
    report.run(printout, [&] {
        TindauxCRIACAO byReference;
        byReference.CRIACAO_INDICE(instalments, "REFEPAR");
        int with = 0, typed = 0, without = 0, updated = 0;
        const int read = report.forEach(commitments, "Validando comissão no", [&] {
            if (!commitments.isEmpty("CODVENCOM")) return void(++with);
            if (ABREFLAG(flg02ORIGEMCOM) != madeByBilling || !isOfThisCompany(commitments))
                return void(++typed);
            const QString salesman = salesmanOfCommitment();
            if (salesman.isEmpty() || !writeColumn(commitments, "CODVENCOM", salesman))
                return void(++without);
            ++updated;
            report.CKP_AEXLISTA_MENSAGEM(
                QString("Compromisso: %1/%2 - Vendedor atualizado: %3")
                    .arg(commitments.text("CLIFORCOM"), commitments.text("REFECOM"), salesman));
        });
        report.beginTotals();
        report.total(3, "Total de Compromissos Pesquisados.....: ", read);
        report.total(1, "   - Compromissos COM Vendedor........: ", with);
        report.total(1, "   - Compromissos do Contas...........: ", typed, " [Não gerado pelo faturamento]");
        report.total(1, "   - Compromissos SEM Vendedor........: ", without);
        report.total(1, "   - Vendedores Atualizados...........: ", updated,
                     " [a partir do Pedido de Venda]");
        return true;
    });
}
