// How forms are laid out: rows with aligned labels, groups, columns, tabs.
#pragma once

#include <QList>
#include <QScrollArea>
#include <QString>
#include <algorithm>
#include <array>

class QGridLayout;

// A part of a form that is filled from top to bottom. A handle: copies mean the same place in the form.
class Panel {
  public:
    // Texts and controls beside each other. A text in front stands in the column of labels, so that the
    // fields of all rows begin below each other.
    template <class... Items>
    void row(const Items&... items) {
        addRow({Item(items)...});
    }

    // One thing in the whole width. Grids, lists and memos take the height that is left.
    void add(QWidget& control);

    // A frame with a title, below what is there.
    Panel group(const QString& title);

    // Panels side by side: auto [left, right] = page.columns<2>();
    template <int N>
    std::array<Panel, N> columns() {
        const QList<Panel> panels = addColumns(N);
        std::array<Panel, N> result;
        std::copy(panels.begin(), panels.end(), result.begin());
        return result;
    }

    // The same, each only as wide as it needs to be.
    QList<Panel> columnsAsNeeded(int count);

    // A page of the tabs in this panel; the first page makes the tabs.
    Panel tab(const QString& title);

    // Rows below headings: cells.headings("", "Modelo", "Série"); cells.cells("N.F. de Serviço", TXTMOD,
    // TXTSER);
    template <class... Titles>
    void headings(const Titles&... titles) {
        addCells({Item(titles)...}, true);
    }
    template <class... Items>
    void cells(const Items&... items) {
        addCells({Item(items)...}, false);
    }

    // Lets the fields of groups that stand one below the other begin below each other, on every page and in
    // every column. A form does it when it opens.
    void alignGroups();

    QWidget& widget() const { return *m_widget; }

    Panel() = default;
    explicit Panel(QWidget& widget);

  private:
    struct Item {
        Item(const char* label) : text(QString::fromUtf8(label)) {}
        Item(const QString& label) : text(label) {}
        Item(const QWidget& widget) : control(const_cast<QWidget*>(&widget)) {}
        QString text;
        QWidget* control = nullptr;
    };
    int nextRow(bool grows);
    static QWidget* widgetOf(const Item& item, QWidget* next);
    void addRow(const QList<Item>& items);
    void addCells(const QList<Item>& items, bool headings);
    QList<Panel> addColumns(int count);

    QWidget* m_widget = nullptr;
    QGridLayout* m_layout = nullptr;
    bool m_isColumn = false;  // beside others: its groups reach down as far as theirs
};

// Shows its content whole as long as the screen has room for it, and scrolls when it has not. The body of a
// form and each of its tabs is one.
class ScrollingPage : public QScrollArea {
  public:
    explicit ScrollingPage(QWidget* content);
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
};
