#include "framework/ui/progress.h"

#include <QKeyEvent>
#include <QMenuBar>

#include "framework/state/trace.h"
#include "framework/ui/main_window.h"

// Often enough for the eye, seldom enough to cost nothing.
static constexpr int KPAUSAentreATUALIZACOES = 40;

// Takes away all that the user does while the windows are being painted, except stopping the run.
class TznBARRA::InputGuard : public QObject {
  public:
    explicit InputGuard(TznBARRA& bar) : m_bar(bar) { qApp->installEventFilter(this); }

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        // A window that opens all the same must take what closes it.
        if (QApplication::activeModalWidget() != m_modal) return false;
        const QObject* stopButton = MDIENTRADA ? &MDIENTRADA->BTNINTERROMPE : nullptr;
        switch (event->type()) {
            case QEvent::KeyPress:
                if (m_bar.m_canStop && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape)
                    m_bar.m_stop = true;
                return watched->isWidgetType();
            case QEvent::MouseButtonRelease:
                if (watched == stopButton) m_bar.m_stop = true;
                return watched->isWidgetType();
            case QEvent::KeyRelease:
            case QEvent::MouseButtonPress:
            case QEvent::MouseButtonDblClick:
            case QEvent::Wheel:
            case QEvent::InputMethod:
            case QEvent::ContextMenu:
            case QEvent::DragEnter:
            case QEvent::Drop:
                return watched->isWidgetType();
            case QEvent::Shortcut:
                return true;
            case QEvent::Close:
                if (!watched->isWidgetType()) return false;
                event->ignore();
                return true;
            default:
                return false;
        }
    }

  private:
    TznBARRA& m_bar;
    const QWidget* const m_modal = QApplication::activeModalWidget();
};

bool BARRA_TRATA_MENUS(TmnuFUNCAO function) {
    if (!MDIENTRADA) return false;
    const bool enable = function == mnuHABILITA_GERAL;
    if (MDIENTRADA->ActionToolBar1.isEnabled() == enable) return false;
    MDIENTRADA->ActionToolBar1.setEnabled(enable);
    MDIENTRADA->AMMPRINCIPAL.setEnabled(enable);
    MDIENTRADA->CMBEMPRESAS.setEnabled(enable);
    return true;
}

TznBARRA::TznBARRA() : m_disabledMenus(BARRA_TRATA_MENUS(mnuDESABILITA_GERAL)) {}

TznBARRA::~TznBARRA() {
    ENCERRA();
    if (m_disabledMenus) BARRA_TRATA_MENUS(mnuHABILITA_GERAL);
}

void TznBARRA::INICIALIZA(int total, const QString& title) {
    REGISTRA("oBARRA.INICIALIZA - Elementos (MAX): " + QString::number(total));
    ENCERRA();
    m_wait.emplace();
    m_state = stsINICIALIZA;
    m_steps = 0;
    m_total = std::max(total, 0);
    m_canStop = m_stop = m_isStopCounted = false;
    if (MDIENTRADA) {
        MDIENTRADA->PRBBARRA.setRange(0, std::max(m_total, 1));
        MDIENTRADA->BTNINTERROMPE.hide();
        MDIENTRADA->STBBARRA.setText(2, title);
        MDIENTRADA->STBBARRA.show();
    }
    show();
}

int TznBARRA::percentage() const {
    if (!m_total) return 0;
    const qint64 position = std::min(m_steps, m_total);
    return int((200 * position + m_total) / (2 * qint64(m_total)));  // half away from zero
}

void TznBARRA::show() {
    m_shown = percentage();
    if (MDIENTRADA) {
        MDIENTRADA->PRBBARRA.setValue(std::min(m_steps, m_total));
        MDIENTRADA->STBBARRA.setText(1, m_total ? QString("  %1%").arg(m_shown) : QString());
    }
    const InputGuard guard(*this);
    QCoreApplication::processEvents();
    m_sinceShown.start();
}

void TznBARRA::SO_CONTA() {
    ++m_steps;
    if (m_state != stsINICIALIZA) return;
    if (m_sinceShown.elapsed() >= KPAUSAentreATUALIZACOES || percentage() != m_shown || m_steps == m_total)
        show();
}

void TznBARRA::ENCERRA() {
    REGISTRA("oBARRA.ENCERRA - POSITION: " + QString::number(std::min(m_steps, m_total)));
    if (m_state != stsINICIALIZA) return;
    m_state = stsENCERRA;
    m_wait.reset();
    if (!MDIENTRADA) return;
    MDIENTRADA->PRBBARRA.setValue(MDIENTRADA->PRBBARRA.maximum());
    MDIENTRADA->STBBARRA.hide();
}

void TznBARRA::ATUALIZA_TITULO_BARRA(const QString& title) {
    if (!MDIENTRADA) return;
    MDIENTRADA->STBBARRA.setText(2, title);
    if (m_state == stsINICIALIZA) show();
}

bool TznBARRA::RECUPERA_FLAGINTERROMPE() {
    if (!m_canStop && m_state == stsINICIALIZA) {
        m_canStop = true;
        if (MDIENTRADA) MDIENTRADA->BTNINTERROMPE.show();
    }
    if (m_stop && !std::exchange(m_isStopCounted, true)) ++s_stops;
    return m_stop;
}
