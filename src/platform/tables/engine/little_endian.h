// Numbers in the bytes of table files, whatever the machine's own order.
#pragma once

#include <cstdint>
#include <cstring>

inline uint16_t load16(const unsigned char* from) {
    return uint16_t(from[0] | from[1] << 8);
}
inline uint32_t load32(const unsigned char* from) {
    return from[0] | uint32_t(from[1]) << 8 | uint32_t(from[2]) << 16 | uint32_t(from[3]) << 24;
}
inline uint32_t loadBig32(const unsigned char* from) {
    return from[3] | uint32_t(from[2]) << 8 | uint32_t(from[1]) << 16 | uint32_t(from[0]) << 24;
}
inline void store16(unsigned char* to, uint32_t value) {
    to[0] = uint8_t(value);
    to[1] = uint8_t(value >> 8);
}
inline void store32(unsigned char* to, uint32_t value) {
    store16(to, value);
    store16(to + 2, value >> 16);
}
inline void storeBig32(unsigned char* to, uint32_t value) {
    to[0] = uint8_t(value >> 24);
    to[1] = uint8_t(value >> 16);
    to[2] = uint8_t(value >> 8);
    to[3] = uint8_t(value);
}
