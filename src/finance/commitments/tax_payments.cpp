#include "finance/commitments/tax_payments.h"

#include "finance/commitments/commitment.h"
#include "finance/commitments/objections.h"
#include "finance/commitments/payment_bar_codes.h"
#include "framework/codes/dates.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"

namespace {

// Whether the tax is one of these: "00" utility, "01" GPS, "02" DARF, "03" simplified DARF, "05" GARE, "07"
// IPVA, "08" DPVAT, "11" FGTS.
bool isOneOf(const TmanCONTACOM& payment, const char* codes) {
    return QString(codes).split(' ').contains(payment.CODTRIBCOM);
}

// The parts of the form must add up to what is paid.
QString objectionToTotal(const TmanCONTACOM& p) {
    const auto unless = [&](double second, double third, const char* text) {
        const double sum = p.campVALTRIBCOM + second + third;
        if (COMPARACAO_DOIS_DOUBLES(sum, p.campVALTITCZ) == compPRIMEIRO_IGUAL_SEGUNDO) return QString();
        QString objection = QString(text) + "\r\nDiferença: %5";
        for (const double value : {p.campVALTITCZ, p.campVALTRIBCOM, second, third, p.campVALTITCZ - sum})
            objection = objection.arg(moneyText(value));
        return objection;
    };
    if (isOneOf(p, "01")) {
        return unless(p.VALOUTRCOM, p.campVALMULCZ,
                      "GPS - VALOR TOTAL(11) NÃO BATE COM OS VALORES INFORMADOS( 06 + 09 + 10 ):\r\n"
                      "11 - Valor Total: %1\r\nValores informados - 06: %2, 09: %3, 10: %4");
    }
    if (isOneOf(p, "02")) {
        return unless(p.campVALMULCZ, p.campJURTITCZ,
                      "DARF NORMAL - VALOR TOTAL(10) NÃO BATE COM OS VALORES INFORMADOS( 07 + 08 + 09 ):\r\n"
                      "10 - Valor Total: %1\r\nValores informados - 07: %2, 08: %3, 09: %4");
    }
    if (!isOneOf(p, "03 05")) return {};
    return unless(p.campVALMULCZ, p.campJURTITCZ,
                  "VALOR TOTAL DO TRIBUTO NÃO BATE COM OS VALORES INFORMADOS:\r\n"
                  "Valor Total do Tributo: %1\r\nValores informados: %2, %3, %4");
}

QString objectionToVehicle(const TmanCONTACOM& payment) {
    const VehicleTax v = MONTA_CAMPOS_IPVA_DPVAT(payment.IPVADPVATC);
    if (v.IPVA_ANOBASE.isEmpty()) return "ANO BASE DO PAGAMENTO PARA IPVA/DPVAT NÃO FOI INFORMADO.";
    if (!TznDATAS::STRING_TO_BOOLEAN(dtCONSISTE_ANO, v.IPVA_ANOBASE, tpinfOBRIGATORIO)) return KMENS_GERAL;
    const bool hasDiscount = v.IPVA_OPCAOPG == u"1", hasRebate = payment.campVALABACZ != 0;
    return firstOf({
        {v.IPVA_RENAVAM.isEmpty(), "NÚMEMRO DO RENAVAM DO PAGAMENTO PARA IPVA/DPVAT NÃO FOI INFORMADO."},
        {v.IPVA_UF.isEmpty(), "UF DE LICENCIAMENTO PARA PAGAMENTO PARA IPVA/DPVAT NÃO FOI INFORMADO."},
        {!QStringList{"SP", "MG", "RJ"}.contains(v.IPVA_UF),
         "BANCOS ACEITAM NA REMESSA SOMENTE PAGAMENTO DE IPVA/DPVAT PARA OS ESTADOS DE SP, MG e RJ"},
        {v.IPVA_MUNICIPIO.isEmpty(),
         "MUNICIPIO DE LICENCIAMENTO PARA PAGAMENTO PARA IPVA/DPVAT NÃO FOI INFORMADO."},
        {v.IPVA_PLACA.isEmpty(), "PLACA DO VEICULO PARA PAGAMENTO PARA IPVA/DPVAT NÃO FOI INFORMADA."},
        {hasDiscount && !hasRebate,
         "PAGAMENTO EM PARCELA ÚNICA COM DESCONTO PORÉM O VALOR DO ABATIMENTO NÃO FOI INFORMADO.\r\n"
         "NESTE CASO DEVERÁ SER INFORMADO ASSIM:\r\nValor do Compromisso: O valor total do IPVA;\r\n"
         "Valor do Abatimento: O valor do desconto;\r\n"
         "Valor do Tributo: O valor total do IPVA lançado pelo Detran."},
        {!hasDiscount && hasRebate,
         "NÃO PODE SER INFORMADO UM VALOR DE ABATIMENTO PARA PAGAMENTO QUE NÃO SEJA DE PARCELA ÚNICA COM DESCONTO."},
    });
}

}  // namespace

VehicleTax MONTA_CAMPOS_IPVA_DPVAT(const QString& packed) {
    const auto part = [&](int start, int length) { return packed.mid(start, length).trimmed(); };
    return {part(0, 4), part(4, 9), part(13, 2), part(15, 5), part(20, 7), part(27, 1)};
}

QString MONTA_CAMPOS_IPVA_DPVAT(const VehicleTax& v) {
    const auto part = [](const QString& text, int width) { return text.leftJustified(width, ' ', true); };
    return part(v.IPVA_ANOBASE, 4) + part(v.IPVA_RENAVAM, 9) + part(v.IPVA_UF, 2) +
           part(v.IPVA_MUNICIPIO, 5) + part(v.IPVA_PLACA, 7) + part(v.IPVA_OPCAOPG, 1);
}

QString INT_CONSISTE_CAMPOSdosTRIBUTOS(const TmanCONTACOM& p, const QString& bank) {
    if (p.CODTRIBCOM.isEmpty() || p.CODTRIBCOM == u"NN") return {};
    REGISTRA("INT_CONSISTE_CAMPOSdosTRIBUTOS");
    const auto is = [&](const char* codes) { return isOneOf(p, codes); };
    const bool hasCode = !p.CODPAGCOM.isEmpty(), hasBarCode = !TznOBRVCL::ISSTREMPTY(p.CODBARDIG);
    return firstOf({
        {bank == u"237",
         "BANCO BRADESCO (237) NÃO ACEITA PAGAMENTO DE TRIBUTOS NO ARQUIVO REMESSA. NÃO PODE SER UTILIZADO ESSE CÓDIGO DO LANÇAMENTO BANCÁRIO"},
        {bank == u"033" && !is("00 01 02 03 05"),
         "BANCO SANTANDER BRASIL (033) NÃO ACEITA PAGAMENTO DO TRIBUTO SELECIONADO. SOMENTE: 1)Concessionárias, 2)GPS, 3)DARF NORMAL, 4)DARF SIMPLES e 5)GARE-ICMS"},
        {is("02 03 05") && !hasCode, "CÓDIGO DA RECEITA PARA TRIBUTO NÃO FOI INFORMADO."},
        {is("01") && !hasCode, "CÓDIGO DE PAGAMENTO DO GPS NÃO FOI INFORMADO."},
        {is("11") && !hasCode, "CÓDIGO DO RECOLHIMENTO DO FGTS NÃO FOI INFORMADO."},
        {hasCode && p.CODPAGCOM.size() != 4,
         "CÓDIGO DA RECEITA/CÓDIGO DE PAGAMENTO DO TRIBUTO DEVERÁ SER INFORMADO COM 4 DÍGITOS."},
        {is("01 05 11") && TznOBRVCL::ISSTREMPTY(p.MESCOMPCOM),
         "MÊS DE COMPETÊNCIA DO TRIBUTO NÃO FOI INFORMADO."},
        {true, objectionToTotal(p)},
        {is("02 03") && p.PERAPUCOM.isNull(), "PERÍODO DE APURAÇÃO DO DARF NÃO FOI INFORMADO."},
        {is("02") && p.NUMREFDARF.isEmpty(), "NÚMERO DE REFERÊNCIA DO DARF NORMAL NÃO FOI INFORMADO."},
        {is("03") && p.campVALCONTCOM == 0, "RECEITA BRUTA DO DARF SIMPLES NÃO FOI INFORMADA."},
        {is("03") && p.PERCRECCOM == 0, "PERCENTUAL DA RECEITA BRUTA DO DARF SIMPLES NÃO FOI INFORMADO."},
        {!is("00 11") && p.campVALTRIBCOM == 0, "VALOR DO TRIBUTO NÃO FOI INFORMADO."},
        {is("11") && p.PARNOTICOM.isEmpty(), "IDENTIFICADOR DO RECOLHIMENTO DO FGTS NÃO FOI INFORMADO."},
        {is("00") && !hasBarCode, "CÓDIGO DE BARRAS DA CONTA DE CONCESSIONÁRIA NÃO FOI INFORMADO."},
        {is("11") && !hasBarCode, "CÓDIGO DE BARRAS DA GRF-GFIP NÃO FOI INFORMADO."},
        {hasBarCode, INT_CONSISTE_CODIGOdeBARRASdosTRIBUTOS(p.CODBARDIG)},
        {is("07 08"), objectionToVehicle(p)},
    });
}
