// The page that the technician takes to the customer, and brings back signed.
#include "framework/codes/registration_numbers.h"
#include "framework/reports/report.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"
#include "order_forms/work_orders/work_order_windows.h"
#include "orders/record/order_store.h"
#include "orders/record/orders_of_note.h"
#include "orders/texts/text_lines.h"
#include "orders/work_orders/work_order.h"
#include "parties/customers.h"

namespace {

Table& orders = DMFATURA.TBFATURors;
const QString kTitle = "EMISSÃO DA ORDEM DE SERVIÇO";
constexpr int kWidth = 130, kFirstLineOfFooter = 51;
constexpr CellStyle kBold = CellStyle::Bold;

// As the invoice that sold it has described it, else as the products do.
QString IDENTIFICA_EQUIPAMENTO(const TmanFATURORS& order) {
    const auto unit = cursorByKey(DMFATURA.TBFATUREQU);
    if (!unit->seek(order.NUMSERSER)) return "-----";
    const auto isHis = [&](const Cursor& sale) { return sale.text("CODCLIPED") == order.CODCLIORS; };
    const int invoice = unit->integer("NUMNFVEQU");
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const OpenTables opened(tableOfOrders(table));
        if (invoice == 0 || !opened) continue;
        for (const int sale : ordersOfNote(table, invoice, isHis)) {
            const DocumentText line{sale, opeDESCRICAOdoPRODUTO, unit->text("CODMATEQU")};
            if (const QString text = FATUROPE_LEITEM(line, 1).value(0); !text.isEmpty()) return text;
        }
    }
    const QString product = productOfEquipment(order.NUMSERSER);
    return product.isEmpty() ? "-----" : product;
}

class TorsEMISSAO {
  public:
    TorsEMISSAO(TznPRINT& print, const TmanFATURORS& order) : oPRINT(print), m_order(order) {}

    void ORS_IMPRIME_OS() {
        REGISTRA("ORS_IMPRIME_OS");
        for (int copy = 0; copy < qMax(1, m_order.NUMVIASOS); ++copy) EMITE_ORDEMdeSERVICO();
    }

  private:
    void EMITE_ORDEMdeSERVICO() {
        IMPRIME_CABECALHO();
        printCall();
        printSection("Defeito Informado", m_order.TBHISDEFINFO, kFirstLineOfFooter - 22);
        printSection("Defeito Constatado", m_order.TBHISDEFCONS, kFirstLineOfFooter - 11);
        printSection("Serviço Efetuado", m_order.TBHISSEREFET, kFirstLineOfFooter);
        IMPRIME_RODAPE();
    }

    // A box of the whole width below the last one, parted at these columns. The current line is its top.
    void box(int height, const QList<int>& partitions = {}) {
        oPRINT.LINATU = oPRINT.KULTIMA_LINHAdoBOX;
        int left = oPRINT.COLESQ;
        for (const int right : partitions + QList{kWidth})
            oPRINT.CAIXABOX(0, std::exchange(left, right), right, height);
    }
    TznPRINT& line(int column, const QString& text, CellStyles styles = {}) {
        return oPRINT.CHARsemCABEC(1, column, text, styles);
    }

    void IMPRIME_CABECALHO() {
        oPRINT.KSUBTITULOdoEMITENTE =
            QString("No. de Chamado: %1/%2").arg(m_order.NUMORDSER).arg(m_order.DATASOLORS.year());
        oPRINT.FAZ_CABECALHO_GRAFICO(false);
        const bool isKnown = CONTACLI.seek({m_order.CODCLIORS});
        const QString cnpj = TzncnpjieTRATA::CGC_EDITA(isKnown ? CONTACLI.table.text("CGCCLI") : QString());
        const QString name = isKnown ? IDENTIFICA_NOMEdeFANTASIAdoCLIENTE() : "-----";
        box(5, {80});
        line(3, ("    Cliente: " + m_order.CODCLIORS + " / " + name).left(76)).CHARSAY(82, " CNPJ: " + cnpj);
        line(3, "Solicitante: " + m_order.NOMESOLORS).CHARSAY(82, " Fone: " + m_order.TELESOLORS);
        line(3, "   Endereço: " + m_order.ENDERESER).CHARSAY(82, "Depto: " + m_order.DEPSOLSER);
        line(3, "  Município: " + m_order.CIDADESER)
            .CHARSAY(82, "   UF: " + m_order.ESTADOSER)
            .COLUNA(3, "CEP: " + m_order.CEPSER);
        box(2, {80});
        line(3, "Equipamento: " + IDENTIFICA_EQUIPAMENTO(m_order))
            .CHARSAY(82, "No. Série: " + m_order.NUMSERSER);
    }

    void printCall() {
        const QList<int> cells{20, 34, 51, 69, 77, 85};
        box(2, cells);
        line(3, "No. CH. Cliente: ");
        const std::pair<int, const char*> titles[] = {{23, "Chamado"},     {37, "Garantia até: "},
                                                      {54, "Atendimento"}, {71, "Data"},
                                                      {79, "Hora"},        {98, "Status"}};
        for (const auto& [column, title] : titles) oPRINT.CHARSAY(column, title, kBold);

        box(4, cells);
        line(21, "Data: " + m_order.DATASOLORS.toString("dd/MM"))
            .CHARSAY(56, "Inicio", kBold)
            .CHARSAY(73, "/")
            .CHARSAY(81, ":");
        const int bottom = oPRINT.KULTIMA_LINHAdoBOX;
        for (const int tick : {98, 114}) oPRINT.CAIXABOX(0, tick, tick + 3, 2);
        oPRINT.KULTIMA_LINHAdoBOX = bottom;
        line(3, m_order.CHACLISER == 0 ? QString() : QString::number(m_order.CHACLISER))
            .CHARSAY(37, m_order.TIPORDSER == "A" ? "Avulso" : TznOBRVCL::DTOC(m_order.GARATESER))
            .CHARSAY(89, "Pendente", kBold)
            .CHARSAY(104, "Concluído", kBold);
        oPRINT.TRACOHORIZONTAL(0, 51, {}, 85);
        line(21, "Hora: " + m_order.HORASOLORS)
            .CHARSAY(56, "Término", kBold)
            .CHARSAY(73, "/")
            .CHARSAY(81, ":");
    }

    int linesLeft() const { return oPRINT.TAMANHOQTELINHAS - oPRINT.KULTIMA_LINHAdoBOX; }

    void printTitle(const QString& title) {
        box(2);
        oPRINT.TEXTO_CENTRALIZADO_SEM_SUBLINHADO(1, title, kBold);
    }

    // What the text leaves of the room down to the line `end` is ruled for handwriting. A long one pushes the next
    // sections down, and goes on on the next page.
    void printSection(const QString& title, const QString& text, int end) {
        constexpr int linesOfTitle = 2, borders = 2;
        if (linesLeft() < linesOfTitle + borders) IMPRIME_CABECALHO();
        printTitle(title);
        QStringList rows = STRINGtoARRAY_COM_TAMANHOeDELIMITADOR(text, " ", 120);
        while (!rows.isEmpty()) {
            if (linesLeft() < borders) {
                IMPRIME_CABECALHO();
                printTitle(title);
            }
            const QStringList here = rows.mid(0, linesLeft() - 1);
            box(int(here.size()) + 1);
            for (const QString& row : here) line(3, row);
            rows.remove(0, here.size());
        }
        while (const int room = qMax(0, end - oPRINT.KULTIMA_LINHAdoBOX)) box(room == 3 ? 3 : qMin(room, 2));
    }

    void IMPRIME_RODAPE() {
        if (oPRINT.KULTIMA_LINHAdoBOX > kFirstLineOfFooter) IMPRIME_CABECALHO();
        const int top = oPRINT.KULTIMA_LINHAdoBOX;
        box(8, {80});
        for (const char* words :
             {"Declaramos que os serviços constantes no presente",
              "relatório de atendimento técnico foram efetivamente", "realizados e aceitos nesta data.",
              "Quando aplicável, nos comprometemos a efetuar os ",
              "pagamentos que nos forem apresentados mediante", "comprovação."})
            line(3, words, kBold);
        oPRINT.LINATU = top;
        line(99, "Valores (R$)", kBold);
        oPRINT.CAIXABOX(1, 80, kWidth, 4);
        oPRINT.CAIXABOX(0, 97, 114, 4);
        line(82, "Peças", kBold).CHARSAY(99, "Mão de Obra", kBold).CHARSAY(116, "Outros", kBold);
        oPRINT.CAIXABOX(3, 80, 97, 2);
        line(82, "TOTAL", kBold);

        box(2, {50});
        line(21, "Técnico", kBold).CHARSAY(82, "Aceite do Cliente", kBold);
        box(5, {50});
        oPRINT.CHARsemCABEC(2, 52, "Nome: ")
            .CHARsemCABEC(2, 52, "Assinatura: ")
            .CHARSAY(107, "Data:   /   /");
    }

    TznPRINT& oPRINT;
    const TmanFATURORS& m_order;
};

struct TFRMRELORDEMSERVICO : Report {
    TFRMRELORDEMSERVICO()
        : Report({.routine = "REL_ORDEMSERVICO",
                  .title = kTitle,
                  .caption = "Parâmetros para listagem das OS's",
                  .width = kWidth,
                  .explanation = {"   Esta função irá emitir as Ordens de Serviços, de acordo com as",
                                  "solicitações dos clientes. Posteriormente após o serviço ser executado",
                                  "a mesma deverá ser cadastrada no sistema no módulo de pedidos.",
                                  "   Para a emissão poderá haver seleção pelo número de cadastramento",
                                  "da Ordem de serviço."},
                  .waitMessage = "Aguarde. Imprimindo as Ordens de Serviços solicitadas...",
                  .tables = tablesOfWorkOrders(),
                  .header = opccabecSEM_CABECALHO}) {}

    NumberRange& range = numbers(
        {"NUMORDSER", "Ordem de Serviço", "ORDEM DE SERVIÇO INICIAL MAIOR QUE ORDEM DE SERVIÇO FINAL."}, 6);

    // Without a first number, those that were never printed.
    QList<quint32> selected() const {
        const auto order = cursorByKey(orders);
        if (range.from == 0) order->setTag("FATURSER3");
        QList<quint32> records;
        for (order->seekNearest({range.from}); !order->atEnd() && range.contains(order->integer("NUMORDSER"));
             order->next())
            records << order->recordNumber();
        return records;
    }

    void list() override {
        forEachOf(orders, selected(), [&] {
            TorsEMISSAO(oPRINT, FATURORS_PREPVAR(fmALTERACAO)).ORS_IMPRIME_OS();
            issue(orders.integer("NUMORDSER"));
        });
        if (!oPRINT.KISjaABRIUoRELATORIO()) APRESENTA_KMENS("NÃO EXISTEM O.Ss. DISPONÍVEIS PARA EMISSÃO");
    }

    void markAsIssued(int number) override { markAsPrinted(number); }
};

}  // namespace

void printWorkOrder(const TmanFATURORS& order) {
    TznPRINT print;
    const Printout printout{
        .title = kTitle,
        .width = kWidth,
        .explanation = {QString("   Esta função irá emitir a Ordem de Serviço No. %1.").arg(order.NUMORDSER)},
        .header = opccabecSEM_CABECALHO};
    print.run(printout, [&] {
        TorsEMISSAO(print, order).ORS_IMPRIME_OS();
        print.issue([&] { markAsPrinted(order.NUMORDSER); });
        return true;
    });
}

void REL_ORDEMSERVICO() {
    TFRMRELORDEMSERVICO().run();
}
