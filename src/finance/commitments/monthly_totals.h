// What each customer and supplier adds up to in a month, which decides whether PIS, COFINS and CSLL are
// withheld: DMCONTAS.TBCONTAATL.
#pragma once

#include <QDate>
#include <QStringList>

#include "framework/state/options.h"

struct Register;
extern const Register CONTATOT;

// Branches of one company may count together under these first digits.
inline constexpr int kRootOfCnpj = 8;

// A party is known here by his CNPJ or CPF, and by his code when he has none.
QString MONTA_CHAVE_CLIFOR(const QString& code, const QString& document);

struct PartyMonth {
    QString key;   // of MONTA_CHAVE_CLIFOR
    QString kind;  // "C" customer, "F" supplier
    QString code;
    QDate day;  // any day of the month
    QString company = {};  // its CNPJ by then; empty: that of today
};
enum class MonthRecord { Found, Created, Missing };

// Puts the table, which is open, on the totals of this company. With tpinfOBRIGATORIO missing ones are
// created, and Missing means that this failed, which was shown.
[[nodiscard]] MonthRecord POSICIONAnoCLIENTEePERIODO(const PartyMonth& month, TtpinfOBRIG needed);

// Those whose CNPJ or CPF begins with the key, "C" for customers, "F" for suppliers.
QStringList partiesUnder(const QString& key, const QString& kind);

// Under which key his totals have gone along from the former one, now that he has this CNPJ or CPF: what was
// counted by the root still is.
QString keyAfterCorrection(const QString& former, const QString& party, const QString& current);

// Deletes all totals of a party, "C" for a customer, "F" for a supplier. Those that it shares with another
// one become that one's. Inside a ChangeGroup.
[[nodiscard]] bool CONTAATL_EXCLUSAO(const QString& party, const QString& kind);
// His CNPJ or CPF has been corrected: his totals follow, but for those that others share with him. Inside a
// ChangeGroup.
[[nodiscard]] bool moveTotalsToDocument(const QString& party, const QString& kind);
