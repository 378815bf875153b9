#include "utilities/browse/book_documents.h"

#include "fiscal_books/books/document_store.h"
#include "orders/integration/fiscal_book.h"
#include "platform/ui/controls.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

namespace {

struct BookBrowse : testing::Test, OrderCompany {
    TestUser user;
    BookBrowse() {
        company.create({"LIVRON02", "LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI", "LIVROINS"});
        company.change("LIVROINS", {{"MESLACTOL", "02/2026"}});
        TmanLIVRODOC sale = PREPARACAOdoDOCTO_FISCAL(issued(saved(goodsOrder({{"A7", 10}, {"M3", 2}})), 123));
        sale.campPESOBRUDOC = 120000;
        sale.KTBOBSDOCFISCO = {"primeira", "segunda"};
        sale.KTBDESCRCCEDOC = {"o peso bruto informado na nota fiscal é", "outro"};
        EXPECT_TRUE(LIVRODOC_ATUALIZA_MANUT(sale, "F"));
    }
    void namesMonth(const QString& month) {
        user.inForm("TFRMZNGETGERAL", [this, month] {
            user.typeHere(month);
            user.press("BTNOK");
        });
    }
    void looksAtTheSale() {
        EXPECT_EQ(user.text("LBLTOTVALITEMER"), "1.200,00");
        EXPECT_EQ(user.text("LBLPESOBRUDOC"), "120.000,000");
        EXPECT_EQ(user.text("LBLOBSDOCFISCO"), " 1) primeira\n 2) segunda");
        EXPECT_EQ(user.text("LBLDESCRCCEDOC"), "o peso bruto informado na nota fiscal é outro");
        const QStringList products = user.find<ListBox>("LSTPRODUTOS").lines();
        EXPECT_EQ(products[1].simplified(), "ICMS --> 1.000,00 18,00 % 180,00 000 0,00 0,00 %Redução: 0,00");
        EXPECT_EQ(products.last().simplified(), "Total IPI 1.200,00 120,00 0,00 0,00");
        EXPECT_FALSE(user.findWidget("BTNCONTABIL").isEnabled());
        int number = 0;
        for (const char* tab : {"Geral", "Serviço", "Nota Fiscal", "Produtos", "Contas a Pagar", "Volumes",
                                "NF_e / Cancela", "Outras/Obs/CCe", "Exterior"}) {
            user.showTab(tab);
            user.picture(QString("book-document-%1").arg(++number));
        }
        user.inForm("TFRMCONTAAFIMOSTRA", [this] {
            EXPECT_EQ(user.text("LBLRAZSOCAFI"), "MERCADO CENTRAL LTDA");
            user.key(Qt::Key_Escape);
        });
        user.press("BTNCLIFOR");
        user.key(Qt::Key_Escape);
    }
};

TEST_F(BookBrowse, GoesFromMonthToMonthAndShowsADocumentAsItWasRecorded) {
    change("CONTACLI", {"C1"}, {{"RAZSOCCLI", "NOVO NOME"}});
    user.answer("NÃO EXISTEM REGISTROS DISPONÍVEIS");
    namesMonth("03");
    user.inForm("TFRMZNCONSULTA", [&] {
        namesMonth("07");
        user.answer("CADASTRO DE DOCUMENTOS DO MÊS 07 NÃO DISPONÍVEL");
        user.choose("CMBCONSULTA", "Troca de Mês");
        user.inForm("TFRMLIVRODOCMOSTRA", [&] { looksAtTheSale(); });
        user.press("BTNABRECONSULTA");
        user.picture("book-documents");

        namesMonth("02");
        user.answer("NÃO EXISTEM DADOS NO ARQUIVO PARA CONSULTA.");
        user.choose("CMBCONSULTA", "Troca de Mês");
        user.press("BTNABRECONSULTA");
        namesMonth("03");
        user.choose("CMBCONSULTA", "Troca de Mês");
        user.press("BTNSAIDA");
    });
    LIVRODOC_CONSULTA();
    EXPECT_EQ(DMLIVROS.TBLIVRODOC.fileName(), "LIVRON02.DBF");
    EXPECT_FALSE(DMLIVROS.TBLIVRODOC.isOpen());
}

}  // namespace
