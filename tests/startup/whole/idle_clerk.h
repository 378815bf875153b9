// Opens whatever can be altered, goes through its fields, and presses OK without having changed anything.
#pragma once

#include <QApplication>
#include <QDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QTabWidget>
#include <QTest>

#include "framework/ui/menu_functions.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/table_grid.h"

class IdleClerk : public dialogs::User {
  public:
    IdleClerk() : m_before(dialogs::setUser(this)) {}
    ~IdleClerk() override { dialogs::setUser(m_before); }

    // The first records of its list, or its settings.
    void visit(const MenuFunction& entry) {
        const QScopedValueRollback altering(m_isAltering, QString(entry.action).startsWith("var_"));
        entry.run();
    }
    int confirmed() const { return m_confirmed; }

    int answer(QDialog& dialog) override {
        dialog.setResult(QDialog::Rejected);
        dialog.show();
        dialog.activateWindow();
        QApplication::processEvents();
        auto* list = dialog.findChild<TableGrid*>();
        auto* alter = dialog.findChild<QPushButton*>("BTNALTERA");
        if (const auto* box = qobject_cast<QMessageBox*>(&dialog))
            box->buttons().first()->click();
        else if (m_isAltering)
            confirm(dialog);
        else if (list && alter)
            alterFirstOnes(*list, *alter);
        for (int i = 0; i < 2 && dialog.isVisible(); ++i)
            QTest::keyClick(dialog.focusWidget() ? dialog.focusWidget() : &dialog, Qt::Key_Escape);
        if (dialog.isVisible()) dialog.reject();
        return dialog.result();
    }

  private:
    void alterFirstOnes(TableGrid& list, QPushButton& alter) {
        constexpr int Most = 6;  // a new installation has thousands of municipalities
        const QScopedValueRollback altering(m_isAltering, true);
        list.setFocus();
        QTest::keyClick(&list, Qt::Key_Home);
        for (int i = 0; i < Most; ++i) {
            alter.click();
            list.setFocus();
            QTest::keyClick(&list, Qt::Key_Down);
        }
    }

    void confirm(QDialog& dialog) {
        auto* tabs = dialog.findChild<QTabWidget*>();
        for (int tab = 0; tab < (tabs ? tabs->count() : 1); ++tab) {
            if (tabs) tabs->setCurrentIndex(tab);
            for (auto* field : dialog.findChildren<QLineEdit*>())
                if (field->isVisible() && field->isEnabled()) field->setFocus(Qt::TabFocusReason);
        }
        if (auto* ok = dialog.findChild<QPushButton*>("BTNOK")) ok->click();
        m_confirmed += dialog.result() == QDialog::Accepted;
    }

    dialogs::User* m_before;
    bool m_isAltering = false;
    int m_confirmed = 0;
};
