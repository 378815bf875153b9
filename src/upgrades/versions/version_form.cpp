#include "upgrades/versions/version_form.h"

#include <QCoreApplication>

#include "framework/text/texts.h"
#include "platform/ui/text_color.h"
#include "utilities/backup/backup.h"

static void emphasise(QLabel& label) {
    QFont font = label.font();
    font.setBold(true);
    label.setFont(font);
    label.setAlignment(Qt::AlignCenter);
}

TFRMTROCAVERSAO::TFRMTROCAVERSAO() {
    setWindowTitle("Zuno Software - Troca de Versão - Sempre evoluindo....");
    setWindowFlag(Qt::WindowCloseButtonHint, false);
    Image1.setPixmap(QIcon(":/resources/pictures/faturamento.svg").pixmap(112, 112));
    QList<Panel> sides = body().columnsAsNeeded(2);
    sides[0].add(Image1);
    Panel page = sides[1];
    for (QWidget* line :
         std::initializer_list<QWidget*>{&LBLTEXTOdaTROCA, &Label1, &LBLATENCAO1, &LBLATENCAO2, &BTNBACKUP,
                                         &LBLBACKUP, &GRPCONFIRMACAO, &ANMTROCAVERSAO, &PRBBARRA})
        page.add(*line);
    for (QLabel* label : {&LBLTEXTOdaTROCA, &Label1, &LBLATENCAO1, &LBLATENCAO2, &GRPCONFIRMACAO})
        emphasise(*label);
    LBLBACKUP.setAlignment(Qt::AlignCenter);
    LBLTEXTOdaTROCA.setFrameShape(QFrame::StyledPanel);
    LBLTEXTOdaTROCA.setFixedSize(fontMetrics().averageCharWidth() * 92, fontMetrics().height() * 3);
    setTextColor(LBLTEXTOdaTROCA, Qt::darkMagenta);
    Label1.setWordWrap(true);
    setTextColor(Label1, Qt::darkBlue);

    ANMTROCAVERSAO.setRange(0, 0);
    ANMTROCAVERSAO.hide();
    PRBBARRA.setToolTip("Apresenta o andamento da função solicitada....");
    PRBBARRA.hide();
    BTNOK.setToolTip(" Confirma a troca de versão do Sistema ");
    BTNCANCELA.setToolTip(" Abandona o procedimento de Troca de Versão ");
    BTNBACKUP.setToolTip(" Aciona a execução do BackUp antes da Troca de Versão ");
    setEnterButton(BTNOK);

    connect(&BTNBACKUP, &QPushButton::clicked, this, [] { ZNBACREC_BACKUP(false); });
    connect(&TMRVERSAO, &QTimer::timeout, this, [this] { TMRVERSAOTimer(); });
    TMRVERSAO.start(200);
    m_sincePainted.start();
}

// The warnings blink and the text runs.
void TFRMTROCAVERSAO::TMRVERSAOTimer() {
    m_isRed = !m_isRed;
    for (QLabel* warning : {&LBLATENCAO1, &LBLATENCAO2}) setTextColor(*warning, m_isRed ? Qt::red : Qt::blue);
    const QString text = LBLTEXTOdaTROCA.text();
    LBLTEXTOdaTROCA.setText(text.mid(1) + text.left(1));
}

void TFRMTROCAVERSAO::showWorking() {
    m_isWorking = true;
    for (QWidget* question :
         std::initializer_list<QWidget*>{&BTNBACKUP, &LBLBACKUP, &GRPCONFIRMACAO, &BTNOK, &BTNCANCELA})
        question->hide();
    ANMTROCAVERSAO.show();
    show();
}

void TFRMTROCAVERSAO::showFinished() {
    TMRVERSAO.stop();
    ANMTROCAVERSAO.hide();
    APRESENTA_TEXTOdaTROCA("Troca de Versão concluída com sucesso.");
}

void TFRMTROCAVERSAO::reject() {
    if (!m_isWorking) Form::reject();
}

void TFRMTROCAVERSAO::paint() {
    if (isVisible()) QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    m_sincePainted.start();
}

void TFRMTROCAVERSAO::APRESENTA_TEXTOdaTROCA(const QString& text) {
    LBLTEXTOdaTROCA.setText(text + SPACE(8));
    paint();
}

void TFRMTROCAVERSAO::INICIALIZA(int total) {
    m_counted = 0;
    PRBBARRA.setRange(0, std::max(total, 1));
    PRBBARRA.setValue(0);
    PRBBARRA.show();
}

void TFRMTROCAVERSAO::SO_CONTA() {
    ++m_counted;
    if (m_sincePainted.elapsed() < 100) return;
    PRBBARRA.setValue(std::min(m_counted, PRBBARRA.maximum()));
    paint();
}

void TFRMTROCAVERSAO::ENCERRA_CONTADOR() {
    PRBBARRA.hide();
}
