// What a currency was worth on a day or in a month.
#pragma once

#include <QDate>
#include <QSet>
#include <QStringList>
#include <utility>

#include "framework/state/options.h"

namespace TznADM {

inline double znVALORdaCOTACAO = 0;  // found by the last look-up; 0 when none

// Of the current currency. `date` is "dd/mm/yyyy" or "mm/yyyy"; those with monthly quotations need only the
// month, for the others a month stands for its last day.
QDate dayOfQuotation(const QString& date);
// For such a date. With messages the user may add a missing quotation. Both tables are open.
bool ACHA_COTACAO(const QString& currency, const QString& date, TmsgOPCAO option);

// A run over many records, such as a report. While it lasts the user is asked once for each missing quotation,
// and what has no value for want of one is kept, to be named at the end.
class QuotedRun {
  public:
    QuotedRun() : m_outer(std::exchange(s_current, this)) {}
    ~QuotedRun() { s_current = m_outer; }
    QuotedRun(const QuotedRun&) = delete;
    QuotedRun& operator=(const QuotedRun&) = delete;

    // For look-ups in as many currencies as there are customers, all of which are named at the end: the user
    // is asked until he has declined once.
    static TmsgOPCAO untilDeclined() {
        return s_current && !s_current->m_declined.isEmpty() ? msgSEM_MENSAGEM : msgCOM_MENSAGEM;
    }

    // "Produto A7", for the current run, if there is one.
    static void addWithoutValue(const QString& what, const QString& currency);
    QString namesWithoutValue() const;  // a sentence; empty when everything has its value

  private:
    friend bool ACHA_COTACAO(const QString&, const QString&, TmsgOPCAO);
    static bool isToBeAdded(const QString& question);

    static inline QuotedRun* s_current = nullptr;
    QuotedRun* const m_outer;
    QSet<QString> m_declined;  // questions
    QStringList m_withoutValue;
};

}  // namespace TznADM
