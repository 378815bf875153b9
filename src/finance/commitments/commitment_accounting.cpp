// The accounting entries of a commitment: those of its accrual and those of its settlement.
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

struct TmanCONTACOM::Entries : TznlogCONTABIL {
    using TznlogCONTABIL::TznlogCONTABIL;
    bool staysInLog = false;

    bool write() const {
        if (ISSUBSTITUI_ANTERIORES && !LGER_CONTBLOG_EXCLUSAO(FUNCORIGEM, CHAVESIST, msgSEM_MENSAGEM))
            return false;
        if (CODIGOdoEVENTO_CONTABIL.isEmpty()) return true;
        return staysInLog ? LLAN_CONTBLOG_GRAVA(msgSEM_MENSAGEM)
                          : LLAN_GRAVA_INTEGRACAO_CONTABIL(msgSEM_MENSAGEM);
    }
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
    using enum DefaultAccount;
    const Register& parties = CLIFOR_CADASTRO(c.TIPOCOMCOM);
    const auto party = [&](const char* column) { return columnOf(parties, c.CLIFORCOM, column); };
    const auto account = [&](const char* column) {
        return party(column).isEmpty() ? QString() : accountOfParty(parties.table, column);
    };
    const QString apportioned = columnOf(CONTATCC, c.CODTCCCOM, "CONTA_TCC");
    if (c.isReceivable()) {
        entries.KHISTORICOdefaultCLIENTE = party("RAZSOCCLI");
        entries.KCONTAdefaultCLIENTE = orElse(account("CONTACTB"), accountOfCompany(Customers));
        entries.KCONTAdefaultRECEITA =
            orElse(apportioned, orElse(account("CTBCRECLI"), accountOfCompany(Revenue)));
    } else {
        entries.KHISTORICOdefaultFORNECEDOR = party("RAZSOCFOR");
        entries.KCONTAdefaultFORNECEDOR = orElse(account("CONTACTB"), accountOfCompany(Suppliers));
        entries.KCONTAdefaultDESPESA =
            orElse(apportioned, orElse(account("CTBDEBFOR"), accountOfCompany(Expense)));
    }
    entries.KCONTAdefaultBANCO = columnOf(CONTACCC, c.CODCCCCOM, "CONTCTBCCC");
    entries.KHISTORICOdefaultCOMPROMISSO = c.KTBHISTdoCOMPROMISSO.value(0);
    entries.KHISTORICOdefaultBAIXA = c.KTBHISTdaBAIXA.value(0);
}

void takeValues(const TmanCONTACOM& c, TznlogCONTABIL& entries) {
    entries.INF_VALORLAN(valOPERA) = c.campVALCONTCOM;
    entries.INF_VALORLAN(valIRFRT) = c.VRETIRFCOM;
    entries.INF_VALORLAN(valINSRT) = c.VRETINSCOM;
    entries.INF_VALORLAN(valISSRT) = c.ISFRETISSCOM ? c.VRETISSCOM : 0;
    entries.INF_VALORLAN(valPISRT) = c.campVRETPISCOM;
    entries.INF_VALORLAN(valFINRT) = c.campVRETFINCOM;
    entries.INF_VALORLAN(valCSORT) = c.campVRETCSOCOM;
    if (entries.FUNCORIGEM == lanCOMPROMISSO_COMPETENCIA) {
        entries.INF_VALORLAN(valLIQUI) = FLOAT_ROUND(c.campVALTITCZ - c.campVALABACZ, 2);
    } else {
        entries.INF_VALORLAN(valLIQUI) = c.campCZLIQUI;
        entries.INF_VALORLAN(valMULJU) = c.campMULLIQCOM;
        entries.INF_VALORLAN(valJUROC) = c.campJURLIQCOM;
        entries.INF_VALORLAN(valOUTEN) = c.campOUTLIQCOM;
    }
}

// Whether it is stored with another event, or with codes that have other accounts, whose entries have to go.
bool replacesEntries(const TmanCONTACOM& c, const char* column, const QString& event) {
    const auto accounts = [](const QString& apportionment, const QString& bankAccount) {
        return std::pair(columnOf(CONTATCC, apportionment, "CONTA_TCC"),
                         columnOf(CONTACCC, bankAccount, "CONTCTBCCC"));
    };
    for (const Register* place : {&CONTACOM, &CONTAHCO}) {
        Table& stored = place->table;
        const Position position(stored);
        if (place->seek({c.CLIFORCOM, c.REFECOM}))
            return stored.text(column) != event ||
                   accounts(stored.text("CODTCCCOM"), stored.text("CODCCCCOM")) !=
                       accounts(c.CODTCCCOM, c.CODCCCCOM);
    }
    return false;
}

}  // namespace

// False: a table is missing, which was shown.
bool TmanCONTACOM::buildEntries(std::shared_ptr<const Entries>& built, TlanORIGEM origin,
                                TorilctOPCAO source) const {
    built.reset();
    if (znGERAL.STR_I_CONTABIL == defintSEM_INTEGRACAO) return true;
    const Register& parties = CLIFOR_CADASTRO(TIPOCOMCOM);
    const OpenTables tables(DMCONTAS.TBCONTAINS, {&CONTACOM.table, &CONTAHCO.table, &parties.table,
                                                  &CONTACCC.table, &CONTATCC.table});
    if (!tables) return false;
    const Position party(parties.table);

    const bool isAccrual = origin == lanCOMPROMISSO_COMPETENCIA;
    const auto entries = std::make_shared<Entries>(origin);
    entries->staysInLog = ABREFLAG(flg19PCONGERLANDIG) == u"N";
    entries->CODIGOdoEVENTO_CONTABIL = isAccrual ? CODEVECOM : CODEVEBAI;
    entries->CHAVESIST = CHAVEdoCOMPROMISSO(origin, TIPOCOMCOM, CLIFORCOM, REFECOM);
    entries->DATCONTLAN = isAccrual ? DATCONTCOM : campDATLIQCOM;
    entries->TITCHAVEORIGEM = "Compromisso: " + REFECOM + " / " + TznOBRVCL::DTOC(entries->DATCONTLAN);
    entries->COMPLHIST = REFECOM;
    entries->ORIGEMLACTO = source;
    entries->ISSUBSTITUI_ANTERIORES =
        replacesEntries(*this, isAccrual ? "CODEVECOM" : "CODEVEBAI", entries->CODIGOdoEVENTO_CONTABIL);
    COM_PREPCONTASCONTABEIS(*this, *entries);
    takeValues(*this, *entries);
    if (!entries->CODIGOdoEVENTO_CONTABIL.isEmpty() && !entries->LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO())
        return false;
    built = entries;
    return true;
}

bool TmanCONTACOM::COMPETENCIA_INTEGRACAO_COM_CONTABIL(TorilctOPCAO source) {
    REGISTRA("COMPETENCIA_INTEGRACAO_COM_CONTABIL");
    return buildEntries(m_accrual, lanCOMPROMISSO_COMPETENCIA, source);
}

bool TmanCONTACOM::renewAccrual() {
    const QString key = CHAVEdoCOMPROMISSO(lanCOMPROMISSO_COMPETENCIA, TIPOCOMCOM, CLIFORCOM, REFECOM);
    return LMAX_CONTBLOG_LEITEM(lanCOMPROMISSO_COMPETENCIA, key).isEmpty() ||
           COMPETENCIA_INTEGRACAO_COM_CONTABIL(orilctLEITURA_ARQUIVO);
}

bool TmanCONTACOM::BAIXA_INTEGRACAO_COM_CONTABIL(TorilctOPCAO source) {
    REGISTRA("BAIXA_INTEGRACAO_COM_CONTABIL");
    return buildEntries(m_settlement, lanCOMPROMISSO_BAIXA, source);
}

bool TmanCONTACOM::GRAVA_INTEGRACAO_COM_CONTABIL() const {
    return (!m_accrual || m_accrual->write()) && (!m_settlement || m_settlement->write());
}
