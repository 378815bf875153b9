// In which quality somebody signs: a code of the list, or the user's own words for "999".
#pragma once

#include "startup/companies/qualifications.h"
#include "startup/companies/settings/settings_tab.h"

struct QualificationFields {
    ChoiceBox& list;
    LineEdit& ownWords;
    const char* column;

    void show() const {
        const QString stored = DMARQUIVOS.TBEMPREINS.text(column);
        PREPARA_COMBOBOXdasQUALIFICACOES(list, stored);
        ownWords.setText(stored.startsWith("999") ? TRQUALIFICACOES(stored).name : QString());
    }
    void store(Table& record) const { record.set(column, list.currentText().left(3) + ownWords.text()); }
    // The list has headings between its codes.
    bool isHeading() const { return list.currentText().mid(1, 1) == "."; }
};
