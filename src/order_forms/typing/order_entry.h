// Where the grids of orders open the forms in which orders are typed. The tables are open
// (orders/order_tables.h). True: an order was written, and its table stands on it.
#pragma once

#include "orders/record/order.h"

// Lives as long as the grid is open: each new order starts from what the one before had. It reads those
// values from the installation, and leaves them there with every order that is saved.
class OrderEntry {
  public:
    OrderEntry();

    // fmINCLUSAO: a new order. fmALTERACAO: the current one, or what may still change of it once it is
    // issued.
    bool FATURPED_INCALT(TfmINCALT mode);
    // Asks, and saves a copy of the current order under this number; 0: under the next one.
    bool FATURPED_DUPLICACAO(int newNumber);

  private:
    bool include();
    bool alter();
    bool keep(const TmanFATURPED& saved);
    void rememberDefaults();
    void readReceivablesCodes();

    TmanFATURPED m_order;  // the one saved last
};

// Corrects the current record of the history.
bool FATURHPE_INCALT();
