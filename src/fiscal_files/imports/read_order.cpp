#include "fiscal_files/imports/read_order.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/carriers.h"
#include "billing_tables/default_cfops.h"
#include "billing_tables/payment_conditions.h"
#include "billing_tables/services/municipal_services.h"
#include "company/tax_data.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/codes/code_tables.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/quoted_terms.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "orders/saving/proposed_product.h"
#include "orders/saving/sold_goods.h"
#include "orders/saving/stock_check.h"
#include "parties/customers.h"
#include "parties/own_codes.h"
#include "products/catalogue/prices.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/stock/deposits.h"

namespace {

using Order = TmanFATURPED;
using Line = TTKTBPEMSERePRO;

// Checking

bool isKnown(const Register& codes, const QString& code, TtpinfOBRIG needed, const char* record,
             QStringList& faults) {
    if (codes.DBSEEK(code, msgSEM_MENSAGEM, needed)) return true;
    faults << KMENS_GERAL + record;
    return false;
}

// For the current customer.
void checkCfop(Order& order, QStringList& faults) {
    const QString& cfop = order.campCODFISPED1;
    if (cfop.isEmpty() || !isKnown(LIVROFIS, cfop, tpinfOPCIONAL, " (REG.30)", faults)) return;
    if (!VALIDA_CFOPparaCONTRIBUINTEouNAO_CONTRIBUINTE(cfop)) faults << KMENS_GERAL.left(80) + " (REG.30)";
    order.campTIPONFPED = TznADM::ADM_TRCODFISxxx(trcodfisCODFIStoENTRADAouSAIDA, cfop);
    if (order.campTIPONFPED == "S" && !VALIDA_CFOPxESTADO(cfop, CONTACLI.table.text("ESTADOCLI")))
        faults << KMENS_GERAL + " (REG.30)";
    order.campNOMENATPED = RECUPERA_NATUREZA_OPERACAO(cfop);
    if (order.campNOMENATPED.isEmpty())
        faults << "NATUREZA DA OPERAÇÃO NÃO INFORMADA NO CÓDIGO FISCAL " + cfop + " (REG.30)";
}

// The file has no place for the letter of a CFOP. For the current customer.
void takeCfops(Order& order) {
    const QString usual =
        order.campCODFISPED1.isEmpty() ? IDENTIFICACAOdoCFOPdoCLIENTE({}) : order.campCODFISPED1;
    bool isOfProducts = order.campCODFISPED1.isEmpty();
    for (Line& line : order.KTBPEDPRODUTOS) {
        const QString cfop = line.PEM_CODFISPEM.isEmpty() ? usual : line.PEM_CODFISPEM;
        // Which of several fits, the report leaves to the clerk.
        const QStringList withheld = variantsWithSubstitution(line, cfop);
        const QString fitting =
            withheld.size() == 1 ? withheld.first() : cfopForIpiOf(line.PEM_CODMATPEM, cfop);
        if (fitting == cfop) continue;
        line.PEM_CODFISPEM = fitting;
        isOfProducts = true;
    }
    if (isOfProducts) order.campCODFISPED1 = mainCfopOfItems(usual, order.KTBPEDPRODUTOS);
}

void REG30_CONSISTE(Order& order, QStringList& faults) {
    REGISTRA("REG30_CONSISTE");
    const bool hasCustomer = isKnown(CONTACLI, order.campCODCLIPED, tpinfOBRIGATORIO, "(REG.30)", faults);
    isKnown(FATURVEN, order.campCODVENPED, tpinfOPCIONAL, " (REG.30)", faults);
    if (!hasCustomer) return;
    if (const QString objection = objectionToBillingCustomer(); !objection.isEmpty())
        faults << objection + " (REG.30)";
    if (!order.KTBPEDPRODUTOS.isEmpty()) takeCfops(order);
    checkCfop(order, faults);
    takeMainCfop(order);
    if (order.campNOMENATPED.isEmpty())
        order.campNOMENATPED = CONTBHIS_PESQNOME(ABREFLAG(flg42a44CODHISNAT).toInt());
}

// A product without a price in the file has that of a typed order.
void REG36_CONSISTE(const Order& order, Line& line, QStringList& faults, QStringList& warnings) {
    const QString& code = line.PEM_CODMATPEM;
    if (line.PEM_QTDITEPEM == 0) faults << "QUANTIDADE DO PRODUTO " + code + " NÃO FOI INFORMADO (REG.36)";
    const bool exists = ESTOQMAT_DBSEEK_VALIDANDO_SITUACAO(code, msgSEM_MENSAGEM);
    if (!exists) faults << KMENS_GERAL + " (REG.36)";
    isKnown(ESTOQTDE, line.PEM_CODTDEPEM, tpinfOPCIONAL, " (REG.36)", faults);
    isKnown(LIVROFIS, line.PEM_CODFISPEM, tpinfOPCIONAL, "(REG.36): ", faults);
    if (exists && ABREFLAG(flg12BLOQFATMAT) == "B")
        faults << "PRODUTO " + code + " ESTÁ BLOQUEADO PARA FATURAMENTO (REG.36)";
    if (!exists || (line.PEM_CUSDIGPEM != 0 && !isPricedForCustomer(order.campCODCLIPED))) return;
    const double proposed = FLOAT_ROUND(proposedPriceOfItem(order, {}, {}).value, 4);  // as it is typed
    if (line.PEM_CUSDIGPEM == 0) {
        line.PEM_CUSDIGPEM = proposed;
        line.PEM_INFORMADOS = proposersOfProduct(order);
    }
    if (line.PEM_CUSDIGPEM == 0)
        faults << "VALOR UNITÁRIO DO PRODUTO " + code + " NÃO FOI INFORMADO (REG.36)";
    // His own price is for nobody else, while one of the file holds for whoever pays.
    if (line.PEM_CUSDIGPEM != proposed) line.PEM_INFORMADOS = kTyped + QString(3, kUsual);
    if (proposed != 0 && std::abs(proposed - line.PEM_CUSDIGPEM) >= 0.01)  // which the file may cut off
        warnings << QString("O ARQUIVO TEM O PRODUTO %1 POR %2, E O PREÇO DO CLIENTE É %3")
                        .arg(code, moneyText(line.PEM_CUSDIGPEM), moneyText(proposed));
}

void REG38_CONSISTE(const Line& line, QStringList& faults) {
    const QString& code = line.PEM_CODMATPEM;
    if (line.PEM_QTDITEPEM == 0) faults << "QUANTIDADE DO SERVIÇO " + code + " NÃO FOI INFORMADO (REG.38)";
    if (line.PEM_CUSDIGPEM == 0)
        faults << "CUSTO UNITÁRIO DO SERVIÇO " + code + " NÃO FOI INFORMADO (REG.38)";
    if (line.PEM_TBDESCRMATSER.first().isEmpty())
        faults << "DESCRIÇÃO DO SERVIÇO " + code + " NÃO FOI INFORMADA (REG.38)";
}

QStringList faultsOf(OrderOfFile& read) {
    if (read.key.isEmpty()) return {"REGISTROS 30, 36 OU 38 SEM A IDENTIFICAÇÃO DO PEDIDO"};
    Order& order = read.order;
    QStringList faults = read.faults;
    if (read.headers == 0) faults << "PEDIDO SEM O REGISTRO 30 CORRESPONDENTE";
    if (read.headers == 1) REG30_CONSISTE(order, faults);
    if (read.headers > 1) faults << "REGISTRO DE IDENTIFICAÇÃO DO PEDIDO DEVERÁ SER ÚNICO (REG.30)";
    if (order.KTBPEDPRODUTOS.isEmpty() && order.KTBPEDSERVICOS.isEmpty())
        faults << "PEDIDO SEM O REGISTRO 36 (SEM PRODUTOS)";
    for (Line& line : order.KTBPEDPRODUTOS) REG36_CONSISTE(order, line, faults, read.warnings);
    for (const Line& line : std::as_const(order.KTBPEDSERVICOS)) REG38_CONSISTE(line, faults);
    return faults;
}

// Completing with what an order needs and the file has no place for

void fillIn(const Order& order, Line& line) {
    if (!ESTOQMAT.seek({line.PEM_CODMATPEM})) return;
    line.PEM_UNIVALPEM = ABREFLAG(flg04UNIVALMAT);
    line.PEM_TBDESCRMATSER = proposedDescription(order);
    if (order.KISINFVALTOT) {
        line.PEM_CUSDIGPEM = typedValueOf(line, false);
        // Nobody has typed this total, whosever price it is made of: it follows what the scales say.
        if (line.PEM_INFORMADOS.startsWith(kTyped) || !isPricedForCustomer(order.campCODCLIPED))
            proposerOf(line, ProposedOfProduct::Price) = kUsual;
    }
    completeProduct(order, line);
}

// The company's usual service. One that is missing or inactive is told by the order's own checks.
void takeUsualService(Order& order) {
    TinsFISCAIS taxes;
    if (!taxes.LE_DADOSFISCAIS() ||
        !LIVROSMU_DBSEEK_VALIDANDO_SITUACAO(taxes.RECISSINS, msgSEM_MENSAGEM, tpinfOBRIGATORIO))
        return;
    order.campCODSERPED = taxes.RECISSINS;
    MUNICIPIOdaPRESTACAO_PREPARA(order.campCODSERPED, order.campMUNPREPED);
}

// What a clerk is proposed for the current customer, unless the file has it.
void takeTermsOfCustomer(Order& order) {
    const QString salesman = order.campCODVENPED;
    if (znGERAL.IS_I_CONTAS) {
        DEFAULTparaCONTASaRECEBERdePEDIDOS(order, arqgerLEITURA);
        PED_DEFAULTparaPADROESdoCADASTROdeCLIENTES(order);
    }
    order.campCODVENPED =
        salesman.isEmpty() && hasSalesmen() ? ownCodeOf(CONTACLI.table, "CODVENCLI") : salesman;
    if (hasSalesmen() && FATURVEN.seek({order.campCODVENPED}))
        PED_VENNALINHA(order.campCODVENPED, order.campCOMIVENPED);
    if (order.campCODTCPPED.isEmpty()) order.campCODTCPPED = CONTACLI.table.text("CODTCPCLI");
    const auto terms = readPaymentCondition(order.campCODTCPPED);
    if (terms && !order.KTBPEDPRODUTOS.isEmpty()) order.campMEIOPAGPED = terms->MEIOPAGTCP;
}

// Where the carrier of these orders isn't registered: the customer's own, or none. His vehicle comes along.
// Services have none, or he would be proposed for the customer's next goods.
void takeCarrier(Order& order) {
    if (order.KTBPEDPRODUTOS.isEmpty()) return order.campCODTRANPED.clear();
    if (!FATURTRA.seek({order.campCODTRANPED})) order.campCODTRANPED = lastCarrierOf(CONTACLI.table);
    const auto own = ownOfCarrier(order.campCODTRANPED);
    if (!CONSISTE_PLACAeESTADO(own[Brought::Plate], own[Brought::PlateState])) return;
    for (const auto& [value, text] : broughtByCarrier(order).asKeyValueRange()) *text = own[value];
}

// What the file says stays with the order when it passes to another customer, though this one has the same.
void noteOriginsBeside(const QMap<Brought, QString>& ofFile, Order& order) {
    noteOrigins(order);
    for (const auto& [value, text] : broughtByCustomer(order).asKeyValueRange())
        if (!text->isEmpty() && *text == ofFile[value])
            order.campORIGENSPED = withOrigin(order.campORIGENSPED, value, Origin::Typed);
}

// Whoever wrote the file knows no margins. What has none in the current customer's state is sold to him
// without substitution, as in a copied order.
void leaveMissingMargins(OrderOfFile& read) {
    Order& order = read.order;
    const QString former = order.campCODFISPED1;
    read.withoutMargin = followRegisters(order.campCODFISPED1, {}, order.KTBPEDPRODUTOS, order.campCODCLIPED,
                                         CONTACLI.table.text("ESTADOCLI"), kindOfTaxpayer());
    if (order.campCODFISPED1 == former) return;
    order.campNOMENATPED = RECUPERA_NATUREZA_OPERACAO(order.campCODFISPED1);
    takeMainCfop(order);
}

// For the current customer.
void complete(OrderOfFile& read) {
    Order& order = read.order;
    const QMap<Brought, QString> ofFile{{Brought::Terms, order.campCODTCPPED},
                                        {Brought::Salesman, order.campCODVENPED},
                                        {Brought::Carrier, order.campCODTRANPED}};
    leaveMissingMargins(read);
    takeTermsOfCustomer(order);
    takeCarrier(order);
    order.campDESTMERPED = destinationFor(order.campCODCLIPED, "N");
    // Who sends goods has hired their carrier, also where he doesn't bill the freight.
    if (!order.campCODTRANPED.isEmpty() || order.campVALFREPED != 0) order.campCODFRETPED = "1";
    if (!order.KTBPEDSERVICOS.isEmpty()) takeUsualService(order);
    for (Line& service : order.KTBPEDSERVICOS) proposeWithholdings(order, service);
    for (Line& line : order.KTBPEDPRODUTOS) {
        fillIn(order, line);
        if (!order.campNUMPCOPED.isEmpty()) line.PEM_ITEMPCOPEM = read.items[line.PEM_CODMATPEM];
    }
    order.INSSUBTPED = usualSubstituteRegistration(order);
    noteOriginsBeside(ofFile, order);
}

// What only the registers and settings can have for an order.
QStringList missingSettings(const Order& order) {
    QStringList faults;
    if (!order.KTBPEDPRODUTOS.isEmpty() && order.campCODTRANPED.isEmpty() &&
        needsCarrier(order.campCODFRETPED))
        faults << "CÓDIGO DA TRANSPORTADORA NÃO FOI INFORMADO: cadastre a transportadora CORREIO (REG.30)";
    if (!order.KTBPEDPRODUTOS.isEmpty() && order.campCODFISPED1.isEmpty())
        faults
            << "CFOP PRINCIPAL DO PEDIDO NÃO FOI INFORMADO: \"Instalação do Faturamento\", CFOP padrão para Pedido de Venda (REG.30)";
    if (order.KTBPEDSERVICOS.isEmpty()) return faults;
    if (order.campCODSERPED.isEmpty())
        faults << "CÓDIGO DE SERVIÇO MUNICIPAL NÃO FOI INFORMADO: \"Dados Fiscais\", ISS (REG.38)";
    if (order.campNOMENATPED.isEmpty())
        faults << "NATUREZA DA OPERAÇÃO NÃO FOI INFORMADA: \"Instalação do Faturamento\", Contratos (REG.30)";
    return faults;
}

// Saving

QString refusalToSave(OrderOfFile& read) {
    Order& order = read.order;
    QStringList& warnings = read.warnings;
    if (!objectionToNewNumber(order.campNUMEROPED).isEmpty())
        order.campNUMEROPED = DocumentNumbers(NumberSeries::Orders).draw();
    if (const QString fault = faultOfNewOrder(order, warnings); !fault.isEmpty()) return fault;
    try {
        KMENS_GERAL.clear();
        // Its number was drawn, not typed: the counter stays where other stations have taken it since.
        QList<Order> alone{order};
        // Another station may read the same file, or sell the goods, while something is asked about this order.
        const auto mayBeAdded = [&] {
            OrderOfFile again = read;
            if (!placeInRegister(again).isEmpty()) return refuse({});
            return isStillInStock(order, msgSEM_MENSAGEM);
        };
        if (saveOrdersTogether(alone, mayBeAdded, &warnings)) {
            order = alone.first();
            return {};
        }
        return KMENS_GERAL.isEmpty() ? "INCLUSÃO DO PEDIDO NÃO FOI CONFIRMADA" : KMENS_GERAL;
    } catch (const TableError& error) {
        if (error.code() != TableError::ValueTooWide) throw;
        return "PEDIDO COM VALOR MAIOR QUE O PERMITIDO (" + error.column() + ")";
    }
}

}  // namespace

// In a corrected file it may have another customer or day, or another value if it has no day.
static bool isAlike(const Cursor& stored, const Order& order) {
    double value = 0;
    for (const auto* lines : {&order.KTBPEDPRODUTOS, &order.KTBPEDSERVICOS})
        for (const Line& line : *lines) value += typedValueOf(line, false);
    const bool hasSameCustomer = stored.text("CODCLIPED") == order.campCODCLIPED,
               hasSameDay = stored.date("DATAPED") == order.campDATAPED,
               hasSameValue = cents(stored.number("VALMATPED") + stored.number("VALSERPED")) == cents(value);
    return hasSameCustomer + hasSameDay + hasSameValue >= 2;
}

// Who cancels a part of his order, or wants more, has it changed where the file comes from.
static QString otherQuantities(const Cursor& stored, const Order& order) {
    if (stored.text("SITUAPED") != "N") return {};
    std::map<QString, std::pair<double, double>> quantities;  // in the register, and in the file
    for (const auto& [kind, lines, name] :
         {std::tuple("M", &order.KTBPEDPRODUTOS, ""), {"S", &order.KTBPEDSERVICOS, "SERVIÇO"}}) {
        forEachItem(stored.integer("NUMEROPED"), kind, [&](const Table& item) {
            quantities[name + item.text("CODMATPEM")].first = item.number("QTDITEPEM");
        });
        for (const Line& line : *lines) quantities[name + line.PEM_CODMATPEM].second = line.PEM_QTDITEPEM;
    }
    const auto asText = [](double quantity) { return TRANSF(quantity, "@T 99,999,999.999").trimmed(); };
    QStringList others;
    for (const auto& [product, each] : quantities)
        if (each.first != each.second)
            others << QString("%1 %2 EM VEZ DE %3")
                          .arg(product.simplified(), asText(each.second), asText(each.first));
    return others.isEmpty() ? QString() : ". O ARQUIVO TEM OUTRAS QUANTIDADES: " + others.join("; ");
}

QString placeInRegister(OrderOfFile& read) {
    const OrderOfFile::Identity identity = read.identity();
    QString alike;
    int cancelled = 0;
    for (const auto& [table, tag] : {std::pair(cadFATURPED, "FATURPED8"), {cadFATURHPE, "FATURHPE7"}}) {
        const auto order = cursorBy(tableOfOrders(table), tag);
        for (bool found = order->seekPrefix(identity.ofKey);
             found && ABREFLAG(*order, flg31a40PEDIDOARQ).startsWith(identity.ofKey); found = order->next()) {
            const int number = order->integer("NUMEROPED");
            const bool isSame = ABREFLAG(*order, flg31a40PEDIDOARQ) == identity.whole();
            if (isCancelledOrder(*order)) {
                if (isSame) cancelled = number;
                continue;
            }
            const double value = order->number("VALMATPED") + order->number("VALSERPED");
            const QString place =
                QString("COM O NÚMERO %1, DE %2, NO VALOR DE %3")
                    .arg(number)
                    .arg(TznOBRVCL::DTOC(order->date("DATAPED")), TRANSF(value, "@T 999,999,999.99"));
            if (isSame) return place + otherQuantities(*order, read.order);
            if (isAlike(*order, read.order)) alike = place;
        }
    }
    if (!alike.isEmpty())
        read.warnings << "VERIFIQUE SE NÃO É O MESMO PEDIDO QUE JÁ ESTÁ NO CADASTRO " + alike;
    if (cancelled != 0)
        read.warnings << QString(
                             "O PEDIDO %1 ERA O MESMO E FOI CANCELADO. VERIFIQUE SE ESTE DEVE SER FATURADO")
                             .arg(cancelled);
    return {};
}

QStringList recordOrderOfFile(OrderOfFile& read) {
    if (const QStringList faults = faultsOf(read); !faults.isEmpty()) return faults;
    read.order.campPEDIDOARQ = read.identity().whole();
    complete(read);
    if (const QStringList faults = missingSettings(read.order); !faults.isEmpty()) return faults;
    const QString refusal = refusalToSave(read);
    return refusal.isEmpty() ? QStringList() : QStringList{refusal};
}
