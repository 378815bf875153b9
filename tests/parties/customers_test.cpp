#include "parties/customers.h"

#include <gtest/gtest.h>

#include "framework/state/hooks.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/input_controls.h"
#include "parties/customer_prices.h"
#include "platform/files/file_operations.h"
#include "platform/net/test_server.h"
#include "platform/tables/table_files.h"
#include "platform/ui/form.h"
#include "platform/ui/table_grid.h"
#include "support/accounting.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

class CustomersTest : public testing::Test {
  protected:
    CustomersTest() {
        company.add("LIVROEST", {{"ESTADO", "SP"}, {"NOMEEST", "SÃO PAULO"}});
        company.add("LIVROEST", {{"ESTADO", "AM"}, {"NOMEEST", "AMAZONAS"}});
        company.add("CONTAMUN", {{"CIDADEMUN", "SÃO PAULO"}, {"ESTADOMUN", "SP"}, {"CODZUNOMUN", "SPAUL"}});
        company.add("CONTAMUN", {{"CIDADEMUN", "MANAUS"}, {"ESTADOMUN", "AM"}, {"CODZUNOMUN", "MANAU"}});
        company.add("FATURTCP", {{"CODIGOTCP", "030"}, {"NOMETCP", "30 DIAS"}});
        company.add("ESTOQMAT", {{"CODIGOMAT", "PARAFUSO"}, {"NOMEMAT", "PARAFUSO SEXTAVADO"}});
        addCustomer("C1", "PADARIA ESTRELA", "11222333000181");
        addCustomer("C2", "MERCADO SOL", "11444777000161");
    }
    static void addCustomer(const char* code, const char* name, const char* cnpj) {
        Installation::add("CONTACLI", {{"CODIGOCLI", code},
                                       {"RAZSOCCLI", name},
                                       {"SITUATICLI", "A"},
                                       {"CGCCLI", cnpj},
                                       {"INSCRCLI", "ISENTO"},
                                       {"ENDERECLI", "RUA DAS FLORES"},
                                       {"NUMENDCLI", "12"},
                                       {"BAIRROCLI", "CENTRO"},
                                       {"CIDADECLI", "SÃO PAULO"},
                                       {"ESTADOCLI", "SP"},
                                       {"CEPCLI", "01452-000"}});
    }
    static QString customer(const char* code, const char* column) {
        const OpenTables opened(CONTACLI.table);
        return CONTACLI.seek({code}) ? CONTACLI.table.text(column) : QString("missing");
    }

    Installation company{{"CONTACLI", "CONTAFOR", "CONTAEND", "CONTAAFI", "CONTAMUN", "LIVROEST", "CONTAARE",
                          "CONTAADM", "CONTACCC", "CONTATCC", "CONTATCO", "CONTAPRJ", "CONTABAN", "CONTATPR",
                          "CONTACON", "CONTASER", "CONTADSC", "FATURTCP", "FATURVEN", "ESTOQMAT", "ESTOQCRE",
                          "LIVROFIS", "CONTACOM", "CONTAHCO", "CONTASUS", "CONTAACO", "CONTARFI", "CONTATOT",
                          "FATURPED", "FATURHPE", "FATURCTV", "ZUNOPLOG"}};
    TestUser user;
};

TEST_F(CustomersTest, EveryTabCanBeRead) {
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTACLIINCALT", [&] {
            for (const char* tab : {"Geral", "Recebimento", "Faturamento", "Parâmetros", "Padrões",
                                    "Contábil", "Observações", "Outras"}) {
                user.showTab(tab);
                user.picture(QString("customer_") + tab);
            }
            user.press("BTNCANCELA");
        });
        user.press("BTNALTERA");
        user.inForm("TFRMZNCONSULTA", [&] {
            user.inForm("TFRMCONTACLIINCALT", [&] {
                user.picture("customer_shown");
                user.showTab("Saldo Atual");
                user.picture("customer_shown_balance");
                user.press("BTNSAIDA");
            });
            user.press("BTNABRECONSULTA");
            user.press("BTNSAIDA");
        });
        user.press("BTNCONSULTA");
        user.press("BTNSAIDA");
    });
    CONTACLI.MANUT();
}

TEST_F(CustomersTest, NewOneIsCheckedTabByTabAndNothingTypedIsLost) {
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTACLIINCALT", [&] {
            user.type("TXTCODIGOCLI", "C1");
            user.answer("NOVO CÓDIGO JÁ EXISTENTE NO CADASTRO DE CLIENTES.");
            user.focus("TXTRAZSOCCLI");
            user.type("TXTCODIGOCLI", "D'AVILA");
            user.type("TXTRAZSOCCLI", "JOSÉ D'ÁVILA");
            user.type("TXTCIDADECLI", "SÃO PAULO");
            user.type("TXTENDERECLI", "RUA A");
            EXPECT_EQ(user.text("TXTESTADOCLI"), "SP");
            user.type("TXTNUMENDCLI", "S/N");
            user.type("TXTCGCCLI", "52998224725");
            user.type("TXTINSCRCLI", "ISENTO");
            user.showTab("Recebimento");
            user.choose("RADOPCDEBCLI", "Débito Autorizado");

            user.answer("BAIRRO DO ENDEREÇO PRINCIPAL NÃO FOI INFORMADO.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTBAIRROCLI");
            user.type("TXTBAIRROCLI", "CENTRO");
            user.answer("CEP NÃO FOI INFORMADO.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTCEPCLI");
            user.type("TXTCEPCLI", "01452000");
            user.answer("CÓDIGO DO BANCO NÃO FOI INFORMADO. OBRIGATÓRIO PARA DÉBITO AUTOMÁTICO.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTBANRECCLI");
            user.type("TXTBANRECCLI", "237");
            user.type("TXTAGERECCLI", "1234-5");
            user.type("TXTCCCRECCLI", "123456");
            user.answer("CONTA CORRENTE PARA DÉBITO AUTOMÁTICO SEM O DÍGITO DE CONTROLE.");
            user.press("BTNOK");
            user.type("TXTCCCRECCLI", "12345-6");
            user.answer("DÉBITO AUTORIZADO SEM A RESPECTIVA DATA");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTDATOPCDEB");
            user.type("TXTDATOPCDEB", "05/03/2026");
            user.showTab("Padrões");
            user.type("TXTCODTCPCLI", "099");
            user.answer("CONDIÇÃO DE PAGAMENTO INEXISTENTE NA TABELA DE CONDIÇÕES DE PAGAMENTOS: 099");
            user.focus("TXTCODVENCLI");
            EXPECT_EQ(user.focused(), "TXTCODTCPCLI");
            user.inForm("TFRMZNMANUT", [&] { user.press("BTNESCOLHA"); });
            user.key(Qt::Key_F8);
            EXPECT_EQ(user.text("LBLCODTCPCLI"), "30 DIAS");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.press("BTNSAIDA");
    });
    CONTACLI.MANUT();
    EXPECT_EQ(customer("D'AVILA", "RAZSOCCLI"), "JOSÉ D'ÁVILA");
    EXPECT_EQ(customer("D'AVILA", "CEPCLI"), "01452-000");
    EXPECT_EQ(customer("D'AVILA", "CODTCPCLI"), "030");
    EXPECT_EQ(CONTACLI.table.isOpen(), false);
    company.open({"CONTACLI"});
    ASSERT_TRUE(CONTACLI.seek({"D'AVILA"}));
    EXPECT_EQ(ABREFLAG(flg16CONTICMCLI), "N");  // a person is no taxpayer
    EXPECT_EQ(ABREFLAG(flg26ORIGEMCLI), "D");
    EXPECT_EQ(ABREFLAG(flg18DESTMERCLI), "D");
}

// A form with a field for the customer's code, as orders have it.
struct TFRMPEDIDO : Form {
    TFRMPEDIDO() {
        body().row("Cliente", TXTCODCLIPED, "Observação", TXTOBSPED);
        CONTACLI.offerIn(*this, TXTCODCLIPED);
    }
    CONTROL(LineEdit, TXTCODCLIPED, 10);
    CONTROL(LineEdit, TXTOBSPED, 10);
};

TEST_F(CustomersTest, NobodyHasToThinkOfCapitals) {
    addCustomer("velho", "CODIGO ANTIGO", "11444777000161");
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTACLIINCALT", [&] {
            for (const char* code : {"VELHO", "velho", "c1"}) {
                user.type("TXTCODIGOCLI", code);
                user.answer("NOVO CÓDIGO JÁ EXISTENTE NO CADASTRO DE CLIENTES.");
                user.focus("TXTRAZSOCCLI");
            }
            for (const auto& [field, text] : {std::pair{"CODIGO", "padaria"},
                                              {"RAZSOC", "Padaria"},
                                              {"CIDADE", "SÃO PAULO"},
                                              {"ENDERE", "RUA A"},
                                              {"NUMEND", "1"},
                                              {"BAIRRO", "CENTRO"},
                                              {"CEP", "01452000"},
                                              {"CGC", "isento"},
                                              {"INSCR", "isento"}})
                user.type(QString("TXT%1CLI").arg(field), text);
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.press("BTNSAIDA");
    });
    CONTACLI.MANUT();
    EXPECT_EQ(customer("PADARIA", "CGCCLI") + customer("PADARIA", "INSCRCLI"), "ISENTOISENTO");

    company.open();
    user.inForm("TFRMPEDIDO", [&] {
        for (const auto& [typed, stored] : {std::pair{"VELHO", "velho"}, {"padaria", "PADARIA"}}) {
            user.type("TXTCODCLIPED", typed);
            user.focus("TXTOBSPED");
            EXPECT_EQ(user.text("TXTCODCLIPED"), stored);
        }
        user.press("BTNCANCELA");
    });
    TFRMPEDIDO().exec();
}

TEST_F(CustomersTest, WhoHasNoRegistrationIsNoTaxpayerUnlessTheUserSaysSo) {
    const auto add = [&](const char* code, const char* registration, bool presses,
                         const char* document = "60746948000112") {
        user.inForm("TFRMZNMANUT", [&] {
            user.inForm("TFRMCONTACLIINCALT", [&] {
                for (const auto& [control, text] : {std::pair{"TXTCODIGOCLI", code},
                                                    {"TXTRAZSOCCLI", "IGREJA"},
                                                    {"TXTCIDADECLI", "SÃO PAULO"},
                                                    {"TXTENDERECLI", "RUA A"},
                                                    {"TXTNUMENDCLI", "1"},
                                                    {"TXTBAIRROCLI", "CENTRO"},
                                                    {"TXTCEPCLI", "01452000"},
                                                    {"TXTCGCCLI", document},
                                                    {"TXTINSCRCLI", registration}})
                    user.type(control, text);
                user.showTab("Parâmetros");
                if (presses) user.press("CHKCONTICMCLI");
                user.press("BTNOK");
            });
            user.press("BTNNOVO");
            user.press("BTNSAIDA");
        });
        CONTACLI.MANUT();
        company.open({"CONTACLI"});
        EXPECT_TRUE(CONTACLI.seek({code}));
        const QString flag = ABREFLAG(flg16CONTICMCLI);
        CONTACLI.table.close();
        return flag;
    };
    EXPECT_EQ(add("N1", "ISENTO", false), "N");
    EXPECT_EQ(add("N2", "ISENTO", true), "S");
    EXPECT_EQ(add("N3", "110042490114", false), "S");
    // Of the persons only those who are registered for it, as farmers are.
    EXPECT_EQ(add("N4", "110042490114", false, "52998224725"), "S");
    EXPECT_EQ(add("N5", "ISENTO", true, "52998224725"), "N");
}

TEST_F(CustomersTest, FirstFaultInTheOrderOfTheTabsIsTold) {
    company.open();
    znGERAL.KISVALICNPJCLI = true;
    TmanCONTACLI c;
    c.PREPVAR(fmINCLUSAO);
    c.END_CELULAR = c.CCM = c.CRC = c.campBANRECCLI = c.campTOKCARCCLI = c.campCODADMCLI = "1";
    c.END_CGCCPF = c.END_EMAILdoCONTATO = c.campEMAINFECLI = c.campEMAICOPCLI = "x";
    c.CODARE = c.CODCCCCLI = c.CODPRJ = c.CODTCC = c.CODTCPCLI = c.CODVENCLI = "9";
    c.campISENTOZFCLI = "A";
    const struct {
        const char* message;
        QList<std::pair<QString*, const char*>> cure;
    } steps[] = {
        {"CÓDIGO DO CLIENTE NÃO FOI INFORMADO.", {{&c.CODIGO, "C1"}}},
        {"INCLUSÃO DE CLIENTE JÁ EXISTENTE NO CADASTRO: C1", {{&c.CODIGO, "C9"}}},
        {"RAZÃO SOCIAL DO CLIENTE NÃO FOI INFORMADA.", {{&c.RAZSOC, "NOVO"}}},
        {"BAIRRO DO ENDEREÇO PRINCIPAL", {{&c.END_BAIRRO, "CENTRO"}}},
        {"LOGRADOURO DO ENDEREÇO PRINCIPAL", {{&c.END_ENDERECO, "RUA A"}}},
        {"NÚMERO DO IMÓVEL", {{&c.END_NUMERO, "S/N"}}},
        {"NÚMERO DO TELEFONE", {{&c.END_CELULAR, ""}}},
        {"C.N.P.J.", {{&c.END_CGCCPF, "11222333000181"}}},
        {"INSCRIÇÃO ESTADUAL", {{&c.END_INSCR, "ISENTO"}}},
        {"E-MAIL", {{&c.END_EMAILdoCONTATO, "a@b.com.br"}}},
        {"NOME DO MUNICÍPIO NÃO FOI INFORMADO.", {{&c.END_CIDADE, "SÃO PAULO"}, {&c.END_ESTADO, "SP"}}},
        {"CEP NÃO FOI INFORMADO.", {{&c.END_CEP, "01452000"}}},
        {"CÓDIGO DO BANCO DEVERÁ SER INFORMADO COM 3 DÍGITOS. OBRIGATÓRIO PARA", {{&c.campBANRECCLI, "237"}}},
        {"CÓDIGO DA AGÊNCIA PARA DÉBITO AUTOMÁTICO NÃO FOI INFORMADO.", {{&c.campAGERECCLI, "1234-5"}}},
        {"CÓDIGO DA CONTA CORRENTE PARA DÉBITO AUTOMÁTICO NÃO FOI", {{&c.campCCCRECCLI, "123-4"}}},
        {"ADMINISTRADORA", {{&c.campCODADMCLI, ""}}},
        {"CARTÃO DE CRÉDITO SEM A RESPECTIVA VALIDADE.", {{&c.campVALCARCCLI, "12/2030"}}},
        {"INCOMPLETO. DEVERÁ TER 16 CARACTERES.", {{&c.campTOKCARCCLI, "1234567890123456"}}},
        {"SEM A RESPECTIVA INSCRIÇÃO NA SUFRAMA.", {{&c.INSCSUF, "1"}}},
        {"QUE NÃO É ZONA FRANCA.\r\nMunicípio: SÃO PAULO", {{&c.campISENTOZFCLI, "N"}}},
        {"NÃO IDENTIFICADO COMO INSCRIÇÃO NA SUFRAMA.", {{&c.INSCSUF, ""}}},
        {"E-MAIL", {{&c.campEMAINFECLI, "a@b.com.br"}}},
        {"E-MAIL", {{&c.campEMAICOPCLI, "NAO_TEM_EMAIL"}}},
        {"ÁREA", {{&c.CODARE, ""}}},
        {"CONTA CORRENTE INEXISTENTE", {{&c.CODCCCCLI, ""}}},
        {"CÓDIGO DO PROJETO INEXISTENTE", {{&c.CODPRJ, ""}}},
        {"CÓDIGO DA APROPRIAÇÃO INEXISTENTE", {{&c.CODTCC, ""}}},
        {"CONDIÇÃO DE PAGAMENTO INEXISTENTE", {{&c.CODTCPCLI, "030"}}},
        {"INEXISTENTE", {{&c.CODVENCLI, ""}}},
        {"C.C.M.", {{&c.CCM, ""}}},
        {"1SP123456/O-3", {{&c.CRC, ""}}},
        {"CNPJ/CPF JÁ CADASTRADO PARA OUTRO CLIENTE.\r\nCÓDIGO DO CLIENTE: C1", {{&c.END_CGCCPF, "ISENTO"}}}};
    for (const auto& step : steps) {
        EXPECT_FALSE(c.MANUT_KMENS(fmINCLUSAO, msgSEM_MENSAGEM)) << step.message;
        EXPECT_TRUE(KMENS_GERAL.contains(step.message)) << step.message << " / " << KMENS_GERAL.toStdString();
        EXPECT_EQ(step.cure.first().first, c.faultyField()) << step.message;
        for (const auto& [field, value] : step.cure) *field = value;
    }
    EXPECT_TRUE(c.MANUT_KMENS(fmINCLUSAO, msgSEM_MENSAGEM)) << KMENS_GERAL.toStdString();
    EXPECT_EQ(customer("C9", "CEPCLI"), "01452-000");
}

TEST_F(CustomersTest, PostalCodeFillsTheAddress) {
    const TestServer server("http");
    ASSERT_TRUE(TiniTRATA(iniZUNOINST)
                    .GRAVACAO_INI("CEP", "ENDERECO", QString("http://127.0.0.1:%1/").arg(server.port())));
    ASSERT_TRUE(TiniTRATA(iniZUNOINST).GRAVACAO_INI("CEP", "CHAVE", "k"));
    QFile answer(server.folder() + "/?cep=69005-010&formato=xml&chave=k");
    ASSERT_TRUE(answer.open(QIODevice::WriteOnly));
    answer.write(
        "<webservicecep><retorno><resultado>1</resultado><uf>AM</uf><cidade>Manaus</cidade><bairro>Centro"
        "</bairro><tipo_logradouro>Rua</tipo_logradouro><logradouro>do Porto</logradouro></retorno>"
        "</webservicecep>");
    answer.close();
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTACLIINCALT", [&] {
            user.type("TXTCEPCLI", "69005010");
            user.key(Qt::Key_Return);
            EXPECT_EQ(user.text("TXTENDERECLI") + "/" + user.text("TXTBAIRROCLI") + "/" +
                          user.text("TXTCIDADECLI") + "/" + user.text("TXTESTADOCLI"),
                      "RUA DO PORTO/CENTRO/MANAUS/AM");
            user.type("TXTCODIGOCLI", "M1");
            user.type("TXTRAZSOCCLI", "MANAUS COMPONENTES");
            user.type("TXTNUMENDCLI", "5");
            user.type("TXTCGCCLI", "ISENTO");
            user.type("TXTINSCRCLI", "ISENTO");
            user.showTab("Faturamento");
            user.choose("RADISENTOZFCLI", "Ambos");
            user.answer("CLIENTE COM ISENÇÃO DE ZONA FRANCA NÃO PODE SER \"ISENTO\" DE ICMS.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTCGCCLI");
            user.type("TXTCGCCLI", "11.222.333/0002-62");
            user.answer("CLIENTE COM ISENÇÃO DE ZONA FRANCA SEM A RESPECTIVA INSCRIÇÃO NA SUFRAMA.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTINSCSUFCLI");
            user.press("BTNCANCELA");
        });
        user.press("BTNNOVO");
        user.press("BTNSAIDA");
    });
    CONTACLI.MANUT();
}

TEST_F(CustomersTest, MonthsBilledFollowACorrectedCnpj) {
    for (const auto& [key, customer] :
         {std::pair{"11222333000181", "C1"}, {"11222333", "C1"}, {"11444777000161", "C2"}})
        company.add("CONTATOT", {{"CODIGOTOT", key},
                                 {"TIPCODTOT", "C"},
                                 {"MESREFTOT", "2026/03"},
                                 {"CLIFORTOT", customer},
                                 {"FATACUMES", 4000}});
    company.open();
    const auto correct = [](const char* document) {
        ASSERT_TRUE(CONTACLI.seek({"C1"}));
        TmanCONTACLI customer;
        customer.PREPVAR(fmALTERACAO);
        customer.END_CGCCPF = document;
        ASSERT_TRUE(customer.MANUT_KMENS(fmALTERACAO, msgSEM_MENSAGEM)) << KMENS_GERAL.toStdString();
    };
    const auto months = [] { return Accounting::rows("CONTATOT", {"CODIGOTOT", "FATACUMES"}).join(' '); };
    correct("11222333000262");
    EXPECT_EQ(months(), "11222333|4000 11222333000262|4000 11444777000161|4000");
    correct("11444777000161");  // that of C2
    EXPECT_EQ(months(), "11444777|4000 11444777000161|8000");
}

TEST_F(CustomersTest, CopyTakesTextsAndAddressesAlong) {
    company.open();
    ASSERT_TRUE(CONTACLI.seek({"C1"}));
    TmanCONTACLI original;
    original.PREPVAR(fmALTERACAO);
    original.omanCONTAEND.TEXTO(textoOBSERVACOES) = {"Entrega às terças", "", "", "Portão verde"};
    original.ISCONTICMCLI = true;  // without a registration, as some states allow
    TKTBENDERECO& delivery = original.omanCONTAEND.KTBENDERECO(endENTREGA);
    delivery.END_ENDERECO = "RUA DO PORTO";
    delivery.END_TIPOEND = "E";
    delivery.END_FLAGALT = fmINCLUSAO;
    ASSERT_TRUE(original.MANUT_KMENS(fmALTERACAO, msgSEM_MENSAGEM)) << KMENS_GERAL.toStdString();

    znGERAL.KISVALICNPJCLI = true;
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTACLIINCALT", [&] {
            user.type("TXTCODIGOCLI", "C3");
            user.answer("CNPJ/CPF JÁ CADASTRADO PARA OUTRO CLIENTE.\nCÓDIGO DO CLIENTE: C1");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTCGCCLI");
            user.type("TXTCGCCLI", "11222333000262");
            user.press("BTNOK");
        });
        user.press("BTNMNUDUPLICA");
        user.press("BTNSAIDA");
    });
    CONTACLI.MANUT();
    for (const char* code : {"C1", "C3"}) {
        ASSERT_TRUE(CONTACLI.seek({code}));
        TmanCONTAEND satellites(CONTACLI.table);
        satellites.LEITURAdosENDERECOS();
        EXPECT_EQ(satellites.TEXTO(textoOBSERVACOES)[3], "Portão verde") << code;
        EXPECT_EQ(satellites.KTBENDERECO(endENTREGA).END_ENDERECO, "RUA DO PORTO") << code;
        EXPECT_EQ(ABREFLAG(flg16CONTICMCLI), "S") << code;
    }
}

TEST_F(CustomersTest, ACopyThatGetsARegistrationOfItsOwnIsATaxpayer) {
    company.open();
    ASSERT_TRUE(CONTACLI.seek({"C1"}));
    TmanCONTACLI hospital;
    hospital.PREPVAR(fmALTERACAO);
    hospital.END_INSCR = "110042490114";
    hospital.ISCONTICMCLI = false;
    ASSERT_TRUE(hospital.MANUT_KMENS(fmALTERACAO, msgSEM_MENSAGEM)) << KMENS_GERAL.toStdString();
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTACLIINCALT", [&] {
            user.type("TXTCODIGOCLI", "C3");
            user.type("TXTINSCRCLI", "149626224113");
            user.press("BTNOK");
        });
        user.press("BTNMNUDUPLICA");
        user.press("BTNSAIDA");
    });
    CONTACLI.MANUT();
    ASSERT_TRUE(CONTACLI.seek({"C3"}));
    EXPECT_EQ(ABREFLAG(flg16CONTICMCLI), "S");
}

TEST_F(CustomersTest, OneThatWasDeletedMeanwhileComesBackWhole) {
    company.open();
    const auto load = [](TmanCONTACLI& customer) {
        EXPECT_TRUE(CONTACLI.seek({"C1"}));
        customer.PREPVAR(fmALTERACAO);
    };
    TmanCONTACLI original, edited, stored;
    load(original);
    original.vtOBSGERCLI[0] = "Entrega às terças";
    TKTBENDERECO& delivery = original.omanCONTAEND.KTBENDERECO(endENTREGA);
    delivery.END_ENDERECO = "RUA DO PORTO";
    delivery.END_TIPOEND = "E";
    delivery.END_FLAGALT = fmINCLUSAO;
    ASSERT_TRUE(original.MANUT_KMENS(fmALTERACAO, msgSEM_MENSAGEM)) << KMENS_GERAL.toStdString();
    load(edited);
    load(stored);
    ASSERT_TRUE(stored.omanCONTAEND.CONTAEND_EXCLUSAO() && removeRecord(CONTACLI.table));
    user.answer("Deseja incluí-lo novamente ?", "Sim");
    ASSERT_TRUE(edited.MANUT_KMENS(fmALTERACAO));
    load(stored);
    EXPECT_EQ(stored.vtOBSGERCLI[0], "Entrega às terças");
    EXPECT_EQ(stored.omanCONTAEND.KTBENDERECO(endENTREGA).END_ENDERECO, "RUA DO PORTO");
}

// An older record has neither of them, and the form shows what that means.
TEST_F(CustomersTest, OneThatIsBlockedWhileHisAddressIsCorrectedStaysBlocked) {
    company.open();
    ASSERT_TRUE(CONTACLI.seek({"C1"}));
    user.inForm("TFRMCONTACLIINCALT", [&] {
        user.type("TXTNUMENDCLI", "14");
        const Installation::Station other([](Installation::Station&) {
            const OpenTables opened(CONTACLI.table);
            ASSERT_TRUE(opened && CONTACLI.seek({"C1"}) && GRAVAFLAG(flg03BLOQFATCLI, "B"));
        });
        user.press("BTNOK");
    });
    EXPECT_TRUE(CONTACLI.form(fmALTERACAO));
    ASSERT_TRUE(CONTACLI.seek({"C1"}));
    EXPECT_EQ(CONTACLI.table.text("NUMENDCLI"), "14");
    EXPECT_EQ(ABREFLAG(flg03BLOQFATCLI) + ABREFLAG(flg18DESTMERCLI), "BD");
}

TEST_F(CustomersTest, CreditAndRelease) {
    company.open();
    ASSERT_TRUE(CONTACLI.seek({"C1"}));
    EXPECT_TRUE(TEM_CREDITOparaFATURAMENTO(1e6));  // no limit
    company.change(CONTACLI.table, {{"LIMCRECLI", 1000.0}, {"TOTALCZCLI", 400.0}});
    const CREDITO_DISPONIVEL credit = APURA_CREDITO_DISPONIVEL();
    EXPECT_EQ(credit.vtcliVALOR_CREDITO_DISPONIVEL, 600);
    EXPECT_GT(credit.vtcliCOLOR_CREDITO_DISPONIVEL.green(), credit.vtcliCOLOR_CREDITO_DISPONIVEL.blue());
    EXPECT_TRUE(TEM_CREDITOparaFATURAMENTO(599.99));
    user.answer("VAI ULTRAPASSAR O CRÉDITO DISPONÍVEL.", "Não");
    EXPECT_FALSE(TEM_CREDITOparaFATURAMENTO(600));

    EXPECT_TRUE(CLI_VERIFICAseLIBERADOparaFATURAMENTO());
    ASSERT_TRUE(GRAVAFLAG(flg03BLOQFATCLI, "S"));
    user.answer("PODERÁ SER LIBERADO NESTE INSTANTE", "Sim");
    EXPECT_TRUE(CLI_VERIFICAseLIBERADOparaFATURAMENTO());
    ASSERT_TRUE(GRAVAFLAG(flg03BLOQFATCLI, "B"));
    user.answer("NÃO PODERÁ SER LIBERADO");
    EXPECT_FALSE(CLI_VERIFICAseLIBERADOparaFATURAMENTO());

    CLIENTE_MARCARouDESMARCAR("C2", "X");
    EXPECT_EQ(ABREFLAG(flg09MARCADOCLI), "S");
    CLIENTE_MARCARouDESMARCAR("C2", "X");
    EXPECT_EQ(ABREFLAG(flg09MARCADOCLI), "N");
}

TEST_F(CustomersTest, DeletionTakesWhatIsHisAndNamesWhoStillNeedsHim) {
    addCustomer("D'A", "D'ÁVILA", "ISENTO");
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"CODCLICTV", "C1"}});
    for (const char* code : {"D'A", "C1"}) {
        company.add("CONTATPR", {{"CODCLITPR", code}, {"CODMATTPR", "PARAFUSO"}, {"PREVENTPR", 10.5}});
        company.add("CONTACOM", {{"CLIFORCOM", code}, {"REFECOM", "1"}, {"TIPOCOMCOM", "R"}});
    }
    company.add("CONTACOM", {{"CLIFORCOM", "D'A"}, {"REFECOM", "2"}, {"TIPOCOMCOM", "P"}});  // a supplier's
    user.inForm("TFRMZNMANUT", [&] {
        user.answer(
            "FORAM LOCALIZADOS REGISTROS NO CADASTRO DE COTAÇÕES DE VENDAS PARA O CLIENTE INFORMADO.\n"
            "NÃO PODERÁ SER EXCLUÍDO.\nCódigo do cliente: C1");
        user.press("BTNEXCLUI");
        user.type("TXTCHAVEPESQ", "D'A");
        user.answer("Compromissos cadastrados.", "Sim");
        user.answer("Confirma EXCLUSÃO do Cliente selecionado ?", "Sim");
        user.press("BTNEXCLUI");
        user.press("BTNSAIDA");
    });
    CONTACLI.MANUT();
    EXPECT_EQ(customer("D'A", "RAZSOCCLI"), "missing");
    EXPECT_EQ(customer("C1", "RAZSOCCLI"), "PADARIA ESTRELA");
    EXPECT_EQ(Installation::count("CONTATPR"), 1);
    EXPECT_EQ(Installation::count("CONTACOM"), 2);
}

TEST_F(CustomersTest, WhoHasOrdersOrDebtsInAnotherCompanyStays) {
    files::makeFolder("C:\\DADOS\\EMP02");
    hooks.foldersOfSharers = [](const Table&) {
        return [](const QString&) { return QStringList{"C:\\DADOS\\EMP01\\", "C:\\DADOS\\EMP02\\"}; };
    };
    const std::pair<const char*, Installation::Values> records[] = {
        {"FATURPED", {{"NUMEROPED", 1}, {"CODCLIPED", "C1"}}},
        {"CONTACOM", {{"CLIFORCOM", "C1"}, {"REFECOM", "1"}, {"TIPOCOMCOM", "R"}}}};
    user.inForm("TFRMZNMANUT", [&] {
        for (const auto& [name, values] : records) {
            Table other(QString("C:\\DADOS\\EMP02\\") + name + ".DBF");
            createTable(other.path(), *Structure::expected(name));
            company.add(other, values);
            user.answer("C1\nEmpresa: C:\\DADOS\\EMP02");
            user.press("BTNEXCLUI");
            files::removeFile(other.path());
        }
        znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
        company.add("CONTACOM", {{"CLIFORCOM", "C1"}, {"TIPOCOMCOM", "R"}, {"CODEMPCOM", "01"}});
        company.add("CONTASUS", {{"CLIFORCOM", "C1"}, {"TIPOCOMCOM", "R"}, {"CODEMPCOM", "07"}});
        user.answer("C1\nEmpresa: 07");
        user.press("BTNEXCLUI");
        user.press("BTNSAIDA");
    });
    CONTACLI.MANUT();
    EXPECT_EQ(customer("C1", "RAZSOCCLI"), "PADARIA ESTRELA");
}

TEST_F(CustomersTest, ACommonOneKeepsTheSalesmanThatOnlyAnotherCompanyHas) {
    files::makeFolder("C:\\DADOS\\EMP02");
    hooks.foldersOfSharers = [](const Table&) {
        return [](const QString&) { return QStringList{"C:\\DADOS\\EMP02\\"}; };
    };
    Table others("C:\\DADOS\\EMP02\\FATURVEN.DBF");
    createTable(others.path(), *Structure::expected("FATURVEN"));
    for (const char* code : {"V8", "V9"}) company.add(others, {{"CODIGOVEN", code}});
    company.change("CONTACLI", {{"CODVENCLI", "V9"}});
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTACLIINCALT", [&] {
            user.type("TXTNOMEFANCLI", "ESTRELA");
            user.showTab("Padrões");
            user.type("TXTCODVENCLI", "V8");
            user.answer("COLABORADOR INEXISTENTE");
            user.press("BTNOK");
            user.type("TXTCODVENCLI", "V9");
            user.press("BTNOK");
        });
        user.press("BTNALTERA");
        user.press("BTNSAIDA");
    });
    CONTACLI.MANUT();
    EXPECT_EQ(customer("C1", "NOMEFANCLI") + customer("C1", "CODVENCLI"), "ESTRELAV9");
}

TEST_F(CustomersTest, WhoHoldsOurStockOrHasEquipmentStays) {
    company.create({"ESTOQDEP", "FATUREQU", "FATURCCM"});
    const auto hold = [&](const char* code, const char* kind, double quantity) {
        company.add("ESTOQDEP", {{"CODMATDEP", "PARAFUSO"},
                                 {"CODTDEDEP", "03"},
                                 {"CODPOSDEP", "P"},
                                 {"CLIFORDEP", code},
                                 {"TIPCODDEP", kind},
                                 {"QTDEATU", quantity}});
    };
    hold("C1", "C", 5);
    hold("C2", "C", 0);
    hold("C2", "F", 5);  // a supplier of the same code
    company.add("FATURCCM", {{"CODCONCCM", "9"}, {"CODCLICCM", "C3"}});
    company.add("FATUREQU", {{"NUMSEREQU", "9"}, {"CODCLIEQU", "C4"}});
    for (const char* code : {"C3", "C4"}) addCustomer(code, "LOJA", "ISENTO");
    user.inForm("TFRMZNMANUT", [&] {
        for (const auto& [code, answer] : {std::pair{"C1", "NA POSIÇÃO DO ESTOQUE POR DEPÓSITO"},
                                           {"C3", "NO CADASTRO DE CONTRATOS DE MANUTENÇÃO"},
                                           {"C4", "NO CADASTRO DE EQUIPAMENTOS"}}) {
            user.type("TXTCHAVEPESQ", code);
            user.answer(answer);
            user.press("BTNEXCLUI");
        }
        user.type("TXTCHAVEPESQ", "C2");
        user.answer("Confirma EXCLUSÃO do Cliente selecionado ?", "Sim");
        user.press("BTNEXCLUI");
        user.press("BTNSAIDA");
    });
    CONTACLI.MANUT();
    EXPECT_EQ(Installation::count("CONTACLI"), 3);
}

TEST_F(CustomersTest, PricesOfHisOwn) {
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "PARAFUSO"}, {"PERCPRETPR", 5.0}});
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTACLIINCALT", [&] {
            user.inForm("TFRMZNMANUT", [&] {
                EXPECT_EQ(user.find<TableGrid>("DBGGRIDINICIAL").currentRow(), -1);
                user.inForm("TFRMCONTATPRINCALT", [&] {
                    user.type("TXTCODMATTPR", "PREGO");
                    user.answer("CÓDIGO DO PRODUTO INEXISTENTE NO CADASTRO DE PRODUTOS: PREGO");
                    user.focus("TXTPREVENTPR");
                    user.type("TXTCODMATTPR", "PARAFUSO");
                    user.answer("PREÇO DE VENDA NÃO FOI INFORMADO NEM EM VALOR NEM EM PERCENTUAL.");
                    user.press("BTNOK");
                    user.type("TXTPREVENTPR", "10,5");
                    user.type("TXTPERCPRETPR", "12,5");
                    user.answer("FOI INFORMADO EM VALOR E EM PERCENTUAL. NÃO PODE.");
                    user.press("BTNOK");
                    user.type("TXTPREVENTPR", "0");
                    user.type("TXTPERCPRETPR", "100,001");
                    user.answer("PERCENTUAL DE DESCONTO NÃO PODE SER MAIOR QUE 100.");
                    user.press("BTNOK");
                    user.type("TXTPERCPRETPR", "0");
                    user.type("TXTPREVENTPR", "-1");
                    user.answer("PREÇO DE VENDA NÃO PODE SER MENOR QUE ZERO.");
                    user.press("BTNOK");
                    user.type("TXTPREVENTPR", "215000,5");
                    user.picture("customer_price");
                    user.press("BTNOK");
                });
                user.press("BTNNOVO");
                user.inForm("TFRMCONTATPRINCALT", [&] {
                    user.type("TXTCODMATTPR", "PARAFUSO");
                    user.answer("INCLUSÃO DE PREÇO JÁ EXISTENTE NA TABELA DE PREÇOS DESTE CLIENTE.");
                    user.press("BTNOK");
                    user.press("BTNCANCELA");
                });
                user.press("BTNNOVO");
                EXPECT_EQ(user.find<TableGrid>("DBGGRIDINICIAL").rowTexts(0).value(2), "215.000,5000");
                user.picture("customer_prices");
                user.press("BTNSAIDA");
            });
            user.press("BTNTABELAdePRECOS");
            for (const auto& [button, form] :
                 {std::pair{"BTNCONTRATOS", "TFRMCONTACONINCALT"}, {"BTNSERVICOS", "TFRMCONTASERINCALT"}}) {
                user.inForm("TFRMZNMANUT", [&, name = form] {
                    user.inForm(name, [&] {
                        EXPECT_TRUE(QApplication::activeWindow()->windowTitle().endsWith("liente: C1"));
                        user.press("BTNCANCELA");
                    });
                    user.press("BTNNOVO");
                    user.press("BTNSAIDA");
                });
                user.press(button);
            }
            user.press("BTNCANCELA");
        });
        user.press("BTNALTERA");
        user.press("BTNSAIDA");
    });
    CONTACLI.MANUT();
    LineEdit product;
    user.answer("NÃO EXISTE TABELA DE PREÇOS PARA O CLIENTE INFORMADO: C9");
    SELECIONAdaTABELAdePRECOS("C9", product);
    user.inForm("TFRMZNOPCAOcomGRID", [&] {
        user.picture("customer_prices_choice");
        user.key(Qt::Key_Return);
    });
    SELECIONAdaTABELAdePRECOS("C1", product);
    EXPECT_EQ(product.text(), "PARAFUSO");
    company.open();
    ASSERT_TRUE(CONTATPR.seek({"C1", "PARAFUSO"}));
    EXPECT_EQ(CONTATPR.table.number("PREVENTPR"), 215000.5);
}

TEST_F(CustomersTest, WhatIsAgreedOnWithANewCustomerIsHisWhateverCodeHeGets) {
    const auto addPrice = [&](const char* price) {
        user.inForm("TFRMZNMANUT", [&] {
            user.inForm("TFRMCONTATPRINCALT", [&] {
                EXPECT_EQ(QApplication::activeWindow()->windowTitle(), "Preço do cliente: N1");
                user.type("TXTCODMATTPR", "PARAFUSO");
                user.type("TXTPREVENTPR", price);
                user.press("BTNOK");
            });
            user.press("BTNNOVO");
            user.press("BTNSAIDA");
        });
        user.press("BTNTABELAdePRECOS");
    };
    const auto prices = [] { return Accounting::rows("CONTATPR", {"CODCLITPR", "PREVENTPR"}).join(';'); };
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "PARAFUSO"}, {"PREVENTPR", 9}});
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTACLIINCALT", [&] {
            user.type("TXTCODIGOCLI", "N1");
            addPrice("10,5");
            user.press("BTNCANCELA");
        });
        user.press("BTNNOVO");
        EXPECT_EQ(prices(), "C1|9");

        user.inForm("TFRMCONTACLIINCALT", [&] {
            user.type("TXTCODIGOCLI", "N1");
            addPrice("11,5");
            // Another clerk is quicker with this code.
            addCustomer("N1", "LOJA DE OUTRO", "ISENTO");
            company.add("CONTATPR", {{"CODCLITPR", "N1"}, {"CODMATTPR", "PARAFUSO"}, {"PREVENTPR", 7}});
            user.type("TXTCODIGOCLI", "  N2");
            user.press("BTNOK");
        });
        user.press("BTNMNUDUPLICA");
        user.press("BTNSAIDA");
    });
    CONTACLI.MANUT();
    EXPECT_EQ(prices(), "C1|9;N1|7;N2|11.5");
}

TEST_F(CustomersTest, IsFoundFromOtherFormsByPartOfHisName) {
    LineEdit field;
    field.setText("=sol");
    user.inForm("TFRMZNMANUT", [&] {
        EXPECT_EQ(user.find<TableGrid>("DBGGRIDINICIAL").rowTexts(0).value(2), "MERCADO SOL");
        user.press("BTNESCOLHA");
    });
    CONTACLI.MANUT(&field, "CGCCLI");
    EXPECT_EQ(field.text(), "11444777000161");
}

TEST(CustomerCodes, PeriodsOfContracts) {
    EXPECT_EQ(CONTACLI_TRPERCONCLI(trcbCODIGOtoNUMEROdeMESES, "A").toInt(), 12);
    EXPECT_EQ(CONTACLI_TRPERCONCLI(trcbCODIGOtoNUMEROdeMESES, "N").toInt(), 1);
    EXPECT_EQ(CONTACLI_TRPERCONCLI(trcbNUMERICOtoCODIGO, {}, 0).toString(), "N");
    EXPECT_EQ(CONTACLI_TRPERCONCLI(trcbCODIGOtoTEXTO, "Z").toString(), "Z - -----");
    EXPECT_EQ(CONTACLI_TRPERCONCLI(trcbNUMERICOIMPtoTEXTO, {}, 2).toString(), "Contrato: Não tem cobrança");
    EXPECT_EQ(CONTACLI_TRMARCADOCLI(trgerCODIGOtoTEXTO, "E").toString(), "E - Já emitiu");
}

}  // namespace
