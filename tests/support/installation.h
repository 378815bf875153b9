// An installation for one test: a company folder in a temporary place, with real files of the tables that the
// test uses.
#pragma once

#include <QTemporaryDir>

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_files.h"

class Installation {
  public:
    // Tables by their file names: {"CONTACLI.DBF", "FATURCTV.ADT"}. The company's folder becomes the current
    // one.
    explicit Installation(const QStringList& tables = {}) {
        files::useInstallation(m_folder.path());
        files::makeFolder("C:\\DADOS\\EMP01");
        files::setCurrentFolder("C:\\DADOS\\EMP01");
        for (const QString& table : tables) createTable(table, *Structure::expected(table));
    }

  private:
    QTemporaryDir m_folder;
};
