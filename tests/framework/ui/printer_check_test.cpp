#include "framework/ui/printer_check.h"

#include "platform/pages/page_document.h"
#include "platform/pages/page_output.h"
#include "support/installed_printer.h"
#include "support/ui/test_user.h"

TEST(PrinterCheck, DescribesTheDefaultPrinter) {
    const QStringList printers = {"HP LaserJet", "EPSON LX-300+", "okidata"};
    const auto describe = [&](const char* chosen) { return IDENTIFICA_IMPRESSORA_PADRAO(printers, chosen); };
    EXPECT_EQ(describe("EPSON LX-300+"), "Impressora Padrão: EPSON LX-300+ (2a. de 3): Matricial");
    EXPECT_EQ(describe("HP LaserJet"), "Impressora Padrão: HP LaserJet (1a. de 3): Gráfica");
    EXPECT_EQ(describe("okidata"), "Impressora Padrão: okidata (3a. de 3): Gráfica");
    EXPECT_EQ(describe(""), "Impressora: Não tem impressora Padrão");
    EXPECT_EQ(IDENTIFICA_IMPRESSORA_PADRAO({}, ""), "Impressora: Nenhuma disponível");
}

TEST(PrinterCheck, ThePrinterThatIsChosenGetsAllThatFollows) {
    InstalledPrinter printers({"BALCAO", "EXPEDICAO"});
    TestUser user;
    user.inForm("TFRMSETUPIMPRESSORA", [&] {
        user.choose("LBXIMPRESSORAS", "EXPEDICAO");
        user.press("BTNOK");
    });
    SETUPdaIMPRESSORA();
    PageDocument document("Lista");
    document.addPage().write(1, 1, "folha");
    for (int copy = 0; copy < 2; ++copy) EXPECT_TRUE(printDocument(document));
    EXPECT_EQ(printers.jobs.size(), 2);
    for (const InstalledPrinter::Job& job : printers.jobs) EXPECT_EQ(job.printer, "EXPEDICAO");
    setDefaultPrinter({});
}
