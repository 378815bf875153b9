// Lines of one length, in page 1252, that go into a file in the order of their keys.
#pragma once

#include <QByteArray>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

// A month has tens of thousands, and stays in memory as it is. What goes beyond is kept sorted and
// compressed.
class SortedLines {
  public:
    explicit SortedLines(size_t lineSize) : m_lineSize(lineSize) {}

    // Room for the line. The keys are as long in all of them.
    char* add(std::string_view key);
    int count() const { return m_count; }
    // Once, after the last one. Equal ones come as they were added. `use` may change the line, and ends the
    // walk with false, which is then the result.
    using Use = std::function<bool(std::string_view key, char* line)>;
    [[nodiscard]] bool take(const Use& use);

  private:
    using Run = std::vector<QByteArray>;  // sorted, in pieces

    size_t recordSize() const { return m_keySize + m_lineSize; }
    std::vector<char*> sorted() const;
    void pack();

    const size_t m_lineSize;
    size_t m_keySize = 0;
    int m_count = 0;
    std::vector<std::unique_ptr<char[]>> m_blocks;  // of keys with their lines
    size_t m_free = 0;                              // in the last block
    std::vector<Run> m_packed;
};
