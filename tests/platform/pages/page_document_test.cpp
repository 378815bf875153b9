#include "platform/pages/page_document.h"

#include "platform/pages/barcode.h"
#include "platform/pages/page_output.h"

namespace {

TEST(PageLayout, GridKeepsItsSizeOrShrinksToTheSheet) {
    const struct {
        PageLayout layout;
        QSizeF page, grid;
    } cases[] = {
        {{.columns = 60}, {210, 297}, {152.4, 279.4}},
        {{.columns = 130, .pitch = Pitch::Cpi15}, {210, 297}, {200, 279.4}},
        {{.columns = 102, .lines = 75, .pitch = Pitch::Cpi15}, {210, 297}, {172.72, 281}},
        {{.columns = 130, .landscape = true}, {297, 210}, {287, 194}},
        {{.lines = 24, .continuous = true}, {203.2, 101.6}, {203.2, 101.6}},
        {{.columns = 40, .lines = 88, .linesPerInch = 8}, {210, 297}, {101.6, 279.4}},
    };
    for (const auto& [layout, page, grid] : cases) {
        SCOPED_TRACE(testing::Message() << layout.columns << " x " << layout.lines);
        EXPECT_EQ(layout.pageSize(), page);
        EXPECT_NEAR(layout.gridArea().width(), grid.width(), 0.01);
        EXPECT_NEAR(layout.gridArea().height(), grid.height(), 0.01);
        EXPECT_NEAR(layout.gridArea().center().x(), page.width() / 2, 0.01);
        EXPECT_LE(layout.gridArea().bottom(), page.height());
    }
}

TEST(PageFont, WrapsAtBlanksAndCutsLongWords) {
    const PageFont font{.points = 8};
    const QString text =
        "Documento emitido por ME ou EPP\r\n\nPNEUMOULTRAMICROSCOPICOSSILICOVULCANOCONIOTICO fim";
    const QStringList lines = wrapText(text, font, 30);
    for (const QString& line : lines) EXPECT_LE(textWidth(line, font), 30) << line.toStdString();
    EXPECT_EQ(lines.join("").remove(' '), QString(text).remove(' ').remove('\r').remove('\n'));
    EXPECT_EQ(lines[0], "Documento emitido por");
    EXPECT_EQ(lines[2], "");
    EXPECT_TRUE(wrapText("", font, 30).isEmpty());
    EXPECT_NEAR(textWidth("0000000000", {.points = 12, .family = PageFont::Family::Mono}), 25.4, 0.02);
}

TEST(Page, TextBlockPlacesOnlyWhatFits) {
    PageDocument document;
    Page& page = document.addPage();
    const PageFont font{.points = 10};
    EXPECT_EQ(page.textBlock({10, 10, 50, 2.5 * lineHeight(font)}, "um\ndois\ntrês", font, Qt::AlignBottom),
              2);
    const std::vector<Page::Drawing> texts = page.drawings();
    ASSERT_EQ(texts.size(), 2u);
    const auto& last = std::get<Page::Text>(texts[1]);
    EXPECT_EQ(last.text, "dois");
    EXPECT_LT(last.position.y(), 10 + 2.5 * lineHeight(font));
    EXPECT_GT(last.position.y(), 10 + 2 * lineHeight(font));
}

TEST(Page, BarcodesHaveTheModulesOfTheirKind) {
    const auto modules = [](BarcodeKind kind, const QString& text) {
        const QRectF area = barcodeModules(kind, text).boundingRect();
        return QSize(int(area.right()), int(area.bottom()));
    };
    EXPECT_EQ(modules(BarcodeKind::Ean, "7891000315507"), QSize(95, 1));
    EXPECT_EQ(modules(BarcodeKind::Interleaved2of5, "12345678"), QSize(81, 1));
    // 44 digits in pairs, with start, check and stop signs.
    EXPECT_EQ(modules(BarcodeKind::Code128, QString(44, '7')), QSize((1 + 22 + 1) * 11 + 13, 1));
    EXPECT_EQ(modules(BarcodeKind::QrCode, "NFE"), QSize(21, 21));

    PageDocument document;
    Page& page = document.addPage();
    EXPECT_FALSE(page.barcode({0, 0, 40, 10}, BarcodeKind::Ean, "7891000315508"));  // wrong check digit
    EXPECT_FALSE(page.barcode({0, 0, 40, 10}, BarcodeKind::Interleaved2of5, "12A4"));
    EXPECT_FALSE(page.barcode({0, 0, 40, 10}, BarcodeKind::Code128, ""));
    EXPECT_TRUE(page.drawings().empty());
}

TEST(PlainText, KeepsColumnsAndLosesNoText) {
    PageDocument document;
    Page& page = document.addPage();
    page.cellBox(1, 1, 3, 30);
    page.write(1, 4, "Itens");
    page.write(2, 3, "João\tCaçapava");
    page.cellRule(4, 1, 30);
    page.write(4, 10, "Total");
    page.write(6, 20, "1,00");
    page.write(6, 1, "Código 1");
    page.write(7, 1, "vinte e cinco letras aqui", CellStyle::Cpi20);
    page.write(7, 15, "depois");
    document.addPage().write(1, 1, "página 2");
    EXPECT_EQ(plainText(document),
              "+--Itens---------------------+\r\n"
              "| João Caçapava              |\r\n"
              "+----------------------------+\r\n"
              "---------Total----------------\r\n"
              "\r\n"
              "Código 1           1,00\r\n"
              "vinte e cinco letras aqui depois\r\n"
              "página 2\r\n");

    PageDocument plain("", {.accents = false});
    plain.addPage().write(1, 1, "Relação do Nº 1 às 2½ h de José");
    EXPECT_EQ(plainText(plain), "Relacao do No 1 as 2½ h de Jose\r\n");
}

}  // namespace

TEST(LongDocument, PagesKeepWhatTheyHaveAndTakeMore) {
    constexpr int pages = 2100;
    QImage logo(2, 1, QImage::Format_RGB32);
    logo.fill(Qt::red);
    PageDocument document;
    for (int number = 0; number < pages; ++number) {
        Page& page = document.addPage();
        page.cellBox(1, 1, 4, 30 + number);
        page.cellRules(5, 2, "a--b");
        page.cellPicture(2, 2, logo, {21, 20});
        page.write(2, 3, QString("Página %1").arg(number), CellStyle::Bold);
    }
    for (const int page : {0, pages - 2}) {
        document.page(page).cellRule(6, 1, 9);
        const std::vector<Page::Drawing> drawings = document.page(page).drawings();
        ASSERT_EQ(drawings.size(), 4U);
        EXPECT_EQ(std::get<Page::CellFrame>(drawings[0]).lastColumn, 30 + page);
        EXPECT_EQ(std::get<Page::CellRules>(drawings[1]).signs, "a--b");
        EXPECT_EQ(std::get<Page::CellPicture>(drawings[2]).picture, logo);
        EXPECT_EQ(std::get<Page::CellPicture>(drawings[2]).size, QSizeF(21, 20));
        EXPECT_EQ(std::get<Page::CellFrame>(drawings[3]).line, 6);
        document.page(page).write(1, 1, "depois");
        const std::vector<Page::CellText> texts = document.page(page).cellTexts();
        ASSERT_EQ(texts.size(), 2U);
        EXPECT_EQ(texts[0].text, QString("Página %1").arg(page));
        EXPECT_TRUE(texts[0].line == 2 && texts[0].column == 3 && texts[0].styles == CellStyle::Bold);
        EXPECT_EQ(texts[1].text, "depois");
    }
}

TEST(PageTexts, ComeBackAsTheyWereWritten) {
    PageDocument document;
    Page& page = document.addPage();
    const std::vector<Page::CellText> written = {{3, 1, {}, "Nota"},      {3, 6, {}, "ção"},
                                                 {3, 9, {}, "1.234,50"},  {3, 18, CellStyle::Bold, "S"},
                                                 {3, 60, {}, "longe"},    {3, 62, {}, "über"},
                                                 {4, 66, {}, "nova"},     {4, 70, {}, "junto"},
                                                 {4, 105, {}, "30 mais"}, {4, 143, {}, "31 mais"}};
    for (const auto& [line, column, styles, text] : written) page.write(line, column, text, styles);
    const std::vector<Page::CellText> texts = page.cellTexts();
    ASSERT_EQ(texts.size(), written.size());
    for (size_t i = 0; i < texts.size(); ++i) {
        EXPECT_EQ(texts[i].text, written[i].text);
        EXPECT_TRUE(texts[i].line == written[i].line && texts[i].column == written[i].column &&
                    texts[i].styles == written[i].styles)
            << i;
    }
}
