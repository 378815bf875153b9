// The bytes of a table file that stations lock: past any real data, so that reading never waits.
#pragma once

#include <cstdint>

constexpr uint64_t headerByte = 0x7FFFFFFE;  // held by who writes
constexpr uint64_t holdByte = 0x80000000;    // shared by all who have the table open
constexpr uint64_t recordByte(uint32_t record) {
    return headerByte - record;
}
