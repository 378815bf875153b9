#include "framework/ui/printer_check.h"

TEST(PrinterCheck, DescribesTheDefaultPrinter) {
    const QStringList printers = {"HP LaserJet", "EPSON LX-300+", "okidata"};
    const auto describe = [&](const char* chosen) { return IDENTIFICA_IMPRESSORA_PADRAO(printers, chosen); };
    EXPECT_EQ(describe("EPSON LX-300+"), "Impressora Padrão: EPSON LX-300+ (2a. de 3): Matricial");
    EXPECT_EQ(describe("HP LaserJet"), "Impressora Padrão: HP LaserJet (1a. de 3): Gráfica");
    EXPECT_EQ(describe("okidata"), "Impressora Padrão: okidata (3a. de 3): Gráfica");
    EXPECT_EQ(describe(""), "Impressora: Não tem impressora Padrão");
    EXPECT_EQ(IDENTIFICA_IMPRESSORA_PADRAO({}, ""), "Impressora: Nenhuma disponível");
}
