#include "finance/commitments/document_payables.h"

#include "finance/commitments/commitment_deletion.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/payment_bar_codes.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "platform/tables/change_group.h"

namespace {

// Calls `copy` with each field of an instalment and the one of the commitment that it stands for.
template <class Instalment, class Commitment, class Copy>
void forEachField(Instalment& i, Commitment& c, Copy copy) {
    copy(i.P01_CODBARBOL, c.CODBARBOL);
    copy(i.P01_ORICODBAR, c.ORICODBAR);
    copy(i.P01_CODTCOCOM, c.CODTCOCOM);
    copy(i.P01_CODCCCCOM, c.CODCCCCOM);
    copy(i.P01_CODEVEBAI, c.CODEVEBAI);
    copy(i.P01_CODEVECOM, c.CODEVECOM);
    copy(i.P01_PRELIQCOM, c.campPRELIQCOM);
    copy(i.P01_REFECOM, c.REFECOM);
    copy(i.P01_TBHISTdoCOMPROMISSO, c.KTBHISTdoCOMPROMISSO);
    copy(i.P01_VALTITCZ, c.campVALTITCZ);
    copy(i.P01_VECTOCOM, c.campVECTOCOM);
    copy(i.P01_CODPRJCOM, c.CODPRJCOM);
    copy(i.P01_CODTCCCOM, c.CODTCCCOM);
    copy(i.P01_KTBRATEIOdeAPROPRIACAO, c.omanCONTARFI.KTBRATEIOdeAPROPRIACAO);
    copy(i.P01_KTBRATEIOdePROJETO, c.omanCONTARFI.KTBRATEIOdePROJETO);
    copy(i.P01_SITUACOM, c.SITUACOM);
}

}  // namespace

QString PREFIXOREFE_PREPVAR(const QString& previous, const QString& number, TgrrefeORIGEM origin) {
    constexpr const char* prefixes[] = {"NFE-", "PDC-", "ENT-"};
    return previous.isEmpty() ? prefixes[int(origin)] + number.trimmed().right(9) : previous;
}

QString REFERENCIAdaPARCELA(const QString& prefix, int number) {
    return prefix + TznOBRVCL::INTtoSTR_ZEROS(number, 2);
}

void PARCELAtoCOMPROMISSO(const TKTBPARCELASdePAGTOS& instalment, TmanCONTACOM& commitment) {
    if (instalment.P01_CODBARBOL != commitment.CODBARBOL) commitment.CODBARCOM.clear();
    forEachField(instalment, commitment, [](const auto& from, auto& to) { to = from; });
    if (TznOBRVCL::ISSTREMPTY(commitment.CODBARBOL))
        commitment.CODBARBOL.clear();
    else
        INT_CONSISTE_CODIGOdeBARRASdosBOLETOS(commitment);  // a wrong one is for the checks to refuse
}

TKTBPARCELASdePAGTOS COMPROMISSOtoPARCELA(const TmanCONTACOM& commitment) {
    TKTBPARCELASdePAGTOS instalment;
    forEachField(instalment, commitment, [](auto& to, const auto& from) { to = from; });
    return instalment;
}

std::optional<TmanTBPARCELAS> LEITURAdasPARCELASdoCONTASaPAGAR(const QString& supplier, const QString& prefix,
                                                               int count) {
    const OpenTables tables(CONTACOM_ARQUIVOS());
    if (!tables) return {};
    TmanTBPARCELAS instalments;
    for (int number = 1; number <= qMin(count, TmanTBPARCELAS::kMaximum); ++number) {
        if (!CONTACOM.seek({supplier, REFERENCIAdaPARCELA(prefix, number)})) break;
        TmanCONTACOM commitment;
        if (!commitment.CONTACOM_PREPVAR(fmALTERACAO, "P")) return {};
        TKTBPARCELASdePAGTOS& instalment = instalments.KTBPARCELASdePAGTOS(instalments.PARCELA_PREPITEM());
        instalment = COMPROMISSOtoPARCELA(commitment);
        instalment.P01_FLAGALT = fmINICIALIZA;
        if (commitment.SITUACOM != u"A") instalments.KSITUACOMGERAL = "T";
    }
    instalments.TOTALIZA_PARCELAS();
    return instalments;
}

std::optional<TmanTBPARCELAS> LE_PARCELAS_PREVISTASdeCOMPRAS(int purchaseOrder, const QString& prefix) {
    Table& orders = DMESTOQUE.TBESTOQpdc;
    if (!znGERAL.IS_I_CONTAS) return TmanTBPARCELAS();
    const OpenTables tables(orders);
    if (!tables) return {};
    const Position position(orders);
    if (!seekByKey(orders, {purchaseOrder}) || !orders.text("PREFCOMPDC").startsWith(u"PDC"))
        return TmanTBPARCELAS();
    auto foreseen = LEITURAdasPARCELASdoCONTASaPAGAR(orders.text("CODFORPDC"), orders.text("PREFCOMPDC"),
                                                     orders.integer("TOTPARPDC"));
    for (int number = 1; foreseen && number <= foreseen->manTOTPARITENS(); ++number)
        foreseen->KTBPARCELASdePAGTOS(number).P01_REFECOM = REFERENCIAdaPARCELA(prefix, number);
    return foreseen;
}

bool DocumentPayables::prepare(const QString& supplier, TmanTBPARCELAS instalments,
                               const std::function<bool(TmanCONTACOM&)>& complete) {
    *this = {};
    m_supplier = supplier;
    KMENS_GERAL.clear();
    const OpenTables tables(CONTACOM_ARQUIVOS());
    if (!tables) return false;
    for (int number = 1; number <= instalments.manTOTPARITENS(); ++number) {
        const TKTBPARCELASdePAGTOS& instalment = instalments.KTBPARCELASdePAGTOS(number);
        if (instalment.P01_FLAGALT == fmEXCLUSAO) {
            m_deleted << instalment.P01_REFECOM;
            continue;
        }
        TmanCONTACOM& commitment = m_written.emplace_back();
        const bool exists = CONTACOM.seek({supplier, instalment.P01_REFECOM});
        if (!commitment.CONTACOM_PREPVAR(exists ? fmALTERACAO : fmINCLUSAO, "P")) return false;
        if (commitment.SITUACOM != u"A") {  // written again, it would have to be paid again
            KMENS_GERAL =
                "COMPROMISSO JÁ BAIXADO NO CADASTRO DE COMPROMISSOS: " + supplier + "/" + commitment.REFECOM;
            return false;
        }
        commitment.TIPOCOMCOM = "P";
        commitment.CLIFORCOM = supplier;
        PARCELAtoCOMPROMISSO(instalment, commitment);
        if (!complete(commitment)) return false;
    }
    return CONSISTE_EXCLUSAO_PARCELASdoCONTAS(supplier, m_deleted);
}

bool DocumentPayables::write() const {
    ChangeGroup changes;
    if (!EXCLUSAO_PARCELASdoCONTAS(m_supplier, m_deleted) ||
        !std::ranges::all_of(m_written, &TmanCONTACOM::CONTACOM_ATUALIZA1PARTE))
        return false;
    changes.commit();
    return true;
}
