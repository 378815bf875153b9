#include "fiscal_books/books/document_completion.h"

#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"

using Item = TKTBMERSERePRO;

static constexpr double Item::*kSummed[] = {
    &Item::MER_VALITEMER,  &Item::MER_VALIPIMER,  &Item::MER_NAOCREIPIM, &Item::MER_INCICMMER,
    &Item::MER_ISEICMMER,  &Item::MER_OUTICMMER,  &Item::MER_VALICMMER,  &Item::MER_VICMFCPMER,
    &Item::MER_VICMUFDMER, &Item::MER_VICMUFRMER, &Item::MER_INCSTRMER,  &Item::MER_VALSTRMER,
    &Item::MER_INCIPIMER,  &Item::MER_ISEIPIMER,  &Item::MER_OUTIPIMER,  &Item::MER_INCPISCMER,
    &Item::MER_VALPISCMER, &Item::MER_INCFINCMER, &Item::MER_VALFINCMER, &Item::MER_VALCONTMER,
    &Item::MER_VALDESCMER, &Item::MER_VALFRETMER, &Item::MER_VALOUTRMER, &Item::MER_VALSEGUMER,
    &Item::MER_VALBASIMPR, &Item::MER_VALIMPIMPR, &Item::MER_VALIOFIMPR, &Item::MER_VALSISCOMR};

QString PREPARA_NUMEROdoDOCUMENTO(const QString& number, int width) {
    return QString::number(number.trimmed().toULongLong()).rightJustified(width, '0');
}

ItemTotals DOCUMENTO_TOTALIZA_PRODUTOS(TmanLIVRODOC& document) {
    ItemTotals totals;
    document.ISFLGNOTDNF = false;
    for (const Item& item : std::as_const(document.KTBMERSERePRO)) {
        for (const auto value : kSummed)
            totals.sums.*value = FLOAT_ROUND(totals.sums.*value + item.*value, 4);
        totals.TOTMATRED += (100 - item.MER_PREDICMMER) / 100 * item.MER_VALITEMER;
        document.ISFLGNOTDNF |= !item.MER_CODANEMER.isEmpty();
    }
    document.campVALBASIMPD = totals.sums.MER_VALBASIMPR;
    document.campVALIMPIMPD = totals.sums.MER_VALIMPIMPR;
    document.campVALIOFIMPD = totals.sums.MER_VALIOFIMPR;
    document.campVALSISCOMD = totals.sums.MER_VALSISCOMR;
    return totals;
}

static double factorOfSupplier(const QString& product, const QString& supplier,
                               const QString& suppliersCode) {
    const auto row = cursorByKey(DMESTOQUE.TBESTOQcre);
    for (bool found = row->seek(product, "F", supplier);
         found && row->text("CODMATCRE") == product && row->text("TIPCODCRE") == "F" &&
         row->text("CLIFORCRE") == supplier;
         found = row->next())
        if (row->text("CODMATREL") == suppliersCode) return row->number("FATCORCRE");
    return 0;
}

static double factorIn(const Table& table, const QString& code, const char* column) {
    const auto record = cursorByKey(table);
    return record->seek(code) ? std::max(record->number(column), 0.0) : 0;
}

double PESQUISA_FATOR_CONVERSAO(const Item& item, const QString& supplier, const QString& suppliersCode) {
    if (const double factor = factorOfSupplier(item.MER_CODMATMER, supplier, suppliersCode); factor != 0)
        return factor;
    const double ofProduct = factorIn(DMESTOQUE.TBESTOQmat, item.MER_CODMATMER, "FATCORMAT");
    return ofProduct != 0 ? ofProduct : factorIn(DMESTOQUE.TBESTOQuni, item.MER_CODUNIMER, "FATCORUNI");
}

void CALCULOdoPIS_COFINSnaLEITURAdeNFeS(TmanLIVRODOC& document, const QString& pisSituation,
                                        const QString& cofinsSituation) {
    const auto compute = [&](const char* rateColumn, double& base, double& rate, double& value) {
        base = document.INCISSDOC;
        rate = DMARQUIVOS.TBEMPREINS.number(rateColumn);
        value = FLOAT_ROUND(base * rate / 100, 2);
    };
    if (!pisSituation.isEmpty()) {
        document.CSTPISDOC = pisSituation;
        compute("ALIQPISCAL", document.INCPISCDOC, document.ALIPISCDOC, document.VALPISCDOC);
    }
    if (!cofinsSituation.isEmpty()) {
        document.CSTFINDOC = cofinsSituation;
        compute("ALIQFINCAL", document.INCFINCDOC, document.ALIFINCDOC, document.VALFINCDOC);
    }
}
