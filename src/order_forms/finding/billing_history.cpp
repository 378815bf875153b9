#include "order_forms/finding/billing_history.h"

#include <algorithm>

#include "framework/state/ini.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "framework/ui/record_view.h"
#include "order_forms/finding/order_query.h"
#include "orders/record/order_store.h"
#include "parties/customers.h"

using TznOBRVCL::DTOC;

namespace {

constexpr const char *kSection = "ORCAMENTOVENDA", *kTakesHistory = "TRATAHISTORICO";
constexpr int kLargestShown = 4;

struct BilledNote {
    TcadARQUIVO table = cadFATURPED;
    int place = 0, order = 0, number = 0;
    QDate issued = {}, due = {};
    double value = 0;

    QString row() const {
        return QString("%1) %2  ").arg(place, 3).arg(number, 6) + DTOC(issued) + "  " + DTOC(due) +
               moneyInColumn(value) + (table == cadFATURHPE ? "(h)" : "(p)");
    }
};
using BilledNotes = QList<BilledNote>;

// The filter reads this customer's range alone.
void addBilledNotes(BilledNotes& notes, TcadARQUIVO table, const QString& customer) {
    const auto record = cursorByCustomer(table);
    record->setFilter("CODCLIPED = " + Table::quoted(customer) +
                      " AND EMITENFPED = 'S' AND SITUAPED = 'S' AND MATBASFATP = '+'");
    for (bool found = record->first(); found; found = record->next())
        notes += {.table = table,
                  .place = int(notes.size()) + 1,
                  .order = record->integer("NUMEROPED"),
                  .number = record->integer("NUMNFPED"),
                  .issued = record->date("DATCONTPED"),
                  .due = record->date("VECTOPED"),
                  .value = record->number("VALCONTPED")};
}

BilledNotes billedNotes(const QString& customer, bool takesHistory) {
    const CURSORESPERA waiting;
    BilledNotes notes;
    if (takesHistory) addBilledNotes(notes, cadFATURHPE, customer);
    addBilledNotes(notes, cadFATURPED, customer);
    return notes;
}

// One note for each of the largest values.
BilledNotes largestOf(BilledNotes notes) {
    std::ranges::stable_sort(notes, std::greater(), &BilledNote::value);
    notes.erase(std::ranges::unique(notes, {}, &BilledNote::value).begin(), notes.end());
    return notes.mid(0, kLargestShown);
}

BilledNote lastOf(const BilledNotes& notes) {
    return notes.isEmpty() ? BilledNote() : std::ranges::max(notes, {}, &BilledNote::issued);
}

QStringList figuresOf(const BilledNotes& notes) {
    if (notes.isEmpty()) return {};
    double total = 0;
    for (const BilledNote& note : notes) total += note.value;
    const auto [smallest, largest] = std::ranges::minmax(notes, {}, &BilledNote::value);
    return {"Primeiro: " + DTOC(std::ranges::min(notes, {}, &BilledNote::issued).issued),
            "Último: " + DTOC(lastOf(notes).issued),
            "",
            "Total período: " + moneyInColumn(total),
            "Menor pedido.: " + moneyInColumn(smallest.value),
            "Maior pedido.: " + moneyInColumn(largest.value),
            "Média período: " + moneyInColumn(CALCULA_MEDIA(total, int(notes.size())))};
}

QString countInWords(qsizetype count) {
    if (count == 0) return "Nenhum pedido faturado";
    return count == 1 ? "1 pedido faturado" : QString("%1 pedidos faturados").arg(count);
}

// By the number of the order: notes of other series share the note's.
void CONSULTAdoPEDIDOdeVENDA(const BilledNote& note) {
    REGISTRA("CONSULTAdoPEDIDOdeVENDA");
    Table& orders = tableOfOrders(note.table);
    const Position callersOrder(orders);
    orders.setFilter("");
    if (seekOrder(orders, note.order))
        FATURPED_CONSULTA(note.table);
    else
        APRESENTA_KMENS("O PEDIDO SELECIONADO JÁ NÃO ESTÁ DISPONÍVEL NO SISTEMA.");
}

class TFRMPFATHISTORICOdoFATURAMENTO : public RecordView {
  public:
    explicit TFRMPFATHISTORICOdoFATURAMENTO(bool takesHistory);
    CONTROL(QCheckBox, CHKTRATAHISTORICO, "Considera Histórico pedidos ?");

  private:
    ListBox& listOf(const BilledNotes& notes, const char* name, int lines);
    void addNotes(Panel page, const BilledNotes& notes);
    void addBalance(Panel page, const BilledNote& last);
    void addQuotes(Panel page);
    void addRemarks(Panel page);

    const QString KCODCLIPED = m_record.text("CODIGOCLI");
};

TFRMPFATHISTORICOdoFATURAMENTO::TFRMPFATHISTORICOdoFATURAMENTO(bool takesHistory)
    : RecordView(CONTACLI.table) {
    setWindowTitle("Histórico de Faturamento do Cliente");
    CHKTRATAHISTORICO.setChecked(takesHistory);
    CHKTRATAHISTORICO.setToolTip("Vale a partir da próxima vez que esta janela for aberta");
    const BilledNotes notes = billedNotes(KCODCLIPED, takesHistory);
    body().row("Identificação do cliente", shown("IDENTCLIENTE", CONTACLI.PESQNOME(KCODCLIPED), 45),
               "Cliente desde", value("DATAINC"));
    addNotes(body().tab("Geral"), notes);
    addBalance(body().tab("Saldo Atual"), lastOf(notes));
    addQuotes(body().tab("Cotações"));
    addRemarks(body().tab("Observações"));
}

ListBox& TFRMPFATHISTORICOdoFATURAMENTO::listOf(const BilledNotes& notes, const char* name, int lines) {
    ListBox& list = adopt(*new ListBox(55, lines), name);
    for (const BilledNote& note : notes) list.addItem(note.row());
    list.setCurrentRow(0);
    list.setToolTip("De um clique duplo para consultar o pedido selecionado");
    const auto open = [&list, notes] {
        if (list.currentRow() >= 0) CONSULTAdoPEDIDOdeVENDA(notes[list.currentRow()]);
    };
    connect(&list, &QListWidget::itemDoubleClicked, this, open);
    for (const int enter : {Qt::Key_Return, Qt::Key_Enter}) onKey(list, enter, open);
    return list;
}

void TFRMPFATHISTORICOdoFATURAMENTO::addNotes(Panel page, const BilledNotes& notes) {
    ListBox& all = listOf(notes, "LBXPEDIDOS", 12);
    QWidget& titles = label("TITULOS", "   No. nota  Emissão     Vecto   Total do pedido(R$)");
    titles.setFont(all.font());
    ListBox& figures = adopt(*new ListBox(30, 8), "LBXSITUACAO");
    figures.setLines(figuresOf(notes));

    QList<Panel> columns = page.columnsAsNeeded(2);
    columns[0].add(titles);
    columns[0].add(all);
    columns[0].add(label("COMPRAS", countInWords(notes.size())));
    columns[0]
        .group("4 Maiores pedidos do cliente")
        .add(listOf(largestOf(notes), "LBXMAIORES", kLargestShown));
    columns[1].group("Situação").add(figures);
    columns[1].add(CHKTRATAHISTORICO);
}

void TFRMPFATHISTORICOdoFATURAMENTO::addBalance(Panel page, const BilledNote& last) {
    const CREDITO_DISPONIVEL credit = APURA_CREDITO_DISPONIVEL();
    QWidget& available = amount("CREDISP", credit.vtcliVALOR_CREDITO_DISPONIVEL);
    QPalette colors = available.palette();
    colors.setColor(QPalette::Text, credit.vtcliCOLOR_CREDITO_DISPONIVEL);
    available.setPalette(colors);

    auto [balance, payment, note] = page.columns<3>();
    balance = balance.group("Crédito");
    balance.row("Limite Crédito", amount("LIMCRECLI"));
    balance.row("Em aberto", amount("TOTALCZCLI"));
    balance.row("Disponível", available);
    balance.row("Títulos ", value("QTDCOMACLI"));
    payment = payment.group("Último pagamento");
    payment.row("Data do pagto", value("ULTNEGDAT"));
    payment.row("Valor(R$)", amount("ULTNEGVAL"));
    payment.row("Média de Atraso",
                shown("MEDIAATR", QString("%1 dias").arg(m_record.integer("MEDIAATR")), 10));
    note = note.group("Último faturamento");
    note.row("No.N.F.", shown("NNFULTCOMPRA", QString::number(last.number), 10));
    note.row("Data da Emissão", shown("DATULTCOMPRA", TznOBRVCL::DtoBRANCO(last.issued), 10));
    note.row("Valor(R$)", amount("VALULTCOMPRA", last.value));
    note.row("Mês emitido (contrato)", value("ULTMESSCLI"));
}

void TFRMPFATHISTORICOdoFATURAMENTO::addQuotes(Panel page) {
    page.row("Data da última cotação", value("DATCOTCLI"));
    page.row("No. última cotação", amount("ULTCOTCLI", "@E 999,999"));
    page.row("Total de cotações", amount("QTDCOTCLI", "@E 999,999"));
}

void TFRMPFATHISTORICOdoFATURAMENTO::addRemarks(Panel page) {
    page.row("Observação", shown("OBSCLI", m_record.text("OBSCLI"), 60));
    page.row("Frase de segurança", shown("FRASEGCLI", LE_TEXTO_CONTAEND(KCODCLIPED, textoFRASE)[0], 60));
    int number = 0;
    for (const QString& line : LE_TEXTO_CONTAEND(KCODCLIPED, textoOBSERVACOES)) {
        ++number;
        page.row(number == 1 ? "Observações gerais" : "",
                 shown("OBSGERCLI" + QByteArray::number(number), line, 60));
    }
}

}  // namespace

void PFAT_HISTORICOdoFATURAMENTO(const QString& customer) {
    REGISTRA("PFAT_HISTORICOdoFATURAMENTO");
    const OpenTables tables(
        Tables{&CONTACLI.table, &CONTAEND.table, &DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE});
    if (!tables || !CONTACLI.DBSEEK(customer)) return;
    TiniTRATA settings(iniFATURAINI);
    const bool takesHistory = settings.LEITURA_INI(kSection, kTakesHistory, "N") == "S";
    TFRMPFATHISTORICOdoFATURAMENTO form(takesHistory);
    form.exec();
    if (form.CHKTRATAHISTORICO.isChecked() != takesHistory)
        settings.GRAVACAO_INI(kSection, kTakesHistory, takesHistory ? "N" : "S");
}
