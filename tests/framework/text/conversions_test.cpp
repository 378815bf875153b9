#include "framework/text/conversions.h"

#include <gtest/gtest.h>

#include <QDialog>

#include "framework/text/numbers.h"
#include "platform/ui/dialogs.h"

using namespace TznOBRVCL;

TEST(Conversions, NumbersToFixedWidths) {
    EXPECT_EQ(INTtoSTR_ZEROS(12345, 3), "345");
    EXPECT_EQ(INTtoSTR_ZEROS(7, 0), "");
    EXPECT_EQ(INTtoSTR_ZEROS(7, 3), "007");
    EXPECT_EQ(INTtoSTR_ESPACOS(12345, 3), "***");
    EXPECT_EQ(FLOATtoSTR_ESPACOS(2.345, 8, 2), "    2,35");
    EXPECT_EQ(FLOATtoSTR_ESPACOS(-2.345, 0, 2), "-2,35");
    EXPECT_EQ(FLOATtoSTR_ESPACOS(1234567, 5, 2), "*****");
    EXPECT_EQ(FLOATtoSTR_ESPACOS(10, 0, 0), "10");
    EXPECT_EQ(FLOATtoSTR_ESPACOS(999999999999.995, 0, 2), "1000000000000,00");
    EXPECT_EQ(FLOATtoSTR_ZEROS(19.99, 6, 2), "001999");
    EXPECT_EQ(FLOATtoSTR_ZEROS(12.5, 10, 2), "0000001250");
    EXPECT_EQ(FLOATtoSTR_ZEROS(0.05, 0, 2), "5");
    EXPECT_EQ(FLOATtoSTR_ZEROS(1.005, 0, 2), "100");
    EXPECT_EQ(FLOATtoSTR_ZEROS(0, 0, 2), "");
    EXPECT_EQ(FLOATtoSTR_ZEROS(0, 4, 2), "0000");
}

TEST(Conversions, EveryCentSurvivesFilesAndScreens) {
    for (int cents = 1; cents < 200000; cents += 7) {
        const double value = cents / 100.0;
        ASSERT_EQ(FLOATtoSTR_ZEROS(value, 10, 2).toInt(), cents);
        ASSERT_EQ(STR_FLOAT_GERAL(TRANSF(-value, "@E 999,999.99")), -value);
    }
}

TEST(Conversions, TypedNumbers) {
    const std::pair<QString, double> amounts[] = {
        {"1.234,56", 1234.56}, {"R$ 1.234,56", 0}, {"-0,5", -0.5}, {"12-3", 12},   {",", 0}, {"-", 0},
        {"000-1250", -1250},   {",5", 0.5},        {"5,", 5},      {"1,2,3", 1.2}, {" ", 0}};
    for (const auto& [text, value] : amounts) EXPECT_EQ(STR_FLOAT_GERAL(text), value) << text.toStdString();
    EXPECT_EQ(STR_FLOAT_SWAP_PONTO("1234.56"), 1234.56);
    EXPECT_EQ(STR_FLOAT_CALCULANDO("=10/4"), 2.5);
    EXPECT_EQ(STR_FLOAT_CALCULANDO("7"), 7);
    EXPECT_EQ(STR_FLOAT_CALCULANDO("7/0"), 7);
    EXPECT_EQ(STR_INT(" 12a3 "), 123);
    EXPECT_EQ(STR_INT("1,5"), 0);
    EXPECT_EQ(STR_INT("99999999999"), 0);
}

TEST(Conversions, EmptyTexts) {
    EXPECT_TRUE(ISSTREMPTY("  /  /    "));
    EXPECT_TRUE(ISSTREMPTY("-"));
    EXPECT_FALSE(ISSTREMPTY("00/00/0000"));
    EXPECT_FALSE(ISSTRSPACE("  /  /    "));
    EXPECT_TRUE(ISSTRSPACE(" \t"));
}

TEST(Conversions, Dates) {
    const QDate day(2015, 3, 5);
    EXPECT_EQ(DTOC(day), "05/03/2015");
    EXPECT_EQ(DTOS(day), "20150305");
    for (const QDate& blank : {QDate(), KDATAINICIALdoSECULO, KDATAFINALdoSECULO}) {
        EXPECT_EQ(DTOC(blank), "  /  /    ");
        EXPECT_EQ(DTOS(blank), "        ");
        EXPECT_EQ(DtoEDICAO(blank), "   ----   ");
        EXPECT_EQ(DtoBRANCO(blank), "");
    }
    EXPECT_EQ(CTOD("05/03/2015"), day);
    EXPECT_EQ(CTOD("5/3/15"), day);
    for (const char* none :
         {"31/02/2024", "00/00/0000", "00/00/00", "  /  /    ", "05/03/", "05/03", "1/1/215", "x"})
        EXPECT_TRUE(CTOD(none).isNull()) << none;
}

// Two-digit years reach four years ahead; a year written out is taken as it stands, as long instalments need.
TEST(Conversions, OnlyTwoDigitYearsHaveAWindow) {
    const int year = QDate::currentDate().year();
    const auto shortDate = [](int y) { return QString("31/12/%1").arg(y % 100, 2, 10, QChar('0')); };
    EXPECT_EQ(CTOD(shortDate(year + 4)).year(), year + 4);
    EXPECT_EQ(CTOD(shortDate(year + 5)).year(), year - 95);
    const QDate instalment(year + 5, 1, 31);
    EXPECT_EQ(CTOD(DTOC(instalment)), instalment);
}

TEST(Conversions, MessagesHaveCaptionsOfTheirOwn) {
    struct : dialogs::User {
        int answer(QDialog& dialog) override {
            captions << dialog.windowTitle();
            return QDialog::Accepted;
        }
        QStringList captions;
    } user;
    dialogs::User* before = dialogs::setUser(&user);
    MENSAGEM("GRAVADO.", somSUCESSO);
    MENSAGEM("INVÁLIDO.", somERRO);
    MENSAGEM("INVÁLIDO.", somERRO, "Clientes");
    dialogs::setUser(before);
    EXPECT_EQ(user.captions, (QStringList{"Aviso...", "Atenção...", "Clientes"}));
}
