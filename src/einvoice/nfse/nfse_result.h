// The NFS-e that a city has made of an RPS, be it told by its web service or by its return file.
#pragma once

#include <QDate>
#include <QStringList>

struct StoredOrder;
struct TmanFATURPED;

struct IssuedNfse {
    int number = 0;
    QString verificationCode;
    QDate date;
    QString time;  // "hh:mm:ss"
    // As the city writes it, when no column of numbers holds it: "202600000000012" is the twelfth of its
    // year, and `number` has those last digits.
    QString longNumber = {};

    // 0 for a text that can't be the number of a note.
    void takeNumber(const QString& text);
    bool operator==(const IssuedNfse&) const = default;
};

enum class NfseStorage { Stored, KnownAlready, Failed };

// Writes it on the order of that number and on its receivables, in one group of changes; a note that is
// issued here already then goes to the fiscal books. `order` is loaded anew. Call it outside any ChangeGroup.
// A failure was shown.
[[nodiscard]] NfseStorage storeNfse(TmanFATURPED& order, const IssuedNfse& nfse);

// The order, other than this one, that has a note of this number already, among the current ones and in their
// history. Who changes to another emitter begins at 1 again: then only the code of verification tells whether
// it is the same note.
struct NfseHolder {
    int order = 0;  // 0: none
    QDate issued = {};
    bool isSameNote = false;
    // It was typed for an order that was cancelled since, though the city still has it: a copy may take it
    // over.
    bool isGivenUp = false;
};
NfseHolder otherHolderOfNfse(const IssuedNfse& nfse, int order);
// What is wrong with the order to which the city has given a valid note, in lines; none as a rule.
QStringList adviceOnValidNote(const StoredOrder& order);
// For an order that was altered after its RPS had left.
QStringList adviceOnFormerNote(double valueOfNote);

// By which the city knows the note of this order, and the customer finds it there.
QString numberAtCity(const StoredOrder& order);

// Whether its RPS was sent and no answer has come: the city may have made a note of it.
bool isUnanswered(const StoredOrder& order);
// What the user can do about that, in lines.
QStringList adviceOnUnanswered();
// The same for an RPS that was refused.
QStringList adviceOnRefused(const StoredOrder& order);

// For an order whose RPS the city refuses because it has another one with that number: the next sending gives it the
// next number. Returns what the user has to know about it, in lines.
QStringList giveUpRpsNumber(TmanFATURPED& order);
