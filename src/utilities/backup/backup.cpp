#include "utilities/backup/backup.h"

#include "company/tax_data.h"
#include "framework/state/folders.h"
#include "framework/state/rights.h"
#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/usage_log.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/damaged_tables.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/file_names.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "utilities/backup/backup_form.h"
#include "utilities/backup/folder_swap.h"
#include "utilities/users_kept_out.h"

using TznOBRVCL::MENSAGEM;

namespace {

constexpr int kBackupRight = 100;

bool looksForOtherUsers() {
    Table& system = DMARQUIVOS.TBZUNOPINS;
    if (!files::fileExists(system.path())) return false;
    const OpenTables opened(system, ABRE_NAO_TEM_INDICE);
    return opened && ABREFLAG(flg26VERUSUBAK) != "N";
}

bool liesIn(const QString& folder, const QString& parent) {
    const QString whole = files::absolutePath(parent);
    // An installation in the root of its drive does not own the drive.
    return whole.size() > 3 && files::absolutePath(folder).startsWith(whole + "\\", Qt::CaseInsensitive);
}

// The folder loses all its files.
QString objectionToFolder(const QString& folder) {
    if (!INS_LOCALBACKKMENS(folder)) return KMENS_GERAL;
    if (!ehDIRETORIOdoSISTEMA(folder) && !liesIn(folder, znGERAL.KDIR_RAIZCOMDRIVE) &&
        !liesIn(folder, znGERAL.KDIR_EMPRESAATUAL))
        return {};
    return "O LOCAL DO BACKUP NÃO PODE SER A RAIZ DE UMA UNIDADE, UMA PASTA DO SISTEMA OU DE UMA EMPRESA, NEM ESTAR ACIMA OU DENTRO DELAS.\r\nPasta informada: " +
           folder;
}

// Companies that are made after a model, or restored from another's backup, know the other's folder as
// theirs.
bool mayReplaceBackupIn(const QString& folder) {
    const auto label = readBackupLabel(folder);
    const QString here = files::absolutePath(znGERAL.KDIR_EMPRESAATUAL).left(BackupLabel::FolderWidth);
    return !label ||
           RECUPERA_DIRsemDRIVE(label->sourceFolder)
                   .compare(RECUPERA_DIRsemDRIVE(here).trimmed(), Qt::CaseInsensitive) == 0 ||
           SIM_NAO(
               "A PASTA INFORMADA TEM O BACKUP DE OUTRA PASTA DE DADOS, QUE SERÁ ELIMINADO SE CONFIRMADA ESSA OPÇÃO.\r\n   - Pasta de origem: " +
                   label->sourceFolder +
                   "\r\n   - Pasta em uso atual: " + files::absolutePath(znGERAL.KDIR_EMPRESAATUAL),
               "N_Substitui o Backup existente ?");
}

// The repair of a disk leaves zeros where the program's own deleted records have blanks.
bool hasEmptiedRecords(const QString& path) {
    Table table(path);
    if (!path.endsWith(".DBF") || !table.open(OpenMode::Shared, IndexUse::Ignore)) return false;
    QList<Column> texts = table.columns();
    texts.removeIf([](const Column& column) { return column.type != ColumnType::Text; });
    const auto isEmptied = [&](const Column& text) { return table.rawText(text.name).startsWith(QChar(0)); };
    const DeletedRecordsVisible all;
    for (bool found = !texts.isEmpty() && table.first(); found; found = table.next())
        if (table.isDeleted() && std::ranges::all_of(texts, isEmptied)) return true;
    return false;
}

bool isDamaged(const QString& path) {
    try {
        return probeTable(path, false) == TableState::Damaged || hasEmptiedRecords(path);
    } catch (const TableError&) {
        return true;
    }
}

// The former backup may have the last good copy of a table. One that was damaged may have been deleted since,
// by hand or by the repair of the disk.
bool mayGiveUpFormerBackup(const QString& folder) {
    const QString& here = znGERAL.KDIR_EMPRESAATUAL;
    QStringList known = damagedTablesOf(here), damaged;
    // Backups that were made since have no whole copy either.
    const QStringList lostThere = damagedTablesOf(folder, nameInBackup(kCompanySettings));
    for (const QString& copy : backupFilesIn(folder)) {
        const QString name = restoredName(copy), path = here + "\\" + name;
        if ((known.contains(name) && !lostThere.contains(name)) ||
            (isTableFile(name) &&
             (files::fileExists(path) ? isDamaged(path) : ARQUIVO_IDENTIFICAseuNUMEROdeTAG(name) != 0)))
            damaged << name;
    }
    if (damaged.isEmpty()) return true;
    const bool givesUp = SIM_NAO(
        "EXISTEM ARQUIVOS DANIFICADOS OU PERDIDOS NA PASTA DA EMPRESA: " + damaged.join(", ") +
            "\r\nO Backup anterior pode ter a última cópia boa deles. Para mantê-lo, responda Não e informe outra Pasta.",
        "N_Substitui o Backup anterior ?");
    for (const QString& name : std::as_const(damaged)) known.removeAll(name);
    noteDamagedTables(here, givesUp ? known : known + damaged);
    return givesUp;
}

// Tables that this company shares with others may stand in their folders, and are in their backups only.
QString noteOnOtherFolders() {
    const QString here = files::absolutePath(znGERAL.KDIR_EMPRESAATUAL);
    QStringList folders;
    for (const DataModule* module : DataModule::all()) {
        for (const Table* table : module->tables()) {
            const QString path = files::absolutePath(table->path()), folder = path.section('\\', 0, -2);
            const bool isElsewhere = folder.compare(here, Qt::CaseInsensitive) != 0;
            if (isElsewhere && !folders.contains(folder) && files::fileExists(path)) folders << folder;
        }
    }
    if (folders.isEmpty()) return {};
    return "\r\n\r\nESTA EMPRESA USA TAMBÉM ARQUIVOS DE OUTRAS PASTAS, QUE NÃO FAZEM PARTE DESTE BACKUP.\r\n"
           "FAÇA O BACKUP DELAS NAS EMPRESAS A QUE PERTENCEM:\r\n" +
           folders.join("\r\n");
}

class TFRMZNBACRECBACKUP : public BackupForm {
  public:
    explicit TFRMZNBACRECBACKUP(bool withAccessControl)
        : BackupForm(
              {"Confirma BACK UP dos arquivos desta empresa ?",
               "   Esta função irá providenciar uma cópia dos seus arquivos residentes na Pasta corrente, utilizados pelo sistema, que poderá ser usada em caso de perda dos dados originais. \r\n"
               "   É FUNDAMENTAL o acionamento desta função sempre que manutenções forem feitas nos dados.\r\n"
               "   As imagens de clientes e produtos e os arquivos XML das notas, que a lei manda guardar por cinco anos, NÃO fazem parte do Backup. Copie também a pasta da empresa inteira, com as suas subpastas.",
               "Informe a Pasta onde será GRAVADO o Backup.", colors::Green}),
          KISTEM_CONTROLE_ACESSOVAR(withAccessControl) {
        if (LOCALBACKANT.isEmpty() || LOCALBACKANT == "A:") {
            TXTLOCALBACK.setText(QString("C:\\ZUNOBACK" + RECUPERA_DIRsemDRIVE(znGERAL.KDIR_EMPRESAATUAL))
                                     .replace("\\\\", "\\"));
        }
    }

  private:
    bool confirm() override {
        const QString folder = TXTLOCALBACK.text();
        if (!APRESENTA_KMENS(objectionToFolder(folder))) {
            showField(TXTLOCALBACK);
            return false;
        }
        std::optional<UsersKeptOut> others;
        if (KISTEM_CONTROLE_ACESSOVAR && looksForOtherUsers() && !others.emplace(opcSEM_CONFIRMACAO))
            return false;
        EFETUA_GRAVACAO_BACKUP(folder);
        return true;
    }

    void EFETUA_GRAVACAO_BACKUP(const QString& folder) {
        REGISTRA("EFETUA_GRAVACAO_BACKUP");
        if (KISTEM_CONTROLE_ACESSOVAR) GRAVALOG(kBackupRight, "Gravação do Backup");
        DBCLOSEGERAL();
        const QStringList names = filesToBackUp(znGERAL.KDIR_EMPRESAATUAL);
        if (names.size() == 2)
            return MENSAGEM("NENHUM ARQUIVO DISPONÍVEL PARA BACKUP NA PASTA INFORMADA.", somERRO);
        if (!TROCA_DISCO(folder) || !mayGiveUpFormerBackup(folder)) return;
        const QString failure = replaceBackup(folder);
        showStep({});
        if (APRESENTA_KMENS(failure)) {
            stampCompanyRecord("DTULTBACK", KISTEM_CONTROLE_ACESSOVAR ? folder : QString());
            return MENSAGEM("Back Up concluído com sucesso." + noteOnOtherFolders(), somFINALIZA);
        }
        MENSAGEM(
            "   Este Backup não foi concluído satisfatoriamente. \r\n"
            "Portanto não deverá ser considerado para uma posterior\r\n"
            "recuperação que se fizer necessária. Caso você tenha\r\n"
            "uma cópia anterior, ela que estará valendo.",
            somERRO, "SAIDA IRREGULAR DO BACKUP");
    }

    // Whether the folder is there, and the user lets go of what it holds.
    bool TROCA_DISCO(const QString& folder) const {
        REGISTRA("TROCA_DISCO");
        if (!files::folderExists(folder)) {
            return SIM_NAO(
                       "A PASTA INFORMADA PARA O BACKUP DOS ARQUIVOS NÃO FOI LOCALIZADA NO DISCO.\r\n"
                       "Pasta informada: " +
                           folder,
                       "Cria uma nova Pasta ?") &&
                   CRIACAOdeDIRETORIO(folder, msgCOM_MENSAGEM);
        }
        if (folder == LOCALBACKANT) return mayReplaceBackupIn(folder);
        return SIM_NAO(
            "A PASTA INFORMADA JÁ EXISTE E NÃO ERA UTILIZADA PARA O BACKUP.\r\n"
            "ATENÇÃO: TODOS OS ARQUIVOS EXISTENTES SERÃO ELIMINADOS ANTES DE FAZER O BACKUP, SE CONFIRMADA ESSA OPÇÃO.\r\nPORTANTO VERIFIQUE SE A PASTA INFORMADA ESTÁ CORRETA. \r\n"
            "Pasta informada: " +
                folder,
            "Confirma a Limpeza da Pasta informada ?");
    }

    // What went wrong; empty when the new backup stands.
    QString replaceBackup(const QString& folder) {
        const CURSORESPERA wait;
        const TablesHeld data(znGERAL.KDIR_EMPRESAATUAL);
        if (!data.inUse().isEmpty()) {
            return "OUTRA ESTAÇÃO OU OUTRO MÓDULO ESTÁ TRABALHANDO COM OS ARQUIVOS DA EMPRESA. UM BACKUP FEITO AGORA PODERIA TER UM PEDIDO PELA METADE.\r\nPeça aos outros usuários que fechem as suas janelas e tente novamente. O Backup anterior foi mantido.\r\nArquivo em uso: " +
                   data.inUse();
        }
        const FolderSwap swap(folder, FolderSwap::AllFiles);
        if (!swap.begin())
            return "O BACKUP NÃO CONSEGUIU GRAVAR NA PASTA INFORMADA.\r\nPasta informada: " + folder;
        // Others may have made tables while the user was asked.
        const QStringList names = filesToBackUp(znGERAL.KDIR_EMPRESAATUAL);
        const QString failure = writeBackup(znGERAL.KDIR_EMPRESAATUAL, names, swap.newFolder(),
                                            showProgress(names.size(), "Copiando o arquivo: "));
        if (!failure.isEmpty()) {
            swap.discard();
            return failure;
        }
        showStep("Limpando a Pasta especificada para a gravação do Backup...");
        if (!swap.commit()) {
            return "O BACKUP NÃO CONSEGUIU LIMPAR OS ARQUIVOS EXISTENTES NA PASTA INFORMADA.\r\n"
                   "Verifique se existe algum usuário ainda utilizando o sistema ou se os arquivos estão marcados para \"Somente Leitura\" no flag de \"Atributos\" em \"Propriedades\" da pasta de instalação da empresa.";
        }
        files::removeTree(swap.oldFolder());
        return {};
    }

    const bool KISTEM_CONTROLE_ACESSOVAR;
};

}  // namespace

void ZNBACREC_BACKUP(bool KISTEM_CONTROLE_ACESSOVAR) {
    REGISTRA("=1=>ZNBACREC_BACKUP");
    if (KISTEM_CONTROLE_ACESSOVAR && !USUACESSO(kBackupRight)) return;
    TFRMZNBACRECBACKUP(KISTEM_CONTROLE_ACESSOVAR).exec();
}
