// The register of the products.
#include "framework/ui/pick_list.h"
#include "products/catalogue/products.h"

const Register ESTOQMAT{
    .table = DMESTOQUE.TBESTOQmat,
    .nameColumn = "NOMEMAT",
    .notInformed = "CÓDIGO DO PRODUTO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO PRODUTO INEXISTENTE NO CADASTRO DE PRODUTOS: %1",
    .alreadyExists = {},
    .columns = {{"Produto", "CODIGOMAT", 125}, {"Nome do Produto", "NOMEMAT", 350}},
};

void ESTOQMAT_MANUT(QLineEdit* field, bool KISFILTRABLOQUEADOS) {
    PickList list = ESTOQMAT.pickList();
    if (KISFILTRABLOQUEADOS) list.condition = "SUBSTR( FLAG_MAT, 12, 1 ) <> 'B'";
    MNTEXECUTA(list, field);
}
