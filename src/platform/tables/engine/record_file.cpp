#include "platform/tables/engine/record_file.h"

#include <algorithm>
#include <ctime>
#include <vector>

#include "platform/tables/engine/little_endian.h"
#include "platform/tables/structure.h"
#include "platform/tables/table_error.h"
#include "platform/tables/table_files.h"

namespace {

const char adtSignature[] = "Advantage Table";
constexpr uint32_t adtHeaderLength = 400, adtColumnLength = 200;
constexpr size_t usualHeaderLength = 8 << 10;  // read with one call

// Where the state lies in the file, and its parts in those bytes.
constexpr uint32_t dbfState = 0, adtState = 24;
struct StatePlaces {
    int records, changing, grouped, version, indexVersion, lastRecord, machineStart;
};
constexpr StatePlaces dbfPlaces{4, 12, 14, 16, 20, 24, 30}, adtPlaces{0, 28, 29, 16, 20, 24, 30};

[[noreturn]] void corrupt(const std::string& path) {
    throw TableError(
        TableError::CorruptFile,
        QStringLiteral("O arquivo não é uma tabela ou está danificado. Restaure a cópia de segurança."),
        QString::fromStdString(path));
}

[[noreturn]] void cannotCreate(const std::string& path) {
    throw TableError(
        TableError::NoSpace,
        QStringLiteral("O arquivo não pode ser criado. Verifique a pasta, o espaço e as permissões."),
        QString::fromStdString(path));
}

struct AdtType {
    int code;
    ColumnType type;
    int length;  // 0: as stated
};
constexpr AdtType adtTypes[] = {
    {1, ColumnType::Logical, 1},   {3, ColumnType::Date, 4},        {4, ColumnType::Text, 0},
    {10, ColumnType::Float, 8},    {11, ColumnType::Integer, 4},    {12, ColumnType::Short, 2},
    {14, ColumnType::DateTime, 8}, {15, ColumnType::AutoNumber, 4}, {20, ColumnType::Text, 0},
    {10, ColumnType::Numeric, 8},  {10, ColumnType::Double, 8},
};

int dbfLength(const Column& column) {
    switch (column.type) {
        case ColumnType::Date:
        case ColumnType::Double:
            return 8;
        case ColumnType::Logical:
            return 1;
        case ColumnType::Memo:
            return 10;
        case ColumnType::Integer:
            return 4;
        default:
            return column.length;
    }
}

// Year, month and day of today as a DBF header has them.
void storeToday(unsigned char* to) {
    static time_t minute = -1;
    static unsigned char today[3];
    const time_t now = time(nullptr);
    if (now / 60 != minute) {
        minute = now / 60;
        tm parts{};
        localtime_r(&now, &parts);
        today[0] = uint8_t(parts.tm_year);
        today[1] = uint8_t(parts.tm_mon + 1);
        today[2] = uint8_t(parts.tm_mday);
    }
    std::copy_n(today, 3, to);
}

[[noreturn]] void refuse(const Structure& structure, const Column& column) {
    throw TableError(TableError::BadStatement,
                     QStringLiteral("A coluna %1 não pode existir nesta tabela: tipo ou tamanho inválido.")
                         .arg(column.name),
                     structure.name, column.name);
}

std::string dbfHeader(const Structure& structure, CharacterSet characters) {
    const size_t length = 32 + 32 * size_t(structure.columns.size()) + 1;
    std::string header(length, '\0');
    auto* bytes = reinterpret_cast<unsigned char*>(header.data());
    uint32_t offset = 1;
    bool memo = false;
    for (int i = 0; i < structure.columns.size(); ++i) {
        const Column& column = structure.columns[i];
        unsigned char* field = bytes + 32 + 32 * i;
        const QByteArray name = column.name.toLatin1();
        const int width = dbfLength(column);
        const bool known = QByteArrayView("CNFDLMIB").contains(char(column.type));
        const int widest = column.type == ColumnType::Text ? 65000 : 32;
        if (!known || name.isEmpty() || name.size() > 10 || width < 1 || width > widest)
            refuse(structure, column);
        std::copy(name.begin(), name.end(), field);
        field[11] = uint8_t(column.type);
        store32(field + 12, offset);
        field[16] = uint8_t(width);
        field[17] = column.type == ColumnType::Text ? uint8_t(width >> 8) : uint8_t(column.decimals);
        offset += uint32_t(width);
        memo |= column.type == ColumnType::Memo;
    }
    if (offset > 65535 || length > 65535) refuse(structure, structure.columns.back());
    bytes[0] = memo ? 0xF5 : 0x03;
    storeToday(bytes + 1);
    store16(bytes + 8, uint32_t(length));
    store16(bytes + 10, offset);
    bytes[29] = characters == CharacterSet::Oem ? 0x02 : 0x03;
    header.back() = 0x0D;
    return header + '\x1A';
}

std::string adtHeader(const Structure& structure) {
    const size_t length = adtHeaderLength + adtColumnLength * size_t(structure.columns.size());
    std::string header(length, '\0');
    auto* bytes = reinterpret_cast<unsigned char*>(header.data());
    std::copy(std::begin(adtSignature), std::end(adtSignature), bytes);
    uint32_t offset = 5;
    for (int i = 0; i < structure.columns.size(); ++i) {
        const Column& column = structure.columns[i];
        unsigned char* field = bytes + adtHeaderLength + adtColumnLength * uint32_t(i);
        const QByteArray name = column.name.toLatin1();
        const auto type = std::find_if(std::begin(adtTypes), std::end(adtTypes),
                                       [&](const AdtType& known) { return known.type == column.type; });
        if (type == std::end(adtTypes) || name.isEmpty() || name.size() > 127) refuse(structure, column);
        const int width = type->length ? type->length : column.length;
        if (width < 1 || width > 65000) refuse(structure, column);
        std::copy(name.begin(), name.end(), field);
        store16(field + 129, uint32_t(type->code));
        store16(field + 131, offset);
        store16(field + 135, uint32_t(width));
        field[139] = uint8_t(column.decimals);
        offset += uint32_t(width);
    }
    if (offset > 65535) refuse(structure, structure.columns.back());
    store32(bytes + 20, 1);
    store32(bytes + 32, uint32_t(length));
    store32(bytes + 36, offset);
    store32(bytes + 88, 16);
    store16(bytes + 356, 4);
    store16(bytes + 358, uint32_t(structure.columns.size()));
    return header;
}

}  // namespace

bool RecordFile::open(const std::string& path) {
    m_readOnly = !m_file.open(path, HostFile::Access::ReadWrite);
    if (m_readOnly && !m_file.open(path, HostFile::Access::Read)) return false;
    const std::string head = bytesAt(0, std::min<uint64_t>(usualHeaderLength, m_file.sizeWhenOpened()));
    m_layout.columns.clear();
    if (head.size() >= 64 && head.compare(0, 15, adtSignature) == 0)
        readAdtHeader(head);
    else
        readDbfHeader(head);
    const bool isCut = m_firstRecord > head.size() && m_firstRecord > m_file.size();
    if (m_layout.columns.empty() || isCut) corrupt(path);
    std::copy_n(head.begin() + (m_layout.kind == TableKind::Adt ? adtState : dbfState), m_stateBytes.size(),
                m_stateBytes.begin());
    return true;
}

void RecordFile::openEmptyCopyOf(const RecordFile& other, const std::string& path) {
    std::string header(other.m_firstRecord, '\0');
    if (other.m_file.read(header.data(), header.size(), 0) != header.size()) corrupt(other.m_file.path());
    HostFile copy;
    if (!copy.open(path, HostFile::Access::Create)) cannotCreate(path);
    copy.write(header.data(), header.size(), 0);
    copy.close();
    if (!open(path)) cannotCreate(path);
}

std::string RecordFile::bytesAt(uint64_t offset, size_t most) const {
    std::string bytes(most, '\0');
    bytes.resize(m_file.read(bytes.data(), most, offset));
    return bytes;
}

void RecordFile::readDbfHeader(const std::string& head) {
    const auto* bytes = reinterpret_cast<const unsigned char*>(head.data());
    const bool known = head.size() >= 65 && QByteArrayView("\x03\x30\x31\x83\x8B\xF5").contains(head[0]);
    if (!known) corrupt(m_file.path());
    m_layout.kind = TableKind::Dbf;
    m_layout.characters = bytes[29] == 0x03 || bytes[29] == 0x57 ? CharacterSet::Ansi : CharacterSet::Oem;
    m_hasMemo = bytes[0] != 0x03 && bytes[0] != 0x83 && bytes[0] != 0x8B;
    m_indexed = (bytes[28] & 1) != 0;
    m_firstRecord = load16(bytes + 8);
    m_recordLength = load16(bytes + 10);
    m_validMark = ' ';
    m_deletedMark = deletionMark(TableKind::Dbf);
    int offset = 1;
    const std::string all =
        m_firstRecord <= head.size() ? head.substr(0, m_firstRecord) : bytesAt(0, m_firstRecord);
    for (size_t at = 32; at + 32 < all.size() && all[at] != 0x0D; at += 32) {
        const auto* field = reinterpret_cast<const unsigned char*>(all.data()) + at;
        StoredColumn column;
        column.name.assign(reinterpret_cast<const char*>(field),
                           strnlen(reinterpret_cast<const char*>(field), 11));
        const bool typed = QByteArrayView("CNFDLMIB").contains(char(field[11]));
        column.type = typed ? ColumnType(field[11]) : ColumnType::Text;
        column.offset = offset;
        column.length = field[16];
        column.decimals = field[17];
        if (field[11] == 'C') {
            column.length += field[17] * 256;
            column.decimals = 0;
        }
        const int needed = column.type == ColumnType::Date || column.type == ColumnType::Double ? 8
                           : column.type == ColumnType::Integer                                 ? 4
                                                                                                : 1;
        offset += column.length;
        if (column.name.empty() || column.length < needed || offset > int(m_recordLength))
            corrupt(m_file.path());
        m_layout.columns.push_back(std::move(column));
    }
    if (m_firstRecord < 33) corrupt(m_file.path());
}

void RecordFile::readAdtHeader(const std::string& head) {
    const auto* bytes = reinterpret_cast<const unsigned char*>(head.data());
    m_layout.kind = TableKind::Adt;
    m_layout.characters = CharacterSet::Ansi;
    m_hasMemo = false;
    m_firstRecord = load32(bytes + 32);
    m_recordLength = load32(bytes + 36);
    m_validMark = 4;
    m_deletedMark = deletionMark(TableKind::Adt);
    const uint32_t columns = head.size() > 360 ? load16(bytes + 358) : 0;
    const size_t length = size_t(columns) * adtColumnLength;
    const std::string fields = adtHeaderLength + length <= head.size() ? head.substr(adtHeaderLength, length)
                                                                       : bytesAt(adtHeaderLength, length);
    const bool whole = fields.size() == size_t(columns) * adtColumnLength;
    if (!whole || m_firstRecord < adtHeaderLength + fields.size() || m_recordLength > 65535)
        corrupt(m_file.path());
    for (uint32_t i = 0; i < columns; ++i) {
        const auto* field = reinterpret_cast<const unsigned char*>(fields.data()) + adtColumnLength * i;
        const auto type = std::find_if(std::begin(adtTypes), std::end(adtTypes), [&](const AdtType& known) {
            return known.code == load16(field + 129);
        });
        StoredColumn column;
        column.name.assign(reinterpret_cast<const char*>(field),
                           strnlen(reinterpret_cast<const char*>(field), 128));
        column.type = type == std::end(adtTypes) ? ColumnType::Text : type->type;
        column.offset = load16(field + 131);
        column.length = load16(field + 135);
        column.decimals = field[139];
        const int needed = type == std::end(adtTypes) || !type->length ? 1 : type->length;
        if (column.name.empty() || column.offset < 5 || column.length < needed ||
            column.offset + column.length > int(m_recordLength))
            corrupt(m_file.path());
        m_layout.columns.push_back(std::move(column));
    }
}

RecordFile::State RecordFile::stateIn(const unsigned char* bytes) const {
    const StatePlaces& places = m_layout.kind == TableKind::Adt ? adtPlaces : dbfPlaces;
    return {load32(bytes + places.records),
            load32(bytes + places.version),
            load32(bytes + places.indexVersion),
            load32(bytes + places.lastRecord),
            bytes[places.changing] != 0,
            bytes[places.grouped] != 0,
            uint16_t(load16(bytes + places.machineStart))};
}

RecordFile::State RecordFile::readState() const {
    unsigned char bytes[32];
    if (!m_file.readHead(bytes, sizeof bytes, m_layout.kind == TableKind::Adt ? adtState : dbfState))
        corrupt(m_file.path());
    return stateIn(bytes);
}

void RecordFile::writeState(const State& state) {
    const bool adt = m_layout.kind == TableKind::Adt;
    const StatePlaces& places = adt ? adtPlaces : dbfPlaces;
    const uint32_t start = adt ? adtState : dbfState;
    auto* bytes = m_stateBytes.data();
    // The rest of these bytes never changes while the table is open.
    if (!load32(bytes + 8) && m_file.read(bytes, m_stateBytes.size(), start) != m_stateBytes.size())
        corrupt(m_file.path());
    store32(bytes + places.records, state.records);
    store32(bytes + places.version, state.version);
    store32(bytes + places.indexVersion, state.indexVersion);
    store32(bytes + places.lastRecord, state.lastRecord);
    bytes[places.changing] = state.changing;
    bytes[places.grouped] = state.grouped;
    store16(bytes + places.machineStart, state.machineStart);
    if (!adt) storeToday(bytes + 1);
    m_file.write(bytes, m_stateBytes.size(), start);
}

uint32_t RecordFile::recordsIn(uint64_t fileSize) const {
    return fileSize <= m_firstRecord
               ? 0
               : uint32_t(std::min<uint64_t>((fileSize - m_firstRecord) / m_recordLength, 0x7FFFFF00));
}

void RecordFile::readRecords(unsigned char* to, uint32_t first, uint32_t count, RecordPart wanted) const {
    for (; count > 0 && readMapped(to, first, wanted); ++first, --count) to += m_recordLength;
    const size_t size = size_t(count) * m_recordLength;
    if (size == 0) return;
    if (m_file.read(to, size, offsetOf(first)) != size) corrupt(m_file.path());
    // Whoever reads much at once goes through the table, which costs more in mapped pages.
    if (count == 1) m_file.expectMoreReads(offsetOf(first));
}

// Where somebody has cut the file, the rest of its last page reads as zeros, and so does the mark of the next
// record.
bool RecordFile::readMapped(unsigned char* to, uint32_t record, RecordPart part) const {
    const uint64_t offset = offsetOf(record);
    if (!m_file.readMapped(to + part.begin, size_t(part.end - part.begin), offset + uint64_t(part.begin)))
        return false;
    unsigned char next = 0;
    return to[part.end - 1] != 0 || (m_file.readMapped(&next, 1, offset + m_recordLength) && next != 0) ||
           offset + m_recordLength <= m_file.size();
}

void RecordFile::writeRecords(const unsigned char* bytes, uint32_t first, uint32_t count) {
    m_file.write(bytes, size_t(count) * m_recordLength, offsetOf(first));
}

void RecordFile::appendRecords(std::vector<unsigned char>& bytes, uint32_t first) {
    if (m_layout.kind == TableKind::Dbf) bytes.push_back(0x1A);
    m_file.write(bytes.data(), bytes.size(), offsetOf(first));
}

void RecordFile::writeEnd(uint32_t records) {
    if (m_layout.kind == TableKind::Dbf) m_file.write("\x1A", 1, offsetOf(records + 1));
}

void RecordFile::cutAfter(uint32_t records) {
    m_file.resize(offsetOf(records + 1));
    writeEnd(records);
}

void RecordFile::markIndexed(bool indexed) {
    if (m_layout.kind != TableKind::Dbf) return;
    const unsigned char mark = indexed ? 1 : 0;
    m_file.write(&mark, 1, 28);
    m_indexed = indexed;
    m_stateBytes = {};
}

void RecordFile::clearRecord(unsigned char* record) const {
    const bool adt = m_layout.kind == TableKind::Adt;
    std::fill_n(record, m_recordLength, adt ? 0 : ' ');
    record[0] = m_validMark;
    for (const StoredColumn& column : m_layout.columns)
        if (!adt || column.type != ColumnType::Text) clearColumn(record, column, m_layout.kind);
}

void clearColumn(unsigned char* record, const StoredColumn& column, TableKind kind) {
    unsigned char* at = record + column.offset;
    const bool adt = kind == TableKind::Adt;
    switch (column.type) {
        case ColumnType::Integer:
            std::fill_n(at, column.length, 0);
            if (adt) store32(at, 0x80000000);
            break;
        case ColumnType::Double:
        case ColumnType::Short:
        case ColumnType::DateTime:
        case ColumnType::AutoNumber:
            std::fill_n(at, column.length, 0);
            break;
        default:
            std::fill_n(at, column.length, adt && column.type != ColumnType::Text ? 0 : ' ');
    }
}

void createRecordFile(const std::string& path, const Structure& structure, CharacterSet characters) {
    if (structure.columns.isEmpty())
        throw TableError(TableError::BadStatement,
                         QStringLiteral("Uma tabela precisa de ao menos uma coluna."), structure.name);
    const bool adt = structure.kind == TableKind::Adt;
    std::string header = adt ? adtHeader(structure) : dbfHeader(structure, characters);
    HostFile file;
    if (!file.open(path, HostFile::Access::Create)) cannotCreate(path);
    const auto start = size_t(adt ? adtState + adtPlaces.machineStart : dbfState + dbfPlaces.machineStart);
    store16(reinterpret_cast<unsigned char*>(header.data()) + start, file.startOfMachine());
    file.write(header.data(), header.size(), 0);
}
