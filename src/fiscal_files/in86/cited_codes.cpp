#include "fiscal_files/in86/cited_codes.h"

#include "framework/codes/registration_numbers.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/contact_data.h"
#include "framework/text/text_lists.h"
#include "parties/places/countries.h"

using namespace fixed;

namespace {

constexpr int kParticipantWidth = 14;

struct PartyColumns {
    Table& table;
    TprependOPCAO address;
    const char *taxNumber, *registration, *municipalRegistration, *name, *district, *city, *state, *cep;
};

const PartyColumns& columnsOf(In86Party kind) {
    static const PartyColumns columns[] = {
        {DMCONTAS.TBCONTACLI, prependCLIENTE, "CGCCLI", "INSCRCLI", "CCMCLI", "RAZSOCCLI", "BAIRROCLI",
         "CIDADECLI", "ESTADOCLI", "CEPCLI"},
        {DMCONTAS.TBCONTAFOR, prependFORNECEDOR, "CGCFOR", "INSCRFOR", nullptr, "RAZSOCFOR", "BAIRROFOR",
         "CIDADEFOR", "ESTADOFOR", "CEPFOR"},
        {DMFATURA.TBFATURTRA, prependTRANSPORTADORA, "CGCTRANS", "INSCTRANS", "CCMTRA", "NOMETRANS",
         "BAIRTRANS", "CIDTRANS", "ESTTRANS", "CEPTRANS"}};
    return columns[int(kind)];
}

bool find(Table& table, const QString& code) {
    return table.isOpen() && !code.isEmpty() && seekByKey(table, {code});
}

struct Person {
    QDate since = znGERAL.DATADIA;
    QString taxNumber, registration = {}, municipalRegistration = {}, name = {}, address = {}, district = {},
                       city = {}, state = {}, cep = {};
};

// The current record of the register.
Person personOf(const PartyColumns& columns) {
    const auto value = [&](const char* column) { return column ? columns.table.text(column) : QString(); };
    return {columns.table.date("DATAINC"), value(columns.taxNumber),
            value(columns.registration),   value(columns.municipalRegistration),
            value(columns.name),           PREP_ENDERECO_EMPRESA(columns.address),
            value(columns.district),       value(columns.city),
            value(columns.state),          value(columns.cep)};
}

Person personOf(const TmanCONTAAFI& party) {
    return {party.campDATPRIAFI,
            party.campCGCCPFAFI,
            party.campINSCRAFI,
            {},
            party.campRAZSOCAFI,
            ARRAYtoSTRING({party.campENDEREAFI, party.campNUMENDAFI, party.campCOMPENDAFI}, ", "),
            party.campBAIRROAFI,
            party.campCIDADEAFI,
            party.campESTADOAFI,
            party.campCEPAFI};
}

Record personRecord(const QString& participant, const Person& person) {
    return {date("Data de Atualização", person.since),
            text("Código do Participante", kParticipantWidth, participant),
            text("CNPJ/CPF", 14, person.taxNumber),
            text("Inscrição Estadual", 14, person.registration),
            text("Inscrição Municipal", 14, person.municipalRegistration),
            text("Razão Social", 70, person.name),
            text("Endereço", 60, person.address),
            text("Bairro", 20, person.district),
            text("Município", 20, person.city),
            text("Unidade da Federação", 2, person.state),
            text("País", 20, NOMEdoPAIS(person.city, person.state)),
            digits("CEP", 8, TRATAMENTOdeCEP(cepTRCEP9toCEP8, person.cep, {}))};
}

bool isNumber(const QString& participant) {
    return participant.count('0') != participant.size();  // neither none nor zeros
}

}  // namespace

// Customers, suppliers and carriers are numbered apart: two of them may have one code.
QString CitedCodes::freeCode(const QString& code) const {
    QString candidate = code.left(kParticipantWidth);
    for (int count = 2; persons.contains(candidate); ++count) {
        const QString suffix = "-" + QString::number(count);
        candidate = code.left(kParticipantWidth - suffix.size()) + suffix;
    }
    return candidate;
}

QString CitedCodes::INCLUI_AUXILIAR_491(const QString& code, In86Party kind) {
    if (code.trimmed().isEmpty()) return {};
    QString& participant = m_participants[{kind, code}];
    if (!participant.isEmpty()) return participant;

    const PartyColumns& columns = columnsOf(kind);
    const bool isFound = find(columns.table, code);
    if (isFound) participant = TzncnpjieTRATA::CGC_SEM_EDICAO(columns.table.text(columns.taxNumber));
    if (!isNumber(participant)) participant = freeCode(code);
    if (!persons.contains(participant))
        persons[participant] =
            personRecord(participant, isFound ? personOf(columns) : Person{.taxNumber = participant});
    return participant;
}

QString CitedCodes::customerThen(const TmanCONTAAFI& customer) {
    const PartyColumns& columns = columnsOf(In86Party::CLIENTE);
    const auto digitsOf = [](const QString& number) { return TzncnpjieTRATA::CGC_SEM_EDICAO(number); };
    const QString number = digitsOf(customer.campCGCCPFAFI), &code = customer.campCLIFORAFI;
    if (!isNumber(number) ||
        (find(columns.table, code) && digitsOf(columns.table.text(columns.taxNumber)) == number))
        return INCLUI_AUXILIAR_491(code, In86Party::CLIENTE);
    if (!persons.contains(number)) persons[number] = personRecord(number, personOf(customer));
    return number;
}

void CitedCodes::INCLUI_AUXILIAR_495(const QString& code, In86Item kind) {
    if (items.contains(code)) return;
    const bool isProduct = kind == In86Item::MATERIAL;
    Table& table = isProduct ? DMESTOQUE.TBESTOQmat : DMLIVROS.TBLIVROsmu;
    const bool isFound = find(table, code);
    items[code] = {date("Data de Atualização", isFound ? table.date("DATAALT") : znGERAL.DATADIA),
                   text("Código", 20, code),
                   text("Descrição", 45,
                        isFound ? table.text(isProduct ? "NOMEMAT" : "NOMESMU")
                                : "DESCRIÇÃO DO MATERIAL/SERVIÇO PADRÃO")};
}
