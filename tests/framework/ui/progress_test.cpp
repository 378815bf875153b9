#include "framework/ui/progress.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QMenuBar>
#include <QTest>
#include <QTimer>

#include "framework/ui/main_window.h"
#include "support/paths.h"

namespace {

TEST(Progress, ShowsHowFarTheRunIs) {
    MainWindow window;
    window.show();
    TznBARRA bar;
    bar.INICIALIZA(200, "Aguarde...");
    EXPECT_TRUE(window.STBBARRA.isVisible());
    EXPECT_EQ(window.STBBARRA.text(2), "Aguarde...");
    for (int i = 0; i < 25; ++i) bar.SO_CONTA();
    EXPECT_EQ(window.STBBARRA.text(1), "  13%");  // 12.5
    for (int i = 0; i < 200; ++i) bar.SO_CONTA();
    EXPECT_EQ(window.STBBARRA.text(1), "  100%");
    EXPECT_EQ(window.PRBBARRA.value(), 200);
    EXPECT_EQ(bar.KTOTALdePASSADASdaBARRA(), 225);
    bar.INICIALIZA(0, "Sem total");
    bar.SO_CONTA();
    EXPECT_EQ(window.STBBARRA.text(1), "");
    bar.ENCERRA();
    EXPECT_FALSE(window.STBBARRA.isVisible());
}

TEST(Progress, OnlyTheFirstOneGivesTheMenusBack) {
    MainWindow window;
    auto first = std::make_unique<TznBARRA>();
    auto second = std::make_unique<TznBARRA>();
    second.reset();
    EXPECT_FALSE(window.AMMPRINCIPAL.isEnabled() || window.ActionToolBar1.isEnabled() ||
                 window.CMBEMPRESAS.isEnabled());
    first.reset();
    EXPECT_TRUE(window.AMMPRINCIPAL.isEnabled() && window.ActionToolBar1.isEnabled() &&
                window.CMBEMPRESAS.isEnabled());
}

// What the user does while the run goes on, queued as the window system queues it.
void press(QWidget& widget, int key, const QString& text = {}) {
    QCoreApplication::postEvent(&widget, new QKeyEvent(QEvent::KeyPress, key, Qt::NoModifier, text));
}

TEST(Progress, TakesNoInputExceptTheOneThatStopsTheRun) {
    MainWindow window;
    window.show();
    QLineEdit field;
    field.show();
    TznBARRA bar;

    bar.INICIALIZA(10, "Gravando...");
    press(field, Qt::Key_A, "A");
    press(field, Qt::Key_Escape);
    bar.SO_CONTA();
    EXPECT_EQ(field.text(), "");
    EXPECT_FALSE(window.BTNINTERROMPE.isVisible()) << "this run has not said that it can stop";
    EXPECT_FALSE(bar.RECUPERA_FLAGINTERROMPE());

    EXPECT_TRUE(window.BTNINTERROMPE.isVisible());
    press(field, Qt::Key_Escape);
    bar.SO_CONTA();
    EXPECT_TRUE(bar.RECUPERA_FLAGINTERROMPE());

    bar.INICIALIZA(10, "Imprimindo...");
    EXPECT_FALSE(bar.RECUPERA_FLAGINTERROMPE());
    QTimer::singleShot(0, [&] { QTest::mouseClick(&window.BTNINTERROMPE, Qt::LeftButton); });
    bar.SO_CONTA();
    EXPECT_TRUE(bar.RECUPERA_FLAGINTERROMPE());

    QTimer::singleShot(0, [&] { window.close(); });
    bar.SO_CONTA();
    EXPECT_TRUE(window.isVisible());

    bar.ENCERRA();
    press(field, Qt::Key_A, "A");
    QCoreApplication::processEvents();
    EXPECT_EQ(field.text(), "A");
}

TEST(Progress, MainWindowLooksTidy) {
    MainWindow window;
    window.resize(1366, 768);
    window.AMMPRINCIPAL.addMenu("&Arquivos");
    window.AMMPRINCIPAL.addMenu("&Pedidos");
    window.CMBEMPRESAS.addItem("EMPRESA MODELO");
    window.PANEMPRESA.setText(" Empresa atual: COMERCIAL MODELO LTDA (MODELO)");
    window.STBSECUNDARIO.setText(1, "MARIA");
    window.STBPRINCIPAL.setText(1, "Versão: 6.81.13");
    window.LBLPEDIDOS_PENDENTES.setText("Pedidos pendentes de emissão: 12");
    window.show();
    TznBARRA bar;
    bar.INICIALIZA(300, "Aguarde. Reorganizando os arquivos do sistema...");
    bar.RECUPERA_FLAGINTERROMPE();
    for (int i = 0; i < 100; ++i) bar.SO_CONTA();
    window.grab().save(testOutputFolder() + "/main_window.png");
    EXPECT_TRUE(window.BTNINTERROMPE.isVisible() && window.PRBBARRA.isVisible());
    EXPECT_EQ(window.size(), QSize(1366, 768)) << "a long title must not widen it";
}

}  // namespace
