#include "framework/ui/dialogs/value_dialog.h"

#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/ui/dialogs/number_of_days.h"
#include "framework/ui/input_controls.h"
#include "support/ui/test_user.h"

using namespace TznOBRVCL;

namespace {

// Answers the dialog with a start and an end, and OK.
bool ask(TgetGERAL& dialog, TgetTIPOCAMPOGET kind, const QString& start, const QString& end) {
    TestUser user;
    user.inForm("TFRMZNGETGERAL", [&] {
        user.type("TXTTEXTOINI", start);
        if (!dialog.KCABEClimiteFIN.isEmpty()) user.type("TXTTEXTOFIN", end);
        user.press("BTNOK");
    });
    return dialog.GET_GERAL(kind);
}

TgetGERAL range(int length) {
    TgetGERAL dialog;
    dialog.KCABEClimiteINI = "Inicial";
    dialog.KCABEClimiteFIN = "Final";
    dialog.KTAMANHOdoCAMPO = length;
    return dialog;
}

}  // namespace

TEST(ValueDialog, OpenRangesBecomeTheWidestOnes) {
    TgetGERAL dialog = range(6);
    EXPECT_TRUE(ask(dialog, getTIPO_DATA, "", ""));
    EXPECT_EQ(dialog.vtLIMINIDAT, KDATAINICIALdoSECULO);
    EXPECT_EQ(dialog.vtLIMFINDAT, KDATAFINALdoSECULO);
    EXPECT_TRUE(ask(dialog, getTIPO_DATA, "010226", ""));
    EXPECT_EQ(dialog.vtLIMFINDAT, QDate(2026, 2, 1));
    EXPECT_TRUE(ask(dialog, getTIPO_INTEIRO, "", ""));
    EXPECT_EQ(dialog.vtLIMINIINT, -999999);
    EXPECT_EQ(dialog.vtLIMFININT, 999999);
    EXPECT_TRUE(ask(dialog, getTIPO_CARACTER, "", ""));
    EXPECT_EQ(dialog.vtLIMINISTR, "");
    EXPECT_EQ(dialog.vtLIMFINSTR, "ÿÿÿÿÿÿ");
    EXPECT_TRUE(ask(dialog, getTIPO_CARACTER, "AB", ""));
    EXPECT_EQ(dialog.vtLIMFINSTR, "AB");
    EXPECT_TRUE(ask(dialog, getTIPO_MESeANO, "2/26", ""));
    EXPECT_EQ(dialog.vtLIMFINMESeANO, "02/2026");
}

TEST(ValueDialog, ASingleValueIsTheOneThatWasTyped) {
    TgetGERAL dialog;
    dialog.KTAMANHOdoCAMPO = 6;
    dialog.KCABEClimiteINI = "Número do pedido";
    EXPECT_TRUE(ask(dialog, getTIPO_INTEIRO, "0", ""));
    EXPECT_EQ(dialog.vtLIMINIINT, 0);
    dialog.KCABECdoCHECKBOX = "Quer enviar o E-mail para a ZUNO SOFTWARE ?";
    TestUser user;
    user.inForm("TFRMZNGETGERAL", [&] {
        user.press("CHKCHKCKBOXGERAL");
        user.press("BTNOK");
    });
    EXPECT_TRUE(dialog.GET_GERAL(getTIPO_CARACTER));
    EXPECT_TRUE(dialog.vtLIMINISTR.contains('@'));
}

TEST(ValueDialog, RefusesWhatIsOutOfOrderOrOutOfLimits) {
    struct Case {
        TgetTIPOCAMPOGET kind;
        const char *start, *end, *lowest, *highest, *message;
    };
    const Case cases[] = {
        {getTIPO_CARACTER, "B", "A", "", "", "LIMITE INFERIOR MAIOR QUE LIMITE SUPERIOR INFORMADO."},
        {getTIPO_CARACTER, "03", "", "04", "", "CAMPO INFORMADO MENOR QUE LIMITE POSSÍVEL: 04"},
        {getTIPO_CARACTER, "03", "13", "", "12", "CAMPO INFORMADO MAIOR QUE ÚLTIMO POSSÍVEL: 12"},
        {getTIPO_DATA, "02/01/2026", "01/01/2026", "", "", "DATA INFERIOR MAIOR QUE DATA SUPERIOR"},
        {getTIPO_INTEIRO, "2", "1", "", "", "NÚMERO INFERIOR MAIOR QUE NÚMERO SUPERIOR INFORMADO."},
        {getTIPO_MESeANO, "", "", "", "", "INICIAL INVÁLIDO."},
        {getTIPO_MESeANO, "02/2026", "12/2025", "", "", "MÊS INICIAL MAIOR QUE MÊS FINAL INFORMADO."},
        {getTIPO_MESeANO, "12/2025", "", "01/2026", "", "MENOR QUE PRIMEIRO MÊS POSSÍVEL (01/2026)"},
        {getTIPO_MESeANO, "12/2025", "02/2026", "", "01/2026", "MAIOR QUE ÚLTIMO MÊS POSSÍVEL (01/2026)"},
    };
    for (const Case& c : cases) {
        TgetGERAL dialog = range(6);
        dialog.KCAMPOparaVALIDACAOINI = c.lowest;
        dialog.KCAMPOparaVALIDACAOFIN = c.highest;
        TestUser user;
        user.inForm("TFRMZNGETGERAL", [&] {
            user.type("TXTTEXTOINI", c.start);
            user.type("TXTTEXTOFIN", c.end);
            user.answer(c.message);
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTTEXTOINI");
            user.press("BTNCANCELA");
        });
        EXPECT_FALSE(dialog.GET_GERAL(c.kind));
    }
}

TEST(NumberOfDays, IsAddedToTheBaseDateOrTheDayOfWork) {
    const QDate today = std::exchange(znGERAL.DATADIA, QDate(2026, 3, 10));
    TZNGETDATA due;
    TestUser user;
    user.inForm("TFRMZUNNUMDIAS", [&] {
        user.typeHere("30");
        user.key(Qt::Key_Return);
    });
    ZUN_NUMDIAS({}, due);
    EXPECT_EQ(due.ASDATETIME(), QDate(2026, 4, 9));
    user.inForm("TFRMZUNNUMDIAS", [&] { user.press("BTNOK"); });
    ZUN_NUMDIAS(QDate(2026, 1, 31), due);
    EXPECT_EQ(due.ASDATETIME(), QDate(2026, 1, 31));
    user.inForm("TFRMZUNNUMDIAS", [&] {
        user.typeHere("5");
        user.key(Qt::Key_Escape);
    });
    ZUN_NUMDIAS({}, due);
    EXPECT_EQ(due.ASDATETIME(), QDate(2026, 1, 31));
    znGERAL.DATADIA = today;
}
