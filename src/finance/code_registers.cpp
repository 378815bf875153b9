#include "finance/code_registers.h"

const Register CONTABAN{
    .table = DMCONTAS.TBCONTABAN,
    .nameColumn = "NOMEBAN",
    .notInformed = "CÓDIGO DO BANCO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO BANCO INEXISTENTE NO CADASTRO DE BANCOS: %1",
    .alreadyExists = {},
    .columns = {{"Banco", "BANCO", 70}, {"Nome do Banco", "NOMEBAN", 350}},
};

const Register CONTACCC{
    .table = DMCONTAS.TBCONTACCC,
    .nameColumn = "NOMECONCCC",
    .notInformed = "CÓDIGO DA CONTA CORRENTE NÃO FOI INFORMADO.",
    .notFound = "CONTA CORRENTE INEXISTENTE NO CADASTRO DE CONTAS CORRENTES: %1",
    .alreadyExists = {},
    .columns = {{"Conta Corrente", "CODIGOCCC", 120},
                {"Banco", "BANCOCCC", 60},
                {"Nome da Conta", "NOMECONCCC", 350}},
};

const Register CONTAPRJ{
    .table = DMCONTAS.TBCONTAPRJ,
    .nameColumn = "NOMEPRJ",
    .notInformed = "CÓDIGO DO PROJETO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO PROJETO INEXISTENTE NA TABELA DE PROJETOS: %1",
    .alreadyExists = {},
    .columns = {{"Projeto", "CODIGOPRJ", 100}, {"Nome do Projeto", "NOMEPRJ", 350}},
};

const Register CONTATCC{
    .table = DMCONTAS.TBCONTATCC,
    .nameColumn = "DESCRTCC",
    .notInformed = "CÓDIGO DA APROPRIAÇÃO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DA APROPRIAÇÃO INEXISTENTE NA TABELA DE APROPRIAÇÃO: %1",
    .alreadyExists = {},
    .columns = {{"Apropriação", "CODIGOTCC", 120}, {"Descrição", "DESCRTCC", 350}},
};

const Register CONTATCO{
    .table = DMCONTAS.TBCONTATCO,
    .nameColumn = "NOMECOMTCO",
    .notInformed = "CÓDIGO DO LANÇAMENTO BANCÁRIO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO LANÇAMENTO BANCÁRIO INEXISTENTE NA TABELA DE LANÇAMENTOS BANCÁRIOS: %1",
    .alreadyExists = {},
    .columns = {{"Lançamento", "CODIGOTCO", 100}, {"Nome do Lançamento", "NOMECOMTCO", 350}},
};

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

const Register CONTAMOE{
    .table = DMCONTAS.TBCONTAMOE,
    .nameColumn = "NOMEMOE",
    .notInformed = "CÓDIGO DA MOEDA NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DA MOEDA INEXISTENTE NA TABELA DE MOEDAS: %1",
    .alreadyExists = {},
    .columns = {{"Moeda", "CODMOE", 70}, {"Tipo", "TIPOMOE", 50}, {"Nome da Moeda", "NOMEMOE", 350}}};
