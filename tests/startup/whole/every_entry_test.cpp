// Every entry of the menus is opened and left again, by keyboard and without a trace.
#include <gmock/gmock.h>

#include <QDirIterator>
#include <QMenuBar>
#include <QScrollBar>
#include <QTabWidget>
#include <QTest>

#include "framework/tables/opening.h"
#include "platform/files/stored_path.h"
#include "platform/ui/form.h"
#include "startup/entry/module_setup.h"
#include "startup/installation/first_installation.h"
#include "startup/mainwindow/menu_window.h"
#include "startup/menu_functions.h"
#include "startup/start_installation.h"
#include "support/order_company.h"
#include "support/paths.h"

namespace {

// These end the program, start another one, or are for those who have logged in.
const QStringList kLeaving{"seg_trocasenha", "arq_encerra", "var_bloconotas",
                           "aju_acesse",     "aju_manual",  "aju_usando"};

// Looks at each window and gives up. A curious one first goes on wherever he is not asked to type anything.
class Visitor : public dialogs::User {
  public:
    explicit Visitor(bool isCurious) : m_isCurious(isCurious), m_before(dialogs::setUser(this)) {}
    ~Visitor() override { dialogs::setUser(m_before); }

    void visit(const MenuFunction& entry) {
        SCOPED_TRACE(entry.action);
        m_action = entry.action;
        m_windows = 0;
        const QStringList openBefore = openTables();
        const QDateTime begin = QDateTime::currentDateTime();
        EXPECT_NO_THROW(entry.run());
        EXPECT_GT(m_windows, 0) << "nothing has happened";
        if (!m_isCurious) EXPECT_EQ(tablesWrittenSince(begin).join(' '), "");
        EXPECT_EQ(openTables().join(' '), openBefore.join(' '));
        EXPECT_TRUE(MDIENTRADA->AMMPRINCIPAL.isEnabled());
    }

    int answer(QDialog& dialog) override {
        constexpr int MostSteps = 6, Endless = 40;
        if (++m_windows > Endless) qFatal("%s asks again and again", qPrintable(m_action));
        dialog.show();
        dialog.activateWindow();
        QApplication::processEvents();
        EXPECT_TRUE(dialog.width() <= 1366 && dialog.height() <= 768) << dialog.windowTitle().toStdString();
        takePictures(dialog);
        if (m_isCurious && m_windows <= MostSteps) goOn(dialog);
        leave(dialog);
        return dialog.result();
    }

  private:
    // By keyboard alone. In a grid the first Esc only closes the line that is being typed.
    static void leave(QDialog& dialog) {
        for (int i = 0; i < 2 && dialog.isVisible(); ++i) {
            QWidget* field = dialog.focusWidget();
            QTest::keyClick(field ? field : &dialog, Qt::Key_Escape);
        }
        EXPECT_FALSE(dialog.isVisible()) << "Esc does not close " << dialog.windowTitle().toStdString();
        if (dialog.isVisible()) dialog.done(QDialog::Rejected);
    }

    // But for the log of the visits, and the note of who is sending.
    static QStringList tablesWrittenSince(const QDateTime& begin) {
        QStringList names;
        QDirIterator tables(files::hostPath("C:\\"), {"*.DBF", "*.ADT"}, QDir::Files,
                            QDirIterator::Subdirectories);
        while (tables.hasNext()) {
            const QFileInfo table = tables.nextFileInfo();
            if (table.lastModified() > begin && table.baseName() != "ZUNOPLOG" &&
                table.baseName() != "FATURINS")
                names << table.fileName();
        }
        return names;
    }

    static QStringList openTables() {
        QStringList names;
        for (const DataModule* module : DataModule::all())
            for (const Table* table : module->tables())
                if (table->isOpen()) names << table->fileName();
        return names;
    }

    // Nothing of what it shows stands beyond its right edge.
    static void takePicture(QDialog& dialog, const QString& name) {
        dialog.grab().save(name + ".png");
        for (const auto* page : dialog.findChildren<QScrollArea*>())
            EXPECT_FALSE(page->horizontalScrollBar()->isVisible()) << name.toStdString();
    }

    // One of each tab.
    void takePictures(QDialog& dialog) const {
        QDir(testOutputFolder()).mkpath("entries");
        const QString name = QString("%1/entries/%2_%3_%4")
                                 .arg(testOutputFolder(), m_action, m_isCurious ? "filled" : "empty")
                                 .arg(m_windows);
        takePicture(dialog, name);
        auto* tabs = dialog.findChild<QTabWidget*>();
        if (!tabs || !m_isCurious) return;
        const int shown = tabs->currentIndex();
        for (int tab = 0; tab < tabs->count(); ++tab) {
            if (tab == shown || !tabs->isTabEnabled(tab)) continue;
            tabs->setCurrentIndex(tab);
            QApplication::processEvents();
            takePicture(dialog, name + QString("_tab%1").arg(tab));
        }
        tabs->setCurrentIndex(shown);
    }

    // Reports go to the screen with all that they propose; lists show and alter their first record.
    void goOn(QDialog& dialog) const {
        const bool isReport = m_action.startsWith("rel", Qt::CaseInsensitive);
        for (const char* name : {"BTNVIDEO", "BTNABRECONSULTA", "BTNALTERA", "BTNINCLUI", "BTNNOVO",
                                 isReport ? "BTNOK" : "BTNCONSULTA"}) {
            auto* button = dialog.findChild<QPushButton*>(name);
            if (button && button->isVisible() && button->isEnabled() && dialog.isVisible()) button->click();
        }
    }

    const bool m_isCurious;
    dialogs::User* m_before;
    QString m_action;
    int m_windows = 0;
};

// The entries in so many parts, which run side by side.
constexpr int kParts = 4;
class EveryEntry : public testing::TestWithParam<int> {
  protected:
    void visitAll(bool isCurious) {
        Visitor visitor(isCurious);
        const MenuFunctions entries = allFunctions();
        window.MDI_INTEGRA();
        for (qsizetype i = GetParam(); i < entries.size(); i += kParts)
            if (window.findChild<QAction*>(entries[i].action)->isEnabled() &&
                !kLeaving.contains(entries[i].action))
                visitor.visit(entries[i]);
    }

    TMDIENTRADA window{allFunctions()};
    TestUser user;
};

TEST_P(EveryEntry, OpensInANewInstallation) {
    Installation host;
    hooks.endProcess = [] { throw ProgramEnded(); };
    ASSERT_TRUE(makeFirstInstallation("C:\\ZUNO"));
    ASSERT_TRUE(files::setCurrentFolder("C:\\ZUNO\\" + KDIR_PRIMEIRA_EMPRESA));
    user.inForm("TFRMINIENTRADA", [&] { user.press("BTNOK"); });
    user.answer("primeiro acesso");
    user.inForm("TFRMZUNOPUSUTROCASEN", [&] {
        for (int field = 0; field < 2; ++field) {
            user.typeHere("SEGREDO1");
            user.key(Qt::Key_Return);
        }
        user.key(Qt::Key_Return);
    });
    user.inForm("TFRMINSdaEMPRESA", [&] { user.press("BTNCANCELA"); });
    INI_SETUP({});
    visitAll(false);
}

TEST_P(EveryEntry, WorksInACompanyWithNotes) {
    OrderCompany office;
    hooks.endProcess = [] { throw ProgramEnded(); };
    office.issued(office.saved(office.goodsOrder({{"A7", 10}, {"M3", 2}})), 1);
    office.issued(office.saved(office.serviceOrder(6000)), 2);
    office.saved(office.goodsOrder());
    office.closeAndCreateAllTables();
    visitAll(true);
}

INSTANTIATE_TEST_SUITE_P(InParts, EveryEntry, testing::Range(0, kParts));

}  // namespace
