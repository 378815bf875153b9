// The engine that takes tables through the steps of their structure.
//
// A step is one rewrite under one exclusive hold: the new columns and the filled records go into a copy,
// which takes the table's place with its index when it is whole. Whenever the program ends, each table stands
// at one of its steps, and the next run goes on from there. Whatever is in the way ends the program with a
// message.
#pragma once

#include "platform/tables/table_files.h"
#include "upgrades/versions/table_upgrade.h"
#include "upgrades/versions/version_form.h"

// " - Versão: 3.80" for step 28.
QString TRVERSAO(int step);

// The module's installation table is open for as long as one lives.
class TverTROCAVERSAO {
  public:
    TverTROCAVERSAO();

    // Whether the tables lack this version of the program. The first call asks the user; each later one
    // records the version before as done.
    bool VERIFICA_TROCAdaVERSAO(const QString& version);
    void FINAL_CONVERSAO();

    // The steps up to this one that each of the files still lacks.
    void run(const TableUpgrade& upgrade, int lastStep = tiptrcTROCA_GERAL_VERSOES);
    void takeStep(const TableUpgrade& upgrade, const Step& step);
    // Makes the upgrade's tables that are missing and can be made, and takes no step.
    void CRIACAOARQ(const TableUpgrade& upgrade);
    bool hasChangedTables() const { return m_hasChangedTables; }
    // Of the steps that were taken; FINAL_CONVERSAO() shows it.
    const QString& advice() const { return m_advice; }

    // For fills and the work around a step.
    void ABRE_ARQUIVOparaTROCA(Table& table, const QString& path);  // shared
    std::unique_ptr<Table> opened(const TableFile& file);           // null when there is no such file
    std::unique_ptr<Table> openedCompany();
    void fillRecords(Table& copy, const std::function<void(Table& record)>& fill);
    void rewrite(const TableFile& file, const QString& path, const Step& step);
    // A table that comes with the program, unless the company has it.
    void COPIAARQVER(const char* table, const QString& path);

  private:
    void CONFIRMA_INICIO_CONVERSAO();
    void recordVersion(const QString& version);
    bool provide(const TableUpgrade& upgrade, const TableFile& file, const QString& path);
    void create(const TableFile& file, const QString& path, Structure structure);
    bool isDue(const QString& path, const Step& step);
    void write(const TableFile& file, const QString& path, const std::function<void()>& work);
    Completion completion(const Fill& fill);

    TFRMTROCAVERSAO oFRMTROCAVERSAO;
    QString KVERSAO_ANTERIOR;       // the version whose steps are under way
    QString m_path, m_description;  // of the table that is being written
    QString m_advice;
    bool m_hasChangedTables = false;
};
