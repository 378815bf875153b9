// The ISS that was withheld on service notes against the rules for withholding it.
#include "billing_tables/services/municipal_services.h"
#include "framework/codes/suite_codes.h"
#include "framework/reports/report_totals.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "framework/ui/dialogs/value_dialog.h"
#include "orders/calculation/order_rates.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "parties/customers.h"
#include "upgrades/check_ups/check_report.h"
#include "upgrades/check_ups/checks.h"

namespace {

Table& orders = DMFATURA.TBFATURPED;
Table& items = DMFATURA.TBFATURPEM;
Table& company = DMARQUIVOS.TBEMPREINS;
constexpr const char* money = "@E 999,999,999.99";

bool undoWithholding() {
    return allOrNothing([] {
        if (!LOCK_REG(orders)) return false;
        if (orders.number("VALISSCPED") == 0) orders.set("VALISSCPED", orders.number("VALISSRPED"));
        orders.set("VALBASISSP", 0);
        orders.set("VALISSRPED", 0);
        orders.post();
        const int order = orders.integer("NUMEROPED");
        for (bool found = items.seek(order, "S");
             found && items.integer("NUMPEDPEM") == order && items.text("TIPODOCPEM") == "S";
             found = items.next())
            if (!GRAVAFLAG(flg11PPEMCODBASISS, "N")) return false;
        return true;
    });
}

class IssCheck : CheckReport {
  public:
    void run();

  private:
    bool ask();
    int* reasonToSetAside();
    void checkOrder();
    void listOrder();
    void printTotals(int read);

    TgetGERAL m_period;
    bool m_corrects = false;
    int m_notIssued = 0, m_ofProducts = 0, m_outside = 0, m_cancelled = 0, m_nothingWithheld = 0,
        m_withoutCustomer = 0, m_flaggedWithout = 0, m_corrected = 0;
    Totals m_right, m_divergent;
};

bool IssCheck::ask() {
    m_period.KCABECdaJANELA = "Data da Emissão da Nota Fiscal";
    m_period.KCABEClimiteINI = "Data inicial";
    m_period.KCABEClimiteFIN = "Data final";
    m_period.KCAMPOanteriorINI = "01/12/2014";
    m_period.KCAMPOanteriorFIN = "31/12/2014";
    if (!m_period.GET_GERAL(getTIPO_DATA) ||
        !DEPENDEdeCONFIRMACAOdoUSUARIO("   Em sendo encontrada alguma divergêcia quanto a retenção\r\n"
                                       "o Cadastro de Pedidos deverá ser corrigido ?",
                                       "Confirma alteração do Pedido ?"))
        return false;
    m_corrects = vtISAUTORIZADOpeloUSUARIO;
    return true;
}

// Its counter; null for an order to be examined, and the customers are then on its own.
int* IssCheck::reasonToSetAside() {
    const QDate issued = orders.date("DATCONTPED");
    if (orders.text("SITUAPED") == "N" || orders.text("EMITENFPED") != "S") return &m_notIssued;
    if (orders.text("CONTEUDPED") != "S") return &m_ofProducts;
    if (issued < m_period.vtLIMINIDAT || issued > m_period.vtLIMFINDAT) return &m_outside;
    if (isCancelledOrder(orders)) return &m_cancelled;
    if (orders.number("VALISSRPED") == 0) return &m_nothingWithheld;
    if (orders.isEmpty("CODCLIPED") || !CONTACLI.DBSEEK(orders.text("CODCLIPED"))) return &m_withoutCustomer;
    return nullptr;
}

void IssCheck::checkOrder() {
    if (int* counter = reasonToSetAside()) return void(++*counter);
    const double withheld = orders.number("VALISSRPED");
    // Customers abroad withhold nothing: one who has was at home by then.
    const bool hasMovedAbroad = CONTACLI.table.text("ESTADOCLI") == "EX";
    // Where the work was done, companies from elsewhere may have it kept back though their own city taxes it.
    const QString place = orders.text("MUNPREPED"),
                  taxing = municipalityTaxing(orders.text("CODSERPED"), place);
    if (hasMovedAbroad || APURA_FLAGdaRETENCAOdoISS(taxing) || APURA_FLAGdaRETENCAOdoISS(place)) {
        m_right.add({withheld});
    } else if (ABREFLAG(flg12RETISSPED) == "N") {
        ++m_flaggedWithout;
        if (m_corrects && undoWithholding()) {
            CKP_AEXLISTA_MENSAGEM(QString("Pedido: %1 - Flag indicava sem retenção. Retenção desfeita: %2")
                                      .arg(orders.integer("NUMEROPED"))
                                      .arg(TRANSF(withheld, money).trimmed()));
        }
    } else {
        m_divergent.add({withheld});
        listOrder();
        m_corrected += m_corrects && undoWithholding();
    }
}

void IssCheck::listOrder() {
    const Table& customer = CONTACLI.table;
    oPRINT.LINHA(1)
        .COLUNA(0, orders.number("NUMEROPED"), "9999999")
        .COLUNA(2, numberInColumn(orders.number("NUMNFPED"), "999999"))
        .COLUNA(2, orders.date("DATCONTPED"))
        .COLUNA(2, orders.number("VALCONTPED"), money)
        .COLUNA(1, orders.number("VALBASISSP"), money)
        .COLUNA(1, orders.number("ALIQISSPED"), "@E 99.99")
        .COLUNA(1, orders.number("VALISSRPED"), money)
        .COLUNA(1, orders.text("MUNPREPED"), 5)
        .COLUNA(2, customer.text("CODIGOCLI"), 10)
        .COLUNA(1, customer.text("CGCCLI"), 14)
        .COLUNA(2, TRSIMNAO(ABREFLAG(flg19PCLIISERECISS), sdaSEM_CODIGO, trsnASSUME_NAO))
        .COLUNA(4, "Não");
}

void IssCheck::printTotals(int read) {
    const int selected = m_right.count + m_divergent.count;
    beginTotals(ideempIDENTIFICA_EMPRESA_PARCIAL);
    amongTotals(2,
                "Empresa é Isenta da retencao ISS ?..: " + answerWithCode(company.text("EMPISEISS") == "S"));
    amongTotals(1, "Confirmado a alteração do Pedido ?..: " + answerWithCode(m_corrects));
    total(2, "Total de Pedidos Pesquisados........: ", read);
    total(2, "Total de Pedidos Desprezados........: ", read - selected);
    total(1, "   - Cliente Inexistente............: ", m_withoutCustomer);
    total(1, "   - Não emitidas/Nf Contrato.......: ", m_notIssued);
    total(1, "   - Pedidos Fora do Período........: ", m_outside);
    total(1, "   - Notas de Produtos..............: ", m_ofProducts, " [Verifica somente de Serviço]");
    total(1, "   - Notas Sem Retenção do ISS (1)..: ", m_nothingWithheld, " [Valor retenção zerado]");
    total(1, "   - Notas Sem Retenção do ISS (2)..: ", m_flaggedWithout, " [Flag indicava sem retenção]");
    total(1, "   - Pedidos Cancelados.............: ", m_cancelled);
    total(2, "Total de Pedidos Selecionados.......: ", selected);
    total(1, "   - Pedidos SEM divergencias.......: ", m_right.count);
    amongTotals(1, "   - Total da Retenção..............: " + TRANSF(m_right[0], money));
    total(1, "   - Pedidos COM divergencias.......: ", m_divergent.count, " [Listados no relatório]");
    amongTotals(1, "   - Total da Retenção..............: " + TRANSF(m_divergent[0], money));
    total(2, "Total de Pedidos Corrigidos.........: ", m_corrected);
    oPRINT.LINHA(2).COLUNA(0, "As regras para a Retenção do ISS são as seguitens:");
    for (const char* rule :
         {"   1) Se a empresa é Isenta não retem;", "   2) Se o Cliente é Isento da retenção não retem;",
          "   3) Se o Municipio de Prestação do Servico é Isento da retenção não retem;"})
        oPRINT.LINHA(1).COLUNA(0, rule);
}

void IssCheck::run() {
    const Printout printout{
        .title = "VALIDAÇÃO DA RETENÇÃO DO ISS",
        .width = 127,
        .explanation = {"   A retenção do ISS registrada nos Pedidos de Vendas será comparada com as regras",
                        "de retenção, e serão listados os pedidos cuja situação for diferente delas.",
                        "   O período a ser informado refere-se à data da emissão da Nota Fiscal."}};
    CheckReport::run(printout, [this] {
        if (!ask()) return false;
        // clang-format off
    oPRINT.ADDCAB("No. do   No.      Data da                                                       Munic.                          Isento");
    oPRINT.ADDCAB("Pedido   Nota     Emissão     Total da Nota   Base cálculo Aliq.     ISS Retido Prest. Cliente    CNPJ/CPF        ISS  Deveria?");
    oPRINT.ADDCAB("------   ----     -------     -------------   ------------ -----     ---------- -----  -------    --------        ---  --------");
        // clang-format on
        oPRINT.TITESQ_MONTA_GERAL("Período selecionado", m_period.vtLIMINIDAT, m_period.vtLIMFINDAT);
        printTotals(forEach(orders, "Validando o", [this] { checkOrder(); }));
        return true;
    });
}

}  // namespace

void VALIDA_RETENCAOdoISS() {
    REGISTRA("VALIDA_RETENCAOdoISS");
    const OpenTables tables(company,
                            {&CONTACLI.table, &DMCONTAS.TBCONTAMUN, &LIVROSMU.table, &orders, &items});
    if (tables) IssCheck().run();
}
