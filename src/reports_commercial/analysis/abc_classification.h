// Ranks codes by their share of a period's total, and divides them into the classes A, B and C.
#pragma once

#include <QDate>
#include <QHash>
#include <QList>
#include <QString>

// What the codes stand for.
enum class AbcTotaliser { Customer, CustomerGroup, Activity, Salesman, State, Supplier, Area, Administrator };
QString titleOf(AbcTotaliser totaliser);

struct AbcRow {
    QString CODTOTABC, NOMETOTABC;
    QList<double> months;  // in the order of the period
    double TOTPEDPER = 0;
    double PORCABC = 0, accumulated = 0;  // percentages: its own, and with those of all rows before it
    char rank = 'A';
};

class TCLASABCGERAL {
  public:
    // The first fault of the fields below; empty when there is none.
    QString ABC_MANUT_KMENS() const;
    int KDIFMESES() const;

    // Adds a value of the period to the row of a code. The name counts only for a new row.
    void ATUALIZACAO_ARQUIVO_AUXILIAR(const QString& code, const QString& name, double value, QDate day);
    // The rows with their percentages and classes, the largest first.
    QList<AbcRow> CALCULOdaMEDIA() const;

    QDate KDATAREFINI, KDATAREFFIN;
    int KPERCCLASSA = 0, KPERCCLASSB = 0, KPERCCLASSC = 0;

  private:
    QList<AbcRow> m_rows;
    QHash<QString, qsizetype> m_places;
    double KTOTALVALORABC = 0;
};
