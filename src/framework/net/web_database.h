// Records that are mirrored into a database on the web: salespeople as web users, appointments and their
// customers.
//
//   TMySqlCONEXAO web;
//   if (!web.MYSQL_INICIALIZA_CONEXAO(znGERAL.KTAGdeCOMPRAaserUTILIZADA)) return false;
//   web.MYSQL_ACTIVE("SELECT * FROM T02USUARIOS WHERE T02CODIGOdoUSUARIO = ?", {code});
//   const bool isThere = !web.MYSQLQUERY.isEmpty();
#pragma once

#include <QVariant>

// All objects share one connection, which ends with the first of them. Failures are shown.
class TMySqlCONEXAO {
  public:
    TMySqlCONEXAO();
    ~TMySqlCONEXAO();
    TMySqlCONEXAO(const TMySqlCONEXAO&) = delete;
    TMySqlCONEXAO& operator=(const TMySqlCONEXAO&) = delete;

    // The tag names the database: "ROZEDID" is the maker's.
    bool MYSQL_INICIALIZA_CONEXAO(const QString& tag);
    void MYSQL_TESTA_CONEXAO();

    // Each "?" stands for one of the values, which never become part of the statement.
    bool MYSQL_ACTIVE(const QString& statement,
                      const QVariantList& values = {});  // connects again when needed
    bool MYSQL_EXECSQL(const QString& statement, const QVariantList& values = {});

    QList<QVariantMap> MYSQLQUERY;          // the rows of the last MYSQL_ACTIVE, by column name in upper case
    int vtTOTALregistrosAFETADOSMYSQL = 0;  // by the last MYSQL_EXECSQL; -1 after a failure

  private:
    bool MYSQL_EFETUA_CONEXAO();
};
