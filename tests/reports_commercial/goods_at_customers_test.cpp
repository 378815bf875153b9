#include <QCheckBox>

#include "fiscal_books/books/document_store.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "reports_commercial/consigned/goods_reports.h"
#include "sold_company.h"

using testing::Contains;
using testing::ElementsAre;

namespace {

struct GoodsWithCustomers : SoldCompany {
    void move(int day, const char* customer, const char* cfop, const char* product, double quantity,
              const char* situation = "S") {
        addNote(++number, customer, QDate(2024, 3, day), 0,
                {{"CODFISPED1", cfop}, {"MATBASFATP", "N"}, {"SITUAPED", situation}});
        addItem(number, product, quantity, quantity * 10);
    }
    int number = 0;
};

}  // namespace

TEST_F(GoodsWithCustomers, ConsignmentIsSettledBySalesAndReturns) {
    move(20, "C1", "1.918", "A", 6);
    move(5, "C1", "5.917", "A", 10);
    move(10, "C1", "5.114", "A", 4);
    move(10, "C2", "5.114", "B", 2);
    move(10, "C1", "5.102", "A", 50);
    move(10, "C1", "5.917", "A", 50, "C");
    move(10, "GONE", "5.917", "A", 50);
    QStringList lines = report(REL_CONSIGNACAOEXTRATO, "TFRMRELCONSIGNACAOEXTRATO");
    EXPECT_THAT(lines, Contains("05/03/2024      102        2  5.917       10         100,00     ---         "
                                "   ---     ---            ---      10         100,00"));
    EXPECT_THAT(having(lines, "/03/2024").mid(1, 2),
                ElementsAre("10/03/2024 103 3 5.114 --- --- 4 40,00 --- --- 6 60,00",
                            "20/03/2024 101 1 1.918 --- --- --- --- 6 60,00 0 0,00"));
    EXPECT_THAT(having(lines, "Total Geral"),
                ElementsAre("Total Geral: 10 100,00 6 60,00 6 60,00 -2 -20,00"));

    lines = report(REL_CONSIGNACAORESUMO, "TFRMRELCONSIGNACAORESUMO",
                   [&] { user.find<QCheckBox>("CHKLISTASOCOMSALDO").setChecked(true); });
    const QString sums = " 0 0,00 2 20,00 0 0,00 -2 -20,00";
    EXPECT_THAT(having(lines, ",00"),
                ElementsAre("B - BATATA" + sums, "Total do cliente C2:" + sums, "Total Geral:" + sums));
}

TEST_F(GoodsWithCustomers, GoodsOfAFactoryAndOfOthersAreSettledUnderAnotherCfop) {
    move(5, "C1", "5.917", "A", 10);
    move(10, "C1", "5.113", "A", 4);
    move(5, "C2", "1.917", "A", 10);  // he has left them here
    move(10, "C2", "1.113", "A", 4);
    move(10, "C2", "5.919", "A", 4);
    const QStringList lines = report(REL_CONSIGNACAORESUMO, "TFRMRELCONSIGNACAORESUMO");
    const QString sums = " 10 100,00 4 40,00 0 0,00 6 60,00";
    EXPECT_THAT(having(lines, "Total do cliente"),
                ElementsAre("Total do cliente C1:" + sums, "Total do cliente C2:" + sums));
}

TEST_F(GoodsWithCustomers, OneNoteSettlesWhatWasSoldAndBringsNewGoods) {
    move(5, "C1", "5.917", "A", 10);
    move(10, "C1", "5.114", "A", 4);
    company.add("FATURPEM", {{"NUMPEDPEM", number},
                             {"TIPODOCPEM", "M"},
                             {"CODMATPEM", "B"},
                             {"CODFISPEM", "5.917"},
                             {"QTDITEPEM", 3.25},
                             {"VALITEPEM", 30}});
    const QStringList lines = report(REL_CONSIGNACAORESUMO, "TFRMRELCONSIGNACAORESUMO");
    EXPECT_THAT(having(lines, "Total Geral"),
                ElementsAre("Total Geral: 13,25 130,00 4 40,00 0 0,00 9,25 90,00"));
}

TEST_F(GoodsWithCustomers, GoodsGoAndComeBackAtTheirPriceLessDiscount) {
    const auto moveAt = [&](const char* customer, const char* cfop, double quantity, double value,
                            double discount) {
        ++number;
        addNote(number, customer, QDate(2024, 3, number), 0, {{"CODFISPED1", cfop}, {"MATBASFATP", "N"}});
        addItem(number, "A", quantity, value);
        Table& items = DMFATURA.TBFATURPEM;
        const OpenTables opened(items);
        ASSERT_TRUE(items.seek(number, "M"));
        company.change(items, {{"VALDCOMPEM", discount}});
    };
    moveAt("C1", "5.917", 10, 100, 40);
    moveAt("C1", "5.114", 4, 40, 16);
    moveAt("C1", "1.918", 6, 36, 0);
    moveAt("C2", "5.917", 10, 100, 0);
    moveAt("C2", "5.114", 10, 100, 5);  // for paying at once
    moveAt("C3", "5.917", 10, 100, 40);
    moveAt("C3", "5.114", 10, 60, 3);  // copied, at the price less discount
    const QStringList lines = report(REL_CONSIGNACAORESUMO, "TFRMRELCONSIGNACAORESUMO");
    EXPECT_THAT(having(lines, "Total do cliente"),
                ElementsAre("Total do cliente C1: 10 60,00 4 24,00 6 36,00 0 0,00",
                            "Total do cliente C2: 10 100,00 10 100,00 0 0,00 0 0,00",
                            "Total do cliente C3: 10 60,00 10 60,00 0 0,00 0 0,00"));
}

TEST_F(GoodsWithCustomers, WhatAShopReturnsWithItsOwnNoteIsInTheBooks) {
    znGERAL.DATADIA = QDate(2024, 4, 2);
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "LIVROINS", "LIVROFIS", "CONTAAFI", "CONTAFOR"});
    move(5, "C1", "5.917", "A", 10);
    TmanLIVRODOC note;
    note.TIPONFDOC = "E";
    note.CLIFORDOC = "F1";
    note.DATCONTDOC = QDate(2024, 3, 20);
    const auto book = [&](const char* number, const char* issuer, const char* cfop) {
        TKTBMERSERePRO item;
        item.MER_CODMATMER = "A";
        item.MER_CODFISMER = cfop;
        item.MER_QTDITEMER = 4;
        item.MER_CUSUNIMER = 10;
        item.MER_VALITEMER = item.MER_INCICMMER = 40;
        note.NUMNOTADOC = number;
        note.IDENFEDOC = QString("352403%1550010000000071070012346").arg(issuer);
        note.KTBMERSERePRO = {item};
        ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(note, "D"));
    };
    book("0000044", "11222333000181", "1.918");
    book("0000045", "11222333000181", "1.102");
    book("0000046", "99888777000166", "1.918");
    const QStringList lines = report(REL_CONSIGNACAOEXTRATO, "TFRMRELCONSIGNACAOEXTRATO");
    EXPECT_THAT(having(lines, "/03/2024").mid(1),
                ElementsAre("20/03/2024 44 0 1.918 --- --- --- --- 4 40,00 6 60,00"));
}

TEST_F(GoodsWithCustomers, LoansAccountForEveryNote) {
    move(5, "C1", "5.908", "A", 10);
    move(6, "C1", "1.909", "A", 3);
    move(7, "C1", "2.908", "A", 1);
    move(8, "C1", "5.909", "A", 50);
    move(8, "C1", "5.908", "A", 50, "C");
    move(8, "GONE", "5.908", "A", 50);
    QStringList lines = report(REL_COMODATOEXTRATO, "TFRMRELCOMODATOEXTRATO");
    EXPECT_THAT(lines, Contains("06/03/2024      102        2  1.909      ---              ---        3      "
                                "      30,00        7            70,00"));
    EXPECT_THAT(
        having(lines, "Documentos"),
        ElementsAre("Total de Documentos Pesquisados....: 6", "Total de Documentos não considerado: 3",
                    "- Documentos Não são de comodato: 1", "- Documentos nao selecionados...: 1",
                    "- Documentos Nao emitidos/outros: 1", "Total de Documentos Considerados...: 3"));

    lines = report(REL_COMODATORESUMO, "TFRMRELCOMODATORESUMO");
    EXPECT_THAT(having(lines, "AÇÚCAR"), ElementsAre("A - AÇÚCAR 10 100,00 4 40,00 6 60,00"));
    EXPECT_THAT(lines, Contains("Lista somente os produtos com saldo no cliente ?: Não"));
}
