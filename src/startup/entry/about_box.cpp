#include "startup/entry/about_box.h"

#include <QApplication>
#include <QFrame>
#include <QVBoxLayout>

#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "platform/ui/form.h"
#include "platform/ui/text_color.h"

namespace {

class TFRMINIABOUT : public Form {
  public:
    TFRMINIABOUT();

  private:
    void addPanel(std::initializer_list<QLabel*> lines, const QColor& color);

    CONTROL(QLabel, IMGSISTEMA);
    CONTROL(QLabel, LBLVERSAO, "Versão: " + znGERAL.KVERSAOemUSOdoEXECUTAVEL_7);
    CONTROL(QLabel, LBLKPZUNO, LEITURA_PARAMETRO("FABRICANTE", "NOME"));
    CONTROL(QLabel, LBLSITE, LEITURA_PARAMETRO("SITE", "ENDERECO"));
    CONTROL(QLabel, LBLKPTELEFONE, LEITURA_PARAMETRO("FABRICANTE", "TELEFONE"));
};

TFRMINIABOUT::TFRMINIABOUT() : Form(Close) {
    setWindowTitle(LBLKPZUNO.text() + " - Sobre: " + OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO));
    setWindowIcon(QApplication::windowIcon());
    IMGSISTEMA.setPixmap(windowIcon().pixmap(48, 48));
    IMGSISTEMA.setAlignment(Qt::AlignCenter);
    body().add(IMGSISTEMA);
    addPanel({&LBLVERSAO}, QColor(0, 0, 128));
    addPanel({&LBLKPZUNO, &LBLSITE, &LBLKPTELEFONE}, colors::Purple);
}

void TFRMINIABOUT::addPanel(std::initializer_list<QLabel*> lines, const QColor& color) {
    auto* panel = new QFrame;
    panel->setFrameStyle(QFrame::Panel | QFrame::Sunken);
    panel->setMinimumWidth(400);
    auto* rows = new QVBoxLayout(panel);
    for (QLabel* line : lines) {
        QFont bold = line->font();
        bold.setBold(true);
        line->setFont(bold);
        setTextColor(*line, color);
        line->setAlignment(Qt::AlignCenter);
        rows->addWidget(line);
        line->show();
    }
    body().add(*panel);
}

}  // namespace

void INI_ABOUT() {
    REGISTRA("=1=>INI_ABOUT");
    TFRMINIABOUT().exec();
}
