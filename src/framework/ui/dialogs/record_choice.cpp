#include "framework/ui/dialogs/record_choice.h"

#include <QGroupBox>

#include "framework/state/trace.h"

TFRMZNESCOLHA::TFRMZNESCOLHA(Table& table, const QList<GridColumn>& columns)
    : m_status(adopt(*new QGroupBox, "GRPSTATUSdaESCOLHA")) {
    setWindowTitle("ZUN_ESCOLHA");
    DBGGRIDINICIAL.setColumns(columns);
    DBGGRIDINICIAL.setTable(&table);
    body().add(DBGGRIDINICIAL);
    body().add(m_status);
    Panel status(m_status);
    for (QLabel* label : {&LBLTEXTO1, &LBLTEXTO2}) {
        label->setAlignment(Qt::AlignCenter);
        status.add(*label);
    }
    BTNOK.setText("&Escolha");
    BTNCANCELA.setText("&Saida");
    connect(&DBGGRIDINICIAL, &TableGrid::chosen, &BTNOK, &QPushButton::click);
}

bool TFRMZNESCOLHA::ESC_EXECUTA() {
    REGISTRA("ESC_EXECUTA");
    for (QLabel* label : {&LBLTEXTO1, &LBLTEXTO2}) label->setHidden(label->text().isEmpty());
    m_status.setHidden(LBLTEXTO1.isHidden() && LBLTEXTO2.isHidden());
    return exec() == QDialog::Accepted;
}
