// The program's main window as all parts of it know it: the controls that they write into, by name.
#pragma once

#include <QComboBox>
#include <QFrame>
#include <QLabel>
#include <QMainWindow>
#include <QProgressBar>
#include <QPushButton>
#include <QToolBar>

class QHBoxLayout;

// A bar of texts beside each other. Width 0 takes what the others leave.
class StatusPanels : public QFrame {
  public:
    explicit StatusPanels(const QList<int>& widths);
    QString text(int panel) const { return m_panels[panel]->text(); }
    void setText(int panel, const QString& text) { m_panels[panel]->setText(text); }
    void setColor(const QColor& color);
    // Another control in a panel's place, or one more at the end.
    void setControl(int panel, QWidget& control);
    void addControl(QWidget& control);

  private:
    QHBoxLayout* m_layout;
    QList<QLabel*> m_panels;
};

// Without any menu or function of its own: the start-up derives the real window from it.
class MainWindow : public QMainWindow {
  public:
    MainWindow();
    ~MainWindow() override;

    // Enables what works together with the modules that take part now.
    virtual void MDI_INTEGRA() {}
    // Shows program, user, date and the company's logo, once somebody has logged in.
    virtual void INI_ABRELOGOTIPO() {}
    virtual void showDay() {}

  private:
    void layOutToolBar();
    void layOutCompany();
    void layOutPosition();
    template <class T>
    T& named(T* control, const char* name) {
        control->setObjectName(name);
        return *control;
    }

  public:
    QMenuBar& AMMPRINCIPAL;
    QToolBar& ActionToolBar1;
    QComboBox& CMBEMPRESAS;  // the company in use; stands at the right end of the tool bar
    QLabel& PANEMPRESA;
    StatusPanels& STBBARRA;  // progress, percentage and title of a long run; hidden otherwise
    QProgressBar& PRBBARRA;
    QPushButton& BTNINTERROMPE;
    QLabel& IMGZUNO;
    StatusPanels& STBSECUNDARIO;  // start-up message, user, daylight saving time
    QFrame& PANPRINCIPAL;
    QLabel &LBLDATAPOSICAO, &LBLSTATUS_GERAL, &LBLSTATUSdoCERTIFICADO;
    QLabel &LBLPEDIDOS_PENDENTES, &LBLRPSS_PENDENTES_GRAVACAO, &LBLRPSS_PENDENTES_RETORNO;
    QLabel &LBLPEDIDOS_COMPRAS, &LBLPEDIDOS_VENDAS, &LBLCOTACOES_VENDAS;
    QLabel &LBLPROD_SALDO_NEGATIVO, &LBLPROD_SALDO_ZERADO, &LBLPROD_ITENS_CRITICOS;
    StatusPanels& STBPRINCIPAL;  // notice or hint, version, date, site or progress of mails
};

// The one main window; null before it exists, and in most tests.
inline MainWindow* MDIENTRADA = nullptr;
