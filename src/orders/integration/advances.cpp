#include "orders/integration/advances.h"

#include "finance/commitments/commitment_tables.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/tables/upkeep/history_cleanup.h"
#include "framework/ui/messages.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/quote_link.h"
#include "orders/record/order_stages.h"
#include "orders/saving/proposals.h"

namespace {

// The services of a quote have an order of their own, and a reference made from the quote's.
QString referenceOfAdvance(const QString& typed, const QString& origin, int quote) {
    if (origin != "C" || !typed.endsWith("-S")) return typed;
    for (Table* quotes : {&DMFATURA.TBFATURCTV, &DMFATURA.TBFATURHCT}) {
        const OpenTables opened(*quotes);
        if (!opened) continue;
        const auto record = cursorByKey(*quotes);
        if (record->seek(quote) && referenceOfServices(record->text("PREREFECTV")) == typed)
            return record->text("PREREFECTV");
    }
    return typed;
}

QString referenceOfAdvance(const Cursor& order) {
    return referenceOfAdvance(order.text("PREREFEPED"), order.text("ORIGEMPED"), order.integer("NUMCOTPED"));
}

// "A" is the whole of "A-01". A longer name is cut in its titles, which note it.
QString wholeOf(const QString& customer, const QString& reference) {
    const FoundTitle title = findTitle(customer, reference);
    const QString noted = title ? ABREFLAG(*title.record, flg13a27ADIANTAMENTO) : QString();
    if (!noted.isEmpty() && noted != "*" && noted != reference) return noted;
    const QString whole = reference.chopped(qMin(reference.size(), 3));
    return reference == partOfTyped(whole, reference.right(2).toInt()) ? whole : QString();
}

// Beside what the order takes over or has itself, something was paid, or is still to be.
bool hasPartsBeside(const std::vector<FoundTitle>& titles, const QString& advance, const StoredOrder& order,
                    const StoredOrder* former) {
    const bool isNew = isNewlyNamed(order, former);
    QStringList taken{advance};
    for (int instalment = 1; instalment <= order.campTOTPARCPED; ++instalment)
        taken << PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(order, instalment);
    return std::ranges::any_of(titles, [&](const FoundTitle& title) {
        if (isNew && title.isOpen()) return !taken.contains(title.reference());
        if (isNew) return title.isSettled() || title.isSuspended;
        return (title.isSettled() || title.wasTakenBack()) && !isInstalmentOf(*former, title.reference());
    });
}

// Beside that which the order bills itself.
bool isOfQuoteToBill(const QString& reference, const StoredOrder& order) {
    if (!DMFATURA.TBFATURCTV.isOpen()) return false;
    const auto quote = cursorByKey(DMFATURA.TBFATURCTV);
    quote->setFilter("SITUACTV $ 'AP' AND CODCLICTV = " + Cursor::quoted(order.campCODCLIPED) +
                     " AND PREREFECTV = " + Cursor::quoted(reference));
    const auto isBilledHere = [&] {
        return order.campORIGEMPED == "C" && quote->integer("NUMCOTCTV") == order.campNUMCOTPED;
    };
    return quote->first() && (!isBilledHere() || quote->next());
}

bool pays(const FoundTitle& title, bool isWithOpenOnes) {
    return title.isSettled() || (isWithOpenOnes && (title.isOpen() || title.isSuspended));
}

}  // namespace

QString referenceOfAdvance(const StoredOrder& order) {
    return referenceOfAdvance(order.campPREREFEPED, order.campORIGEMPED, order.campNUMCOTPED);
}
QString referenceOfPayments(const StoredOrder& cancelled) {
    const QString typed = referenceOfAdvance(cancelled);
    return typed.isEmpty() ? nameOfNote(firstTitleOf(cancelled)) : typed;
}
QString referenceOfQuote(const StoredOrder& order) {
    const auto quote = order.campEMITENFPED == "M" ? nullptr : recordOfQuote(order.campNUMCOTPED);
    return quote && quote->text("CODCLICTV") == order.campCODCLIPED ? quote->text("PREREFECTV") : QString();
}

double takenFromAdvance(const StoredOrder& order) {
    double taken = 0;
    for (const TKTBFATURA& instalment : order.KTBFATURA) taken += instalment.PAR_VALADIPAR;
    return cents(taken);
}

QString advanceOf(const StoredOrder& order) {
    return takenFromAdvance(order) == 0 ? QString() : referenceOfAdvance(order);
}

bool isCharged(const StoredOrder& order) {
    const OpenTables tables(tablesOfTitles());
    return takenFromAdvance(order) != 0 || !titlesOf(order).isEmpty();
}

bool isNewlyNamed(const StoredOrder& order, const StoredOrder* former) {
    return !former || former->campPREREFEPED != order.campPREREFEPED ||
           former->campCODCLIPED != order.campCODCLIPED || !isCharged(*former);
}

// By others that stand.
static bool isTakenUnder(const QString& advance, const StoredOrder& order) {
    bool isTaken = false;
    forEachInstalmentOfOthers(order, [&](const Cursor& other, const Cursor& instalment) {
        isTaken |= instalment.number("PARVALOR1") != 0 && referenceOfAdvance(other) == advance;
    });
    return isTaken;
}

// What was typed in receivables belongs to a reference only as long as orders under that are paid with it.
// Whoever chooses a title from their list names it by its own name.
static bool isNotedFor(const QString& reference, const Cursor& title, const StoredOrder& order) {
    const QString noted = ABREFLAG(title, flg13a27ADIANTAMENTO);
    return noted.isEmpty() || noted == reference ||
           (noted != "*" && (title.text("REFECOM") == reference ||
                             (ABREFLAG(title, flg02ORIGEMCOM) != "F" && !isTakenUnder(noted, order))));
}

// An advance pays the goods of a quote as well as its services. "PEDIDO 2026/-01" may be another one's: only
// 12 characters of a reference are in such names.
QStringList titlesUnder(const QString& reference, const StoredOrder& order) {
    if (reference.isEmpty()) return {};
    const QString& customer = order.campCODCLIPED;
    QStringList references;
    for (const Register* place : {&CONTACOM, &CONTAHCO, &CONTASUS}) {
        if (!place->table.isOpen()) continue;
        const auto title = cursorByKey(place->table);
        for (const QString& typed : {reference, referenceOfServices(reference)}) {
            const QString stem = stemOfTyped(typed);
            for (title->seekNearest({customer, stem});
                 !title->atEnd() && title->text("CLIFORCOM") == customer; title->next()) {
                const QString name = title->text("REFECOM");
                if (!name.startsWith(stem)) break;
                const bool isNamedSo = name == typed || nameOfNote(name) == typed ||
                                       name == partOfTyped(typed, name.right(2).toInt());
                if (isNamedSo && isNotedFor(reference, *title, order)) references << name;
            }
        }
    }
    references.removeDuplicates();
    return references;
}

// The customer's other orders, as far as they concern the titles under a reference.
struct Advance::Others {
    Others(const StoredOrder& order, const QString& reference, const QStringList& titlesUnderIt);
    QSet<QString> titles;
    QList<std::pair<QString, double>>
        owed;  // the titles of those that name the reference, as billing has made them
    double taken = 0;
    QString wholeTaken;  // "A" when they have used that, and the reference is "A-01"
};

// The customer's next advance may have the name of one, or of an order's title, that has left the history of
// receivables, while the orders are still there. The last day of those; none when the titles are not all
// newer.
static QDate endOfFormerAdvance(const QString& customer, const QStringList& titles) {
    const OpenTables opened(DMCONTAS.TBCONTAINS);
    if (!opened) return {};
    TmanLIMPEZAARQINS cleanUps;
    cleanUps.LE_DADOSLIMPEZA(DMCONTAS.TBCONTAINS.rawText("LIMPCOMP"));
    const QDate cleaned = cleanUps.KHIS_DATAdaLIMPEZA;
    const bool isLater = std::ranges::all_of(titles, [&](const QString& reference) {
        const FoundTitle title = findTitle(customer, reference);
        // Another station may have deleted it since.
        return !title || title.isOfIssuedNote() || title.record->date("DATAINC") > cleaned;
    });
    return isLater ? cleaned : QDate();
}

Advance::Others::Others(const StoredOrder& order, const QString& reference,
                        const QStringList& titlesUnderIt) {
    const QString whole = wholeOf(order.campCODCLIPED, reference);
    std::optional<QDate> formerEnd;
    const auto hadFormerAdvance = [&](const Cursor& other) {
        if (!formerEnd) formerEnd = endOfFormerAdvance(order.campCODCLIPED, titlesUnderIt);
        return formerEnd->isValid() && std::max(other.date("DATAINC"), other.date("DATAALT")) <= *formerEnd;
    };
    const auto isLeftOfNote = [&](const QString& name) {
        const FoundTitle title = findTitle(order.campCODCLIPED, name);
        return title && title.isOfIssuedNote();
    };
    forEachInstalmentOfOthers(order, [&](const Cursor& other, const Cursor& instalment) {
        const QString named = referenceOfAdvance(other), title = instalment.text("REFEPAR");
        // Receivables may still be splitting its own title.
        const bool isFormer = hadFormerAdvance(other);
        if (isFormer && !isLeftOfNote(title)) return;
        const double paid = instalment.number("PARVALOR1");
        titles << title;
        if (named == reference && !title.isEmpty())
            owed.append({title, instalment.number("VALLIQPAR") - paid});
        if (paid == 0 || isFormer) return;
        // They may also have named one of its titles.
        if (named == reference || titlesUnderIt.contains(named)) taken += paid;
        if (named == whole) wholeTaken = whole;
    });
}

// Takes out titles that make up the sum together, if there are such.
static bool takeSum(double sum, std::vector<FoundTitle>& from, size_t next = 0) {
    constexpr size_t kMost = 12;  // of more it would take too long
    for (; next < qMin(from.size(), kMost); ++next) {
        const double value = from[next].charged(), rest = cents(sum - value);
        if (value == 0 || rest < 0 || (rest != 0 && !takeSum(rest, from, next + 1))) continue;
        from.erase(from.begin() + qsizetype(next));
        return true;
    }
    return false;
}

// Takes out what receivables have split off the titles of orders, or what these were paid without.
static void takeParts(const QString& customer, const QList<std::pair<QString, double>>& titlesAsMade,
                      std::vector<FoundTitle>& from) {
    if (from.empty()) return;
    // A deposit may be worth as much as them. What is open is owed in any case.
    std::ranges::sort(from, std::greater(),
                      [](const FoundTitle& title) { return std::pair(title.isOpen(), title.charged()); });
    double gone = 0, moved = 0;
    for (const auto& [reference, made] : titlesAsMade) {
        const FoundTitle title = findTitle(customer, reference);
        if (!title) {
            gone += made;
            continue;
        }
        const double value = title.record->number("VALTITCZ");  // others may have been joined with it
        for (const double part : {cents(made - value), cents(value - title.charged())})
            if (!takeSum(part, from)) moved += part;
    }
    if (moved != 0) takeSum(cents(gone + moved), from);  // some were joined first
}

Advance::Advance(const StoredOrder& order, const StoredOrder* former, const QString& reference)
    : m_customer(order.campCODCLIPED), m_cost(order.campVALLIQPED), m_all(titlesUnder(reference, order)) {
    if (m_all.isEmpty()) return;  // the customer's other orders needn't be read
    const Others others(order, reference, m_all);
    QList<std::pair<QString, double>> ownTitles;
    if (former && former->campCODCLIPED == m_customer)
        for (const TKTBFATURA& each : former->KTBFATURA)
            if (!each.PAR_REFEPAR.isEmpty()) ownTitles.append({each.PAR_REFEPAR, owedOf(each)});
    const auto isOwn = [&](const QString& title) {
        return std::ranges::count(ownTitles, title, &std::pair<QString, double>::first) != 0;
    };
    // What is left of a halved title is worth as much as the part.
    std::vector<FoundTitle> beside;
    for (const QString& name : std::as_const(m_all))
        if (FoundTitle title = findTitle(m_customer, name);
            !others.titles.contains(name) && title.isOwedHere())
            (name == reference || isOwn(name) ? m_titles : beside).push_back(std::move(title));
    takeParts(m_customer, others.owed + ownTitles, beside);
    std::ranges::move(beside, std::back_inserter(m_titles));
    std::erase_if(m_titles, [](const FoundTitle& title) { return title.isOfIssuedNote(); });
    for (const auto& [title, value] : others.owed) m_all << title;
    m_usedByOthers = others.taken;
    const auto isOpenBeside = [&](const FoundTitle& title) {
        return title.isOpen() && !isOwn(title.reference());
    };
    // A payment was taken back after it had paid orders, or the advance was agreed on in several titles, or
    // for a quote that typed orders deliver or that is still to be billed.
    m_isAgreedOn = (former && former->campCODCLIPED == m_customer && advanceOf(*former) == reference) ||
                   others.taken != 0 || !others.wholeTaken.isEmpty() ||
                   (order.campORIGEMPED != "C" && referenceOfQuote(order) == reference) ||
                   hasPartsBeside(m_titles, reference, order, former) ||
                   (std::ranges::any_of(m_titles, isOpenBeside) && isOfQuoteToBill(reference, order));
    if (!others.wholeTaken.isEmpty()) m_whole.reset(new Advance(order, former, others.wholeTaken));
}

Advance::Advance(const StoredOrder& order, const StoredOrder* former)
    : Advance(order, former, referenceOfAdvance(order)) {}

Advance::Advance(const TmanFATURPED& order) : Advance(order, order.asLoaded.get()) {
    m_usedByOthers += order.takenBeside;
}

QList<int> ordersBesideUnderAdvance(const StoredOrder& order) {
    QList<int> numbers;
    const QString advance = referenceOfAdvance(order);
    forEachOtherOrder(order, [&](const Cursor& other) {
        if (referenceOfAdvance(other) != advance) return;
        const OrderStage stage = OrderStage::of(other);
        const bool wasRefused = !other.isEmpty("PROTNFEPED");
        const bool wasSent =
            stage.SITUAPED != "N" || (stage.hasReceipt && !wasRefused) || stage.GRANFEPED == "S";
        if (!wasSent) numbers << other.integer("NUMEROPED");
    });
    return numbers;
}

static StoredOrder nextOrderOf(const QString& customer) {
    StoredOrder next;
    next.campCODCLIPED = customer;
    return next;
}

Advance::Advance(const QString& customer, const QString& reference)
    : Advance(nextOrderOf(customer), nullptr, reference) {}

bool Advance::isFree(const QString& reference) const {
    return !m_isAgreedOn && std::ranges::any_of(m_titles, [&](const FoundTitle& title) {
        return title.isOpen() && title.reference() == reference;
    });
}

bool Advance::exists() const {
    return std::ranges::any_of(m_titles, [&](const FoundTitle& title) { return pays(title, m_isAgreedOn); });
}

double Advance::left(const QStringList& own, bool isWithOpenOnes) const {
    double sum = 0;
    for (const FoundTitle& title : m_titles) {
        // Instalments of a former order may be among them.
        if (!pays(title, isWithOpenOnes) || own.contains(title.reference()) || title.wasGivenAway()) continue;
        const double value = title.value();
        if (value == 0) return m_cost;  // stands for all that the order costs
        sum += value;
    }
    const double left = qMax(0.0, cents(sum - m_usedByOthers));
    return m_whole ? qMin(left, m_whole->left(own, isWithOpenOnes)) : left;
}

Advance::BesideOrders Advance::openBesideOrders() const {
    BesideOrders found;
    double open = 0, received = 0;
    for (const FoundTitle& title : m_titles) {
        if (title.isOpen()) found.titles << title.reference();
        if (title.isOpen() || title.isSettled()) (title.isOpen() ? open : received) += title.value();
    }
    found.value = cents(open - qMax(0.0, m_usedByOthers - received));
    return found.value > 0 ? found : BesideOrders();
}

QStringList Advance::openTitles() const {
    QStringList open = m_all;
    open.removeDuplicates();
    open.removeIf([&](const QString& reference) {
        const FoundTitle title = findTitle(m_customer, reference);
        return !title.isOpen() || !isOfThisCompany(*title.record);
    });
    return open;
}

QStringList reopenedTitlesOf(const StoredOrder& order) {
    if (takenFromAdvance(order) == 0) return {};
    const Advance advance(order, &order);
    if (advance.m_usedByOthers != 0) return {};  // it may be any one's, and is owed by itself
    QStringList references;
    for (const FoundTitle& title : advance.m_titles)
        if (title.wasTakenBack() && title.isOfBilling() && !isInstalmentOf(order, title.reference()))
            references << title.reference();
    return references;
}

// And nobody has taken it out.
static bool isStillWithoutReference(const TmanFATURPED& order) {
    const auto& stored = order.asLoaded;
    return stored && stored->campPREREFEPED.isEmpty() && order.campPREREFEPED.isEmpty() &&
           !wasTyped(stored->campINFORMADOS, Proposed::Advance);
}

void takeAdvanceOfQuote(TmanFATURPED& order) {
    if (!znGERAL.IS_I_CONTAS || order.campORIGEMPED == "C") return;
    const QString now = referenceOfQuote(order),
                  former = order.asLoaded ? referenceOfQuote(*order.asLoaded) : QString();
    QString& reference = order.campPREREFEPED;
    // It may have been paid since the order was saved.
    const bool isProposed = now != former ? reference.isEmpty() || reference == former
                                          : !now.isEmpty() && isStillWithoutReference(order);
    if (!isProposed) return;
    reference = now;
    if (!Advance(order).exists()) reference.clear();
}

static void tellOfFreeAdvance(const QString& payer, const QString& reference, const Advance& advance) {
    const double left = advance.received();
    if (left == 0) {
        if (const Advance::BesideOrders open = advance.openBesideOrders(); open.value != 0)
            tellAfterwards(
                "O CLIENTE AINDA DEVE O ADIANTAMENTO, QUE OS PEDIDOS NÃO DESCONTAM POR INTEIRO.\r\n"
                "O que sobra fica para o próximo pedido com a referência. Se não houver outro, tire-o do Contas a Receber.\r\nCliente: " +
                payer + "\r\nCompromissos em aberto: " + open.titles.join(", ") +
                "\r\nSobra (R$): " + moneyText(open.value));
        return;
    }
    const QString amount =
        "Cliente: " + payer + "\r\nAdiantamento: " + reference + "\r\nSaldo (R$): " + moneyText(left);
    // The titles of issued notes stay as they are on paper, and others if the clerk wants it for their slips.
    const QStringList openTitles = advance.openTitles();
    if (openTitles.isEmpty())
        tellAfterwards(
            "O ADIANTAMENTO DO CLIENTE TEM SALDO.\r\n"
            "O saldo paga o próximo pedido com a referência. Se não houver outro, acerte-o com o cliente.\r\n" +
            amount);
    else
        tellAfterwards(
            "O ADIANTAMENTO DO CLIENTE TEM SALDO, E ELE AINDA DEVE COMPROMISSOS COM A MESMA REFERÊNCIA.\r\n"
            "O saldo paga o próximo pedido com ela, e o que já espera, quando for alterado. Não paga notas emitidas.\r\n"
            "Se deve pagar uma delas, baixe o compromisso no Contas a Receber e diminua lá o adiantamento no mesmo valor, ou exclua-o se nada sobra. Senão o próximo pedido o desconta outra vez.\r\n" +
            amount + "\r\nCompromissos em aberto: " + openTitles.join(", "));
}

void tellOfFreeAdvance(const QString& payer, const QString& reference) {
    if (!znGERAL.IS_I_CONTAS || reference.isEmpty()) return;
    const OpenTables tables(tablesOfOrderChanges());
    if (tables) tellOfFreeAdvance(payer, reference, Advance(payer, reference));
}

void tellOfAdvanceBesideDebt(const StoredOrder& note) {
    const QString &customer = note.campCODCLIPED, reference = referenceOfAdvance(note);
    if (!znGERAL.IS_I_CONTAS || reference.isEmpty() || !isOwed(note)) return;
    const Advance advance(customer, reference);
    // A quote goes on counting on what was agreed in advance. Beside a note that deducts nothing there may be
    // other debts.
    const QStringList open = note.campNUMCOTPED == 0 ? advance.openBesideOrders().titles : QStringList();
    const auto isAdvance = [&](const QString& title) {
        return takenFromAdvance(note) != 0 || findTitle(customer, title).wasTakenBack();
    };
    const auto costsMore = [](const TKTBFATURA& each) { return owedOf(each) != 0; };
    const auto isOfAnother = [&](const QString& title) { return titlesOfOthers(note).contains(title); };
    if (std::ranges::any_of(open, isAdvance) ||
        (advance.received() != 0 && (std::ranges::any_of(note.KTBFATURA, costsMore) ||
                                     std::ranges::any_of(advance.openTitles(), isOfAnother))))
        tellOfFreeAdvance(customer, reference, advance);
}

double leftOfAdvance(const QString& payer, const QString& reference) {
    if (!znGERAL.IS_I_CONTAS || reference.isEmpty()) return 0;
    const OpenTables tables(tablesOfOrderChanges());
    return tables ? Advance(payer, reference).received() : 0;
}

void tellWhoseAdvanceItIs(const QString& payer, const QString& reference, const QString& customer) {
    if (payer == customer) return;
    if (const double left = leftOfAdvance(payer, reference); left != 0)
        tellAfterwards(
            "O ADIANTAMENTO CONTINUA DO CLIENTE QUE O PAGOU, E NÃO É DESCONTADO DO NOVO CLIENTE.\r\n"
            "Se ele vale para os dois, acerte-o em contas a receber.\r\nCliente: " +
            payer + "\r\nAdiantamento: " + reference + "\r\nSaldo (R$): " + moneyText(left) +
            "\r\nNovo cliente: " + customer);
}
