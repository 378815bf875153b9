// What the sheet says of the order as a whole: its numbers, its customer, its taxes.

#include "company/tax_data.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/registration_numbers.h"
#include "framework/codes/suite_codes.h"
#include "framework/reports/report_totals.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "orders/order_codes.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"
#include "products/fiscal/cfop_destination.h"
#include "reports_commercial/order_sheet/sheet_blocks.h"

using namespace TznADM;
using namespace TzncnpjieTRATA;
using TznOBRVCL::DTOC;

void SheetBlocks::LISTAGEMdaIDENTIFICACAOdoDOCUMENTO() {
    print.MANTEM_JUNTAS(12);
    print.TEXTO_CENTRALIZADO_COM_HIFENS(
        2, "Número do Pedido de Venda: " + TRANSF(order.campNUMEROPED, "@T 9,999,999") +
               " - Pedido de: " + ADM_TRCONTEUDxxx.textOf(order.campCONTEUDPED) +
               " - Tipo: " + PRC_TREMITENFPED(tremipedCODIGOtoTEXTO, order.campEMITENFPED).toString());
    headings(
        {"---No.da Nota---  Código                         Data  do  Cotação  Data da",
         "NFeM/RPS    NFeS  Cliente    CFOP  Modelo/Série   Pedido    Venda   Emissão   Valor Líquido  Total da Nota  Situação"})
        .COLUNA(1, order.campNUMNFPED, "@E 999,999")
        .COLUNA(1, record.number("NUMNFEPED"), "@E 999,999")
        .COLUNA(2, order.campCODCLIPED, 10)
        .COLUNA(1, order.campCODFISPED1, 5)
        .COLUNA(1, order.campESPECIEPED, 5)
        .COLUNA(2, order.campSERIEPED, 3)
        .COLUNA(3, order.campDATAPED)
        .COLUNA(1, order.campNUMCOTPED, "@E 999999")
        .COLUNA(1, TznOBRVCL::DtoEDICAO(order.campDATCONTPED))
        .COLUNA(1, order.campVALLIQPED, kMoney)
        .COLUNA(1, order.campVALCONTPED, kMoney)
        .COLUNA(2, ADM_TRSITUAxxx(trsitnfCODIGOZUNOtoTEXTOCOMPLETO, order.campSITUAPED).toString());
    print.LINHA(1).COLUNA(0, "Natureza da operação: " + order.campNOMENATPED);
    printPayment();
    printSending();
    printRemarks();
    printStamps();
}

void SheetBlocks::printPayment() {
    headings(
        {"------Condição de pagamento-------  Vecto da  No.de  Base Fatu-    Data",
         "Código Data Base  Forma              fatura   Parc.  ramento ?   da Saída  Destino Mercad.  Aprovação do Pedido"})
        .COLUNA(1, order.campCODTCPPED, 3)
        .COLUNA(3, order.campDBASFATPED)
        .COLUNA(1, TRMEIOPAGxxx(trmeiopagCODIGOZUNOtoTEXTOREDUZIDO, order.campMEIOPAGPED).toString(), 16)
        .COLUNA(1, order.campVECTOPED)
        .COLUNA(2, order.campTOTPARCPED, "@E 999")
        .COLUNA(3, ADM_TRMATBASFxxx.textOf(order.campMATBASFATP), 10)
        .COLUNA(1, order.campDSAIMERPED)
        .COLUNA(1, INS_TRDESTMERxxx(destmerCODIGOVARIADOtoTEXTO, order.campDESTMERPED).toString(), 16)
        .COLUNA(1, PED_TRCODDESPED(order.campCODDESPED), 23);
    if (order.campCODDESPED == "A" || !record.isEmpty("QUEMDES"))
        print.LINHA(1).COLUNA(0, "Dados da Aprovação - Data: " + DTOC(record.date("DATLIMPED")) +
                                     " - Por quem: " + record.text("QUEMDES"));
    if (order.campCODVENPED.isEmpty()) return;
    print.INICIALIZA_TBDETALHES(" - ");
    print.ADDTBDETALHES("Dados do vendedor - código", order.campCODVENPED);
    if (order.campCOMIVENPED != 0 || order.campVALCOMIPED != 0) {
        print.ADDTBDETALHES("% comissão", TRANSF(order.campCOMIVENPED, "@E 999.99"));
        print.ADDTBDETALHES("Valor comissão", TRANSF(order.campVALCOMIPED, kMoney));
    }
    print.IMPRIME_TBDETALHES(2);
}

void SheetBlocks::printSending() {
    print.INICIALIZA_TBDETALHES(" - ");
    print.ADDTBDETALHES("Remessa da NFe - Data", order.campDATNFEPED);
    print.ADDTBDETALHES("Hora", order.campHORNFEPED);
    print.ADDTBDETALHES("Lote", 0, record.number("NUMLOTEPED"));
    print.ADDTBDETALHES("Recibo", order.campRECNFEPED);
    print.IMPRIME_TBDETALHES(2);

    print.INICIALIZA_TBDETALHES(" - ");
    print.ADDTBDETALHES("Aprovação NFe - Data", order.campDATEMINFE);
    print.ADDTBDETALHES("Hora", order.campHOREMINFE);
    print.ADDTBDETALHES("Prot.", order.campPROTNFEPED);
    print.ADDTBDETALHES("Chave", order.campIDENFEPED);
    print.IMPRIME_TBDETALHES(1);

    if (record.number("NUMEVECCEP") == 0 && record.isEmpty("DATCCEPED") && record.isEmpty("PROTNFECCE")) {
        print.LINHA(1).COLUNA(0, "Pedido sem nenhuma Carta de Correção ou Evento");
        return;
    }
    print.INICIALIZA_TBDETALHES(" - ");
    print.ADDTBDETALHES("Eventos - Último", 0, record.number("NUMEVECCEP"));
    print.ADDTBDETALHES("Data", record.date("DATCCEPED"));
    print.ADDTBDETALHES("Prot.", record.text("PROTNFECCE"));
    print.ADDTBDETALHES("Usuário", record.text("QUEMCCE"));
    print.IMPRIME_TBDETALHES(1);
}

void SheetBlocks::printRemarks() {
    const double internalRate = record.number("ALIINTICMP");
    if (!(order.NFDOCLIPEDNUM + order.campNUMPCOPED + order.INSSUBTPED).isEmpty() || internalRate != 0)
        headings({"Nota Fiscal do cliente   No. do Pedido                     Aliq.",
                  "Número          Data       de Compra      I.E.S.T.        Interna"})
            .COLUNA(0, order.NFDOCLIPEDNUM, 13)
            .COLUNA(0, order.NFDOCLIPEDDAT)
            .COLUNA(2, order.campNUMPCOPED, 15)
            .COLUNA(2, order.INSSUBTPED, 16)
            .COLUNA(2, internalRate, kRate);
    const bool hasFiscal = countOfLines(order.KTBOBSPEDFISCO) > 0,
               hasOwn = countOfLines(order.KTBOBSPEDEMPRESA) > 0;
    if (hasFiscal) print.EMITE_TB_COM_AJUSTE(2, print.COLESQ, order.KTBOBSPEDFISCO, "Obs. do Fisco");
    if (hasOwn)
        print.EMITE_TB_COM_AJUSTE(2, print.COLESQ, {order.KTBOBSPEDEMPRESA.join("").simplified()},
                                  "Obs. Empresa.");
    if (!hasFiscal && !hasOwn)
        print.LINHA(2).COLUNA(0, "Pedido sem nenhuma Observação (do Fisco e da Empresa)");
    print.LINHA(1).COLUNA(
        0, "Indicador de presença do comprador no estabelecimento: " + TRINDPRESxxx.textOf(order.INDPRESPED));
}

void SheetBlocks::printStamps() {
    headings(
        {"Incluído em - Hora - Por:          Alterado em - Por:      Emitido em - Por:       Cancelado em - Por:     Origem           Registro"})
        .COLUNA(0, OBR_DATAALT(record.date("DATAINC"), record.text("HORAINC"), record.text("QUEMINC"),
                               deftamTAMANHO_FIXO));
    for (const QString event : {"ALT", "IMP", "CAN"})
        print.COLUNA(
            1, OBR_DATAALT(record.date("DATA" + event), record.text("QUEM" + event), deftamTAMANHO_FIXO));
    print.COLUNA(1, PED_TRORIGEMPED(order.campORIGEMPED), 16);
    // In a large table it would pass the edge of the page.
    print.TEXTO_COM_CRLF(0, print.COLATU + 1, ARQ_REGISTROS(record));
    if (!record.isEmpty("QUEMCAN"))
        print.TEXTO_COM_CRLF(
            2, print.COLESQ,
            "Situação: " + ADM_TRSITUAxxx(trsitnfCODIGOZUNOtoTEXTOREDUZIDO, order.campSITUAPED).toString() +
                " - Protocolo: " + order.campPROTNFECAN +
                " - Motivo: " + asRunningText(order.KTBDESCRCANPED));
}

void SheetBlocks::LISTAGEMdosDADOSdoCONTASaRECEBER() {
    print.INICIALIZA_TBDETALHES(" - ");
    print.ADDTBDETALHES("Conta corrente", order.campCODCCCPED);
    print.ADDTBDETALHES("Código Laçto", order.campCODTCOPED);
    print.ADDTBDETALHES("Apropriação", order.campCODTCCPED);
    print.ADDTBDETALHES("Projeto", order.campCODPRJPED);
    print.ADDTBDETALHES("Ref.Informada", order.campPREREFEPED);
    print.ADDTBDETALHES("Ev.Ctb.Competência", order.campCODEVEPED);
    print.ADDTBDETALHES("Ev.Ctb.Baixa", order.campCODEVEBAIP);
    print.ADDTBDETALHES("Hist.Compromisso", ARRAYtoSTRING(order.KTBHISTCOMPED, " "));
    print.IMPRIME_TBDETALHES(2, "***** Dados do Contas a Receber *****");
}

void SheetBlocks::LISTAGEMdoCLIENTE() {
    constexpr std::pair<int, TflgFLAGCLI> kFlags[] = {
        {1, flg03BLOQFATCLI},    {6, flg15PCLIISEIPI},    {3, flg07PCLIISERECIRF},
        {3, flg19PCLIISERECISS}, {3, flg01PCLIISERECPIS}, {3, flg02PCLIISERECFIN},
        {3, flg05PCLIISERECCSO}, {4, flg16CONTICMCLI},    {6, flg20UTILIMCLI}};
    Table& customer = CONTACLI.table;
    const QString state = customer.text("ESTADOCLI"), registration = customer.text("INSCRCLI");
    title("***** Dados do Cliente *****");
    headings(
        {"                                            Bloqueio Isento de retenção do:  Contr. Contr.",
         "Código     CNPJ/CPF           I.E.          Fatura ? IPI IRF ISS PIS COF CSL  ICMS  Limite Razão Social"})
        .COLUNA(0, order.campCODCLIPED, 10)
        .COLUNA(1, CGC_EDITA(customer.text("CGCCLI")))
        .COLUNA(1, IE_EDITA(registration, state, deftamTAMANHO_FIXO));
    for (const auto& [gap, flag] : kFlags) print.COLUNA(gap, ABREFLAG(flag), 1);
    print.COLUNA(4, customer.text("RAZSOCCLI"), 45);

    QStringList address;
    for (const char* column :
         {"ENDERECLI", "NUMENDCLI", "COMPENDCLI", "CIDADECLI", "BAIRROCLI", "ESTADOCLI", "CEPCLI"})
        address << customer.text(column);
    print.TEXTO_COM_CRLF(1, print.COLESQ, "E.Principal: " + address.join(", "));
    TmanCONTAEND others(customer);
    others.LEITURAdosENDERECOS();
    others.LISTA_OUTROS_ENDERECOS(print);

    const auto [indicator, meaning, number] =
        IDENTIFICA_INDICADORdaIEdoDESTINATARIO(state, registration, ABREFLAG(flg16CONTICMCLI));
    print.EMITE_TB_COM_AJUSTE(2, print.COLESQ,
                              {indicator + " - " + meaning + " - I.E.: " + number +
                               " - Regime Tributário: " + INS_TRREGITRIxxx.textOf(order.campREGITRIPED) +
                               " - Local destino (B11a_idDest): " + destinationOfCfop(order.campCODFISPED1)},
                              "Indicador do IE (E16a_indIEDest)");
}

namespace {

struct DocumentTax {
    const char* label;
    const char* rate;            // its column; "": printed as zero; null: left blank
    QList<const char*> amounts;  // base, tax, exempt, other; null: left blank
    bool isShownForItsRate = false;
};
const DocumentTax kDocumentTaxes[] = {
    {"      ICMS", "", {"INCICMPED", "VALICMPED", "ICMISENTO", "ICMOUTRAS"}},
    {" ICMS S.T.", nullptr, {"INCSTRPED", "VALSTRPED"}},
    {"       IPI", "", {"INCIPIPED", "VALIPIPED", "ISEIPIPED", "OUTIPIPED"}},
    {"PIS operac", nullptr, {"INCPISCPED", "VALPISCPED"}},
    {"COFINS ope", nullptr, {"INCFINCPED", "VALFINCPED"}},
    {"ISS opera.", "ALIQISSPED", {"VALSERPED", "VALISSCPED"}, true},
    {"ISS retido", "ALIQISSPED", {"VALBASISSP", "VALISSRPED"}},
    {"      IRRF", "ALIQIRFPED", {"VALBASIRFP", "VRETIRFPED"}, true},
    {"INSS retid", "ALIQINSPED", {"VALBASINSP", "VRETINSPED"}, true},
    {"PIS retido", "ALIQPISPED", {"VALBASPISP", "VALRETPIS"}},
    {"COFINS ret", "ALIQFINPED", {"VALBASFINP", "VALRETFIN"}},
    {"CSSL retid", "ALIQCSOPED", {"VALBASCSOP", "VALRETCSO"}},
    {"Crédito SN", "ALISIMCPED", {nullptr, "VALCREICMP"}, true},
};

}  // namespace

void SheetBlocks::LISTAGEMdosIMPOSTOSdoDOCUMENTO() {
    const auto valueOf = [this](const char* column) { return column && *column ? record.number(column) : 0; };
    print.MANTEM_JUNTAS(6);
    print.LINHA(2).COLUNA(
        0,
        "Impostos do documento:                            Alíq.   Base cálculo        Imposto         Isento         Outras  Não Creditado");
    for (const auto& [label, rate, amounts, isShownForItsRate] : kDocumentTaxes) {
        const bool hasAmounts =
            std::ranges::any_of(amounts, [&](const char* column) { return valueOf(column) != 0; });
        if (!hasAmounts && !(isShownForItsRate && valueOf(rate) != 0)) continue;
        print.CHARcomCABEC(1, 40, label).COLUNA(1, rate ? TRANSF(valueOf(rate), kRate) : QString(), 5);
        for (const char* column : amounts)
            print.COLUNA(1, column ? numberInColumn(valueOf(column), kMoney) : QString(), 14);
    }
}

void SheetBlocks::LISTAGEMdosDADOSdoEXTERIOR() {
    title("***** Dados do Exterior *****");
    headings(
        {"                                                                       Soma ICMS no    --- Documento de Importação ----",
         "Pis importação  Cofins importação       Siscomex   Ato declaratório   Total da Nota?   Tipo     Número         Data"})
        .COLUNA(0, order.campVALPISIMPP, kMoney)
        .COLUNA(5, order.campVALFINIMPP, kMoney)
        .COLUNA(1, order.campVALSISCOMP, kMoney)
        .COLUNA(3, order.campDRAWBACPED, 20)
        .COLUNA(4, order.campISSOMICMTOT ? "Sim" : "Não")
        .COLUNA(9, ADM_TRTDOCIMPxxx(trtpdocCODIGOtoTEXTOREDUZIDO, order.campTDOCIMPPED).toString(), 6)
        .COLUNA(3, order.campNDOCIMPPED, 15)
        .COLUNA(1, order.campDTREGDIPED);
}
