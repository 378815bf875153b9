#include "orders/record/order_store.h"

#include "billing_tables/billing_parameters.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/codes/code_tables.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/records.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/numbering.h"
#include "orders/record/order_columns.h"
#include "orders/record/order_flags.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"
#include "products/fiscal/cfop.h"

// Loading

Table& tableOfOrders(TcadARQUIVO which) {
    return which == cadFATURHPE ? DMFATURA.TBFATURHPE : DMFATURA.TBFATURPED;
}

std::unique_ptr<Cursor> cursorByCustomer(TcadARQUIVO which) {
    return cursorBy(tableOfOrders(which), which == cadFATURHPE ? "FATURHPE5" : "FATURPED2");
}

std::unique_ptr<Cursor> cursorByQuote(TcadARQUIVO which) {
    return cursorBy(tableOfOrders(which), which == cadFATURHPE ? "FATURHPE8" : "FATURPED9");
}

bool seekOrder(Table& orders, int number) {
    return seekByKey(orders, {number});
}

// The orders first: one that is being moved reaches the history before it leaves them.
Table* tableWithOrder(int number) {
    for (const TcadARQUIVO which : {cadFATURPED, cadFATURHPE})
        if (Table& table = tableOfOrders(which); seekOrder(table, number)) return &table;
    return nullptr;
}

bool isCancelledOrder(const Cursor& order) {
    return isCancelledSituation(order.text("SITUAPED"));
}

QString markOfCopies(const Cursor& order) {
    StoredOrder known;
    known.campNUMEROPED = order.integer("NUMEROPED");
    known.campPEDIDOARQ = ABREFLAG(order, flg31a40PEDIDOARQ);
    return known.markOfCopies();
}

QList<TKTBFATURA> instalmentsOf(const Cursor& order) {
    QList<TKTBFATURA> instalments =
        FATURPAR_LEITEM(order.integer("NUMEROPED"), order.integer("TOTPARCPED"), order.text("LIT_NFTCP"));
    // A grouped order has left its place in the monthly billing to its contract order.
    if (order.number("ALIQPISPED") + order.number("ALIQFINPED") + order.number("ALIQCSOPED") == 0 ||
        !ABREFLAG(order, flg23a29PEDCONTRATO).isEmpty())
        for (TKTBFATURA& instalment : instalments) instalment.PAR_ISJAGRAVOUCONTAATL = false;
    return instalments;
}

static StoredOrder readOrder(const Cursor& record) {
    StoredOrder order;
    readOrderRecord(record, order);
    const int number = order.campNUMEROPED;
    order.KTBPEDPRODUTOS = FATURPEM_LEITEMdePEDIDOVENDA(number, "M");
    order.KTBPEDSERVICOS = FATURPEM_LEITEMdePEDIDOVENDA(number, "S");
    order.KTBFATURA = instalmentsOf(record);
    order.KTBOBSPEDFISCO = FATUROPE_LEITEM({number, opeOBSERVACAOdoFISCO}, record.integer("TOTHISTPED"));
    order.KTBOBSPEDEMPRESA = FATUROPE_LEITEM({number, opeOBSERVACAOdaEMPRESA});
    order.KTBHISTCOMPED = FATUROPE_LEITEM({number, opeHISTORICOdoCOMPROMISSO});
    order.KTBDESCRCANPED = FATUROPE_LEITEM({number, opeMOTIVOdoCANCELAMENTO});
    order.campIDEREFEPED = readOrderReference(number);
    return order;
}

// Nothing of the order before stays, but the user's defaults.
static void replace(TmanFATURPED& order, const StoredOrder& content) {
    TmanFATURPED fresh;
    static_cast<StoredOrder&>(fresh) = content;
    static_cast<OrderDefaults&>(fresh) = order;
    order = std::move(fresh);
    takeMainCfop(order);
}

// The main CFOP may want totals typed today where it wanted prices when the line was stored.
static void restateTypedValues(TmanFATURPED& order) {
    for (auto& line : order.KTBPEDPRODUTOS) {
        const double wanted = order.KISINFVALTOT ? line.PEM_VALITEPEM : line.PEM_CUSUNIPEM,
                     other = order.KISINFVALTOT ? line.PEM_CUSUNIPEM : line.PEM_VALITEPEM;
        if (line.PEM_CUSDIGPEM == other && wanted != 0) line.PEM_CUSDIGPEM = wanted;
    }
}

// It differs from that of the items.
static bool isTypedWeight(double weight, const StoredOrder& order, double TTKTBPEMSERePRO::*ofItem) {
    for (const auto& line : order.KTBPEDPRODUTOS) weight -= line.*ofItem;
    // Each was rounded to the gram.
    return std::abs(weight) > 0.0005 * double(order.KTBPEDPRODUTOS.size() + 1) + 1e-6;
}

static void loadCurrent(TmanFATURPED& order, TcadARQUIVO from) {
    const auto stored = std::make_shared<const StoredOrder>(readOrder(tableOfOrders(from)));
    replace(order, *stored);
    order.asLoaded = stored;
    order.asOpened.reset();
    order.KQUALARQLENDO = from;
    restateTypedValues(order);
    order.hasTypedGrossWeight =
        isTypedWeight(stored->campPESOBRUPED, *stored, &TTKTBPEMSERePRO::PEM_PESOBRUPEM);
    order.hasTypedNetWeight =
        isTypedWeight(stored->campPESOLIQPED, *stored, &TTKTBPEMSERePRO::PEM_PESOLIQPEM);
    order.ALIQIRFPEDINF = order.ALIQIRFPED;
}

static void prepareNew(TmanFATURPED& order) {
    StoredOrder next;
    next.campDATAPED = next.campDBASFATPED = znGERAL.DATADIA;
    next.ISEMIETIPED = ABREFLAG(flg14PFATEMIETIINS) == "S";
    if (znGERAL.KISTEMalgumSERVICO)
        next.campNOMENATPED = order.campNOMENATPED.isEmpty()
                                  ? CONTBHIS_PESQNOME(ABREFLAG(flg39a41CODHISPRE).toInt())
                                  : order.campNOMENATPED;
    if (!std::exchange(order.antISCODVENPED, false)) next.campCODVENPED = order.campCODVENPED;
    if (!order.campCODFRETPED.isEmpty()) next.campCODFRETPED = order.campCODFRETPED;
    next.campDESTMERPED = order.campDESTMERPED;
    next.campCODEVEBAIP = order.defcliCODEVEBAIP;
    replace(order, next);
}

void FATURPED_PREPVAR(TmanFATURPED& order, TfmINCALT mode) {
    REGISTRA("FATURPED_PREPVAR - " + OBR_TRTfmINCALT(mode));
    if (mode == fmINCLUSAO) return prepareNew(order);
    loadCurrent(order, cadFATURPED);
    if (mode != fmDUPLICACAO) return;
    order.asLoaded.reset();
    for (auto& line : order.KTBPEDPRODUTOS) line.PEM_QTDITEPEMANT = 0;
}

void FATURHPE_PREPVAR(TmanFATURPED& order) {
    REGISTRA("FATURHPE_PREPVAR");
    loadCurrent(order, cadFATURHPE);
}

bool loadOrder(TmanFATURPED& order, int number, TcadARQUIVO from) {
    if (!seekOrder(tableOfOrders(from), number)) return false;
    loadCurrent(order, from);
    return true;
}

void takeMainCfop(TmanFATURPED& order) {
    const QString& cfop = order.campCODFISPED1;
    // Reports load orders without the CFOPs.
    const bool isKnown = !cfop.isEmpty() && LIVROFIS.table.isOpen() && LIVROFIS.seek({cfop});
    order.KOPERAFISAUX = isKnown ? LIVROFIS.table.text("OPERAFIS") : QString();
    order.KMOVESTFISAUX = isKnown ? ABREFLAG(flg11MOVESTFIS) : QString();
    order.KISINFVALTOT = isKnown && ABREFLAG(flg07INFVALTOT) == "S";
    order.KIS_NFdeIMPORTACAO = isKnown && IDENTIFICAseCFOPdeIMPORTACAO(cfop);
}

// Writing

QString objectionToNewNumber(int number) {
    const QString text = QString::number(number);
    if (cursorByKey(DMFATURA.TBFATURPED)->seek(number))
        return "NÚMERO DO PEDIDO DE VENDA INFORMADO JÁ EXISTENTE NO CADASTRO DE PEDIDOS DE VENDAS - No.: " +
               text;
    if (cursorByKey(DMFATURA.TBFATURHPE)->seek(number))
        return "NÚMERO DO PEDIDO DE VENDA INFORMADO JÁ EXISTENTE NO CADASTRO HISTÓRICO DE PEDIDOS DE VENDAS - No.: " +
               text;
    Table& items = DMFATURA.TBFATURPEM;
    for (const QString kind : {"M", "S"})
        if (items.seek(number, kind))
            return "NÚMERO DO PEDIDO DE VENDA COM PRODUTO/SERVIÇO NO ARQUIVO DE PRODUTOS/SERVIÇOS DOS PEDIDOS.\r\n"
                   "Número do pedido: " +
                   text + "\r\nTipo de item: " + kind +
                   TznADM::ADM_TRTIPODOCxxx(trtipodocCODIGOZUNOtoTEXTOFATURA, kind).toString() +
                   "\r\nCódigo do item: " + items.text("CODMATPEM");
    return {};
}

static bool editOrder(const TmanFATURPED& order) {
    Table& orders = tableOfOrders(order.KQUALARQLENDO);
    if (seekOrder(orders, order.campNUMEROPED)) return LOCK_REG(orders);
    return refuse(
        QString("O PEDIDO DE VENDA FOI EXCLUÍDO OU TRANSFERIDO PARA O HISTÓRICO POR OUTRA ESTAÇÃO.\r\n"
                "Número Pedido: %1")
            .arg(order.campNUMEROPED));
}

bool lockAndReload(const TmanFATURPED& order, TmanFATURPED& stored) {
    if (!editOrder(order)) return false;
    tableOfOrders(order.KQUALARQLENDO).post();
    loadCurrent(stored, order.KQUALARQLENDO);
    return true;
}

static bool appendOrder(const TmanFATURPED& order) {
    if (!lockCounters()) return false;
    if (const QString objection = objectionToNewNumber(order.campNUMEROPED); !objection.isEmpty())
        return refuse(objection);
    Table& orders = DMFATURA.TBFATURPED;
    if (!APPEND_REG(orders)) return false;
    for (const QString column : {"NUMEROPED", "ORIGEMPED", "DATAINC", "HORAINC", "QUEMINC"})
        setOrderColumn(orders, order, column);
    return true;
}

static bool writeCorrectableTexts(const TmanFATURPED& order) {
    return FATUROPE_GRAVAITEM({order.campNUMEROPED, opeOBSERVACAOdaEMPRESA}, order.KTBOBSPEDEMPRESA) &&
           FATUROPE_GRAVAITEM({order.campNUMEROPED, opeHISTORICOdoCOMPROMISSO}, order.KTBHISTCOMPED);
}

static bool writeWhole(TmanFATURPED order) {
    order.campSITUAPED = "N";
    order.campTOTPARCPED = int(order.KTBFATURA.size());
    if (!(order.asLoaded ? editOrder(order) : appendOrder(order))) return false;
    Table& orders = DMFATURA.TBFATURPED;
    if (order.asLoaded)
        for (const QString column : {"DATAALT", "QUEMALT"}) setOrderColumn(orders, order, column);
    setOrderPart(orders, order, OrderPart::Fiscal);
    setOrderPart(orders, order, OrderPart::Correctable);
    setFlags(orders, "FLAG_PED", withFlag(orders.text("FLAG_PED"), flg23a29PEDCONTRATO, {}));
    orders.set("TOTHISTPED", qMin(countOfLines(order.KTBOBSPEDFISCO), kMostTextLines));
    orders.post();

    const int number = order.campNUMEROPED;
    return FATURPEM_GRAVAITEMdePEDIDOVENDA(number, "M", order.KTBPEDPRODUTOS) &&
           FATURPEM_GRAVAITEMdePEDIDOVENDA(number, "S", order.KTBPEDSERVICOS) &&
           FATURPAR_GRAVAITEM(number, order.KTBFATURA) && writeOrderReference(number, order.campIDEREFEPED) &&
           FATUROPE_GRAVAITEM({number, opeOBSERVACAOdoFISCO}, order.KTBOBSPEDFISCO) &&
           writeCorrectableTexts(order);
}

static void rememberTransport(TmanFATURPED& order) {
    order.antCODTRANPED = order.campCODTRANPED;
    order.antPACESPEPED = order.campPACESPEPED;
    order.antPACMARCPED = order.campPACMARCPED;
    order.antPACQTDEPED = order.campPACQTDEPED;
}

bool FATURPED_ATUALIZA1PARTE(TmanFATURPED& order) {
    REGISTRA(QString("FATURPED_ATUALIZA1PARTE - Pedido: %1").arg(order.campNUMEROPED));
    order.KQUALARQLENDO = cadFATURPED;
    return allOrNothing([&] {
        if (!writeWhole(order)) return false;
        order.asLoaded = std::make_shared<const StoredOrder>(readOrder(DMFATURA.TBFATURPED));
        order.asOpened.reset();
        order.campSITUAPED = "N";
        order.antCODFISPED1 = order.campCODFISPED1;
        order.antCODTCPPED = order.campCODTCPPED;
        rememberTransport(order);
        return true;
    });
}

bool FATURPED_ATUALIZA2PARTE(TmanFATURPED& order) {
    REGISTRA("FATURPED_ATUALIZA2PARTE");
    rememberTransport(order);
    return allOrNothing([&] {
        if (!editOrder(order)) return false;
        Table& orders = tableOfOrders(order.KQUALARQLENDO);
        setOrderPart(orders, order, OrderPart::Correctable);
        orders.post();
        return writeCorrectableTexts(order);
    });
}

// What happens to an order

bool writeOrderColumns(const TmanFATURPED& order, const QStringList& columns) {
    return allOrNothing([&] {
        if (!editOrder(order)) return false;
        Table& orders = tableOfOrders(order.KQUALARQLENDO);
        for (const QString& column : columns) setOrderColumn(orders, order, column);
        orders.post();
        return true;
    });
}

bool ATUALIZA_PEDIDO_COM_REMESSAdeNFeSeNFeM(const TmanFATURPED& order) {
    REGISTRA("ATUALIZA_PEDIDO_COM_REMESSAdeNFeSeNFeM");
    return writeOrderColumns(order, {"DATNFEPED", "HORNFEPED", "NUMLOTEPED", "RECNFEPED"});
}

bool ATUALIZA_PEDIDO_COM_RETORNOdaNFeS(const TmanFATURPED& order) {
    REGISTRA("ATUALIZA_PEDIDO_COM_RETORNOdaNFeS");
    Table& orders = tableOfOrders(order.KQUALARQLENDO);
    const bool hasThem = seekOrder(orders, order.campNUMEROPED) && !order.campCODVERNFEP.isEmpty() &&
                         orders.text("CODVERNFEP") == order.campCODVERNFEP &&
                         orders.date("DATEMINFE") == order.campDATEMINFE &&
                         orders.text("HOREMINFE") == order.campHOREMINFE &&
                         orders.integer("NUMNFEPED") == order.campNUMNFEPED &&
                         orders.text("PROTNFEPED") == order.campPROTNFEPED;
    return !hasThem &&
           writeOrderColumns(order, {"CODVERNFEP", "DATEMINFE", "HOREMINFE", "NUMNFEPED", "PROTNFEPED"});
}

bool ATUALIZA_PEDIDO_COM_DADOSdaEMISSAO(const TmanFATURPED& order) {
    REGISTRA("ATUALIZA_PEDIDO_COM_DADOSdaEMISSAO");
    return writeOrderColumns(order, {"DATCONTPED", "NUMNFPED", "SITUAPED", "DATAIMP", "QUEMIMP"});
}

bool ATUALIZA_CLIENTEcomULTIMO_FATURAMENTO(const TmanFATURPED& order, int noteNumber) {
    if (!CONTACLI.seek({order.campCODCLIPED})) return true;
    Table& customers = CONTACLI.table;
    if (!LOCK_REG(customers)) return false;
    customers.set("ULTNNFCLI", noteNumber % 1000000);  // the column has six digits
    customers.set("ULTFATCLI", order.campVALCONTPED);
    customers.post();
    return true;
}

// Deleting

static bool deleteWithDependants(Table& orders, const char* logPrefix, BookEntries entries) {
    const int number = orders.integer("NUMEROPED");
    const QString logText =
        QString("%1%2|NF.: %3").arg(logPrefix).arg(number).arg(orders.integer("NUMNFPED"));
    const bool isDeleted = allOrNothing([&] {
        return removeRecord(orders) && FATURPAR_GRAVAITEM(number, {}) &&
               FATURPEM_GRAVAITEMdePEDIDOVENDA(number, "M", {}) &&
               FATURPEM_GRAVAITEMdePEDIDOVENDA(number, "S", {}) &&
               FATUROPE_EXCMESMO(number, eosPEDIDOdeVENDA) &&
               (entries == BookEntries::Kept
                    ? clearEntryLog(lanFATURAMENTO, CHAVEdoPEDIDO(number))
                    : bool(LGER_CONTBLOG_EXCLUSAO(lanFATURAMENTO, CHAVEdoPEDIDO(number), msgSEM_MENSAGEM)));
    });
    if (isDeleted) GRAVALOG(eventoEXCLUSAO, logText);
    return isDeleted;
}

bool FATURPED_EXCMESMO(TfmINCALT mode) {
    REGISTRA("FATURPED_EXCMESMO");
    return mode == fmEXCLUSAO ? deleteWithDependants(DMFATURA.TBFATURPED, "Ped.: ", BookEntries::Removed)
                              : removeRecord(DMFATURA.TBFATURPED);
}

bool FATURHPE_EXCMESMO(BookEntries entries) {
    REGISTRA("FATURHPE_EXCMESMO");
    return deleteWithDependants(DMFATURA.TBFATURHPE, "Hpe.: ", entries);
}
