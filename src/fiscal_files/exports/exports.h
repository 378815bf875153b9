// What billing hands to other systems, and to the suite's other modules after the fact.
#pragma once

void AEX_GRAVAHIPERCUSTO();        // customers, sales or products for a costing system
void AEX_GRAVASERVICOS();          // the contracted services of a month
void AEX_GRAVAWEBSUPPLY();         // issued notes for a logistics system
void AEX_GRAVADOCTOFISCAL();       // service notes into the fiscal books, or into a file for them
void AEX_GRAVACADASTROCLIENTES();  // the customers, as text or as a spreadsheet
void AEX_GRAVACONTASaRECEBER();    // the receivables of notes that were issued without them
