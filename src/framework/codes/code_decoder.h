// Decoders of coded columns: from the stored code to the number of a radio group, to other code sets and to
// texts, and back. Each decoder is a table; this is the one routine that reads them all.
#pragma once

#include <QStringView>
#include <QVariant>
#include <array>

// Directions that most decoders share.
enum class TtrgerTRADUZ {
    trgerCODIGOtoNUMERICO,
    trgerNUMERICOtoCODIGO,
    trgerCODIGOtoTEXTO,
    trgerNUMERICOtoTEXTO
};
using enum TtrgerTRADUZ;

// The forms of one code, column by column: its code, its number, then what the decoder needs. "%1" stands for
// the code that was looked up; an absent form gives no value.
using CodeForms = std::array<QStringView, 7>;

// A direction: looks in one column, answers with another. The default one gives no value.
struct CodeWay {
    int from = -1;
    int to = -1;
};

struct CodeTable {
    const CodeForms* rows = nullptr;  // the last one is for every code or number that is not in the table
    int count = 0;
    unsigned numbers = 0b10;  // the columns that hold numbers

    template <size_t N>
    constexpr CodeTable(const CodeForms (&forms)[N], unsigned numberColumns = 0b10)
        : rows(forms), count(N), numbers(numberColumns) {}

    // A number column is searched for `number`, any other one for `code`. Gives an int or a QString.
    QVariant decode(CodeWay way, const QString& code, int number) const;
};

// ADM_TRSITUATIxxx(trgerCODIGOtoTEXTO, "N") is "Inativo"; (trgerNUMERICOtoCODIGO, {}, 1) is "N".
template <class Direction>
class CodeDecoder {
  public:
    template <size_t N>
    constexpr CodeDecoder(CodeTable table, const CodeWay (&ways)[N]) : m_table(table) {
        static_assert(N <= kWays);
        for (size_t i = 0; i < N; ++i) m_ways[i] = ways[i];
    }
    // Number or text, as the direction says; an invalid variant when the decoder has no such direction.
    QVariant operator()(Direction direction, const QString& code, int number = 0) const {
        return m_table.decode(m_ways.at(static_cast<size_t>(direction)), code, number);
    }

    // What a code of the usual decoders is called.
    QString textOf(const QString& code) const { return (*this)(trgerCODIGOtoTEXTO, code).toString(); }

  private:
    static constexpr size_t kWays = 8;
    CodeTable m_table;
    std::array<CodeWay, kWays> m_ways{};
};
