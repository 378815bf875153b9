// The names of columns, as they are looked up: without regard to case.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

// The compiler turns the name of a literal into these numbers.
struct ColumnKey {
    ColumnKey() = default;
    explicit ColumnKey(const char* name) : length(std::strlen(name)) {
        const size_t word = sizeof first;
        std::memcpy(&first, name, length < word ? length : word);
        if (length > word) std::memcpy(&last, name + length - word, word);
        constexpr uint64_t lowerCase = 0x2020202020202020;
        first |= lowerCase;
        last |= lowerCase;
    }
    bool operator==(const ColumnKey&) const = default;
    size_t hash() const { return size_t((first * 0x9E3779B97F4A7C15 + last * 0xC2B2AE3D27D4EB4F) >> 40); }
    bool isWhole() const { return length <= 2 * sizeof first; }  // it has all letters of the name

    uint64_t first = 0, last = 0;  // eight letters each
    size_t length = 0;
};
