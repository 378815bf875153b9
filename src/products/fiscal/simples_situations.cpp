#include "products/fiscal/simples_situations.h"

#include "framework/codes/code_list.h"

bool CSOSN_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    static constexpr CodeListMessages kMessages{
        u"CSO DO SIMPLES NACIONAL NÃO FOI INFORMADO.",
        u"CSO DO SIMPLES NACIONAL INEXISTENTE NA TABELA DE CÓDIGOS DE CSO VÁLIDOS: "};
    int row = 0;
    return seekCodeList(KTBCSOSN, code, option, mandatory, kMessages, row);
}

QString CSOSN_PESQNOME(const QString& code, TsdaGERAL output) {
    return describeCode(KTBCSOSN, code, output);
}

bool VERIFICAseCSOSN_PERMITE_CREDITO(const QString& code) {
    const int row = codeListRow(KTBCSOSN, code);
    return row && KTBCSOSN[row - 1].givesCredit;
}

bool VERIFICAseCSOSN_COM_ST(const QString& code) {
    return code == "201" || code == "202" || code == "203";
}

QString CSOSNparaNAO_CONTRIBUINTE(const QString& code) {
    return code == "101" ? "102" : code == "201" ? "202" : code;
}

void SELECIONA_CSOSN(QLineEdit& field) {
    chooseCode(KTBCSOSN, field);
}
