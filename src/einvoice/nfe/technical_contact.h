// Who answers to the tax authorities for this program, as the settings name him.
#pragma once

#include <QString>

struct TechnicalContact {
    TechnicalContact();
    bool isComplete() const;

    QString cnpj, name, email, telephone;
};

// What the company must be told before it sends notes; empty when nothing. Its record is open.
QString lackOfTechnicalContact();
