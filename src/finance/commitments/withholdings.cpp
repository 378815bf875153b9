#include "finance/commitments/withholdings.h"

#include "company/tax_data.h"
#include "finance/commitments/objections.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"

namespace {

bool agree(double value, double computed, double tolerance) {
    return qAbs(FLOAT_ROUND(value - computed, 4)) <= tolerance;
}

struct TaxTexts {
    const char *withoutRate, *withoutBase, *withoutValue, *withoutCode;
    const char* differs;  // "%1" the value, "%2" what was computed
};

// Smaller taxes than `least` are not withheld, so there is nothing to compare.
QString objectionTo(const WithheldTax& tax, const TaxTexts& texts, double least, double tolerance) {
    if (tax.base == 0 && tax.value == 0) return {};
    const double computed = FLOAT_ROUND(CALCULA_IMPOSTO_GERAL(tax.base, tax.rate).value_or(0), 4);
    return firstOf({
        {tax.rate == 0, texts.withoutRate},
        {tax.base == 0, texts.withoutBase},
        {tax.value == 0, texts.withoutValue},
        {computed > least && !agree(tax.value, computed, tolerance),
         QString(texts.differs)
             .replace("%1", moneyInColumn(tax.value))
             .replace("%2", moneyInColumn(computed))},
        {tax.isWithheld && TznOBRVCL::ISSTRSPACE(tax.code), texts.withoutCode},
    });
}

}  // namespace

double CALCULA_PISFINCSO(bool isWithheld, double base, double rate) {
    return isWithheld ? FLOAT_ROUND(base * rate / 100, 2) : 0;
}

std::optional<double> CALCULA_IMPOSTO_GERAL(double base, double rate) {
    if (base == 0 || rate == 0 || rate >= 99) return {};
    return base * rate / 100;
}

QString CONSISTENCIA_INSS(const WithheldTax& tax, const TinsFISCAIS& taxes) {
    return objectionTo(
        tax,
        {"CÁLCULO DO INSS SEM A ALÍQUOTA CORRESPONDENTE.",
         "CÁLCULO DO INSS SEM A BASE DE CÁLCULO CORRESPONDENTE.",
         "CÁLCULO DO INSS SEM O VALOR DO IMPOSTO CORRESPONDENTE.",
         "CÓDIGO DE RETENÇÃO DO INSS NÃO INFORMADO.",
         "VALOR DO INSS NÃO BATE COM A BASE DE CÁLCULO E A ALÍQUOTA INFORMADA\r\nValor do INSS: %1"
         "\r\nValor apurado: %2 + 0.05 OU -0.05"},
        taxes.LIMRETINS, 0.05);
}

QString CONSISTENCIA_ISS(const WithheldTax& tax) {
    return objectionTo(tax,
                       {"CÁLCULO DO ISS SEM A ALÍQUOTA CORRESPONDENTE.",
                        "CÁLCULO DO ISS SEM A BASE DE CÁLCULO CORRESPONDENTE.",
                        "CÁLCULO DO ISS SEM O VALOR DO IMPOSTO CORRESPONDENTE.",
                        "CÓDIGO DE SERVIÇO NO MUNICÍPIO NÃO INFORMADO.",
                        "VALOR DO ISS NÃO BATE COM A BASE DE CÁLCULO E A ALÍQUOTA INFORMADA."},
                       0, 0.05);
}

QString CONSISTENCIA_IRRF(const WithheldTax& tax, const TinsFISCAIS& taxes) {
    return objectionTo(
        tax,
        {"CÁLCULO DO IRRF SEM A ALÍQUOTA CORRESPONDENTE.",
         "CÁLCULO DO IRFF SEM A BASE DE CÁLCULO CORRESPONDENTE.",
         "CÁLCULO DO IRRF SEM O VALOR DO IMPOSTO CORRESPONDENTE.",
         "CÓDIGO DE RETENÇÃO DO IRRF NÃO INFORMADO.",
         "VALOR DO IRRF NÃO BATE COM A BASE DE CÁLCULO E A ALÍQUOTA INFORMADA.\r\nValor do IRRF: %1"
         "\r\nValor apurado: %2 ( + 0.10 OU - 0.10 )"},
        taxes.LIMIDARF, 0.10);
}

// One that is not withheld must have no value either.
QString CONSISTENCIA_PISFINCSO(const WithheldTax& pis, const WithheldTax& cofins, const WithheldTax& csll,
                               const TinsFISCAIS& taxes) {
    const struct {
        const char* name;
        const WithheldTax& tax;
        double rate;
    } all[] = {{"PIS", pis, taxes.ALIQPISRET},
               {"COFINS", cofins, taxes.ALIQFINRET},
               {"CSLL", csll, taxes.ALIQCSORET}};
    if (std::ranges::none_of(all, [](const auto& one) { return one.tax.base != 0; }) ||
        std::ranges::none_of(all, [](const auto& one) { return one.tax.isWithheld; }))
        return {};
    for (const auto& [name, tax, rate] : all)
        if (tax.isWithheld && rate == 0)
            return QString("ALÍQUOTA DO %1 NÃO FOI INFORMADA NA INSTALAÇÃO DA EMPRESA.").arg(name);
    for (const auto& [name, tax, rate] : all) {
        const double computed = tax.isWithheld ? FLOAT_ROUND(tax.base * rate / 100, 4) : 0;
        if (agree(tax.value, computed, 0.10)) continue;
        return QString(
                   "VALOR DO %1 NÃO BATE COM A BASE DE CÁLCULO E A ALÍQUOTA INFORMADA.\r\nVALOR do %1: %2\r\n"
                   "VALOR apurado: %3 ( + 0.10 OU - 0.10 )")
            .arg(name, moneyInColumn(tax.value), moneyInColumn(computed));
    }
    return {};
}
