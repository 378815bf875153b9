// What follows here once the authority has registered something about an order's note. Each writes all or
// nothing; false: the order is as it was, and the user was told why and how to make up for it. Outside any
// ChangeGroup.
#pragma once

#include <QDate>

#include "einvoice/events/note_registration.h"

struct TmanFATURPED;

// Also for documents of which no authority knows: they have no protocol, and their customer gets no mail.
[[nodiscard]] bool recordCancellation(TmanFATURPED& order, const Registration& event, bool cancelsQuote);
[[nodiscard]] bool recordCorrection(TmanFATURPED& order, const Registration& event);
[[nodiscard]] bool recordVoiding(TmanFATURPED& order, const Registration& voiding);

// Whether the order's document is a product NF-e.
bool ISNFeMERCADORIA(const StoredOrder& order);

// What the order's record says of its correction letters.
struct RecordedLetters {
    int count = 0;
    QDate lastDay = {};
};
RecordedLetters lettersOf(const TmanFATURPED& order);
