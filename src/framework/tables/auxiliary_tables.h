// Work tables and temporary orders for reports, listings and exports. They vanish with their objects.
#pragma once

#include <QList>

#include "framework/state/options.h"
#include "platform/tables/table.h"

enum class TtipCAMPO { tipCHAR, tipNUME, tipDATE };
using enum TtipCAMPO;

// A work table of this program alone:
//
//   TauxTABELA work;
//   work.ADDCAMPO("CODIGO", tipCHAR, 6);
//   work.ADDCAMPO("TOTAL", tipNUME, 15, 2);
//   if (!work.CRIATABELAfromMATRIZ("CODIGO")) return;
//   work.oARQAUX.append(); ...
//
// Created with a name, it stays on the disk; without one it is deleted with the object. The key makes the
// order in which it is read; empty: the order of its records. Failures are shown, with their reason in
// KMENS_GERAL.
class TauxTABELA {
  public:
    TauxTABELA() = default;
    ~TauxTABELA();
    TauxTABELA(const TauxTABELA&) = delete;
    TauxTABELA& operator=(const TauxTABELA&) = delete;

    void ADDCAMPO(const QString& name, TtipCAMPO type, int width, int decimals = 0);
    // A table of the columns added before; `number` is its place in the catalogue.
    [[nodiscard]] bool CRIATABELAfromMATRIZ(const QString& key, const QString& path = {}, int number = 0);
    // An empty table with the columns of another one, or a copy with its records.
    [[nodiscard]] bool CRIATABELAfromMODELO(Table& model, const QString& key, const QString& path = {});
    [[nodiscard]] bool COPIATABELA(Table& model, const QString& key, const QString& path = {});
    // A table that lists the columns of another one (FIELD_NAME, FIELD_TYPE, FIELD_LEN, FIELD_DEC), and a
    // table made after such a list.
    [[nodiscard]] bool CRIATABELAcomESTRUTURA(const Table& described, const QString& key);
    [[nodiscard]] bool CRIATABELAfromESTRUTURA(Table& structure, const QString& key,
                                               const QString& path = {});
    // An existing file, for this program alone.
    [[nodiscard]] bool ABRETABELAAUX(const QString& path);

    // Another order; goes to the first record.
    void CRIAINDICE(const QString& key);

    // Goes to the first record; false when there is none.
    bool VERIFICA_SE_TEM_REGISTROS(TmsgOPCAO option);
    // Appends all records to an open table.
    [[nodiscard]] bool APPENDFROM_AUXILIAR(Table& target);
    void LIMPA_AUXILIAR();

    Table oARQAUX;
    bool KISJA_CRIOU_TABELA_AUXILIAR = false;

  private:
    void addColumn(const QString& name, ColumnType type, int width, int decimals);
    bool create(const QString& key, const QString& path, int number);
    bool take(Table& model, const QString& key, const QString& path, bool withRecords);
    void removeTemporary();
    QString place(const QString& path, TableKind kind);
    bool openFile(const QString& key);

    QList<Column> m_columns;
    bool m_isTemporary = false;
};

enum class TtpcriaINDICE {
    tpcriaNOVO_INDICE,        // beside the ones before
    tpcriaINDICE_REPETITIVO,  // in place of the one before
};
using enum TtpcriaINDICE;

// Orders with keys of one's own on an open table, for this program alone. They end with the object, which
// must not outlive the table, or with the table's closing.
class TindauxCRIACAO {
  public:
    TindauxCRIACAO() = default;
    ~TindauxCRIACAO();
    TindauxCRIACAO(const TindauxCRIACAO&) = delete;
    TindauxCRIACAO& operator=(const TindauxCRIACAO&) = delete;

    // Orders the table by the key and goes to its first record.
    void CRIACAO_INDICE(Table& table, const QString& key, TtpcriaINDICE kind = tpcriaNOVO_INDICE);

  private:
    struct Order {
        Table* table;
        QString tag, before;
    };
    static void remove(const Order& order);
    QList<Order> m_orders;
};
