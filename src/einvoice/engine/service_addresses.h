// Who answers for a state, and where the web services are. The addresses stand in resources/web_services.txt;
// lines of the installation's own ZUNONFE\WEBSERVICES.TXT take the place of those.
#pragma once

#include <QString>

// Whether the company has switched its NF-e to the contingency service.
bool EMISSAOemCONTINGENCIA();
// tpEmis of a note issued now: "1", or in contingency "6" or "7", by the service that stands in for the
// state.
QString TIPOdeEMISSAO(const QString& state);
// tpAmb of the company's NF-e: "1" production, "2" tests.
QString AMBIENTEdaSEFAZ();
QString CODIGOdoIBGEdoESTADO(const QString& state);  // "35" for "SP"; empty for what is no state

// Of which the services that stand in for the states take notes. A farmer with a CPF has his own.
struct SeriesRange {
    int first, last;
    bool has(int series) const { return series >= first && series <= last; }
};
SeriesRange SERIESparaCONTINGENCIA(const QString& cnpjOrCpf);

// "SP", "SVRS", "SVC-AN"...; empty for what is no state.
QString AUTORIZADORdoESTADO(const QString& state, bool contingency);

// Empty when the authority or provider has no such service. `environment` is the company's: "P" or "H".
QString ENDERECOdoSERVICO(const QString& authority, const QString& environment, const QString& service);

// Of the installation: its own addresses, and the folders with the issuers of the servers' certificates and
// with the official schemas.
QString ARQUIVOdeENDERECOS();
QString DIRETORIOdasCERTIFICADORAS();
QString DIRETORIOdosESQUEMAS();
