// The masks of codes in levels.
#pragma once

#include <functional>

#include "framework/text/conversions.h"
#include "framework/ui/input_controls.h"

constexpr const char* KMASCARAdoCFOP = "9.999cccccccccc;1; ";

// Reads how the codes of the chart of accounts are built, which another station may have changed. Set by
// accounting itself, once it is in use.
inline std::function<void()> readChartStructure = [] {};

// The form that accounting has given them, as it is now; empty where it has given none.
inline QString levelsOf(TtpediEDICOES kind) {
    if (kind != tpediContaContabil) return TznOBRVCL::KAPROP_PICTURE;
    readChartStructure();
    return TznOBRVCL::KCTBPLA_PICTURE;
}
// The usual one there.
inline QString maskOf(TtpediEDICOES kind) {
    const QString levels = levelsOf(kind);
    return levels.isEmpty() ? QString("a.aa.aaa;1; ") : levels;
}
