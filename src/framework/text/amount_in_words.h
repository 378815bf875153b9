// Amounts in Portuguese words for cheques, receipts and trade bills.
#pragma once

#include <QStringList>
#include <array>

enum class TtpmMOEDAS {
    tpmREAIS,
    tpmCRUZEIROS_REAIS,
    tpmCRUZEIROS,
    tpmCRUZADOS_NOVOS,
    tpmCRUZADOS,
    tpmNAOIDENTIFICADA
};
using enum TtpmMOEDAS;
enum class TtipSOBRECENTAVOS { tipCOMCENTAVOS, tipSEMCENTAVOS };
using enum TtipSOBRECENTAVOS;

// Writes an amount over three lines whose free room is filled with asterisks, so that nothing can be added by
// hand.
class TvalEXTENSO {
  public:
    enum TtamLETRA { tamMAIUSCULO, tamMINUSCULO };

    TtamLETRA KTAMANHOdaLETRA = tamMAIUSCULO;
    TtpmMOEDAS KQUALMOEDA = tpmREAIS;
    std::array<QString, 3> vtTBEXTENSO;
    QStringList furtherLines;  // that a large amount needs where they are narrow

    // Fills the lines; a width of 0 is 60.
    void SIS_EXTENSO(double value, int width, TtipSOBRECENTAVOS cents);
};
