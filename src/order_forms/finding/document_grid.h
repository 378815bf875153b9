// What the windows over orders, quotes and work orders have in common: the documents by their numbers, of
// which one is found by typing it, and buttons that work on the chosen one.
#pragma once

#include "framework/tables/opening.h"
#include "framework/ui/input_controls.h"
#include "platform/ui/form.h"
#include "platform/ui/table_grid.h"

// In the colour of its situation. The text of the chosen row loses it, a swatch in front keeps it.
void showSituation(GridCell& cell, const QColor& color);

class DocumentGrid : public Form {
  public:
    struct Words {
        const char* numberField;
        int digits;
        const char *numberLabel, *missing;
        const char *noSuchNumber, *noneAtAll, *deleted;  // why there is no chosen one
    };

  protected:
    using Work = std::function<bool()>;  // true: it has written, and left the table where the user goes on
    using Legend = QList<std::pair<QString, QString>>;  // situations and their words

    // The window stays open for days: each button opens `tables`, which may be others by then.
    DocumentGrid(Table& documents, const Words& words, Tables (*tables)());
    void showColumns(const QList<GridColumn>& columns);
    void addLegend(const Legend& legend, QColor (*colorOf)(const QString& situation));

    void whenPressed(Button& button, Work work);
    // The same for work on the chosen document, which is not begun without one.
    void whenPressedOnChosen(Button& button, Work work);
    void whenEntered(QWidget& field, Button& button);

    CONTROL(Button, BTNALTERA, "&Altera", "document-edit");
    CONTROL(Button, BTNEXCLUI, "&Exclui", "edit-delete");
    CONTROL(Button, BTNCONSULTA, "&Consulta", "edit-find");

  private:
    void seekTypedNumber();
    void endSearch();
    bool hasChosenDocument();
    void run(const Work& work);

    Table& m_documents;
    const Words m_words;
    Tables (*const m_tables)();
    quint32 m_lastSought = 0;  // the record on which typing a number has left the grid
    TZNGETINTEGER& m_number = adopt(*new TZNGETINTEGER(m_words.digits), m_words.numberField);
    CONTROL(QLabel, LBLINEXISTENTE);
    CONTROL(TableGrid, DBGrid1, 20);
};
