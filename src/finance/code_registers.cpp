#include "finance/code_registers.h"

const Register CONTAPRJ{
    .table = DMCONTAS.TBCONTAPRJ,
    .nameColumn = "NOMEPRJ",
    .notInformed = "CÓDIGO DO PROJETO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO PROJETO INEXISTENTE NA TABELA DE PROJETOS: %1",
    .alreadyExists = {},
    .columns = {{"Projeto", "CODIGOPRJ", 100}, {"Nome do Projeto", "NOMEPRJ", 350}},
};
