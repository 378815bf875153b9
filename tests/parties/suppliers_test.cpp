#include "parties/suppliers.h"

#include <gtest/gtest.h>

#include "framework/state/state.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

class SuppliersTest : public testing::Test {
  protected:
    SuppliersTest() {
        company.add("LIVROEST", {{"ESTADO", "SP"}, {"NOMEEST", "SÃO PAULO"}});
        company.add("CONTAMUN", {{"CIDADEMUN", "SÃO PAULO"}, {"ESTADOMUN", "SP"}, {"CODZUNOMUN", "SPAUL"}});
        company.add("CONTAFOR", {{"CODIGOFOR", "F1"},
                                 {"RAZSOCFOR", "MOINHO DOURADO"},
                                 {"SITUATIFOR", "A"},
                                 {"NOMECONFOR", "MARIA"},
                                 {"CGCFOR", "11222333000181"},
                                 {"INSCRFOR", "ISENTO"},
                                 {"ENDEREFOR", "RUA DAS FLORES"},
                                 {"NUMENDFOR", "12"},
                                 {"BAIRROFOR", "CENTRO"},
                                 {"CIDADEFOR", "SÃO PAULO"},
                                 {"CONTACTB", "1.01.02.001.0004"},  // longer than the mask
                                 {"CTBDEBFOR", "DESP"},
                                 {"ESTADOFOR", "SP"}});
    }

    Installation company{{"CONTAFOR", "CONTACLI", "CONTAEND", "CONTAAFI", "CONTAMUN", "LIVROEST", "CONTAARE",
                          "CONTATCC", "CONTATCO", "CONTAPRJ", "CONTABAN", "CONTACOM", "CONTAHCO", "CONTASUS",
                          "CONTAACO", "CONTARFI", "CONTATOT", "ZUNOPLOG"}};
    TestUser user;
};

TEST_F(SuppliersTest, PaymentIsCheckedBeforeAllElse) {
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTAFORINCALT", [&] {
            EXPECT_EQ(user.focused(), "TXTRAZSOCFOR");
            user.picture("supplier");
            user.type("TXTRAZSOCFOR", "");
            for (const char* tab : {"Padrões", "Contábil", "Observações", "Outras", "Pagamento"}) {
                user.showTab(tab);
                user.picture(QString("supplier_") + tab);
            }
            user.press("CHKEMIBORPAG");
            user.answer("CÓDIGO DO BANCO NÃO FOI INFORMADO.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTBANPAGFOR");
            user.type("TXTBANPAGFOR", "001");
            user.type("TXTAGEPAGFOR", "1234-5");
            user.type("TXTCCCPAGFOR", "98765");
            user.answer(
                "CONTA CORRENTE DO FORNECEDOR SEM O DÍGITO DE CONTROLE. INFORMAR NO FORMATO: CONTA-D");
            user.press("BTNOK");
            user.type("TXTCCCPAGFOR", "98765-0");
            user.answer("RAZÃO SOCIAL DO FORNECEDOR NÃO FOI INFORMADA.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTRAZSOCFOR");
            user.type("TXTRAZSOCFOR", "MOINHO DE OURO");
            user.showTab("Pagamento");
            user.press("CHKNOMCONFAV");
            user.showTab("Observações");
            user.type("TXTOBSGERFOR2", "Só recebe às terças");
            user.press("BTNOK");
        });
        user.press("BTNALTERA");
        user.inForm("TFRMZNCONSULTA", [&] {
            user.inForm("TFRMCONTAFORINCALT", [&] {
                EXPECT_EQ(user.text("TXTOBSGERFOR2"), "Só recebe às terças");
                EXPECT_EQ(user.text("TXTCGCFOR"), "11.222.333/0001-81");
                user.showTab("Compras");
                user.picture("supplier_shown");
                user.press("BTNSAIDA");
            });
            user.press("BTNABRECONSULTA");
            user.press("BTNSAIDA");
        });
        user.press("BTNCONSULTA");
        user.press("BTNSAIDA");
    });
    CONTAFOR.MANUT();
    company.open();
    EXPECT_EQ(PREPARA_NOME_FAVORECIDO("F1"), "MARIA");
    EXPECT_EQ(IDENTIFICA_NOMEdeFANTASIAdoFORNECEDOR(), CONTAFOR.table.text("RAZSOCFOR"));
    EXPECT_EQ(PREPARA_NOME_FAVORECIDO("F9"), "F9 - FORNECEDOR INEXISTENTE...");
    EXPECT_EQ(CONTAFOR.table.text("CONTACTB"), "1.01.02.001.0004");
    EXPECT_EQ(CONTAFOR.table.text("CTBDEBFOR"), "DESP");
}

TEST_F(SuppliersTest, WhatHasChangedMayReachDocumentsIssuedAlready) {
    company.add("CONTAAFI", {{"TIPCODAFI", "F"},
                             {"CODIGOAFI", "F1"},
                             {"SEQCODAFI", "0000"},
                             {"ENDEREAFI", "RUA DAS FLORES"},
                             {"CIDADEAFI", "CAMPINAS"}});
    company.open();
    ASSERT_TRUE(CONTAFOR.seek({"F1"}));
    znGERAL.KznSISTEMAATUAL = znLIVROS;  // other modules do not offer it
    user.inForm("TFRMCONTAFORINCALT", [&] {
        user.type("TXTENDEREFOR", "RUA NOVA");
        user.press("CHKALTTODDOC");
        user.press("BTNOK");
    });
    CONTAFOR.INCALT(fmALTERACAO);
    ASSERT_TRUE(DMCONTAS.TBCONTAAFI.seek("F", "F1"));
    EXPECT_EQ(DMCONTAS.TBCONTAAFI.text("ENDEREAFI"), "RUA NOVA");
    EXPECT_EQ(DMCONTAS.TBCONTAAFI.text("CIDADEAFI"), "CAMPINAS");
}

TEST_F(SuppliersTest, AddressSharedWithACustomerChangesOnlyWhenTheUserSaysSo) {
    company.add("CONTACLI", {{"CODIGOCLI", "F1"}, {"OUTROEND", "NEN"}});
    company.add("CONTAEND", {{"CLIFOREND", "F1"}, {"TIPOEND", "E"}, {"ENDEREEND", "RUA DO PORTO"}});
    company.open();
    ASSERT_TRUE(CONTAFOR.seek({"F1"}));
    TmanCONTAFOR supplier;
    supplier.PREPVAR(fmALTERACAO);
    TKTBENDERECO& delivery = supplier.omanCONTAEND.KTBENDERECO(endENTREGA);
    delivery.END_ENDERECO = "RUA DO CAIS";
    delivery.END_FLAGALT = fmINCLUSAO;
    supplier.RAZSOC = "MOINHO NOVO";
    for (const char* answer : {"Não", "Sim"}) {
        const bool isWanted = QString(answer) == "Sim";
        user.answer("o Cliente de mesmo código utiliza o mesmo endereço", answer);
        EXPECT_EQ(supplier.MANUT_KMENS(fmALTERACAO), isWanted);
        EXPECT_EQ(CONTAFOR.table.text("RAZSOCFOR"), isWanted ? "MOINHO NOVO" : "MOINHO DOURADO");
        ASSERT_TRUE(CONTAEND.seek({"F1", "E"}));
        EXPECT_EQ(CONTAEND.table.text("ENDEREEND"), isWanted ? "RUA DO CAIS" : "RUA DO PORTO");
    }
}

TEST_F(SuppliersTest, OnesReadFromFilesMayLiveInUnknownPlaces) {
    company.open();
    TmanCONTAFOR supplier;
    supplier.PREPVAR(fmDUPLICACAO);
    supplier.CODIGO = "F2";
    supplier.END_CIDADE = "LUGAR NENHUM";
    EXPECT_FALSE(supplier.MANUT_KMENS(fmINCLUSAO, msgSEM_MENSAGEM));
    EXPECT_TRUE(KMENS_GERAL.contains("LUGAR NENHUM/SP"));
    supplier.ORIGEMFOR = "A";
    EXPECT_TRUE(supplier.MANUT_KMENS(fmINCLUSAO, msgSEM_MENSAGEM)) << KMENS_GERAL.toStdString();
    EXPECT_EQ(ABREFLAG(flg16ORIGEMFOR), "A");
}

TEST_F(SuppliersTest, FirstFaultInTheOrderOfTheTabs) {
    company.open();
    TmanCONTAFOR supplier;
    supplier.PREPVAR(fmDUPLICACAO);
    const auto refusal = [&] {
        KMENS_GERAL.clear();
        EXPECT_FALSE(supplier.MANUT_KMENS(fmINCLUSAO, msgSEM_MENSAGEM));
        return KMENS_GERAL;
    };
    EXPECT_EQ(refusal(), "INCLUSÃO DE FORNECEDOR JÁ EXISTENTE NO CADASTRO: F1");
    supplier.CODIGO = "F2";
    supplier.ISNOMCONFAV = true;
    supplier.END_NOMEdoCONTATO = supplier.END_NUMERO = "";
    supplier.INSCSUF = "1";
    EXPECT_TRUE(refusal().startsWith("NÚMERO DO IMÓVEL DO ENDEREÇO PRINCIPAL NÃO FOI INFORMADO."));
    supplier.END_NUMERO = "S/N";
    EXPECT_TRUE(refusal().startsWith("SOLICITADO PARA UTILIZAR NOME DO CONTATO COMO FAVORECIDO"));
    supplier.ISNOMCONFAV = false;
    EXPECT_TRUE(refusal().contains("SUFRAMA"));
    supplier.INSCSUF = "";
    supplier.END_CGCCPF = "AB1C345D000149";
    company.change("CONTAFOR", {{"CGCFOR", supplier.END_CGCCPF}});
    znGERAL.KISVALICNPJFOR = true;
    EXPECT_EQ(refusal(), "CNPJ/CPF JÁ CADASTRADO PARA OUTRO FORNECEDOR.\r\nCÓDIGO DO FORNECEDOR: F1");
    znGERAL.KISVALICNPJFOR = false;
    EXPECT_TRUE(supplier.MANUT_KMENS(fmINCLUSAO, msgSEM_MENSAGEM)) << KMENS_GERAL.toStdString();
}

TEST_F(SuppliersTest, ReleaseAndPurchases) {
    company.open();
    EXPECT_TRUE(VERIFICAseLIBERADOparaPAGAMENTO());
    ASSERT_TRUE(GRAVAFLAG(flg13BLOQPAGFOR, "S"));
    EXPECT_TRUE(VERIFICAseLIBERADOparaPAGAMENTO(msgSEM_MENSAGEM));
    user.answer("PODERÁ SER LIBERADO NESTE INSTANTE", "Não");
    EXPECT_FALSE(VERIFICAseLIBERADOparaPAGAMENTO());
    EXPECT_EQ(KMENS_GERAL, "FORNECEDOR ESTÁ BLOQUEADO PARA PAGAMENTOS.");
    EXPECT_TRUE(CONTAFOR_ATUALIZA_DADOS_COMPRAS("F1", "C", 77, operaSOMA));
    EXPECT_EQ(CONTAFOR.table.integer("ULTPDCFOR"), 77);
    EXPECT_EQ(CONTAFOR.table.integer("QTDPDCFOR"), 1);
}

TEST_F(SuppliersTest, DocumentsOfAnyMonthKeepTheirSupplier) {
    company.create({"LIVRON03"});
    Table march(Installation::folder() + "LIVRON03.DBF");
    company.add(march, {{"NUMNOTADOC", "123"}, {"TIPONFDOC", "S"}, {"CLIFORDOC", "F1"}});  // a customer's
    company.add("CONTACLI", {{"CODIGOCLI", "F1"}, {"OUTROEND", "NEN"}});
    company.add("CONTAEND", {{"CLIFOREND", "F1"}, {"TIPOEND", "E"}});
    company.add("CONTAEND", {{"CLIFOREND", "F1"}, {"TIPOEND", "A"}});
    company.add("CONTAEND", {{"CLIFOREND", "F1"}, {"TIPOEND", "B"}});
    user.inForm("TFRMZNMANUT", [&] {
        user.answer("Confirma EXCLUSÃO do Fornecedor selecionado ?", "Sim");
        user.press("BTNEXCLUI");
        user.press("BTNSAIDA");
    });
    CONTAFOR.MANUT();
    EXPECT_EQ(Installation::count("CONTAFOR"), 0);
    EXPECT_EQ(Installation::count("CONTAEND"), 2);  // what the customer of the same code has

    company.add("CONTAFOR", {{"CODIGOFOR", "F3"}});
    company.add(march, {{"NUMNOTADOC", "124"}, {"TIPONFDOC", "E"}, {"CLIFORDOC", "F3"}});
    user.inForm("TFRMZNMANUT", [&] {
        user.answer("NO CADASTRO DE DOCUMENTOS FISCAIS PARA O FORNECEDOR INFORMADO.");
        user.press("BTNEXCLUI");
        user.press("BTNSAIDA");
    });
    CONTAFOR.MANUT();
    EXPECT_EQ(Installation::count("CONTAFOR"), 1);
}

}  // namespace
