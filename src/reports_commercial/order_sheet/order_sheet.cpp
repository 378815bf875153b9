#include "reports_commercial/order_sheet/order_sheet.h"

#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/tables/table_groups.h"
#include "orders/record/order_store.h"
#include "orders/usual_ranges.h"
#include "parties/places/municipalities.h"
#include "reports_commercial/order_sheet/sheet_blocks.h"

SheetBlocks::SheetBlocks(TznPRINT& report) : print(report), record(DMFATURA.TBFATURPED) {
    FATURPED_PREPVAR(order, fmALTERACAO);
}

void SheetBlocks::printAll() {
    const QString &cfop = order.campCODFISPED1, &content = order.campCONTEUDPED;
    LISTAGEMdaIDENTIFICACAOdoDOCUMENTO();
    if (znGERAL.IS_I_CONTAS) LISTAGEMdosDADOSdoCONTASaRECEBER();
    LISTAGEMdoCLIENTE();
    LISTAGEMdosIMPOSTOSdoDOCUMENTO();
    if (IDENTIFICAseCFOPdeIMPORTACAO(cfop) || IDENTIFICAseCFOPdeEXPORTACAO(cfop))
        LISTAGEMdosDADOSdoEXTERIOR();
    if (content == "M" || content == "A") {
        LISTAGEMdoCALCULOdoIMPOSTO();
        LISTAGEMdosDADOSdosVOLUMES();
        LISTAGEMdosPRODUTOSdoDOCUMENTO();
    }
    if (content == "S" || content == "A") LISTAGEMdosSERVICOS();
    LISTAGEMdasPARCELAS();
}

void SheetBlocks::title(const QString& text) {
    print.MANTEM_JUNTAS(8);
    print.TEXTO_CENTRALIZADO_SEM_SUBLINHADO(2, text);
}

TznPRINT& SheetBlocks::headings(const QStringList& lines) {
    print.MANTEM_JUNTAS(lines.size() + 2);
    print.EMITE_TB_SEM_AJUSTE(2, print.COLESQ, lines);
    return print.LINHA(1);
}

// The first of a line stands at the margin.
void SheetBlocks::printAmounts(int gap, std::initializer_list<double> amounts, const char* picture) {
    for (const double amount : amounts) print.COLUNA(print.COLATU == print.COLESQ ? 0 : gap, amount, picture);
}

namespace {

Table& orders = DMFATURA.TBFATURPED;

struct TFRMRELPLANILHADOPEDIDO : Report {
    TFRMRELPLANILHADOPEDIDO()
        : Report({.routine = "REL_PLANILHADOPEDIDO",
                  .title = "PLANILHA DO PEDIDO DE VENDA PARA CONFERÊNCIA - Versão: " +
                           znGERAL.KVERSAOemUSOdoEXECUTAVEL_7,
                  .caption = "Emissão da Planilha do Pedido de Venda para conferência",
                  .width = 136,
                  .explanation = {"   Esta função irá emitir a Planilha de um Pedido de Venda, já emitido",
                                  "ou não, detalhando para conferência todas as suas informações, tanto",
                                  "as que foram digitadas pelo usuário quanto as que resultaram dos",
                                  "cálculos efetuados pelo sistema."},
                  .waitMessage = "Aguarde. Emitindo a planilha solicitada...",
                  .tables = FATURPED_ARQUIVOS() + Tables{&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS,
                                                         &CONTACLI.table, &CONTAEND.table, &CONTAMUN.table,
                                                         &DMFATURA.TBFATURPAR, &LIVROFIS.table},
                  .ending = krREGISTRO_DISPONIVEL}) {
        auto& firstOrder = static_cast<TZNGETINTEGER&>(orderNumbers.first);
        onKey(firstOrder, Qt::Key_F6,
              [&firstOrder] { firstOrder.SetASINTEGER(DMARQUIVOS.TBARQINS.integer("NUMPEDINS")); });
    }

    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    NumberRange& orderNumbers = numbers(rangeOfOrders("NUMEROPED"));
    NumberRange& notes = numbers({"NUMNFPED", "No. da NFeM - RPS",
                                  "NÚMERO DA NFeM - RPS INICIAL MAIOR QUE NÚMERO FINAL.", "No. da NF/RPS"},
                                 9);
    RadioGroup& RADSITUAPED =
        choice("RADSITUAPED", "Situação do pedido", {"Já emitido", "Não emitido", "Considera Todos"}, 2);
    CONTROL(QLabel, LBLF6, "F6: Seleciona o último Número de Pedido de Vendas utilizado");

    void layOutRest(Panel panel) override { panel.add(LBLF6); }

    bool isSelected() const {
        const int situation = orders.text("SITUAPED") == "N" ? 1 : 0;
        return customers.contains(orders.text("CODCLIPED")) && notes.contains(orders.integer("NUMNFPED")) &&
               orderNumbers.contains(orders.integer("NUMEROPED")) &&
               (RADSITUAPED.index() == 2 || RADSITUAPED.index() == situation) &&
               CONTACLI.seek({orders.text("CODCLIPED")});
    }

    void list() override {
        oPRINT.TITESQ_HORA();
        showSelection(
            orderNumbers, notes, customers,
            "Empresa: " + znGERAL.KDIR_EMPRESAATUAL.section('\\', -1, -1, QString::SectionSkipEmpty));
        const Position position(orders);
        orders.setTag("FATURPED2");
        forEach(
            orders,
            {within("NUMEROPED", orderNumbers), within("NUMNFPED", notes), within("CODCLIPED", customers)},
            [this] {
                if (isSelected()) SheetBlocks(oPRINT).printAll();
            });
    }
};

}  // namespace

void REL_PLANILHADOPEDIDO() {
    TFRMRELPLANILHADOPEDIDO().run();
}
