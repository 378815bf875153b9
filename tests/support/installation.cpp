#include "support/installation.h"

#include <gtest/gtest.h>
#include <sys/eventfd.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QDir>
#include <QTimer>
#include <set>

#include "framework/state/folders.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/opening.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_files.h"

// As at the start of the program, whatever the test before has left.
static void resetState() {
    DBCLOSEGERAL();
    DMGERAL.TBAUXILIAR.close();
    znGERAL = TznGERAL();
    KMENS_GERAL.clear();
    for (int number = 1; number <= KTOTALdeARQUIVOS; ++number) TBZNTABELAS(number) = {};
    TBDELEMESES = {};
    KPERIODOSdosMODULOS = {};
}

Installation::Installation(const QStringList& tables) {
    resetState();
    files::useInstallation(m_folder.path());
    files::makeFolder(folder());
    files::setCurrentFolder(folder());
    OBR_ACHA_DIRETORIOS();
    for (const DataModule* module : DataModule::all())
        for (Table* table : module->tables()) PREPDATABASENAME(*table, folder());
    PREPENDENTRADA(DMARQUIVOS.TBARQINS, folder() + "FATURINS.DBF");
    create(tables);
}

Installation::~Installation() {
    resetState();
}

Table& Installation::table(const QString& name) {
    if (Table* found = DataModule::find(name)) return *found;
    throw std::runtime_error(("no component for the table " + name).toStdString());
}

void Installation::create(const QStringList& tables) {
    for (const QString& file : tables) {
        const QString name = file.section('.', 0, 0);
        const Structure* structure = Structure::expected(name);
        if (!structure) throw std::runtime_error(("no such table: " + name).toStdString());
        createTable(folder() + name + (structure->kind == TableKind::Adt ? ".ADT" : ".DBF"), *structure);
        m_tables.append(name);
        if (const int number = table(name).number()) TBZNTABELAS(number).ISTBEXISTE = true;
        if (name.endsWith("INS")) add(name, {});
    }
}

void Installation::open(const QStringList& tables) {
    for (const QString& name : tables.isEmpty() ? m_tables : tables) {
        const bool hasIndex = !Structure::expected(name)->tags.isEmpty();
        if (!table(name).open(OpenMode::Shared, hasIndex ? IndexUse::Open : IndexUse::Ignore))
            throw std::runtime_error(("in use: " + name).toStdString());
    }
}

void Installation::add(const QString& name, const Values& values) {
    add(table(name), values);
}

void Installation::add(Table& records, const Values& values) {
    fill(records, values, true);
}

void Installation::change(const QString& name, const Values& values) {
    Table records(table(name).path());
    change(records, values);
}

void Installation::change(Table& records, const Values& values) {
    fill(records, values, false);
}

void Installation::fill(Table& records, const Values& values, bool isNew) {
    const bool wasClosed = !records.isOpen();
    if (wasClosed) openWithAnyIndex(records);
    if (isNew)
        records.append();
    else if (!records.edit())
        throw std::runtime_error(("in use: " + records.fileName()).toStdString());
    for (const auto& [column, value] : values) records.set(column, value);
    records.post();
    if (wasClosed) records.close();
}

int Installation::count(const QString& name) {
    Table records(table(name).path());
    openWithAnyIndex(records);
    return int(records.count());
}

void Installation::logIn(const QString& user, const QList<int>& forbidden) {
    if (!m_tables.contains("ZUNOPLOG")) create({"ZUNOPLOG"});
    znGERAL.CODIGOUSU = user;
    for (int function = 1; function <= KTOTALdeFUNCOES; ++function)
        znGERAL.KFLAGSdoUSUARIO_ATUAL[function - 1] = RIGHTtoFLAG(function, !forbidden.contains(function));
}

// The other station takes over none of this one's tables and pipes, and wakes its own event loop: with Qt's
// descriptor just closed, it would do so by writing into whatever table gets that number.
static void closeInherited(const std::set<int>& kept) {
    const QString descriptors = "/proc/self/fd/";
    for (const QString& entry : QDir(descriptors).entryList(QDir::AllEntries | QDir::System)) {
        const int descriptor = entry.toInt();
        if (descriptor <= STDERR_FILENO || kept.contains(descriptor)) continue;
        if (QFile::symLinkTarget(descriptors + entry).endsWith("anon_inode:[eventfd]")) {
            const int own = eventfd(0, EFD_NONBLOCK);
            dup2(own, descriptor);
            close(own);
        } else {
            close(descriptor);
        }
    }
}

Installation::Station::Station(const std::function<void(Station&)>& work) {
    if (pipe(m_toWork) || pipe(m_fromWork)) throw std::runtime_error("no pipes");
    m_process = fork();
    if (m_process == 0) {
        closeInherited({m_toWork[0], m_fromWork[1]});
        DBCLOSEGERAL();
        [&]() noexcept { work(*this); }();  // nor does it go on with the test
        std::_Exit(testing::Test::HasFailure());
    }
    close(m_toWork[0]);
    close(m_fromWork[1]);
    char signal;
    if (read(m_fromWork[0], &signal, 1) < 0) throw std::runtime_error("the other station is silent");
}

Installation::Station::~Station() {
    leave();
    int status = 0;
    waitpid(m_process, &status, 0);
    close(m_fromWork[0]);  // it may have been about to say that it is ready
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0) << "in the other station";
}

void Installation::Station::ready() {
    if (write(m_fromWork[1], "", 1) != 1) std::_Exit(2);
}

void Installation::Station::leave() {
    if (m_toWork[1] >= 0) close(std::exchange(m_toWork[1], -1));
}

void Installation::Station::leaveAfter(int milliseconds) {
    QTimer::singleShot(milliseconds, &m_timers, [this] { leave(); });
}

void Installation::Station::stay() {
    ready();
    char signal;
    while (read(m_toWork[0], &signal, 1) > 0) {
    }
}
