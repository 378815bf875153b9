// Who answers to the tax authorities for this program, as the settings name him.
#pragma once

#include <QString>

struct TechnicalContact {
    TechnicalContact();
    bool isComplete() const;
    bool hasCode() const;
    // What proves in a note that the code is known. It doesn't tell it.
    QString proofFor(const QString& accessKey) const;

    QString cnpj, name, email, telephone;
    QString codeNumber, code;  // idCSRT and CSRT
};

// What the company must be told before it sends notes; empty when nothing. Its record is open.
QString lackOfTechnicalContact();
