#include "framework/codes/currency_quotation.h"

#include "framework/codes/dates.h"
#include "framework/state/hooks.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"

namespace TznADM {

QDate dayOfQuotation(const QString& date) {
    const QString text = date.trimmed();
    if (DMCONTAS.TBCONTAMOE.text("TIPOMOE") == u"M") return firstDayOf(text);
    const bool isDay = text.size() == 10 || text.size() == 8;
    return isDay ? TznOBRVCL::CTOD(text) : TznDATAS::STRING_TO_DATA(dtULTIMA_DATAdoMES, text);
}

bool ACHA_COTACAO(const QString& currency, const QString& date, TmsgOPCAO option) {
    REGISTRA("ACHA_COTACAO");
    znVALORdaCOTACAO = 0;
    Table& currencies = DMCONTAS.TBCONTAMOE;
    Table& quotations = DMCONTAS.TBCONTACOT;
    if (currency.trimmed().isEmpty() || !currencies.seek(currency)) return false;

    const bool monthly = currencies.text("TIPOMOE") == u"M";
    const QDate day = dayOfQuotation(date);
    if (day.isNull()) return false;

    const QString key = TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, day);
    const QString shown = day.toString(monthly ? "MM/yy" : "dd/MM/yy");
    while (!quotations.seek(currency, key)) {
        const QString question =
            "COTAÇÃO INEXISTENTE NA TABELA DE COTAÇÕES.\r\nMoeda: " + currency + "\r\nData: " + shown;
        if (option == msgSEM_MENSAGEM || !QuotedRun::isToBeAdded(question)) return false;
        hooks.addQuotation(shown);
    }
    znVALORdaCOTACAO = quotations.number("VALORCOT");
    return znVALORdaCOTACAO != 0;
}

bool QuotedRun::isToBeAdded(const QString& question) {
    for (const QuotedRun* run = s_current; run; run = run->m_outer)
        if (run->m_declined.contains(question)) return false;
    if (SIM_NAO(question, "Quer incluir a cotação ? ")) return true;
    for (QuotedRun* run = s_current; run; run = run->m_outer) run->m_declined << question;
    return false;
}

void QuotedRun::addWithoutValue(const QString& what, const QString& currency) {
    if (s_current) s_current->m_withoutValue << what + (currency.isEmpty() ? "" : " (" + currency + ")");
}

QString QuotedRun::namesWithoutValue() const {
    QStringList names = m_withoutValue;
    names.removeDuplicates();
    return names.isEmpty() ? QString() : "Sem a cotação da moeda, e por isso sem valor: " + names.join(", ");
}

}  // namespace TznADM
