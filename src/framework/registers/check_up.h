// The frame of the check-ups, which look through registers, correct what they can and report the rest.
//
//   struct TckpCONTAMUN : TckpPRINCIPAL { void CONSISTE_CONTAMUN(); };
//
//   if (!CKP_CABECALHO()) return;
//   TckpCONTAMUN checkUp;  // one for each option that the user chooses
//   checkUp.CONSISTE_CONTAMUN();
//   CKP_ENCERRAMENTO(checkUp.KERROSdoCHECKUP);
#pragma once

#include "framework/reports/text_report.h"

struct TckpPRINCIPAL {
    TznPRINT oPRINT;  // each check goes through its run()
    int KERROSdoCHECKUP = 0;

    // A finding on the report, on as many lines as it has.
    void CKP_AEXLISTA_MENSAGEM(const QString& finding);
};

// Explains what check-ups do and asks whether to go on; once before the user chooses among them.
bool CKP_CABECALHO();
// Before one that changes much and can't be taken back.
bool CONFIRMACAOpeloUSUARIOdaOPCAO_SELECIONADA();
// Rebuilds the tables from which records were deleted, and tells when errors are left for the user.
void CKP_ENCERRAMENTO(int errors);
