// The chart of accounts: how its codes are built, and looking accounts up.
#pragma once

#include <array>

#include "framework/registers/register.h"

extern const Register CONTBPLA;

// Whether the accounting module keeps its tables here. Working with it elsewhere, accounts are typed, but
// nothing can be looked up.
bool CONTABILIDADEehLOCAL();

// The grades of a code, which stand between dots: digits 1, 2, 2, 3 make "1.01.02.001".
struct AccountLayout {
    static constexpr int KMAXIMOdeGRAUS = 8, KMAXIMOdoCODIGO = 20;
    QList<int> digits;  // of the grades in use

    int grades() const { return int(digits.size()); }
    int end(int grade) const;  // the length of a code of that grade
    int width() const { return digits.isEmpty() ? KMAXIMOdoCODIGO : end(grades()); }
    // What is filled in of a text from a field with its mask: "1.01.  .   " is "1.01".
    QString cleaned(const QString& code) const;
    int gradeOf(const QString& code) const;  // 0: it ends in the middle of one
    QString mask() const;
    bool operator==(const AccountLayout&) const = default;
};

// What accounting's installation record says about the chart.
struct TznintCONTABIL {
    AccountLayout TBDEFGRAUSCTB;
    QString TBDEFGRUPOSCTB;     // the groups of the codes that begin with 1 to 9
    bool ISFAZCASCATA = false;  // balances have changed that the synthetic accounts don't show yet
};
inline TznintCONTABIL znintCONTABIL;

// Loads it, and the masks of account fields. When that fails the user is told, and goes on without
// accounting.
void PREPVAR_CONTABIL();
// Reads the structure again, without a word: another station may have changed it.
void RELE_ESTRUTURAdoPLANO();

// The grade of a code, which is cleaned and filled to the chart's width; 0: none.
int CONTBPLA_ACHAGRAU(QString& code);
// The same for a referential account of the digital books.
int PLA_SPEDACHAGRAU(QString& code);
// A code as it is stored, or filled to a width.
QString LIMPA_CONTA_CONTABIL(const QString& code, int width = 0);
// The same for one that is stored already: never cut to a width, which this station may know wrongly.
inline QString CONTA_GRAVADA(const QString& code) {
    return AccountLayout().cleaned(code);
}
QString IDENTIFICA_CONTAdeGRAU_ANTERIOR(const QString& code);   // empty in the first grade
QString IDENTIFICA_GRUPOdaCONTA_CONTABIL(const QString& code);  // "N": none
// The digits of a code without its dots: "10102" is "1.01.02".
QString STRINGtoCONTACTBEDITADA(const QString& digits);
// Words such as "CLIE" stand for accounts that each document finds for itself.
bool ITC_VERIFICAseCONTA_CURINGA(const QString& account);

// On which side the accounts of a group grow.
enum class TtipgrucredevCONTACONTABIL { tipgrucredevDEVEDORA, tipgrucredevCREDORA };
using enum TtipgrucredevCONTACONTABIL;
TtipgrucredevCONTACONTABIL IDENTIFICA_CONTA_CREDORAouDEVEDORA(const QString& group);
// "DB" or "CR", the side of a balance; one below zero stands on the side on which the account doesn't grow.
QString CABECALHO_CONTA_CREDORAouDEVEDORA(const QString& group, double balance);

// The statement in which the accounts of a group are shown.
enum class TtipgrupatresCONTACONTABIL {
    tipgrupatresPATRIMONIAL,
    tipgrupatresRESULTADO,
    tipgrupatresNAOseAPLICA
};
using enum TtipgrupatresCONTACONTABIL;
TtipgrupatresCONTACONTABIL IDENTIFICA_CONTA_PATRIMONIALouRESULTADO(const QString& group);

QString CONTBPLA_TRTIPOPLA(const QString& type);        // "Analítica"
QString typeOfGrade(int grade);                         // "A" in the last one, else "S"
QString typeInDigitalBooks(const QString& type);        // "D" (detail) or "T" (total)
QString CONTBPLA_TRSUBGRUPLA(const QString& subGroup);  // "Patrimônio Líquido"

enum class TflgFLAGPLA {
    flg01CTATEMCEN = flagAt(1),  // its entries need a cost centre
    flg02CTATEMRAT = flagAt(2),  // is apportioned among cost centres
    flg03a05PPLASEMUSO = flagNotUsed(3),
    flg06SUBGRUPLA = flagAt(6),
};
using enum TflgFLAGPLA;
inline FlagColumn columnOfFlags(TflgFLAGPLA) {
    return {DMCTGERAL.TBCONTBPLA, "FLAG_PLA"};
}

// Why an account with this code and type can't be added, or altered or deleted; empty when it can.
QString CONTBPLA_CONTAKMENS(TfmINCALT mode, const QString& code, const QString& type);

// As CONTBPLA.DBSEEK for a code as it was typed; the side, "D" or "C", is named in the message.
[[nodiscard]] bool CONTBPLA_DBSEEK(const QString& code, const QString& side, TmsgOPCAO option,
                                   TtpinfOBRIG mandatory);
// Puts the chart on the account with this reduced code.
bool CONTBPLA_REDSEEK(int reduced);
// "1.01.02.001 - CLIENTES" for the screen; opens the chart when it is closed.
QString CONTBPLA_PESQNOME(const QString& account, TsdaGERAL output = sdaCOM_CODIGO);

// The window of the chart, from the menu or from an account field; only with accounting integrated.
void CONTBPLA_MANUT(QLineEdit* field = nullptr);

// One side of an entry as the user has typed it.
struct TypedAccount {
    QString account;     // in full
    QString typed;       // in full or reduced
    int reduced = 0;     // of the account
    QString how;         // "I": in full, "R": reduced; empty for no account and for wildcards
    QString costCentre;  // empty when the account has none, or is apportioned
    bool isApportioned = false;

    QString shownCostCentre() const {
        return isApportioned ? "RATEIO" : costCentre.isEmpty() ? "----" : costCentre;
    }
};

class MaskedEdit;
class QLabel;

// An account as it is stored into a field with the chart's mask, and back.
void showAccount(MaskedEdit& edit, const QString& account);
QString accountIn(const MaskedEdit& edit);

// What leaving an account field does: an analytic account may be typed in full or by its reduced code, which
// becomes the full one; wildcards pass. False, after a message, for any other. The label gets its name. For
// the side of an entry the user is also asked for the cost centre that the account needs.
enum class AccountCodes { FullOrReduced, OnlyFull };
bool CONTBPLA_NALINHA(QLineEdit& account, QLabel* name = nullptr, TypedAccount* side = nullptr,
                      AccountCodes codes = AccountCodes::FullOrReduced);
