// What follows for an order from its customer, salesman, carrier and service: for the forms, as each is
// typed, and for whoever makes orders without them. "The customer" is the current one.
#pragma once

#include <optional>

#include "orders/record/order.h"

class Cursor;

struct ReferencedNote;
struct ServiceSelection;
struct StoredQuote;

// Receivables codes and salesman: the customer's, else the order's defaults.
void PED_DEFAULTparaPADROESdoCADASTROdeCLIENTES(TmanFATURPED& order);

// Those defaults and the two accounting events: of typed orders, and of contract billing.
enum class TarqgerFUNCAO { arqgerLEITURA, arqgerGRAVACAO };
using enum TarqgerFUNCAO;
void DEFAULTparaCONTASaRECEBERdePEDIDOS(TmanFATURPED& order, TarqgerFUNCAO function);
// Writes those that were typed since they were read. Another station may have typed others meanwhile.
void rememberReceivablesCodes(const TmanFATURPED& typed, const TmanFATURPED& asRead);
void DEFAULTparaCONTASaRECEBERdeCONTRATOS(TmanFATURPED& order, TarqgerFUNCAO function);

// What goods are for: "S" the customer's own use, "N" resale. The installation may fix it, or his register;
// where this is empty, each document says.
QString fixedDestination(const QString& customer);
// Whether it is the clerk who says it. Who is no taxpayer buys for himself, whatever is fixed.
bool isDestinationChosen(const QString& customer);
// What was chosen, as far as it can be; what is proposed where nobody has chosen.
QString destinationFor(const QString& customer, const QString& chosen);
// Before the customer is known: what was chosen last.
QString proposedDestination();
// The same for the freight mode.
QString proposedFreightMode();

// "S" or "N". `wanted` is the switch of the CFOP, or the one for services.
QString IDENTIFICA_EMISSAO_DUPLICATA(const QString& wanted, const QString& currentAccount);

bool hasSalesmen();

// Who has delivered to the customer last. Where that was another company's carrier, the last one of this company.
QString lastCarrierOf(const Cursor& party);
// For who has had none yet. The last order may have needed none.
QString lastCarrier();
// Nobody else's carrier drives the lorry of the company, or of the current customer.
bool mayDrive(const QString& carrier, StoredOrder::OwnTransport own);
// False, and shown, for a code that does not exist. Otherwise they fill what is still blank.
bool PED_VENNALINHA(const QString& salesman, double& commission);
bool MUNICIPIOdaPRESTACAO_PREPARA(const QString& service, QString& municipality);

// Whether the current customer has services of this company rendered there: at his own address, or under a contract,
// which may have ended.
bool isServedIn(const QString& municipality);
// Where he has those that were billed last in that order; empty when there are none.
QString placeOfContractOrder(const StoredOrder& order);
// The company's municipality for a service that is rendered only there, `proposed` for any other.
QString placeOfService(const QString& service, const QString& proposed);

// The company's own registration in the customer's state, for an order that withholds ICMS for that: as it
// was typed last. Who has one owes another margin, and neither quotes nor files have a place for it.
QString usualSubstituteRegistration(const StoredOrder& order);
void rememberSubstituteRegistration(const StoredOrder& order);

// What was typed as ICMS and substitution is that of a state, and of goods that are to be sold on or not: for
// a customer with others it is computed.
void forgetTypedIcms(TmanFATURPED& order);
// For a product line: the rates for the order's customer.
void takeIcmsRates(const TmanFATURPED& order, TTKTBPEMSERePRO& line);
// Of the CFOP on which their table stands. It tells whether the goods are imported, so the rates may change,
// too.
void takeTaxSituations(const TmanFATURPED& order, TTKTBPEMSERePRO& line);

// Whether it moves stock: "M" it does, "N" it doesn't, "I" the clerk says. By its CFOP, on which their table
// then stands. What was only billed in advance never left, and doesn't come back: `returned` is the order's
// returnedNote().
QString stockRuleOf(const TmanFATURPED& order, const TTKTBPEMSERePRO& line,
                    const std::optional<ReferencedNote>& returned);

// Whose services an order or a quote has, and where they are rendered: what decides about withholdings.
struct ServicePlace {
    ServicePlace(const StoredOrder& order);
    ServicePlace(const StoredQuote& quote);
    QString customer, service, municipality;
    bool isRental;
    bool operator==(const ServicePlace&) const = default;
};
// Of a service: the withholdings whose base it enters.
constexpr bool TTKTBPEMSERePRO::*kProposedWithholdings[] = {
    &TTKTBPEMSERePRO::PEM_ISCODBASISS, &TTKTBPEMSERePRO::PEM_ISCODBASIRF, &TTKTBPEMSERePRO::PEM_ISCODBASPCC,
    &TTKTBPEMSERePRO::PEM_ISCODBASINS};
void proposeWithholdings(const ServicePlace& place, TTKTBPEMSERePRO& service);
// Whether somebody has taken the service off the base of one, as builders do with their material. It stays
// so, also after a place or a customer where nothing is withheld.
bool isTakenOff(const TTKTBPEMSERePRO& service, qsizetype withholding);
// Services of the `former` document, or of the document as it was, become those of this one. What was proposed
// is proposed anew, what was typed stays.
void renewWithholdings(TKTBPEMSERePRO& services, const ServicePlace& former, const ServicePlace& place);
// For copies and billed quotes, which nobody looks at before they are stored: services go where the customer
// is, but a building site stays when he moves.
void tellOfMovedServices(const ServicePlace& former, const ServicePlace& place);

// Whoever corrects the customer's purchase order of a header corrects it for the lines that have it as their
// own.
void followPurchaseOrder(TKTBPEMSERePRO& lines, const QString& number, const QString& former);
// All that a document and its products name.
QString purchaseOrdersOf(const QString& ofDocument, const TKTBPEMSERePRO& products);
// They stay in a copy, and the customer refuses goods that come under yesterday's: a line that says so.
QString purchaseOrdersToCopy(const QString& ofDocument, const TKTBPEMSERePRO& products,
                             const QString& lineStart);

// That comes after the last one for which contracts were billed; empty when none was.
QString nextContractMonth();
// Whether contracts have been billed for that month or a later one, and in documents of that kind. Some days
// may be billed in advance and others afterwards, and so may rent and services: the installation knows the
// last run alone.
bool hasContractOrderSince(const QDate& month, const QString& kind);
bool hasContractOrderOf(const QDate& month);  // for that month alone, also in the history
// Whether the customer still has services of that month and those days to pay, later than what is billed in
// advance.
bool hasServicesToBill(const ServiceSelection& selection);
// With whose contracts a new order can be billed. Services that are rendered after later months were paid in
// advance go with what is still to be measured, or with the next bill.
QString contractMonthFor(bool hasServicesOnly);

// Whether an interstate CFOP suits the customer as a taxpayer or as none; the reason is in KMENS_GERAL.
bool VALIDA_CFOPparaCONTRIBUINTEouNAO_CONTRIBUINTE(const QString& cfop);

// Whether the company's city takes its service notes as a text file, or through a web service. Shows why not.
enum class TtpprefeitTIPO { tpprefeitCOM_TEXTO, tpprefeitCOM_XML };
using enum TtpprefeitTIPO;
bool VALIDA_PREFEITURA_COM_NFeS(TtpprefeitTIPO kind);
// From this day on cities take no service notes from companies of the Simples. Tells them so.
inline const QDate kNationalEmitterOfSimples(2026, 11, 1);
void warnOfNationalEmitter();
