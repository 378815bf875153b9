#include "parties/fiscal_history.h"

#include <algorithm>

#include "framework/codes/registration_numbers.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "platform/tables/change_group.h"
#include "platform/tables/steady_records.h"

static Table& history = DMCONTAS.TBCONTAAFI;

// What a version consists of. A change of an essential column always makes a new version, one of another
// column only when it was filled before.
struct HistoryColumn {
    QString TmanCONTAAFI::*field;
    const char *ofHistory, *ofCustomer, *ofSupplier;
    bool isEssential = false;
};
static constexpr HistoryColumn kColumns[] = {
    {&TmanCONTAAFI::campRAZSOCAFI, "RAZSOCAFI", "RAZSOCCLI", "RAZSOCFOR"},
    {&TmanCONTAAFI::campENDEREAFI, "ENDEREAFI", "ENDERECLI", "ENDEREFOR"},
    {&TmanCONTAAFI::campNUMENDAFI, "NUMENDAFI", "NUMENDCLI", "NUMENDFOR"},
    {&TmanCONTAAFI::campCOMPENDAFI, "COMPENDAFI", "COMPENDCLI", "COMPENDFOR"},
    {&TmanCONTAAFI::campBAIRROAFI, "BAIRROAFI", "BAIRROCLI", "BAIRROFOR"},
    {&TmanCONTAAFI::campCIDADEAFI, "CIDADEAFI", "CIDADECLI", "CIDADEFOR"},
    {&TmanCONTAAFI::campESTADOAFI, "ESTADOAFI", "ESTADOCLI", "ESTADOFOR", true},
    {&TmanCONTAAFI::campCEPAFI, "CEPAFI", "CEPCLI", "CEPFOR"},
    {&TmanCONTAAFI::campCGCCPFAFI, "CGCCPFAFI", "CGCCLI", "CGCFOR", true},
    {&TmanCONTAAFI::campINSCRAFI, "INSCRAFI", "INSCRCLI", "INSCRFOR", true},
    {&TmanCONTAAFI::campINSCSUFAFI, "ISUFRAAFI", "INSCSUFRA", "INSCSUFFOR"},
};

static QString kindOf(const QString& document) {
    return document == "C" || document == "S" ? "C" : "F";
}
static Table& registerOf(const QString& kind) {
    return kind == "C" ? DMCONTAS.TBCONTACLI : DMCONTAS.TBCONTAFOR;
}
static QString versionText(int number) {
    return TznOBRVCL::INTtoSTR_ZEROS(number, 4);
}
static QString taxpayer(const QString& registration) {
    return TzncnpjieTRATA::VERIFICAseCONTRIBUINTEdeICMS(ctrFISCAL, registration, {});
}

// Neither filter nor order of a shared table matter here.
class WholeTable {
  public:
    explicit WholeTable(Table& table) : m_opened(table), m_position(table) {
        if (!m_opened) return;
        table.setFilter("");
        table.setTag(table.fileName().section('.', 0, 0));
    }
    explicit operator bool() const { return bool(m_opened); }

  private:
    const OpenTables m_opened;
    const Position m_position;
};

void TmanCONTAAFI::load(const Cursor& party, bool isWhole) {
    const SteadyRecords steady(party);
    for (const HistoryColumn& column : kColumns)
        if (isWhole || column.isEssential)
            this->*column.field = party.text(campTIPCODAFI == "C" ? column.ofCustomer : column.ofSupplier);
    if (isWhole) campCONTICMAFI = taxpayer(campINSCRAFI);
    campDATPRIAFI = party.date("DATAINC");
    campSEQCODAFI = versionText(party.integer("SEQCODCAD"));
}

bool TmanCONTAAFI::loadFromRegister() {
    Table& parties = registerOf(campTIPCODAFI);
    const WholeTable whole(parties);
    const bool isFound = whole && parties.seek(campCLIFORAFI);
    if (isFound) load(parties);
    return isFound;
}

TmanCONTAAFI TmanCONTAAFI::asRegistered(const QString& document, const QString& party) {
    TmanCONTAAFI data;
    data.campTIPCODAFI = kindOf(document);
    data.campCLIFORAFI = party;
    data.loadFromRegister();
    return data;
}

TmanCONTAAFI TmanCONTAAFI::ofCustomer(const Cursor& customer, bool isWhole) {
    TmanCONTAAFI data;
    data.campTIPCODAFI = "C";
    data.campCLIFORAFI = customer.text("CODIGOCLI");
    data.load(customer, isWhole);
    return data;
}

// The next version of a party: counted in its register, or in the history when it is in none.
static QString nextVersion(const QString& kind, const QString& party, const QString& current) {
    Table& parties = registerOf(kind);
    const WholeTable whole(parties);
    if (!whole) return {};
    if (!parties.seek(party)) return versionText(current.toInt() + 1);
    if (!LOCK_REG(parties)) return {};
    const int number = parties.integer("SEQCODCAD") + 1;
    parties.set("SEQCODCAD", number);
    parties.post();
    return versionText(number);
}

bool TmanCONTAAFI::GRAVACAOdoARQUIVO_FISCAL(const QString& document, const QString& party, const QDate& day,
                                            const QString& version) {
    REGISTRA("GRAVACAOdoARQUIVO_FISCAL: " + document);
    const bool isOfOtherRegister = !campTIPCODAFI.isEmpty() && campTIPCODAFI != kindOf(document);
    campTIPCODAFI = kindOf(document);
    campCLIFORAFI = party;
    campSEQCODAFI = version.trimmed().isEmpty() ? "0000" : version;
    if (party.trimmed().isEmpty()) return true;
    const WholeTable whole(history);
    if (!whole) return false;
    if (!isOfOtherRegister) loadFromRegister();

    const auto isNewVersion = [&](const HistoryColumn& column) {
        const QString stored = history.text(column.ofHistory);
        return stored != this->*column.field && (column.isEssential || !TznOBRVCL::ISSTREMPTY(stored));
    };
    if (isOfOtherRegister)  // which counts no versions for it
        for (bool found = history.seek(campTIPCODAFI, party);
             found && history.text("TIPCODAFI") == campTIPCODAFI && history.text("CODIGOAFI") == party;
             found = history.next())
            if (std::ranges::none_of(kColumns, isNewVersion)) campSEQCODAFI = history.text("SEQCODAFI");
    ChangeGroup changes;
    while (history.seek(campTIPCODAFI, campCLIFORAFI, campSEQCODAFI) &&
           std::ranges::any_of(kColumns, isNewVersion)) {
        campSEQCODAFI = nextVersion(campTIPCODAFI, campCLIFORAFI, campSEQCODAFI);
        if (campSEQCODAFI.isEmpty()) return false;
    }
    const bool exists = history.seek(campTIPCODAFI, campCLIFORAFI, campSEQCODAFI);
    if (exists ? !LOCK_REG(history) : !APPEND_REG(history)) return false;
    if (!exists) {
        history.set("TIPCODAFI", campTIPCODAFI);
        history.set("CODIGOAFI", campCLIFORAFI);
        history.set("SEQCODAFI", campSEQCODAFI);
        history.set("CONTRIAFI", taxpayer(campINSCRAFI));
        history.set("ORIGEMAFI", "C");
    }
    for (const HistoryColumn& column : kColumns) history.set(column.ofHistory, this->*column.field);
    if (!exists || history.date("DATPRIAFI") > day) history.set("DATPRIAFI", day);
    if (!exists || history.date("DATULTAFI") < day) history.set("DATULTAFI", day);
    history.post();
    changes.commit();
    return true;
}

bool TmanCONTAAFI::RECUPERACAOdoARQUIVO_FISCAL(const QString& document, const QString& party,
                                               const QString& version) {
    *this = {};
    campTIPCODAFI = kindOf(document);
    campCLIFORAFI = party;
    if (party.trimmed().isEmpty()) return false;
    const WholeTable whole(history);
    if (whole && history.seek(campTIPCODAFI, party, version)) {
        campSEQCODAFI = version;
        for (const HistoryColumn& column : kColumns) this->*column.field = history.text(column.ofHistory);
        campCONTICMAFI = history.text("CONTRIAFI");
        campDATPRIAFI = history.date("DATPRIAFI");
        QStringList needed{campCIDADEAFI, campENDEREAFI, campESTADOAFI, campRAZSOCAFI};
        if (campESTADOAFI != "EX") needed << campCGCCPFAFI;
        if (!needed.contains(QString())) return true;
    }
    loadFromRegister();
    return false;
}

// All versions of a party

bool ALTERA_TODOS_OS_REGISTROS(const QString& kind, const QString& party,
                               const QMap<QString, QString>& changes) {
    REGISTRA("ALTERA_TODOS_OS_REGISTROS");
    if (changes.isEmpty()) return true;
    const WholeTable whole(history);
    if (!whole) return false;
    ChangeGroup group;
    for (bool found = history.seek(kind, party);
         found && history.text("TIPCODAFI") == kind && history.text("CODIGOAFI") == party;
         found = history.next()) {
        if (!LOCK_REG(history)) return false;
        for (auto change = changes.begin(); change != changes.end(); ++change)
            history.set(change.key(), change.value());
        if (changes.contains("INSCRAFI")) history.set("CONTRIAFI", taxpayer(changes["INSCRAFI"]));
        history.post();
    }
    group.commit();
    return true;
}

bool CONTAAFI_EXCLUSAO(const QString& kind, const QString& party) {
    REGISTRA("CONTAAFI_EXCLUSAO");
    const WholeTable whole(history);
    if (!whole) return false;
    ChangeGroup group;
    if (!removeRecords(history, {kind, party})) return false;
    group.commit();
    return true;
}
