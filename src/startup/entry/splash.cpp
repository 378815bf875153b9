#include "startup/entry/splash.h"

#include <QGuiApplication>
#include <QIcon>
#include <QLabel>
#include <QScreen>
#include <QVBoxLayout>

TFORMSPLASH::TFORMSPLASH() {
    setWindowFlags(Qt::SplashScreen | Qt::FramelessWindowHint);
    setWindowTitle("Aguarde. Carregando o programa...");
    setFixedSize(308, 243);
    setFrameStyle(QFrame::Panel | QFrame::Raised);
    setLineWidth(4);

    auto* picture = new QLabel;
    picture->setPixmap(QIcon(":/resources/pictures/faturamento.svg").pixmap(112, 112));
    auto* name = new QLabel("Faturamento e\nEmissão de Notas Fiscais");
    QFont large = name->font();
    large.setPointSizeF(large.pointSizeF() * 1.3);
    large.setBold(true);
    name->setFont(large);
    auto* rows = new QVBoxLayout(this);
    for (QLabel* label : {picture, name, new QLabel(windowTitle())}) {
        label->setAlignment(Qt::AlignCenter);
        rows->addWidget(label);
    }

    move(screen()->availableGeometry().center() - rect().center());
    show();
    // The program is too busy to paint it later.
    repaint();
    QGuiApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}
