#include "parties/places/countries.h"

#include "framework/codes/code_list.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/municipality_lookup.h"

namespace {

struct Country {
    QStringView code;  // of the central bank
    QStringView description;
};

// In the order in which they are offered.
// clang-format off
constexpr Country countries[] = {
    {u"0132", u"Afganistão"},
    {u"7560", u"Africa do Sul"},
    {u"0175", u"Albânia, República da"},
    {u"0230", u"Alemanha"},
    {u"0370", u"Andorra"},
    {u"0400", u"Angola"},
    {u"0418", u"Anguilla"},
    {u"0434", u"Antigua e Barbuda"},
    {u"0477", u"Antilhas Holandesas"},
    {u"0531", u"Arábia Saudita"},
    {u"0590", u"Argelia"},
    {u"0639", u"Argentina"},
    {u"0647", u"Armenia, República da"},
    {u"0655", u"Aruba"},
    {u"0728", u"Austria"},
    {u"0698", u"Australia"},
    {u"0736", u"Azerbaijão, República do"},
    {u"0779", u"Bahamas, Ilhas"},
    {u"0809", u"Bahrein, Ilhas"},
    {u"0817", u"Bangladesh"},
    {u"0833", u"Barbados"},
    {u"0850", u"Belarus, República da"},
    {u"0876", u"Belgina"},
    {u"0884", u"Belize"},
    {u"0906", u"Bermudas"},
    {u"4588", u"Blantyre Malawi"},
    {u"0973", u"Bolivia"},
    {u"0981", u"Bosnia-Herzegoniva, República da"},
    {u"1015", u"Botsuana"},
    {u"1058", u"Brasil"},
    {u"1082", u"Brunei"},
    {u"1112", u"Bulgária, República da"},
    {u"1155", u"Burundi"},
    {u"0310", u"Burkina Faso"},
    {u"1198", u"Butão"},
    {u"1279", u"Cabo Verde, República da"},
    {u"1490", u"Canada"},
    {u"1457", u"Camarões"},
    {u"1414", u"Camboja"},
    {u"1511", u"Canarias, Ilhas"},
    {u"1546", u"Catar"},
    {u"1376", u"Cayman, Ilhas"},
    {u"6408", u"Centro-Africana, Repúbilica"},
    {u"1589", u"Chile"},
    {u"1600", u"China, República Popular"},
    {u"1635", u"Chipre"},
    {u"7412", u"Cingapura"},
    {u"1694", u"Colombia"},
    {u"1775", u"Congo"},
    {u"1902", u"Coréia, República da"},
    {u"1937", u"Costa do Marfim"},
    {u"1961", u"Costa Rica"},
    {u"1953", u"Croacia, República da"},
    {u"1996", u"Cuba"},
    {u"2321", u"Dinamarca"},
    {u"6475", u"Dominicana, República"},
    {u"2402", u"Egito"},
    {u"6874", u"El Salvador"},
    {u"2445", u"Emirados Arabes"},
    {u"2399", u"Equador"},
    {u"2461", u"Eslovenia, República da"},
    {u"2453", u"Espanha"},
    {u"2496", u"Estados Unidos"},
    {u"2534", u"Etiópia"},
    {u"2674", u"Filipinas"},
    {u"2712", u"Finlandia"},
    {u"1619", u"Formosa (Taiwan)"},
    {u"2755", u"França"},
    {u"2917", u"Georgia, República da"},
    {u"2933", u"Gibraltar"},
    {u"2976", u"Granada"},
    {u"3018", u"Grecia"},
    {u"3174", u"Guatemala"},
    {u"3379", u"Guiana"},
    {u"3255", u"Guiana Francesa"},
    {u"3344", u"Guine-Bissau"},
    {u"3417", u"Haiti"},
    {u"5738", u"Holanda (Paises Baixos)"},
    {u"3450", u"Honduras"},
    {u"3514", u"Hong Kong"},
    {u"3557", u"Hungria, República da"},
    {u"3573", u"Iemen"},
    {u"3611", u"India"},
    {u"3654", u"Indonesia"},
    {u"3727", u"Iran, República Islamica do"},
    {u"3697", u"Iraque"},
    {u"3751", u"Irlanda"},
    {u"3794", u"Islandia"},
    {u"3832", u"Israel"},
    {u"3867", u"Italia"},
    {u"3913", u"Jamaica"},
    {u"1508", u"Jersey, Ilha do Canal"},
    {u"3999", u"Japao"},
    {u"3964", u"Johnston, Ilhas"},
    {u"4030", u"Jordânia"},
    {u"4200", u"Laos, República Pop.Dem.do"},
    {u"4278", u"Letonia, República da"},
    {u"4316", u"Libano"},
    {u"4340", u"Liberia"},
    {u"4383", u"Libia"},
    {u"4405", u"Liechtenstein"},
    {u"4421", u"Lituania, República da"},
    {u"4456", u"Luxemburgo"},
    {u"4472", u"Macau"},
    {u"4499", u"Macedonia, Ant.Rep.Iugoslava"},
    {u"4502", u"Madagascar"},
    {u"4525", u"Madeira, Ilha da"},
    {u"4553", u"Malasia"},
    {u"4740", u"Marrocos"},
    {u"4936", u"México"},
    {u"5053", u"Moçambique"},
    {u"4952", u"Monaco"},
    {u"4985", u"Montenegro"},
    {u"5070", u"Namibia"},
    {u"5177", u"Nepal"},
    {u"5215", u"Nicaragua"},
    {u"5282", u"Nigéria"},
    {u"5380", u"Noruega"},
    {u"5487", u"Nova Zelandia"},
    {u"5800", u"Panama"},
    {u"5860", u"Paraguai"},
    {u"5452", u"Papua Nova Guine"},
    {u"5762", u"Paquistão"},
    {u"5894", u"Peru"},
    {u"5991", u"Polinésia Francesa"},
    {u"6033", u"Polonia, República da"},
    {u"6114", u"Porto Rico"},
    {u"6076", u"Portugal"},
    {u"6238", u"Quênia"},
    {u"6289", u"Reino Unido"},
    {u"6700", u"Romenia"},
    {u"6769", u"Russia, Federação da"},
    {u"6750", u"Ruanda"},
    {u"6777", u"Salomão"},
    {u"6971", u"San Marino"},
    {u"7285", u"Senegal"},
    {u"7370", u"Servia"},
    {u"7447", u"Siria, República Árabe da"},
    {u"7480", u"Somália"},
    {u"7501", u"Sri Lanka"},
    {u"7544", u"Suazilandia"},
    {u"7595", u"Sudão"},
    {u"7641", u"Suecia"},
    {u"7676", u"Suiça"},
    {u"7706", u"Suriname"},
    {u"7765", u"Tailandia"},
    {u"7919", u"Tcheca, República"},
    {u"7951", u"Timor Leste"},
    {u"8150", u"Trinidad e Tobago"},
    {u"8206", u"Tunisia"},
    {u"8273", u"Turquia"},
    {u"8338", u"Uganda"},
    {u"8311", u"Ucrãnia"},
    {u"8451", u"Uruguai"},
    {u"8508", u"Venezuela"},
    {u"8583", u"Vietna"},
    {u"8630", u"Virgens, Ilhas(Britãnicas)"},
    {u"8664", u"Virgens, Ilhas (E.U.A.)"},
    {u"8907", u"Zambia"},
    {u"6653", u"Zimbabue"},
};
// clang-format on

}  // namespace

bool PAIS_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    int row = 0;
    return seekCodeList(
        countries, code, option, mandatory,
        {u"CÓDIGO DO PAÍS NÃO FOI INFORMADO.", u"CÓDIGO DO PAÍS INEXISTENTE NA TABELA DE PAISES: "}, row);
}

QString TRPAISES(const QString& value, int from, int to) {
    constexpr std::array columns{&Country::description, &Country::code};
    const auto row = std::ranges::find(countries, value, columns.at(size_t(from - 1)));
    return row == std::end(countries) ? QString() : ((*row).*columns.at(size_t(to - 1))).toString();
}

QString NOMEdoPAIS(const QString& city, const QString& state) {
    if (city.trimmed().isEmpty() || !CONTAMUN_DBSEEK(city, state, msgSEM_MENSAGEM, tpinfOPCIONAL)) return {};
    return TRPAISES(DMCONTAS.TBCONTAMUN.text("CODPAISMUN"));
}

void SELECIONA_PAIS(QLineEdit& field) {
    chooseCode(countries, field);
}
