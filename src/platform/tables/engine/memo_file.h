// The file beside a DBF table that keeps the texts of its memo columns.
#pragma once

#include <cstdint>
#include <string>

#include "platform/tables/host_file.h"

// A record holds the number of its text's first block. A new text always gets new blocks: whoever still reads
// the former record, or takes a change back, finds the former text.
class MemoFile {
  public:
    // Makes an empty one in place of whatever had that name.
    static void create(const std::string& path);

    bool open(const std::string& path);  // false when there is none
    std::string read(uint32_t block) const;
    uint32_t append(const std::string& text);

  private:
    HostFile m_file;
    uint32_t m_blockSize = 0;
};
