#include "einvoice/nfse/rps_values.h"

#include "billing_tables/services/municipal_services.h"
#include "framework/state/state.h"
#include "framework/tables/municipalities.h"
#include "framework/text/texts.h"
#include "orders/texts/service_note_texts.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"

namespace {

constexpr int kLongestDescription = 2000;

TELEFONE telephoneOf(const QString& text) {
    TELEFONE parts;
    return CONSISTENCIAePADRONIZACAO_TELEFONE(text, tpinfOPCIONAL, tiptelTELEFONE, &parts) ? parts
                                                                                           : TELEFONE();
}

RpsMunicipality currentMunicipality() {
    const Table& table = CONTAMUN.table;
    return {table.text("CIDADEMUN"), table.text("CODIBGEMUN"), table.text("FLAG_MUN")};
}

RpsCustomer currentCustomer(TcodprvNFeS provider) {
    const Table& table = CONTACLI.table;
    RpsCustomer customer{
        .CGCCLI = table.text("CGCCLI"),
        .INSCRCLI = table.text("INSCRCLI"),
        .RAZSOCCLI = table.text("RAZSOCCLI"),
        .KINSCRICAO_MUNICIPALdoCLIENTE = {},
        .ENDERECLI = table.text("ENDERECLI"),
        .NUMENDCLI = table.text("NUMENDCLI"),
        .COMPENDCLI = table.text("COMPENDCLI"),
        .BAIRROCLI = table.text("BAIRROCLI"),
        .ESTADOCLI = table.text("ESTADOCLI"),
        .street = {},
        .cep = TRATAMENTOdeCEP(cepTRCEP9toCEP8, table.text("CEPCLI"), table.text("ESTADOCLI")),
        .municipality = {},
        .telephone = telephoneOf(table.text("TELEFOCLI")),
        .KEMAILdeCONTATOCLI = IDENTIFICA_EMAILdoCLIENTE()};
    EXTRAE_TIPOdeLOGRADOUROdoENDERECO(customer.ENDERECLI, customer.street);
    if (CONTAMUN_DBSEEK(table.text("CIDADECLI"), customer.ESTADOCLI, msgSEM_MENSAGEM, tpinfOBRIGATORIO))
        customer.municipality = currentMunicipality();

    QString& registration = customer.KINSCRICAO_MUNICIPALdoCLIENTE;
    if (customer.municipality.ibgeCode == znGERAL.vtCODIGOdoIBGEdaEMPRESA)
        registration = table.text("CCMCLI");
    if (isGinfes(provider) && registration.isEmpty()) registration = "0";
    return customer;
}

QString PREPARA_DESCRICAOdosSERVICOS(const TmanFATURPED& order, const TznNFEMeNFES& services) {
    using namespace TnfIMPRESSAO;
    QStringList lines =
        descriptionOfRps(order, R04_PREPARA_SERVICOSdaDESCRICAO_PEDIDO(order), rotoriNAO_DEFINIDO);
    if (services.KCODIGOdoPROVEDORdaNFeS == codprvFIORILLIdeMORUNGABA)
        lines.removeIf([](const QString& line) { return line.trimmed().isEmpty(); });
    return lines.join(services.KDELIMITADORdaDESCRICAOdoSERVICO).left(kLongestDescription);
}

void takeCurrentService(Rps& rps, TcodprvNFeS provider) {
    rps.CODATIVSMU = LIVROSMU.table.text("CODATIVSMU");
    rps.isTaxedAtSeat = ABREFLAG(flg05INCISEDSMU) == "S";
    rps.KITEMLISTASERVICO = rps.CODATIVSMU.section('/', 0, 0);
    rps.KCODIGOTRIBUTACAOMUNICIPIO = rps.CODATIVSMU.section('/', 1);
    if (rps.CODATIVSMU.contains('/') && provider != codprvFIORILLIdeMORUNGABA)
        rps.KITEMLISTASERVICO = EXTRAE_NUMEROS(rps.KITEMLISTASERVICO);
}

}  // namespace

bool isGinfes(TcodprvNFeS provider) {
    return provider == codprvGINFESdeSAO_BERNARDO || provider == codprvGINFESdeSAO_CAETANO;
}

RpsIssuer issuerFor(TcodprvNFeS provider) {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    QString registration = company.text("CCMINS");
    if (isGinfes(provider)) registration.chop(1);  // without its check digit
    return {company.text("CGCINS"),
            znGERAL.KRAZAOSOCIAL,
            registration,
            znGERAL.isInSimples() ? "1" : "2",
            telephoneOf(company.text("TELEMPINS")),
            {company.text("CIDADEINS"), znGERAL.vtCODIGOdoIBGEdaEMPRESA, znGERAL.vtCODIGO_SIAFdaEMPRESA}};
}

Rps PREPARA_DADOS_COMUNSdaRPS(const TmanFATURPED& order, const TznNFEMeNFES& services) {
    const TcodprvNFeS provider = services.KCODIGOdoPROVEDORdaNFeS;
    Rps rps;
    rps.order = order;
    takeCurrentService(rps, provider);
    rps.issuer = issuerFor(provider);
    rps.customer = currentCustomer(provider);
    rps.KDESCRICAOdosSERVICOS = PREPARA_DESCRICAOdosSERVICOS(order, services);
    rps.isRenderedElsewhere = order.campMUNPREPED != znGERAL.vtCODIGO_ZUNOdaEMPRESA;
    const bool isKnown = rps.isRenderedElsewhere && !order.campMUNPREPED.isEmpty() &&
                         VERIFICAseCODIGO_ZUNO_EXISTE(order.campMUNPREPED, msgSEM_MENSAGEM);
    rps.placeOfService = isKnown ? currentMunicipality() : rps.issuer.municipality;
    return rps;
}
