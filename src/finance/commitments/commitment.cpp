#include "finance/commitments/commitment.h"

#include <variant>

#include "company/tax_data.h"
#include "finance/code_registers.h"
#include "finance/commitments/commitment_history.h"
#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/settlement.h"
#include "finance/registers/apportionment_codes.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "parties/customers.h"
#include "parties/own_codes.h"
#include "parties/suppliers.h"
#include "platform/tables/change_group.h"

namespace {

using C = TmanCONTACOM;

// The columns that are loaded into their fields and written from them as they are.
const struct {
    const char* column;
    std::variant<QString C::*, double C::*, int C::*, QDate C::*, bool C::*> field;
} kColumns[] = {
    {"TIPOCOMCOM", &C::TIPOCOMCOM},    {"CLIFORCOM", &C::CLIFORCOM},       {"REFECOM", &C::REFECOM},
    {"SITUACOM", &C::SITUACOM},        {"DATCONTCOM", &C::DATCONTCOM},     {"VECTOCOM", &C::campVECTOCOM},
    {"PRELIQCOM", &C::campPRELIQCOM},  {"DATLIQCOM", &C::campDATLIQCOM},   {"DTCONTPRX", &C::DTCONTPRX},
    {"VALTITCZ", &C::campVALTITCZ},    {"VALABACZ", &C::campVALABACZ},     {"VALLIQCZ", &C::campVALLIQCZ},
    {"DESRETCOM", &C::DESRETCOM},      {"CZLIQUI", &C::campCZLIQUI},       {"JURLIQCOM", &C::campJURLIQCOM},
    {"MULLIQCOM", &C::campMULLIQCOM},  {"OUTLIQCOM", &C::campOUTLIQCOM},   {"JUROSTIT", &C::JUROSTIT},
    {"JURTITCZ", &C::campJURTITCZ},    {"VALMULCZ", &C::campVALMULCZ},     {"CODMOECOM", &C::CODMOECOM},
    {"DATACOT", &C::DATACOT},          {"TIPOCOTCOM", &C::TIPOCOTCOM},     {"VALTITMO", &C::campVALTITMO},
    {"VALABAMO", &C::campVALABAMO},    {"VALLIQMO", &C::campVALLIQMO},     {"JURTITMO", &C::JURTITMO},
    {"CODVENCOM", &C::CODVENCOM},      {"CODFORORI", &C::CODFORORI},       {"CODPRJCOM", &C::CODPRJCOM},
    {"CODTCCCOM", &C::CODTCCCOM},      {"CODEVECOM", &C::CODEVECOM},       {"CODEVEBAI", &C::CODEVEBAI},
    {"CODCCCCOM", &C::CODCCCCOM},      {"CODTCOCOM", &C::CODTCOCOM},       {"CAUCAOCOM", &C::CAUCAOCOM},
    {"CODBARBOL", &C::CODBARBOL},      {"CODBARCOM", &C::CODBARCOM},       {"ORICODBAR", &C::ORICODBAR},
    {"EMIBLOQCOM", &C::EMIBLOQCOM},    {"EMIFICHCOM", &C::EMIFICHCOM},     {"NOSNUMCOM", &C::NOSNUMCOM},
    {"ESPECIECOM", &C::ESPECIECOM},    {"SERIECOM", &C::SERIECOM},         {"NUMNOTACOM", &C::NUMNOTACOM},
    {"NUMNFECOM", &C::NUMNFECOM},      {"VALCONTCOM", &C::campVALCONTCOM}, {"CODSERCOM", &C::CODSERCOM},
    {"CODRETINS", &C::CODRETINS},      {"CODRETIRF", &C::CODRETIRF},       {"FRETISSCOM", &C::ISFRETISSCOM},
    {"FRETINSCOM", &C::ISFRETINSCOM},  {"FRETIRFCOM", &C::ISFRETIRFCOM},   {"ALIQISSCOM", &C::ALIQISSCOM},
    {"INCISSCOM", &C::INCISSCOM},      {"VRETISSCOM", &C::VRETISSCOM},     {"ALIQINSCOM", &C::ALIQINSCOM},
    {"INCIDEINS", &C::INCIDEINS},      {"VRETINSCOM", &C::VRETINSCOM},     {"ALIQIRFCOM", &C::ALIQIRFCOM},
    {"INCIDEIRF", &C::INCIDEIRF},      {"VRETIRFCOM", &C::VRETIRFCOM},     {"ALIQPISCOM", &C::campALIQPISCOM},
    {"VALBASPIS", &C::campVALBASPISC}, {"VRETPISCOM", &C::campVRETPISCOM}, {"ALIQFINCOM", &C::campALIQFINCOM},
    {"VALBASFIN", &C::campVALBASFINC}, {"VRETFINCOM", &C::campVRETFINCOM}, {"ALIQCSOCOM", &C::campALIQCSOCOM},
    {"VALBASCSO", &C::campVALBASCSOC}, {"VRETCSOCOM", &C::campVRETCSOCOM}, {"CODTRIBCOM", &C::CODTRIBCOM},
    {"CODBARDIG", &C::CODBARDIG},      {"CODPAGCOM", &C::CODPAGCOM},       {"DIVATIVCOM", &C::DIVATIVCOM},
    {"MESCOMPCOM", &C::MESCOMPCOM},    {"NUMREFDARF", &C::NUMREFDARF},     {"PARNOTICOM", &C::PARNOTICOM},
    {"IPVADPVATC", &C::IPVADPVATC},    {"PERAPUCOM", &C::PERAPUCOM},       {"PERCRECCOM", &C::PERCRECCOM},
    {"VALOUTRCOM", &C::VALOUTRCOM},    {"VALTRIBCOM", &C::campVALTRIBCOM},
};
const std::pair<TflgFLAGCOM, bool C::*> kFlags[] = {
    {flg06COMPAGDIR, &C::ISCOMPAGDIR},
    {flg09INDNFeSCOM, &C::ISINDNFeSCOM},
    {flg11BAIXREMCOM, &C::ISBAIXREMCOM},
};

Table& commitments = DMCONTAS.TBCONTACOM;
Table& installation = DMCONTAS.TBCONTAINS;

const Column& columnOf(const char* name) {
    return commitments.columns()[commitments.columnIndex(name)];
}

template <class Value>
void read(const Cursor& record, const char* column, Value& field) {
    field = record.value(column).value<Value>();
}
void read(const Cursor& record, const char* column, bool& field) {
    field = record.text(column) == u"S";
}

template <class Value>
void write(Table& record, const char* column, const Value& field) {
    record.set(column, field);
}
void write(Table& record, const char* column, double field) {
    record.set(column, FLOAT_ROUND(field, columnOf(column).decimals));
}
void write(Table& record, const char* column, bool field) {
    record.set(column, BOLtoSTR(field));
}

void writeFlag(Table& record, TflgFLAGCOM flag, const QString& value) {
    setFlags(record, "FLAG_COM", withFlag(record.rawText("FLAG_COM"), flag, value));
}

QStringList imageOf(const Cursor& record) {
    QStringList image;
    for (int column = 0; column < record.columns().size(); ++column) image << record.text(column);
    return image;
}

QString objectionToKey(const C& c) {
    if (TznOBRVCL::ISSTRSPACE(c.CLIFORCOM)) return "CÓDIGO DO CLIENTE/FORNECEDOR NÃO FOI INFORMADO.";
    if (TznOBRVCL::ISSTRSPACE(c.REFECOM)) return "REFERÊNCIA DO COMPROMISSO NÃO FOI INFORMADA.";
    // Cut to its column, it would be the reference of the next instalment too.
    if (const int length = columnOf("REFECOM").length; withoutTrailingBlanks(c.REFECOM).size() > length)
        return QString("REFERÊNCIA DO COMPROMISSO COM MAIS DE %1 CARACTERES: %2").arg(length).arg(c.REFECOM);
    return {};
}

bool hasComputedCharges(const C& c) {
    if (c.ORIGEMCOM == u"A" || c.ORIGEMCOM == u"L") return c.campJURTITCZ == 0 && c.campVALMULCZ == 0;
    return c.ORIGEMCOM == u"F" || c.ORIGEMCOM == u"P" || c.ORIGEMCOM == u"G";
}

// What follows from the fields that the caller has set.
C completed(C c, bool isSettled) {
    if (!isSettled)
        c.SITUACOM = "A";
    else if (c.SITUACOM == u"N" && c.campCZLIQUI != 0)
        c.SITUACOM = "T";
    c.campVALTITCZ = FLOAT_ROUND(c.campVALTITCZ, 2);
    c.campVALLIQCZ = c.campVALTITCZ - FLOAT_ROUND(c.campVALABACZ, 2);
    if (!isSettled && hasComputedCharges(c)) c.CALCULA_MULTAeJUROSaoDIA();
    if (c.campVRETPISCOM == 0) c.campALIQPISCOM = 0;
    if (c.campVRETFINCOM == 0) c.campALIQFINCOM = 0;
    if (c.campVRETCSOCOM == 0) c.campALIQCSOCOM = 0;
    if (!c.omanCONTARFI.KTBRATEIOdePROJETO.isEmpty()) c.CODPRJCOM = KRATEIO;
    if (!c.omanCONTARFI.KTBRATEIOdeAPROPRIACAO.isEmpty()) c.CODTCCCOM = STRINGtoCODTCCEDITADO(KRATEIO);
    if (TznOBRVCL::ISSTREMPTY(c.CODTCCCOM)) c.CODTCCCOM.clear();  // the marks of an empty field
    if (c.CODVENCOM.isEmpty() && c.isReceivable()) {
        const Position position(CONTACLI.table);
        if (CONTACLI.seek({c.CLIFORCOM})) c.CODVENCOM = ownCodeOf(CONTACLI.table, "CODVENCLI");
    }
    return c;
}

void writeOrigin(Table& record, const C& c) {
    record.set("HORAINC", TznDATAS::HORA_TO_STRING(dtHORA_MICROtoHH2pMM2pSS8));
    record.set("CODEMPCOM", znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO);
    record.set("SITCOBRCOM", "S");
    writeFlag(record, flg02ORIGEMCOM, c.ORIGEMCOM);
}

void writeRecord(Table& record, const C& c) {
    for (const auto& [column, field] : kColumns)
        std::visit([&, name = column](auto member) { write(record, name, c.*member); }, field);
    for (const auto& [flag, field] : kFlags) writeFlag(record, flag, BOLtoSTR(c.*field));
    record.set("HISTCOM", c.KTBHISTdoCOMPROMISSO.value(0));
    record.set("BANCOCOM", PESQUISA_CODIGOdoBANCO(c.CODCCCCOM));
    if (c.campVALORCOT != 0) write(record, "MOLIQUICOM", c.campCZLIQUI / c.campVALORCOT);
    APURA_ATRASOdoCOMPROMISSO(record);
    record.post();
}

bool writeLines(const Table& record, const C& c) {
    return CONTAACO_GRAVAITEM_GERAL(record, c.TIPOCOMCOM, c.KTBHISTdoCOMPROMISSO) &&
           CONTAACO_GRAVAITEM_GERAL(record, "N", c.KTBHISTdaCOBRANCA) &&
           c.omanCONTARFI.ATUALIZA_RATEIOdeAPROPRIACAOePROJETO(record);
}

}  // namespace

// Loading

bool TmanCONTACOM::CONTACOM_PREPVAR(TfmINCALT mode, const QString& type) {
    REGISTRA("CONTACOM_PREPVAR - " + OBR_TRTfmINCALT(mode));
    return prepare(mode == fmINCLUSAO ? nullptr : &commitments, type);
}

bool TmanCONTACOM::CONTAHCO_PREPVAR() {
    REGISTRA("CONTAHCO_PREPVAR");
    return prepare(&CONTAHCO.table, {});
}

// From the record, or as a new one.
bool TmanCONTACOM::prepare(const Cursor* record, const QString& type) {
    const OpenTables tables(installation, CONTACOM_ARQUIVOS());
    TinsFISCAIS taxes;
    if (!tables || !taxes.LE_DADOSFISCAIS()) return false;
    if (record)
        load(*record);
    else
        takeDefaults(type);
    KPERMULINS = TIPOCOMCOM == u"P" ? 0 : installation.number("PERMULINS");
    if (campALIQPISCOM == 0) campALIQPISCOM = taxes.ALIQPISRET;
    if (campALIQFINCOM == 0) campALIQFINCOM = taxes.ALIQFINRET;
    if (campALIQCSOCOM == 0) campALIQCSOCOM = taxes.ALIQCSORET;
    return true;
}

void TmanCONTACOM::takeDefaults(const QString& type) {
    const TmanCONTACOM before = std::exchange(*this, {});
    const auto ownOr = [](const QString& own, const char* column) {
        return TznOBRVCL::ISSTRSPACE(own) ? installation.text(column) : own;
    };
    TIPOCOMCOM = type;
    ORIGEMCOM = before.ORIGEMCOM;
    ORICODBAR = before.ORICODBAR;
    CODCCCCOM = ownOr(before.CODCCCCOM, "CODCCCINSN");
    CODTCOCOM = ownOr(before.CODTCOCOM, "CODCOMP");
    CODSERCOM = installation.text("CODRETISS");
    CODRETINS = installation.text("CODRETINS");
    CODRETIRF = installation.text("CODRETIRF");
    if (type != u"P")
        JUROSTIT = installation.number("JUROSCED");
    else if (installation.text("EMIFICHINS") == u"S")
        EMIFICHCOM = "S";
}

void TmanCONTACOM::load(const Cursor& record) {
    for (const auto& [column, field] : kColumns)
        std::visit([&, name = column](auto member) { read(record, name, this->*member); }, field);
    for (const auto& [flag, field] : kFlags) this->*field = ABREFLAG(record, flag) == u"S";
    NUMARQREM = record.integer("NUMARQREM");
    KTBHISTdoCOMPROMISSO = CONTAACO_LEITEM_GERAL(record, TIPOCOMCOM);
    KTBHISTdaCOBRANCA = CONTAACO_LEITEM_GERAL(record, "N");
    KTBHISTdaBAIXA = CONTAACO_LEITEM_GERAL(record, "B");
    omanCONTARFI = TmanCONTARFI::CONTARFI_LEITEM(record);
    campVALORCOT = 0;
    m_loaded = imageOf(record);
    m_accrual.reset();
    m_settlement.reset();
}

// Typing one after the other

void TmanCONTACOM::GERACAOdoPROXIMO_COMPROMISSO(const TmanCONTACOM& former) {
    if (TznOBRVCL::ISSTRSPACE(CLIFORCOM) || former.CLIFORCOM != CLIFORCOM) return;
    REFECOM = APURA_PROXIMA_CHAVE_GERAL(former.REFECOM);
    campVECTOCOM = TznDATAS::DATA_TO_DATA(dtNOVODIAdoMES_SEGUINTE, former.campVECTOCOM);
    DATCONTCOM = former.DATCONTCOM;
    if (!former.KTBHISTdoCOMPROMISSO.isEmpty()) KTBHISTdoCOMPROMISSO = former.KTBHISTdoCOMPROMISSO;
}

void TmanCONTACOM::COM_DEFAULTparaPADROESdoCADASTRO(const TmanCONTACOM& otherwise) {
    const Table& party = CLIFOR_CADASTRO(TIPOCOMCOM).table;
    const auto take = [&](QString C::*field, const char* column) {
        const QString own = ownCodeOf(party, column);
        this->*field = own.isEmpty() ? otherwise.*field : own;
    };
    take(&C::CODTCOCOM, isReceivable() ? "CODCOMCLI" : "CODCOMFOR");
    take(&C::CODPRJCOM, isReceivable() ? "CODPRJCLI" : "CODPRJFOR");
    take(&C::CODTCCCOM, isReceivable() ? "CODTCCCLI" : "CODTCCFOR");
    if (!isReceivable()) return;
    take(&C::CODCCCCOM, "CODCONTACL");
    take(&C::CODVENCOM, "CODVENCLI");
}

// Writing

// The table stands on the record with this key, if there is one.
QString TmanCONTACOM::objectionToReplacing(const Table& record, bool exists) const {
    const QString key = CLIFORCOM + "/" + REFECOM;
    // A customer and a supplier may have the same code, and companies may share them.
    if (exists &&
        (record.text("TIPOCOMCOM") != TIPOCOMCOM || !(mayBeOfAnotherCompany || isOfThisCompany(record))))
        return CONTACOM.alreadyExists.arg(key);
    // Open again, it would have to be paid again.
    if (exists && &record == &CONTACOM.table && record.text("SITUACOM") != u"A")
        return "COMPROMISSO JÁ BAIXADO NO CADASTRO DE COMPROMISSOS: " + key;
    const auto loaded = [&](const char* column) { return m_loaded.value(record.columnIndex(column)); };
    const bool wasLoaded = loaded("CLIFORCOM") == CLIFORCOM && loaded("REFECOM") == REFECOM;
    const bool isGone = !exists && (wasLoaded || &record == &CONTAHCO.table);
    if (isGone || (wasLoaded && imageOf(record) != m_loaded))
        return "COMPROMISSO FOI ALTERADO EM OUTRO EQUIPAMENTO. NADA FOI GRAVADO. REPITA A OPERAÇÃO: " + key;
    return {};
}

bool TmanCONTACOM::writeInto(const Register& place) const {
    KMENS_GERAL.clear();
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    if (!tables || !MENS_DBSEEK(objectionToKey(*this), msgSEM_MENSAGEM)) return false;
    const TmanCONTACOM written = completed(*this, &place == &CONTAHCO);
    Table& record = place.table;

    ChangeGroup changes;
    if (!lockPartiesOfCommitments(TIPOCOMCOM, {CLIFORCOM})) return false;
    const bool exists = place.seek({CLIFORCOM, REFECOM});
    if (exists && !LOCK_REG(record)) return false;
    if (!MENS_DBSEEK(objectionToReplacing(record, exists), msgSEM_MENSAGEM) || !editStamped(record, exists))
        return false;
    // What leaves the sums is what the record holds, whatever the caller has prepared.
    if (exists && !ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(record, operaSUBTRAI)) return false;
    if (!exists) writeOrigin(record, written);
    writeRecord(record, written);
    if (!writeLines(record, written) || !ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(record, operaSOMA) ||
        !GRAVA_INTEGRACAO_COM_CONTABIL())
        return false;
    changes.commit();
    return true;
}

bool TmanCONTACOM::CONTACOM_ATUALIZA1PARTE() const {
    REGISTRA("CONTACOM_ATUALIZA1PARTE");
    return writeInto(CONTACOM);
}

bool TmanCONTACOM::CONTAHCO_ATUALIZA_MANUT() const {
    REGISTRA("CONTAHCO_ATUALIZA_MANUT");
    return writeInto(CONTAHCO);
}

// Look-ups

bool VALIDA_EXISTENCIAdoCOMPROMISSO(const QString& party, const QString& reference, QString* origin) {
    KMENS_GERAL.clear();
    const OpenTables tables({&CONTACOM.table, &CONTAHCO.table, &CONTASUS.table});
    if (!tables) return true;  // nobody can tell that the key is free
    for (const Register* place : {&CONTACOM, &CONTAHCO, &CONTASUS}) {
        if (!place->seek({party, reference})) continue;
        KMENS_GERAL = place->alreadyExists.arg(party + "/" + reference);
        if (origin) *origin = ABREFLAG(place->table, flg02ORIGEMCOM);
        return true;
    }
    return false;
}

static bool isEventDemanded(TflgFLAGCON which) {
    if (!znGERAL.IS_I_CONTAS || znGERAL.STR_I_CONTABIL == defintSEM_INTEGRACAO) return false;
    const OpenTables tables(installation);
    return tables && ABREFLAG(which) == u"S";
}

bool ISEVECTBCOMINS() {
    return isEventDemanded(flg24EVECTBCOM);
}

bool ISEVECTBBAIINS() {
    return isEventDemanded(flg26EVECTBBAI);
}
