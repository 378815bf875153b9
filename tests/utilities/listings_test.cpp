#include "utilities/listings/listings.h"

#include "support/accounting.h"
#include "support/listings.h"
#include "utilities/tool_company.h"

using testing::HasSubstr;
using testing::Not;

namespace {

using Values = Installation::Values;

struct MasterListings : testing::Test {
    MasterListings() {
        addCustomer("C1", "ZEBRA", "SP", "S", {{"CODTCCCLI", "1.01"}, {"OBSCLI", "SO DE MANHA"}});
        addCustomer("C2", "ACME", "SP", "S", {{"DATAINC", QDate(2024, 5, 2)}, {"CGCCLI", "11222333000181"}});
        addCustomer("C3", "BAR", "MG", "E");
        addCustomer("C4", "FECHADA", "MG", " ", {{"SITUATICLI", "N"}});
        company.add("ESTOQMAT", {{"CODIGOMAT", "P1"},
                                 {"NOMEMAT", "PREGO"},
                                 {"PRECOVEN", 10},
                                 {"VALESTATU", 1200.5},
                                 {"PERREDIPI", 5},
                                 {"NUMFCIMAT", "F"}});
        company.add("CONTAFOR", {{"CODIGOFOR", "F1"}, {"RAZSOCFOR", "MOINHO"}, {"ESTADOFOR", "PR"}});
    }
    void addCustomer(const char* code, const char* name, const char* state, const QString& mark,
                     const Values& more = {}) {
        company.add("CONTACLI", Values{{"CODIGOCLI", code},
                                       {"RAZSOCCLI", name},
                                       {"ESTADOCLI", state},
                                       {"CIDADECLI", "ITU"},
                                       {"ENDERECLI", "RUA A"},
                                       {"FLAG_CLI", "  N  M  " + mark}} +
                                    more);
    }
    void addLabels(const char* across) {
        company.add("MALAETI", {{"NOMEETI", "A4"},
                                {"PRIME", "E"},
                                {"FILEIRA", across},
                                {"COLUNA", 2},
                                {"LINHA", 2},
                                {"COMPRIME", "400111001"}});
    }
    std::function<void()> filling(const QString& form, const std::function<void()>& fill) {
        return [=, this] {
            user.inForm(form, [=, this] {
                fill();
                user.press("BTNOK");
            });
        };
    }
    // In one line, with single blanks.
    std::string listed(void (*listing)(), const QString& form, const std::function<void()>& fill) {
        return printed(user, listing, form, filling(form, fill)).join(' ').simplified().toStdString();
    }
    QString marks() {
        company.open();
        QString all;
        for (const QString& flags : Accounting::rows("CONTACLI", {"FLAG_CLI"}))
            all += flags.leftJustified(9)[8];
        return all;
    }

    Installation company{
        QString("FATURINS EMPREINS CONTACLI CONTAFOR CONTAEND CONTACON CONTASER CONTATPR FATURVEN "
                "ESTOQMAT ESTOQCLF ESTOQTMA MALAETI ZUNOPLOG")
            .split(' ')};
    TestUser user;
};

using UserListing = ToolTest;

}  // namespace

TEST_F(MasterListings, CustomersAreSelectedAndCountedByState) {
    const QString form = "TFRMCONTACLILISTA";
    const std::string dated = listed(CONTACLI_LISTA, form, [&] { user.type("TXTDATAINCFIN", "31/12/2024"); });
    EXPECT_THAT(dated, HasSubstr("Incluído em: 02/05/2024"));
    EXPECT_THAT(dated, HasSubstr("Listados...: 1 "));
    EXPECT_THAT(listed(CONTACLI_LISTA, form, [&] { user.type("TXTCODTCCCLIINI", "101"); }),
                testing::AllOf(HasSubstr("Cód.Apropr.: 1.01"), HasSubstr("Listados...: 1 ")));

    company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", "01"}, {"DESCRCON", "PORTARIA"}});
    company.add("CONTASER", {{"CODCLICON", "C1"}, {"CODSERCON", "00015"}, {"CUSUNICON", 100}});
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "P1"}, {"PREVENTPR", 9.5}});
    const std::string all = listed(CONTACLI_LISTA, form, [&] {
        user.choose("LBXORDEMdeEMISSAO", "Estado / Município");
        user.press("CHKTODASasACIMA");
    });
    for (const char* text :
         {"selecionados.....: 1 [Dentro da ordem de emissão escolhida] - Estado/Município: MG C2 ACME",
          "P1 PREGO 9,5000 0,000 C1 ZEBRA", "Obs: SO DE MANHA", "PORTARIA", "V.Unit.: 100,000000",
          "selecionados.....: 2 [Dentro da ordem de emissão escolhida] - Estado/Município: SP",
          "Listados...: 3 ===> Total Geral de Clientes no Cadastro: 4"})
        EXPECT_THAT(all, HasSubstr(text));
    EXPECT_THAT(all, Not(HasSubstr(" - Contrato 01")));
}

TEST_F(MasterListings, SuppliersAndProductsWithAllContents) {
    const std::string suppliers =
        listed(CONTAFOR_LISTA, "TFRMCONTAFORLISTA", [&] { user.press("CHKTODASasACIMA"); });
    EXPECT_THAT(suppliers, HasSubstr("*** BLOQUEADO PARA PAGAMENTO **"));
    EXPECT_THAT(suppliers, HasSubstr("Fornecedores selecionados.....: 1 ===>"));

    company.add("ESTOQMAT", {{"CODIGOMAT", "P2"},
                             {"SITUATIMAT", "N"},
                             {"VALESTANT", 7},
                             {"VALESTATU", 0.25},
                             {"PRECOVEN", 123'456'789},
                             {"QTDEATU", 99'999'999},
                             {"QTDEJACOM", 1}});
    const std::string products = listed(ESTOQMAT_LISTA, "TFRMESTOQMATLISTA", [&] {
        user.choose("RADSITUATIMAT", "Independe");
        user.press("CHKTODASasACIMA");
    });
    EXPECT_THAT(products, HasSubstr("Alíq.IPI em %: 0,00 - % redução: 5,00"));
    EXPECT_THAT(products, HasSubstr("Saldo atual 2 7,00 1.200,75"));
    EXPECT_THAT(products, HasSubstr(" - 123456789,0000"));
    EXPECT_THAT(products, HasSubstr("Qtde Total: 100000000,000"));
    EXPECT_EQ(TiniTRATA(iniESTOQUEINI).LEITURA_INI("LISTAGEMPRODUTOS", "PROSITUAMAT"), "I");
}

TEST_F(MasterListings, MarkedCustomersGetLabelsOnce) {
    addLabels("3");
    const QStringList lines = printedOnce(user, CONTACLI_ETIQUETAS, [&] {
        filling("TFRMCONTACLIETIQUETAS", [&] {
            user.press("BTNMARCARoCLIENTE");
            user.choose("RADSELECAOdosMARCADOS", "Marcados");
            user.choose("RADORDEMEMISSAO", "CNPJ do cliente");
            user.type("TXTNUMETI", "2");
        })();
        user.inForm("TFRMCONTACLIMARCAR", [&] {
            user.press("BTNDESCARCAGERAL");
            user.type("TXTCGCCLIPESQ", "11222333000181");
            user.key(Qt::Key_Return);
            user.press("BTNESCOLHA");
            user.type("TXTCODCLIPESQ", "C3");
            user.press("BTNESCOLHA");
            user.type("TXTCODCLIPESQ", "C33");
            user.press("BTNESCOLHA");
            user.type("TXTCGCCLIPESQ", "11222333000182");
            user.key(Qt::Key_Return);
            user.picture("customer_marking");
            user.press("BTNSAIDA");
        });
        user.answer("Irá desmarcar todos", "Sim");
        user.answer("concluída com sucesso");
        user.answer("INEXISTENTE NO ARQUIVO: C33");
        user.answer("NENHUM CLIENTE TEM ESTE CPF/CNPJ");
    });
    EXPECT_THAT(lines, testing::Contains(QString("BAR").leftJustified(42).repeated(2) + "ACME"));
    EXPECT_EQ(marks(), "NEEN");
}

TEST_F(MasterListings, RefusedEnvelopeKeepsTheMark) {
    addLabels("E");
    printedOnce(user, CONTACLI_ETIQUETAS, [&] {
        filling("TFRMCONTACLIETIQUETAS", [&] { user.choose("RADSELECAOdosMARCADOS", "Marcados"); })();
        user.answer("Posicione o Envelope", "Não");
        user.answer("Continua com a emissão", "Sim");
        user.answer("Posicione o Envelope", "Sim");
    });
    EXPECT_EQ(marks(), "SEE ");
}

TEST_F(MasterListings, SelectionsOfLabelsShareARow) {
    addLabels("3");
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"NOMEVEN", "ANA"}});
    const auto twice = [&](void (*labels)(), const QString& form) {
        return printedOnce(user, labels,
                           [&] {
                               filling(form, [&] { user.type("TXTNUMETI", "2"); })();
                               filling(form, [] {})();
                               user.inForm(form, [&] { user.press("BTNCANCELA"); });
                           })
            .join('|')
            .simplified()
            .toStdString();
    };
    EXPECT_THAT(twice(CONTAFOR_ETIQUETAS, "TFRMCONTAFORETIQUETAS"), HasSubstr("MOINHO MOINHO MOINHO|"));
    EXPECT_THAT(twice(FATURVEN_ETIQUETAS, "TFRMFATURVENETIQUETAS"), HasSubstr("ANA ANA ANA|"));
}

TEST_F(UserListing, OneUserWithHisProfile) {
    const QString text = printed(user, ZUNOPUSU_LISTA, "users",
                                 [&] {
                                     user.inForm("TFRMZUNOPUSULISTA", [&] {
                                         user.type("TXTCODIGOUSUINI", "JOAO");
                                         user.press("CHKLISPERFIL");
                                         user.press("BTNOK");
                                     });
                                 })
                             .join(' ')
                             .simplified();
    for (const char* piece :
         {"Liberado Perfil do usuario", "Cadastro de Clientes Sim", "Total de Usuários: 1"})
        EXPECT_THAT(text.toStdString(), HasSubstr(piece));
}

TEST_F(MasterListings, ChartTakesTheAccountsBelowItsRange) {
    const Accounting accounting(company);
    const std::string text = listed(CONTBPLA_LISTARESUMO, "TFRMCONTBPLALISTARESUMO", [&] {
        user.type("TXTCODIGOPLAINI", "201");
        user.type("TXTCODIGOPLAFIN", "301");
    });
    for (const char* piece : {"CONTAS DO PASSIVO", "21 2.01.01.001 A 4", "CONTAS DE RECEITAS",
                              "Contas Sintéticas: 5 Contas Analíticas: 2 Total de Contas: 7"})
        EXPECT_THAT(text, HasSubstr(piece));
}
