// The fields of records of fixed width, so that a record reads like the table in its manual:
//
//   file.INCLUI_REG({fixed::text("Tipo", 2, "50"),
//                    fixed::digits("CNPJ", 14, party.cnpj),
//                    fixed::date("Emissão", note.day, "yyyyMMdd"),
//                    fixed::amount("Valor total", 13, 2, note.total),
//                    fixed::blanks(20)});
#pragma once

#include <QDate>
#include <QList>
#include <QString>
#include <initializer_list>
#include <string>
#include <string_view>

namespace fixed {

// Its text, in page 1252, is always as wide as was asked for. The name is the manual's, for whoever compares
// them.
struct Field {
    const char* name;
    std::string text;
    operator std::string_view() const { return text; }
};
using Record = QList<Field>;

// On the left, filled with blanks or cut; line ends and tabs become blanks.
Field text(const char* name, int width, const QString& value);
Field whole(const char* name, const QString& value);  // as long as it is
Field blanks(int width);
// Filled with zeros on the left; of what is too long the last digits stay.
Field number(const char* name, int width, qint64 value);
// The same for the digits of a text with dots and dashes: registration numbers, postal codes.
Field digits(const char* name, int width, const QString& value);
// Without a comma, and without further decimals: 19.996 with two of them is "1999". A minus stands first.
// Asterisks when it does not fit.
Field amount(const char* name, int width, int decimals, double value);
// Zeros for no date.
Field date(const char* name, const QDate& day, const QString& format = "ddMMyyyy");

template <class Texts = std::initializer_list<std::string_view>>
std::string joined(const Texts& texts) {
    size_t length = 0;
    for (const std::string_view text : texts) length += text.size();
    std::string record;
    record.reserve(length);
    for (const std::string_view text : texts) record += text;
    return record;
}

}  // namespace fixed

// For any text that goes into a record: a line end in it would begin another one.
QString inOneLine(QString text);
