// Building the lines of a set: reads and asks, never writes.
#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "fiscal_books/accounting/entries/entry_forms.h"
#include "fiscal_books/accounting/entries/history_store.h"
#include "fiscal_books/accounting/registers/events.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "fiscal_books/accounting/writing.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"

using EntryValues = std::array<double, KTOTALdeVALORES_CONTABEIS>;

// An event may post PIS, COFINS and CSLL as one when all three were withheld.
static void joinRetentions(EntryValues& values) {
    if (values[valPISRT] == 0 || values[valFINRT] == 0 || values[valCSORT] == 0) return;
    values[valRT135] = FLOAT_ROUND(values[valPISRT] + values[valFINRT] + values[valCSORT], 2);
    values[valPISRT] = values[valFINRT] = values[valCSORT] = 0;
}

static bool needsCostCentre(const QString& account) {
    const Position position(CONTBPLA.table);
    return !account.isEmpty() && CONTBPLA.seek({account}) && ABREFLAG(flg01CTATEMCEN) == "S";
}

// The lines of the event; what was logged for the document takes their place.
void TznlogCONTABIL::LLAN_CONTBLOG_LEITEM() {
    const EventLines event = CONTBDET_LEITEM(CODIGOdoEVENTO_CONTABIL);
    for (size_t kind = 0; kind < event.size(); ++kind) {
        TKTBLACTOCONTABIL& line = KTBLACTOCONTABIL[kind];
        line.PL1_TITCAB = KTBEVENTOS[kind].INF_NOMEIMP;
        line.PL1_ISTEMLACTO = event[kind].isInUse();
        line.PL1_CONTAdeDEBITO = event[kind].EVE_CTBDEBDET;
        line.PL1_CONTAdeCREDITO = event[kind].EVE_CTBCREDET;
        line.PL1_CODCENDEB = event[kind].EVE_CENDEBDET;
        line.PL1_CODCENCRE = event[kind].EVE_CENCREDET;
        line.PL1_TBHISTdoLANCAMENTO = HISTORICO_PREPARA_STRINGtoMATRIZ(event[kind].EVE_HISPADDET);
        line.PL1_ISCONFDET = event[kind].EVE_ISCONFDET;
    }
    if (ISSUBSTITUI_ANTERIORES) return;
    for (TKTBLACTOCONTABIL& logged : LMAX_CONTBLOG_LEITEM(FUNCORIGEM, CHAVESIST)) {
        TKTBLACTOCONTABIL& line = KTBLACTOCONTABIL[ITC_TRTBEVENTOS(logged.PL1_TITCAB)];
        completeLogged(logged);
        logged.PL1_ISCONFDET = line.PL1_ISCONFDET;
        line = logged;
    }
}

QString accountOfCompany(DefaultAccount account) {
    constexpr int width = AccountLayout::KMAXIMOdoCODIGO;
    return DMCONTAS.TBCONTAINS.text("CONTASINS").mid(width * int(account), width).trimmed();
}

QString accountOfParty(const Cursor& party, const char* column) {
    const QString account = party.text(column);
    if (TznOBRVCL::ISSTREMPTY(account) || !CONTABILIDADEehLOCAL()) return account;
    const QuietlyOpenTables chart({&CONTBPLA.table});
    return !chart || cursorByKey(CONTBPLA.table)->seek(LIMPA_CONTA_CONTABIL(account)) ? account : QString();
}

void TznlogCONTABIL::takeCustomer(const Cursor& customer) {
    KHISTORICOdefaultCLIENTE = KHISTORICOdefaultFORNECEDOR = customer.text("RAZSOCCLI");
    KCONTAdefaultCLIENTE = accountOfParty(customer, "CONTACTB");
    KCONTAdefaultRECEITA = accountOfParty(customer, "CTBCRECLI");
}

void TznlogCONTABIL::completeLogged(TKTBLACTOCONTABIL& line) const {
    if (!line.PL1_CONTAdeDEBITO.isEmpty() && !line.PL1_CONTAdeCREDITO.isEmpty()) return;
    const TKTBDETEVENTOS event = CONTBDET_LEITEM(CODIGOdoEVENTO_CONTABIL)[ITC_TRTBEVENTOS(line.PL1_TITCAB)];
    if (event.EVE_ISCONFDET && !wasMadeWithoutUser) return;
    const auto fill = [this](QString& account, QString& centre, const QString& own,
                             const QString& ownCentre) {
        if (!account.isEmpty()) return;
        account = ITC_TROCA_CONTA_CURINGA(own);
        centre = ownCentre;
    };
    fill(line.PL1_CONTAdeDEBITO, line.PL1_CODCENDEB, event.EVE_CTBDEBDET, event.EVE_CENDEBDET);
    fill(line.PL1_CONTAdeCREDITO, line.PL1_CODCENCRE, event.EVE_CTBCREDET, event.EVE_CENCREDET);
}

QString TznlogCONTABIL::ITC_TROCA_CONTA_CURINGA(const QString& account) const {
    if (account.isEmpty() || account[0].isDigit()) return LIMPA_CONTA_CONTABIL(account);
    const QHash<QString, QString> defaults{{"CLIE", KCONTAdefaultCLIENTE},
                                           {"FORN", KCONTAdefaultFORNECEDOR},
                                           {"DESP", KCONTAdefaultDESPESA},
                                           {"RECE", KCONTAdefaultRECEITA},
                                           {"BANC", KCONTAdefaultBANCO}};
    return LIMPA_CONTA_CONTABIL(defaults.value(CAMPOEDITADOtoSTRING(account, 4).toUpper()));
}

void TznlogCONTABIL::LLAN_COMPLEMENTA_HISTORICOdaLINHA(QStringList& history) const {
    if (!history.isEmpty() && !COMPLHIST.isEmpty()) {
        history[0] = STUFF_COMPLEMENTA(history[0], COMPLHIST.trimmed(), znGERAL.KSIMBOLOdeCOMPLEMENTACAO,
                                       KTAMANHOdoHISTORICO);
    }
    const std::pair<QString, QString> placeholders[] = {
        {"NOME_DO_FORNECEDOR", KHISTORICOdefaultFORNECEDOR},
        {"NOME_DO_CLIENTE", KHISTORICOdefaultCLIENTE},
        {"HISTORICO_DO_COMPROMISSO", KHISTORICOdefaultCOMPROMISSO.trimmed()},
        {"HISTORICO_DA_BAIXA", KHISTORICOdefaultBAIXA.trimmed()}};
    for (QString& line : history) {
        for (const auto& [placeholder, text] : placeholders) {
            if (!line.contains(placeholder)) continue;
            line = STUFF_COMPLEMENTA(line, text, placeholder, KTAMANHOdoHISTORICO);
            break;
        }
    }
}

void TznlogCONTABIL::complete(TKTBLACTOCONTABIL& line) const {
    line.PL1_DATCONTLAN = DATCONTLAN;
    line.PL1_CONTAdeDEBITO = ITC_TROCA_CONTA_CURINGA(line.PL1_CONTAdeDEBITO);
    line.PL1_CONTAdeCREDITO = ITC_TROCA_CONTA_CURINGA(line.PL1_CONTAdeCREDITO);
    LLAN_COMPLEMENTA_HISTORICOdaLINHA(line.PL1_TBHISTdoLANCAMENTO);
    if (line.PL1_TBHISTdoLANCAMENTO.isEmpty()) line.PL1_ISCONFDET = true;
    if (line.PL1_VALORLAN != 0) line.PL1_FLAGALT = fmALTERACAO;
    if (CODCEN.isEmpty()) return;
    if (needsCostCentre(line.PL1_CONTAdeDEBITO)) line.PL1_CODCENDEB = CODCEN;
    if (needsCostCentre(line.PL1_CONTAdeCREDITO)) line.PL1_CODCENCRE = CODCEN;
}

// False: the user wants none of the entries.
bool TznlogCONTABIL::confirm() {
    do {
        bool wasShown = false;
        for (TKTBLACTOCONTABIL& line : KTBLACTOCONTABIL) {
            if (line.PL1_VALORLAN == 0 || !line.PL1_ISCONFDET) continue;
            LGER_DIGITACAOdoLACTO_CONTABIL(line, TITCHAVEORIGEM);
            // He may have typed a wildcard, too.
            line.PL1_CONTAdeDEBITO = ITC_TROCA_CONTA_CURINGA(line.PL1_CONTAdeDEBITO);
            line.PL1_CONTAdeCREDITO = ITC_TROCA_CONTA_CURINGA(line.PL1_CONTAdeCREDITO);
            wasShown = true;
        }
        if (!wasShown || SIM_NAO("Dados para os Lançamentos Contábeis estão CORRETOS ? ", "S")) return true;
    } while (SIM_NAO("Corrige informações sobre os Lançamentos Contábeis ? ", "S"));
    return false;
}

bool TznlogCONTABIL::LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO() {
    REGISTRA("LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO");
    KTBLACTOCONTABIL = {};
    if (!CONTABILIDADEehLOCAL() || CODIGOdoEVENTO_CONTABIL.trimmed().isEmpty()) return true;
    // The log too: one that could not be read would look as if the document had no entries yet.
    const OpenTables events(CONTBTEC.table), details(DMCTGERAL.TBCONTBDET),
        log(DMCTGERAL.TBCONTBLOG, {&DMCTGERAL.TBCONTBH00, &CONTBHIS.table}), chart(CONTBPLA.table);
    if (!events || !details || !log || !chart) return false;
    const Position position(CONTBTEC.table);
    if (!CONTBTEC.seek({CODIGOdoEVENTO_CONTABIL})) return true;

    RELE_ESTRUTURAdoPLANO();
    LLAN_CONTBLOG_LEITEM();
    EntryValues values = m_values;
    for (double& value : values) value = FLOAT_ROUND(value, 2);
    if (KTBLACTOCONTABIL[valRT135].PL1_ISTEMLACTO) joinRetentions(values);
    for (size_t kind = 0; kind < values.size(); ++kind) {
        TKTBLACTOCONTABIL& line = KTBLACTOCONTABIL[kind];
        if (!line.PL1_ISTEMLACTO) continue;
        line.PL1_VALORLAN = values[kind];
        complete(line);
    }
    if (ORIGEMLACTO == orilctDIGITACAO && !confirm())
        for (TKTBLACTOCONTABIL& line : KTBLACTOCONTABIL) line.PL1_FLAGALT = fmEXCLUSAO;
    return true;
}
