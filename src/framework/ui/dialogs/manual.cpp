#include "framework/ui/dialogs/manual.h"

#include "framework/state/folders.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/files.h"
#include "framework/text/conversions.h"
#include "platform/files/file_operations.h"

// Viewers refuse help files on the network, so they are read from a copy on this computer.
void OBR_ABRHLPWIN(ThelpQUALTEXTO manual) {
    const QString folder = znGERAL.KDIR_RAIZCOMDRIVE + "\\", local = prDIR_TEMPORARIO() + "\\";
    QStringList names{LEITURA_PARAMETRO("AJUDA", "MANUAL"), LEITURA_PARAMETRO("AJUDA", "GERAL")};
    if (manual == helpMANUALdoWINDOWS) names = QStringList(LEITURA_PARAMETRO("AJUDA", "WINDOWS"));
    for (const QString& name : names) {
        if (!files::fileExists(folder + name)) {
            TznOBRVCL::MENSAGEM("ESTE MANUAL NÃO ESTÁ INSTALADO.\r\nArquivo procurado: " + folder + name,
                                somERRO);
            return;
        }
        if (!OBR_COPIAARQ(folder + name, local + name, msgCOM_MENSAGEM)) return;
    }
    SHELL_EXECUTA(local + names.first());
}
