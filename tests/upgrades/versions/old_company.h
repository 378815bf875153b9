// A company whose tables stand at earlier steps, made by running the steps backwards from schema/.
#pragma once

#include "startup/start_installation.h"
#include "upgrades/steps/table_upgrades.h"

class OldCompany : public Installation {
  public:
    // Has its installation records, up to date, and works with all other modules.
    OldCompany();

    // Makes the upgrade's files anew as they were after this step; 0: before the first one.
    static void atStep(const TableUpgrade& upgrade, int step);
    // All tables of the module as old as can be.
    static void makeOldest();

    static void run(const TableUpgrade& upgrade, int lastStep = tiptrcTROCA_GERAL_VERSOES);
    static void setVersion(const QString& version);
    static QString version();
    // Lets the user say yes to the whole change.
    static void changeVersion(TestUser& user);

    // By the file's name without extension, for the components of the program can't open old tables.
    static QString pathOf(const QString& name);
    static void put(const QString& name, const Values& values);
    static void set(const QString& name, const Values& values);            // in the first record
    static QStringList rows(const QString& name, const QString& columns);  // "a|b" for "A B"
    static Structure structureOf(const QString& name);
    static QMap<QString, QByteArray> allFiles();
};

// The steps that the entry takes, and those that only the menu does.
QList<const TableUpgrade*> upgradesOfTheChain();
QList<const TableUpgrade*> upgradesOfTheMenu();
