// What the reading of a return file and the check of a remittance file have in common.
#pragma once

#include "einvoice/rps_files/return_layouts.h"

class TmanZUNOPLAY;
class TznPRINT;

// The user chooses the file. False: he has given up, or was told why it can't be read.
[[nodiscard]] bool chooseAndRead(TmanZUNOPLAY& file);

// The order whose RPS has gone to the city and became this note, or 0. Each series has an RPS of that number.
// The orders and their history are open.
int orderOfSentRps(const ReturnedNote& note);

constexpr int kWidthOfNoteListing = 120;
QStringList headingsOfNoteListing();
// Up to the customer's name; the caller may go on in the line.
TznPRINT& listNote(TznPRINT& print, int order, const ReturnedNote& note);
