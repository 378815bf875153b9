#include "fiscal_books/books/document_entries.h"

#include "billing_tables/services/municipal_services.h"
#include "fiscal_books/books/book_flags.h"
#include "fiscal_books/books/shares.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "platform/tables/change_group.h"
#include "products/fiscal/cfop.h"

namespace {

using Doc = TmanLIVRODOC;
using Item = TKTBMERSERePRO;

constexpr int kCodeInKey = 5;

constexpr std::pair<TvalorCONTABIL, double Item::*> kValuesOfItems[] = {
    {valOPERA, &Item::MER_VALCONTMER}, {valTOTMT, &Item::MER_INCIPIMER}, {valIPIOP, &Item::MER_VALIPIMER},
    {valICMBC, &Item::MER_INCICMMER},  {valICMOP, &Item::MER_VALICMMER}, {valICMST, &Item::MER_VALSTRMER},
    {valPISNC, &Item::MER_VALPISCMER}, {valFINNC, &Item::MER_VALFINCMER}};
// The groups share these, so that each is posted once.
constexpr std::pair<TvalorCONTABIL, double Doc::*> kValuesOfDocument[] = {
    {valTOTSR, &Doc::INCISSDOC},  {valIRFRT, &Doc::VRETIRFDOC}, {valINSRT, &Doc::VRETINSDOC},
    {valPISRT, &Doc::VRETPISDOC}, {valFINRT, &Doc::VRETFINDOC}, {valCSORT, &Doc::VRETCSODOC},
    {valABATI, &Doc::VALDESCDOC}};

struct Group {
    QString code, event;
    std::array<double, KTOTALdeVALORES_CONTABEIS> values{};
};

QString keyOf(const Doc& document) {
    return CHAVEdoDOCUMENTO_FISCAL(document.NUMNOTADOC, document.DATACLAS(), document.CODEMPDOC);
}

// Null when neither the CFOP nor the service has an event. Variants of a CFOP have one key in the log, so
// they are one group, with the event of the first: a second set would overwrite the first.
Group* groupFor(const QString& cfop, const Doc& document, QList<Group>& groups) {
    Group wanted{cfop.left(kCodeInKey), RECUPERA_EVENTO_CONTABILdoCFOP(cfop)};
    if (wanted.event.isEmpty())
        wanted = {document.CODSERDOC.left(kCodeInKey), RECUPERA_EVENTO_CONTABILdoSERVICO(document.CODSERDOC)};
    if (wanted.event.isEmpty()) return nullptr;
    const auto known = std::ranges::find(groups, wanted.code, &Group::code);
    return known != groups.end() ? &*known : &groups.emplace_back(wanted);
}

QList<Group> groupsOf(const Doc& document) {
    QList<Item> items = document.KTBMERSERePRO;
    const bool hasItems = !items.isEmpty() && !document.hasSummaryItem;
    if (!hasItems) {
        items = {document.summaryItem()};
        items[0].MER_VALCONTMER = document.VALCONTDOC;
    }
    QList<double> weights;
    for (const Item& item : items) weights << item.MER_VALCONTMER;

    QList<Group> groups;
    for (int place = 0; place < items.size(); ++place) {
        Group* group = groupFor(items[place].MER_CODFISMER, document, groups);
        if (!group) continue;
        for (const auto& [kind, field] : kValuesOfItems) group->values[kind] += items[place].*field;
        if (!hasItems) group->values[valISSOP] = document.VALISSDOC;
        if (!hasItems || document.VALCONTDOC != 0)
            group->values[valLIQUI] += shareOf(document.VALLIQDOC, weights, place);
    }

    weights.clear();
    for (const Group& group : groups) weights << group.values[valOPERA];
    for (int place = 0; place < groups.size(); ++place) {
        auto& values = groups[place].values;
        for (const auto& [kind, field] : kValuesOfDocument)
            values[kind] = shareOf(document.*field, weights, place);
        if (document.ISFRETISSDOC) values[valISSRT] = shareOf(document.VALISSDOC, weights, place);
    }
    return groups;
}

Table& partiesOf(const Doc& document) {
    return document.isEntry() ? DMCONTAS.TBCONTAFOR : DMCONTAS.TBCONTACLI;
}

void takePartyDefaults(TznlogCONTABIL& set, const Doc& document) {
    const auto party = cursorByKey(partiesOf(document));
    if (!party->seek(document.CLIFORDOC)) return;
    if (document.isEntry()) {
        set.KHISTORICOdefaultFORNECEDOR = party->text("RAZSOCFOR");
        set.KCONTAdefaultFORNECEDOR = accountOfParty(*party, "CONTACTB");
        set.KCONTAdefaultDESPESA = accountOfParty(*party, "CTBDEBFOR");
    } else {
        set.takeCustomer(*party);
    }
}

TznlogCONTABIL setOf(const Group& group, const Doc& document) {
    TznlogCONTABIL set(lanLIVROS_DOC_FISCAL);
    set.CODIGOdoEVENTO_CONTABIL = group.event;
    set.TITCHAVEORIGEM = "Documento: " + document.NUMNOTADOC + " / " + TznOBRVCL::DTOC(document.DATCONTDOC);
    set.CHAVESIST = keyOf(document) + SIS_LEFTF(group.code, kCodeInKey);
    set.COMPLHIST = document.NUMNOTADOC;
    set.CODCEN = document.CODCENDOC;
    set.DATCONTLAN = document.DATCONTDOC;
    takePartyDefaults(set, document);
    for (int kind = 0; kind < KTOTALdeVALORES_CONTABEIS; ++kind)
        set.INF_VALORLAN(TvalorCONTABIL(kind)) = FLOAT_ROUND(group.values[kind], 2);
    return set;
}

}  // namespace

bool changesAccounting(const TmanLIVRODOC& before, const TmanLIVRODOC& now) {
    const auto differs = [&](double Doc::*value) {
        return COMPARACAO_DOIS_DOUBLES(before.*value, now.*value) != compPRIMEIRO_IGUAL_SEGUNDO;
    };
    return before.SITUADOC != now.SITUADOC || differs(&Doc::VALCONTDOC) || differs(&Doc::VALLIQDOC) ||
           differs(&Doc::INCIPIDOC) || differs(&Doc::INCICMDOC) || differs(&Doc::INCISSDOC);
}

bool DocumentEntries::LIVROS_TRATA_INTEGRACAOcomCONTABIL(const TmanLIVRODOC& document, TfmINCALT mode,
                                                         TorilctOPCAO confirmation) {
    REGISTRA("LIVROS_TRATA_INTEGRACAOcomCONTABIL");
    *this = {};
    if (znGERAL.STR_I_CONTABIL != defintCOM_INTEGRACAO_LOCAL) return true;
    const OpenTables tables(DMLIVROS.TBLIVROINS, {&LIVROFIS.table, &LIVROSMU.table, &partiesOf(document)});
    if (!tables) return false;
    m_handsOver = ABREFLAG(flg10PLIVGERLANDIG) == "S";
    if (mode != fmINCLUSAO) m_replacedKey = keyOf(document);
    if (document.SITUADOC != "S") return true;
    for (const Group& group : groupsOf(document)) {
        TznlogCONTABIL& set = m_sets.emplace_back(setOf(group, document));
        set.ORIGEMLACTO = confirmation;
        set.ISSUBSTITUI_ANTERIORES = mode != fmINCLUSAO;
        if (!set.LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO()) return false;
    }
    return true;
}

bool DocumentEntries::write() const {
    ChangeGroup changes;
    bool handsOver = m_handsOver;
    if (!m_replacedKey.isEmpty()) {
        const EntryRemoval removal =
            LGER_CONTBLOG_EXCLUSAO(lanLIVROS_DOC_FISCAL, m_replacedKey, msgSEM_MENSAGEM);
        if (!removal) return false;
        handsOver |= removal.ISTEVE_EXCLUSAOdeLACTO_CONTABIL;
    }
    for (const TznlogCONTABIL& set : m_sets)
        if (!(handsOver ? set.LLAN_GRAVA_INTEGRACAO_CONTABIL(msgSEM_MENSAGEM)
                        : set.LLAN_CONTBLOG_GRAVA(msgSEM_MENSAGEM)))
            return false;
    changes.commit();
    return true;
}
