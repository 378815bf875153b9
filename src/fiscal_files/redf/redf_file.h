// The file of the Registro Eletrônico de Documento Fiscal: records of fields between "|", in UTF-8.
#pragma once

#include <map>

#include "fiscal_files/documents/fiscal_document.h"
#include "fiscal_files/text_files/file_writer.h"

// Invoices, or notes and coupons for consumers.
enum class TdefmodAGRAVAR { defmodMODELO_1, defmodMODELO_2, defmodMODELO_NAODEFINIDO };
using enum TdefmodAGRAVAR;
TdefmodAGRAVAR redfLayoutOf(const QString& species);

// The company's installation record and the CFOPs are open.
class RedfFile {
  public:
    RedfFile(TdefmodAGRAVAR layout, const FiscalPeriod& period);

    // An issued document; in the first layout also a cancelled one.
    void add(const FiscalDocument& document);
    // Ends the file and writes it. False after a message.
    [[nodiscard]] bool GRAVA_90_FINAL(const QString& path);

    int count(int type) const { return m_counts.contains(type) ? m_counts.at(type) : 0; }
    double TOTENTRADAS = 0, TOTSAIDAS = 0;

  private:
    void write(int type, const QStringList& fields);
    void GRAVA_20_MODELO1(const FiscalDocument& document);
    void GRAVA_20_MODELO2(const FiscalDocument& document);
    void GRAVA_21_ITENS(const FiscalDocument& document);
    void GRAVA_30_ITENS(const FiscalDocument& document);
    void GRAVA_40_TOTAIS(const FiscalDocument& document);
    void GRAVA_50_TRANSPORTE(const FiscalDocument& document);

    const TdefmodAGRAVAR m_layout;
    TaexGRAVAEXTERNO m_file;
    std::map<int, int> m_counts;
};
