#include "platform/tables/engine/column_values.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

#include "platform/files/ansi_text.h"
#include "platform/tables/engine/characters.h"
#include "platform/tables/engine/expression_code.h"
#include "platform/tables/engine/little_endian.h"
#include "platform/tables/engine/memo_file.h"
#include "platform/tables/engine/record_file.h"
#include "platform/tables/table_error.h"
#include "platform/tables/table_files.h"

namespace {

using Letters = std::array<std::array<char16_t, 2>, 256>;  // each with its ending zero

Letters lettersOf(CharacterSet characters) {
    QByteArray bytes(256, '\0');
    for (int i = 0; i < 256; ++i) bytes[i] = char(characters == CharacterSet::Oem ? ansiOfOem[size_t(i)] : i);
    const QString text = files::fromAnsi(bytes);
    Letters letters;
    for (int i = 0; i < 256; ++i) letters[size_t(i)] = {text[i].unicode(), 0};
    return letters;
}

char upperCase(char letter) {
    return letter >= 'a' && letter <= 'z' ? char(letter - 32) : letter;
}

bool isBlank(const unsigned char* at, int length) {
    return std::all_of(at, at + length, [](unsigned char byte) { return byte == ' ' || byte == 0; });
}

double loadDouble(const unsigned char* at) {
    double number;
    std::memcpy(&number, at, sizeof number);
    return std::isfinite(number) ? number : 0;
}

int loadInteger(const unsigned char* at) {
    const auto number = int32_t(load32(at));
    return number == std::numeric_limits<int32_t>::min() ? 0 : number;
}

QDate dateOfJulian(qint64 day) {
    return day > 0 ? QDate::fromJulianDay(day) : QDate();
}

// The shortest decimal text that gives the number back.
std::string shortest(double number) {
    char digits[400];
    return {digits,
            std::to_chars(digits, digits + sizeof digits, number + 0.0, std::chars_format::fixed).ptr};
}

[[noreturn]] void refuse(const Column& column, const QString& value) {
    throw TableError(TableError::ValueTooWide,
                     QStringLiteral("O valor %1 não cabe na coluna %2.").arg(value, column.name), {},
                     column.name);
}

}  // namespace

QString fromStored(const unsigned char* bytes, int length, CharacterSet characters) {
    static const Letters oem = lettersOf(CharacterSet::Oem), ansi = lettersOf(CharacterSet::Ansi);
    const Letters& letters = characters == CharacterSet::Oem ? oem : ansi;
    // Most columns are switches: their texts need no memory of their own.
    if (length == 1) return QString::fromRawData(reinterpret_cast<const QChar*>(letters[*bytes].data()), 1);
    QString text(length, Qt::Uninitialized);
    auto* to = reinterpret_cast<char16_t*>(text.data());
    for (int i = 0; i < length; ++i) to[i] = letters[bytes[i]][0];
    return text;
}

std::string toStored(const QString& text, CharacterSet characters) {
    std::string bytes = files::toAnsiString(text);
    if (characters == CharacterSet::Oem)
        for (char& byte : bytes) byte = char(oemOfAnsi[uint8_t(byte)]);
    return bytes;
}

ColumnValues::ColumnValues(const RecordLayout& layout) : m_layout(layout) {
    size_t places = 16;
    while (places < layout.columns.size() * 2) places *= 2;
    m_places.assign(places, -1);
    for (const StoredColumn& column : layout.columns) {
        const ColumnKey& key = m_keys.emplace_back(column.name.c_str());
        size_t place = key.hash() & (places - 1);
        while (m_places[place] >= 0) place = (place + 1) & (places - 1);
        m_places[place] = short(m_columns.size());
        m_columns.append({QString::fromLatin1(column.name), column.type, column.length, column.decimals});
    }
}

void ColumnValues::useMemos(const std::string& path) {
    m_memos = std::make_shared<MemoFile>();
    if (!m_memos->open(path)) m_memos.reset();
}

int ColumnValues::indexOf(const char* name, const ColumnKey& key) const {
    for (size_t place = key.hash() & (m_places.size() - 1);; place = (place + 1) & (m_places.size() - 1)) {
        const short index = m_places[place];
        if (index < 0) return index;
        if (key == m_keys[size_t(index)] &&
            (key.isWhole() || qstricmp(name, m_layout.columns[size_t(index)].name.c_str()) == 0))
            return index;
    }
}

QString ColumnValues::text(const unsigned char* record, int index, bool trimmed) const {
    const StoredColumn& column = m_layout.columns[size_t(index)];
    const unsigned char* at = record + column.offset;
    int length = column.length;
    switch (column.type) {
        case ColumnType::Text:
            // A text that was never written holds zeros only.
            if (m_layout.kind == TableKind::Adt && isBlank(at, length))
                return trimmed ? QString() : QString(length, u' ');
            if (trimmed)
                while (length > 0 && at[length - 1] == ' ') --length;
            return fromStored(at, length, m_layout.characters);
        case ColumnType::Numeric:
        case ColumnType::Float:
            if (m_layout.kind == TableKind::Dbf) {
                const QString text = fromStored(at, length, m_layout.characters);
                return trimmed ? text.trimmed() : text;
            }
            if (isEmpty(record, index)) return {};
            // A double without stated decimals shows those that it has.
            return column.decimals ? QString::number(loadDouble(at), 'f', column.decimals)
                                   : QString::fromStdString(shortest(loadDouble(at)));
        case ColumnType::Date:
            return date(record, index).toString(QStringLiteral("dd/MM/yyyy"));
        case ColumnType::DateTime:
            return dateTime(record, index).toString(QStringLiteral("dd/MM/yyyy HH:mm:ss"));
        case ColumnType::Logical:
            return isEmpty(record, index) ? QString() : logical(record, index) ? "T" : "F";
        case ColumnType::Double:
            return QString::fromStdString(shortest(loadDouble(at)));
        case ColumnType::Memo: {
            const auto* digits = reinterpret_cast<const char*>(at);
            const double block = length == 4 ? load32(at) : numberOfText(digits, digits + length);
            if (!m_memos || block < 1 || block > std::numeric_limits<uint32_t>::max()) return {};
            const std::string memo = m_memos->read(uint32_t(block));
            return fromStored(reinterpret_cast<const unsigned char*>(memo.data()), int(memo.size()),
                              m_layout.characters);
        }
        default:
            return QString::number(int(number(record, index)));
    }
}

QString ColumnValues::part(const unsigned char* record, int index, int from, int length) const {
    const StoredColumn& column = m_layout.columns[size_t(index)];
    if (column.type != ColumnType::Text) return text(record, index, true).mid(from, length);
    const unsigned char* const at = record + column.offset + from;
    length = std::clamp(column.length - from, 0, length);
    while (length > 0 && at[length - 1] <= ' ') --length;
    return fromStored(at, length, m_layout.characters);
}

double ColumnValues::number(const unsigned char* record, int index) const {
    const StoredColumn& column = m_layout.columns[size_t(index)];
    const unsigned char* at = record + column.offset;
    switch (column.type) {
        case ColumnType::Numeric:
        case ColumnType::Float:
            if (m_layout.kind == TableKind::Adt) return loadDouble(at);
            [[fallthrough]];
        case ColumnType::Text: {
            const auto* text = reinterpret_cast<const char*>(at);
            return numberOfText(text, text + column.length);
        }
        case ColumnType::Double:
            return loadDouble(at);
        case ColumnType::Integer:
        case ColumnType::AutoNumber:
            return loadInteger(at);
        case ColumnType::Short: {
            const auto number = int16_t(load16(at));
            return number == std::numeric_limits<int16_t>::min() ? 0 : number;
        }
        case ColumnType::Logical:
            return logical(record, index);
        default:
            return 0;
    }
}

QDate ColumnValues::date(const unsigned char* record, int index) const {
    const StoredColumn& column = m_layout.columns[size_t(index)];
    const unsigned char* at = record + column.offset;
    if (column.type == ColumnType::DateTime) return dateOfJulian(loadInteger(at));
    if (column.type == ColumnType::Text) {
        const QByteArray typed = text(record, index, true).toLatin1();
        return dateOfJulian(julianOfTypedDate({typed.data(), size_t(typed.size())}));
    }
    if (column.type != ColumnType::Date) return {};
    return dateOfJulian(m_layout.kind == TableKind::Adt ? loadInteger(at) : julianOfStoredDate(at));
}

QDateTime ColumnValues::dateTime(const unsigned char* record, int index) const {
    const QDate day = date(record, index);
    if (!day.isValid()) return {};
    const StoredColumn& column = m_layout.columns[size_t(index)];
    if (column.type != ColumnType::DateTime) return day.startOfDay();
    return {day, QTime::fromMSecsSinceStartOfDay(
                     std::clamp(loadInteger(record + column.offset + 4), 0, 86399999))};
}

bool ColumnValues::logical(const unsigned char* record, int index) const {
    const StoredColumn& column = m_layout.columns[size_t(index)];
    const unsigned char byte = record[column.offset];
    return column.type == ColumnType::Logical || column.type == ColumnType::Text
               ? byte == 'T' || byte == 't' || byte == 'Y' || byte == 'y'
               : number(record, index) != 0;
}

QVariant ColumnValues::value(const unsigned char* record, int index) const {
    switch (m_layout.columns[size_t(index)].type) {
        case ColumnType::Text:
        case ColumnType::Memo:
            return text(record, index, true);
        case ColumnType::Date:
            return date(record, index);
        case ColumnType::DateTime:
            return dateTime(record, index);
        case ColumnType::Logical:
            return logical(record, index);
        case ColumnType::Integer:
        case ColumnType::Short:
        case ColumnType::AutoNumber:
            return int(number(record, index));
        default:
            return number(record, index);
    }
}

bool ColumnValues::isEmpty(const unsigned char* record, int index) const {
    const StoredColumn& column = m_layout.columns[size_t(index)];
    const unsigned char* at = record + column.offset;
    switch (column.type) {
        case ColumnType::Integer:
            return m_layout.kind == TableKind::Adt ? load32(at) == 0x80000000 : load32(at) == 0;
        case ColumnType::Double:
        case ColumnType::Short:
        case ColumnType::AutoNumber:
            return number(record, index) == 0;
        case ColumnType::DateTime:
            return !date(record, index).isValid();
        case ColumnType::Logical:
            return *at == ' ' || *at == '?' || *at == 0;
        default:
            return isBlank(at, column.length);
    }
}

void ColumnValues::clear(unsigned char* record, int index) const {
    clearColumn(record, m_layout.columns[size_t(index)], m_layout.kind);
}

void ColumnValues::setText(unsigned char* record, int index, const QString& value) const {
    const StoredColumn& column = m_layout.columns[size_t(index)];
    if (column.type != ColumnType::Text && value.trimmed().isEmpty()) return clear(record, index);
    switch (column.type) {
        case ColumnType::Text: {
            const std::string bytes = toStored(value, m_layout.characters);
            const size_t length = std::min(bytes.size(), size_t(column.length));
            unsigned char* at = record + column.offset;
            std::copy_n(bytes.data(), length, at);
            std::fill(at + length, at + column.length, ' ');
            return;
        }
        case ColumnType::Logical: {
            const char first = upperCase(value[0].toLatin1());
            return setLogical(record, index, first == 'T' || first == 'Y' || first == 'S' || first == '1');
        }
        case ColumnType::Date:
        case ColumnType::DateTime: {
            QDateTime moment = QDateTime::fromString(value.trimmed(), QStringLiteral("dd/MM/yyyy HH:mm:ss"));
            if (!moment.isValid()) {
                const QByteArray text = value.trimmed().toLatin1();
                int day = julianOfTypedDate({text.data(), size_t(text.size())});
                if (!day && text.size() == 8)
                    day = julianOfStoredDate(reinterpret_cast<const unsigned char*>(text.data()));
                if (!day && !value.trimmed().remove(u'/').trimmed().isEmpty())
                    refuse(m_columns[index], value);
                if (day) moment = dateOfJulian(day).startOfDay(Qt::UTC);
            }
            return setDateTime(record, index, moment);
        }
        case ColumnType::Memo:
            if (!m_memos) refuse(m_columns[index], value.left(20));
            if (const uint32_t block = m_memos->append(toStored(value, m_layout.characters));
                column.length == 4)
                store32(record + column.offset, block);
            else
                writeNumber(block, 0, reinterpret_cast<char*>(record + column.offset), column.length);
            return;
        default: {
            const QByteArray text = value.trimmed().replace(u',', u'.').toLatin1();
            double number = 0;
            const char* begin = text.data() + text.startsWith('+');
            const auto end =
                std::from_chars(begin, text.data() + text.size(), number, std::chars_format::fixed);
            if (end.ec != std::errc() || end.ptr != text.data() + text.size())
                refuse(m_columns[index], value);
            setNumber(record, index, number);
        }
    }
}

void ColumnValues::setNumber(unsigned char* record, int index, double value) const {
    const StoredColumn& column = m_layout.columns[size_t(index)];
    unsigned char* at = record + column.offset;
    const double whole = std::round(value);
    const auto refuseNumber = [&] { refuse(m_columns[index], QString::fromStdString(shortest(value))); };
    if (!std::isfinite(value)) refuse(m_columns[index], QString::number(value));
    switch (column.type) {
        case ColumnType::Text: {
            const std::string digits = shortest(value);
            if (int(digits.size()) > column.length) refuseNumber();
            return setText(record, index, QString::fromStdString(digits));
        }
        case ColumnType::Integer:
        case ColumnType::AutoNumber:
            if (std::abs(whole) > std::numeric_limits<int32_t>::max()) refuseNumber();
            return store32(at, uint32_t(int32_t(whole)));
        case ColumnType::Short:
            if (std::abs(whole) > std::numeric_limits<int16_t>::max()) refuseNumber();
            return store16(at, uint32_t(int32_t(whole)));
        case ColumnType::Logical:
            return setLogical(record, index, value != 0);
        case ColumnType::Numeric:
        case ColumnType::Float:
            if (m_layout.kind == TableKind::Dbf) {
                char digits[256];
                writeNumber(value, column.decimals, digits, column.length);
                if (digits[0] == '*') refuseNumber();
                std::copy_n(digits, column.length, at);
                return;
            }
            [[fallthrough]];
        case ColumnType::Double:
            std::memcpy(at, &value, sizeof value);
            return;
        default:
            refuseNumber();
    }
}

void ColumnValues::setDateTime(unsigned char* record, int index, const QDateTime& value) const {
    const StoredColumn& column = m_layout.columns[size_t(index)];
    unsigned char* at = record + column.offset;
    const QDate day = value.date();
    const bool storable = !day.isValid() || (day.year() > 0 && day.year() < 10000);
    if (!storable) refuse(m_columns[index], day.toString(Qt::ISODate));
    const auto julian = day.isValid() ? uint32_t(day.toJulianDay()) : 0;
    if (column.type == ColumnType::DateTime) {
        store32(at, julian);
        store32(at + 4, julian ? uint32_t(value.time().msecsSinceStartOfDay()) : 0);
    } else if (column.type == ColumnType::Text) {
        setText(record, index, day.toString(QStringLiteral("dd/MM/yyyy")));
    } else if (column.type != ColumnType::Date) {
        refuse(m_columns[index], day.toString(Qt::ISODate));
    } else if (m_layout.kind == TableKind::Adt) {
        store32(at, julian);
    } else {
        writeStoredDate(julian, reinterpret_cast<char*>(at));
    }
}

void ColumnValues::setLogical(unsigned char* record, int index, bool value) const {
    const StoredColumn& column = m_layout.columns[size_t(index)];
    if (column.type == ColumnType::Logical || column.type == ColumnType::Text)
        record[column.offset] = value ? 'T' : 'F';
    else
        setNumber(record, index, value);
}
