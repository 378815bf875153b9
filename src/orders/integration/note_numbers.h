// Numbers of NF-e that no order has any more, and what was sent under those of the others, kept in the table of
// the texts as those of document 0. Tests and production count their notes apart: a number belongs to the
// environment in which it was drawn.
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

// The company's environment when the order's number was drawn, "P" or "H". What was drawn for a test never
// becomes the number of a real note, nor the other way round.
QString environmentOfNumber(const StoredOrder& order);
// The order needs its number no more: it is free in that environment, unless another order has it too.
[[nodiscard]] bool releaseNoteNumber(const StoredOrder& order, const QString& environment);

// By its digest the authority tells which note it has under a number. So each attempt is noted before it leaves:
// files and numbers of orders may be those of others, after a restore for instance. None: the order was sent by a
// version that didn't note them.
[[nodiscard]] bool noteAttempt(const StoredOrder& order, const QString& digest);
QStringList attemptsUnder(const QString& key, int order);
// The order's number is settled, in the environment in use.
[[nodiscard]] bool forgetAttempts(const StoredOrder& order);

// Whether the authority was asked to void the order's number.
bool isBeingVoided(int order);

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
// The authority didn't know it and its number was free, but now it has that very note: one that is slow may get to a
// batch only after it was asked. Does nothing for any other key.
[[nodiscard]] bool leaveBehindAgain(const QString& key);

// Noted on the disk before the authority is asked to void the order's number. Refuses an order that has
// changed since it was loaded.
[[nodiscard]] bool markVoiding(const TmanFATURPED& order, bool isUnderWay);
