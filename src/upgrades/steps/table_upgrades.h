// Every table whose structure has changed, or that came later than the company, with its steps.
#pragma once

#include "upgrades/versions/table_upgrade.h"

// The billing tables
extern const TableUpgrade TverFATURPAR, TverFATUROPE, TverFATURPED, TverFATURPEM, TverFATURCTV, TverFATURHCT,
    TverFATURTRA, TverFATURCAR, TverFATURTCP, TverFATURVEN;

// The installation records
extern const TableUpgrade TverEMPREINS, TverZUNOPINS, TverZUNOPTXT, TverFATURINS;
// For modules that still keep the company's data in their own record: makes the company's, unless it is there,
// and fills in what it lacks.
void EMPREINS_CRIACAOARQ(TverTROCAVERSAO& change);
// PIS, COFINS and CSLL are withheld from what is paid beyond 5000 reais.
void CONTAS_GRAVACAO_LIMITE_RETMP135(TverTROCAVERSAO& change);

// The tables of customers, suppliers and contracts
extern const TableUpgrade TverCONTACLI, TverCONTAFOR, TverCONTAEND, TverCONTAAFI, TverCONTASER, TverCONTACON,
    TverCONTAARE, TverCONTAETC;

// The tables of commitments, banks and cheques
extern const TableUpgrade TverCONTACOM, TverCONTARFI, TverCONTATRF, TverCONTAPRJ, TverCONTATCC, TverCONTATCO,
    TverCONTABAN, TverCONTACCC, TverCONTAINS, TverCHEQUCHE, TverRECONLAN;

// The accounting tables
extern const TableUpgrade TverCONTBINS, TverCONTBLOG, TverCONTBINT, TverCONTBCSC, TverCONTBPLA, TverCONTBLXX,
    TverCONTBHIS, TverCONTBH00;

// The tables of the fiscal books
extern const TableUpgrade TverLIVROFIS, TverLIVROSMU, TverLIVROOBS, TverLIVROMER, TverLIVRODOC;

// The tables of products and stock
extern const TableUpgrade TverESTOQMAT, TverESTOQEXP, TverESTOQSAL, TverESTOQMOV, TverESTOQHMO, TverESTOQCLF,
    TverESTOQINS, TverESTOQDEP, TverESTOQUNI, TverESTOQRED, TverESTOQCRE;
