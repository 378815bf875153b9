#include "products/catalogue/products.h"

const Register ESTOQMAT{
    .table = DMESTOQUE.TBESTOQmat,
    .nameColumn = "NOMEMAT",
    .notInformed = "CÓDIGO DO PRODUTO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO PRODUTO INEXISTENTE NO CADASTRO DE PRODUTOS: %1",
    .alreadyExists = {},
    .columns = {{"Produto", "CODIGOMAT", 125}, {"Nome do Produto", "NOMEMAT", 350}},
};
