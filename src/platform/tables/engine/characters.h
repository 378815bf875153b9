// Page 850 (OEM), in which most table files keep their texts, and page 1252 (ANSI), in which texts are
// ordered.
#pragma once

#include <array>

// Each byte's counterpart in the other page. Both tables are one-to-one, so that a text comes back as it was:
// the line-drawing characters of page 850 take the places of those of page 1252 that page 850 lacks.
extern const std::array<unsigned char, 256> ansiOfOem;
extern const std::array<unsigned char, 256> oemOfAnsi;
// Each letter of page 1252 as a capital without accent.
extern const std::array<unsigned char, 256> plainOfAnsi;
