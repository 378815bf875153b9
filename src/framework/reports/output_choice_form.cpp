#include "framework/reports/output_choice_form.h"

#include "framework/ui/printer_check.h"

namespace {

// By the titles of the reports.
QHash<QString, TopcdevIMPRES> lastDevices;
QSet<QString> landscapeReports;

}  // namespace

OutputChoiceForm::OutputChoiceForm(const QString& title, const QStringList& explanation) {
    setWindowTitle(title);
    IMGIMPRESSORA.setPixmap(icon("printer").pixmap(48));
    LBLIMPRESSORA.setText(IDENTIFICA_IMPRESSORA_PADRAO());
    LBXTEXTO.setLines(explanation);
    LBXTEXTO.setFocusPolicy(Qt::NoFocus);
    LBXTEXTO.setSelectionMode(QAbstractItemView::NoSelection);
    RADORIENTACAO.setIndex(landscapeReports.contains(title) ? 1 : 0);

    body().row(IMGIMPRESSORA, LBLIMPRESSORA);
    body().add(LBXTEXTO);
    body().add(RADORIENTACAO);
    BTNOK.hide();

    BTNVIDEO.setToolTip("Direciona a emissão para o Video");
    BTNIMPRESSORA.setToolTip("Direciona a emissão diretamente para a impressora");
    BTNSETUP.setToolTip("Setup da Impressora pelo Windows");
    BTNCANCELA.setToolTip("Abandona a emissão solicitada");

    connect(&BTNVIDEO, &Button::clicked, this, [this] { choose(opcdevVIDEO); });
    connect(&BTNIMPRESSORA, &Button::clicked, this, [this] {
        if (VERIFICAsePRINTEROK()) choose(opcdevIMPRESSORA);
    });
    connect(&BTNSETUP, &Button::clicked, this, [this] {
        SETUPdaIMPRESSORA();
        LBLIMPRESSORA.setText(IDENTIFICA_IMPRESSORA_PADRAO());
    });
}

void OutputChoiceForm::offerDestinations(bool withPreview, Button& file, bool withFile) {
    actions(BTNVIDEO, BTNIMPRESSORA, file, BTNSETUP);
    connect(&file, &Button::clicked, this, [this] { choose(opcdevARQUIVO); });
    file.setVisible(withFile);
    BTNVIDEO.setEnabled(withPreview);
    const TopcdevIMPRES lastDevice = lastDevices.value(windowTitle(), opcdevVIDEO);
    Button& proposed = lastDevice == opcdevARQUIVO && withFile          ? file
                       : lastDevice == opcdevIMPRESSORA || !withPreview ? BTNIMPRESSORA
                                                                        : BTNVIDEO;
    setEnterButton(proposed);
    proposed.setFocus();
}

void OutputChoiceForm::choose(TopcdevIMPRES device) {
    m_device = lastDevices[windowTitle()] = device;
    if (isLandscape())
        landscapeReports.insert(windowTitle());
    else
        landscapeReports.remove(windowTitle());
    accept();
}

TFRMIMPTESTAIMPRDPRINT::TFRMIMPTESTAIMPRDPRINT(const QString& title, const QStringList& explanation,
                                               bool withPreview)
    : OutputChoiceForm(title, explanation) {
    BTNARQUIVO_TEXTO.setToolTip("Gravação do Relatório em um arquivo Texto (TXT)");
    offerDestinations(withPreview, BTNARQUIVO_TEXTO, true);
}

TFRMIMPTESTAIMPRAVE::TFRMIMPTESTAIMPRAVE(const QString& title, const QStringList& explanation, bool withPdf,
                                         bool withOrientation)
    : OutputChoiceForm(title, explanation) {
    BTNPDF.setToolTip("Direciona a emissão para um arquivo em formato PDF");
    RADORIENTACAO.setVisible(withOrientation);
    offerDestinations(true, BTNPDF, withPdf);
}
