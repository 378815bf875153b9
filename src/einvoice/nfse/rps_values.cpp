#include "einvoice/nfse/rps_values.h"

#include "billing_tables/services/municipal_services.h"
#include "framework/codes/fiscal/federal_services.h"
#include "framework/state/state.h"
#include "framework/tables/municipality_lookup.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"

namespace {

TELEFONE telephoneOf(const QString& text) {
    TELEFONE parts;
    return CONSISTENCIAePADRONIZACAO_TELEFONE(text, tpinfOPCIONAL, tiptelTELEFONE, &parts) ? parts
                                                                                           : TELEFONE();
}

RpsMunicipality currentMunicipality() {
    const Table& table = CONTAMUN.table;
    return {table.text("CIDADEMUN"), table.text("ESTADOMUN"), table.text("CODIBGEMUN"),
            table.text("FLAG_MUN")};
}

RpsCustomer currentCustomer() {
    const Table& table = CONTACLI.table;
    RpsCustomer customer{
        .CODIGOCLI = table.text("CODIGOCLI"),
        .CGCCLI = table.text("CGCCLI"),
        .INSCRCLI = table.text("INSCRCLI"),
        .CCMCLI = table.text("CCMCLI"),
        .RAZSOCCLI = table.text("RAZSOCCLI"),
        .KINSCRICAO_MUNICIPALdoCLIENTE = {},
        .ENDERECLI = table.text("ENDERECLI"),
        .NUMENDCLI = table.text("NUMENDCLI"),
        .COMPENDCLI = table.text("COMPENDCLI"),
        .BAIRROCLI = table.text("BAIRROCLI"),
        .ESTADOCLI = table.text("ESTADOCLI"),
        .street = {},
        .cep = TRATAMENTOdeCEP(cepTRCEP9toCEP8, table.text("CEPCLI"), table.text("ESTADOCLI")),
        .municipality = {table.text("CIDADECLI"), table.text("ESTADOCLI"), {}, {}},
        .telephone = telephoneOf(table.text("TELEFOCLI")),
        .KEMAILdeCONTATOCLI = IDENTIFICA_EMAILS_FISCAISdoCLIENTE().vtPRIMEIRO_EMAIL_FISCALdoCLIENTE};
    EXTRAE_TIPOdeLOGRADOUROdoENDERECO(customer.ENDERECLI, customer.street);
    if (CONTAMUN_DBSEEK(customer.municipality.name, customer.ESTADOCLI, msgSEM_MENSAGEM, tpinfOBRIGATORIO))
        customer.municipality = currentMunicipality();
    if (customer.municipality.ibgeCode == znGERAL.vtCODIGOdoIBGEdaEMPRESA)
        customer.KINSCRICAO_MUNICIPALdoCLIENTE = customer.CCMCLI;
    return customer;
}

void takeService(Rps& rps) {
    const QString& code = rps.order.campCODSERPED;
    TmanCODSERFED federal;
    federal.PREPARA_ATIVIDADE_DESDOBRO(code);
    rps.federalService = federal.vtCODSERFED_ATIVIDADE + federal.vtCODSERFED_DESDOBRO;
    rps.CODATIVSMU = activityOf({code, znGERAL.vtCODIGO_ZUNOdaEMPRESA, billingServiceOf(rps.order)});
    rps.KITEMLISTASERVICO = rps.CODATIVSMU.section('/', 0, 0);
    rps.KCODIGOTRIBUTACAOMUNICIPIO = rps.CODATIVSMU.section('/', 1);
}

}  // namespace

TKTBPEMSERePRO Rps::items(qsizetype most) const {
    const auto tellAsOne = [](TTKTBPEMSERePRO& line, double value) {
        line.PEM_QTDITEPEM = 1;
        line.PEM_CUSUNIPEM = line.PEM_VALITEPEM = value;
    };
    TKTBPEMSERePRO items;
    for (TTKTBPEMSERePRO line : liveLines(order.KTBPEDSERVICOS)) {
        const double product = FLOAT_ROUND(line.PEM_QTDITEPEM, 4) * FLOAT_ROUND(line.PEM_CUSUNIPEM, 4);
        if (cents(product) != line.PEM_VALITEPEM) tellAsOne(line, line.PEM_VALITEPEM);
        items << line;
    }
    const bool isAnyTakenBack =
        std::ranges::any_of(items, [](const auto& line) { return line.PEM_VALITEPEM < 0; });
    if (items.size() <= most && !isAnyTakenBack) return items;
    TTKTBPEMSERePRO whole;
    tellAsOne(whole, order.campVALSERPED);
    for (const TTKTBPEMSERePRO& item : items) whole.PEM_TBDESCRMATSER << item.PEM_TBDESCRMATSER;
    return {whole};
}

int Rps::natureOfOperation() const {
    static const QHash<QString, int> special{{"N", 3}, {"M", 4}, {"S", 6}};
    return special.value(taxation(), isRenderedElsewhere ? 2 : 1);
}

QString Rps::taxationInSaoPaulo() const {
    if (order.isCancelled()) return "C";
    if (order.campDATCONTPED < kChangeOfTaxationCodes)
        return isRenderedElsewhere ? "F" : isExport || order.INCISSPED == 0 ? "I" : "T";
    if (isExport) return "P";
    // In the company's municipality, and elsewhere.
    static const QHash<QString, QString> codes{{"N", "AB"}, {"M", "MN"}, {"S", "XV"}};
    return codes.value(taxation(), "TF").at(isRenderedElsewhere);
}

RpsIssuer currentIssuer() {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    return {company.text("CGCINS"),
            znGERAL.KRAZAOSOCIAL,
            company.text("CCMINS"),
            telephoneOf(company.text("TELEMPINS")),
            {company.text("CIDADEINS"), company.text("ESTADOINS"), znGERAL.vtCODIGOdoIBGEdaEMPRESA,
             znGERAL.vtCODIGO_SIAFdaEMPRESA}};
}

Rps PREPARA_DADOS_COMUNSdaRPS(const StoredOrder& order) {
    Rps rps;
    rps.order = order;
    rps.issuer = currentIssuer();
    rps.customer = currentCustomer();
    takeService(rps);
    const QString &service = order.campCODSERPED, &place = order.campMUNPREPED;
    rps.isExport = rps.customer.isAbroad() && isExported(service, place);
    rps.isRenderedElsewhere = !rps.isExport && isTaxedElsewhere(service, place);
    if (!order.campMUNPREPED.isEmpty() && VERIFICAseCODIGO_ZUNO_EXISTE(order.campMUNPREPED, msgSEM_MENSAGEM))
        rps.placeOfService = currentMunicipality();
    return rps;
}
