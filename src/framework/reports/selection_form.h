// The form on which the user says what a report, a file or a tool shall take. Its class only declares the
// fields. They are checked in that order, and laid out by themselves: ranges and single values on the left,
// choices on the right, switches below.
//
//   struct TFRMRELVENDAS : SelectionForm {
//       DateRange& period = dates(rangeOfIssueDays("Data emissão"));
//       TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
//       QCheckBox& CHKITENS = option("CHKITENS", "Lista os Itens ?");
//   };
//   if (form.exec() && form.customers.contains(code)) ...
#pragma once

#include <QHash>
#include <memory>
#include <vector>

#include "framework/state/ini.h"
#include "framework/ui/input_controls.h"
#include "platform/ui/form.h"

struct Register;
class ReportTitles;

struct RangeTexts {
    const char* name;    // "CODCLIPED": its controls are TXTCODCLIPEDINI and TXTCODCLIPEDFIN
    QString caption;     // on the form
    QString reversed;    // the message when it ends before it starts
    QString title = {};  // in the report's left title
};

// From a first to a last value. A start alone is that one value; what stays empty is open.
class RangeField {
  public:
    RangeField(const RangeTexts& rangeTexts, QLineEdit& start, QLineEdit& end)
        : texts(rangeTexts), first(start), last(end) {}
    virtual ~RangeField() = default;
    virtual bool take() = 0;              // reads the controls; false: reversed
    virtual bool isOpen() const = 0;      // takes everything
    virtual QString inWords() const = 0;  // "001 a 099", as ranges.h says it; empty for an open one
    virtual void addTo(ReportTitles& titles) const;

    const RangeTexts texts;
    QLineEdit &first, &last;
};

// `from` and `to` hold after OK, with the lowest and highest values for open ends.
template <class Value>
class Range : public RangeField {
  public:
    using RangeField::RangeField;
    bool take() override;
    bool isOpen() const override { return m_isOpen; }
    QString inWords() const override;
    bool contains(const Value& value) const;

    Value from{}, to{};

  protected:
    bool m_isOpen = true;

  private:
    friend class SelectionForm;
    int m_size = 0;  // digits of a number, decimals of an amount
};
using TextRange = Range<QString>;
using NumberRange = Range<int>;
using AmountRange = Range<double>;
using DateRange = Range<QDate>;  // only an open one takes a record without a date

// Months "mm/yyyy"; `from` is the first day of the first one, `to` the last day of the last one.
class MonthRange : public DateRange {
  public:
    using DateRange::DateRange;
    bool take() override;
    QString inWords() const override;
};

class SelectionForm : public Form {
  public:
    explicit SelectionForm(const QString& caption);
    int exec() override;  // may run again; the fields are then as they were left

  protected:
    TextRange& texts(const RangeTexts& range, int length);
    TextRange& codes(const RangeTexts& range, const Register& of);  // with F8
    TextRange& daysOfMonth(const RangeTexts& range);                // as services have them: "5" becomes "05"
    NumberRange& numbers(const RangeTexts& range, int digits = 7);
    AmountRange& amounts(const RangeTexts& range, int integers = 10, int decimals = 2);
    DateRange& dates(const RangeTexts& range);
    MonthRange& months(const RangeTexts& range);
    // A range of another kind, with two new controls.
    template <class Kind>
    Kind& addRange(const RangeTexts& range, QLineEdit& first, QLineEdit& last) {
        adopt(first, "TXT" + QByteArray(range.name) + "INI");
        adopt(last, "TXT" + QByteArray(range.name) + "FIN");
        m_ranges.push_back(std::make_unique<Kind>(range, first, last));
        return static_cast<Kind&>(*m_ranges.back());
    }

    // One code, with F8. It must exist; an empty one stands for all.
    LineEdit& code(const char* name, const QString& caption, const Register& of);
    // Any other single value: single("TXTDATA", "Data base", *new TZNGETDATA).
    template <class Control>
    Control& single(const char* name, const QString& caption, Control& control) {
        m_singles.push_back({caption, &adopt(control, name)});
        return control;
    }
    RadioGroup& choice(const char* name, const QString& title, const QStringList& items, int chosen = 0);
    // Switches with the same `group` stand in a frame of that title.
    QCheckBox& option(const char* name, const QString& caption, bool isChecked = false,
                      const QString& group = {});

    // For what this installation does not use: it is not shown, and stays as it is.
    void leaveOut(const QWidget& control) { m_leftOut << &control; }
    void leaveOut(const RangeField& range) { leaveOut(range.first); }

    // The form opens with what OK left there the last time: "S" or "N" of a switch, the place of a choice, a
    // text.
    template <class Control>
    Control& remembered(Control& control, const char* section, const char* key,
                        TiniARQUIVOS file = iniFATURAINI) {
        m_remembered.push_back({&control, section, key, file});
        return control;
    }

    // For controls that the form arranges itself, below those that it has declared.
    virtual void layOutRest(Panel) {}

    // Further checks, after those of ranges and codes. False, after a message, keeps the form open.
    virtual bool checkSelection() { return true; }
    bool refuse(QWidget& field, const QString& message);

    bool confirm() override;

  private:
    struct Labelled {
        QString caption;
        QWidget* control;
    };
    struct Remembered {
        QWidget* control;
        QString section, key;
        TiniARQUIVOS file;
    };
    void layOut();
    void layOutValues(Panel panel);
    void layOutOptions(Panel panel);
    void recall();
    void remember();

    std::vector<std::unique_ptr<RangeField>> m_ranges;
    std::vector<Labelled> m_singles, m_options;
    std::vector<std::pair<LineEdit*, const Register*>> m_codes;
    QList<RadioGroup*> m_choices;
    QList<const QWidget*> m_leftOut;
    std::vector<Remembered> m_remembered;
    bool m_isLaidOut = false;
};
