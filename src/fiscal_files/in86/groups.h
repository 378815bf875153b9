// The groups of records of Instrução Normativa 86, each of which is one file.
#pragma once

#include <map>

#include "fiscal_files/documents/fiscal_document.h"
#include "fiscal_files/in86/cited_codes.h"
#include "fiscal_files/text_files/file_writer.h"
#include "framework/ui/progress.h"

// How many records a walk has met and taken, and what those are worth.
struct In86Tally {
    int KTOTREGLIDOS = 0, KTOTREGSEL = 0;
    double KTOTVALTOTAL = 0;

    bool takes(bool isSelected, double value = 0);  // counts one; gives `isSelected` back
    int KTOTREGDESPREZADOS() const { return KTOTREGLIDOS - KTOTREGSEL; }
};

// What the groups of one run share.
struct In86Run {
    FiscalPeriod period;
    CitedCodes cited = {};
    bool isStopped = false;  // by the user: no further file is written

    // The notes of services are selected once, for their two files.
    std::multimap<qint64, fixed::Record> serviceNotes = {};                  // by their numbers
    std::multimap<std::pair<qint64, int>, fixed::Record> serviceItems = {};  // and their places
    In86Tally services = {};
};

// A group's file while it is filled, with the lines that end its follow-up report.
class In86File : public TaexGRAVAEXTERNO {
  public:
    explicit In86File(int recordSize) : TaexGRAVAEXTERNO(recordSize, tamREGFIXO) {}

    // Records that were gathered before, in the order of their keys.
    void addAll(const auto& records, const QString& progressTitle);

    void reportCount(const char* label, int count);
    void reportWritten(const char* label) { reportCount(label, KTOTALdeREGISTROS_GRAVADOS()); }
    void reportAmount(const char* label, double amount);
    QStringList totals;
};

void In86File::addAll(const auto& records, const QString& progressTitle) {
    TznBARRA bar;
    bar.INICIALIZA(int(records.size()), progressTitle);
    for (const auto& [key, record] : records) {
        bar.SO_CONTA();
        INCLUI_REG(record);
    }
}

struct In86Group {
    QString number;  // "4.3.1"
    const char *checkBox, *caption, *stem, *title;
    int recordSize;
    QList<TznSISTEMAS> modules;  // that offer it; none: all that know customers, suppliers or carriers
    void (*write)(In86Run& run, In86File& file);
    QString needs = {};  // the group that explains its codes
};
// In the order of writing.
const QList<In86Group>& in86Groups();

// Issued documents. The tables of orders, products and CFOPs are open.
void GRAVA_431_MESTREdeMERCADORIASeSERVICOS(In86Run& run, In86File& file);
void GRAVA_432_ITENSdeMERCADORIASeSERVICOS(In86Run& run, In86File& file);
void GRAVA_435_AUXILIAR_MESTREdasNOTASSERVICOSdoFATURAMENTO(In86Run& run);
void GRAVA_435_AUXILIAR_MESTREdasNOTASSERVICOSdoFISCAL(In86Run& run);
void GRAVA_435_MESTREdasNOTASSERVICOS(In86Run& run, In86File& file);
void GRAVA_436_ITENSdasNOTASSERVICOS(In86Run& run, In86File& file);

// Those of the other modules, whose tables are open.
void GRAVA_411_LACTOSCONTABEIS(In86Run& run, In86File& file);
void GRAVA_412_SALDOSMENSAIS(In86Run& run, In86File& file);
void GRAVA_421_PAGTOSRECTOS(In86Run& run, In86File& file);
void GRAVA_451_MOVTOESTOQUE(In86Run& run, In86File& file);
void GRAVA_452_REGISTROINVENTARIO(In86Run& run, In86File& file);
void GRAVA_471_CADASTROBENS(In86Run& run, In86File& file);
void GRAVA_492_PLANOCONTAS(In86Run& run, In86File& file);
void GRAVA_493_CENTROCUSTO(In86Run& run, In86File& file);
