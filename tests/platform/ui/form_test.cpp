#include "platform/ui/form.h"

#include <QApplication>
#include <QScrollBar>
#include <QTabBar>
#include <QTest>
#include <QTextDocumentFragment>
#include <QToolTip>
#include <random>

#include "platform/ui/line_grid.h"
#include "support/ui/test_user.h"

namespace {

// Two tabs, checks and a look-up: what every form of the suite is made of.
class CustomerForm : public Form {
  public:
    CustomerForm() {
        setWindowTitle("Clientes");
        auto general = body().tab("&Geral");
        general.row("Código", TXTCODE, LBLNAME);
        general.row("Cidade", TXTCITY, "Estado", TXTSTATE);
        auto other = body().tab("&Outros");
        other.add(RADKIND);
        other.row("Data", TXTDATE);
        setMandatory(TXTCODE);
        whenLeft(TXTCODE, [this] {
            ++checks;
            if (TXTCODE.text() == "99") dialogs::message("CLIENTE EM ATRASO.");
            if (TXTCODE.text() != "13") return true;
            dialogs::message("CÓDIGO NÃO CADASTRADO.");
            return false;
        });
        whenLeft(TXTSTATE, [this] {
            if (TXTSTATE.text() != "XX") return true;
            dialogs::message("ESTADO INEXISTENTE.");
            return false;
        });
        lookUp(TXTCODE, [this] { TXTCODE.setText("77"); });
    }
    CONTROL(MaskedEdit, TXTDATE, "!99/99/9999;1; ");
    CONTROL(RadioGroup, RADKIND, "Tipo", {"Pessoa", "Empresa"});
    CONTROL(LineEdit, TXTCODE, 6);
    CONTROL(QLabel, LBLNAME);
    CONTROL(LineEdit, TXTSTATE, 2);
    CONTROL(LineEdit, TXTCITY, 25);
    int checks = 0, saved = 0;

  protected:
    bool confirm() override {
        if (TXTCITY.text().isEmpty()) {
            dialogs::message("INFORME A CIDADE.");
            showField(TXTCITY);
            return false;
        }
        ++saved;
        return true;
    }
};

}  // namespace

TEST(Form, EnterWalksThroughAllTabsToOk) {
    TestUser user;
    CustomerForm form;
    user.inForm("CustomerForm", [&] {
        QStringList visited{user.focused()};
        for (int i = 0; i < 5; ++i) {
            user.key(Qt::Key_Return);
            visited << user.focused();
        }
        EXPECT_EQ(visited, QStringList({"TXTCODE", "TXTCITY", "TXTSTATE", "RADKIND", "TXTDATE", "BTNOK"}));
        user.key(Qt::Key_Escape);
    });
    EXPECT_EQ(form.exec(), QDialog::Rejected);
}

TEST(Form, EnterThatIsHeldTooLongConfirmsNothing) {
    TestUser user;
    CustomerForm form;
    user.inForm("CustomerForm", [&] {
        user.type("TXTCITY", "SANTOS");
        QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, "\r", true);
        for (int i = 0; i < 20; ++i) QApplication::sendEvent(QApplication::focusWidget(), &held);
        EXPECT_EQ(user.focused(), "BTNOK");
        user.key(Qt::Key_Return);
    });
    EXPECT_EQ(form.exec(), QDialog::Accepted);
    EXPECT_EQ(form.saved, 1);
}

TEST(Form, EscAsksBeforeAChoiceIsLost) {
    struct ChoiceForm : Form {
        ChoiceForm() {
            auto page = body();
            page.row("Código", TXTCODE, "Meio", CMBMEANS, CHKEXEMPT);
            page.add(RADKIND);
            lookUp(TXTCODE, [this] { TXTCODE.setText("77"); });
            RADKIND.setIndex(0);
        }
        CONTROL(LineEdit, TXTCODE, 6);
        CONTROL(ChoiceBox, CMBMEANS, {"Dinheiro", "Boleto"});
        CONTROL(QCheckBox, CHKEXEMPT, "Isento");
        CONTROL(RadioGroup, RADKIND, "Tipo", {"Pessoa", "Empresa"});
    };
    TestUser user;
    for (const auto& [field, key] : {std::pair{"TXTCODE", Qt::Key_F8},
                                     {"CMBMEANS", Qt::Key_Down},
                                     {"CHKEXEMPT", Qt::Key_Space},
                                     {"Pessoa", Qt::Key_Down}}) {
        SCOPED_TRACE(field);
        ChoiceForm form;
        user.inForm("ChoiceForm", [&] {
            user.focus(field);
            user.key(key);
            user.answer("Deseja abandonar o que foi digitado ?", "Sim");
            user.key(Qt::Key_Escape);
        });
        form.exec();
    }
}

TEST(Form, TheCrossAsksBeforeWhatWasTypedIsLost) {
    TestUser user;
    CustomerForm form;
    user.inForm("CustomerForm", [&] {
        user.type("TXTCITY", "SANTOS");
        user.answer("Deseja abandonar o que foi digitado ?", "Não");
        EXPECT_FALSE(form.close());
        EXPECT_EQ(user.text("TXTCITY"), "SANTOS");
        user.answer("Deseja abandonar o que foi digitado ?", "Sim");
        EXPECT_TRUE(form.close());
    });
    EXPECT_EQ(form.exec(), QDialog::Rejected);
}

TEST(Form, AChoiceWithTheCursorIsMarked) {
    TestUser user;
    CustomerForm form;
    const auto leaveChoice = [&] {
        const QImage marked = form.RADKIND.grab().toImage();
        user.key(Qt::Key_Return);
        EXPECT_TRUE(form.RADKIND.grab().toImage() != marked);
        user.key(Qt::Key_Escape);
    };
    user.inForm("CustomerForm", [&] {
        user.focus("TXTSTATE");
        user.key(Qt::Key_Return);
        leaveChoice();
    });
    form.exec();
    user.inForm("CustomerForm", leaveChoice);
    form.showTab(1);
    form.exec();
}

TEST(Form, EnterInAnEmptyLastLineOfATextLeadsOn) {
    struct TextForm : Form {
        TextForm() {
            body().add(MEMTEXT);
            body().row("Data", TXTDATE);
        }
        CONTROL(MemoEdit, MEMTEXT, 4);
        CONTROL(LineEdit, TXTDATE, 10);
    } form;
    form.setObjectName("text");
    TestUser user;
    user.inForm("text", [&] {
        for (const char* line : {"NÃO LIGA", "FAZ BARULHO"}) {
            user.typeHere(line);
            user.key(Qt::Key_Return);
        }
        EXPECT_EQ(user.focused(), "MEMTEXT");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "TXTDATE");
        EXPECT_EQ(form.MEMTEXT.text(), "NÃO LIGA\nFAZ BARULHO");
        user.press("BTNCANCELA");
    });
    form.exec();
}

TEST(Form, TheKeyboardGoesOnFromAChoiceThatWasChanged) {
    TestUser user;
    for (const int key : {Qt::Key_Return, Qt::Key_Tab}) {
        CustomerForm form;
        form.RADKIND.setIndex(1);
        user.inForm("CustomerForm", [&] {
            user.key(Qt::Key_Tab, Qt::ControlModifier);
            EXPECT_EQ(form.focusWidget()->property("text").toString(), "Empresa");
            user.key(Qt::Key_Up);
            EXPECT_EQ(form.RADKIND.index(), 0);
            user.key(key);
            EXPECT_EQ(user.focused(), "TXTDATE");
            user.press("BTNCANCELA");
        });
        form.exec();
    }
}

TEST(Form, AlignsItsFieldsWithoutSqueezingThemAndKeepsItsSize) {
    TestUser user;
    struct : Form {
        using Form::body;
    } form;
    LineEdit &wide = *new LineEdit(2), &code = *new LineEdit(5), &first = *new LineEdit(5);
    form.body().row("Informe qualquer Cep do Município", wide);
    form.body().group("Códigos").row("Código", code, "IBGE", *new LineEdit(7), "SIAFI", *new LineEdit(7));
    form.body().headings("", "Inicial", "Final");
    form.body().cells("Data", first, *new LineEdit(5));
    form.setObjectName("Aligned");
    QList<QSize> sizes;
    for (int opening = 0; opening < 2; ++opening) {
        user.inForm("Aligned", [&] {
            EXPECT_EQ(code.width(), code.sizeHint().width());
            EXPECT_EQ(code.mapTo(&form, QPoint()).x(), wide.mapTo(&form, QPoint()).x());
            EXPECT_EQ(first.mapTo(&form, QPoint()).x(), wide.mapTo(&form, QPoint()).x());
            sizes << form.size();
            user.press("BTNCANCELA");
        });
        form.exec();
    }
    EXPECT_EQ(sizes.value(0), sizes.value(1));
}

TEST(Form, FieldsOfOneKindEndBelowEachOther) {
    TestUser user;
    struct : Form {
        using Form::body;
    } form;
    LineEdit &state = *new LineEdit(2), &code = *new LineEdit(8), &phone = *new LineEdit(15);
    LineEdit &district = *new LineEdit(20), &fax = *new LineEdit(15);
    auto [left, right] = form.body().columns<2>();
    left.row("Estado", state);
    left.row("Cep", code, "Nome do bairro", district);
    left.row("Telefone", phone, "Fax", fax);
    right.row("Dia", *new LineEdit(2));
    form.setObjectName("Even");
    user.inForm("Even", [&] {
        EXPECT_EQ(code.width(), phone.sizeHint().width());
        EXPECT_EQ(state.width(), state.sizeHint().width());
        EXPECT_EQ(district.width(), district.sizeHint().width()) << "the other column has squeezed it";
        EXPECT_EQ(fax.x(), district.x());
        user.press("BTNCANCELA");
    });
    form.exec();
}

TEST(Form, TheCursorIsSeenWhereThePageIsLargerThanTheScreen) {
    TestUser user;
    CustomerForm form;
    form.resize(380, 220);
    user.inForm("CustomerForm", [&] {
        for (const char* name : {"TXTCODE", "TXTCITY", "TXTSTATE", "RADKIND", "TXTDATE"}) {
            EXPECT_EQ(user.focused(), name);
            const QWidget& field = *form.focusWidget();
            EXPECT_EQ(field.visibleRegion().boundingRect().right(), field.rect().right()) << name;
            user.key(Qt::Key_Return);
        }
        user.press("BTNCANCELA");
    });
    form.exec();
}

TEST(Form, ANameWithoutRoomStandsWholeInAToolTip) {
    TestUser user;
    CustomerForm form;
    const auto tipOver = [&](const QString& name) {
        form.LBLNAME.setText(name);
        QHelpEvent rest(QEvent::ToolTip, {1, 1}, form.LBLNAME.mapToGlobal(QPoint(1, 1)));
        QApplication::sendEvent(&form.LBLNAME, &rest);
        return QTextDocumentFragment::fromHtml(QToolTip::text()).toPlainText().simplified();
    };
    user.inForm("CustomerForm", [&] {
        const QString name = "<b>" + QString(120, 'W');
        EXPECT_EQ(tipOver("ANA"), "");
        EXPECT_EQ(tipOver(name), name);
        QToolTip::hideText();
        user.picture("elided");
        user.press("BTNCANCELA");
    });
    form.exec();
}

TEST(Form, LettersPressOneThingOnly) {
    TestUser user;
    CustomerForm form;
    user.inForm("CustomerForm", [&] {
        EXPECT_EQ(form.BTNOK.text() + form.tabs()->tabText(0) + form.tabs()->tabText(1), "&OK&GeralO&utros");
        user.key(Qt::Key_Q, Qt::AltModifier);
        EXPECT_EQ(form.TXTCODE.text(), "");
        user.key(Qt::Key_U, Qt::AltModifier);
        EXPECT_EQ(form.tabs()->currentIndex(), 1);
        user.key(Qt::Key_Escape);
    });
    form.exec();
}

TEST(Form, ChecksAFieldThatIsLeftButNotOnTheWayOut) {
    TestUser user;
    CustomerForm form;
    user.inForm("CustomerForm", [&] {
        user.type("TXTCODE", "13");
        user.answer("CÓDIGO NÃO CADASTRADO.");
        user.key(Qt::Key_Tab);
        EXPECT_EQ(user.focused(), "TXTCODE");
        user.answer("CÓDIGO NÃO CADASTRADO.");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTCODE");
        user.press("BTNCANCELA");
    });
    EXPECT_EQ(form.exec(), QDialog::Rejected);
    EXPECT_EQ(form.checks, 2);
    EXPECT_EQ(form.saved, 0);
}

TEST(Form, AWarningOnTheWayToOkDoesNotSwallowTheClick) {
    TestUser user;
    CustomerForm form;
    user.inForm("CustomerForm", [&] {
        user.type("TXTCITY", "SÃO PAULO");
        user.type("TXTCODE", "99");
        user.answer("CLIENTE EM ATRASO.");
        user.press("BTNOK");
    });
    EXPECT_EQ(form.exec(), QDialog::Accepted);
}

TEST(Form, FromAButtonTheCursorGoesAlongToTheChosenTab) {
    TestUser user;
    CustomerForm form;
    user.inForm("CustomerForm", [&] {
        form.BTNOK.setFocus();
        user.key(Qt::Key_U, Qt::AltModifier);
        EXPECT_EQ(user.focused(), "RADKIND");
        form.BTNOK.setFocus();
        auto* bar = form.findChild<QTabBar*>();
        QTest::mouseClick(bar, Qt::LeftButton, {}, bar->tabRect(0).center());
        EXPECT_EQ(user.focused(), "TXTCODE");
        user.key(Qt::Key_Escape);
    });
    form.exec();
}

TEST(Form, AWrongFieldKeepsItsPageAndSaysSoOnce) {
    TestUser user;
    CustomerForm form;
    user.inForm("CustomerForm", [&] {
        user.type("TXTCODE", "13");
        for (const auto& [key, held] :
             {std::pair(Qt::Key_Tab, Qt::ControlModifier), std::pair(Qt::Key_U, Qt::AltModifier)}) {
            user.answer("CÓDIGO NÃO CADASTRADO.");
            user.key(key, held);
            EXPECT_EQ(user.focused(), "TXTCODE");
            EXPECT_EQ(form.tabs()->currentIndex(), 0);
            EXPECT_FALSE(form.TXTDATE.isVisible());
        }
        user.press("BTNCANCELA");
    });
    form.exec();
    EXPECT_EQ(form.checks, 2);
}

TEST(Form, EnterInAWrongLastFieldOfAPageStaysInItAndSaysSoOnce) {
    TestUser user;
    CustomerForm form;
    user.inForm("CustomerForm", [&] {
        user.type("TXTSTATE", "XX");
        user.answer("ESTADO INEXISTENTE.");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "TXTSTATE");
        EXPECT_EQ(form.tabs()->currentIndex(), 0);
        user.type("TXTSTATE", "SP");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "RADKIND");
        user.press("BTNCANCELA");
    });
    form.exec();
}

TEST(Form, OkStaysOpenUntilEverythingIsRight) {
    TestUser user;
    CustomerForm form;
    user.inForm("CustomerForm", [&] {
        user.key(Qt::Key_F8);
        EXPECT_EQ(user.text("TXTCODE"), "77");
        user.key(Qt::Key_Tab, Qt::ControlModifier);
        EXPECT_EQ(user.focused(), "RADKIND");
        user.key(Qt::Key_Tab, Qt::ControlModifier);
        EXPECT_EQ(user.focused(), "TXTCODE");
        user.showTab("Outros");
        user.type("TXTDATE", "1/2/2026");
        user.answer("INFORME A CIDADE.");
        user.press("OK");
        EXPECT_EQ(user.focused(), "TXTCITY");
        user.type("TXTCITY", "SÃO PAULO");
        user.press("BTNOK");
    });
    EXPECT_EQ(form.exec(), QDialog::Accepted);
    EXPECT_EQ(form.TXTDATE.text(), " 1/ 2/2026");
    EXPECT_EQ(form.TXTCITY.text(), "SÃO PAULO");
    EXPECT_EQ(form.saved, 1);
}

// The check of a field decides which of those behind it can be typed into.
TEST(Form, TheNextFieldIsTheOneThatTheCheckHasOpened) {
    struct ProductForm : Form {
        ProductForm() {
            body().row("Data", TXTDATE);
            body().row("Baixa", CHKPARTS);
            body().row("Produto", TXTCODE);
            body().row("Depósito", TXTPLACE, "Lote", TXTLOT);
            body().row("Quantidade", TXTAMOUNT);
            whenLeft(TXTCODE, [this] {
                const bool hasParts = TXTCODE.text() == "BOLO";
                CHKPARTS.setVisible(hasParts);
                TXTPLACE.setVisible(hasParts);
                TXTLOT.setEnabled(!hasParts);
            });
            CHKPARTS.hide();
            TXTPLACE.hide();
        }
        CONTROL(LineEdit, TXTDATE, 8);
        CONTROL(QCheckBox, CHKPARTS, "Componentes");
        CONTROL(LineEdit, TXTCODE, 8);
        CONTROL(LineEdit, TXTPLACE, 8);
        CONTROL(LineEdit, TXTLOT, 8);
        CONTROL(LineEdit, TXTAMOUNT, 8);
    };
    const struct {
        const char* code;
        int key;
        QStringList visited;
    } cases[] = {{"BOLO", Qt::Key_Return, {"TXTPLACE", "TXTAMOUNT"}},
                 {"BOLO", Qt::Key_Tab, {"TXTPLACE", "TXTAMOUNT"}},
                 {"BOLO", Qt::Key_Backtab, {"CHKPARTS", "TXTDATE"}},
                 {"PÃO", Qt::Key_Return, {"TXTLOT", "TXTAMOUNT"}},
                 {"PÃO", Qt::Key_Backtab, {"TXTDATE"}}};
    TestUser user;
    for (const auto& [code, key, visited] : cases) {
        ProductForm form;
        form.setObjectName("Product");
        user.inForm("Product", [&] {
            user.type("TXTCODE", code);
            for (const QString& next : visited) {
                user.key(key);
                EXPECT_EQ(user.focused(), next) << code << " " << key;
            }
            user.press("BTNCANCELA");
        });
        form.exec();
    }
}

// Enter on a line opens it, and does not lead on from the field that this has brought the cursor to.
TEST(Form, EnterOnALineOpensItOrLeadsOn) {
    struct ListForm : Form {
        ListForm() {
            GRDLINES.setColumns({{"Linha", 90, [](int) { return GridCell{"A"}; }}});
            GRDLINES.showLines(2);
            LBXLINES.setLines({"A", "B"});
            body().add(GRDLINES);
            body().add(LBXLINES);
            body().row("Reais", TXTFIRST, "Moeda", TXTSECOND);
        }
        CONTROL(LineGrid, GRDLINES, 3);
        CONTROL(ListBox, LBXLINES, 10, 3);
        CONTROL(LineEdit, TXTFIRST, 8);
        CONTROL(LineEdit, TXTSECOND, 8);
    } form;
    form.setObjectName("Lists");
    TestUser user;
    user.inForm("Lists", [&] {
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "LBXLINES");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "TXTFIRST");
        const auto open = [&] { form.showField(form.TXTFIRST); };
        QObject::connect(&form.GRDLINES, &LineGrid::itemActivated, &form, open);
        QObject::connect(&form.LBXLINES, &ListBox::itemActivated, &form, open);
        for (const char* list : {"GRDLINES", "LBXLINES"}) {
            user.focus(list);
            user.key(Qt::Key_Return);
            EXPECT_EQ(user.focused(), "TXTFIRST") << list;
        }
        user.press("BTNCANCELA");
    });
    form.exec();
}

TEST(Form, FitsTheScreenHoweverWideItWantsToBe) {
    TestUser user;
    CustomerForm form;
    form.setMinimumWidth(5000);
    user.inForm("CustomerForm", [&] {
        EXPECT_LE(form.width(), form.screen()->availableGeometry().width());
        user.press("BTNCANCELA");
    });
    form.exec();
}

TEST(Form, APageThatIsOnlyTooWideIsAsHighAsItNeeds) {
    TestUser user;
    struct : Form {
        using Form::body;
    } form;
    Panel page = form.body().tab("Valores");
    page.row(*new LineEdit(60), *new LineEdit(60), *new LineEdit(60), *new LineEdit(60));
    for (int row = 0; row < 5; ++row) page.row("Valor", *new LineEdit(10));
    form.setObjectName("Wide");
    user.inForm("Wide", [&] {
        const auto* scroller = dynamic_cast<QScrollArea*>(form.tabs()->widget(0));
        EXPECT_GT(scroller->horizontalScrollBar()->maximum(), 0);
        EXPECT_EQ(scroller->verticalScrollBar()->maximum(), 0);
        user.press("BTNCANCELA");
    });
    form.exec();
}

// On a small screen the name would otherwise be read from its middle on.
TEST(Form, ALongTextShowsItsBeginning) {
    TestUser user;
    CustomerForm form;
    form.TXTCITY.setText("SÃO JOSÉ DO VALE DO RIO PRETO");
    user.inForm("CustomerForm", [&] {
        EXPECT_EQ(form.TXTCITY.cursorPosition(), 0);
        user.key(Qt::Key_Return);
        EXPECT_EQ(form.TXTCITY.selectedText(), form.TXTCITY.text());
        EXPECT_EQ(form.TXTCITY.cursorPosition(), 0);
        user.typeHere("ITU");
        EXPECT_EQ(form.TXTCITY.text(), "ITU");
        EXPECT_EQ(form.TXTCITY.cursorPosition(), 3);
        user.press("BTNCANCELA");
    });
    form.exec();
}

// A click that was still on its way would open its window inside a run that the first one has begun.
TEST(Form, AButtonsKeyPressesItAtOnce) {
    TestUser user;
    struct : Form {
        using Form::actions;
        CONTROL(Button, BTNRODA, "&Roda");
    } form;
    int runs = 0;
    form.actions(form.BTNRODA);
    QObject::connect(&form.BTNRODA, &QPushButton::clicked, [&] { ++runs; });
    form.setObjectName("Runs");
    user.inForm("Runs", [&] {
        QTest::keyClick(QApplication::activeWindow(), Qt::Key_R, Qt::AltModifier);
        EXPECT_EQ(runs, 1);
        user.press("BTNCANCELA");
    });
    form.exec();
}

// By whatever way a wrong field is left, that is said once, and the cursor is back in it. Whoever has only been
// elsewhere has not left it.
TEST(Form, AWrongFieldSpeaksOnceEachTimeThatItIsLeft) {
    struct StrictEdit : LineEdit, CheckedField {
        int refusals = 0;
        bool leave() override { return text() != "31/02" || (++refusals, false); }
    };
    struct LeavingForm : Form {
        LeavingForm() {
            auto first = body().tab("&Geral");
            first.row("Nome", TXTNAME, "Código", TXTCODE, "Data", TXTDATE, "Cidade", TXTCITY);
            body().tab("&Outros").row("Notas", TXTNOTES);
            actions(BTNLIST);
            whenLeft(TXTCODE, [this] {
                if (TXTCODE.text() != "13") return true;
                dialogs::message("CÓDIGO NÃO CADASTRADO.");
                return false;
            });
            for (QWidget* field : {static_cast<QWidget*>(&TXTCODE), static_cast<QWidget*>(&TXTDATE)})
                lookUp(*field, [] {
                    Form list;
                    list.setObjectName("List");
                    list.exec();
                });
        }
        CONTROL(LineEdit, TXTNAME, 8);
        CONTROL(LineEdit, TXTCODE, 8);
        CONTROL(StrictEdit, TXTDATE);
        CONTROL(LineEdit, TXTCITY, 8);
        CONTROL(LineEdit, TXTNOTES, 8);
        CONTROL(Button, BTNLIST, "&Lista");
    } form;

    TestUser user;
    QWidget otherProgram;
    const auto click = [&](QWidget& target, QPoint place = {5, 5}) {
        QTest::mouseClick(form.windowHandle(), Qt::LeftButton, {}, target.mapTo(&form, place));
        QApplication::processEvents();
    };
    const auto doubleClick = [&](QWidget& target, QPoint place = {5, 5}) {
        if (form.TXTCODE.text().isEmpty())
            return QTest::mouseDClick(form.windowHandle(), Qt::LeftButton, {}, target.mapTo(&form, place));
        // Its second half meets the message that is open by then.
        QMetaObject::invokeMethod(
            &form, [&, place] { click(target, place); }, Qt::QueuedConnection);
        click(target, place);
    };
    QWidget* wrong = nullptr;
    const auto secondTab = [&] { return form.findChild<QTabBar*>()->tabRect(1).center(); };
    struct Way {
        const char* name;
        bool leaves;
        std::function<void()> go;
    };
    const std::vector<Way> ways{
        {"Tab", true, [&] { user.key(Qt::Key_Tab); }},
        {"Backtab", true, [&] { user.key(Qt::Key_Backtab); }},
        {"Enter", true, [&] { user.key(Qt::Key_Return); }},
        {"next page", true, [&] { user.key(Qt::Key_Tab, Qt::ControlModifier); }},
        {"letter of a page", true, [&] { user.key(Qt::Key_U, Qt::AltModifier); }},
        {"letter of a button", true, [&] { user.key(Qt::Key_L, Qt::AltModifier); }},
        {"letter of OK", true, [&] { user.key(Qt::Key_O, Qt::AltModifier); }},
        {"click", true, [&] { click(form.TXTCITY); }},
        {"double click", true, [&] { doubleClick(form.TXTNAME); }},
        {"click on a page", true, [&] { click(*form.findChild<QTabBar*>(), secondTab()); }},
        {"double click on a page", true, [&] { doubleClick(*form.findChild<QTabBar*>(), secondTab()); }},
        {"button", true, [&] { click(form.BTNLIST); }},
        {"double click on OK", true, [&] { doubleClick(form.BTNOK); }},
        {"click in itself", false, [&] { doubleClick(*wrong); }},
        {"F8 and back", false,
         [&] {
             user.inForm("List", [&] { user.key(Qt::Key_Escape); });
             user.key(Qt::Key_F8);
         }},
        {"another program and back", false,
         [&] {
             otherProgram.show();
             otherProgram.activateWindow();
             QApplication::processEvents();
             form.activateWindow();
             QApplication::processEvents();
         }},
        {"Cancel and back", false,
         [&] {
             const auto place = [&](QWidget& control) { return control.mapTo(&form, QPoint(5, 5)); };
             QTest::mousePress(form.windowHandle(), Qt::LeftButton, {}, place(form.BTNCANCELA));
             QTest::mouseRelease(form.windowHandle(), Qt::LeftButton, {}, place(form.TXTCITY));
             click(*wrong);
             click(*wrong);
         }},
    };
    int pressed = 0;
    QObject::connect(&form.BTNLIST, &QPushButton::clicked, [&] { ++pressed; });
    user.inForm("LeavingForm", [&] {
        std::mt19937 chance(7);
        for (int round = 0; round < 300; ++round) {
            const Way& way = ways[chance() % ways.size()];
            const bool isCode = chance() % 2;
            SCOPED_TRACE(QString("%1 %2 %3").arg(round).arg(way.name).arg(isCode).toStdString());
            form.TXTCODE.setText(isCode ? "13" : "");
            form.TXTDATE.setText(isCode ? "" : "31/02");
            wrong = isCode ? static_cast<QWidget*>(&form.TXTCODE) : &form.TXTDATE;
            wrong->setFocus();
            const qsizetype messages = user.messages().size();
            form.TXTDATE.refusals = 0;
            if (way.leaves && isCode) user.answer("CÓDIGO NÃO CADASTRADO.");
            way.go();
            ASSERT_EQ(user.messages().size() - messages + form.TXTDATE.refusals, way.leaves);
            ASSERT_EQ(form.focusWidget(), wrong);
            ASSERT_EQ(form.tabs()->currentIndex(), 0);
        }
        user.press("BTNCANCELA");
    });
    form.exec();
    EXPECT_EQ(pressed, 0);
}
