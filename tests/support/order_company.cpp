#include "support/order_company.h"

#include "billing_tables/billing_parameters.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "orders/integration/hand_over.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_save.h"
#include "platform/files/file_operations.h"
#include "startup/entry/module_tables.h"

void OrderCompany::closeAndCreateAllTables() {
    DBCLOSEGERAL();
    MARCA_TABELASdoMODULO();
    for (const DataModule* module : DataModule::all())
        for (const Table* table : module->tables())
            if (Structure::expected(table->fileName()) && belongsToModule(*table) &&
                !files::fileExists(table->path()))
                company.create({table->fileName()});
}

static TmanFATURPED newOrder() {
    TmanFATURPED order;
    FATURPED_PREPVAR(order, fmINCLUSAO);
    order.campNUMEROPED = DocumentNumbers(NumberSeries::Orders).draw();
    order.campORIGEMPED = "D";
    order.campCODCLIPED = "C1";
    order.campCODTCPPED = "1X";
    return order;
}

TmanFATURPED OrderCompany::goodsOrder(const QList<std::pair<QString, double>>& quantities) {
    TmanFATURPED order = newOrder();
    order.campCODFISPED1 = "5.102";
    order.campNOMENATPED = "VENDA";
    order.campCODTRANPED = "T1";
    order.campCODFRETPED = "1";
    for (const auto& [code, quantity] : quantities) addProduct(order, code, quantity);
    return order;
}

TmanFATURPED OrderCompany::serviceOrder(double value) {
    TmanFATURPED order = newOrder();
    order.campNOMENATPED = "MANUTENÇÃO";
    order.campCODSERPED = "1401";
    order.campMUNPREPED = "SPAUL";
    auto& line = FATURPEM_PREPITEM(order.KTBPEDSERVICOS, "S");
    line.PEM_CODMATPEM = QString("1").rightJustified(10);
    line.PEM_TBDESCRMATSER = {"REVISÃO DAS MÁQUINAS"};
    line.PEM_QTDITEPEM = 1;
    line.PEM_CUSDIGPEM = value;
    line.PEM_ISCODBASPCC = true;
    return order;
}

TTKTBPEMSERePRO& OrderCompany::addProduct(TmanFATURPED& order, const QString& code, double quantity,
                                          double price) {
    auto& line = FATURPEM_PREPITEM(order.KTBPEDPRODUTOS, "M");
    line.PEM_CODMATPEM = code;
    if (seekByKey(DMESTOQUE.TBESTOQmat, {code})) COMPLEMENTA_PRODUTOcomCADASTRO(line);
    line.PEM_TBDESCRMATSER = {"PARAFUSO " + code};
    line.PEM_QTDITEPEM = quantity;
    line.PEM_CUSDIGPEM = price;
    line.PEM_CSTICMPEM = "000";
    line.PEM_ALIQICMPEM_AliquotaPropria = 18;
    line.PEM_CSTIPIPEM = "50";
    line.PEM_CSTPISPEM = line.PEM_CSTFINPEM = "01";
    return line;
}

void OrderCompany::makeReturn(TmanFATURPED& order, const char* cfop, int note, const QString& key) {
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
    order.campFINANFEPED = "D";
    order.campIDEREFEPED = key;
    if (!key.isEmpty()) return;
    order.campNFREFEPED = note;
    order.campDTREFEPED = znGERAL.DATADIA;
}

// An order that became one of goods that come in has their codes, as its CFOP would have brought them.
static void takeCodesOfEntry(TmanFATURPED& order) {
    for (auto& line : order.KTBPEDPRODUTOS) {
        if (!QString("123").contains(order.cfopOf(line).left(1))) continue;
        if (line.PEM_CSTIPIPEM == "50") line.PEM_CSTIPIPEM = "00";
        for (QString* contribution : {&line.PEM_CSTPISPEM, &line.PEM_CSTFINPEM})
            if (*contribution == "01") *contribution = "50";
    }
}

TmanFATURPED OrderCompany::saved(TmanFATURPED order) {
    takeCodesOfEntry(order);
    EXPECT_TRUE(FATURPED_MANUT_KMENS(order, order.asLoaded ? fmALTERACAO : fmINCLUSAO))
        << KMENS_GERAL.toStdString();
    return order;
}

TmanFATURPED OrderCompany::loaded(int number, TcadARQUIVO from) {
    TmanFATURPED order;
    EXPECT_TRUE(loadOrder(order, number, from)) << number;
    return order;
}

TmanFATURPED OrderCompany::issued(TmanFATURPED order, int noteNumber) {
    order.campSITUAPED = "S";
    order.campNUMNFPED = noteNumber;
    order.campDATCONTPED = znGERAL.DATADIA;
    EXPECT_TRUE(handOverIssuedOrder(order, [&] { return ATUALIZA_PEDIDO_COM_DADOSdaEMISSAO(order); }));
    return order;
}

void OrderCompany::moveToHistory(int number) {
    Table &orders = DMFATURA.TBFATURPED, &history = DMFATURA.TBFATURHPE;
    ASSERT_TRUE(seekOrder(orders, number));
    history.append();
    for (const Column& column : orders.columns()) history.set(column.name, orders.value(column.name));
    history.post();
    EXPECT_TRUE(FATURPED_EXCMESMO(fmTRANSFERENCIA));
}

void OrderCompany::limitStock(double quantity, const Installation::Values& more) {
    Installation::add("ESTOQDEP", Installation::Values{{"CODMATDEP", "A7"},
                                                       {"CODTDEDEP", "01"},
                                                       {"CODPOSDEP", "E"},
                                                       {"QTDEATU", quantity}} +
                                      more);
    EXPECT_TRUE(GRAVAFLAG(flg13QTDNAODIS, "B"));
}
