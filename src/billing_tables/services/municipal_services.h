// The services of the municipalities' lists, under which service invoices are issued, with their rates. A
// code may have several records: a general one, one for each municipality, and one for each billing service
// in a municipality.
//
// The table is open for all of these, and is left on the record found.
#pragma once

#include "framework/registers/register.h"

extern const Register LIVROSMU;  // DBSEEK finds the first record of a code, active or not

enum class TflgFLAGSMU {
    flg01PRESSEDSMU = flagAt(1),  // "S": rendered in the company's own municipality only
    flg02ORIGALISMU = flagAt(2),  // source of the tax burden: see ADM_TRORIGALIxxx
    flg03CODTRIBSMU = flagAt(3),  // taxation: see ADM_TRCODTRIBxxx
    flg04SITUATISMU = flagAt(4),  // "N": inactive
    flg05INCISEDSMU = flagAt(5),  // "S": the tax is always due in the company's own municipality
};
using enum TflgFLAGSMU;
inline FlagColumn columnOfFlags(TflgFLAGSMU) {
    return {DMLIVROS.TBLIVROsmu, "FLAG_SMU"};
}

// As LIVROSMU.DBSEEK, and refuses an inactive service. The table is on the general record, if there is one.
[[nodiscard]] bool LIVROSMU_DBSEEK_VALIDANDO_SITUACAO(const QString& code, TmsgOPCAO option,
                                                      TtpinfOBRIG mandatory);

struct MunicipalService {
    QString CODSERSMU;
    QString CODMUNSMU = {};  // our own code of the municipality
    QString CODFATSMU = {};  // the billing service
};
// The record that fits best: in all three, in code and municipality, or in the code alone. The reason of a
// failure is in KMENS_GERAL.
bool PESQUISA_SERVICO_MUNICIPAL(const MunicipalService& service);
// In percent. Where the best record has none, the next one that holds for the service counts, and in the end
// the company's rates.
double PESQUISA_ALIQUOTA_ISS(const MunicipalService& service);
double PESQUISA_ALIQUOTA_IRRF(const MunicipalService& service);
QString PESQUISA_CODIGOdeTRIBUTACAO(const MunicipalService& service);  // "T" when nothing else is said
// The municipality's own code for its notes: that of the billing service, or else of the others.
QString activityOf(const MunicipalService& service);

QString RECUPERA_EVENTO_CONTABILdoSERVICO(const QString& code);  // empty for an unknown one

// Whether the tax of a service belongs to the municipality where it is rendered, whichever that is.
bool isTaxedAtItsPlace(const QString& service);
// Whether that municipality can make companies keep back its tax that have their seat in another one.
bool isWithheldAtItsPlace(const QString& service);
// Whether a service that is rendered in that municipality is taxed there, and not in the company's. Notes in
// every form, and what the customer withholds, go by this.
bool isTaxedElsewhere(const QString& service, const QString& municipality);
// The one that gets the tax of a service rendered in that municipality.
QString municipalityTaxing(const QString& service, const QString& municipality);
// Whether a service for a customer abroad is exported. One that is taxed at its place is, if that is abroad.
bool isExported(const QString& service, const QString& municipality);

// Whether the service may be rendered in the municipality; the reason in KMENS_GERAL. The municipalities and
// the company's record are open.
bool CONSISTE_MUNICIPIOdaPRESTACAO(const QString& code, const QString& municipality);

// "115011000", as fiscal files have it, is "1.1501.10.00".
QString CODNBS_FISCALtoZUNO(const QString& code);
