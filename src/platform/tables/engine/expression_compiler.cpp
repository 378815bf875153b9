#include "platform/tables/engine/expression_compiler.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "platform/files/ansi_text.h"
#include "platform/tables/engine/characters.h"
#include "platform/tables/structure.h"
#include "platform/tables/table_error.h"
#include "platform/tables/table_files.h"

namespace {

constexpr int maxNesting = 100;
constexpr int maxInstructions = 50'000;
constexpr int maxTextWidth = 65'535;
constexpr int maxScratch = 1 << 20;

[[noreturn]] void fail(const QString& sentence, std::string_view expression) {
    auto text = files::fromAnsi(expression.substr(0, 200));
    throw TableError(TableError::BadExpression, QStringLiteral("%1 na expressão: %2").arg(sentence, text));
}

char upper(char letter) {
    return letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter;
}

bool sameName(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char x, char y) { return upper(x) == upper(y); });
}

bool isNameLetter(char letter) {
    char c = upper(letter);
    return (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}

// A value that the compiled code will have left on the stack.
struct Operand {
    enum Type { Text, Number, Date, Logical } type;
    int width = 8;  // of texts, and of what stands for the value in a key
    int decimals = 0;
    KeyExpression::Part::Kind part;
    int column = -1;  // the place of the column that it is, perhaps written as text
    bool isLiteral = false;
    std::optional<KeyValue> constant{};
    std::vector<ColumnBound> bounds{};  // that hold whenever it is true
    int plainColumn = -1;               // the place of the column of which it is PLAIN()
};

using Part = KeyExpression::Part;

Operand textOperand(int width, Part::Kind part = Part::Text) {
    return {Operand::Text, width, 0, part};
}
Operand numberOperand() {
    return {Operand::Number, 8, 0, Part::Number};
}
Operand dateOperand() {
    return {Operand::Date, 8, 0, Part::Date};
}
Operand logicalOperand() {
    return {Operand::Logical, 1, 0, Part::Logical};
}

Operand withConstant(Operand operand, KeyValue value) {
    operand.constant = std::move(value);
    return operand;
}

// What a comparison of a column with a constant says of the column.
std::vector<ColumnBound> boundsOf(const Operand& left, std::string_view sign, const Operand& right) {
    if (sign == "$" && left.constant && right.plainColumn >= 0)
        return {{ColumnBound::Contains, right.plainColumn, *left.constant}};
    const bool isTurned = left.constant.has_value();
    const Operand &column = isTurned ? right : left, &value = isTurned ? left : right;
    const bool isAsStored = column.part != Part::NumberAsText && column.part != Part::DateAsText;
    if (column.column < 0 || !isAsStored || !value.constant || sign == "<>" || sign == "$") return {};
    const ColumnBound low{ColumnBound::Low, column.column, *value.constant};
    const ColumnBound high{ColumnBound::High, column.column, *value.constant};
    if (sign == "=") return {low, high};
    return {(sign[0] == '>') != isTurned ? low : high};
}

// Reads an expression from left to right and writes its code as it goes.
class Compiler {
  public:
    Compiler(std::string_view text, const RecordLayout& layout, ExpressionCode& code)
        : m_text(text), m_layout(layout), m_code(code) {
        advance();
    }

    std::vector<ColumnBound> compileCondition() {
        const Operand whole = condition();
        requireLogical(whole);
        finish();
        return whole.bounds;
    }

    std::vector<Part> compileKey() {
        std::vector<Part> parts;
        do {
            auto first = parts.size();
            Operand element = sum(&parts);
            if (element.type != Operand::Text) {
                parts.resize(first);
                parts.push_back(partOf(element));
            }
            if (element.type == Operand::Logical) add({.op = Op::LogicalToText}, 0, 1);
            auto type = element.type == Operand::Number ? ExpressionCode::Number
                        : element.type == Operand::Date ? ExpressionCode::Date
                                                        : ExpressionCode::Text;
            m_code.elements.push_back({type, int(m_code.instructions.size()), element.width});
            m_depth = 0;
        } while (accept(";"));
        finish();
        return parts;
    }

  private:
    enum class Token { End, Name, Number, Text, Sign };

    // The next token; texts lose their quotes.
    void advance() {
        while (m_at < m_text.size() && static_cast<unsigned char>(m_text[m_at]) <= ' ') ++m_at;
        auto begin = m_at;
        if (m_at == m_text.size()) {
            m_kind = Token::End;
            m_token = {};
            return;
        }
        char first = m_text[m_at];
        bool isNumber = (first >= '0' && first <= '9') || first == '.';
        if (first == '"' || first == '\'') return readText(first);
        if (isNumber || isNameLetter(first)) {
            while (m_at < m_text.size() && (isNameLetter(m_text[m_at]) || (isNumber && m_text[m_at] == '.')))
                ++m_at;
            m_kind = isNumber ? Token::Number : Token::Name;
        } else {
            auto pair = m_text.substr(m_at, 2);
            m_at += pair == "<>" || pair == "<=" || pair == ">=" ? 2 : 1;
            m_kind = Token::Sign;
        }
        m_token = m_text.substr(begin, m_at - begin);
    }

    void readText(char quote) {
        m_kind = Token::Text;
        m_literal.clear();
        for (++m_at; m_at < m_text.size(); ++m_at) {
            if (m_text[m_at] == quote) {
                ++m_at;
                if (m_at == m_text.size() || m_text[m_at] != quote) {
                    m_token = {};
                    return;
                }
            }
            m_literal += m_text[m_at];
        }
        fail(QStringLiteral("Falta fechar as aspas"), m_text);
    }

    bool accept(std::string_view sign) {
        if (m_kind != Token::Sign || m_token != sign) return false;
        advance();
        return true;
    }

    bool acceptWord(std::string_view word) {
        if (m_kind != Token::Name || !sameName(m_token, word)) return false;
        advance();
        return true;
    }

    void expect(std::string_view sign) {
        if (!accept(sign))
            fail(QStringLiteral("Falta \"%1\"").arg(QLatin1String(sign.data(), sign.size())), m_text);
    }

    void finish() {
        if (m_kind != Token::End) fail(QStringLiteral("Sobra texto no final"), m_text);
        m_code.scratch.resize(m_scratch);
        m_code.stack.resize(m_maxDepth + 1);
    }

    // `change` is what the instruction does to the height of the stack, `built` the text that it makes.
    int add(Instruction instruction, int change, int built = 0) {
        instruction.scratch = m_scratch;
        m_scratch += built;
        m_depth += change;
        m_maxDepth = std::max(m_maxDepth, m_depth);
        if (m_code.instructions.size() >= maxInstructions || m_scratch > maxScratch || built > maxTextWidth)
            fail(QStringLiteral("Há termos demais"), m_text);
        m_code.instructions.push_back(instruction);
        return int(m_code.instructions.size()) - 1;
    }

    struct Nesting {
        explicit Nesting(Compiler& compiler) : owner(compiler) {
            if (++owner.m_nesting > maxNesting) fail(QStringLiteral("Há parênteses demais"), owner.m_text);
        }
        ~Nesting() { --owner.m_nesting; }
        Compiler& owner;
    };

    void requireLogical(const Operand& operand) {
        if (operand.type != Operand::Logical) fail(QStringLiteral("Falta uma comparação"), m_text);
    }

    // Terms joined by one word; the first one that decides ends the evaluation.
    template <class Term>
    Operand joined(std::string_view word, Op skip, Term term) {
        Operand first = term();
        std::vector<int> skips;
        while (acceptWord(word)) {
            requireLogical(first);
            skips.push_back(add({.op = skip}, -1));
            const Operand next = term();
            requireLogical(next);
            if (skip == Op::SkipIfFalse)
                first.bounds.insert(first.bounds.end(), next.bounds.begin(), next.bounds.end());
            else
                first.bounds.clear();
        }
        for (int place : skips) m_code.instructions[place].offset = int(m_code.instructions.size());
        return first;
    }

    Operand condition() {
        return joined("OR", Op::SkipIfTrue,
                      [this] { return joined("AND", Op::SkipIfFalse, [this] { return negation(); }); });
    }

    Operand negation() {
        int count = 0;
        while (acceptWord("NOT")) ++count;
        Operand operand = comparison();
        if (count) requireLogical(operand);
        if (count % 2 == 0) return operand;
        add({.op = Op::Not}, 0);
        operand.bounds.clear();
        return operand;
    }

    Operand comparison() {
        auto leftBegin = m_code.instructions.size();
        Operand left = sum(nullptr);
        if (m_kind != Token::Sign) return left;
        for (std::string_view sign : {"=", "<>", "<", ">", "<=", ">=", "$"}) {
            if (m_token != sign) continue;
            advance();
            auto rightBegin = m_code.instructions.size();
            Operand right = sum(nullptr);
            if (left.type != right.type) fail(QStringLiteral("Há tipos diferentes numa comparação"), m_text);
            std::span<Instruction> code(m_code.instructions);
            bool sameOrWithin = sign == "=" || sign == "<>" || sign == "$";
            if (sameOrWithin && left.isLiteral && !right.isLiteral)
                keepAsStored(code.subspan(rightBegin), code[leftBegin]);
            else if (sameOrWithin && right.isLiteral)
                keepAsStored(code.subspan(leftBegin, rightBegin - leftBegin), code[rightBegin]);
            compare(sign, left);
            Operand result = logicalOperand();
            result.bounds = boundsOf(left, sign, right);
            return result;
        }
        return left;
    }

    void compare(std::string_view sign, const Operand& left) {
        bool isText = left.type == Operand::Text;
        if (sign == "$") {
            if (!isText) fail(QStringLiteral("\"$\" só compara textos"), m_text);
            add({.op = left.isLiteral ? Op::Contains : Op::ContainsTrimmed}, -1);
            return;
        }
        if (sign == ">" || sign == "<=") add({.op = Op::Swap}, 0);
        if (sign == "=" || sign == "<>")
            add({.op = isText ? Op::TextEqual : Op::NumberEqual}, -1);
        else
            add({.op = isText ? Op::TextLess : Op::NumberLess}, -1);
        if (sign == "<>" || sign == "<=" || sign == ">=") add({.op = Op::Not}, 0);
    }

    // Whether a column of page 850, or a piece of one, equals or holds a literal is seen without turning each
    // record's text to page 1252: the literal is turned instead, once.
    void keepAsStored(std::span<Instruction> column, Instruction& literal) {
        auto isSlice = [](const Instruction& code) { return code.op == Op::Slice; };
        if (column[0].op != Op::OemTextColumn || !std::ranges::all_of(column.subspan(1), isSlice)) return;
        column[0].op = Op::TextColumn;
        for (int i = 0; i < literal.length; ++i) {
            char& letter = m_code.literals[literal.offset + i];
            letter = char(oemOfAnsi[static_cast<unsigned char>(letter)]);
        }
    }

    // `parts` receives what the terms of a text stand for in a key.
    Operand sum(std::vector<Part>* parts) {
        Operand total = term();
        if (parts) parts->push_back(partOf(total));
        while (m_kind == Token::Sign && (m_token == "+" || m_token == "-")) {
            bool minus = m_token == "-";
            advance();
            Operand next = term();
            if (parts) parts->push_back(partOf(next));
            total = minus ? difference(total, next) : joinedOrAdded(total, next);
        }
        return total;
    }

    Operand joinedOrAdded(const Operand& left, const Operand& right) {
        if (left.type == Operand::Text && right.type == Operand::Text) {
            int width = left.width + right.width;
            add({.op = Op::Join}, -1, width);
            return textOperand(width);
        }
        bool isDate = left.type == Operand::Date || right.type == Operand::Date;
        if (left.type == Operand::Text || left.type == Operand::Logical || right.type == Operand::Text ||
            right.type == Operand::Logical || (isDate && left.type == right.type))
            fail(QStringLiteral("Há tipos diferentes numa soma"), m_text);
        add({.op = Op::Add}, -1);
        return isDate ? dateOperand() : numberOperand();
    }

    Operand difference(const Operand& left, const Operand& right) {
        bool isPossible = right.type == Operand::Number || right.type == Operand::Date;
        if (!isPossible || (left.type != Operand::Date && left.type != right.type))
            fail(QStringLiteral("Só se subtraem números e datas"), m_text);
        add({.op = Op::Subtract}, -1);
        return left.type == right.type ? numberOperand() : dateOperand();
    }

    Operand term() {
        Nesting nesting(*this);
        if (accept("-")) {
            add({.op = Op::NumberLiteral}, 1);
            return difference(numberOperand(), term());
        }
        if (accept("(")) {
            Operand inner = condition();
            expect(")");
            return inner;
        }
        if (m_kind == Token::Text) return textLiteral();
        if (m_kind == Token::Number) {
            double number = 0;
            auto end = m_token.data() + m_token.size();
            if (std::from_chars(m_token.data(), end, number, std::chars_format::fixed).ptr != end)
                fail(QStringLiteral("Há um número inválido"), m_text);
            advance();
            add({.op = Op::NumberLiteral, .number = number}, 1);
            return withConstant(numberOperand(), KeyValue::ofNumber(number));
        }
        if (m_kind != Token::Name) fail(QStringLiteral("Falta um valor"), m_text);
        std::string_view name = m_token;
        advance();
        if (accept("(")) return function(name);
        size_t place = placeOf(name);
        Operand operand = column(m_layout.columns[place]);
        operand.column = int(place);
        return operand;
    }

    Operand textLiteral() {
        int offset = int(m_code.literals.size()), length = int(m_literal.size());
        Operand operand = withConstant(textOperand(length), KeyValue::ofText(m_literal));
        m_code.literals += m_literal;
        advance();
        add({.op = Op::TextLiteral, .offset = offset, .length = length}, 1);
        operand.isLiteral = true;
        return operand;
    }

    size_t placeOf(std::string_view name) {
        for (size_t i = 0; i < m_layout.columns.size(); ++i)
            if (sameName(m_layout.columns[i].name, name)) return i;
        auto text = files::fromAnsi(name);
        throw TableError(TableError::NoSuchColumn, QStringLiteral("A tabela não tem a coluna %1").arg(text),
                         {}, text);
    }

    Operand column(const StoredColumn& column) {
        int offset = column.offset, length = column.length;
        bool isAdt = m_layout.kind == TableKind::Adt;
        auto number = [&](Op op) {
            return add({.op = op, .offset = offset, .length = length}, 1), numberOperand();
        };
        auto date = [&](Op op) { return add({.op = op, .offset = offset}, 1), dateOperand(); };
        switch (column.type) {
            case ColumnType::Text:
                if (isAdt)
                    add({.op = Op::AdtTextColumn, .offset = offset, .length = length}, 1, length);
                else if (m_layout.characters == CharacterSet::Oem)
                    add({.op = Op::OemTextColumn, .offset = offset, .length = length}, 1, length);
                else
                    add({.op = Op::TextColumn, .offset = offset, .length = length}, 1);
                return textOperand(length);
            case ColumnType::Numeric:
            case ColumnType::Float:
                return number(isAdt ? Op::DoubleColumn : Op::DecimalColumn);
            case ColumnType::Double:
                return number(Op::DoubleColumn);
            case ColumnType::Integer:
            case ColumnType::AutoNumber:
                return number(Op::IntegerColumn);
            case ColumnType::Short:
                return number(Op::ShortColumn);
            case ColumnType::Date:
                return date(isAdt ? Op::JulianColumn : Op::DateTextColumn);
            case ColumnType::DateTime:
                return date(Op::MomentColumn);
            case ColumnType::Logical:
                add({.op = Op::LogicalColumn, .offset = offset}, 1);
                return logicalOperand();
            case ColumnType::Memo:
                break;
        }
        fail(QStringLiteral("Um memo não serve"), m_text);
    }

    Operand function(std::string_view name) {
        if (sameName(name, "CTOD")) {
            if (m_kind != Token::Text) fail(QStringLiteral("CTOD pede uma data entre aspas"), m_text);
            double day = julianOfTypedDate(m_literal);
            advance();
            expect(")");
            add({.op = Op::NumberLiteral, .number = day}, 1);
            return withConstant(dateOperand(), KeyValue::ofDate(int(day)));
        }
        if (sameName(name, "DELETED")) {
            expect(")");
            add({.op = Op::MarkIs, .offset = deletionMark(m_layout.kind)}, 1);
            return logicalOperand();
        }
        Operand argument = condition();
        Operand result = sameName(name, "STR")      ? numberAsText(argument)
                         : sameName(name, "DTOS")   ? dateAsText(argument)
                         : sameName(name, "SUBSTR") ? slice(argument)
                         : sameName(name, "RIGHT")  ? rightSlice(argument)
                         : sameName(name, "PLAIN")  ? plain(argument)
                         : sameName(name, "EMPTY")  ? emptiness(argument)
                         : sameName(name, "IIF")    ? choice(argument)
                                                    : unknownFunction(name);
        expect(")");
        return result;
    }

    [[noreturn]] Operand unknownFunction(std::string_view name) {
        fail(QStringLiteral("Função desconhecida (%1)").arg(files::fromAnsi(name)), m_text);
    }

    void require(const Operand& operand, Operand::Type type) {
        if (operand.type != type) fail(QStringLiteral("Uma função recebe um valor de outro tipo"), m_text);
    }

    Operand numberAsText(const Operand& number) {
        require(number, Operand::Number);
        int width = accept(",") ? constant(250) : 10;
        int decimals = accept(",") ? constant(std::min(15, std::max(0, width - 2))) : 0;
        add({.op = Op::NumberToText, .length = width, .decimals = decimals}, 0, width);
        Operand text = textOperand(width, Part::NumberAsText);
        text.decimals = decimals;
        text.column = number.column;
        return text;
    }

    Operand dateAsText(const Operand& date) {
        require(date, Operand::Date);
        add({.op = Op::DateToText}, 0, 8);
        Operand text = textOperand(8, Part::DateAsText);
        text.column = date.column;
        return text;
    }

    Operand slice(const Operand& text) {
        require(text, Operand::Text);
        expect(",");
        int start = std::clamp(constant(maxTextWidth) - 1, 0, text.width);
        int length = std::min(accept(",") ? constant(maxTextWidth) : maxTextWidth, text.width - start);
        add({.op = Op::Slice, .offset = start, .length = length}, 0);
        return textOperand(length);
    }

    Operand rightSlice(const Operand& text) {
        require(text, Operand::Text);
        expect(",");
        int length = std::min(constant(maxTextWidth), text.width);
        add({.op = Op::Slice, .offset = text.width - length, .length = length}, 0);
        return textOperand(length);
    }

    Operand plain(const Operand& text) {
        require(text, Operand::Text);
        if (!text.isLiteral) {
            add({.op = Op::Plain}, 0, text.width);
            Operand result = textOperand(text.width);
            if (text.part == Part::Text) result.plainColumn = text.column;
            return result;
        }
        const Instruction& literal = m_code.instructions.back();
        for (int i = 0; i < literal.length; ++i) {
            char& letter = m_code.literals[literal.offset + i];
            letter = char(plainOfAnsi[static_cast<unsigned char>(letter)]);
        }
        return withConstant(text, KeyValue::ofText(m_code.literals.substr(literal.offset, literal.length)));
    }

    Operand emptiness(const Operand& value) {
        add({.op = value.type == Operand::Text ? Op::TextLiteral : Op::NumberLiteral}, 1);
        compare("=", value);
        return logicalOperand();
    }

    // Between two texts of one width.
    Operand choice(const Operand& test) {
        require(test, Operand::Logical);
        int widths[2];
        for (int& width : widths) {
            expect(",");
            const Operand text = sum(nullptr);
            require(text, Operand::Text);
            width = text.width;
        }
        if (widths[0] != widths[1]) fail(QStringLiteral("IIF pede textos do mesmo tamanho"), m_text);
        add({.op = Op::Choose}, -2);
        return textOperand(widths[0]);
    }

    // A whole number written out in the expression, leading zeros allowed.
    int constant(int largest) {
        int number = -1;
        auto end = m_token.data() + m_token.size();
        if (m_kind != Token::Number || std::from_chars(m_token.data(), end, number).ptr != end ||
            number > largest || number < 0)
            fail(QStringLiteral("Falta um número inteiro até %1").arg(largest), m_text);
        advance();
        return number;
    }

    static Part partOf(const Operand& operand) {
        return {operand.part, operand.width, operand.decimals, operand.column};
    }

    std::string_view m_text;
    const RecordLayout& m_layout;
    ExpressionCode& m_code;
    size_t m_at = 0;
    Token m_kind = Token::End;
    std::string_view m_token;
    std::string m_literal;
    int m_depth = 0, m_maxDepth = 0, m_scratch = 0, m_nesting = 0;
};

}  // namespace

std::vector<ColumnBound> compileCondition(std::string_view text, const RecordLayout& layout,
                                          ExpressionCode& code) {
    return Compiler(text, layout, code).compileCondition();
}

std::vector<KeyExpression::Part> compileKey(std::string_view text, const RecordLayout& layout,
                                            ExpressionCode& code) {
    return Compiler(text, layout, code).compileKey();
}
