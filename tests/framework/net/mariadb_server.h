// A MariaDB server on a free port, with its files in a temporary folder. It ends with this object, and with
// the test program, however that ends.
#pragma once

#include <netinet/in.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QProcess>
#include <QTemporaryDir>

#include "framework/state/ini.h"
#include "support/company_mail.h"

class MariaDbServer {
  public:
    // Runs the statements, one a line, before it takes connections.
    explicit MariaDbServer(const QByteArray& statements, const QStringList& options = {})
        : m_port(freePort()) {
        QDir(m_folder.path()).mkdir("data");
        QFile tables("/usr/share/mysql/mysql_system_tables.sql");
        tables.open(QIODevice::ReadOnly);
        write("tables.sql",
              "create database mysql;\nuse mysql;\nset @auth_root_socket=NULL;\n" + tables.readAll());
        write("start.sql", statements);

        QProcess bootstrap;
        bootstrap.setStandardInputFile(m_folder.filePath("tables.sql"));
        start(bootstrap, {"--bootstrap"});
        bootstrap.waitForFinished(-1);
        start(m_server, options + QStringList{"--bind-address=127.0.0.1", "--port=" + QString::number(m_port),
                                              "--socket=" + m_folder.filePath("socket"),
                                              "--init-file=" + m_folder.filePath("start.sql")});
        QByteArray said;
        while (!said.contains("ready for connections")) {
            if (!m_server.waitForReadyRead(-1)) qFatal("mariadbd: %s", said.constData());
            said += m_server.readAll();
        }
    }
    ~MariaDbServer() {
        m_server.kill();  // nobody needs its files any more
        m_server.waitForFinished();
    }

    int port() const { return m_port; }

  private:
    void start(QProcess& process, const QStringList& arguments) {
        process.setProcessChannelMode(QProcess::MergedChannels);
        process.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
        QStringList all{"--no-defaults", "--datadir=" + m_folder.filePath("data"), "--skip-innodb",
                        "--default-storage-engine=Aria", "--aria-log-file-size=8M"};
        // A server that starts deletes all temporary tables that it finds, those of other tests' servers too.
        all << "--tmpdir=" + m_folder.path();
        if (geteuid() == 0) all << "--user=root";
        process.start("/usr/sbin/mariadbd", all + arguments);
    }
    void write(const QString& name, const QByteArray& content) const {
        QFile file(m_folder.filePath(name));
        file.open(QIODevice::WriteOnly);
        file.write(content);
    }
    static int freePort() {
        const int descriptor = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof place;
        bind(descriptor, reinterpret_cast<sockaddr*>(&place), size);
        getsockname(descriptor, reinterpret_cast<sockaddr*>(&place), &size);
        close(descriptor);
        return ntohs(place.sin_port);
    }

    QTemporaryDir m_folder;
    QProcess m_server;
    int m_port;
};

// Tells the program where a web database is. Nothing answers at port 1.
// It knows no TLS, unless a test says so.
inline void configureWebDatabase(const QString& name, int port, const QString& database, const QString& user,
                                 const QString& password) {
    TiniTRATA settings(iniZUNOINST);
    const std::pair<const char*, QString> values[] = {{"HOSTNAME", "127.0.0.1"},
                                                      {"PORT", QString::number(port)},
                                                      {"DATABASE", database},
                                                      {"USER_NAME", user},
                                                      {"PASSWORD", password}};
    for (const auto& [key, value] : values) EXPECT_TRUE(settings.GRAVACAO_INI("MYSQL_" + name, key, value));
    letLoginsGoInClear();
}
