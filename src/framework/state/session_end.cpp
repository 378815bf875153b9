#include "framework/state/session_end.h"

#include <unistd.h>
#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>

#include "framework/state/folders.h"
#include "framework/state/hooks.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/files/station_lock.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_sync.h"

// A company that never had a backup is past every period.
static constexpr qint64 KSEM_BACKUP = 9999;

[[noreturn]] static void endProcess() {
    hooks.endProcess();
    finishTables();
    // Windows may be open below this call: their objects are not worth a crash on the way out.
    std::_Exit(0);
}

void VERIFICA_PROGRAMA_EM_USO() {
    // Each account of the computer has a file of its own, for it could not open another one's.
    const QString name = QFileInfo(QCoreApplication::applicationFilePath()).fileName().toUpper() + "-" +
                         QString::number(qHash(files::roots().value("C:")), 16) + "-" +
                         QString::number(getuid()) + ".lock";
    static const StationLock lock(files::storedPath(QDir::temp().filePath(name)));  // until the process ends
    if (!lock.isTaken()) return;
    TznOBRVCL::MENSAGEM("ESTE PROGRAMA JÁ ESTÁ SENDO UTILIZADO NESTE EQUIPAMENTO.", somERRO, "Atenção...");
    endProcess();
}

static void remindOfBackup() {
    Table& company = DMARQUIVOS.TBEMPREINS;
    znGERAL.ARQUIVOSOK = false;
    if (!company.isOpen() && !ABRE_NAO_TEM_INDICE(company, OpenMode::Shared)) return;
    const QDate last = company.date("DTULTBACK");
    int period = company.integer("DIASBACK");
    company.close();
    if (period == 99) return;
    if (period == 0) period = 15;
    // One that was made under a wrong date, as next year's, would keep it quiet until then.
    const bool isUnknown = last.isNull() || last > qMax(znGERAL.DATADIA, QDate::currentDate());
    const qint64 days = isUnknown ? KSEM_BACKUP : last.daysTo(znGERAL.DATADIA);
    if (days <= period || !USUACESSO(100, usumsgSOMENTE_VALIDA)) return;
    const QString text =
        "   O período máximo para a elaboração de um BACK UP já foi ultrapassado. Verifique as datas mostradas abaixo.\r\n"
        "   Normalmente, durante o processamento, para executar o BackUp, estando no menu principal, entre no item chamado de SEGURANÇA e lá no item BACKUP DOS ARQUIVOS.\r\n"
        "Último Backup: " +
        TznOBRVCL::DTOC(last) + "\r\nData do Dia: " + TznOBRVCL::DTOC(znGERAL.DATADIA) +
        "\r\nPrazo decorrido: " + (isUnknown ? QString("----") : QString::number(days)) + " dias";
    if (SIM_NAO(text, "Deseja fazer o BackUp agora ?")) hooks.runBackup();
}

bool INI_ENCERRAMENTO() {
    REGISTRA("=1=>INI_ENCERRAMENTO");
    if (!znGERAL.ESTA_LOGADO()) return true;
    if (!SIM_NAO(znGERAL.CODIGOUSU + "\r\n\r\nConfirma saida do sistema ?", "Encerramento")) return false;
    hooks.stampLogout();
    remindOfBackup();
    TznOBRVCL::SIS_BEEP(somFINALIZA);
    GRAVALOG(eventoSAIDA + int(znGERAL.KznSISTEMAATUAL), "<=====");
    DBCLOSEGERAL();
    ELIMINA_DIR_PROVISORIO();
    return true;
}

void INI_ABORTA(const QString& message) {
    REGISTRA("INI_ABORTA");
    if (!message.isEmpty()) TznOBRVCL::MENSAGEM(message, somERRO);
    TznOBRVCL::SIS_BEEP(somFINALIZA);
    // Without the logout the next start would take this end for a crash. Whatever fails here must not keep
    // the program from ending, nor from doing the rest.
    notingErrors("INI_ABORTA", [] {
        if (znGERAL.ESTA_LOGADO()) hooks.stampLogout();
    });
    notingErrors("INI_ABORTA", DBCLOSEGERAL);
    notingErrors("INI_ABORTA", ELIMINA_DIR_PROVISORIO);
    znGERAL.CODIGOUSU.clear();
    endProcess();
}

static QString backupFolderError(const QString& folder) {
    const QString root = znGERAL.KDIR_RAIZCOMDRIVE;
    const auto areSame = [](const QString& a, const QString& b) { return a.toUpper() == b.toUpper(); };
    if (!VALIDA_NOMEdoDIRETORIO(folder, dirDIRETORIO_COMPLETO, tpinfOPCIONAL))
        return "Diretório de Backup: " + KMENS_GERAL;
    if (folder.size() < 2) return "DRIVE/LOCAL PARA O BACKUP PRECISAR TER PELO MENOS UMA LETRA - Ex.: A:";
    if (folder.size() == 2) {
        return folder == "A:" ? QString()
                              : "DRIVE/LOCAL NÃO PODE SER TIRADO NO DIRETÓRIO RAIZ DA UNIDADE INFORMADA.";
    }
    if (folder.mid(1, 2) != ":\\") {
        return "APÓS O DRIVE DEVERÁ SER INFORMADO O LOCAL DO BACKUP.\r\nEx.: C:\\ZUNOBACK ou C:\\ZUNOBACK\\EMPRESA";
    }
    if (folder.endsWith('\\')) return "O LOCAL DO BACKUP NÃO DEVERÁ TERMINAR COM UMA \\";
    if (areSame(folder.mid(2), root.mid(2))) {
        return "LOCAL DO BACKUP NÃO PODERÁ TER O MESMO NOME DO DIRETÓRIO ATUAL.\r\nLocal do Backup: " +
               folder.mid(2) + "\r\nDiretório atual: " + root.mid(2);
    }
    if (areSame(folder.section('\\', 0, -2), root)) {
        return "DIRETÓRIO RAIZ PARA BACKUP NÃO PODE SER O MESMO DIRETÓRIO RAIZ DO SISTEMA.";
    }
    if (folder.count('\\') < 2) {
        return "SISTEMA MULTIEMPRESA: PRECISA INFORMAR UM SUB-DIRETÓRIO PARA O BACKUP PREFERENCIALMENTE COM O MESMO NOME DA EMPRESA.";
    }
    return {};
}

bool INS_LOCALBACKKMENS(const QString& folder) {
    REGISTRA("INS_LOCALBACKKMENS");
    KMENS_GERAL = backupFolderError(folder);
    return KMENS_GERAL.isEmpty();
}

bool CONFIRMACAOdeBACKUP(int historyCode, const QString& account, const QString& accountName,
                         const QString& history, const QString& message) {
    REGISTRA("CONFIRMACAOdeBACKUP");
    QString text = message;
    if (text.isEmpty()) {
        text =
            "   Antes de executar esta função, deverá ser tirado um BACK UP.\r\n"
            "   Caso o mesmo já tenha sido tirado, responda afirmativamente a pergunta: \r\n";
    }
    if (!account.isEmpty() || historyCode) text += QString(58, '-') + "\r\n";
    if (!account.isEmpty()) text += "Conta: " + account + " - " + accountName.trimmed() + "\r\n";
    if (historyCode)
        text += "Histórico: " + TznOBRVCL::INTtoSTR_ESPACOS(historyCode, 3) + " - " + history.trimmed();
    return SIM_NAO(text, "Confirma a execução da função solicitada ?");
}
