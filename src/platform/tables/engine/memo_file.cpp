#include "platform/tables/engine/memo_file.h"

#include <algorithm>

#include "platform/tables/engine/little_endian.h"
#include "platform/tables/table_error.h"

namespace {

constexpr uint32_t headerLength = 512, blockHeaderLength = 8;
constexpr uint64_t headerByte = 0x7FFFFFFE;  // locked by who appends
constexpr uint32_t textMark = 1;

}  // namespace

void MemoFile::create(const std::string& path) {
    constexpr uint32_t blockSize = 64;
    unsigned char header[headerLength]{};
    storeBig32(header, headerLength / blockSize);
    header[7] = blockSize;
    HostFile file;
    if (!file.open(path, HostFile::Access::Create))
        throw TableError(TableError::NoSpace, QStringLiteral("O arquivo de memos não pode ser criado."),
                         QString::fromStdString(path));
    file.write(header, sizeof header, 0);
}

bool MemoFile::open(const std::string& path) {
    if (!m_file.open(path, HostFile::Access::ReadWrite) && !m_file.open(path, HostFile::Access::Read))
        return false;
    unsigned char header[8];
    if (m_file.read(header, sizeof header, 0) == sizeof header)
        m_blockSize = uint32_t(header[6] << 8 | header[7]);
    return m_blockSize > 0;
}

std::string MemoFile::read(uint32_t block) const {
    const uint64_t place = uint64_t(block) * m_blockSize, size = m_file.size();
    unsigned char header[blockHeaderLength];
    if (place < blockHeaderLength || m_file.read(header, sizeof header, place) != sizeof header) return {};
    std::string text(std::min<uint64_t>(loadBig32(header + 4), size - place - blockHeaderLength), '\0');
    text.resize(m_file.read(text.data(), text.size(), place + blockHeaderLength));
    return text;
}

uint32_t MemoFile::append(const std::string& text) {
    m_file.lock(headerByte, HostFile::Lock::Exclusive);
    try {
        unsigned char next[4];
        if (m_file.read(next, sizeof next, 0) != sizeof next)
            throw TableError(TableError::CorruptFile, QStringLiteral("O arquivo de memos está danificado."),
                             QString::fromStdString(m_file.path()));
        // A damaged header must neither have texts overwritten nor make the file huge.
        constexpr uint64_t widestGap = 1 << 20;
        const uint64_t end =
            (std::max<uint64_t>(m_file.size(), headerLength) + m_blockSize - 1) / m_blockSize;
        const uint64_t said = loadBig32(next);
        const auto block = uint32_t(said >= end && (said - end) * m_blockSize <= widestGap ? said : end);
        const uint64_t length = (blockHeaderLength + text.size() + m_blockSize - 1) / m_blockSize;
        // The place is taken before it is written: a station's death leaves a gap, never two texts in one
        // place.
        storeBig32(next, uint32_t(block + length));
        m_file.write(next, sizeof next, 0);
        std::string bytes(length * m_blockSize, '\0');
        storeBig32(reinterpret_cast<unsigned char*>(bytes.data()), textMark);
        storeBig32(reinterpret_cast<unsigned char*>(bytes.data()) + 4, uint32_t(text.size()));
        std::copy(text.begin(), text.end(), bytes.begin() + blockHeaderLength);
        m_file.write(bytes.data(), bytes.size(), uint64_t(block) * m_blockSize);
        m_file.unlock(headerByte);
        return block;
    } catch (...) {
        m_file.unlock(headerByte);
        throw;
    }
}
