// What the sheet says of the note's purpose, totals, transport and instalments.

#include "billing_tables/carriers.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "framework/reports/report_totals.h"
#include "framework/text/numbers.h"
#include "orders/saving/purpose_checks.h"
#include "products/fiscal/cfop.h"
#include "reports_commercial/order_sheet/sheet_blocks.h"

static bool hasAny(std::initializer_list<double> amounts) {
    return std::ranges::any_of(amounts, [](double amount) { return amount != 0; });
}

void SheetBlocks::printPurpose() {
    print.INICIALIZA_TBDETALHES(" - ");
    print.ADDTBDETALHES("Finalidade de Emissão (finNFe)",
                        OBR_TRFINANFExxx(notcmlCODIGOZUNOtoDESCRICAO, order.campFINANFEPED).toString());
    if (order.campFINANFEPED != "N") {
        const ComplementaryValues values = NOTA_COMPLEMENTAR_ABRE_VALORES(order);
        print.ADDTBDETALHES("Chave de acesso informada", order.campIDEREFEPED);
        if (values.vtNFCBASECALCULO != 0) {
            print.ADDTBDETALHES("Base cálculo", TRANSF(values.vtNFCBASECALCULO, kMoney));
            print.ADDTBDETALHES("Valor imposto", TRANSF(values.vtNFCVALORIMP, kMoney));
        }
        print.ADDTBDETALHES("Valor unitário", 2, values.vtNFCVALORUNITARIO);
        print.ADDTBDETALHES("Quantidade", 4, values.vtNFCQUANTIDADE);
        print.ADDTBDETALHES("Valor Ajuste", 2, values.vtNFCVALORAJUSTE);
    }
    const auto addNote = [this](const char* caption, int number, const QDate& date) {
        if (number == 0 && date.isNull()) return false;
        print.ADDTBDETALHES(caption, numberInColumn(number, "@E 9999,999"));
        print.ADDTBDETALHES("Data emissão", date);
        return true;
    };
    if (IDENTIFICAseCFOPdeCUPOM_FISCAL(order.campCODFISPED1)) {
        print.ADDTBDETALHES("No. do ECF", numberInColumn(order.campNFREFEPED, "@E 999"));
        print.ADDTBDETALHES("No. do COO", numberInColumn(order.campNFFAZREFE, "@E 999999"));
    } else {
        if (addNote("NF Referenciada - No.Nota", order.campNFREFEPED, order.campDTREFEPED))
            print.ADDTBDETALHES("NF do próprio emitente ?", order.campISNFPROPRPED ? "Sim" : "Não");
        addNote("Faz referencia a esta NF - No.Nota", order.campNFFAZREFE, order.campDTFAZREFE);
    }
    print.IMPRIME_TBDETALHES(2);
}

void SheetBlocks::LISTAGEMdoCALCULOdoIMPOSTO() {
    title("***** Cálculo do Imposto *****");
    printPurpose();
    print.MANTEM_JUNTAS(5);
    headings(
        {"     B.C. ICMS        Valor ICMS      B.C. ICMS-ST     Valor ICMS-ST     V.Aprox.Trib.    Total Produtos"});
    printAmounts(4, {order.campINCICMPED, order.campVALICMPED, order.campINCSTRPED, order.campVALSTRPED,
                     order.TRIBTOTPED, order.valueOfGoods()});
    print.LINHA(1)
        .COLUNA(
            0,
            "Valor do Frete    Valor Seguro  Total Desconto  Out.Acessórias  Tot.Acessórias       Total IPI   IPI devolvido   Total da Nota")
        .LINHA(1);
    printAmounts(2, {order.campVALFREPED, order.campVALSEGPED, order.campVALDESCPED, order.campVALOUTPED,
                     order.campDESPACEPED, order.VALIPIPED, order.VDEVIPIPED, order.campVALCONTPED});
    if (hasAny({order.campVALZICMPED, order.campVALZIPIPED, order.campVICMFCPPED, order.campVICMUFDPED,
                order.campVICMUFRPED})) {
        const char* const value = "@E 9,999,999.99";
        headings({" ICMS ZF Valor   %      IPI ZF Valor   %     ICMS do FCP   ICMS UF Dest.  ICMS UF Remet."})
            .COLUNA(0, order.campVALZICMPED, value)
            .COLUNA(1, order.campPERZICMPED, kRate)
            .COLUNA(4, order.campVALZIPIPED, value)
            .COLUNA(1, order.campPERZIPIPED, kRate);
        printAmounts(4, {order.campVICMFCPPED, order.campVICMUFDPED, order.campVICMUFRPED}, value);
    }
    if (order.TRIBTOTPED != 0) printTaxBurden();
}

void SheetBlocks::printTaxBurden() {
    headings(
        {"Carga Tributária: Federal       Estadual      Municipal          Total   Origem   Chave IBPTax"})
        .COLUNA(3, "Aliquota         " + TRANSF(order.ALIQFEDPED, kRate));
    printAmounts(10, {order.ALIQESTPED, order.ALIQMUNPED, order.ALIQTOTPED}, kRate);
    print.COLUNA(3, TznADM::ADM_TRORIGALIxxx(trcargatriCODIGOtoTEXTO, order.ORIGALIPED).toString(), 7)
        .COLUNA(3, order.CHVIBPTPED);
    print.LINHA(1).COLUNA(3, "Valor   " + TRANSF(order.TRIBFEDPED, kMoney));
    printAmounts(1, {order.TRIBESTPED, order.TRIBMUNPED, order.TRIBTOTPED});
}

void SheetBlocks::LISTAGEMdosDADOSdosVOLUMES() {
    title("***** Transportador/Volumes Transportados *****");
    headings(
        {"Transportadora   Modalidade frete  Placa    UF  Tipo Transporte     Qtde  Espécie         Marca      Numero      Peso Bruto   P.Líquido"})
        .COLUNA(0, order.campCODTRANPED, 14)
        .COLUNA(3, TRCODFRETxxx(trfreCODIGOZUNOtoTEXTO, order.campCODFRETPED).toString(), 17)
        .COLUNA(1, order.campPLACAPED, 8)
        .COLUNA(1, order.campESTPLACPED, 2)
        .COLUNA(2, TRTPTRANSxxx.textOf(order.campTPTRANSPED), 16)
        .COLUNA(1, order.campPACQTDEPED, "99999999")
        .COLUNA(1, order.campPACESPEPED, 15)
        .COLUNA(1, order.campPACMARCPED, 10)
        .COLUNA(1, order.campPACNUMEPED, 10);
    printAmounts(1, {order.campPESOBRUPED, order.campPESOLIQPED}, "@E 999,999.999");
}

void SheetBlocks::LISTAGEMdasPARCELAS() {
    const bool hasWithholdings =
        hasAny({order.VRETPISPED, order.VRETFINPED, order.VRETCSOPED, order.VRETIRFPED, order.VRETINSPED,
                order.VRETISSPED, order.campDESRETPED});
    title("***** Parcelas do Pedido *****");
    print.LINHA(2).COLUNA(
        0, "                               Valor da         Material +        Valor da       Referência");
    print.LINHA(1).COLUNA(
        0, "             Vencimento      Parcela (R$)      Serviço (R$)     Comissão (R$)    compromisso");
    if (hasWithholdings)
        print.LINHA(1).COLUNA(
            0,
            "        B.C./Retenções: PIS      COFINS        CSLL        IRRF        INSS         ISS   Desconto");
    int number = 0;
    for (const TKTBFATURA& part : std::as_const(order.KTBFATURA)) {
        print.LINHA(1).COLUNA(9, QString("%1)").arg(++number, 2)).COLUNA(1, part.PAR_VECTOPAR);
        printAmounts(4, {part.PAR_VALLIQPAR, part.PAR_VALTOTPAR, part.PAR_VALCOMIPAR});
        print.COLUNA(4, part.PAR_REFEPAR);
        if (!hasWithholdings) continue;
        const char* const value = "@E 9999,999.99";
        print.LINHA(1).COLUNA(15, QString());
        printAmounts(1,
                     {part.PAR_VALBASPIS, part.PAR_VALBASFIN, part.PAR_VALBASCSO, part.PAR_VALBASIRF,
                      part.PAR_VALBASINS, part.PAR_INCISSPAR},
                     value);
        print.LINHA(1).COLUNA(15, QString());
        printAmounts(1,
                     {part.PAR_VRETPISPAR, part.PAR_VRETFINPAR, part.PAR_VRETCSOPAR, part.PAR_VRETIRFPAR,
                      part.PAR_VRETINSPAR, part.PAR_VRETISSPAR},
                     value);
        print.COLUNA(0, part.PAR_DESRETPAR, value);
    }
}
