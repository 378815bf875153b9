#include "nfe_model/document_numbers.h"

#include <algorithm>

#include "framework/codes/fiscal/state_registration.h"
#include "framework/text/states.h"
#include "nfe_model/text_utilities.h"

namespace {

// Municipalities whose official code has another check digit than it should.
constexpr int irregularMunicipalities[] = {2201919, 2202251, 2201988, 2611533, 3117836,
                                           3152131, 4305871, 5203939, 5203962};

// Countries in the official table whose code has another check digit than it should.
constexpr int irregularCountries[] = {1504, 1508, 3595, 4525, 4985, 6781, 7370};

// Items of the municipal service list: first and last of each row without a gap.
constexpr int services[][2] = {
    {101, 108},   {201, 201},   {302, 305},   {401, 423},   {501, 509},   {601, 605},   {701, 713},
    {716, 722},   {801, 802},   {901, 903},   {1001, 1010}, {1101, 1104}, {1201, 1217}, {1302, 1305},
    {1401, 1413}, {1501, 1518}, {1601, 1601}, {1701, 1706}, {1708, 1724}, {1801, 1801}, {1901, 1901},
    {2001, 2003}, {2101, 2101}, {2201, 2201}, {2301, 2301}, {2401, 2401}, {2501, 2504}, {2601, 2601},
    {2701, 2701}, {2801, 2801}, {2901, 2901}, {3001, 3001}, {3101, 3101}, {3201, 3201}, {3301, 3301},
    {3401, 3401}, {3501, 3501}, {3601, 3601}, {3701, 3701}, {3801, 3801}, {3901, 3901}, {4001, 4001}};

}  // namespace

bool ValidaCNPJ(const QString& cnpj) {
    return cnpj.size() == 14 && endsInCheckDigits(cnpj, 9);
}

bool ValidaCPF(const QString& cpf) {
    return cpf.size() == 11 && endsInCheckDigits(cpf, 11);
}

bool ValidaIE(const QString& registration, const QString& state, bool anyFirstDigits) {
    return isDocumentStateRegistration(registration, state, anyFirstDigits);
}

bool ValidaISUF(const QString& registration) {
    const QString digits = SomenteDigitos(registration);
    return digits.size() >= 9 && DigitoModulo11(QStringView(digits).left(8)) == digits[8].digitValue();
}

bool ValidaMunicipio(int code) {
    if (code == 9999999) return true;
    for (const int irregular : irregularMunicipalities) {
        if (code / 10 == irregular / 10) return code == irregular;
    }
    const QString digits = QString::number(code);
    if (digits.size() != 7 || !ValidaCodigoUF(code / 100000) || digits.mid(2, 4) == "0000") return false;
    int sum = 0;
    for (int i = 0; i < 6; ++i) {
        const int product = digits[i].digitValue() * (i % 2 + 1);
        sum += product / 10 + product % 10;
    }
    return (10 - sum % 10) % 10 == code % 10;
}

bool ValidaCodigoPais(int code) {
    if (std::ranges::count(irregularCountries, code) > 0) return true;
    const QString digits = IntToStrZeros(code, 4);
    return DigitoModulo11(QStringView(digits).left(3)) == digits[3].digitValue();
}

bool ValidaAAMM(const QString& yearAndMonth) {
    const int month = yearAndMonth.right(2).toInt();
    return yearAndMonth.size() == 4 && ValidaSomenteDigitos(yearAndMonth) && month >= 1 && month <= 12;
}

bool ValidaListaServico(int code) {
    return std::ranges::any_of(services, [&](const auto& row) { return code >= row[0] && code <= row[1]; });
}

bool ValidaCodigoUF(int code) {
    return !UFDoCodigo(code).isEmpty();
}

bool ValidaUF(const QString& state) {
    return state == u"EX" || CodigoDaUF(state) != 0;
}

QString UFDoCodigo(int code) {
    if (code == 90) return "DF";
    const auto found =
        std::ranges::find_if(kStates, [&](const State& row) { return row.ibgeCode.toInt() == code; });
    return found == kStates.end() ? QString() : found->code.toString();
}

int CodigoDaUF(const QString& state) {
    const State* const row = stateOf(state);
    return row ? row->ibgeCode.toInt() : 0;
}
