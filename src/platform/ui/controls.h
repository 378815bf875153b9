// The entry controls that Qt does not have ready in the way forms need them.
#pragma once

#include <QComboBox>
#include <QGroupBox>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>

#include "platform/ui/entry_line.h"

class QButtonGroup;

// A control that judges by itself what was typed. Forms ask it when the user goes on to another field, before
// the check that they have for it, and not when Cancel is on its way.
class CheckedField {
  public:
    virtual ~CheckedField() = default;
    virtual bool leave() = 0;  // false: the cursor goes back into it
};

// One line of text of limited length, as wide as the text that fits.
class LineEdit : public EntryLine {
  public:
    explicit LineEdit(int length = 0);
    void setLength(int length);
    // Numbers that are stored without their dots, dashes and slashes may be typed or pasted with them, and the
    // letters that some have in small ones.
    void dropMarks();
    QSize sizeHint() const override;

  protected:
    int length() const override;
    QString take(const QString& text) override;

  private:
    int m_length = 0;
    bool m_dropsMarks = false;
};

// Several lines of text; Tab leaves the field.
class MemoEdit : public QPlainTextEdit {
  public:
    explicit MemoEdit(int lines = 4, int length = 0);
    QString text() const { return toPlainText(); }
    void setText(const QString& text) { setPlainText(text); }
    QSize sizeHint() const override;

  private:
    void tidy();

    int m_lines, m_length;
    std::pair<int, int> m_added;  // the place and length of what has come in last
    bool m_isTidying = false;
};

// A choice of one among few, by the place of the chosen item; -1: none. With a title it has a frame, without
// one it stands in a row beside its label.
class RadioGroup : public QGroupBox {
    Q_OBJECT
  public:
    enum Direction { Down, Across };
    RadioGroup(const QString& title, const QStringList& items, Direction direction = Down);
    int index() const;
    void setIndex(int index);
    QSize minimumSizeHint() const override;

  signals:
    void indexChanged(int index);

  private:
    QButtonGroup* m_buttons;
};

// A drop-down list of fixed texts. The wheel scrolls the form below it and never changes the choice unseen.
class ChoiceBox : public QComboBox {
  public:
    explicit ChoiceBox(const QStringList& items = {});
    void setItems(const QStringList& items, int index = 0);

  protected:
    void wheelEvent(QWheelEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
};

class Button : public QPushButton {
  public:
    explicit Button(const QString& caption, const QString& iconName = {});
};

bool isEnter(const QKeyEvent& event);

// Lines of text in columns that were aligned with blanks: all characters are equally wide. Enter gives
// itemActivated(); where nobody listens to it, it leads on to the next field.
class ListBox : public QListWidget {
  public:
    explicit ListBox(int columns = 60, int lines = 10);
    void setLines(const QStringList& lines);
    QStringList lines() const;
    QSize sizeHint() const override;

  protected:
    void keyPressEvent(QKeyEvent* event) override;

  private:
    int m_columns, m_lines;
};
