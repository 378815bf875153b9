// The way of the keyboard through a form.
#pragma once

#include <QWidgetList>

class QLayout;
class QTabWidget;

// All controls that take the keyboard, in the order in which the layout shows them, hidden tabs included.
QWidgetList fieldsIn(QLayout& layout);

// The tabs around a control with the place of its page; null when there are none.
QTabWidget* tabsAround(const QWidget& widget, int& page);

// Enabled, not read-only and not hidden by itself, whatever tab is in front.
bool canBeTyped(const QWidget& field);

// Whether Enter stops at the control on its way from another one: at one button of each choice, and at no
// button that opens something.
bool isStop(const QWidget& field, const QWidget* from);
