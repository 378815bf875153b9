#include "orders/saving/order_fields.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/carriers.h"
#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/municipal_services.h"
#include "finance/registers/bank_accounts.h"
#include "framework/codes/dates.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/text/contact_data.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "orders/calculation/order_rates.h"
#include "orders/calculation/order_values.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/integration/open_orders.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_terms.h"
#include "orders/quotes/quote.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/numbering.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/referenced_note.h"
#include "orders/saving/returns_of_note.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customers.h"
#include "parties/own_codes.h"
#include "parties/places/municipalities.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/simples_situations.h"

namespace {

const Table& customer = DMCONTAS.TBCONTACLI;
const Table& company = DMARQUIVOS.TBEMPREINS;
Table& installation = DMARQUIVOS.TBARQINS;

const struct ReceivablesCode {
    QString TmanFATURPED::*field, TmanFATURPED::*byDefault;
    const char *ofCustomer, *ofInstallation;
} kReceivablesCodes[] = {
    {&TmanFATURPED::campCODCCCPED, &TmanFATURPED::defcliCODCCCINSF, "CODCONTACL", "CODCCCINSF"},
    {&TmanFATURPED::campCODTCOPED, &TmanFATURPED::defcliCODCOMINS, "CODCOMCLI", "CODCOMINS"},
    {&TmanFATURPED::campCODPRJPED, &TmanFATURPED::defcliCODPRJINS, "CODPRJCLI", "CODPRJINS"},
    {&TmanFATURPED::campCODTCCPED, &TmanFATURPED::defcliCODTCCINS, "CODTCCCLI", "CODTCCINS"},
};

void moveSetting(TarqgerFUNCAO function, const char* section, const char* key, QString& value,
                 const QString& missing = {}) {
    TiniTRATA settings(iniFATURAINI);
    if (function == arqgerLEITURA)
        value = settings.LEITURA_INI(section, key, missing);
    else
        settings.GRAVACAO_INI(section, key, value);
}

void moveEvents(TmanFATURPED& order, TarqgerFUNCAO function) {
    moveSetting(function, "DADOSDAIMPLANTACAO", "CODEVEBAIP", order.defcliCODEVEBAIP);
    moveSetting(function, "DADOSDAIMPLANTACAO", "CODEVEPED", order.defcliCODEVEPED);
    if (function == arqgerLEITURA) order.campCODEVEBAIP = order.defcliCODEVEBAIP;
}

QString municipalityOfContract() {
    QString municipality;
    Table& services = CONTASER.table;
    const QString code = customer.text("CODIGOCLI");
    const Position position(services);
    if (!services.seek(code)) return {};
    for (; !services.atEnd() && services.text("CODCLICON") == code; services.next()) {
        if (services.isEmpty("MUNPRESER")) continue;
        const OpenTables contracts(DMCONTAS.TBCONTACON);
        if (contracts && SELECIONA_SERVICOparaFATURAMENTO({.month = znGERAL.DATADIA.toString("MM/yyyy")}))
            municipality = services.text("MUNPRESER");
    }
    return municipality;
}

QString municipalityOfCustomer() {
    return CONTAMUN.seek({customer.text("CIDADECLI"), customer.text("ESTADOCLI")})
               ? CONTAMUN.table.text("CODZUNOMUN")
               : QString();
}

}  // namespace

void PED_DEFAULTparaPADROESdoCADASTROdeCLIENTES(TmanFATURPED& order) {
    for (const ReceivablesCode& code : kReceivablesCodes) {
        const QString own = ownCodeOf(customer, code.ofCustomer);
        order.*code.field = own.isEmpty() ? order.*code.byDefault : own;
    }
    order.campCODVENPED = ownCodeOf(customer, "CODVENCLI");
}

void DEFAULTparaCONTASaRECEBERdePEDIDOS(TmanFATURPED& order, TarqgerFUNCAO function) {
    REGISTRA("DEFAULTparaCONTASaRECEBERdePEDIDOS");
    moveEvents(order, function);
    if (function == arqgerLEITURA) {
        for (const ReceivablesCode& code : kReceivablesCodes)
            order.*code.byDefault = installation.text(code.ofInstallation);
    } else if (LOCK_REG(installation)) {
        for (const ReceivablesCode& code : kReceivablesCodes)
            installation.set(code.ofInstallation, order.*code.byDefault);
        installation.post();
    }
}

void rememberReceivablesCodes(const TmanFATURPED& typed, const TmanFATURPED& asRead) {
    TmanFATURPED current;
    DEFAULTparaCONTASaRECEBERdePEDIDOS(current, arqgerLEITURA);
    QList<QString TmanFATURPED::*> codes{&TmanFATURPED::defcliCODEVEBAIP, &TmanFATURPED::defcliCODEVEPED};
    for (const ReceivablesCode& code : kReceivablesCodes) codes << code.byDefault;
    // Orders leave a closed account, so it is no proposal for them.
    codes.removeIf([&](const auto code) {
        return typed.*code == asRead.*code ||
               (code == &TmanFATURPED::defcliCODCCCINSF && isClosedAccount(typed.*code));
    });
    for (const auto code : std::as_const(codes)) current.*code = typed.*code;
    if (!codes.isEmpty()) DEFAULTparaCONTASaRECEBERdePEDIDOS(current, arqgerGRAVACAO);
}

void DEFAULTparaCONTASaRECEBERdeCONTRATOS(TmanFATURPED& order, TarqgerFUNCAO function) {
    REGISTRA("DEFAULTparaCONTASaRECEBERdeCONTRATOS");
    moveEvents(order, function);
    for (const ReceivablesCode& code : kReceivablesCodes)
        moveSetting(function, "DEFCONTRATOS", code.ofInstallation, order.*code.byDefault,
                    installation.text(code.ofInstallation));
}

QString fixedDestination(const QString& code) {
    for (const QString& fixed :
         {ABREFLAG(flg19DESTMERINS), CONTACLI.seek({code}) ? ABREFLAG(flg18DESTMERCLI) : QString()})
        if (fixed == "S" || fixed == "N") return fixed;
    return {};
}

static bool buysForHimself(const QString& code) {
    return CONTACLI.seek({code}) && customerIsNoTaxpayer();
}

bool isDestinationChosen(const QString& code) {
    return fixedDestination(code).isEmpty() && !buysForHimself(code);
}

QString destinationFor(const QString& code, const QString& chosen) {
    if (buysForHimself(code)) return "S";
    const QString fixed = fixedDestination(code);
    return !fixed.isEmpty() ? fixed : !chosen.isEmpty() ? chosen : proposedDestination();
}

QString proposedDestination() {
    const QString fixed = fixedDestination({});
    return (fixed.isEmpty() ? ABREFLAG(flg07DESTMERULT) : fixed) == "S" ? "S" : "N";
}

QString proposedFreightMode() {
    const QString last = ABREFLAG(flg10CODFRETINS).trimmed();
    return last.isEmpty() ? kNoTransport : last;
}

QString IDENTIFICA_EMISSAO_DUPLICATA(const QString& wanted, const QString& currentAccount) {
    return wanted == "S" && (currentAccount.trimmed().isEmpty() || ABREFLAG(flg01DUP_E_BLO) == "S") ? "S"
                                                                                                    : "N";
}

bool hasSalesmen() {
    return ABREFLAG(flg16EMPTEMVEN) == "S";
}

bool PED_VENNALINHA(const QString& salesman, double& commission) {
    if (salesman.trimmed().isEmpty()) return true;
    if (!FATURVEN.seek({salesman}))
        return APRESENTA_KMENS("CÓDIGO DO VENDEDOR INFORMADO INEXISTENTE NO CADASTRO DE COLABORADORES: " +
                               salesman);
    if (commission == 0) commission = FATURVEN.table.number("COMISVEN");
    return true;
}

// Of the last order that had one, for this customer or for any.
static QString carrierOfOrders(const QString& code) {
    const auto carriers = cursorByKey(FATURTRA.table);
    if (!carriers->first()) return {};  // without reading all orders
    QString carrier;
    int newest = 0;
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        if (!tableOfOrders(table).isOpen()) continue;
        const auto order = code.isEmpty() ? cursorByKey(tableOfOrders(table)) : cursorByCustomer(table);
        if (!code.isEmpty()) order->setFilter("CODCLIPED = " + Cursor::quoted(code));
        const auto isOlder = [&] { return order->integer("NUMEROPED") < newest; };
        bool found = order->last();
        while (found && !isOlder() && !carriers->seek(order->text("CODTRANPED"))) found = order->prior();
        if (!found || isOlder()) continue;
        newest = order->integer("NUMEROPED");
        carrier = carriers->text("CODTRANS");
    }
    return carrier;
}

QString lastCarrierOf(const Cursor& party) {
    const QString carrier = ownCodeOf(party, "CODTRACLI");
    return !carrier.isEmpty() || party.isEmpty("CODTRACLI") ? carrier
                                                            : carrierOfOrders(party.text("CODIGOCLI"));
}

QString lastCarrier() {
    const QString last = DMARQUIVOS.TBARQINS.text("CODTRANS");
    return last.isEmpty() ? carrierOfOrders({}) : last;
}

bool mayDrive(const QString& carrier, StoredOrder::OwnTransport own) {
    using enum StoredOrder::OwnTransport;
    if (own == None || !FATURTRA.seek({carrier})) return true;
    const QString document = FATURTRA.table.text("CGCTRANS");
    return document.isEmpty() ||
           document == (own == Companys ? company.text("CGCINS") : customer.text("CGCCLI"));
}

// Empty where nothing is withheld for another state. Presents for shops are sold there, too.
static QString stateOfSubstitution(const StoredOrder& order) {
    const Position cfops(LIVROFIS.table), parties(CONTACLI.table);
    const Table& record = LIVROFIS.table;
    const auto withholds = [&](const QString& cfop) {
        return cfop.startsWith('6') && LIVROFIS.seek({cfop}) && record.text("OPERAFIS") != "D" &&
               (VERIFICAseICMS_COM_ST(record.text("CSTICMFIS")) ||
                VERIFICAseCSOSN_COM_ST(record.text("CSOSNFIS")));
    };
    const auto isWithheldFrom = [&](const auto& line) { return withholds(order.cfopOf(line)); };
    const bool isDue = withholds(order.campCODFISPED1) ||
                       std::ranges::any_of(liveLines(order.KTBPEDPRODUTOS), isWithheldFrom);
    return isDue && CONTACLI.seek({order.campCODCLIPED}) ? customer.text("ESTADOCLI") : QString();
}

constexpr const char* kSubstituteRegistrations = "INSCRICAODESUBSTITUTO";

QString usualSubstituteRegistration(const StoredOrder& order) {
    const QString state = stateOfSubstitution(order);
    QString registration;
    if (!state.isEmpty())
        moveSetting(arqgerLEITURA, kSubstituteRegistrations, state.toLatin1(), registration);
    return registration;
}

void rememberSubstituteRegistration(const StoredOrder& order) {
    QString registration = order.INSSUBTPED;
    if (const QString state = stateOfSubstitution(order);
        !state.isEmpty() && registration != usualSubstituteRegistration(order))
        moveSetting(arqgerGRAVACAO, kSubstituteRegistrations, state.toLatin1(), registration);
}

void forgetTypedIcms(TmanFATURPED& order) {
    if (order.purposeNumber() != 1) return;  // what comes back has that of its sale
    for (auto& line : order.KTBPEDPRODUTOS) {
        line.hasLostTypedIcms |= std::exchange(line.PEM_ISICMSINFORMADO, false);
        // Who has withheld it earlier has done so for whoever buys.
        if (!wasWithheldEarlier(currentRegime(), line.PEM_CSTICMPEM, line.PEM_CSOSNPEM))
            line.hasLostTypedSubstitution |= std::exchange(line.PEM_ISSTRINFORMADO, false);
    }
}

void takeIcmsRates(const TmanFATURPED& order, TTKTBPEMSERePRO& line) {
    if (!CONTACLI.seek({order.campCODCLIPED})) return;
    const IcmsRates rates = icmsRatesFor(order, line);
    if (!line.PEM_ISICMSINFORMADO) line.PEM_ALIQICMPEM_AliquotaPropria = rates.own;
    line.PEM_AICMUFDPEM_AliquotaInterna = rates.vtALIQUOTA_INTERNAdoDESTINO;
    line.PEM_PICMFCPPEM = rates.vtALIQUTAdoFCP;
}

// "A40" of a CFOP leaves the origin to the product, which is national unless its register has another one.
static QString withOriginOf(const QString& product, const QString& situation) {
    if (!situation.startsWith('A')) return situation;
    const auto record = cursorByKey(DMESTOQUE.TBESTOQmat);
    const QString own = record->seek(product) ? record->text("SITTRI1MAT") : QString();
    return (own.isEmpty() ? "0" : own.left(1)) + situation.mid(1);
}

void takeTaxSituations(const TmanFATURPED& order, TTKTBPEMSERePRO& line) {
    const Table& cfop = LIVROFIS.table;
    const bool wasImported = isImportedOrigin(line.PEM_CSTICM_TAB_A());
    const auto isWithheldEarlier = [&line] {
        return wasWithheldEarlier(currentRegime(), line.PEM_CSTICMPEM, line.PEM_CSOSNPEM);
    };
    const auto isTaxed = [&line] {
        return znGERAL.isInSimples() || CST_ICMS_TIPOdaTRIBUTACAO(line.PEM_CSTICMPEM) == "Tributado";
    };
    const bool wasWithheld = isWithheldEarlier(), wasTaxed = isTaxed(), hadIcms = line.PEM_ISICMSINFORMADO,
               hadSubstitution = line.PEM_ISSTRINFORMADO && !wasWithheld,
               hadContributions = line.PEM_ISPISINFORMADO || line.PEM_ISFININFORMADO,
               hadIpi = line.PEM_ISIPIINFORMADO;
    line.PEM_CSTICMPEM = withOriginOf(line.PEM_CODMATPEM, cfop.text("CSTICMFIS"));
    line.PEM_CSTPISPEM = cfop.text("CSTPISFIS");
    line.PEM_CSTFINPEM = cfop.text("CSTFINFIS");
    line.PEM_CSTIPIPEM = cfop.text("CSTIPIFIS");
    line.PEM_CSOSNPEM = RECUPERA_CSOdoSN({});
    if (order.purposeNumber() == 1) {
        // A typed one that an earlier seller has withheld is only told, and isn't what the next customer owes.
        if (isWithheldEarlier() != wasWithheld) line.PEM_ISSTRINFORMADO = false;
        // Consigned goods have paid theirs when they left: who bills them later doesn't owe it again.
        if (wasTaxed && !isTaxed()) line.PEM_ISICMSINFORMADO = false;
        while (const auto isTyped = misplacedTax(line).isTyped) line.*isTyped = false;
        line.hasLostTypedIcms |= hadIcms && !line.PEM_ISICMSINFORMADO;
        line.hasLostTypedSubstitution |= hadSubstitution && !line.PEM_ISSTRINFORMADO;
        line.hasLostTypedContributions |=
            hadContributions && !line.PEM_ISPISINFORMADO && !line.PEM_ISFININFORMADO;
        line.hasLostTypedIpi |= hadIpi && !line.PEM_ISIPIINFORMADO;
    }
    const Position position(LIVROFIS.table);
    if (isImportedOrigin(line.PEM_CSTICM_TAB_A()) != wasImported) takeIcmsRates(order, line);
}

ServicePlace::ServicePlace(const StoredOrder& order)
    : customer(order.campCODCLIPED),
      service(order.campCODSERPED),
      municipality(order.campMUNPREPED),
      isRental(order.campTIPOSERPED == "L") {}
ServicePlace::ServicePlace(const StoredQuote& quote)
    : customer(quote.CODCLICTV),
      service(quote.CODSERCTV),
      municipality(quote.MUNPRECTV),
      isRental(quote.TIPOSERCTV == "L") {}

static bool hasSeatIn(const QString& municipality) {
    const auto place = cursorByKey(CONTAMUN.table);
    return place->locate({"CODZUNOMUN"}, {municipality}) &&
           customer.text("ESTADOCLI") == place->text("ESTADOMUN") &&
           VERIFICAseMESMO_MUNICIPIO(customer.text("CIDADECLI"), place->text("CIDADEMUN"), msgSEM_MENSAGEM);
}

// A city makes those keep back its tax who have their seat there, and who has something built or cleaned
// there. Whose bus leaves from there is not obliged.
static bool customerWithholdsIss(const ServicePlace& place) {
    const QString city = municipalityTaxing(place.service, place.municipality);
    return APURA_FLAGdaRETENCAOdoISS(city) && (hasSeatIn(city) || isWithheldAtItsPlace(place.service));
}

void proposeWithholdings(const ServicePlace& place, TTKTBPEMSERePRO& service) {
    if (!CONTACLI.seek({place.customer})) return;
    // Nobody has to withhold anything from what he rents.
    if (place.isRental) {
        for (const auto entersBase : kProposedWithholdings) service.*entersBase = false;
        return;
    }
    const bool areWithheld = withholdsFederalTaxes();
    const auto withholds = [areWithheld](TflgFLAGCLI exemption) {
        return areWithheld && ABREFLAG(exemption) != "S";
    };
    service.PEM_ISCODBASISS = customerWithholdsIss(place);
    // A service of a contract enters the bases that its own register says. Typed work beside it has none.
    if (const QString code = serviceOfItem(service.PEM_CODMATPEM);
        !code.isEmpty() && code != service.PEM_CODMATPEM) {
        if (!FATURTSE.seek({code})) return;
        if (ABREFLAG(flgTSECODBASISS) == "N") service.PEM_ISCODBASISS = false;
        service.PEM_ISCODBASIRF = ABREFLAG(flgTSECODBASIRF) == "S";
        service.PEM_ISCODBASPCC = ABREFLAG(flgTSECODBASPCC) == "S";
        service.PEM_ISCODBASINS = ABREFLAG(flgTSECODBASINS) == "S";
        return;
    }
    service.PEM_ISCODBASIRF = withholds(flg07PCLIISERECIRF);
    service.PEM_ISCODBASPCC =
        withholds(flg01PCLIISERECPIS) || withholds(flg02PCLIISERECFIN) || withholds(flg05PCLIISERECCSO);
}

bool isTakenOff(const TTKTBPEMSERePRO& service, qsizetype withholding) {
    return service.PEM_INFORMADOS.mid(withholding, 1) == "S" &&
           !(service.*kProposedWithholdings[withholding]);
}

void renewWithholdings(TKTBPEMSERePRO& services, const ServicePlace& former, const ServicePlace& place) {
    if (place == former) return;
    // Who has to keep back the ISS in one city says nothing about another customer in the next one.
    const bool isElsewhere = place.customer != former.customer && place.municipality != former.municipality;
    for (TTKTBPEMSERePRO& line : services) {
        TTKTBPEMSERePRO proposed = line, renewed = line;
        proposeWithholdings(former, proposed);
        proposeWithholdings(place, renewed);
        for (qsizetype i = 0; const auto entersBase : kProposedWithholdings) {
            if (!isTakenOff(line, i++) && line.*entersBase == proposed.*entersBase)
                line.*entersBase = renewed.*entersBase;
        }
        if (isElsewhere && line.PEM_ISCODBASISS) line.PEM_ISCODBASISS = renewed.PEM_ISCODBASISS;
    }
}

void tellOfMovedServices(const ServicePlace& former, const ServicePlace& place) {
    const auto isTaxedThere = [&](const ServicePlace& each) {
        return isTaxedElsewhere(place.service, each.municipality);
    };
    if (place.isRental || place.municipality == former.municipality ||
        !(isTaxedThere(former) || isTaxedThere(place)))
        return;
    tellAfterwards(QString("O MUNICÍPIO DA PRESTAÇÃO MUDOU COM O CADASTRO DO CLIENTE: DE %1 PARA %2.\r\n"
                           "Se o serviço continua no anterior, informe-o novamente e confira o ISS.")
                       .arg(former.municipality, place.municipality));
}

void followPurchaseOrder(TKTBPEMSERePRO& lines, const QString& number, const QString& former) {
    if (number == former || former.isEmpty()) return;
    for (TTKTBPEMSERePRO& line : lines) {
        if (line.PEM_NUMPCOPEM != former) continue;
        line.PEM_NUMPCOPEM = number;
        if (number.isEmpty()) line.PEM_ITEMPCOPEM = 0;
    }
}

QString purchaseOrdersOf(const QString& ofDocument, const TKTBPEMSERePRO& products) {
    QStringList numbers{ofDocument};
    for (const TTKTBPEMSERePRO& line : products) numbers << line.PEM_NUMPCOPEM;
    numbers.removeAll(QString());
    numbers.removeDuplicates();
    return numbers.join(", ");
}

QString purchaseOrdersToCopy(const QString& ofDocument, const TKTBPEMSERePRO& products,
                             const QString& lineStart) {
    const QString numbers = purchaseOrdersOf(ofDocument, products);
    return numbers.isEmpty() ? QString() : lineStart + "Pedido de Compra: " + numbers + " (também na cópia)";
}

QString nextContractMonth() {
    const QString lastBilled = installation.text("MESREFFAT");
    return TznOBRVCL::ISSTREMPTY(lastBilled) ? QString() : TznDATAS::MES_TO_STRING(dtSOMA_MES, lastBilled, 1);
}

// Whether it `isFound` among those that were billed since the month before. The newest come first.
template <class Found>
static bool findContractOrder(const QDate& month, Found isFound, TcadARQUIVO table = cadFATURPED) {
    const auto order = cursorByKey(tableOfOrders(table));
    for (bool found = order->last(); found && order->integer("NUMEROPED") >= kFirstContractOrder &&
                                     order->date("DATAPED") >= month.addMonths(-1);
         found = order->prior())
        if (isFound(std::as_const(*order))) return true;
    return false;
}

bool hasContractOrderSince(const QDate& month, const QString& kind) {
    return findContractOrder(month, [&](const Cursor& order) {
        return firstDayOf(order.text("MESREFFAT")) >= month && order.text("TIPOSERPED") == kind;
    });
}

bool hasContractOrderOf(const QDate& month) {
    const auto isOf = [&](const Cursor& order) { return firstDayOf(order.text("MESREFFAT")) == month; };
    return findContractOrder(month, isOf) || findContractOrder(month, isOf, cadFATURHPE);
}

bool hasServicesToBill(const ServiceSelection& selection) {
    Table& service = DMCONTAS.TBCONTASER;
    const Position position(service);
    const BilledMonths billed(selection.kind);
    const QDate month = firstDayOf(selection.month);
    const QString code = customer.text("CODIGOCLI");
    for (bool found = CONTASER.seek({code}); found && service.text("CODCLICON") == code;
         found = service.next())
        if (SELECIONA_SERVICOparaFATURAMENTO(selection) && billed.dueIn(month) == Due::Now) return true;
    return false;
}

// Rent may be billed ahead of services, so their own bills of this month and the one before tell until when
// they were billed. Most offices bill services alone: then the newest one does, and no other is read.
QString contractMonthFor(bool hasServicesOnly) {
    const QString next = nextContractMonth();
    if (!hasServicesOnly || next.isEmpty()) return next;
    const QDate month = firstDayOf(znGERAL.DATADIA.toString("MM/yyyy")),
                lastRun = firstDayOf(installation.text("MESREFFAT"));
    QDate services, rent;
    findContractOrder(month, [&](const Cursor& order) {
        QDate& last = order.text("TIPOSERPED") == "L" ? rent : services;
        last = qMax(last, firstDayOf(order.text("MESREFFAT")));
        return services >= lastRun;
    });
    if (services.isNull()) services = rent.isNull() ? lastRun : qMin(lastRun, month.addMonths(-1));
    const ServiceSelection ofMonth{.month = month.toString("MM/yyyy"), .kind = "S", .evenRescinded = true};
    const bool isStillToCome = services > month || (services == month && hasServicesToBill(ofMonth));
    return (isStillToCome ? month : services.addMonths(1)).toString("MM/yyyy");
}

// All that was billed in advance has left with the notes of its quote or was called off, whatever came back
// since.
static bool isDeliveredSince(const TmanFATURPED& order, const ReferencedNote& bill, const QString& product) {
    const auto record = cursorByKey(tableOfOrders(bill.table)), item = cursorByKey(DMFATURA.TBFATURPEM);
    const int quote = record->seek(bill.orderNumber) ? record->integer("NUMCOTPED") : 0;
    if (quote == 0) return false;
    double left = -returnedBeside(order, bill).value(product);
    forEachOrderOf(quote, 0, [&](const Cursor& each) {
        if (each.text("SITUAPED") != "S" || !item->seek({each.integer("NUMEROPED"), "M", product})) return;
        const QString cfop = item->text("CODFISPEM");
        if (IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(cfop))
            left += item->number("QTDITEPEM");
        else if (leavesStock(*item) && isDeliveredLater(cfop))
            left -= item->number("QTDITEPEM");
    });
    return FLOAT_ROUND(left, 4) <= 0;
}

// Deliveries have notes of their own, with which their goods come back, unless the bill has moved the stock.
// And work on a customer's material is in no stock, nor what else the clerk has kept out of it.
static bool hasNeverLeft(const TmanFATURPED& order, const std::optional<ReferencedNote>& note,
                         const QString& product) {
    const TTKTBPEMSERePRO line = lineOf(note, product);
    if (!note || line.PEM_ISMOVESTPEM) return false;
    const QString& cfop = line.PEM_CODFISPEM.isEmpty() ? note->vtpedNFR_CODFIS1 : line.PEM_CODFISPEM;
    const Position place(LIVROFIS.table);
    return (IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(cfop) && !isDeliveredSince(order, *note, product)) ||
           isWorkOnMaterialOfOthers(cfop) ||
           (RECUPERA_TIPO_OPERACAO(cfop) == "V" && ABREFLAG(flg11MOVESTFIS) == "I");
}

QString stockRuleOf(const TmanFATURPED& order, const TTKTBPEMSERePRO& line,
                    const std::optional<ReferencedNote>& returned) {
    const QString rule = LIVROFIS.seek({order.cfopOf(line)}) ? ABREFLAG(flg11MOVESTFIS) : order.KMOVESTFISAUX;
    return hasNeverLeft(order, returned, line.PEM_CODMATPEM) ? "N" : rule;
}

bool MUNICIPIOdaPRESTACAO_PREPARA(const QString& service, QString& municipality) {
    REGISTRA("MUNICIPIOdaPRESTACAO_PREPARA");
    if (service.isEmpty()) return true;
    if (!LIVROSMU_DBSEEK_VALIDANDO_SITUACAO(service, msgCOM_MENSAGEM, tpinfOBRIGATORIO)) return false;
    if (!municipality.isEmpty()) return true;
    municipality = municipalityOfContract();
    if (municipality.isEmpty()) municipality = municipalityOfCustomer();
    municipality = placeOfService(service, municipality);
    return true;
}

static QString placeUnderContract(const Cursor& service) {
    return service.isEmpty("MUNPRESER") ? municipalityOfCustomer() : service.text("MUNPRESER");
}

bool isServedIn(const QString& municipality) {
    bool isServed = municipality == municipalityOfCustomer();
    // Another company may have taken over what this one had billed before.
    const auto isOurs = [](const Cursor& service) {
        if (!isBilledElsewhere(service)) return true;
        const OpenTables orders(FATURPED_ARQUIVOS());
        return orders && !billsSince({}, service).isEmpty();
    };
    forEachServiceOf(customer.text("CODIGOCLI"), [&](const Cursor& service) {
        isServed |= municipality == placeUnderContract(service) && isOurs(service);
    });
    return isServed;
}

QString placeOfContractOrder(const StoredOrder& order) {
    QStringList places;
    forEachServiceOf(customer.text("CODIGOCLI"), [&](const Cursor& service) {
        const BillsOfService bills = billsIn(order, service);
        if (!bills.isEmpty() && bills.lastKey() >= firstDayOf(ABREFLAG(service, flg02a08ULTMESSER)))
            places << placeUnderContract(service);
    });
    return places.contains(order.campMUNPREPED) ? order.campMUNPREPED : places.value(places.size() - 1);
}

QString placeOfService(const QString& service, const QString& proposed) {
    const bool isOnlyAtSeat = PESQUISA_SERVICO_MUNICIPAL({service}) && ABREFLAG(flg01PRESSEDSMU) == "S";
    return isOnlyAtSeat && CONTAMUN.seek({company.text("CIDADEINS"), company.text("ESTADOINS")})
               ? CONTAMUN.table.text("CODZUNOMUN")
               : proposed;
}

bool VALIDA_CFOPparaCONTRIBUINTEouNAO_CONTRIBUINTE(const QString& cfop) {
    REGISTRA("VALIDA_CFOPparaCONTRIBUINTEouNAO_CONTRIBUINTE");
    KMENS_GERAL.clear();
    if (cfop.isEmpty() || cfop.startsWith('1') || cfop.startsWith('5')) return true;
    const QString meantFor = IDENTIFICAseCFOPdeCONTRIBUINTE_NAO_CONTRIBUINTE(cfop),
                  registration = customer.text("INSCRCLI");
    const QString details =
        " NÃO PODE.\r\nCódigo Fiscal: " + cfop + "\r\nInscrição Estadual: " + registration;
    if (meantFor == "N" && !customerIsNoTaxpayer())
        return refuse(
            "FOI INFORMADO UM CÓDIGO FISCAL UTILIZADO SOMENTE PARA NÃO CONTRIBUINTE DE ICMS PARA UM CONTRIBUINTE." +
            details);
    if (meantFor == "S" && TzncnpjieTRATA::VERIFICAseCONTRIBUINTEdeICMS(ctrFISCAL, registration,
                                                                        ABREFLAG(flg16CONTICMCLI)) != "S")
        return refuse(
            "FOI INFORMADO UM CÓDIGO FISCAL UTILIZADO SOMENTE PARA CONTRIBUINTE DE ICMS PARA UM NÃO CONTRIBUINTE." +
            details);
    return true;
}

bool VALIDA_PREFEITURA_COM_NFeS(TtpprefeitTIPO kind) {
    REGISTRA("VALIDA_PREFEITURA_COM_NFeS");
    if (!VALIDA_IBGEdoMUNICIPIOdaEMPRESA()) return false;
    if (company.isEmpty("CCMINS"))
        return APRESENTA_KMENS(
            "NÃO FOI INFORMADA A INSCRIÇÃO NO CCM DA PREFEITURA NA INSTALAÇÃO DA EMPRESA.\r\n"
            "PARA UTILIZAR NOTA FISCAL ELETRÔNICA DA PREFEITURA ESSA INFORMAÇÃO É OBRIGATÓRIA.");
    static const QStringList byFile = {"3505708", "3304557", "3547304", "3550308"};
    static const QStringList byWebService = {"3548708", "3548807", "3532009",
                                             "3509502", "3550308", "3304557"};
    const QString& city = znGERAL.vtCODIGOdoIBGEdaEMPRESA;
    const bool isByFile = kind == tpprefeitCOM_TEXTO;
    if ((isByFile ? byFile : byWebService).contains(city)) return true;
    const QString otherWay =
        (isByFile ? byWebService : byFile).contains(city)
            ? QString("\r\nUtilize as opções em %1 do mesmo menu.").arg(isByFile ? "XML" : "TXT")
            : QString();
    return APRESENTA_KMENS(
        "O MUNICÍPIO DA EMPRESA NÃO EMITE NOTA FISCAL ELETRÔNICA OU NÃO TEM LAYOUT DEFINIDO NO SISTEMA ZUNO.\r\n"
        "NÃO É POSSÍVEL TRATAR NOTA FISCAL ELETRÔNICA DA PREFEITURA NESSA SITUAÇÃO.\r\n"
        "Município da empresa/IBGE: " +
        company.text("CIDADEINS") + " / " + city + otherWay);
}

void warnOfNationalEmitter() {
    if (!znGERAL.isInSimples() || znGERAL.DATADIA < kNationalEmitterOfSimples) return;
    APRESENTA_KMENS(
        "DESDE 01/11/2026 AS EMPRESAS DO SIMPLES NACIONAL SÓ PODEM EMITIR NOTAS DE SERVIÇO NO EMISSOR NACIONAL (RESOLUÇÃO CGSN 191/2026). A PREFEITURA RECUSARÁ AS DE DATAS POSTERIORES.\r\n"
        "Emita-as em www.gov.br/nfse e informe o número de cada uma no seu pedido: vide \"Notas de serviço\" em Ajuda > Manual do Sistema.");
}
