// A server of servers.py, for as long as this object lives, and what it noted.
#pragma once

#include <QProcess>
#include <QTemporaryDir>

#include "platform/files/stored_path.h"
#include "platform/net/network.h"
#include "support/paths.h"
#include "support/test_certificates.h"

class TestServer {
  public:
    // With certificates it speaks TLS.
    explicit TestServer(const QString& kind, const TestCertificates* certificates = nullptr) {
        QDir(m_folder.path()).mkdir("ftp");
        QStringList arguments{"-Wignore", testDataFolder() + "/platform/net/servers.py", kind,
                              m_folder.path()};
        if (certificates)
            arguments << certificates->serverCertificate() << certificates->serverKey()
                      << certificates->authority();
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start("/usr/bin/python3", arguments);
        if (!m_process.waitForReadyRead(-1)) qFatal("%s server", qPrintable(kind));
        m_port = m_process.readLine().toInt();
    }
    ~TestServer() {
        m_process.closeWriteChannel();
        if (!m_process.waitForFinished(5000)) m_process.kill();
        m_process.waitForFinished();
    }

    int port() const { return m_port; }
    QByteArray log() const { return content("log"); }
    QByteArray content(const QString& name) const {
        QFile file(m_folder.filePath(name));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
    QString folder() const { return m_folder.path(); }

  private:
    QTemporaryDir m_folder;
    QProcess m_process;
    int m_port = 0;
};

// An installation in the folder of the certificates, which are made once, and trust in their authority.
class NetworkTest : public testing::Test {
  protected:
    NetworkTest() {
        files::useInstallation(certificates().folder());
        setTrustedIssuers(files::storedPath(certificates().authority()));
    }
    ~NetworkTest() override { setTrustedIssuers({}); }

    static const TestCertificates& certificates() {
        static const TestCertificates made;
        return made;
    }
};
