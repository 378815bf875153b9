#include "parties/places/postal_codes.h"

#include <QLineEdit>
#include <QUrl>

#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/contact_data.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/progress.h"
#include "parties/places/municipalities.h"
#include "platform/files/ansi_text.h"
#include "platform/net/http.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/left_out.h"
#include "platform/xml/xml_document.h"

using TznOBRVCL::ISSTREMPTY;

// Validation

// The states of the ten regions, by the first digit of their codes.
static const QStringList regions = {
    "SP",    "SP", "ES,RJ", "MG", "BA,SE", "AL,PB,PE,RN", "AC,AM,AP,CE,MA,PA,PI,RR", "DF,GO,MS,MT,RO,TO",
    "PR,SC", "RS"};

static QString regionOf(const QString& state) {
    if (state == "SP") return "0 ou 1";
    for (int region = 2; region < regions.size(); ++region)
        if (regions[region].split(',').contains(state)) return QString::number(region);
    return "x";
}

static QString faultOf(const QString& cep, const QString& state, TtpinfOBRIG mandatory) {
    const QString prefix = cep.left(5).trimmed(), suffix = cep.mid(cep.size() == 8 ? 5 : 6, 3).trimmed();
    const bool hasPrefix = !ISSTREMPTY(prefix), hasSuffix = !ISSTREMPTY(suffix), isAbroad = state == "EX";
    if (!hasPrefix && !hasSuffix)
        return mandatory == tpinfOPCIONAL
                   ? QString()
                   : "CEP NÃO FOI INFORMADO. PARA LOCALIDADES DO EXTERIOR DEVERÁ SER \"99999-999\"";
    if (!hasSuffix)
        return "CEP INFORMADO SEM O SUFIXO CORRESPONDENTE (3 ÚLTIMOS DÍGITOS). PREFIXO: " + prefix;
    if (!hasPrefix)
        return "CEP INFORMADO SEM O PREFIXO CORRESPONDENTE (5 PRIMEIROS DÍGITOS). SUFIXO: " + suffix;
    if (prefix[0] < '0' || prefix[0] > '9')
        return "NÃO IDENTIFICADA A REGIÃO DO CEP INFORMADO (1 DÍGITO DO PREFIXO). CEP INFORMADO: " + cep;
    if (prefix.size() != 5)
        return "PREFIXO DO CEP (5 PRIMEIROS DÍGITOS) NÃO ESTÁ COMPLETO. PRECISA CONTER 5 DÍGITOS. INFORMADO: " +
               prefix;
    if (suffix.size() != 3)
        return "SUFIXO DO CEP (3 ÚLTIMOS DÍGITOS) NÃO ESTÁ COMPLETO. PRECISA CONTER 3 DÍGITOS. INFORMADO: " +
               suffix;
    if (prefix == "00000" && !isAbroad)
        return "PREFIXO DO CEP (5 PRIMEIROS DÍGITOS) NÃO EXISTE. NAO PODE SER TOTALMENTE ZERADO. INFORMADO: " +
               prefix;
    if (isAbroad && prefix != "99999" && prefix != "00000")
        return "PREFIXO DO CEP PARA LOCALIDADES DO EXTERIOR DEVERÁ SER \"99999\". INFORMADO: " + prefix;
    if (isAbroad && suffix != "999" && suffix != "000")
        return "SUFIXO DO CEP PARA LOCALIDADES DO EXTERIOR DEVERÁ SER \"999\". INFORMADO: " + suffix;

    const QString& states = regions[prefix[0].digitValue()];
    if (isAbroad || state.trimmed().isEmpty() || states.split(',').contains(state)) return {};
    const QString region = regionOf(state);
    return "REGIÃO DO CEP INFORMADO (1 DÍGITO DO PREFIXO) NÃO PERTENCE AO ESTADO.\r\nCep informado: " + cep +
           " - Região: " + prefix[0] + " - Estado correto: " + states + "\r\nPara o Estado de " + state +
           " a região correta é: " + region + " - Cep deverá ser: " + region + "xxxx-xxx";
}

bool VALIDA_CEP(const QString& cep, const QString& state, TtpinfOBRIG mandatory) {
    KMENS_GERAL = faultOf(cep, state, mandatory);
    return KMENS_GERAL.isEmpty();
}

// Look-up

// Whoever has typed a code does not wait longer than this for what it saves him.
static constexpr int KSEGUNDOSdeESPERA = 5;
// All tables keep as much of a municipality's name.
static constexpr int KTAMANHOdoMUNICIPIO = 25;

bool TEM_PESQUISAdeCEP() {
    return znGERAL.KISPESQUISACEP && !LEITURA_PARAMETRO("CEP", "ENDERECO").isEmpty();
}

static PostalAddress askService(const QString& cep, const Progress& progress) {
    const auto encoded = [](const QString& text) {
        return QString::fromLatin1(QUrl::toPercentEncoding(text));
    };
    HttpRequest request;
    request.address = LEITURA_PARAMETRO("CEP", "ENDERECO") + "?cep=" + encoded(cep) +
                      "&formato=xml&chave=" + encoded(LEITURA_PARAMETRO("CEP", "CHAVE"));
    request.timeoutSeconds = KSEGUNDOSdeESPERA;
    request.sizeLimit = 1 << 20;
    request.progress = progress;
    const HttpResponse response = httpGet(request);
    const auto document = response ? XmlDocument::read(response.body) : std::nullopt;
    const XmlElement answer = document ? document->find("webservicecep/retorno") : XmlElement();
    if (!answer) return {.notice = "Sem conexão com WepCep"};

    const auto text = [&](const char* name) {
        return files::withPlainSigns(answer.text(name)).trimmed().toUpper();
    };
    const QString kind = text("tipo_logradouro"), notice = answer.text("resultado_txt").trimmed();
    // "BRIGADEIRO FARIA LIMA - DE 1 A 99": which numbers have the code is no part of the name.
    const QString street = text("logradouro").section(" - DE ", 0, 0);
    return {.result = text("resultado"),
            .notice = notice.isEmpty() ? QString("Cep Não Encontrado") : notice,
            .street = ((kind == "AVENIDA" ? "AV." : kind) + " " + street).trimmed(),
            .district = text("bairro"),
            .city = text("cidade").left(KTAMANHOdoMUNICIPIO),
            .state = text("uf"),
            .ibgeCode = text("ibge_municipio_verificador")};
}

static PostalAddress search(const QString& cep, TmsgOPCAO option) {
    REGISTRA("PESQUISA_CEP: " + cep);
    if (cep == "99999-999") return {.result = "1", .state = "EX", .ibgeCode = "9999999"};
    if (option == msgSEM_MENSAGEM) return askService(cep, {});
    TznBARRA bar;
    bar.INICIALIZA(0, "Aguarde. Pesquisando o CEP " + cep + "...");
    return askService(cep, [&bar](qint64, qint64) {
        bar.SO_CONTA();
        return !bar.RECUPERA_FLAGINTERROMPE();
    });
}

static void tell(const QString& cep, const PostalAddress& address) {
    if (!address.isFound()) TznOBRVCL::MENSAGEM(cep + ": " + address.notice, somPARA_TIP);
}

PostalAddress PESQUISA_CEP(const QString& cep, TmsgOPCAO option) {
    const PostalAddress address = search(cep, option);
    if (option == msgCOM_MENSAGEM) tell(cep, address);
    return address;
}

// The code that was looked up for a field, and what it brought there.
static constexpr const char* kLookedUp = "lookedUp";

static QStringList lookedUpFor(const QLineEdit* field) {
    return field ? field->property(kLookedUp).toStringList() : QStringList();
}

static bool isOfAnotherCode(const QLineEdit* field, const QString& cep) {
    const QStringList found = lookedUpFor(field);
    return !found.isEmpty() && found.first() != cep && found.last() == field->text();
}

// Small towns have one code, and their streets are typed. A street that was found and then changed is the user's.
static bool isAddressOfAnotherCode(const AddressFields& fields, const QString& cep) {
    return isOfAnotherCode(fields.city, cep) &&
           (lookedUpFor(fields.street).value(1).isEmpty() || isOfAnotherCode(fields.street, cep));
}

bool VALIDA_PESQUISA_CEP(const QString& cep, const AddressFields& fields, TmsgOPCAO option) {
    REGISTRA("VALIDA_PESQUISA_CEP");
    if (ISSTREMPTY(cep)) return true;
    if (!VALIDA_CEP(cep, "EX", tpinfOPCIONAL) && !VALIDA_CEP(cep, {}, tpinfOPCIONAL))
        return MENS_DBSEEK(KMENS_GERAL, option);
    // The address of a mistyped code gives way to that of the right one.
    const bool isCorrected = TEM_PESQUISAdeCEP() && isAddressOfAnotherCode(fields, cep);
    // Who moves to another state has to get to the municipality; OK refuses what still does not fit.
    if (!isCorrected && fields.state && !VALIDA_CEP(cep, fields.state->text(), tpinfOPCIONAL)) {
        MENS_DBSEEK(KMENS_GERAL, option);
        return true;
    }
    for (const QLineEdit* field : {fields.street, fields.district, fields.city, fields.state})
        if (!isCorrected && field && !field->text().trimmed().isEmpty()) return true;
    if (!TEM_PESQUISAdeCEP()) return true;

    // Without a connection the user hears of it once, not with every address that he types.
    static bool isDown = false;
    const PostalAddress address = search(cep, option);
    const bool wasDown = std::exchange(isDown, address.result.isEmpty());
    if (option == msgCOM_MENSAGEM && !(isDown && wasDown)) tell(cep, address);
    if (!address.isFound()) return true;
    const auto fill = [&cep](QLineEdit* field, const QString& text) {
        if (!field || !(field->text().trimmed().isEmpty() || isOfAnotherCode(field, cep))) return;
        field->setText(text);
        field->setProperty(kLookedUp, QStringList{cep, field->text()});
        tellLeftOut(*field, text.mid(field->maxLength()));
    };
    fill(fields.street, address.street);
    fill(fields.district, address.district);
    fill(fields.city, address.city);
    fill(fields.state, address.state);
    return true;
}

QString knownMunicipality(const QString& city, const QString& state) {
    for (const QString& name : {city, city.toUpper()})
        if (state.isEmpty() ? CONTAMUN.seek({name}) : CONTAMUN.seek({name, state})) return name;
    const auto row = CONTAMUN.table.newCursor();
    for (bool found = row->first(); found; found = row->next())
        if ((state.isEmpty() || row->text("ESTADOMUN") == state) &&
            VERIFICAseMESMO_MUNICIPIO(row->text("CIDADEMUN"), city, msgSEM_MENSAGEM))
            return row->text("CIDADEMUN");
    return {};
}

// The states that have a municipality of this name: those that the postal code allows, if any.
static QStringList statesWith(const QString& city, const QString& cep) {
    QStringList all, fitting;
    const auto row = cursorByKey(CONTAMUN.table);
    for (bool found = row->seek(city); found && row->text("CIDADEMUN") == city; found = row->next()) {
        all << row->text("ESTADOMUN");
        if (faultOf(cep, all.last(), tpinfOPCIONAL).isEmpty()) fitting << all.last();
    }
    return fitting.isEmpty() ? all : fitting;
}

bool TES_QUALESTADO(QLineEdit& city, QLineEdit& state, const QString& cep) {
    const QString typed = city.text().trimmed();
    if (typed.isEmpty()) {
        state.clear();
        return true;
    }
    const QString name = knownMunicipality(typed);
    if (name.isEmpty()) {
        return MENS_DBSEEK(
            "NÃO LOCALIZADO O MUNICÍPIO INFORMADO NA TABELA DE MUNICÍPIOS: " + typed + "/" + state.text(),
            msgCOM_MENSAGEM);
    }
    const QStringList states = statesWith(name, cep);
    qsizetype chosen = states.size() == 1 ? 0 : states.indexOf(state.text().trimmed());
    if (chosen < 0)
        chosen = dialogs::choose("Existe mais de um município com o nome " + name + ".\r\nQual é o Estado ?",
                                 "Município", states, -1);
    if (chosen < 0) return false;
    city.setText(name);
    state.setText(states[chosen]);
    return CONTAMUN.seek({name, states[chosen]});
}

void PESQUISA_CEPnaINTERNET() {
    INTERNET_EXPLORER(LEITURA_PARAMETRO("CEP", "PAGINA"));
}
