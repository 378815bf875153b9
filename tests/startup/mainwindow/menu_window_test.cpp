// The main window: its menus, what integrations switch off, the way out.
#include "startup/mainwindow/menu_window.h"

#include <gmock/gmock.h>

#include <QAbstractItemView>
#include <QAction>
#include <QMenu>
#include <QMenuBar>
#include <QWheelEvent>

#include "framework/state/state.h"
#include "platform/ui/style.h"
#include "startup/mainwindow/actions.h"
#include "startup/menu_functions.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

int customersOpened = 0;
const MenuFunctions CUSTOMERS{{"arq_cadcli", [] { ++customersOpened; }}};

QAction& action(const TMDIENTRADA& window, const char* name) {
    auto* found = window.findChild<QAction*>(name);
    if (!found) throw std::runtime_error(name);
    return *found;
}

void expectDifferentLetters(const QList<QAction*>& entries, const QString& menu) {
    QString letters;
    for (const QAction* entry : entries) {
        const qsizetype mark = entry->text().indexOf('&');
        if (mark < 0) continue;
        const QChar letter = entry->text()[mark + 1].toLower();
        EXPECT_FALSE(letters.contains(letter)) << qPrintable(menu + ": " + entry->text());
        letters += letter;
    }
}

TEST(MenuWindow, HasNoLetterTwiceInAMenuAndNoPictureMissing) {
    applyStyle();
    const TMDIENTRADA window({});
    expectDifferentLetters(window.AMMPRINCIPAL.actions(), "menu bar");
    for (const QMenu* menu : window.findChildren<QMenu*>())
        expectDifferentLetters(menu->actions(), menu->title());
    for (const MenuLine& line : menuLines()) EXPECT_EQ(icon(line.icon).isNull(), !*line.icon) << line.icon;
    for (const ToolButton& button : toolButtons()) EXPECT_FALSE(icon(button.icon).isNull()) << button.icon;
}

TEST(MenuWindow, OpensWhatTheFoldersOffer) {
    const Installation company;
    const TMDIENTRADA window(CUSTOMERS);
    TestUser user;
    customersOpened = 0;
    action(window, "arq_cadcli").trigger();
    action(window, "bar_cadcli").trigger();
    EXPECT_EQ(customersOpened, 2);
    EXPECT_THROW(TMDIENTRADA({{"arq_cadclientes", [] {}}}), std::invalid_argument);
}

TEST(MenuWindow, HasOneFunctionForEachEntry) {
    QStringList entries, functions;
    for (const MenuLine& line : menuLines())
        if (*line.action) entries << line.action;
    for (const MenuFunction& function : allFunctions()) functions << function.action;
    EXPECT_THAT(functions, testing::UnorderedElementsAreArray(entries));
}

TEST(MenuWindow, OffersOnlyWhatWorksWithTheModulesThatTakePart) {
    const Installation company;
    TMDIENTRADA window({});
    const auto disabled = [&] {
        window.MDI_INTEGRA();
        QStringList names;
        for (const MenuLine& line : menuLines())
            if (*line.action && !action(window, line.action).isEnabled()) names += line.action;
        names.sort();
        return names.join(' ');
    };
    znGERAL.IS_I_CONTAS = znGERAL.IS_I_ESTOQUE = true;
    znGERAL.STR_I_LIVROS = znGERAL.STR_I_CONTABIL = defintCOM_INTEGRACAO_LOCAL;
    EXPECT_EQ(disabled(), "");
    znGERAL.STR_I_CONTABIL = defintCOM_INTEGRACACAO_REMOTA;
    EXPECT_EQ(disabled(),
              "arq_alteraestrutura arq_conscontbint arq_conscontblog arq_contbpla arq_contbtec "
              "arq_limpcontbint rel_contbint rel_contbpla rel_contbtec");
    znGERAL.IS_I_CONTAS = znGERAL.IS_I_ESTOQUE = false;
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACACAO_REMOTA;
    znGERAL.STR_I_CONTABIL = defintCOM_INTEGRACAO_LOCAL;
    EXPECT_EQ(disabled(), "arq_conscontacom arq_conscontahco arq_conslivronxx arq_estoqexp arq_estoqmov");
}

TEST(MenuWindow, ChangesTheCompanyOnlyFromTheOpenList) {
    const Installation company;
    TMDIENTRADA window({});
    window.show();
    QComboBox& box = window.CMBEMPRESAS;
    box.addItems({"EMPRESA 1", "EMPRESA 2"});
    QWheelEvent wheel({5, 5}, {5, 5}, {}, {0, -120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&box, &wheel);
    for (const int key : {Qt::Key_Down, Qt::Key_E}) {
        QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier, key == Qt::Key_E ? "e" : "");
        QApplication::sendEvent(&box, &press);
        EXPECT_TRUE(box.view()->isVisible());
        box.hidePopup();
    }
    QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier, "\x1b");
    QApplication::sendEvent(&box, &escape);
    EXPECT_FALSE(box.view()->isVisible());
    EXPECT_EQ(box.currentText(), "EMPRESA 1");
}

TEST(MenuWindow, IsLeftOnlyWhenTheUserAgrees) {
    Installation company({"EMPREINS", "ZUNOPLOG"});
    TMDIENTRADA window({});
    window.show();
    company.logIn("MARIA", {100});  // nobody reminds her of the backup
    TestUser user;
    user.answer("Confirma saida do sistema ?", "Não");
    EXPECT_FALSE(window.close());
    EXPECT_EQ(znGERAL.CODIGOUSU, "MARIA");
    user.answer("Confirma saida do sistema ?", "Sim");
    EXPECT_TRUE(window.close());
    // Logged out: nothing is left to ask.
    window.show();
    EXPECT_TRUE(window.close());
}

}  // namespace
