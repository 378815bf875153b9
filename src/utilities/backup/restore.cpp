#include <QScopedValueRollback>

#include "billing_tables/billing_parameters.h"
#include "company/password_prompt.h"
#include "company/users_table.h"
#include "einvoice/tools/sent_documents.h"
#include "framework/state/folders.h"
#include "framework/state/hooks.h"
#include "framework/state/ini.h"
#include "framework/state/rights.h"
#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/usage_log.h"
#include "framework/tables/damaged_tables.h"
#include "framework/tables/file_names.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/files/station_lock.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_files.h"
#include "utilities/backup/backup.h"
#include "utilities/backup/backup_form.h"
#include "utilities/backup/folder_swap.h"
#include "utilities/backup/restored_orders.h"
#include "utilities/users_kept_out.h"

using TznOBRVCL::MENSAGEM;

namespace {

constexpr int kRestoreRight = 113;

FolderSwap swapOfData() {
    return {znGERAL.KDIR_EMPRESAATUAL, FolderSwap::SameTables};
}

// Held by the station that restores the company.
QString restoreLock() {
    return znGERAL.KDIR_EMPRESAATUAL + "\\RECUPERA.LCK";
}

void findUsersTable() {
    Table &module = DMARQUIVOS.TBARQINS, &users = DMARQUIVOS.TBZUNOPUSU;
    if (!files::fileExists(module.path())) return;
    const OpenTables opened(module, ABRE_NAO_TEM_INDICE);
    if (!opened) return;
    PREPDATABASENAME(users, module.text("CADUSU"));
    if (!files::fileExists(users.path())) PREPDATABASENAME(users, znGERAL.KDIR_EMPRESAATUAL + "\\");
}

// A users table out of a backup has its maker logged in and everybody else blocked, maybe this user too.
enum class Users { OfToday, OfBackup };
void releaseUsers(Users which) {
    findUsersTable();
    Table& users = DMARQUIVOS.TBZUNOPUSU;
    if (!files::fileExists(users.path())) return;
    const QScopedValueRollback nobody(znGERAL.CODIGOUSU, KUSUARIO_SEM_LOGIN);
    const OpenTables opened(users, ABRE_SEM_INDICE);
    if (!opened || !ZUNOPUSU_BLOQ_LIB_GERAL(usuopcLIBERACAO, opcSEM_CONFIRMACAO)) return;
    if (which == Users::OfToday) return;
    const QString restored = files::absolutePath(znGERAL.KDIR_EMPRESAATUAL + "\\" + users.fileName());
    if (files::absolutePath(users.path()).compare(restored, Qt::CaseInsensitive) != 0) return;
    for (bool found = users.first(); found; found = users.next())
        if (users.text("LOGINUSU") == "S") ATUALIZA_LOGOUTdoUSUARIO();
}

// Returns what the user has to know about the notes that were sent since the backup, in lines.
QStringList settleOrders(const QDate& backup, bool knowsCommonTables = true) {
    const QString former = swapOfData().oldFolder();
    QStringList aboutNotes, cancelled;
    if (knowsCommonTables) showingTableErrors([&] { followRestoredOrders(former); });
    showingTableErrors([&] { aboutNotes = continueBehindSentDocuments(backup); });
    showingTableErrors([&] { cancelled = serviceNotesCancelledSince(former); });
    if (!cancelled.isEmpty())
        aboutNotes << "Notas de serviço canceladas depois do Backup, que devem ser canceladas outra vez: " +
                          cancelled.join(", ");
    return aboutNotes;
}

constexpr const char *kSection = "INSTEMPRESA", *kToBeSettled = "PEDIDOSRECUPERADOS";

enum class LeftToNextEntry { Nothing, CommonTables, Everything };

// The next entry brings tables of a former version up to date, and only then can they be read. Before the
// login nobody may know yet where the tables are that the company shares, or which modules take part.
LeftToNextEntry leftToNextEntry() {
    using enum LeftToNextEntry;
    Table& module = DMARQUIVOS.TBARQINS;
    const OpenTables opened(module, ABRE_NAO_TEM_INDICE);
    if (!opened) return Nothing;
    if (module.text("VERSAO").left(4) != znGERAL.KVERSAOemUSOdoEXECUTAVEL_4()) return Everything;
    // The company may have worked with other folders until now.
    const auto isElsewhere = [&](const char* column, const Table& table) {
        const QString path = module.text(column), own = znGERAL.KDIR_EMPRESAATUAL + "\\",
                      folder = path.contains('\\') ? path.section('\\', 0, -2) + "\\" : own;
        return files::absolutePath(folder + table.fileName())
                   .compare(files::absolutePath(table.path()), Qt::CaseInsensitive) != 0;
    };
    const bool isLeft =
        isElsewhere("CADCLI", DMCONTAS.TBCONTACLI) || isElsewhere("CADFOR", DMCONTAS.TBCONTAFOR) ||
        isElsewhere("CADCOM", DMCONTAS.TBCONTACOM) || isElsewhere("CADMAT", DMESTOQUE.TBESTOQmat) ||
        isElsewhere("CADPLA", DMCTGERAL.TBCONTBPLA) ||
        (ABREFLAG(flg35PFAT_I_CONTAS) == "S" && !znGERAL.IS_I_CONTAS) ||
        (ABREFLAG(flg36PFAT_I_CONTABIL) == "S" && znGERAL.STR_I_CONTABIL == defintSEM_INTEGRACAO) ||
        (ABREFLAG(flg37PFAT_I_ESTOQUE) == "S" && !znGERAL.IS_I_ESTOQUE);
    return isLeft ? CommonTables : Nothing;
}

QString RES_FINALIZA(Users users, const QDate& backup) {
    REGISTRA("RES_FINALIZA");
    noteDamagedTables(znGERAL.KDIR_EMPRESAATUAL, {});
    using enum LeftToNextEntry;
    LeftToNextEntry left = Nothing;
    showingTableErrors([&] { left = leftToNextEntry(); });
    if (left != Nothing &&
        !TiniTRATA(iniCONFIG_EMPRESA)
             .GRAVACAO_INI(kSection, kToBeSettled, backup.isValid() ? backup.toString(Qt::ISODate) : "S"))
        left = Nothing;
    const QStringList aboutNotes = left == Everything ? QStringList() : settleOrders(backup, left == Nothing);
    stampCompanyRecord("DTULTREC");
    showingTableErrors([&] { releaseUsers(users); });
    return aboutNotes.isEmpty() ? QString() : "\r\n\r\n" + aboutNotes.join("\r\n");
}

// Companies and users that were made since the backup stand in no other table. What a new installation begins with is
// no register yet: there the backup's are wanted. Whether the users are those of today.
bool keepRegistersOfToday(const QString& restoredFolder) {
    const QString here = znGERAL.KDIR_EMPRESAATUAL + "\\", users = "ZUNOPUSU.DBF";
    QMap<QString, int> records;
    for (const QString& name :
         {QString("ZUNOEMPR.DBF"), users, QString("ZUNOUEMP.ADT"), QString("ZUNOULOG.ADT")}) {
        Table table(here + name);
        try {
            if (files::fileExists(table.path()) && table.open(OpenMode::Shared, IndexUse::Ignore))
                records[name] = int(table.recordCount());
        } catch (const TableError&) {
            // A damaged one comes back.
        }
    }
    if (records.value("ZUNOEMPR.DBF") < 2 && records.value(users) < 2) return false;
    for (const QString& name : records.keys()) {
        files::removeFile(restoredFolder + "\\" + name);
        files::removeFile(restoredFolder + "\\" + indexPath(name));
    }
    return records.contains(users);
}

bool RES_TROCADISCO(const QString& folder) {
    REGISTRA("RES_TROCADISCO");
    if (folder.isEmpty() || !files::folderExists(folder)) {
        return APRESENTA_KMENS(
            "A PASTA INFORMADA PARA A RECUPERAÇÃO DE ARQUIVOS NÃO FOI LOCALIZADA NO DISCO.\r\n"
            "Pasta informada: " +
            folder);
    }
    // A backup may have been stopped on its last step. If that can't be made up for, its files won't add up.
    if (!ehDIRETORIOdoSISTEMA(folder)) (void)FolderSwap(folder, FolderSwap::AllFiles).finish();
    return !filesIn(folder).isEmpty() ||
           APRESENTA_KMENS(
               "   A Pasta especificada para o sistema providenciar a\r\n"
               "recuperação dos arquivos, não contém nenhum arquivo\r\n"
               "gravado. Verifique se você possue alguma outra cópia\r\npara utilizar na recuperação.",
               "PASTA VAZIA");
}

bool isMeantForThisFolder(const BackupLabel& label) {
    // Stations know one folder under different drives. One that is too long for the label can't be told from
    // its neighbours, so the user is asked.
    const QString here = RECUPERA_DIRsemDRIVE(znGERAL.KDIR_EMPRESAATUAL);
    if (RECUPERA_DIRsemDRIVE(label.sourceFolder).compare(here, Qt::CaseInsensitive) == 0) return true;
    return SIM_NAO(
        "   A Pasta de origem informado no Backup não\r\n"
        "confere com a Pasta atual, no qual se esta tentando\r\n"
        "fazer a recuperação. Se isto ocorrer todos os dados da\r\n"
        "empresa da Pasta atual serão perdidos.\r\n"
        "Para continuar a Recuperação,  responda afirmativamente\r\na pergunta acima: \r\n"
        "   - Pasta de origem: " +
            label.sourceFolder +
            "\r\n   - Pasta em uso atual: " + files::absolutePath(znGERAL.KDIR_EMPRESAATUAL),
        "Prossegue nesta Pasta ? ");
}

// Other companies would lose what they have written there since the backup. Nothing: the user gives up.
std::optional<bool> keepsCommonTables() {
    const QStringList companies = hooks.companiesWithOurTables();
    if (companies.isEmpty()) return false;
    const QString names = "\r\nEmpresas: " + companies.join(", ");
    if (SIM_NAO(
            "OUTRAS EMPRESAS TAMBÉM UTILIZAM ARQUIVOS DESTA PASTA. MANTIDOS COMO ESTÃO, ELES ACOMPANHAM OS PEDIDOS RECUPERADOS." +
                names,
            "Mantém os arquivos em comum ?"))
        return true;
    if (SIM_NAO("OS ARQUIVOS EM COMUM VOLTARÃO À POSIÇÃO DO BACKUP PARA TODAS AS EMPRESAS." + names,
                "N_Prossegue com a Recuperação ?"))
        return false;
    return {};
}

// A damaged one comes back all the same.
void leaveOutCommonTables(const QString& restoredFolder) {
    const QString here = znGERAL.KDIR_EMPRESAATUAL + "\\",
                  own = files::absolutePath(znGERAL.KDIR_EMPRESAATUAL).toUpper() + "\\";
    const auto isCommon = [&](const QString& path) {
        const QStringList folders = hooks.foldersOfSharers(Table(path))("FATURPED");
        return std::ranges::any_of(folders, [&](const QString& folder) { return folder != own; });
    };
    const auto stem = [](const QString& name) { return name.section('.', 0, 0); };
    const QStringList damaged = damagedTablesOf(znGERAL.KDIR_EMPRESAATUAL);
    QStringList kept;
    for (const QString& name : filesIn(restoredFolder))
        if (isTableFile(name) && !damaged.contains(name) && files::fileExists(here + name) &&
            isCommon(here + name) && probeTable(here + name, false) != TableState::Damaged)
            kept << stem(name);
    for (const QString& name : filesIn(restoredFolder))  // with their indexes and texts
        if (kept.contains(stem(name))) files::removeFile(restoredFolder + "\\" + name);
}

// Told before anything is moved; commit() looks once more.
QString tableInUse() {
    for (const QString& name : filesIn(znGERAL.KDIR_EMPRESAATUAL)) {
        const QString path = znGERAL.KDIR_EMPRESAATUAL + "\\" + name;
        if (isTableFile(name) && probeTable(path, true) == TableState::InUse)
            return "ARQUIVO EM USO POR OUTRA ESTAÇÃO OU MÓDULO. NENHUM ARQUIVO FOI ALTERADO.\r\nArquivo: " +
                   path;
    }
    return {};
}

QString swapFailure() {
    return "NÃO CONSEGUIU SUBSTITUIR OS ARQUIVOS DA EMPRESA PELOS DO BACKUP.\r\n"
           "Verifique se a pasta permite gravação e se nenhum arquivo está em uso.\r\nPasta: " +
           znGERAL.KDIR_EMPRESAATUAL;
}

class TFRMZNBACRECRESTORE : public BackupForm {
  public:
    explicit TFRMZNBACRECRESTORE(TopcCONFIRMA confirmation)
        : BackupForm(
              {"Confirma RECUPERAÇÃO dos arquivos desta empresa ?",
               "   Esta função irá providenciar a RECUPERAÇÃO dos arquivos necessários ao sistema, a partir de um BACK UP tirado anteriormente.\r\n   Este BACK UP poderá não estar atualizado tanto quanto estavam os seus dados, quando ocorreu a perda.",
               "Informe a Pasta de onde será LIDO o Backup.", colors::Red}),
          KISTEMUSUACESSOVAR(confirmation) {
        TXTLOCALBACK.setReadOnly(true);
        if (LOCALBACKANT.isEmpty()) TXTLOCALBACK.setText("C:\\ZUNOBACK");
        BTNOPENDIR.setToolTip("Escolha o Local onde se encontra o BackUp a ser utilizado");
    }

    bool isRestored = false;
    QString aboutNotes;

  private:
    bool confirm() override {
        std::optional<UsersKeptOut> others;
        if (KISTEMUSUACESSOVAR == opcCOM_CONFIRMACAO) {
            if (!others.emplace(opcSEM_CONFIRMACAO)) return false;
            GRAVALOG(kRestoreRight, "Recuperação de Backup");
        }
        DBCLOSEGERAL();
        isRestored = EFETUA_RECUPERACAOdosARQUIVOS(TXTLOCALBACK.text());
        if (isRestored) aboutNotes = RES_FINALIZA(m_users, m_day);
        return true;
    }

    bool EFETUA_RECUPERACAOdosARQUIVOS(const QString& folder) {
        REGISTRA("EFETUA_RECUPERACAOdosARQUIVOS");
        if (!RES_TROCADISCO(folder)) return false;
        const auto label = readBackupLabel(folder);
        if (!label) {
            return APRESENTA_KMENS(
                "   A Pasta especificada para o sistema providenciar a\r\n"
                "recuperação dos arquivos, não corresponde com o que\r\n"
                "deveria ser informado. Verifique se o nome esta correto\r\n"
                "ou porque os arquivos não estão disponíveis.",
                "PASTA INCORRETA");
        }
        m_day = label->day;
        if (!isMeantForThisFolder(*label)) return false;
        const std::optional<bool> keepsCommon = keepsCommonTables();
        return keepsCommon && APRESENTA_KMENS(replaceData(folder, *label, *keepsCommon));
    }

    // What went wrong; empty when the data are those of the backup.
    QString replaceData(const QString& folder, const BackupLabel& label, bool keepsCommonTables) {
        const CURSORESPERA wait;
        const StationLock alone(restoreLock());
        const FolderSwap swap = swapOfData();
        if (!alone.isHeld() || !swap.begin()) return swapFailure();
        QString failure = unpackBackup(folder, label, swap.newFolder(),
                                       showProgress(filesIn(folder).size(), "Recuperando o arquivo: "));
        showStep({});
        if (failure.isEmpty()) failure = tableInUse();
        if (failure.isEmpty() && keepsCommonTables) leaveOutCommonTables(swap.newFolder());
        if (failure.isEmpty() && keepRegistersOfToday(swap.newFolder())) m_users = Users::OfToday;
        if (failure.isEmpty()) return swap.commit() ? QString() : swapFailure();
        swap.discard();
        return failure;
    }

    const TopcCONFIRMA KISTEMUSUACESSOVAR;
    Users m_users = Users::OfBackup;
    QDate m_day;  // of the backup
};

bool userWantsRestore() {
    return USUACESSO(kRestoreRight) && SOLICITAaSENHAdoUSUARIO(KSENHAdoPROPRIO_USUARIO) &&
           SIM_NAO(
               "   Você está solicitando para fazer uma Recuperação dos Arquivos.\r\n"
               "É importante lembrar que após essa função ser executada a situação\r\n"
               "dos dados disponíveis para uso será a existente no Bach-Up que está\r\n"
               "sendo informado ao sistema.\r\nVerifique e confirme a data que foi feito esse Back-Up.",
               "N_Confirma a Recuperação dos Arquivos ?");
}

}  // namespace

void ZNBACREC_RESTORE(TopcCONFIRMA KISTEMUSUACESSOVAR) {
    REGISTRA("=1=>ZNBACREC_RESTORE");
    if (KISTEMUSUACESSOVAR == opcCOM_CONFIRMACAO && !userWantsRestore()) return;
    TFRMZNBACRECRESTORE form(KISTEMUSUACESSOVAR);
    if (!form.exec()) return;
    if (form.isRestored) {
        MENSAGEM(
            "   Recuperação concluída com sucesso. O Sistema será\r\n"
            "agora encerrado. Em seguida, entre novamente no mesmo,\r\ncomo se faz normalmente.\r\n\r\n"
            "Os arquivos substituídos ficaram na pasta: " +
                swapOfData().oldFolder() + form.aboutNotes,
            somSUCESSO, "RECUPERAÇÃO CONCLUÍDA COM SUCESSO");
    } else {
        MENSAGEM(
            "   Esta Recuperação não foi concluída satisfatoriamente.\r\n"
            "Portanto não deverá ser considerada para a utilização do sistema,\r\n"
            "em seguida. Tente faze-la novamente ou utilize uma cópia anterior\r\nde Backup, caso exista uma.",
            somERRO, "RECUPERAÇÃO IRREGULAR");
    }
    INI_ABORTA({});
}

void finishInterruptedRestore() {
    const FolderSwap swap = swapOfData();
    if (!swap.isPending()) return;
    constexpr int patience = 60'000;  // its station may still be at it
    const StationLock alone(restoreLock(), patience);
    if (!swap.isPending()) return;
    DBCLOSEGERAL();
    if (!alone.isHeld() || !swap.finish()) INI_ABORTA(swapFailure());
    const QString aboutNotes = RES_FINALIZA(Users::OfBackup, {});
    MENSAGEM("Uma Recuperação dos Arquivos desta empresa havia sido interrompida e foi concluída agora." +
                 aboutNotes,
             somSUCESSO);
}

void settleRestoredOrders() {
    TiniTRATA settings(iniCONFIG_EMPRESA);
    const QString backup = settings.LEITURA_INI(kSection, kToBeSettled);
    if (backup.isEmpty() || !settings.GRAVACAO_INI(kSection, kToBeSettled, {})) return;
    const QStringList aboutNotes = settleOrders(QDate::fromString(backup, Qt::ISODate));
    if (!aboutNotes.isEmpty()) MENSAGEM(aboutNotes.join("\r\n"), somPARA_TIP);
}

void offerRestore(const QString& reason) {
    if (SIM_NAO(
            reason +
                "\r\n\r\n   Caso seja necessária a recuperação dos arquivos a partir de um último Backup tirado anteriormente, responda afirmativamente a pergunta: ",
            "Confirma a Recuperação dos arquivos ? "))
        ZNBACREC_RESTORE(opcSEM_CONFIRMACAO);
}

void endOfferingRestore(const QString& reason) {
    offerRestore(reason);
    INI_ABORTA({});
}
