#include "products/catalogue/bar_codes.h"

#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/check_digits.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"

std::optional<QString> drawBarCode() {
    constexpr int kPrefixDigits = 7, kCounterDigits = 5;
    Table& company = DMARQUIVOS.TBEMPREINS;
    const OpenTables opened(company);
    if (!opened) return {};
    if (company.isEmpty("CODEANINS")) {
        APRESENTA_KMENS(
            "NÃO É POSSÍVEL GERAR UM NOVO CÓDIGO DE BARRAS POIS NA INSTALAÇÃO DA EMPRESA AINDA NÃO FOI INFORMADO O CÓDIGO DO FABRICANTE NO PADRÃO EAN.");
        return {};
    }
    if (!LOCK_REG(company)) return {};
    const QString last = company.text("CODEANINS");
    const QString next =
        last.left(kPrefixDigits) +
        TznOBRVCL::INTtoSTR_ZEROS(TznOBRVCL::STR_INT(last.mid(kPrefixDigits)) + 1, kCounterDigits);
    company.set("CODEANINS", next);
    company.post();
    return next + OBR_DAC10("131313131313", next, dacSOMA_PRODUTO);
}
