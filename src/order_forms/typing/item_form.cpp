#include "order_forms/typing/item_form.h"

#include "framework/ui/messages.h"

struct ItemWords {
    const char *title, *list, *okButton, *deleteButton, *notInOrder, *deletion;
};
static constexpr ItemWords kProductWords{"Produtos do Pedido",
                                         "Produtos do pedido",
                                         "BTNOKMAT",
                                         "BTNEXCLUSAOPRODUTO",
                                         "CÓDIGO DO PRODUTO INFORMADO PARA EXCLUSÃO INEXISTENTE NO PEDIDO.",
                                         "Confirma EXCLUSÃO do Produto deste pedido ?"};
static constexpr ItemWords kServiceWords{"Serviços do Pedido",
                                         "Serviços do pedido",
                                         "BTNSEROK",
                                         "BTNSEREXCLUI",
                                         "SERVIÇO INFORMADO PARA EXCLUSÃO INEXISTENTE NO PEDIDO.",
                                         "Confirma EXCLUSÃO do Serviço deste pedido ?"};

ItemForm::ItemForm(TmanFATURPED& order, ItemKind kind)
    : TypingForm("FATURPEM"),
      m_order(order),
      m_lines(kind == ItemKind::Products ? order.KTBPEDPRODUTOS : order.KTBPEDSERVICOS),
      m_deleteButton(*new Button("&Exclusão", "edit-delete")),
      m_words(kind == ItemKind::Products ? kProductWords : kServiceWords),
      m_summary(adopt(*new OrderSummary(kind, 7), "GRPITENS")) {
    setWindowTitle(m_words.title);
    BTNOK.setObjectName(m_words.okButton);
    BTNCANCELA.setObjectName("BTNSAIDA");
    BTNCANCELA.setText("&Saida");
    BTNCANCELA.setIcon(icon("window-close"));
    actions(adopt(m_deleteButton, m_words.deleteButton));
    whenPressed(m_deleteButton, [this] { deleteLine(lineOfKey()); });
}

void ItemForm::addLines(QWidget& key) {
    m_key = &key;
    body().group(QString(m_words.list) + "   (↓ vai à lista, Enter altera, Del exclui)").add(m_summary);
    LineGrid& grid = m_summary.grid;
    onKey(key, Qt::Key_Down, [&grid] { grid.setFocus(); });
    connect(&grid, &LineGrid::doubleClicked, this, [this] { openChosenLine(); });
    for (const int enter : {Qt::Key_Return, Qt::Key_Enter}) onKey(grid, enter, [this] { openChosenLine(); });
    onKey(grid, Qt::Key_Delete, [this, &grid] {
        if (grid.currentRow() >= 0 && mayDropItem()) deleteLine(&m_lines[grid.currentRow()]);
    });
}

int ItemForm::exec() {
    keepHeightOfFields();
    letEscapeClose();  // reject() asks, and only about the item at hand
    nextItem();
    return TypingForm::exec();
}

void ItemForm::nextItem() {
    showField(*m_key);
    startItem();
    showValues();
    showField(*m_key);
    m_summary.showOrder(m_order);
}

bool ItemForm::confirmValues() {
    if (const TTKTBPEMSERePRO* line = storeItem()) {
        const int row = int(line - m_lines.constData());
        nextItem();
        m_summary.grid.setCurrentCell(row, 0);
    }
    return false;
}

bool ItemForm::mayDropItem() {
    takeValues();
    return !hasUnsavedItem() || mayDropUnconfirmedItem();
}

void ItemForm::reject() {
    if (mayDropItem()) TypingForm::reject();
}

void ItemForm::openChosenLine() {
    const int row = m_summary.grid.currentRow();
    if (row < 0) return showField(*m_key);
    if (mayDropItem()) loadLine(m_lines[row]);
}

// The line stays in the list. Typed again it is a new one.
void ItemForm::deleteLine(TTKTBPEMSERePRO* line) {
    if (!line) APRESENTA_KMENS(m_words.notInOrder);
    if (!line || !SIM_NAO(m_words.deletion, "N")) return showField(*m_key);
    line->PEM_FLAGALT = fmEXCLUSAO;
    line->PEM_QTDITEPEM = line->PEM_CUSDIGPEM = line->PEM_DIASCONPEM = line->PEM_HORASERPEM = 0;
    nextItem();
}

void ItemForm::keyPressEvent(QKeyEvent* event) {
    if (!isEnter(*event) || !(endsItem(focusWidget()) || leavesTab(*event)))
        return TypingForm::keyPressEvent(event);
    BTNOK.setFocus();
    if (focusWidget() == &BTNOK) BTNOK.click();
}
