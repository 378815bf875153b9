#include "orders/quotes/quote_mark.h"

#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/dialogs/value_dialog.h"
#include "framework/ui/messages.h"
#include "orders/integration/quote_link.h"
#include "orders/quotes/quote.h"
#include "platform/ui/dialogs.h"

namespace {

Table& quotes = DMFATURA.TBFATURCTV;
constexpr int kRightToFree = 174;

// Test and change are one step under the record's lock. False: the record is in use, or `holder` tells of
// another mark than the one expected.
bool replaceMark(const QString& expected, const QString& user, QString& holder) {
    if (!LOCK_REG(quotes)) return false;
    holder = ABREFLAG(flg04a13SITMANTCTV);
    const bool isReplaced = holder == expected && GRAVAFLAG(flg04a13SITMANTCTV, user);
    quotes.post();
    return isReplaced;
}

bool TRATAbloqueioCOTACAO_VERIFICAseLIBERADO(int quote) {
    REGISTRA("TRATAbloqueioCOTACAO_VERIFICAseLIBERADO");
    if (!FATURCTV_DBSEEK(quote)) return false;
    QString holder;
    if (replaceMark({}, znGERAL.CODIGOUSU, holder)) return true;
    if (!holder.isEmpty())
        APRESENTA_KMENS(
            "Já existe um usuário fazendo manutenção na cotação solicitada neste instante. Não é possível mais de um usuário fazer manutenção ao mesmo tempo.\r\n"
            "Tente mais tarde, assim que a manutenção em andamento for concluída.\r\n"
            "Usuário em manutenção: " +
                holder,
            QString("Manutenção tem que ser exclusivo - Cotação: %1").arg(quote));
    return false;
}

// A mark that has been freed and taken by somebody else meanwhile is his.
bool TRATAbloqueioCOTACAO_LIBERACAO(int quote, const QString& user) {
    REGISTRA("TRATAbloqueioCOTACAO_LIBERACAO");
    const Position position(quotes);
    QString holder;
    return seekQuote(quote) && replaceMark(user, {}, holder);
}

// 0: the user has given up. Otherwise the table stands on it.
int askForQuote() {
    TgetGERAL dialog;
    dialog.KCABECdaJANELA = "Liberação da Cotação de Venda";
    dialog.KCABEClimiteINI = "Número da Cotação a ser liberada:";
    dialog.KTAMANHOdoCAMPO = 6;
    while (dialog.GET_GERAL(getTIPO_INTEIRO)) {
        if (seekQuote(dialog.vtLIMINIINT)) return dialog.vtLIMINIINT;
        APRESENTA_KMENS(
            QString("NÚMERO DA COTAÇÃO INFORMADO NÃO LOCALIZADO NO CADASTRO DE COTAÇÕES DE VENDAS.\r\n"
                    "No. solicitado: %1")
                .arg(dialog.vtLIMINIINT));
    }
    return 0;
}

}  // namespace

QuoteMark::QuoteMark(int quote) : m_quote(quote), m_isHeld(TRATAbloqueioCOTACAO_VERIFICAseLIBERADO(quote)) {}

QuoteMark::~QuoteMark() {
    if (m_isHeld) showingTableErrors([this] { TRATAbloqueioCOTACAO_LIBERACAO(m_quote, znGERAL.CODIGOUSU); });
}

void CTV_MANUTENCAOdaCOTACAO_SOLICITA_LIBERACAO() {
    REGISTRA("=1=>CTV_MANUTENCAOdaCOTACAO_SOLICITA_LIBERACAO");
    if (!USUACESSO(kRightToFree)) return;
    const OpenTables tables(quotes);
    const int quote = tables ? askForQuote() : 0;
    if (quote == 0) return;
    const QString holder = ABREFLAG(flg04a13SITMANTCTV);
    if (holder.isEmpty())
        return dialogs::message(
            "A cotação de venda informada NÃO está bloqueada para manutenção.\r\n"
            "Não tem nenhum usuário em Manutenção nessa cotação neste instante.",
            "Cotação de Venda está liberada.");
    const bool isWanted = SIM_NAO(
        "Existe um usuario registrado em Manutenção na cotação neste instante.\r\n"
        "Caso não esteja, o processamento deve ter sido interrompido durante a manutenção.\r\n"
        "Verifique com certeza que este usuário não está em manutenção nesta cotação.\r\n"
        "Usuário registrado: " +
            holder,
        "N_Confirma a Liberação para manutenção dessa cotação ?");
    if (!isWanted || !TRATAbloqueioCOTACAO_LIBERACAO(quote, holder)) return;
    GRAVALOG(kRightToFree, QString("CTV liberada: %1 | ").arg(quote) + holder);
    dialogs::message("Cotação de venda liberada para manutenção.", "Cotação liberada.");
}
