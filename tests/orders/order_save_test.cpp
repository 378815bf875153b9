#include "orders/saving/order_save.h"

#include <QListWidget>
#include <QScopedValueRollback>

#include "finance/commitments/monthly_totals.h"
#include "fiscal_books/books/document_store.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "orders/calculation/instalment_values.h"
#include "orders/calculation/order_rates.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/hand_over.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_fault.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "orders/saving/referenced_note.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customers.h"
#include "products/fiscal/cfop.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

namespace {

using Order = TmanFATURPED;
using Line = TTKTBPEMSERePRO;

struct OrderSave : testing::Test, OrderCompany {
    TestUser user;

    void expectRefusal(Order order, const QString& message, int tab = 0) {
        SCOPED_TRACE(message.toStdString());
        const StoredOrder typed = order;
        user.answer(message);
        EXPECT_FALSE(FATURPED_MANUT_KMENS(order, order.asLoaded ? fmALTERACAO : fmINCLUSAO));
        EXPECT_EQ(refusedSave.tab, tab);
        EXPECT_TRUE(typed == order);
    }
    static Line& addTyped(Order& order, bool Line::*tax) {
        Line& line = addProduct(order, "M3", 1);
        line.*tax = true;
        return line;
    }
    static QString receivables() { return rows("CONTACOM", "CLIFORCOM REFECOM VALTITCZ"); }
    static QString months() { return rows("CONTATOT", "MESREFTOT FATACUMES FATBASMES"); }
};

TEST_F(OrderSave, AnOrderIsCompletedComputedAndWritten) {
    Order order = goodsOrder({{"Z1", 10}, {"A7", 5}});
    order.campCODTCPPED = "3X";
    order.campVALFREPED = 30;
    order.campDSAIMERPED = order.campDATAPED.addDays(30);
    order.KTBPEDPRODUTOS[1].PEM_CUSDIGPEM = 90;
    auto& typed = order.KTBPEDPRODUTOS[0];
    typed.PEM_ISPISINFORMADO = true;
    typed.PEM_INCPISCPEM = 500;
    typed.PEM_ALIPISCPEM = 2;
    typed.PEM_VALPISCPEM = 10;
    order = saved(order);

    EXPECT_EQ(rows("FATURPED",
                   "ESPECIEPED SERIEPED REGITRIPED CODDESPED FORMAPGPED VALMATPED VALIPIPED VALICMPED "
                   "VALCONTPED PESOBRUPED"),
              "M55|1|3|D|P|1450|148|266.4|1628|22.5");
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CODFISPEM CENQIPIPEM ALIPISCPEM VALPISCPEM ALIFINCPEM"),
              "A7|5.102|999|0.65|2.93|3;Z1|5.102|999|2|10|3");
    EXPECT_EQ(rows("FATURPAR", "VECTOPAR VALLIQPAR"),
              "04/04/2026|542.66;04/05/2026|542.66;03/06/2026|542.68");
    saved(serviceOrder(100));
    EXPECT_EQ(rows("CONTACLI", "CODTRACLI") + receivables(), "T1;");

    // It can be saved again as it stands, and nothing changes by that.
    const StoredOrder once = order;
    change("CONTACLI", {"C1"}, {{"CODTRACLI", "T2"}});  // of a later one
    EXPECT_TRUE(once == saved(order));
    EXPECT_EQ(rows("CONTACLI", "CODTRACLI"), "T2;");
}

TEST_F(OrderSave, AllThatTheBalanceHasCanLeaveButNotWhatTheOrderItselfWasToBring) {
    limitStock(32.326);
    for (const double quantity : {0.3333, 6.2848, 15.712, 10.0002}) saved(goodsOrder({{"A7", quantity}}));
    Order order = goodsOrder({{"A7", 5}});
    order.campCODFISPED1 = "1.102";
    order.campTIPONFPED = "E";
    order = saved(order);
    Line& line = order.KTBPEDPRODUTOS[0];
    order.campCODFISPED1 = line.PEM_CODFISPEM = "5.102";
    order.campTIPONFPED = "S";
    line.PEM_CSTPISPEM = line.PEM_CSTFINPEM = "01";
    line.PEM_CSTIPIPEM = "50";
    user.answer("Saldo após faturamento:         -5,004");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmALTERACAO));
}

TEST_F(OrderSave, WhatIsNoLongerBilledWithTheContractsLosesTheirMonth) {
    Order order = serviceOrder(100);
    order.campEMITENFPED = "M";
    order.campMESREFFAT = "04/2026";
    order = saved(order);
    order.campEMITENFPED = "S";
    EXPECT_EQ(saved(order).campMESREFFAT, "");
}

TEST_F(OrderSave, TheTestModeShowsTotalsAndWhichBlocksOfAnItemWereWritten) {
    znGERAL.KISMODOTESTE = true;
    user.answer("Totais do pedido: \nSELF.campVALCONTPED:       1.100,0000");
    for (const char* block :
         {"BLOCO GERAL", "DADOS DO SIMPLES NACIONAL", "DADOS DO ICMS NORMAL",
          "DADOS DO ICMS INTERESTADUAL\nPEM_AICMUFDPEM: 0,0000\nPEM_PICMPRVPEM: 0,0000", "DADOS DO ICMS ST",
          "DADOS DO IPI", "DADOS DO PIS DA OPERACAO", "DADOS DO COFINS DA OPERACAO",
          "DADOS DAS DESPESAS ACESSORIAS", "DADOS DO DESCONTO", "DADOS DAS OUTRAS INFORMACOES DO PRODUTO",
          "DADOS DA CARGA TRIBUTARIA", "DADOS DO EXTERIOR", "FLAGS DE USO GERAL"})
        user.answer(QString("Entrou em: FATURPEM_GRAVAITEMdePEDIDOVENDA - ") + block);
    saved(goodsOrder());
}

TEST_F(OrderSave, FaultsAreToldWithTheirTab) {
    znGERAL.KNFEmAMBIENTE = "P";
    company.add("LIVROFIS", {{"CODIGOFIS", "3.102"}, {"OPERAFIS", "C"}});
    company.add("LIVROFIS", {{"CODIGOFIS", "5.929"}, {"OPERAFIS", "O"}});
    company.add("LIVROFIS", {{"CODIGOFIS", "5.152"}, {"OPERAFIS", "T"}, {"DEPCPARFIS", "01"}});
    company.add("CONTACLI", {{"CODIGOCLI", "C3"}, {"ESTADOCLI", "EX"}});
    change("FATURTRA", {"T1"}, {{"CGCTRANS", "12345678000195"}});
    company.change(DMARQUIVOS.TBARQINS, {{"MESREFFAT", "03/2026"}});
    const struct {
        void (*spoil)(Order&);
        const char* message;
        int tab = 0;
    } cases[] = {
        {[](Order& o) { o.KTBPEDPRODUTOS[0].PEM_FLAGALT = fmEXCLUSAO; },
         "NÃO FOI INFORMADO SERVIÇO E NEM PRODUTO"},
        {[](Order& o) { o.campNUMEROPED = 0; }, "NÚMERO DO PEDIDO DE VENDA NÃO FOI INFORMADO."},
        {[](Order& o) { o.campCODCLIPED = "XX"; }, "INEXISTENTE"},
        {[](Order& o) { o.campCODPRJPED = "P9"; }, "TABELA DE PROJETOS: P9"},
        {[](Order& o) { o.campCODCLIPED = "C2"; }, "FORA DO ESTADO DA EMPRESA"},
        {[](Order& o) { o.campFINANFEPED = "D"; }, "TIPO DE OPERAÇÃO DE DEVOLUÇÃO"},
        {[](Order& o) { o.campDSAIMERPED = o.campDATAPED.addDays(31); }, "Data da saída: 05/04/2026"},
        {[](Order& o) { o.campEMITENFPED = "M", o.campMESREFFAT = "12/2025"; }, "ÚLTIMO EMITIDO (03/2026)."},
        {[](Order& o) { o.campCODTRANPED.clear(); }, "TRANSPORTADORA NÃO FOI INFORMADO.", 1},
        {[](Order& o) { o.campCODFRETPED = "4"; }, "A TRANSPORTADORA É A PRÓPRIA EMPRESA", 1},
        {[](Order& o) { o.INSSUBTPED = "1"; }, "DENTRO DO MESMO ESTADO", 2},
        {[](Order& o) { o.campNFREFEPED = 5; }, "PARA FINALIDADE \"NORMAL\"", 5},
        {[](Order& o) { o.campCODFISPED1 = "5.929", o.campNFREFEPED = 5; }, "COO NÃO FOI INFORMADO.", 5},
        {[](Order& o) { o.campFINANFEPED = "S"; }, "NÃO PODE TER PRODUTO INFORMADO.", 5},
        {[](Order& o) { o.campFINANFEPED = "U", o.KTBPEDPRODUTOS.clear(); }, "em \"Valor unitário\".", 5},
        {[](Order& o) { o.campFINANFEPED = "O"; }, "SEM O RESPECTIVO TEXTO DA OBSERVAÇÃO.", 5},
        {[](Order& o) { o.campCODCLIPED = "C3", o.campCODFISPED1 = "3.102"; },
         "SEM O CEP DO ENDEREÇO PRINCIPAL CADASTRADO: C3"},
        {[](Order& o) { addProduct(o, "X1", 1), addProduct(o, "X2", 1); }, "NO CADASTRO DE PRODUTOS: X1, X2"},
        {[](Order& o) { o.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.929"; }, "DIFERENTE DE TODOS OS CFOPS"},
        {[](Order& o) { addProduct(o, "M3", 1).PEM_CODFISPEM = "1.102"; }, "Numa troca, um para a devolução"},
        {[](Order& o) { o.KTBPEDPRODUTOS[0].PEM_VDEVIPIPEM = 1; }, "SEM O RESPECTIVO PERCENTUAL"},
        {[](Order& o) { o.campCODFISPED1 = "5.152"; }, "PARA O MESMO DEPÓSITO.\nProduto: A7"},
        {[](Order& o) { addProduct(o, "M3", 1).PEM_VALDCOMPEM = 101; }, "-1,00\nProduto: M3"},
        // The totals of their notes would differ from the items.
        {[](Order& o) { addTyped(o, &Line::PEM_ISSTRINFORMADO); }, "S.T. PARA UM CST SEM SUBSTITUIÇÃO"},
        {[](Order& o) { addTyped(o, &Line::PEM_ISICMSINFORMADO).PEM_CSTICMPEM = "060"; },
         "VALOR DO ICMS PARA UM CST SEM TRIBUTAÇÃO. NÃO PODE.\nCST do ICMS: 60\nProduto: M3"},
        {[](Order& o) { addTyped(o, &Line::PEM_ISIPIINFORMADO).PEM_CSTIPIPEM = "53"; }, "CST do IPI: 53"},
        {[](Order& o) { addTyped(o, &Line::PEM_ISPISINFORMADO).PEM_CSTPISPEM = "06"; }, "CST do PIS: 06"},
    };
    for (const auto& c : cases) {
        Order order = goodsOrder();
        c.spoil(order);
        expectRefusal(order, c.message, c.tab);
    }
    znGERAL.KNFEmAMBIENTE = "N";
    Order import = goodsOrder();
    import.campCODCLIPED = "C3";
    import.campCODFISPED1 = "3.102";
    expectRefusal(import, "NÚMERO DA DECLARAÇÃO DE IMPORTAÇÃO NÃO FOI INFORMADO.", 4);
    company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
    Order exempt = goodsOrder();
    exempt.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "040";
    exempt.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = 1000.01;
    expectRefusal(exempt, "DESCONTO COMERCIAL MAIOR QUE O VALOR");
    EXPECT_EQ(company.count("FATURPED") + company.count("FATURPEM"), 0);
}

TEST_F(OrderSave, ACustomerMayBeKnownToHaveNoMail) {
    znGERAL.KNFEmAMBIENTE = "P";
    change("CONTACLI", {"C1"}, {{"EMAILCLI", ""}});
    expectRefusal(goodsOrder(), "informe NAO_TEM_EMAIL no cadastro");
    change("CONTACLI", {"C1"}, {{"EMAILCLI", "NAO_TEM_EMAIL"}});
    saved(goodsOrder());
}

TEST_F(OrderSave, ADotIsNoDistrict) {
    znGERAL.KNFEmAMBIENTE = "P";
    change("CONTACLI", {"C1"}, {{"BAIRROCLI", "."}, {"NUMENDCLI", "5"}});
    expectRefusal(goodsOrder(), "CLIENTE SEM O BAIRRO DO ENDEREÇO PRINCIPAL CADASTRADO: C1");
    change("CONTACLI", {"C1"}, {{"BAIRROCLI", "SÉ"}});
    saved(goodsOrder());
}

TEST_F(OrderSave, GoodsAreReservedWhenAnotherStationHasJustBegunWithTheStock) {
    hooks.followSettings = [looks = 0]() mutable { znGERAL.IS_I_ESTOQUE = ++looks > 1; };
    saved(goodsOrder({{"A7", 10}}));
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEPED"), -10);
}

TEST_F(OrderSave, GoodsAreDeliveredToPersonsToo) {
    znGERAL.KNFEmAMBIENTE = "P";
    change("CONTACLI", {"C1"}, {{"OUTROEND", "NEN"}});
    company.add("CONTAEND", {{"CLIFOREND", "C1"},
                             {"TIPOEND", "E"},
                             {"ENDEREEND", "RUA NOVA"},
                             {"NUMENDEND", "7"},
                             {"BAIRROEND", "CENTRO"},
                             {"CIDADEEND", "SÃO PAULO"},
                             {"ESTADOEND", "SP"},
                             {"CGCEND", "ISENTO"}});
    expectRefusal(goodsOrder(), "UM CNPJ OU CPF VÁLIDO: C1 - CNPJ/CPF cadastrado: ISENTO");
    change("CONTAEND", {"C1", "E"}, {{"CGCEND", "52998224725"}});
    saved(goodsOrder());
}

TEST_F(OrderSave, NothingIsSoldFromABlockedDepositUnlessItWasOrderedBefore) {
    Order order = saved(goodsOrder());
    change("ESTOQTDE", {"01"}, {{"FLAG_TDE", "B"}});
    expectRefusal(goodsOrder(), "DEPOSITO ESTÁ BLOQUEADO PARA FATURAMENTO.");
    order.campCOMIVENPED = 5;
    saved(order);
}

// Quotes, copies and files bring lines that nobody has typed for him.
TEST_F(OrderSave, WhoIsExemptFromIpiIsNotChargedWithIt) {
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", QString(14, ' ') + "SS"}});
    Order order = goodsOrder();
    expectRefusal(order,
                  "ISENTO/SUSPENSO DE IPI. UM DOS DOIS PRECISA SER CORRIGIDO.\nProduto: A7 - CFOP: 5.102");
    order.KTBPEDPRODUTOS[0].PEM_CSTIPIPEM = "55";
    EXPECT_EQ(saved(order).campVALLIQPED, 1000);
}

TEST_F(OrderSave, ALentPieceAmongSoldOnesHasToComeBack) {
    addCfop("5.912", {{"FLAGTBFIS", "        S"}, {"MATBASFFIS", "N"}});
    Order order = goodsOrder({{"A7", 10}, {"M3", 1}});
    EXPECT_EQ(saved(order).campNFDEMOPED, "N");
    order.campNUMEROPED = 2;
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.912";
    EXPECT_EQ(saved(order).campNFDEMOPED, "S");
}

// What was billed in advance is delivered, and something else with it.
TEST_F(OrderSave, ASoldPieceAmongPaidOnesHasItsTradeBill) {
    change("LIVROFIS", {"5.102"}, {{"FLAGTBFIS", "S"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    Order order = goodsOrder({{"A7", 10}, {"M3", 1}});
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = order.KTBPEDPRODUTOS[1].PEM_CODFISPEM =
        "5.117";
    EXPECT_EQ(saved(order).campEMITDUPPED, "N");
    order.campNUMEROPED = 2;
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102";
    EXPECT_EQ(saved(order).campEMITDUPPED, "S");

    // Who wants none for his sales has said so of the code that these have.
    addCfop("5.405", {{"FLAGTBFIS", "N"}});
    order.campNUMEROPED = 3;
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.405";
    EXPECT_EQ(saved(order).campEMITDUPPED, "N");
}

TEST_F(OrderSave, OnlyGoodsHaveADestination) {
    change("CONTACLI", {"C1"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    expectRefusal(goodsOrder(), "DEVERÁ SER \"CONSUMIDOR FINAL\"");
    saved(serviceOrder(100));
}

TEST_F(OrderSave, ReceivablesCodesMatterOnlyToReceivables) {
    Order order = goodsOrder();
    order.campCODPRJPED = "P9";
    expectRefusal(order, "TABELA DE PROJETOS: P9");
    znGERAL.IS_I_CONTAS = false;
    saved(order);
}

TEST_F(OrderSave, AMissingRateWarnsAndDoesNotStop) {
    company.change(DMARQUIVOS.TBEMPREINS, {{"ALIQFINCAL", 0}});
    user.answer("CST da COFINS: 01\nATENÇÃO: A FALTA DE ALÍQUOTA NÃO IMPEDE");
    saved(goodsOrder());

    change("CONTACLI", {"C2"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    Order order = goodsOrder();
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = "6.102";
    order.campDESTMERPED = "S";
    order.KTBPEDPRODUTOS[0].PEM_ALIQICMPEM_AliquotaPropria = 12;
    user.answer(
        "Classificação fiscal: 01\nATENÇÃO: A NOTA FISCAL SAIRÁ SEM O ICMS DEVIDO AO ESTADO DO CLIENTE");
    saved(order);

    change("CONTACLI", {"C2"}, {{"INSCRCLI", "1234567850"}, {"FLAG_CLI", QString(15, ' ') + "S"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.change(DMESTOQUE.TBESTOQred, {{"STRPERRED", 40}});
    order.campNUMEROPED = 3;
    order.campDESTMERPED = "N";
    order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "010";
    user.answer("Classificação fiscal: 01\nATENÇÃO: O ICMS S.T. SAIRÁ MENOR QUE O DEVIDO");
    saved(order);

    // In the Simples a margin may be missing, too. What is left is the difference of both states' rates.
    znGERAL.TIPOEMPSIM = "M";
    change("LIVROFIS", {"6.102"}, {{"CSOSNFIS", "202"}});
    company.change(DMESTOQUE.TBESTOQred, {{"STRPERRED", 0}});
    order.campNUMEROPED = 4;
    order.KTBPEDPRODUTOS[0].PEM_AICMUFDPEM_AliquotaInterna = 18;
    order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "000";
    user.answer("ATENÇÃO: O ICMS S.T. SAIRÁ MENOR QUE O DEVIDO. INFORME O IVA");
    EXPECT_EQ(saved(order).campVALSTRPED, 60);
}

// A craft brewery's beer costs more than the average, which the state takes for the consumers' price.
TEST_F(OrderSave, WhoeverChargesMoreThanTheListedPriceIsToldThatTooLittleIsWithheld) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.change(DMESTOQUE.TBESTOQred, {{"STRVALRED", 130}});
    Order order = goodsOrder();
    order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "010";
    EXPECT_EQ(saved(order).campVALSTRPED, 54);
    order.campNUMEROPED = 2;
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 140;
    user.answer("PASSA DO QUE O ESTADO FIXOU PARA O CONSUMIDOR: A7");
    EXPECT_EQ(saved(order).campVALSTRPED, 0);
    order.campNUMEROPED = 3;
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 125;  // and 12,50 of IPI
    user.answer("PASSA DO QUE O ESTADO FIXOU PARA O CONSUMIDOR: A7");
    EXPECT_EQ(saved(order).campVALSTRPED, 9);
    saved(loaded(3));  // he knows by now
    // As much as it is no more, though 3 times 99.11 is less than 297.33 for a computer.
    company.change(DMESTOQUE.TBESTOQred, {{"STRVALRED", 99.11}});
    order = goodsOrder({{"A7", 3}});
    order.campNUMEROPED = 4;
    order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "010";
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 90.1;
    saved(order);
    // A shop that sends dear ones back has no say in their substitution.
    addCfop("5.411", {{"OPERAFIS", "D"}, {"CSTICMFIS", "010"}});
    order = goodsOrder();
    makeReturn(order, "5.411", 0, "35251211222333000181550010000000071070012343");
    order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "010";
    saved(order);
}

// They were refused to whoever typed them, and left with a quote, a copy or a file.
TEST_F(OrderSave, NoGoodsLeaveWithoutTheirTaxes) {
    for (const char* code : {"010", "020"}) company.add("ESTOQTRI", {{"CODIGOTRI", code}});
    const struct {
        const char *situation, *message;
        Installation::Values rates, classification;
    } cases[] = {{"000", "ALÍQUOTA PARA CÁLCULO DO ICMS", {{"CLASFISRED", "99"}}, {}},
                 {"020", "O % DE REDUÇÃO NÃO FOI LOCALIZADO", {{"CLASFISRED", "99"}}, {}},
                 {"010", "informe no produto um CFOP sem ela", {{"STRPERRED", 0}}, {}},
                 {"000", "ALÍQUOTA PARA CÁLCULO DO IPI", {}, {{"ALIIPICLF", 0}}}};
    for (const auto& [situation, message, rates, classification] : cases) {
        Order order = goodsOrder();
        Line& line = order.KTBPEDPRODUTOS[0];
        line.PEM_CSTICMPEM = situation;
        line.PEM_ALIQICMPEM_AliquotaPropria = situation == QString("020") ? 18 : 0;
        change("ESTOQRED", {"01", "TD"}, rates);
        change("ESTOQCLF", {"01"}, classification);
        expectRefusal(order, message);
        Installation::change(DMESTOQUE.TBESTOQred, {{"CLASFISRED", "01"}, {"STRPERRED", 40}});
        change("ESTOQCLF", {"01"}, {{"ALIIPICLF", 10}});
        if (situation == QString("020")) user.answer("O % DE REDUÇÃO É ZERO");
        EXPECT_EQ(saved(order).campVALICMPED, 180) << "what was missing needn't be typed again";
    }
    // Merchants owe no IPI.
    change("ESTOQCLF", {"01"}, {{"ALIIPICLF", 0}});
    for (const char* situation : {"", "99"}) {
        Order order = goodsOrder();
        order.KTBPEDPRODUTOS[0].PEM_CSTIPIPEM = situation;
        EXPECT_EQ(saved(order).VALIPIPED, 0);
    }
}

// Most of what a factory makes may have a rate of 0. What an importer buys at home owes none, though its
// classification may have a rate.
TEST_F(OrderSave, WhoForgetsTheCodeOfGoodsThatOweIpiIsToldWhichOneItIs) {
    addCfop("5.101", {{"CSTIPIFIS", "51"}});
    addCfop("5.101I", {{"CSTIPIFIS", "50"}});
    change("LIVROFIS", {"5.102"}, {{"CSTIPIFIS", "53"}, {"CSTICMFIS", "000"}});
    addCfop("5.102I", {{"CSTIPIFIS", "50"}, {"CSTICMFIS", "100"}});
    const struct {
        const char *cfop, *situation;
        int rateOfKind, rateOfA7;
        const char* told = "";
    } cases[] = {{"5.101", "51", 0, 0},
                 {"5.101", "51", 10, 0, "INFORME NO PRODUTO O CFOP: A7 (5.101I), M3 (5.101I)"},
                 {"5.102", "53", 10, 0},
                 {"5.102", "53", 10, 99},
                 {"5.102", "53", 10, 5, "INFORME NO PRODUTO O CFOP: A7 (5.102I)\nSe"}};
    for (const auto& [cfop, situation, rateOfKind, rateOfA7, told] : cases) {
        change("ESTOQCLF", {"01"}, {{"ALIIPICLF", rateOfKind}});
        change("ESTOQMAT", {"A7"}, {{"ALIQIPIMAT", rateOfA7}});
        Order order = goodsOrder({{"A7", 1}, {"M3", 1}});
        order.campCODFISPED1 = cfop;
        for (Line& line : order.KTBPEDPRODUTOS) line.PEM_CSTIPIPEM = situation;
        if (*told) user.answer(told);
        saved(order);
    }
}

TEST_F(OrderSave, WhatTheAuthorityWouldRefuseIsToldAndDoesNotStop) {
    znGERAL.KNFEmAMBIENTE = "P";
    company.add("LIVROEST", {{"ESTADO", "MG"}, {"ALIQICM", 18}});
    for (const char* situation : {"040", "060", "070"}) company.add("ESTOQTRI", {{"CODIGOTRI", situation}});
    change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 999}});
    const struct {
        const char *situation, *state, *message, *presence = "9";
    } cases[] = {
        {"000", "SP", "A ENTREGA A DOMICÍLIO É SÓ DA NFC-e", "4"},
        {"040", "SP", "A SEFAZ DE SP RECUSARÁ A NOTA FISCAL: ELA EXIGE O CÓDIGO DO BENEFÍCIO FISCAL"},
        {"040", "MG", nullptr},
        {"060", "SP", "FALTA O CÓDIGO CEST EM PRODUTO COM SUBSTITUIÇÃO TRIBUTÁRIA.\nInforme-o na Tabela"},
        {"070", "SP", "Produto (CST): A7 (70)\n\nA SEFAZ DE SP"}};
    for (const auto& [situation, state, message, presence] : cases) {
        company.change("EMPREINS", {{"ESTADOINS", state}});
        change("CONTACLI", {"C1"}, {{"ESTADOCLI", state}});
        Order order = goodsOrder();
        order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = situation;
        order.INDPRESPED = presence;
        if (message) user.answer(message);
        saved(order);
        EXPECT_FALSE(order.INDPRESPED == "4" && user.messages().last().contains("Produto (CST)"));
    }
    company.change("EMPREINS", {{"ESTADOINS", "MG"}});
    for (const char* situation : {"200", "241"}) company.add("ESTOQTRI", {{"CODIGOTRI", situation}});
    for (const auto& [situation, rate, message] :
         {std::tuple{"200", 4, ""},
          {"200", 12, "PARA OUTRO ESTADO É DE NO MÁXIMO 4%.\nProduto (CST): A7 (00)"},
          {"241", 18, ""},  // a foreign book bears none
          {"000", 4, "SÓ DE PRODUTO IMPORTADO, E O CST DIZ QUE ELE É NACIONAL."},
          {"000", 12, ""},
          {"000", 18, "PARA O ESTADO DO CLIENTE É DE NO MÁXIMO 12%.\nProduto (CST): A7 (00)"}}) {
        Order order = goodsOrder();
        order.campCODCLIPED = "C2";
        order.campCODFISPED1 = "6.102";
        order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = situation;
        order.KTBPEDPRODUTOS[0].PEM_ALIQICMPEM_AliquotaPropria = rate;
        if (*message) user.answer(message);
        saved(order);
    }
    addReturnCfop("2.202");
    // C2 got a present from a customer in MG.
    for (const auto& [situation, rateOfSale] : {std::pair{"000", 12}, {"000", 18}, {"200", 18}}) {
        Order order = goodsOrder();
        order.campCODCLIPED = "C2";
        order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = situation;
        order.KTBPEDPRODUTOS[0].PEM_ALIQICMPEM_AliquotaPropria = rateOfSale;
        makeReturn(order, "2.202", 0, "35240511222333000181550010000012341070012342");
        if (rateOfSale == 18) user.answer("FORAM VENDIDOS DENTRO DO ESTADO");
        saved(order);
    }
    change("CONTACLI", {"C1"}, {{"ESTADOCLI", "EX"}});
    for (const auto& [presence, message] :
         {std::pair{"9", "E O CFOP 5.102 É DE OPERAÇÃO DENTRO DO PAÍS. SE ELE COMPROU"}, {"1", ""}}) {
        Order order = goodsOrder();
        order.campDESTMERPED = "S";
        order.INDPRESPED = presence;
        if (*message) user.answer(message);
        saved(order);
    }
}

TEST_F(OrderSave, ANoteThatRefersToAnotherIsComparedWithIt) {
    issued(saved(serviceOrder(10)), 1'000'077);
    moveToHistory(issued(saved(goodsOrder()), 1'000'077).campNUMEROPED);
    znGERAL.KNFEmAMBIENTE = "P";
    company.add("LIVROFIS", {{"CODIGOFIS", "5.114"}, {"OPERAFIS", "V"}});
    Order complement = goodsOrder({});
    complement.campFINANFEPED = "S";
    complement.campVALICMPED = 12;
    complement.campNFREFEPED = 78;
    complement.campDTREFEPED = znGERAL.DATADIA;
    expectRefusal(complement, "NÃO FOI LOCALIZADA NO CADASTRO DE PEDIDOS", 5);
    complement.campNFREFEPED = 1'000'077;
    complement.campCODFISPED1 = "5.114";
    expectRefusal(complement, "EM CONSIGNAÇÃO: \nCFOP da nota referenciada: 5.102", 5);
    complement.campCODFISPED1 = "6.102";
    complement.campCODCLIPED = "C2";
    expectRefusal(complement, "CNPJ da nota referenciada: 45997418000153", 5);
    const auto moveAbroad = [](const char* customer, const char* document, const char* number) {
        change("CONTACLI", {customer}, {{"CGCCLI", number}, {"DOCEXTECLI", document}});
    };
    moveAbroad("C1", "IT-0456", "ISENTO");
    moveAbroad("C2", "", "ISENTO");
    expectRefusal(complement, "CNPJ da nota referenciada: IT-0456", 5);
    moveAbroad("C1", "", "45997418000153");
    complement.campCODFISPED1 = "5.102";
    complement.campCODCLIPED = "C1";
    EXPECT_EQ(saved(complement).campVALICMPED, 12);
}

// What a cooperative sends itself is only charged once the price is fixed, and then as a whole.
TEST_F(OrderSave, ACooperativeFixesThePriceOfADeliveryUnderACodeOfItsOwn) {
    znGERAL.KNFEmAMBIENTE = "P";
    for (const char* cfop : {"1.131", "1.131M", "1.132", "1.135", "1.920", "5.131", "5.132"})
        addCfop(cfop, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    int note = 200;
    for (const auto& [delivery, fixing] :
         {std::pair{"1.131", "1.132"}, {"1.131M", "1.135"}, {"1.920", "1.132"}, {"5.131", "5.132"}}) {
        Order delivered = goodsOrder({{"A7", 10}, {"M3", 1}});
        delivered.campCODFISPED1 = delivery;
        if (delivery == QString("1.920")) delivered.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "1.131";  // in drums
        issued(saved(delivered), ++note);
        Order difference = goodsOrder({});
        difference.campCODFISPED1 = fixing;
        difference.campFINANFEPED = "U";
        difference.campVALMATPED = 30;
        difference.campNFREFEPED = note;
        difference.campDTREFEPED = znGERAL.DATADIA;
        if (*delivery == '5')
            expectRefusal(difference, "DIFERENTE DO CFOP PRINCIPAL DA NOTA COMPLEMENTAR", 5);
        else
            EXPECT_EQ(saved(difference).campVALCONTPED, 30);
    }
}

TEST_F(OrderSave, AnInstalmentOfNothingMakesNoReceivable) {
    Order order = goodsOrder({});
    order.campFINANFEPED = "T";
    order.campVALSTRPED = 12;
    order.campNFREFEPED = 78;
    order.campDTREFEPED = znGERAL.DATADIA;
    order.campCODTCPPED = "2X";
    order.campPREREFEPED = "PED1";
    order = saved(saved(order));
    EXPECT_EQ(receivables() + " " + rows("FATURPAR", "REFEPAR"), "C1|PED1-01|12 PED1-01;");
}

TEST_F(OrderSave, OnlyWhatIsBilledHasADiscountBeyondTheLimit) {
    company.change("FATURINS", {{"DESMAXINS", 10}});
    addCfop("5.949", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const auto& [cfop, code] : {std::pair{"5.102", "F"}, {"5.949", "D"}, {"1.102", "D"}}) {
        Order order = goodsOrder();
        order.campCODFISPED1 = cfop;
        order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 60;
        EXPECT_EQ(saved(order).campCODDESPED, code) << cfop;
    }
    Order bought = loaded(3);
    bought.campCODFISPED1 = bought.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.102";
    ASSERT_TRUE(LIVROFIS.seek({"5.102"}));
    takeTaxSituations(bought, bought.KTBPEDPRODUTOS[0]);
    EXPECT_EQ(saved(bought).campCODDESPED, "F");

    Order withGift = goodsOrder();
    addProduct(withGift, "M3", 1, 1).PEM_CODFISPEM = "5.949";
    withGift = saved(withGift);
    withGift.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102";
    EXPECT_EQ(saved(withGift).campCODDESPED, "F");
}

TEST_F(OrderSave, TheFundsRateIsReadAgainWhenTheDifferenceOfTheRatesBecomesDue) {
    change("ESTOQRED", {"01", "TD"}, {{"PICMFCPRED", 2}});
    Order order = goodsOrder();
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = "6.102";
    takeIcmsRates(order, order.KTBPEDPRODUTOS[0]);
    order = saved(order);
    EXPECT_EQ(order.KTBPEDPRODUTOS[0].PEM_PICMFCPPEM, 0);

    change("CONTACLI", {"C2"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    change("ESTOQRED", {"01", "TD"}, {{"AICMINTRED", 20}});
    order.campDESTMERPED = "S";
    order = saved(order);
    change("ESTOQRED", {"01", "TD"}, {{"PICMFCPRED", 4}});
    saved(order);
    EXPECT_EQ(rows("FATURPED", "VICMUFDPED VICMFCPPED"), "66|22");
}

TEST_F(OrderSave, TypedTotalsArePricesWhereTheseAreWanted) {
    addCfop("5.101", {{"FLAGTBFIS", "      S"}});
    Order order = goodsOrder({{"A7", 10}});
    order.campCODFISPED1 = "5.101";
    takeMainCfop(order);
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 1000;
    order = saved(order);
    Order ofContract;  // which has no such CFOP
    for (int times = 0; times < 2; ++times) foldInto(ofContract, order);
    EXPECT_EQ(ofContract.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM, 100);
    change("LIVROFIS", {"5.101"}, {{"FLAGTBFIS", ""}});
    saved(loaded(order.campNUMEROPED));
    EXPECT_EQ(rows("FATURPEM", "CUSDIGPEM VALITEPEM"), "100|1000");
}

TEST_F(OrderSave, ServicesThatAreLeftWithoutTheirGoodsAreNoSaleOfGoods) {
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
    change("LIVROSER", {"1401"}, {{"CODEVETEC", "SERVICO"}});
    Order order = serviceOrder(200);
    order.campCODFISPED1 = "5.102";
    order.campCODTRANPED = "T1";
    order.campCODFRETPED = "1";
    addProduct(order, "A7", 1);
    order = saved(order);
    EXPECT_EQ(order.campCODEVEPED, "VENDA");
    order.KTBPEDPRODUTOS[0].PEM_FLAGALT = fmEXCLUSAO;
    order = saved(order);
    EXPECT_EQ(order.campCODFISPED1 + "|" + order.campCODEVEPED, "|SERVICO");
}

TEST_F(OrderSave, ItemsGetTheirSituationInTheSimplesWhenTheCompanyJoinsIt) {
    znGERAL.KNFEmAMBIENTE = "P";
    const int number = saved(goodsOrder()).campNUMEROPED;
    znGERAL.TIPOEMPSIM = "M";
    const Order order = loaded(number);
    change("LIVROFIS", {"5.102"}, {{"CSOSNFIS", ""}});
    expectRefusal(order, "Informe o CSO no CFOP 5.102");
    change("LIVROFIS", {"5.102"}, {{"CSOSNFIS", "102"}});
    saved(order);
    EXPECT_EQ(rows("FATURPEM", "CSOSNPEM"), "102");
}

TEST_F(OrderSave, WeightsFollowTheItemsUnlessTheyWereTyped) {
    Order order = saved(goodsOrder({{"A7", 10}}));
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 200;
    order = saved(order);
    EXPECT_EQ(order.campPESOBRUPED, 300);
    order.campPESOBRUPED = 9;
    order.hasTypedGrossWeight = true;
    order = saved(order);
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 10;
    EXPECT_EQ(saved(order).campPESOBRUPED, 9);
}

TEST_F(OrderSave, ATypedNumberBecomesTheCounter) {
    Order order = goodsOrder();
    order.campNUMEROPED = 100;
    saved(order);
    expectRefusal(order, "JÁ EXISTENTE NO CADASTRO DE PEDIDOS DE VENDAS - No.: 100");
    EXPECT_EQ(goodsOrder().campNUMEROPED, 101);
}

TEST_F(OrderSave, WhatAnotherStationHasDoneMeanwhileIsNotOverwritten) {
    const std::pair<std::function<void(Order)>, const char*> cases[] = {
        {[](Order o) { issued(o, 1); }, "FOI EMITIDO POR OUTRA ESTAÇÃO"},
        {[](Order o) { o.campRECNFEPED = "1", (void)ATUALIZA_PEDIDO_COM_REMESSAdeNFeSeNFeM(o); },
         "FOI ENVIADO PARA APROVAÇÃO"},
        {[](Order o) { o.KTBPEDPRODUTOS[0].PEM_TBDESCRMATSER = {"OUTRO"}, saved(o); }, "FOI ALTERADO"},
        {[](Order o) { (void)deleteOpenOrder(o); }, "FOI EXCLUÍDO"},
    };
    for (const auto& [meanwhile, message] : cases) {
        Order mine = saved(goodsOrder());
        meanwhile(mine);
        const QString before = rows("FATURPED", "SITUAPED VALCONTPED") + rows("ESTOQMAT", "QTDEPED");
        mine.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 1;
        expectRefusal(mine, message);
        EXPECT_EQ(rows("FATURPED", "SITUAPED VALCONTPED") + rows("ESTOQMAT", "QTDEPED"), before);
    }
    expectRefusal(loaded(1), "JÁ FOI EMITIDA");
    expectRefusal(loaded(2), "ESTÁ AGUARDANDO APROVAÇÃO");
}

TEST_F(OrderSave, AnRpsThatTheCityHasIsOnlyAlteredOnPurpose) {
    Order order = saved(serviceOrder(1000));
    order.campGRANFEPED = "S";
    ASSERT_TRUE(writeOrderColumns(order, {"GRANFEPED"}));
    order = loaded(order.campNUMEROPED);
    order.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = 2000;
    user.answer("O RPS DESTE PEDIDO JÁ FOI ENVIADO", "Não");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmALTERACAO));
    EXPECT_EQ(rows("FATURPED", "VALCONTPED"), "1000");
    user.answer("O RPS DESTE PEDIDO JÁ FOI ENVIADO", "Sim");
    EXPECT_EQ(saved(order).campVALCONTPED, 2000);
}

TEST_F(OrderSave, AnOrderOfAContractKeepsItsDueDayWithoutTerms) {
    Order order = saved(serviceOrder(1000));
    order.campCODTCPPED.clear();
    ASSERT_TRUE(writeOrderColumns(order, {"CODTCPPED"}));
    change("FATURPAR", {order.campNUMEROPED, 1}, {{"VECTOPAR", QDate(2026, 3, 20)}});
    order = loaded(order.campNUMEROPED);
    order.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = 2000;
    saved(order);
    EXPECT_EQ(rows("FATURPAR", "VECTOPAR VALTOTPAR"), "20/03/2026|2000");
    order = goodsOrder();
    order.campCODTCPPED.clear();
    expectRefusal(order, "CONDIÇÃO DE PAGAMENTO");
}

TEST_F(OrderSave, ARecordInUseLeavesNothingOfTheOrder) {
    const QScopedValueRollback quickly(KPAUSAdoLOCK_REG, 1);
    const Installation::Station other([](Installation::Station& station) {
        Table products(Installation::folder() + "ESTOQMAT.DBF");
        ASSERT_TRUE(products.open() && products.seek("Z1") && products.edit());
        station.stay();
    });
    Order order = goodsOrder({{"A7", 1}, {"Z1", 1}});
    user.answer("");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmINCLUSAO));
    EXPECT_EQ(company.count("FATURPED") + figure("ESTOQMAT", {"A7"}, "QTDEPED"), 0);
}

TEST_F(OrderSave, ReservationsFollowTheItems) {
    Order order = saved(goodsOrder({{"A7", 5}, {"M3", 2}, {"Z1", 1}}));
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 3;
    order.KTBPEDPRODUTOS[1].PEM_ISMOVESTPEM = false;
    order.KTBPEDPRODUTOS[2].PEM_FLAGALT = fmEXCLUSAO;
    saved(saved(order));
    EXPECT_EQ(rows("ESTOQMAT", "QTDEPED"), "-3;0;0");
}

TEST_F(OrderSave, AServiceThatIsChargedWholeStaysSo) {
    Order order = serviceOrder(100);
    order.campCODTCPPED = "2X";
    auto& whole = order.KTBPEDSERVICOS.emplace_back(order.KTBPEDSERVICOS[0]);
    whole.PEM_CODMATPEM = QString("2").rightJustified(10);
    whole.PEM_ISCRIPARSER = false;
    saved(saved(order));
    EXPECT_EQ(rows("FATURPAR", "VALTOTPAR"), "50;150");
}

TEST_F(OrderSave, AnOrderCountsOnceInTheMonthsBilling) {
    Order first = saved(saved(serviceOrder(3000)));
    EXPECT_EQ(first.campVALLIQPED, 3000);
    EXPECT_EQ(months(), "2026/04|3000|0");

    const Order second = saved(saved(serviceOrder(2600)));
    EXPECT_EQ(second.VALBASCSOP, 5600);
    EXPECT_EQ(second.campVALLIQPED, 2339.6);
    EXPECT_EQ(months(), "2026/04|5600|5600");

    // All of the month's withholding is more than this one is worth: the next one bears the rest.
    ASSERT_TRUE(deleteOpenOrder(second));
    saved(serviceOrder(1999));
    const Order small = saved(serviceOrder(100)), next = saved(serviceOrder(1000));
    EXPECT_EQ(small.campVALLIQPED, 0);
    EXPECT_EQ(next.campVALLIQPED, 816.4);
    for (const Order& order : {small, next}) ASSERT_TRUE(deleteOpenOrder(order));
    first.campCODCLIPED = "C2";
    saved(first);
    EXPECT_EQ(months(), "2026/04|1999|0;2026/04|3000|0");
}

// Or two stations could each hold a month that the other one waits for.
TEST_F(OrderSave, BranchesThatCountTogetherWaitForEachOther) {
    const QScopedValueRollback quickly(KPAUSAdoLOCK_REG, 1);
    change("CONTACLI", {"C2"}, {{"CGCCLI", "45997418000234"}});
    for (const char* branch : {"C1", "C2"})
        change("CONTACLI", {branch}, {{"FLAG_CLI", QString(15, ' ') + "S    S"}});
    saved(serviceOrder(100));
    Order inMay = serviceOrder(100);
    inMay.campCODCLIPED = "C2";
    inMay.campDBASFATPED = znGERAL.DATADIA.addMonths(1);
    {
        const Installation::Station other([](Installation::Station& station) {
            Table customers(Installation::folder() + "CONTACLI.DBF");
            ASSERT_TRUE(customers.open() && customers.seek("C1") && customers.edit());
            station.stay();
        });
        expectRefusal(inMay, "EM USO EM OUTRO EQUIPAMENTO");
    }
    saved(inMay);
    EXPECT_EQ(months(), "2026/04|100|0;2026/05|100|0");
}

TEST_F(OrderSave, AMonthWithTooMuchWithheldGivesNothingBack) {
    const Order deleted = saved(serviceOrder(3000));
    saved(serviceOrder(2600));
    ASSERT_TRUE(deleteOpenOrder(deleted));
    Order inMay = serviceOrder(4000), inBoth = serviceOrder(5400);
    inMay.campDBASFATPED = inMay.campDBASFATPED.addMonths(1);
    inBoth.campCODTCPPED = "2X";
    saved(inMay);
    EXPECT_EQ(saved(inBoth).VALBASCSOP, 6700);
    EXPECT_EQ(saved(serviceOrder(100)).VALBASCSOP, 0);
    EXPECT_EQ(months(), "2026/04|5400|5600;2026/05|6700|6700");
}

TEST_F(OrderSave, BillingOfAnotherStationWhileAQuestionIsOpenCountsToo) {
    change("FATURTCP", {"2X"}, {{"FLAG_TCP", "S"}});
    Order order = serviceOrder(4000);
    order.campCODTCPPED = "2X";
    user.inForm("TFRMPEDFATURAMENTO", [&] {
        saved(serviceOrder(4000));
        user.press("BTNOK");
    });
    EXPECT_EQ(saved(order).VALBASCSOP, 6000);
    EXPECT_EQ(months(), "2026/04|6000|6000;2026/05|2000|0");
}

// A tenant was typed with his owner's CNPJ, and is billed for himself once he has his own.
TEST_F(OrderSave, WhoGetsAnotherCnpjThanThoseWhoSharedItTakesWhatWaitsAlong) {
    change("CONTACLI", {"C1"}, {{"CGCCLI", "60746948000112"}});
    for (const double value : {2600, 2000}) saved(serviceOrder(value));
    TmanFATURPED ofOwner = serviceOrder(1000);
    ofOwner.campCODCLIPED = "C2";
    ofOwner = saved(ofOwner);
    change("CONTACLI", {"C1"}, {{"CGCCLI", "45997418000153"}});
    ASSERT_TRUE(allOrNothing([] { return moveTotalsToDocument("C1", "C"); }));
    for (const int number : {1, 2, 1, 3}) saved(loaded(number));
    EXPECT_EQ(rows("CONTATOT", "CODIGOTOT FATACUMES FATBASMES"),
              "45997418000153|4600|0;60746948000112|1000|0");
}

TEST_F(OrderSave, WhatWasCountedBeforeBranchesCountedTogetherIsTakenOutThereAfterACorrectedCnpj) {
    const TmanFATURPED alone = saved(serviceOrder(3000));
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", QString(15, ' ') + "S    S"}});
    saved(serviceOrder(2000));
    change("CONTACLI", {"C1"}, {{"CGCCLI", "33000167000101"}});
    ASSERT_TRUE(allOrNothing([] { return moveTotalsToDocument("C1", "C"); }));
    ASSERT_TRUE(deleteOpenOrder(loaded(alone.campNUMEROPED)));
    EXPECT_EQ(rows("CONTATOT", "CODIGOTOT FATACUMES"), "33000167|2000;33000167000101|0");
}

// Each of them withholds for itself.
TEST_F(OrderSave, WhatACompanyHasBilledUnderItsFormerCnpjLeavesOnlyThatMonth) {
    TmanFATURPED former = issued(saved(serviceOrder(4000)), 1);
    company.change("EMPREINS", {{"CGCINS", "60746948000112"}});
    saved(serviceOrder(3000));
    ASSERT_TRUE(cancelIssuedOrder(former));
    EXPECT_EQ(rows("CONTATOT", "FLAG_TOT FATACUMES"), "11222333000181|0;60746948000112|3000");
    EXPECT_EQ(saved(serviceOrder(3000)).VRETCSOPED, 60) << "of 6000 in one month";
}

TEST_F(OrderSave, WhatAnotherStationDeletesWhileAQuestionIsOpenIsNotSold) {
    change("FATURTCP", {"2X"}, {{"FLAG_TCP", "S"}});
    const std::tuple<Order, Table&, const char*> cases[] = {
        {goodsOrder({{"Z1", 1}}), DMESTOQUE.TBESTOQmat, "Z1"}, {goodsOrder(), DMCONTAS.TBCONTACLI, "C1"}};
    for (auto [order, table, code] : cases) {
        order.campCODTCPPED = "2X";
        user.inForm("TFRMPEDFATURAMENTO", [&] {
            ASSERT_TRUE(seekByKey(table, {code}) && removeRecord(table));
            user.press("BTNOK");
        });
        expectRefusal(order, "INEXISTENTE");
    }
    EXPECT_EQ(company.count("FATURPED") + company.count("FATURPEM"), 0);
}

TEST_F(OrderSave, TheUserChangesTheInstalments) {
    change("FATURTCP", {"3X"}, {{"FLAG_TCP", "S"}});
    Order order = goodsOrder();
    order.campCODTCPPED = "3X";
    const auto correct = [&](const QString& line, const QString& date, const QString& value) {
        user.find<QListWidget>("LBXPARC").setCurrentRow(line.toInt() - 1);
        user.press("BTNCORRIGE");
        user.type("TXTVECTOPAR", date);
        user.type("TXTVALTOTPAR", value);
        user.picture("instalment_open");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "BTNOKPARC");
        user.key(Qt::Key_Return);
    };
    user.inForm("TFRMPEDFATURAMENTO", [&] { user.press("BTNCANCELA"); });
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmINCLUSAO));

    user.inForm("TFRMPEDFATURAMENTO", [&] {
        EXPECT_EQ(user.find<QListWidget>("LBXPARC").item(0)->text(), " 1a.  04/04/2026           333,33");
        correct("1", "01/03/2026", "500");
        user.press("BTNOK");
        correct("3", "01/05/2026", "166,67");
        user.press("BTNOK");
        correct("3", "01/06/2026", "166,67");
        user.press("BTNOK");
    });
    user.answer("NÃO CONFERE COM VALOR A SER RATEADO");
    user.answer("VECTO DA 3a. PARCELA MENOR QUE O VECTO DA 2a.");
    user.answer("VENCIMENTO DA 1a. PARCELA MENOR", "Sim");
    saved(order);
    EXPECT_EQ(rows("FATURPAR", "VECTOPAR VALLIQPAR"), "01/03/2026|550;04/05/2026|366.66;01/06/2026|183.34");
}

TEST_F(OrderSave, WhatWasSoldWithoutIcmsBringsNoneBack) {
    addReturnCfop("1.202");
    change("LIVROFIS", {"5.102"}, {{"CSOSNFIS", "102"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "051"}});
    int note = 0;
    for (const auto& [regime, situation] : {std::pair{"M", "000"}, {"N", "051"}, {"N", "000"}}) {
        znGERAL.TIPOEMPSIM = regime;
        Order sale = goodsOrder();
        sale.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = situation;
        issued(saved(sale), ++note);
        znGERAL.TIPOEMPSIM = "N";
        Order order = goodsOrder();
        makeReturn(order, "1.202", note);
        saved(order);
    }
    EXPECT_EQ(rows("FATURPED", "VALICMPED"), "0;0;0;0;180;180");
}

TEST_F(OrderSave, GoodsComeBackWithTheIcmsOfTheirSale) {
    addReturnCfop("1.202");
    company.add("ESTOQTRI", {{"CODIGOTRI", "020"}});
    const auto orderWith = [](double rate) {
        Order order = goodsOrder();
        order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "020";
        order.KTBPEDPRODUTOS[0].PEM_ALIQICMPEM_AliquotaPropria = rate;
        return order;
    };
    change("ESTOQRED", {"01", "TD"}, {{"PERICMCRED", 60}});
    const QString key = "35260311222333000181550010000000071070012346";
    const int sale = issued(saved(orderWith(18)), 7).campNUMEROPED;
    change("FATURPED", {sale}, {{"IDENFEPED", key}});
    change("ESTOQRED", {"01", "TD"}, {{"PERICMCRED", 30}});
    for (const bool isGivenByKey : {true, false}) {
        Order order = orderWith(20);
        makeReturn(order, "1.202", 7, isGivenByKey ? key : QString());
        if (!isGivenByKey) user.answer("SERÁ DEVOLVIDO MAIS DO QUE A NOTA TEM");
        order = saved(order);
        EXPECT_EQ(order.campINCICMPED, 400);
        EXPECT_EQ(order.campVALICMPED, 72);
        if (isGivenByKey) moveToHistory(sale);
        change("FATURPEM", {sale}, {{"CSTICMPEM", ""}});  // as early versions have left it
    }
}

TEST_F(OrderSave, WhatOnlyAnotherCompanyHasIsNotProposedForACommonCustomer) {
    change("CONTACLI", {"C1"}, {{"CODCONTACL", "237-1"}, {"CODVENCLI", "V9"}});
    Order order = goodsOrder();
    order.defcliCODCCCINSF = "001-9";
    PED_DEFAULTparaPADROESdoCADASTROdeCLIENTES(order);
    EXPECT_EQ(order.campCODCCCPED + order.campCODVENPED, "001-9");
    company.add("CONTACCC", {{"CODIGOCCC", "237-1"}});
    company.add("FATURVEN", {{"CODIGOVEN", "V9"}});
    PED_DEFAULTparaPADROESdoCADASTROdeCLIENTES(order);
    EXPECT_EQ(order.campCODCCCPED + order.campCODVENPED, "237-1V9");

    company.add("FATURTRA", {{"CODTRANS", "T2"}});
    saved(goodsOrder());
    order = goodsOrder();
    order.campCODTRANPED = "T2";
    moveToHistory(saved(order).campNUMEROPED);
    change("CONTACLI", {"C1"}, {{"CODTRACLI", "T9"}});
    EXPECT_EQ(lastCarrierOf(CONTACLI.table), "T2") << "of our orders";

    for (const char* terms : {"1X", "9X"}) {
        change("CONTACLI", {"C1"}, {{"CODTCPCLI", terms}});
        EXPECT_EQ(ownOfCustomer(order, true)[Brought::Terms], *terms == '1' ? terms : "");
    }
}

// Another branch's note may have the number and day of one of ours.
TEST_F(OrderSave, AReturnOfWhatAnotherCustomerBoughtIsTold) {
    addReturnCfop("2.202");
    issued(saved(goodsOrder()), 7);
    Order order = goodsOrder();
    order.campCODCLIPED = "C2";
    order.KTBPEDPRODUTOS[0].PEM_ALIQICMPEM_AliquotaPropria = 12;
    makeReturn(order, "2.202", 7);
    user.answer("OUTRO CLIENTE. CNPJ/CPF: 45997418000153");
    saved(order);

    Order own = goodsOrder();  // of another series
    own.campCODCLIPED = "C2";
    own.campCODFISPED1 = own.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "6.102";
    issued(saved(own), 7);
    order.campNUMEROPED = 4;
    user.answer("10,0000 em outras devoluções");
    saved(order);
}

// The authority would take them all.
TEST_F(OrderSave, WhatHasComeBackAlreadyIsTold) {
    addReturnCfop("1.202");
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
    const QString key = "35260311222333000181550010000000071070012346";
    change("FATURPED", {issued(saved(goodsOrder()), 7).campNUMEROPED}, {{"IDENFEPED", key}});
    const auto bringBack = [&](double quantity, bool isGivenByKey = false) {
        Order order = goodsOrder({{"A7", quantity}});
        makeReturn(order, "1.202", 7, isGivenByKey ? key : QString());
        return saved(order).campNUMEROPED;
    };
    const int waiting = bringBack(4);
    bringBack(6, true);
    user.answer("Produto A7: 10,0000 na nota, 10,0000 em outras devoluções, 1,0000 nesta");
    bringBack(1);
    change("FATURPED", {waiting}, {{"SITUAPED", "C"}});
    bringBack(3);

    TmanLIVRODOC own;  // which the customer has issued himself
    own.NUMNOTADOC = "0000044";
    own.DATCONTDOC = znGERAL.DATADIA;
    own.TIPONFDOC = "E";
    own.CLIFORDOC = "F1";
    own.FINANFEDOC = "D";
    own.NFREFEDOC = key;
    own.KTBMERSERePRO.emplace_back().MER_CODMATMER = "A7";
    own.KTBMERSERePRO[0].MER_QTDITEMER = own.KTBMERSERePRO[0].MER_INCICMMER = 5;
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(own, "X"));
    user.answer("15,0000 em outras devoluções, 1,0000 nesta");
    bringBack(1);
}

// What is left at a building site comes back in one go, and was sold with several notes.
TEST_F(OrderSave, GoodsThatTheReturnedNoteDoesNotHaveAreTold) {
    addReturnCfop("1.202");
    issued(saved(goodsOrder({{"A7", 10}})), 7);
    Order order = goodsOrder({{"A7", 1}, {"M3", 2}});
    makeReturn(order, "1.202", 7);
    user.answer("Produto M3: 0,0000 na nota, 0,0000 em outras devoluções, 2,0000 nesta");
    saved(order);
}

TEST_F(OrderSave, WhatIsReturnedCostsWhatItDidAfterMarginsAndIpiHaveChanged) {
    addCfop("5.401");
    addCfop("1.411", {{"OPERAFIS", "D"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    addCfop("2.411", {{"OPERAFIS", "D"}});
    const auto orderUnder = [](const char* cfop, double quantity) {
        Order order = goodsOrder({{"A7", quantity}});
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "010";
        takeCodesOfToday(order);
        order.KTBPEDPRODUTOS[0].PEM_CODCESTPEM = "1001100";
        return order;
    };
    const auto importedPart = [](Order order) {
        takeCodesOfToday(order);  // as it leaves
        return order.KTBPEDPRODUTOS[0].PEM_PERCFCIPEM;
    };
    const auto setRegisters = [](double margin, double ipi, double icms) {
        change("ESTOQMAT", {"A7"},
               {{"NUMFCIMAT", "B01F70AF-10BF-4B1F-848C-65FF57F616FE"}, {"MATVALOR1", margin}});
        change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", margin}, {"AICMPRORED", icms}});
        change("ESTOQCLF", {"01"}, {{"ALIIPICLF", ipi}});
    };
    setRegisters(40, 10, 18);
    issued(saved(orderUnder("5.401", 10)), 7);
    setRegisters(55, 5, 20);
    Order order;
    for (const char* cfop : {"2.411", "1.411"}) {
        const bool hasMoved = *cfop == '2';
        change("CONTACLI", {"C1"}, {{"ESTADOCLI", hasMoved ? "PR" : "SP"}});
        order = orderUnder(cfop, 5);
        makeReturn(order, cfop, 7);
        order = saved(order);
    }
    EXPECT_EQ(rows("FATURPED", "VALICMPED VALIPIPED VALSTRPED VALCONTPED"),
              "180|100|97.2|1197.2;90|50|48.6|598.6;90|50|48.6|598.6");
    EXPECT_EQ(importedPart(order), 40);
    setRegisters(0, 0, 20);  // neither of them is due any more
    EXPECT_EQ(saved(order).campVALCONTPED, 598.6);
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", QString(14, ' ') + "S"}});  // nor would he pay an IPI today
    EXPECT_EQ(saved(order).campVALCONTPED, 598.6);
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", ""}});
    setRegisters(55, 5, 20);

    order.campNFREFEPED = 0;
    order.campDTREFEPED = {};
    order.campIDEREFEPED = "35260311222333000181550010000000081070012343";
    order = saved(order);
    EXPECT_EQ(order.campVALICMPED, 100) << "of somebody else's note";
    EXPECT_EQ(importedPart(order), 55);
}

TEST_F(OrderSave, GoodsComeBackWithTheIpiThatWasTypedForTheirSale) {
    addCfop("1.202", {{"OPERAFIS", "D"}});
    for (const double base : {500, 1500}) {
        change("ESTOQMAT", {"A7"}, {{"PERREDIPI", base == 1500 ? 50 : 0}});  // the typed base knows of none
        Order sale = saved(goodsOrder({{"A7", 10}}));
        Line& line = sale.KTBPEDPRODUTOS[0];
        line.PEM_ISIPIINFORMADO = true;
        line.PEM_INCIPIPEM = base;
        line.PEM_ALIQIPIPEM = 10;
        line.PEM_VALIPIPEM = base / 10;
        const int note = int(base);
        issued(saved(sale), note);
        Order order = goodsOrder({{"A7", 4}});
        makeReturn(order, "1.202", note);
        EXPECT_EQ(saved(order).VALIPIPED, base / 25);
    }
}

// The bases of their import have what customs have charged.
TEST_F(OrderSave, GoodsGoBackAbroadForNoMoreThanTheirPrice) {
    addCfop("3.101", {{"OPERAFIS", "C"}});
    addCfop("7.201", {{"OPERAFIS", "D"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "041"}});
    company.add("CONTACLI", {{"CODIGOCLI", "C3"}, {"ESTADOCLI", "EX"}});
    const auto trade = [](double quantity) {
        Order order = goodsOrder({{"A7", quantity}});
        order.campCODCLIPED = "C3";
        order.campDESTMERPED = "S";
        order.campNDOCIMPPED = "26BR0001234567";
        order.campLOCEXTPED = "SANTOS";
        order.campESTEXTPED = "SP";
        order.campDTREGDIPED = order.campDATEXTPED = znGERAL.DATADIA;
        return order;
    };
    Order import = trade(10);
    import.campCODFISPED1 = "3.101";
    Line& line = import.KTBPEDPRODUTOS[0];
    line.PEM_CODFISPEM = "3.101";
    line.PEM_NUMADICPEM = line.PEM_SEQADICPEM = 1;
    line.PEM_VALIMPIMPM = 100;
    line.PEM_ISICMSINFORMADO = line.PEM_ISIPIINFORMADO = true;
    line.PEM_INCICMPEM = 1475.61;
    line.PEM_VALICMPEM = 265.61;
    line.PEM_INCIPIPEM = 1100;
    line.PEM_VALIPIPEM = 110;
    issued(saved(import), 7);

    Order order = trade(5);
    makeReturn(order, "7.201", 7);
    order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "041";
    order.KTBPEDPRODUTOS[0].PEM_CSTIPIPEM = "54";
    order = saved(order);
    EXPECT_EQ(order.campISEICMPED, 500);
    EXPECT_EQ(order.campOUTICMPED, 0);
    EXPECT_EQ(order.ISEIPIPED + order.OUTIPIPED, 500);
}

TEST_F(OrderSave, GoodsGoBackToTheirSupplierWithTheTaxesOfTheirPurchase) {
    company.create({"LIVRON02", "LIVROMER", "LIVROOBS", "CONTAAFI"});
    company.add("CONTAFOR", {{"CODIGOFOR", "F1"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    addCfop("6.411", {{"OPERAFIS", "D"}});
    change("CONTACLI", {"C1"}, {{"ESTADOCLI", "PR"}});
    change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}});
    TmanLIVRODOC purchase;
    purchase.DATCONTDOC = QDate(2026, 2, 28);
    purchase.TIPONFDOC = "E";
    purchase.ESPECIEDOC = "M55";
    purchase.CLIFORDOC = "F1";
    TKTBMERSERePRO& item = purchase.KTBMERSERePRO.emplace_back();
    item.MER_CODMATMER = "A7";
    item.MER_QTDITEMER = 10;
    item.MER_VALITEMER = item.MER_INCIPIMER = 1000;
    item.MER_INCICMMER = 600;
    item.MER_ALIQIPIMER = 4;
    item.MER_VALIPIMER = 44;  // also on the freight, which doesn't go back
    item.MER_VALSTRMER = 97.2;
    const auto enter = [&](const char* number, const char* key, double rate, const char* unit = "") {
        purchase.NUMNOTADOC = number;
        purchase.IDENFEDOC = key;
        item.MER_ALIQICMMER_AliquotaPropria = rate;
        item.MER_VALICMMER = 6 * rate;
        item.MER_CODUNIMER = unit;
        ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(purchase, "X"));
    };
    const char* key = "41260245997418000153550010000000071070012345";
    enter("000007", "35260211444777000161550010000000071070012340", 7);
    enter("0000007", key, 12);
    enter("8", "41260245997418000153550010000000081070012340", 12, "CX");
    const auto sendBack = [](int number, const char* ofKey = "", const char* situation = "010",
                             double withheld = 0) {
        Order order = goodsOrder({{"A7", 5}});
        makeReturn(order, "6.411", number);
        order.campDTREFEPED = number != 0 ? QDate(2026, 2, 28) : QDate();
        order.campIDEREFEPED = ofKey;
        order.campISNFPROPRPED = false;
        order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = situation;
        order.KTBPEDPRODUTOS[0].PEM_CODCESTPEM = "1001100";
        order.KTBPEDPRODUTOS[0].PEM_ISSTRINFORMADO = withheld != 0;
        order.KTBPEDPRODUTOS[0].PEM_VALSTRPEM = withheld;
        saved(order);
    };
    sendBack(7);
    sendBack(0, key);
    sendBack(8);  // bought by the box: nobody knows what was withheld for a piece
    user.answer("10,0000 em outras devoluções");
    user.answer("QUE FALTAM NESTA DEVOLUÇÃO. ELE NÃO OS DEVOLVERÁ.\nIPI: 0,00\nICMS ST: 48,60");
    sendBack(7, "", "060");  // the CFOP leaves the substitution to the clerk, but the credit is given back
    znGERAL.KNFEmAMBIENTE = "P";  // whose rules know a place for each tax
    user.answer("15,0000 em outras devoluções");
    sendBack(0, key, "060", 48.6);
    znGERAL.KNFEmAMBIENTE = "N";
    znGERAL.TIPOEMPSIM = "M";  // the Simples Nacional has no place for them by itself
    user.answer("20,0000 em outras devoluções");
    user.answer("IPI: 22,00\nICMS ST: 48,60");
    sendBack(7);
    EXPECT_EQ(rows("FATURPED", "INCICMPED VALICMPED VALIPIPED VALSTRPED"),
              "300|36|20|48.6;300|36|20|48.6;300|36|20|16.42;300|36|20|0;300|36|20|48.6;0|0|0|0");

    // Where the ICMS was no credit, they go back under a situation that tells what was withheld, and doesn't
    // charge it.
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    znGERAL.TIPOEMPSIM = "N";
    item.MER_INCICMMER = 0;
    item.MER_OUTICMMER = 1000;
    enter("9", "41260245997418000153550010000000091070012340", 0);
    user.answer("IPI: 0,00\nICMS ST: 48,60");
    sendBack(9, "", "060", 48.6);
    EXPECT_EQ(rows("FATURPED", "VALCONTPED").section(';', -1), "520");

    // An IPI that was no credit, either, was what it was: 50.00 went back for 22.00.
    item.MER_ALIQIPIMER = item.MER_INCIPIMER = item.MER_VALIPIMER = item.MER_VALSTRMER = 0;
    item.MER_NAOCREIPIM = 44;
    enter("10", "41260245997418000153550010000000101070012340", 0);
    sendBack(10, "", "060");
    EXPECT_EQ(rows("FATURPED", "VALIPIPED").section(';', -1), "22");

    // What the supplier had sold free of ICMS owes none on its way back.
    std::swap(item.MER_OUTICMMER, item.MER_ISEICMMER);
    item.MER_NAOCREIPIM = 0;
    enter("11", "41260245997418000153550010000000111070012340", 0);
    sendBack(11, "", "000");
    EXPECT_EQ(rows("FATURPED", "VALICMPED").section(';', -1), "0");
}

TEST_F(OrderSave, ASaleIsNotSentBackInPlaceOfThePurchaseWithItsNumber) {
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
    addCfop("5.202", {{"OPERAFIS", "D"}});
    const int sale = issued(saved(goodsOrder()), 7).campNUMEROPED;
    change("FATURPED", {sale}, {{"IDENFEPED", "35260311222333000181550010000000071070012346"}});
    ASSERT_TRUE(GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(loaded(sale)));
    Order order = goodsOrder();
    makeReturn(order, "5.202", 7);
    const QScopedValueRollback inUse(znGERAL.KNFEmAMBIENTE, QString("P"));
    expectRefusal(order, "desmarque \"Nota Fiscal do próprio emitente ?\"", 5);
    order.campISNFPROPRPED = false;
    expectRefusal(order, "CADASTRO DE DOCUMENTOS FISCAIS", 5);
}

// A company that comes from another program has its older notes in the books alone.
TEST_F(OrderSave, ANoteThatOnlyTheBooksKnowIsCompletedAndComesBackWithItsTaxes) {
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVRON02", "LIVROMER", "LIVROOBS", "CONTAAFI"});
    addCfop("6.108");
    addCfop("2.202", {{"OPERAFIS", "D"}});
    change("CONTACLI", {"C2"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    TmanLIVRODOC sale;
    sale.NUMNOTADOC = "000007";
    sale.DATCONTDOC = QDate(2026, 2, 28);
    sale.TIPONFDOC = "S";
    sale.ESPECIEDOC = "M55";
    sale.CLIFORDOC = "C2";
    sale.CODFISDOC = "6.108";
    sale.IDENFEDOC = "35260211222333000181550010000000071070012346";
    TKTBMERSERePRO& item = sale.KTBMERSERePRO.emplace_back();
    item.MER_CODMATMER = "A7";
    item.MER_QTDITEMER = 10;
    item.MER_VALITEMER = item.MER_INCICMMER = item.MER_OUTIPIMER = 800;
    item.MER_ALIQICMMER_AliquotaPropria = 7;
    item.MER_AICMUFDMER_AliquotaInterna = 17;
    item.MER_CSTICMMER = "000";
    item.MER_CODNCMMER = "7318.15.00";
    item.MER_VICMUFDMER = 80;
    const QScopedValueRollback inUse(znGERAL.KNFEmAMBIENTE, QString("P"));
    Order complement = goodsOrder({}), giveBack = goodsOrder({{"A7", 5}});
    makeReturn(giveBack, "2.202", 7);
    giveBack.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "200";  // of a CFOP for imported goods
    complement.campCODFISPED1 = "6.108";
    complement.campFINANFEPED = "U";
    complement.campVALMATPED = 50;
    complement.campNFREFEPED = 7;
    for (Order* order : {&complement, &giveBack}) {
        order->campCODCLIPED = "C2";
        order->campDESTMERPED = "S";
        order->campDTREFEPED = sale.DATCONTDOC;
    }
    sale.SITUADOC = "C";
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(sale, "X"));
    for (const Order& order : {complement, giveBack})
        expectRefusal(order, "NÃO FOI LOCALIZADA NO CADASTRO DE PEDIDOS", 5);
    sale.SITUADOC = "S";
    const QString key = std::exchange(sale.IDENFEDOC, {});
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(sale, "X"));
    const QString reason = "NOS LIVROS FISCAIS SEM A CHAVE DE ACESSO OU SEM OS PRODUTOS";
    expectRefusal(complement, reason, 5);
    sale.IDENFEDOC = key;
    item.MER_INCICMMER = 0;  // typed for the stock alone
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(sale, "X"));
    expectRefusal(complement, reason, 5);
    item.MER_INCICMMER = 800;
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(sale, "X"));
    EXPECT_EQ(lineOf(PESQUISA_NF_REFERENCIADA(saved(complement)), "A7").PEM_CODNCMPEM, "7318.15.00");
    saved(giveBack);
    EXPECT_EQ(rows("FATURPED", "VALMATPED VALICMPED VICMUFDPED"), "50|0|0;500|35|50");
    EXPECT_EQ(rows("FATURPEM", "CSTICMPEM"), "000");
}

// The customer in Manaus had paid less, and the other one more.
TEST_F(OrderSave, GoodsComeBackForWhatWasPaidThoughOnlyTheBooksHaveTheirSale) {
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
    for (const char* situation : {"010", "040"}) company.add("ESTOQTRI", {{"CODIGOTRI", situation}});
    company.add("LIVROEST", {{"ESTADO", "AM"}, {"ALIQICM", 7}});
    addCfop("6.110");
    addCfop("5.401");
    for (const char* cfop : {"2.204", "1.410"}) addCfop(cfop, {{"OPERAFIS", "D"}});
    const auto backAfter = [](Order sale, const char* cfop) {
        const int number = issued(saved(sale), sale.campNUMEROPED).campNUMEROPED;
        EXPECT_TRUE(removeRecords(DMFATURA.TBFATURPED, {number}));
        sale.campNUMEROPED = number + 1;
        makeReturn(sale, cfop, number);
        sale.KTBPEDPRODUTOS[0].PEM_CSOSNPEM = znGERAL.isInSimples() ? "900" : "";
        const Order back = saved(sale);
        EXPECT_TRUE(deleteOpenOrder(back));
        return back.campVALLIQPED;
    };
    znGERAL.TIPOEMPSIM = "M";
    change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}});
    Order withheld = goodsOrder();
    withheld.campCODFISPED1 = "5.401";
    withheld.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "010";
    withheld.KTBPEDPRODUTOS[0].PEM_CSOSNPEM = "202";
    withheld.KTBPEDPRODUTOS[0].PEM_CODCESTPEM = "1001100";
    EXPECT_EQ(backAfter(withheld, "1.410"), 1072);

    znGERAL.TIPOEMPSIM = "N";
    change("CONTACLI", {"C1"},
           {{"CIDADECLI", "MANAUS"}, {"ESTADOCLI", "AM"}, {"FLAG_CLI", "   C" + QString(11, ' ') + "S"}});
    Order relieved = goodsOrder();
    relieved.campCODFISPED1 = "6.110";
    relieved.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "040";
    relieved.KTBPEDPRODUTOS[0].PEM_CSTIPIPEM = "53";
    EXPECT_EQ(backAfter(relieved, "2.204"), 930);
}

// A notebook that was sold at 7.50 was credited with 8.90.
TEST_F(OrderSave, GoodsOfAnUnknownNoteThatComeBackAtAProposedPriceAreNamed) {
    addCfop("1.202", {{"OPERAFIS", "D"}});
    Order order = goodsOrder({{"A7", 5}, {"M3", 1}});
    makeReturn(order, "1.202", 0, "35251211222333000181550010000000071070012343");
    order.KTBPEDPRODUTOS[0].PEM_INFORMADOS = "N";
    order.KTBPEDPRODUTOS[1].PEM_INFORMADOS = "S";
    user.answer("NA NOTA DEVOLVIDA, E ELE NÃO FOI DIGITADO: A7\nConfira");
    saved(order);
}

TEST_F(OrderSave, WhatASaleDidNotBearDoesNotComeBack) {
    addCfop("1.411", {{"OPERAFIS", "D"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    for (const char* regime : {"N", "M"}) {
        znGERAL.TIPOEMPSIM = regime;
        change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 999}});
        Order order = goodsOrder();
        auto& line = order.KTBPEDPRODUTOS[0];
        line.PEM_CSTICMPEM = "010";
        line.PEM_CODCESTPEM = "1001100";
        line.PEM_CSOSNPEM = "102";
        issued(saved(order), 7 + *regime);
        change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}});
        line.PEM_CSOSNPEM = "900";
        order.campNUMEROPED += 1;
        order.campCODFISPED1 = line.PEM_CODFISPEM = "1.411";
        order.campFINANFEPED = "D";
        order.campNFREFEPED = 7 + *regime;
        order.campDTREFEPED = znGERAL.DATADIA;
        saved(order);
    }
    EXPECT_EQ(rows("FATURPED", "VALICMPED VALSTRPED VALCONTPED"), "180|0|1100;180|0|1100;0|0|1000;0|0|1000");
}

// The buyer of a set sends back its pump, which the note doesn't name.
TEST_F(OrderSave, WhatTheSimplesTakesBackBearsNoIcmsAlthoughItsNoteLacksIt) {
    addCfop("1.202", {{"OPERAFIS", "D"}});
    znGERAL.TIPOEMPSIM = "M";
    Order order = goodsOrder({{"A7", 1}});
    order.KTBPEDPRODUTOS[0].PEM_CSOSNPEM = "102";
    issued(saved(order), 7);
    Order part = goodsOrder({{"M3", 1}});
    makeReturn(part, "1.202", 7);
    part.KTBPEDPRODUTOS[0].PEM_CSOSNPEM = "900";
    user.answer("SERÁ DEVOLVIDO MAIS DO QUE A NOTA TEM");
    saved(part);
    EXPECT_EQ(rows("FATURPED", "VALICMPED"), "0;0");
}

// A coffee machine stayed with the customer in the stock, and lay there in the company's own, too.
TEST_F(OrderSave, WhatWasLentBesideASaleIsNoPartOfItsReturn) {
    addCfop("1.202", {{"OPERAFIS", "D"}});
    addCfop("5.908", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    Order order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.908";
    issued(saved(order), 7);
    order.campNUMEROPED = 2;
    makeReturn(order, "1.202", 7);
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "1.202";
    user.answer("SAIU COM A NOTA DEVOLVIDA SEM SER VENDIDO: M3");
    saved(order);
}

TEST_F(OrderSave, GoodsThatWereBoughtForUseComeBackWithTheIpiInTheBaseOfTheirIcms) {
    addCfop("1.202", {{"OPERAFIS", "D"}});
    Order order = goodsOrder();
    order.campDESTMERPED = "S";
    issued(saved(order), 7);
    order.campNUMEROPED = 2;
    order.campDESTMERPED = "N";
    makeReturn(order, "1.202", 7);
    saved(order);
    order.campNUMEROPED = 3;
    order.KTBPEDPRODUTOS[0].PEM_PDEVMATPEM = 100;
    order.KTBPEDPRODUTOS[0].PEM_VDEVIPIPEM = 100;
    user.answer("SERÁ DEVOLVIDO MAIS DO QUE A NOTA TEM");
    saved(order);
    Order typed = goodsOrder();
    typed.campDESTMERPED = "S";
    auto& line = typed.KTBPEDPRODUTOS[0];
    line.PEM_ISIPIINFORMADO = true;
    line.PEM_INCIPIPEM = 1000;
    line.PEM_ALIQIPIPEM = 10;
    line.PEM_VALIPIPEM = 100;
    issued(saved(typed), 8);
    typed.campNUMEROPED = 5;
    makeReturn(typed, "1.202", 8);
    line.PEM_PDEVMATPEM = 100;
    line.PEM_VDEVIPIPEM = 100;
    saved(typed);
    EXPECT_EQ(
        rows("FATURPED", "INCICMPED VALICMPED VALIPIPED VDEVIPIPED VALCONTPED"),
        "1100|198|100|0|1100;1100|198|100|0|1100;1100|198|0|100|1100;1100|198|100|0|1100;1100|198|0|100|1100");
}

TEST_F(OrderSave, AShopThatHasClosedSinceBringsBackTheIcmsThatWasCharged) {
    addCfop("2.202", {{"OPERAFIS", "D"}});
    Order order = goodsOrder();
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = "6.102";
    order.KTBPEDPRODUTOS[0].PEM_ALIQICMPEM_AliquotaPropria = 12;
    for (const int rateThere : {18, 0}) {  // taxpayers can be sold to without it
        order.KTBPEDPRODUTOS[0].PEM_AICMUFDPEM_AliquotaInterna = rateThere;
        issued(saved(order), ++order.campNUMEROPED);
    }
    change("CONTACLI", {"C2"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    order.campDESTMERPED = "S";  // as the form has it for who is no taxpayer
    for (const int note : {2, 3}) {
        makeReturn(order, "2.202", note);
        EXPECT_NE(saved(order).KTBPEDPRODUTOS[0].PEM_PICMPRVPEM, 0) << "which the note has to tell";
        ++order.campNUMEROPED;
    }
    EXPECT_EQ(rows("FATURPED", "INCICMPED VALICMPED VICMUFDPED"),
              "1000|120|0;1000|120|0;1000|120|0;1000|120|0");
}

TEST_F(OrderSave, TaxesThatWereTypedForASaleComeBackWithIt) {
    addCfop("1.411", {{"OPERAFIS", "D"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}});
    Order order = goodsOrder();
    auto& line = order.KTBPEDPRODUTOS[0];
    line.PEM_CSTICMPEM = "010";
    line.PEM_CODCESTPEM = "1001100";
    const auto type = [&line](bool isTyped, double rate, double base, double withheld) {
        line.PEM_ISICMSINFORMADO = line.PEM_ISSTRINFORMADO = isTyped;
        line.PEM_ALIQICMPEM_AliquotaPropria = rate;
        line.PEM_INCICMPEM = base;
        line.PEM_VALICMPEM = base * rate / 100;
        line.PEM_VALSTRPEM = withheld;
    };
    type(true, 7, 600, 182);
    issued(saved(order), 7);
    type(false, 18, 0, 0);
    line.PEM_QTDITEPEM = 5;
    order.campNUMEROPED = 2;
    makeReturn(order, "1.411", 7);
    saved(order);
    EXPECT_EQ(rows("FATURPED", "VALICMPED VALSTRPED"), "42|182;21|91");
}

TEST_F(OrderSave, ASubstitutionComesBackIfTheCustomerHasPaidIt) {
    addCfop("1.411", {{"OPERAFIS", "D"}});
    for (const char* situation : {"010", "060"}) company.add("ESTOQTRI", {{"CODIGOTRI", situation}});
    change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}});
    for (const auto& [sold, returned, isTyped] :
         {std::tuple{"060", "010", false}, {"010", "060", false}, {"010", "060", true}}) {
        Order order = goodsOrder();
        auto& line = order.KTBPEDPRODUTOS[0];
        line.PEM_CODCESTPEM = "1001100";
        line.PEM_CSTICMPEM = sold;
        line.PEM_ISSTRINFORMADO = true;
        line.PEM_INCSTRPEM = 1400;
        line.PEM_VALSTRPEM = 72;
        const int note = issued(saved(order), order.campNUMEROPED).campNUMNFPED;
        line.PEM_CSTICMPEM = returned;
        line.PEM_ISSTRINFORMADO = isTyped;
        ++order.campNUMEROPED;
        makeReturn(order, "1.411", note);
        saved(order);
    }
    EXPECT_EQ(rows("FATURPED", "VALICMPED VALSTRPED VALCONTPED"),
              "0|0|1100;0|0|1100;180|72|1172;180|72|1172;180|72|1172;180|72|1172");

    // A copy has what an earlier seller had withheld. The customer got 1072.00 back.
    znGERAL.TIPOEMPSIM = "M";
    Order order = goodsOrder();
    auto& line = order.KTBPEDPRODUTOS[0];
    line.PEM_CSOSNPEM = "500";
    line.PEM_ISSTRINFORMADO = true;
    line.PEM_INCSTRPEM = 1400;
    line.PEM_VALSTRPEM = 72;
    const int note = issued(saved(order), order.campNUMEROPED).campNUMNFPED;
    line.PEM_CSOSNPEM = "900";
    ++order.campNUMEROPED;
    makeReturn(order, "1.411", note);
    EXPECT_EQ(saved(order).campVALCONTPED, 1000);

    // Where the company has withheld it itself, the customer got only 1000.00.
    Order own = goodsOrder();
    auto& withheld = own.KTBPEDPRODUTOS[0];
    withheld.PEM_CSTICMPEM = "010";
    withheld.PEM_CODCESTPEM = "1001100";
    withheld.PEM_CSOSNPEM = "202";
    const Order sold = issued(saved(own), own.campNUMEROPED);
    withheld.PEM_CSOSNPEM = "900";
    ++own.campNUMEROPED;
    makeReturn(own, "1.411", sold.campNUMNFPED);
    EXPECT_EQ(saved(own).campVALCONTPED, sold.campVALCONTPED);
    EXPECT_EQ(sold.campVALCONTPED, 1072);
}

TEST_F(OrderSave, AReturnMirrorsItsSaleUnderAnyCfopAndAfterAllRatesHaveChanged) {
    addCfop("1.202", {{"OPERAFIS", "D"}, {"FLAGTBFIS", QString(13, ' ') + "N"}});
    for (const char* situation : {"070", "090"}) company.add("ESTOQTRI", {{"CODIGOTRI", situation}});
    const auto setRates = [&](double reduction, double ipi, double contribution) {
        change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}, {"PERICMCRED", reduction}});
        change("ESTOQCLF", {"01"}, {{"ALIIPICLF", ipi}});
        company.change("EMPREINS", {{"ALIQPISCAL", contribution}});
    };
    setRates(40, 10, 0.65);
    Order sale = goodsOrder({{"A7", 10}, {"M3", 10}});
    sale.campVALFREPED = 100;
    Line &reduced = sale.KTBPEDPRODUTOS[0], &typed = sale.KTBPEDPRODUTOS[1];
    reduced.PEM_CSTICMPEM = "070";
    reduced.PEM_VALDCOMPEM = 500;
    typed.PEM_CSTICMPEM = "090";
    typed.PEM_ISICMSINFORMADO = typed.PEM_ISIPIINFORMADO = true;
    typed.PEM_INCICMPEM = typed.PEM_INCIPIPEM = 1500;  // more than the price
    typed.PEM_ALIQICMPEM_AliquotaPropria = typed.PEM_ALIQIPIPEM = 8;
    typed.PEM_VALICMPEM = typed.PEM_VALIPIPEM = 120;
    typed.PEM_CSTIPIPEM = "99";
    for (Line& line : sale.KTBPEDPRODUTOS) line.PEM_CODCESTPEM = "1001100";  // which no register has
    issued(saved(sale), 7);

    setRates(20, 5, 1.65);
    Order order = goodsOrder({{"A7", 10}, {"M3", 10}});
    order.campVALFREPED = 100;
    makeReturn(order, "1.202", 7);
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 50;
    for (Line& line : order.KTBPEDPRODUTOS) line.PEM_CSTPISPEM = "99";
    saved(order);
    const auto totals = [](int place) {
        return rows("FATURPED",
                    "INCICMPED VALICMPED INCSTRPED VALSTRPED INCIPIPED VALIPIPED VALPISCPED VALCONTPED")
            .split(';')[place];
    };
    EXPECT_EQ(totals(0), totals(1));
    EXPECT_EQ(rows("FATURPEM", "CSTICMPEM CSTIPIPEM PREDICMPEM"), "070|50|40;090|99|0;070|00|40;090|49|0");
    EXPECT_EQ(rows("FATURPEM", "CODCESTPEM"), "1001100;1001100;1001100;1001100");

    // So it does when the company has joined the Simples Nacional since.
    znGERAL.TIPOEMPSIM = "M";
    order.campNUMEROPED = 3;
    for (Line& line : order.KTBPEDPRODUTOS) line.PEM_CSOSNPEM = "900";
    user.answer("SERÁ DEVOLVIDO MAIS DO QUE A NOTA TEM");
    saved(order);
    EXPECT_EQ(totals(0), totals(2));
}

TEST_F(OrderSave, ReceivablesOfATypedReferenceFollowTheOrder) {
    company.add("CONTACOM", {{"CLIFORCOM", "C1"}, {"REFECOM", "PED10-01"}, {"SITUACOM", "T"}});
    Order order = goodsOrder({{"A7", 6}});
    order.campPREREFEPED = "PED1";
    const auto alter = [&](const char* terms) {
        order.campCODTCPPED = terms;
        order = saved(order);
        return receivables().remove("C1|PED10-01|0").split(';', Qt::SkipEmptyParts).join(';');
    };
    EXPECT_EQ(alter("3X"), "C1|PED1-01|220;C1|PED1-02|220;C1|PED1-03|220");
    EXPECT_EQ(alter("2X"), "C1|PED1-01|330;C1|PED1-02|330");
    EXPECT_EQ(rows("FATURPAR", "REFEPAR"), "PED1-01;PED1-02");
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "6.102";
    EXPECT_EQ(alter("1X"), "C2|PED1|660");
    EXPECT_EQ(rows("CONTACLI", "TOTALCZCLI"), "0;660");

    // Once it is paid, it stays with its customer and its reference.
    change("CONTACOM", {"C2", "PED1"}, {{"SITUACOM", "T"}});
    order.campPACMARCPED = "MARCA";
    EXPECT_EQ(alter("1X"), "C2|PED1|660");
    order.campPREREFEPED = "PED2";
    expectRefusal(order, "COMPROMISSO JÁ BAIXADO");
    EXPECT_EQ(rows("FATURPAR", "REFEPAR") + rows("CONTACOM", "SITUACOM"), "PED1T;T");
}

TEST_F(OrderSave, AReferenceUnderWhichAnotherOrderIsOwedIsRefused) {
    Order first = goodsOrder(), second = goodsOrder({{"A7", 1}});
    first.campPREREFEPED = second.campPREREFEPED = "OBRA";
    first = saved(first);
    expectRefusal(second, "Referência: OBRA");
    issued(loaded(1), 5);
    expectRefusal(second, "Referência: OBRA");
    EXPECT_EQ(receivables(), "C1|OBRA|1100");
    ASSERT_TRUE(cancelIssuedOrder(first));
    saved(second);
    EXPECT_EQ(receivables(), "C1|OBRA|110");
}

TEST_F(OrderSave, NoCommissionIsDueOnWhatIsGivenBesideASale) {
    addCfop("5.949", {{"MATBASFFIS", "N"}});
    Order order = goodsOrder({{"A7", 10}, {"M3", 5}});
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.949";
    order.campCODTCPPED = "2X";
    order.campCOMIVENPED = 5;
    order = saved(saved(order));
    EXPECT_EQ(order.campVALCOMIPED, 50);
    EXPECT_EQ(rows("FATURPAR", "VALTOTPAR VALLIQPAR VALCOMIPAR"), "500|550|25;500|550|25");

    order = loaded(1);
    order.campCOMIVENPED = 10;  // as it is corrected after the issue
    INT_CALCULA_COMISSAO_VENDEDOR(order, false);
    EXPECT_EQ(order.campVALCOMIPED, 100);
}

TEST_F(OrderSave, TheFreightOfGoodsThatWereBilledInAdvanceIsTaxedWithThemAndNotOnTheirPallets) {
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    addCfop("5.920", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "041"}});
    TmanFATURPED order = goodsOrder({{"A7", 9}, {"M3", 1}});
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.117";
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.920";
    order.KTBPEDPRODUTOS[1].PEM_CSTICMPEM = "041";
    order.campVALFREPED = 100;
    saved(order);
    EXPECT_EQ(rows("FATURPED", "INCICMPED"), "1000");
}

TEST_F(OrderSave, AnOrderCountsOnceAgainstTheCredit) {
    change("CONTACLI", {"C1"}, {{"LIMCRECLI", 1500}});
    Order order = goodsOrder();
    order.campPREREFEPED = "PED1";
    order = saved(saved(order));
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 20;
    user.answer("VAI ULTRAPASSAR O CRÉDITO", "Não");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmALTERACAO));

    // What was paid in advance doesn't count.
    for (const double paid : {800, 1100}) {
        company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                                 {"REFECOM", QString("S%1").arg(paid)},
                                 {"TIPOCOMCOM", "R"},
                                 {"SITUACOM", "T"},
                                 {"VALLIQCZ", paid}});
        order = goodsOrder();
        order.campPREREFEPED = QString("S%1").arg(paid);
        saved(saved(order));
    }

    // Nor does what he withholds.
    order = serviceOrder(6000);
    order.campCODCLIPED = "C2";
    order.campPREREFEPED = "PED2";
    order = saved(order);
    EXPECT_GT(order.VRETPISPED, 0);
    change("CONTACLI", {"C2"}, {{"LIMCRECLI", order.campVALLIQPED + 1}});
    saved(order);

    // Who is beyond it may be given something instead.
    change("CONTACLI", {"C1"}, {{"LIMCRECLI", 500}});
    addCfop("5.910", {{"MATBASFFIS", "N"}});
    order = loaded(1);
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.910";
    EXPECT_EQ(saved(order).campVALLIQPED, 0);
}

TEST_F(OrderSave, RatesComeFromTheRegisters) {
    EXPECT_EQ(IDENTIFICA_ALIQUOTASdoICMS("PR", "1234567850", "01", "S").own, 12);
    EXPECT_EQ(IDENTIFICA_ALIQUOTASdoICMS("PR", "ISENTO", "01", "N").own, 12);
    change("ESTOQRED", {"01", "TD"}, {{"AICMFNCRED", 7}, {"PERICMCRED", 50}, {"STRPERRED", 40}});
    EXPECT_EQ(IDENTIFICA_ALIQUOTASdoICMS("PR", "ISENTO", "01", "N").own, 7);

    for (const char* situation : {"070", "170"}) company.add("ESTOQTRI", {{"CODIGOTRI", situation}});
    change("ESTOQCLF", {"01"},
           {{"ALIFEDNCLF", 10}, {"ALIFEDICLF", 15}, {"ALIESTNCLF", 18}, {"CHVIBPTCLF", "K9"}});
    Order order = goodsOrder();
    order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "070";
    order = saved(order);
    EXPECT_EQ(rows("FATURPED", "INCICMPED INCSTRPED VALSTRPED TRIBTOTPED CHVIBPTPED"), "500|770|48.6|280|K9");
    order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "170";  // imported
    EXPECT_EQ(saved(order).TRIBTOTPED, 330);

    for (const auto& [state, rate] : {std::pair{"TD", 4}, {"SP", 18}})
        company.add("ESTOQRED", {{"CLASFISRED", "02"}, {"ESTADORED", state}, {"AICMPRORED", rate}});
    EXPECT_EQ(IDENTIFICA_ALIQUOTASdoICMS("EX", "ISENTO", "02", "N").own, 18);
    EXPECT_EQ(IDENTIFICA_ALIQUOTASdoICMS("PR", "1234567850", "02", "S").own, 4);

    change("ESTOQRED", {"01", "TD"}, {{"AICMPRORED", 99}});
    EXPECT_EQ(IDENTIFICA_ALIQUOTASdoICMS("SP", "", "01", "").own, 0);

    // A person withholds no federal tax.
    Order service = serviceOrder(6000);
    service.KTBPEDSERVICOS[0].PEM_ISCODBASIRF = service.KTBPEDSERVICOS[0].PEM_ISCODBASINS = true;
    service = saved(service);
    EXPECT_EQ(service.campVALLIQPED, 6000 - 90 - 660 - 279);
    change("CONTACLI", {"C1"}, {{"CGCCLI", "52998224725"}});
    EXPECT_EQ(saved(service).campVALLIQPED, 6000);
}

// A shop there may also buy what it exports, and anybody pays the full price for that. Nor has its neighbour
// in the zone anything to relieve it from.
TEST_F(OrderSave, AFreeTradeZoneIsRelievedOfTheIcmsOfWhatItGetsFromOutsideAndKeeps) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
    company.add("LIVROEST", {{"ESTADO", "AM"}, {"NOMEEST", "AMAZONAS"}, {"ALIQICM", 7}});
    // Goods that are taxed on a half elsewhere have a letter.
    change("ESTOQRED", {"01", "TD"}, {{"PERICMCRED", 50}});
    addCfop("6.102R", {{"CSTICMFIS", "020"}});
    change("CONTACLI", {"C1"},
           {{"CIDADECLI", "MANAUS"}, {"ESTADOCLI", "AM"}, {"FLAG_CLI", "   C" + QString(11, ' ') + "S"}});
    for (const auto& [city, state, cfop, total] : {std::tuple{"SÃO PAULO", "SP", "6.110", 930},
                                                   {"SÃO PAULO", "SP", "6.110R", 965},
                                                   {"SÃO PAULO", "SP", "6.502", 1000},
                                                   {"TABATINGA", "AM", "5.110", 930},
                                                   {"MANAUS", "AM", "5.405", 1000},
                                                   {"RIO PRETO DA EVA", "AM", "5.405", 1000},
                                                   {"MACAPÁ", "AP", "5.405", 1000}}) {
        if (QString(state) == "AP") {
            company.add("LIVROEST", {{"ESTADO", state}, {"ALIQICM", 7}});
            change("CONTACLI", {"C1"}, {{"CIDADECLI", "SANTANA"}, {"ESTADOCLI", state}});
        }
        addCfop(cfop, {{"CSTICMFIS", "040"}, {"CSTIPIFIS", "53"}});
        company.change("EMPREINS", {{"CIDADEINS", city}, {"ESTADOINS", state}});
        Order order = goodsOrder();
        order.campCODFISPED1 = cfop;
        order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "040";
        order.KTBPEDPRODUTOS[0].PEM_CSTIPIPEM = "53";
        EXPECT_EQ(saved(order).campVALLIQPED, total) << city << " " << cfop;
    }
}

TEST_F(OrderSave, FieldsFollowFromCustomerAndService) {
    change("CONTACLI", {"C2"}, {{"CODPRJCLI", "DELE"}});
    company.add("CONTAPRJ", {{"CODIGOPRJ", "DELE"}});
    Order order;
    order.defcliCODPRJINS = order.defcliCODCOMINS = "GER";
    DEFAULTparaCONTASaRECEBERdePEDIDOS(order, arqgerGRAVACAO);
    order = {};
    DEFAULTparaCONTASaRECEBERdeCONTRATOS(order, arqgerLEITURA);
    PED_DEFAULTparaPADROESdoCADASTROdeCLIENTES(order);
    EXPECT_EQ(order.campCODPRJPED + order.campCODTCOPED, "DELEGER");

    QString municipality;
    EXPECT_TRUE(MUNICIPIOdaPRESTACAO_PREPARA("1401", municipality));
    EXPECT_EQ(std::exchange(municipality, {}), "CURIT");
    company.create({"CONTACON"});
    company.add("CONTASER", {{"CODCLICON", "C2"}, {"DIAVECTO", "10"}, {"MUNPRESER", "OBRA"}});
    company.add("CONTASER", {{"CODCLICON", "C2"},
                             {"DIAVECTO", "10"},
                             {"MUNPRESER", "LONGE"},
                             {"DATFINSER", znGERAL.DATADIA.addMonths(-1)}});
    EXPECT_TRUE(MUNICIPIOdaPRESTACAO_PREPARA("1401", municipality));
    EXPECT_EQ(municipality, "OBRA");
}

}  // namespace
