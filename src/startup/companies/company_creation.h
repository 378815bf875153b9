// A new company with its folder and all files, made from another company's.
#pragma once

#include <QString>

// What the companies register is to say of it.
struct NewCompany {
    QString EMPNOME, EMPDIRETOR, EMPMODELO, EMPDESCR, NOMEMPCON;
};

// The model of the first company is the installation itself, which had its tables in the root folder.
inline const QString KMODELO_CRIACAO = "CRIACAO";

// Copies the model's tables into a new folder and registers the company: all of it or nothing. Closes all
// tables of the program. The new company has the model's data, but issues no electronic invoices until its
// own installation says so. After the first company the program ends, and begins there the next time.
[[nodiscard]] bool makeCompany(const NewCompany& company);
