// The entry controls of the suite's forms. Each holds a value of its own type:
//
//   CONTROL(TZNGETFLOAT, TXTLIMCRE, 9, 2);   // up to 999.999.999,99
//   CONTROL(TZNGETDATA, TXTDATNAS);
//   ...
//   TXTLIMCRE.SetASFLOAT(customer.VALLIMCRE);
//   whenLeft(TXTLIMCRE, [this] { ... TXTLIMCRE.ASFLOAT() ... });   // after the field has put itself in order
//
// The value is always the one on the screen, also while it is being typed. What is no date or no month is
// emptied when the field is left, and the cursor stays in it; Cancel is not held up by it.
#pragma once

#include <QDate>

#include "platform/ui/controls.h"
#include "platform/ui/masked_edit.h"

// A date; null when empty. "010226" and "1/2/26" are 01/02/2026.
class TZNGETDATA : public MaskedEdit, public CheckedField {
    Q_OBJECT
    Q_PROPERTY(QDate ASDATETIME READ ASDATETIME WRITE SetASDATETIME USER true)
  public:
    TZNGETDATA();
    QDate ASDATETIME() const;
    // The ends of the century are kept, but shown as an empty field.
    void SetASDATETIME(const QDate& date);
    bool leave() override;

  private:
    QDate m_date;
    bool m_typed = false;
};

// A month "mm/yyyy"; "" when empty. "0226" and "2/26" are 02/2026.
class TZNGETMES : public MaskedEdit, public CheckedField {
    Q_OBJECT
    Q_PROPERTY(QString ASSTRING READ ASSTRING WRITE SetASSTRING USER true)
  public:
    TZNGETMES();
    QString ASSTRING() const { return isBlank() ? QString() : text(); }
    void SetASSTRING(const QString& month) { setText(month); }
    bool leave() override;
};

// What amounts and whole numbers have in common: typing replaces the number, points between the thousands
// are only there while nobody types. What can't be read in one way only is refused when the field is left.
class NumberEdit : public MaskedEdit, public CheckedField {
    Q_OBJECT
  public:
    QSize sizeHint() const override;
    bool leave() override;

  protected:
    NumberEdit(int integers, int decimals, bool isSigned);
    double value() const;
    void setValue(double value);
    // As the user would type it: with the places of the field, and known to all who listen to him. False:
    // there is no room for it.
    bool typeValue(double value);

    QString take(const QString& text) override;
    void hintAtCapacity() const override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    bool isOneValue() const override { return true; }

  private:
    class Filter;
    QString capacity() const;
    bool takes(const QString& text) const;
    QString withComma(const QString& typed) const;
    bool mayBeThousands() const;
    double typedValue() const;
    QString shownAs(double value) const;
    void show(const QString& text);

    int m_integers, m_decimals;
    bool m_signed;
    double m_value = 0;
    bool m_typed = false;    // the text is newer than the value
    bool m_showing = false;  // the text that changes is our own
    // Before the comma: a digit comes, and one had no room.
    bool m_isTypingWhole = false, m_lacksDigit = false;
    bool m_hasKey = false;  // the text changes by what is typed
};

// An amount. The point of the numeric keypad is the decimal comma. F4 opens the calculator.
class TZNGETFLOAT : public NumberEdit {
    Q_OBJECT
    Q_PROPERTY(double ASFLOAT READ ASFLOAT WRITE SetASFLOAT USER true)
  public:
    explicit TZNGETFLOAT(int Inteiros = 10, int Decimais = 2) : NumberEdit(Inteiros, Decimais, true) {}
    double ASFLOAT() const { return value(); }
    void SetASFLOAT(double value) { setValue(value); }

  protected:
    void keyPressEvent(QKeyEvent* event) override;
};

// A whole number without a sign: numbers of documents, days, quantities.
class TZNGETINTEGER : public NumberEdit {
    Q_OBJECT
    Q_PROPERTY(int ASINTEGER READ ASINTEGER WRITE SetASINTEGER USER true)
  public:
    explicit TZNGETINTEGER(int Inteiros) : NumberEdit(Inteiros, 0, false) {}
    int ASINTEGER() const { return static_cast<int>(value()); }
    void SetASINTEGER(int value) { setValue(value); }
};

enum class TtpediEDICOES { tpediApropriacao, tpediContaContabil };
using enum TtpediEDICOES;

// A code in levels, in the form that accounting has set for it.
class TznGETCODIGO : public MaskedEdit {
    Q_OBJECT
  public:
    explicit TznGETCODIGO(const QString& mask = {}) : MaskedEdit(mask) {}
    explicit TznGETCODIGO(TtpediEDICOES kind) { SetTipoEdicao(kind); }
    void SetTipoEdicao(TtpediEDICOES kind);  // empties the field
};

// A choice among few, by the place of the chosen item; -1: none.
class TZNRADIOGROUP : public RadioGroup {
    Q_OBJECT
    Q_PROPERTY(int ITEMINDEX READ ITEMINDEX WRITE SetITEMINDEX)
  public:
    using RadioGroup::RadioGroup;
    int ITEMINDEX() const { return index(); }
    void SetITEMINDEX(int index) { setIndex(index); }
};
