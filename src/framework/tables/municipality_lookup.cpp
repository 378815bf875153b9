#include "framework/tables/municipality_lookup.h"

#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"

static QString municipalityError(const QString& name, const QString& state, TtpinfOBRIG mandatory) {
    if (name.trimmed().isEmpty())
        return mandatory == tpinfOBRIGATORIO ? "NOME DO MUNICÍPIO NÃO FOI INFORMADO." : QString();
    if (DMCONTAS.TBCONTAMUN.seek(name, state)) return {};
    return "NOME DO MUNICÍPIO INEXISTENTE NA TABELA DE MUNICÍPIOS: " + name + " - " + state;
}

bool CONTAMUN_DBSEEK(const QString& name, const QString& state, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    KMENS_GERAL = municipalityError(name, state, mandatory);
    if (KMENS_GERAL.isEmpty()) return true;
    if (option == msgCOM_MENSAGEM) TznOBRVCL::MENSAGEM(KMENS_GERAL, somERRO);
    return false;
}
