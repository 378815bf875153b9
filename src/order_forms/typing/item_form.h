// The forms in which the items of an order are typed, one after the other. They change the order in memory.
#pragma once

#include "order_forms/typing/order_summary.h"
#include "order_forms/typing/typing_form.h"

// False, and shown: the order has no customer yet.
bool PED_DIGPRODUTO(TmanFATURPED& order);
bool PED_DIGSERVICO(TmanFATURPED& order);

// Above the fields of one item, below all of them. OK stores the item and is ready for the next one.
class ItemForm : public TypingForm {
  public:
    int exec() override;
    void reject() override;  // asks before an item that was not stored is dropped

  protected:
    ItemForm(TmanFATURPED& order, ItemKind kind);
    // Ends the layout. `key` names the item, and is where each one begins.
    void addLines(QWidget& key);

    virtual void startItem() = 0;
    virtual void loadLine(const TTKTBPEMSERePRO& line) = 0;
    virtual bool hasUnsavedItem() const = 0;
    // The line that the key names; null when it is new.
    virtual TTKTBPEMSERePRO* lineOfKey() = 0;
    // Checks the item and puts it into the order. Null: it was refused.
    virtual const TTKTBPEMSERePRO* storeItem() = 0;
    // Whether an item that is typed the usual way is complete with this field.
    virtual bool endsItem(const QWidget* control) const = 0;

    void keyPressEvent(QKeyEvent* event) override;

    TmanFATURPED& m_order;
    TKTBPEMSERePRO& m_lines;
    Button& m_deleteButton;

  private:
    bool confirmValues() final;
    void nextItem();
    bool mayDropItem();
    void openChosenLine();
    void deleteLine(TTKTBPEMSERePRO* line);

    const struct ItemWords& m_words;
    OrderSummary& m_summary;
    QWidget* m_key = nullptr;
};
