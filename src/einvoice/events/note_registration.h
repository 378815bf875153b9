// Has the authority register a cancellation, a correction letter or a voiding, and stores its final document.
// A request whose answer was lost may be made again: it is then found registered. The order itself is not
// touched, but for the mark of a voiding that is under way.
//
// No value: it is not registered, or that is not known, and the user was shown the authority's answer.
#pragma once

#include <QString>
#include <optional>

class TznTRATANFeM;
struct StoredOrder;
struct TmanFATURPED;

inline const QString KEVENTOdeCORRECAO = "110110", KEVENTOdeCANCELAMENTO = "110111";

struct Registration {
    QString protocol;
    QString text;       // the reason or correction that counts
    QString file = {};  // empty when it could not be written, which was shown
    int sequence = 1;
};

// `time` is "hh:mm:ss" of the working day.
std::optional<Registration> registerCancellation(TznTRATANFeM& invoices, const StoredOrder& order,
                                                 const QString& reason, const QString& time);
std::optional<Registration> registerCorrection(TznTRATANFeM& invoices, const StoredOrder& order, int sequence,
                                               const QString& correction, const QString& time);
std::optional<Registration> registerVoiding(TznTRATANFeM& invoices, const TmanFATURPED& order,
                                            const QString& reason);
// Why the authority of the company's state would not void a number; empty when it does.
QString objectionToVoidingNumbers();

// An event as the answer about a note's situation lists it.
struct ListedEvent {
    QString request, result;  // the elements evento, which some authorities leave out, and retEvento
    int sequence = 0;         // 0: there is none
};
// The one of that type with the highest sequence.
ListedEvent lastEventOf(const QString& situation, const QString& type);
// Stores one that was registered earlier. No value, without a word: its request is nowhere to be found.
std::optional<Registration> adoptEvent(TznTRATANFeM& invoices, const StoredOrder& order,
                                       const ListedEvent& event);
