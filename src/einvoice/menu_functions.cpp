#include "einvoice/menu_functions.h"

#include "einvoice/nfe_sending.h"

MenuFunctions einvoiceFunctions() {
    return {
        {"act_libera_emissaoNotaFiscal", NFeM_SOLICITA_LIBERACAOparaREMESSAdeNOTAS_FISCAIS},
    };
}
