// An accounting entry that is typed by hand: into its month, or as a line of a batch.
#pragma once

#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/entries/history_store.h"

// Where it goes: the month's file, CONTBLAN, or in place of the accounts of CONTBINT's current entry.
enum class TlactoROTINAORIGEM { lactoDOCUMENTOdoMES, lactoDIGITACAOdeLOTE, lactoCLASSIFICACAOdoLACTO };
using enum TlactoROTINAORIGEM;

// The chart, CONTBH00 and the table that it goes to are open; for batches also CONTBLOT and CONTBINS.
class TmanCONTBDIG {
  public:
    int LOTEON = 0, LINHAON = 0;
    QString KDIAdoLANCAMENTO, MESLOTE_MA7;
    TypedAccount debit, credit;
    double campVALORLAN = 0;
    QStringList TBHISTdoLANCAMENTO;
    QString REPHISANT;  // "N": a new entry begins empty, not as the one before

    // A new entry, or the one on which the month's file stands.
    void CONTBLXX_PREPVAR(TfmINCALT mode);
    // Checks and writes it; in the month's file it also moves the balances. Refusals are shown.
    [[nodiscard]] bool CONTBxxx_MANUT_KMENS(TlactoROTINAORIGEM target);

    // --- Batches: CONTBLOT_LEITEM, their lines, then IDENTIFICA_LOTE_CONTABIL_BATIDO ---

    int LOTEATU = 0, ULTLINHA = 0;
    QString CRIALOTE;  // "N": only batches that exist; "G": always the next number; else the number asked for
    // What the user has added up from his papers: days, debit accounts, credit accounts, values.
    int DIAINF = 0;
    double DEBINF = 0, CREINF = 0, VALINF = 0;

    // Takes the batch LOTEATU for this station, 0 for a new one. Without messages it is to be counted anew.
    [[nodiscard]] bool CONTBLOT_LEITEM(TmsgOPCAO option);
    // The next line, or the one on which CONTBLAN stands. False: the batch is full.
    [[nodiscard]] bool CONTBDIG_PREPVAR(TfmINCALT mode);
    // Fills a new line from a standard entry; 0 is none.
    [[nodiscard]] bool CONTBLPA_LPANALINHA(int code, TfmINCALT mode);
    // Compares the totals and gives the batch back. False: they differ, and the user wants to correct them.
    [[nodiscard]] bool IDENTIFICA_LOTE_CONTABIL_BATIDO(TmsgOPCAO option);

  private:
    void prepareNew();
    void load(TcadCTGERAL kind, const Cursor& entry);
    QDate date() const;
    QString refuseKey(TlactoROTINAORIGEM target) const;
    QString refuseContents() const;
    void setAccounts(Table& entry, const char* typeColumn) const;
    bool CONTBLXX_GRAVAITEM() const;
    bool ATUALIZA_LACTO_DIGITADO();
    bool reclassify() const;
    bool createBatch(TmsgOPCAO option);
    bool takeBatch(TmsgOPCAO option);
    QString judgeBatch(TmsgOPCAO option) const;

    TfmINCALT KFUNCAOdoLACTOCONTABIL = fmINICIALIZA;
    QStringList TBHISANT;
};
