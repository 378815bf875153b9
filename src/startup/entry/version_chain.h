// Bringing a company's tables to the structure that this version of the program works with.
#pragma once

#include <QList>
#include <QString>
#include <functional>

// One version's changes. They may have been begun before: what is done already is left alone.
struct PassoTROCAdaVERSAO {
    QString version;  // "6.53"
    std::function<void()> change;
};

// From the oldest version that can be brought up to date. Each upgrade adds itself.
inline QList<PassoTROCAdaVERSAO> KPASSOSdaTROCAdaVERSAO;

// Runs what the company's tables lack, after a question, and notes each version as it is done: an interrupted
// run goes on where it was. The module's installation table is open. Ends the program when the tables are
// newer than the program, too old for it, or the user would rather not.
void TROCAdaVERSAO();
