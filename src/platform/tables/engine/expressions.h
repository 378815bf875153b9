// Key expressions of index tags and conditions of filters, compiled once and evaluated on the bytes of a
// record.
//
// Expressions and all texts that go in and come out are in page 1252, whatever the file's character set.
// Faulty text throws TableError (BadExpression, NoSuchColumn) with a sentence that can be shown.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

enum class ColumnType : char;
enum class TableKind;
enum class CharacterSet;
struct Structure;

// A column as it lies in the record. In ADT files Numeric and Float are 8-byte doubles and dates are 4-byte
// Julian day numbers, in DBF files both are text.
struct StoredColumn {
    std::string name;
    ColumnType type;
    int offset;  // from the record's first byte, the deletion mark or state included
    int length;
    int decimals;
};

struct RecordLayout {
    TableKind kind;
    CharacterSet characters;
    std::vector<StoredColumn> columns;
};

// Some of a record's bytes.
struct RecordPart {
    int begin = 0, end = 0;
    int length() const { return end - begin; }
    bool holds(RecordPart other) const { return begin <= other.begin && other.end <= end; }
    RecordPart with(RecordPart other) const;  // and with what lies between them
};

unsigned char deletionMark(TableKind kind);  // the first byte of a deleted record

// The columns one after another, as a new file has them.
RecordLayout layoutOf(const Structure& structure, CharacterSet characters);

// A value to look for: a text, a number, a date as Julian day number (0 = none), or a truth value.
struct KeyValue {
    enum Kind { Text, Number, Date, Logical } kind;
    std::string text;
    double number = 0;

    static KeyValue ofText(std::string value) { return {Text, std::move(value), 0}; }
    static KeyValue ofNumber(double value) { return {Number, {}, value}; }
    static KeyValue ofDate(int julianDay) { return {Date, {}, double(julianDay)}; }
    static KeyValue ofLogical(bool value) { return {Logical, {}, double(value)}; }
};

// A column is at least, or at most, this value; or it contains it, once it is written as PLAIN() does.
struct ColumnBound {
    enum Side { Low, High, Contains } side;
    int column;
    KeyValue value;
};

// The first bytes of the lowest and the highest key that matter; empty: from the first, to the last.
struct KeyRange {
    std::string low, high;
};

struct ExpressionCode;

// The key of a tag: "CODCLIPED+EMITENFPED+STR( NUMEROPED, 7 )", "CODMATCRE;TIPCODCRE", "NUMEROPED".
//
// Key bytes compare with memcmp. Texts are padded with blanks and ordered by page 1252; numbers and dates
// are 8-byte sortable doubles; empty numbers and dates count as 0. An object serves one thread at a time.
class KeyExpression {
  public:
    // What one value of a seek stands for: an operand of the topmost "+" or ";".
    struct Part {
        enum Kind { Text, Number, Date, Logical, NumberAsText, DateAsText } kind;
        int width;        // in key bytes
        int decimals;     // of NumberAsText
        int column = -1;  // the place of the column that alone makes it; -1 when it is something else
    };

    KeyExpression(std::string_view expression, const RecordLayout& layout);
    KeyExpression(KeyExpression&&) noexcept;
    KeyExpression& operator=(KeyExpression&&) noexcept;
    ~KeyExpression();

    int width() const { return m_width; }  // of the whole key, in bytes
    const std::vector<Part>& parts() const { return m_parts; }
    // What index pages leave out at the end of a key: a blank when the key is text only, else 0.
    unsigned char padByte() const;

    void evaluate(const unsigned char* record, unsigned char* key) const;  // writes width() bytes
    RecordPart part() const { return m_part; }                             // that it looks at

    // The first bytes of all keys whose leading parts have these values, each compared whole. Nothing when no
    // record can have them: a text wider than its part, too many values.
    std::optional<std::string> leadingBytes(std::span<const KeyValue> values) const;

    // Holds the keys of all records within the bounds, and perhaps more.
    KeyRange rangeWithin(std::span<const ColumnBound> bounds) const;

    // The expression's value as a reader would write it: texts as wide as they are, numbers and dates as STR
    // and DTOS do, without leading blanks when alone.
    std::string text(const unsigned char* record) const;

  private:
    std::unique_ptr<ExpressionCode> m_code;
    std::vector<Part> m_parts;
    RecordPart m_part;
    int m_width = 0;
};

// What a filter or a tag with a condition asks of a record:
// SITUACLI = "A" AND ( "SILVA" $ RAZSOCCLI OR DATAINC >= CTOD("01/02/2020") ).
// Texts stand in single or double quotes, the same quote inside them written twice. Comparisons ignore
// trailing blanks and nothing else; a blank text is contained in every text. Conditions and keys may also use
// EMPTY( x ), DELETED() and IIF( condition, text, text ). An object serves one thread at a time.
class Condition {
  public:
    Condition(std::string_view condition, const RecordLayout& layout);
    Condition(Condition&&) noexcept;
    Condition& operator=(Condition&&) noexcept;
    ~Condition();

    bool operator()(const unsigned char* record) const;
    const std::vector<ColumnBound>& bounds() const { return m_bounds; }  // that all its records keep within
    RecordPart part() const { return m_part; }                           // that it looks at

  private:
    std::vector<ColumnBound> m_bounds;
    RecordPart m_part;
    std::unique_ptr<ExpressionCode> m_code;
};
