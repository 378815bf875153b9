// Which issued notes an export takes: what their forms ask, and why the others are left out.
#pragma once

#include "framework/reports/selection_form.h"
#include "orders/record/order.h"

class Table;

// As wide as the orders' column: notes go on beyond 999999.
constexpr int KDIGITOSdoNUMEROdaNOTA = 9;
inline RangeTexts rangeOfNoteNumbers() {
    return {"NUMNFPED", "No. da NFeM - RPS", "NÚMERO DA NFeM - RPS INICIAL MAIOR QUE NÚMERO FINAL.",
            "No. da NFeM/RPS"};
}

// The field for a file's recipient. The last address is proposed again, also after a run without one.
class RecipientOfFile {
  public:
    RecipientOfFile(LineEdit& edit, const char* section, const char* key);
    QString address() const { return field.text().trimmed(); }
    void remember() const;

    LineEdit& field;

  private:
    const char *m_section, *m_key;
};

// Of the exports into other modules, which work month by month.
class NotesOfAccountForm : public SelectionForm {
  public:
    using SelectionForm::SelectionForm;

    DateRange& period =
        dates({"DATCONTPED", "Data emissão da Nota", "DATA INICIAL MAIOR QUE DATA FINAL.", "Data Emissão"});
    NumberRange& notes = numbers(rangeOfNoteNumbers(), KDIGITOSdoNUMEROdaNOTA);
    LineEdit& account = accountField();

    bool takesAccountOf(const Table& order) const;

  protected:
    // Before the ranges' own checks. False, after a message: the period has no start, or leaves its month.
    bool checkOneMonth(const QString& withoutStart);

  private:
    LineEdit& accountField();
};

struct SkippedNotes {
    int KSEMCLIENTE = 0, KNAOEMITIDOS = 0, KFORAdoPERIODO = 0, KNFENAOSEL = 0, KCONTACORRENTE = 0;

    // Counts the order under this reason; false.
    static bool skip(int& reason) {
        ++reason;
        return false;
    }
    // For the closing section. The reports differ in the words for notes outside the numbers.
    QStringList lines(int read, int skipped, const QString& outsideNumbers) const;
};

// Loads the record on which the orders or their history stand.
TmanFATURPED loadCurrentOrder(const Table& orders);
