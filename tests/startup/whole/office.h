// A new installation with its main window, the tax authority, a mail server, and the person who works there.
#pragma once

#include <gmock/gmock.h>

#include <QAction>
#include <QScopedValueRollback>

#include "framework/state/folders.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_files.h"
#include "startup/installation/first_installation.h"
#include "startup/mainwindow/menu_window.h"
#include "startup/menu_functions.h"
#include "startup/start_installation.h"
#include "startup/whole/past_years.h"
#include "support/company_mail.h"
#include "support/listings.h"
#include "support/nfe/tax_authority.h"
#include "support/pdf_files.h"

class Office : public testing::Test {
  protected:
    using Work = std::function<void()>;
    // Controls by name with what is typed or chosen in them; "tab" turns to a page, a button is pressed.
    using Entries = QList<std::pair<QString, QString>>;

    explicit Office(const QDate& today) {
        hooks.endProcess = [] { throw ProgramEnded(); };
        znGERAL.DATADIA = today;
        EXPECT_TRUE(makeFirstInstallation("C:\\ZUNO") &&
                    files::setCurrentFolder("C:\\ZUNO\\" + KDIR_PRIMEIRA_EMPRESA));
        OBR_ACHA_DIRETORIOS();
        letLoginsGoInClear();
        authority.emplace(TaxAuthority::Company::Untouched);
    }

    void menu(const char* entry) {
        SCOPED_TRACE(entry);
        QAction* action = window.findChild<QAction*>(entry);
        ASSERT_TRUE(action && action->isEnabled());
        action->trigger();
    }

    // The end of the program is an exception here, which must not travel through the action's signal.
    static void menuThatEndsProgram(const QString& entry) {
        for (const MenuFunction& function : allFunctions())
            if (function.action == entry) EXPECT_THROW(function.run(), ProgramEnded);
    }

    void enter(const Entries& entries) {
        for (const auto& [control, text] : entries) {
            if (control == "tab")
                user.showTab(text);
            else if (control.startsWith("TXT") || control.startsWith("MEM") || control.startsWith("GRD"))
                user.type(control, text);
            else if (text.isEmpty())
                user.press(control);
            else
                user.choose(control, text);
        }
    }

    // The next window is this form, which is filled in and confirmed.
    void fillIn(const char* form, const Entries& entries = {}) {
        user.inForm(form, [this, entries] {
            enter(entries);
            user.press("BTNOK");
        });
    }

    // Works in the list that a menu entry opens.
    void inList(const char* entry, const char* list, const Work& work) {
        user.inForm(list, [&] {
            work();
            user.press("BTNSAIDA");
        });
        menu(entry);
    }

    void addTo(const char* entry, const char* form, const Entries& entries) {
        inList(entry, "TFRMZNMANUT", [&] {
            fillIn(form, entries);
            user.press("BTNNOVO");
        });
    }

    // The text report of a menu entry, with single blanks.
    QString report(
        const char* entry, const Work& answers = [] {}) {
        return printedOnce(
                   user, [&] { menu(entry); }, answers)
            .join(' ')
            .simplified();
    }

    // The text of the drawn document that a menu entry writes as a PDF file; the answers choose kPdfFile.
    static constexpr const char* kPdfFile = "C:\\DADOS\\SAIDA.PDF";
    QString document(const char* entry, const Work& answers) {
        user.inForm("TFRMIMPTESTAIMPRAVE", [this] { user.press("BTNPDF"); });
        answers();
        menu(entry);
        return textOfPdf(kPdfFile, QString("month_") + entry);
    }

    // As the disk has them: records with ";" between them, their columns with "|".
    static QString rows(const QString& file, const QString& columns) {
        const QScopedValueRollback uncounted(HostFile::onRead, {});
        Table table(file);
        openWithAnyIndex(table);
        QStringList records;
        for (bool found = table.first(); found; found = table.next()) {
            if (PastYears::has(table)) continue;
            QStringList values;
            for (const QString& column : columns.split(' ')) {
                const QVariant value = table.value(column);
                values << (value.typeId() == QMetaType::Double ? QString::number(value.toDouble(), 'g', 15)
                                                               : table.text(column).trimmed());
            }
            records << values.join('|');
        }
        return records.join(';');
    }

    Installation host;
    std::optional<TaxAuthority> authority;  // once there is an installation for it
    TestServer mail{"smtp"};
    TMDIENTRADA window{allFunctions()};
    TestUser user;
};
