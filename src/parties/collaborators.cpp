#include "parties/collaborators.h"

const Register FATURVEN{
    .table = DMFATURA.TBFATURVEN,
    .nameColumn = "NOMEVEN",
    .notInformed = "CÓDIGO DO COLABORADOR NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO COLABORADOR INEXISTENTE NO CADASTRO DE COLABORADORES: %1",
    .alreadyExists = "INCLUSÃO DE COLABORADOR JÁ EXISTENTE NO CADASTRO: %1",
    .columns = {{"Código", "CODIGOVEN", 110}, {"Nome", "NOMEVEN", 350}},
};
