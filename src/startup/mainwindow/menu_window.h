// The main window with its menus and tool bar, from which every function of the program opens.
#pragma once

#include <QHash>

#include "framework/ui/main_window.h"
#include "framework/ui/menu_functions.h"

class QAction;

class TMDIENTRADA : public MainWindow {
  public:
    // The actions are objects with the names of "startup/mainwindow/actions.h". A function for an action that
    // does not exist is a programming error: std::invalid_argument.
    explicit TMDIENTRADA(const MenuFunctions& functions);

    void MDI_INTEGRA() override;
    void INI_ABRELOGOTIPO() override;
    void showDay() override;

  protected:
    void closeEvent(QCloseEvent* event) override;  // asks whether to leave
    bool event(QEvent* event) override;            // hints of what is under the mouse, in the status bar
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    void buildMenus();
    void buildToolBar();

    QHash<QString, QAction*> m_actions;
    QString m_notice;
};
