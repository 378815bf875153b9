#include "documents/nfe/danfe.h"

#include <QFileDialog>

#include "documents/nfe/danfe_printing.h"
#include "einvoice/events/event_recording.h"
#include "framework/tables/data_modules.h"
#include "nfe_model/document.h"
#include "orders/order_tables.h"
#include "platform/files/file_operations.h"
#include "platform/pages/page_document.h"
#include "platform/pages/page_output.h"
#include "support/nfe/issued_note.h"
#include "support/pdf_files.h"

// The notes here name only what they need.
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"

namespace {

using testing::AllOf;
using testing::Not;

QString keyReadFrom(const QString& name, int page) {
    const QString stem = testOutputFolder() + '/' + name, number = QString::number(page);
    outputOf("pdftoppm", {"-r", "200", "-gray", "-singlefile", "-f", number, stem + ".pdf", stem});
    return outputOf("zbarimg", {"-q", "--raw", stem + ".pgm"}).trimmed();
}

// Words up to exactly this length, the last of which is the mark.
QString filled(int length, const QString& mark) {
    return QString("COMERCIO WM DE MAQUINAS ").repeated(length).left(length - mark.size() - 1) + ' ' + mark;
}

TNFe longestNote() {
    TNFe note;
    note.infNFe.ID = "35240511222333000181550010000012341070012342";
    note.procNFe = {
        .dhRecbto = QDateTime({2024, 5, 17}, {14, 3, 59}), .nProt = "135240000000001", .cStat = 100};
    note.Ide = {.natOp = filled(60, "NATUREZA"),
                .serie = 1,
                .nNF = 1234,
                .dEmi = note.procNFe.dhRecbto,
                .tpNF = tnSaida};
    const TEndereco address{
        filled(60, "RUA"), "12345", filled(60, "SALA"), filled(60, "BAIRRO"), 0, filled(40, "CIDADE"), "SP",
        1001000,           1058,    "BRASIL",           "1332221000"};
    note.Emit = {"11222333000181", filled(60, "EMITENTE"), {}, address, "110042490114"};
    note.Dest = {"45997418000153", {}, filled(60, "DESTINO"), address, inContribuinte, "110042490114"};
    note.Transp.Transporta = {
        "45997418000153", filled(60, "FRETE"), "110042490114", filled(60, "ESTRADA"), "SANTOS", "SP"};
    note.Transp.Vol = {{3, "CAIXA", "ACME", "1/3", 10.5, 12}};
    note.Total.ICMSTot.vProd = note.Total.ICMSTot.vNF = 9999999999999.99;
    for (int number = 1; number <= 25; ++number)
        note.Cobr.Dup.push_back({QString::number(number), QDate(2024, 6, 1).addMonths(number), 1234567.89});
    for (int number = 1; number <= 100; ++number) {
        TDetCollectionItem& item = note.Det.emplace_back();
        item.Prod = {.cProd = QString("P%1#").arg(number),
                     .xProd = "PARAFUSO SEXTAVADO",
                     .NCM = "73181500",
                     .CFOP = "5102",
                     .uCom = "UN",
                     .qCom = 1.125,
                     .vUnCom = 0.123456,
                     .vProd = 1234.5};
        item.vIPIDevol = 0.5;
        if (number % 20 != 2) continue;
        item.Prod.xProd = filled(120, "PRODUTO");
        item.infAdProd = filled(500, "ADICIONAL");
        item.Prod.qCom = item.Prod.vUnCom = item.Prod.vProd = item.Imposto.ICMS.vBC =
            item.Imposto.ICMS.vICMS = 99999999.99;
    }
    note.InfAdic = {filled(2000, "FISCO"), filled(5000, "ULTIMA")};
    return note;
}

TEST(DanfeSheets, NothingIsCutFromTheLongestNoteAndEverySheetHasItsKey) {
    Installation company;
    QImage logo(200, 120, QImage::Format_RGB32);
    logo.fill(Qt::darkCyan);
    ASSERT_TRUE(logo.save(files::hostPath("C:\\LOGO.BMP")));
    const TNFe note = longestNote();
    PageDocument pages;
    TNFeDANFERaveCB printout(pages);
    printout.Logo = "C:\\LOGO.BMP";
    printout.CNPJdoLogo = note.Emit.CNPJCPF;
    printout.ExibirResumoCanhoto = true;
    printout.ImprimirDANFE(&note);
    ASSERT_TRUE(writePdf(pages, "C:\\DANFE.PDF"));

    const QString text = textOfPdf("C:\\DANFE.PDF", "danfe-longest");
    for (int item = 1; item <= 100; ++item) EXPECT_EQ(text.count(QString("P%1#").arg(item)), 1) << item;
    for (const char* piece :
         {"NATUREZA", "EMITENTE", "DESTINO", "SALA", "BAIRRO", "CIDADE", "FRETE", "ESTRADA", "FISCO",
          "ULTIMA", "IPI DEVOLVIDO: R$ 50,00", "0,123456", "1,125", "9.999.999.999.999,99", "01/07/2026",
          "3524 0511 2223 3300 0181 5500 1000 0012 3410 7001 2342"})
        EXPECT_THAT(text, Says(piece));
    EXPECT_EQ(text.count(" ADICIONAL "), 5);
    const int sheets = pages.pageCount();
    for (int sheet = 1; sheet <= sheets; ++sheet)
        EXPECT_THAT(text, Says(QString("FOLHA %1/%2").arg(sheet).arg(sheets)));
    EXPECT_EQ(keyReadFrom("danfe-longest", 1), note.infNFe.ID);
    EXPECT_EQ(keyReadFrom("danfe-longest", sheets), note.infNFe.ID);

    printout.MostrarPreview = false;
    printout.NumCopias = 2;
    printout.ImprimirDANFE(&note);
    EXPECT_EQ(pages.pageCount(), 3 * sheets);
}

TEST(DanfeSheets, ANoteThatIsNotPlainlyValidSaysSo) {
    const auto mark = [](const std::function<void(TNFe&)>& change, bool isCancelled = false) {
        TNFe note;
        note.infNFe.ID = QString(44, '1');
        note.procNFe = {.nProt = "1", .cStat = 100};
        change(note);
        PageDocument pages;
        TNFeDANFERaveCB printout(pages);
        printout.NFeCancelada = isCancelled;
        printout.ImprimirDANFE(&note);
        return pages.page(0).watermarkText();
    };
    EXPECT_EQ(mark([](TNFe& note) { note.procNFe.cStat = 150; }), "");
    EXPECT_EQ(mark([](TNFe& note) { note.Ide.tpAmb = taHomologacao; }), "SEM VALOR FISCAL");
    EXPECT_EQ(mark([](TNFe& note) { note.procNFe = {}; }), "SEM VALOR FISCAL");
    EXPECT_EQ(mark([](TNFe& note) { note.procNFe.cStat = 302; }), "USO DENEGADO");
    EXPECT_EQ(mark([](TNFe&) {}, true), "NF-e CANCELADA");
}

// Looks at the name that a file dialog offers, and cancels it.
struct ReadsTheProposedFile : dialogs::User {
    ReadsTheProposedFile() : before(dialogs::setUser(this)) {}
    ~ReadsTheProposedFile() override { dialogs::setUser(before); }
    int answer(QDialog& dialog) override {
        if (const auto* files = qobject_cast<QFileDialog*>(&dialog)) file = files->selectedFiles().value(0);
        return QDialog::Rejected;
    }
    dialogs::User* before;
    QString file;
};

struct Printouts : IssuedNote {
    // Into a PDF file; returns its text.
    QString print(void (*function)(), const char* form, const std::function<void()>& fill,
                  const QString& name) {
        user.inForm("TFRMIMPTESTAIMPRAVE", [&] { user.press("BTNPDF"); });
        user.inForm(form, [&] {
            fill();
            user.press("BTNOK");
        });
        user.choosePath("C:\\SAIDA.PDF");
        user.answer("já concluída");
        function();
        return textOfPdf("C:\\SAIDA.PDF", name);
    }
    QString printOrders(const QString& first, const QString& last, const QString& name) {
        return print(
            REL_rvEMISSAOdeNFePRODUTO, "TFRMRELrvEMISSAOdeNFePRODUTO",
            [&] {
                user.type("TXTNUMEROPEDINI", first);
                user.type("TXTNUMEROPEDFIN", last);
            },
            name);
    }
};

TEST_F(Printouts, OrdersArePrintedAsTheyAreAndOnlyAuthorisedOnesAreMailed) {
    Draft ofFormerMonth;
    ofFormerMonth.order.campREGITRIPED = "1";
    ofFormerMonth.line().PEM_CSOSNPEM = "101";
    ofFormerMonth.product.allowsSimplesCredit = true;
    ofFormerMonth.rates.simplesCredit = 2.5;
    company.change("EMPREINS", {{"ALIQSIMCAL", 3.1}});
    const TmanFATURPED issued = stored(1), unsent = stored(addOrder(ofFormerMonth));
    const QString text = printOrders("1", "2", "danfe-orders");
    EXPECT_THAT(text, AllOf(Says(issued.campPROTNFEPED), Says("JOAO e FILHOS C1"), Says("CABO <5M"),
                            Says("123,40"), Says("SEM AUTORIZAÇÃO DE USO"), Says("de 3,10%")));
    EXPECT_EQ(keyReadFrom("danfe-orders", 1), issued.campIDENFEPED);
    EXPECT_EQ(*stored(2).asLoaded, *unsent.asLoaded);
    EXPECT_EQ(authority.authorised().size(), 1);

    EXPECT_EQ(mail.count(), 1);
    EXPECT_THAT(QString(mail.content("mail")),
                AllOf(Says("NFeM-000101-procNFe.xml"), Says(issued.campIDENFEPED + "-nfe.PDF")));
    EXPECT_THAT(textOfPdf(PREP_NOMEdoARQUIVOdaNFEemPDF(issued.campIDENFEPED), "danfe-one"),
                Not(Says("SEM ")));

    user.inForm("TFRMIMPTESTAIMPRAVE", [&] { user.press("BTNVIDEO"); });
    user.inForm("TFRMRELrvEMISSAOdeNFePRODUTO", [&] {
        user.type("TXTNUMEROPEDINI", "1");
        user.type("TXTNUMEROPEDFIN", "1");
        user.press("CHKENVIAEMAIL");
        user.press("BTNOK");
    });
    user.inForm("preview", [&] {
        ReadsTheProposedFile reader;
        user.press("savePdf");
        EXPECT_THAT(reader.file, Says("DANFE 101.PDF"));
        user.key(Qt::Key_Escape);
    });
    REL_rvEMISSAOdeNFePRODUTO();

    company.change("FATURPED", {{"SITUAPED", "C"}});
    EXPECT_THAT(printOrders("1", "1", "danfe-cancelled").remove(' '), Says("CANCELADA"));
    company.change("FATURPED", {{"SITUAPED", "D"}});
    printOrders("1", "1", "danfe-denied");
    EXPECT_EQ(mail.count(), 1);
}

TEST_F(Printouts, ACompanyWithoutMailIsToldSoOnceForAllNotes) {
    send(addOrder());
    collect();
    TiniTRATA(iniCONFIG_EMPRESA).GRAVACAO_INI("SERVIDOREMAIL", "EMAILEMPRESA", "");
    user.inForm("TFRMIMPTESTAIMPRAVE", [&] { user.press("BTNPDF"); });
    user.inForm("TFRMRELrvEMISSAOdeNFePRODUTO", [&] {
        user.type("TXTNUMEROPEDINI", "1");
        user.type("TXTNUMEROPEDFIN", "2");
        user.press("BTNOK");
    });
    user.choosePath("C:\\SAIDA.PDF");
    user.answer("NÃO FOI DEFINIDO AINDA O E-MAIL DO REMETENTE");
    user.answer("já concluída");
    REL_rvEMISSAOdeNFePRODUTO();
}

TEST_F(Printouts, AChosenFileIsHeldAgainstItsOrderAndMustBeANote) {
    company.change("FATURPED", {{"SITUAPED", "C"}});
    const auto choose = [&] { user.type("TXTARQUIVO", documents("procNFe").at(0)); };
    EXPECT_THAT(print(REL_DANFEAVULSO, "TFRMRELDANFEAVULSO", choose, "danfe-file").remove(' '),
                Says("CANCELADA"));

    ASSERT_TRUE(files::writeFile(documents("procNFe").at(0), "<html></html>"));
    user.inForm("TFRMIMPTESTAIMPRAVE", [&] { user.press("BTNVIDEO"); });
    user.inForm("TFRMRELDANFEAVULSO", [&] {
        choose();
        user.press("BTNOK");
    });
    user.answer("ERRO DE FORMATAÇÃO");
    REL_DANFEAVULSO();
}

TEST_F(Printouts, EachNoteOfAFileIsPrintedUnlessItIsACoupon) {
    send(addOrder());
    collect();
    QString both;
    for (const QString& file : documents("procNFe"))
        both +=
            TznxmlTRATA::EXTRACAOdeTAGdoXML(QString(files::readFile(file).value()), "nfeProc", extxmlCOMaTAG);
    ASSERT_TRUE(files::writeFile("C:\\DUAS.XML", ("<notas>" + both + "</notas>").toUtf8()));
    const auto choose = [&] { user.type("TXTARQUIVO", "C:\\DUAS.XML"); };
    EXPECT_THAT(print(REL_DANFEAVULSO, "TFRMRELDANFEAVULSO", choose, "danfe-two"),
                AllOf(Says(stored(1).campPROTNFEPED), Says(stored(2).campPROTNFEPED)));

    ASSERT_TRUE(files::writeFile("C:\\DUAS.XML", both.replace("<mod>55<", "<mod>65<").toUtf8()));
    user.inForm("TFRMIMPTESTAIMPRAVE", [&] { user.press("BTNVIDEO"); });
    user.inForm("TFRMRELDANFEAVULSO", [&] {
        choose();
        user.press("BTNOK");
    });
    user.answer("NFC-e (MODELO 65)");
    REL_DANFEAVULSO();
}

TEST_F(Printouts, TheLastLetterIsPrintedFromItsStoredEvent) {
    const OpenTables tables(PEDIDOdeVENDAS_ARQUIVOS());
    TznTRATANFeM invoices;
    ASSERT_TRUE(invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA));
    TmanFATURPED order = stored(1);
    for (int sequence = 1; const QString& text : {QString("A primeira correcao"), filled(1000, "<FIM>")})
        ASSERT_TRUE(recordCorrection(
            order, registerCorrection(invoices, order, sequence++, text, "comhoraatual").value()));
    const QString text = print(
        REL_CCELETRONICA, "TFRMRELrvCCELETRONICA", [&] { user.type("TXTNUMNFPED", "101"); }, "letter");
    EXPECT_THAT(text, AllOf(Says("<FIM>"), Says("a data de emissao ou de saida."), Says("JOÃO & FILHOS C1"),
                            Not(Says("primeira"))));
}

}  // namespace
