#include "startup/companies/initialisation.h"

#include <gtest/gtest.h>

#include "fiscal_books/accounting/chart/balance_reset.h"
#include "support/installation.h"
#include "support/ui/security_password.h"
#include "support/ui/test_user.h"

namespace {

class Initialisation : public testing::Test {
  protected:
    void SetUp() override { installation.logIn("CHEFE"); }
    void fill(const QStringList& tables) {
        installation.create(tables);
        for (const QString& table : tables) installation.add(table, {});
    }
    void givePassword() { typeSecurityPassword(user, "MOVDRAKSEL"); }
    Installation installation{{"FATURINS"}};
    TestUser user;
};

TEST_F(Initialisation, MovementsGoAndRegistersStay) {
    fill({"FATURPED", "FATURHPE", "FATURPAR", "FATURPEM", "FATURSER", "FATUROPE", "CONTACOM", "CONTAHCO",
          "CONTASUS", "CHEQUHCH", "ESTOQMOV", "FATURCTV", "CONTATOT"});
    installation.create({"CONTACLI", "ESTOQMAT", "FATUREQU"});
    installation.add("ESTOQMAT", {{"CODIGOMAT", "1"}, {"QTDEATU", 8}, {"QTDEPED", -5}});
    installation.add("FATUREQU", {{"QTDOSEQU", 1}, {"ULTOSEQU", 7}});
    const Installation::Values traces{{"ULTMESSCLI", "03/2026"},
                                      {"ULTNNFCLI", 7},
                                      {"ULTCOTCLI", 3},
                                      {"QTDCOTCLI", 2},
                                      {"DATCOTCLI", QDate(2026, 3, 5)}};
    installation.add(
        "CONTACLI",
        Installation::Values{{"CODIGOCLI", "000001"}, {"QTDCOMACLI", 3}, {"TOTALCZCLI", 19.99}} + traces);
    const Installation::Values runs{
        {"MESREFFAT", "03/2026"}, {"LIMPCOMP", "01/01/26  CHEFE"}, {"LIMPCOTVD", "01/01/26  CHEFE"}};
    installation.change("FATURINS", runs);
    givePassword();
    user.answer("ELIMINAR todos os dados existentes nos ARQUIVOS de Lançamentos", "Sim");
    user.answer("INICIALIZAÇÃO DA EMPRESA CONCLUÍDA COM SUCESSO");
    INICIALIZA_SOMENTE_MOVTOS(oriMENU_PRINCIPAL);
    for (const char* table : {"FATURPED", "FATURPAR", "FATUROPE", "CONTACOM", "ESTOQMOV", "CONTATOT"})
        EXPECT_EQ(installation.count(table), 0) << table;
    // History of cheques that nobody keeps here, and products.
    for (const char* table : {"CHEQUHCH", "ESTOQMAT", "CONTACLI"})
        EXPECT_EQ(installation.count(table), 1) << table;
    installation.open({"CONTACLI", "ESTOQMAT", "FATUREQU", "FATURINS"});
    EXPECT_EQ(DMFATURA.TBFATUREQU.integer("QTDOSEQU"), 0) << "it can be repaired without a warning";
    for (const auto& [column, value] : traces)
        EXPECT_TRUE(DMCONTAS.TBCONTACLI.isEmpty(column) || DMCONTAS.TBCONTACLI.number(column) == 0)
            << qPrintable(column);
    for (const auto& [column, value] : runs)
        EXPECT_TRUE(DMARQUIVOS.TBARQINS.isEmpty(column)) << qPrintable(column);
    EXPECT_EQ(DMCONTAS.TBCONTACLI.number("TOTALCZCLI"), 0);
    EXPECT_EQ(DMESTOQUE.TBESTOQmat.number("QTDEATU"), 8);
    EXPECT_EQ(DMESTOQUE.TBESTOQmat.number("QTDEPED"), 0) << "no order holds them any more";
}

TEST_F(Initialisation, ANewCompanyDoesNotHaveTheGoodsOfItsModel) {
    installation.create({"ESTOQMAT", "ESTOQINS", "EMPREINS"});
    installation.add("ESTOQMAT", {{"CODIGOMAT", "1"}, {"QTDEATU", 8}, {"VALESTATU", 80}, {"ULTCUSENT", 10}});
    user.answer("na empresa criada neste instante", "Sim");
    INICIALIZA_SOMENTE_MOVTOS(oriMUDANCAdeEMPRESA);
    installation.open({"ESTOQMAT"});
    const Table& product = DMESTOQUE.TBESTOQmat;
    EXPECT_EQ((QList{product.number("QTDEATU"), product.number("VALESTATU"), product.number("ULTCUSENT")}),
              (QList{0.0, 0.0, 10.0}));
}

TEST_F(Initialisation, IsNoSuccessWhileAnotherStationWorks) {
    fill({"ESTOQMOV"});
    const Installation::Station other([&](Installation::Station& station) {
        Table movements(installation.folder() + "ESTOQMOV.DBF");
        EXPECT_TRUE(movements.open());
        station.ready();
        station.stay();
    });
    givePassword();
    user.answer("ELIMINAR todos os dados existentes nos ARQUIVOS de Lançamentos", "Sim");
    user.answer("ARQUIVO SOLICITADO ESTÁ EM USO NA REDE");
    user.answer("A INICIALIZAÇÃO DA EMPRESA NÃO FOI CONCLUÍDA");
    INICIALIZA_SOMENTE_MOVTOS(oriMENU_PRINCIPAL);
    EXPECT_EQ(installation.count("ESTOQMOV"), 1);
}

TEST_F(Initialisation, WhatDependsOnAKeptTableStays) {
    fill({"FATURPED", "FATURHPE", "FATURPAR", "FATURSER", "FATUROPE", "CONTACLI", "CONTACON", "ORCAMPRO"});
    for (int month = 1; month <= 12; ++month)
        installation.create({QString("LIVRON%1").arg(month, 2, 10, QChar('0'))});
    Table july(installation.folder() + "LIVRON07.DBF");
    installation.add(july, {});
    user.answer("Confirma Inicialização dos Arquivos do sistema ?", "Sim");
    givePassword();
    user.answer("Cadastro de Clientes", "Sim");  // and without a question their contracts
    user.answer("Cadastro de Pedidos de Vendas", "Não");
    user.answer("Cadastro Histórico de Pedidos", "Sim");
    user.answer("FATURSER", "Sim");
    user.answer("Confirma limpeza do Cadastro de Documentos Fiscais do Mês", "Sim");
    user.answer("Cadastro de Documentos Fiscais do Mês 07", "Sim");
    user.answer("Cadastro de Projetos", "Sim");
    INICIALIZA_GERAL();
    for (const char* table : {"FATURPED", "FATURPAR", "FATUROPE"})
        EXPECT_EQ(installation.count(table), 1) << table;
    for (const char* table : {"FATURHPE", "CONTACLI", "CONTACON", "ORCAMPRO"})
        EXPECT_EQ(installation.count(table), 0) << table;
}

TEST_F(Initialisation, KeptQuotesKeepTheirItemsAndTexts) {
    fill({"FATURCTV", "FATURPED", "FATURHPE", "FATURPAR", "FATURSER"});
    installation.create({"FATURPEM", "FATUROPE"});
    for (const char* kind : {"M", "S", "C"}) installation.add("FATURPEM", {{"TIPODOCPEM", kind}});
    for (const char* kind : {"O", "V", "B"}) installation.add("FATUROPE", {{"TIPHISTOPE", kind}});
    user.answer("Confirma Inicialização dos Arquivos do sistema ?", "Sim");
    givePassword();
    user.answer("FATURCTV", "Não");
    for (const char* table : {"FATURPED", "FATURHPE", "FATURSER"}) user.answer(table, "Sim");
    INICIALIZA_GERAL();
    for (const char* table : {"FATURPED", "FATURPAR"}) EXPECT_EQ(installation.count(table), 0) << table;
    for (const char* table : {"FATURCTV", "FATURPEM", "FATUROPE"})
        EXPECT_EQ(installation.count(table), 1) << table;
}

TEST_F(Initialisation, BalancesBeginWithThoseOfTheYear) {
    installation.create({"CONTBPLA", "CONTBSAL"});
    installation.add("CONTBPLA", {{"CODIGOPLA", "1"},
                                  {"SALINIEXE", 100.0},
                                  {"SALDOANT", 70.0},
                                  {"TOTALDEB", 30.0},
                                  {"SALDOATU", 40.0}});
    installation.add("CONTBSAL", {{"CODCTBSAL", "1"}});
    ASSERT_TRUE(DMCTGERAL.TBCONTBPLA.open(OpenMode::Exclusive) &&
                DMCTGERAL.TBCONTBCSC.open(OpenMode::Exclusive));
    EXPECT_TRUE(EMP_ZERA_PLANOdeCONTAS_CONTABEIS(fnNAO_ZERA_SALDOdoINICIOdoEXERCICIO,
                                                 fnTRANSFERE_SALDOdoINICIOdoEXERCICIO));
    DMCTGERAL.TBCONTBPLA.first();
    EXPECT_EQ(DMCTGERAL.TBCONTBPLA.number("SALDOATU"), 100);
    EXPECT_EQ(DMCTGERAL.TBCONTBPLA.number("TOTALDEB"), 0);
    EXPECT_EQ(DMCTGERAL.TBCONTBCSC.recordCount(), 0u);
}

}  // namespace
