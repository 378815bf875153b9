#include "utilities/backup/backup_set.h"

#include <QCryptographicHash>
#include <QScopeGuard>

#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/file_names.h"
#include "framework/tables/files.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/progress.h"
#include "platform/files/file_operations.h"
#include "platform/files/long_copy.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_files.h"
#include "utilities/backup/folder_swap.h"

namespace {

// In the order of the backup. The digits are the volume, and a folder is always the first.
const QList<std::pair<QString, QString>> kExtensions{{"DBF", "D01"}, {"FPT", "F01"}, {"CDX", "C01"},
                                                     {"ADT", "A01"}, {"ADI", "X01"}, {"INI", "I01"}};
const QString kFormerIndexExtension = "N01";

// Places in the control record, from 0.
constexpr int kDayWidth = 8, kFolderPlace = 26, kCountPlace = 56, kDigestPlace = 59, kRecordWidth = 508;
const char* const kColumn = "DADOS1";

// Names and contents of files as one text, whatever the order in which they are added.
class SetDigest {
  public:
    void add(const QString& name, const QByteArray& digest) { m_files[name] = digest; }
    QString text() const {
        QCryptographicHash hash(QCryptographicHash::Sha256);
        for (const auto& [name, digest] : m_files) hash.addData(name.toUtf8() + '\n' + digest);
        return hash.result().toHex();
    }

  private:
    std::map<QString, QByteArray> m_files;
};

QString stemOf(const QString& name) {
    return name.left(name.lastIndexOf('.') + 1);
}

QString controlRecord(const QString& dataFolder, qsizetype files) {
    const QString module = ARQUIVO_TRATAMENTOdoNOME(DMARQUIVOS.TBARQINS.fileName(), dirSEMEXTENSAO);
    return TznDATAS::DATA_TO_STRING(dtDATAtoDDbMMbAA8Fixo, znGERAL.DATADIA) +
           SIS_LEFTF(znGERAL.CODIGOUSU, 10) + SIS_LEFTF(module, 8) +
           SIS_LEFTF(files::absolutePath(dataFolder), BackupLabel::FolderWidth) +
           TznOBRVCL::INTtoSTR_ESPACOS(files, 3);
}

// Copies files and compares them with their sources, with the progress by their sizes.
class CopyRun {
  public:
    enum Stopping { MayStop, RunsThrough };
    CopyRun(const QString& folder, const QStringList& names, const QString& title, Stopping stopping)
        : m_stopping(stopping) {
        qint64 blocks = 0;
        for (const QString& name : names)
            blocks += files::fileSize(folder + "\\" + name) / files::kCopyBlock + 1;
        m_bar.INICIALIZA(int(2 * blocks + names.size()), title);
    }

    bool isStopped() { return m_stopping == MayStop && m_bar.RECUPERA_FLAGINTERROMPE(); }

    // The digest of the copy; empty when it has failed. A station that writes meanwhile costs another
    // attempt.
    QByteArray copy(const QString& from, const QString& to) {
        if (isStopped()) return {};
        const auto goOn = [this] {
            m_bar.SO_CONTA();
            return !isStopped();
        };
        for (int attempt = 0; attempt < 3 && files::copyFile(from, to, goOn); ++attempt)
            if (QByteArray digest = files::commonDigest(from, to, goOn); !digest.isEmpty()) return digest;
        return {};
    }

  private:
    const Stopping m_stopping;
    TznBARRA m_bar;
};

// The engine knows a table by its extension, so the control tables are handled in work files.
QByteArray writeControlTable(CopyRun& run, const QString& path, const QString& record) {
    REGISTRA("CRIA_ARQUIVOS_CONTROLES");
    const QString work = CRIA_NOME_ARQ_TEMPORARIO(TableKind::Dbf);
    const auto removal = qScopeGuard([&] { files::removeFile(work); });
    try {
        Structure structure;
        structure.columns = {{kColumn, ColumnType::Text, kRecordWidth}};
        createTable(work, structure);
        Table table(work);
        if (!table.open(OpenMode::Exclusive, IndexUse::Ignore)) return {};
        appendLines({record}, table, kColumn);
        table.close();
        return run.copy(work, path);
    } catch (const TableError& error) {
        VARIAVELREG(error.text());
        return {};
    }
}

std::optional<QString> readControlTable(const QString& path) {
    const QString work = CRIA_NOME_ARQ_TEMPORARIO(TableKind::Dbf);
    const auto removal = qScopeGuard([&] { files::removeFile(work); });
    try {
        Table table(work);
        if (files::copyFile(path, work) && table.open(OpenMode::Shared, IndexUse::Ignore) && table.first())
            return table.rawText(kColumn);
    } catch (const TableError& error) {
        VARIAVELREG(error.text());
    }
    return {};
}

QString damaged(const QString& detail) {
    return "O BACKUP INFORMADO ESTÁ INCOMPLETO OU DANIFICADO. NENHUM ARQUIVO FOI ALTERADO.\r\n" + detail;
}

// Of a backup without a digest nothing more can be told than whether its tables open.
QString unreadableTable(const QString& folder) {
    for (const QString& name : filesIn(folder))
        if (isTableFile(name) && probeTable(folder + "\\" + name, false) != TableState::Usable)
            return damaged("Arquivo: " + nameInBackup(name));
    return {};
}

}  // namespace

QString nameInBackup(const QString& name) {
    for (const auto& [live, kept] : kExtensions)
        if (name.endsWith("." + live)) return stemOf(name) + kept;
    return name;
}

QString restoredName(const QString& name) {
    for (const auto& [live, kept] : kExtensions)
        if (name.endsWith("." + kept)) return stemOf(name) + live;
    return name.endsWith("." + kFormerIndexExtension) ? stemOf(name) + "CDX" : name;
}

QStringList backupFilesIn(const QString& folder) {
    QStringList names = filesIn(folder);
    names.removeIf([](const QString& name) { return restoredName(name) == name; });
    return names;
}

QStringList filesToBackUp(const QString& dataFolder) {
    QStringList names;
    for (const auto& extension : kExtensions) names += filesIn(dataFolder, extension.first);
    names.removeIf([](const QString& name) {
        return name == KARQUIVO_HEADER || name == KARQUIVO_TRAILLER || nameInBackup(name) == name;
    });
    return QStringList{KARQUIVO_HEADER} + names + QStringList{KARQUIVO_TRAILLER};
}

TableState probeTable(const QString& path, bool exclusively) {
    try {
        Table table(path);
        const bool isOpen =
            table.open(exclusively ? OpenMode::Exclusive : OpenMode::Shared, IndexUse::Ignore);
        return !isOpen                   ? TableState::InUse
               : table.takeLostRecords() ? TableState::Damaged
                                         : TableState::Usable;
    } catch (const TableError&) {
        return TableState::Damaged;
    }
}

TablesHeld::TablesHeld(const QString& folder) {
    for (const QString& name : filesIn(folder)) {
        if (!isTableFile(name)) continue;
        auto table = std::make_unique<Table>(folder + "\\" + name);
        try {
            if (!table->open(OpenMode::Exclusive, IndexUse::Ignore)) {
                m_inUse = table->path();
                return;
            }
            m_tables.push_back(std::move(table));
        } catch (const TableError&) {
            // Nobody can work with a damaged one.
        }
    }
}

TablesHeld::~TablesHeld() = default;

std::optional<BackupLabel> readBackupLabel(const QString& folder) {
    const QString headerPath = folder + "\\" + nameInBackup(KARQUIVO_HEADER);
    const auto trailer = readControlTable(folder + "\\" + nameInBackup(KARQUIVO_TRAILLER));
    const auto header = files::fileExists(headerPath) ? readControlTable(headerPath) : trailer;
    if (!header || !trailer) return {};
    return BackupLabel{header->mid(kFolderPlace, BackupLabel::FolderWidth).trimmed(),
                       TznOBRVCL::CTOD(header->left(kDayWidth)), header->mid(kCountPlace, 3).toInt(),
                       trailer->mid(kDigestPlace).trimmed()};
}

QString writeBackup(const QString& dataFolder, const QStringList& names, const QString& target,
                    const FileStep& step) {
    const QString record = controlRecord(dataFolder, names.size());
    SetDigest all;
    CopyRun run(dataFolder, names, "Aguarde. Gravando o Backup... (Esc interrompe)", CopyRun::MayStop);
    for (const QString& name : names) {
        step(name);
        const QString from = dataFolder + "\\" + name, to = target + "\\" + nameInBackup(name);
        const QByteArray digest = name == KARQUIVO_HEADER ? writeControlTable(run, to, record)
                                  : name == KARQUIVO_TRAILLER
                                      ? writeControlTable(run, to, record + all.text())
                                      : run.copy(from, to);
        if (run.isStopped()) return "O BACKUP FOI INTERROMPIDO PELO USUÁRIO.";
        if (digest.isEmpty()) {
            return "O SISTEMA NÃO ESTÁ CONSEGUINDO COPIAR O ARQUIVO SOLICITADO.\r\nOrigem: " + from +
                   "\r\nDestino: " + to +
                   "\r\nVerifique se há espaço no disco e se o arquivo não está em uso.";
        }
        all.add(nameInBackup(name), digest);
    }
    return {};
}

QString unpackBackup(const QString& folder, const BackupLabel& label, const QString& target,
                     const FileStep& step) {
    const QStringList own = backupFilesIn(folder);
    if (label.files && own.size() != label.files)
        return damaged(
            QString("Arquivos gravados: %1\r\nArquivos encontrados: %2").arg(label.files).arg(own.size()));
    // Files that somebody has put beside them come along, but never in place of the backup's own.
    QStringList names = filesIn(folder);
    names.removeIf([&](const QString& name) { return own.contains(name); });
    SetDigest all;
    CopyRun run(folder, names + own, "Aguarde. Recuperando o Backup...", CopyRun::RunsThrough);
    for (const QString& name : names + own) {
        step(name);
        const QString from = folder + "\\" + name, restored = restoredName(name);
        const QByteArray digest = run.copy(from, target + "\\" + restored);
        if (digest.isEmpty() && files::commonDigest(from, from, [] { return true; }).isEmpty())
            return "NÃO CONSEGUIU LER O ARQUIVO: " + from +
                   "\r\nERRO ENCONTRADO: Falha de leitura ou acesso negado.";
        if (digest.isEmpty())
            return "NÃO CONSEGUIU CRIAR O ARQUIVO: " + restored +
                   "\r\nERRO ENCONTRADO: Disco cheio ou acesso negado.";
        if (restored != name && restored != KARQUIVO_TRAILLER) all.add(name, digest);
    }
    for (const QString& control : {KARQUIVO_HEADER, KARQUIVO_TRAILLER})
        files::removeFile(target + "\\" + control);
    if (label.digest.isEmpty()) return unreadableTable(target);
    return label.digest == all.text() ? QString()
                                      : damaged("O conteúdo dos arquivos não confere com o que foi gravado.");
}
