// What a run through many documents has to tell of each.
#pragma once

#include <QStringList>

// Takes for the run's report what tellAfterwards() would show. Null: somebody sits at the screen.
inline QStringList* remarksOfRun = nullptr;
