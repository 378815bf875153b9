#include "startup/entry/program.h"

#include <sys/stat.h>

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QScreen>
#include <QStandardPaths>
#include <QTimer>

#include "framework/state/session_end.h"
#include "framework/ui/main_window.h"
#include "platform/files/file_operations.h"
#include "platform/files/ini_file.h"
#include "platform/files/stored_path.h"
#include "platform/ui/termination.h"
#include "startup/entry/module_setup.h"
#include "startup/installation/first_installation.h"

static const QString rootFolder = "C:\\ZUNO";

StartOptions readStartOptions() {
    const QCommandLineOption installation(
        "installation",
        "Pasta da instalação. Sem ela: a variável FATURAMENTO_INSTALACAO ou a pasta do usuário.", "pasta");
    const QCommandLineOption company("company", "Empresa em que se começa a trabalhar.", "nome");
    QCommandLineParser parser;
    parser.addHelpOption();
    parser.addOptions({installation, company});
    parser.process(*QCoreApplication::instance());

    StartOptions options{parser.value(installation), parser.value(company)};
    if (options.installation.isEmpty()) options.installation = qEnvironmentVariable("FATURAMENTO_INSTALACAO");
    if (options.installation.isEmpty()) {
        options.installation =
            QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/faturamento";
    }
    return options;
}

// That of the company which keeps the register of all; the root folder when the register stands elsewhere.
static QString mainCompanyFolder() {
    const QString companies = IniFile(rootFolder + "\\ZUNOINST.INI").value("EMPRESAS", "DIRTABEMP");
    const QString folder = files::absolutePath(companies).section('\\', 0, -2);
    return folder.startsWith(rootFolder + "\\", Qt::CaseInsensitive) ? folder : rootFolder;
}

// The folder of the company that the station starts in: the same one whatever companies are made later.
static QString firstCompanyFolder() {
    QStringList folders{mainCompanyFolder(), rootFolder};  // a single company may stand in the root
    for (const QString& name : files::list(rootFolder + "\\*", files::Entries::Folders))
        folders << rootFolder + "\\" + name;
    // A damaged company is not passed over: its user must not find himself in another one.
    for (const QString& folder : std::as_const(folders))
        for (const char* table : {"\\FATURINS.DBF", "\\EMPREINS.ADT"})
            if (files::fileExists(folder + table)) return folder;
    return rootFolder + "\\" + KDIR_PRIMEIRA_EMPRESA;
}

// Where several accounts may write, each needs the files that another one makes: tables, and the locks beside them.
static void shareFilesAsFolder(const QString& installation) {
    struct stat folder {};
    if (stat(QFile::encodeName(installation).constData(), &folder) != 0) return;
    mode_t shared = 0;
    if (folder.st_mode & S_IWGRP) shared |= S_IRWXG;
    if (folder.st_mode & S_IWOTH) shared |= S_IRWXO;
    umask(umask(0) & ~shared);
}

void enterInstallation(const StartOptions& options) {
    QDir().mkpath(options.installation);
    if (!QFileInfo(options.installation).isWritable()) {
        INI_ABORTA("O SISTEMA NÃO CONSEGUE GRAVAR NA PASTA DA INSTALAÇÃO.\r\nPasta: " + options.installation +
                   "\r\nVerifique se ela está disponível e se você tem permissão para gravar nela.");
    }
    shareFilesAsFolder(options.installation);
    files::useInstallation(QDir(options.installation).absolutePath());
    VERIFICA_PROGRAMA_EM_USO();
}

void enterCompanyFolder(const StartOptions& options) {
    makeFirstInstallation(rootFolder);
    files::setCurrentFolder(options.company.isEmpty() ? firstCompanyFolder() : rootFolder);
}

void openMainWindow(MainWindow& window, const StartOptions& options) {
    // A computer that is shut down at night is no abnormal end the next morning.
    whenAskedToEnd([] { INI_ABORTA({}); });
    window.resize(window.screen()->availableSize());  // for screens without a window manager
    window.showMaximized();
    const QString company = options.company;
    QTimer::singleShot(0, &window, [company] { INI_SETUP(company); });
}
