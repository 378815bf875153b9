#include "orders/integration/title_writer.h"

#include "billing_tables/billing_parameters.h"
#include "finance/commitments/commitment_deletion.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/registers/bank_accounts.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "framework/ui/messages.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/instalment_values.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/receivables.h"
#include "orders/record/all_or_nothing.h"
#include "parties/customers.h"
#include "parties/own_codes.h"

namespace {

Table& commitments = DMCONTAS.TBCONTACOM;

QStringList historyOf(const StoredOrder& order) {
    if (!ARRAYtoSTRING(order.KTBHISTCOMPED, {}).trimmed().isEmpty()) return order.KTBHISTCOMPED;
    const QString standard = CONTBHIS_PESQNOME(ABREFLAG(flg45a47HISINTCOM).toInt());
    if (!standard.isEmpty() || !CONTACLI.seek({order.campCODCLIPED})) return {standard};
    return {CONTACLI.table.text("RAZSOCCLI")};
}

// What the order lends to its titles, and what may be given others there.
constexpr struct {
    QString TmanCONTACOM::*ofTitle;
    QString StoredOrder::*ofOrder;
    const char* column;
} kCodes[] = {
    {&TmanCONTACOM::CODCCCCOM, &StoredOrder::campCODCCCPED, "CODCCCCOM"},
    {&TmanCONTACOM::CODTCOCOM, &StoredOrder::campCODTCOPED, "CODTCOCOM"},
    {&TmanCONTACOM::CODEVEBAI, &StoredOrder::campCODEVEBAIP, "CODEVEBAI"},
    {&TmanCONTACOM::CODEVECOM, &StoredOrder::campCODEVEPED, "CODEVECOM"},
    {&TmanCONTACOM::CODPRJCOM, &StoredOrder::campCODPRJPED, "CODPRJCOM"},
    {&TmanCONTACOM::CODTCCCOM, &StoredOrder::campCODTCCPED, "CODTCCCOM"},
    {&TmanCONTACOM::CODVENCOM, &StoredOrder::campCODVENPED, "CODVENCOM"},
};

// A title of an order without a salesman has the customer's.
QString codeOf(const StoredOrder& order, QString StoredOrder::*code) {
    const bool isOfCustomer = code == &StoredOrder::campCODVENPED && (order.*code).isEmpty();
    return isOfCustomer && CONTACLI.seek({order.campCODCLIPED}) ? ownCodeOf(CONTACLI.table, "CODVENCLI")
                                                                : order.*code;
}

bool follows(const QString& ofTitle, const QString& former, const QString& now) {
    using TznOBRVCL::ISSTREMPTY;  // also of the marks of an empty field
    return now != former && (ofTitle == former || (ISSTREMPTY(ofTitle) && ISSTREMPTY(former)));
}

// Where it was paid, or at which bank it is collected, is past.
bool hasAccountForGood(const Cursor& title) {
    return title.text("SITUACOM") != "A" || !title.isEmpty("DATGRAREM");
}

constexpr std::pair<double TmanCONTACOM::*, double TKTBFATURA::*> kAmounts[] = {
    {&TmanCONTACOM::campVALBASPISC, &TKTBFATURA::PAR_VALBASPIS},
    {&TmanCONTACOM::campVRETPISCOM, &TKTBFATURA::PAR_VRETPISPAR},
    {&TmanCONTACOM::campVALBASFINC, &TKTBFATURA::PAR_VALBASFIN},
    {&TmanCONTACOM::campVRETFINCOM, &TKTBFATURA::PAR_VRETFINPAR},
    {&TmanCONTACOM::campVALBASCSOC, &TKTBFATURA::PAR_VALBASCSO},
    {&TmanCONTACOM::campVRETCSOCOM, &TKTBFATURA::PAR_VRETCSOPAR},
    {&TmanCONTACOM::INCISSCOM, &TKTBFATURA::PAR_INCISSPAR},
    {&TmanCONTACOM::VRETISSCOM, &TKTBFATURA::PAR_VRETISSPAR},
    {&TmanCONTACOM::INCIDEINS, &TKTBFATURA::PAR_VALBASINS},
    {&TmanCONTACOM::VRETINSCOM, &TKTBFATURA::PAR_VRETINSPAR},
    {&TmanCONTACOM::INCIDEIRF, &TKTBFATURA::PAR_VALBASIRF},
    {&TmanCONTACOM::VRETIRFCOM, &TKTBFATURA::PAR_VRETIRFPAR},
    {&TmanCONTACOM::DESRETCOM, &TKTBFATURA::PAR_DESRETPAR},
    {&TmanCONTACOM::campVALCONTCOM, &TKTBFATURA::PAR_VALTOTPAR},
};

void markWithheld(TmanCONTACOM& title) {
    title.ISFRETISSCOM = title.INCISSCOM != 0;
    title.ISFRETINSCOM = title.VRETINSCOM != 0;
    title.ISFRETIRFCOM = title.VRETIRFCOM != 0;
}

void takeWithholdings(TmanCONTACOM& title, const TmanFATURPED& order, const TKTBFATURA& instalment,
                      const TinsFISCAIS& taxes) {
    for (const auto& [ofTitle, ofInstalment] : kAmounts) title.*ofTitle = instalment.*ofInstalment;
    markWithheld(title);
    title.campALIQPISCOM = taxes.ALIQPISRET;
    title.campALIQFINCOM = taxes.ALIQFINRET;
    title.campALIQCSOCOM = taxes.ALIQCSORET;
    title.CODSERCOM = order.campCODSERPED;
    title.ALIQISSCOM = order.ALIQISSPED;
    title.CODRETINS = title.ISFRETINSCOM ? taxes.RECINSSPRIV : QString();
    title.ALIQINSCOM = title.ISFRETINSCOM ? taxes.PERCINSRET : 0;
    title.CODRETIRF = title.ISFRETIRFCOM ? taxes.RECIRJINS : QString();
    title.ALIQIRFCOM = title.ISFRETIRFCOM ? order.ALIQIRFPED : 0;
}

// The note is in reais: a later quotation changes nothing.
void takeValue(TmanCONTACOM& title, double value) {
    title.ORIGEMCOM = "F";  // interest and fine are computed anew
    title.campVALTITCZ = value;
    title.CODMOECOM = title.DATACOT = title.TIPOCOTCOM = {};
    title.campVALTITMO = title.campVALABAMO = title.campVALLIQMO = title.JURTITMO = 0;
    title.omanCONTARFI.AJUSTA_RATEIOaoVALOR(FLOAT_ROUND(title.campVALTITCZ - title.campVALABACZ, 2));
}

// An order may wait for its issue longer than until the agreed day.
QDate notBeforeIssue(const QDate& due, const StoredOrder& order) {
    return due.isValid() && order.campDATCONTPED.isValid() ? qMax(due, order.campDATCONTPED) : due;
}

}  // namespace

// One that was refused has a number, too. What is paid of its order before the issue may become an advance.
bool noteInTitle(const StoredOrder& order, const FoundTitle& title) {
    Table& titles = *title.table;
    if (!seekByKey(titles, {order.campCODCLIPED, title.reference()}) || !LOCK_REG(titles)) return false;
    const bool isIssued = order.campSITUAPED == "S";
    if (title.isSuspended)
        for (const char* column : {"VECTOCOM", "PRELIQCOM"})
            titles.set(column, notBeforeIssue(titles.date(column), order));
    const QDate issue =
        title.isOpen() ? qMin(order.campDATCONTPED, titles.date("VECTOCOM")) : order.campDATCONTPED;
    titles.set("DATCONTCOM", isIssued ? issue : QDate());
    titles.set("ESPECIECOM", order.campESPECIEPED);
    titles.set("SERIECOM", order.campSERIEPED);
    titles.set("NUMNFECOM", order.campNUMNFEPED);
    titles.set("NUMNOTACOM", TznADM::noteNumber(isIssued ? order.campNUMNFPED : 0));
    titles.post();
    return true;
}

// A table that came with an early version has room for the switches before them only.
static bool noteIfThereIsRoom(Table& titles, TflgFLAGCOM flag, const QString& value) {
    constexpr int widthOfAll = 28;
    const Column& flags = titles.columns()[titles.columnIndex("FLAG_COM")];
    return flags.length < widthOfAll || GRAVAFLAG(titles, flag, value);
}

bool noteAdvance(const StoredOrder& order, Table& titles) {
    return order.campPREREFEPED.isEmpty() ||
           noteIfThereIsRoom(titles, flg13a27ADIANTAMENTO, referenceOfAdvance(order));
}

bool noteOthers(Table& titles) {
    return noteIfThereIsRoom(titles, flg13a27ADIANTAMENTO, "*");
}

bool noteRebate(Table& titles, bool isKept) {
    const QString mark = isKept ? "S" : "";
    return ABREFLAG(titles, flg28ABATIMENTO) == mark || noteIfThereIsRoom(titles, flg28ABATIMENTO, mark);
}

void passOnRebate(TmanFATURPED& order, double rebate) {
    double owed = 0;
    for (const TKTBFATURA& each : order.KTBFATURA) owed += owedOf(each);
    for (TKTBFATURA& each : order.KTBFATURA) {
        const double share = cents(ratio(owedOf(each), owed) * rebate);
        each.PAR_VALABAPAR += share;
        owed -= owedOf(each);
        rebate -= share;
    }
}

QString namesOfOpenTitlesFrom(double value, const QString& customer, const QStringList& others) {
    constexpr int kMostNamed = 10;
    QStringList references;
    const auto title = cursorByKey(commitments);
    for (bool found = title->seek(customer); found && title->text("CLIFORCOM") == customer;
         found = title->next())
        if (title->text("SITUACOM") == "A" && title->number("VALTITCZ") >= value && isOfThisCompany(*title) &&
            !others.contains(title->text("REFECOM")))
            references << title->text("REFECOM");
    return references.isEmpty() || references.size() > kMostNamed
               ? QString()
               : "\r\nCompromissos em aberto que podem cobrar a diferença: " + references.join(", ");
}

// Receivables may have split it, or joined it with another order's. They alone know.
static void tellOfOtherValue(const QString& customer, double inReceivables, const TKTBFATURA& now,
                             const QString& whereElse = {}) {
    tellAfterwards(
        "O COMPROMISSO TINHA OUTRO VALOR NO CONTAS A RECEBER, E AGORA TEM O DO PEDIDO.\r\n"
        "Se ele foi excluído, dividido ou juntado com o de outro pedido, acerte-os.\r\nCliente: " +
        customer + "\r\nReferência: " + now.PAR_REFEPAR + "\r\nValor no Contas a Receber (R$): " +
        moneyText(inReceivables) + "\r\nValor do pedido (R$): " + moneyText(owedOf(now)) + whereElse);
}

// It may have been another debt, which nobody owes now.
static void tellOfOverdue(const Cursor& chosen) {
    tellAfterwards(
        "O COMPROMISSO INFORMADO NO PEDIDO JÁ ESTAVA VENCIDO, E AGORA COBRA SÓ O PEDIDO.\r\n"
        "Se era outra dívida do cliente, cadastre-a novamente no Contas a Receber.\r\nCliente: " +
        chosen.text("CLIFORCOM") + "\r\nReferência: " + chosen.text("REFECOM") +
        "\r\nVencimento: " + TznOBRVCL::DTOC(chosen.date("VECTOCOM")) +
        "\r\nValor no Contas a Receber (R$): " + moneyText(chosen.number("VALTITCZ")));
}

static void tellOfDifference(const QString& customer, const QString& reference, double inReceivables) {
    tellAfterwards(
        "O COMPROMISSO TINHA NO CONTAS A RECEBER OUTRO VALOR QUE NO PEDIDO, E A DIFERENÇA CONTINUA NELE.\r\n"
        "Se ela não é de outro pedido, nem foi combinada com o cliente, acerte-o.\r\nCliente: " +
        customer + "\r\nReferência: " + reference +
        "\r\nValor no Contas a Receber (R$): " + moneyText(inReceivables));
}

// The title is worth what the order costs now. If it was split, its other part would stay owed: as far as
// that isn't certain, the user is told only where there is such a title.
static void tellOfPart(const StoredOrder& order, const QString& reference, double value, bool isCertain) {
    const QString& customer = order.campCODCLIPED;
    QStringList parts;
    const auto title = cursorByKey(commitments);
    for (bool found = title->seek(customer); found && title->text("CLIFORCOM") == customer;
         found = title->next())
        if (title->text("SITUACOM") == "A" && title->number("VALTITCZ") == value && isOfThisCompany(*title) &&
            !isInstalmentOf(order, title->text("REFECOM")))
            parts << title->text("REFECOM");
    if (isCertain || !parts.isEmpty())
        tellAfterwards(
            "O COMPROMISSO TEM O NOVO VALOR DO PEDIDO.\r\n"
            "Se ele foi dividido no Contas a Receber, a outra parte continua em aberto: acerte-a.\r\nCliente: " +
            customer + "\r\nReferência: " + reference + "\r\nOutra parte (R$): " + moneyText(value) +
            (parts.isEmpty() ? "" : "\r\nPode ser: " + parts.join(", ")));
}

bool leaveToOthers(const QString& customer, const TKTBFATURA& former, double rest) {
    const QString& reference = former.PAR_REFEPAR;
    TmanCONTACOM title;
    if (!seekByKey(commitments, {customer, reference}) || !title.CONTACOM_PREPVAR(fmALTERACAO, "R"))
        return false;
    for (const auto& [ofTitle, ofInstalment] : kAmounts)
        title.*ofTitle = qMax(0.0, cents(title.*ofTitle - former.*ofInstalment));
    markWithheld(title);
    title.ESPECIECOM = title.SERIECOM = title.NUMNOTACOM = {};
    title.NUMNFECOM = 0;
    title.campVALABACZ = qMin(title.campVALABACZ, rest);
    takeValue(title, rest);
    tellOfDifference(customer, reference, rest);
    return title.CONTACOM_ATUALIZA1PARTE() && GRAVAFLAG(commitments, flg02ORIGEMCOM, "C") &&
           noteOthers(commitments);
}

bool takesOverTitle(const TmanFATURPED& order, const StoredOrder* former) {
    const QString& typed = order.campPREREFEPED;
    return !typed.isEmpty() && isNewlyNamed(order, former) && isOwed(order) &&
           Advance(order, former).isFree(typed);
}

bool TitleWriter::takeChosenTitle() {
    const QString &customer = m_order.campCODCLIPED, &typed = m_order.campPREREFEPED;
    if (!takesOverTitle(m_order, m_former)) return true;
    TKTBFATURA whole;
    whole.PAR_REFEPAR = typed;
    for (const TKTBFATURA& each : m_order.KTBFATURA) whole.PAR_VALLIQPAR += owedOf(each);
    // Nobody misses the taxes that he withholds from services.
    const FoundTitle chosen = findTitle(customer, typed);
    const double value = chosen.record->number("VALTITCZ");
    const QDate due = chosen.record->date("VECTOCOM");
    if (value > cents(grossValueOf(m_order.KTBFATURA)))
        tellOfOtherValue(customer, value, whole);
    else if (due.isValid() && due < m_order.campDATAPED)
        tellOfOverdue(*chosen.record);
    const auto hasReference = [&](const TKTBFATURA& each) { return each.PAR_REFEPAR == typed; };
    if (std::ranges::any_of(m_order.KTBFATURA, hasReference)) return true;
    if (!seekByKey(commitments, {customer, typed}) ||
        !m_chosen.emplace().CONTACOM_PREPVAR(fmALTERACAO, "R") ||
        !EXCLUSAO_PARCELASdoCONTAS(customer, {typed}))
        return false;
    passOnRebate(m_order, m_chosen->campVALABACZ);
    return true;
}

bool TitleWriter::prepare() {
    const auto isSame = [](const TKTBFATURA& now, const TKTBFATURA& before) {
        return now.PAR_REFEPAR == before.PAR_REFEPAR && owedOf(now) == owedOf(before);
    };
    const bool isSameCustomer = m_former && m_former->campCODCLIPED == m_order.campCODCLIPED;
    auto moved = std::exchange(m_order.asJoined, nullptr);  // before the titles that it has no longer went
    if (!moved && isSameCustomer) moved = joinedDebtsOf(*m_former);
    if (moved && moved->areJoined) {
        m_joined =
            std::ranges::equal(m_order.KTBFATURA, m_former->KTBFATURA, isSame) ? Joined::Stay : Joined::Part;
        m_moved = *moved;
        if (m_joined == Joined::Part && m_moved.elsewhere != 0)
            tellOfPart(m_order, titlesOf(*m_former).join(", "), m_moved.elsewhere, true);
    }
    if (isSameCustomer) m_lostAdvance = cents(takenFromAdvance(*m_former) - takenFromAdvance(m_order));
    return m_taxes.LE_DADOSFISCAIS() && takeChosenTitle();
}

const TKTBFATURA* TitleWriter::formerOf(const QString& reference) const {
    if (reference.isEmpty() || !m_former || m_former->campCODCLIPED != m_order.campCODCLIPED) return nullptr;
    const auto found = std::ranges::find(m_former->KTBFATURA, reference, &TKTBFATURA::PAR_REFEPAR);
    return found == m_former->KTBFATURA.end() ? nullptr : &*found;
}

void TitleWriter::takeCodes(TmanCONTACOM& title, bool isOwn) const {
    for (const auto& [ofTitle, ofOrder, column] : kCodes)
        if (!isOwn || follows(title.*ofTitle, codeOf(*m_former, ofOrder), codeOf(m_order, ofOrder)))
            title.*ofTitle = codeOf(m_order, ofOrder);
}

void TitleWriter::tellOfGone() const {
    if (m_joined != Joined::None) return;
    TKTBFATURA gone;
    QStringList references;
    for (const TKTBFATURA& each : m_order.KTBFATURA) {
        if (!formerOf(each.PAR_REFEPAR) || findTitle(m_order.campCODCLIPED, each.PAR_REFEPAR)) continue;
        references << each.PAR_REFEPAR;
        gone.PAR_VALLIQPAR += owedOf(each);
    }
    gone.PAR_REFEPAR = references.join(", ");
    if (references.isEmpty()) return;
    const QString& customer = m_order.campCODCLIPED;
    tellOfOtherValue(customer, 0, gone, namesOfOpenTitlesFrom(owedOf(gone), customer, references));
}

// Receivables have joined what was open of it with this title: now the order charges that itself.
bool TitleWriter::hasAdvance(const TmanCONTACOM& title, const TKTBFATURA& former) const {
    return m_lostAdvance > 0 && cents(title.campVALTITCZ - owedOf(former)) == m_lostAdvance;
}

// Receivables have split it, or joined it with another order's: that stays.
double TitleWriter::differenceOf(const TmanCONTACOM& title, const TKTBFATURA& former,
                                 const TKTBFATURA& now) const {
    const double difference = m_joined == Joined::Part ? m_moved.ofOthers.value(former.PAR_REFEPAR)
                                                       : cents(title.campVALTITCZ - owedOf(former));
    if (difference == 0 || hasAdvance(title, former)) return 0;
    if (title.campVALTITCZ == owedOf(now)) {
        // Where the price has changed, too, receivables may only have been the first to know.
        const bool isSplit = difference < 0 && m_order.campVALLIQPED == m_former->campVALLIQPED;
        tellOfPart(m_order, former.PAR_REFEPAR, -difference, isSplit);
        return 0;
    }
    if (owedOf(now) + difference <= 0) {
        tellOfOtherValue(m_order.campCODCLIPED, title.campVALTITCZ, now);
        return 0;
    }
    tellOfDifference(m_order.campCODCLIPED, former.PAR_REFEPAR, owedOf(now) + difference);
    return difference;
}

bool TitleWriter::takeAmount(TmanCONTACOM& title, const TKTBFATURA& instalment,
                             const TKTBFATURA* former) const {
    if (m_order.campTOTPARCPED <= 1) title.campVALCONTCOM = soldTotalOf(m_order);
    if (former && owedOf(*former) == owedOf(instalment) && instalment.PAR_VALABAPAR == 0 &&
        m_joined != Joined::Part && !hasAdvance(title, *former))
        return true;
    title.campVALABACZ = cents(title.campVALABACZ + instalment.PAR_VALABAPAR);
    takeValue(title, cents(owedOf(instalment) + (former ? differenceOf(title, *former, instalment) : 0)));
    return title.campVALABACZ <= title.campVALTITCZ ||
           refuse(
               "O ABATIMENTO DO COMPROMISSO É MAIOR QUE O SEU NOVO VALOR. CORRIJA-O PRIMEIRO NO CONTAS A RECEBER.\r\nReferência: " +
               (former ? title.REFECOM : m_order.campPREREFEPED));
}

// With what it cost then.
bool TitleWriter::wasPaidBefore(const TKTBFATURA& instalment) const {
    if (!m_former) return false;
    const auto& now = m_order.KTBFATURA;
    const auto place = std::ranges::find(now, instalment.PAR_REFEPAR, &TKTBFATURA::PAR_REFEPAR) - now.begin();
    const TKTBFATURA before = m_former->KTBFATURA.value(place);
    return before.PAR_REFEPAR.isEmpty() ? before.PAR_VALADIPAR != 0
                                        : findTitle(m_order.campCODCLIPED, before.PAR_REFEPAR).isSettled();
}

void TitleWriter::takeDueDate(TmanCONTACOM& title, const TKTBFATURA& instalment,
                              const TKTBFATURA* former) const {
    if (!former || former->PAR_VECTOPAR != instalment.PAR_VECTOPAR)
        title.campVECTOCOM = title.campPRELIQCOM = instalment.PAR_VECTOPAR;
    title.campVECTOCOM = notBeforeIssue(title.campVECTOCOM, m_order);
    title.campPRELIQCOM = notBeforeIssue(title.campPRELIQCOM, m_order);
}

// One that is there already keeps what the order does not know, such as its bank slip.
bool TitleWriter::write(const TKTBFATURA& instalment) const {
    const QString &customer = m_order.campCODCLIPED, &reference = instalment.PAR_REFEPAR;
    const FoundTitle present = findTitle(customer, reference);
    if (present && !present.isOpen()) return m_order.campSITUAPED != "S" || noteInTitle(m_order, present);
    if (isJoined(instalment)) return true;

    TmanCONTACOM title;
    if (!present) title.ORIGEMCOM = "F";
    // One that was typed in receivables may have been booked there. Now it is booked with the order.
    if (present && (!LGER_CONTBLOG_EXCLUSAO(lanCOMPROMISSO_COMPETENCIA, *present.record, msgSEM_MENSAGEM) ||
                    !seekByKey(commitments, {customer, reference})))
        return false;
    if (!title.CONTACOM_PREPVAR(present ? fmALTERACAO : fmINCLUSAO, "R")) return false;
    if (!present && m_chosen) {
        title.JUROSTIT = m_chosen->JUROSTIT;
        title.KTBHISTdoCOMPROMISSO = m_chosen->KTBHISTdoCOMPROMISSO;
        title.KTBHISTdaCOBRANCA = m_chosen->KTBHISTdaCOBRANCA;
        title.omanCONTARFI = m_chosen->omanCONTARFI;
    }
    title.CLIFORCOM = customer;
    title.REFECOM = reference;
    const TKTBFATURA* former = present ? formerOf(reference) : nullptr;
    const auto asText = [](const QStringList& lines) { return ARRAYtoSTRING(lines, {}).trimmed(); };
    const QString history = asText(title.KTBHISTdoCOMPROMISSO);
    if (history.isEmpty() ||
        (former && follows(history, asText(historyOf(*m_former)), asText(historyOf(m_order)))))
        title.KTBHISTdoCOMPROMISSO = historyOf(m_order);
    title.ISINDNFeSCOM = m_order.campCONTEUDPED == "S";
    const QString account = title.CODCCCCOM;
    takeCodes(title, former != nullptr);
    // Whoever has a slip when the note is issued pays where it says, and stays late with it. So does he when
    // the order has only left an account that was closed since.
    const bool isAsOnSlip =
        former && owedOf(*former) == owedOf(instalment) && former->PAR_VECTOPAR == instalment.PAR_VECTOPAR;
    const bool keepsSlip = former && hasSlip(*present.record) &&
                           (m_order.campSITUAPED == "S" || (isAsOnSlip && isClosedAccount(account)));
    if (keepsSlip || (present && hasAccountForGood(*present.record))) title.CODCCCCOM = account;
    takeWithholdings(title, m_order, instalment, m_taxes);
    if (!keepsSlip) takeDueDate(title, instalment, former);
    // Nobody is late with what is added to a paid instalment.
    if (!present && wasPaidBefore(instalment))
        title.campVECTOCOM = title.campPRELIQCOM = qMax(title.campVECTOCOM, znGERAL.DATADIA);
    return takeAmount(title, instalment, former) && title.CONTACOM_ATUALIZA1PARTE() &&
           noteInTitle(m_order, findTitle(customer, reference)) && noteAdvance(m_order, commitments) &&
           noteRebate(commitments, false);
}

bool correctReceivables(const StoredOrder& order, const StoredOrder& former) {
    if (!znGERAL.IS_I_CONTAS) return true;
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    return tables && lockCustomersAndProducts({order.campCODCLIPED}, {}) &&
           forEachReceivable(order, [&](Table& title) {
               if (!LOCK_REG(title)) return false;
               for (const auto& [ofTitle, ofOrder, column] : kCodes) {
                   const QString now = codeOf(order, ofOrder);
                   const bool isAccount = ofTitle == &TmanCONTACOM::CODCCCCOM;
                   if (!follows(title.text(column), codeOf(former, ofOrder), now) ||
                       (isAccount && hasAccountForGood(title)))
                       continue;
                   title.set(column, now);
                   if (isAccount) title.set("BANCOCOM", PESQUISA_CODIGOdoBANCO(now));
               }
               title.post();
               return true;
           });
}
