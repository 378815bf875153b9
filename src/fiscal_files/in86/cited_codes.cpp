#include "fiscal_files/in86/cited_codes.h"

#include "framework/codes/registration_numbers.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/contact_data.h"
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

Record personRecord(const QString& participant, const PartyColumns& columns, bool isFound) {
    const auto value = [&](const char* column) {
        return isFound && column ? columns.table.text(column) : "";
    };
    return {date("Data de Atualização", isFound ? columns.table.date("DATAINC") : znGERAL.DATADIA),
            text("Código do Participante", kParticipantWidth, participant),
            text("CNPJ/CPF", 14, isFound ? value(columns.taxNumber) : participant),
            text("Inscrição Estadual", 14, value(columns.registration)),
            text("Inscrição Municipal", 14, value(columns.municipalRegistration)),
            text("Razão Social", 70, value(columns.name)),
            text("Endereço", 60, isFound ? PREP_ENDERECO_EMPRESA(columns.address) : ""),
            text("Bairro", 20, value(columns.district)),
            text("Município", 20, value(columns.city)),
            text("Unidade da Federação", 2, value(columns.state)),
            text("País", 20, NOMEdoPAIS(value(columns.city), value(columns.state))),
            digits("CEP", 8, TRATAMENTOdeCEP(cepTRCEP9toCEP8, value(columns.cep), {}))};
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
    if (participant.count('0') == participant.size()) participant = freeCode(code);  // none, or zeros
    if (!persons.contains(participant)) persons[participant] = personRecord(participant, columns, isFound);
    return participant;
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
