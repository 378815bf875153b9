// The items of a note: what is sold. Their taxes are in note_taxes.cpp.
#include <QRegularExpression>

#include "company/company_record.h"
#include "einvoice/nfe/note_builder.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_values.h"
#include "orders/texts/text_lines.h"
#include "products/catalogue/related_codes.h"
#include "products/fiscal/cfop.h"

static const QString noBarCode = "SEM GTIN";

// A shop's own codes begin with these digits: they are no GTIN, and refused as one.
static QString gtinOf(const TTKTBPEMSERePRO& line) {
    static const QRegularExpression ownCode("^(2|02|04)");
    const QString& code = line.PEM_CODBARPEM;
    return code.isEmpty() || code.contains(ownCode) ? noBarCode : code;
}

static QString descriptionOf(const TTKTBPEMSERePRO& line) {
    return asRunningText(line.PEM_TBDESCRMATSER);
}

void TxmldePRODUTOS::FORMATA_GRUPO_H_DETALHA_PRODUTOS_NOTA_NORMAL() {
    REGISTRA("FORMATA_GRUPO_H_DETALHA_PRODUTOS_NOTA_NORMAL");
    int number = 0;
    for (const Line& line : liveLines(m_order.KTBPEDPRODUTOS)) {
        group("det", "infNFe", QString("nItem=\"%1\"").arg(++number));
        product(line);
        taxes(line);
        backTo("det");
        optionalTag("infAdProd", remarksOf(line), 500);
    }
}

void TxmldePRODUTOS::product(const Line& line) {
    const QString barCode = gtinOf(line);
    const QString cfop = m_order.cfopOf(line);
    group("prod", "det");
    tag("cProd", PESQ_CODIGO_RELACIONADO(line.PEM_CODMATPEM, "C", m_order.campCODCLIPED, tpinfOBRIGATORIO));
    tag("cEAN", barCode);
    tag("xProd", descriptionOf(line), 120);
    tag("NCM", EXTRAE_NUMEROS(line.PEM_CODNCMPEM));
    optionalTag("NVE", line.PEM_CODNVEPEM);
    // The scale of production belongs to the CEST and can't stand without it.
    if (const QString cest = EXTRAE_NUMEROS(line.PEM_CODCESTPEM); !cest.isEmpty()) {
        const QString scale = ABREFLAG(flg25EMPESCRELEV);
        tag("CEST", cest);
        if (scale == "R" || scale == "N") tag("indEscala", scale == "R" ? "S" : "N");
        if (scale == "N") tag("CNPJFab", m_company.text("CGCINS"));
    }
    tag("CFOP", CONVERTE_CFOP4ou5toCFOP5ou4(cfop));
    quantities(line, barCode);
    FORMATA_GRUPO_I18_DECLARACAOdeIMPORTACAO(line.PEM_NUMADICPEM, line.PEM_SEQADICPEM, line.PEM_CODMATPEM);
    FORMATA_GRUPO_I50_EXPORTACAO(line);
    backTo("prod");
    optionalTag("xPed", line.PEM_NUMPCOPEM, 15);
    optionalAmount("nItemPed", line.PEM_ITEMPCOPEM, 0);
    optionalTag("nFCI", line.PEM_NUMFCIPEM);
    if (IDENTIFICAseCFOPdeCOMBUSTIVEIS(cfop)) FORMATA_GRUPO_LA_COMBUSTIVEL(descriptionOf(line));
}

void TxmldePRODUTOS::quantities(const Line& line, const QString& barCode) {
    // The authority multiplies and allows for one cent. A price by the hundred is given for one unit, and one
    // that was worked out from a typed total with all the decimals that it may have.
    const double quantity = FLOAT_ROUND(line.PEM_QTDITEPEM, 4), units = unitsOfPrice(line.PEM_UNIVALPEM);
    const double price = FLOAT_ROUND(line.PEM_CUSUNIPEM, 6) / units;
    const bool fits = quantity == 0 || std::abs(quantity * price - line.PEM_VALITEPEM) < 0.01;
    const auto unit = [&](const QString& use) {
        tag('u' + use, line.PEM_CODUNIPEM);
        amount('q' + use, quantity, 4);
        amount("vUn" + use, fits ? price : line.PEM_VALITEPEM / quantity, fits && units == 1 ? 6 : 10);
    };
    unit("Com");
    amount("vProd", line.PEM_VALITEPEM);
    tag("cEANTrib", barCode);
    unit("Trib");
    optionalAmount("vFrete", line.PEM_VALFRETPEM);
    optionalAmount("vSeg", line.PEM_VALSEGUPEM);
    optionalAmount("vDesc", line.PEM_VALDESCPEM - reliefOf(line));
    optionalAmount("vOutro", line.PEM_VALOUTRPEM + chargedAtCustoms(m_order, line));
    tag("indTot", "1");
}

void TxmldePRODUTOS::FORMATA_GRUPO_I18_DECLARACAOdeIMPORTACAO(int addition, int sequence,
                                                              const QString& manufacturer) {
    if (!IDENTIFICAseCFOPdeIMPORTACAO(m_order.campCODFISPED1)) return;
    group("DI", "prod");
    tag("nDI", m_order.campNDOCIMPPED);
    dateTag("dDI", m_order.campDTREGDIPED);
    tag("xLocDesemb", m_order.campLOCEXTPED);
    tag("UFDesemb", m_order.campESTEXTPED);
    dateTag("dDesemb", m_order.campDATEXTPED);
    tag("tpViaTransp", "4");
    tag("tpIntermedio", "1");
    tag("cExportador", m_order.campCODCLIPED);
    group("adi", "DI");
    optionalAmount("nAdicao", addition, 0);
    amount("nSeqAdic", std::max(sequence, 1), 0);
    tag("cFabricante", manufacturer);
    optionalTag("nDraw", m_order.campDRAWBACPED, 20);
}

// Goods that were received for export came with the note that the order refers to, and leave whole.
void TxmldePRODUTOS::FORMATA_GRUPO_I50_EXPORTACAO(const Line& line) {
    const bool isIndirect =
        !m_order.campIDEREFEPED.isEmpty() && IDENTIFICAseCFOPdeEXPORTACAO_INDIRETA(m_order.cfopOf(line));
    // That of the order, unless another program has given the item one of its own.
    const QString& drawback = line.PEM_DRAWBACPEM.isEmpty() ? m_order.campDRAWBACPED : line.PEM_DRAWBACPEM;
    if ((drawback.isEmpty() && !isIndirect) || !IDENTIFICAseCFOPdeEXPORTACAO(m_order.campCODFISPED1)) return;
    group("detExport", "prod");
    optionalTag("nDraw", drawback, 20);
    if (!isIndirect) return;
    group("exportInd", "detExport");
    // Today's single declaration of exports has no such number.
    tag("nRE", line.PEM_NREGEXPPEM.isEmpty() ? QString(12, '0') : line.PEM_NREGEXPPEM);
    tag("chNFe", m_order.campIDEREFEPED);
    amount("qExport", line.PEM_QTDITEPEM, 4);
}

void TxmldePRODUTOS::FORMATA_GRUPO_LA_COMBUSTIVEL(const QString& description) {
    group("comb", "prod");
    tag("cProdANP", "220101004");
    tag("descANP", description, 95);
    tag("UFCons", m_addresses.KTBENDERECO(endPRINCIPAL).END_ESTADO);
}

QString TxmldePRODUTOS::remarksOf(const Line& line) const {
    const auto percent = [](double value) { return TRANSF(value, "@T 999.99"); };
    const auto money = [](double value) { return moneyText(value); };
    QStringList remarks = {line.PEM_TBINFADICPROD.join("").trimmed()};
    if (sharesIcmsWithDestination(line)) {
        remarks += "ICMS Interestadual - %interna: " + percent(line.PEM_AICMUFDPEM_AliquotaInterna) +
                   " %Provisório: " + percent(line.PEM_PICMPRVPEM) +
                   " UFDest: " + money(line.PEM_VICMUFDPEM) + " UFReme: " + money(line.PEM_VICMUFRPEM);
        if (line.PEM_PICMFCPPEM != 0)
            remarks += "FCP - %: " + percent(line.PEM_PICMFCPPEM) + " ICMS: " + money(line.PEM_VICMFCPPEM);
    }
    if (line.PEM_PERCFCIPEM != 0) remarks += "% CI: " + percent(line.PEM_PERCFCIPEM);
    if (!line.PEM_NUMFCIPEM.isEmpty()) remarks += "Número da FCI: " + line.PEM_NUMFCIPEM;
    return ARRAYtoSTRING(remarks, " - ");
}

// The first ones of the other note under this CFOP; where a substitution is complemented, those that bear it,
// or could. An adjustment is about no product.
TxmldePRODUTOS::Line TxmldePRODUTOS::goodsOfComplement() const {
    const auto fitness = [this](const Line& line) {
        const int isUnderCfop = line.PEM_CODFISPEM == m_order.campCODFISPED1;
        if (m_order.campFINANFEPED != "T") return isUnderCfop;
        const bool isCharged = line.PEM_VALSTRPEM != 0 && !wasWithheldEarlier(m_order, line);
        return (isCharged ? 4 : 0) + (line.PEM_CODCESTPEM.isEmpty() ? 0 : 2) + isUnderCfop;
    };
    const auto best = std::ranges::max_element(m_referenced.goods, {}, fitness);
    return best == m_referenced.goods.end() ? Line() : *best;
}

// One item stands for what is complemented; the order keeps a quantity or a unit value as its value of goods.
void TxmldePRODUTOS::FORMATA_GRUPO_H_DETALHA_PRODUTOS_NOTA_COMPLEMENTAR() {
    REGISTRA("FORMATA_GRUPO_H_DETALHA_PRODUTOS_NOTA_COMPLEMENTAR");
    const QString &purpose = m_order.campFINANFEPED,
                  cfop = CONVERTE_CFOP4ou5toCFOP5ou4(m_order.campCODFISPED1);
    const Line goods = goodsOfComplement();
    const QString ncm = EXTRAE_NUMEROS(goods.PEM_CODNCMPEM);
    const double unitValue = purpose == "U" ? m_order.campVALMATPED : 0;
    const auto unit = [&](const QString& use) {
        tag('u' + use, "-");
        amount('q' + use, purpose == "Q" ? m_order.campVALMATPED : 0, 4);
        amount("vUn" + use, unitValue, 6);
    };
    group("det", "infNFe", "nItem=\"1\"");
    group("prod", "det");
    tag("cProd", cfop);
    tag("cEAN", noBarCode);
    tag("xProd", OBR_TRFINANFExxx(notcmlCODIGOZUNOtoDESCRICAO, purpose).toString());
    tag("NCM", ncm.isEmpty() ? "00" : ncm);
    if (purpose == "T") optionalTag("CEST", EXTRAE_NUMEROS(goods.PEM_CODCESTPEM));
    tag("CFOP", cfop);
    unit("Com");
    amount("vProd", unitValue);
    tag("cEANTrib", noBarCode);
    unit("Trib");
    optionalAmount("vFrete", m_order.campVALFREPED);
    optionalAmount("vSeg", m_order.campVALSEGPED);
    optionalAmount("vOutro", m_order.campVALOUTPED + chargedAtCustoms(m_order));
    tag("indTot", "1");
    FORMATA_GRUPO_I18_DECLARACAOdeIMPORTACAO(1, 1, "COMPLEMENTAR");
    complementaryTaxes();
}
