// The form of a register's record. A class says which fields stand where; everything else is here: controls
// of the right kind and width, F8 and names for codes, loading, checking, writing, and the cursor in the
// faulty field. The same form shows a record in the query, where nothing can be changed.
//
//   struct TFRMCONTAAREINCALT : RegisterForm {
//       TFRMCONTAAREINCALT(TmanCONTAARE& area, TfmINCALT mode) : RegisterForm(area, mode) {
//           Panel page = body();
//           page.row("Código da Área", field(area.campCODIGOARE));
//           page.row("Responsável", field(area.campCODVENARE), nameOf(area.campCODVENARE));
//       }
//   };
//
// A control is called as its column, TXTCODIGOARE or RADTIPOARE; a last argument gives it another name, which
// those of flags need. Classes that have more to do with one keep it as a member:
//
//   LineEdit& TXTCIDADEMUN = field(m_municipality.campCIDADEMUN);
//
// The kinds of controls are those of value_form.h. Keys can be typed in new records only.
#pragma once

#include "framework/registers/register_record.h"
#include "framework/registers/value_form.h"
#include "framework/tables/opening.h"

class RegisterForm : public ValueForm {
    Q_OBJECT
  public:
    // A form that only shows the record ends in who has made and changed it.
    RegisterForm(RegisterRecord& record, TfmINCALT mode);
    int exec() override;

  protected:
    bool isNew() const { return RegisterRecord::isNew(formMode()); }

    bool confirmValues() override;
    Source sourceOf(const void* value, const char* name) const override;
    void prepare(QWidget& control, const void* value) override;

  private:
    void prepareChecks(QLineEdit& edit, const RegisterRecord::Field& field);
    QString caption() const;

    RegisterRecord& m_record;
    const Register& m_register;
    QList<std::pair<LineEdit*, const RegisterRecord::Field*>> m_shownOtherwise;
};

// The `form` of a register's description.
template <class Record, class FormClass>
bool openRegisterForm(TfmINCALT mode) {
    Record record;
    const OpenTables tables(record.table(), record.tablesOfCodes());
    if (!tables) return false;
    record.PREPVAR(mode);
    FormClass form(record, mode);
    return form.exec() == QDialog::Accepted;
}
