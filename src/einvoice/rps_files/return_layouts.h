// The files in which four cities list the NFS-e that they have made of RPS. Lines in, values out.
#pragma once

#include <QStringList>
#include <optional>

#include "einvoice/nfse/nfse_result.h"

struct ReturnedNote {
    int rps = 0;
    IssuedNfse nfse = {};
    QString KNOMECLI = {};
    std::optional<double> KVALSERPED = {};  // not every city tells it
    bool isCancelled = false;
    std::optional<QString> rejection = {};  // in a file of errors
};

struct ReturnFile {
    QList<ReturnedNote> notes;
    int KREGdeCONTROLE = 0, KREGdeITENSdaNF = 0, KREGnaoTRATADOS = 0;

    bool lacksHeader = false, lacksTrailer = false;  // where the layout has them
    QStringList registrations;                       // of those who have issued the notes, as far as it tells
    double informedTotal = 0, computedTotal = 0, KAPURADO_VALORdoCANCELADO = 0;
};

// `city` is an IBGE code of remittance_layouts.h. A file of errors has no totals.
ReturnFile readReturnFile(const QString& city, const QStringList& lines, bool isOfErrors);

// Whether a registration of such a file is the company's.
bool isSameRegistration(const QString& city, const QString& ofFile, const QString& CCMINS);

// A line of fixed fields, whose positions count from 1.
struct FixedLine {
    const QString& line;

    QString text(int position, int length = -1) const { return line.mid(position - 1, length).trimmed(); }
    int integer(int position, int length) const { return text(position, length).toInt(); }
    double cents(int position) const;  // 15 digits
    QDate day(int position) const { return QDate::fromString(text(position, 8), "yyyyMMdd"); }
    QString time(int position) const;
};
