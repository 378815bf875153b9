// A short list that opens below the field that it fills.
#pragma once

#include <QStringList>

class QLineEdit;
class QWidget;
class TZNGETDATA;
class TZNGETFLOAT;

//   TobropcFIXO options(2);
//   for (const State& state : states) options.OPC_ADDITEM(state.code, state.name);
//   options.GRID_SELECAO_STRING(TXTESTADO);
class TobropcFIXO {
  public:
    explicit TobropcFIXO(int columns);  // 1 to 3
    int TAMANHOprimeiraCOLUNA = 85, TAMANHOsegundaCOLUNA = 220, TAMANHOterceiraCOLUNA = 170;

    void OPC_ADDITEM(const QString& first, const QString& second = {}, const QString& third = {});

    // Each is true when a row was chosen. Its first column goes into the field.
    bool GRID_APRESENTA_STRING();
    bool GRID_SELECAO_STRING(QLineEdit& field);  // masked edits too
    bool GRID_SELECAO_FLOAT(TZNGETFLOAT& field);
    bool GRID_SELECAO_DATA(TZNGETDATA& field);

    int vtINDRESULT = -1;  // the chosen row, from 0
    QString PRICOLSELECIONADA, SEGCOLSELECIONADA, TERCOLSELECIONADA;

  private:
    bool choose(const QWidget* field, const QString& current);

    int m_columns;
    QList<QStringList> m_rows;
};
