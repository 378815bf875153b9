#include "utilities/browse/book_document_lines.h"

#include "finance/commitments/commitment_codes.h"
#include "framework/codes/code_tables.h"
#include "framework/reports/report_totals.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"

using namespace TznOBRVCL;

namespace {

using Item = TKTBMERSERePRO;

QString column(double value, const char* picture = "@E 999,999.99") {
    return numberInColumn(value, picture);
}

// Base, rate, whether that is a percentage or a value, and tax.
QString taxOf(const char* title, double base, const QString& rate, const QString& kind, double tax) {
    return QStringList{title, column(base, "@E 9,999,999.99"), rate,
                       TznADM::ADM_TRTIPxxxCPEM(tipaliqCODIGO_ZUNOtoTEXTO, kind).toString(), column(tax)}
        .join(' ');
}

QString rate(double value) {
    return column(value, "@E 9999.99");
}

QString headOf(const Item& item) {
    return INTtoSTR_ESPACOS(item.MER_NUMMATMER, 3) + ") " + SIS_LEFTF(item.MER_CODMATMER, 14) + " " +
           SIS_LEFTF(item.MER_CODTDEMER, 2) + "  " + SIS_LEFTF(item.MER_CODNCMMER, 12) + "  " +
           SIS_LEFTF(item.MER_CODUNIMER, 2) + " " + column(item.MER_QTDITEMER, "@E 999999.999") + " " +
           column(item.MER_CUSUNIMER, "@E 99999,999.999999") + " " +
           column(item.MER_VALITEMER, "@E 99,999,999.99") + " " + column(item.MER_VALDESCMER) +
           (item.MER_ISMOVESTMER ? "  Sim  " : "  Não  ") + item.MER_CODFISMER;
}

QStringList taxesOf(const Item& item, const TmanLIVRODOC& document) {
    QStringList lines;
    lines << taxOf("     ICMS -->", item.MER_INCICMMER, rate(item.MER_ALIQICMMER_AliquotaPropria), "P",
                   item.MER_VALICMMER) +
                 "  " + SIS_LEFTF(item.MER_CSTICMMER, 3) + " " + column(item.MER_ISEICMMER) + " " +
                 column(item.MER_OUTICMMER) + "   %Redução:" + column(item.MER_PREDICMMER, "@E 99.99");
    if (item.MER_VALSTRMER != 0)
        lines << taxOf("   ICMS ST-->", item.MER_INCSTRMER, rate(item.MER_STRPERMER_IVAdoST),
                       item.MER_TIPSTRCMER, item.MER_VALSTRMER);
    lines << taxOf("      IPI -->", item.MER_INCIPIMER, rate(item.MER_ALIQIPIMER), "P", item.MER_VALIPIMER) +
                 "  " + SIS_LEFTF(item.MER_CSTIPIMER, 3) + " " + SIS_LEFTF(item.MER_CENQIPIMER, 3) + " " +
                 column(item.MER_ISEIPIMER) + " " + column(item.MER_OUTIPIMER) + " " +
                 column(item.MER_NAOCREIPIM) + "     EAN13: " + item.MER_CODBARMER;
    if (item.MER_VALCREICMM != 0 || !item.MER_CSOSNMER.isEmpty())
        lines << taxOf("Crédito SN-->", item.MER_VALITEMER, rate(document.ALISIMCDOC), "P",
                       item.MER_VALCREICMM) +
                     "  " + item.MER_CSOSNMER;
    lines << taxOf("PIS Operac-->", item.MER_INCPISCMER, column(item.MER_ALIPISCMER, "@E 99.9999"),
                   item.MER_TIPPISCMER, item.MER_VALPISCMER) +
                 "  " + item.MER_CSTPISMER
          << taxOf("COFINS ope-->", item.MER_INCFINCMER, column(item.MER_ALIFINCMER, "@E 99.9999"),
                   item.MER_TIPFINCMER, item.MER_VALFINCMER) +
                 "  " + item.MER_CSTFINMER;
    return lines;
}

QStringList chargesOf(const Item& item, const TmanLIVRODOC& document, bool isImport) {
    QStringList lines;
    if (document.campDESPACEDOC != 0)
        lines << "Acessórias--> Frete: " + moneyText(item.MER_VALFRETMER) +
                     " Seguro: " + moneyText(item.MER_VALSEGUMER) +
                     " Outras: " + moneyText(item.MER_VALOUTRMER) + " Total: " + moneyText(item.expenses());
    if (document.VALDESCDOC != 0)
        lines << "Desconto Comercial: " + moneyText(item.MER_VALDCOMMER) +
                     "   ICMS Z.F.: " + moneyText(item.MER_VALZICMMER) +
                     " IPI Z.F.: " + moneyText(item.MER_VALZIPIMER) +
                     " Total desconto: " + moneyText(item.MER_VALDESCMER);
    if (item.MER_AICMUFDMER_AliquotaInterna != 0)
        lines << "ICMS Interestadual -  % Provisório: " + moneyText(item.MER_PICMPRVMER) +
                     " ICMS UF Dest: " + moneyText(item.MER_VICMUFDMER) +
                     " ICMS UF Reme: " + moneyText(item.MER_VICMUFRMER)
              << "     % FCP: " + moneyText(item.MER_PICMFCPMER) +
                     " ICMS FCP: " + moneyText(item.MER_VICMFCPMER) +
                     " % ICMS Interna: " + moneyText(item.MER_AICMUFDMER_AliquotaInterna);
    if (isImport)
        lines << "Importação--> II - BC: " + moneyText(item.MER_VALBASIMPR) +
                     " / Imp.:" + moneyText(item.MER_VALIMPIMPR) +
                     "   Siscomex: " + moneyText(item.MER_VALSISCOMR) +
                     "   IOF: " + moneyText(item.MER_VALIOFIMPR);
    return lines;
}

QStringList remarksOf(const Item& item) {
    QStringList lines, codes;
    if (!item.MER_NUMPCOMER.isEmpty() || item.MER_ITEMPCOMER != 0)
        lines << "Pedido de Compra: " + item.MER_NUMPCOMER +
                     " - Ítem: " + TRANSF(item.MER_ITEMPCOMER, "@T 999,999");
    if (item.MER_PERCFCIMER != 0 || !item.MER_NUMFCIMER.isEmpty())
        codes << "% CI: " + moneyText(item.MER_PERCFCIMER) + " Número da FCI: " + item.MER_NUMFCIMER;
    if (!item.MER_CODCESTMER.isEmpty()) codes << "CEST: " + item.MER_CODCESTMER;
    if (!item.MER_CODNVEMER.isEmpty()) codes << "NVE: " + item.MER_CODNVEMER;
    codes << "Ressarc.ICMS de ST: " + BOLtoSTR(item.MER_ISRESSICMMER);
    if (item.MER_PDEVMATMER != 0)
        codes << "% devolvido: " + QString::number(item.MER_PDEVMATMER) +
                     " IPI: " + moneyText(item.MER_VDEVIPIMER);
    lines << codes.join(" - ") << "Valor Cobntábil do produto: " + moneyText(item.MER_VALCONTMER);
    if (!ISSTRSPACE(item.MER_HISTOPEMER)) lines << " Descrição--> " + item.MER_HISTOPEMER;
    return lines;
}

QString totalsOf(const char* title, const QList<Item>& items, std::initializer_list<double Item::*> fields) {
    QStringList sums;
    for (const auto field : fields) {
        double sum = 0;
        for (const Item& item : items) sum += item.*field;
        sums << column(sum, "@E 999,999,999.99");
    }
    return title + sums.join(' ');
}

}  // namespace

QStringList PREPARA_DADOSdosPRODUTOS(const TmanLIVRODOC& document, bool isImport) {
    const QList<Item>& items = document.KTBMERSERePRO;
    if (items.isEmpty()) return {"NÃO EXISTEM PRODUTOS CADASTRADOS PARA ESTE DOCUMENTO FISCAL."};
    QStringList lines;
    for (const Item& item : items)
        lines << headOf(item) << taxesOf(item, document) << chargesOf(item, document, isImport)
              << remarksOf(item) << QString();
    return lines << totalsOf("     Total ICMS         ", items, {&Item::MER_INCICMMER, &Item::MER_VALICMMER})
                 << totalsOf("     Total IPI          ", items,
                             {&Item::MER_INCIPIMER, &Item::MER_VALIPIMER, &Item::MER_VDEVIPIMER,
                              &Item::MER_NAOCREIPIM});
}

QStringList PREPARA_DADOSdasPARCELAS(TmanTBPARCELAS instalments) {
    if (instalments.manTOTPARITENS() == 0) return {"NÃO EXISTEM PARCELAS CADASTRADAS PARA ESTE DOCUMENTO"};
    QStringList lines;
    for (int number = 1; number <= instalments.manTOTPARITENS(); ++number) {
        const TKTBPARCELASdePAGTOS& title = instalments.KTBPARCELASdePAGTOS(number);
        lines << QStringList{INTtoSTR_ESPACOS(number, 2) + ")",
                             SIS_LEFTF(title.P01_CODTCOCOM, 3) + " ",
                             DTOC(title.P01_VECTOCOM),
                             DTOC(title.P01_PRELIQCOM),
                             column(title.P01_VALTITCZ, "@E 99,999,999.99"),
                             SIS_LEFTF(title.P01_CODCCCCOM, 12),
                             SIS_LEFTF(title.P01_CODTCCCOM, 8),
                             SIS_LEFTF(title.P01_CODPRJCOM, 10),
                             SIS_LEFTF(title.P01_CODEVECOM, 9),
                             SIS_LEFTF(title.P01_CODEVEBAI, 9),
                             CONTACOM_TRSITUACOM(trsitcomCODIGOtoCONSULTALIVROS, title.P01_SITUACOM)}
                     .join(' ');
        for (const QString& history : title.P01_TBHISTdoCOMPROMISSO) lines << "    " + history;
        if (!title.P01_CODBARBOL.isEmpty()) lines << "    " + title.P01_CODBARBOL;
    }
    return lines;
}
