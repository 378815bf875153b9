// Closed months: what was entered in them must not change any more.
#pragma once

#include <QDate>
#include <QString>

#include "framework/state/options.h"

class Table;

// Which module has closed them.
enum class TblolibFUNCAO {
    blolibORIGEM_LIVROS,
    blolibORIGEM_CONTABIL,
    blolibORIGEM_ESTOQUE,
    blolibORIGEM_INSTALACAO
};
using enum TblolibFUNCAO;

// Reads the months once. They are the same in every year.
class TblolibMESES {
  public:
    explicit TblolibMESES(TblolibFUNCAO origin);

    // Whether something of this date may be changed; the day of "00/mm/yyyy" stands for the whole month.
    bool VERIFICA_BLOQUEIO_MES(const QString& date, TmsgOPCAO option) const;
    // Whether what changes on the one day is booked on the other, since the one is blocked and the other
    // isn't, or is of a later year.
    bool hasToMove(const QDate& from, const QDate& to) const;

  private:
    void read(Table& installation);

    QString m_flags = QString(12, 'L');  // "B": blocked, January first
    int m_lastDay = 0;                   // the last blocked day of the last blocked month; 0: all of it
};
