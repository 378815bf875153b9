#include "orders/work_orders/work_order.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/column_map.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/numbering.h"
#include "orders/texts/text_lines.h"

using namespace TznOBRVCL;

namespace {

using Order = TmanFATURORS;
Table& orders = DMFATURA.TBFATURors;
Table& equipment = DMFATURA.TBFATUREQU;

constexpr CodeForms kTypes[] = {{u"G", u"0", u"Garantia"},
                                {u"P", u"1", u"Preventiva"},
                                {u"A", u"2", u"Avulsa"},
                                {u"G", u"0", u"TIPO INVÁLIDO"}};
constexpr CodeForms kSituations[] = {
    {u"A", u"0", u"A - Aberta         "}, {u"P", u"1", u"P - Aguardando Peça"},
    {u"O", u"2", u"O - Orçamento      "}, {u"L", u"3", u"L - Laboratório    "},
    {u"C", u"4", u"C - Concluída      "}, {u"A", u"0", u"%1 - Código Inválido"}};
constexpr CodeWay kWays[] = {{0, 1}, {1, 0}, {0, 2}};

const ColumnMap<Order> kRequest = {
    {"NUMORDSER", &Order::NUMORDSER}, {"NUMSERSER", &Order::NUMSERSER}, {"CODCONSER", &Order::CODCONSER},
    {"CODCLI", &Order::CODCLIORS},    {"CHACLISER", &Order::CHACLISER}, {"NOMESOL", &Order::NOMESOLORS},
    {"TELESOL", &Order::TELESOLORS},  {"DEPSOLSER", &Order::DEPSOLSER}, {"EMAILSER", &Order::EMAILSER},
    {"ENDERESER", &Order::ENDERESER}, {"CIDADESER", &Order::CIDADESER}, {"CEPSER", &Order::CEPSER},
    {"ESTADOSER", &Order::ESTADOSER}, {"DATASOL", &Order::DATASOLORS},  {"HORASOL", &Order::HORASOLORS},
    {"VALOROS", &Order::VALOROSORS},  {"TIPORDSER", &Order::TIPORDSER}, {"GARATESER", &Order::GARATESER},
};
const ColumnMap<Order> kConfirmation = {
    {"CODTECSER", &Order::CODTECSER},
    {"DATACONF", &Order::DATACONF},
    {"HORACONF", &Order::HORACONF},
    {"CODOCOVIS", &Order::CODOCOVIS},
};
const ColumnMap<Order> kVisit = {
    {"CODTECSER", &Order::CODTECSER}, {"DATAVIS", &Order::DATAVIS},    {"HORAINIC", &Order::HORAINIC},
    {"HORATERM", &Order::HORATERM},   {"VALOROS", &Order::VALOROSORS},
};

struct Text {
    QString Order::*field;
    TextType type;
    const char* count;
};
const Text kReported{&Order::TBHISDEFINFO, opeORS_DEFEITO_INFORMADO, "TOTHISSOL"},
    kFound{&Order::TBHISDEFCONS, opeORS_DEFEITO_CONSTATADO, "TOTHISDFC"},
    kDone{&Order::TBHISSEREFET, opeORS_SERVICO_EXECUTADO, "TOTHISEXE"};

QStringList linesOf(const Cursor& order, const Text& text) {
    return FATUROPE_LEITEM({order.integer("NUMORDSER"), text.type}, order.integer(text.count), 1);
}

QString textOf(const Cursor& order, const Text& text) {
    return linesOf(order, text).join("").trimmed();
}

// What the user has left alone may have been changed by another station since.
template <class Value>
bool hasChanged(const Order& order, Value Order::*field) {
    return !order.asLoaded || order.*field != order.asLoaded.get()->*field;
}

void writeChanges(const ColumnMap<Order>& columns, const Order& order) {
    for (const auto& mapped : columns) {
        const char* column = mapped.column;
        const auto write = [&](auto field) {
            if (hasChanged(order, field)) column_map::write(orders, column, order.*field);
        };
        std::visit(write, mapped.field);
    }
}

// Ends the edit of the order.
bool postWithTexts(const Order& order, std::initializer_list<Text> texts) {
    for (const Text& text : texts) {
        if (!hasChanged(order, text.field)) continue;
        const QStringList lines =
            STRINGtoARRAY_COM_TAMANHOsemDELIMITADOR(QString(order.*text.field).replace('\n', ' '));
        orders.set(text.count, countOfLines(lines));
        if (!FATUROPE_GRAVAITEM({order.NUMORDSER, text.type}, lines)) return false;
    }
    orders.post();
    return true;
}

bool seekStored(int number) {
    return seekByKey(orders, {number}) ||
           refuse(QString("A ORDEM DE SERVIÇO FOI EXCLUÍDA POR OUTRA ESTAÇÃO.\r\nO.S.: %1").arg(number));
}

bool isClosed() {
    return orders.text("SITORDSER") == "C";
}

bool postRequest(const Order& order) {
    writeChanges(kRequest, order);
    return GRAVAFLAG(flg01NUMVIASOS, QString::number(order.NUMVIASOS)) && postWithTexts(order, {kReported});
}

// What the equipment of the current order tells of its calls, if it still exists. The last one is the newest that
// stays: one that was opened by mistake leaves the date of the last maintenance as it was.
bool countOnEquipment(int moreOpen, bool isDeleted = false) {
    const QString serial = orders.text("NUMSERSER");
    if (!seekByKey(equipment, {serial})) return true;
    if (!LOCK_REG(equipment)) return false;
    std::pair<int, QDate> last;
    const auto call = cursorBy(orders, "FATURSER2");
    for (bool found = call->seek(serial); found && call->text("NUMSERSER") == serial; found = call->next()) {
        const int number = call->integer("NUMORDSER");
        if (!isDeleted || number != orders.integer("NUMORDSER"))
            last = qMax(last, std::pair(number, call->date("DATASOL")));
    }
    equipment.set("QTDOSEQU", qMax(0, equipment.integer("QTDOSEQU") + moreOpen));
    equipment.set("ULTOSEQU", last.first);
    equipment.set("DTULTEQU", last.second);
    equipment.post();
    return true;
}

// Who has sold the equipment since calls no more.
void forgetCaller(Order& order) {
    order.CHACLISER = 0;
    for (QString Order::*field :
         {&Order::CODCLIORS, &Order::CODCONSER, &Order::NOMESOLORS, &Order::TELESOLORS, &Order::DEPSOLSER,
          &Order::EMAILSER, &Order::ENDERESER, &Order::CIDADESER, &Order::CEPSER, &Order::ESTADOSER})
        (order.*field).clear();
}

}  // namespace

constinit const CodeDecoder<TtrgerTRADUZ> ORS_TRTIPORDSER{kTypes, kWays};
constinit const CodeDecoder<TtrgerTRADUZ> ORS_TRSITORDSER{kSituations, kWays};

Tables tablesOfWorkOrders() {
    return {&DMARQUIVOS.TBARQINS,
            &DMARQUIVOS.TBEMPREINS,
            &DMCONTAS.TBCONTACLI,
            &DMCONTAS.TBCONTAMUN,
            &DMESTOQUE.TBESTOQmat,
            &DMFATURA.TBFATURCCM,
            &equipment,
            &DMFATURA.TBFATUROPE,
            &DMFATURA.TBFATURPED,
            &orders,
            &DMFATURA.TBFATURVEN,
            &DMLIVROS.TBLIVROEST};
}

TmanFATURORS FATURORS_PREPVAR(TfmINCALT mode) {
    REGISTRA("FATURORS_PREPVAR - " + OBR_TRTfmINCALT(mode));
    Order order;
    if (mode != fmINCLUSAO) {
        for (const auto* columns : {&kRequest, &kConfirmation, &kVisit}) readColumns(*columns, orders, order);
        order.SITORDSER = orders.text("SITORDSER");
        order.NUMVIASOS = ABREFLAG(flg01NUMVIASOS).toInt();
        for (const Text& text : {kReported, kFound, kDone}) order.*text.field = textOf(orders, text);
    }
    // A copy is a new call: the machine may be out of warranty by now, or have its next contract.
    if (mode == fmINCLUSAO || mode == fmDUPLICACAO) {
        order.DATASOLORS = znGERAL.DATADIA;
        order.HORASOLORS = QTime::currentTime().toString("hh:mm");
        const auto unit = cursorByKey(equipment);
        if (unit->seek(order.NUMSERSER)) {
            if (unit->text("CODCLIEQU") != order.CODCLIORS) forgetCaller(order);
            if (!unit->isEmpty("CODCONEQU")) order.CODCONSER.clear();
            takeFromEquipment(order);
        }
    } else {
        order.asLoaded = std::make_shared<const Order>(order);
    }
    return order;
}

void takeFromEquipment(TmanFATURORS& order, const QString& formerSerial) {
    const std::pair<QString*, const char*> fields[] = {
        {&order.CODCLIORS, "CODCLIEQU"}, {&order.CODCONSER, "CODCONEQU"}, {&order.ENDERESER, "ENDEREEQU"},
        {&order.CIDADESER, "CIDADEEQU"}, {&order.CEPSER, "CEPEQU"},       {&order.ESTADOSER, "ESTADOEQU"}};
    const auto unit = cursorByKey(equipment), former = cursorByKey(equipment);
    if (!unit->seek(order.NUMSERSER)) return;
    const bool hasFormer = former->seek(formerSerial);
    for (const auto& [value, column] : fields)
        if (ISSTREMPTY(*value) || (hasFormer && *value == former->text(column))) *value = unit->text(column);
}

// Writing

QString objectionToWorkOrderNumber(int number) {
    if (number == 0) return "NÚMERO DA ORDEM DE SERIÇO NÃO FOI INFORMADO.";
    if (!cursorByKey(orders)->seek(number)) return {};
    return "INCLUSÃO DE ORDEM DE SERVIÇO JÁ EXISTENTE NO CADASTRO DE ORDENS DE SERVIÇOS.";
}

bool openWorkOrder(const TmanFATURORS& order) {
    return allOrNothing([&] {
        if (!lockCounters()) return false;
        if (const QString objection = objectionToWorkOrderNumber(order.NUMORDSER); !objection.isEmpty())
            return refuse(objection);
        if (!editStamped(orders, false)) return false;
        orders.set("SITORDSER", "A");
        orders.set("JAEMITSER", "N");
        return postRequest(order) && countOnEquipment(+1);
    });
}

bool alterWorkOrder(const TmanFATURORS& order) {
    return allOrNothing([&] {
        return seekStored(order.NUMORDSER) && editStamped(orders, true) && postRequest(order) &&
               (!hasChanged(order, &Order::DATASOLORS) || countOnEquipment(0));
    });
}

bool updateWorkOrder(const TmanFATURORS& order) {
    return allOrNothing([&] {
        if (!seekStored(order.NUMORDSER) || !LOCK_REG(orders)) return false;
        if (isClosed()) return refuse(kOrderIsClosed);
        const QString technician = orders.text("CODTECSER");
        if (!technician.isEmpty() && !order.CODTECSER.isEmpty() && technician != order.CODTECSER)
            return refuse("A ORDEM DE SERVIÇO JÁ FOI CONFIRMADA PARA OUTRO TÉCNICO: " + technician);
        if (orders.isEmpty("CODOCOVIS") && !order.CODTECSER.isEmpty()) {
            writeColumns(kConfirmation, orders, order);
            orders.set("DATACONF", znGERAL.DATADIA);
            orders.set("QUEMCONF", znGERAL.CODIGOUSU);
        }
        if (hasChanged(order, &Order::SITORDSER)) orders.set("SITORDSER", order.SITORDSER);
        return postWithTexts(order, {kFound});
    });
}

bool closeOutWorkOrder(const TmanFATURORS& order) {
    return allOrNothing([&] {
        if (!seekStored(order.NUMORDSER) || !LOCK_REG(orders)) return false;
        const bool wasClosed = isClosed();
        if (wasClosed && order.asLoaded && order.asLoaded->SITORDSER != "C") return refuse(kOrderIsClosed);
        writeChanges(kVisit, order);
        orders.set("SITORDSER", "C");
        orders.set("DATABAIV", znGERAL.DATADIA);
        orders.set("QUEMBAIV", znGERAL.CODIGOUSU);
        return postWithTexts(order, {kFound, kDone}) && (wasClosed || countOnEquipment(-1));
    });
}

bool markAsPrinted(int number) {
    return allOrNothing([&] {
        return seekStored(number) && writeColumn(orders, "JAEMITSER", "S") &&
               writeColumn(orders, "DATAEMIOS", znGERAL.DATADIA);
    });
}

void FATURORS_EXCLUSAO() {
    REGISTRA("FATURORS_EXCLUSAO");
    const int number = orders.integer("NUMORDSER");
    const QString log = QString("O.S.: %1|%2").arg(number).arg(DTOC(orders.date("DATASOL")));
    if (!VALIDA_EXCLUSAO(orders, KFUNCAO_ORDEMdeSERVICO,
                         QString("%1 - %2").arg(number).arg(orders.text("CODCLI")),
                         exeexclusaoSOMENTECONFIRMA))
        return;
    const bool isDeleted = allOrNothing([&] {
        return seekStored(number) && holdRecord(orders) && countOnEquipment(isClosed() ? 0 : -1, true) &&
               FATUROPE_EXCMESMO(number, eosORDEMdeSERVICO) && removeRecord(orders);
    });
    if (isDeleted) GRAVALOG(eventoEXCLUSAO, log);
}

// Codes, warranty, history

QString ORD_GERAOCO(const QDate& day, const QTime& time) {
    int sum = day.day() + day.month() + day.year() % 100 + time.hour() + 2 * time.minute();
    while (sum < 100) sum += 37;
    const int pieces[] = {time.minute(), time.hour(), day.day(), day.month(), 57};
    return QString("%1%2").arg(*std::ranges::find_if(pieces, [](int piece) { return piece > 9; })).arg(sum);
}

Warranty PREPARA_GARANTIA(const QString& contract, const QString& serial) {
    Warranty warranty;
    if (const auto terms = cursorByKey(DMFATURA.TBFATURCCM); !contract.isEmpty() && terms->seek(contract))
        warranty = {.start = terms->date("INIVIGCCM"), .months = terms->integer("PRZEMPCCM")};
    if (serial.isEmpty()) return warranty;
    if (const auto unit = cursorByKey(equipment); unit->seek(serial) && unit->integer("PRZEMPEQU") != 0)
        warranty.months = unit->integer("PRZEMPEQU");
    warranty.end = warranty.start.addMonths(warranty.months);
    return warranty;
}

QStringList PREPARA_HISTORICO_EQUIPAMENTO(const QString& serial) {
    const auto order = cursorBy(orders, "FATURSER2");
    QStringList lines;
    int count = 0;
    for (bool found = order->seek(serial); found && order->text("NUMSERSER") == serial;
         found = order->next()) {
        QString front =
            QString("%1) %2  %3  %4 ")
                .arg(++count, 2)
                .arg(order->integer("NUMORDSER"), 6)
                .arg(DTOC(order->date("DATASOL")), ORS_TRSITORDSER.textOf(order->text("SITORDSER")));
        const QString defect = textOf(*order, kReported);
        if (defect.isEmpty()) lines << front;
        for (const QString& line : STRINGtoARRAY_COM_TAMANHOeDELIMITADOR(defect, " ", kTextLineLength)) {
            lines << front + line;
            front.fill(' ');
        }
        lines << " ";
    }
    return lines;
}

QString productOfEquipment(const QString& serial) {
    const auto unit = cursorByKey(equipment), product = cursorByKey(DMESTOQUE.TBESTOQmat);
    return unit->seek(serial) && product->seek(unit->text("CODMATEQU")) ? product->text("NOMEMAT")
                                                                        : QString();
}
