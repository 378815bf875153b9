#include "framework/codes/fiscal/federal_services.h"

#include "framework/codes/code_list.h"
#include "framework/tables/data_modules.h"

bool TmanCODSERFED::CODSERFED_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    static constexpr CodeListMessages kMessages{
        u"CÓDIGO DO SERVIÇO FEDERAL NÃO FOI INFORMADO.",
        u"CÓDIGO DO SERVIÇO FEDERAL INEXISTENTE NA TABELA DE CÓDIGOS DE SERVIÇOS FEDERAL VÁLIDOS: "};
    return seekCodeList(KTBCODSERFED, code, option, mandatory, kMessages, KINDCODSERFED);
}

QString TmanCODSERFED::CODSERFED_PESQNOME(const QString& code, TsdaGERAL output) const {
    return describeCode(KTBCODSERFED, code, output);
}

void TmanCODSERFED::SELECIONA_CODSERFED(QLineEdit& field) const {
    chooseCode(KTBCODSERFED, field);
}

QString TmanCODSERFED::CODSERFED_FISCALtoZUNO(const QString& code) const {
    return code.isEmpty() ? code : code.left(2) + '.' + code.mid(2);
}

void TmanCODSERFED::PREPARA_ATIVIDADE_DESDOBRO(const QString& municipalCode) {
    Table& services = DMLIVROS.TBLIVROsmu;
    vtCODSERFED_COMPLETO = services.seek(municipalCode) ? services.text("CODSERFED") : QString();
    const bool known = !vtCODSERFED_COMPLETO.isEmpty();
    vtCODSERFED_ATIVIDADE = known ? vtCODSERFED_COMPLETO.left(2) : "00";
    vtCODSERFED_DESDOBRO = known ? vtCODSERFED_COMPLETO.mid(3, 2) : "00";
}
