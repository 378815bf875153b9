#include "startup/companies/qualifications.h"

#include <QComboBox>

#include "company/company_record.h"
#include "framework/state/trace.h"

namespace {

struct Row {
    const char* code;  // with a dot: the heading of a group
    const char* name;
};
constexpr Row KTBQUALIFICACAO[] = {
    {"1. ", "Sócios"},
    {"001", "Signatário da ECD com e-CNPJ ou e-PJ"},
    {"101", "Sócio"},
    {"104", "Sócio Comanditário"},
    {"105", "Sócio Comanditado"},
    {"106", "Sócio de Indústria"},
    {"107", "Sócio Capitalista"},
    {"108", "Sócio Ostensivo"},
    {"109", "Sociedade de Comando"},
    {"110", "Sociedade Filiada"},
    {"111", "Empresa Lider"},
    {"112", "Sociedade Consorciada"},
    {"113", "Sócio/Representante do Condomínio"},
    {"199", "Espólio/Sócio Falecido"},
    {"2. ", "Administradores"},
    {"201", "Sócio Gerente"},
    {"202", "Gerente Delegado"},
    {"203", "Diretor"},
    {"204", "Conselheiro de Administração"},
    {"205", "Administrador"},
    {"206", "Administrador do Grupo"},
    {"207", "Administradorde Sociedade Filiada"},
    {"208", "Gerente"},
    {"209", "Administrador Provisório"},
    {"220", "Administrador Judicial - Pessoa Física"},
    {"222", "Administrador Judicial - Pessoa Jurídica"},
    {"223", "Administrador Judícial/Gestor"},
    {"226", "Gestor Judícial"},
    {"3. ", "Representantes"},
    {"301", "Pai"},
    {"302", "Mãe"},
    {"303", "Curador"},
    {"304", "Tutor"},
    {"309", "Procurador"},
    {"310", "Delegado"},
    {"311", "Comissário"},
    {"312", "Inventariante"},
    {"313", "Liquidante"},
    {"314", "Síndico"},
    {"315", "Interventor"},
    {"316", "Representante Legal"},
    {"x. ", "Outros"},
    {"801", "Empresário"},
    {"900", "Contabilista"},
    {"910", "Contabilista respons. Termo de verificação"},
    {"920", "Auditor respons. Termo de verificação"},
    {"999", "Definido pelo usuário"},
};
constexpr int rows = int(std::size(KTBQUALIFICACAO));
constexpr int byDefault = 1;

}  // namespace

Qualification TRQUALIFICACOES(const QString& stored) {
    REGISTRA("TRQUALIFICACOES");
    const QString code = stored.left(3);
    if (code == "999") return {rows - 1, code, stored.mid(3).trimmed()};
    int row = 0;
    while (row < rows && code != KTBQUALIFICACAO[row].code) ++row;
    if (row == rows) row = byDefault;
    return {row, KTBQUALIFICACAO[row].code, KTBQUALIFICACAO[row].name};
}

void TtrtQUALIFICACOES::PREPARA_TABELAdasQUALIFICACOES() {
    const auto read = [](const char* column, QString& code, QString& name) {
        const Qualification quality = TRQUALIFICACOES(DMARQUIVOS.TBEMPREINS.text(column));
        code = quality.code;
        name = quality.name;
    };
    read("QUALIFTIT1", vtQUALIFtit1_CODIGO, vtQUALIFtit1_NOME);
    read("QUALIFTIT2", vtQUALIFtit2_CODIGO, vtQUALIFtit2_NOME);
    read("QUALIFCONT", vtQUALIFcont_CODIGO, vtQUALIFcont_NOME);
    vtQUALIFtit1_RESP_ECD = ABREFLAG(flg03RESPECDTIT1) != "N";
    vtQUALIFtit2_RESP_ECD = ABREFLAG(flg04RESPECDTIT2) == "S";
    vtQUALIFcont_RESP_ECD = ABREFLAG(flg05RESPECDCONT) == "S";
}

void PREPARA_COMBOBOXdasQUALIFICACOES(QComboBox& box, const QString& stored) {
    box.clear();
    for (const Row& row : KTBQUALIFICACAO) box.addItem(QString(row.code) + " - " + row.name);
    box.setCurrentIndex(TRQUALIFICACOES(stored).row);
}
