#include "finance/commitments/apportionment.h"

#include "finance/code_registers.h"
#include "finance/registers/apportionment_codes.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"

namespace {

QVariantList keyOf(const Cursor& commitment) {
    return {commitment.text("CLIFORCOM"), commitment.text("REFECOM"), commitment.text("TIPOCOMCOM")};
}

bool append(const QVariantList& key, const char* origin, const TKTBRATEIOS& lines) {
    Table& table = DMCONTAS.TBCONTARFI;
    for (int i = 0; i < lines.size(); ++i) {
        if (!editStamped(table, false)) return false;
        table.set("CODIGORFI", key[0]);
        table.set("REFERFI", key[1]);
        table.set("TIPOCOMRFI", key[2]);
        table.set("ORIGEMRFI", origin);
        table.set("NUMSEQRFI", i + 1);
        table.set("CODTCCRFI", lines[i].RFI_CODTCCRFI);
        table.set("CODPRJRFI", lines[i].RFI_CODPRJRFI);
        table.set("PERRATRFI", lines[i].RFI_PERRATRFI);
        table.set("VALRATRFI", FLOAT_ROUND(lines[i].RFI_VALRATRFI, 2));
        table.post();
    }
    return true;
}

// `difference` has the places of the value, the total of the lines and what is left.
QString objectionToSplit(const TKTBRATEIOS& lines, double value, const char* without,
                         const char* difference) {
    if (lines.isEmpty()) return without;
    const double total = totalOf(lines).value;
    if (COMPARACAO_DOIS_DOUBLES(total, value) == compPRIMEIRO_IGUAL_SEGUNDO) return {};

    return QString(difference).arg(moneyText(value), moneyText(total), moneyText(value - total));
}

}  // namespace

ApportionedTotal totalOf(const TKTBRATEIOS& lines) {
    ApportionedTotal total;
    for (const TKRATEIOS& line : lines) {
        total.percent = FLOAT_ROUND(total.percent + line.RFI_PERRATRFI, 4);
        total.value = FLOAT_ROUND(total.value + line.RFI_VALRATRFI, 4);
    }
    return total;
}

TmanCONTARFI TmanCONTARFI::CONTARFI_LEITEM(const Cursor& commitment) {
    TmanCONTARFI result;
    const QVariantList key = keyOf(commitment);
    const auto line = DMCONTAS.TBCONTARFI.newCursor();
    const auto belongs = [&] {
        return QVariantList{line->text("CODIGORFI"), line->text("REFERFI"), line->text("TIPOCOMRFI")} == key;
    };
    for (bool found = line->seek(key); found && belongs(); found = line->next()) {
        const bool isProject = line->text("ORIGEMRFI") != u"A";
        (isProject ? result.KTBRATEIOdePROJETO : result.KTBRATEIOdeAPROPRIACAO)
            << TKRATEIOS{line->text("CODTCCRFI"), line->text("CODPRJRFI"),
                         line->text(isProject ? "CODPRJRFI" : "CODTCCRFI"), line->number("PERRATRFI"),
                         line->number("VALRATRFI")};
    }
    return result;
}

bool TmanCONTARFI::ATUALIZA_RATEIOdeAPROPRIACAOePROJETO(const Cursor& commitment) const {
    const QVariantList key = keyOf(commitment);
    return removeRecords(DMCONTAS.TBCONTARFI, key) && append(key, "A", KTBRATEIOdeAPROPRIACAO) &&
           append(key, "P", KTBRATEIOdePROJETO);
}

void TmanCONTARFI::AJUSTA_RATEIOaoVALOR(double value) {
    for (TKTBRATEIOS* lines : {&KTBRATEIOdeAPROPRIACAO, &KTBRATEIOdePROJETO}) {
        const double former = totalOf(*lines).value;
        if (former == 0) continue;
        double rest = value;
        for (TKRATEIOS& line : *lines) {
            const bool isLast = &line == &lines->last();
            line.RFI_VALRATRFI = isLast ? rest : FLOAT_ROUND(line.RFI_VALRATRFI * value / former, 2);
            rest = FLOAT_ROUND(rest - line.RFI_VALRATRFI, 2);
        }
    }
}

// Lines count whatever the code says, for they make it "RATEIO" when the commitment is written.
QString TmanCONTARFI::VALIDA_CODIGOdeAPROPRIACAO(const QString& code, double value) const {
    if (CAMPOEDITADOtoSTRING(code, -1) == KRATEIO || !KTBRATEIOdeAPROPRIACAO.isEmpty()) {
        return objectionToSplit(
            KTBRATEIOdeAPROPRIACAO, value,
            "INFORMADO O CURINGA DE RATEIO PORÉM O RATEIO NÃO FOI EFETUADO PARA A APROPRIAÇÃO.",
            "VALOR DO COMPROMISSO DIFERENTE DO VALOR TOTAL RATEADO PARA APROPRIAÇÃO.\r\n"
            "Valor a Ratear.....- R$: %1\r\nValor Total Rateado- R$: %2\r\nDiferença apurada..- R$: %3");
    }
    if (TznOBRVCL::ISSTREMPTY(code) && znGERAL.KISCODTCCOBRIGATORIO)
        return "CÓDIGO DA APROPRIAÇÃO NÃO FOI INFORMADO. É OBRIGATÓRIO.";
    return CONSITENCIAdeCODIGOTCC_ANALITICO(code, tpinfOPCIONAL) ? QString() : KMENS_GERAL;
}

QString TmanCONTARFI::VALIDA_CODIGOdePROJETO(const QString& code, double value) const {
    if (code == KRATEIO || !KTBRATEIOdePROJETO.isEmpty()) {
        return objectionToSplit(
            KTBRATEIOdePROJETO, value,
            "INFORMADO O CURINGA DE RATEIO PORÉM O RATEIO NÃO FOI EFETUADO PARA O PROJETO.",
            "VALOR DO COMPROMISSO DIFERENTE DO VALOR TOTAL RATEADO PARA O PROJETO.\r\n"
            "Valor a Ratear......- R$: %1\r\nValor Total Rateado - R$: %2\r\nDiferença apurada...- R$: %3");
    }
    if (TznOBRVCL::ISSTREMPTY(code) && znGERAL.KISCODPRJOBRIGATORIO)
        return "CÓDIGO DO PROJETO NÃO FOI INFORMADO. É OBRIGATÓRIO.";
    return CONTAPRJ_DBSEEK(code, msgSEM_MENSAGEM, tpinfOPCIONAL) ? QString() : KMENS_GERAL;
}
