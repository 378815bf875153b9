#include "platform/tables/engine/expressions.h"

#include <algorithm>
#include <charconv>

#include "platform/tables/engine/expression_compiler.h"
#include "platform/tables/structure.h"

namespace {

using Part = KeyExpression::Part;

std::string_view withoutTrailingBlanks(std::string_view text) {
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

double numberOf(const KeyValue& value) {
    if (value.kind != KeyValue::Text) return value.number;
    return numberOfText(value.text.data(), value.text.data() + value.text.size());
}

double dateOf(const KeyValue& value) {
    return value.kind == KeyValue::Text ? julianOfTypedDate(value.text) : value.number;
}

// The value as a text part of the key has it, without padding.
std::string textOf(const KeyValue& value, const Part& part) {
    if (part.kind == Part::NumberAsText) {
        std::string text(size_t(part.width), ' ');
        writeNumber(numberOf(value), part.decimals, text.data(), part.width);
        return text;
    }
    if (value.kind == KeyValue::Text) return std::string(withoutTrailingBlanks(value.text));
    if (value.kind == KeyValue::Logical) return value.number ? "T" : "F";
    char text[32];
    if (value.kind == KeyValue::Number)
        return {text, std::to_chars(text, text + sizeof text, value.number).ptr};
    writeStoredDate(value.number, text);
    return std::string(withoutTrailingBlanks({text, 8}));
}

// The value as wide as the part: a longer text is cut.
std::string bytesOf(const KeyValue& value, const Part& part) {
    const bool isSortable = part.kind == Part::Number || part.kind == Part::Date;
    std::string bytes = isSortable ? std::string() : textOf(value, part);
    bytes.resize(size_t(part.width), ' ');
    if (isSortable)
        writeSortable(part.kind == Part::Date ? dateOf(value) : numberOf(value),
                      reinterpret_cast<unsigned char*>(bytes.data()));
    return bytes;
}

KeyRange rangeOf(const Part& part, std::span<const ColumnBound> bounds) {
    KeyRange range;
    for (const ColumnBound& bound : bounds) {
        if (bound.column != part.column || bound.side == ColumnBound::Contains) continue;
        const std::string bytes = bytesOf(bound.value, part);
        if (bound.side == ColumnBound::Low)
            range.low = std::max(range.low, bytes);
        else if (range.high.empty() || bytes < range.high)
            range.high = bytes;
    }
    // Written as text, negative numbers and those that are too wide stand among the others. Constants are
    // never negative.
    const auto isTooWide = [&](const ColumnBound& bound) {
        return bound.column == part.column && bytesOf(bound.value, part).starts_with('*');
    };
    const bool isOrdered = part.kind != Part::NumberAsText || (!range.low.empty() && !range.high.empty() &&
                                                               std::ranges::none_of(bounds, isTooWide));
    return isOrdered ? range : KeyRange();
}

}  // namespace

RecordPart RecordPart::with(RecordPart other) const {
    return {std::min(begin, other.begin), std::max(end, other.end)};
}

unsigned char deletionMark(TableKind kind) {
    return kind == TableKind::Adt ? 5 : '*';
}

RecordLayout layoutOf(const Structure& structure, CharacterSet characters) {
    bool isAdt = structure.kind == TableKind::Adt;
    RecordLayout layout{structure.kind, characters, {}};
    int offset = isAdt ? 5 : 1;
    for (const Column& column : structure.columns) {
        int length = isAdt && column.type == ColumnType::Numeric ? 8 : column.length;
        layout.columns.push_back({column.name.toStdString(), column.type, offset, length, column.decimals});
        offset += length;
    }
    return layout;
}

KeyExpression::KeyExpression(std::string_view expression, const RecordLayout& layout)
    : m_code(std::make_unique<ExpressionCode>()) {
    m_parts = compileKey(expression, layout, *m_code);
    m_part = m_code->partOfRecord(layout);
    for (const auto& element : m_code->elements) m_width += element.width;
}

KeyExpression::KeyExpression(KeyExpression&&) noexcept = default;
KeyExpression& KeyExpression::operator=(KeyExpression&&) noexcept = default;
KeyExpression::~KeyExpression() = default;

unsigned char KeyExpression::padByte() const {
    auto isText = [](auto& element) { return element.type == ExpressionCode::Text; };
    return std::ranges::all_of(m_code->elements, isText) ? ' ' : 0;
}

void KeyExpression::evaluate(const unsigned char* record, unsigned char* key) const {
    int begin = 0;
    for (const auto& element : m_code->elements) {
        ExpressionValue value = m_code->run(record, begin, element.end);
        if (element.type == ExpressionCode::Text)
            std::copy_n(value.text, element.width, key);
        else
            writeSortable(value.number, key);
        key += element.width;
        begin = element.end;
    }
}

std::optional<std::string> KeyExpression::leadingBytes(std::span<const KeyValue> values) const {
    if (values.size() > m_parts.size()) return {};
    std::string key;
    key.reserve(size_t(m_width));
    for (size_t i = 0; i < values.size(); ++i) {
        const Part& part = m_parts[i];
        if (part.kind == Part::Number || part.kind == Part::Date) {
            key += bytesOf(values[i], part);
            continue;
        }
        const std::string text = textOf(values[i], part);
        const bool isTooWide = part.kind == Part::NumberAsText && text.starts_with('*');
        if (isTooWide || int(text.size()) > part.width) return {};
        key.append(text).append(size_t(part.width) - text.size(), ' ');
    }
    return key;
}

// Parts that have one value, and then one that has a range.
KeyRange KeyExpression::rangeWithin(std::span<const ColumnBound> bounds) const {
    KeyRange range;
    for (const Part& part : m_parts) {
        const KeyRange own = rangeOf(part, bounds);
        range.low += own.low;
        range.high += own.high;
        if (own.low.empty() || own.low != own.high) break;
    }
    return range;
}

std::string KeyExpression::text(const unsigned char* record) const {
    std::string text;
    int begin = 0;
    for (const auto& element : m_code->elements) {
        ExpressionValue value = m_code->run(record, begin, element.end);
        begin = element.end;
        char digits[32];
        if (element.type == ExpressionCode::Text) {
            text.append(reinterpret_cast<const char*>(value.text), size_t(value.length));
        } else if (element.type == ExpressionCode::Date) {
            writeStoredDate(value.number, digits);
            text.append(digits, 8);
        } else {
            text.append(digits, std::to_chars(digits, digits + sizeof digits, value.number).ptr);
        }
    }
    return text;
}

Condition::Condition(std::string_view condition, const RecordLayout& layout)
    : m_code(std::make_unique<ExpressionCode>()) {
    m_bounds = compileCondition(condition, layout, *m_code);
    m_part = m_code->partOfRecord(layout);
}

Condition::Condition(Condition&&) noexcept = default;
Condition& Condition::operator=(Condition&&) noexcept = default;
Condition::~Condition() = default;

bool Condition::operator()(const unsigned char* record) const {
    return m_code->run(record, 0, int(m_code->instructions.size())).number != 0;
}
