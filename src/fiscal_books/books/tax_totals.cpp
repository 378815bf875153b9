#include "fiscal_books/books/tax_totals.h"

#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"

static constexpr std::pair<const char*, const char*> kTaxes[] = {
    {"ICM", "ICMS da operação"},   {"IPI", "IPI da operação"}, {"PIS", "PIS da operação"},
    {"FIN", "COFINS da operação"}, {"ISS", "ISS da operação"}, {"DIF", "ICMS - Difal"}};

QString codeOfClosedTax(int place) {
    return kTaxes[std::min(size_t(place), std::size(kTaxes) - 1)].first;
}

QString LIVROTOT_TRTIPOIMPTOT(const QString& tax) {
    for (const auto& [code, text] : kTaxes)
        if (tax == code) return text;
    return "Código Inválido";
}

QString assessmentPeriodOf(const QString& tax) {
    if (tax != "ICM" && tax != "IPI") return {};
    const QString& period = tax == "ICM" ? znGERAL.TIPOEMPICM : znGERAL.TIPOEMPIPI;
    if (period == "Q" && tax == "IPI") return "Quinzenal";
    return period == "D" ? "Decendial" : period == "M" ? "Mensal   " : "Inválido ";
}

bool TmanLIVROTOT::LIVROTOT_LEITEM(WhenMissing whenMissing) const {
    Table& totals = DMLIVROS.TBLIVROTOT;
    const QString period = month.right(4) + '/' + month.left(2);
    if (seekByKey(totals, {period, TIPOIMPTOT, QUINZETOT, ESTADOTOT})) return true;
    if (whenMissing == Fail || !editStamped(totals, false)) return false;
    totals.set("PERITOT", period);
    totals.set("TIPOIMPTOT", TIPOIMPTOT);
    totals.set("QUINZETOT", QUINZETOT);
    totals.set("ESTADOTOT", ESTADOTOT);
    totals.post();
    return true;
}
