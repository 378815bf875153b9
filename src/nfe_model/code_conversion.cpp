#include "nfe_model/code_conversion.h"

namespace {

// The groups of the ICMS in the layout with their item numbers.
struct IcmsGroup {
    const char* name;
    const char* item;
};

IcmsGroup simplesGroup(TcnvCSOSNIcms situation) {
    switch (situation) {
        case csosnVazio:
            return {"", ""};
        case csosn101:
            return {"101", "10c"};
        case csosn102:
        case csosn103:
        case csosn300:
        case csosn400:
            return {"102", "10d"};
        case csosn201:
            return {"201", "10e"};
        case csosn202:
        case csosn203:
            return {"202", "10f"};
        case csosn500:
            return {"500", "10g"};
        case csosn900:
            return {"900", "10h"};
    }
    return {"", ""};
}

constexpr EnumCode<TcnvCSTIcms> icmsItems[] = {
    {cst00, "02"}, {cst10, "03"},      {cst20, "04"},      {cst30, "05"},    {cst40, "06"}, {cst41, "06"},
    {cst50, "06"}, {cst51, "07"},      {cst60, "08"},      {cst70, "09"},    {cst80, "10"}, {cst81, "11"},
    {cst90, "12"}, {cstPart10, "10a"}, {cstPart90, "10a"}, {cstRep41, "10b"}};

// Versions of the service messages for NF-e 2.00, NF-e 3.10, NFC-e 3.00 and NFC-e 3.10.
struct MessageVersions {
    TLayOut message;
    const char* versions[4];
};
constexpr MessageVersions messageVersions[] = {
    {LayNfeRecepcao, {"2.00", "3.10", "3.00", "3.10"}},
    {LayNfeRetRecepcao, {"2.00", "3.10", "3.00", "3.10"}},
    {LayNfeCancelamento, {"2.00", "3.10", "3.00", "3.10"}},
    {LayNfeInutilizacao, {"2.00", "3.10", "3.00", "3.10"}},
    {LayNfeConsulta, {"2.01", "3.10", "3.00", "3.10"}},
    {LayNfeStatusServico, {"2.00", "3.10", "3.00", "3.10"}},
    {LayNfeCadastro, {"2.00", "2.00", "2.00", "2.00"}},
    {LayNfeEnvDPEC, {"1.01", "1.01", "1.01", "1.01"}},
    {LayNfeConsultaDPEC, {"1.01", "1.01", "1.01", "1.01"}},
    {LayNFeConsNFeDest, {"1.01", "1.01", "1.01", "1.01"}},
    {LayNFeCCe, {"1.00", "1.00", "1.00", "1.00"}},
    {LayNFeEvento, {"1.00", "1.00", "1.00", "1.00"}},
    {LayNFeEventoAN, {"1.00", "1.00", "1.00", "1.00"}},
    {LayNFeDownloadNFe, {"1.00", "1.00", "1.00", "1.00"}},
    {LayDistDFeInt, {"1.00", "1.00", "1.00", "1.00"}},
    {LayNfeAutorizacao, {"2.00", "3.10", "3.00", "3.10"}},
    {LayNfeRetAutorizacao, {"2.00", "3.10", "3.00", "3.10"}},
    {LayAdministrarCSCNFCe, {"0.00", "0.00", "1.00", "1.00"}},
};

}  // namespace

QString CSOSNIcmsToGrupo(TcnvCSOSNIcms situation) {
    return QLatin1String(simplesGroup(situation).name);
}

QString CSOSNIcmsToIdLayout(TcnvCSOSNIcms situation) {
    return QLatin1String(simplesGroup(situation).item);
}

QString CSTICMSToIdLayout(TcnvCSTIcms situation) {
    return EnumeradoToStr<TcnvCSTIcms>(situation, icmsItems);
}

QString LayOutToVersao(TcnvModeloDF model, TcnvVersaoDF version, TLayOut message) {
    if (version == (model == moNFe ? ve300 : ve200)) return {};
    const int column = (model == moNFe ? 0 : 2) + (version == ve310 ? 1 : 0);
    for (const MessageVersions& row : messageVersions) {
        if (row.message == message) return QLatin1String(row.versions[column]);
    }
    return {};
}
