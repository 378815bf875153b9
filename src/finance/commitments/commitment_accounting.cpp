// The accounting entries of the accrual of a commitment.
#include "finance/commitments/commitment.h"
#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/registers/apportionment_codes.h"
#include "finance/registers/bank_accounts.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"

struct TmanCONTACOM::Accrual {
    TznlogCONTABIL entries{lanCOMPROMISSO_COMPETENCIA};
    bool staysInLog = false;
};

namespace {

QString columnOf(const Register& codes, const QString& code, const char* column) {
    return !code.isEmpty() && codes.seek({code}) ? codes.table.text(column) : QString();
}

QString orElse(const QString& account, const QString& otherwise) {
    return TznOBRVCL::ISSTREMPTY(account) ? otherwise : account;
}

// What the wildcards of the event stand for: the most particular account that is known.
void COM_PREPCONTASCONTABEIS(const TmanCONTACOM& c, TznlogCONTABIL& entries) {
    enum { Customers, Suppliers, Revenue, Expense };
    const auto company = [](int place) {
        return DMCONTAS.TBCONTAINS.text("CONTASINS").mid(20 * place, 20).trimmed();
    };
    const auto party = [&](const char* column) {
        return columnOf(CLIFOR_CADASTRO(c.TIPOCOMCOM), c.CLIFORCOM, column);
    };
    const QString apportioned = columnOf(CONTATCC, c.CODTCCCOM, "CONTA_TCC");
    if (c.isReceivable()) {
        entries.KHISTORICOdefaultCLIENTE = party("RAZSOCCLI");
        entries.KCONTAdefaultCLIENTE = orElse(party("CONTACTB"), company(Customers));
        entries.KCONTAdefaultRECEITA = orElse(apportioned, orElse(party("CTBCRECLI"), company(Revenue)));
    } else {
        entries.KHISTORICOdefaultFORNECEDOR = party("RAZSOCFOR");
        entries.KCONTAdefaultFORNECEDOR = orElse(party("CONTACTB"), company(Suppliers));
        entries.KCONTAdefaultDESPESA = orElse(apportioned, orElse(party("CTBDEBFOR"), company(Expense)));
    }
    entries.KCONTAdefaultBANCO = columnOf(CONTACCC, c.CODCCCCOM, "CONTCTBCCC");
    entries.KHISTORICOdefaultCOMPROMISSO = c.KTBHISTdoCOMPROMISSO.value(0);
}

void takeValues(const TmanCONTACOM& c, TznlogCONTABIL& entries) {
    entries.INF_VALORLAN(valOPERA) = c.campVALCONTCOM;
    entries.INF_VALORLAN(valLIQUI) = FLOAT_ROUND(c.campVALTITCZ - c.campVALABACZ, 2);
    entries.INF_VALORLAN(valIRFRT) = c.VRETIRFCOM;
    entries.INF_VALORLAN(valINSRT) = c.VRETINSCOM;
    entries.INF_VALORLAN(valISSRT) = c.ISFRETISSCOM ? c.VRETISSCOM : 0;
    entries.INF_VALORLAN(valPISRT) = c.campVRETPISCOM;
    entries.INF_VALORLAN(valFINRT) = c.campVRETFINCOM;
    entries.INF_VALORLAN(valCSORT) = c.campVRETCSOCOM;
}

}  // namespace

bool TmanCONTACOM::COMPETENCIA_INTEGRACAO_COM_CONTABIL() {
    REGISTRA("COMPETENCIA_INTEGRACAO_COM_CONTABIL");
    m_accrual.reset();
    if (znGERAL.STR_I_CONTABIL == defintSEM_INTEGRACAO) return true;
    const Register& parties = CLIFOR_CADASTRO(TIPOCOMCOM);
    const OpenTables tables(DMCONTAS.TBCONTAINS,
                            {&CONTACOM.table, &parties.table, &CONTACCC.table, &CONTATCC.table});
    if (!tables) return false;
    const Position stored(CONTACOM.table), party(parties.table);

    const auto accrual = std::make_shared<Accrual>();
    accrual->staysInLog = ABREFLAG(flg19PCONGERLANDIG) == u"N";
    TznlogCONTABIL& entries = accrual->entries;
    entries.CODIGOdoEVENTO_CONTABIL = CODEVECOM;
    entries.CHAVESIST = CHAVEdoCOMPROMISSO(lanCOMPROMISSO_COMPETENCIA, TIPOCOMCOM, CLIFORCOM, REFECOM);
    entries.TITCHAVEORIGEM = "Compromisso: " + REFECOM + " / " + TznOBRVCL::DTOC(DATCONTCOM);
    entries.COMPLHIST = REFECOM;
    entries.DATCONTLAN = DATCONTCOM;
    entries.ISSUBSTITUI_ANTERIORES =
        CONTACOM.seek({CLIFORCOM, REFECOM}) && CONTACOM.table.text("CODEVECOM") != CODEVECOM;
    COM_PREPCONTASCONTABEIS(*this, entries);
    takeValues(*this, entries);
    if (!CODEVECOM.isEmpty() && !entries.LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO()) return false;
    m_accrual = accrual;
    return true;
}

bool TmanCONTACOM::writeAccrual() const {
    if (!m_accrual) return true;
    const TznlogCONTABIL& entries = m_accrual->entries;
    if (entries.ISSUBSTITUI_ANTERIORES &&
        !LGER_CONTBLOG_EXCLUSAO(lanCOMPROMISSO_COMPETENCIA, entries.CHAVESIST, msgSEM_MENSAGEM))
        return false;
    if (entries.CODIGOdoEVENTO_CONTABIL.isEmpty()) return true;
    return m_accrual->staysInLog ? entries.LLAN_CONTBLOG_GRAVA(msgSEM_MENSAGEM)
                                 : entries.LLAN_GRAVA_INTEGRACAO_CONTABIL(msgSEM_MENSAGEM);
}
