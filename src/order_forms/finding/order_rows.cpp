#include "order_forms/finding/order_rows.h"

#include "framework/codes/code_tables.h"
#include "framework/reports/report_totals.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"

namespace {

using Line = TTKTBPEMSERePRO;

QString narrowMoney(double value) {
    return numberInColumn(value, "@E 9999,999.99");
}
QString tax(double value) {
    return numberInColumn(value, "@E 999,999.99");
}
QString columnsOf(const QList<double>& values) {
    QStringList columns;
    for (const double value : values) columns << narrowMoney(value);
    return SPACE(8) + columns.join(' ');
}
// For a figure right behind another one: a blank parts them, where it fills its column.
QString apart(const QString& figure) {
    return figure.startsWith(' ') ? figure : ' ' + figure;
}
// One decimal, or all four of a part of an hour.
QString serviceQuantity(double quantity) {
    if (FLOAT_ROUND(quantity, 1) == quantity) return numberInColumn(quantity, "@E 9999.9");
    return numberInColumn(quantity, "@T 9999.9999").rightJustified(6);
}
QString fit(const QString& text, int width) {
    return SIS_LEFTF(text.trimmed(), width);
}

// What the rows of all taxes begin with.
struct TaxColumns {
    const char* title;
    QString origin;
    double base, rate;
    QString kindOfRate;  // "P" of a percentage
    double value;
    const char* ratePicture = "@E 9999.99";

    QString text() const {
        return title + origin + numberInColumn(base, "@E 9,999,999.99") + " " +
               numberInColumn(rate, ratePicture) + " " +
               TznADM::ADM_TRTIPxxxCPEM(tipaliqCODIGO_ZUNOtoTEXTO, kindOfRate).toString() + " " + tax(value);
    }
};

// The first line stands behind the title, the others below it.
QStringList titled(const QString& title, const QStringList& lines) {
    QStringList rows;
    if (lines.join("").trimmed().isEmpty()) return rows;
    for (const QString& line : lines) rows << (rows.isEmpty() ? title : SPACE(int(title.size()))) + line;
    return rows;
}

QStringList taxBurdenRows(const Line& line, const QString& margin) {
    if (line.PEM_TRIBTOTPEM == 0) return {};
    const QString shares = "Federal: %1 Estadual: %2 Municipal: %3 Total: %4";
    return {margin + "Carga Tributária - Alíquotas " +
                shares.arg(moneyText(line.PEM_ALIQFEDPEM), moneyText(line.PEM_ALIQESTPEM),
                           moneyText(line.PEM_ALIQMUNPEM), moneyText(line.PEM_ALIQTOTPEM)),
            margin + "Carga Tributária (R$) - " +
                shares.arg(moneyText(line.PEM_TRIBFEDPEM), moneyText(line.PEM_TRIBESTPEM),
                           moneyText(line.PEM_TRIBMUNPEM), moneyText(line.PEM_TRIBTOTPEM))};
}

QString itemRow(const Line& line) {
    return fit(line.PEM_CODMATPEM, 14) + " " + fit(line.PEM_CODTDEPEM, 2) +
           apart(numberInColumn(line.PEM_QTDITEPEM, "@E 999999.9999")) + " " +
           numberInColumn(line.PEM_CUSUNIPEM, "@E 99999,999.999999") + " " + narrowMoney(line.PEM_VALITEPEM) +
           "  " + fit(line.PEM_CLASFISPEM, 2) + "/" + fit(line.PEM_CODNCMPEM, 10) + " " +
           fit(line.PEM_CODUNIPEM, 2) + " " + BOLtoSTR(line.PEM_ISMOVESTPEM) + "  " + line.PEM_CODFISPEM;
}

QStringList icmsRows(const Line& line) {
    const TaxColumns own{"     ICMS -->",
                         TRISINFORMADOpeloUSUARIO(line.PEM_ISICMSINFORMADO),
                         line.PEM_INCICMPEM,
                         line.PEM_ALIQICMPEM_AliquotaPropria,
                         "P",
                         line.PEM_VALICMPEM};
    QStringList rows{own.text() + "  " + fit(line.PEM_CSTICMPEM, 3) + " " + tax(line.PEM_ISEICMPEM) + " " +
                     tax(line.PEM_OUTICMPEM) +
                     "  %Redução:" + numberInColumn(line.PEM_PREDICMPEM, "@E 99.99")};
    if (line.PEM_INCSTRPEM == 0 && line.PEM_VALSTRPEM == 0 && line.PEM_VDEDSTRPEM == 0) return rows;
    const TaxColumns substituted{"   ICMS ST-->",     TRISINFORMADOpeloUSUARIO(line.PEM_ISSTRINFORMADO),
                                 line.PEM_INCSTRPEM,  line.PEM_ALIQICMPEM_PropriaOriginal,
                                 line.PEM_TIPSTRCPEM, line.PEM_VALSTRPEM};
    return rows << substituted.text() +
                       " IVA: " + numberInColumn(line.PEM_STRPERPEM_IVAdoST, "@T 999,999.999") +
                       " Valor Dedução: " + moneyText(line.PEM_VDEDSTRPEM);
}

QStringList federalTaxRows(const StoredOrder& order, const Line& line) {
    const TaxColumns ipi{"      IPI -->",
                         TRISINFORMADOpeloUSUARIO(line.PEM_ISIPIINFORMADO),
                         line.PEM_INCIPIPEM,
                         line.PEM_ALIQIPIPEM,
                         "P",
                         line.PEM_VALIPIPEM};
    const TaxColumns credit{"Crédito SN-->",      " ", line.PEM_VALITEPEM,
                            order.campALISIMCPED, "P", line.PEM_VALCREICMM};
    const TaxColumns pis{"PIS Operac-->",     TRISINFORMADOpeloUSUARIO(line.PEM_ISPISINFORMADO),
                         line.PEM_INCPISCPEM, line.PEM_ALIPISCPEM,
                         line.PEM_TIPPISCPEM, line.PEM_VALPISCPEM,
                         "@E 99.9999"};
    const TaxColumns cofins{"COFINS ope-->",     TRISINFORMADOpeloUSUARIO(line.PEM_ISFININFORMADO),
                            line.PEM_INCFINCPEM, line.PEM_ALIFINCPEM,
                            line.PEM_TIPFINCPEM, line.PEM_VALFINCPEM,
                            "@E 99.9999"};
    QStringList rows{ipi.text() + "  " + fit(line.PEM_CSTIPIPEM, 3) + " " + fit(line.PEM_CENQIPIPEM, 3) +
                     " " + tax(line.PEM_ISEIPIPEM) + " " + tax(line.PEM_OUTIPIPEM) +
                     " EAN13: " + line.PEM_CODBARPEM};
    if (line.PEM_VALCREICMM != 0 || !line.PEM_CSOSNPEM.isEmpty())
        rows << credit.text() + "  " + line.PEM_CSOSNPEM;
    return rows << pis.text() + "  " + fit(line.PEM_CSTPISPEM, 3)
                << cofins.text() + "  " + fit(line.PEM_CSTFINPEM, 3);
}

// The line's shares of what the note has as a whole.
QStringList shareRows(const StoredOrder& order, const Line& line) {
    QStringList rows;
    if (order.campDESPACEPED != 0)
        rows << QString("Acessórias--> Frete: %1 Seguro: %2 Outras: %3 Total: %4")
                    .arg(moneyText(line.PEM_VALFRETPEM), moneyText(line.PEM_VALSEGUPEM),
                         moneyText(line.PEM_VALOUTRPEM), moneyText(line.PEM_TOTALdeACESSORIAS()));
    if (order.campVALDESCPED != 0)
        rows << QString("Desconto Comercial: %1   ICMS Z.F.: %2 IPI Z.F.: %3 Total desconto: %4")
                    .arg(moneyText(line.PEM_VALDCOMPEM), moneyText(line.PEM_VALZICMPEM),
                         moneyText(line.PEM_VALZIPIPEM), moneyText(line.PEM_VALDESCPEM));
    return rows;
}

// Of goods that cross the border of the state or of the country.
QStringList borderRows(const Line& line) {
    QStringList rows;
    if (line.PEM_PICMPRVPEM != 0)
        rows << QString("ICMS Interestadual - % Provisório: %1 ICMS UF Dest: %2 ICMS UF Reme: %3")
                    .arg(moneyText(line.PEM_PICMPRVPEM), moneyText(line.PEM_VICMUFDPEM),
                         moneyText(line.PEM_VICMUFRPEM));
    if (line.PEM_BICMUFDPEM != 0 || line.PEM_PICMFCPPEM != 0)
        rows << QString("     % FCP: %1 B.C. FCP: %2 ICMS FCP: %3 % ICMS Própria: %4 % ICMS Interna: %5")
                    .arg(moneyText(line.PEM_PICMFCPPEM), moneyText(line.PEM_BICMUFDPEM),
                         moneyText(line.PEM_VICMFCPPEM), moneyText(line.PEM_ALIQICMPEM_PropriaOriginal),
                         moneyText(line.PEM_AICMUFDPEM_AliquotaInterna));
    if (line.PEM_CODFISPEM.startsWith('3'))  // also when the CFOP has left the register since
        rows << QString("Importação--> II - BC: %1 / Imp.:%2   Siscomex: %3   IOF: %4")
                    .arg(moneyText(line.PEM_VALBASIMPM), moneyText(line.PEM_VALIMPIMPM),
                         moneyText(line.PEM_VALSISCOMM), moneyText(line.PEM_VALIOFIMPM));
    return rows;
}

QStringList referenceRows(const StoredOrder& order, const Line& line) {
    QStringList rows, codes;
    if (!order.campNUMPCOPED.isEmpty() || !line.PEM_NUMPCOPEM.isEmpty() || line.PEM_ITEMPCOPEM != 0)
        rows << "Pedido de Compra: " + line.PEM_NUMPCOPEM +
                    " - Ítem: " + numberInColumn(line.PEM_ITEMPCOPEM, "@T 999,999");
    if (!line.PEM_NUMFCIPEM.isEmpty() || line.PEM_PERCFCIPEM != 0)
        codes << "% CI: " + moneyText(line.PEM_PERCFCIPEM) + " Número da FCI: " + line.PEM_NUMFCIPEM;
    if (!line.PEM_CODCESTPEM.isEmpty()) codes << "CEST: " + line.PEM_CODCESTPEM;
    if (!line.PEM_CODNVEPEM.isEmpty()) codes << "NVE: " + line.PEM_CODNVEPEM;
    if (line.PEM_PDEVMATPEM != 0)
        codes << "% devolvido: " + QString::number(line.PEM_PDEVMATPEM) +
                     " IPI: " + moneyText(line.PEM_VDEVIPIPEM);
    if (!codes.isEmpty()) rows << codes.join(" - ");
    return rows;
}

}  // namespace

bool hasWithholdings(const StoredOrder& order) {
    return order.VRETPISPED != 0 || order.VRETFINPED != 0 || order.VRETCSOPED != 0 || order.VRETIRFPED != 0 ||
           order.VRETINSPED != 0 || order.VRETISSPED != 0 || order.campDESRETPED != 0;
}

QStringList instalmentRows(const StoredOrder& order) {
    QStringList rows;
    int number = 0;
    for (const TKTBFATURA& each : order.KTBFATURA) {
        rows << QString("%1) ").arg(++number, 2) +
                    QStringList{TznOBRVCL::DTOC(each.PAR_VECTOPAR), moneyInColumn(each.PAR_VALLIQPAR),
                                moneyInColumn(each.PAR_VALTOTPAR), moneyInColumn(each.PAR_VALCOMIPAR),
                                each.PAR_REFEPAR}
                        .join(SPACE(4));
        if (hasWithholdings(order))
            rows << columnsOf({each.PAR_VALBASPIS, each.PAR_VALBASFIN, each.PAR_VALBASCSO, each.PAR_VALBASIRF,
                               each.PAR_VALBASINS, each.PAR_INCISSPAR})
                 << columnsOf({each.PAR_VRETPISPAR, each.PAR_VRETFINPAR, each.PAR_VRETCSOPAR,
                               each.PAR_VRETIRFPAR, each.PAR_VRETINSPAR, each.PAR_VRETISSPAR}) +
                        apart(narrowMoney(each.PAR_DESRETPAR));
        rows << QString();
    }
    return rows;
}

QStringList serviceRows(const StoredOrder& order) {
    QStringList rows;
    for (const Line& line : liveLines(order.KTBPEDSERVICOS)) {
        rows << PREPARA_NUMEROdoITEM(line.PEM_CODMATPEM) + " " + fit(line.PEM_TBDESCRMATSER.value(0), 40) +
                    " " + serviceQuantity(line.PEM_QTDITEPEM) + " " +
                    numberInColumn(line.PEM_CUSUNIPEM, "@E 99999,999.999999") + " " +
                    moneyInColumn(line.PEM_VALITEPEM);
        rows << titled(SPACE(5), line.PEM_TBDESCRMATSER.mid(1))
             << QString("     Valor é base para retenção de  IRF:%1  PCC:%2  INSS:%3  ISS:%4")
                    .arg(BOLtoSTR(line.PEM_ISCODBASIRF), BOLtoSTR(line.PEM_ISCODBASPCC),
                         BOLtoSTR(line.PEM_ISCODBASINS), BOLtoSTR(line.PEM_ISCODBASISS))
             << taxBurdenRows(line, SPACE(5)) << QString();
    }
    if (rows.isEmpty()) rows << "NÃO EXISTEM SERVIÇOS CADASTRADOS PARA ESTE PEDIDO DE VENDA.";
    return rows;
}

QStringList productRows(const StoredOrder& order) {
    QStringList rows;
    for (const Line& line : liveLines(order.KTBPEDPRODUTOS))
        rows << itemRow(line) << icmsRows(line) << federalTaxRows(order, line) << shareRows(order, line)
             << taxBurdenRows(line, {}) << borderRows(line) << referenceRows(order, line)
             << "Valor Cobntábil do produto: " + moneyText(line.PEM_VALCONTPEM)
             << titled(" Descrição--> ", line.PEM_TBDESCRMATSER)
             << titled("Adicionais--> ", line.PEM_TBINFADICPROD) << QString();
    if (rows.isEmpty()) rows << "NÃO EXISTEM PRODUTOS CADASTRADOS PARA ESTE PEDIDO DE VENDA.";
    return rows;
}
