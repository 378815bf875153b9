// The registration data of customers and suppliers as their fiscal documents were issued with. Each change of
// what matters to the treasury makes a new version; documents keep the number of theirs.
//
//   TmanCONTAAFI history;
//   if (!history.GRAVACAOdoARQUIVO_FISCAL("S", customer, day, version)) return false;
//   document.set("SEQCODDOC", history.campSEQCODAFI);
//   ...
//   history.RECUPERACAOdoARQUIVO_FISCAL("S", customer, document.text("SEQCODDOC"));
//   print(history.campRAZSOCAFI);
#pragma once

#include <QDate>
#include <QMap>

#include "framework/tables/data_modules.h"
#include "framework/tables/packed_flags.h"

// Whose data: "C" or "F" for a customer or supplier, or "S" or "E" as the document goes out or comes in.
class TmanCONTAAFI {
  public:
    QString campTIPCODAFI, campCLIFORAFI;  // "C" or "F", and his code
    QString campSEQCODAFI;                 // the version: "0000", "0001"...
    QDate campDATPRIAFI;                   // of the first document of the version
    QString campRAZSOCAFI, campENDEREAFI, campNUMENDAFI, campCOMPENDAFI, campBAIRROAFI, campCIDADEAFI,
        campESTADOAFI, campCEPAFI, campCGCCPFAFI, campINSCRAFI, campINSCSUFAFI;
    QString campCONTICMAFI;  // whether he pays ICMS: "S" or "N"

    // Finds or makes the version of a document that is being recorded, which is in campSEQCODAFI then. The
    // version given counts only when the party is in no register; its data are those of the fields then, and
    // also when they were loaded from the other register: the party of an entry note that the company issues
    // itself is a customer. False, after the user was told: nothing was written.
    [[nodiscard]] bool GRAVACAOdoARQUIVO_FISCAL(const QString& document, const QString& party,
                                                const QDate& day, const QString& version);

    // Loads the version of a document. False when it does not exist or is not complete; the fields then hold
    // what the register says today.
    bool RECUPERACAOdoARQUIVO_FISCAL(const QString& document, const QString& party, const QString& version);

    // What the register says today.
    static TmanCONTAAFI asRegistered(const QString& document, const QString& party);
    // The same of the customer on whose record a cursor stands: all of it, or only what matters to the
    // treasury: state, CNPJ or CPF, and state registration.
    static TmanCONTAAFI ofCustomer(const Cursor& customer, bool isWhole);

  private:
    bool loadFromRegister();
    void load(const Cursor& party, bool isWhole = true);
};

// Carries changed data of a party into all its versions; by columns of CONTAAFI: {{"ENDEREAFI", street}}.
[[nodiscard]] bool ALTERA_TODOS_OS_REGISTROS(const QString& kind, const QString& party,
                                             const QMap<QString, QString>& changes);
// Deletes the versions of a party.
[[nodiscard]] bool CONTAAFI_EXCLUSAO(const QString& kind, const QString& party);

// Switches of the current version.
enum class TflgFLAGAFI { flg01EMIRELEMI = flagAt(1) };
using enum TflgFLAGAFI;
inline FlagColumn columnOfFlags(TflgFLAGAFI) {
    return {DMCONTAS.TBCONTAAFI, "FLAG_AFI"};
}
