#include "products/stock/movements.h"

#include "framework/codes/currency_quotation.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "platform/files/stored_path.h"
#include "products/catalogue/products.h"
#include "products/stock/average_cost.h"
#include "products/stock/compositions.h"
#include "products/stock/movement_origins.h"
#include "products/stock/numbered_movements.h"
#include "products/stock/stock_changes.h"

static Table& movements = DMESTOQUE.TBESTOQmov;
static Table& products = DMESTOQUE.TBESTOQmat;

const Register ESTOQMOV{.table = movements, .nameColumn = "NUMNOTA"};

QList<Table*> stockMovementTables() {
    return {&products,
            &movements,
            &DMESTOQUE.TBESTOQdep,
            &DMESTOQUE.TBESTOQsal,
            &DMESTOQUE.TBESTOQtde,
            &DMESTOQUE.TBESTOQexp,
            &DMESTOQUE.TBESTOQins};
}

// The movement as a value

static constexpr std::pair<const char*, QString TmanESTOQMOV::*> kTexts[] = {
    {"CLIFORMOV", &TmanESTOQMOV::CLIFORMOV},   {"CODPOSMOV", &TmanESTOQMOV::CODPOSMOV},
    {"CODPRJMOV", &TmanESTOQMOV::CODPRJMOV},   {"CODTCCMOV", &TmanESTOQMOV::CODTCCMOV},
    {"CODVENMOV", &TmanESTOQMOV::CODVENMOV},   {"CONTAMOV", &TmanESTOQMOV::CONTAMOV},
    {"ORIGEMMOV", &TmanESTOQMOV::ORIGEMMOV},   {"REFEMOV", &TmanESTOQMOV::REFEMOV},
    {"SGCODTDEMV", &TmanESTOQMOV::SGCODTDEMV}, {"TIPCODMOV", &TmanESTOQMOV::TIPCODMOV},
    {"TIPONFMOV", &TmanESTOQMOV::TIPONFMOV},
};

TmanESTOQMOV TmanESTOQMOV::of(const Cursor& stored) {
    TmanESTOQMOV movement;
    movement.CODMATMOV = stored.text("CODMATMOV");
    movement.NUMNOTAMOV = stored.text("NUMNOTA");
    movement.CODTDEMOV = stored.text("CODTDEMOV");
    movement.ORIGDOMOV = stored.text("ORIGDOMOV");
    for (const auto& [column, field] : kTexts) movement.*field = stored.text(column);
    movement.DATCONTMOV = stored.date("DATACONT");
    movement.DATAEMIMOV = stored.date("DATAEMISS");
    movement.QTDEMOV = stored.number("QTDEMOV");
    movement.CUSUNITMOV = stored.number("CUSUNIT");
    movement.VALUNIMOV = stored.number("VALUNIMOV");
    movement.averageBefore = stored.number("CUSMEDENT");
    movement.TOTPARMOV = stored.integer("TOTPARMOV");
    return movement;
}

double TmanESTOQMOV::TOTALMOV() const {
    return CALCULA_VALOR_TOTAL(QTDEMOV, CUSUNITMOV);
}

// All that a write may change, with the values in the stock's currency at this quotation.
static ColumnValues columnsOf(const TmanESTOQMOV& movement, double quotation) {
    const auto inCurrency = [&](double value) { return quotation ? FLOAT_ROUND(value / quotation, 4) : 0.0; };
    ColumnValues values{{"DATACONT", movement.DATCONTMOV},
                        {"DATAEMISS", movement.DATAEMIMOV},
                        {"QTDEMOV", FLOAT_ROUND(movement.QTDEMOV, 4)},
                        {"CUSUNIT", FLOAT_ROUND(movement.CUSUNITMOV, 6)},
                        {"VALUNIMOV", FLOAT_ROUND(movement.VALUNIMOV, 6)},
                        {"VALORTOT", movement.TOTALMOV()},
                        {"TOTPARMOV", movement.TOTPARMOV},
                        {"VALORCOT", quotation},
                        {"CUSUNIMOE", inCurrency(movement.CUSUNITMOV)},
                        {"VALUNIMOE", inCurrency(movement.VALUNIMOV)},
                        {"VALTOTMOE", FLOAT_ROUND(movement.QTDEMOV * inCurrency(movement.CUSUNITMOV), 4)}};
    for (const auto& [column, field] : kTexts) values.append({column, movement.*field});
    return values;
}

// Costs

double CALCULA_VALOR_TOTAL(double quantity, double unitCost) {
    return FLOAT_ROUND(quantity * unitCost, 2);
}

double APURACAOdoCUSTO_UNITARIO() {
    const double average = products.number("CUSMEDENT");
    return average != 0 ? average : products.number("ULTCUSENT");
}

bool CONSISTE_CUSTO_UNITARIOnoINTERVALO(TmsgOPCAO option, double unitCost) {
    KMENS_GERAL.clear();
    const int tolerance = znGERAL.IS_I_ESTOQUE ? prEST_PERLIMENT() : 0;
    const double last = products.number("ULTCUSENT"), cost = FLOAT_ROUND(unitCost, 6);
    const double lower = FLOAT_ROUND(last * (100 - tolerance) / 100, 6);
    const double upper = FLOAT_ROUND(last * (100 + tolerance) / 100, 6);
    if (tolerance == 0 || last == 0 || (lower <= cost && cost <= upper)) return true;

    const auto shown = [](double value) { return TRANSF(value, "@T 999,999,999.9999"); };
    KMENS_GERAL = (cost < lower ? "CUSTO UNITÁRIO MENOR QUE O LIMITE OBTIDO COM O ÚLTIMO CUSTO DO PRODUTO."
                                : "CUSTO UNITÁRIO MAIOR QUE O LIMITE OBTIDO COM O ÚLTIMO CUSTO DO PRODUTO.") +
                  (" Informado: " + shown(cost));
    return option == msgCOM_MENSAGEM &&
           SIM_NAO(KMENS_GERAL + "\r\n   Último custo: " + shown(last) +
                       "\r\nLimite Inferior: " + shown(lower) + "\r\nLimite Superior: " + shown(upper),
                   "S_Continua a movimentação ?");
}

// Period and currency

bool isInStockPeriod(const QDate& day) {
    return day.isValid() && prEST_DIAINICIALdoEXERCICIO() <= day && day <= prEST_DIAFINALdoEXERCICIO();
}

// Of the stock's currency; 0 without one. Nothing when the quotations cannot be opened, which was shown.
static std::optional<double> quotationOn(const QDate& day, TmsgOPCAO option) {
    if (znGERAL.KCODMOEPAD.isEmpty()) return 0;
    const OpenTables tables(Tables{&DMCONTAS.TBCONTAMOE, &DMCONTAS.TBCONTACOT});
    if (!tables) return {};
    return TznADM::ACHA_COTACAO(znGERAL.KCODMOEPAD, TznOBRVCL::DTOC(day), option) ? TznADM::znVALORdaCOTACAO
                                                                                  : 0;
}

// The stock module may close its year long after it has ended. Until then nothing that is dated later
// counts, which is told once, also to who works in several companies with one stock.
static void tellOfNextYear(const QDate& day) {
    static QString told;
    if (!znGERAL.IS_I_ESTOQUE || !isAfterStockYear(day)) return;
    const QString last = TznOBRVCL::DTOC(prEST_DIAFINALdoEXERCICIO()),
                  year = files::absolutePath(DMESTOQUE.TBESTOQins.path()).toUpper() + last;
    if (std::exchange(told, year) == year) return;
    APRESENTA_KMENS(
        "O EXERCÍCIO ABERTO DO ESTOQUE VAI ATÉ " + last +
        ".\r\nOS MOVIMENTOS COM DATA POSTERIOR SÃO GRAVADOS, MAS NÃO ALTERAM OS SALDOS ATÉ O ENCERRAMENTO NO MÓDULO DE ESTOQUE.");
}

bool ESTOQMOV_PREPARA_GRAVACAO(const QDate& day) {
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    if (!quotationOn(day, msgCOM_MENSAGEM)) return false;
    tellOfNextYear(day);
    if (znGERAL.IS_I_ESTOQUE && isInStockPeriod(day)) APRESENTA_KMENS(faultOfStockMonths(day));
    return true;
}

// One record, under the lock of its product

static bool GRAVA_MOVTO_ESTOQUE(const TmanESTOQMOV& movement, double quotation, StockBatch& batch) {
    REGISTRA("GRAVA_MOVTO_ESTOQUE - Produto: " + movement.CODMATMOV + " / Nota: " + movement.NUMNOTAMOV);
    const bool isStored = ESTOQMOV.seek(movement.key()), isKnown = ESTOQMAT.seek({movement.CODMATMOV}),
               counted = isStored && isKnown && isInStockPeriod(movements.date("DATACONT")),
               counts = isKnown && isInStockPeriod(movement.DATCONTMOV);
    std::optional<Correction> correction;
    if (counted || (isStored && counts)) correction = {{}, averageAfterCorrection(movements, movement)};
    if (counted) {
        correction->before = TmanESTOQMOV::of(movements);
        if (!takeBackMovement(movements, counts ? products.number("CUSMEDENT") : correction->averageCost))
            return false;
    }

    ColumnValues values = columnsOf(movement, quotation);
    // The average before the movement. A corrected one keeps that of its own time.
    if (!isStored && isKnown)
        for (const char* column : {"CUSMEDENT", "CUSMEDMOE"})
            values.append({column, products.number(column)});
    if (!isStored)
        values += ColumnValues{{"CODMATMOV", movement.CODMATMOV},
                               {"NUMNOTA", movement.NUMNOTAMOV},
                               {"CODTDEMOV", movement.CODTDEMOV},
                               {"ORIGDOMOV", movement.ORIGDOMOV}};
    if (!editStamped(movements, isStored)) return false;
    setColumns(movements, values);
    if (counts && !applyMovement(movements, correction, batch)) return false;
    const bool isGone =
        counted &&
        (!counts || (hasSayInAverage(*correction->before) && !hasSayInAverage(TmanESTOQMOV::of(movements))));
    batch.takeMovement();
    if (!isGone) return true;
    // Its new date is outside the year, or it is no purchase any more.
    batch.write();
    return forgetEntry(*correction->before, movements.recordNumber());
}

static bool ESTOQMOV_EXCMESMO(const TmanESTOQMOV& movement) {
    if (!ESTOQMOV.seek(movement.key())) return true;
    const bool counts = isInStockPeriod(movement.DATCONTMOV) && ESTOQMAT.seek({movement.CODMATMOV});
    const quint32 record = movements.recordNumber();
    if (counts && !takeBackMovement(movements, averageWithout(movements))) return false;
    return removeRecord(movements) && (!counts || forgetEntry(movement, record));
}

bool ESTOQHMO_EXCMESMO() {
    return removeRecord(DMESTOQUE.TBESTOQhmo);
}

// Production

static bool bringsComponentExits(const TmanESTOQMOV& movement) {
    return movement.isEntry() && movement.ORIGEMMOV == KORIGEM_PRODUCAO && movement.ISBAIXAosCOMPONENTES;
}

static QList<TmanESTOQMOV> storedExitsOf(const TmanESTOQMOV& movement) {
    const auto stored = movementsByKey();
    return stored->seek(movement.key()) ? componentExitsOf(TmanESTOQMOV::of(*stored)) : QList<TmanESTOQMOV>();
}

QStringList productsMovedBy(const TmanESTOQMOV& movement) {
    QStringList codes{movement.CODMATMOV};
    for (const TmanESTOQMOV& exit : storedExitsOf(movement)) codes << exit.CODMATMOV;
    if (bringsComponentExits(movement))
        for (const TKTBCOMPONENTES& component : ESTOQEXP_LEITEM(movement.CODMATMOV, msgSEM_MENSAGEM))
            codes << component.EXP_CODCOMPEXP;
    return codes;
}

// Those that it had already are corrected; what is no longer used comes back.
static bool INT_GERACAO_SAIDASdaCOMPOSICAO(const TmanESTOQMOV& entry, QList<TmanESTOQMOV> formerExits,
                                           double quotation, StockBatch& batch) {
    REGISTRA("INT_GERACAO_SAIDASdaCOMPOSICAO");
    const QList<TKTBCOMPONENTES> components = bringsComponentExits(entry)
                                                  ? ESTOQEXP_LEITEM(entry.CODMATMOV, msgSEM_MENSAGEM)
                                                  : QList<TKTBCOMPONENTES>();
    int rank = 0;
    for (const auto& [component, quantity] : components) {
        batch.settle(component);
        if (!lockProducts({component})) return false;
        TmanESTOQMOV exit = entry;
        exit.CODMATMOV = component;
        exit.TIPONFMOV = "S";
        exit.ORIGEMMOV = KORIGEM_SAIDA_PRODUCAO;
        exit.REFEMOV = entry.CODMATMOV;
        exit.CODPRJMOV = exit.CODTCCMOV = exit.CODVENMOV = {};
        if (entry.position().isOwn()) {
            exit.TIPCODMOV = "N";
            exit.CLIFORMOV.clear();
        }
        exit.QTDEMOV = FLOAT_ROUND(quantity * entry.QTDEMOV, 4);
        exit.CUSUNITMOV = ESTOQMAT.seek({component}) ? APURACAOdoCUSTO_UNITARIO() : 0;
        int number = ++rank;
        const auto former = std::ranges::find(formerExits, component, &TmanESTOQMOV::CODMATMOV);
        if (former != formerExits.end()) {
            exit.NUMNOTAMOV = formerExits.takeAt(former - formerExits.begin()).NUMNOTAMOV;
        } else {
            // Another product of the same document may have used this component under that number.
            do exit.NUMNOTAMOV = numberedDocument(entry.NUMNOTAMOV, u'-', number++);
            while (movementsByKey()->seek(exit.key()));
        }
        if (!GRAVA_MOVTO_ESTOQUE(exit, quotation, batch)) return false;
    }
    if (!formerExits.isEmpty()) batch.write();
    return std::ranges::all_of(formerExits, ESTOQMOV_EXCMESMO);
}

// Whole movements

// Which products a movement touches is certain only under their locks. When another station has meanwhile
// made it a production, all are given up and taken anew: adding one out of order could leave both stations
// waiting. Only an outermost group gives them up, so whoever has one of his own locks all of them before.
static bool changeUnderLocks(const TmanESTOQMOV& movement, StockBatch& batch,
                             const std::function<bool()>& work) {
    for (;;) {
        const QStringList codes = productsMovedBy(movement);
        for (const QString& code : codes) batch.settle(code);
        bool hasChanged = false;
        const bool isDone = changeStock([&] {
            if (!lockProducts(codes)) return false;
            hasChanged = productsMovedBy(movement) != codes;
            return !hasChanged && work();
        });
        if (!hasChanged) return isDone;
    }
}

// `finish` is the last part of the movement's own group of changes.
static bool writeMovement(const TmanESTOQMOV& typed, StockBatch& batch, const std::function<bool()>& finish) {
    TmanESTOQMOV movement = typed;
    movement.NUMNOTAMOV = typed.NUMNOTAMOV.right(KTAMANHOdoNUMNOTA);
    if (movement.QTDEMOV < 0)
        return MENS_DBSEEK("QUANTIDADE DO MOVIMENTO NÃO PODE SER MENOR QUE ZERO.", msgSEM_MENSAGEM);
    if (movement.isEntry() && FLOAT_ROUND(movement.QTDEMOV, 4) == 0)
        return MENS_DBSEEK("QUANTIDADE DE ENTRADA NÃO FOI INFORMADA.", msgSEM_MENSAGEM);
    KMENS_GERAL.clear();
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    const std::optional<double> quotation = quotationOn(movement.DATCONTMOV, msgSEM_MENSAGEM);
    if (!quotation) return false;
    return changeUnderLocks(movement, batch, [&] {
        const QList<TmanESTOQMOV> formerExits = storedExitsOf(movement);
        if (!formerExits.isEmpty()) batch.write();
        return GRAVA_MOVTO_ESTOQUE(movement, *quotation, batch) &&
               INT_GERACAO_SAIDASdaCOMPOSICAO(movement, formerExits, *quotation, batch) && finish();
    });
}

bool writeMovement(const TmanESTOQMOV& movement, StockBatch& batch) {
    return writeMovement(movement, batch, [] { return true; });
}

bool ESTOQMOV_ATUALIZA_MOVIMENTACAO(const TmanESTOQMOV& movement) {
    StockBatch batch;
    return writeMovement(movement, batch, [&] {
        batch.write();
        return ESTOQMOV.seek(movement.key());
    });
}

std::optional<TmanESTOQMOV> counterpartOf(const TmanESTOQMOV& movement) {
    // A typed transfer is "DOC-E" and "DOC-S"; the two sides of a note have one number.
    const QString number = movement.ORIGDOMOV == "T"
                               ? movement.NUMNOTAMOV.section('-', 0, -2) + (movement.isEntry() ? "-S" : "-E")
                               : movement.NUMNOTAMOV;
    const auto stored = movementsByKey();
    if (movement.SGCODTDEMV.isEmpty() || !stored->seek(movement.CODMATMOV, number, movement.SGCODTDEMV))
        return {};
    const TmanESTOQMOV other = TmanESTOQMOV::of(*stored);
    if (other.SGCODTDEMV != movement.CODTDEMOV || other.isEntry() == movement.isEntry()) return {};
    return other;
}

bool ESTOQMOV_EXCLUSAO(const QString& product, const QString& document, const QString& deposit) {
    REGISTRA("ESTOQMOV_EXCLUSAO");
    TmanESTOQMOV wanted;
    wanted.CODMATMOV = product;
    wanted.NUMNOTAMOV = document;
    wanted.CODTDEMOV = deposit;
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    StockBatch nothing;
    return changeUnderLocks(wanted, nothing, [&] {
        if (!ESTOQMOV.seek(wanted.key())) return true;
        const TmanESTOQMOV stored = TmanESTOQMOV::of(movements);
        QList<TmanESTOQMOV> doomed = componentExitsOf(stored);
        if (const auto other = counterpartOf(stored)) doomed << componentExitsOf(*other) << *other;
        for (const TmanESTOQMOV& movement : doomed << stored) {
            if (!lockProducts({movement.CODMATMOV}) || !ESTOQMOV_EXCMESMO(movement)) return false;
            GRAVALOG(eventoEXCLUSAO, "Mov:" + movement.CODMATMOV + "|" + movement.NUMNOTAMOV);
        }
        return true;
    });
}
