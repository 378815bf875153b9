#include "platform/ui/option_tree.h"

#include <QKeyEvent>

#include "platform/ui/style.h"

OptionTree::OptionTree() {
    setHeaderHidden(true);
    setColumnCount(1);
    setUniformRowHeights(true);
    setExpandsOnDoubleClick(true);
    connect(this, &QTreeWidget::itemActivated, this, [this](QTreeWidgetItem* item) {
        const int option = int(m_options.indexOf(item));
        if (!hasSuboptions(option)) emit chosen(option);
    });
}

void OptionTree::addOption(const QString& text) {
    m_options << new QTreeWidgetItem(this, {text});
    m_options.last()->setIcon(0, icon("text-x-generic"));
}

void OptionTree::addSuboption(const QString& text) {
    if (!topLevelItemCount()) return addOption(text);
    QTreeWidgetItem* parent = topLevelItem(topLevelItemCount() - 1);
    parent->setIcon(0, icon("folder"));
    m_options << new QTreeWidgetItem(parent, {text});
    m_options.last()->setIcon(0, icon("text-x-generic"));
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
