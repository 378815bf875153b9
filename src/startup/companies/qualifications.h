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

// Who signs for the company by its record, which is open: the first and second representative and the
// accountant.
struct TtrtQUALIFICACOES {
    void PREPARA_TABELAdasQUALIFICACOES();

    QString vtQUALIFtit1_CODIGO, vtQUALIFtit1_NOME;
    QString vtQUALIFtit2_CODIGO, vtQUALIFtit2_NOME;
    QString vtQUALIFcont_CODIGO, vtQUALIFcont_NOME;
    // Whether he signs the digital accounting too.
    bool vtQUALIFtit1_RESP_ECD = false, vtQUALIFtit2_RESP_ECD = false, vtQUALIFcont_RESP_ECD = false;
};

// Fills the box with the whole list and chooses the stored one.
void PREPARA_COMBOBOXdasQUALIFICACOES(QComboBox& box, const QString& stored);
