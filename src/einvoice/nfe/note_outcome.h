// What has become of an order's note at the authority. Where an order stands is told by two of its columns:
//
//   RECNFEPED empty                      not with the authority; it may have a number from an earlier attempt
//   RECNFEPED set, PROTNFEPED empty      sent, without a final answer: nothing may change it or send it again
//   PROTNFEPED "Lote_pendente"           refused: it may be corrected and sent again, or its number voided
//   any other PROTNFEPED                 settled; SITUAPED tells how
#pragma once

#include <QString>

class TznTRATANFeM;
struct StoredOrder;

inline const QString KLOTE_PENDENTE = "Lote_pendente";

struct NoteOutcome {
    enum Kind {
        Unknown,      // no final answer yet
        Unanswered,   // nor any other: the authority is out of reach or out of service
        NotReceived,  // the authority has no such note
        Refused,
        NumberTaken,  // by another note, or voided without the order's doing: it gets another one
        Voided,       // its number was, as the user wanted
        Denied,
        Authorised,
    };
    Kind kind = Unknown;
    QString message = {};     // for the report; empty for an authorised note that stands
    QString answer = {};      // the element protNFe, or what the authority has said in its place
    QString signedNote = {};  // authorised or denied: the very attempt that it was
    QString takenBy = {};     // the key of the note that has the number, where the authority has named it

    bool allowsSending() const { return kind == NotReceived || kind == Refused; }
};

// Of an order that was sent: from the answer stored with its batch, else by its receipt, else by its key.
// Writes only the files of what it asks.
NoteOutcome CONSULTA_RECIBOdoPEDIDO(TznTRATANFeM& invoices, const StoredOrder& order);
// By the key alone: the order's own, or that of an earlier attempt.
NoteOutcome CONSULTA_CHAVEdoPEDIDO(TznTRATANFeM& invoices, const StoredOrder& order, const QString& key);
// From the element protNFe of a note that the authority has registered under that key. Asks nobody.
NoteOutcome outcomeOfProtocol(const StoredOrder& order, const QString& key, const QString& protocol);

// Whether this status of a note is a plain "no", which leaves its number free for another attempt.
bool ehREJEICAO(const QString& status);
// "ERRO NO PROCESSAMENTO DA NOTA FISCAL. STATUS: 610 - Rejeição: ...", with what to do about it.
QString MENSAGEMdeREJEICAO(const QString& protocol);
// "610 - Rejeição: ..."
QString STATUSeMOTIVO(const QString& answer);
