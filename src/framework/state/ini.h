// Settings that are not kept in tables: one file for the installation, one for each company and module.
#pragma once

#include <QString>

class Table;

enum class TiniARQUIVOS {
    iniCHEQUEINI,
    iniCONTASINI,
    iniCTGERALINI,
    iniZUNOINST,        // the installation's
    iniCONFIG_EMPRESA,  // the company's
    iniESTOQUEINI,
    iniFATURAINI,
    iniLIVROSINI,
    iniORCAMINI,
    iniRECONINI
};
using enum TiniARQUIVOS;

inline constexpr const char* kCompanySettings = "EMPREINI.INI";

class TiniTRATA {
  public:
    // The file of the company in use now; a later change of company does not move it.
    explicit TiniTRATA(TiniARQUIVOS file);
    // That of the company which keeps the table, for what all who share it should know.
    TiniTRATA(TiniARQUIVOS file, const Table& shared);

    // The default also when the key is missing. A folder that can't be reached is shown and gives an empty
    // text.
    QString LEITURA_INI(const QString& section, const QString& key, const QString& valueWhenMissing = {});
    // A failure is shown.
    bool GRAVACAO_INI(const QString& section, const QString& key, const QString& value);

  private:
    QString KNOMEdoARQUIVO_INI;
};

// A setting of the installation that comes with a value of its own: accounts and addresses that the whole
// suite shares. The installation's file holds what was changed, resources/settings.ini what was delivered.
QString LEITURA_PARAMETRO(const QString& section, const QString& key);
