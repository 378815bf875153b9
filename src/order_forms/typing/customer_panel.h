// What a clerk wants to know of the customer while he types his order: credit, address, remarks.
#pragma once

#include "platform/ui/form.h"

class CustomerPanel : public QWidget {
  public:
    CustomerPanel();
    // The one on whom the customers stand.
    void showCustomer();
    // Unless he is blocked, or has no credit. False: the user was told, and the panel has the former one.
    bool acceptCustomer();

  private:
    template <class Control>
    static Control& adopt(Control& control, const char* name) {
        control.setObjectName(name);
        return control;
    }

    QString m_customer;
    CONTROL(QLabel, LBLLIMCRECLI);
    CONTROL(QLabel, LBLTOTALCZCLI);
    CONTROL(QLabel, LBLCREDISP);
    CONTROL(QLabel, LBLMEDIAATR);
    CONTROL(QLabel, LBLULTNEGDAT);
    CONTROL(QLabel, LBLQTDCOMACLI);
    CONTROL(QLabel, LBLNOMEFANCLI);
    CONTROL(QLabel, LBLENDERECLI);
    CONTROL(QLabel, LBLCIDADECLI);
    CONTROL(QListWidget, LBXOBSCLI);
    CONTROL(Button, BTNHISTORICO, "&Histórico do faturamento", "view-history");
};
