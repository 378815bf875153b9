// The window that opens before every report: what it does, and where it shall go.
#pragma once

#include "framework/reports/text_report.h"
#include "platform/ui/form.h"

class TFRMIMPTESTAIMPRDPRINT : public Form {
  public:
    // Begins with what the user chose before in this run of the program: the destination of his last report,
    // the orientation of this one. Without `withPreview` the report can't go to the screen.
    TFRMIMPTESTAIMPRDPRINT(const QString& title, const QStringList& explanation, bool withPreview);

    // After exec() was accepted.
    TopcdevIMPRES device() const { return m_device; }
    bool isLandscape() const { return RADORIENTACAO.index() == 1; }

  private:
    void choose(TopcdevIMPRES device);

    TopcdevIMPRES m_device = opcdevVIDEO;

    CONTROL(QLabel, IMGIMPRESSORA);
    CONTROL(QLabel, LBLIMPRESSORA);
    CONTROL(ListBox, LBXTEXTO, 74, 12);
    CONTROL(RadioGroup, RADORIENTACAO, "Orientação", {"Retrato", "Paisagem"}, RadioGroup::Across);
    CONTROL(Button, BTNVIDEO, " &Video", "document-print-preview");
    CONTROL(Button, BTNIMPRESSORA, "&Impressora", "document-print");
    CONTROL(Button, BTNARQUIVO_TEXTO, "&Arquivo", "text-x-generic");
    CONTROL(Button, BTNSETUP, "&Setup", "configure");
};
