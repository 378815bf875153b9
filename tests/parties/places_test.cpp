#include <gtest/gtest.h>

#include "framework/state/ini.h"
#include "parties/addresses/address_form.h"
#include "parties/places/countries.h"
#include "parties/places/free_trade_zones.h"
#include "parties/places/municipalities.h"
#include "parties/places/municipalities_check_up.h"
#include "parties/places/postal_codes.h"
#include "platform/net/test_server.h"
#include "support/installation.h"
#include "support/listings.h"
#include "support/ui/test_user.h"

namespace {

TEST(PostalCodes, BelongToTheRegionOfTheirState) {
    const struct {
        const char *cep, *state, *fault;
        TtpinfOBRIG mandatory = tpinfOBRIGATORIO;
    } cases[] = {
        {"05425-070", "SP", ""},
        {"05425070", "SP", ""},
        {"05425-070", "", ""},
        {"69900-000", "AC", ""},
        {"05425-070", "RJ",
         "Estado correto: SP\r\nPara o Estado de RJ a região correta é: 2 - Cep deverá ser: 2xxxx-xxx"},
        {"99999-999", "EX", ""},
        {"00000-000", "EX", ""},
        {"00000-000", "SP", "NAO PODE SER TOTALMENTE ZERADO. INFORMADO: 00000"},
        {"12345-678", "EX", "DEVERÁ SER \"99999\". INFORMADO: 12345"},
        {"12345-   ", "SP", "SEM O SUFIXO CORRESPONDENTE"},
        {"123  -678", "SP", "PRECISA CONTER 5 DÍGITOS. INFORMADO: 123"},
        {"     -   ", "SP", "CEP NÃO FOI INFORMADO."},
        {"     -   ", "SP", "", tpinfOPCIONAL},
    };
    for (const auto& [cep, state, fault, mandatory] : cases) {
        SCOPED_TRACE(std::string(cep) + "/" + state);
        EXPECT_EQ(VALIDA_CEP(cep, state, mandatory), QString(fault).isEmpty());
        EXPECT_TRUE(KMENS_GERAL.contains(fault)) << KMENS_GERAL.toStdString();
    }
}

TEST(Municipalities, HaveIbgeCodesOfTheirStateWithCheckDigit) {
    const struct {
        const char *code, *state, *fault;
        TtpinfOBRIG mandatory = tpinfOBRIGATORIO;
    } cases[] = {
        {"3550308", "SP", ""},
        {"3550308", "", ""},
        {"3550307", "SP",
         "DÍGITO DE CONTROLE DO CÓDIGO DO IBGE ESTÁ INCORRETO - INFORMADO: 7 - CALCULADO: 8: 3550307"},
        {"2201919", "PI", ""},  // one of the nine without a right digit
        {"3304557", "SP",
         "CÓDIGO DO IBGE ESTÁ INCORRETO. PRECISA COMEÇAR COM 35 PARA O ESTADO DE SP: 3304557"},
        {"35503", "SP", "CÓDIGO DO IBGE ESTÁ INCORRETO. PRECISA CONTER 7 (SETE) DÍGITOS: 35503"},
        {"9999999", "EX", ""},
        {"3550308", "EX", "CÓDIGO DO IBGE PARA CIDADE DO EXTERIOR DEVERÁ SER IGUAL A \"9999999\": 3550308"},
        {"", "SP", "", tpinfOPCIONAL},
    };
    for (const auto& [code, state, fault, mandatory] : cases) {
        SCOPED_TRACE(std::string(code) + "/" + state);
        KMENS_GERAL.clear();
        EXPECT_EQ(VALIDA_CODIGOdoIBGE(code, state, mandatory), QString(fault).isEmpty());
        EXPECT_EQ(KMENS_GERAL, fault);
    }
}

TEST(Municipalities, DeliveredOnesHaveCodesThatFit) {
    QFile delivered(":/resources/tables/CONTAMUN.txt");
    ASSERT_TRUE(delivered.open(QIODevice::ReadOnly));
    int count = 0;
    for (const QString& line : QString::fromUtf8(delivered.readAll()).split('\n')) {
        const QStringList columns = line.split('|');
        if (columns.size() < 4 || columns[0] == "CIDADEMUN") continue;
        EXPECT_TRUE(VALIDA_CODIGOdoIBGE(columns[3], columns[1], tpinfOBRIGATORIO))
            << KMENS_GERAL.toStdString();
        ++count;
    }
    EXPECT_EQ(count, 5571);
}

TEST(Places, CountriesAndFreeTradeZones) {
    EXPECT_EQ(TRPAISES("1058"), "Brasil");
    EXPECT_EQ(TRPAISES("1961"), "Costa Rica");
    EXPECT_EQ(TRPAISES("9"), "");
    EXPECT_EQ(TRPAISES("Costa Rica", 1, 2) + TRPAISES("Atlântida", 1, 2), "1961");
    EXPECT_FALSE(PAIS_DBSEEK("9", msgSEM_MENSAGEM, tpinfOPCIONAL));
    ASSERT_TRUE(VERIFICAseMUNICIPIOdeZONA_FRANCA("Manaus", "AM"));
    EXPECT_EQ(VERIFICAseMUNICIPIOdeZONA_FRANCA("Manaus", "AM")->giaCode, u"00255");
    EXPECT_FALSE(VERIFICAseMUNICIPIOdeZONA_FRANCA("MANAUS", "RR"));
}

// A register with an address.
extern const Register MAKERS;
struct Maker : RegisterRecord {
    Maker() : RegisterRecord(MAKERS) {}
    QString& campCODFAB = text("CODFAB");
    QString& campCEP = text("CEP");
    QString& campENDERECO = text("ENDERECO");
    QString& campCIDADE = text("CIDADE");
    QString& campESTADO = code("ESTADO", LIVROEST);
};
struct MakerForm : AddressForm {
    MakerForm(Maker& maker, TfmINCALT mode) : AddressForm(maker, mode) {
        MaskedEdit& cep = masked(maker.campCEP, "99999-999;1; ");
        LineEdit &street = field(maker.campENDERECO), &city = field(maker.campCIDADE);
        LineEdit& state = field(maker.campESTADO);
        body().row("Código", field(maker.campCODFAB), "Cep", cep);
        body().row("Endereço", street);
        body().row("Município", city, "Estado", state);
        completeAddress(cep, {.street = &street, .city = &city, .state = &state});
    }
};
const Register MAKERS{.table = DMESTOQUE.TBESTOQfab,
                      .nameColumn = "NOMEFAB",
                      .notInformed = "",
                      .notFound = "",
                      .alreadyExists = "",
                      .form = openRegisterForm<Maker, MakerForm>,
                      .relatedTables = {&DMCONTAS.TBCONTAMUN}};

class PlacesTest : public testing::Test {
  protected:
    PlacesTest() {
        for (const char* state : {"SP", "MG", "EX", "XX"})
            company.add("LIVROEST", {{"ESTADO", state}, {"NOMEEST", QString("ESTADO ") + state}});
        addMunicipality("SÃO PAULO", "SP", "SPAUL", "3550308");
        addMunicipality("BONFIM", "SP", "BONFI", "");
        addMunicipality("BONFIM", "MG", "BONFI", "3108107");
        company.change("EMPREINS", {{"CIDADEINS", "SÃO PAULO"}, {"ESTADOINS", "SP"}});
    }
    void addMunicipality(const char* name, const char* state, const char* ownCode, const char* ibge) {
        company.add(
            "CONTAMUN",
            {{"CIDADEMUN", name}, {"ESTADOMUN", state}, {"CODZUNOMUN", ownCode}, {"CODIBGEMUN", ibge}});
    }
    // The user sends the next report to the screen.
    void seesOnScreen(const char* picture) {
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
        user.inForm("preview", [&, picture] {
            user.picture(picture);
            user.key(Qt::Key_Escape);
        });
    }
    // Where the postal-code service answers; port 1: nowhere.
    static void useService(int port) {
        ASSERT_TRUE(TiniTRATA(iniZUNOINST)
                        .GRAVACAO_INI("CEP", "ENDERECO", QString("http://127.0.0.1:%1/").arg(port)));
    }
    static void answer(const TestServer& server, const QString& cep, const QString& answer) {
        QFile file(server.folder() + "/?cep=" + cep + "&formato=xml&chave=Wq7RbLm2XpVt9KcHs4NdYf8GjZa3Qe.");
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(("<webservicecep><retorno>" + answer + "</retorno></webservicecep>").toUtf8());
    }

    Installation company{
        {"CONTAMUN", "LIVROEST", "EMPREINS", "CONTACLI", "CONTAFOR", "CONTAEND", "ZUNOPLOG"}};
    TestUser user;
};

const char* const saoPaulo =
    "<resultado>1</resultado><uf>SP</uf><cidade>São Paulo</cidade><bairro>Pinheiros</bairro>"
    "<tipo_logradouro>Avenida</tipo_logradouro><logradouro>Brigadeiro Faria Lima - de 1 a 99</logradouro>"
    "<ibge_municipio_verificador>3550308</ibge_municipio_verificador>";

TEST_F(PlacesTest, PostalCodeFillsAnEmptyAddressAndNothingElse) {
    const TestServer server("http");
    useService(server.port());
    answer(server, "01452-000", saoPaulo);
    answer(server, "01452-001", "<resultado>-1</resultado><resultado_txt>cep não encontrado</resultado_txt>");
    LineEdit street, district, city, state;
    const AddressFields fields{&street, &district, &city, &state};
    const auto address = [&] {
        return street.text() + "|" + district.text() + "|" + city.text() + "|" + state.text();
    };

    user.answer("cep não encontrado");
    EXPECT_TRUE(VALIDA_PESQUISA_CEP("01452-001", fields));
    EXPECT_EQ(address(), "|||");
    useService(1);
    user.answer("Sem conexão");
    EXPECT_TRUE(VALIDA_PESQUISA_CEP("01452-000", fields));
    EXPECT_TRUE(VALIDA_PESQUISA_CEP("01452-000", fields));  // has been told already
    EXPECT_EQ(address(), "|||");

    useService(server.port());
    EXPECT_TRUE(VALIDA_PESQUISA_CEP("01452-000", fields));
    EXPECT_EQ(address(), "AV. BRIGADEIRO FARIA LIMA|PINHEIROS|SÃO PAULO|SP");
    answer(server, "35495-000",
           "<resultado>1</resultado><uf>MG</uf><cidade>Bonfim</cidade><logradouro>Rua da Mata</logradouro>");
    EXPECT_TRUE(VALIDA_PESQUISA_CEP("35495-000", fields));
    EXPECT_EQ(address(), "RUA DA MATA||BONFIM|MG");
    answer(server, "13800-000", "<resultado>1</resultado><uf>SP</uf><cidade>Mogi Mirim</cidade>");
    answer(server, "13840-000", "<resultado>1</resultado><uf>SP</uf><cidade>Mogi Guaçu</cidade>");
    EXPECT_TRUE(VALIDA_PESQUISA_CEP("13800-000", fields));
    street.setText("RUA B");
    EXPECT_TRUE(VALIDA_PESQUISA_CEP("13840-000", fields));
    EXPECT_EQ(address(), "RUA B||MOGI GUAÇU|SP");
    street.clear();
    EXPECT_TRUE(VALIDA_PESQUISA_CEP("01452-000", fields));
    street.setText("RUA A");
    EXPECT_TRUE(VALIDA_PESQUISA_CEP("01452-001", fields));
    EXPECT_EQ(address(), "RUA A|PINHEIROS|SÃO PAULO|SP");

    LineEdit narrow(8), town(25);
    answer(
        server, "13450-000",
        "<resultado>1</resultado><cidade>Santa Bárbara d’Oeste</cidade><logradouro>Rua da Mata</logradouro>");
    user.answer("FICOU DE FORA:\nATA");
    EXPECT_TRUE(VALIDA_PESQUISA_CEP("13450-000", {.street = &narrow, .city = &town}));
    QApplication::processEvents();
    EXPECT_EQ(narrow.text() + "|" + town.text(), "RUA DA M|SANTA BÁRBARA D'OESTE");
}

TEST_F(PlacesTest, MunicipalityTellsItsStateButKeepsTheOneThatIsTyped) {
    company.open();
    LineEdit city, state;
    const struct {
        const char *city, *state, *completed;
    } typed[] = {{"BONFIM", "MG", "BONFIM/MG"},
                 {"BONFIM", "SP", "BONFIM/SP"},
                 {"bonfim", "SP", "BONFIM/SP"},
                 {"sao paulo", "", "SÃO PAULO/SP"},
                 {"SÃO PAULO", "MG", "SÃO PAULO/SP"}};
    for (const auto& place : typed) {
        city.setText(place.city);
        state.setText(place.state);
        EXPECT_TRUE(TES_QUALESTADO(city, state));
        EXPECT_EQ(city.text() + "/" + state.text(), place.completed);
    }
    city.setText("LUGAR");
    user.answer("NÃO LOCALIZADO O MUNICÍPIO INFORMADO NA TABELA DE MUNICÍPIOS: LUGAR/SP");
    EXPECT_FALSE(TES_QUALESTADO(city, state));
}

TEST_F(PlacesTest, AddressOfARecordIsCompletedFromTheLists) {
    company.create({"ESTOQFAB"});
    company.open();
    user.inForm("MakerForm", [&] {
        user.type("TXTCODFAB", "F1");
        user.type("TXTCIDADE", "SAO P");
        user.inForm("TFRMZNMANUT", [&] { user.press("BTNESCOLHA"); });
        user.key(Qt::Key_F8);
        EXPECT_EQ(user.text("TXTCIDADE") + user.text("TXTESTADO"), "SÃO PAULOSP");
        user.type("TXTCIDADE", "BONFIM");
        user.type("TXTESTADO", "SP");
        user.focus("TXTCIDADE");
        user.inForm("TFRMZNMANUT", [&] { user.press("BTNESCOLHA"); });
        user.key(Qt::Key_F8);
        EXPECT_EQ(user.text("TXTCIDADE") + user.text("TXTESTADO"), "BONFIMMG");
        user.type("TXTCEP", "01452000");
        user.answer("Cep deverá ser: 3xxxx-xxx");
        user.focus("TXTENDERECO");
        EXPECT_EQ(user.focused(), "TXTENDERECO");  // warned, and free to go on to the municipality
        user.type("TXTCEP", "32000000");
        user.press("BTNOK");
    });
    MAKERS.INCALT(fmINCLUSAO);
    ASSERT_TRUE(MAKERS.seek({"F1"}));
    EXPECT_EQ(MAKERS.table.text("CEP") + MAKERS.table.text("ESTADO"), "32000-000MG");
}

TEST_F(PlacesTest, OwnCodesAreMadeFromTheName) {
    company.open();
    const QTime time(10, 42, 37);
    EXPECT_EQ(GERACAO_CODIGO_ZUNO("SÃO PAULO", time), "PAUL7");
    EXPECT_EQ(GERACAO_CODIGO_ZUNO("Santo André", time), "STAND");
    EXPECT_EQ(GERACAO_CODIGO_ZUNO("X", time), "X");
    EXPECT_EQ(LOCALIZA_CODIGOdoIBGE("BONFIM", "SP"), "0000000");
    EXPECT_EQ(PESQUISA_CODIGO_ZUNOnaTABELA("3550308"), "SPAUL");
    EXPECT_EQ(LOCALIZA_CODIGOdoPAIS("BONFIM", "SP"), "1058");
    EXPECT_EQ(LOCALIZA_CODIGOdoPAIS("ATLANTIDA", "EX"), "");
    EXPECT_TRUE(MUNICIPIO_PRESTACAO_SERVICO_IS_SAO_PAULO("SPAUL"));
    EXPECT_TRUE(VALIDA_IBGEdoMUNICIPIOdaEMPRESA());
}

TEST_F(PlacesTest, NewMunicipalityGetsItsCodeFromAnyPostalCode) {
    const TestServer server("http");
    useService(server.port());
    answer(server, "11010-000",
           "<resultado>1</resultado><uf>SP</uf><cidade>Santos</cidade>"
           "<ibge_municipio_verificador>3548500</ibge_municipio_verificador>");
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTAMUNINCALT", [&] {
            user.type("TXTCEPdePESQUISA", "11010000");
            user.focus("TXTESTADOMUN");
            EXPECT_EQ(user.text("TXTCIDADEMUN") + user.text("TXTESTADOMUN") + user.text("TXTCODIBGEMUN"),
                      "SANTOSSP3548500");
            user.type("TXTCIDADEMUN", "SANTOS");
            user.type("TXTCODZUNOMUN", "SPAUL");
            user.answer("Município que já tem o código informado: SÃO PAULO");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTCODZUNOMUN");
            user.type("TXTCODZUNOMUN", "SANTO");
            user.type("TXTCODPAISMUN", "0230");
            user.answer("CÓDIGO DO PAÍS DEVERÁ SER 1058 DE \"BRASIL\".");
            user.picture("municipality");
            user.press("BTNOK");
            user.type("TXTCODPAISMUN", "1058");
            user.press("CHKRETISSMUN");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.inForm("TFRMZNCONSULTA", [&] {
            user.inForm("TFRMCONTAMUNINCALT", [&] {
                user.picture("municipality_shown");
                user.press("BTNSAIDA");
            });
            user.press("BTNABRECONSULTA");
            user.press("BTNSAIDA");
        });
        user.press("BTNCONSULTA");
        user.press("BTNSAIDA");
    });
    CONTAMUN.MANUT();
    company.open();
    ASSERT_TRUE(CONTAMUN.seek({"SANTOS", "SP"}));
    EXPECT_EQ(CONTAMUN.table.text("RETISSMUN"), "S");
    EXPECT_EQ(CONTAMUN.table.text("CODIBGEMUN"), "3548500");
}

TEST_F(PlacesTest, PlacesInUseStay) {
    company.add("CONTACLI", {{"CODIGOCLI", "C1"}, {"CIDADECLI", "BONFIM"}, {"ESTADOCLI", "MG"}});
    addMunicipality("VACARIA", "SP", "VACAR", "");
    company.create({"CONTASER"});
    company.add("CONTASER", {{"CODCLICON", "C2"}, {"MUNPRESER", "VACAR"}});
    company.open({"CONTASER"});
    user.inForm("TFRMZNMANUT", [&] {
        user.type("TXTCHAVEPESQ", "VACARIA");
        user.answer("Cliente: C2");
        user.press("BTNEXCLUI");
        user.type("TXTCHAVEPESQ", "SÃO");
        user.answer("A PRÓPRIA EMPRESA ESTÁ CADASTRADA");
        user.press("BTNEXCLUI");
        user.type("TXTCHAVEPESQ", "BONFIM");
        user.answer("Cliente: C1");
        user.press("BTNEXCLUI");
        user.focus("DBGGRIDINICIAL");
        user.key(Qt::Key_Down);
        user.answer("Confirma EXCLUSÃO do Município ?", "Sim");
        user.press("BTNEXCLUI");
        user.press("BTNSAIDA");
    });
    CONTAMUN.MANUT();
    EXPECT_EQ(Installation::count("CONTAMUN"), 3);

    user.inForm("TFRMZNMANUT", [&] {
        user.type("TXTCHAVEPESQ", "SP");
        user.answer("REGISTRO SELECIONADO É UM ESTADO VÁLIDO.");
        user.press("BTNEXCLUI");
        user.type("TXTCHAVEPESQ", "XX");
        user.answer("Confirma EXCLUSÃO do Registro selecionado ?", "Sim");
        user.press("BTNEXCLUI");
        user.inForm("TFRMLIVROESTINCALT", [&] {
            user.type("TXTESTADOEST", "ZZ");
            user.answer("SIGLA DO ESTADO INFORMADA NAO É VÁLIDA.");
            user.focus("TXTNOMEEST");
            user.type("TXTESTADOEST", "RJ");
            user.type("TXTNOMEEST", "RIO DE JANEIRO");
            user.type("TXTALIQICMEST", "18,5");
            user.picture("state");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.inForm("TFRMLIVROESTINCALT", [&] {
            EXPECT_EQ(user.text("TXTALIQICMEST"), "18,50");
            user.press("BTNCANCELA");
        });
        user.press("BTNALTERA");
        user.press("BTNSAIDA");
    });
    LIVROEST.MANUT();
}

TEST_F(PlacesTest, AnOwnCodeStaysWhatRatesAreFoundBy) {
    company.create({"LIVROSER"});
    company.add("LIVROSER", {{"CODSERSMU", "0719"}, {"CODMUNSMU", "SPAUL"}});
    company.open();
    const auto renames = [](const char* city, const char* state, const char* ownCode) {
        TmanCONTAMUN municipality;
        EXPECT_TRUE(CONTAMUN.seek({city, state}));
        municipality.PREPVAR(fmALTERACAO);
        municipality.campCODZUNOMUN = ownCode;
        return municipality.MANUT_KMENS(fmALTERACAO, msgSEM_MENSAGEM);
    };
    EXPECT_FALSE(renames("SÃO PAULO", "SP", "SAMPA"));
    EXPECT_TRUE(renames("BONFIM", "MG", "BONFI")) << "which its namesake has had all along";
    EXPECT_TRUE(renames("BONFIM", "MG", "BONMG"));
    EXPECT_FALSE(renames("BONFIM", "MG", "BONFI"));
}

TEST_F(PlacesTest, Listings) {
    company.add("CONTAMUN", {{"CIDADEMUN", "MANAUS"},
                             {"ESTADOMUN", "AM"},
                             {"CODIBGEMUN", "1302603"},
                             {"FLAG_MUN", "0255"},
                             {"RETISSMUN", "S"},
                             {"CODPAISMUN", "1058"},
                             {"CODZUNOMUN", "MANAU"}});
    EXPECT_EQ(printed(
                  user, [] { LIVROEST.LISTA(); }, "states_listing")
                  .filter("Total de Estados")
                  .size(),
              1);
    const QStringList lines = printed(
        user, [] { CONTAMUN.LISTA(); }, "municipalities_listing");
    EXPECT_EQ(lines.filter("MANAUS").filter(" AM ").filter("1302603").size(), 1);
}

TEST_F(PlacesTest, ThePostalCodeTellsNamesakesApartAndLetsPeopleMove) {
    for (const char* state : {"PB", "PE", "SP"})
        company.add("CONTAMUN", {{"CIDADEMUN", "VILA NOVA"}, {"ESTADOMUN", state}});
    const OpenTables opened(CONTAMUN.table);
    QLineEdit city("vila nova"), state("PB");
    user.answer("NÃO PERTENCE AO ESTADO");
    EXPECT_TRUE(VALIDA_PESQUISA_CEP("09010-000", {.city = &city, .state = &state}));
    EXPECT_TRUE(TES_QUALESTADO(city, state, "09010-000"));
    EXPECT_EQ(state.text(), "SP");
    user.answer("mais de um município", "PE");
    EXPECT_TRUE(TES_QUALESTADO(city, state, "55000-000"));
    EXPECT_EQ(state.text(), "PE");
}

TEST_F(PlacesTest, WithoutAServiceNoPostalCodeIsLookedUp) {
    user.answer("INFORME O ENDEREÇO DO SERVIÇO EM ZUNOINST.INI");
    TckpCONTAMUN().CONSISTE_CONTAMUN();
    company.open();
    user.inForm("TFRMCONTAMUNINCALT", [&] {
        EXPECT_FALSE(user.find<QWidget>("TXTCEPdePESQUISA").isEnabled());
        user.press("BTNCANCELA");
    });
    CONTAMUN.INCALT(fmALTERACAO);
}

TEST_F(PlacesTest, CheckUpFindsMissingCodes) {
    const TestServer server("http");
    useService(server.port());
    answer(server, "13000-000",
           "<resultado>1</resultado><uf>SP</uf><cidade>Bonfim</cidade>"
           "<ibge_municipio_verificador>3507605</ibge_municipio_verificador>");
    company.add("CONTAFOR",
                {{"CODIGOFOR", "F"}, {"CIDADEFOR", "BONFIM"}, {"ESTADOFOR", "SP"}, {"CEPFOR", "13000-000"}});
    addMunicipality("LUGAR NENHUM", "SP", "LUGAR", "");
    seesOnScreen("check_up");
    TckpCONTAMUN checkUp;
    checkUp.CONSISTE_CONTAMUN();
    company.open();
    EXPECT_EQ(LOCALIZA_CODIGOdoIBGE("BONFIM", "SP"), "3507605");
}

}  // namespace
