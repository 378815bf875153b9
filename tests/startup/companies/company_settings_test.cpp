#include "startup/companies/company_settings.h"

#include <gtest/gtest.h>

#include <QScrollArea>
#include <QTabWidget>

#include "framework/state/state.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

class CompanySettings : public testing::Test {
  protected:
    void SetUp() override {
        installation.logIn("CHEFE");
        installation.add("CONTAMUN", {{"CIDADEMUN", "SAO PAULO"}, {"ESTADOMUN", "SP"}});
        installation.add("LIVROEST", {{"ESTADO", "SP"}, {"NOMEEST", "SÃO PAULO"}});
        installation.change("EMPREINS", {{"CODEMPINS", "01"},
                                         {"RAZAOSOC", "EMPRESA DE TESTE LTDA"},
                                         {"NOMEFANINS", "TESTE"},
                                         {"ENDEREINS", "RUA DAS FLORES"},
                                         {"NUMEROINS", "12"},
                                         {"BAIRROINS", "CENTRO"},
                                         {"CIDADEINS", "SAO PAULO"},
                                         {"ESTADOINS", "SP"},
                                         {"CEPINS", "01001-000"},
                                         {"CGCINS", "11222333000181"},
                                         {"TELEMPINS", "(11) 3333-4444"},
                                         {"NUMEROREG", "35123456789"},
                                         {"TIPOEMPICM", "M"},
                                         {"NOMETIT", "ANA LIMA"},
                                         {"QUALIFTIT1", "203"},
                                         {"NOMECONTAD", "RUI COSTA"},
                                         {"QUALIFCONT", "900"},
                                         {"TEMTIPEMP", "NSNN"},
                                         {"MODNFNEMP", "M55"},
                                         {"SERNFNEMP", "1"},
                                         {"NUMNFNEMP", 500},
                                         {"MODCONEMP", "M55"},
                                         {"SERCONEMP", "889"},
                                         {"LOCALBACK", "C:\\BACKUP\\EMP01"},
                                         {"DIASBACK", 15}});
    }
    static QString read(const char* column) {
        Table record(Installation::folder() + "EMPREINS.ADT");
        return record.open(OpenMode::Shared, IndexUse::Ignore) ? record.text(column) : "-";
    }
    void inForm(const std::function<void()>& work) {
        user.inForm("TFRMINSdaEMPRESA", work);
        INS_daEMPRESA();
    }
    Installation installation{{"EMPREINS", "CONTAMUN", "LIVROEST", "ZUNOPLOG"}};
    TestUser user;
};

TEST_F(CompanySettings, WhoMovesToAnotherStateIsToldToLookAtTheProductsRates) {
    installation.create({"ESTOQRED"});
    installation.add("CONTAMUN", {{"CIDADEMUN", "CURITIBA"}, {"ESTADOMUN", "PR"}});
    installation.add("LIVROEST", {{"ESTADO", "PR"}, {"ALIQICM", 12}});
    installation.add("ESTOQRED", {{"CLASFISRED", "01"}, {"ESTADORED", "SP"}, {"AICMPRORED", 7}});
    inForm([&] {
        user.showTab("Identificação");
        user.type("TXTCIDADEINS", "CURITIBA");
        user.type("TXTCEPINS", "80010000");
        user.showTab("Registro");
        user.type("TXTNUMEROREG", "41123456789");
        user.answer("DE QUEM VENDE DO ESTADO SP");
        user.press("BTNOK");
    });
    Table rates(Installation::folder() + "ESTOQRED.ADT");
    ASSERT_TRUE(rates.open(OpenMode::Shared, IndexUse::Ignore));
    EXPECT_EQ(rates.number("AICMPRORED"), 7) << "food, which is taxed less at home";
}

TEST_F(CompanySettings, WhoLeavesTheSimplesIsToldToLookAtTheCodesOfHisCfops) {
    installation.change("EMPREINS", {{"TIPOEMPSIM", "M"}});
    for (const char* regime : {"Pequena", "Não"}) {
        inForm([&] {
            user.showTab("Fiscal");
            user.choose("RADTIPOEMPSIM", regime);
            if (QString(regime) == "Não") user.answer("OS CFOPs CONTINUAM COM OS CSTs DO REGIME ANTERIOR");
            user.press("BTNOK");
        });
    }
    EXPECT_EQ(read("TIPOEMPSIM"), "N");
}

TEST_F(CompanySettings, EveryTabFitsTheScreen) {
    inForm([&] {
        QWidget* form = user.findWidget("BTNOK").window();
        EXPECT_LE(form->width(), 1350);
        EXPECT_LE(form->height(), 720);
        auto& tabs = *form->findChild<QTabWidget*>();
        for (int tab = 0; tab < tabs.count(); ++tab) {
            user.showTab(tabs.tabText(tab));
            const auto& page = dynamic_cast<QScrollArea&>(*tabs.widget(tab));
            EXPECT_EQ(page.viewport()->size(), page.widget()->size()) << tab;
            user.picture(QString("company_tab_%1").arg(tab));
        }
        user.press("BTNCANCELA");
    });
}

// Notes go out while somebody looks at the settings: their numbers must not come back.
TEST_F(CompanySettings, NumbersIssuedMeanwhileStay) {
    inForm([&] {
        installation.change("EMPREINS", {{"NUMNFNEMP", 503}, {"NUMLOTNFEI", 7}});
        user.showTab("Formulário");
        EXPECT_EQ(user.text("TXTNUMNFNEMP"), "501");
        user.showTab("Identificação");
        user.type("TXTNOMEFANINS", "NOVO NOME");
        user.showTab("Registro");
        user.type("TXTDATAREGIST", "31122024");
        user.press("BTNOK");
    });
    EXPECT_EQ(read("NOMEFANINS"), "NOVO NOME");
    EXPECT_EQ(read("DATAREGIST"), "31/12/2024");
    EXPECT_EQ(read("NUMNFNEMP"), "503");
    EXPECT_EQ(read("NUMLOTNFEI"), "7");
    EXPECT_EQ(read("CNPJESCRIT") + read("CEPECT"), "");

    inForm([&] {
        user.showTab("Formulário");
        user.type("TXTNUMNFNEMP", "601");
        user.press("BTNOK");
    });
    EXPECT_EQ(read("NUMNFNEMP"), "600");
    EXPECT_EQ(znGERAL.KNOMEdeFANTASIAdaEMPRESA, "NOVO NOME");
}

// As in companies that come from earlier versions. The whole suite takes them for these.
TEST_F(CompanySettings, ValuesThatWereNeverSetAreKeptAsWhatTheyStandFor) {
    inForm([&] {
        user.showTab("Formulário");
        EXPECT_EQ(user.text("TXTNUMLOCEMP"), "1") << "also of documents that it doesn't issue yet";
        user.press("BTNOK");
    });
    EXPECT_EQ(read("PERPRESUM") + read("TIPOEMPIPI") + read("TIPOEMPSIM") + read("TEMSUBTRI"), "TMMS");
    EXPECT_EQ(read("FLAG_EMP")[8], 'P') << "the DANFE lies across";
    EXPECT_EQ(read("NUMLOCEMP"), "0");
    installation.change("EMPREINS", {{"TIPOEMPICM", "N"}, {"TIPOEMPIPI", ""}, {"TIPOEMPSER", "1"}});
    inForm([&] { user.press("BTNOK"); });
    EXPECT_EQ(read("TIPOEMPIPI"), "N") << "who sells no goods has none";
}

TEST_F(CompanySettings, WhatIsNoLongerIssuedKeepsItsLastNumberAndAnOldSeriesHindersNothing) {
    installation.change("EMPREINS", {{"SERCONEMP", "900"}});
    inForm([&] {
        user.showTab("Formulário");
        user.press("CHKTEMMATEMP");
        user.type("TXTNUMNFNEMP", "0");
        user.press("BTNOK");
    });
    inForm([&] {
        user.showTab("Identificação");
        user.type("TXTNOMEFANINS", "NOVO NOME");
        user.press("BTNOK");
    });
    EXPECT_EQ(read("NUMNFNEMP") + " " + read("SERCONEMP") + " " + read("NOMEFANINS"), "500 900 NOVO NOME");
}

TEST_F(CompanySettings, AFarmerTypesHisCpfAndTheSeriesThatBelongToItAtOnce) {
    inForm([&] {
        user.showTab("Identificação");
        user.type("TXTCGCINS", "11222333023");
        user.showTab("Formulário");
        user.type("TXTSERNFNEMP", "920");
        user.type("TXTSERCONEMP", "921");
        user.type("TXTNUMCONEMP", "1");
        user.press("BTNOK");
    });
    EXPECT_EQ(read("SERCONEMP"), "921");
}

TEST_F(CompanySettings, EachFaultIsShownInItsField) {
    struct Case {
        const char *tab, *field, *wrong, *right, *message, *faulty;
    };
    inForm([&] {
        for (const auto& [tab, field, wrong, right, message, faulty] : std::initializer_list<Case>{
                 {"Geral", "TXTCODEMPINS", "ZZ", "01", "QUE É UTILIZADO COMO CURINGA", "TXTCODEMPINS"},
                 {"Geral", "TXTCODEANINS", "112345678901", "712345678901", "PRECISA COMEÇAR COM",
                  "TXTCODEANINS"},
                 {"Identificação", "TXTRAZAOSOC", "", "EMPRESA", "RAZÃO SOCIAL DA EMPRESA NÃO FOI INFORMADA",
                  "TXTRAZAOSOC"},
                 {"Registro", "TXTNUMEROREG", "33123456789", "35123456789", "NIRE esperado: 35tnnnnnnd",
                  "TXTNUMEROREG"},
                 {"Responsáveis", "TXTNOMETIT1", "", "ANA", "NOME DO TITULAR", "TXTNOMETIT1"},
                 {"E-mail", "TXTHOSTSMTP", "smtp.zuno.example", "", "E-MAIL DA EMPRESA (REMETENTE)",
                  "TXTEMAILEMPRESA"},
                 {"Formulário", "TXTSERCONEMP", "900", "2", "INTERVALO ENTRE 1 a 889", "TXTSERCONEMP"},
                 {"Formulário", "TXTMODNFNEMP", "", "M55", "NF. de Produto: MODELO DO DOCUMENTO FISCAL NÃO",
                  "TXTMODNFNEMP"},
                 {"Contador", "TXTCRCNUMSEQ", "XX2026000123", "SP2026000123", "NÃO É UMA SIGLA DE ESTADO",
                  "TXTCRCNUMSEQ"},
                 {"FTP", "TXTHOSTFTP", "ftp.zuno.example", "", "NÃO FOI INFORMADO A HOME PAGE",
                  "TXTHOMEPGFTP"}}) {
            user.showTab(tab);
            user.type(field, wrong);
            user.showTab("Geral");
            user.answer(message);
            user.press("BTNOK");
            const auto& tabs = *user.findWidget("BTNOK").window()->findChild<QTabWidget*>();
            EXPECT_EQ(tabs.tabText(tabs.currentIndex()).remove('&'), tab);
            EXPECT_EQ(user.focused(), faulty);
            user.type(field, right);
        }
        user.press("BTNOK");
    });
    EXPECT_EQ(read("CRCNUMSEQ"), "SP/2026/000123");
}

TEST_F(CompanySettings, MatoGrossoDoSulHasAnotherCodeAtItsCommercialBoard) {
    installation.add("CONTAMUN", {{"CIDADEMUN", "CAMPO GRANDE"}, {"ESTADOMUN", "MS"}});
    installation.add("LIVROEST", {{"ESTADO", "MS"}, {"NOMEEST", "MATO GROSSO DO SUL"}});
    installation.change("EMPREINS",
                        {{"CIDADEINS", "CAMPO GRANDE"}, {"ESTADOINS", "MS"}, {"CEPINS", "79002-000"}});
    inForm([&] {
        user.showTab("Registro");
        user.answer("NIRE esperado: 54tnnnnnnd");
        user.press("BTNOK");
        user.type("TXTNUMEROREG", "54212345678");
        user.press("BTNOK");
    });
    EXPECT_EQ(read("NUMEROREG"), "54212345678");
}

TEST_F(CompanySettings, ProductionIsConfirmedAndLogged) {
    inForm([&] {
        user.showTab("NF-eletrônica");
        user.choose("RADNFEmAMBIENTE", "Produção");
        user.answer("Confirma mudança para Ambiente de PRODUÇÃO da SEFAZ ?", "Não");
        user.press("BTNOK");
        user.answer("Confirma mudança para Ambiente de PRODUÇÃO da SEFAZ ?", "Sim");
        user.press("BTNOK");
    });
    EXPECT_EQ(znGERAL.KNFEmAMBIENTE, "P");
    EXPECT_EQ(installation.count("ZUNOPLOG"), 2);  // the entry and the change
    inForm([&] {
        user.showTab("NF-eletrônica");
        user.choose("RADNFEsAMBIENTE", "Homologação");
        user.answer("EMPRESA NÃO TEM NOTA FISCAL DE SERVIÇO");
        user.press("BTNOK");
        user.press("BTNCANCELA");
    });
}

}  // namespace
