// A company of its own for a test, with real table files, in a temporary place.
#pragma once

#include <QObject>
#include <QTemporaryDir>
#include <QVariant>
#include <functional>

#include "framework/tables/data_modules.h"

//   Installation company({"CONTACLI", "CONTAMUN"});
//   company.add("CONTAMUN", {{"CIDADEMUN", "SANTOS"}, {"ESTADOMUN", "SP"}});
//   company.open();
//   EXPECT_TRUE(DMCONTAS.TBCONTAMUN.seek("SANTOS", "SP"));
//
// All tables stand in the company's folder, C:\DADOS\EMP01, which is the current one. "FATURINS", the
// module's installation table, is DMARQUIVOS.TBARQINS and has one empty record, as all installation tables
// have. Nobody has logged in: everything is allowed, nothing is logged. At the end all tables are closed, and
// the state of the program is as at its start.
class Installation {
  public:
    explicit Installation(const QStringList& tables = {});
    ~Installation();
    Installation(const Installation&) = delete;
    Installation& operator=(const Installation&) = delete;

    // Makes further tables, empty: "CONTACLI" or "CONTACLI.DBF". "LIVRON07" makes that month's file.
    void create(const QStringList& tables);
    // Opens the tables named, or all that were made, each with its index.
    void open(const QStringList& tables = {});

    // Appends a record; the table may be closed or open.
    using Values = QList<std::pair<const char*, QVariant>>;
    static void add(const QString& table, const Values& values);
    static void add(Table& table, const Values& values);
    // Changes the first record as another station does, or the one on which an open table stands.
    static void change(const QString& table, const Values& values);
    static void change(Table& table, const Values& values);
    static int count(const QString& table);  // records that are not deleted

    // A user who may do everything but these functions. The usage log, ZUNOPLOG, is made when it is missing.
    void logIn(const QString& user, const QList<int>& forbidden = {});

    // The component of the data modules for a table's file name: "CONTACLI" is DMCONTAS.TBCONTACLI.
    static Table& table(const QString& name);
    static QString folder() { return "C:\\DADOS\\EMP01\\"; }

    // Another station on the same tables: a process that runs the work, which opens Tables of its own, says
    // ready() when this one may go on, and ends. Its failed expectations fail this test too.
    class Station {
      public:
        explicit Station(const std::function<void(Station&)>& work);
        ~Station();  // waits for its end
        Station(const Station&) = delete;
        Station& operator=(const Station&) = delete;
        void ready();  // in the work
        void leave();  // ends a work that waits for it with stay()
        void leaveAfter(int milliseconds);  // while this one waits for what it holds
        void stay();   // in the work: until leave() or the object's end

      private:
        int m_process = 0;
        int m_toWork[2], m_fromWork[2];
        QObject m_timers;
    };

  private:
    static void fill(Table& table, const Values& values, bool isNew);

    QTemporaryDir m_folder;
    QStringList m_tables;
};
