#include "startup/mainwindow/menu_window.h"

#include <QAction>
#include <QCloseEvent>
#include <QMenu>
#include <QMenuBar>
#include <QPainter>
#include <QStatusTipEvent>
#include <QUrl>
#include <stdexcept>

#include "framework/state/hooks.h"
#include "framework/state/ini.h"
#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "platform/files/file_operations.h"
#include "platform/ui/style.h"
#include "startup/companies/company_switch.h"
#include "startup/mainwindow/actions.h"

namespace {

// A menu with its picture and name along the left edge.
class BannerMenu : public QMenu {
  public:
    BannerMenu(const QIcon& picture, const QString& title, QWidget* parent)
        : QMenu(title, parent), m_picture(picture) {
        setContentsMargins(WIDTH, 0, 0, 0);
    }

  protected:
    void paintEvent(QPaintEvent* event) override {
        QMenu::paintEvent(event);
        QPainter painter(this);
        const QRect banner(1, 1, WIDTH - 1, height() - 2);
        const QColor dark = palette().color(QPalette::Highlight), light = palette().color(QPalette::Window);
        QLinearGradient shade(banner.bottomLeft(), banner.topLeft());
        shade.setColorAt(0, dark);
        shade.setColorAt(1, light);
        painter.fillRect(banner, shade);
        m_picture.paint(&painter, QRect(banner.x() + 3, banner.y() + 4, 16, 16));
        QFont font = painter.font();
        font.setBold(true);
        painter.setFont(font);
        painter.setPen(Qt::white);
        painter.translate(banner.bottomLeft());
        painter.rotate(-90);
        painter.drawText(QRect(8, 0, banner.height(), banner.width()), Qt::AlignVCenter,
                         QString(title()).remove('&'));
    }

  private:
    static constexpr int WIDTH = 23;
    QIcon m_picture;
};

bool takesPart(Needs module) {
    switch (module) {
        case Needs::Nothing:
            return true;
        case Needs::Accounting:
            return znGERAL.STR_I_CONTABIL == defintCOM_INTEGRACAO_LOCAL;
        case Needs::Receivables:
            return znGERAL.IS_I_CONTAS;
        case Needs::FiscalBooks:
            return znGERAL.keepsBooks();
        case Needs::Stock:
            return znGERAL.IS_I_ESTOQUE;
    }
    return true;
}

QPixmap logo() {
    for (const QString& folder : {znGERAL.KDIR_EMPRESAATUAL, znGERAL.KDIR_RAIZCOMDRIVE})
        if (const auto content = files::readFile(folder + "\\ZUNOLOGO.BMP")) {
            auto picture = QPixmap::fromImage(QImage::fromData(*content));
            if (picture.isNull()) return {};
            // What has the colour of its lower left corner is transparent.
            const QColor background = picture.toImage().pixelColor(0, picture.height() - 1);
            picture.setMask(picture.createMaskFromColor(background));
            return picture;
        }
    return {};
}

}  // namespace

TMDIENTRADA::TMDIENTRADA(const MenuFunctions& functions) {
    setWindowTitle("Zuno Software: Faturamento e Emissão de Notas fiscais");
    // The user leaves through the menu or the tool bar.
    setWindowFlags(Qt::Window | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                   Qt::WindowMinMaxButtonsHint);
    buildMenus();
    buildToolBar();
    for (const MenuFunction& function : functions) {
        if (!m_actions.contains(function.action)) throw std::invalid_argument(function.action);
        connect(m_actions[function.action], &QAction::triggered, this, [run = function.run] {
            notingErrors("followSettings", hooks.followSettings);  // he may have come to restore them
            run();
        });
    }
    CMBEMPRESAS.setCursor(Qt::PointingHandCursor);
    CMBEMPRESAS.setStatusTip(CMBEMPRESAS.toolTip().trimmed());
    CMBEMPRESAS.installEventFilter(this);
    connect(&CMBEMPRESAS, &QComboBox::activated, this, [] { MUDANCAdeEMPRESA(); });
}

void TMDIENTRADA::buildMenus() {
    QList<QMenu*> open;  // the menus above the line, by depth
    const std::span lines = menuLines();
    for (size_t i = 0; i < lines.size(); ++i) {
        const MenuLine& line = lines[i];
        open.resize(line.depth);
        if (line.depth == 0) {
            const bool hasBanner = *line.icon;
            open.append(hasBanner ? new BannerMenu(icon(line.icon), line.caption, this)
                                  : new QMenu(line.caption, this));
            AMMPRINCIPAL.addMenu(open.last());
        } else if (QString(line.caption) == "-") {
            open.last()->addSeparator();
        } else if (i + 1 < lines.size() && lines[i + 1].depth > line.depth) {
            open.append(open.last()->addMenu(icon(line.icon), line.caption));
        } else {
            QAction* action = open.last()->addAction(icon(line.icon), line.caption);
            action->setObjectName(line.action);
            m_actions[line.action] = action;
        }
    }
}

void TMDIENTRADA::buildToolBar() {
    QAction* const rest = ActionToolBar1.actions().first();
    ActionToolBar1.setFixedHeight(38);
    ActionToolBar1.setIconSize({22, 22});
    ActionToolBar1.setCursor(Qt::PointingHandCursor);
    ActionToolBar1.insertSeparator(rest);
    for (const ToolButton& button : toolButtons()) {
        auto* action = new QAction(icon(button.icon), button.hint, this);
        action->setObjectName(button.name);
        action->setStatusTip(button.hint);
        connect(action, &QAction::triggered, m_actions[button.action], &QAction::trigger);
        ActionToolBar1.insertAction(rest, action);
        if (button.endsGroup) ActionToolBar1.insertSeparator(rest);
    }
}

void TMDIENTRADA::MDI_INTEGRA() {
    REGISTRA("MDI_INTEGRA: FATURA");
    for (const MenuLine& line : menuLines())
        if (line.needs != Needs::Nothing) m_actions[line.action]->setEnabled(takesPart(line.needs));
}

void TMDIENTRADA::INI_ABRELOGOTIPO() {
    REGISTRA("=1=>INI_ABRELOGOTIPO - Entrada");
    m_notice = "Em um campo de código, F8 abre a lista para a escolha.";
    STBPRINCIPAL.setText(0, m_notice);
    STBPRINCIPAL.setText(1, "Versão: " + znGERAL.KVERSAOemUSOdoEXECUTAVEL_7);
    showDay();
    STBPRINCIPAL.setText(3, QUrl(LEITURA_PARAMETRO("SITE", "ENDERECO")).host());
    STBSECUNDARIO.setText(1, znGERAL.KNOMEdoUSUARIO_ATUAL);
    const QPixmap picture = logo();
    const bool tooLarge = picture.width() > IMGZUNO.width() || picture.height() > IMGZUNO.height();
    IMGZUNO.setPixmap(tooLarge ? picture.scaled(IMGZUNO.size(), Qt::KeepAspectRatio, Qt::SmoothTransformation)
                               : picture);
    REGISTRA("INI_ABRELOGOTIPO - Saída");
}

void TMDIENTRADA::showDay() {
    STBPRINCIPAL.setText(2, "Data: " + TznOBRVCL::DTOC(znGERAL.DATADIA));
}

void TMDIENTRADA::closeEvent(QCloseEvent* event) {
    event->setAccepted(INI_ENCERRAMENTO());
    // Nobody is logged in any more: whoever closes the window once more is not asked again.
    if (event->isAccepted()) znGERAL = TznGERAL();
}

bool TMDIENTRADA::event(QEvent* event) {
    if (event->type() != QEvent::StatusTip) return MainWindow::event(event);
    const QString tip = static_cast<QStatusTipEvent*>(event)->tip();
    STBPRINCIPAL.setText(0, tip.isEmpty() ? m_notice : tip);
    return true;
}

// Whether a drop-down list would take the key for another choice.
static bool isChoice(const QKeyEvent& press) {
    switch (press.key()) {
        case Qt::Key_Up:
        case Qt::Key_Down:
        case Qt::Key_PageUp:
        case Qt::Key_PageDown:
        case Qt::Key_Home:
        case Qt::Key_End:
            return true;
        default:
            return !press.text().isEmpty() && press.text().front().isPrint();
    }
}

// The company changes when one is chosen from the open list, never by a turn of the wheel or a stray letter.
bool TMDIENTRADA::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::Wheel) return true;
    if (event->type() != QEvent::KeyPress || !isChoice(*static_cast<QKeyEvent*>(event)))
        return MainWindow::eventFilter(watched, event);
    CMBEMPRESAS.showPopup();
    return true;
}
