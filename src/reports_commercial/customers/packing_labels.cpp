#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/reports/report.h"
#include "framework/text/conversions.h"
#include "parties/addresses/extra_addresses.h"
#include "parties/customers.h"
#include "reports_commercial/customers/customer_reports.h"

namespace {

constexpr int kLowerHalf = 33;        // of the sheet, in lines
constexpr int kLastUnasked = 999999;  // higher orders are labelled only when the range names them

// In the order of the choice on the form.
struct LabelKind {
    const char* title;
    int boxHeight;
};
constexpr LabelKind kKinds[] = {{" ETIQUETA DE EMBALAGEM", 17}, {" COMUNICADO", 14}, {"", 10}};

constexpr int kRoom = 67;                   // for a line in the frame
constexpr int kRoomForStreet = kRoom - 10;  // behind its caption

struct PackingLabel {
    QString title;
    int boxHeight;
    QStringList address;
    QString order = {}, volume = {};  // empty unless it is for a package
};

QString orderLine(const Table& order) {
    const int note = order.integer("NUMNFPED");
    return "PEDIDO No.: " + TznOBRVCL::INTtoSTR_ESPACOS(order.integer("NUMEROPED"), 7) + QString(7, ' ') +
           "NOTA FISCAL No.:  " + (note == 0 ? "__________" : TznADM::noteNumber(note));
}

// For dot-matrix printers: the frame is made of asterisks.
void printAsText(TznPRINT& print, const PackingLabel& label) {
    constexpr int kInside = 77;
    const QString border(kInside + 2, '*');
    const auto row = [&](int margin = 0, const QString& text = {}) {
        print.CHARsemCABEC(1, print.COLESQ, "*" + SIS_LEFTF(QString(margin, ' ') + text, kInside) + "*");
    };
    print.CHARsemCABEC(5, print.COLESQ, border);
    row();
    if (!label.title.isEmpty()) {
        row(28, label.title);
        row(28, QString(label.title.size() + 1, '='));
        row();
        row();
    }
    for (const QString& line : label.address) {
        row(10, line);
        row();
    }
    if (!label.order.isEmpty()) {
        row(10, label.order);
        row();
        row(25, label.volume);
    }
    print.CHARsemCABEC(1, print.COLESQ, border);
}

void printInBox(TznPRINT& print, const PackingLabel& label) {
    print.CAIXABOX(5, print.COLESQ, print.TAMANHOQTECOLUNAS(), label.boxHeight);
    if (!label.title.isEmpty()) {
        print.CHARsemCABEC(2, 28, label.title).CHARsemCABEC(1, 28, QString(label.title.size() + 1, '-'));
        print.INCLINHAsemCABEC(1);
    }
    for (const QString& line : label.address) print.CHARsemCABEC(2, 10, line);
    if (!label.order.isEmpty())
        print.CHARsemCABEC(2, 10, label.order).CHARsemCABEC(2, print.COLESQ + 25, label.volume);
}

struct TFRMRELETIQUETAEMBALAGEM : Report {
    TFRMRELETIQUETAEMBALAGEM()
        : Report({.routine = "REL_ETIQUETAEMBALAGEM",
                  .title = "ETIQUETA DE EMBALAGEM",
                  .caption = "Parâmetros para Emissão da Etiqueta de Embalagem",
                  .explanation = {"   Esta função irá emitir a etiqueta a ser colada na embalagem dos",
                                  "produtos de um pedido: tantas etiquetas quantos forem os volumes",
                                  "informados nos dados dos volumes transportados do pedido.",
                                  "   Pode ser emitida antes ou depois da nota fiscal. É sempre solicitada",
                                  "pelo número do pedido, ou por um intervalo de números.",
                                  "   São emitidas duas etiquetas por folha. No modo gráfico deve ser",
                                  "usada a folha de etiquetas Pimaco A4368."},
                  .waitMessage = "Aguarde. Imprimindo a Etiqueta de Embalagem...",
                  .tables = {&CONTACLI.table, &CONTAEND.table, &DMFATURA.TBFATURPED},
                  .header = opccabecSEM_CABECALHO,
                  .repeats = true}) {
        BTNOK.setToolTip(" Efetua a seleção dos pedidos informados ");
        BTNCANCELA.setToolTip(" Apresenta o relatório solicitado e abandona a opção ");
    }

    NumberRange& orders =
        numbers({"NUMEROPED", "No. do Pedido",
                 "NÚMERO DO PEDIDO DE VENDA INICIAL MAIOR QUE NÚMERO DO PEDIDO DE VENDA FINAL."});
    RadioGroup& RADQUALEND =
        choice("RADQUALEND", "Endereço", {"de Cobrança", "de Entrega", "Outro endereço", "Principal"});
    RadioGroup& RADTITULOETIQUETA =
        choice("RADTITULOETIQUETA", "Título da etiqueta", {"de Embalagem", "Comunicado", "Sem título"});
    RadioGroup& RADMODOIMPRESSAO = remembered(choice("RADMODOIMPRESSAO", "Modo de impressão utilizado",
                                                     {"Texto ( matricial )", "Gráfico ( jato tinta/laser )"}),
                                              "EMIETIQUETAS", "MODOIMPRES");

    int labels = 0;  // of all selections: the next one fills the sheet that the last has begun

    // Of the current customer.
    QStringList addressLines() const {
        TmanCONTAEND addresses(CONTACLI.table);
        addresses.LEITURAdosENDERECOS();
        const TKTBENDERECO& address = addresses.ENDERECO_ESCOLHIDO(endCOBRANCA + RADQUALEND.index());
        return {
            ("DESTINATÁRIO: " + CONTACLI.table.text("RAZSOCCLI")).left(kRoom),
            "ENDEREÇO: " + address.END_ENDCOMPLETOxx(kRoomForStreet), "BAIRRO: " + address.END_BAIRRO,
            "MUNICÍPIO: " + address.END_CIDADE + "  UF: " + address.END_ESTADO + "  CEP: " + address.END_CEP};
    }

    void printLabels(const Table& order) {
        if (!CONTACLI.seek({order.text("CODCLIPED")})) return;
        const auto& [title, boxHeight] = kKinds[RADTITULOETIQUETA.index()];
        PackingLabel label{title, boxHeight, addressLines()};
        if (RADTITULOETIQUETA.index() == 0) label.order = orderLine(order);
        const int volumes = std::max(order.integer("PACQTDEPED"), 1);
        for (int volume = 1; volume <= volumes; ++volume) {
            label.volume =
                QString("VOLUME: %1 / %2").arg(volume, 3, 10, QChar('0')).arg(volumes, 3, 10, QChar('0'));
            if (labels++ % 2 == 0)
                oPRINT.FAZ_CABECALHO_TEXTO();
            else
                oPRINT.LINATU = kLowerHalf;
            (RADMODOIMPRESSAO.index() == 0 ? printAsText : printInBox)(oPRINT, label);
        }
    }

    void list() override {
        Table& table = DMFATURA.TBFATURPED;
        const int last = orders.isOpen() ? kLastUnasked : orders.to;
        SortedRecords selected;
        for (table.seekNearest({orders.from}); !table.atEnd() && table.integer("NUMEROPED") <= last;
             table.next())
            selected.add(table, {});
        (void)forEach(selected, [this](const Table& order) { printLabels(order); });
    }
};

}  // namespace

void REL_ETIQUETAEMBALAGEM() {
    TFRMRELETIQUETAEMBALAGEM().run();
}
