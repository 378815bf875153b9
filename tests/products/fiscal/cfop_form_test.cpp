#include "products/fiscal/cfop_form.h"

#include "framework/state/state.h"
#include "products/fiscal/cfop.h"
#include "support/register_test.h"

namespace {

struct CfopForm : RegisterTest {
    CfopForm() : RegisterTest({"LIVROFIS", "ESTOQTRI", "ESTOQTDE", "CONTBHIS", "FATURINS", "ZUNOPLOG"}) {}
};

TEST_F(CfopForm, ChecksACodeAgainstItsDirection) {
    znGERAL.TIPOEMPSIM = "M";
    const QString form = "TFRMLIVROFISINCALT";
    maintain(LIVROFIS, "BTNNOVO", form,
             {{{}, "CÓDIGO FISCAL NÃO FOI INFORMADO."},
              {{{"TXTCODIGOFIS", "510"}}, "PRECISA TER 4 DÍGITOS"},
              {{{"TXTCODIGOFIS", "4102"}}, "PRECISA COMEÇAR COM"},
              {{{"TXTCODIGOFIS", "5000"}}, "3 ÚLTIMOS DÍGITOS"},
              {{{"TXTCODIGOFIS", "5102"}, {"TXTNOMEFIS", "VENDA"}, {"TXTNATUREFIS", "VENDA"}},
               "OPERAÇÃO \"COMPRA\""},
              {{{"RADOPERAFIS", "Venda"}, {"RADMATBASFFIS", "Subtrai"}}, "NÃO PODE SER SUBTRAI"},
              {{{"RADMATBASFFIS", "Soma"}, {"tab", "Parâmetros"}, {"TXTCSTICMFIS", "A99"}}, "Informado: A99"},
              {{{"TXTCSTICMFIS", "040"}}, "040"},
              {{{"TXTCSTICMFIS", "A40"}, {"TXTCSTFINFIS", "50"}}, "PIS/COFINS INFORMADA INCOMPATÍVEL"},
              {{{"TXTCSTFINFIS", "01"}, {"TXTCSTIPIFIS", "02"}}, "IPI INFORMADA INCOMPATÍVEL"},
              {{{"TXTCSTIPIFIS", "52"}, {"TXTCENQIPIFIS", "300"}}, "ISENTO - CÓDIGO DE ENQUADRAMENTO"},
              {{{"TXTCENQIPIFIS", "301"}}, "CSO DO SIMPLES NÃO FOI INFORMADO"},
              {{{"TXTCSOSNFIS", "102"}, {"CHKEMITDUPFIS", ""}}}});
    EXPECT_EQ(stored(LIVROFIS, {"5.102"}, "FLAGTBFIS"), "S N   N N M NSS");

    maintain(LIVROFIS, "BTNMNUDUPLICA", form,
             {{{{"TXTCODIGOFIS", "5102A"}, {"TXTNOMEFIS", "VARIANTE"}, {"tab", "Parâmetros"}}}});
    EXPECT_EQ(stored(LIVROFIS, {"5.102A"}, "CENQIPIFIS"), "301");
    EXPECT_EQ(stored(LIVROFIS, {"5.102"}, "NOMEFIS"), "VENDA");

    maintain(LIVROFIS, "BTNNOVO", form, {{{{"TXTCODIGOFIS", "5102B"}, {"TXTNOMEFIS", "OUTRA"}}}});
    for (const char* column : {"OPERAFIS", "MATBASFFIS", "FLAGTBFIS", "CSTICMFIS"})
        EXPECT_EQ(stored(LIVROFIS, {"5.102B"}, column), stored(LIVROFIS, {"5.102"}, column)) << column;
    display(LIVROFIS, form);
}

}  // namespace
