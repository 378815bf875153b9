// The folders of the installation and of the company in use, and the places for work files.
#pragma once

#include <QString>

// Finds the root and the company's folder from where the program was started, or from a company's name given
// on the command line, and makes the company's folder the current one. Ends the program when there is none.
void OBR_ACHA_DIRETORIOS(const QString& companyName = {});

// Opens the register of companies where it stands; an index that is lost is made anew. Ends the program when
// it can't: nobody would know which companies are blocked.
void ABRE_CADASTROdeEMPRESAS();

// After a change of company, with its folder as the current one already.
void PREP_EMPRESAATUAL(const QString& companyName, bool consolidates);

QString RECUPERA_DIRCOMPLETOcomDRIVE();
// "\DADOS\EMP01" of "C:\DADOS\EMP01"; a network path stays whole.
QString RECUPERA_DIRsemDRIVE(const QString& path);
QString RECUPERA_DIRsemDRIVE();

// Work files of this program alone. Made on first use, emptied and removed at the end.
bool CRIA_DIR_PROVISORIO();
QString GET_DIR_PROVISORIO();
bool ELIMINA_DIR_PROVISORIO();
// For files that other programs are to find too.
QString prDIR_TEMPORARIO();

// Whether the folder is the installation's root, a company's folder, or holds one of them: nothing may empty
// it.
bool ehDIRETORIOdoSISTEMA(const QString& folder);

// Closes every open table of the program.
void DBCLOSEGERAL();

enum class TprependOPCAO {
    prependEMPRESA,
    prependCLIENTE,
    prependFORNECEDOR,
    prependTRANSPORTADORA,
    prependCONTAEND
};
using enum TprependOPCAO;
// "RUA A, 123 SALA 4" of the current record of that table.
QString PREP_ENDERECO_EMPRESA(TprependOPCAO whose);
