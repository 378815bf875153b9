// In which quality somebody signs for the company.
#pragma once

#include <QString>

class QComboBox;

struct Qualification {
    int row = 0;  // in the list
    QString code, name;
};

// A stored qualification is a code, followed by the user's own words when the code is "999". One that is not
// in the list counts as "001".
Qualification TRQUALIFICACOES(const QString& stored);

// Fills the box with the whole list and chooses the stored one.
void PREPARA_COMBOBOXdasQUALIFICACOES(QComboBox& box, const QString& stored);
