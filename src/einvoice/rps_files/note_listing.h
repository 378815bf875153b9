// What the reading of a return file and the check of a remittance file have in common.
#pragma once

#include <QHash>

#include "einvoice/rps_files/return_layouts.h"

class TmanZUNOPLAY;
class TznPRINT;

// The user chooses the file. False: he has given up, or was told why it can't be read.
[[nodiscard]] bool chooseAndRead(TmanZUNOPLAY& file);

// The orders whose RPS has gone to the city, by the number of the RPS. Their table is open.
QHash<int, int> ordersOfSentRps();

constexpr int kWidthOfNoteListing = 120;
QStringList headingsOfNoteListing();
// Up to the customer's name; the caller may go on in the line.
TznPRINT& listNote(TznPRINT& print, int order, const ReturnedNote& note);
