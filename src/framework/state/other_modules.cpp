#include "framework/state/other_modules.h"

#include <utility>

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"

namespace TznADM {

// Whether the module takes part, and the words for one that does not.
static std::pair<bool, QString> integrationWith(TznSISTEMAS module) {
    const QString masculine = "Não está integrado com o ";
    const QString feminine = "Não está integrado com a ";
    switch (module) {
        case znATIVO:
            return {znGERAL.IS_I_ATIVO, masculine};
        case znCHEQUE:
            return {znGERAL.IS_I_CHEQUE, masculine};
        case znCONTAS:
            return {znGERAL.IS_I_CONTAS, masculine};
        case znESTOQUE:
            return {znGERAL.IS_I_ESTOQUE, masculine};
        case znFATURA:
            return {znGERAL.IS_I_FATURA, masculine};
        case znCTGERAL:
            return {znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO, feminine};
        case znLIVROS:
            return {znGERAL.STR_I_LIVROS != defintSEM_INTEGRACAO, feminine};
        case znRECON:
            return {znGERAL.IS_I_RECON, feminine};
        default:
            return {true, {}};
    }
}

bool VERIFICA_INTEGRACAOcomMODULO(TznSISTEMAS module) {
    REGISTRA("=1=>VERIFICA_INTEGRACAOcomMODULO");
    const auto [isIntegrated, words] = integrationWith(module);
    if (isIntegrated) return true;
    const QString name = OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO, static_cast<int>(module));
    TznOBRVCL::MENSAGEM(OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO) + ": " + words + name +
                            ".\r\nNÃO PODE EXECUTAR A OPÇÃO SOLICITADA.",
                        somERRO);
    return false;
}

bool ATUALIZA_SITUACAO_PROCESSAMENTOdoLIVROS(int changes, const QString& situation) {
    if (changes == 0) return true;
    Table& installation = DMARQUIVOS.TBARQINS;
    const OpenTables opened(installation, ABRE_SEM_INDICE);
    if (!installation.isOpen() || !LOCK_REG(installation)) return false;
    installation.set("SITUAPRO", situation);
    installation.post();
    return true;
}

}  // namespace TznADM
