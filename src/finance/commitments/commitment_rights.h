// Which commitments the logged user may work with: payables, receivables, both or none.
#pragma once

#include <QString>

// "P" payables, "R" receivables, "PRA" both, which "A" stands for; "N" none.
QString IDENTIFICA_AUTORIZACOESdoUSUARIO();
// Why he may not work with this type, "P", "R" or "A"; empty when he may.
QString VALIDA_TIPO_COMPROMISSOxUSUARIO(const QString& type);

// Before a maintenance that needs this right, and any of the two; a refusal is shown. In a consolidating
// company he is asked whether he means it.
[[nodiscard]] bool VALIDACAO_INICIALdasMANUTENCOES(int right);
