#include "finance/commitments/commitment_rights.h"

#include "finance/commitments/objections.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/table_groups.h"
#include "framework/ui/messages.h"

constexpr int KDIREITOaPAGAR = 82, KDIREITOaRECEBER = 83;

QString IDENTIFICA_AUTORIZACOESdoUSUARIO() {
    const bool mayPay = USUACESSO(KDIREITOaPAGAR, usumsgSOMENTE_VALIDA),
               mayReceive = USUACESSO(KDIREITOaRECEBER, usumsgSOMENTE_VALIDA);
    return mayPay && mayReceive ? "PRA" : mayPay ? "P" : mayReceive ? "R" : "N";
}

QString VALIDA_TIPO_COMPROMISSOxUSUARIO(const QString& type) {
    const QString allowed = IDENTIFICA_AUTORIZACOESdoUSUARIO();
    if (allowed != u"N" && !type.isEmpty() && allowed.contains(type)) return {};
    return firstOf({
               {allowed == u"N", "USUÁRIO NÃO AUTORIZADO A MOVIMENTAR NEM A PAGAR NEM A RECEBER."},
               {type == u"R", "USUÁRIO NÃO AUTORIZADO A MOVIMENTAR CONTAS A RECEBER."},
               {type == u"P", "USUÁRIO NÃO AUTORIZADO A MOVIMENTAR CONTAS A PAGAR."},
               {type == u"A" && allowed == u"P", "NÃO PODE SOLICITAR AMBOS. SOMENTE COMPROMISSOS A PAGAR."},
               {type == u"A", "NÃO PODE SOLICITAR AMBOS. SOMENTE COMPROMISSOS A RECEBER."},
               {true, "NÃO IDENTIFICADO O PERFIL DE UTILIZAÇÃO DO USUÁRIO."},
           }) +
           "\r\n\r\nVerifique com o Supervisor do Sistema para autorizar sua\r\nutilização, se for o caso.";
}

bool VALIDACAO_INICIALdasMANUTENCOES(int right) {
    REGISTRA("VALIDACAO_INICIALdasMANUTENCOES");
    if (!USUACESSO(right) || !MANUTENCAO_COMPROMISSOS_CONFIRMA()) return false;
    return IDENTIFICA_AUTORIZACOESdoUSUARIO() != u"N" ||
           APRESENTA_KMENS("USUÁRIO NÃO AUTORIZADO A MOVIMENTAR NEM A PAGAR NEM A RECEBER. VERIFIQUE !");
}
