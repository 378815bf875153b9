// Stored paths taken apart and put together.
#pragma once

#include <QString>

enum class TdirFUNCAO {
    dirDIRETORIO_COMPLETO,  // "C:\DADOS\EMP01\" of "C:\DADOS\EMP01\CONTBL01.DBF"
    dirDIREMPRESA,          // "EMP01"
    dirTIRARAIZ,            // "\DADOS" of "\DADOS\EMP01"; empty with a drive in front
    dirTIRAARQUIVO,         // "CONTBL01.DBF"
    dirINCLUE_MES,          // with month 7: "C:\DADOS\EMP01\CONTBL07.DBF"
    dirSEMEXTENSAO          // "C:\DADOS\EMP01\CONTBL01"
};
using enum TdirFUNCAO;
QString ARQUIVO_TRATAMENTOdoNOME(const QString& path, TdirFUNCAO part, int month = 0);

// ".TXT" for a name without extension; a dot at the end goes away.
QString ARQUIVO_TRATAMENTOdaEXTENSAO(const QString& path);

// Fills in the working date and a number: "C:\SAIDA\NFDDMMAA.txt" gives "C:\SAIDA\NF050326.txt", and
// ("NOTAXXXX", 27) gives "NOTA0027.TXT".
QString ARQUIVO_AJUSTEdoNOMEcomCURINGA(const QString& path, int number = 0);

// By its extension, ".DBF" or ".ADT".
bool isTableFile(const QString& name);
