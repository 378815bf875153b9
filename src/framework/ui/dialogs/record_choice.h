// Lets the user choose a record of a table.
#pragma once

#include "platform/ui/form.h"
#include "platform/ui/table_grid.h"

//   TFRMZNESCOLHA window(DMCONTAS.TBCONTAPRJ, {{"Código", "CODPROJPRO", 85}, {"Nome", "NOMEPRO", 350}});
//   window.setWindowTitle("Identificação de um projeto");
//   if (window.ESC_EXECUTA()) ... the table stands on the chosen record
class TFRMZNESCOLHA : public Form {
  public:
    TFRMZNESCOLHA(Table& table, const QList<GridColumn>& columns);
    bool ESC_EXECUTA();

    CONTROL(TableGrid, DBGGRIDINICIAL);
    // Two lines below the records; hidden while both are empty.
    CONTROL(QLabel, LBLTEXTO1);
    CONTROL(QLabel, LBLTEXTO2);

  protected:
    bool confirm() override { return DBGGRIDINICIAL.currentRow() >= 0; }

  private:
    QWidget& m_status;
};
