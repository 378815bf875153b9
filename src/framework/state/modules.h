// The modules of the suite; each is a program of its own on the same tables.
#pragma once

#include <QStringList>

enum class TznSISTEMAS {
    znCONTAS,
    znCTGERAL,
    znCHEQUE,
    znMALA,
    znBIBLI,
    znFATURA,
    znINICIALIZA,
    znESTOQUE,
    znLIVROS,
    znRECON,
    znATIVO,
    znORCAM,
    znZOZOZAV
};
using enum TznSISTEMAS;

enum class TtrznsTRADUZ { trznsTIPOtoTEXTOREDUZIDO, trznsNUMERICOtoTEXTOCOMPLETO };
using enum TtrznsTRADUZ;

// The short name ("FATURA", for INI keys) or the long one of a module by its number; -1 is the module in use.
QString OBR_TRznSISTEMAS(TtrznsTRADUZ kind, int module = -1);

enum class TsaidaDIMENSAO { saidaCOMPLETA, saidaREDUZIDA };
using enum TsaidaDIMENSAO;

// The names for the users' maintenance and the listing of the usage log; the last one only when complete.
QStringList OBR_CRIATBSISTEMAS(TsaidaDIMENSAO kind);
