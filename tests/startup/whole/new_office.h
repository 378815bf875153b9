// An office that has just been set up: the company, its certificate and accounts, and the first records of
// the registers, all typed through the windows.
#pragma once

#include "startup/entry/module_setup.h"
#include "startup/installation/first_records.h"
#include "startup/whole/office.h"
#include "support/test_certificates.h"

struct NewOffice : Office {
    static inline const QDate kToday{2025, 3, 10};
    static inline const QString kPassword = "SEGREDO1", kCustomers = "1.1", kPayable = "2.1", kSales = "3.1",
                                kTaxes = "4.1";

    NewOffice() : Office(kToday) {}

    void logIn() {
        user.inForm("TFRMINIENTRADA", [&] {
            user.type("TXTDATADIA", kToday.toString("ddMMyyyy"));
            user.press("BTNOK");
        });
        user.answer("primeiro acesso");
        user.inForm("TFRMZUNOPUSUTROCASEN", [&] {
            for (const QString& text : {kPassword, kPassword, QString()}) {
                user.typeHere(text);
                user.key(Qt::Key_Return);
            }
        });
    }

    void logInAndDescribeCompany() {
        logIn();
        fillIn("TFRMINSdaEMPRESA", company());
        user.answer("Confirma mudança para Ambiente de PRODUÇÃO", "Sim");
        user.answer("Confirma mudança para Ambiente de PRODUÇÃO", "Sim");
        fillIn("TFRMINSdoMODULO", {{"TXTCODFISPEDD", "5102"},
                                   {"TXTCODFISPEDF", "6102"},
                                   {"tab", "Contratos"},
                                   {"CHKEMPTEMCON", ""}});
        INI_SETUP({});
        EXPECT_THAT(rows("LIVROEST.DBF", "ESTADO ALIQICM"),
                    testing::AllOf(Says("SP|18"), Says("PR|12"), Says("BA|7")));
        EXPECT_TRUE(znGERAL.IS_I_CONTAS && znGERAL.IS_I_ESTOQUE);
        EXPECT_EQ(znGERAL.STR_I_CONTABIL, defintCOM_INTEGRACAO_LOCAL);
        EXPECT_EQ(znGERAL.STR_I_LIVROS, defintCOM_INTEGRACAO_LOCAL);
    }

    Entries company() const {
        return {{"TXTLOCALBACK", "C:\\BACKUP\\EMP01"},
                {"tab", "Identificação"},
                {"TXTRAZAOSOC", "PARAFUSOS DO PORTO LTDA"},
                {"TXTNOMEFANINS", "PORTO"},
                {"TXTCEPINS", "09510000"},
                {"TXTENDEREINS", "RUA DO COMÉRCIO"},
                {"TXTNUMEROINS", "10"},
                {"TXTBAIRROINS", "CENTRO"},
                {"TXTCIDADEINS", "SÃO CAETANO DO SUL"},
                {"TXTTELEMPINS", "(11) 4222-1000"},
                {"TXTFAXINS", "(11) 4222-1001"},
                {"TXTCGCINS", TaxAuthority::cnpj},
                {"TXTINSCRINS", "110042490114"},
                {"TXTCCMINS", "1234567"},
                {"tab", "Registro"},
                {"TXTNUMEROREG", "35123456789"},
                {"TXTATIECONEMP", "4744001"},
                {"tab", "Responsáveis"},
                {"TXTNOMETIT1", "ANA LIMA"},
                {"TXTCPFRESPINS", "52998224725"},
                {"tab", "Contador"},
                {"TXTNOMECONTAD", "RUI COSTA"},
                {"TXTCPFCONTEMP", "52998224725"},
                {"TXTCRCCONTAD", "1SP123456/O-3"},
                {"tab", "Fiscal"},
                {"RADTIPOEMPIPI", "Mensal"},
                {"TXTALIQPISCAL", "0,65"},
                {"TXTALIQFINCAL", "3"},
                {"tab", "E-mail"},
                {"TXTEMAILEMPRESA", "loja@empresa.br"},
                {"TXTHOSTSMTP", "127.0.0.1"},
                {"TXTPORTASMTP", QString::number(mail.port())},
                {"TXTUSERNAMESMTP", "maria"},
                {"TXTSENHASMTP", "senha"},
                {"tab", "NF-eletrônica"},
                {"RADNFEmAMBIENTE", "Produção"},
                {"RADNFEsAMBIENTE", "Produção"}};
    }

    void installCertificate() {
        user.inForm("TFRMSELECIONACERTIFICADO", [&] {
            user.choosePath(files::storedPath(TaxAuthority::certificates().company()));
            user.inForm("TextForm", [&] {
                user.typeHere("senha");
                user.press("BTNOK");
            });
            user.press("BTNINSTALA");
            user.press("BTNSELECIONA");
        });
        menu("ped_escolhadecertificado");
        EXPECT_THAT(window.LBLSTATUSdoCERTIFICADO.text(), Says("Validade do certificado"));
    }

    void addAccounts() {
        const auto add = [&](const QString& code, const char* kind, const char* name) {
            fillIn("TFRMCONTBPLADIGCONTA",
                   {{"TXTCODIGOPLA", QString(code).remove('.')}, {"RADTIPOPLA", kind}});
            fillIn("TFRMCONTBPLAINCALT", {{"TXTNOMEPLA", name}});
            user.press("BTNNOVO");
        };
        inList("arq_contbpla", "TFRMZNMANUT", [&] {
            for (const auto& [code, name] : {std::pair{kCustomers, "CLIENTES"},
                                             {kPayable, "CONTAS A PAGAR"},
                                             {kSales, "VENDAS"},
                                             {kTaxes, "IMPOSTOS"}}) {
                add(code.left(1), "Sintética", name);
                add(code, "Analítica", name);
            }
        });
    }

    void addAccountingEvent() {
        const auto line = [](const char* amount, const QString& debit, const QString& credit) {
            return Entries{{"LBXDISPONIVEIS", amount}, {"BTNINCLUI", ""},
                           {"BTNDADOS", ""},           {"TXTCTBDEBDET", debit},
                           {"TXTCTBCREDET", credit},   {"TXTHISPADDET", "VENDA NF %"},
                           {"BTNOKLINHA", ""}};
        };
        addTo("arq_contbtec", "TFRMCONTBTECINCALT",
              Entries{{"TXTCODEVETEC", "VENDA"}, {"TXTNOMETEC", "VENDAS"}} +
                  line("a) Valor Total da Nota", "CLIE", kSales) +
                  line("c) ICMS da Operação", kTaxes, kPayable));
    }

    void completeCfop() {
        inList("arq_livrofis", "TFRMZNMANUT", [&] {
            user.type("TXTCHAVEPESQ", "5102");
            fillIn("TFRMLIVROFISINCALT", {{"TXTCODEVEFIS", "VENDA"},
                                          {"tab", "Parâmetros"},
                                          {"CHKEMITDUPFIS", ""},  // off: customers get bank slips
                                          {"TXTCSTICMFIS", "000"},
                                          {"TXTCSTPISFIS", "01"},
                                          {"TXTCSTFINFIS", "01"},
                                          {"TXTCSTIPIFIS", "50"}});
            user.press("BTNALTERA");
        });
    }

    void addTermsAndCarrier() {
        addTo("arq_tabtcp", "TFRMFATURTCPINCALT",
              {{"TXTCODIGOTCP", "2X"},
               {"TXTNOMETCP", "30/60 DIAS"},
               {"TXTTOTPARCTCP", "2"},
               {"TXTCONDTCP1", "30"},
               {"TXTCONDTCP2", "60"},
               {"CMBMEIOPAGTCP", "15 - Boleto Bancário"},
               {"RADINFOPAGTCP", "1 - Pagamento a Prazo"}});
        addTo("Arq_contatco", "TFRMCONTATCOINCALT", {{"TXTCODIGOTCO", "BOL"}, {"TXTNOMECOMTCO", "BOLETO"}});
        addTo("arq_faturtra", "TFRMFATURTRAINCALT", {{"TXTCODIGOTRA", "T1"}, {"TXTNOMETRANS", "RÁPIDO SUL"}});
    }

    void addCustomer() {
        addTo("arq_cadcli", "TFRMCONTACLIINCALT",
              {{"TXTCODIGOCLI", "C1"},
               {"TXTRAZSOCCLI", "MERCADO CENTRAL LTDA"},
               {"TXTCEPCLI", "11010000"},
               {"TXTENDERECLI", "RUA XV"},
               {"TXTNUMENDCLI", "1"},
               {"TXTBAIRROCLI", "CENTRO"},
               {"TXTCIDADECLI", "SANTOS"},
               {"TXTCGCCLI", "45997418000153"},
               {"TXTINSCRCLI", "110042490114"},
               {"TXTNOMECONCLI", "MARIA"},
               {"tab", "Faturamento"},
               {"RADPERCONCLI", "Mensal"},
               {"TXTEMAINFECLI", "compras@cliente.example"},
               {"tab", "Parâmetros"},
               {"RADDESTMERCLI", "Revenda"},
               {"tab", "Padrões"},
               {"TXTCODTCPCLI", "2X"},
               {"tab", "Contábil"},
               {"TXTCONTACTB", kCustomers}});
    }

    void addProduct() {
        addTo("arq_estoquni", "TFRMESTOQUNIINCALT", {{"TXTCODIGOUNI", "SC"}, {"TXTNOMEUNI", "SACO"}});
        addTo("arq_estoqtma", "TFRMESTOQTMAINCALT", {{"TXTCODIGOTMA", "RV"}, {"TXTNOMETMA", "REVENDA"}});
        addTo("arq_estoqclf", "TFRMESTOQCLFINCALT",
              {{"TXTCODIGOCLF", "01"},
               {"TXTNOMECLF", "PARAFUSOS"},
               {"TXTCODNCMCLF", "73181500"},
               {"TXTALIIPICLF", "5"}});
        addTo("arq_estoqred", "TFRMESTOQREDINCALT",
              {{"TXTCLASFISRED", "01"}, {"TXTESTADORED", "SP"}, {"TXTAICMPRORED", "18"}});
        addTo("arq_cadmat", "TFRMESTOQMATINCALT",
              {{"TXTCODIGOMAT", "P1"},
               {"TXTNOMEMAT", "PARAFUSO SEXTAVADO"},
               {"TXTCODUNIMAT", "SC"},
               {"TXTCODTMAMAT", "RV"},
               {"tab", "Faturamento"},
               {"TXTPVENREAMAT", "19,99"},
               {"tab", "Fiscal"},
               {"TXTCLASFISMAT", "01"}});
    }
};
