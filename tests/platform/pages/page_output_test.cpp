#include "platform/pages/page_output.h"

#include <QPrinter>
#include <QRegularExpression>

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/pages/page_document.h"
#include "support/paths.h"
#include "support/pdf_files.h"

namespace {

class Output : public testing::Test {
  protected:
    Output() { files::useInstallation(testOutputFolder()); }
};

// Markers at fixed columns behind texts of all styles: whatever stands in front, they are where their column
// is.
TEST_F(Output, PdfHasEachCellAtItsPlace) {
    const PageLayout layouts[] = {
        {},
        {.columns = 130, .pitch = Pitch::Cpi15},
        {.columns = 132, .pitch = Pitch::Cpi17, .linesPerInch = 8},
        {.columns = 130, .landscape = true},
        {.lines = 24, .continuous = true},
    };
    const CellStyles styles[] = {{},
                                 CellStyle::Bold,
                                 CellStyle::Italic | CellStyle::Underline,
                                 CellStyle::Cpi12,
                                 CellStyle::Cpi20 | CellStyle::Expanded,
                                 CellStyle::Normal};
    for (const PageLayout& layout : layouts) {
        SCOPED_TRACE(testing::Message() << layout.columns << " columns, pitch " << int(layout.pitch));
        PageDocument document("Colunas", layout);
        Page& page = document.addPage();
        int line = 0;
        for (const CellStyles style : styles) {
            page.write(++line, 1, "Ação", style);
            for (const int column : {20, 41, 75}) page.write(line, column, QString("M%1").arg(column));
        }
        ASSERT_TRUE(writePdf(document, "C:\\COLUNAS.PDF"));
        const QString words = outputOf("pdftotext", {"-bbox", files::hostPath("C:\\COLUNAS.PDF"), "-"});
        static const QRegularExpression marker("xMin=\"([0-9.]+)\" yMin.*>M([0-9]+)<");
        const QRectF grid = layout.gridArea();
        const QSizeF cell = layout.cellSize();
        int markers = 0;
        for (auto match = marker.globalMatch(words); match.hasNext(); ++markers) {
            const QRegularExpressionMatch word = match.next();
            const double left = word.captured(1).toDouble() * 25.4 / 72;
            const double column = (left - grid.left()) / cell.width() + 1;
            EXPECT_NEAR(column, word.captured(2).toInt(), 0.2) << word.captured(0).toStdString();
        }
        EXPECT_EQ(markers, 3 * line);
    }
}

TEST_F(Output, PdfTextIsSelectableAndItsFontsAreInside) {
    PageDocument document("Relação de Clientes");
    Page& page = document.addPage();
    page.write(1, 1, "COMERCIAL SÃO JOÃO LTDA", CellStyle::Bold);
    page.write(2, 1, "000123  Irmãos Ávila & Cia    São José dos Campos   1.234,56");
    page.text({10, 100}, "Não gera direito a crédito fiscal", {.family = PageFont::Family::Serif});
    page.text({100, 200}, "CANCELADA", {.points = 25}, Qt::AlignHCenter, 45);
    document.addPage().write(66, 1, "última linha");
    ASSERT_TRUE(writePdf(document, "C:\\TEXTO.PDF"));

    const QString path = files::hostPath("C:\\TEXTO.PDF");
    const QString text = outputOf("pdftotext", {"-layout", path, "-"});
    for (const QString part : {"COMERCIAL SÃO JOÃO LTDA", "000123 Irmãos Ávila & Cia", "São José dos Campos",
                               "1.234,56", "Não gera direito a crédito fiscal", "última linha"})
        EXPECT_TRUE(text.simplified().contains(part)) << part.toStdString() << "\n" << text.toStdString();
    const QStringList fonts = outputOf("pdffonts", {path}).trimmed().split('\n').mid(2);
    EXPECT_EQ(fonts.size(), 4);
    for (const QString& font : fonts) EXPECT_TRUE(font.contains("yes")) << font.toStdString();
    EXPECT_TRUE(outputOf("pdfinfo", {path}).contains(QRegularExpression("Title: +Relação de Clientes")));
}

TEST_F(Output, FilesThatCannotBeWrittenAreReported) {
    PageDocument document;
    EXPECT_FALSE(writePdf(document, "C:\\VAZIO.PDF"));  // a PDF without pages is none
    EXPECT_FALSE(files::fileExists("C:\\VAZIO.PDF"));
    document.addPage().write(1, 1, "ação");
    EXPECT_FALSE(writePdf(document, "C:\\NAO_EXISTE\\A.PDF"));
    EXPECT_FALSE(writeTextFile(document, "C:\\NAO_EXISTE\\A.TXT"));
    EXPECT_FALSE(writePdf(document, "Q:\\A.PDF"));
    ASSERT_TRUE(writeTextFile(document, "C:\\A.TXT"));
    EXPECT_EQ(files::readFile("C:\\A.TXT"), QByteArray("a\xE7\xE3o\r\n"));
}

TEST_F(Output, PrintsTheChosenPages) {
    PageDocument document("Etiquetas", {.landscape = true});
    for (int i = 1; i <= 5; ++i) document.addPage().write(1, 1, "folha " + QString::number(i));
    QPrinter printer(QPrinter::HighResolution);
    printer.setOutputFileName(files::hostPath("C:\\IMPRESSO.PDF"));
    preparePrinter(printer, document);
    printer.setFromTo(2, 3);
    ASSERT_TRUE(printDocument(document, printer));
    const QString path = files::hostPath("C:\\IMPRESSO.PDF");
    EXPECT_EQ(outputOf("pdftotext", {path, "-"}).simplified(), "folha 2 folha 3");
    EXPECT_TRUE(
        outputOf("pdfinfo", {path}).contains(QRegularExpression("Page size: +84[12][.0-9]* x 59[56]")));

    EXPECT_FALSE(printDocument(document, "impressora que não existe"));
}

}  // namespace
