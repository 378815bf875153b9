// Numbers of NF-e that no order has any more, kept in the table of the texts as those of document 0.
//
// One is free when its order went before the authority had a note of it: the next note of the series takes
// it, so that no gap is left. The others belong to notes that were sent, but whose answer never came: the
// authority may have them.
//
// What writes belongs inside a ChangeGroup. Whoever takes, frees or leaves a number begins the group with
// lockNoteNumbers(), before any order is locked. False: the reason is in KMENS_GERAL, unless the user was
// told.
#pragma once

#include "orders/record/order.h"

[[nodiscard]] bool lockNoteNumbers();

// The lowest free one of the series; 0: there is none.
int freeNoteNumber(const QString& series);
[[nodiscard]] bool takeFreeNoteNumber(const QString& series, int number);

// Whether the order would take the number of an NF-e along when it is deleted.
bool holdsNoteNumber(const StoredOrder& order);
// For an order that is about to be deleted: frees its number, or leaves the note behind when the authority may
// have it. Refuses while the number is being voided.
[[nodiscard]] bool giveUpNoteNumber(const StoredOrder& order);

// Notes that may be at the authority, while their orders have gone or have another note.
struct NoteLeftBehind {
    int order = 0;
    QString key;
    bool isOrderDeleted = false;  // its number may be another one's since
};
QList<NoteLeftBehind> notesLeftBehind();
enum class OrderOfNote { Stays, IsDeleted };
[[nodiscard]] bool leaveNoteBehind(const StoredOrder& order, OrderOfNote which = OrderOfNote::Stays);
// Once it is known what has become of it.
enum class NumberIs { Free, Used };
[[nodiscard]] bool forgetNoteLeftBehind(const NoteLeftBehind& note, NumberIs number);

// Noted on the disk before the authority is asked to void the order's number. Refuses an order that has
// changed since it was loaded.
[[nodiscard]] bool markVoiding(const TmanFATURPED& order, bool isUnderWay);
