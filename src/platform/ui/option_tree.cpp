#include "platform/ui/option_tree.h"

#include <QKeyEvent>

#include "platform/ui/style.h"

OptionTree::OptionTree() {
    setHeaderHidden(true);
    setColumnCount(1);
    setUniformRowHeights(true);
    setExpandsOnDoubleClick(true);
    connect(this, &QTreeWidget::itemActivated, this, [this](QTreeWidgetItem* item) {
        item->setSelected(true);  // the cursor stands on the first line before anything is selected
        const int option = int(m_options.indexOf(item));
        if (!hasSuboptions(option)) emit chosen(option);
    });
}

void OptionTree::addOption(const QString& text) {
    add(new QTreeWidgetItem(this, {text}));
}

void OptionTree::addSuboption(const QString& text) {
    if (!topLevelItemCount()) return addOption(text);
    QTreeWidgetItem* parent = topLevelItem(topLevelItemCount() - 1);
    parent->setIcon(0, icon("folder"));
    add(new QTreeWidgetItem(parent, {text}));
}

void OptionTree::add(QTreeWidgetItem* option) {
    option->setIcon(0, icon("text-x-generic"));
    option->setSizeHint(0, {0, fontMetrics().height() + 6});
    m_options << option;
}

int OptionTree::current() const {
    return selectedItems().isEmpty() ? -1 : int(m_options.indexOf(currentItem()));
}

void OptionTree::setCurrent(int option) {
    if (option < 0 || option >= m_options.size()) {
        clearSelection();
        return;
    }
    setCurrentItem(m_options[option]);
    scrollToItem(m_options[option]);
}

bool OptionTree::hasSuboptions(int option) const {
    return option >= 0 && option < m_options.size() && m_options[option]->childCount() > 0;
}
