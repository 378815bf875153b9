#include "platform/tables/open_table.h"

#include <filesystem>
#include <map>
#include <vector>

#include "platform/tables/structure.h"
#include "platform/tables/table_error.h"

namespace {

// Locks lie where no data ever is.
constexpr uint64_t headerByte = 0x7FFFFFFE;  // held by who writes; record n has the n-th byte before it
constexpr uint64_t holdByte = 0x80000000;    // shared by all who have the table open

// What was true this short while ago is true now: no other station can have written since then and told
// anybody of it.
constexpr auto oneMoment = std::chrono::microseconds(10);

std::map<HostFile::Identity, std::weak_ptr<OpenTable>>& openTables() {
    static std::map<HostFile::Identity, std::weak_ptr<OpenTable>> tables;
    return tables;
}

}  // namespace

// Holds the header lock; the state is the true one and stays so until the end.
class OpenTable::Writing {
  public:
    explicit Writing(OpenTable& table) : m_table(table) {
        if (table.m_records.isReadOnly())
            throw TableError(TableError::NoSpace, QStringLiteral("O arquivo está protegido contra gravação."),
                             QString::fromStdString(table.m_records.file().path()));
        if (!table.m_exclusive) {
            table.m_records.file().lock(headerByte, HostFile::Lock::Exclusive);
            table.m_state = table.m_records.readState();
        }
        table.m_writing = true;
    }
    ~Writing() {
        m_table.m_writing = false;
        m_table.m_unconfirmed = false;
        if (!m_table.m_exclusive) m_table.m_records.file().unlock(headerByte);
    }
    Writing(const Writing&) = delete;
    Writing& operator=(const Writing&) = delete;

  private:
    OpenTable& m_table;
};

std::shared_ptr<OpenTable> OpenTable::open(const std::string& path, bool exclusive, Refusal& refusal) {
    std::shared_ptr<OpenTable> table(new OpenTable);
    refusal = std::filesystem::exists(path) ? Refusal::Unreadable : Refusal::Missing;
    if (!table->m_records.open(path)) return nullptr;
    HostFile& file = table->m_records.file();
    table->m_identity = file.identity();
    refusal = Refusal::InUse;
    if (auto other = openTables()[table->m_identity].lock()) {
        if (exclusive || other->m_exclusive) return nullptr;
        refusal = Refusal::None;
        return other;
    }
    if (!file.tryLock(holdByte, exclusive ? HostFile::Lock::Exclusive : HostFile::Lock::Shared))
        return nullptr;
    table->m_exclusive = exclusive;
    table->m_state = table->settledState();
    table->settleRecordCount();
    openTables()[table->m_identity] = table;
    refusal = Refusal::None;
    return table;
}

OpenTable::~OpenTable() {
    const auto known = openTables().find(m_identity);
    if (known != openTables().end() && known->second.expired()) openTables().erase(known);
}

bool OpenTable::isFresh() const {
    return std::chrono::steady_clock::now() - m_lastLook < oneMoment;
}

bool OpenTable::refresh() {
    const RecordFile::State former = m_state;
    m_state = settledState();
    m_lastLook = std::chrono::steady_clock::now();
    m_unconfirmed = false;
    return m_state != former;
}

RecordFile::State OpenTable::settledState() {
    HostFile& file = m_records.file();
    for (;;) {
        const bool ask = file.isRemote() && !m_exclusive;
        if (ask) file.lock(headerByte, HostFile::Lock::Shared);
        RecordFile::State state = m_records.readState();
        if (ask) file.unlock(headerByte);
        if (state == m_state && !state.changing) return state;
        if (state.changing) {
            file.lock(headerByte, HostFile::Lock::Shared);
            state = m_records.readState();
            file.unlock(headerByte);
            if (state.changing) {
                state.changing = false;
                return state;
            }
        }
        // A header caught while it was written looks different the next time.
        if (m_records.readState() == state) return state;
    }
}

// The count in the header is written last, so that a station's death may have left it behind.
void OpenTable::settleRecordCount() {
    uint32_t there = m_records.recordsBySize();
    if (there == m_state.records || m_records.isReadOnly()) {
        m_state.records = std::min(there, m_state.records);
        return;
    }
    Writing writing(*this);
    there = m_records.recordsBySize();
    std::vector<unsigned char> record(m_records.recordLength());
    uint32_t whole = std::min(there, m_state.records);
    while (whole < there && m_records.readRecords(record.data(), whole + 1, 1) == 1 &&
           m_records.isRecord(record.data()))
        ++whole;
    if (whole == m_state.records) return;
    m_state.records = whole;
    ++m_state.version;
    m_records.writeState(m_state);
}

uint32_t OpenTable::readRecords(unsigned char* to, uint32_t first, uint32_t count) {
    m_unconfirmed = true;
    return m_records.readRecords(to, first, count);
}

bool OpenTable::lockRecord(uint32_t record) {
    if (m_lockedRecords.contains(record)) return false;
    if (!m_exclusive && !m_records.file().tryLock(headerByte - record, HostFile::Lock::Exclusive))
        return false;
    m_lockedRecords.insert(record);
    return true;
}

void OpenTable::unlockRecord(uint32_t record) {
    if (m_lockedRecords.erase(record) && !m_exclusive) m_records.file().unlock(headerByte - record);
}

void OpenTable::change(uint32_t record, const unsigned char* bytes) {
    Writing writing(*this);
    RecordFile::State state = m_state;
    state.changing = true;
    m_records.writeState(state);
    m_records.writeRecord(bytes, record);
    state.changing = false;
    ++state.version;
    m_records.writeState(state);
    m_state = state;
}

uint32_t OpenTable::append(const unsigned char* bytes) {
    Writing writing(*this);
    RecordFile::State state = m_state;
    state.changing = true;
    m_records.writeState(state);
    ++state.records;
    try {
        m_records.writeRecord(bytes, state.records);
        m_records.writeEnd(state.records);
    } catch (...) {
        m_records.cutAfter(m_state.records);
        m_records.writeState(m_state);
        throw;
    }
    state.changing = false;
    ++state.version;
    m_records.writeState(state);
    m_state = state;
    return state.records;
}
