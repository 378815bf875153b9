#include "parties/customer_prices.h"

#include "framework/registers/register_form.h"
#include "framework/tables/opening.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "framework/ui/number_cell.h"
#include "framework/ui/option_grid.h"
#include "parties/agreements.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"

namespace {

Table& prices = DMCONTAS.TBCONTATPR;

struct TmanCONTATPR : RegisterRecord {
    TmanCONTATPR() : RegisterRecord(CONTATPR) {}
    QString& campCODCLITPR = code("CODCLITPR", CONTACLI, tpinfDEPENDE);
    QString& campCODMATTPR =
        code("CODMATTPR", ESTOQMAT, tpinfDEPENDE, {.mandatory = "CÓDIGO DO PRODUTO NÃO FOI INFORMADO."});
    double& campPREVENTPR = number("PREVENTPR");
    double& campPERCPRETPR = number("PERCPRETPR");
    QString& campOBSPRECTPR = text("OBSPRECTPR");

  protected:
    bool check(TfmINCALT) override {
        if (campPREVENTPR == 0 && campPERCPRETPR == 0)
            return refuse(
                campPREVENTPR,
                "PREÇO DE VENDA NÃO FOI INFORMADO NEM EM VALOR NEM EM PERCENTUAL.\r\nDEVERÁ SER INFORMADO UM DELES.");
        if (campPREVENTPR < 0) return refuse(campPREVENTPR, "PREÇO DE VENDA NÃO PODE SER MENOR QUE ZERO.");
        if (campPERCPRETPR > 100)  // below 0 it is a surcharge
            return refuse(campPERCPRETPR, "PERCENTUAL DE DESCONTO NÃO PODE SER MAIOR QUE 100.");
        if (campPREVENTPR != 0 && campPERCPRETPR != 0)
            return refuse(
                campPREVENTPR,
                "PREÇO DE VENDA FOI INFORMADO EM VALOR E EM PERCENTUAL. NÃO PODE. DEVERÁ SER APENAS UM DELES.");
        return true;
    }
};

struct TFRMCONTATPRINCALT : RegisterForm {
    TFRMCONTATPRINCALT(TmanCONTATPR& price, TfmINCALT mode) : RegisterForm(price, mode) {
        Panel page = body();
        if (isDisplay())
            page.row("Cliente", field(price.campCODCLITPR), nameOf(price.campCODCLITPR));
        else
            setWindowTitle("Preço do cliente: " + customerInTitles(price.campCODCLITPR));
        LineEdit& product = field(price.campCODMATTPR);
        page.row("Produto", product);
        if (!isDisplay()) lookUp(product, [&product] { ESTOQMAT_MANUT(&product, true); });
        page.row("Descrição", nameOf(price.campCODMATTPR, "LBLNOMEMAT"));
        page.group("Preço de Venda")
            .row("Em valor (R$)", field(price.campPREVENTPR, 9, 4), "ou", "% desconto da tabela",
                 field(price.campPERCPRETPR, 3, 3));
        page.row("Observações para o preço", field(price.campOBSPRECTPR));
    }
};

void showProduct(GridCell& cell) {
    cell.text = ESTOQMAT.PESQNOME(prices.text("CODMATTPR"), sdaSEM_CODIGO);
}

}  // namespace

const Register CONTATPR{
    .table = prices,
    .nameColumn = "OBSPRECTPR",
    .notInformed = "CÓDIGO DO CLIENTE NÃO FOI INFORMADO.",
    .notFound = "NÃO EXISTE TABELA DE PREÇOS PARA O CLIENTE INFORMADO: %1",
    .alreadyExists = "INCLUSÃO DE PREÇO JÁ EXISTENTE NA TABELA DE PREÇOS DESTE CLIENTE.",
    .right = 99,
    .form = openRegisterForm<TmanCONTATPR, TFRMCONTATPRINCALT>,
    .columns = {{"Produto", "CODMATTPR", 116},
                {"Descrição", "", 350, showProduct},
                {"Preço Venda", "", 110, inPicture(prices, "PREVENTPR", "@E 99,999,999.9999")},
                {"% desconto", "", 100, inPicture(prices, "PERCPRETPR", "@E 999.999")}},
    .queryColumns = {{"Cliente", "CODCLITPR", 100},
                     {"Produto", "CODMATTPR", 125},
                     {"Preço de venda", "PREVENTPR", 100,
                      inPicture(prices, "PREVENTPR", "@E 99,999,999.9999")},
                     {"% da tabela", "PERCPRETPR", 100, inPicture(prices, "PERCPRETPR", "@E 999.999")}},
    .criteria = {{"Código do Cliente", "CODCLITPR"}, {"Produto", "CODMATTPR"}},
    .relatedTables = {&DMESTOQUE.TBESTOQmat},
    .deletionTitle = "Preço: {CODMATTPR}",
    .deletionLog = "Preço: {CODCLITPR}|{CODMATTPR}",
};

void SELECIONAdaTABELAdePRECOS(const QString& customer, QLineEdit& product) {
    const OpenTables tables(prices, {&ESTOQMAT.table});
    if (!tables) return;
    TobropcFIXO options(3);
    options.TAMANHOprimeiraCOLUNA = 125;
    options.TAMANHOsegundaCOLUNA = 170;
    options.TAMANHOterceiraCOLUNA = 350;
    const auto price = prices.newCursor();
    price->setTag(CONTATPR.name());
    const bool hasPrices = price->seek(customer);
    for (bool found = hasPrices; found && price->text("CODCLITPR") == customer; found = price->next()) {
        const double amount = price->number("PREVENTPR"), discount = price->number("PERCPRETPR");
        const QString code = price->text("CODMATTPR");
        options.OPC_ADDITEM(code, "R$ " + moneyText(amount) + " / % " + TRANSF(discount, "@T 999.99"),
                            ESTOQMAT.PESQNOME(code, sdaSEM_CODIGO));
    }
    if (hasPrices)
        options.GRID_SELECAO_STRING(product);
    else
        APRESENTA_KMENS("NÃO EXISTE TABELA DE PREÇOS PARA O CLIENTE INFORMADO: " + customer);
}
