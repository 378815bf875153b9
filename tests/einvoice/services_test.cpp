// The web services and the company's certificate, against the authority.
#include <QKeyEvent>
#include <QTimer>

#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/engine/service_addresses.h"
#include "framework/state/state.h"
#include "framework/ui/main_window.h"
#include "nfe_model/document_set.h"
#include "nfe_model/xml_store.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/net/test_server.h"
#include "platform/xml/xml_signature.h"
#include "support/installation.h"
#include "support/nfe/tax_authority.h"
#include "support/test_certificates.h"
#include "support/ui/test_user.h"

using namespace TznxmlTRATA;
using testing::HasSubstr;

class Services : public testing::Test {
  protected:
    void SetUp() override {
        company.open();
        ASSERT_TRUE(invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA));
    }
    static QString lastStatus(const QString& answer) {
        return EXTRACAOdeTAGdoXML(answer, "cStat", extxmlSEMaTAG, dirpesqDIREITAparaESQUERDA);
    }
    static bool isIntact(const QString& file) {
        const QList<SignatureCheck> checks = checkSignatures(files::readFile(file).value_or(""));
        return checks.size() == 1 && checks[0].isIntact;
    }
    // Runs openssl beside the test's certificates.
    static void openssl(const QString& commands) {
        ASSERT_EQ(QProcess::execute("bash", {"-ec", "cd " + TaxAuthority::certificates().folder() +
                                                        "; exec 2>&-; " + commands}),
                  0);
    }

    Installation company{{"EMPREINS"}};
    TaxAuthority authority;
    TestUser user;
    TznTRATANFeM invoices;
    TznNFEMeNFES& services = invoices.oznNFEMeNFES;
};

TEST_F(Services, ANoteIsCorrectedAndCancelledAndItsDocumentsStaySigned) {
    const auto [key, protocol] = authority.issue(1234);
    EXPECT_TRUE(isIntact(LOCALIZA_NOTA_AUTORIZADA(key, msgCOM_MENSAGEM)));

    const QString answer = services.NFeM_4_8_EVENTOdeCARTAdeCORRECAO_NFeM(
        7, 3, key, "Linha 1\r\nLinha 2 <ação>", "comhoraatual");
    EXPECT_EQ(lastStatus(answer), "135");
    EXPECT_THAT(authority.requests("event").last().toStdString(), HasSubstr("Linha 1 Linha 2 &lt;acao&gt;"));
    ASSERT_TRUE(invoices.GRAVACAO_XML_RETORNOdeEVENTO(EXTRACAOdeTAGdoXML(answer, "retEvento", extxmlCOMaTAG),
                                                      services.XML_ASSINADO, 1234, 3));
    EXPECT_TRUE(services.KNOMEdoULTIMOarquivoGRAVADO.endsWith("\\NFeM-001234-CCe-03-procEventoNFe.xml"));
    EXPECT_TRUE(isIntact(services.KNOMEdoULTIMOarquivoGRAVADO));

    const auto cancel = [&] {
        return services.NFeM_4_9_EVENTOdeCANCELAMENTO(7, 1, key, protocol, "Cliente desistiu da compra",
                                                      "comhoraatual");
    };
    authority.next("event", {.delivery = "lost"});
    user.answer("WEB SERVICE NÃO RESPONDEU");
    EXPECT_EQ(cancel(), "");
    EXPECT_EQ(lastStatus(cancel()), "573");
    EXPECT_TRUE(
        invoices.VERIFICA_STATUSdeRETORNO(KCODIGOSdosSTATUSdeCANCELAMENTO, "Situação",
                                          services.NFeM_4_5_CONSULTA_SITUACAO_ATUAL_NFeM(1234, key, "EX")));
}

TEST_F(Services, ANumberIsVoidedButNotInContingency) {
    znGERAL.DATADIA = QDate(2024, 5, 17);
    znGERAL.vtSIGLAdaUFdaEMPRESA = "PR";  // SP voids no numbers
    const QString answer = services.NFeM_4_4_INUTILIZACAOdeNUMERACAO(123, "Número pulado\npor engano");
    EXPECT_EQ(lastStatus(answer), "102");
    EXPECT_THAT(invoices.GRAVACAO_XML_COM_INUTILIZACAO(answer, services.XML_ASSINADO, 123).toStdString(),
                HasSubstr("Id=\"ID41241122233300018155001000000123000000123\""));
    EXPECT_TRUE(isIntact(services.KNOMEdoULTIMOarquivoGRAVADO));

    znGERAL.KNFEmMODOdeEMISSAO = "3";
    user.answer("não está disponível para o Ambiente de Contingência");
    services.NFeM_4_4_INUTILIZACAOdeNUMERACAO(124, "Número pulado por engano");
    EXPECT_EQ(authority.requests("voiding").size(), 1);
}

TEST_F(Services, QueriesAreAnsweredAndShown) {
    EXPECT_EQ(lastStatus(services.NFeM_4_7_CONSULTA_CADASTRO("12345678000195")), "111");
    EXPECT_EQ(lastStatus(services.NFeM_CONSULTA_NFeM_DESTINADAS(TaxAuthority::cnpj)), "137");
    user.answer("Código: 107 - Serviço em Operação");
    VERIFICA_STATUS_SERVICO_NFeM();
    EXPECT_THAT(user.messages().last().toStdString(), HasSubstr("SEFAZ de atendimento: SP"));
    user.answer("FOI ACEITO PELA SEFAZ");
    TESTA_CERTIFICADO_EMPRESA();

    authority.next("status", {.delivery = "html"});
    user.answer("Código: Não disponível");
    EXPECT_FALSE(
        invoices.VERIFICA_STATUSdeRETORNO("107", "Status", services.NFeM_4_6_STATUSdoSERVICO_NFeM()));
}

TEST_F(Services, GoThroughTheProxy) {
    const TestServer proxy("http");
    services.KProxy_Parametros = QString("127.0.0.1:%1").arg(proxy.port());
    user.answer("WEB SERVICE NÃO RESPONDEU");  // it lets nobody through
    EXPECT_EQ(services.NFeM_4_6_STATUSdoSERVICO_NFeM(), "");
    EXPECT_TRUE(authority.requests("status").isEmpty());
    services.KProxy_Parametros.clear();
    EXPECT_EQ(lastStatus(services.NFeM_4_6_STATUSdoSERVICO_NFeM()), "107");
}

TEST_F(Services, TheAuthorityNoticesATextChangedAfterSigningAndOneThatBreaksTheLayout) {
    authority.issue(1);
    const QString note = EXTRACAOdeTAGdoXML(authority.requests("authorisation").last(), "NFe", extxmlCOMaTAG);
    services.NFeM_4_1_TRANSMISSAO_LOTE_MERCADORIA(1, 1, QString(note).replace("CABO", "FIO"));
    EXPECT_TRUE(authority.takeFaults().value(0).startsWith("297"));
    services.NFeM_4_1_TRANSMISSAO_LOTE_MERCADORIA(1, 1, QString(note).replace("<NCM>", "<NCM>1"));
    EXPECT_EQ(authority.takeFaults().size(), 1);
}

TEST_F(Services, OnRequestAMessageThatBreaksItsSchemaIsNotSent) {
    services.ISValidarEsquemaAntesEnvio = true;
    user.answer(
        "ARQUIVO DE ESQUEMA NAO FOI ENCONTRADO: C:\\DADOS\\ZUNONFE\\ESQUEMAS\\consStatServ_v4.00.xsd");
    EXPECT_EQ(services.NFeM_4_6_STATUSdoSERVICO_NFeM(), "");

    const auto writeSchema = [](const QByteArray& name, const QByteArray& content) {
        ASSERT_TRUE(
            files::writeFile(DIRETORIOdosESQUEMAS() + '\\' + name,
                             R"(<xs:schema xmlns:xs="http://www.w3.org/2001/XMLSchema" targetNamespace=")" +
                                 KNAMESPACEdaNFe.toUtf8() + R"("><xs:element name=")" +
                                 name.left(name.indexOf('_')) + "\" " + content + "/></xs:schema>"));
    };
    ASSERT_TRUE(files::makeFolder(DIRETORIOdosESQUEMAS()));
    writeSchema("consStatServ_v4.00.xsd", "");
    EXPECT_EQ(lastStatus(services.NFeM_4_6_STATUSdoSERVICO_NFeM()), "107");
    writeSchema("enviNFe_v4.00.xsd", R"(type="xs:integer")");
    user.answer("NÃO ESTÁ DE ACORDO COM O ESQUEMA");
    EXPECT_FALSE(services.NFeM_4_1_GRAVACAOdoLOTE(1, 1, "<NFe/>"));
}

TEST_F(Services, TheCardAcquirerIsAskedWithoutTheCompanysCertificate) {
    const TestServer acquirer("http");
    ASSERT_TRUE(files::writeFile(ARQUIVOdeENDERECOS(), "REDE test transaction http://127.0.0.1:" +
                                                           QByteArray::number(acquirer.port()) + "/echo"));
    certificateStore::lockAll();
    EXPECT_EQ(services.ACESSA_WEBSERVICEeREDE("<r>&lt;codRet&gt;00</r>", "H"), "POST <r><codRet>00</r>");
}

TEST_F(Services, ASilentReceiptServiceGetsElevenPostsAndTheUserOneMessage) {
    authority.next("receipt", {.delivery = "silence", .times = 20});
    user.answer("WEB SERVICE NÃO RESPONDEU");
    EXPECT_EQ(services.NFeM_4_2_CONSULTA_PROCESSAMENTO_LOTE("351000000000001", 7), "");
    EXPECT_EQ(authority.requests("receipt").size(), 11);
}

TEST_F(Services, TheWindowTellsOfASlowServiceAndEscapeEndsRepeatedPosts) {
    MainWindow window;
    authority.next("status", {.delivery = "slow"});
    EXPECT_EQ(lastStatus(services.NFeM_4_6_STATUSdoSERVICO_NFeM()), "107");
    EXPECT_THAT(window.STBBARRA.text(2).toStdString(), HasSubstr("demorando a responder"));

    authority.next("receipt", {.delivery = "silence", .times = 20});
    QTimer watch;
    watch.callOnTimeout([&] {
        if (!window.STBBARRA.text(2).contains("Tentativa 3")) return;
        QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
        QCoreApplication::sendEvent(&window, &escape);
        watch.stop();
    });
    watch.start(0);
    user.answer("WEB SERVICE NÃO RESPONDEU");
    services.NFeM_4_2_CONSULTA_PROCESSAMENTO_LOTE("351000000000001", 7);
    EXPECT_EQ(authority.requests("receipt").size(), 2);
}

TEST_F(Services, AServerOfAnUnknownIssuerGetsNothingUntilTheIssuerIsInItsFolder) {
    ASSERT_TRUE(files::removeFile(DIRETORIOdasCERTIFICADORAS() + "\\TESTE.CRT"));
    user.answer("ICP-Brasil deverão ser copiados para a pasta C:\\DADOS\\ZUNONFE\\CERTIFICADORAS");
    EXPECT_EQ(services.NFeM_4_6_STATUSdoSERVICO_NFeM(), "");
    EXPECT_TRUE(authority.requests("status").isEmpty());

    openssl("openssl x509 -in authority.pem -outform der -out " +
            files::hostPath(DIRETORIOdasCERTIFICADORAS()) + "/raiz.cer");
    EXPECT_EQ(lastStatus(services.NFeM_4_6_STATUSdoSERVICO_NFeM()), "107");
}

TEST_F(Services, ABatchOfSignedRpsIsSignedAgainAndABrokenTextIsKept) {
    const QString batch =
        KDECLARACAO_XML + R"(<Envio><LoteRps Id="L1"><Rps><Inf Id="R1">a b</Inf></Rps></LoteRps></Envio>)";
    ASSERT_TRUE(services.ASSINAR_FIORILLI(batch, "Rps", "Inf"));
    ASSERT_TRUE(services.ASSINAR_FIORILLI(services.XML_ASSINADO, "Envio", "LoteRps"));
    EXPECT_TRUE(services.XML_ASSINADO.startsWith(KDECLARACAO_XML + "<Envio>"));
    QStringList intact;
    for (const SignatureCheck& check : checkSignatures(services.XML_ASSINADO.toUtf8()))
        if (check.isIntact) intact += check.signedId;
    EXPECT_EQ(intact, QStringList({"R1", "L1"}));

    user.answer("ErroAssinatura-1234567.xml");
    EXPECT_FALSE(services.ASSINAR_ZUNO(batch, "NFe"));
    EXPECT_EQ(services.XML_ASSINADO, "");
}

TEST_F(Services, TheCertificateWarnsOnceADayIsRefusedWhenExpiredAndRenewedUnderItsName) {
    // It is judged by the clock, whatever day the user works in.
    const auto haveOnlyOneFor = [](int days) {
        openssl(
            QString("openssl x509 -req -in company.csr -CA authority.pem -CAkey authority.key -days %1 -out "
                    "short.pem; openssl pkcs12 -export -inkey company.key -in short.pem -passout pass:senha "
                    "-out short.pfx")
                .arg(days));
        const QString file = files::storedPath(TaxAuthority::certificates().folder() + "/short.pfx");
        for (const StoredCertificate& former : certificateStore::all()) files::removeFile(former.file);
        ASSERT_TRUE(certificateStore::add(file, Certificate::read(file, "senha").value()));
    };
    znGERAL.DATADIA = QDate::currentDate().addYears(2);
    haveOnlyOneFor(16);
    EXPECT_TRUE(invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA));
    haveOnlyOneFor(10);
    user.answer("IRÁ vencer em  10 dias");
    for (int time = 0; time < 2; ++time) EXPECT_TRUE(invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA));
    znGERAL.DATADIA = QDate::currentDate().addDays(-5);
    haveOnlyOneFor(-1);
    user.answer("JÁ está vencido a 1 dias");
    EXPECT_FALSE(invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA));

    openssl(
        "openssl x509 -req -in company.csr -CA authority.pem -CAkey authority.key -days 800 -out renewed.pem;"
        "openssl pkcs12 -export -inkey company.key -in renewed.pem -passout pass:segredo -out renewed.pfx");
    const auto givePassword = [&](const char* password) {
        user.inForm("TextForm", [&, password] {
            user.typeHere(password);
            user.press("BTNOK");
        });
    };
    user.inForm("TFRMSELECIONACERTIFICADO", [&] {
        user.choosePath(files::storedPath(TaxAuthority::certificates().folder() + "/renewed.pfx"));
        givePassword("errada");
        user.answer("SENHA INCORRETA");
        givePassword("segredo");
        user.press("BTNINSTALA");
        EXPECT_THAT(user.text("MEMNOMECERTIFICADO").toStdString(), HasSubstr("Validade do certificado"));
        user.press("BTNSELECIONA");
    });
    EXPECT_TRUE(TznCERTIFICADO().ESCOLHAdeCERTIFICADO());
    EXPECT_TRUE(invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA));

    certificateStore::lockAll();  // the next run of the program
    givePassword("segredo");
    for (int time = 0; time < 2; ++time) EXPECT_TRUE(invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA));
    const QString userFolder = files::hostPath(certificateStore::folder());
    EXPECT_FALSE(QFile::permissions(userFolder) & (QFile::ReadGroup | QFile::ReadOther));
    EXPECT_EQ(QProcess::execute("grep", {"-rqE", "segredo|PRIVATE KEY", userFolder, files::hostPath("C:\\")}),
              1);
}

TEST_F(Services, ThePrintoutOfTheDanfeGetsTheStoredNote) {
    struct Printout : TNFeDANFEClass {
        void ImprimirDANFE(const TNFe*) override { printed = NFeComponente()->NotasFiscais.Count(); }
        int printed = 0;
    } printout;
    const QString file = LOCALIZA_NOTA_AUTORIZADA(authority.issue(5).key, msgCOM_MENSAGEM);
    user.answer("NÃO CONSEGUIU GRAVAR O ARQUIVO PDF");
    EXPECT_FALSE(invoices.IMPRIMIR_DANFE_RAVE(printout, {.file = file, .writesPdf = true}));
    EXPECT_EQ(printout.printed, 1);
    user.answer("NÃO FOI POSSÍVEL FAZER SUA LEITURA");
    EXPECT_FALSE(invoices.IMPRIMIR_DANFE_RAVE(printout, {}));
}
