// Products and prices without their windows.
#include <QLineEdit>
#include <QScopedValueRollback>

#include "catalogue_fixture.h"
#include "framework/codes/dates.h"
#include "framework/state/hooks.h"
#include "framework/ui/input_controls.h"
#include "products/catalogue/bar_codes.h"
#include "products/catalogue/product_check_up.h"
#include "support/listings.h"

namespace {

using Change = std::function<void(TmanESTOQMAT&)>;

TEST_F(Catalogue, EachFaultOfAProductIsNamedAndNothingIsWritten) {
    addProduct("P2", {{"CODBARMAT", "7891234000019"}});
    company.open();
    const QList<std::pair<const char*, Change>> cases = {
        {"GRUPO INEXISTENTE", [](auto& p) { p.campGRUPOMAT = "X", p.campNOMEMAT = ""; }},
        {"DAC NÃO ESTÁ BATENDO", [](auto& p) { p.campCODBARMAT = "7891234000018"; }},
        {"já tem o codigo informado: P2", [](auto& p) { p.campCODBARMAT = "7891234000019"; }},
        {"UNIDADE DO PRODUTO NÃO FOI", [](auto& p) { p.campCODUNIMAT = ""; }},
        {"PONTO DE PEDIDO", [](auto& p) { p.campESTMINMAT = 5, p.campPONTOPED = 4, p.campCLASFISMAT = ""; }},
        {"ESTOQUE MÁXIMO", [](auto& p) { p.campESTMINMAT = 5, p.campESTMAXMAT = 4; }},
        {"EM REAIS E EM MOEDA", [](auto& p) { p.campPVENREAMAT = p.campPVENMOEMAT = 1; }},
        {"SEM A DEFINIÇÃO DA MESMA", [](auto& p) { p.campPVENMOEMAT = 1; }},
        {"JÁ TEM VALORES NA TABELA",
         [](auto& p) { p.campPVENREAMAT = 1, p.KTBMATPRECOS[0].PRE_FLAGALT = fmSEMALTERACAO; }},
        {"PESO LÍQUIDO MAIOR", [](auto& p) { p.campPESOBRUMAT = 1, p.campPESOLIQMAT = 2; }},
        {"CLASSIFICAÇÃO FISCAL NÃO FOI", [](auto& p) { p.campCLASFISMAT = ""; }},
        {"DEVERÁ TER 7 DÍGITOS", [](auto& p) { p.campCODCESTMAT = "123456"; }},
        {"SOMENTE NÚMEROS", [](auto& p) { p.campCODCESTMAT = "123456A"; }},
        {"SUPERIOR A 100%", [](auto& p) { p.campPREDIPIMAT = 150; }},
        {"OS DOIS NÃO PODE", [](auto& p) { p.campSTRPERMAT = p.campSTRVALMAT = 1; }},
        {"MAIOR QUE O PREÇO DE VENDA", [](auto& p) { p.campPVENREAMAT = p.campSTRVALMAT = 9; }},
        {"36 CARACTERES", [](auto& p) { p.campNUMFCIMAT = "B01F70AF"; }},
        {"ESPAÇOS", [](auto& p) { p.campNUMFCIMAT = "B01F70AF 10BF 4B1F 848C 65FF57F616FE"; }},
        {"HIFEN", [](auto& p) { p.campNUMFCIMAT = "B01F70AF-10BF-4B1F-848C065FF57F616FE"; }},
        {"NENHUMA LETRA", [](auto& p) { p.campNUMFCIMAT = "b01f70af-10bf-4b1f-848c-65ff57f616fe"; }},
    };
    for (const auto& [message, change] : cases) {
        ASSERT_TRUE(ESTOQMAT.seek({"P1"}));
        TmanESTOQMAT product;
        product.PREPVAR(fmALTERACAO);
        change(product);
        EXPECT_FALSE(product.MANUT_KMENS(fmALTERACAO, msgSEM_MENSAGEM)) << message;
        EXPECT_TRUE(KMENS_GERAL.contains(message)) << message << ": " << KMENS_GERAL.toStdString();
    }
    EXPECT_TRUE(ESTOQMAT.seek({"P1"}) && products.isEmpty("DATAALT"));
}

TEST_F(Catalogue, AnOldMarginOfTheProductStandsInNobodysWay) {
    addProduct("P2", {{"STRVALMAT", 9}, {"PRECOVEN", 8}});
    company.open();
    for (const TfmINCALT mode : {fmALTERACAO, fmDUPLICACAO}) {
        ASSERT_TRUE(ESTOQMAT.seek({"P2"}));
        TmanESTOQMAT product;
        product.PREPVAR(mode);
        product.campPVENREAMAT = 10;
        if (mode == fmDUPLICACAO) product.campCODIGOMAT = "P3";
        EXPECT_TRUE(product.MANUT_KMENS(mode));
    }
}

TEST_F(Catalogue, PricesNeedTheirRightAndTheStockStaysAsOthersLeftIt) {
    company.logIn("MARIA", {138});
    company.open();
    TmanESTOQMAT product;
    product.PREPVAR(fmALTERACAO);
    product.campPVENREAMAT = product.campDESMAXMAT = 5;
    EXPECT_FALSE(product.MANUT_KMENS(fmALTERACAO, msgSEM_MENSAGEM));
    EXPECT_TRUE(KMENS_GERAL.contains("MÁXIMO DE DESCONTO"));

    product.campPVENREAMAT = product.campDESMAXMAT = 0;
    product.DESCRMAT2 = "ZINCADO";
    company.change(products, {{"QTDEATU", 7}, {"FLAG_MAT", "S"}});
    ASSERT_TRUE(product.MANUT_KMENS(fmALTERACAO));
    EXPECT_EQ(products.number("QTDEATU"), 7);
    EXPECT_EQ(ABREFLAG(flg01TEMCOMPMAT), "S");
    EXPECT_EQ(DESCRICAOdoPRODUTO_PREPARA_MATRIZ("", "N"), QStringList({"PARAFUSO", "", "ZINCADO"}));
    EXPECT_EQ(DESCRICAOdoPRODUTO_PREPARA_MATRIZ("P1", "S"), QStringList{"PARAFUSO"});
    const QString fullName = "PARAFUSO SEXTAVADO EM ACO INOXIDAVEL 304";
    company.change("ESTOQMAT", {{"NOMEMAT", fullName}, {"DESCRMAT", "ZINCADO"}});
    EXPECT_EQ(DESCRICAOdoPRODUTO_PREPARA_MATRIZ("P1", "N"), QStringList({fullName, " ZINCADO"}));
}

TEST_F(Catalogue, TheSalePriceComesFromCustomerTableOrProduct) {
    company.create({"CONTATPR", "CONTAMOE", "CONTACOT"});
    znGERAL.KCODMOEMAT = "US$";
    company.add("CONTAMOE", {{"CODMOE", "US$"}});
    company.add("CONTACOT", {{"CODMOE", "US$"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, znGERAL.DATADIA)},
                             {"VALORCOT", 5.4321}});
    company.change("ESTOQMAT", {{"PRECOVEN", 12.3456}});
    company.add("ESTOQMPR", {{"CODMATMPR", "P1"}, {"CODPREMPR", "ATACADO"}, {"PREMOEMPR", 2}});
    for (const auto& [customer, fixed, discount] :
         {std::tuple{"FIXO", 10.5, 0.}, {"DEZ", 0., 10.}, {"GRATIS", 0., 100.}})
        company.add(
            "CONTATPR",
            {{"CODCLITPR", customer}, {"CODMATTPR", "P1"}, {"PREVENTPR", fixed}, {"PERCPRETPR", discount}});
    company.open({"ESTOQMAT"});
    const struct {
        const char *table, *customer;
        double price;
        bool isCustomers;
    } cases[] = {{"", "", 12.3456, false},      {"VAREJO", "OUTRO", 12.3456, false},
                 {"ATACADO", "", 10.86, false}, {"ATACADO", "FIXO", 10.5, true},
                 {"", "DEZ", 11.111, true},     {"ATACADO", "DEZ", 9.774, true},
                 {"", "GRATIS", 0, false}};
    for (const auto& c : cases) {
        const SalePrice price = IDENTIFICA_PRECOdeVENDA(c.table, c.customer);
        EXPECT_EQ(price.value, c.price) << c.table << c.customer;
        EXPECT_EQ(price.vtISPRECOdoCLIENTE, c.isCustomers) << c.table << c.customer;
    }
    TZNGETFLOAT field(9, 4);
    const DocumentCurrency inDollars{"US$", znGERAL.DATADIA};
    EXPECT_EQ(IDENTIFICA_PRECOdeVENDA("ATACADO", "DEZ", inDollars).value, 1.8);
    EXPECT_EQ(IDENTIFICA_PRECOdeVENDA("", "FIXO", inDollars).value, 1.933);
    EXPECT_EQ(IDENTIFICA_PRECOdeVENDA("", "", inDollars).value, 2.2727);
    for (const auto& [currency, price] : {std::pair{"", 10.86}, {"US$", 2.}}) {
        user.inForm("TFRMZNOPCAOcomGRID", [&] { user.key(Qt::Key_Return); });
        EXPECT_EQ(SELECIONA_PRECOdoPRODUTO(field, "", {currency, znGERAL.DATADIA}), "ATACADO");
        EXPECT_EQ(field.ASFLOAT(), price) << currency;
    }
    company.change("ESTOQMPR", {{"PREMOEMPR", 0.0123}});
    EXPECT_EQ(IDENTIFICA_PRECOdeVENDA("ATACADO", "").value, 0.0668) << "a screw";
}

TEST_F(Catalogue, WhoCorrectsTheWeightOfATablePriceKeepsTheNewPriceOfAnotherStation) {
    company.add("ESTOQMPR",
                {{"CODMATMPR", "P1"}, {"CODPREMPR", "VAREJO"}, {"PREVENMPR", 10}, {"PESBRUMPR", 1}});
    PriceRows rows = ESTOQMPR_LEITEM("P1");
    company.change("ESTOQMPR", {{"PREVENMPR", 0}, {"PREMOEMPR", 3}});
    rows[1].PRE_PESBRUMPR = 2;
    rows[1].PRE_FLAGALT = fmALTERACAO;
    ASSERT_TRUE(ESTOQMPR_GRAVAITEM("P1", rows));
    const TKTBMATPRECOS row = ESTOQMPR_LEITEM("P1")[1];
    EXPECT_EQ(row.PRE_PREVENMPR, 0);
    EXPECT_EQ(row.PRE_PREMOEMPR, 3);
    EXPECT_EQ(row.PRE_PESBRUMPR, 2);
}

TEST_F(Catalogue, APriceKeepsTheUnitForWhichItWasTyped) {
    company.create({"CONTATPR"});
    company.open();
    TmanESTOQMAT forHundred, forOne;
    for (TmanESTOQMAT* product : {&forHundred, &forOne}) product->PREPVAR(fmALTERACAO);
    forHundred.campUNIVALMAT = "C";
    forHundred.campPVENREAMAT = 190;
    ASSERT_TRUE(forHundred.MANUT_KMENS(fmALTERACAO));
    forOne.campPVENREAMAT = 2;
    ASSERT_TRUE(forOne.MANUT_KMENS(fmALTERACAO));
    EXPECT_EQ(products.number("PRECOVEN"), 2);
    EXPECT_NE(ABREFLAG(flg04UNIVALMAT), "C");
}

TEST_F(Catalogue, ATablePriceIsChosenIntoItsField) {
    company.open({"ESTOQMAT"});
    TZNGETFLOAT price(9, 4);
    user.answer("NÃO EXISTE TABELA DE PREÇOS PARA O PRODUTO INFORMADO: P1");
    EXPECT_EQ(SELECIONA_PRECOdoPRODUTO(price, ""), "");
    company.add("ESTOQMPR", {{"CODMATMPR", "P1"}, {"CODPREMPR", "VAREJO"}, {"PREVENMPR", 1234.5678}});
    user.inForm("TFRMZNOPCAOcomGRID", [&] { user.key(Qt::Key_Return); });
    EXPECT_EQ(SELECIONA_PRECOdoPRODUTO(price, ""), "VAREJO");
    EXPECT_EQ(price.ASFLOAT(), 1234.5678);
}

TEST_F(Catalogue, CestAndIpiFallBackOnTheClassification) {
    addProduct("OWN", {{"ALIQIPIMAT", 12}, {"CODCESTMAT", "0100100"}});
    addProduct("FREE", {{"ALIQIPIMAT", 99}});
    company.open({"ESTOQMAT"});
    for (const auto& [code, rate, cest] :
         {std::tuple{"P1", 5, "1005800"}, {"OWN", 12, "0100100"}, {"FREE", 0, "1005800"}, {"NONE", 0, ""}}) {
        EXPECT_EQ(IDENTIFICA_ALIQUOTAdoIPI(code), rate) << code;
        EXPECT_EQ(CODIGOdoCEST_IDENTIFICACAO(code), cest) << code;
    }
}

TEST_F(Catalogue, AProductSaysWhetherItIsShortAndHowLongItHasLain) {
    const struct {
        double stock, orderPoint, minimum;
        QDate entry, exit;
        bool isEnough, isEnoughWithMinimum;
        double value;
        int days;
    } cases[] = {{-1, 0, 0, {}, {}, true, true, 0, 33},
                 {4, 0, 5, {2026, 1, 31}, {2026, 2, 2}, true, false, 13.33, 1},
                 {8, 8, 5, {2026, 1, 31}, {}, false, false, 26.66, 3},
                 {9, 8, 9, {}, {2025, 2, 3}, true, true, 30, 365}};
    for (const auto& c : cases) {
        company.change("ESTOQMAT", {{"QTDEATU", c.stock},
                                    {"PONTOPED", c.orderPoint},
                                    {"ESTMINMAT", c.minimum},
                                    {"ULTCUSENT", 3.333},
                                    {"DTULTENT", c.entry},
                                    {"DTULTSAI", c.exit},
                                    {"DATAINC", QDate(2026, 1, 1)}});
        company.open({"ESTOQMAT"});
        EXPECT_EQ(VERIFICA_PRODUTOouDEPOSICO_COM_SALDO(false), c.isEnough) << c.stock;
        EXPECT_EQ(VERIFICA_PRODUTOouDEPOSICO_COM_SALDO(true), c.isEnoughWithMinimum) << c.stock;
        EXPECT_EQ(CALCULA_VALORdeREPOSICAO(), c.value);
        EXPECT_EQ(APURA_DIASsemMOVIMENTACAO(), c.days);
    }
    ASSERT_TRUE(SITSOLCMAT_ATUALIZA_SITUACAOdaSOLICITACAO("E", 17, {}) &&
                SITSOLCMAT_ATUALIZA_SITUACAOdaSOLICITACAO("B", {}, {2026, 2, 3}));
    EXPECT_EQ(products.text("SITSOLCMAT") + products.text("NUMCTCMAT").trimmed(), "B17");
    company.open();
    EXPECT_EQ(IDENTIFICA_TIPOdoITEM("01") + IDENTIFICA_TIPOdoITEM("77"), "0099");
}

TEST_F(Catalogue, ScannedBarCodesBecomeProductsThatMayBeBilled) {
    addProduct("OLD", {{"CODBARMAT", "7891234000019"}, {"SITUATIMAT", "N"}});
    company.add("ESTOQBAR", {{"CODMATBAR", "P1"}, {"CODFABBAR", "F1"}, {"CODBARBAR", "7891234000026"}});
    company.open({"ESTOQMAT"});
    QLineEdit field("7891234000019");
    user.answer("INATIVO PARA UTILIZAÇÃO NO CADASTRO DE PRODUTOS: OLD");
    EXPECT_FALSE(ESTOQMAT_DBSEEK_COM_CODIGOdeBARRAS(field));
    field.setText("7891234000033");
    user.answer("CÓDIGO DE BARRAS INFORMADO INEXISTENTE");
    EXPECT_FALSE(ESTOQMAT_DBSEEK_COM_CODIGOdeBARRAS(field));
    field.setText("7891234000026");
    EXPECT_TRUE(ESTOQMAT_DBSEEK_COM_CODIGOdeBARRAS(field));
    EXPECT_EQ(field.text(), "P1");

    EXPECT_TRUE(MAT_VERIFICAseLIBERADOparaFATURAMENTO());
    ASSERT_TRUE(GRAVAFLAG(flg12BLOQFATMAT, "S"));
    user.answer("PODERÁ SER LIBERADO NESTE INSTANTE", "Sim");
    EXPECT_TRUE(MAT_VERIFICAseLIBERADOparaFATURAMENTO());
    ASSERT_TRUE(GRAVAFLAG(flg12BLOQFATMAT, "B"));
    user.answer("NÃO PODERÁ SER LIBERADO");
    EXPECT_FALSE(MAT_VERIFICAseLIBERADOparaFATURAMENTO());
}

TEST_F(Catalogue, BarCodesAreDrawnFromTheCompanysCounter) {
    user.answer("NÃO É POSSÍVEL GERAR");
    EXPECT_FALSE(drawBarCode());
    company.change("EMPREINS", {{"CODEANINS", "789123499999"}});
    EXPECT_EQ(drawBarCode(), "7891234000002");
    EXPECT_EQ(drawBarCode(), "7891234000019");
    addProduct("P2", {{"CODBARMAT", "7891234000026"}});  // drawn by another company
    EXPECT_EQ(drawBarCode(), "7891234000033");
}

TEST_F(Catalogue, TheCheckUpZeroesOnlyWhatIsAuthorised) {
    company.change("ESTOQMAT", {{"STRPERMAT", 99}, {"ALIQIPIMAT", 99}, {"CUSTABMAT", 3}});
    addProduct("P2", {{"STRPERMAT", 99}, {"STRVALMAT", 5}, {"ALIQIPIMAT", 10}, {"PERREDIPI", 50}});
    const QScopedValueRollback password(hooks.askPassword, {[](const QString&) { return true; }});
    bool isEstimate = true;  // the first run, which would otherwise leave nothing for the second
    const QStringList lines = printed(user, ZERA_VALORES_INDIVIDUALMENTE, "product_check_up", [&] {
        user.answer("somente fazer uma estimativa", std::exchange(isEstimate, false) ? "Sim" : "Não");
        user.answer("Zeramento do IVA", "Sim");
        user.answer("Zeramento do IPI", "Sim");
        user.answer("Zeramento do Custo", "Não");
    });
    EXPECT_TRUE(lines.contains("Total de Produtos Zerados................:        1"))
        << lines.join('\n').toStdString();
    company.open();
    EXPECT_EQ(products.number("STRPERMAT") + products.number("ALIQIPIMAT") + products.number("CUSTABMAT"),
              201);
    products.next();
    EXPECT_EQ(products.number("STRPERMAT") + products.number("STRVALMAT") + products.number("ALIQIPIMAT"), 0);
    EXPECT_EQ(products.number("PERREDIPI"), 50);
}

}  // namespace
