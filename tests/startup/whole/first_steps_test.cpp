// The manual's way from the first login to the first NF-e, with nothing typed but what it names. Its pictures in
// docs/primeiros-passos are the ones that this test leaves.
#include <QMenuBar>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextBrowser>

#include "startup/whole/new_office.h"

namespace {

struct FirstSteps : NewOffice {
    // A small company, whose test notes the authority accepts.
    Entries testCompany() const {
        Entries entries = company();
        for (auto& [control, text] : entries)
            if (control.endsWith("AMBIENTE")) text = "Homologação";
        entries.removeIf([](const auto& entry) {
            return QStringList{"TXTALIQPISCAL", "TXTALIQFINCAL", "RADTIPOEMPIPI"}.contains(entry.first);
        });
        return entries + Entries{{"tab", "Fiscal"}, {"RADTIPOEMPSIM", "Micro"}};
    }
    // With the registers of the first one, whose numbers and receivables the test notes leave alone.
    void beginTestCompany() {
        inList("emp_zunoempr", "TFRMZUNOEMPRMANUT", [&] {
            fillIn("TFRMZUNOEMPRINCALT", {{"TXTEMPNOME", "TESTES"},
                                          {"TXTEMPDIRETOR", "TESTES"},
                                          {"TXTEMPMODELO", KDIR_PRIMEIRA_EMPRESA}});
            user.answer("ELIMINAR todos os dados existentes", "Sim");
            user.answer("EMPRESA CRIADA COM SUCESSO");
            fillIn("TFRMINSdaEMPRESA", {{"tab", "NF-eletrônica"}, {"RADNFEmAMBIENTE", "Homologação"}});
            fillIn("TFRMINSdoMODULO");
            user.press("BTNNOVO");
        });
    }
};

TEST_F(FirstSteps, EndInAnAuthorisedNote) {
    logIn();
    user.inForm("TFRMINSdaEMPRESA", [&] {
        enter(testCompany());
        user.picture("first_steps_company");
        user.press("BTNOK");
    });
    fillIn("TFRMINSdoMODULO");
    INI_SETUP({});
    installCertificate();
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
           {"TXTEMAILCLI", "compras@cliente.example"}});
    addTo("arq_estoqclf", "TFRMESTOQCLFINCALT",
          {{"TXTCODIGOCLF", "01"}, {"TXTNOMECLF", "PARAFUSOS"}, {"TXTCODNCMCLF", "73181500"}});
    addTo("arq_cadmat", "TFRMESTOQMATINCALT",
          {{"TXTCODIGOMAT", "P1"},
           {"TXTNOMEMAT", "PARAFUSO"},
           {"TXTCODUNIMAT", "UN"},
           {"TXTCODTMAMAT", "00"},
           {"tab", "Fiscal"},
           {"TXTCLASFISMAT", "01"}});
    addTo("arq_estoqred", "TFRMESTOQREDINCALT",
          {{"TXTCLASFISRED", "01"}, {"TXTESTADORED", "SP"}, {"TXTAICMPRORED", "18"}});
    inList("arq_livrofis", "TFRMZNMANUT", [&] {
        user.type("TXTCHAVEPESQ", "5102");
        fillIn("TFRMLIVROFISINCALT", {{"tab", "Parâmetros"},
                                      {"TXTCSTICMFIS", "000"},
                                      {"TXTCSTPISFIS", "49"},
                                      {"TXTCSTFINFIS", "49"},
                                      {"TXTCSTIPIFIS", "53"},
                                      {"TXTCSOSNFIS", "102"}});
        user.press("BTNALTERA");
    });
    beginTestCompany();
    inList("ped_faturped", "TFRMFATURPEDMANUT", [&] {
        user.inForm("TFRMZNOPCAOcomTREE", [&] { user.key(Qt::Key_Return); });
        user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
            enter({{"TXTCODCLIPED", "C1"},
                   {"TXTCODFISPED1", "5102"},
                   {"TXTCODTCPPED", "AV"},
                   {"RADDESTMERPED", "Consumidor Final"}});
            user.inForm("TFRMPEDDIGPRODUTO", [&] {
                enter({{"TXTCODMATPEM", "P1"}, {"TXTQTDITEPEM", "3"}, {"TXTCUSDIGPEM", "10"}});
                user.picture("first_steps_item");
                enter({{"BTNOKMAT", ""}, {"BTNSAIDA", ""}});
            });
            user.press("BTNPRODUTOS");
            user.picture("first_steps_order");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
    });
    report("ped_RemessaXMKProduto", [&] {
        user.inForm("TFRMAEXREMESSAXMLPRODUTO", [&] {
            user.picture("first_steps_remittance");
            user.press("BTNOK");
        });
    });
    report("ped_retornoXMLprodutoSEFAZ");
    EXPECT_EQ(authority->authorised().size(), 1);
    EXPECT_EQ(rows("FATURPED.DBF", "SITUAPED NUMNFPED VALCONTPED"), "S|1|30");
    EXPECT_EQ(rows("C:\\ZUNO\\" + KDIR_PRIMEIRA_EMPRESA + "\\FATURPED.DBF", "NUMEROPED"), "");
}

// Nothing has to be installed for it.
TEST_F(FirstSteps, StandInTheSystemsManualWithTheirPictures) {
    logInAndDescribeCompany();
    user.inForm("TFRMPRIMEIROSPASSOS", [&] {
        auto& page = user.find<QTextBrowser>("TXTMANUAL");
        EXPECT_TRUE(page.toPlainText().contains("Remessa de NFeM para aprovação na Sefaz"));
        const QRegularExpression picture("<img src=\"([^\"]+)\"");
        int pictures = 0;
        for (const auto& found : picture.globalMatch(page.toHtml())) {
            ++pictures;
            EXPECT_FALSE(
                page.loadResource(QTextDocument::ImageResource, found.captured(1)).value<QImage>().isNull())
                << found.captured(1).toStdString();
        }
        EXPECT_EQ(pictures, 4);
        user.picture("first_steps_manual");
        user.press("BTNSAIDA");
    });
    menu("aju_manual");
}

// Chapters and tasks stand in its contents, links lead to a heading, and clerks find the menus that it names.
TEST_F(FirstSteps, AreFollowedByTasksThatAreFoundByLinksAndWords) {
    logInAndDescribeCompany();
    QSet<QString> menus;
    const std::function<void(const QWidget&, const QString&)> walk = [&](const QWidget& menu,
                                                                         const QString& before) {
        for (const QAction* action : menu.actions()) {
            const QString path = before + action->text().remove('&').trimmed();
            menus << path;
            if (action->menu()) walk(*action->menu(), path + " > ");
        }
    };
    walk(window.AMMPRINCIPAL, {});
    user.inForm("TFRMPRIMEIROSPASSOS", [&] {
        auto& page = user.find<QTextBrowser>("TXTMANUAL");
        QStringList links, headings;
        for (QTextBlock block = page.document()->begin(); block.isValid(); block = block.next()) {
            if (block.blockFormat().headingLevel() > 1 && !block.text()[0].isDigit())
                headings << '#' + block.charFormat().anchorNames().value(0);
            for (auto part = block.begin(); !part.atEnd(); ++part) {
                const QTextCharFormat format = part.fragment().charFormat();
                const QString text = part.fragment().text(), link = format.anchorHref();
                if (link.startsWith('#')) links << link;
                if (format.fontItalic() && text.contains(" > "))
                    EXPECT_TRUE(menus.contains(text)) << text.toStdString();
            }
        }
        headings.removeOne("#sumário");
        EXPECT_THAT(links, testing::IsSupersetOf(headings));
        for (const QString& link : links) {
            page.verticalScrollBar()->setValue(0);
            page.setSource(page.source().resolved(link));
            EXPECT_GT(page.verticalScrollBar()->value(), 0) << link.toStdString();
        }
        user.press("BTNVOLTA");

        user.type("TXTPROCURA", "ate a PRIMEIRA nota");
        user.key(Qt::Key_Return);
        EXPECT_EQ(page.textCursor().selectedText(), "Até a primeira nota");
        user.picture("manual_search");
        const char* const namedByRefusedOrders = "Usar um CFOP pela primeira vez";
        user.type("TXTPROCURA", namedByRefusedOrders);
        user.key(Qt::Key_Return);
        EXPECT_EQ(page.textCursor().selectedText(), namedByRefusedOrders);
        user.key(Qt::Key_Escape);
    });
    menu("aju_manual");
}

}  // namespace
