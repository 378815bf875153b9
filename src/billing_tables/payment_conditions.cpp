#include "billing_tables/payment_conditions.h"

const Register FATURTCP{
    .table = DMFATURA.TBFATURTCP,
    .nameColumn = "NOMETCP",
    .notInformed = "CONDIÇÃO DE PAGAMENTO NÃO FOI INFORMADA.",
    .notFound = "CONDIÇÃO DE PAGAMENTO INEXISTENTE NA TABELA DE CONDIÇÕES DE PAGAMENTOS: %1",
    .alreadyExists = {},
    .columns = {{"Condição", "CODIGOTCP", 80}, {"Descrição", "NOMETCP", 350}},
};
