// The file that hands issued notes to a fiscal or accounting system outside the suite: records of 200
// characters.
//
//   TfatgraDOCTOFISCAL file;
//   for (...) file.GRAVA_INTERFACE_EXTERNA(PREPARACAOdoDOCTO_FISCAL(order), withParties);
//   if (!file.isEmpty() && !file.GRAVA_TRAILLER_INTERFACE(path)) return;
#pragma once

#include "fiscal_files/text_files/file_writer.h"

struct TmanLIVRODOC;

class TfatgraDOCTOFISCAL {
  public:
    // Gathers the records of a document and adds it to the totals. Those of its party need the customers
    // open.
    void GRAVA_INTERFACE_EXTERNA(const TmanLIVRODOC& document, bool withParty);

    // Adds the totals and writes the file. False, after a message: it could not be written.
    [[nodiscard]] bool GRAVA_TRAILLER_INTERFACE(const QString& path);

    int records() const { return oGRAEXT.KTOTALdeREGISTROS_GRAVADOS(); }
    bool isEmpty() const { return records() == 0; }

    // Of the documents so far.
    double KTOTVALCONTDOC = 0, KTOTINCICMDOC = 0, KTOTICMVALORD = 0, KTOTINCIPIDOC = 0, KTOTVALIPIDOC = 0;
    double KTOTVDEVIPIDOC = 0, KTOTINCISSDOC = 0, KTOTVALISSDOC = 0;

  private:
    void addToTotals(const TmanLIVRODOC& document);

    TaexGRAVAEXTERNO oGRAEXT{200, tamREGFIXO};
};
