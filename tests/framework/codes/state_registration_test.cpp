#include "framework/codes/fiscal/state_registration.h"

#include "framework/text/states.h"

namespace {

QString withOtherLastDigit(const QString& text) {
    const int digit = text.back().digitValue();
    return text.chopped(1) + QString::number((digit + 1) % 10);
}

// Every state, old forms included: a number given out by its tax office and the way it is shown.
struct Registration {
    QString state;
    QString number;
    QString layout;
};

const Registration kRegistrations[] = {
    {"AC", "0100482300112", "01004.823/001-12"},
    {"AC", "0112345678940", "01123.456/789-40"},
    {"AL", "240000048", "24.0.00004-8"},
    {"AP", "030123459", "03.012345-9"},
    {"AP", "030170011", "03.017001-1"},
    {"AP", "030190231", "03.019023-1"},
    {"AM", "042345677", "04.234.567-7"},
    {"CE", "060000015", "06000001-5"},
    {"DF", "0730000100109", "07.300001.001-09"},
    {"ES", "999999990", "99999999-0"},
    {"GO", "109876547", "10.987.654-7"},
    {"GO", "112345670", "11.234.567-0"},
    {"GO", "200123459", "20.012.345-9"},
    {"MA", "120000385", "12.000038-5"},
    {"MT", "00130000019", "0013000001-9"},
    {"MT", "130000019", "0013000001-9"},
    {"MS", "280000006", "28000000-6"},
    {"MS", "500012342", "50001234-2"},
    {"MG", "0623079040081", "062.307.904/0081"},
    {"PA", "159999995", "15.999999-5"},
    {"PA", "750123451", "75.012345-1"},
    {"PB", "160000009", "16000000-9"},
    {"PR", "1234567850", "123.45678-50"},
    {"PE", "032141840", "0321418-40"},
    {"PE", "18100100000049", "181001.0000004-9"},
    {"PI", "123456789", "12345678-9"},
    {"RJ", "99999993", "99.999.99-3"},
    {"RN", "200400401", "20.040.040-1"},
    {"RN", "2000400400", "20.0.040.040-0"},
    {"RS", "2243658792", "224/365879-2"},
    {"RO", "101625213", "0000000062521-3"},
    {"RO", "00000000625213", "0000000062521-3"},
    {"RR", "240066281", "24006628-1"},
    {"SC", "251040852", "251.040.852"},
    {"SE", "271234563", "027.123.456-3"},
    {"SP", "110042490114", "110.042.490.114"},
    {"TO", "29010227836", "29.01.022783-6"},
    {"TO", "290227836", "29.022783-6"},
};

TEST(StateRegistration, everyStateTellsValidNumbersFromBrokenOnes) {
    QStringList states{"BA"};
    for (const Registration& row : kRegistrations) {
        SCOPED_TRACE((row.state + " " + row.number).toStdString());
        states << row.state;
        const StateRegistrationResult good = checkStateRegistration(row.number, row.state);
        EXPECT_TRUE(good.valid);
        EXPECT_EQ(good.layout, row.layout);
        const StateRegistrationResult bad = checkStateRegistration(withOtherLastDigit(row.number), row.state);
        EXPECT_FALSE(bad.valid);
        EXPECT_EQ(bad.message, "");
    }
    for (const State& state : kStates) EXPECT_TRUE(states.contains(state.code.toString()));
}

TEST(StateRegistration, ruralProducersOfSaoPaulo) {
    EXPECT_TRUE(checkStateRegistration("P011004243002", "SP").valid);
    EXPECT_EQ(checkStateRegistration("P011004243002", "SP").layout, "P-01100424.3/002");
    EXPECT_FALSE(checkStateRegistration("P011004244002", "SP").valid);
    EXPECT_EQ(checkStateRegistration("P01100424300", "SP").message,
              u"INSCRIÇÃO ESTADUAL COM TAMANHO INCORRETO (13).");
}

TEST(StateRegistration, bahiaHasNoEnforcedDigits) {
    EXPECT_EQ(checkStateRegistration("012345663", "BA").layout, "123456-63");
    EXPECT_TRUE(checkStateRegistration("123456789", "BA").valid);
    EXPECT_EQ(checkStateRegistration("1234567", "BA").message,
              u"INSCRIÇÃO ESTADUAL COM TAMANHO INCORRETO (9).");
}

TEST(StateRegistration, numbersThatCannotBelongToTheStateSayWhy) {
    const struct {
        QString state, number, message;
    } cases[] = {
        {"AC", "0212345678940", "INSCRIÇÃO ESTADUAL - CÓDIGO DO ESTADO DEVE SER 01 (EE999...)."},
        {"GO", "129876547", "CÓDIGO DO ESTADO DEVE SER 10 ou 11 ou 15 ou 20 (EE9999999)."},
        {"MT", "13000001", "INSCRIÇÃO ESTADUAL COM TAMANHO INCORRETO (11)."},
        {"RS", "0001234567",
         "CÓDIGO DO MUNICÍPIO INCORRETO (MMM9999999): 000\r\nDEVERÁ ESTAR ENTRE 001 E 999"},
        {"SP", "1100424901145", "INSCRIÇÃO ESTADUAL COM TAMANHO INCORRETO (12)."},
        {"TO", "2903000000", "INSCRIÇÃO ESTADUAL COM TAMANHO INCORRETO (9 ou 11)."},
        {"TO", "1103000000", "CÓDIGO DO ESTADO DEVE SER 29 (EE999999D)."},
        {"PE", "1234567890", ""},
        {"XX", "123", "ESTADO INFORMADO NÃO IDENTIFICADO."},
    };
    for (const auto& row : cases) {
        const StateRegistrationResult result = checkStateRegistration(row.number, row.state);
        EXPECT_FALSE(result.valid) << row.number.toStdString();
        EXPECT_EQ(result.message, row.message);
    }
}

// Remainder 1 means digit 1 in one range of Goiás and 0 outside of it.
TEST(StateRegistration, goiasHasARangeOfItsOwn) {
    EXPECT_TRUE(checkStateRegistration("101031051", "GO").valid);
    EXPECT_FALSE(checkStateRegistration("101031050", "GO").valid);
}

TEST(StateRegistration, documentsTakePunctuationAndOldForms) {
    const struct {
        QString state, number;
    } cases[] = {
        {"SP", "110.042.490.114"},   {"SP", "P-01100424.3/002"}, {"MG", "062.307.904/0081"},
        {"RJ", "99.999.99-3"},       {"BA", "123456-63"},        {"BA", "612345-57"},
        {"PE", "0321418-40"},        {"DF", "07300001001-09"},   {"RO", "101.62521-3"},
        {"AC", "01.004.823/001-12"}, {"RN", "20.0.040.040-0"},   {"MT", "130000019"},
    };
    for (const auto& row : cases) {
        EXPECT_TRUE(isDocumentStateRegistration(row.number, row.state)) << row.number.toStdString();
        // The last digits of a rural producer and of São Paulo's older numbers are no check digits.
        if (row.state == "SP") continue;
        EXPECT_FALSE(isDocumentStateRegistration(withOtherLastDigit(row.number), row.state))
            << row.number.toStdString();
    }
    EXPECT_FALSE(isDocumentStateRegistration("110.042.491.114", "SP"));
    EXPECT_TRUE(isDocumentStateRegistration(" isento ", "SP"));
    EXPECT_TRUE(isDocumentStateRegistration("", "EX"));
    EXPECT_FALSE(isDocumentStateRegistration("", "SP"));
    EXPECT_FALSE(isDocumentStateRegistration("140000006", "AL"));
}

TEST(StateRegistration, printedForm) {
    EXPECT_EQ(printedStateRegistration("110042490114", "sp"), "110.042.490.114");
    EXPECT_EQ(printedStateRegistration("P011004243002", "SP"), "P-01100424.3/002");
    EXPECT_EQ(printedStateRegistration("12345663", "BA"), "0123456-63");
    EXPECT_EQ(printedStateRegistration("101625213", "RO"), "101.62521-3");
    EXPECT_EQ(printedStateRegistration("ISENTO", "RJ"), "ISENTO");
    EXPECT_EQ(printedStateRegistration(" 12 ", "EX"), "12");
}

}  // namespace
