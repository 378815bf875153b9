// What an RPS says, whoever the city's provider is: plain values, from which each provider's request is made.
#pragma once

#include "einvoice/engine/web_services.h"
#include "framework/text/contact_data.h"
#include "orders/record/order.h"

struct RpsMunicipality {
    QString name, ibgeCode, siafCode;
};

// The company, which renders the service.
struct RpsIssuer {
    QString CGCINS, KRAZAOSOCIAL;
    QString KINSCRICAO_MUNICIPALdoPRESTADOR;  // as its provider wants it
    QString KOPTANTEdoSIMPLESEMP;             // "1" yes, "2" no
    TELEFONE telephone;
    RpsMunicipality municipality;
};

struct RpsCustomer {
    QString CGCCLI, INSCRCLI, RAZSOCCLI;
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
    QString KITEMLISTASERVICO, KCODIGOTRIBUTACAOMUNICIPIO;
    QString KDESCRICAOdosSERVICOS;
    RpsMunicipality placeOfService;
    bool isRenderedElsewhere = false;
    bool isTaxedAtSeat = false;  // wherever it is rendered

    QString day() const { return order.campDATCONTPED.toString(Qt::ISODate); }
    bool withholdsIss() const { return order.VRETISSPED != 0; }
    bool isExport() const { return !isRenderedElsewhere && customer.isAbroad(); }
    bool isTaxed() const { return order.ALIQISSPED != 0 && !isExport(); }
};

bool isGinfes(TcodprvNFeS provider);

// From the company's record, which is open.
RpsIssuer issuerFor(TcodprvNFeS provider);

// The customers and the municipal services stand on those of the order. `services` is prepared for NFS-e.
Rps PREPARA_DADOS_COMUNSdaRPS(const TmanFATURPED& order, const TznNFEMeNFES& services);
