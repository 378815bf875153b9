#include "framework/reports/output_choice_form.h"

#include "framework/ui/printer_check.h"

namespace {

TopcdevIMPRES lastDevice = opcdevVIDEO;
QSet<QString> landscapeReports;  // by their titles

}  // namespace

TFRMIMPTESTAIMPRDPRINT::TFRMIMPTESTAIMPRDPRINT(const QString& title, const QStringList& explanation,
                                               bool withPreview) {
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
    actions(BTNVIDEO, BTNIMPRESSORA, BTNARQUIVO_TEXTO, BTNSETUP);
    BTNOK.hide();

    BTNVIDEO.setToolTip("Direciona a emissão para o Video");
    BTNIMPRESSORA.setToolTip("Direciona a emissão diretamente para a impressora");
    BTNARQUIVO_TEXTO.setToolTip("Gravação do Relatório em um arquivo Texto (TXT)");
    BTNSETUP.setToolTip("Setup da Impressora pelo Windows");
    BTNCANCELA.setToolTip("Abandona a emissão solicitada");

    connect(&BTNVIDEO, &Button::clicked, this, [this] { choose(opcdevVIDEO); });
    connect(&BTNARQUIVO_TEXTO, &Button::clicked, this, [this] { choose(opcdevARQUIVO); });
    connect(&BTNIMPRESSORA, &Button::clicked, this, [this] {
        if (VERIFICAsePRINTEROK()) choose(opcdevIMPRESSORA);
    });
    connect(&BTNSETUP, &Button::clicked, this, [this] {
        SETUPdaIMPRESSORA();
        LBLIMPRESSORA.setText(IDENTIFICA_IMPRESSORA_PADRAO());
    });

    BTNVIDEO.setEnabled(withPreview);
    Button& proposed = lastDevice == opcdevARQUIVO                      ? BTNARQUIVO_TEXTO
                       : lastDevice == opcdevIMPRESSORA || !withPreview ? BTNIMPRESSORA
                                                                        : BTNVIDEO;
    setEnterButton(proposed);
    proposed.setFocus();
}

void TFRMIMPTESTAIMPRDPRINT::choose(TopcdevIMPRES device) {
    m_device = lastDevice = device;
    if (isLandscape())
        landscapeReports.insert(windowTitle());
    else
        landscapeReports.remove(windowTitle());
    accept();
}
