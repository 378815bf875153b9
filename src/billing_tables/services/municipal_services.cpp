#include "billing_tables/services/municipal_services.h"

#include "company/tax_data.h"
#include "framework/codes/fiscal/federal_services.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/municipality_lookup.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "parties/places/municipalities.h"

namespace {

Table& services = DMLIVROS.TBLIVROsmu;

constexpr double kWithoutISS = 99;  // as a rate, where 0 means the company's

// How well a record fits. Those of other cities, or of other work, say nothing while there is a general one,
// nor does one of a city that is used no more.
enum Fit { UsedNoMore, OfAnotherCity, OfOtherWork, General, OfTheCity, Wholly };

Fit fitOf(const Cursor& record, const MunicipalService& wanted) {
    const QString city = record.text("CODMUNSMU"), work = record.text("CODFATSMU");
    if (city.isEmpty() && !wanted.CODMUNSMU.trimmed().isEmpty()) return General;
    if (!city.isEmpty() && ABREFLAG(record, flg04SITUATISMU) == "N") return UsedNoMore;
    if (city != withoutTrailingBlanks(wanted.CODMUNSMU)) return OfAnotherCity;
    if (work == withoutTrailingBlanks(wanted.CODFATSMU)) return Wholly;
    return work.isEmpty() ? OfTheCity : OfOtherWork;
}

// Among the records of the code. Those that fit so well and have a value in the column go before the others.
bool seekBest(const MunicipalService& wanted, const char* column = nullptr, Fit atLeast = General) {
    if (!LIVROSMU.seek({wanted.CODSERSMU})) return false;
    const auto candidate = cursorBy(services, LIVROSMU.name());
    const QString code = services.text("CODSERSMU");
    for (int best = -1; !candidate->atEnd() && candidate->text("CODSERSMU") == code; candidate->next()) {
        const Fit fit = fitOf(*candidate, wanted);
        const bool says = column && fit >= atLeast && candidate->value(column).toBool();
        const int rank = says ? Wholly + 1 + fit : fit;
        if (rank > best) services.goTo(candidate->recordNumber());
        best = std::max(best, rank);
    }
    return true;
}

double rateOf(const MunicipalService& service, const char* column, double TinsFISCAIS::*ofCompany) {
    const double own = seekBest(service, column) ? services.number(column) : 0;
    if (own != 0) return own;
    TinsFISCAIS company;
    return company.LE_DADOSFISCAIS() ? company.*ofCompany : 0;
}

// As the city has it that gets the tax, which need not be the one where the service is rendered.
MunicipalService asTaxed(MunicipalService service) {
    service.CODMUNSMU = municipalityTaxing(service.CODSERSMU, service.CODMUNSMU);
    return service;
}

}  // namespace

bool LIVROSMU_DBSEEK_VALIDANDO_SITUACAO(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    if (!LIVROSMU.DBSEEK(code, option, mandatory)) return false;
    return TznOBRVCL::ISSTREMPTY(code) || !seekBest({code}) || ABREFLAG(flg04SITUATISMU) != "N" ||
           MENS_DBSEEK("CÓDIGO DO SERVIÇO MUNICIPAL INFORMADO ESTÁ INATIVO PARA UTILIZAÇÃO: " + code, option);
}

bool PESQUISA_SERVICO_MUNICIPAL(const MunicipalService& service) {
    if (seekBest(service)) return true;
    KMENS_GERAL = "CÓDIGO DO SERVIÇO MUNICPAL NÃO LOCALIZADO NA TABELA DE SERVIÇOS MUNICIPAIS.";
    if (!service.CODSERSMU.isEmpty()) KMENS_GERAL += " - Serviço Municipal: " + service.CODSERSMU;
    if (!service.CODMUNSMU.isEmpty()) KMENS_GERAL += " - Código Zuno: " + service.CODMUNSMU;
    if (!service.CODFATSMU.isEmpty()) KMENS_GERAL += " - Faturamento: " + service.CODFATSMU;
    return false;
}

double PESQUISA_ALIQUOTA_ISS(const MunicipalService& service) {
    if (PESQUISA_CODIGOdeTRIBUTACAO(service) != "T") return 0;
    const double rate = rateOf(asTaxed(service), "ALIQISSSMU", &TinsFISCAIS::ALIQISSRET);
    return rate == kWithoutISS ? 0 : rate;
}

double PESQUISA_ALIQUOTA_IRRF(const MunicipalService& service) {
    return rateOf(asTaxed(service), "ALIQIRFSER", &TinsFISCAIS::ALIQIRJRET);
}

QString PESQUISA_CODIGOdeTRIBUTACAO(const MunicipalService& service) {
    const QString code = PESQUISA_SERVICO_MUNICIPAL(asTaxed(service)) ? ABREFLAG(flg03CODTRIBSMU) : QString();
    return code.isEmpty() ? QString("T") : code;
}

QString activityOf(const MunicipalService& service) {
    return seekBest(service, "CODATIVSMU", OfOtherWork) ? services.text("CODATIVSMU") : QString();
}

bool isTaxedAtItsPlace(const QString& service) {
    return PESQUISA_SERVICO_MUNICIPAL({service, znGERAL.vtCODIGO_ZUNOdaEMPRESA}) &&
           ABREFLAG(flg05INCISEDSMU) != "S" && isTaxedWhereRendered(services.text("CODSERFED"));
}

bool isWithheldAtItsPlace(const QString& service) {
    return isTaxedAtItsPlace(service) && isWithheldByOutsiders(services.text("CODSERFED"));
}

bool isTaxedElsewhere(const QString& service, const QString& municipality) {
    return !municipality.isEmpty() && municipality != znGERAL.vtCODIGO_ZUNOdaEMPRESA &&
           isTaxedAtItsPlace(service);
}

QString municipalityTaxing(const QString& service, const QString& municipality) {
    return municipality.isEmpty() || isTaxedElsewhere(service, municipality) ? municipality
                                                                             : znGERAL.vtCODIGO_ZUNOdaEMPRESA;
}

bool isExported(const QString& service, const QString& municipality) {
    return !isTaxedAtItsPlace(service) || isPlaceAbroad(municipality);
}

QString RECUPERA_EVENTO_CONTABILdoSERVICO(const QString& code) {
    return seekBest({code}, "CODEVETEC", OfAnotherCity) ? services.text("CODEVETEC") : QString();
}

bool CONSISTE_MUNICIPIOdaPRESTACAO(const QString& code, const QString& municipality) {
    REGISTRA("CONSISTE_MUNICIPIOdaPRESTACAO");
    if (TznOBRVCL::ISSTREMPTY(code)) return true;
    if (TznOBRVCL::ISSTREMPTY(municipality))
        return MENS_DBSEEK(
            "MUNICÍPIO DA PRESTAÇÃO DE SERVIÇO NÃO FOI INFORMADO. OBRIGATÓRIO QUANDO TEM CÓDIGO DE SERVIÇO.",
            msgSEM_MENSAGEM);
    const Table& company = DMARQUIVOS.TBEMPREINS;
    if (!LIVROSMU_DBSEEK_VALIDANDO_SITUACAO(code, msgSEM_MENSAGEM, tpinfOBRIGATORIO) ||
        !CONTAMUN_DBSEEK(company.text("CIDADEINS"), company.text("ESTADOINS"), msgSEM_MENSAGEM,
                         tpinfOBRIGATORIO))
        return false;
    const QString home = DMCONTAS.TBCONTAMUN.text("CODZUNOMUN");
    return ABREFLAG(flg01PRESSEDSMU) != "S" || municipality == home ||
           MENS_DBSEEK(
               "MUNICÍPIO DA PRESTAÇÃO DO SERVIÇO DEVE SER IGUAL AO MUNICÍPIO DA EMPRESA. VIDE TABELA DE SERVIÇOS MUNICIPAIS.\r\nMunicípio da empresa: " +
                   home + "\r\nMunicípio da prestação: " + municipality,
               msgSEM_MENSAGEM);
}

QString CODNBS_FISCALtoZUNO(const QString& code) {
    if (code.isEmpty()) return code;
    return QStringList{code.left(1), code.mid(1, 4), code.mid(5, 2), code.mid(7)}.join('.');
}
