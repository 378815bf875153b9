// A work order, which is a customer's call for technical assistance on one piece of equipment: opened,
// confirmed to a technician, closed out. Its equipment counts the orders that are open. (A service order is a
// sales order whose note is one for services.)
//
// What writes does all or nothing, and leaves the table on the order. False: the user was told why not.
#pragma once

#include <QStringList>
#include <QTime>

#include "framework/codes/code_decoder.h"
#include "framework/tables/opening.h"
#include "framework/tables/packed_flags.h"

constexpr int KFUNCAO_ORDEMdeSERVICO = 84;  // the right to maintain them
constexpr int kLongestServiceText = 400;

enum class TflgFLAGORS { flg01NUMVIASOS = flagAt(1) };
using enum TflgFLAGORS;
inline FlagColumn columnOfFlags(TflgFLAGORS) {
    return {DMFATURA.TBFATURors, "FLAG_ORS"};
}

extern const CodeDecoder<TtrgerTRADUZ> ORS_TRTIPORDSER;
extern const CodeDecoder<TtrgerTRADUZ> ORS_TRSITORDSER;  // its texts are equally wide

// Fields are named after their columns, which schema/FATURSER.txt explains.
struct TmanFATURORS {
    // The request
    int NUMORDSER = 0, CHACLISER = 0;
    QString NUMSERSER, CODCONSER, CODCLIORS;
    QString NOMESOLORS, TELESOLORS, DEPSOLSER, EMAILSER;
    QString ENDERESER, CIDADESER, CEPSER, ESTADOSER;
    QDate DATASOLORS, GARATESER;
    QString HORASOLORS, TIPORDSER = "G";
    double VALOROSORS = 0;
    int NUMVIASOS = 0;  // copies to print

    // What has become of it
    QString SITORDSER = "A", CODTECSER, HORACONF, CODOCOVIS;
    QDate DATACONF, DATAVIS;
    QString HORAINIC, HORATERM;

    // Defect reported, defect found and service done, as running texts
    QString TBHISDEFINFO, TBHISDEFCONS, TBHISSEREFET;

    std::shared_ptr<const TmanFATURORS> asLoaded;  // null for a new one
};

Tables tablesOfWorkOrders();

// A request of this moment for fmINCLUSAO, and for fmDUPLICACAO one like the current record. Else that
// record.
TmanFATURORS FATURORS_PREPVAR(TfmINCALT mode);
// Customer, contract and place, as far as they are blank or came from the equipment that was named before.
void takeFromEquipment(TmanFATURORS& order, const QString& formerSerial = {});

// Why a new order can't have this number; empty when it can.
QString objectionToWorkOrderNumber(int number);
// Write the request only. A new order is only ever appended.
[[nodiscard]] bool openWorkOrder(const TmanFATURORS& order);
[[nodiscard]] bool alterWorkOrder(const TmanFATURORS& order);

inline const QString kOrderIsClosed = "O.S. JÁ BAIXADA. NÃO PODE SER ATUALIZADA.";
// Situation and defect found; the first time that there is a technician, his confirmation too.
[[nodiscard]] bool updateWorkOrder(const TmanFATURORS& order);
// The visit and its texts. May be repeated to correct them.
[[nodiscard]] bool closeOutWorkOrder(const TmanFATURORS& order);
bool markAsPrinted(int number);
// Asks, and deletes the current one.
void FATURORS_EXCLUSAO();

// The code that a technician is given when he confirms his visit.
QString ORD_GERAOCO(const QDate& day, const QTime& time);

// It runs from the start of the contract, for the equipment's months or else the contract's.
struct Warranty {
    QDate start = {}, end = {};  // no end without both contract and equipment
    int months = 0;
    // A call from before a renewed contract was paid, and stays so.
    bool covers(const QDate& day) const { return end.isValid() && day >= start && day <= end; }
    bool hasEndedBy(const QDate& day) const { return end.isValid() && day > end; }
};
Warranty PREPARA_GARANTIA(const QString& contract, const QString& serial);

// The orders of an equipment, as lines of text in columns.
QStringList PREPARA_HISTORICO_EQUIPAMENTO(const QString& serial);
// The name of its product; empty when it has none.
QString productOfEquipment(const QString& serial);
