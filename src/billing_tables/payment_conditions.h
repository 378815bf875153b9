// How orders are paid: at once or in instalments, after how many days, in which shares, by which means.
#pragma once

#include <array>
#include <optional>

#include "framework/codes/code_decoder.h"
#include "framework/registers/register.h"

class QComboBox;

extern const Register FATURTCP;

enum class TflgFLAGTCP { flg01ABREFATUTCP = flagAt(1) };  // billing opens the instalments for change
using enum TflgFLAGTCP;
inline FlagColumn columnOfFlags(TflgFLAGTCP) {
    return {DMFATURA.TBFATURTCP, "FLAG_TCP"};
}

// Of each instalment, the first one at [0]; 0 is "not given".
constexpr int kMostInstalments = 24;
using InstalmentDays = std::array<int, kMostInstalments>;
using InstalmentShares = std::array<double, kMostInstalments>;  // percent of the total

// A condition as due dates and instalment values are computed from it.
struct PaymentCondition {
    // Days count from "D" the base date, or from the end of "S" its week, "Q" its fortnight, "M" its month.
    // "F": they are days of the month, or LIT_NFTCP is the date.
    QString TIPOTCP = "D";
    int TOTPARCTCP = 1;
    InstalmentDays KTBCONDTCP = {};      // continued, see continuedDays()
    InstalmentShares KTBPERCONTCP = {};  // continued too; all 0: equal shares
    QString DIASEMTCP = {};              // the day that closes the week, "2" Monday to "6" Friday
    QString LIT_NFTCP = {};              // printed for the first due date, or the fixed date
    QString INFOPAGTCP = "V";            // see TRINFOPAGxxx
    QString MEIOPAGTCP = "99";           // see TRMEIOPAGxxx
    bool ISABREFATUTCP = false;
};
// From the table, which is open and stays on it. Nothing, without a word, for a blank or unknown code.
std::optional<PaymentCondition> readPaymentCondition(const QString& code);

// The columns CONDTCP and PERCONTCP, which has room for twelve shares only.
InstalmentDays unpackDays(const QString& CONDTCP);
InstalmentShares unpackShares(const QString& PERCONTCP);
QString packDays(const InstalmentDays& days);
QString packShares(const InstalmentShares& shares);
// What was not given of so many instalments follows from what was: 30, 60 goes on 90, 120; "F" repeats its day.
InstalmentDays continuedDays(InstalmentDays days, const QString& TIPOTCP, int count);
InstalmentShares continuedShares(InstalmentShares shares);
// " 30- 60- 90": the first ones, for lists.
QString daysInShort(const QString& CONDTCP);

// Means of payment of the NF-e: "01" cash, "15" bank slip, "99" others...
enum class TtrmeiopagTRADUZ {
    trmeiopagCODIGOZUNOtoNUMERICO,
    trmeiopagCODIGOZUNOtoTEXTOREDUZIDO,
    trmeiopagCODIGOZUNOtoTEXTOCOMPLETO,
    trmeiopagNUMERICOtoCODIGOZUNO
};
using enum TtrmeiopagTRADUZ;
extern const CodeDecoder<TtrmeiopagTRADUZ> TRMEIOPAGxxx;
// The means for the way in which a transport document (CT-e) says that it was paid.
QString meansOfTransportDocument(const QString& payment);
// What the SPED says of the current document of the fiscal books: "0" at once, "1" on term, "2" neither.
QString spedPaymentOfDocument();
// Fills the box, where the place of an item is its number, and selects the code's item.
void PREPARA_COMBOBOXdaFORMAdoPAGTO(QComboBox& box, const QString& means);

// "V" at once, "P" on term, "N" no payment. An empty value for the XML: the note leaves it out.
enum class TtrinfopagTRADUZ {
    trinfopagCODIGOtoNUMERICO,
    trinfopagNUMERICOtoCODIGO,
    trinfopagCODIGOZUNOtoCODIGOparaXML,
    trinfopagCODIGOZUNOtoTEXTOREDUZIDO,
    trinfopagCODIGOZUNOtoTEXTOCOMPLETO
};
using enum TtrinfopagTRADUZ;
extern const CodeDecoder<TtrinfopagTRADUZ> TRINFOPAGxxx;

extern const CodeDecoder<TtrgerTRADUZ> FATURTCP_TRTIPOTCP;
