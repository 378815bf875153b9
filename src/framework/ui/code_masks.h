// The masks of codes in levels.
#pragma once

#include "framework/text/conversions.h"
#include "framework/ui/input_controls.h"

constexpr const char* KMASCARAdoCFOP = "9.999cccccccccc;1; ";

// The form that accounting has given them; the usual one where it has given none.
inline QString maskOf(TtpediEDICOES kind) {
    const QString& levels =
        kind == tpediContaContabil ? TznOBRVCL::KCTBPLA_PICTURE : TznOBRVCL::KAPROP_PICTURE;
    return levels.isEmpty() ? QString("a.aa.aaa;1; ") : levels;
}
