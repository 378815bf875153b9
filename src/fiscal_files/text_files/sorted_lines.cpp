#include "fiscal_files/text_files/sorted_lines.h"

#include <algorithm>

static constexpr size_t kLinesInBlock = 1000, kMostBlocks = 200, kLinesInPiece = 2000;

char* SortedLines::add(std::string_view key) {
    if (m_count++ == 0) m_keySize = key.size();
    if (m_free == 0) {
        if (m_blocks.size() == kMostBlocks) pack();
        m_blocks.push_back(std::make_unique_for_overwrite<char[]>(kLinesInBlock * recordSize()));
        m_free = kLinesInBlock;
    }
    char* const record = m_blocks.back().get() + (kLinesInBlock - m_free--) * recordSize();
    return std::ranges::copy(key, record).out;
}

std::vector<char*> SortedLines::sorted() const {
    std::vector<char*> records;
    records.reserve(m_blocks.size() * kLinesInBlock);
    for (const auto& block : m_blocks) {
        const size_t lines = kLinesInBlock - (block == m_blocks.back() ? m_free : 0);
        for (size_t line = 0; line < lines; ++line) records.push_back(block.get() + line * recordSize());
    }
    const auto key = [this](const char* record) { return std::string_view(record, m_keySize); };
    if (!std::ranges::is_sorted(records, {}, key)) std::ranges::stable_sort(records, {}, key);
    return records;
}

void SortedLines::pack() {
    Run& run = m_packed.emplace_back();
    QByteArray piece;
    const auto addPiece = [&] { run.push_back(qCompress(std::exchange(piece, {}), 1)); };
    for (const char* record : sorted()) {
        piece.append(record, qsizetype(recordSize()));
        if (size_t(piece.size()) == kLinesInPiece * recordSize()) addPiece();
    }
    if (!piece.isEmpty()) addPiece();
    m_blocks.clear();
    m_free = 0;
}

bool SortedLines::take(const Use& use) {
    const auto give = [&](char* record) { return use({record, m_keySize}, record + m_keySize); };
    if (m_packed.empty()) return std::ranges::all_of(sorted(), give);

    // What comes next of each run, the first of all at the front.
    struct Next {
        size_t run, piece = 0;
        QByteArray records = {};
        qsizetype place = 0;
    };
    pack();
    std::vector<Next> heap;
    const auto read = [&](Next& next) {
        const Run& run = m_packed[next.run];
        if (next.place == next.records.size()) {
            next.records = next.piece < run.size() ? qUncompress(run[next.piece++]) : QByteArray();
            next.place = 0;
        }
        return !next.records.isEmpty();
    };
    const auto isLater = [this](const Next& one, const Next& other) {
        const auto keyOf = [this](const Next& next) {
            return std::string_view(next.records.constData() + next.place, m_keySize);
        };
        return std::pair(keyOf(one), one.run) > std::pair(keyOf(other), other.run);
    };
    for (size_t run = 0; run < m_packed.size(); ++run)
        if (Next next{run}; read(next)) heap.push_back(std::move(next));
    std::ranges::make_heap(heap, isLater);
    while (!heap.empty()) {
        std::ranges::pop_heap(heap, isLater);
        Next& next = heap.back();
        if (!give(next.records.data() + next.place)) return false;
        next.place += qsizetype(recordSize());
        if (read(next))
            std::ranges::push_heap(heap, isLater);
        else
            heap.pop_back();
    }
    return true;
}
