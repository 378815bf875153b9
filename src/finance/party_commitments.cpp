#include "finance/party_commitments.h"

#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/tables/sql.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/tables/change_group.h"

namespace {

constexpr int KDIREITOdeBAIXADOS = 67;

const struct Commitments {
    Table& table;
    const char *found, *log;
} places[] = {{DMCONTAS.TBCONTACOM, "Compromissos cadastrados.", "Com:"},
              {DMCONTAS.TBCONTAHCO, "Compromissos no Histórico.", "His:"},
              {DMCONTAS.TBCONTASUS, "Compromissos Suspensos.", "Sus:"}};

bool seekFirst(const Commitments& place, const QString& party, const QString& kind) {
    place.table.setFilter("TIPOCOMCOM = " + Table::quoted(kind));
    return place.table.seek(party);
}

bool removeCurrent(const Commitments& place) {
    Table& table = place.table;
    const QString party = table.text("CLIFORCOM"), reference = table.text("REFECOM");
    if (!ARQ_EXECSQLLIBERA(DMCONTAS.TBCONTAACO, "DELETE FROM CONTAACO WHERE CODIGOACO = ? AND REFEACO = ?",
                           {party, reference}) ||
        !ARQ_EXECSQLLIBERA(DMCONTAS.TBCONTARFI,
                           "DELETE FROM CONTARFI WHERE CODIGORFI = ? AND REFERFI = ? AND TIPOCOMRFI = ?",
                           {party, reference, table.text("TIPOCOMCOM")}) ||
        !LOCK_REG(table) || !table.remove())
        return false;
    GRAVALOG(eventoEXCLUSAO, place.log + party + "|" + reference);
    return true;
}

bool mayRemove(const QString& found, const QString& party) {
    if (!USUACESSO(KDIREITOdeBAIXADOS)) {
        TznOBRVCL::MENSAGEM(
            "   Usuário não tem perfil para a exclusão de Compromissos baixados.\r\nPara a exclusão de um "
            "Cliente/Fornecedor com Compromissos cadastrados\r\nnecessita deste perfil. Fale com seu "
            "supervisor.",
            somERRO);
        return false;
    }
    return SIM_NAO("     Código solicitado com " + found +
                       "\r\nSe confirmada a sua exclusão os mesmos também serão eliminados.\r\nContinua a "
                       "validação para sua exclusão ?",
                   "N_Código: " + party);
}

}  // namespace

bool COM_EXCCLIFOR(int open, const QString& party, const QString& kind) {
    REGISTRA("COM_EXCCLIFOR");
    if (!TBZNTABELAS(DMCONTAS.TBCONTACOM.number()).ISTBEXISTE) return true;
    const OpenTables tables(DMCONTAS.TBCONTACOM, {&DMCONTAS.TBCONTAHCO, &DMCONTAS.TBCONTASUS});
    if (!tables) return false;
    const Position commitments(DMCONTAS.TBCONTACOM), history(DMCONTAS.TBCONTAHCO),
        suspended(DMCONTAS.TBCONTASUS);

    QString found = open ? QString("Compromissos pendentes.") : QString();
    for (const Commitments& place : places)
        if (found.isEmpty() && seekFirst(place, party, kind)) found = place.found;
    if (found.isEmpty()) return true;
    if (!mayRemove(found, party)) return false;

    ChangeGroup changes;
    for (const Commitments& place : places)
        while (seekFirst(place, party, kind))
            if (!removeCurrent(place)) return false;
    changes.commit();
    return true;
}

bool CONTAATL_EXCLUSAO(const QString& party, const QString& kind) {
    REGISTRA("CONTAATL_EXCLUSAO");
    const Table& totals = DMCONTAS.TBCONTAATL;
    return !TBZNTABELAS(totals.number()).ISTBEXISTE ||
           ARQ_EXECSQLLIBERA(totals, "DELETE FROM CONTATOT WHERE CLIFORTOT = ? AND TIPCODTOT = ?",
                             {party, kind});
}
