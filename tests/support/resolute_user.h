// Wants what he has asked for, and takes no for an answer. For runs whose windows differ from one to the next.
#pragma once

#include <QAbstractButton>
#include <QMessageBox>

#include "platform/ui/dialogs.h"

class ResoluteUser : public dialogs::User {
  public:
    ResoluteUser() : m_before(dialogs::setUser(this)) {}
    ~ResoluteUser() override { dialogs::setUser(m_before); }

    // He confirms, and wants no second attempt at what has failed.
    int answer(QDialog& dialog) override {
        dialog.setResult(QDialog::Rejected);
        dialog.show();
        if (const auto* box = qobject_cast<QMessageBox*>(&dialog)) {
            m_messages << box->text();
            const bool isWanted = box->text().contains("Confirma", Qt::CaseInsensitive);
            (isWanted ? box->buttons().first() : box->buttons().last())->click();
        } else if (auto* confirm = dialog.findChild<QAbstractButton*>("BTNOK")) {
            confirm->click();
        }
        if (dialog.isVisible()) dialog.reject();
        return dialog.result();
    }

    bool wasTold(const QString& text) const { return !m_messages.filter(text).isEmpty(); }

  private:
    QStringList m_messages;
    dialogs::User* m_before;
};
