#include "reports_commercial/consigned/goods_at_customers.h"

#include <QScopedValueRollback>

#include "fiscal_books/books/month_book.h"
#include "framework/reports/amount_columns.h"
#include "framework/state/state.h"
#include "framework/tables/table_groups.h"
#include "framework/text/numbers.h"
#include "orders/order_scan.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_stages.h"
#include "orders/saving/booked_notes.h"
#include "orders/usual_ranges.h"

static ReportDescription withTables(ReportDescription description) {
    description.tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &CONTACLI.table << &ESTOQMAT.table;
    description.ending = krREGISTRO_DISPONIVEL;
    return description;
}

GoodsAtCustomers::GoodsAtCustomers(ReportDescription description, const GoodsTerms& terms, Detail detail)
    : Report(withTables(std::move(description))),
      m_detail(detail),
      m_terms(terms),
      m_period(dates(rangeOfIssueDays("Data emissão"))),
      m_customers(codes(rangeOfCustomers("CODCLIPED"), CONTACLI)),
      m_products(codes(rangeOfProducts("CODMATPEM"), ESTOQMAT)),
      CHKLISTASOCOMSALDO(option("CHKLISTASOCOMSALDO", "Lista somente os produtos com saldo no cliente ?")) {
    if (detail == Summary)
        remembered(CHKLISTASOCOMSALDO, "RELCONSIGNADOS", terms.onlyWithBalanceKey);
    else
        leaveOut(CHKLISTASOCOMSALDO);
}

// Gathering

// Who settles what he has sold may get new goods with the same note: each item has its own CFOP. The note is counted
// under the first reason that leaves it out.
void GoodsAtCustomers::take(const Table& note) {
    const QString customer = note.text("CODCLIPED"), mainCfop = note.text("CODFISPED1");
    if (!m_customers.contains(customer) || !OrderStage::of(note).isIssuedNote()) return;
    const bool exists = CONTACLI.seek({customer});
    bool isOurs = m_terms.movementOf(mainCfop) >= 0;
    forEachItem(note.integer("NUMEROPED"), "M", [&](const Table& item) {
        const QString cfop = cfopOf(note, item);
        const int kind = m_terms.movementOf(cfop);
        if (kind < 0) return;
        isOurs = true;
        if (!exists || !m_products.contains(item.text("CODMATPEM"))) return;
        m_movements[{customer, item.text("CODMATPEM")}].append(
            {note.date("DATCONTPED"), note.integer("NUMNFPED"), note.integer("NUMEROPED"), cfop, kind,
             item.number("QTDITEPEM"), item.number("VALITEPEM"), soldValueOf(item)});
    });
    if (!isOurs)
        ++m_notes.ofOtherBusiness;
    else if (exists)
        ++m_notes.considered;
}

// Shops return goods with notes of their own, which only the books have. These keep a year.
void GoodsAtCustomers::takeNotesOfCustomers() {
    if (!znGERAL.keepsBooks() || m_movements.empty()) return;
    std::map<CustomerAndProduct, QString> codes;  // by the document of the customer
    for (const auto& [key, movements] : m_movements)
        codes.try_emplace({documentOfCustomer(key.first), key.second}, key.first);
    const QScopedValueRollback message(KMENS_GERAL);
    DocumentsOfCompany own;
    const auto takeNote = [&](const Cursor& document) {
        const QDate day = document.date("DATCONTDOC");
        if (!isOfSupplier(document) || document.text("SITUADOC") != "S" || !m_period.contains(day) ||
            !own.has(document))
            return;
        const QString party = partyOfDocument(document);
        const auto first = codes.lower_bound({party, {}});
        if (first == codes.end() || first->first.first != party) return;
        ReferencedNote note = bookedNote(document);
        forgetOtherUnits(note.goods);
        for (const auto& line : std::as_const(note.goods)) {
            const auto owner = codes.find({party, line.PEM_CODMATPEM});
            const int kind = m_terms.movementOf(line.PEM_CODFISPEM);
            if (owner == codes.end() || kind != m_terms.movements - 1) continue;
            const double value = FLOAT_ROUND(line.PEM_VALITEPEM - line.PEM_VALDCOMPEM, 2);
            m_movements[{owner->second, line.PEM_CODMATPEM}].append(
                {day, document.integer("NUMNOTADOC"), 0, line.PEM_CODFISPEM, kind, line.PEM_QTDITEPEM,
                 line.PEM_VALITEPEM, value});
        }
    };
    forEachBookSince(qMax(m_period.from, znGERAL.DATADIA.addMonths(-11)), [&] {
        const auto document = DMLIVROS.TBLIVRODOC.newCursor();
        for (bool more = document->first(); more; more = document->next()) takeNote(*document);
        return true;
    });
}

// What is let off when goods are billed is no balance: they leave it with the discount of their remittance.
// Who copied that has it in their price.
void GoodsAtCustomers::valueSales(QList<Movement>& movements) const {
    double price = 0, value = 0;
    for (const Movement& each : movements)
        if (each.kind == 0) price += each.price, value += each.value;
    const int returned = m_terms.movements - 1;
    for (Movement& sale : movements) {
        if (price == 0 || sale.kind == 0 || sale.kind == returned) continue;
        const bool isCopied = std::ranges::any_of(movements, [&](const Movement& sent) {
            return sent.kind == 0 && std::abs(sent.value / sent.quantity - sale.price / sale.quantity) < 0.01;
        });
        sale.value = isCopied ? sale.price : FLOAT_ROUND(sale.price * value / price, 2);
    }
}

// Quantity and value for each kind of movement, and then for the balance.
QList<double> GoodsAtCustomers::amountsOf(const Movement& movement) const {
    QList<double> amounts(balancePlace(), 0.0);
    amounts[2 * movement.kind] = movement.quantity;
    amounts[2 * movement.kind + 1] = movement.value;
    const int sign = movement.kind == 0 ? 1 : -1;
    return amounts << sign * movement.quantity << sign * movement.value;
}

// Printing

int GoodsAtCustomers::widthOfLabels() const {
    return m_detail == Summary ? 45 : 37 - m_terms.quantityGap;
}

void GoodsAtCustomers::printPair(double quantity, double value) {
    // What is left of a hose or a sack is no whole number.
    const bool isWhole = FLOAT_ROUND(quantity, 2) == FLOAT_ROUND(quantity, 0);
    const bool hasRoom = quantity > -1000 && quantity < 10'000;
    oPRINT.COLUNA(m_terms.quantityGap, quantity, isWhole || !hasRoom ? "@E 999,999" : "@E 9999.99")
        .COLUNA(m_terms.valueGap, value, kMoneyPicture);
}

void GoodsAtCustomers::printTotals(int lines, const QString& label, const Totals& totals) {
    oPRINT.LINHA(lines).COLUNA(0, label.rightJustified(widthOfLabels()));
    for (int place = 0; place <= balancePlace(); place += 2) printPair(totals[place], totals[place + 1]);
}

void GoodsAtCustomers::printCustomer(const QString& code) {
    const QString name = CONTACLI.PESQNOME(code);
    const Table& customer = CONTACLI.table;
    const QString address =
        customer.text("ENDERECLI") + "/" + customer.text("CIDADECLI") + "/" + customer.text("ESTADOCLI");
    oPRINT.EMITE_TB_SEM_AJUSTE(2, oPRINT.COLESQ,
                               oPRINT.PREPARA_MATRIZparaIMPRESSAO("Cliente", name + " - " + address));
    if (m_detail == Summary) oPRINT.LINHA(1);
}

void GoodsAtCustomers::printMovement(const Movement& movement, const Totals& upToHere) {
    oPRINT.LINHA(1)
        .COLUNA(0, movement.day)
        .COLUNA(2, movement.note, "9999999")
        .COLUNA(2, movement.order, "9999999")
        .COLUNA(2, movement.cfop, widthOfLabels() - 30);
    for (int kind = 0; kind < m_terms.movements; ++kind) {
        if (kind == movement.kind)
            printPair(movement.quantity, movement.value);
        else
            oPRINT.COLUNA(m_terms.quantityGap, "    ---").COLUNA(m_terms.valueGap, "           ---");
    }
    printPair(upToHere[balancePlace()], upToHere[balancePlace() + 1]);
}

void GoodsAtCustomers::printProduct(const CustomerAndProduct& key, QList<Movement> movements,
                                    GroupBreaks& byCustomer) {
    const auto& [customer, product] = key;
    valueSales(movements);
    Totals totals;
    for (const Movement& movement : movements) totals.add(amountsOf(movement));
    if (CHKLISTASOCOMSALDO.isChecked() && FLOAT_ROUND(totals[balancePlace()], 4) == 0) return;

    const bool isNew = byCustomer.enter({customer});
    oPRINT.MANTEM_JUNTAS((m_detail == Summary ? 1 : 4) + (isNew ? 4 : 0));
    if (isNew) printCustomer(customer);
    for (const Movement& movement : movements) byCustomer.add(amountsOf(movement));
    if (m_detail == Summary)
        return printTotals(1, SIS_LEFTF(ESTOQMAT.PESQNOME(product), widthOfLabels()), totals);

    oPRINT.LINHA(2).COLUNA(0, "Produto: " + ESTOQMAT.PESQNOME(product)).LINHA(1);
    std::ranges::stable_sort(movements, {}, &Movement::day);
    Totals upToHere;
    for (const Movement& movement : movements) {
        upToHere.add(amountsOf(movement));
        printMovement(movement, upToHere);
    }
    printTotals(2, "Total do produto " + SIS_LEFTF(product + ":", 15), totals);
}

void GoodsAtCustomers::list() {
    showSelection(m_detail == Summary ? "Ordem: Código do cliente/Codigo do produto"
                                      : "Ordem: Código do cliente/Codigo do produto/Data emissão",
                  m_period, m_customers, m_products);
    OrdersOfPeriod notes(m_period.from, within("DATCONTPED", m_period), {within("CODCLIPED", m_customers)});
    if (!forEach(notes, [this](const Table& note) { take(note); })) return;
    takeNotesOfCustomers();
    const int issued = notes.all(&OrderStage::isIssuedNote);
    m_notes.notIssued = notes.all() - issued;
    m_notes.notSelected = issued - m_notes.ofOtherBusiness - m_notes.considered;
    GroupBreaks byCustomer({[this](const QString& customer, const Totals& totals) {
        printTotals(2, "Total do cliente " + SIS_LEFTF(customer + ":", 11), totals);
    }});
    if (!forEach(m_movements,
                 [&](const auto& entry) { printProduct(entry.first, entry.second, byCustomer); }))
        return;
    end(byCustomer);
    if (oPRINT.ISJAfezCABECALHO) printTotals(2, "Total Geral:", byCustomer.total());
}
