// What is printed while SINTEGRA files are written.
#pragma once

#include "fiscal_files/sintegra/sintegra_file.h"
#include "framework/reports/text_report.h"

struct SintegraCounts {
    int KDOCTOLIDOS = 0, KDOCTOGRAVADOS = 0;
    int KDOCTOnaoTRATADO = 0, KDOCTOforaPERIODO = 0, KDOCTOsemESTADO = 0;
};

// The company's installation record is open.
class SintegraReport {
  public:
    // Explains the run, asks where its report shall go, and does the work.
    void run(const QString& month, const std::function<bool()>& work);
    void LISTA_DOCUMENTO_GRAVADO(const FiscalDocument& document);
    // After each file; `outcome` tells what has become of it.
    void IMPRIME_TOTAISdoPROCESSAMENTO(const QString& outcome, const SintegraOptions& options,
                                       const SintegraCounts& counts, const SintegraFile& file);

    TznPRINT oPRINT;

  private:
    void print(int lines, const QString& text) { oPRINT.LINHA(lines).COLUNA(0, text); }
    void printOptions(const SintegraOptions& options);
    void printCounts(const SintegraCounts& counts);
    void printCompany();
    void printSums(const SintegraFile& file);
};
