#include "platform/ui/dialogs.h"

#include <gtest/gtest-spi.h>

#include <QApplication>
#include <QFile>
#include <QKeyEvent>
#include <QLineEdit>
#include <QTemporaryDir>

#include "platform/files/stored_path.h"
#include "platform/ui/form.h"
#include "platform/ui/option_tree.h"
#include "platform/ui/text_grid.h"
#include "support/ui/test_user.h"

TEST(Dialogs, AskAndAreAnswered) {
    TestUser user;
    user.answer("CONFIRMA", "Não");
    EXPECT_FALSE(dialogs::ask("CONFIRMA A EXCLUSÃO ?"));
    user.answer("CONFIRMA", "Sim");
    EXPECT_TRUE(dialogs::ask("CONFIRMA A EXCLUSÃO ?", "Exclusão", dialogs::Answer::No));
    user.answer("PRODUTO 22\n...\nSERÃO EXCLUÍDOS.\n\nCONFIRMA ?", "Não");
    QString products;
    for (int i = 1; i <= 60; ++i) products += QString("PRODUTO %1\r\n").arg(i);
    EXPECT_FALSE(dialogs::ask(products + "SERÃO EXCLUÍDOS.\r\n\r\nCONFIRMA ?"));
    user.answer("<b>", "Outra");
    EXPECT_EQ(dialogs::choose("QUAL ? <b>", "Escolha", {"&Uma", "&Outra"}), 1);
    user.inForm("TextForm", [&] {
        user.type("TXTTEXTO", "12345678");
        user.key(Qt::Key_Return);
    });
    EXPECT_EQ(dialogs::askText({"Senha", "Informe a senha", "", 6, true}), "123456");
    EXPECT_EQ(user.messages().size(), 4);
}

// The buttons of a higher one stand below the edge, where no mouse reaches them. Only its list is cut.
TEST(Dialogs, EachMessageFitsASmallScreen) {
    struct : TestUser {
        using TestUser::answer;
        int answer(QDialog& dialog) override {
            const int result = TestUser::answer(dialog);
            EXPECT_LT(dialog.height(), 620);
            return result;
        }
    } user;
    const QString prices = QString("PARAFUSO 7 (1.234,50; hoje 1.300,00), ").repeated(150);
    for (const QString& text : {prices, (prices.left(200) + "\r\n").repeated(20)}) {
        user.answer("CONFIRMA ?", "Não");
        EXPECT_FALSE(dialogs::ask(text + "\r\n\r\nCONFIRMA ?"));
    }
    user.answer("...\nCUSTARIA 50,00 A MAIS.\n\nO ADIANTAMENTO FICA.\n\nCONFIRMA ?", "Não");
    EXPECT_FALSE(dialogs::ask(prices + "\nCUSTARIA 50,00 A MAIS.\n\nO ADIANTAMENTO FICA.\n\nCONFIRMA ?"));
}

TEST(Dialogs, WhatIsTypedOnWithoutLookingIsNoAnswer) {
    struct : dialogs::User {
        int answer(QDialog& dialog) override {
            dialog.show();
            dialog.activateWindow();
            QApplication::processEvents();
            for (const auto& [letter, time] : typed) {
                QKeyEvent key(QEvent::KeyPress, letter == '|' ? Qt::Key_Return : letter.unicode(),
                              Qt::NoModifier, letter == '|' ? QString("\r") : QString(letter));
                key.setTimestamp(time);
                QKeyEvent release(QEvent::KeyRelease, key.key(), Qt::NoModifier, key.text());
                for (QKeyEvent* event : {&key, &release})
                    if (dialog.isVisible()) QApplication::sendEvent(dialog.focusWidget(), event);
                if (dialog.isVisible()) ++unanswered;
            }
            dialog.reject();
            return dialog.result();
        }
        QList<std::pair<QChar, quint64>> typed;
        int unanswered = 0;
    } user;
    dialogs::User* const before = dialogs::setUser(&user);
    const struct {
        QList<std::pair<QChar, quint64>> typed;
        int unanswered;
        bool answer;
    } cases[] = {{{{'|', 5}}, 0, true},
                 {{{'M', 5000}, {'3', 5200}, {' ', 5300}, {'|', 5400}, {'|', 6300}, {'S', 6500}, {'|', 7600}},
                  6,
                  true},
                 {{{'1', 5000}, {'N', 5100}, {'|', 5200}}, 3, false}};
    for (const auto& [typed, unanswered, answer] : cases) {
        user.typed = typed;
        user.unanswered = 0;
        EXPECT_EQ(dialogs::ask("CONFIRMA ?"), answer);
        EXPECT_EQ(user.unanswered, unanswered);
    }
    dialogs::setUser(before);
}

TEST(Dialogs, ANameWithADotGetsItsEndingToo) {
    const QTemporaryDir folder;
    files::useInstallation(folder.path());
    struct : dialogs::User {
        int answer(QDialog& dialog) override {
            dialog.findChild<QLineEdit*>("fileNameEdit")->setText(typed);
            dialog.show();
            dialog.accept();
            return dialog.result();
        }
        QString typed;
    } user;
    dialogs::User* const before = dialogs::setUser(&user);
    for (const auto& [typed, name] : {std::pair("ACME S.A", "ACME S.A.PDF"),
                                      {"ACME S.A.", "ACME S.A.PDF"},
                                      {"Vendas 12.2026", "VENDAS 12.2026.PDF"},
                                      {"LISTA.PDF", "LISTA.PDF"}}) {
        user.typed = typed;
        EXPECT_EQ(dialogs::saveFile("Gravar", "C:\\", {"Arquivo PDF (*.pdf)"}).value_or("").toUpper(),
                  QString("C:\\") + name);
    }
    dialogs::setUser(before);
}

TEST(Dialogs, ChooseFilesInStoredPaths) {
    const QTemporaryDir folder;
    files::useInstallation(folder.path());
    QFile file(files::hostPath("C:\\NOTA.XML"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    TestUser user;
    user.choosePath("C:\\NOTA.XML");
    EXPECT_EQ(dialogs::openFile("Abrir", "C:\\", {"Arquivo XML (*.xml)"}), "C:\\NOTA.XML");
    user.choosePath("C:\\NOVA.XML");
    EXPECT_EQ(dialogs::saveFile("Gravar", "C:\\NOTA.XML", {"Arquivo XML (*.xml)"}), "C:\\NOVA.XML");
    for (const auto& [filter, path] :
         {std::pair("Arquivo PDF (*.pdf)", "C:\\LISTA.PDF"), {"Todos (*)", "C:\\LISTA"}}) {
        user.choosePath("C:\\LISTA");
        EXPECT_EQ(dialogs::saveFile("Gravar", "C:\\", {filter}), path);
    }
    user.choosePath("");
    EXPECT_FALSE(dialogs::chooseFolder("Pasta", "C:\\"));
}

TEST(Dialogs, FailATestThatDidNotExpectThem) {
    EXPECT_NONFATAL_FAILURE(dialogs::message("ACESSO NEGADO."), "ACESSO NEGADO.");
    TestUser user;
    user.answer("OUTRO TEXTO");
    EXPECT_NONFATAL_FAILURE(dialogs::message("ACESSO NEGADO."), "OUTRO TEXTO");
    dialogs::message("OUTRO TEXTO");
}

namespace {

class ControlsForm : public Form {
  public:
    ControlsForm() {
        setWindowTitle("Controles");
        auto [left, right] = body().columns<2>();
        left.group("Opções").add(TREOPCOES);
        TREOPCOES.addOption("Produtos");
        TREOPCOES.addSuboption("Tabela de preços");
        TREOPCOES.addSuboption("Estoque");
        TREOPCOES.addOption("Clientes");
        TREOPCOES.expandAll();
        right.row("Data", TXTDATA);
        right.group("Parcelas").add(GRDPARCELAS);
        right.add(LBXPARCELAS);
        LBXPARCELAS.setLines({"Parcela  Vencimento       Valor", "      1  10/01/2027    1.250,00",
                              "     12  10/12/2027      980,15"});
        GRDPARCELAS.setMostRows(2);
    }
    CONTROL(OptionTree, TREOPCOES);
    CONTROL(MaskedEdit, TXTDATA, "!99/99/9999;1; ");
    CONTROL(TextGrid, GRDPARCELAS, {{"No.", 40, 0, false}, {"Vencimento", 100, 10}, {"Valor", 90, 12}}, 4);
    CONTROL(ListBox, LBXPARCELAS, 40, 5);
};

}  // namespace

TEST(Controls, TextGridTakesWhatIsTypedCellByCell) {
    TestUser user;
    ControlsForm form;
    user.inForm("ControlsForm", [&] {
        user.focus("GRDPARCELAS");
        for (const char* text : {"10/01/2027", "1250", "10/02/2027", "12345678901234"}) {
            if (form.GRDPARCELAS.currentColumn() == 0) user.key(Qt::Key_Tab);
            user.typeHere(text);
            user.key(Qt::Key_Return);
        }
        EXPECT_EQ(form.GRDPARCELAS.rows(),
                  QList<QStringList>({{"", "10/01/2027", "1250"}, {"", "10/02/2027", "123456789012"}}));
        EXPECT_EQ(user.focused(), "LBXPARCELAS");
        form.TREOPCOES.setCurrent(2);
        EXPECT_EQ(form.TREOPCOES.current(), 2);
        EXPECT_TRUE(form.TREOPCOES.hasSuboptions(0));
        user.picture("controls");
        user.press("BTNCANCELA");
    });
    form.exec();
}
