// Where an order that was refused can be put right.
#pragma once

#include <QStringList>

// The controls that a refusal speaks of, the likeliest first; a form takes the first one that it has.
QStringList controlsNamedBy(const QString& refusal);
