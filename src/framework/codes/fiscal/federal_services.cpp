#include "framework/codes/fiscal/federal_services.h"

#include "framework/codes/code_list.h"
#include "framework/tables/data_modules.h"

bool isTaxedWhereRendered(const QString& federalCode) {
    // The whole items 12, 16 and 20, but for the production of events. Health plans, cards and leasing have been
    // taxed at the seat again since the Supreme Court's judgement ADI 5835.
    static const QStringList items = {"12", "16", "20"};
    static const QStringList services = {"03.04", "03.05", "07.02", "07.04", "07.05", "07.09", "07.10",
                                         "07.11", "07.12", "07.16", "07.17", "07.18", "07.19", "11.01",
                                         "11.02", "11.04", "17.05", "17.10", "22.01"};
    return (items.contains(federalCode.left(2)) && federalCode != "12.13") || services.contains(federalCode);
}

bool isWithheldByOutsiders(const QString& federalCode) {
    static const QStringList services = {"03.05", "07.02", "07.04", "07.05", "07.09", "07.10", "07.12",
                                         "07.16", "07.17", "07.19", "11.02", "17.05", "17.10"};
    return services.contains(federalCode);
}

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
