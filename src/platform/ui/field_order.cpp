#include "platform/ui/field_order.h"

#include <QLayout>
#include <QPushButton>
#include <QRadioButton>
#include <QTabWidget>

#include "platform/ui/panel.h"

namespace {

// Tab stops only at the chosen button of a choice, but each of the others may be chosen later.
bool takesKeyboard(const QWidget& widget) {
    if (qobject_cast<const QRadioButton*>(&widget)) return widget.focusPolicy() != Qt::NoFocus;
    return widget.focusPolicy() & Qt::TabFocus;
}

void collectFields(QWidget* widget, QWidgetList& fields);

void collectFields(QLayout* layout, QWidgetList& fields) {
    for (int i = 0; i < layout->count(); ++i) {
        if (QWidget* widget = layout->itemAt(i)->widget()) collectFields(widget, fields);
        if (QLayout* inner = layout->itemAt(i)->layout()) collectFields(inner, fields);
    }
}

void collectFields(QWidget* widget, QWidgetList& fields) {
    if (auto* tabs = qobject_cast<QTabWidget*>(widget)) {
        for (int i = 0; i < tabs->count(); ++i) collectFields(tabs->widget(i), fields);
    } else if (auto* page = dynamic_cast<ScrollingPage*>(widget)) {
        collectFields(page->widget(), fields);
    } else if (takesKeyboard(*widget)) {
        fields << widget;
    } else if (widget->layout()) {
        collectFields(widget->layout(), fields);
    }
}

}  // namespace

QWidgetList fieldsIn(QLayout& layout) {
    QWidgetList fields;
    collectFields(&layout, fields);
    return fields;
}

QTabWidget* tabsAround(const QWidget& widget, int& place) {
    for (const QWidget* page = &widget; page && !page->isWindow(); page = page->parentWidget()) {
        auto* tabs =
            qobject_cast<QTabWidget*>(page->parentWidget() ? page->parentWidget()->parentWidget() : nullptr);
        if (tabs && (place = tabs->indexOf(const_cast<QWidget*>(page))) >= 0) return tabs;
    }
    return nullptr;
}

bool canBeTyped(const QWidget& field) {
    for (const QWidget* widget = &field; !widget->isWindow(); widget = widget->parentWidget()) {
        int index = -1;
        if (QTabWidget* tabs = tabsAround(*widget, index); tabs && tabs->widget(index) == widget) {
            if (!tabs->isTabEnabled(index) || !tabs->isTabVisible(index)) return false;
        } else if (widget->isHidden()) {
            return false;
        }
    }
    return field.isEnabled() && !field.property("readOnly").toBool();
}

bool isStop(const QWidget& field, const QWidget* from) {
    const auto* radio = qobject_cast<const QRadioButton*>(&field);
    if (!radio) return !qobject_cast<const QPushButton*>(&field);
    if (qobject_cast<const QRadioButton*>(from) && from->parent() == radio->parent()) return false;
    const auto choice = radio->parent()->findChildren<QRadioButton*>(QString(), Qt::FindDirectChildrenOnly);
    const bool undecided =
        std::none_of(choice.begin(), choice.end(), [](auto* other) { return other->isChecked(); });
    return radio->isChecked() || (undecided && radio == choice.first());
}
