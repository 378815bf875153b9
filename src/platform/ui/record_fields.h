// Controls that show columns of a record and write them back.
#pragma once

#include <QStringList>
#include <vector>

class Cursor;
class QWidget;
class Table;

// Most fields of a form stand for one column each. Named once, they are loaded and stored together:
//
//   m_fields.add(TXTNOME, "RAZSOCCLI");
//   m_fields.add(CHKATIVO, "ATIVO");                  // "S" or "N"
//   m_fields.add(RADTIPO, "TIPOCLI", {"F", "J"});     // the codes of the items, in their order
//   m_fields.show(table);
//   if (!table.edit()) return false;
//   m_fields.store(table);
//
// A control of one's own takes part by its USER property: a number, a date or a text.
class RecordFields {
  public:
    void add(QWidget& control, const QString& column, const QStringList& codes = {});
    void show(const Cursor& record) const;  // unknown codes choose no item
    void store(Table& table) const;         // into the record that is being changed

  private:
    struct Field {
        QWidget* control;
        QString column;
        QStringList codes;
    };
    std::vector<Field> m_fields;
};
