// The window that opens before every report: what it does, and where it shall go.
#pragma once

#include "framework/reports/text_report.h"
#include "platform/ui/form.h"

// Begins with what the user chose for this report before in this run of the program: destination and
// orientation.
class OutputChoiceForm : public Form {
  public:
    // After exec() was accepted.
    TopcdevIMPRES device() const { return m_device; }
    bool isLandscape() const { return RADORIENTACAO.index() == 1; }

  protected:
    OutputChoiceForm(const QString& title, const QStringList& explanation);
    // `file` stands for opcdevARQUIVO.
    void offerDestinations(bool withPreview, Button& file, bool withFile);

    CONTROL(RadioGroup, RADORIENTACAO, "Orientação", {"Retrato", "Paisagem"}, RadioGroup::Across);

  private:
    void choose(TopcdevIMPRES device);

    TopcdevIMPRES m_device = opcdevVIDEO;

    CONTROL(QLabel, IMGIMPRESSORA);
    CONTROL(QLabel, LBLIMPRESSORA);
    CONTROL(ListBox, LBXTEXTO, 74, 12);
    CONTROL(Button, BTNVIDEO, " &Video", "document-print-preview");
    CONTROL(Button, BTNIMPRESSORA, "&Impressora", "document-print");
    CONTROL(Button, BTNSETUP, "&Setup", "configure");
};

// For text reports. Without `withPreview` the report can't go to the screen.
class TFRMIMPTESTAIMPRDPRINT : public OutputChoiceForm {
  public:
    TFRMIMPTESTAIMPRDPRINT(const QString& title, const QStringList& explanation, bool withPreview);

  private:
    CONTROL(Button, BTNARQUIVO_TEXTO, "&Arquivo", "text-x-generic");
};

// For drawn documents, whose file is a PDF. The law lays down the orientation of some.
class TFRMIMPTESTAIMPRAVE : public OutputChoiceForm {
  public:
    TFRMIMPTESTAIMPRAVE(const QString& title, const QStringList& explanation, bool withPdf,
                        bool withOrientation = true);

  private:
    CONTROL(Button, BTNPDF, " &PDF", "application-pdf");
};
