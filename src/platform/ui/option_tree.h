// Options to choose from, in two levels.
#pragma once

#include <QTreeWidget>

// An option that has others below it only opens and closes.
class OptionTree : public QTreeWidget {
    Q_OBJECT
  public:
    OptionTree();
    void addOption(const QString& text);     // first level
    void addSuboption(const QString& text);  // below the last one of the first level
    int current() const;                     // in the order of adding, from 0; -1: none
    void setCurrent(int option);
    bool hasSuboptions(int option) const;

  signals:
    void chosen(int option);  // double click or Enter

  private:
    void add(QTreeWidgetItem* option);

    QList<QTreeWidgetItem*> m_options;
};
