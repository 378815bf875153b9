// The taxes of a note's items, as the order has computed them.
#include "einvoice/nfe/note_builder.h"
#include "framework/codes/fiscal/state_rules.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/text/numbers.h"
#include "orders/calculation/order_rates.h"
#include "parties/customers.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/simples_situations.h"

static bool isOneOf(const QString& code, const QStringList& codes) {
    return codes.contains(code);
}

void TxmldePRODUTOS::taxes(const Line& line) {
    group("imposto", "det");
    optionalAmount("vTotTrib", line.PEM_TRIBTOTPEM);
    group("ICMS", "imposto");
    if (m_order.campREGITRIPED == "1")
        FORMATA_GRUPO_N_ICMS_SIMPLES(line);
    else
        FORMATA_GRUPO_N_ICMS_NORMAL(line);
    FORMATA_GRUPO_O_IPI(line);
    FORMATA_GRUPO_P_II(line);
    // A base that is the quantity is stored with two of its four decimals.
    const auto baseOf = [&](const QString& kind, double base) {
        return kind == "V" && base == FLOAT_ROUND(line.PEM_QTDITEPEM, 2) ? line.PEM_QTDITEPEM : base;
    };
    contribution({"PIS", line.PEM_CSTPISPEM, line.PEM_ISPISINFORMADO,
                  line.PEM_TIPPISCPEM == "P" || line.PEM_ISPISINFORMADO,
                  baseOf(line.PEM_TIPPISCPEM, line.PEM_INCPISCPEM), line.PEM_ALIPISCPEM,
                  line.PEM_VALPISCPEM});
    contribution({"COFINS", line.PEM_CSTFINPEM, line.PEM_ISFININFORMADO,
                  line.PEM_TIPFINCPEM == "P" || line.PEM_ISFININFORMADO,
                  baseOf(line.PEM_TIPFINCPEM, line.PEM_INCFINCPEM), line.PEM_ALIFINCPEM,
                  line.PEM_VALFINCPEM});
    FORMATA_GRUPO_NA_ICMS_UF_DESTINO(line);
    FORMATA_GRUPO_UA_IMPOSTO_DEVOLVIDO(line);
}

// The item of a complementary note is taxed like a line that has the order's totals and no rates.
void TxmldePRODUTOS::complementaryTaxes() {
    const QString& purpose = m_order.campFINANFEPED;
    Line line;
    line.PEM_CSTICMPEM = purpose == "A" ? "090" : purpose == "T" ? "010" : "000";
    line.PEM_CSOSNPEM = "900";
    line.PEM_INCICMPEM = m_order.campINCICMPED;
    line.PEM_VALICMPEM = m_order.campVALICMPED;
    line.PEM_TIPSTRCPEM = m_order.campREGITRIPED == "1" ? "P" : "V";
    line.PEM_INCSTRPEM = m_order.campINCSTRPED;
    line.PEM_VALSTRPEM = m_order.campVALSTRPED;
    line.PEM_VALCREICMM = m_order.campVALCREICMP;
    line.PEM_CSTIPIPEM = purpose == "P" ? "50" : "53";
    line.PEM_INCIPIPEM = m_order.INCIPIPED;
    line.PEM_VALIPIPEM = m_order.VALIPIPED;
    line.PEM_CSTPISPEM = line.PEM_CSTFINPEM = "07";
    if (KISOPERACAOINTERESTADUALnaoCONTRIBUINTE) {  // his state gets nothing of it, and the note has to say so
        line.PEM_ALIQICMPEM_PropriaOriginal =
            interstateIcmsRate(m_company.text("ESTADOINS"), m_customer.text("ESTADOCLI"));
        line.PEM_PICMPRVPEM = 100;
    }
    taxes(line);
}

// --- ICMS ---

void TxmldePRODUTOS::ownIcms(const Line& line) {
    const QString situation = m_order.campREGITRIPED == "1" ? QString() : line.PEM_CSTICM_TAB_B();
    tag("modBC", "3");
    if (situation == "20" || situation == "70") amount("pRedBC", line.PEM_PREDICMPEM);
    if (situation == "51") optionalAmount("pRedBC", line.PEM_PREDICMPEM);
    amount("vBC", line.PEM_INCICMPEM);
    if (situation == "90") optionalAmount("pRedBC", line.PEM_PREDICMPEM);
    const auto write = situation == "51" ? &TxmldePRODUTOS::optionalAmount : &TxmldePRODUTOS::amount;
    (this->*write)("pICMS", line.PEM_ALIQICMPEM_AliquotaPropria, 2);
    (this->*write)("vICMS", line.PEM_VALICMPEM, 2);
}

// That of a sale to another state's consumer stands with the destination's share.
void TxmldePRODUTOS::povertyFund(const Line& line) {
    if (KISOPERACAOINTERESTADUALnaoCONTRIBUINTE || line.PEM_PICMFCPPEM == 0) return;
    if (line.PEM_CSTICM_TAB_B() != "00") amount("vBCFCP", line.PEM_BICMUFDPEM);
    amount("pFCP", line.PEM_PICMFCPPEM);
    amount("vFCP", line.PEM_VICMFCPPEM);
}

void TxmldePRODUTOS::substitution(const Line& line) {
    // A typed one has its rate where others have the margin.
    const double typedRate = line.PEM_ISSTRINFORMADO ? line.PEM_STRPERPEM_IVAdoST : 0;
    tag("modBCST", line.PEM_TIPSTRCPEM == "V" ? "5" : "4");
    if (line.PEM_TIPSTRCPEM == "P" && !line.PEM_ISSTRINFORMADO)
        optionalAmount("pMVAST", std::max(line.PEM_STRPERPEM_IVAdoST, 0.0));
    amount("vBCST", line.PEM_INCSTRPEM);
    // The rate that it was computed with: the destination's, and the own one within the state.
    const double internal = line.PEM_AICMUFDPEM_AliquotaInterna + line.PEM_PICMFCPPEM;
    amount("pICMSST", typedRate != 0            ? typedRate
                      : line.PEM_VALSTRPEM == 0 ? line.PEM_ALIQICMPEM_AliquotaPropria
                      : internal != 0           ? internal
                                                : line.PEM_ALIQICMPEM_PropriaOriginal);
    amount("vICMSST", line.PEM_VALSTRPEM);
}

void TxmldePRODUTOS::withheldEarlier(const Line& line) {
    amount("vBCSTRet", line.PEM_INCSTRPEM);
    // The rate that the consumer bears; a typed one stands in the margin's place.
    amount("pST", line.PEM_ISSTRINFORMADO ? line.PEM_STRPERPEM_IVAdoST
                                          : line.PEM_ALIQICMPEM_AliquotaPropria + line.PEM_PICMFCPPEM);
    amount("vICMSSubstituto", line.PEM_VDEDSTRPEM);
    amount("vICMSSTRet", line.PEM_VALSTRPEM);
}

// Only these situations can name the free trade zone's relief; under the others it is a discount like any.
double TxmldePRODUTOS::reliefOf(const Line& line) const {
    const bool hasPlace =
        m_order.campREGITRIPED != "1" && isOneOf(line.PEM_CSTICM_TAB_B(), {"30", "40", "41", "50"});
    return hasPlace ? line.PEM_VALZICMPEM : 0;
}

void TxmldePRODUTOS::FORMATA_GRUPO_N_ICMS_NORMAL(const Line& line) {
    const QString situation = line.PEM_CSTICM_TAB_B();
    const bool isTaxed = isOneOf(situation, {"00", "10", "20", "51", "70", "90"});
    const bool isExempt = isOneOf(situation, {"40", "41", "50"});
    if (!isTaxed && !isExempt && !isOneOf(situation, {"30", "60"})) return;
    group("ICMS" + (isExempt ? "40" : situation), "ICMS");
    tag("orig", line.PEM_CSTICM_TAB_A());
    tag("CST", situation);
    if (isTaxed) {
        ownIcms(line);
        povertyFund(line);
    }
    if (isOneOf(situation, {"10", "30", "70"}) || (situation == "90" && line.PEM_VALSTRPEM != 0))
        substitution(line);
    if (situation == "60") withheldEarlier(line);
    if (const double relief = reliefOf(line); relief != 0) {
        amount("vICMSDeson", relief);
        // Free trade zone, or "others" for who returns his goods when he is registered there no longer.
        tag("motDesICMS", suframaRegistration().isEmpty() ? "9" : "7");
        tag("indDeduzDeson", "1");
    }
}

void TxmldePRODUTOS::FORMATA_GRUPO_N_ICMS_SIMPLES(const Line& line) {
    static const QMap<QString, QString> groups = {
        {"101", "101"}, {"102", "102"}, {"103", "102"}, {"300", "102"}, {"400", "102"},
        {"201", "201"}, {"202", "202"}, {"203", "202"}, {"500", "500"}, {"900", "900"}};
    const QString situation =
        customerIsNoTaxpayer() ? CSOSNparaNAO_CONTRIBUINTE(line.PEM_CSOSNPEM) : line.PEM_CSOSNPEM;
    const QString kind = groups.value(situation);
    if (kind.isEmpty()) return;
    group("ICMSSN" + kind, "ICMS");
    tag("orig", line.PEM_CSTICM_TAB_A());
    tag("CSOSN", situation);
    if (kind == "900") ownIcms(line);
    if (isOneOf(kind, {"201", "202"}) || (kind == "900" && line.PEM_VALSTRPEM != 0)) substitution(line);
    if (kind == "500") withheldEarlier(line);
    if (isOneOf(kind, {"101", "201", "900"})) {
        amount("pCredSN", m_order.campALISIMCPED);
        amount("vCredICMSSN", line.PEM_VALCREICMM);
    }
}

// The layout knows three interstate rates; a line with another one and nothing to share has no such group.
bool TxmldePRODUTOS::sharesIcmsWithDestination(const Line& line) const {
    const double rate = line.PEM_ALIQICMPEM_PropriaOriginal;
    return KISOPERACAOINTERESTADUALnaoCONTRIBUINTE &&
           (rate == 4 || rate == 7 || rate == 12 || line.PEM_VICMUFDPEM != 0 || line.PEM_VICMFCPPEM != 0);
}

void TxmldePRODUTOS::FORMATA_GRUPO_NA_ICMS_UF_DESTINO(const Line& line) {
    if (!sharesIcmsWithDestination(line)) return;
    // The Simples has nothing to share, and no rate of its own for imported goods; but a wrong one is refused.
    // Nor is anything shared of what is bought, or comes back from who was a taxpayer when he bought it.
    const bool sharesNothing =
        (m_order.campREGITRIPED == "1" || KFINNFE_SPED != 1 || m_order.campTIPONFPED == "E") &&
        line.PEM_VICMUFDPEM == 0;
    const bool takesUsualRate = sharesNothing && isImportedOrigin(line.PEM_CSTICM_TAB_A());
    group("ICMSUFDest", "imposto");
    // The line keeps the destination's base only where there is a poverty fund; it is that of its own ICMS.
    const double ownBase = sharesNothing ? 0 : line.PEM_INCICMPEM;
    amount("vBCUFDest", line.PEM_BICMUFDPEM != 0 ? line.PEM_BICMUFDPEM : ownBase);
    optionalAmount("vBCFCPUFDest", line.PEM_BICMUFDPEM);
    amount("pFCPUFDest", line.PEM_PICMFCPPEM);
    amount("pICMSUFDest", line.PEM_AICMUFDPEM_AliquotaInterna);
    amount("pICMSInter", takesUsualRate ? kInterstateRateOfImports : line.PEM_ALIQICMPEM_PropriaOriginal);
    amount("pICMSInterPart", line.PEM_PICMPRVPEM);
    amount("vFCPUFDest", line.PEM_VICMFCPPEM);
    amount("vICMSUFDest", line.PEM_VICMUFDPEM);
    amount("vICMSUFRemet", line.PEM_VICMUFRPEM);
}

// --- Federal taxes ---

void TxmldePRODUTOS::FORMATA_GRUPO_O_IPI(const Line& line) {
    if (line.PEM_CSTIPIPEM.isEmpty()) return;
    const bool isTaxed = isOneOf(line.PEM_CSTIPIPEM, {"00", "49", "50", "99"});
    group("IPI", "imposto");
    tag("cEnq", line.PEM_CENQIPIPEM.isEmpty() ? "999" : line.PEM_CENQIPIPEM);
    group(isTaxed ? "IPITrib" : "IPINT", "IPI");
    tag("CST", line.PEM_CSTIPIPEM);
    if (!isTaxed) return;
    amount("vBC", line.PEM_INCIPIPEM);
    amount("pIPI", line.PEM_ALIQIPIPEM);
    amount("vIPI", line.PEM_VALIPIPEM);
}

// Goods that come back from abroad pay no import tax, unless customs have charged one.
void TxmldePRODUTOS::FORMATA_GRUPO_P_II(const Line& line) {
    const QString comeBack = line.PEM_VALIMPIMPM == 0 ? "3.201,3.202,3.211,3.503,3.553" : "";
    if (!IDENTIFICAseCFOPdeIMPORTACAO(m_order.campCODFISPED1, comeBack)) return;
    group("II", "imposto");
    amount("vBC", line.PEM_VALBASIMPM);
    amount("vDespAdu", line.PEM_VALSISCOMM);
    amount("vII", line.PEM_VALIMPIMPM);
    amount("vIOF", line.PEM_VALIOFIMPM);
}

void TxmldePRODUTOS::contribution(Contribution tax) {
    // What was paid at customs has no rate in the company's settings, but is a share of the goods' value.
    if (m_order.KIS_NFdeIMPORTACAO && !tax.isTyped && tax.base != 0) {
        tax.isPercentage = true;
        tax.rate = FLOAT_ROUND(tax.value / tax.base * 100, 4);
    }
    const QString kind = isOneOf(tax.situation, {"01", "02"}) ? "Aliq"
                         : tax.situation == "03"              ? "Qtde"
                         : hasNoContribution(tax.situation)   ? "NT"
                                                              : "Outr";
    group(tax.name, "imposto");
    group(tax.name + kind, tax.name);
    tag("CST", tax.situation);
    if (kind == "NT") return;
    if (kind == "Aliq" || (kind == "Outr" && tax.isPercentage)) {
        amount("vBC", tax.base);
        amount('p' + tax.name, tax.rate, tax.rate == FLOAT_ROUND(tax.rate, 2) ? 2 : 4);
    } else {
        amount("qBCProd", tax.base, 4);
        amount("vAliqProd", tax.rate, 4);
    }
    amount('v' + tax.name, tax.value);
}

void TxmldePRODUTOS::FORMATA_GRUPO_UA_IMPOSTO_DEVOLVIDO(const Line& line) {
    if (m_order.VDEVIPIPED == 0 || line.PEM_PDEVMATPEM == 0) return;
    group("impostoDevol", "det");
    amount("pDevol", line.PEM_PDEVMATPEM);
    group("IPI", "impostoDevol");
    amount("vIPIDevol", line.PEM_VDEVIPIPEM);
}
