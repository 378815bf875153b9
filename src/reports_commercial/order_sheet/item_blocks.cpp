// What the sheet says of each product and each service.

#include "framework/codes/code_tables.h"
#include "framework/reports/report_totals.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "framework/text/texts.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_values.h"
#include "orders/texts/text_lines.h"
#include "parties/places/municipalities.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_totals.h"
#include "reports_commercial/order_sheet/sheet_blocks.h"

namespace {

constexpr int kIndent = 3;
const char *const kTax = "@E 999,999.99", *const kUnitValue = "@E 99,999,999.999999";

// How each tax begins its line. `kind` tells whether the rate is a percentage or a value.
TznPRINT& beginTax(TznPRINT& print, const QString& label, double base, const QString& rate,
                   const QString& kind, double tax) {
    return print.LINHA(1)
        .COLUNA(kIndent, label + numberInColumn(base, "@E 9,999,999.99"))
        .COLUNA(1, rate)
        .COLUNA(1, TznADM::ADM_TRTIPxxxCPEM(tipaliqCODIGO_ZUNOtoTEXTO, kind).toString(), 3)
        .COLUNA(1, tax, kTax);
}

void addToCfop(const TTKTBPEMSERePRO& line, TmanTBCFOP& totals) {
    const std::pair<CfopValue, double> values[] = {
        {totCONTABIL, line.PEM_VALCONTPEM},    {totBASE_ICMS, line.PEM_INCICMPEM},
        {totISENTO_ICMS, line.PEM_ISEICMPEM},  {totOUTRAS_ICMS, line.PEM_OUTICMPEM},
        {totVALOR_ICMS, line.PEM_VALICMPEM},   {totBASE_IPI, line.PEM_INCIPIPEM},
        {totISENTO_IPI, line.PEM_ISEIPIPEM},   {totOUTRAS_IPI, line.PEM_OUTIPIPEM},
        {totVALOR_IPI, line.PEM_VALIPIPEM},    {totBASE_ICMS_ST, line.PEM_INCSTRPEM},
        {totVALOR_ICMS_ST, line.PEM_VALSTRPEM}};
    for (const auto& [place, value] : values) totals.KTBVALORparaTOTALIZAR[place] = value;
    totals.TOTALIZACAOdosVALORES(line.PEM_CODFISPEM);
}

}  // namespace

void SheetBlocks::LISTAGEMdosPRODUTOSdoDOCUMENTO() {
    if (order.KTBPEDPRODUTOS.isEmpty()) return title("NÃO EXISTEM PRODUTOS CADASTRADOS PARA O PEDIDO");
    print.MANTEM_JUNTAS(14);
    title("***** Produtos do Pedido *****");
    TmanTBCFOP byCfop;
    int number = 0;
    for (const Line& line : std::as_const(order.KTBPEDPRODUTOS)) {
        printProduct(++number, line);
        printTaxes(line);
        printExpensesAndDiscounts(line);
        printParticulars(line);
        printTaxBurden(0, line);
        Line charged = line;
        if (wasWithheldEarlier(order, line)) charged.PEM_INCSTRPEM = charged.PEM_VALSTRPEM = 0;
        addToCfop(charged, byCfop);
    }
    print.MANTEM_JUNTAS(12);
    byCfop.IMPRIME_TOTAISporCFOP(print);
}

void SheetBlocks::printProduct(int number, const Line& line) {
    print.MANTEM_JUNTAS(12);
    headings(
        {"     Produto/Depósito         Qtde    Valor Unitário    Valor Total Contáb.Produto Tot.Desconto Clas.Fiscal    UN (*) CFOP produto"})
        .COLUNA(0, QString("%1)").arg(number, 3))
        .COLUNA(1, line.PEM_CODMATPEM, 14)
        .COLUNA(1, line.PEM_CODTDEPEM, 2)
        .COLUNA(1, line.PEM_QTDITEPEM, "@E 999,999.9999")
        .COLUNA(0, priceOfOne(line), kUnitValue)
        .COLUNA(1, line.PEM_VALITEPEM, kMoney)
        .COLUNA(1, line.PEM_VALCONTPEM, kMoney)
        .COLUNA(2, line.PEM_VALDESCPEM, "@E 9999,999.99")
        .COLUNA(1, SIS_LEFTF(line.PEM_CLASFISPEM, 2) + "/" + SIS_LEFTF(line.PEM_CODNCMPEM, 10))
        .COLUNA(2, line.PEM_CODUNIPEM, 2)
        .COLUNA(2, BOLtoSTR(line.PEM_ISMOVESTPEM))
        .COLUNA(2, line.PEM_CODFISPEM);
    print.TEXTO_COM_CRLF(1, print.COLESQ + 5, ARRAYtoSTRING(line.PEM_TBDESCRMATSER, " "));
    if (countOfLines(line.PEM_TBINFADICPROD) > 0)
        print.EMITE_TB_COM_AJUSTE(1, print.COLESQ + 5, {line.PEM_TBINFADICPROD.join("").simplified()},
                                  "Adicionais");
}

void SheetBlocks::printTaxes(const Line& line) {
    const auto label = [](const char* name, bool isTyped) {
        return name + TRISINFORMADOpeloUSUARIO(isTyped);
    };
    const auto rate = [](double value) { return TRANSF(value, "@E 9999.99"); };
    const auto exactRate = [](double value) { return numberInColumn(value, "@E 99.9999"); };
    print.LINHA(2).COLUNA(0,
                          "              Base de cálculo   Aliq. em     Imposto  CST     Isento     Outras");

    beginTax(print, label("     ICMS -->", line.PEM_ISICMSINFORMADO), line.PEM_INCICMPEM,
             rate(line.PEM_ALIQICMPEM_AliquotaPropria), "P", line.PEM_VALICMPEM)
        .COLUNA(2, line.PEM_CSTICMPEM, 3);
    printAmounts(1, {line.PEM_ISEICMPEM, line.PEM_OUTICMPEM}, kTax);
    print.COLUNA(1, "%Redução:" + numberInColumn(line.PEM_PREDICMPEM, kRate))
        .COLUNA(1, "Aliq.Interna Destino:" + TRANSF(line.PEM_AICMUFDPEM_AliquotaInterna, kRate));

    if (line.PEM_INCSTRPEM != 0 || line.PEM_VALSTRPEM != 0 || line.PEM_STRPERPEM_IVAdoST != 0 ||
        line.PEM_VDEDSTRPEM != 0) {
        const QString margin = moneyText(line.PEM_STRPERPEM_IVAdoST),
                      deduction = moneyText(line.PEM_VDEDSTRPEM);
        beginTax(print, label("   ICMS ST-->", line.PEM_ISSTRINFORMADO), line.PEM_INCSTRPEM,
                 rate(line.PEM_ALIQICMPEM_PropriaOriginal), line.PEM_TIPSTRCPEM, line.PEM_VALSTRPEM)
            .COLUNA(1, "IVA: " + margin)
            .COLUNA(2, "Valor Dedução: " + deduction);
        if (line.PEM_ISSTRINFORMADO) {
            const QString typed = "Aliq pST: " + margin + "  ICMS vICMSSubstituto: " + deduction;
            if (print.COLATU + 1 + typed.size() <= print.QTDCOLUNAS)
                print.COLUNA(2, typed);
            else
                print.LINHA(1).COLUNA(kIndent + 14, typed);
        }
    }

    beginTax(print, label("      IPI -->", line.PEM_ISIPIINFORMADO), line.PEM_INCIPIPEM,
             rate(line.PEM_ALIQIPIPEM), "P", line.PEM_VALIPIPEM)
        .COLUNA(2, line.PEM_CSTIPIPEM, 3);
    printAmounts(1, {line.PEM_ISEIPIPEM, line.PEM_OUTIPIPEM}, kTax);
    print.COLUNA(1, "Cod.Enq.: " + line.PEM_CENQIPIPEM).COLUNA(1, "EAN13: " + line.PEM_CODBARPEM);

    if (line.PEM_VALCREICMM != 0 || !line.PEM_CSOSNPEM.isEmpty())
        beginTax(print, "Crédito SN--> ", line.PEM_VALITEPEM, rate(order.campALISIMCPED), "P",
                 line.PEM_VALCREICMM)
            .COLUNA(1, line.PEM_CSOSNPEM);
    beginTax(print, label("PIS Operac-->", line.PEM_ISPISINFORMADO), line.PEM_INCPISCPEM,
             exactRate(line.PEM_ALIPISCPEM), line.PEM_TIPPISCPEM, line.PEM_VALPISCPEM)
        .COLUNA(2, line.PEM_CSTPISPEM);
    beginTax(print, label("COFINS Ope-->", line.PEM_ISFININFORMADO), line.PEM_INCFINCPEM,
             exactRate(line.PEM_ALIFINCPEM), line.PEM_TIPFINCPEM, line.PEM_VALFINCPEM)
        .COLUNA(2, line.PEM_CSTFINPEM);
}

void SheetBlocks::printExpensesAndDiscounts(const Line& line) {
    if (order.campDESPACEPED != 0)
        print.LINHA(1)
            .COLUNA(kIndent, "Acessórias--> Frete: " + moneyText(line.PEM_VALFRETPEM))
            .COLUNA(3, "Seguro: " + moneyText(line.PEM_VALSEGUPEM))
            .COLUNA(3, "Outras: " + moneyText(line.PEM_VALOUTRPEM))
            .COLUNA(3, "Total: " + moneyText(line.PEM_TOTALdeACESSORIAS()));
    if (line.PEM_VALDESCPEM != 0)
        print.LINHA(1)
            .COLUNA(kIndent, "Desconto Comercial: " + moneyText(line.PEM_VALDCOMPEM))
            .COLUNA(1, "ICMS Z.F.: " + moneyText(line.PEM_VALZICMPEM))
            .COLUNA(1, "IPI Z.F.: " + moneyText(line.PEM_VALZIPIPEM));
}

void SheetBlocks::printParticulars(const Line& line) {
    const auto details = [this](std::initializer_list<std::pair<const char*, QString>> items) {
        print.INICIALIZA_TBDETALHES(" - ");
        for (const auto& [caption, text] : items) print.ADDTBDETALHES(caption, text);
        print.IMPRIME_TBDETALHES(1);
    };
    details({{"ICMS Interestadual - % Provisório", moneyText(line.PEM_PICMPRVPEM)},
             {"UF Dest", moneyText(line.PEM_VICMUFDPEM)},
             {"UF Reme", moneyText(line.PEM_VICMUFRPEM)},
             {"% ICMS Própria", moneyText(line.PEM_ALIQICMPEM_PropriaOriginal)},
             {"% ICMS Interna", moneyText(line.PEM_AICMUFDPEM_AliquotaInterna)}});
    details({{"% FCP", moneyText(line.PEM_PICMFCPPEM)},
             {"B.C. FCP", moneyText(line.PEM_BICMUFDPEM)},
             {"ICMS FCP", moneyText(line.PEM_VICMFCPPEM)}});
    if (IDENTIFICAseCFOPdeIMPORTACAO(line.PEM_CODFISPEM))
        print.LINHA(1)
            .COLUNA(kIndent, "Importação--> II - BC: " + moneyText(line.PEM_VALBASIMPM))
            .COLUNA(1, " / Imp.:" + moneyText(line.PEM_VALIMPIMPM))
            .COLUNA(1, "   Siscomex: " + moneyText(line.PEM_VALSISCOMM))
            .COLUNA(1, "   IOF: " + moneyText(line.PEM_VALIOFIMPM));
    if (!order.campNUMPCOPED.isEmpty() || !line.PEM_NUMPCOPEM.isEmpty() || line.PEM_ITEMPCOPEM != 0)
        print.LINHA(1).COLUNA(kIndent, "Pedido de Compra: " + line.PEM_NUMPCOPEM +
                                           " - Ítem: " + TRANSF(line.PEM_ITEMPCOPEM, "@T 999,999"));
    details({{"Número da FCI", line.PEM_NUMFCIPEM},
             {"% CI", line.PEM_PERCFCIPEM != 0 ? moneyText(line.PEM_PERCFCIPEM) : QString()},
             {"CEST", line.PEM_CODCESTPEM},
             {"NVE", line.PEM_CODNVEPEM},
             {"% devolvido", line.PEM_PDEVMATPEM != 0 ? QString::number(line.PEM_PDEVMATPEM) +
                                                            " IPI devolvido" + moneyText(line.PEM_VDEVIPIPEM)
                                                      : QString()}});
}

void SheetBlocks::printTaxBurden(int gap, const Line& line) {
    const auto share = [](double rate, double value) { return moneyText(rate) + "% " + moneyText(value); };
    if (line.PEM_TRIBTOTPEM != 0)
        print.LINHA(1).COLUNA(
            gap, "Carga Tributária - Federal: " + share(line.PEM_ALIQFEDPEM, line.PEM_TRIBFEDPEM) +
                     " Estadual: " + share(line.PEM_ALIQESTPEM, line.PEM_TRIBESTPEM) +
                     " Municipal: " + share(line.PEM_ALIQMUNPEM, line.PEM_TRIBMUNPEM) +
                     " Total: " + share(line.PEM_ALIQTOTPEM, line.PEM_TRIBTOTPEM));
}

void SheetBlocks::LISTAGEMdosSERVICOS() {
    const bool isKnown =
        !order.campMUNPREPED.isEmpty() && VERIFICAseCODIGO_ZUNO_EXISTE(order.campMUNPREPED, msgSEM_MENSAGEM);
    headings({"Código do     Município Prestação Serviço    Aliq.  Aliq.",
              "Serviço       Código Nome Município  IBGE     ISS    IRF    Valor Serviço  Tipo de serviço"})
        .COLUNA(0, order.campCODSERPED, 12)
        .COLUNA(2, order.campMUNPREPED, 5)
        .COLUNA(2, isKnown ? CONTAMUN.table.text("CIDADEMUN") : "NÃO LOCALIZADA", 15)
        .COLUNA(1, isKnown ? CONTAMUN.table.text("CODIBGEMUN") : "atenção", 7)
        .COLUNA(1, order.ALIQISSPED, kRate)
        .COLUNA(2, order.ALIQIRFPED, kRate)
        .COLUNA(2, order.campVALSERPED, kMoney)
        .COLUNA(2, TznADM::ADM_TRTIPOSERxxx(trtiposerCODIGOZUNOtoTEXTO, order.campTIPOSERPED).toString(), 20);
    title("***** Serviços do Pedido *****");
    print.LINHA(2).COLUNA(
        0,
        "Código  Descrição do Serviço                          Qtde    Valor Unitário    Valor Total  IRF PCC INSS ISS");
    for (const Line& line : std::as_const(order.KTBPEDSERVICOS)) {
        const int description = print.LINHA(1).COLUNA(0, PREPARA_NUMEROdoITEM(line.PEM_CODMATPEM)).COLATU + 4;
        print.COLUNA(4, line.PEM_TBDESCRMATSER.value(0), 40)
            .COLUNA(1, line.PEM_QTDITEPEM, "@E 9999.9999")
            .COLUNA(1, line.PEM_CUSUNIPEM, kUnitValue)
            .COLUNA(1, line.PEM_VALITEPEM, kMoney)
            .COLUNA(3, BOLtoSTR(line.PEM_ISCODBASIRF))
            .COLUNA(3, BOLtoSTR(line.PEM_ISCODBASPCC))
            .COLUNA(3, BOLtoSTR(line.PEM_ISCODBASINS))
            .COLUNA(4, BOLtoSTR(line.PEM_ISCODBASISS));
        print.EMITE_TB_SEM_AJUSTE(1, description, line.PEM_TBDESCRMATSER, imptbhistSEGUNDOemDIANTE);
        printTaxBurden(kIndent, line);
    }
}
