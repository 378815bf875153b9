// Tables in a folder of their own, and other stations to share them with.
#pragma once

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QTemporaryDir>

#include "platform/files/stored_path.h"
#include "platform/tables/engine/record_file.h"
#include "platform/tables/table.h"
#include "platform/tables/table_files.h"

class TableFixture : public testing::Test {
  protected:
    // With SHARE=1 all tests take their folder for one on a file server.
    TableFixture() {
        HostFile::takesAllForRemote = qEnvironmentVariableIsSet("SHARE");
        files::useInstallation(m_folder.path());
    }

    // Makes C:\name with the columns and tags, and opens it.
    void make(Table& table, const QString& name, const QList<Column>& columns, const QList<Tag>& tags = {}) {
        const Structure structure{name.section('.', 0, 0),
                                  name.endsWith("ADT") ? TableKind::Adt : TableKind::Dbf,
                                  {},
                                  columns,
                                  tags};
        createRecordFile(files::hostPath("C:\\" + name).toStdString(), structure, CharacterSet::Oem);
        table.setFile("C:\\" + name);
        ASSERT_TRUE(table.open(OpenMode::Exclusive, IndexUse::Ignore));
        for (const Tag& tag : tags) table.createTag(tag);
        ASSERT_TRUE(table.open());
    }

    // Starts the work in a process of its own, which takes over none of this one's tables.
    template <class Work>
    static pid_t start(Work work) {
        const pid_t process = fork();
        if (process) return process;
        close_range(3, ~0U, 0);
        try {
            work();
        } catch (const std::exception& error) {
            // Left to itself it would clean up the test's files, and go on with the next test.
            std::fprintf(stderr, "%s: %s\n", typeid(error).name(), error.what());
            ADD_FAILURE() << error.what();
        }
        std::_Exit(testing::Test::HasFailure());
    }

    static bool succeeded(pid_t process) {
        int status = 0;
        return waitpid(process, &status, 0) == process && WIFEXITED(status) && WEXITSTATUS(status) == 0;
    }

    template <class Work>
    static void inAnotherProcess(Work work) {
        EXPECT_TRUE(succeeded(start(work)));
    }

    // On a file server a station believes for a moment what it has seen.
    static void waitUntilSeen() {
        if (HostFile::takesAllForRemote) usleep(25'000);
    }

    // As if the machine had been started anew since the table was written.
    static void restartMachineOf(const QString& path) {
        QFile file(files::hostPath(path));
        ASSERT_TRUE(file.open(QIODevice::ReadWrite));
        const qint64 mark = path.endsWith("ADT") ? 54 : 30;
        file.seek(mark);
        const char changed = char(file.read(1)[0] ^ 1);
        file.seek(mark);
        file.write(&changed, 1);
    }

    QTemporaryDir m_folder;
};
