// The menu's entries that issue and print the documents of service orders.
#pragma once

enum class TnfEMITE { nfEMITE_RPSdeCONTRATO = 1, nfEMITE_RPSdePEDIDO };
using enum TnfEMITE;

void REL_EMISSAODASNOTAS(TnfEMITE origin);  // RPS and service receipts
void REL_rvEMISSAOdeNFeSERVICO();
void REL_rvEMISSAOdoRECIBOLOCACAO();
