#include "einvoice/nfe/sending_lock.h"

#include <optional>

#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/files/station_lock.h"

// The mark in the installation record tells everybody who is sending. It stays behind when his program dies;
// this lock does not, and therefore decides.
static std::optional<StationLock> sending;

static QString lockFile() {
    return DMARQUIVOS.TBARQINS.path() + ".REMESSA";
}

bool NFeM_REMESSAemANDAMENTO() {
    return !StationLock(lockFile()).isHeld();
}

static bool takeSending() {
    sending.reset();
    sending.emplace(lockFile());
    if (sending->isHeld()) return true;
    sending.reset();
    TznOBRVCL::MENSAGEM(
        "Já existe um usuário efetuando remessa de nota fiscal para aprovação neste instante. Não é possivel mais de um usuário fazer remessa ao mesmo tempo.\r\n"
        "Tente mais tarde, assim que a remessa em andamento for concluida.\r\n"
        "Usuário que está enviando: " +
            DMARQUIVOS.TBARQINS.text("USUEMINFE"),
        somERRO, "Remessa de nota fiscal tem que ser exclusivo");
    return false;
}

static bool mark(const QString& isSending, const QString& user) {
    Table& installation = DMARQUIVOS.TBARQINS;
    if (!LOCK_REG(installation)) return false;
    installation.set("SITEMINFE", isSending);
    installation.set("USUEMINFE", user);
    installation.post();
    return true;
}

bool NFeM_VERIFICAseLIBERADOparaREMESSA() {
    REGISTRA("NFeM_VERIFICAseLIBERADOparaREMESSA");
    if (!takeSending()) return false;
    if (mark("S", znGERAL.CODIGOUSU)) return true;
    sending.reset();
    return false;
}

void NFeM_LIBERACAOparaREMESSAdeNOTAS_FISCAIS() {
    REGISTRA("NFeM_LIBERACAOparaREMESSAdeNOTAS_FISCAIS");
    if (!sending) return;
    (void)mark("N", "");  // a mark that stays does not keep anybody from sending
    sending.reset();
}

static void offerRelease() {
    const Table& installation = DMARQUIVOS.TBARQINS;
    if (installation.text("SITEMINFE") != "S") {
        TznOBRVCL::MENSAGEM(
            "O SISTEMA DE FATURAMENTO NÃO ESTÁ BLOQUEADO PARA REMESSA DE NFeM PARA A SEFAZ.\r\n"
            "NÃO TEM NENHUM USUÁRIO REMETENDO NOTA FISCAL NESTE INSTANTE.",
            somERRO, "REMESSA DE NOTA ESTÁ LIBERADA.");
        return;
    }
    if (!takeSending()) return;
    sending.reset();
    const QString question =
        "Existe um usuário registrado como fazendo remessa de nota fiscal neste instante.\r\n"
        "Caso não esteja, o processamento deve ter sido interrompido durante uma remessa anterior.\r\n"
        "Verifique com certeza que este usuário não está efetuando remessa de nota fiscal eletrônica.\r\n"
        "Usuário registrado como emitindo: " +
        installation.text("USUEMINFE");
    if (SIM_NAO(question, "N_Confirma a Liberação para remessa de Nota Fiscal ?") && mark("N", ""))
        TznOBRVCL::MENSAGEM("Sistema liberado para remessa de Nota Fiscal.", somSUCESSO,
                            "Remessa de Nota liberada.");
}

void NFeM_SOLICITA_LIBERACAOparaREMESSAdeNOTAS_FISCAIS() {
    REGISTRA("NFeM_SOLICITA_LIBERACAOparaREMESSAdeNOTAS_FISCAIS");
    if (!USUACESSO(174)) return;
    Table& installation = DMARQUIVOS.TBARQINS;
    if (!ABRE_NAO_TEM_INDICE(installation, OpenMode::Shared)) return;
    offerRelease();
    installation.close();
}
