// Changing codes in every table of the suite that has them.
#pragma once

#include "framework/reports/text_report.h"
#include "utilities/cleanup/code_uses.h"

struct TKTBCODIGOSparaALTERACAO {
    QString ALT_CODIGOATUAL, ALT_CODIGONOVO;
    QString state = {};  // of a municipality
    // The new code exists already: what refers to the old one moves there, and the main table stays as it is.
    bool ALT_TRANSFERENCIAdeCODIGO = false;
    QString ownCode = {}, newOwnCode = {};  // of municipalities, where the one becomes the other
};

// Collects pairs of codes, and runs them or only counts what they would change. A run is made wholly or not
// at all, with the indexes in step.
class TznALTERACODIGO {
  public:
    using Pair = TKTBCODIGOSparaALTERACAO;
    explicit TznALTERACODIGO(const CodeUses& uses) : m_uses(uses) {}

    // Asks where the reports go, and has the user change codes.
    void ALTERACAOdeCODIGOemSERIE_INICIO(const std::function<void()>& change);

    // Why the pair does not go with the others; empty when it does. No code is changed twice.
    QString CONSISTE_CODIGOS_INFORMADOS(const Pair& pair) const;
    // Adds it, or puts it in place of the one with its old code.
    void ATUALIZA_MATRIZdeCODIGOS(const Pair& pair);
    const QList<Pair>& pairs() const { return m_pairs; }
    [[nodiscard]] bool CONFIRMA_LIMPEZAdeCODIGOS();  // whether the user lets go of them

    // Asks, runs and reports; the tables that it visits are closed afterwards. A real run uses the pairs up.
    // False: there were none, or the user didn't confirm.
    [[nodiscard]] bool ATUALIZA_CODIGOS_INFORMADOS(bool KISFAZESTIMATIVA);
    // Whether the user leaves.
    bool SAIDAdaALTERACAO_CODIGO() const;

    // What has come of taking the customers' groups for their codes.
    struct Series {
        int read = 0, KTOTCLIENTESsemGRUPO = 0, KTOTCLIENTESsemALTERACAO = 0, KTOTDUPLICIDADEdeCODIGOS = 0;
        QStringList faults;
    };
    // Prints a report at once when it has faults.
    void takeSeries(const Series& series);

  private:
    struct Counts {
        int considered = 0, inUse = 0, outdated = 0, read = 0, changed = 0;
        QStringList notIntegrated;
    };
    class Files;

    bool hasPairs() const;
    bool hasOldCode(const QString& path) const;  // the main table of another company
    QString warningOfOtherRegisters() const;
    void printPairs();
    void printLine(const QString& text);
    bool openAll(Files& files);
    int ALTERA_UM_ARQUIVO(Table& table, const CodeUse& use, bool onlyCounts);
    void changeAll(const Files& files, bool onlyCounts);
    void movePictures() const;
    void IMPRIME_TOTAISdoPROCESSAMENTO(bool onlyCounted);

    CodeUses m_uses;
    QList<Pair> m_pairs;
    Counts m_counts;
    std::optional<Series> m_series;
    TznPRINT oPRINT;
};
