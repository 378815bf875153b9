// The orders against the registers that they refer to.
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/text/numbers.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_store.h"
#include "orders/texts/text_lines.h"
#include "parties/collaborators.h"
#include "parties/customers.h"
#include "products/catalogue/product_record.h"
#include "products/fiscal/cfop.h"
#include "products/stock/stock_changes.h"
#include "upgrades/check_ups/checks.h"
#include "upgrades/check_ups/instalment_walk.h"

namespace {

Table& items = DMFATURA.TBFATURPEM;
constexpr const char* madeUpName = "CHECKUP DO SISTEMA-FATURA";

bool isOrphanItem() {
    const int document = items.integer("NUMPEDPEM");
    const QString kind = items.text("TIPODOCPEM");
    if (document == 0 || items.isEmpty("CODMATPEM")) return true;
    if (kind == "M" || kind == "S") return !tableWithOrder(document);
    if (kind != "C" && kind != "R") return false;
    return !seekByKey(DMFATURA.TBFATURCTV, {document}) && !seekByKey(DMFATURA.TBFATURHCT, {document});
}

// Without an e-mail address he can't be sent notices.
bool makeSalesman(const QString& code) {
    return writeStamped(FATURVEN.table, false,
                        {{"CODIGOVEN", code},
                         {"CODCARVEN", "VENDEDOR"},
                         {"NOMEVEN", madeUpName},
                         {"ENDEREVEN", madeUpName},
                         {"NUMENDVEN", "S/N"},
                         {"AUTOWEBVEN", "N"},
                         {"FLAG_VEN", "NN"}});
}

bool makeProductOfItem() {
    const DocumentText text{items.integer("NUMPEDPEM"), opeDESCRICAOdoPRODUTO, items.text("CODMATPEM")};
    const QString name = FATUROPE_LEITEM(text, items.integer("TOTHISTPEM")).value(0).trimmed();
    TmanESTOQMAT product;
    product.PREPVAR(fmINCLUSAO);
    product.campCODIGOMAT = text.product;
    product.campCLASFISMAT = items.text("CLASFISPEM");
    product.campCODUNIMAT = items.text("CODUNIPEM");
    product.campGRUPOMAT = "CHECKUP";
    product.campNOMEMAT = name.isEmpty() ? madeUpName : name;
    return product.ESTOQMAT_ATUALIZA_MANUT();
}

class OrderRegisterCheck : CheckReport {
  public:
    int run();

  private:
    void checkOrder(Table& order);
    void checkHasProducts(const Table& order);
    void checkItem();

    int m_withoutProducts = 0, m_itemsDeleted = 0, m_datesCorrected = 0, m_productsMade = 0;
    int KCLINAOLOCALIZADOS = 0, KVENINCLUIDOS = 0;
};

void OrderRegisterCheck::checkOrder(Table& order) {
    const QString number = QString::number(order.integer("NUMEROPED"));
    if (!order.date("DATCONTPED").isValid() && order.text("SITUAPED") != "N" &&
        order.date("DATAIMP").isValid() && writeColumn(order, "DATCONTPED", order.date("DATAIMP"))) {
        ++m_datesCorrected;
        CKP_AEXLISTA_MENSAGEM("Data da emissão corrigida no Pedido de Venda: " + number);
    }
    if (order.isEmpty("CODCLIPED") && writeColumn(order, "CODCLIPED", "CHECKUP"))
        CKP_AEXLISTA_MENSAGEM("Pedido de Venda sem cliente recebeu o código CHECKUP: " + number);
    if (const QString customer = order.text("CODCLIPED"); !CONTACLI.seek({customer})) {
        ++KCLINAOLOCALIZADOS;
        CKP_AEXLISTA_MENSAGEM("Codigo de cliente inexistente no Cadastro de Clientes: " + customer);
    }
    if (const int count = order.integer("TOTPARCPED");
        count > 0 && order.number("VALLIQPED") != 0 &&
        !seekByKey(DMFATURA.TBFATURPAR, {order.integer("NUMEROPED"), count}))
        CKP_AEXLISTA_MENSAGEM("Pedido de Venda sem todas as suas parcelas: " + number);
    const QString salesman = order.text("CODVENPED");
    if (!salesman.isEmpty() && !FATURVEN.seek({salesman}) && makeSalesman(salesman)) {
        ++KVENINCLUIDOS;
        CKP_AEXLISTA_MENSAGEM("Vendedor incluído no Cadastro de Colaboradores: " + salesman);
    }
}

void OrderRegisterCheck::checkHasProducts(const Table& order) {
    const int number = order.integer("NUMEROPED");
    if (order.text("CONTEUDPED") == "S" || seekByKey(items, {number, "M"})) return;
    ++m_withoutProducts;
    CKP_AEXLISTA_MENSAGEM(QString("Pedido de Venda sem nenhum produto: %1").arg(number));
}

void OrderRegisterCheck::checkItem() {
    const QString kind = items.text("TIPODOCPEM"), code = items.text("CODMATPEM");
    if (isOrphanItem()) {
        if (!removeOrphan(items, isOrphanItem)) return;
        ++m_itemsDeleted;
        // Where its order was lost, this is what is left to type it again.
        CKP_AEXLISTA_MENSAGEM(
            QString("Produto/Serviço excluído - Pedido/Cotação: %1 - Tipo: %2 - Código: %3 - %4 x %5")
                .arg(QString::number(items.integer("NUMPEDPEM")), kind, code.trimmed(),
                     TRANSF(items.number("QTDITEPEM"), "@E 9,999,999.999").trimmed(),
                     TRANSF(items.number("CUSUNIPEM"), "@E 9,999,999.99").trimmed()));
    } else if (kind == "M" && !ESTOQMAT.seek({code}) && makeProductOfItem()) {
        ++m_productsMade;
        CKP_AEXLISTA_MENSAGEM("Produto incluído no Cadastro de Produtos: " + code);
    }
}

int OrderRegisterCheck::run() {
    const Printout printout{
        .title = "VALICAÇÃO DO CADASTRO DE PEDIDOS DE VENDAS E DO HISTÓRICO",
        .width = 100,
        .explanation = {
            "   Os Pedidos de Vendas e o seu Histórico serão comparados com os Cadastros",
            "de Clientes, Colaboradores e Produtos, quanto ao número do pedido e aos",
            "códigos do cliente e do vendedor. Vendedores e produtos que faltarem serão incluídos.",
            "   Os arquivos de Produtos/Serviços e de Parcelas também serão examinados:",
            "o que não pertencer a nenhum pedido ou cotação será excluído e listado."}};
    CheckReport::run(printout, [this] {
        Table &orders = DMFATURA.TBFATURPED, &history = DMFATURA.TBFATURHPE;
        const int ordersRead = forEach(orders, "Validando o", [&] {
            checkOrder(orders);
            checkHasProducts(orders);
        });
        const int historyRead = forEach(history, "Validando o", [&] { checkOrder(history); });
        const int itemsRead = forEach(items, "Validando o", [this] { checkItem(); });
        InstalmentWalk instalments(*this);
        instalments.run();

        beginTotals();
        total(3, "Total de Pedidos Pesquisados...........: ", ordersRead);
        total(1, "   - Pedidos sem Produtos..............: ", m_withoutProducts);
        total(1, "Total de Pedidos Históricos Pesquisados: ", historyRead);
        total(1, "Total de Produtos/Serviços Pesquisados.: ", itemsRead);
        total(1, "   - Produtos/Serviços excluídos.......: ", m_itemsDeleted);
        total(1, "Total de Parcelas Pesquisadas..........: ", instalments.read);
        total(1, "   - Parcelas excluídas................: ", instalments.KPAREXCLUIDAS);
        total(1, "Data da emissão corrigida..............: ", m_datesCorrected, " [estava zerada]");
        total(1, "Clientes Não localizados...............: ", KCLINAOLOCALIZADOS);
        total(1, "Vendedores incluídos (*)...............: ", KVENINCLUIDOS);
        total(1, "Produtos incluídos (*).................: ", m_productsMade);
        return true;
    });
    return KVENINCLUIDOS + m_productsMade;
}

QString billingBaseOfCfop(const QString& cfop) {
    return !cfop.isEmpty() && LIVROFIS.seek({cfop}) ? LIVROFIS.table.text("MATBASFFIS") : QString();
}

// Goods that are sold, or services, beside a gift.
bool chargesBesideMainCfop(const Table& order) {
    bool charges = order.number("VALSERPED") != 0;
    forEachItem(order.integer("NUMEROPED"), "M", [&charges](const Table& item) {
        charges = charges || billingBaseOfCfop(item.text("CODFISPEM")) == "+";
    });
    return charges;
}

// As orders keep it: "+" or "N", whatever is subtracted. Empty when the order has no known CFOP, or that says nothing
// about it.
QString billingBaseOf(const Table& order) {
    if (order.text("INFPAGPED") == "90") return "N";  // without payment, whatever was sold
    const QString base = billingBaseOfCfop(order.text("CODFISPED1"));
    if (base != "N" && base != "+" && base != "-") return {};
    return base == "+" || chargesBesideMainCfop(order) ? "+" : "N";
}

}  // namespace

int VALIDA_CADASTRO_PEDIDOS() {
    REGISTRA("VALIDA_CADASTRO_PEDIDOS");
    const OpenTables tables(FATURPED_ARQUIVOS() + Tables{&CONTACLI.table, &ESTOQMAT.table, &FATURVEN.table,
                                                         &DMFATURA.TBFATURCTV, &DMFATURA.TBFATURHCT,
                                                         &DMFATURA.TBFATURPAR});
    return tables ? OrderRegisterCheck().run() : 0;
}

void AJUSTA_BASEdeFATURAMENTO() {
    REGISTRA("AJUSTA_BASEdeFATURAMENTO");
    const Tables allOrders{&DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE};
    const OpenTables tables(LIVROFIS.table, Tables{&items} + allOrders);
    CheckReport report;
    if (!tables) return;
    const Printout printout{
        .title = "VERIFICAÇÃO DA BASE DE FATURAMENTO DOS PEDIDOS DE VENDAS",
        .width = 100,
        .explanation = {"   A Base de Faturamento dos Pedidos de Vendas e do Histórico será comparada",
                        "com a da Tabela de Codificação Fiscal. As divergências poderão ser somente",
                        "listadas ou, após confirmação, corrigidas."}};
    report.run(printout, [&] {
        if (!DEPENDEdeCONFIRMACAOdoUSUARIO(
                "   Em sendo encontrada divergência entre o Cadastro de Pedidos de Vendas e a Tabela\r\n"
                "de Codificação Fiscal, os pedidos deverão ser atualizados ?",
                "Confirma atualização dos Pedidos ?"))
            return false;
        const bool corrects = vtISAUTORIZADOpeloUSUARIO;
        int read = 0, divergent = 0, corrected = 0;
        for (Table* order : allOrders) {
            read += report.forEach(*order, "Verificando o", [&] {
                const QString base = billingBaseOf(*order);
                if (base.isEmpty() || (base == "+") == (order->text("MATBASFATP") == "+")) return;
                ++divergent;
                report.CKP_AEXLISTA_MENSAGEM(QString("Pedido: %1 - CFOP: %2 - DIVERGENTE")
                                                 .arg(order->integer("NUMEROPED"))
                                                 .arg(order->text("CODFISPED1")));
                corrected += corrects && writeColumn(*order, "MATBASFATP", base);
            });
        }
        report.beginTotals();
        report.amongTotals(1, "Confirmado a alteração do Pedido ?.....: " + answerWithCode(corrects));
        report.total(3, "Total de Pedidos pesquisados...........: ", read);
        report.total(1, "Total de Pedidos divergentes...........: ", divergent);
        report.total(1, "Total de Pedidos Atualizados...........: ", corrected);
        return true;
    });
}
