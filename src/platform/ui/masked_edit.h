// Entry by pattern: dates, postal codes, account numbers.
#pragma once

#include "platform/ui/entry_line.h"

// Masks are written as "!99/99/9999;1; ": "9" takes a digit, "a" a letter or digit, "c" any character, each
// of them optional; "!" puts blanks in front of what is shorter ("1/2/26" becomes " 1/ 2/  26"); all else
// stands in the text as it is. text() always has the whole length, with literals and with blanks where
// nothing was typed. Without a mask it is an ordinary line.
class MaskedEdit : public EntryLine {
    Q_OBJECT
  public:
    explicit MaskedEdit(const QString& mask = {});
    void setMask(const QString& mask);
    QString mask() const { return m_mask; }

    bool isBlank() const;  // nothing typed, literals aside
    QSize sizeHint() const override;

    // The text as the mask shows it; characters that do not fit are left out.
    static QString formatted(const QString& text, const QString& mask);

  protected:
    // The first click into a date or a number means all of it, the next one a place in it: "1/12/2026" typed over
    // "27/12/2026" is not the 17th.
    virtual bool isOneValue() const { return !m_slots.isEmpty(); }

    QString take(const QString& text) override;
    void hintAtCapacity() const override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

  private:
    void type(QChar character, int from, int selected);
    void erase(int from, int length);
    QString withoutPart(int from, int length) const;
    void replace(const QString& text, int cursor);

    QString m_mask;   // as it was set
    QString m_slots;  // the pattern alone
    bool m_alignsRight = false;
    bool m_formatting = false;
    bool m_clicked = false;  // the mouse button that has brought the cursor here is still down
};
