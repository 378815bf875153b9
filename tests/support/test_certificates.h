// Certificates for tests, made with openssl in a temporary folder: an authority, a server for 127.0.0.1, a
// company.
#pragma once

#include <QString>
#include <QTemporaryDir>

class TestCertificates {
  public:
    TestCertificates();

    // Host paths.
    QString authority() const { return m_folder.filePath("authority.pem"); }
    QString serverCertificate() const { return m_folder.filePath("server.pem"); }
    QString serverKey() const { return m_folder.filePath("server.key"); }
    // With the password "senha", packed with the old ciphers that most certificates on the market have.
    QString company() const { return m_folder.filePath("company.pfx"); }
    QString folder() const { return m_folder.path(); }

    static constexpr const char* companySubject = "CN=EMPRESA AÇÃO LTDA:11222333000181, O=ICP-Teste, C=BR";

  private:
    QTemporaryDir m_folder;
};
