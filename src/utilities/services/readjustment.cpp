#include "utilities/services/readjustment.h"

#include "billing_tables/services/contracted_services.h"
#include "framework/codes/currency_quotation.h"
#include "framework/codes/dates.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"

namespace {

Table& service = DMCONTAS.TBCONTASER;

bool isInvalid(const QString& month) {
    return !month.isEmpty() && firstDayOf(month).isNull();
}

QString objectionToPercentages(const Readjustment& r) {
    if (r.firstPercent == 0)
        return r.secondPercent == 0 ? "" : "FOI INFORMADO O 2o. % DE CORREÇÃO SEM O 1o. NÃO PODE.";
    if (r.secondPercent == 0 && r.firstShare == 0 && r.secondShare == 0) return {};
    if (r.firstShare == 0) return "FOI SOLICITADO CÁLCULO DE CORREÇÃO PROPORCIONAL SEM O 1o. % DE PROPORÇÃO.";
    if (r.secondShare == 0)
        return "FOI SOLICITADO CÁLCULO DE CORREÇÃO PROPORCIONAL SEM O 2o. % DE PROPORÇÃO.";
    const double shares = FLOAT_ROUND(r.firstShare + r.secondShare, 2);
    if (shares == 100) return {};
    return "A SOMA DOS % DE PROPORÇÃO PARA A CORREÇÃO PROPORCIONAL NÃO ESTÁ BATENDO 100%.\r\nInformado: " +
           TRANSF(shares, "@E 999.99");
}

QString objectionToCurrencyMonths(const Readjustment& r) {
    const QString &old = r.currencyMonth, &next = r.newCurrencyMonth;
    if (r.firstPercent != 0) {
        if (!next.isEmpty())
            return "% DE CORREÇÃO E NOVA DATA DA MOEDA CORRIGIDA FORAM INFORMADOS JUNTOS.\r\nNÃO PODE. SOMENTE UM DELES PODERÁ SER INFORMADO.";
        return old.isEmpty()
                   ? ""
                   : "DATA DA MOEDA ATUAL FOI INFORMADA COM % DE CORREÇÃO.\r\nNÃO PODE SER INFORMADA.";
    }
    if (next.isEmpty() && !r.isByHand)
        return "% DE CORREÇÃO E NOVA DATA DA MOEDA CORRIGIDA NÃO FORAM INFORMADOS.\r\nUM DELES DEVERÁ SER INFORMADO.";
    if (old.isEmpty() && !r.isByHand) return "DATA DA MOEDA ATUAL NÃO FOI INFORMADA.";
    if (isInvalid(old)) return "DATA DA MOEDA ATUAL INFORMADA NÃO É VÁLIDA: " + old;
    if (isInvalid(next)) return "NOVA DATA DA MOEDA CORRIGIDA INFORMADA NÃO É VÁLIDA: " + next;
    if (old.isEmpty() || next.isEmpty()) return {};
    if (next == old) return "NOVA DATA DA MOEDA CORRIGIDA IGUAL A DATA ATUAL.";
    return firstDayOf(next) < firstDayOf(old) ? "NOVA DATA DA MOEDA CORRIGIDA MENOR QUE A DATA ATUAL." : "";
}

QString objectionToNextMonths(const Readjustment& r) {
    if (r.nextMonth.isEmpty()) return "DATA DO PRÓXIMO REAJUSTE ATUAL NÃO FOI INFORMADA.";
    if (isInvalid(r.nextMonth)) return "DATA DO PRÓXIMO REAJUSTE ATUAL NÃO É VÁLIDA: " + r.nextMonth;
    if (r.newNextMonth.isEmpty()) return "DATA DO PRÓXIMO REAJUSTE CORRIGIDA NÃO FOI INFORMADA.";
    if (isInvalid(r.newNextMonth))
        return "DATA DO PRÓXIMO REAJUSTE CORRIGIDA NÃO É VÁLIDA: " + r.newNextMonth;
    return firstDayOf(r.newNextMonth) < firstDayOf(r.nextMonth)
               ? "DATA DO PRÓXIMO REAJUSTE CORRIGIDA MENOR QUE A DATA ATUAL."
               : "";
}

// What was typed for one part of the price leaves the other as it is.
double factorOfPercentages(const Readjustment& r) {
    if (r.firstPercent == 0 || r.firstShare == 0) return 1 + r.firstPercent / 100;
    return (1 + r.firstPercent / 100) * r.firstShare / 100 +
           (1 + r.secondPercent / 100) * r.secondShare / 100;
}

// 0 when there is none.
double quotationIn(const QString& month) {
    const QString currency = service.text("CODMOESER");
    return !currency.isEmpty() && TznADM::ACHA_COTACAO(currency, month, msgSEM_MENSAGEM)
               ? TznADM::znVALORdaCOTACAO
               : 0;
}

}  // namespace

QString Readjustment::objection() const {
    for (const auto check : {objectionToPercentages, objectionToCurrencyMonths, objectionToNextMonths})
        if (const QString text = check(*this); !text.isEmpty()) return text;
    return {};
}

bool Readjustment::applyToService(bool& needsNotice) const {
    if (!LOCK_REG(service)) return false;
    if (service.text("DATPRXREA") != nextMonth) {  // another station has just readjusted it
        service.cancel();
        return false;
    }
    double factor = factorOfPercentages(*this);
    bool keepsValue = false;
    if (firstPercent == 0) {
        // When the currency has fallen, the price in reais stays what it was.
        const double before = quotationIn(service.text("DTMOEDA")), after = quotationIn(newCurrencyMonth);
        keepsValue = after != 0 && before > after;
        if (keepsValue) factor = before / after;
        service.set("DTMOEDA", newCurrencyMonth);
    }
    setUnitCost(FLOAT_ROUND(service.number("CUSUNICON") * factor, 6));
    service.set("DATPRXREA", newNextMonth);
    service.post();
    needsNotice |= !keepsValue;
    return true;
}
