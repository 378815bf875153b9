#include "platform/tables/engine/expressions.h"

#include <random>

#include "platform/files/ansi_text.h"
#include "platform/tables/structure.h"
#include "platform/tables/table_error.h"
#include "platform/tables/table_files.h"

namespace {

std::string ansi(const QString& text) {
    return files::toAnsi(text).toStdString();
}

// A record of a small customers table as it lies in a DBF file of page 850.
class Expressions : public testing::Test {
  protected:
    RecordLayout layout{TableKind::Dbf,
                        CharacterSet::Oem,
                        {{"CODIGO", ColumnType::Text, 1, 5, 0},
                         {"NOME", ColumnType::Text, 6, 10, 0},
                         {"VALOR", ColumnType::Numeric, 16, 9, 2},
                         {"INCLUSAO", ColumnType::Date, 25, 8, 0},
                         {"ATIVO", ColumnType::Logical, 33, 1, 0},
                         {"VAZIO", ColumnType::Text, 34, 3, 0}}};
    std::string record = std::string(" 12   ") + "JO\x8EO \x90RI  " + "   -12.50" + "20240229" + "T" + "   ";

    const unsigned char* bytes() const { return reinterpret_cast<const unsigned char*>(record.data()); }
    bool meets(const QString& condition) { return Condition(ansi(condition), layout)(bytes()); }
    std::string key(const std::string& expression) {
        KeyExpression compiled(expression, layout);
        std::string result(size_t(compiled.width()), '\0');
        compiled.evaluate(bytes(), reinterpret_cast<unsigned char*>(result.data()));
        return result;
    }
};

TEST_F(Expressions, ConditionsCompareWholeValues) {
    for (const char* condition : {"CODIGO = \"12\"",
                                  "CODIGO='12   '",
                                  "( CODIGO <> \"1\" )",
                                  "VAZIO = \"\"",
                                  "CODIGO <> \"\"",
                                  "\"ÄO É\" $ NOME",
                                  "VAZIO $ NOME",
                                  "CODIGO $ '0 12 3'",
                                  "SUBSTR( NOME, 01, 04 ) = 'JOÄO'",
                                  "SUBSTR( VAZIO, 2, 1 ) $ \"NS \"",
                                  "RIGHT( NOME, 4 ) = 'RI'",
                                  "PLAIN( 'ão e' ) $ PLAIN( NOME )",
                                  "PLAIN( ' Àç×÷ÿ' ) = ' AC×÷Y'",
                                  "valor = -12.5",
                                  "VALOR < 0 AND VALOR >= -12.50",
                                  "VALOR + 13 > 0.49",
                                  "INCLUSAO = CTOD(\"29/02/2024\")",
                                  "INCLUSAO <> CTOD(\"99/99/9999\")",
                                  "NOT INCLUSAO < CTOD( '29/02/2024' )",
                                  "CODIGO = 'x' OR NOT CODIGO = 'y' AND ATIVO",
                                  "(CODIGO = 'x' OR CODIGO = '12') AND NOT NOT ATIVO",
                                  "NOME > 'JO' AND NOME < \"JÿZZ\"",
                                  "'\x27'' $ \"''\""})
        EXPECT_TRUE(meets(condition)) << condition;
    for (const char* condition :
         {"CODIGO = '1'", "CODIGO = ' 12'", "\"äo\" $ NOME", "CODIGO = 'x' AND ATIVO OR VALOR > 0",
          "'12 3' $ CODIGO", "NOT ATIVO", "INCLUSAO = CTOD(\"\")"})
        EXPECT_FALSE(meets(condition)) << condition;
}

TEST_F(Expressions, KeysJoinTextsAndOrderNumbers) {
    EXPECT_EQ(key("CODIGO+STR( VALOR, 7, 1 )+DTOS(INCLUSAO)"), "12     -12.520240229");
    EXPECT_EQ(key("STR( ( 10000 - VALOR ), 5 )+SUBSTR( CODIGO, 2, 1 )"), "100132");
    EXPECT_EQ(key("STR( VALOR, 2 )"), "**");
    EXPECT_EQ(key("NOME"), ansi("JOÄO ÉRI  "));
    EXPECT_EQ(key("CODIGO; VALOR").size(), 13u);

    std::string former;
    for (const char* value : {"-1000.00", "    -2.5", "        ", "     .01", "       9", "      10"}) {
        record.replace(16, 9, std::string(" ") + value);
        EXPECT_LT(former, key("VALOR")) << value;
        former = key("VALOR");
    }
}

TEST_F(Expressions, LeadingValuesMakeTheBeginningOfAKey) {
    KeyExpression compiled("CODIGO+STR( VALOR, 7, 2 )+DTOS(INCLUSAO)", layout);
    auto leading = [&](std::vector<KeyValue> values) { return compiled.leadingBytes(values); };
    auto number = KeyValue::ofNumber(-12.5);
    EXPECT_EQ(leading({KeyValue::ofText("12"), number}), "12    -12.50");
    EXPECT_EQ(leading({KeyValue::ofText("12"), number, KeyValue::ofDate(2460370)}),
              key("CODIGO+STR(VALOR,7,2)+DTOS(INCLUSAO)"));
    EXPECT_FALSE(leading({KeyValue::ofText("123456")}));
    EXPECT_FALSE(leading({KeyValue::ofText("12"), KeyValue::ofNumber(123456)}));
    EXPECT_FALSE(leading({number, number, number, number}));

    KeyExpression list("CODIGO;VALOR;INCLUSAO", layout);
    EXPECT_EQ(list.leadingBytes(std::vector{KeyValue::ofText("12"), number, KeyValue::ofText("29/02/2024")}),
              key("CODIGO;VALOR;INCLUSAO"));
}

TEST(AdtExpressions, ReadBinaryColumns) {
    RecordLayout layout{TableKind::Adt,
                        CharacterSet::Ansi,
                        {{"CODIGO", ColumnType::Text, 5, 3, 0},
                         {"QUANTIDADE", ColumnType::Integer, 8, 4, 0},
                         {"TAXA", ColumnType::Float, 12, 8, 0},
                         {"DIA", ColumnType::Date, 20, 4, 0}}};
    std::string record(24, '\0');
    int quantity = -3, day = 2460370;
    double rate = 0.25;
    std::memcpy(&record[8], &quantity, 4);
    std::memcpy(&record[12], &rate, 8);
    std::memcpy(&record[20], &day, 4);
    auto bytes = reinterpret_cast<const unsigned char*>(record.data());
    EXPECT_TRUE(Condition("CODIGO = '' AND QUANTIDADE = -3 AND TAXA = .25 AND DIA = CTOD('29/02/2024')",
                          layout)(bytes));
    EXPECT_EQ(KeyExpression("STR( QUANTIDADE, 4 )+DTOS(DIA)+CODIGO", layout).text(bytes), "  -320240229   ");
    record.replace(8, 4, std::string("\0\0\0\x80", 4));
    EXPECT_TRUE(Condition("QUANTIDADE = 0", layout)(bytes));
}

TEST_F(Expressions, FaultyTextIsAnErrorWithASentence) {
    std::string deep(100'000, '('), negative(100'000, '-'), longSum = "CODIGO", endless = "CODIGO = ''";
    for (int i = 0; i < 50'000; ++i) longSum += "+CODIGO", endless += " OR CODIGO = 'x'";
    for (const std::string& condition :
         {std::string(), std::string("CODIGO"), std::string("CODIGO = "), std::string("CODIGO = \"a"),
          std::string("CODIGO = 1"), std::string("FALTA = 1"), std::string("VALOR = 1.2.3"),
          std::string("VALOR $ 2"), std::string("CODIGO = 'a' b"), std::string("CTOD(CODIGO) = INCLUSAO"),
          std::string("STR(VALOR, 99999999999) = ''"), std::string("XYZ(CODIGO) = ''"),
          std::string("ATIVO AND VALOR"), std::string("\x01\xFF#"), std::string("NOT"), deep,
          negative + "1 = 1", longSum + "=''", endless})
        EXPECT_THROW(Condition(condition, layout), TableError) << condition.substr(0, 50);
    EXPECT_THROW(KeyExpression("CODIGO+VALOR", layout), TableError);
    EXPECT_THROW(KeyExpression("CODIGO;", layout), TableError);
    EXPECT_THROW(KeyExpression("", layout), TableError);
}

TEST_F(Expressions, AnyTextAndAnyRecordEndInAValueOrAnError) {
    const char* pieces[] = {
        "CODIGO", "NOME",  "VALOR", "INCLUSAO", "ATIVO", "VAZIO",   "\"A\"",  "'12'",  "\"\"",
        "0",      "10000", "1e5",   ".5",       "STR(",  "SUBSTR(", "PLAIN(", "DTOS(", "CTOD(",
        "(",      ")",     ")",     ",",        ",",     "+",       "-",      " AND ", " OR ",
        "NOT ",   "=",     "<>",    "<",        ">=",    "$",       ";",      "\"",    "\xFF"};
    std::mt19937 random(1);
    int sound = 0;
    for (int i = 0; i < 30'000; ++i) {
        std::string text;
        for (unsigned n = 1 + random() % 12; n; --n) text += pieces[random() % std::size(pieces)];
        for (char& byte : record) byte = random() % 4 ? char('0' + random() % 10) : char(random());
        try {
            Condition(text, layout)(bytes());
            ++sound;
        } catch (const TableError&) {
        }
        try {
            key(text);
            KeyExpression(text, layout).text(bytes());
            ++sound;
        } catch (const TableError&) {
        }
    }
    EXPECT_GT(sound, 1000);
}

}  // namespace
