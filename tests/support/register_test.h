// Works a register through its real windows.
#pragma once

#include <gtest/gtest.h>

#include "framework/registers/register.h"
#include "framework/tables/opening.h"
#include "support/installation.h"
#include "support/listings.h"
#include "support/ui/test_user.h"

class RegisterTest : public testing::Test {
  protected:
    explicit RegisterTest(const QStringList& tables) : company(tables) {}

    // By the kind of control: typed, chosen, or ticked.
    using Entries = QList<std::pair<QString, QString>>;
    void enter(const Entries& entries) {
        for (const auto& [control, text] : entries) {
            if (control.startsWith("RAD") || control.startsWith("CMB"))
                user.choose(control, text);
            else if (control.startsWith("CHK"))
                user.press(control);
            else if (control == "tab")
                user.showTab(text);
            else
                user.type(control, text);
        }
    }

    // One form, corrected step by step: each step's OK is refused with its message, or has none and closes
    // it.
    struct Step {
        Entries entries;
        QString refusal = {};
    };
    void expectForm(const QString& form, const QList<Step>& steps) {
        user.inForm(form, [this, form, steps] {
            for (const Step& step : steps) {
                enter(step.entries);
                if (step.refusal.isEmpty())
                    user.picture(form);
                else
                    user.answer(step.refusal);
                user.press("BTNOK");
            }
        });
    }
    void inList(const std::function<void()>& open, const std::function<void()>& work) {
        user.inForm("TFRMZNMANUT", [&] {
            work();
            user.press("BTNSAIDA");
        });
        open();
    }
    void maintain(const Register& records, const char* button, const QString& form,
                  const QList<Step>& steps) {
        inList([&] { records.MANUT(); },
               [&] {
                   expectForm(form, steps);
                   user.press(button);
               });
    }
    // Deletes the first record, answering with these messages and buttons.
    void remove(const Register& records, const Entries& answers) {
        inList([&] { records.MANUT(); },
               [&] {
                   for (const auto& [text, button] : answers) user.answer(text, button);
                   user.press("BTNEXCLUI");
               });
    }
    // The display of the first record, from the query.
    void display(
        const Register& records, const QString& form, const std::function<void()>& look = [] {}) {
        user.inForm("TFRMZNCONSULTA", [&] {
            user.inForm(form, [&] {
                look();
                user.picture(form + "_shown");
                user.press("BTNSAIDA");
            });
            user.press("BTNABRECONSULTA");
            user.press("BTNSAIDA");
        });
        records.CONSULTA();
    }
    QString listing(const Register& records) {
        return printed(
                   user, [&] { records.LISTA(); }, records.name())
            .join('\n');
    }

    static QString stored(const Register& records, const QVariantList& key, const char* column) {
        const OpenTables opened(records.table);
        return records.seek(key) ? records.table.text(column) : QString("missing");
    }

    Installation company;
    TestUser user;
};
