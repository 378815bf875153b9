// What the forms that edit a work order have in common.
#pragma once

#include "orders/work_orders/work_order.h"
#include "parties/addresses/address_form.h"

class WorkOrderForm : public FormWithAddress<ValueForm> {
  protected:
    WorkOrderForm(const QString& caption, const TmanFATURORS& order)
        : FormWithAddress("FATURSER"), m_order(order) {
        setWindowTitle(caption);
    }

    MemoEdit& runningText(QString& value, const char* name) {
        MemoEdit& edit = adopt(*new MemoEdit(4, kLongestServiceText), name);
        bind(edit, value);
        return edit;
    }
    MaskedEdit& time(QString& value, const char* name) { return masked(value, "99:99;1; ", name); }

    // Whether the value is there; if not, the user is told and taken to its field.
    bool isGiven(const QString& value, const QString& message);
    bool isTime(const QString& value, const QString& whenBlank);

    TmanFATURORS m_order;
};
