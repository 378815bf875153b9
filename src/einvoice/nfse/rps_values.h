// What an RPS says: plain values, from which each provider's request and each city's file are made.
#pragma once

#include "framework/text/contact_data.h"
#include "orders/record/order.h"

struct RpsMunicipality {
    QString name, state, ibgeCode, siafCode;
};

// The company, which renders the service.
struct RpsIssuer {
    QString CGCINS, KRAZAOSOCIAL;
    QString KINSCRICAO_MUNICIPALdoPRESTADOR;
    TELEFONE telephone;
    RpsMunicipality municipality;
};

struct RpsCustomer {
    QString CODIGOCLI, CGCCLI, INSCRCLI, CCMCLI, RAZSOCCLI;
    QString KINSCRICAO_MUNICIPALdoCLIENTE;  // only in the company's own municipality
    QString ENDERECLI, NUMENDCLI, COMPENDCLI, BAIRROCLI, ESTADOCLI;
    LOGRADOURO street;
    QString cep;  // eight digits
    RpsMunicipality municipality;
    TELEFONE telephone;
    QString KEMAILdeCONTATOCLI;

    bool hasCnpj() const { return CGCCLI.size() == 14; }
    bool hasCpf() const { return CGCCLI.size() == 11; }
    bool isAbroad() const { return ESTADOCLI == "EX"; }
    QString wholeTelephone() const { return telephone.vtDDDdoTELEFONE + telephone.vtNUMEROdoTELEFONE; }
    // A part of an address is none.
    QString emailOfAtMost(int length) const {
        return KEMAILdeCONTATOCLI.size() <= length ? KEMAILdeCONTATOCLI : QString();
    }
};

struct Rps {
    StoredOrder order;  // with the RPS's number and date, and the number of its batch
    RpsIssuer issuer;
    RpsCustomer customer;

    QString CODATIVSMU;  // "14.01/140101": the item of the federal list, and the municipality's own code
    QString KITEMLISTASERVICO, KCODIGOTRIBUTACAOMUNICIPIO;  // its two halves
    QString federalService;                                 // item and sub-item of the service: "1401"
    QString KDESCRICAOdosSERVICOS;

    bool isExport = false;
    bool isRenderedElsewhere = false;  // and taxed there: any other service counts as rendered at the seat
    // Empty for a code that has left the table of municipalities.
    RpsMunicipality placeOfService;
    const RpsMunicipality& placeOrSeat() const {
        return placeOfService.name.isEmpty() ? issuer.municipality : placeOfService;
    }
    // The one that gets the tax.
    const RpsMunicipality& taxingPlace() const {
        return isRenderedElsewhere ? placeOrSeat() : issuer.municipality;
    }

    // For layouts that list the services, with four decimals: quantity times price is the value of each. A single item
    // stands for all when there are more than the layout has room for, or when some are taken back, as a shift that was
    // missed: no layout has a place for a value below zero.
    TKTBPEMSERePRO items(qsizetype most = KMAXIMOdeITENS) const;

    QString day() const { return order.campDATCONTPED.toString(Qt::ISODate); }
    // When it was issued; the company may have changed its regime since.
    bool isInSimples() const { return order.campREGITRIPED == "1"; }
    bool withholdsIss() const { return order.VRETISSPED != 0; }

    // The taxation that the service has in its register: "T" taxed, "N" exempt, "M" immune, "S" suspended.
    const QString& taxation() const { return order.campCODTRIBPED; }
    // In the Simples the tax is paid with all others, and the register may have no rate.
    bool isTaxed() const { return (order.ALIQISSPED != 0 || isInSimples()) && !isExport; }
    // By the national list: 1 taxed in the municipality, 2 in another one, 3 exempt, 4 immune, 6 suspended.
    int natureOfOperation() const;
    // São Paulo's own codes.
    QString taxationInSaoPaulo() const;
    bool isTaxedOutsideSaoPaulo() const { return QString("FBNV").contains(taxationInSaoPaulo()); }
};

// From this day on São Paulo has other codes of taxation.
inline const QDate kChangeOfTaxationCodes(2015, 2, 23);

// From the company's record, which is open.
RpsIssuer currentIssuer();

// All but the description, of which each way to a city has its own form. The customers stand on that of the
// order; the municipalities and the municipal services are open.
Rps PREPARA_DADOS_COMUNSdaRPS(const StoredOrder& order);
