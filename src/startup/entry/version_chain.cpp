#include "startup/entry/version_chain.h"

#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/progress.h"

static void confirmChange(const QString& stored, const QString& wanted) {
    const QString versions =
        "\r\nVersão da empresa: " + stored + "\r\nVersão do Sistema: " + znGERAL.KVERSAOemUSOdoEXECUTAVEL_7;
    if (stored > wanted) {
        INI_ABORTA(
            "   A versão do Sistema que está em processamento é anterior a versão informada no Arquivo de "
            "instalação da empresa. Atualize o Sistema nesta estação." +
            versions);
    }
    if (KPASSOSdaTROCAdaVERSAO.isEmpty() || stored < KPASSOSdaTROCAdaVERSAO.first().version) {
        INI_ABORTA(
            "   A versão da empresa para a qual se está iniciando a troca é anterior a versão que este "
            "Sistema consegue atualizar. Faça antes a troca com uma versão intermediária do Sistema." +
            versions);
    }
    if (!SIM_NAO("Será iniciado um processo de troca de Versão - De: " + stored + " para: " + wanted,
                 "Confirma a troca de versão ?"))
        INI_ABORTA({});
}

static void noteVersion(const QString& version) {
    if (!writeColumn(DMARQUIVOS.TBARQINS, "VERSAO", version)) INI_ABORTA({});
}

void TROCAdaVERSAO() {
    const QString stored = DMARQUIVOS.TBARQINS.text("VERSAO").left(4);
    const QString wanted = znGERAL.KVERSAOemUSOdoEXECUTAVEL_4();
    if (stored == wanted) return;
    REGISTRA("=1=>TROCAdaVERSAO: " + stored);
    confirmChange(stored, wanted);
    znGERAL.KPRIMEIRAVERSAOcomTROCA = stored;
    TznBARRA bar;
    bar.INICIALIZA(int(KPASSOSdaTROCAdaVERSAO.size()), "Aguarde. Efetuando o processo de Troca de Versao...");
    for (const PassoTROCAdaVERSAO& step : std::as_const(KPASSOSdaTROCAdaVERSAO)) {
        bar.SO_CONTA();
        if (step.version <= stored || step.version > wanted) continue;
        bar.ATUALIZA_TITULO_BARRA("Aguarde. Iniciando a troca para a Versão " + step.version);
        znGERAL.KVERSAOINICIALdaTROCA = step.version;
        znGERAL.ARQUIVOSOK = false;
        step.change();
        if (znGERAL.ARQUIVOSOK) {
            INI_ABORTA(
                "Algum outro usuário esta utilizando o sistema neste instante. Para efetuar a troca de "
                "versão será necessário trabalhar em Modo exclusivo.\r\nO processamento será encerrado. "
                "Assim que for possível, tente novamente.");
        }
        noteVersion(step.version);
    }
    bar.ENCERRA();
    noteVersion(wanted);
    TznOBRVCL::MENSAGEM(
        "   A troca de versão foi concluída com sucesso.\r\nPara conhecer as alterações que foram efetuadas, "
        "acione o item de \"Ajuda\" e em seguida \"Índice\", onde será apresentado um resumo de cada mudança "
        "de versão.",
        somSUCESSO);
}
