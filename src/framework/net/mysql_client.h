// One connection to a MySQL server on the Internet.
//
// Every call waits for its end, but the windows keep painting meanwhile; they take no input.
#pragma once

#include <QList>
#include <QVariant>
#include <memory>

struct st_mysql;

class MySqlClient {
  public:
    struct Address {
        QString server, database, user, password;
        int port = 3306;
        bool mayBeInClear =
            false;  // else the login goes only over TLS, to a server whose certificate is trusted
    };
    // Empty when it went well, else the server's or the library's words.
    QString connect(const Address& address);
    void disconnect() { m_connection.reset(); }
    bool isConnected() const { return m_connection != nullptr; }

    struct Result {
        QString error;            // empty when the statement ran
        QList<QVariantMap> rows;  // by column name in upper case; texts, null where the column is null
        qint64 changedRows = 0;
    };
    // Each "?" of the statement stands for a value; values never become part of the statement.
    Result run(const QString& statement, const QVariantList& values);

  private:
    std::shared_ptr<st_mysql> m_connection;
};
