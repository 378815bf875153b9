#include "startup/installation/code_registers.h"

#include <QRegularExpression>

#include "framework/state/options.h"

const Register LIVROIRF{
    .table = DMLIVROS.TBLIVROIRF,
    .nameColumn = "DESCRIRF",
    .notInformed = "CÓDIGO DA RECEITA NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DE RECEITA INFORMADO INEXISTENTE NA TABELA DE CÓDIGOS DA RECEITA FEDERAL: %1",
    .alreadyExists = {},
    .columns = {{"Código", "CODRETIRF", 70}, {"Alíquota", "ALIRETIRF", 80}, {"Descrição", "DESCRIRF", 350}}};

const Register LIVRONSS{
    .table = DMLIVROS.TBLIVRONSS,
    .nameColumn = "DESCRNSS",
    .notInformed = "CÓDIGO DA RETENÇÃO DO INSS NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DE RETENÇÃO INFORMADO INEXISTENTE NA TABELA DE RETENÇÃO DO INSS: %1",
    .alreadyExists = {},
    .columns = {{"Código", "CODRETNSS", 70}, {"Alíquota", "ALIRETNSS", 80}, {"Descrição", "DESCRNSS", 350}}};

const Register LIVROSMU{
    .table = DMLIVROS.TBLIVROsmu,
    .nameColumn = "NOMESMU",
    .notInformed = "CÓDIGO DO SERVIÇO MUNICIPAL NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO SERVIÇO MUNICIPAL INEXISTENTE NA TABELA DE SERVIÇOS MUNICIPAIS: %1",
    .alreadyExists = {},
    .columns = {{"Serviço", "CODSERSMU", 110},
                {"Município", "CODMUNSMU", 80},
                {"Faturamento", "CODFATSMU", 90},
                {"% ISS", "ALIQISSSMU", 60},
                {"Descrição", "NOMESMU", 350}}};

const Register CONTAMOE{
    .table = DMCONTAS.TBCONTAMOE,
    .nameColumn = "NOMEMOE",
    .notInformed = "CÓDIGO DA MOEDA NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DA MOEDA INEXISTENTE NA TABELA DE MOEDAS: %1",
    .alreadyExists = {},
    .columns = {{"Moeda", "CODMOE", 70}, {"Tipo", "TIPOMOE", 50}, {"Nome da Moeda", "NOMEMOE", 350}}};

const Register CONTBHIS{.table = DMCTGERAL.TBCONTBHIS,
                        .nameColumn = "DESCPADHIS",
                        .notInformed = "CÓDIGO DO HISTÓRICO DO LANÇAMENTO NÃO FOI INFORMADO.",
                        .notFound = "CÓDIGO DO HISTÓRICO INEXISTENTE NO CADASTRO DE HISTÓRICOS PADRÃO: %1",
                        .alreadyExists = {},
                        .columns = {{"Histórico", "CODIGOHIS", 85}, {"Texto", "DESCPADHIS", 350}}};

bool HISTORICO_CONSISTE_TEXTO(const QString& text) {
    static const QRegularExpression codes("^\\s*\\d+(\\s*,\\s*\\d+)*\\s*$");
    QStringList missing;
    if (codes.match(text).hasMatch()) {
        for (const QString& code : text.split(','))
            if (code.trimmed().size() > 3 || !CONTBHIS.seek({code.toInt()})) missing << code.trimmed();
    }
    KMENS_GERAL = missing.isEmpty()
                      ? QString()
                      : "HISTÓRICO INEXISTENTE NO CADASTRO DE HISTÓRICOS PADRÃO: " + missing.join(", ");
    return missing.isEmpty();
}
