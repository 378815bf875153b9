// The NFS-e that a city has made of an RPS, be it told by its web service or by its return file.
#pragma once

#include <QDate>
#include <QString>

struct TmanFATURPED;

struct IssuedNfse {
    int number = 0;
    QString verificationCode;
    QDate date;
    QString time;  // "hh:mm:ss"

    bool operator==(const IssuedNfse&) const = default;
};

enum class NfseStorage { Stored, KnownAlready, Failed };

// Writes it on the order of that number and on its receivables, in one group of changes; a note that is
// issued here already then goes to the fiscal books. `order` is loaded anew. Call it outside any ChangeGroup.
// A failure was shown.
[[nodiscard]] NfseStorage storeNfse(TmanFATURPED& order, const IssuedNfse& nfse);
