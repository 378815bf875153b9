#include "finance/commitments/commitment.h"

#include <variant>

#include "company/tax_data.h"
#include "finance/code_registers.h"
#include "finance/commitments/commitment_history.h"
#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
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
    {"DESRETCOM", &C::DESRETCOM},      {"CZLIQUI", &C::campCZLIQUI},       {"JUROSTIT", &C::JUROSTIT},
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
void write(const char* column, const Value& field) {
    commitments.set(column, field);
}
void write(const char* column, double field) {
    commitments.set(column, FLOAT_ROUND(field, columnOf(column).decimals));
}
void write(const char* column, bool field) {
    commitments.set(column, BOLtoSTR(field));
}

void writeFlag(TflgFLAGCOM flag, const QString& value) {
    commitments.set("FLAG_COM", withFlag(commitments.rawText("FLAG_COM"), flag, value));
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
C completed(C c) {
    c.SITUACOM = "A";
    c.campVALTITCZ = FLOAT_ROUND(c.campVALTITCZ, 2);
    c.campVALLIQCZ = c.campVALTITCZ - FLOAT_ROUND(c.campVALABACZ, 2);
    if (hasComputedCharges(c)) c.CALCULA_MULTAeJUROSaoDIA();
    if (c.campVRETPISCOM == 0) c.campALIQPISCOM = 0;
    if (c.campVRETFINCOM == 0) c.campALIQFINCOM = 0;
    if (c.campVRETCSOCOM == 0) c.campALIQCSOCOM = 0;
    if (!c.omanCONTARFI.KTBRATEIOdePROJETO.isEmpty()) c.CODPRJCOM = KRATEIO;
    if (!c.omanCONTARFI.KTBRATEIOdeAPROPRIACAO.isEmpty()) c.CODTCCCOM = STRINGtoCODTCCEDITADO(KRATEIO);
    if (TznOBRVCL::ISSTREMPTY(c.CODTCCCOM)) c.CODTCCCOM.clear();  // the marks of an empty field
    if (c.CODVENCOM.isEmpty() && c.isReceivable()) {
        const Position position(CONTACLI.table);
        if (CONTACLI.seek({c.CLIFORCOM})) c.CODVENCOM = CONTACLI.table.text("CODVENCLI");
    }
    return c;
}

// The delay is that of the day of the writing; it is not kept up to date.
void APURA_ATRASOdoCOMPROMISSO(const QDate& expected) {
    const qint64 days =
        expected.isNull()
            ? -1
            : TznDATAS::VALIDA_APURA_DIA_UTIL(dtDATA_SEGUINTE, expected).daysTo(znGERAL.DATADIA);
    commitments.set("ATRFLAGCO", BOLtoSTR(days >= 0));
    commitments.set("ATRDIACOM", int(std::clamp<qint64>(days, 0, 999)));
}

void writeOrigin(const C& c) {
    commitments.set("HORAINC", TznDATAS::HORA_TO_STRING(dtHORA_MICROtoHH2pMM2pSS8));
    commitments.set("CODEMPCOM", znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO);
    commitments.set("SITCOBRCOM", "S");
    writeFlag(flg02ORIGEMCOM, c.ORIGEMCOM);
}

void writeRecord(const C& c) {
    for (const auto& [column, field] : kColumns)
        std::visit([&, name = column](auto member) { write(name, c.*member); }, field);
    for (const auto& [flag, field] : kFlags) writeFlag(flag, BOLtoSTR(c.*field));
    commitments.set("HISTCOM", c.KTBHISTdoCOMPROMISSO.value(0));
    commitments.set("BANCOCOM", PESQUISA_CODIGOdoBANCO(c.CODCCCCOM));
    APURA_ATRASOdoCOMPROMISSO(c.campPRELIQCOM);
    commitments.post();
}

bool writeLines(const C& c) {
    return CONTAACO_GRAVAITEM_GERAL(commitments, c.TIPOCOMCOM, c.KTBHISTdoCOMPROMISSO) &&
           CONTAACO_GRAVAITEM_GERAL(commitments, "N", c.KTBHISTdaCOBRANCA) &&
           c.omanCONTARFI.ATUALIZA_RATEIOdeAPROPRIACAOePROJETO(commitments);
}

}  // namespace

// Loading

bool TmanCONTACOM::CONTACOM_PREPVAR(TfmINCALT mode, const QString& type) {
    REGISTRA("CONTACOM_PREPVAR - " + OBR_TRTfmINCALT(mode));
    const OpenTables tables(installation, CONTACOM_ARQUIVOS());
    TinsFISCAIS taxes;
    if (!tables || !taxes.LE_DADOSFISCAIS()) return false;
    if (mode == fmINCLUSAO)
        takeDefaults(type);
    else
        load(commitments);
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
    omanCONTARFI = TmanCONTARFI::CONTARFI_LEITEM(record);
    m_loaded = imageOf(record);
    m_accrual.reset();
}

// Writing

// The table stands on the record with this key, if there is one.
QString TmanCONTACOM::objectionToReplacing(bool exists) const {
    const QString key = CLIFORCOM + "/" + REFECOM;
    // A customer and a supplier may have the same code.
    if (exists && commitments.text("TIPOCOMCOM") != TIPOCOMCOM) return CONTACOM.alreadyExists.arg(key);
    const auto loaded = [this](const char* column) {
        return m_loaded.value(commitments.columnIndex(column));
    };
    const bool wasLoaded = loaded("CLIFORCOM") == CLIFORCOM && loaded("REFECOM") == REFECOM;
    if (wasLoaded && (!exists || imageOf(commitments) != m_loaded))
        return "COMPROMISSO FOI ALTERADO EM OUTRO EQUIPAMENTO. NADA FOI GRAVADO. REPITA A OPERAÇÃO: " + key;
    return {};
}

bool TmanCONTACOM::CONTACOM_ATUALIZA1PARTE() const {
    REGISTRA("CONTACOM_ATUALIZA1PARTE");
    KMENS_GERAL.clear();
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    if (!tables || !MENS_DBSEEK(objectionToKey(*this), msgSEM_MENSAGEM)) return false;
    const TmanCONTACOM written = completed(*this);

    ChangeGroup changes;
    if (!lockPartyOfCommitments(TIPOCOMCOM, CLIFORCOM)) return false;
    const bool exists = CONTACOM.seek({CLIFORCOM, REFECOM});
    if (exists && !LOCK_REG(commitments)) return false;
    if (!MENS_DBSEEK(objectionToReplacing(exists), msgSEM_MENSAGEM) || !editStamped(commitments, exists))
        return false;
    // What leaves the sums is what the record holds, whatever the caller has prepared.
    if (exists && !ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(commitments, operaSUBTRAI)) return false;
    if (!exists) writeOrigin(written);
    writeRecord(written);
    if (!writeLines(written) || !ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(commitments, operaSOMA) ||
        !writeAccrual())
        return false;
    changes.commit();
    return true;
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

bool ISEVECTBCOMINS() {
    if (!znGERAL.IS_I_CONTAS || znGERAL.STR_I_CONTABIL == defintSEM_INTEGRACAO) return false;
    const OpenTables tables(installation);
    return tables && ABREFLAG(flg24EVECTBCOM) == u"S";
}
