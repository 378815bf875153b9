#include "products/catalogue/bar_codes.h"

#include <QSet>

#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/check_digits.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"

static QSet<QString> barCodesInUse() {
    const OpenTables opened(DMESTOQUE.TBESTOQmat);
    QSet<QString> codes;
    if (!opened) return codes;
    const auto product = DMESTOQUE.TBESTOQmat.newCursor();
    for (bool found = product->first(); found; found = product->next()) codes << product->text("CODBARMAT");
    return codes;
}

std::optional<QString> drawBarCode() {
    constexpr int kPrefixDigits = 7, kCounterDigits = 5, kCodes = 100'000;
    Table& company = DMARQUIVOS.TBEMPREINS;
    const OpenTables opened(company);
    if (!opened) return {};
    if (company.isEmpty("CODEANINS")) {
        APRESENTA_KMENS(
            "NÃO É POSSÍVEL GERAR UM NOVO CÓDIGO DE BARRAS POIS NA INSTALAÇÃO DA EMPRESA AINDA NÃO FOI INFORMADO O CÓDIGO DO FABRICANTE NO PADRÃO EAN.");
        return {};
    }
    // Another company with the same products draws from a counter of its own.
    const QSet<QString> inUse = barCodesInUse();
    if (!LOCK_REG(company)) return {};
    const QString last = company.text("CODEANINS");
    const int counter = TznOBRVCL::STR_INT(last.mid(kPrefixDigits));
    QString next, code;
    for (int step = 1; step <= kCodes && (step == 1 || inUse.contains(code)); ++step) {
        next = last.left(kPrefixDigits) + TznOBRVCL::INTtoSTR_ZEROS(counter + step, kCounterDigits);
        code = next + OBR_DAC10("131313131313", next, dacSOMA_PRODUTO);
    }
    company.set("CODEANINS", next);
    company.post();
    return code;
}
