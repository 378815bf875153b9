#include "products/stock/balances.h"

#include <QScopedValueRollback>

#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/records.h"
#include "framework/tables/stock_balance.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/month_checks.h"
#include "platform/tables/change_group.h"
#include "products/stock/movement_origins.h"
#include "products/stock/movements.h"

static Table& products = DMESTOQUE.TBESTOQmat;
static Table& positions = DMESTOQUE.TBESTOQdep;
static Table& months = DMESTOQUE.TBESTOQsal;

// Records

static void fillAndPost(Table& table, const ColumnValues& values) {
    for (const auto& [column, value] : values) table.set(column, value);
    table.post();
}

bool writeColumns(Table& table, const ColumnValues& values) {
    if (!LOCK_REG(table)) return false;
    fillAndPost(table, values);
    return true;
}

bool writeStamped(Table& table, bool isStored, const ColumnValues& values) {
    if (!editStamped(table, isStored)) return false;
    fillAndPost(table, values);
    return true;
}

bool changeStock(const std::function<bool()>& work) {
    const Position place(products);
    KMENS_GERAL.clear();
    try {
        ChangeGroup changes;
        if (!work()) return false;
        changes.commit();
        return true;
    } catch (const TableError& error) {
        if (error.code() != TableError::ValueTooWide) throw;
        KMENS_GERAL =
            "QUANTIDADE OU VALOR MAIOR QUE O SUPORTADO PELO ESTOQUE. VERIFIQUE OS DADOS INFORMADOS.\r\n"
            "Campo: " +
            error.column();
        return false;
    }
}

bool seekOrCreatePosition(const StockPosition& position) {
    return ESTOQDEP_LESALDOS(position) ||
           writeStamped(positions, false,
                        {{"CODMATDEP", position.product},
                         {"CODTDEDEP", position.deposit},
                         {"CODPOSDEP", position.possession},
                         {"CLIFORDEP", position.key().last()},
                         {"TIPCODDEP", position.isOwn() ? "N" : position.possessorKind}});
}

// Quantities and values

// Balances have a decimal less than movements. Rounded before it is added, a quantity leaves no rest when it
// is taken out again.
static double plus(const Table& table, const QString& column, double quantity) {
    return FLOAT_ROUND(table.number(column) + FLOAT_ROUND(quantity, 3), 3);
}

bool addQuantity(const char* column, double quantity) {
    return writeColumns(products, {{column, plus(products, column, quantity)}}) &&
           writeColumns(positions, {{column, plus(positions, column, quantity)}});
}

// Of the product or of its position; both are valued at the costs of the product.
static bool revalue(Table& balance) {
    const double current =
        FLOAT_ROUND(balance.number("QTDEANT") + balance.number("QTDEENT") - balance.number("QTDESAI"), 3);
    const auto valueAt = [&](const char* cost) {
        return FLOAT_ROUND(std::max(current, 0.0) * products.number(cost), 2);
    };
    return writeColumns(balance, {{"QTDEATU", current},
                                  {"VALESTATU", valueAt("CUSMEDENT")},
                                  {"VALATUMOE", valueAt("CUSMEDMOE")},
                                  {"VALESTREP", valueAt("ULTCUSENT")},
                                  {"VALREPMOE", valueAt("ULTCUSMOE")}});
}

bool CALCULA_SALDO_ATUALdoPRODUTO(double averageCost) {
    const double average = FLOAT_ROUND(averageCost, 6), quotation = products.number("ULTCOTAC");
    if (average != products.number("CUSMEDENT") &&
        !writeColumns(products, {{"CUSMEDENT", average},
                                 {"CUSMEDMOE", quotation ? FLOAT_ROUND(averageCost / quotation, 6) : 0.0}}))
        return false;
    return revalue(products) && revalue(positions);
}

static double averageWith(const Cursor& entry) {
    const double before = products.number("QTDEATU"), quantity = entry.number("QTDEMOV");
    // Less than half a cent in all has a cost, too.
    const double total =
        entry.number("VALORTOT") != 0 ? entry.number("VALORTOT") : entry.number("CUSUNIT") * quantity;
    if (before <= 0) return total / quantity;
    return (products.number("VALESTATU") + total) / (before + quantity);
}

// When most of the entry has left the stock since, its total cannot be taken out of what remains.
static double averageWithout(const Cursor& entry) {
    const double quantity = FLOAT_ROUND(products.number("QTDEATU") - entry.number("QTDEMOV"), 3);
    const double value = FLOAT_ROUND(products.number("VALESTATU") - entry.number("VALORTOT"), 2);
    return quantity > 0 && value >= 0 ? value / quantity : products.number("CUSMEDENT");
}

// The stock module's months

static QString monthOf(const QDate& day) {
    return TznDATAS::DATA_TO_STRING(dtDATAtoMMbAAAA7, day);
}

static QString lastMonthWith(const QDate& day) {
    const QString last = prEST_ULTIMOmesATUALIZADO(), month = monthOf(day);
    return TznDATAS::COMPARACAO_DOIS_MESES(last, month) == compPRIMEIRO_MAIOR_QUE_SEGUNDO ? last : month;
}

QString faultOfStockMonths(const QDate& day) {
    const QScopedValueRollback reason(KMENS_GERAL);
    const QString first = prEST_PRIMEIROmesATUALIZADO(), last = lastMonthWith(day);
    if (monthOf(day) == prEST_MESemLANCAMENTO() || VALIDA_MESESemPROCESSAMENTO(first, last, monthOf(day)))
        return {};
    return "MOVIMENTAÇÃO DE ESTOQUE FORA DO PERÍODO PERMITIDO.\r\nPrimeiro mês atualizado: " + first +
           "\r\nÚltimo mês atualizado: " + last + "\r\nData do movimento: " + TznOBRVCL::DTOC(day);
}

// Tells the stock module that its months must be processed again. All stations share that record: it is only
// taken when something in it changes.
static bool INT_ATUALIZA_INSTALACAO_ESTOQUE(const QDate& day) {
    Table& installation = DMESTOQUE.TBESTOQins;
    if (!znGERAL.IS_I_ESTOQUE || !installation.first() || !faultOfStockMonths(day).isEmpty()) return true;
    if (installation.text("SITUAPRO") == "M" && installation.text("MESLACTOE") == monthOf(day)) return true;
    if (!LOCK_REG(installation)) return false;
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    ColumnValues values{{"SITUAPRO", "M"}};
    if (prEST_MESemLANCAMENTO() != monthOf(day))
        values += ColumnValues{{"MESLACTOE", monthOf(day)}, {"ULTMESATUE", lastMonthWith(day)}};
    fillAndPost(installation, values);
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    return true;
}

// The month of the position; the average cost of all positions stands with the central deposit.
static bool addToMonth(const TmanESTOQMOV& movement, const QString& column, double quantity) {
    const QString month = movement.DATCONTMOV.toString("MM");
    const StockPosition position = movement.position();
    return ESTOQSAL_LESALDOS(position.product, position.deposit, position.possession, position.possessor,
                             position.possessorKind) &&
           writeColumns(months, {{column + month, plus(months, column + month, quantity)},
                                 {"VALESTAT" + month, positions.number("VALESTATU")}}) &&
           ESTOQSAL_LESALDOS(position.product, KDEPOSITO_CENTRAL, "E", {}, "N") &&
           writeColumns(months, {{"CUSMEDEN" + month, products.number("CUSMEDENT")}});
}

// Movements

static bool hasSayInAverage(const TmanESTOQMOV& movement) {
    return movement.isEntry() && MOVTOdeveCALCULAR_CUSTO_MEDIO(movement.ORIGEMMOV);
}

// The current position is the movement's.
static bool book(const Cursor& stored, double quantity, double averageCost) {
    REGISTRA("ATUALIZA_CADASTROdePRODUTOScomMOVIMENTACAO");
    const TmanESTOQMOV movement = TmanESTOQMOV::of(stored);
    const char* column = movement.isEntry() ? "QTDEENT" : "QTDESAI";
    const ColumnValues quotation{{"ULTCOTAC", stored.number("VALORCOT")}};
    return addQuantity(column, quantity) && writeColumns(products, quotation) &&
           writeColumns(positions, quotation) && CALCULA_SALDO_ATUALdoPRODUTO(averageCost) &&
           addToMonth(movement, column, quantity) && INT_ATUALIZA_INSTALACAO_ESTOQUE(movement.DATCONTMOV);
}

// The last entry or exit, unless there has been a later one.
static bool noteAsLast(const Cursor& stored) {
    const TmanESTOQMOV movement = TmanESTOQMOV::of(stored);
    const char* column = movement.isEntry() ? "DTULTENT" : "DTULTSAI";
    const ColumnValues day{{column, movement.DATCONTMOV}};
    const auto isLast = [&](const Table& balance) { return balance.date(column) <= movement.DATCONTMOV; };
    if (isLast(positions) && !writeColumns(positions, day)) return false;
    if (!isLast(products)) return true;
    const auto cost = [&](const char* name) { return FLOAT_ROUND(stored.number(name), 4); };
    const ColumnValues costs{{"ULTCUSENT", cost("CUSUNIT")},
                             {"ULTCUSMOE", cost("CUSUNIMOE")},
                             {"ULTVALENT", cost("VALUNIMOV")},
                             {"ULTVALMOE", cost("VALUNIMOE")}};
    return writeColumns(products, hasSayInAverage(movement) ? day + costs : day);
}

bool applyMovement(const Cursor& stored, AverageCost average) {
    const TmanESTOQMOV movement = TmanESTOQMOV::of(stored);
    const bool follows = average == AverageCost::Follows && hasSayInAverage(movement);
    return seekOrCreatePosition(movement.position()) && noteAsLast(stored) &&
           book(stored, movement.QTDEMOV, follows ? averageWith(stored) : products.number("CUSMEDENT"));
}

bool takeBackMovement(const Cursor& stored, AverageCost average) {
    const TmanESTOQMOV movement = TmanESTOQMOV::of(stored);
    const bool follows = average == AverageCost::Follows && hasSayInAverage(movement);
    return seekOrCreatePosition(movement.position()) &&
           book(stored, -movement.QTDEMOV, follows ? averageWithout(stored) : products.number("CUSMEDENT"));
}
