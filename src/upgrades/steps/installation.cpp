// The steps of the installation records.
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "upgrades/steps/table_upgrades.h"
#include "upgrades/versions/version_change.h"

using enum WhenMissing;

namespace {

// Settings of the company that each module used to keep in its own record.
const Table& module = DMARQUIVOS.TBARQINS;

QString moduleFlag(const char* flags, int position) {
    return SUBSTRF(module.text(flags), position, 1);
}

void setWhenEmpty(Table& company, const char* column, const QString& value) {
    if (company.isEmpty(column)) company.set(column, value);
}

void takeFromModule(Table& company, const char* column, const char* source) {
    if (module.columnIndex(source) >= 0) company.set(column, module.value(source));
}

void fillTaxpayer(Table& company, const QString& icms, const QString& simples, const QString& ipi) {
    setWhenEmpty(company, "TIPOEMPICM", icms);
    setWhenEmpty(company, "TIPOEMPSIM", simples);
    setWhenEmpty(company, "TIPOEMPIPI", ipi);
    TiniTRATA settings(iniCONFIG_EMPRESA);
    setWhenEmpty(company, "CPFCONTEMP", settings.LEITURA_INI("DADOSCONTADOR", "CPFCONTADOR"));
    setWhenEmpty(company, "INSSUFEMP", settings.LEITURA_INI("INSTEMPRESA", "NUMINSCRSUFRAMA"));
}

void takeBillingProfile(Table& company) {
    for (const auto& [column, position] :
         {std::pair("EMPISEPIS", 59), {"EMPISEFIN", 60}, {"EMPISECSO", 61}, {"EMPISEISS", 75}})
        company.set(column, moduleFlag("FLAG_FAT", position));
    company.set("FLAG_EMP", company.rawText("FLAG_EMP").replace(16, 1, "2"));
    fillTaxpayer(company, moduleFlag("FLAG_FAT", 50), moduleFlag("FLAG_FAT", 66), moduleFlag("FLAG_FAT", 64));
}

void takeBooksProfile(Table& company) {
    for (const auto& [column, position] :
         {std::pair("TIPOEMPSER", 6), {"PERPRESUM", 1}, {"REGTRIBEMP", 11}, {"TEMSUBTRI", 9}})
        company.set(column, moduleFlag("FLAG_LIV", position));
    takeFromModule(company, "LIMENQIRJ", "LIMENQIRJ");
    fillTaxpayer(company, module.text("TIPOEMPICM"), moduleFlag("FLAG_LIV", 19), moduleFlag("FLAG_LIV", 5));
}

void fillTaxProfile(TverTROCAVERSAO& change, Table& record) {
    const auto system = change.opened(TverZUNOPINS.files.first());
    const QString rates = system ? system->text("PERCIMPO") : QString();
    change.fillRecords(record, [&](Table& company) {
        company.set("ALIQCSOCAL", TznOBRVCL::STR_FLOAT_SWAP_PONTO(SUBSTRF(rates, 42, 5)));
        company.set("ALIQSIMCAL", TznOBRVCL::STR_FLOAT_SWAP_PONTO(SUBSTRF(rates, 47, 5)));
        if (znGERAL.KznSISTEMAATUAL == znFATURA) takeBillingProfile(company);
        if (znGERAL.KznSISTEMAATUAL == znLIVROS) takeBooksProfile(company);
    });
}

void fillDocumentSeries(Table& company) {
    company.set("MODNFNEMP", company.text("ESPECIEINS"));
    company.set("SERNFNEMP", company.text("SERIEINS"));
    company.set("MODRPSEMP", "NFS");
    company.set("SERRPSEMP", "A");
    if (znGERAL.KznSISTEMAATUAL != znFATURA) return;
    company.set("NUMCONEMP", 0);
    company.set("SERCONEMP", "889");
    company.set("TPEMISCEMP", "1");
    takeFromModule(company, "NUMNFNEMP", "NUMNFINS");
    takeFromModule(company, "NUMRPSEMP", "NUMRPSINS");
    takeFromModule(company, "NUMRECEMP", "NUMRECINS");
    company.set("TIPONFEMP", moduleFlag("FLAG_FAT", 3));
}

void fillAppropriationMask(Table& company) {
    company.set("GRAUTCCEMP", 3);
    company.set("DEFGRUTCCE", "0102030000000000");
    company.set("QTDDIGTCCE", "RDRDRDRDR");
}

// The former columns had each other's names. The company's codes were made after its own mask, which stays.
void moveAppropriationMask(Table& company) {
    if (company.isEmpty("DEFGRUTCCE") || !company.integer("GRAUTCCEMP")) fillAppropriationMask(company);
    company.set("QTDDIGIAPR", company.text("DEFGRUTCCE"));
    company.set("DEFGRUPAPR", company.text("QTDDIGTCCE"));
}

// Service and product invoices, from the one letter that said which of them the company issues.
void fillDocumentKinds(Table& company) {
    const QString kind = company.text("TIPONFEMP");
    const auto isOneOf = [&](const QString& letters) {
        return QString(!kind.isEmpty() && letters.contains(kind) ? "S" : "N");
    };
    company.set("TEMTIPEMP", isOneOf("SAC") + isOneOf("MAC") + "NN");
    company.set("NUMLOTRPSI", SUBSTRF(company.text("FLAG_EMP"), 20, 4).trimmed().toInt());
    blankPositions(company, "FLAG_EMP", 20, 4);
    company.set("MODCONEMP", "M55");
    company.set("MODLOCEMP", "NFS");
    company.set("SERLOCEMP", "A");
}

// The company's record, from what each module used to have of it

// Both columns by their names of then and now. A module has only some of them.
constexpr struct {
    std::initializer_list<const char*> columns;
    const char* source;
} kFormerCompanyColumns[] = {{{"ATIECONEMP", "ATIVECON"}, "ATIVECON"},
                             {{"NUMREGESP"}, "NUMREGESP"},
                             {{"CODEMPINS", "CODEMPSER"}, "CODEMPSER"},
                             {{"ENDEREINS"}, "ENDEREINS"},
                             {{"ESTADOINS"}, "ESTADOINS"},
                             {{"CEPINS"}, "CEPINS"},
                             {{"CGCINS"}, "CGCINS"},
                             {{"INSCRINS"}, "INSCRINS"},
                             {{"CPFRESPINS"}, "CPFRESPINS"},
                             {{"TELEMPINS"}, "TELEMPINS"},
                             {{"FAXINS"}, "FAXINS"},
                             {{"BAIRROINS"}, "BAIRROINS"},
                             {{"COMPLEINS"}, "COMPLEINS"},
                             {{"CARICGCINS"}, "CARIMCGC"},
                             {{"REPARTFISC"}, "REPFISINS"},
                             {{"CCMINS"}, "INSCRMUN"},
                             {{"CIDADEINS"}, "CIDADE"},
                             {{"NOMECONTAD"}, "CONTADOR"},
                             {{"CRCCONTAD"}, "CRCCONTA"},
                             {{"NOMEESCRIT"}, "NOMEESCR"},
                             {{"NOMETIT"}, "NOMETIT"},
                             {{"QUALIFTIT1", "QUALIFTIT"}, "QUALIFTIT"},
                             {{"DOCUMENTIT"}, "DOCUMTIT"},
                             {{"LOCALREG"}, "LOCALREG"},
                             {{"DATAREGIST"}, "DTREG"},
                             {{"ESPECIEINS"}, "ESPECIE"},
                             {{"SERIEINS"}, "SERIE"},
                             {{"DTULTBACK"}, "DTULTBACK"},
                             {{"DTULTREC"}, "DTULTREC"},
                             {{"LOCALBACK"}, "DRIVEINS"}};

// The registration was one text: number, place and date.
void takeRegistration(Table& company) {
    if (module.columnIndex("NUMREG") < 0) return;
    const QString registration = module.rawText("NUMREG");
    setWhenEmpty(company, "NUMEROREG", registration.left(15));
    setWhenEmpty(company, "LOCALREG", SUBSTRF(registration, 16, 40).left(company.rawText("LOCALREG").size()));
    if (company.isEmpty("DATAREGIST"))
        company.set("DATAREGIST", TznOBRVCL::CTOD(SUBSTRF(registration, 56, 8)));
}

QString companyCodeOfModule() {
    if (znGERAL.KznSISTEMAATUAL == znLIVROS) return SUBSTRF(module.text("FLAG_LIV"), 21, 2);
    return znGERAL.KznSISTEMAATUAL == znFATURA ? SUBSTRF(module.text("FLAG_FAT"), 29, 2) : QString();
}

void completeCompany(TverTROCAVERSAO& change, Table& record) {
    if (record.recordCount() == 0) {
        record.append();
        record.post();
    }
    const auto system = change.opened(TverZUNOPINS.files.first());
    const int days = system ? SUBSTRF(system->text("FLAG_INS"), 2, 2).toInt() : 0;
    change.fillRecords(record, [&](Table& company) {
        for (const auto& [columns, source] : kFormerCompanyColumns)
            if (const char* column = presentName(company, columns); company.isEmpty(column))
                takeFromModule(company, column, source);
        takeRegistration(company);
        setWhenEmpty(company, presentName(company, {"CODEMPINS", "CODEMPSER"}), companyCodeOfModule());
        setWhenEmpty(company, "RAZAOSOC", znGERAL.KRAZAOSOCIAL);
        if (company.integer("DIASBACK") == 0) company.set("DIASBACK", days != 0 ? days : 15);
        const QString flags = company.rawText("FLAG_EMP");
        if (znGERAL.KznSISTEMAATUAL == znCONTAS && TznOBRVCL::ISSTRSPACE(flags.left(2)))
            company.set("FLAG_EMP", SUBSTRF(module.text("FLAG_CON"), 5, 2) + flags.mid(2));
    });
}

}  // namespace

void EMPREINS_CRIACAOARQ(TverTROCAVERSAO& change) {
    const TableFile file{.name = "EMPREINS", .whenMissing = Create, .firstRecords = completeCompany};
    if (const auto company = change.opened(file))
        completeCompany(change, *company);
    else
        change.CRIACAOARQ({.name = "EMPREINS", .files = {file}});
}

void CONTAS_GRAVACAO_LIMITE_RETMP135(TverTROCAVERSAO& change) {
    const auto system = change.opened(TverZUNOPINS.files.first());
    if (!system) return;
    change.fillRecords(*system, [](Table& record) {
        const QString limits = record.rawText("LIMRETIMP");
        const auto limitAt = [&](int position) { return SUBSTRF(limits, position, 6); };
        const QString tax = TznOBRVCL::STR_FLOAT_SWAP_PONTO(limitAt(1)) != 0 ? limitAt(1) : limitAt(7);
        record.set("LIMRETIMP", tax + tax + limitAt(13) + "5000.00" + limits.mid(25));
    });
}

// clang-format off
const TableUpgrade TverEMPREINS{
    .name = "EMPREINS",
    .files = {{"EMPREINS"}},
    .steps = {
        {1, lacks("NOMEFANINS"),
         "add NUMLOTEINS I, add NOMEFANINS C50, add NUMEROINS C20"},
        {2, lacks("TIPOEMPICM"),
         "add TIPOEMPICM C1, add TIPOEMPSIM C1, add TIPOEMPIPI C1, add TIPOEMPSER C1, add PERPRESUM C1, "
         "add TEMSUBTRI C1, add EMPISEPIS C1, add EMPISEFIN C1, add EMPISECSO C1, add EMPISEISS C1, "
         "add REGTRIBEMP C1, add CPFCONTEMP C11, add CSOSNEMP C3, add CNPJESCRIT C14, add INSSUFEMP C9, "
         "add LIMENQIRJ F, add ALIQCSOCAL F, add ALIQSIMCAL F, add ALIQPISCAL F, add ALIQFINCAL F, "
         "rename CODEMPSER CODEMPINS C2",
         fillTaxProfile},
        {3, lacks("MODNFNEMP"),
         "add MODNFNEMP C5, add SERNFNEMP C3, add NUMNFNEMP I, add MODRPSEMP C5, add SERRPSEMP C3, "
         "add NUMRPSEMP I, add TIPONFEMP C1, add SERCONEMP C3, add NUMCONEMP I, add NUMRECEMP I, "
         "add TPEMISCEMP C1, add QUEMATICON C10, add QUEMDESCON C10, add DATAATICON D, add DATADESCON D, "
         "add JUSTIFCEMP C120, add DATINICEMP D, add HORINICEMP C8",
         everyRecord(fillDocumentSeries)},
        {4, lacks("GRAUTCCEMP"),
         "add GRAUTCCEMP I, add DEFGRUTCCE C16, add QTDDIGTCCE C9, add BAIRROECT C20, add CEPECT C9, "
         "add CIDADEECT C25, add COMPENDECT C20, add ENDEREECT C40, add ESTADOECT C2, add FAXECT C20, "
         "add NUMENDEECT C20, add TELEFOECT C20, add NOMETIT2 C40, add DOCUMETIT2 C32, "
         "add CPFRESINS2 C14, add QUALIFTIT2 C32",
         everyRecord(fillAppropriationMask)},
        {5, lacks("CODREDUAPR"),
         "add CODREDUAPR I, add QTDDIGIAPR C16, add DEFGRUPAPR C9",
         everyRecord(moveAppropriationMask)},
        {6, lacks("NUMLOTRPSI"),
         "add NUMLOTRPSI I, add MODLOCEMP C5, add SERLOCEMP C3, add NUMLOCEMP I, add TEMTIPEMP C5, "
         "add MODCONEMP C5, drop DEFGRUTCCE, drop QTDDIGTCCE, rename NUMLOTEINS NUMLOTNFEI I, "
         "rename TPEMISCEMP MODOEMINFE C1",
         everyRecord(fillDocumentKinds)},
        {7, lacks("QUALIFCONT"),
         "add QUALIFCONT C32, add AUTOBTEXML C75, add CRCNUMSEQ C15, add CRCDATVALI D, "
         "rename QUALIFTIT QUALIFTIT1 C32, rename ATIVECON ATIECONEMP C10",
         everyRecordGets("QUALIFCONT", "900")},
    },
};

const TableUpgrade TverZUNOPINS{
    .name = "ZUNOPINS",
    .files = {namedBy("ZUNINS", "ZUNOPINS")},
    .steps = {
        {9, lacks("DIRLEIARQ"),
         "add DIRGRAARQ C50, add DIRLEIARQ C50, add DIRLEIBKP C50, add USULEIARQ C30, add SENLEIARQ C30"},
        {10, lacks("TIPLETRSEN"),
         "add TIPLETRSEN C1, add CONTSENHA C1, add LIMPCOMP C60, add DIALIMLOG N3, add NUMSENREP N2"},
        {11, lacks("DIRLEICONC"),
         "add DIRLEICONC C50, add DIRBKPCONC C50, add DIRCTBCONC C50, retype LIMRETIMP C80, "
         "retype CODRECIMP C100"},
    },
};

const TableUpgrade TverZUNOPTXT{
    .name = "ZUNOPTXT",
    .files = {{"ZUNOPTXT", "ZUNINS", Create}},
};

const TableUpgrade TverFATURINS{
    .name = "FATURINS",
    .files = {{"FATURINS"}},
    .steps = {
        {28, lacks("LIMPCOTVD"),
         "add LIMPCOTVD C60"},
    },
};
// clang-format on
