// Nothing that is typed or pasted gets lost without a word.
#include <QClipboard>
#include <QInputMethodEvent>
#include <QMenu>
#include <QToolTip>

#include "framework/ui/input_controls.h"
#include "platform/ui/form.h"
#include "platform/ui/text_grid.h"
#include "support/ui/test_user.h"

namespace {

class TypingForm : public Form {
  public:
    TypingForm() {
        TXTCNPJ.dropMarks();
        body().row("Nome", TXTNOME, "Número", TXTNUMERO);
        body().row("Chave", TXTCHAVE, "CNPJ", TXTCNPJ);
        body().row("Valor", TXTVALOR, "Quantidade", TXTQTDE);
        body().row("Data", TXTDATA, "Cep", TXTCEP, "Barras", TXTBARRAS);
        body().add(MEMTEXTO);
        body().add(GRDTEXTOS);
        GRDTEXTOS.setMostRows(2);
    }
    CONTROL(LineEdit, TXTNOME, 10);
    CONTROL(LineEdit, TXTNUMERO, 5);
    CONTROL(LineEdit, TXTCHAVE, 44);
    CONTROL(LineEdit, TXTCNPJ, 14);
    CONTROL(TZNGETFLOAT, TXTVALOR, 6, 2);
    CONTROL(TZNGETINTEGER, TXTQTDE, 6);
    CONTROL(TZNGETDATA, TXTDATA);
    CONTROL(MaskedEdit, TXTCEP, "99999-999;1; ");
    CONTROL(MaskedEdit, TXTBARRAS, "9999999999999;1; ");
    CONTROL(MemoEdit, MEMTEXTO, 3, 12);
    CONTROL(TextGrid, GRDTEXTOS, {{"Texto", 200, 8}}, 2);
};

class TypedText : public testing::Test {
  protected:
    // Works in an open form that is cancelled afterwards.
    void inForm(const std::function<void()>& work) {
        user.inForm("TypingForm", [&] {
            work();
            user.press("BTNCANCELA");
        });
        form.exec();
    }
    void paste(const QString& control, const QString& text) {
        user.type(control, "");
        QApplication::clipboard()->setText(text);
        user.key(Qt::Key_V, Qt::ControlModifier);
    }
    static QString hint() { return QToolTip::isVisible() ? QToolTip::text() : QString(); }

    TestUser user;
    TypingForm form;
};

TEST_F(TypedText, ALetterThatHasNoRoomIsToldBesideTheField) {
    struct Case {
        const char *control, *typed, *shown, *hint;
    };
    const Case cases[] = {
        {"TXTNOME", "ACENTUAÇÃO", "ACENTUAÇÃO", ""},
        {"TXTNOME", "ABCDEFGHIJK", "ABCDEFGHIJ", "10 caracteres"},
        {"TXTNOME", "ABC😀", "ABC", "não pode ser gravado. 😀"},
        {"TXTNOME", "D’ÁVILA –", "D'ÁVILA -", ""},
        {"TXTCNPJ", "12.345.678/0001-95", "12345678000195", ""},
        {"TXTCNPJ", "ab.1c3.45d/0001-77", "AB1C345D000177", ""},
        {"TXTCNPJ", "isento", "isento", ""},
        {"TXTCNPJ", "123456780001951", "12345678000195", "14 caracteres"},
        {"TXTVALOR", "1234567", "123456", "6 algarismos e 2 decimais"},
        {"TXTVALOR", "12x", "12", "6 algarismos"},
        {"TXTQTDE", "1.234", "1.234", ""},
        {"TXTDATA", "31/12/2026", "31/12/2026", ""},
        {"TXTDATA", "31/12/20267", "31/12/2026", "99/99/9999"},
        {"MEMTEXTO", "DOZE LETRAS!?", "DOZE LETRAS!", "12 caracteres"},
        {"MEMTEXTO", "ж", "", "não pode ser gravado. ж"},
    };
    inForm([&] {
        for (const Case& c : cases) {
            SCOPED_TRACE(c.typed);
            user.focus("TXTCHAVE");  // takes the last hint away
            user.type(c.control, c.typed);
            EXPECT_EQ(user.text(c.control).toStdString(), c.shown);
            const std::string told = hint().toStdString();
            EXPECT_NE(told.find(c.hint), std::string::npos) << told;
            EXPECT_EQ(told.empty(), !*c.hint) << told;
        }
        user.focus("GRDTEXTOS");
        user.typeHere("123456789");
        EXPECT_EQ(form.GRDTEXTOS.text(0, 0), "12345678");
        EXPECT_TRUE(hint().contains("8 caracteres"));
        user.picture("typed_text");
    });
}

TEST_F(TypedText, WhatIsPastedArrivesWholeInTheFormOfItsField) {
    struct Case {
        const char *control, *pasted, *shown;
    };
    const Case cases[] = {
        {"TXTNOME", "  ANA\r\n", "ANA"},
        {"TXTNOME", "ANA\nLIMA", "ANA LIMA"},
        {"TXTCNPJ", "12.345.678/0001-95\n", "12345678000195"},
        {"TXTCHAVE", "3526 1212 3456 7800 0195 5500 1000 0012 3410 0012 3456\n",
         "35261212345678000195550010000012341000123456"},
        {"TXTDATA", " 31/1/2026", "31/1 /2026"},
        {"TXTVALOR", "R$ 1.234,56\n", "1234,56"},
        {"TXTVALOR", "1.234,5000", "1234,5"},
        {"TXTQTDE", "1.234,00", "1234"},
        {"TXTDATA", "\n24.12.2026 ", "24/12/2026"},
        {"TXTDATA", "1/2/2026", "1 /2 /2026"},
        {"TXTCEP", "04.567-000", "04567-000"},
        {"TXTBARRAS", "7 891234 567895", "7891234567895"},
        {"MEMTEXTO", "UM\nDOIS", "UM\nDOIS"},
    };
    inForm([&] {
        for (const Case& c : cases) {
            paste(c.control, c.pasted);
            EXPECT_EQ(user.text(c.control).remove('.').toStdString(), c.shown) << c.pasted;
        }
        EXPECT_EQ(form.TXTVALOR.ASFLOAT(), 1234.5);
        EXPECT_EQ(form.TXTQTDE.ASINTEGER(), 1234);
        EXPECT_EQ(form.TXTDATA.ASDATETIME(), QDate(2026, 2, 1));
    });
}

TEST_F(TypedText, WhatHasNoRoomOfAPasteIsTold) {
    struct Case {
        const char *control, *pasted, *shown, *told;
    };
    const Case cases[] = {
        {"TXTNOME", "PANIFICADORA", "PANIFICADO", "DE FORA:\nRA"},
        {"TXTNOME", "PÃO 😀 QUENTE BOM", "PÃO  QUENT", "DE FORA:\nE BOM"},
        {"TXTNOME", "OI 😀", "OI ", "NÃO PODEM SER GRAVADOS E FICARAM DE FORA:\n😀"},
        {"TXTNUMERO", "12 - 14", "12 - ", "DE FORA:\n14"},
        {"TXTCNPJ", "12.345.678/0001-95 SP", "12345678000195", "DE FORA:\nSP"},
        {"TXTVALOR", "1.234.567,00", "", "DE FORA:\n1.234.567,00"},
        {"TXTVALOR", "(12,00)", "", "DE FORA:\n(12,00)"},
        {"TXTVALOR", "1,234", "", "DE FORA:\n1,234"},
        {"TXTQTDE", "2,5", "", "DE FORA:\n2,5"},
        {"TXTDATA", "24/12/2026 10:35", "24/12/2026", "DE FORA:\n1035"},
        {"MEMTEXTO", "DOZE LETRAS! E MAIS", "DOZE LETRAS!", "DE FORA:\n E MAIS"},
    };
    inForm([&] {
        for (const Case& c : cases) {
            user.answer(c.told);
            paste(c.control, c.pasted);
            EXPECT_EQ(user.text(c.control).toStdString(), c.shown) << c.pasted;
        }
    });
}

// With every number of decimals, typed and pasted. A text that may mean two numbers is refused.
TEST_F(TypedText, ANumberIsTheOneThatWasMeant) {
    struct Case {
        const char* text;
        double inTwo, inFour;  // decimals; kRefused: nothing is taken; kUnclear: not until it is clear
        int whole;
    };
    constexpr int kRefused = -1, kUnclear = -2;
    const Case cases[] = {
        {"1500", 1500, 1500, 1500},
        {"1.500", 1500, kUnclear, 1500},
        {"1.500,00", 1500, 1500, 1500},
        {"1.234.500", 1234500, 1234500, 1234500},
        {"1,5", 1.5, 1.5, kRefused},
        {"12.5", 12.5, 12.5, kRefused},
        {"12.00", 12, 12, kRefused},
        {"0.500", 0.5, 0.5, 500},
        {"-150,00", -150, -150, kRefused},
        {"1.500.00", kRefused, kRefused, kRefused},
        {"12.34,50", kRefused, kRefused, kRefused},
    };
    const Case pastedOnly[] = {
        {"R$ 1.500,00", 1500, 1500, 1500},           {"R$ 1.500", 1500, 1500, 1500},
        {"-R$ 12,50", -12.5, -12.5, kRefused},       {"1 500,00", 1500, 1500, 1500},
        {"1\u00A0234,50", 1234.5, 1234.5, kRefused}, {"12 14", kRefused, kRefused, kRefused},
        {"000.123", kRefused, 0.123, 123},
    };
    struct NumberForm : Form {
        NumberForm() { body().row("2", TXTTWO, "4", TXTFOUR, "0", TXTWHOLE, "Depois", TXTNEXT); }
        CONTROL(TZNGETFLOAT, TXTTWO, 9, 2);
        CONTROL(TZNGETFLOAT, TXTFOUR, 9, 4);
        CONTROL(TZNGETINTEGER, TXTWHOLE, 9);
        CONTROL(LineEdit, TXTNEXT, 5);
    } numbers;
    numbers.setObjectName("Numbers");
    const auto check = [&](const char* text, const char* name, double wanted, bool isPasted) {
        SCOPED_TRACE(QString("%1 in %2, %3").arg(text, name, isPasted ? "pasted" : "typed").toStdString());
        const bool isUnclear = wanted == kUnclear, isRefused = wanted == kRefused || isUnclear;
        if (isPasted && wanted == kRefused) user.answer("FICOU DE FORA");
        isPasted ? paste(name, text) : user.type(name, text);
        user.key(Qt::Key_Tab);
        if (!isPasted || isUnclear) EXPECT_EQ(user.focused() == name, isRefused);
        if (!isRefused)
            EXPECT_DOUBLE_EQ(user.findWidget(name)
                                 .property(QString(name) == "TXTWHOLE" ? "ASINTEGER" : "ASFLOAT")
                                 .toDouble(),
                             wanted);
        if (isRefused) user.type(name, "0");
    };
    user.inForm("Numbers", [&] {
        for (const bool isPasted : {false, true})
            for (const auto& [text, inTwo, inFour, whole] : cases) {
                check(text, "TXTTWO", inTwo, isPasted);
                check(text, "TXTFOUR", inFour, isPasted);
                check(text, "TXTWHOLE", whole, isPasted);
            }
        for (const auto& [text, inTwo, inFour, whole] : pastedOnly) {
            check(text, "TXTTWO", inTwo, true);
            check(text, "TXTFOUR", inFour, true);
            check(text, "TXTWHOLE", whole, true);
        }
        user.type("TXTFOUR", "1.650");
        user.key(Qt::Key_Tab);
        EXPECT_EQ(user.focused() + hint(), "TXTFOURDigite 1650 ou 1,650.");
        user.type("TXTFOUR", "0");
        user.press("BTNCANCELA");
    });
    numbers.exec();
}

// Accents from dead keys, the menu of the right mouse button, and the selection under the middle one.
TEST_F(TypedText, ComesInByOtherWaysToo) {
    inForm([&] {
        user.focus("TXTNOME");
        for (const char* letter : {"Ç", "😀", "Ã"}) {
            QInputMethodEvent event;
            event.setCommitString(letter);
            QApplication::sendEvent(&form.TXTNOME, &event);
        }
        EXPECT_EQ(form.TXTNOME.text(), "ÇÃ");
        EXPECT_TRUE(hint().contains("😀"));
        QApplication::clipboard()->setText("O DE QUEIJO");
        const std::unique_ptr<QMenu> menu(form.TXTNOME.createStandardContextMenu());
        user.answer("DE FORA:\nIJO");
        for (QAction* action : menu->actions())
            if (action->text().contains("Ctrl+V")) action->trigger();
        QApplication::processEvents();
        EXPECT_EQ(form.TXTNOME.text(), "ÇÃO DE QUE");
    });
}

}  // namespace
