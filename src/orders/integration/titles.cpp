#include "orders/integration/titles.h"

#include <QRegularExpression>

#include "billing_tables/billing_parameters.h"
#include "finance/commitments/commitment_deletion.h"
#include "finance/commitments/commitment_tables.h"
#include "fiscal_books/document_models.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "orders/calculation/amounts.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "platform/tables/steady_records.h"

using TznOBRVCL::INTtoSTR_ZEROS;

static constexpr int kWidthOfReference = 15, kWidthOfTypedStem = 12;

bool isOwed(const StoredOrder& order) {
    return order.campMATBASFATP == "+" && order.campTIPONFPED != "E" && order.campSITUAPED != "D" &&
           order.campVALLIQPED != 0;
}

double soldTotalOf(const StoredOrder& order) {
    const bool isAllSold = order.valueOfBilledGoods() == order.valueOfGoods(),
               isImport = order.campCODFISPED1.startsWith('3');  // which has customs, too
    if (isAllSold || isImport) return order.campVALCONTPED;
    return cents(order.campVALLIQPED + order.campDESRETPED + order.VRETIRFPED + order.VRETINSPED +
                 order.VRETISSPED + order.VRETPISPED + order.VRETFINPED + order.VRETCSOPED);
}

double owedOf(const TKTBFATURA& instalment) {
    return cents(instalment.PAR_VALLIQPAR - instalment.PAR_VALADIPAR);
}

// Names

static QString positionOf(const StoredOrder& order, int instalment) {
    return INTtoSTR_ZEROS(order.campTOTPARCPED, 2) + "/" + INTtoSTR_ZEROS(instalment, 2);
}

QString stemOfTyped(const QString& typed) {
    return typed.left(kWidthOfTypedStem);
}

QString partOfTyped(const QString& typed, int number) {
    return stemOfTyped(typed) + "-" + INTtoSTR_ZEROS(number, 2);
}

QString nameOfNote(const QString& title) {
    static const QRegularExpression instalment(R"(^(.*\d{6}-?\d\d)/\d\d$)");  // and not "ALUGUEL 2026/03"
    const QRegularExpressionMatch match = instalment.match(title);
    return match.hasMatch() ? match.captured(1) : title;
}

QString referenceOfServices(const QString& typed) {
    return typed.left(10) + "-S";
}

QString PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(const StoredOrder& order, int instalment) {
    REGISTRA("PEDIDO_GERA_REFERENCIAdoCOMPROMISSO");
    const bool isSeveral = order.campTOTPARCPED > 1;
    const QString& typed = order.campPREREFEPED;
    if (!typed.isEmpty()) return isSeveral ? partOfTyped(typed, instalment) : typed;

    QString prefix = ABREFLAG(flg51TRMODporEMP) == "S" ? znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO
                                                       : order.campESPECIEPED.left(3);
    if (prefix.isEmpty()) prefix = "NF";
    // With the instalment behind it there is no room for the dash.
    if (prefix.size() < 3 || !isSeveral) prefix += "-";
    const QString place = TznADM::noteNumber(order.campNUMNFPED) +
                          (isSeveral ? "-" + positionOf(order, instalment) : QString());
    return prefix.left(kWidthOfReference - place.size()) + place;  // note and instalment are never cut
}

QString referenceByOrder(const StoredOrder& order, int instalment) {
    const QString number = "P" + INTtoSTR_ZEROS(order.campNUMEROPED, 7);
    return order.campTOTPARCPED <= 1 ? number : number + "-" + positionOf(order, instalment);
}

QString referenceByCompany(const StoredOrder& order, int instalment) {
    const QString number =
        "P" + znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO + INTtoSTR_ZEROS(order.campNUMEROPED, 7);
    return order.campTOTPARCPED <= 1 ? number : number + positionOf(order, instalment);
}

// Titles

Tables tablesOfTitles() {
    return znGERAL.IS_I_CONTAS ? Tables{&CONTACOM.table, &CONTAHCO.table, &CONTASUS.table} : Tables();
}

QString FoundTitle::reference() const {
    return record->text("REFECOM");
}

bool FoundTitle::isOpen() const {
    return record && !isSuspended && record->text("SITUACOM") == "A";
}

// "N" was given up unpaid.
bool FoundTitle::isSettled() const {
    return record && !isSuspended && record->text("SITUACOM") != "A" && record->text("SITUACOM") != "N";
}

bool FoundTitle::isPaidInPart() const {
    return isSettled() && ABREFLAG(*record, flg12BXPARCIALCOM) == "S";
}

bool FoundTitle::wasTakenBack() const {
    return (isOpen() || isSuspended) && ABREFLAG(*record, flg05ORIGEMBAI) == "V";
}

bool FoundTitle::isOfBilling() const {
    return record && ABREFLAG(*record, flg02ORIGEMCOM) == "F";
}

// The others are receipts, also of deposits.
static bool isNote(const QString& species) {
    const QString others = "99";
    return TRMODELOS(species, &DocumentModel::especie, &DocumentModel::modeloCompleto, others) != others;
}

// The titles of notes that the company's former program has issued came from there.
bool FoundTitle::isOfIssuedNote() const {
    return record && record->text("NUMNOTACOM").toInt() != 0 &&
           (isOfBilling() || (record->text("TIPOCOMCOM") != "P" && isNote(record->text("ESPECIECOM"))));
}

bool FoundTitle::keepsRebate() const {
    return !isOfBilling() || ABREFLAG(*record, flg28ABATIMENTO) == "S";
}

double FoundTitle::paid() const {
    double paid = record->number("CZLIQUI");
    for (const char* charge : {"JURLIQCOM", "MULLIQCOM", "OUTLIQCOM"}) paid -= record->number(charge);
    return cents(paid);
}

double FoundTitle::value() const {
    const double rebate = keepsRebate() ? record->number("VALABACZ") : 0;
    if (isPaidInPart()) return cents(paid() + rebate);
    for (const char* column : {"VALLIQCZ", "VALTITCZ", "CZLIQUI"})
        if (const double value = record->number(column); value != 0) return cents(value + rebate);
    return 0;
}

double FoundTitle::charged() const {
    return isPaidInPart() ? cents(paid() + record->number("VALABACZ")) : record->number("VALTITCZ");
}

bool FoundTitle::wasGivenAway() const {
    return record->number("VALLIQCZ") == 0 && record->number("VALABACZ") != 0;
}

bool FoundTitle::isOwedHere() const {
    return record && isOfThisCompany(*record) && record->text("TIPOCOMCOM") != "P";
}

bool hasSlip(const Cursor& title) {
    return title.text("EMIBLOQCOM") == "J" || !warningOfCollection(title).isEmpty();
}

FoundTitle findTitle(const QString& customer, const QString& reference) {
    FoundTitle found;
    for (const Register* place : {&CONTACOM, &CONTAHCO, &CONTASUS}) {
        if (!place->table.isOpen()) continue;
        auto record = cursorByKey(place->table);
        if (!record->seek(customer, reference)) continue;
        const bool isOurs = isOfThisCompany(*record);
        if (isOurs || !found) found = {std::move(record), place == &CONTASUS, &place->table};
        if (isOurs) break;
    }
    return found;
}

FoundTitle titleOf(const StoredOrder& order, const TKTBFATURA& instalment) {
    FoundTitle title = findTitle(order.campCODCLIPED, instalment.PAR_REFEPAR);
    return title && isOfThisCompany(*title.record) ? std::move(title) : FoundTitle();
}

QStringList titlesOf(const StoredOrder& order) {
    QStringList references;
    for (const TKTBFATURA& instalment : order.KTBFATURA) {
        if (instalment.PAR_REFEPAR.isEmpty()) continue;
        const FoundTitle title = findTitle(order.campCODCLIPED, instalment.PAR_REFEPAR);
        if (!title || isOfThisCompany(*title.record)) references << instalment.PAR_REFEPAR;
    }
    return references;
}

bool isInstalmentOf(const StoredOrder& order, const QString& reference) {
    return std::ranges::count(order.KTBFATURA, reference, &TKTBFATURA::PAR_REFEPAR) != 0;
}

QString firstTitleOf(const StoredOrder& order) {
    for (const TKTBFATURA& instalment : order.KTBFATURA)
        if (!instalment.PAR_REFEPAR.isEmpty()) return instalment.PAR_REFEPAR;
    return {};
}

// Orders

void forEachOtherOrder(const StoredOrder& order, const std::function<void(const Cursor& other)>& visit) {
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        if (!tableOfOrders(table).isOpen()) continue;
        const auto other = cursorByCustomer(table);
        const SteadyRecords steady(*other);
        for (bool found = other->seek(order.campCODCLIPED);
             found && other->text("CODCLIPED") == order.campCODCLIPED; found = other->next())
            if (other->integer("NUMEROPED") != order.campNUMEROPED && !other->isEmpty("PREREFEPED") &&
                !isCancelledSituation(other->text("SITUAPED")))
                visit(*other);
    }
}

void forEachInstalmentOfOthers(
    const StoredOrder& order,
    const std::function<void(const Cursor& other, const Cursor& instalment)>& visit) {
    const auto instalment = cursorByKey(DMFATURA.TBFATURPAR);
    const SteadyRecords steady(*instalment);
    forEachOtherOrder(order, [&](const Cursor& other) {
        const int number = other.integer("NUMEROPED");
        for (bool found = instalment->seek(number); found && instalment->integer("NUMPEDPAR") == number;
             found = instalment->next())
            visit(other, *instalment);
    });
}

QStringList titlesOfOthers(const StoredOrder& order) {
    QStringList references;
    forEachInstalmentOfOthers(
        order, [&](const Cursor&, const Cursor& instalment) { references << instalment.text("REFEPAR"); });
    return references;
}
