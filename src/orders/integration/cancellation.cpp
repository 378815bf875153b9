#include "orders/integration/cancellation.h"

#include "billing_tables/services/contracted_services.h"
#include "company/password_prompt.h"
#include "finance/commitments/commitment_deletion.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "orders/contract_billing/bill_remarks.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/fiscal_book.h"
#include "orders/integration/hand_over.h"
#include "orders/integration/monthly_billing.h"
#include "orders/integration/note_numbers.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/order_stock.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_expenses.h"
#include "orders/integration/receivables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/saving/returns_of_note.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"

namespace {

constexpr int kRightToCancel = 89, kRightToDelete = 108;

void loadCurrent(TmanFATURPED& order, TcadARQUIVO table, TfmINCALT mode) {
    table == cadFATURHPE ? FATURHPE_PREPVAR(order) : FATURPED_PREPVAR(order, mode);
}

bool hasNoObjection(const QString& objection, const StoredOrder& order) {
    return APRESENTA_KMENS(objection, QString("Número Pedido: %1").arg(order.campNUMEROPED));
}

// A note that has not reached the books yet gets there as it is by then.
bool changeInBooks(const TmanFATURPED& note, TftFUNCOES action) {
    Table& table = tableOfOrders(note.KQUALARQLENDO);
    const bool isOutstanding =
        seekOrder(table, note.campNUMEROPED) && ABREFLAG(table, flg22FALTALIVRO) == "S";
    return isOutstanding || EXCLUSAOouCANCELAMENTOdeDOCUMENTOnoFISCAL(note, action);
}

bool withdrawFromQuote(const TmanFATURPED& order, const std::function<bool()>& change) {
    if (!changeWithQuote(order, change)) return false;
    tellOfExpensesChargedTwice(order);
    return true;
}

// Cancelling

QString objectionToCancelling(const TmanFATURPED& order) {
    if (order.isCancelled())
        return "NOTA FISCAL JÁ ESTÁ CANCELADA/DENEGADA/INUTILIZADA NO CADASTRO DE PEDIDOS DE VENDAS. NÃO PODE SER CANCELADA NOVAMENTE.";
    // The city may have made its note before the RPS was printed here.
    if (order.campSITUAPED != "S" && order.campNUMNFEPED == 0)
        return QString("NOTA FISCAL AINDA NÃO EMITIDA. NÃO PODE SER CANCELADA.") +
               (order.campCONTEUDPED == "S" && !order.campRECNFEPED.isEmpty()
                    ? "\r\nSe a Prefeitura já emitiu a nota deste RPS, informe antes o número dela com o botão \"NFS-e\"."
                    : "");
    if (order.campEMITENFPED == "M")
        return "NOTA FISCAL EMITIDA COM CONTRATO. NÃO PODE SER CANCELADA.\r\n"
               "DEVERÁ SER CANCELADA A NOTA FISCAL DO CONTRATO.";
    if (const int number = order.campCONTEUDPED == "S" ? 0 : orderReturning(order))
        return QString(
                   "MERCADORIAS DESTA NOTA JÁ FORAM DEVOLVIDAS COM O PEDIDO %1. NÃO PODE SER CANCELADA.\r\n"
                   "SE FOR O CASO, CANCELE ANTES A DEVOLUÇÃO.")
            .arg(number);
    if (const QString number = order.campCONTEUDPED == "S" ? QString() : otherNoteReturning(order);
        !number.isEmpty())
        return "O CLIENTE JÁ DEVOLVEU MERCADORIAS DESTA NOTA COM A NOTA FISCAL " + number +
               ", DELE OU DE OUTRA EMPRESA. NÃO PODE SER CANCELADA.";
    return CONTACLI.DBSEEK(order.campCODCLIPED, msgSEM_MENSAGEM) ? QString() : KMENS_GERAL;
}

// `reason` has the protocol and the text.
bool mark(TmanFATURPED& order, const QString& situation, const TmanFATURPED& reason) {
    order.campSITUAPED = situation;
    order.campDATACANPED = znGERAL.DATADIA;
    order.campPROTNFECAN = reason.campPROTNFECAN;
    order.KTBDESCRCANPED = reason.KTBDESCRCANPED;
    return writeOrderColumns(order, {"SITUAPED", "PROTNFECAN", "DATACAN", "QUEMCAN"}) &&
           FATUROPE_GRAVAITEM({order.campNUMEROPED, opeMOTIVOdoCANCELAMENTO}, order.KTBDESCRCANPED);
}

bool cancel(const TmanFATURPED& order, bool cancelsQuote, TmanFATURPED& note) {
    if (!lockAndReload(order, note)) return false;
    // Nobody has asked the city to cancel a note that it got only while the reason was typed.
    if (note.campCONTEUDPED == "S" && order.campRECNFEPED.isEmpty() && !note.campRECNFEPED.isEmpty())
        return refuse(
            QString("O RPS FOI ENVIADO PARA A PREFEITURA POR OUTRA ESTAÇÃO. NADA FOI GRAVADO.\r\n"
                    "Repita o cancelamento, para que a nota seja cancelada também lá.\r\nNúmero Pedido: %1")
                .arg(order.campNUMEROPED));
    if (!lockAllOf({&note})) return false;
    if (note.isCancelled()) return true;
    // A note whose postings are outstanding has moved nothing yet, and never will.
    Table& table = tableOfOrders(order.KQUALARQLENDO);
    const bool wasIssued = note.campSITUAPED == "S",
               wasPosted = wasIssued && ABREFLAG(table, flg21INTEGRACAO) != "P";
    const bool isForBooks = !wasIssued && znGERAL.keepsBooks();  // as a cancelled one, from the start
    // The quote gives up what it holds beside this order, as long as that counts.
    if (cancelsQuote && !cancelQuoteWithLastOrder(note)) return false;
    const auto markCancelled = [&] {
        return seekOrder(table, note.campNUMEROPED) && markPosted(table) &&
               (!isForBooks || GRAVAFLAG(table, flg22FALTALIVRO, "S")) && mark(note, "C", order);
    };
    const auto cancelGrouped = [&](TmanFATURPED& grouped) { return mark(grouped, "C", order); };
    if (wasPosted && hasLostMovements(note))
        tellAfterwards(
            "OS PRODUTOS NÃO VOLTARAM AO ESTOQUE, POIS A SAÍDA DELES NÃO ESTÁ MAIS ALI.\r\n"
            "Inclua a volta em \"Movimentação do Estoque\".");
    // A title may have been paid while the authority answered.
    return (!wasIssued || changeGroupedOrders(ordersGroupedIn(note), cancelGrouped)) &&
           withdrawFromQuote(note, markCancelled) && BilledMonths::recount(note) &&
           withdrawReceivables(note) && CONTAATL_SUBTRAI_PARCELA_ANTERIOR(note) &&
           changeInBooks(note, ftCANCELAMENTO) &&
           LGER_CONTBLOG_EXCLUSAO(lanFATURAMENTO, CHAVEdoPEDIDO(note.campNUMEROPED), msgSEM_MENSAGEM) &&
           (wasPosted ? takeBackMovements(note) : releaseProducts(note)) &&
           (wasIssued || releaseGroupedOrders(note));
}

bool abandon(TmanFATURPED& order, const QString& situation) {
    TmanFATURPED stored;
    if (!lockAndReload(order, stored) || !lockAllOf({&stored})) return false;
    Table& table = tableOfOrders(order.KQUALARQLENDO);
    const bool holdsNothing = stored.isCancelled() || isPosted(table);
    const auto end = [&] { return GRAVAFLAG(table, flg21INTEGRACAO, "S") && mark(order, situation, order); };
    if (holdsNothing) return end();
    return withdrawFromQuote(stored, end) && BilledMonths::recount(stored) && releaseProducts(stored) &&
           withdrawReceivables(stored) && CONTAATL_SUBTRAI_PARCELA_ANTERIOR(stored) &&
           releaseGroupedOrders(stored);
}

// Deleting

QString identificationOf(const TmanFATURPED& order) {
    return QString("  Número Pedido: %1\r\nNota fiscal No.: %2\r\n Código Cliente: ")
               .arg(order.campNUMEROPED)
               .arg(order.campNUMNFPED) +
           order.campCODCLIPED;
}

bool confirmsWithPassword(const QString& text, const QString& caption) {
    return SIM_NAO(text, caption) &&
           SOLICITAaSENHAdoUSUARIO(KSENHAdoPROPRIO_USUARIO, "Exclusão do Pedido de Venda");
}

// The way out for a note that exists here and nowhere else: the user writes this word into its remarks.
bool isDivergent(const TmanFATURPED& order) {
    return order.KTBOBSPEDEMPRESA.value(0).trimmed() == "DIVERGENTE";
}

bool confirmsDivergent(const TmanFATURPED& order) {
    if (order.campSITUAPED != "S")
        return APRESENTA_KMENS(
            "O PEDIDO DE VENDA SELECIONADO NÃO ESTÁ EMITIDO.\r\n"
            "DEVERÁ PORTANTO SER UTILIZADA A OPÇÃO NORMAL DE EXCLUSÃO PARA ESSE PEDIDO.\r\n" +
            identificationOf(order));
    return confirmsWithPassword(
        "ATENÇÃO.\r\nO PEDIDO DE VENDA SELECIONADO ESTÁ EMITIDO E NORMALMENTE NÃO DEVERIA SER EXCLUÍDO.\r\n" +
            identificationOf(order),
        "N_Confirma EXCLUSÃO do Pedido já emitido ?");
}

QString objectionToDeleting(const TmanFATURPED& order) {
    const QString cancelFirst = "\r\nCASO A EXCLUSÃO SEJA NECESSÁRIA, DEVERÁ SER PRIMEIRO CANCELADA.";
    if (order.campSITUAPED == "S") return "NOTA FISCAL JÁ FOI EMITIDA. NÃO PODE SER EXCLUÍDA." + cancelFirst;
    if (!order.campCODVERNFEP.isEmpty() && order.campSITUAPED != "C")
        return "NOTA FISCAL ELETRÔNICA DE SERVIÇOS JÁ FOI APROVADA PELA PREFEITURA. NÃO PODE SER EXCLUÍDA." +
               cancelFirst;
    if (order.campEMITENFPED == "M" && order.campSITUAPED == "C")
        return "NOTA FISCAL EMITIDA COM CONTRATO. NÃO PODE SER EXCLUÍDA.\r\nDEVERÁ SER EXCLUÍDA A NOTA FISCAL DO CONTRATO.";
    return {};
}

bool confirmsWhatTheAuthorityKnows(const TmanFATURPED& order) {
    const QString number = QString::number(order.campNUMEROPED);
    if (!order.campRECNFEPED.isEmpty() && !order.isCancelled())
        return confirmsWithPassword(
            "NOTA FISCAL ELETRÔNICA ESTÁ AGUARDANDO APROVAÇÃO.\r\n"
            "DEVERÁ PRIMEIRO EFETUAR A CONSULTA DA SITUAÇÃO/RETORNO DO PROCESSAMENTO.\r\n"
            "       Número Pedido: " +
                number + "\r\nRecibo Envio do lote: " + order.campRECNFEPED +
                "\r\n      Código Cliente: " + order.campCODCLIPED +
                (holdsNoteNumber(order) && order.awaitsAuthority()
                     ? "\r\nSe a SEFAZ autorizou a nota, ela será cancelada no próximo Retorno do Processamento."
                 : order.campCONTEUDPED == "S"
                     ? "\r\nA PREFEITURA PODE TER EMITIDO A NOTA DO RPS, QUE ENTÃO CONTINUARÁ VÁLIDA LÁ."
                     : ""),
            "N_Confirma EXCLUSÃO do Pedido já enviado para Aprovação ?");
    return order.campPROTNFECAN.isEmpty() ||
           confirmsWithPassword(
               QString(
                   order.campSITUAPED == "C"
                       ? "NOTA FISCAL JÁ FOI EMITIDA E CANCELADA CONTENDO O PROTOCOLO DE CANCELAMENTO DA SEFAZ."
                       : "NOTA FISCAL DENEGADA OU COM O NÚMERO INUTILIZADO NA SEFAZ.") +
                   "\r\n         Número Pedido: " + number +
                   "\r\n       Nota fiscal No.: " + QString::number(order.campNUMNFPED) +
                   "\r\nProtocolo cancelamento: " + order.campPROTNFECAN +
                   "\r\n        Código Cliente: " + order.campCODCLIPED,
               "N_Confirma EXCLUSÃO do Pedido já Cancelado na SEFAZ ?");
}

// What was billed with a contract was cancelled with its note, and is charged only when somebody copies it.
// With a bill that waits it is due again, also when a copy for another payer charges it.
QString warningOfGroupedOrders(const TmanFATURPED& order) {
    QStringList numbers;
    for (const TmanFATURPED& grouped : ordersGroupedIn(order))
        numbers << QString::number(grouped.campNUMEROPED);
    if (numbers.isEmpty()) return {};
    return QString(
               order.isCancelled()
                   ? "\r\nSERÃO EXCLUÍDOS TAMBÉM OS PEDIDOS COBRADOS COM A NOTA. PARA COBRÁ-LOS, DUPLIQUE-OS ANTES, SE AINDA NÃO O FEZ. Pedidos: "
                   : "\r\nO PRÓXIMO FATURAMENTO COBRARÁ OS PEDIDOS QUE ESTÃO NESTE. SE UMA CÓPIA DELE JÁ OS COBRA, EXCLUA-OS EM SEGUIDA. Pedidos: ") +
           numbers.join(", ");
}

QString warningOfTypedServices(const TmanFATURPED& order) {
    if (order.isCancelled()) return {};
    const QString typed = typedInBill(order.KTBPEDSERVICOS),
                  changed = order.isOfContract() ? changedInBill(order) : QString();
    return (typed.isEmpty() ? typed
                            : "\r\nO PRÓXIMO FATURAMENTO NÃO COBRARÁ O QUE FOI DIGITADO NELE: " + typed) +
           (changed.isEmpty() ? changed
                              : "\r\nO PRÓXIMO FATURAMENTO COBRARÁ O PREÇO DO CONTRATO: " + changed);
}

// Another company of the office bills the contract by now.
QString warningOfPassedServices(const TmanFATURPED& order) {
    const OpenTables opened(Tables{&CONTACLI.table, &CONTASER.table});
    if (order.isCancelled() || !order.isOfContract() || !opened || !CONTACLI.seek({order.campCODCLIPED}))
        return {};
    QStringList passed;
    forEachServiceOf(order.campCODCLIPED, [&](const Cursor& service) {
        if (isBilledElsewhere(service) && !billsIn(order, service).isEmpty())
            passed << service.text("CODSERCON");
    });
    return passed.isEmpty()
               ? QString()
               : "\r\nOUTRA EMPRESA FATURA AGORA ESTES SERVIÇOS, E ESTA NÃO OS COBRARÁ DE NOVO. SE O PEDIDO SÓ PRECISA SER CORRIGIDO, ALTERE-O. Serviços: " +
                     passed.join(", ");
}

// The webshop still has it, and nothing here remembers that it was taken.
QString warningOfFile(const TmanFATURPED& order) {
    return order.campORIGEMPED == "A"
               ? "\r\nELE VEIO DE UM ARQUIVO, E VOLTARÁ COM O PRÓXIMO QUE AINDA O TIVER."
               : "";
}

bool confirmsDeletion(const TmanFATURPED& order) {
    return hasNoObjection(objectionToDeleting(order), order) && confirmsWhatTheAuthorityKnows(order) &&
           hasNoObjection(objectionOfProduction(order, "NÃO PODERÁ SER EXCLUÍDA."), order) &&
           SIM_NAO(identificationOf(order) + warningOfGroupedOrders(order) + warningOfTypedServices(order) +
                       warningOfPassedServices(order) + warningOfFile(order),
                   "N_Confirma EXCLUSÃO do Pedido ?") &&
           (order.isIssuedOrCancelled() || mayDeleteReceivables(order));
}

// With what was cancelled within it; what is still to be paid is due again.
bool deleteRecords(const TmanFATURPED& order) {
    if (!(order.isCancelled() ? std::ranges::all_of(ordersGroupedIn(order), deleteRecords)
                              : releaseGroupedOrders(order)) ||
        !seekOrder(tableOfOrders(order.KQUALARQLENDO), order.campNUMEROPED))
        return false;
    return (order.KQUALARQLENDO == cadFATURHPE ? FATURHPE_EXCMESMO() : FATURPED_EXCMESMO(fmEXCLUSAO)) &&
           (order.isCancelled() || BilledMonths::recount(order));
}

// An issued or cancelled order holds nothing any more.
bool giveBackAndDelete(const TmanFATURPED& order) {
    if (order.isIssuedOrCancelled()) return deleteRecords(order);
    return giveUpNoteNumber(order) && releaseProducts(order) && deleteReceivables(order) &&
           CONTAATL_SUBTRAI_PARCELA_ANTERIOR(order) &&
           withdrawFromQuote(order, [&] { return deleteRecords(order); });
}

}  // namespace

bool VALIDACAOdoCANCELAMENTO(TmanFATURPED& order, TcadARQUIVO table) {
    REGISTRA("VALIDACAOdoCANCELAMENTO");
    if (!USUACESSO(kRightToCancel)) return false;
    loadCurrent(order, table, fmCANCELAMENTO);
    if (!hasNoObjection(objectionToCancelling(order), order)) return false;
    if (znGERAL.IS_I_CONTAS && !VALIDA_EXCLUSAOdeCOMPROMISSOS(order.campCODCLIPED, receivablesOf(order))) {
        hasNoObjection(KMENS_GERAL, order);
        return false;
    }
    const QStringList complements = order.campCONTEUDPED == "S" ? QStringList() : ordersCompleting(order);
    return SIM_NAO(
        "ATENÇÃO: ESSE PROCEDIMENTO É IRREVERSIVEL.\r\n"
        "VERIFIQUE SE O DOCUMENTO SELECIONADO ESTÁ CORRETO E SE DEVE MESMO SER CANCELAMENTO." +
            (complements.isEmpty()
                 ? QString()
                 : "\r\nESTA NOTA TEM COMPLEMENTOS, QUE CONTINUARÃO VALENDO. CANCELE-OS TAMBÉM. Pedidos: " +
                       complements.join(", ")) +
            (billsWhatOthersDeliver(order)
                 ? QString(
                       "\r\nELA COBRA O QUE JÁ FOI ENTREGUE COM OUTROS PEDIDOS DA COTAÇÃO %1, QUE CONTINUARÃO VALENDO SEM COBRANÇA.")
                       .arg(order.campNUMCOTPED)
                 : QString()),
        QString("N_Confirma Cancelamento do Documento: %1 de %2 ?")
            .arg(order.campNUMNFPED)
            .arg(TznOBRVCL::DTOC(order.campDATCONTPED)));
}

bool mayStillBeCancelled(const StoredOrder& order) {
    TmanFATURPED note;
    const int number = order.campNUMEROPED;
    if ((loadOrder(note, number) || loadOrder(note, number, cadFATURHPE)) &&
        !hasNoObjection(objectionToCancelling(note), order))
        return false;
    return !znGERAL.IS_I_CONTAS ||
           hasNoObjection(objectionToCancellingTitles(order.campCODCLIPED, receivablesOf(order)), order);
}

bool cancelIssuedOrder(TmanFATURPED& order, bool cancelsQuote) {
    REGISTRA(QString("cancelIssuedOrder - Pedido: %1").arg(order.campNUMEROPED));
    const OpenTables tables(tablesOfOrderChanges());
    TmanFATURPED note = order;
    if (!tables || !allOrNothing([&] { return cancel(order, cancelsQuote, note); })) return false;
    passOnAdvance({}, note);
    return loadOrder(order, order.campNUMEROPED, order.KQUALARQLENDO);
}

bool CANCELAMENTOdoPEDIDOdeVENDA(TmanFATURPED& order, const QString& situation) {
    REGISTRA("CANCELAMENTOdoPEDIDOdeVENDA");
    const OpenTables tables(tablesOfOrderChanges());
    return tables && allOrNothing([&] { return abandon(order, situation); });
}

bool FATURPED_EXCLUSAO(TcadARQUIVO table) {
    REGISTRA("FATURPED_EXCLUSAO");
    const OpenTables tables(tablesOfOrderChanges());
    if (!tables || !VALIDA_EXCLUSAO(tableOfOrders(table), kRightToDelete, {}, exeexclusaoSOMENTECONSISTE) ||
        tableOfOrders(table).atEnd())
        return false;
    TmanFATURPED order;
    loadCurrent(order, table, fmEXCLUSAO);
    if (isDivergent(order))
        return confirmsDivergent(order) && allOrNothing([&] {
                   return lockUnchanged(order) && lockAllOf({&order}) && deleteRecords(order);
               });
    const bool isDeleted = confirmsDeletion(order) && allOrNothing([&] {
                               return lockForDeletion({order}) && cancelQuoteMadeInto(order) &&
                                      (order.campSITUAPED != "C" || changeInBooks(order, ftEXCLUSAO)) &&
                                      giveBackAndDelete(order);
                           });
    if (isDeleted && !order.isIssuedOrCancelled()) passOnAdvance({}, order);
    return isDeleted;
}

bool mayDeleteOpenOrder(const TmanFATURPED& order) {
    return hasNoObjection(objectionToDeleting(order), order) && confirmsWhatTheAuthorityKnows(order) &&
           mayDeleteReceivables(order);
}

bool lockForDeletion(const QList<TmanFATURPED>& orders) {
    const auto lock = [](const TmanFATURPED& order) {
        return lockUnchanged(order) && isFreeOfContractOrder(order.campNUMEROPED);
    };
    QList<const StoredOrder*> all;
    for (const TmanFATURPED& order : orders) all << &order;
    return (std::ranges::none_of(orders, holdsNoteNumber) || lockNoteNumbers()) &&
           std::ranges::all_of(orders, lock) && lockAllOf(all);
}

bool deleteOpenOrder(const TmanFATURPED& order) {
    const OpenTables tables(tablesOfOrderChanges());
    return tables && allOrNothing([&] {
               if (order.isIssuedOrCancelled())
                   return refuse("NOTA FISCAL JÁ FOI EMITIDA. NÃO PODE SER EXCLUÍDA.");
               return lockUnchanged(order) && lockAllOf({&order}) && giveBackAndDelete(order);
           });
}
