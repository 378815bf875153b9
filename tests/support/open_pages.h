// A report whose begin and end a test calls itself, to look at its pages in between.
#pragma once

#include "framework/reports/text_report.h"

struct OpenPages : TznPRINT {
    using TznPRINT::ENCERRA_EMISSAO;
    using TznPRINT::OPCAOdoUSUARIOparaEMISSAO;
};
