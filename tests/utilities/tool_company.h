// A company in which MARIA works on 15/03/2025, with JOAO as another user.
#pragma once

#include <gmock/gmock.h>

#include "framework/state/ini.h"
#include "platform/files/file_operations.h"
#include "platform/tables/table_files.h"
#include "startup/start_installation.h"
#include "support/ui/security_password.h"

class ToolTest : public testing::Test {
  protected:
    ToolTest() {
        company.addUser("MARIA", "CHAVE");
        company.addUser("JOAO", "OUTRA");
        company.logIn("MARIA");
        znGERAL.KSENHAdoUSUARIO_ATUAL = "CHAVE";
        znGERAL.DATADIA = QDate(2025, 3, 15);
    }

    void typePassword(const QString& password = "CHAVE") { typeSecurityPassword(user, password); }
    void typePasswordOf(const char* option) { typePassword(LEITURA_PARAMETRO("SENHAS", option)); }

    // Of all records in the order of the table's index, with "|" between them.
    static QString column(const QString& name, const char* column) {
        Table records(Installation::table(name).path());
        openWithAnyIndex(records);
        QStringList values;
        for (bool found = records.first(); found; found = records.next()) values << records.text(column);
        return values.join('|');
    }

    StartInstallation company;
    TestUser user;
};
