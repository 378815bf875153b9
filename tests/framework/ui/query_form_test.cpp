#include "framework/ui/query_form.h"

#include <gtest/gtest.h>

#include "framework/tables/opening.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

Table& products = DMESTOQUE.TBESTOQmat;

class QueryFormTest : public testing::Test {
  protected:
    QueryFormTest() {
        const struct {
            const char *code, *name, *unit;
            double price;
            QDate included;
        } rows[] = {
            {"P1", "PARAFUSO SEXTAVADO 1/4\"", "PC", 0.35, QDate(2024, 3, 1)},
            {"P2", "PARAFUSO PHILIPS", "PC", 1234.5, {}},
            {"P3", "PORCA SEXTAVADA", "PC", 0, QDate(2024, 3, 1)},
            {"P4", "ARRUELA LISA", "", 1234.5, QDate(2025, 1, 31)},
            {"P5", "FITA ISOLANTE", "RL", 12.9, QDate(2025, 2, 1)},
        };
        for (const auto& row : rows)
            company.add("ESTOQMAT", {{"CODIGOMAT", row.code},
                                     {"NOMEMAT", row.name},
                                     {"CODUNIMAT", row.unit},
                                     {"PRECOVEN", row.price},
                                     {"DATAINC", row.included}});
    }
    QString shown() {
        QStringList codes;
        const auto& grid = user.find<TableGrid>("DBGGRIDINICIAL");
        for (int row = 0; !grid.rowTexts(row).isEmpty(); ++row) codes += grid.rowTexts(row).first();
        return codes.join(' ');
    }
    void search(const QString& criterion, const QString& value,
                const QString& button = "BTNCONSULTAINDIVIDUAL") {
        user.choose("CMBCONSULTA", criterion);
        user.type("TXTSTRCONSULTA", value);
        user.press(button);
    }

    Installation company{{"ESTOQMAT"}};
    TestUser user;
    TableQuery query{.table = products,
                     .criteria = {{"Nome", "NOMEMAT"},
                                  {"Unidade", "CODUNIMAT"},
                                  {"Preço", "PRECOVEN"},
                                  {"Inclusão", "DATAINC"},
                                  {"Final do código", "SUBSTR( CODIGOMAT, 2, 1 )"}},
                     .columns = {{"Código", "CODIGOMAT", 125},
                                 {"Nome do Produto", "NOMEMAT", 350},
                                 {"Preço", "PRECOVEN", 100},
                                 {"Inclusão", "DATAINC", 90}}};
};

TEST_F(QueryFormTest, NarrowsByOneColumnOrBySeveral) {
    const struct {
        const char *criterion, *value, *button, *codes;
    } steps[] = {
        {"Nome", "parafuso", "BTNCONSULTAINDIVIDUAL", "P1 P2"},
        {"Preço", "1234,5", "BTNCONSULTAAGRUPADA", "P2"},
        {"Preço", "1.234,50", "BTNCONSULTAINDIVIDUAL", "P2 P4"},
        {"Preço", "QQ", "BTNCONSULTAINDIVIDUAL", "P1 P2 P4 P5"},
        {"Inclusão", "010324", "BTNCONSULTAAGRUPADA", "P1"},
        {"Inclusão", "99999999", "BTNCONSULTAINDIVIDUAL", "P1 P3 P4 P5"},
        {"Unidade", "VZ", "BTNCONSULTAINDIVIDUAL", "P4"},
        {"Unidade", "QQ", "BTNCONSULTAINDIVIDUAL", "P1 P2 P3 P5"},
        {"Final do código", "5", "BTNCONSULTAINDIVIDUAL", "P5"},
        {"Final do código", "QQ", "BTNCONSULTAINDIVIDUAL", "P1 P2 P3 P4 P5"},
        {"Nome", "1/4\"", "BTNCONSULTAINDIVIDUAL", "P1"},
    };
    user.inForm("TFRMZNCONSULTA", [&] {
        EXPECT_EQ(shown(), "P1 P2 P3 P4 P5");
        for (const auto& step : steps) {
            search(step.criterion, step.value, step.button);
            EXPECT_EQ(shown(), step.codes) << step.criterion << " " << step.value;
        }
        user.press("BTNLIMPACONS");
        EXPECT_EQ(shown(), "P1 P2 P3 P4 P5");
        EXPECT_FALSE(user.findWidget("TXTSTRCONSULTA").isVisible());
        user.press("BTNSAIDA");
    });
    CSEXECUTA(query);
    EXPECT_FALSE(products.isOpen());
}

TEST_F(QueryFormTest, NeverLiftsTheFilterThatTheTableHas) {
    company.open();
    const QString entryFilter = "CODIGOMAT = \"P1\" OR CODIGOMAT = \"P4\"";
    products.setFilter(entryFilter);
    user.inForm("TFRMZNCONSULTA", [&] {
        EXPECT_EQ(shown(), "P1 P4");
        search("Preço", "QQ");
        EXPECT_EQ(shown(), "P1 P4");
        user.answer("SOLICITAÇÃO DE CONSULTA INEXISTENTE NO ARQUIVO: \" OR \"\" = \"");
        search("Nome", "\" OR \"\" = \"");
        EXPECT_EQ(shown(), "P1 P4");
        EXPECT_EQ(user.focused(), "TXTSTRCONSULTA");
        search("Nome", "ARRUELA", "BTNCONSULTAAGRUPADA");
        EXPECT_EQ(shown(), "P4");
        user.press("BTNSAIDA");
    });
    CSEXECUTA(query);
    EXPECT_EQ(products.filter(), entryFilter);
    EXPECT_EQ(products.text("CODIGOMAT"), "P4");  // where the user has ended
}

TEST_F(QueryFormTest, LeavesTheListBelowAtItsRecord) {
    company.open();
    ASSERT_TRUE(products.seek("P3"));
    user.inForm("TFRMZNCONSULTA", [&] { user.press("BTNSAIDA"); });
    CSEXECUTA(query);
    EXPECT_EQ(products.text("CODIGOMAT"), "P3");
}

TEST_F(QueryFormTest, SaysWhatIsWrongWithTheValue) {
    user.inForm("TFRMZNCONSULTA", [&] {
        search("Unidade", "RL");
        user.answer("PREENCHA O CAMPO QUE SERÁ PROCURADO.");
        search("Preço", "");
        for (const auto& [criterion, value] :
             {std::pair("Preço", "12x"), {"Preço", "1,2,3"}, {"Inclusão", "31022024"}}) {
            user.answer("FOI INSERIDO UM CONTEÚDO FORA DO PADRÃO DO CAMPO SOLICITADO:");
            search(criterion, value);
            EXPECT_EQ(shown(), "P5");
        }
        user.answer("NENHUM CAMPO ESTÁ \"VAZIO\"");
        search("Nome", "VZ");
        EXPECT_EQ(shown(), "P1 P2 P3 P4 P5");
        user.press("BTNSAIDA");
    });
    CSEXECUTA(query);
}

TEST_F(QueryFormTest, WorksByKeyboardAndOpensTheRecord) {
    QString opened;
    query.PROC_ONCLICK = [&] { opened = APRESENTAaCHAVEdoREGISTRO_CONSULTADO(products.text("CODIGOMAT")); };
    user.inForm("TFRMZNCONSULTA", [&] {
        EXPECT_EQ(user.focused(), "CMBCONSULTA");
        user.typeHere("Nome");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "TXTSTRCONSULTA");
        user.typeHere("PARAFUSO");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "DBGGRIDINICIAL");
        user.key(Qt::Key_Down);
        user.key(Qt::Key_Return);
        EXPECT_EQ(opened, "Consulta Cadastro de Produtos: P2");
        user.typeHere("FITA");  // the next search
        user.key(Qt::Key_Return);
        EXPECT_EQ(shown(), "P5");
        search("Inclusão", "99999999");
        EXPECT_EQ(shown(), "P1 P3 P4 P5");
        user.typeHere("310125");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.text("TXTSTRCONSULTA"), "31/01/2025");
        EXPECT_EQ(shown(), "P4");
        user.key(Qt::Key_Escape);
    });
    CSEXECUTA(query);
}

TEST_F(QueryFormTest, SwitchesTheMonthOfATable) {
    company.create({"LIVRON01", "LIVRON02"});
    Table& documents = DMLIVROS.TBLIVRODOC;
    documents.setFileName("LIVRON01.DBF");
    company.add(documents, {{"NUMNOTADOC", "111"}});
    documents.setFileName("LIVRON02.DBF");
    company.add(documents, {{"NUMNOTADOC", "222"}});
    const auto switchMonth = [&]() -> QString {
        const auto month = INFORMA_QUAL_MESemCONSULTA();
        if (!month) return {};
        PREPENDENTRADA(documents, company.folder() + "LIVRON" + *month + ".DBF");
        EXPECT_TRUE(ABRE_COM_INDICE(documents, OpenMode::Shared));
        return "Mês " + *month;
    };
    user.inForm("TFRMZNCONSULTA", [&] {
        EXPECT_EQ(shown(), "222");
        user.inForm("TFRMZNGETGERAL", [&] {
            user.typeHere("01");
            user.press("BTNOK");
        });
        user.choose("CMBCONSULTA", "Troca de Mês");
        EXPECT_EQ(user.text("CMBCONSULTA"), "Sequencialmente");
        EXPECT_EQ(shown(), "111");
        user.press("BTNSAIDA");
    });
    CSEXECUTA({.table = documents,
               .criteria = {{"Troca de Mês", "TROCA_MES", csTROCA_MES}},
               .columns = {{"Nota", "NUMNOTADOC", 100}},
               .PROC_TROCA_MES = switchMonth});
}

TEST_F(QueryFormTest, PrintsWhatItShows) {
    query.columns += {"Desenhada", "", 80, [](GridCell& cell) {
                          cell.text = products.text("CODUNIMAT");
                          cell.alignment = Qt::AlignRight;
                      }};
    user.inForm("TFRMZNCONSULTA", [&] {
        search("Nome", "PARAFUSO");
        user.key(Qt::Key_Down);
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNARQUIVO_TEXTO"); });
        user.choosePath("C:\\DADOS");
        user.answer("C:\\DADOS\\LISTAGEM DO GRID DA CONSULTA.TXT");
        user.press("BTNIMPRIME");
        EXPECT_EQ(products.text("CODIGOMAT"), "P2");
        user.press("BTNSAIDA");
    });
    CSEXECUTA(query);
    const QStringList lines =
        files::fromAnsi(*files::readFile("C:\\DADOS\\LISTAGEM DO GRID DA CONSULTA.TXT")).split("\r\n");
    ASSERT_EQ(lines.size(), 12);
    EXPECT_TRUE(lines[3].startsWith("Arquivo em uso: Cadastro de Produtos "));
    const char* expected[] = {
        "Código          Nome do Produto                                      Preço  Inclusão      Desenhada",
        "--------------  ----------------------------------------  ----------------  ----------  -----------",
        "P1              PARAFUSO SEXTAVADO 1/4\"                             0,3500  01/03/2024           PC",
        "P2              PARAFUSO PHILIPS                                1.234,5000                       PC",
        "",
        "Total de Registros: 2",
    };
    for (int i = 0; i < 6; ++i) EXPECT_EQ(lines[5 + i], expected[i]);
}

TEST_F(QueryFormTest, TellsThatTheRecordIsGone) {
    user.inForm("TFRMZNCONSULTA", [&] {
        search("Nome", "FITA");
        Table otherStation(products.path());
        ASSERT_TRUE(otherStation.open() && otherStation.seek("P5") && otherStation.remove());
        user.answer("O REGISTRO CONSULTADO JÁ NÃO ESTÁ DISPONÍVEL NO SISTEMA.");
        user.press("BTNSAIDA");
    });
    CSEXECUTA(query);
}

TEST_F(QueryFormTest, DoesNotOpenOnAnEmptyTable) {
    company.create({"CONTAARE"});
    user.answer("NÃO EXISTEM REGISTROS DISPONÍVEIS PARA A CONSULTA SOLICITADA.");
    CSEXECUTA({.table = DMCONTAS.TBCONTAARE, .criteria = {}, .columns = {}});
    EXPECT_EQ(oARQCONS, nullptr);
}

}  // namespace
