#include "framework/ui/progress.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QMenuBar>
#include <QTest>
#include <QTimer>

#include "framework/ui/main_window.h"
#include "platform/ui/form.h"
#include "platform/ui/line_grid.h"
#include "support/paths.h"
#include "support/ui/test_user.h"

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

// Whatever was clicked or pressed before the run has begun, or while it works, arrives within it. A window that
// opens there would wait for a user whose keys and clicks go to the run.
TEST(Progress, NothingThatTheUserDoesOpensAWindowWithinTheRun) {
    struct : Form {
        using Form::actions;
        using Form::body;
        CONTROL(Button, BTNRODA, "&Roda");
        CONTROL(Button, BTNABRE, "&Abre");
        CONTROL(LineGrid, GRDLINHAS);
    } form;
    MainWindow window;
    TestUser user;
    int opened = 0;
    const auto open = [&] { ++opened; };
    window.AMMPRINCIPAL.addMenu("&Pedidos")->addAction("&Consulta", open);
    window.show();
    form.setObjectName("Busy");
    form.GRDLINHAS.setColumns({{"Linha", 80, [](int) { return GridCell{"A"}; }}});
    form.GRDLINHAS.showLines(1);
    form.body().add(form.GRDLINHAS);
    form.actions(form.BTNRODA, form.BTNABRE);
    QObject::connect(&form.BTNABRE, &QPushButton::clicked, open);
    QObject::connect(&form.GRDLINHAS, &LineGrid::activated, open);
    QObject::connect(&form.GRDLINHAS, &LineGrid::doubleClicked, open);

    const auto isThere = [&](QWidget& control) { return control.mapTo(&form, control.rect().center()); };
    const std::vector<std::function<void()>> deeds{
        [&] { QTest::keyClick(form.windowHandle(), Qt::Key_A, Qt::AltModifier); },
        [&] { QTest::keyClick(&form.BTNABRE, Qt::Key_Space); },
        [&] { QTest::keyClick(&form.GRDLINHAS, Qt::Key_Return); },
        [&] { QTest::mouseClick(form.windowHandle(), Qt::LeftButton, {}, isThere(form.BTNABRE)); },
        [&] { QTest::mouseDClick(form.windowHandle(), Qt::LeftButton, {}, isThere(form.GRDLINHAS)); },
        [&] { QTest::keyClick(window.windowHandle(), Qt::Key_P, Qt::AltModifier); },
        [&] {
            QTest::mouseClick(&window.AMMPRINCIPAL, Qt::LeftButton, {}, {10, 10});
        },
        [&] { form.close(); },
        [&] { QTest::keyClick(form.windowHandle(), Qt::Key_Escape); },
    };
    const auto arrive = [&] {
        for (const auto& deed : deeds) QMetaObject::invokeMethod(&form, deed, Qt::QueuedConnection);
    };
    QObject::connect(&form.BTNRODA, &QPushButton::clicked, [&] {
        arrive();
        TznBARRA bar;
        bar.INICIALIZA(2, "Aguarde...");
        arrive();
        // A timer's message is no deed of the user, and takes his answer.
        QTimer::singleShot(0, [] { dialogs::message("SERVIDOR SEM RESPOSTA."); });
        bar.SO_CONTA();
        bar.SO_CONTA();
    });
    user.inForm("Busy", [&] {
        for (const auto& deed : {deeds[2], deeds[0], deeds[3]}) deed();
        EXPECT_EQ(std::exchange(opened, 0), 3) << "each of them opens one at other times";
        user.answer("SERVIDOR SEM RESPOSTA.");
        user.press("BTNRODA");
        EXPECT_EQ(opened, 0);
        EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
        EXPECT_TRUE(form.isVisible());
        user.press("BTNCANCELA");
    });
    form.exec();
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
