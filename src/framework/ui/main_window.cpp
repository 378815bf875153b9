#include "framework/ui/main_window.h"

#include <QGridLayout>
#include <QHBoxLayout>
#include <QMenuBar>

#include "platform/ui/style.h"
#include "platform/ui/text_color.h"

StatusPanels::StatusPanels(const QList<int>& widths) : m_layout(new QHBoxLayout(this)) {
    m_layout->setContentsMargins(8, 3, 8, 3);
    m_layout->setSpacing(7);
    for (int width : widths) {
        if (!m_panels.isEmpty()) {
            auto* line = new QFrame;
            line->setFrameStyle(QFrame::VLine | QFrame::Plain);
            line->setForegroundRole(QPalette::Mid);
            m_layout->addWidget(line);
        }
        auto* panel = new QLabel;
        panel->setTextFormat(Qt::PlainText);
        // Long texts are cut at the panel's edge: they must not widen the window.
        panel->setSizePolicy(width ? QSizePolicy::Fixed : QSizePolicy::Ignored, QSizePolicy::Fixed);
        if (width) panel->setFixedWidth(width);
        m_layout->addWidget(panel, width ? 0 : 1);
        m_panels.append(panel);
    }
}

void StatusPanels::setColor(const QColor& color) {
    for (QLabel* panel : m_panels) setTextColor(*panel, color);
}

void StatusPanels::setControl(int panel, QWidget& control) {
    control.setFixedWidth(m_panels[panel]->maximumWidth());
    delete m_layout->replaceWidget(m_panels[panel], &control);
    m_panels[panel]->hide();
}

void StatusPanels::addControl(QWidget& control) {
    m_layout->addWidget(&control);
}

static const QColor navy(0, 0, 128);

MainWindow::MainWindow()
    : AMMPRINCIPAL(named(new QMenuBar, "AMMPRINCIPAL")),
      ActionToolBar1(named(new QToolBar, "ActionToolBar1")),
      CMBEMPRESAS(named(new QComboBox, "CMBEMPRESAS")),
      PANEMPRESA(named(new QLabel("Razão Social"), "PANEMPRESA")),
      STBBARRA(named(new StatusPanels({400, 50, 0}), "STBBARRA")),
      PRBBARRA(named(new QProgressBar, "PRBBARRA")),
      BTNINTERROMPE(named(new QPushButton("Interromper (Esc)"), "BTNINTERROMPE")),
      IMGZUNO(named(new QLabel, "IMGZUNO")),
      STBSECUNDARIO(named(new StatusPanels({0, 200, 170}), "STBSECUNDARIO")),
      PANPRINCIPAL(named(new QFrame, "PANPRINCIPAL")),
      LBLDATAPOSICAO(named(new QLabel("---"), "LBLDATAPOSICAO")),
      LBLSTATUS_GERAL(named(new QLabel("---"), "LBLSTATUS_GERAL")),
      LBLSTATUSdoCERTIFICADO(named(new QLabel("---"), "LBLSTATUSdoCERTIFICADO")),
      LBLPEDIDOS_PENDENTES(named(new QLabel("---"), "LBLPEDIDOS_PENDENTES")),
      LBLRPSS_PENDENTES_GRAVACAO(named(new QLabel("---"), "LBLRPSS_PENDENTES_GRAVACAO")),
      LBLRPSS_PENDENTES_RETORNO(named(new QLabel("---"), "LBLRPSS_PENDENTES_RETORNO")),
      LBLPEDIDOS_COMPRAS(named(new QLabel("---"), "LBLPEDIDOS_COMPRAS")),
      LBLPEDIDOS_VENDAS(named(new QLabel("---"), "LBLPEDIDOS_VENDAS")),
      LBLCOTACOES_VENDAS(named(new QLabel("---"), "LBLCOTACOES_VENDAS")),
      LBLPROD_SALDO_NEGATIVO(named(new QLabel("---"), "LBLPROD_SALDO_NEGATIVO")),
      LBLPROD_SALDO_ZERADO(named(new QLabel("---"), "LBLPROD_SALDO_ZERADO")),
      LBLPROD_ITENS_CRITICOS(named(new QLabel("---"), "LBLPROD_ITENS_CRITICOS")),
      STBPRINCIPAL(named(new StatusPanels({0, 110, 120, 160}), "STBPRINCIPAL")) {
    setMenuBar(&AMMPRINCIPAL);

    layOutToolBar();

    auto* content = new QWidget;
    auto* rows = new QVBoxLayout(content);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(0);
    setCentralWidget(content);

    layOutCompany();
    rows->addWidget(&PANEMPRESA);

    PRBBARRA.setTextVisible(false);
    STBBARRA.setControl(0, PRBBARRA);
    BTNINTERROMPE.setFocusPolicy(Qt::NoFocus);
    BTNINTERROMPE.hide();
    STBBARRA.addControl(BTNINTERROMPE);
    STBBARRA.hide();
    rows->addWidget(&STBBARRA);

    IMGZUNO.setAlignment(Qt::AlignCenter);
    IMGZUNO.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    rows->addWidget(&IMGZUNO, 1);

    STBSECUNDARIO.setColor(colors::Blue);
    rows->addWidget(&STBSECUNDARIO);

    layOutPosition();
    rows->addWidget(&PANPRINCIPAL);
    rows->addWidget(&STBPRINCIPAL);

    MDIENTRADA = this;
}

void MainWindow::layOutToolBar() {
    ActionToolBar1.setMovable(false);
    ActionToolBar1.setContextMenuPolicy(Qt::PreventContextMenu);
    auto* gap = new QWidget;
    gap->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    ActionToolBar1.addWidget(gap);
    CMBEMPRESAS.setFixedWidth(209);
    CMBEMPRESAS.setMaxVisibleItems(20);
    CMBEMPRESAS.setToolTip(" Escolha a empresa a ser processada ");
    ActionToolBar1.addWidget(&CMBEMPRESAS);
    addToolBar(&ActionToolBar1);
}

void MainWindow::layOutCompany() {
    QFont large = PANEMPRESA.font();
    large.setPixelSize(19);
    PANEMPRESA.setFont(large);
    PANEMPRESA.setTextFormat(Qt::PlainText);
    PANEMPRESA.setFixedHeight(50);
    PANEMPRESA.setMargin(8);
    PANEMPRESA.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    PANEMPRESA.setAutoFillBackground(true);
    PANEMPRESA.setBackgroundRole(QPalette::Midlight);
    setTextColor(PANEMPRESA, navy);
}

void MainWindow::layOutPosition() {
    // The labels end in dots that align their counts, so all characters must be equally wide.
    QFont fixed("monospace");
    fixed.setStyleHint(QFont::Monospace);
    fixed.setPixelSize(13);
    PANPRINCIPAL.setFont(fixed);
    PANPRINCIPAL.setAutoFillBackground(true);
    PANPRINCIPAL.setBackgroundRole(QPalette::Midlight);
    auto* labels = new QGridLayout(&PANPRINCIPAL);
    labels->setContentsMargins(8, 4, 8, 4);
    labels->setVerticalSpacing(1);
    QLabel* const places[4][3] = {{&LBLDATAPOSICAO, &LBLSTATUS_GERAL, &LBLSTATUSdoCERTIFICADO},
                                  {&LBLPEDIDOS_PENDENTES, &LBLPEDIDOS_COMPRAS, &LBLPROD_SALDO_NEGATIVO},
                                  {&LBLRPSS_PENDENTES_GRAVACAO, &LBLPEDIDOS_VENDAS, &LBLPROD_SALDO_ZERADO},
                                  {&LBLRPSS_PENDENTES_RETORNO, &LBLCOTACOES_VENDAS, &LBLPROD_ITENS_CRITICOS}};
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 3; ++column) {
            QLabel& label = *places[row][column];
            label.setTextFormat(Qt::PlainText);
            label.setMinimumWidth(1);  // a long text takes room from the others, and never widens the window
            setTextColor(label, row == 0 && column > 0 ? colors::Red : navy);
            labels->addWidget(&label, row, column);
            labels->setColumnStretch(column, 1);
        }
    }
}

MainWindow::~MainWindow() {
    MDIENTRADA = nullptr;
}
