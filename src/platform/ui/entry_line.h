// What is typed and pasted into one line. Nothing of it is lost without a word.
#pragma once

#include <QLineEdit>

// Whatever way a text comes in, from the keyboard, the clipboard or the mouse: a letter too many is told beside the
// field while the typing goes on, what has no room of a pasted text in a message.
//
// A text that is wider than the field shows its beginning, until somebody types.
class EntryLine : public QLineEdit {
    Q_OBJECT
  public:
    EntryLine();

  public slots:
    void paste();  // the menu of the right mouse button finds it by its name

  protected:
    virtual int length() const { return maxLength(); }
    // Puts a pasted text in place of the selected one and returns what has no room.
    virtual QString take(const QString& text);
    // Tells how much the field takes.
    virtual void hintAtCapacity() const;

    // A typed text as tables can keep it; the user is told of letters that they can't.
    QString storable(const QString& typed) const;
    // What there is beside the selected text, which a pasted one replaces.
    int room() const { return qMax(0, length() - int(text().size() - selectedText().size())); }

    void focusInEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void dropEvent(QDropEvent* event) override;

  private:
    void pasteText(QString text);

    bool m_isPasting = false, m_isRefused = false;
};

// Selects all, with the cursor at the beginning.
void selectWhole(QLineEdit& edit);
