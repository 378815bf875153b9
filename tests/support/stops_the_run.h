// A user who presses Esc as soon as a long run offers him to stop it.
#pragma once

#include <QCoreApplication>
#include <QKeyEvent>

#include "framework/ui/main_window.h"

class StopsTheRun : public QObject {
  public:
    StopsTheRun() { m_window.BTNINTERROMPE.installEventFilter(this); }

  protected:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::ShowToParent)
            QCoreApplication::postEvent(this,
                                        new QKeyEvent(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier));
        return false;
    }

  private:
    MainWindow m_window;
};
