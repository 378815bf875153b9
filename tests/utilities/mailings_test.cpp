#include "utilities/mail/mailings.h"

#include <gmock/gmock.h>

#include <QLineEdit>
#include <QTableWidget>

#include "documents/services/service_sheets.h"
#include "einvoice/nfse/nfse_result.h"
#include "framework/state/documents_to_mail.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "orders/integration/cancellation.h"
#include "platform/files/file_operations.h"
#include "platform/files/station_lock.h"
#include "support/accounting.h"
#include "support/company_mail.h"
#include "support/installation.h"
#include "support/listings.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"
#include "utilities/mail/standard_texts.h"

using testing::HasSubstr;

namespace {

struct Mailings : testing::Test {
    Mailings() {
        TiniTRATA(iniZUNOINST).GRAVACAO_INI("SITE", "ENDERECO", "http://127.0.0.1:9/");
        company.add(
            "ZUNOPTXT",
            {{"CODIGOTXT", "T"}, {"DESCRTXT", "AVISO"}, {"TEXTO01TXT", "UM"}, {"TEXTO03TXT", "TRES"}});
        for (const auto& [code, address] :
             {std::pair{"000123", "a@a.br"}, {"2", "a@a.br"}, {"3", ""}, {"4", "d@d.br;e@e.br"}})
            company.add("CONTACLI", {{"CODIGOCLI", code},
                                     {"RAZSOCCLI", "PADARIA"},
                                     {"EMAILCLI", address},
                                     {"FLAG_CLI", "        S"}});
    }
    static void put(const QString& name) {
        ASSERT_TRUE(files::writeFile(prDIR_REMESSA() + "\\" + name, "%PDF"));
    }
    QString marks() {
        company.open();
        return Accounting::rows("CONTACLI", {"FLAG_CLI"}).join("").remove(' ');
    }
    std::string campaign(const std::function<void()>& beforeSending) {
        return printedOnce(user, ZUNOPtxt_GERACAOdeEMAIL,
                           [&] {
                               user.inForm("TFRMZUNOPtxtGERACAOdeEMAIL", [&] {
                                   user.type("TXTCODIGOTXT", "T");
                                   user.type("TXTTITULOdosEMAILS", "Ferias");
                                   user.choose("RADSELECAOdosMARCADOS", "Marcados");
                                   user.press("BTNGERARosEMAILS");
                                   beforeSending();
                                   user.press("BTNENVIAR");
                               });
                           })
            .join('\n')
            .simplified()
            .toStdString();
    }
    std::string mailDocuments() {
        return printedOnce(user, REMETE_EMAILS,
                           [&] { user.inForm("TFRMZNREMETEEMAIL", [&] { user.press("BTNOK"); }); })
            .join('\n')
            .simplified()
            .toStdString();
    }

    Installation company{
        QString(
            "FATURINS EMPREINS ZUNOPINS ZUNOPTXT CONTACLI CONTACOM CONTAHCO CONTASUS CONTAEND FATURPED FATURHPE")
            .split(' ')};
    TestUser user;
};

}  // namespace

TEST_F(Mailings, AShortenedTextLosesItsLastLines) {
    company.open();
    user.inForm("TFRMZUNOPTXTINCALT", [&] {
        auto& grid = user.find<QTableWidget>("GRDTEXTOxxTXT");
        ASSERT_GE(grid.rowCount(), 3);
        grid.item(2, 0)->setText("");
        user.press("BTNOK");
    });
    ZUNOPTXT.INCALT(fmALTERACAO);
    EXPECT_EQ(linesOfStandardText(), QStringList{"UM"});
    EXPECT_THAT(printed(
                    user, [] { ZUNOPTXT.LISTA(); }, "standard_texts")
                    .join(' ')
                    .toStdString(),
                HasSubstr("listados: 1"));
}

TEST_F(Mailings, CampaignWritesOnceToEachAddressAndMarksWhoGotIt) {
    const CompanyMail server;
    const std::string report = campaign([&] {
        user.picture("campaign");
        user.showTab("Visualizar");
        EXPECT_THAT(user.text("MEMVISUALIZAR_EMAIL").toStdString(),
                    HasSubstr("Referência: Ferias\n\nUM\n\nTRES"));
    });
    EXPECT_EQ(server.count(), 2);
    EXPECT_THAT(server.log().toStdString(), HasSubstr("to d@d.br e@e.br loja@empresa.br"));
    EXPECT_THAT(report, HasSubstr("Clientes sem E-mail: 3 - PADARIA"));
    EXPECT_THAT(report, HasSubstr("Duplicidade.: 1"));
    EXPECT_EQ(marks(), "ESSE");
}

TEST_F(Mailings, CampaignFailsWhenItsAttachmentHasGone) {
    const CompanyMail server;
    const std::string report =
        campaign([&] { user.find<QLineEdit>("TXTARQANEXO").setText("C:\\REMESSA\\EMP01\\FOI.PDF"); });
    EXPECT_EQ(server.count(), 0);
    EXPECT_THAT(report, HasSubstr("com Erro...............: 2"));
    EXPECT_EQ(marks(), "SSSS");
}

TEST_F(Mailings, DocumentsGoTogetherAndAreRenamedOnlyWhenSent) {
    company.add("CONTACOM", {{"CLIFORCOM", "000123"},
                             {"REFECOM", "4567/1"},
                             {"SITUACOM", "A"},
                             {"NUMNOTACOM", "7"},
                             {"NUMNFECOM", 88},
                             {"FLAG_COM", "        S"}});
    company.add("FATURHPE", {{"NUMEROPED", 1}, {"NUMNFPED", 7}, {"NUMNFEPED", 88}, {"CODVERNFEP", "ABCD"}});
    company.add("CONTACLI", {{"CODIGOCLI", "5/SP"}, {"EMAILCLI", "f@f.br"}});
    for (const char* name :
         {"BOLETO-_-000123-_-4567--1.PDF", "BOLETO-_-000123-_-4567--1.PDFJaEnviado",
          "RECIBOSERVICO-_-5--SP-_-9.PDF", "GUIA-_-000123-_-2.PDF", "CARTACOBRANCA-_-1-_-2.PDF",
          "BOLETO-_-000123.PDF", "NOTA-_-1-_-2.PDF", "BOLETO-_-3-_-2.PDF", "BOLETO-_-4-_-.PDF"})
        put(name);
    EXPECT_THAT(mailDocuments(), HasSubstr("Erro no envio do e-mail...............: 2"));

    const CompanyMail server;
    const std::string report = mailDocuments();
    for (const char* count :
         {"Não identificado....: 1", "Não Considerado...: 1", "No. do Documento..: 1",
          "código do Cliente.: 1", "sem e-mail...................: 1", "E-mail Enviado - Anexos: 2"})
        EXPECT_THAT(report, HasSubstr(count));
    EXPECT_THAT(report, testing::Not(HasSubstr("- considerado")));
    EXPECT_EQ(server.count(), 2);
    EXPECT_TRUE(files::fileExists("C:\\REMESSA\\EMP01\\BOLETO-_-000123-_-4567--1.PDFJaEnviado1"));
    mailDocuments();
    EXPECT_EQ(server.count(), 2);
}

TEST_F(Mailings, OnlySaoPauloShowsNotesAtItsAddress) {
    company.add("CONTACOM", {{"CLIFORCOM", "2"},
                             {"REFECOM", "7"},
                             {"SITUACOM", "A"},
                             {"NUMNOTACOM", "7"},
                             {"NUMNFECOM", 88},
                             {"FLAG_COM", "        S"}});
    company.add("FATURPED", {{"NUMEROPED", 1}, {"NUMNFPED", 7}, {"NUMNFEPED", 88}, {"CODVERNFEP", "ABCD"}});
    const CompanyMail server;
    for (const auto& [city, isShown] : {std::pair{"3550308", true}, {"2611606", false}}) {
        znGERAL.vtCODIGOdoIBGEdaEMPRESA = city;
        put("BOLETO-_-2-_-7.PDF");
        mailDocuments();
        const QString mail = server.content("mail").replace("=\r\n", "");
        EXPECT_TRUE(mail.contains("Documento Fiscal No.: 88"));
        EXPECT_EQ(mail.contains("prefeitura.sp"), isShown) << city;
    }
}

TEST_F(Mailings, EachCustomerGetsHisOwnDocumentsWithLinksToTheirCopiesOnTheSite) {
    const CompanyMail server;
    const TestServer site("ftp");
    ASSERT_TRUE(QDir(site.folder()).mkdir("ftp/docs"));
    TiniTRATA settings(iniCONFIG_EMPRESA);
    const std::pair<QString, QString> account[] = {
        {"HOMEPGFTP", "www.loja.br"}, {"HOSTFTP", "127.0.0.1"}, {"PORTAFTP", QString::number(site.port())},
        {"PASTAFTP", "docs"},         {"USERNAMEFTP", "maria"}, {"PASSWORDFTP", "senha"}};
    for (const auto& [key, value] : account) settings.GRAVACAO_INI("SERVIDORFTP", key, value);
    settings.GRAVACAO_INI("REMESSADEEMAIL", "ENVIAPDFSITE", "S");
    put("GUIAGPS-_-2-_-7.PDF");
    put("GUIAGPS-_-4-_-8.PDF");
    EXPECT_THAT(mailDocuments(), testing::Not(HasSubstr("Erro no envio do arquivo")));
    EXPECT_EQ(site.content("ftp/docs/GUIAGPS-_-2-_-7.PDF") + site.content("ftp/docs/GUIAGPS-_-4-_-8.PDF"),
              "%PDF%PDF");
    const std::string last = server.content("mail").replace("=\r\n", "").toStdString();
    EXPECT_THAT(last, HasSubstr("www.loja.br/GUIAGPS-_-4-_-8.PDF"));
    EXPECT_THAT(last, HasSubstr("Para faze-lo entre em contato conosco."));
    EXPECT_THAT(last, testing::Not(HasSubstr("-_-2-_-")));

    settings.GRAVACAO_INI("SERVIDORFTP", "PASTAFTP", "outra");
    put("GUIAGPS-_-2-_-9.PDF");
    EXPECT_THAT(mailDocuments(), HasSubstr("Erro no envio do arquivo para o Site: GUIAGPS-_-2-_-9.PDF"));
    EXPECT_TRUE(files::fileExists("C:\\REMESSA\\EMP01\\GUIAGPS-_-2-_-9.PDFJaEnviado"));
}

TEST_F(Mailings, DocumentsOfOtherCompaniesAreNotSent) {
    TiniTRATA(iniCONFIG_EMPRESA).GRAVACAO_INI("REMESSADEEMAIL", "DIRBOLETOS", "C:\\REMESSA");  // as it was
    for (const char* folder : {"C:\\REMESSA", "C:\\REMESSA\\EMP02"}) {
        files::makeFolder(folder);
        ASSERT_TRUE(files::writeFile(folder + QString("\\BOLETO-_-2-_-7.PDF"), "%PDF"));
    }
    const CompanyMail server;
    EXPECT_THAT(mailDocuments(), HasSubstr("C:\\REMESSA, que podem ser de outra empresa: 1."));
    EXPECT_EQ(server.count(), 0);
    put("BOLETO-_-2-_-7.PDF");
    mailDocuments();
    EXPECT_EQ(server.count(), 1);
}

TEST(MailingOfDocuments, LeavesOutWhatWasCancelledOrPaidSinceItWasPrinted) {
    OrderCompany orders;
    const CompanyMail server;
    TestUser user;
    const auto mail = [&] {
        DBCLOSEGERAL();  // as the menu finds them
        const QStringList listing = printedOnce(
            user, REMETE_EMAILS, [&] { user.inForm("TFRMZNREMETEEMAIL", [&] { user.press("BTNOK"); }); });
        orders.company.open();
        return listing.join('\n').simplified().toStdString();
    };
    const auto print = [&](const TmanFATURPED& order) {
        const QString slip = QString(order.KTBFATURA[0].PAR_REFEPAR).replace('/', "--");
        for (const QString& name : {pdfNameOf(order, ServiceDocument::Rps), "BOLETO-_-C1-_-" + slip + ".PDF"})
            ASSERT_TRUE(files::writeFile(prDIR_REMESSA() + "\\" + name, "%PDF"));
    };
    for (const int number : {1, 2, 3}) {
        TmanFATURPED order = OrderCompany::serviceOrder(1000);
        if (number == 2) order.campPREREFEPED = "OBRA 1.2";
        order = OrderCompany::saved(order);
        ASSERT_TRUE(issueServiceOrder(order));
        print(order);
        if (number == 1) ASSERT_TRUE(cancelIssuedOrder(order));
        if (number == 2)
            OrderCompany::change("CONTACOM", {"C1", order.KTBFATURA[0].PAR_REFEPAR}, {{"SITUACOM", "T"}});
    }
    // Its corrected order waits under the same reference.
    TmanFATURPED agreed = OrderCompany::serviceOrder(700);
    agreed.campPREREFEPED = "PEDIDO 9";
    agreed = OrderCompany::saved(agreed);
    ASSERT_TRUE(issueServiceOrder(agreed));
    print(agreed);
    ASSERT_TRUE(cancelIssuedOrder(agreed));
    TmanFATURPED corrected = OrderCompany::serviceOrder(600);
    corrected.campPREREFEPED = "PEDIDO 9";
    corrected = OrderCompany::saved(corrected);
    // It has the number of the cancelled RPS.
    TmanFATURPED rental = OrderCompany::serviceOrder(500);
    rental.campTIPOSERPED = "L";
    rental = OrderCompany::saved(rental);
    ASSERT_TRUE(issueServiceOrder(rental));
    ASSERT_TRUE(
        files::writeFile(prDIR_REMESSA() + "\\" + pdfNameOf(rental, ServiceDocument::RentalReceipt), "%PDF"));
    // The paid note has its receipt mailed, and no slip.
    EXPECT_THAT(mail(), testing::AllOf(HasSubstr("cancelados ou liquidados...........: 5"),
                                       HasSubstr("COMPROMISSO JÁ LIQUIDADO"), HasSubstr("Anexos: 4")));
    EXPECT_EQ(server.count(), 1);
    // Its own RPS would have the name of the cancelled one's, which asked for 700.
    ASSERT_TRUE(issueServiceOrder(corrected));
    EXPECT_THAT(mail(), testing::Not(HasSubstr("Anexos")));
    for (const int number : {512, 521}) {  // typed wrongly at first
        ASSERT_EQ(storeNfse(corrected, {number, "ABCD-1234", znGERAL.DATADIA, {}}), NfseStorage::Stored);
        ASSERT_TRUE(
            files::writeFile(prDIR_REMESSA() + "\\" + pdfNameOf(corrected, ServiceDocument::Nfse), "%PDF"));
    }
    EXPECT_THAT(mail(), testing::AllOf(HasSubstr("NÃO TEM NOTA"), HasSubstr("Anexos: 1")));
}

TEST_F(Mailings, OneStationAtATimeSendsTheDocumentsOfAFolder) {
    Installation::Station other([](Installation::Station& station) {
        const StationLock sending(prDIR_REMESSA() + "\\REMESSA.LCK");
        station.ready();
        station.stay();
    });
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.inForm("TFRMZNREMETEEMAIL", [&] {
        user.answer("OUTRA ESTAÇÃO ESTÁ ENVIANDO");
        user.press("BTNOK");
        user.press("BTNCANCELA");
    });
    REMETE_EMAILS();
}
