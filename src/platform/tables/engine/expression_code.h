// The compiled form of key expressions and conditions: a small stack machine over the bytes of a record.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/tables/engine/expressions.h"

// What an instruction leaves on the stack. Texts are in page 1252 and always as wide as the compiler said.
struct ExpressionValue {
    const unsigned char* text = nullptr;
    int length = 0;
    double number = 0;  // also dates (Julian day, 0 = none) and truth values
};

enum class Op : unsigned char {
    TextColumn,      // as it stands in the record
    OemTextColumn,   // turned to page 1252
    AdtTextColumn,   // zeros only: never written, blank
    DecimalColumn,   // decimal text
    DoubleColumn,    // 8 bytes
    IntegerColumn,   // 4 bytes
    ShortColumn,     // 2 bytes
    DateTextColumn,  // YYYYMMDD
    JulianColumn,    // 4 bytes
    MomentColumn,    // 4 bytes of day, 4 bytes of milliseconds
    LogicalColumn,
    MarkIs,       // whether the record's first byte is `offset`
    TextLiteral,  // offset and length in the literals
    NumberLiteral,
    Join,           // two texts
    Slice,          // `length` bytes from `offset` of a text
    Plain,          // the letters of a text as capitals without accents
    NumberToText,   // right-aligned in `length`, with `decimals`
    DateToText,     // YYYYMMDD
    LogicalToText,  // T or F
    Choose,         // by a truth value, one of the two values after it
    Add,
    Subtract,
    TextLess,  // the comparisons leave 0 or 1
    TextEqual,
    NumberLess,
    NumberEqual,
    Contains,         // the first text within the second
    ContainsTrimmed,  // the same without the first one's trailing blanks
    Swap,
    Not,
    SkipIfFalse,  // to the instruction `offset`, the value stays; otherwise it is taken off
    SkipIfTrue,
};

struct Instruction {
    Op op;
    int offset = 0;
    int length = 0;
    int decimals = 0;
    int scratch = 0;  // where the instruction builds its text
    double number = 0;
};

struct ExpressionCode {
    // The elements of a ";" list: each leaves one value.
    enum Type { Text, Number, Date };
    struct Element {
        Type type;
        int end;    // the instruction after its last one
        int width;  // in key bytes
    };
    std::vector<Instruction> instructions;
    std::vector<Element> elements;
    std::string literals;
    std::vector<unsigned char> scratch;
    std::vector<ExpressionValue> stack;

    ExpressionValue run(const unsigned char* record, int begin, int end);
    RecordPart partOfRecord(const RecordLayout& layout) const;  // that the instructions read
};

// Below, at or above 0 as memcmp; the shorter text counts as padded with blanks.
int compareTexts(const ExpressionValue& a, const ExpressionValue& b);
// The number that a decimal text begins with, else 0.
double numberOfText(const char* begin, const char* end);
// Right-aligned, rounded half away from zero; all "*" when it does not fit.
void writeNumber(double number, int decimals, char* text, int width);
// "YYYYMMDD" and "dd/mm/yyyy"; 0 when it is no date.
int julianOfStoredDate(const unsigned char* text);
int julianOfTypedDate(std::string_view text);
void writeStoredDate(double julianDay, char* text);  // 8 characters, blank for 0
// Eight bytes that compare as the numbers do.
void writeSortable(double number, unsigned char* bytes);
