// The menu's tools around electronic invoices. Those that ask for a number go on asking until the user
// leaves.
#pragma once

// authority_queries.cpp
void CONSULTA_CONTRIBUINTES();
void CONSULTA_RECIBO_GERAL();
void CONSULTAnfeDESTINADAS();

// accountant_archive.cpp: mails a month's documents: those that billing has written, or those that the fiscal
// books have read in.
enum class TxmlzipORIGEM { xmlzipFATURAMENTO, xmlzipESCRITA_FISCAL };
using enum TxmlzipORIGEM;
void AEX_ZIPANFEXML(TxmlzipORIGEM origin);

// contingency_form.cpp
void PFAT_CONTINGENCIA();

// note_state_form.cpp: asks what has become of an order's note, and brings the order into that state.
void PFAT_NFEESTADO();
