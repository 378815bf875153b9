#include "framework/registers/register_form.h"

#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/query_form.h"

RegisterForm::RegisterForm(RegisterRecord& record, TfmINCALT mode)
    : ValueForm("", mode), m_record(record), m_register(record.m_register) {}

// Controls

ValueForm::Source RegisterForm::sourceOf(const void* value, const char* name) const {
    const RegisterRecord::Field* field = m_record.findField(value);
    if (!field) return ValueForm::sourceOf(value, name);
    return {m_record.columnOf(*field), field->codesOf, field->rules.whenNew.toString(),
            field->place.flag != 0};
}

void RegisterForm::prepare(QWidget& control, const void* value) {
    if (!m_record.findField(value)) return;
    const RegisterRecord::Field& field = m_record.fieldOf(value);
    auto* line = dynamic_cast<LineEdit*>(&control);
    if (isDisplay()) {
        if (line && field.rules.shown) m_shownOtherwise.append({line, &field});
        return;
    }
    if (line && field.rules.isWithoutMarks) line->dropMarks();
    const bool isKey = m_record.isKey(field);
    const bool isCode = field.codesOf && field.needed == tpinfOBRIGATORIO;
    setMandatory(control, isKey || isCode || field.rules.isNeeded || !field.rules.mandatory.isEmpty());
    const bool isOwner = m_register.keyColumns().indexOf(field.place.column) < m_register.owner().size();
    if (isKey && (!isNew() || isOwner)) control.setEnabled(false);
    if (auto* edit = qobject_cast<QLineEdit*>(&control)) prepareChecks(*edit, field);
}

// What was typed is checked when the field is left, and once more with all others by OK.
void RegisterForm::prepareChecks(QLineEdit& edit, const RegisterRecord::Field& field) {
    const bool isOnlyKey =
        m_record.isKey(field) && isNew() && m_register.keyColumns().size() == 1 && !m_register.isKeyShared;
    if (isOnlyKey) m_register.takeNewCode(edit);
    if (field.codesOf) offerCodes(edit, *field.codesOf);
    if (!isOnlyKey && !field.codesOf && !field.rules.valid) return;
    whenLeft(edit, [this, &edit, &field, isOnlyKey] {
        const QString typed = edit.text();
        if (TznOBRVCL::ISSTREMPTY(typed)) return true;
        if (field.codesOf && !m_record.acceptsCode(field, typed)) return APRESENTA_KMENS(KMENS_GERAL);
        takeValues();
        if (field.rules.valid && !field.rules.valid(typed)) return APRESENTA_KMENS(KMENS_GERAL);
        const Position position(m_register.table);
        if (!isOnlyKey || !m_register.seek({typed})) return true;
        const QString& other = m_register.alreadyExistsWhenTyped;
        return APRESENTA_KMENS(
            QString(other.isEmpty() ? m_register.alreadyExists : other).replace("%1", typed));
    });
}

// Running

QString RegisterForm::caption() const {
    Table& table = m_register.table;
    if (isDisplay()) return APRESENTAaCHAVEdoREGISTRO_CONSULTADO(table.text(m_register.keyColumns().first()));
    const QString title = (isNew() ? "Inclusão - " : "Alteração - ") + OBTENCAOdoNOMEdoARQUIVO(table);
    if (table.tags().isEmpty()) return title;
    const auto last = cursorBy(table, m_register.name());
    if (!isNew() || !last->last()) return title;
    return title + " - Último utilizado: " + last->text(m_register.keyColumns().first());
}

int RegisterForm::exec() {
    if (windowTitle().isEmpty()) setWindowTitle(caption());
    for (const auto& [edit, field] : std::as_const(m_shownOtherwise))
        showAs(*edit, field->rules.shown(field->variant().toString()));
    if (isDisplay()) addAuditRows(m_register.table);
    if (formMode() == fmALTERACAO) {
        showValues();
        takeValues();
        for (RegisterRecord::Field& field : m_record.m_fields)
            if (controlOf(field.address())) field.shown = field.variant();
    }
    return ValueForm::exec();
}

bool RegisterForm::confirmValues() {
    for (RegisterRecord::Field& field : m_record.m_fields)
        field.isLeftAlone = field.shown.isValid() && field.shown == field.variant();
    if (m_record.MANUT_KMENS(formMode())) return true;
    showFieldOf(m_record.faultyField());
    return false;
}
