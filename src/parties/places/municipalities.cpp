#include "parties/places/municipalities.h"

#include <QLineEdit>
#include <algorithm>

#include "framework/codes/code_tables.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/check_digits.h"
#include "framework/text/contact_data.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "parties/places/countries.h"
#include "platform/tables/change_group.h"
#include "platform/ui/form.h"

static Table& municipalities = DMCONTAS.TBCONTAMUN;

// Checks

// The other municipality that has the code already, or a namesake in another state; empty when there is none.
static QString otherWith(const char* column, const QString& code, const TmanCONTAMUN& than,
                         bool evenNamesake = false) {
    if (TznOBRVCL::ISSTRSPACE(code)) return {};
    const auto other = municipalities.newCursor();
    const QString namesake = " OR ESTADOMUN <> " + Table::quoted(than.campESTADOMUN);
    other->setFilter(QString("%1 = %2 AND (CIDADEMUN <> %3%4)")
                         .arg(column, Table::quoted(code), Table::quoted(than.campCIDADEMUN),
                              evenNamesake ? namesake : QString()));
    return other->first() ? other->text("CIDADEMUN") : QString();
}

// Rates, contracts and documents know a municipality by our own code.
static bool isOwnCodeInUse(const QString& code) {
    const std::pair<Table*, const char*> uses[] = {{&DMLIVROS.TBLIVROsmu, "CODMUNSMU"},
                                                   {&DMCONTAS.TBCONTASER, "MUNPRESER"},
                                                   {&DMFATURA.TBFATURPED, "MUNPREPED"},
                                                   {&DMFATURA.TBFATURCTV, "MUNPRECTV"}};
    return std::ranges::any_of(uses, [&](const auto& use) {
        const auto [table, column] = use;
        const OpenTables opened(Tables{table});
        return table->isOpen() && table->newCursor()->locate({column}, {code});
    });
}

bool TmanCONTAMUN::check(TfmINCALT mode) {
    const QString taken =
        " JÁ EXISTENTE NA TABELA DE MUNICÍPIOS.\r\nMunicípio que já tem o código informado: ";
    // Those that have shared one since long can still be altered.
    QString other = otherWith("CODZUNOMUN", campCODZUNOMUN, *this, hasChanged(campCODZUNOMUN));
    if (!other.isEmpty()) return refuse(campCODZUNOMUN, "CÓDIGO DO MUNICÍPIO DA ZUNO" + taken + other);
    const auto stored = cursorByKey(municipalities);
    if (!isNew(mode) && hasChanged(campCODZUNOMUN) && stored->seek(campCIDADEMUN, campESTADOMUN)) {
        const QString former = stored->text("CODZUNOMUN");
        if (!former.isEmpty() && otherWith("CODZUNOMUN", former, *this, true).isEmpty() &&
            isOwnCodeInUse(former))
            return refuse(
                campCODZUNOMUN,
                "O CÓDIGO " + former +
                    " JÁ É UTILIZADO POR SERVIÇOS, CONTRATOS OU PEDIDOS. NÃO PODE MAIS SER ALTERADO.");
    }

    if (!VALIDA_CODIGOdoIBGE(campCODIBGEMUN, campESTADOMUN, KOBRIGdoIBGE)) return refuse(campCODIBGEMUN);
    other = otherWith("CODIBGEMUN", campCODIBGEMUN, *this);
    if (!other.isEmpty() && campCODIBGEMUN != "9999999")
        return refuse(campCODIBGEMUN, "CÓDIGO DE MUNICÍPIO DO IBGE" + taken + other);

    if (!TznOBRVCL::ISSTRSPACE(campCODSIAFMUN) && !VERIFICAseCAMPONUMERICO(campCODSIAFMUN))
        return refuse(campCODSIAFMUN, "CÓDIGO DO SIAFI DEVERÁ SER INFORMADO COM 4 (QUATRO) NÚMEROS.");
    if (!TznOBRVCL::ISSTRSPACE(campCODSIAFMUN) && campCODSIAFMUN.size() != 4)
        return refuse(campCODSIAFMUN, "CÓDIGO DO SIAFI DEVERÁ SER INFORMADO COM 4 (QUATRO) DÍGITOS.");
    other = otherWith("FLAG_MUN", campCODSIAFMUN, *this);
    if (!other.isEmpty() && campCODSIAFMUN != "9999")
        return refuse(campCODSIAFMUN, "CÓDIGO DE MUNICÍPIO DO SIAFI" + taken + other);

    const bool isAbroad = campESTADOMUN == "EX", hasCountry = !TznOBRVCL::ISSTRSPACE(campCODPAISMUN);
    if (isAbroad && !hasCountry)
        return refuse(campCODPAISMUN, "PARA CIDADE DO EXTERIOR O CÓDIGO DO PAÍS PRECISA SER INFORMADO.");
    if (!PAIS_DBSEEK(campCODPAISMUN, msgSEM_MENSAGEM, tpinfOPCIONAL)) return refuse(campCODPAISMUN);
    if (!isAbroad && hasCountry && campCODPAISMUN != "1058")
        return refuse(campCODPAISMUN, "CÓDIGO DO PAÍS DEVERÁ SER 1058 DE \"BRASIL\".");
    if (isAbroad && campCODPAISMUN == "1058")
        return refuse(campCODPAISMUN, "CÓDIGO DO PAÍS DEVERÁ SER DIFERENTE DE BRASIL.");
    return true;
}

static QString addressFault(const QString& city, const QString& state, TtpinfOBRIG mandatory) {
    const bool hasCity = !TznOBRVCL::ISSTRSPACE(city), hasState = !TznOBRVCL::ISSTRSPACE(state);
    if (!hasCity && mandatory == tpinfOBRIGATORIO) return "NOME DO MUNICÍPIO NÃO FOI INFORMADO.";
    if (!hasState && mandatory == tpinfOBRIGATORIO) return "ESTADO NÃO FOI INFORMADO.";
    if (hasCity && !hasState) return "NOME DO MUNICÍPIO INFORMADO SEM O RESPECTIVO ESTADO.";
    if (!hasCity && hasState) return "ESTADO INFORMADO SEM O RESPECTIVO NOME DO MUNICÍPIO.";
    if (hasState && !LIVROEST.seek({state}))
        return "ESTADO INFORMADO INEXISTENTE NA TABELA DE ESTADOS: " + state;
    if (hasCity && !CONTAMUN.seek({city, state}))
        return "NÃO LOCALIZADO O MUNICÍPIO/ESTADO INFORMADO NA TABELA DE MUNICÍPIOS: \r\n" + city + "/" +
               state;
    return {};
}

bool VALIDA_MUNICIPIO_ESTADO(const QString& city, const QString& state, TmsgOPCAO option,
                             TtpinfOBRIG mandatory) {
    return MENS_DBSEEK(addressFault(city, state, mandatory), option);
}

// These nine have been given codes whose last digit does not follow the rule.
static constexpr QStringView codesWithoutCheckDigit[] = {u"2201919", u"2201988", u"2202251",
                                                         u"2611533", u"3117836", u"3152131",
                                                         u"4305871", u"5203939", u"5203962"};

static QString ibgeFault(const QString& code, const QString& state) {
    const bool isAbroad = state == "EX", isGiven = !TznOBRVCL::ISSTRSPACE(code);
    const auto isDigit = [](QChar c) { return c >= '0' && c <= '9'; };
    if (isGiven && (code.size() != 7 || !std::ranges::all_of(code, isDigit)))
        return "CÓDIGO DO IBGE ESTÁ INCORRETO. PRECISA CONTER 7 (SETE) DÍGITOS: " + code;
    if (!isGiven && !isAbroad && znGERAL.KNFEmAMBIENTE != "N")
        return "CÓDIGO DO MUNICÍPIO DO IBGE NÃO FOI INFORMADO. É OBRIGATORIO NESTE CASO.";
    if (isAbroad)
        return code == "9999999"
                   ? QString()
                   : "CÓDIGO DO IBGE PARA CIDADE DO EXTERIOR DEVERÁ SER IGUAL A \"9999999\": " + code;
    const QString prefix = TznADM::TRESTADOS(state, 1, 4);
    if (code.left(2) != prefix)
        return "CÓDIGO DO IBGE ESTÁ INCORRETO. PRECISA COMEÇAR COM " + prefix + " PARA O ESTADO DE " + state +
               ": " + code;
    const QString digit = OBR_DAC10("121212", code.left(6), dacSOMA_ALGARISMO);
    if (code.right(1) == digit || std::ranges::count(codesWithoutCheckDigit, code)) return {};
    return "DÍGITO DE CONTROLE DO CÓDIGO DO IBGE ESTÁ INCORRETO - INFORMADO: " + code.right(1) +
           " - CALCULADO: " + digit + ": " + code;
}

bool VALIDA_CODIGOdoIBGE(const QString& code, const QString& state, TtpinfOBRIG mandatory) {
    REGISTRA("VALIDA_CODIGOdoIBGE");
    if (TznOBRVCL::ISSTRSPACE(code) && mandatory == tpinfOPCIONAL) return true;
    KMENS_GERAL =
        ibgeFault(code, TznOBRVCL::ISSTRSPACE(state) ? TznADM::TRESTADOS(code.left(2), 4, 1) : state);
    return KMENS_GERAL.isEmpty();
}

void ESCOLHE_MUNICIPIO(QLineEdit& city, QLineEdit& state) {
    // The table is on the chosen one only while its name arrives, which the blank makes a change in any case.
    QLineEdit chosen(city.text() + ' ');
    QObject::connect(&chosen, &QLineEdit::textChanged, [&](const QString& name) {
        city.setText(name);
        state.setText(municipalities.text("ESTADOMUN"));
    });
    CONTAMUN.MANUT(&chosen);
}

// Codes

static bool locate(const char* column, const QString& code) {
    return municipalities.locate({column}, {code});
}

QString GERACAO_CODIGO_ZUNO(const QString& city, QTime now) {
    constexpr int KTAMANHO = 5;
    QString name = city.isEmpty() ? QString("K1234") : city.toUpper();
    if (name.startsWith("SÃO ") || name.startsWith("SAO "))
        name = "S" + name.mid(4);
    else if (name.startsWith("SANTO ") || name.startsWith("SANTA "))
        name = "ST" + name.mid(6);
    QString code = OBR_STRINGLIMPA(name).left(KTAMANHO);
    const Position position(municipalities);
    for (; locate("CODZUNOMUN", code); now = now.addSecs(1)) {
        if (code.size() == KTAMANHO) code.remove(0, 1);
        code += now.toString("hhmmss").right(KTAMANHO - code.size());
    }
    return code;
}

bool VERIFICAseCODIGO_ZUNO_EXISTE(const QString& ownCode, TmsgOPCAO option, QString* description) {
    if (description) *description = ownCode;
    if (TznOBRVCL::ISSTRSPACE(ownCode)) return true;
    if (!locate("CODZUNOMUN", ownCode))
        return MENS_DBSEEK(
            "CÓDIGO DO MUNICÍPIO DA ZUNO INFORMADO INEXISTENTE NA TABELA DE MUNICÍPIOS: " + ownCode, option);
    if (description) *description = ownCode + " - " + municipalities.text("CIDADEMUN");
    return true;
}

void offerOwnCodes(Form& window, QLineEdit& field) {
    window.lookUp(field, [&field] { CONTAMUN.MANUT(&field, "CODZUNOMUN"); });
    QObject::connect(&field, &QLineEdit::editingFinished, [&field] {
        const QString typed = field.text(), capitals = typed.toUpper();
        if (typed != capitals && !locate("CODZUNOMUN", typed) && locate("CODZUNOMUN", capitals))
            field.setText(capitals);
    });
}

QString PESQUISA_CODIGO_ZUNOnaTABELA(const QString& ibgeCode) {
    return locate("CODIBGEMUN", ibgeCode) ? municipalities.text("CODZUNOMUN") : QString();
}

QString LOCALIZA_CODIGOdoIBGE(const QString& city, const QString& state) {
    const QString code = CONTAMUN.seek({city, state}) ? municipalities.text("CODIBGEMUN") : QString();
    return code.size() == 7 ? code : QString("0000000");
}

QString LOCALIZA_CODIGOdoPAIS(const QString& city, const QString& state) {
    if (state != "EX") return "1058";
    return CONTAMUN.seek({city, state}) ? municipalities.text("CODPAISMUN") : QString();
}

bool MUNICIPIO_PRESTACAO_SERVICO_IS_SAO_PAULO(const QString& ownCode) {
    return locate("CODZUNOMUN", ownCode) && municipalities.text("CIDADEMUN") == "SÃO PAULO";
}

bool isPlaceAbroad(const QString& ownCode) {
    return locate("CODZUNOMUN", ownCode) && municipalities.text("ESTADOMUN") == "EX";
}

// The company's own municipality

static Table& company = DMARQUIVOS.TBEMPREINS;

static QString companysPlace() {
    return company.text("CIDADEINS") + "/" + company.text("ESTADOINS");
}

static QString companysCodeFault() {
    if (!CONTAMUN.seek({company.text("CIDADEINS"), company.text("ESTADOINS")}))
        return "MUNICÍPIO DA EMPRESA INFORMADO NA \"INSTALAÇÃO DA EMPRESA\", ABA DE \"IDENTIFICAÇÃO\" NÃO FOI LOCALIZADO NA TABELA DE MUNICÍPIOS.\r\nPARA O PROCEDIMENTO SOLICITADO O MUNICÍPIO DEVERÁ ESTAR CADASTRADO.\r\nMunicípio inexistente: " +
               companysPlace();
    const QString code = municipalities.text("CODIBGEMUN");
    if (code.isEmpty())
        return "AINDA NÃO FOI INFORMADO O CÓDIGO DO IBGE PARA O MUNICÍPIO DA EMPRESA.\r\nESTE CAMPO É OBRIGATÓRIO PARA O PROCEDIMENTO SOLICITADO.";
    if (code == "3509502" && municipalities.text("FLAG_MUN").isEmpty())
        return "AINDA NÃO FOI INFORMADO O CÓDIGO DO SIAFI PARA O MUNICÍPIO DA EMPRESA.\r\nESTE CAMPO É OBRIGATÓRIO PARA O PROCEDIMENTO SOLICITADO.";
    return {};
}

bool VALIDA_IBGEdoMUNICIPIOdaEMPRESA() {
    REGISTRA("VALIDA_IBGEdoMUNICIPIOdaEMPRESA");
    const OpenTables tables(company, {&municipalities});
    return tables && APRESENTA_KMENS(companysCodeFault());
}

// "SAO PAULO" was written in many ways before its name had to match that of the table.
static bool correctCompanysName() {
    const QString name = "SÃO PAULO", written = company.text("CIDADEINS");
    if (written == name || !VERIFICAseMESMO_MUNICIPIO(written, name, msgSEM_MENSAGEM)) return true;
    ChangeGroup changes;
    const QString state = company.text("ESTADOINS");
    const bool isThere = CONTAMUN.seek({name, state});
    if (!isThere && CONTAMUN.seek({written, state}) && !writeColumn(municipalities, "CIDADEMUN", name))
        return false;
    if (!writeColumn(company, "CIDADEINS", name)) return false;
    changes.commit();
    return true;
}

bool VERIFICA_EXISTENCIA_MUNICIPIOdaEMPRESA() {
    REGISTRA("VERIFICA_EXISTENCIA_MUNICIPIOdaEMPRESA");
    const OpenTables tables(company, {&municipalities});
    if (!tables || !correctCompanysName()) return false;
    if (CONTAMUN.seek({company.text("CIDADEINS"), company.text("ESTADOINS")})) return true;
    return APRESENTA_KMENS(
        "O MUNICÍPIO INFORMADO NA INSTALAÇÃO DA EMPRESA NÃO FOI LOCALIZADO NA TABELA DE MUNICÍPIOS. PARA DAR INICIO A VERIFICAÇÃO ESSE MUNICÍPIO DEVERÁ SER CADASTRADO.\r\nNÃO PODE EXECUTAR A VERIFICAÇÃO DO CADASTRO SOLICITADO.\r\nMunicípio inexistente: " +
        companysPlace());
}
