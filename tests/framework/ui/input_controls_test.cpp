#include "framework/ui/input_controls.h"

#include <QClipboard>
#include <QTest>
#include <QToolTip>

#include "framework/state/hooks.h"
#include "framework/text/conversions.h"
#include "framework/ui/edit_grid.h"
#include "platform/ui/form.h"
#include "support/ui/test_user.h"

namespace {

class TFRMENTRADA : public Form {
  public:
    TFRMENTRADA() {
        setWindowTitle("Entrada");
        body().row("Valor", TXTVALOR, "Preço", TXTPRECO);
        body().row("Data", TXTDATA, "Mês", TXTMES);
        body().row("Número", TXTNUMERO, "Conta", TXTCONTA, "Fator", TXTFATOR);
        body().add(RADTIPO);
        body().add(GRDHISTORICO);
    }
    CONTROL(TZNGETFLOAT, TXTVALOR, 9, 2);
    CONTROL(TZNGETFLOAT, TXTPRECO, 6, 4);
    CONTROL(TZNGETDATA, TXTDATA);
    CONTROL(TZNGETMES, TXTMES);
    CONTROL(TZNGETINTEGER, TXTNUMERO, 7);
    CONTROL(TznGETCODIGO, TXTCONTA, "a.aa.aaa;1; ");
    CONTROL(TZNGETFLOAT, TXTFATOR, 1, 2);
    CONTROL(TZNRADIOGROUP, RADTIPO, "Tipo", {"Física", "Jurídica"}, RadioGroup::Across);
    CONTROL(TZNEDITGRID, GRDHISTORICO, 3, 20);
};

}  // namespace

TEST(InputControls, AmountsAreReadAsTheyAreTyped) {
    struct Case {
        const char *typed, *shown, *price;
    };
    const Case cases[] = {
        {"1234.5", "1.234,50", "1.234,5000"},
        {"1.234,60", "1.234,60", "1.234,6000"},
        {"1234,60", "1.234,60", "1.234,6000"},
        {"1,234", "1,23", "1,2340"},
        {"123.456,7", "123.456,70", "123.456,7000"},
        {"12a3", "123,00", "123,0000"},
        {"-5", "-5,00", "-5,0000"},
        {"-", "0,00", "0,0000"},
        {"", "0,00", "0,0000"},
        {"0,999", "0,99", "0,9990"},
        {"0.999", "0,99", "0,9990"},
    };
    TestUser user;
    user.inForm("TFRMENTRADA", [&] {
        for (const Case& c : cases) {
            user.type("TXTVALOR", c.typed);
            user.type("TXTPRECO", c.typed);
            user.focus("TXTDATA");
            EXPECT_EQ(user.text("TXTVALOR").toStdString(), c.shown) << c.typed;
            EXPECT_EQ(user.text("TXTPRECO").toStdString(), c.price) << c.typed;
        }
        user.press("BTNCANCELA");
    });
    TFRMENTRADA().exec();
}

// Of 1250,5 km only 125,5 were billed.
TEST(InputControls, ANumberThatLacksADigitIsRefusedUntilItIsCorrected) {
    TFRMENTRADA form;
    TestUser user;
    user.inForm("TFRMENTRADA", [&] {
        const auto leave = [&] {
            user.focus("TXTDATA");
            return user.focused() == "TXTDATA";
        };
        user.type("TXTPRECO", "1,23456");
        EXPECT_TRUE(leave()) << "it only lacks a decimal";
        user.type("TXTPRECO", "1234567,5");
        EXPECT_FALSE(leave() || leave());
        user.typeHere("123456,5");
        EXPECT_TRUE(leave());
        EXPECT_EQ(form.TXTPRECO.ASFLOAT(), 123456.5);
        user.type("TXTFATOR", "12");
        EXPECT_FALSE(leave());
        user.typeHere("1,05");
        EXPECT_TRUE(leave());
        user.type("TXTFATOR", "12");
        EXPECT_FALSE(leave());
        QApplication::clipboard()->setText("1,25");
        QMetaObject::invokeMethod(&user.findWidget("TXTFATOR"), "paste");  // by its menu
        EXPECT_TRUE(leave());
        user.type("TXTPRECO", "1234567");
        user.key(Qt::Key_Backspace);
        EXPECT_TRUE(leave());
        user.press("BTNCANCELA");
    });
    form.exec();
}

TEST(InputControls, AnAmountChangedInPlaceKeepsItsSize) {
    TFRMENTRADA form;
    form.TXTVALOR.SetASFLOAT(1234.5);
    form.TXTPRECO.SetASFLOAT(1.23456);
    TestUser user;
    user.inForm("TFRMENTRADA", [&] {
        user.focus("TXTVALOR");
        user.typeHere("x");  // replaces nothing
        user.key(Qt::Key_End);
        for (int i = 0; i < 3; ++i) user.key(Qt::Key_Backspace);
        EXPECT_EQ(form.TXTVALOR.ASFLOAT(), 1234);  // also while it is being typed
        user.typeHere(",6");
        user.focus("TXTPRECO");
        EXPECT_EQ(form.TXTVALOR.ASFLOAT(), 1234.6);
        user.focus("TXTDATA");
        EXPECT_EQ(form.TXTPRECO.ASFLOAT(), 1.23456);  // looked at, not changed
        user.press("BTNOK");
    });
    EXPECT_TRUE(form.exec());
}

TEST(InputControls, TheFirstClickMeansTheWholeValueTheNextOneAPlace) {
    TFRMENTRADA form;
    form.TXTVALOR.SetASFLOAT(1234.5);
    TestUser user;
    user.inForm("TFRMENTRADA", [&] {
        user.focus("TXTDATA");
        const auto click = [&](int x) { QTest::mouseClick(&form.TXTVALOR, Qt::LeftButton, {}, {x, 10}); };
        click(form.TXTVALOR.width() - 8);
        EXPECT_EQ(form.TXTVALOR.selectedText(), "1234,50");
        click(form.TXTVALOR.width() - 8);
        user.key(Qt::Key_Backspace);
        user.key(Qt::Key_Backspace);
        user.typeHere("8");
        EXPECT_EQ(form.TXTVALOR.ASFLOAT(), 1234.8);
        form.TXTDATA.SetASDATETIME({2026, 12, 27});
        QTest::mouseClick(&form.TXTDATA, Qt::LeftButton, {}, {5, 10});
        user.typeHere("1/12/2026");
        EXPECT_EQ(form.TXTDATA.ASDATETIME(), QDate(2026, 12, 1));
        user.press("BTNCANCELA");
    });
    form.exec();
}

TEST(InputControls, TheCalculatorPutsItsResultIntoTheAmount) {
    TFRMENTRADA form;
    TestUser user;
    user.inForm("TFRMENTRADA", [&] {
        user.inForm("TFRMCALCULADORA", [&] {
            user.typeHere("200+10%");
            EXPECT_EQ(user.text("LBLRESULTADO"), "220");
            user.press("BTNTRANSF");
        });
        user.key(Qt::Key_F4);
        EXPECT_EQ(form.TXTVALOR.ASFLOAT(), 220);
        QString heard;
        QObject::connect(&form.TXTVALOR, &QLineEdit::textEdited, [&](const QString& text) { heard = text; });
        const auto transfer = [&](const char* keys, bool isRefused = false) {
            user.inForm("TFRMCALCULADORA", [&] {
                user.typeHere(keys);
                user.press("BTNTRANSF");
                if (isRefused) user.key(Qt::Key_Escape);
            });
            user.key(Qt::Key_F4);
        };
        user.typeHere("1234567890");  // the last digit has no place
        transfer("10000/3=");
        EXPECT_EQ(form.TXTVALOR.ASFLOAT(), 3333.33);  // no more than the field shows
        EXPECT_EQ(heard, "3333,33");
        transfer("1234567890");
        transfer("7/0=", true);
        EXPECT_EQ(form.TXTVALOR.ASFLOAT(), 3333.33);
        user.press("BTNOK");
    });
    EXPECT_TRUE(form.exec());
    EXPECT_EQ(form.TXTVALOR.text(), "3.333,33");
}

TEST(InputControls, ADateThatNobodyTouchesStays) {
    TFRMENTRADA form;
    TestUser user;
    user.inForm("TFRMENTRADA", [&] {
        for (const QDate& date : {QDate(1900, 1, 1), QDate(203, 5, 31)}) {
            form.TXTDATA.SetASDATETIME(date);
            user.focus("TXTDATA");
            user.focus("TXTVALOR");
            EXPECT_EQ(user.focused(), "TXTVALOR");
            EXPECT_EQ(form.TXTDATA.ASDATETIME(), date);
        }
        user.press("BTNOK");
    });
    EXPECT_TRUE(form.exec());
}

TEST(InputControls, DatesAndMonthsTakeFewKeys) {
    TFRMENTRADA form;
    TestUser user;
    user.inForm("TFRMENTRADA", [&] {
        for (const char* date : {"010226", "1/2/26", "1.2.2026", "01022026"}) {
            user.type("TXTDATA", date);
            user.focus("TXTVALOR");
            EXPECT_EQ(user.text("TXTDATA"), "01/02/2026") << date;
            EXPECT_EQ(form.TXTDATA.ASDATETIME(), QDate(2026, 2, 1));
        }
        for (const char* month : {"0226", "2/26", "022026"}) {
            user.type("TXTMES", month);
            user.focus("TXTVALOR");
            EXPECT_EQ(form.TXTMES.ASSTRING(), "02/2026") << month;
        }
        user.type("TXTMES", "1233");  // on a credit card
        user.focus("TXTVALOR");
        EXPECT_EQ(form.TXTMES.ASSTRING(), "12/2033");
        user.press("BTNOK");
    });
    EXPECT_TRUE(form.exec());
}

TEST(InputControls, AWrongDateKeepsTheCursorButNotCancel) {
    TFRMENTRADA form;
    TestUser user;
    user.inForm("TFRMENTRADA", [&] {
        user.type("TXTDATA", "31/02/2015");
        user.key(Qt::Key_Tab);
        EXPECT_EQ(user.focused(), "TXTDATA");
        EXPECT_EQ(user.text("TXTDATA"), "31/02/2015");
        EXPECT_EQ(form.TXTDATA.selectedText(), "31/02/2015");
        EXPECT_EQ(QToolTip::text(), "Esta data não existe.");
        user.type("TXTDATA", "31/02/2015");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTDATA");
        user.type("TXTDATA", "28/02/2015");
        user.type("TXTMES", "13/2015");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "TXTMES");
        EXPECT_EQ(user.text("TXTMES"), "13/2015");
        user.type("TXTMES", "  /2015");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "TXTNUMERO");
        user.type("TXTDATA", "31/02/2015");
        user.press("BTNCANCELA");
    });
    EXPECT_FALSE(form.exec());
}

TEST(InputControls, TheEndsOfTheCenturyLookLikeNoDate) {
    TZNGETDATA edit;
    edit.SetASDATETIME(TznOBRVCL::KDATAINICIALdoSECULO);
    EXPECT_EQ(edit.ASDATETIME(), TznOBRVCL::KDATAINICIALdoSECULO);
    EXPECT_EQ(edit.text(), "  /  /    ");
}

TEST(InputControls, WholeNumbersHavePointsWhileNobodyTypes) {
    TFRMENTRADA form;
    form.TXTNUMERO.SetASINTEGER(123456);
    form.RADTIPO.SetITEMINDEX(1);
    EXPECT_EQ(form.TXTNUMERO.text(), "123.456");
    TestUser user;
    user.inForm("TFRMENTRADA", [&] {
        user.focus("TXTNUMERO");
        EXPECT_EQ(user.text("TXTNUMERO"), "123456");
        QList<int> heard;
        QObject::connect(
            &form.TXTNUMERO, &QLineEdit::textEdited, &form, [&] { heard << form.TXTNUMERO.ASINTEGER(); },
            Qt::SingleShotConnection);
        user.typeHere("98765-43");  // the first digit replaces what was there
        EXPECT_EQ(heard, QList{9});
        user.picture("input_controls");
        user.focus("TXTVALOR");
        EXPECT_EQ(user.text("TXTNUMERO"), "9.876.543");
        user.press("BTNOK");
    });
    EXPECT_TRUE(form.exec());
    EXPECT_EQ(form.TXTNUMERO.ASINTEGER(), 9876543);
    EXPECT_EQ(form.RADTIPO.ITEMINDEX(), 1);
}

class HistoryLines : public testing::Test {
  protected:
    HistoryLines() {
        hooks.expandHistory = [](QString& line, bool) {
            line.replace("12 ", "VENDA CONFORME NF ");
            if (line.toInt() != 0) line = "DESPESA";
        };
        hooks.chooseHistory = [] { return QString("PAGAMENTO"); };
    }
};

TEST_F(HistoryLines, AFieldThatIsRefusedOnTheWayToThemGetsTheCursorBack) {
    struct Refusing : TFRMENTRADA {
        Refusing() {
            whenLeft(TXTCONTA, [] {
                dialogs::message("CONTA INEXISTENTE");
                QCoreApplication::sendPostedEvents(nullptr,
                                                   QEvent::DeferredDelete);  // as its event loop does
                return false;
            });
        }
    };
    TestUser user;
    user.inForm("Refusing", [&] {
        user.type("TXTCONTA", "9");
        user.answer("CONTA INEXISTENTE");
        user.focus("GRDHISTORICO");
        EXPECT_EQ(user.focused(), "TXTCONTA");
        user.press("BTNCANCELA");
    });
    Refusing().exec();
}

TEST_F(HistoryLines, GoOnInTheNextOneWhenTheyAreFullAndTellWhatHasNoRoom) {
    TFRMENTRADA form;
    TZNEDITGRID& grid = form.GRDHISTORICO;
    const auto lines = [&] { return grid.RECUPERA_GRIDdeEDICAOcomCOMPLEMENTO(saidaCOMPLETA); };
    TestUser user;
    user.inForm("TFRMENTRADA", [&] {
        user.focus("GRDHISTORICO");
        user.typeHere("Entregar na portaria dos fundos");
        EXPECT_EQ(lines(), QStringList({"Entregar na portaria", " dos fundos"}));
        user.key(Qt::Key_Return);
        user.key(Qt::Key_Shift);
        user.typeHere("Avisar");
        EXPECT_EQ(lines().last(), "Avisar");
        user.typeHere(" a sra. Ana RUI");
        EXPECT_EQ(QToolTip::text(), "Não há mais lugar neste texto.");
        user.key(Qt::Key_Backspace);
        QApplication::clipboard()->setText("OSA MARIA");
        user.answer("FICOU DE FORA:\nSA MARIA");
        user.key(Qt::Key_V, Qt::ControlModifier);
        user.press("BTNOK");
    });
    EXPECT_TRUE(form.exec());
    EXPECT_EQ(lines(), QStringList({"Entregar na portaria", " dos fundos", "Avisar a sra. Ana RO"}));
}

TEST_F(HistoryLines, AskForTheirComplementWithoutSwallowingTheClickThatEndsThem) {
    hooks.expandHistory = [](QString& line, bool) {
        if (line.contains('%')) dialogs::message("Complemento");
        line.replace('%', "03/2026");
    };
    for (const char* button : {"BTNOK", "BTNCANCELA"}) {
        const bool isOk = button == QByteArray("BTNOK");
        TFRMENTRADA form;
        TestUser user;
        user.inForm("TFRMENTRADA", [&] {
            user.focus("GRDHISTORICO");
            user.typeHere("MÊS %");
            if (isOk) user.answer("Complemento");
            user.press(button);
        });
        EXPECT_EQ(form.exec(), int(isOk));
        if (isOk) EXPECT_EQ(form.GRDHISTORICO.text(0, 0), "MÊS 03/2026");
    }
}

// A full line is joined to the next one as it stands.
TEST_F(HistoryLines, ABlankFollowsAFullOneThatWasEndedByTheUser) {
    const std::pair<QString, QString> cases[] = {{"Entregar na portaria", " Avisar"},
                                                 {"Entregar na portari", "Avisar"},
                                                 {"35261211222333000181", "Avisar"}};
    for (const auto& [first, second] : cases) {
        TFRMENTRADA form;
        TestUser user;
        user.inForm("TFRMENTRADA", [&] {
            user.focus("GRDHISTORICO");
            user.typeHere(first);
            user.key(Qt::Key_Return);
            user.typeHere("Avisar");
            user.press("BTNOK");
        });
        EXPECT_TRUE(form.exec());
        EXPECT_EQ(form.GRDHISTORICO.RECUPERA_GRIDdeEDICAOsemCOMPLEMENTO(), QStringList({first, second}));
    }
}

TEST_F(HistoryLines, DoNotBecomeHistoriesWhereATextIsDividedBeforeANumber) {
    for (const QString number : {"7 meninos", "71"}) {
        TFRMENTRADA form;
        TestUser user;
        user.inForm("TFRMENTRADA", [&] {
            user.focus("GRDHISTORICO");
            user.typeHere("Entregar na sala de " + number);
            user.key(Qt::Key_Return);
            user.typeHere("71");
            user.press("BTNOK");
        });
        EXPECT_TRUE(form.exec());
        EXPECT_EQ(form.GRDHISTORICO.RECUPERA_GRIDdeEDICAOcomCOMPLEMENTO(saidaCOMPLETA),
                  QStringList({"Entregar na sala de", number, "DESPESA"}));
    }
}

TEST_F(HistoryLines, AreTypedBelowEachOther) {
    TFRMENTRADA form;
    TZNEDITGRID& grid = form.GRDHISTORICO;
    grid.PREPARA_GRIDdeEDICAO({"PRIMEIRA"});
    TestUser user;
    user.inForm("TFRMENTRADA", [&] {
        user.focus("GRDHISTORICO");
        user.typeHere(" LIX");  // behind what is there
        user.key(Qt::Key_Escape);
        user.typeHere(" LI");
        user.focus("TXTVALOR");
        QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, {20, 90});  // below the lines
        user.typeHere("NHA");
        user.key(Qt::Key_Down);
        user.typeHere("12 345");
        user.key(Qt::Key_Tab);
        EXPECT_EQ(grid.text(1, 0), "VENDA CONFORME NF 345");
        user.key(Qt::Key_Up);  // the empty third line goes
        EXPECT_EQ(grid.rowCount(), 2);
        user.key(Qt::Key_Down);
        user.key(Qt::Key_F8);
        user.picture("edit_grid");
        user.key(Qt::Key_Down);  // there are no more than three
        EXPECT_EQ(user.focused(), "BTNOK");
        user.press("BTNOK");
    });
    EXPECT_TRUE(form.exec());
    EXPECT_EQ(grid.RECUPERA_GRIDdeEDICAOcomCOMPLEMENTO(saidaCOMPLETA),
              QStringList({"PRIMEIRA LINHA", "VENDA CONFORME NF 345", "PAGAMENTO"}));
    EXPECT_EQ(grid.RECUPERA_GRIDdeEDICAOsemCOMPLEMENTO(),
              QStringList({"PRIMEIRA LINHA", "12 345", "PAGAMENTO"}));
    EXPECT_FALSE(grid.VERIFICAseGRIDdeEDICAOestaVAZIO());
    grid.PREPARA_GRIDdeEDICAO({"", "B", ""});
    EXPECT_EQ(grid.RECUPERA_GRIDdeEDICAOcomCOMPLEMENTO(saidaCOMPLETA), QStringList({"", "B"}));
    EXPECT_EQ(grid.RECUPERA_GRIDdeEDICAOcomCOMPLEMENTO(saidaREDUZIDA), QStringList({"B"}));
}
