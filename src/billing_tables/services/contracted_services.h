// The services that a customer is billed for every month, under one of his contracts.
//
// All of these work on the current record. It is open with the tables of CONTASER.relatedTables.
#pragma once

#include <QDate>
#include <QMap>
#include <optional>

#include "framework/codes/code_decoder.h"
#include "framework/registers/register.h"

extern const Register CONTASER;  // its key is the customer; NUMSEQSER tells his services apart

enum class TflgFLAGSER {
    flg01CRIPARSER = flagAt(1),         // "S": follows the criterion of instalments
    flg02a08ULTMESSER = flagAt(2, 7),   // the month for which it was billed last, "mm/yyyy"
    flg09a15PEDOUTRO = flagAt(9, 7),    // the order in which another customer pays for it
    flg16a17MESPAGSER = flagAt(16, 2),  // so many months; empty: the customer's period
    flg18a19EMPPEDSER = flagAt(18, 2),  // whose order it is
    flg20a26PRIMESSER = flagAt(20, 7),  // the first month that it was billed for; empty: not known
    flg27DESFATSER = flagAt(27),        // "S": a later bill was deleted or cancelled
    flg28a30MESOUTSER = flagAt(28, 3),  // billed last without an order here: months since 01/2000
};
using enum TflgFLAGSER;
inline FlagColumn columnOfFlags(TflgFLAGSER) {
    return {DMCONTAS.TBCONTASER, "FLAG_SER"};
}

inline const QString kBilledMonth = "99/9999";  // as the month of a quotation

extern const CodeDecoder<TtrgerTRADUZ> CONTASER_TRTURNOSER;  // day or night shift

// Which services a run bills. Those of the day "99", and those of another company, never are.
struct ServiceSelection {
    QString month = {};                       // "mm/yyyy", inside the charging period; empty: any
    QString firstDay = "01", lastDay = "99";  // for DIAVECTO
    QString kind = "N";                       // for TIPOSERSER; "N": any
    bool evenRescinded = false;               // those of a contract that ended before the month, too
};
bool SELECIONA_SERVICOparaFATURAMENTO(const ServiceSelection& selection);
// Whether the month ("mm/yyyy"; empty: any) has a part of the service's charging period, and its contract was
// not rescinded before.
bool isChargedIn(const QString& month);
QDate rescissionOfContract();  // null: the service's contract has not been rescinded

// What a bill charges that covers so many months from `month` ("mm/yyyy") on. Nothing: there is no day to
// charge, and the service is not billed. The months after its end, or after its contract was rescinded, are not
// charged. A scale that is missing is shown.
struct ChargedTime {
    // By which the price is multiplied, 0 when they are no factor: those agreed, or those that the work scale
    // counts in a month in which the service begins or ends.
    double days = 0;
    // By which the price is multiplied, too. Of a price for the month a part is due: the charged days among all
    // that the scale counts in it.
    double months = 1;
};
std::optional<ChargedTime> chargedTime(const QString& month, int months = 1);

// The base of its correction in monthly steps once the price that these have reached is another one.
double correctionBaseAt(double unitCost, double formerCost, double formerBase);
// The same for the current service, which is being edited.
void setUnitCost(double unitCost);

// Raises the stored unit cost by its monthly step, once for each month of the agreed period. False: another
// station has the record.
[[nodiscard]] bool CORRECAO_PARCELADAdoSERVICO(const QString& month);

// The service's unit cost with the step of that month, stored or not.
double ownCostIn(const QString& month);

// The service's own unit cost, or where that is 0 that of its billing service.
double unitCostOf(const QString& billingService, double own);
// The currency of that cost, none for reais, and the month of its quotation for a bill of `month`. Where the
// cost is that of the billing service, FATURTSE stands on it.
struct CostCurrency {
    QString code, month;
};
CostCurrency currencyOfCost(const Cursor& service, bool isOwnCost, const QString& month);
// Quantity times price, times days and hours where they are given.
double serviceTotal(double quantity, double unitCost, double days, double hours);
// In reais, not rounded to cents. The user may add a missing quotation; without one it stays in its currency.
double CALCULA_CUSTO_TOTALdoSERVICO(const QString& month);
// The same for sums, and for a bill that covers several months, or has another unit cost than the service:
// without a quotation it is 0, and the run names the service.
double costInReais(const QString& month, int months = 1, std::optional<double> ownCost = {});

// Visits the services of a customer, without moving the table.
void forEachServiceOf(const QString& customer, const std::function<void(const Cursor& service)>& visit);
// Once such services are others than they were: names their last bills that have no note yet.
void tellOfBillsBefore(const std::function<bool(const Cursor& service)>& isCorrected);
// Whether another company bills it. One without a code bills all.
bool isBilledElsewhere(const Cursor& service);
// Whether the service was billed last by this company, which may have had no code yet.
bool wasBilledByThisCompany(const Cursor& service);

// Services keep their description lines under customer and sequence. Whether another one has the same.
bool isSequenceShared();
// Of the customer: the month for which he was billed last, by the kind of document.
const char* columnOfLatestMonth(const QString& kind);
// Null: the current service was never billed.
QDate firstDayWithoutBill();
// What the latest bills of a customer's services have charged of their months. Who leaves in May may have
// paid for the year.
class BilledPeriods {
  public:
    explicit BilledPeriods(const QString& customer);
    void tellOfChange() const;  // once a service, or its contract, has another first or last day

  private:
    struct Bill {
        QString service;
        QDate end;
        double time = 0;
    };
    QString m_customer;
    QMap<quint32, Bill> m_bills;  // by the records of the services
};
// Of the current service, and of its customer, unless his was corrected by hand. Null: it has no bill. False:
// another station has a record.
[[nodiscard]] bool setLatestMonth(const QDate& month);
// These two before a service is deleted. False: another station has a record.
[[nodiscard]] bool deleteOwnDescription();
// A billed month of the customer that is none of his services' holds for all of them. So when the service that was
// billed last goes, he gets that of the others.
[[nodiscard]] bool takeBackLatestMonth();
// Before its documents become those of another kind, whose last month is then that of this service, if it is later.
[[nodiscard]] bool takeLatestMonthTo(const QString& kind);

// --- Windows ---

void CONTASER_MANUT(const QString& customer);
// Lets the user alter the current service, with this month proposed for its next readjustment. True: he has.
bool CONTASER_CORRECAO(const QString& KDATPRXREAdaCORRECAOdosSERVICOS);
// Offers the customer's services for display, with their cost in that month.
void CONTASER_MATRIZ_MOSTRA(const QString& customer, const QString& month);
