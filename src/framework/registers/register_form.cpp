#include "framework/registers/register_form.h"

#include <QRegularExpression>

#include "framework/codes/suite_codes.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "framework/ui/query_form.h"
#include "platform/ui/field_order.h"

RegisterForm::RegisterForm(RegisterRecord& record, TfmINCALT mode)
    : Form(mode == fmSEMALTERACAO ? Close : OkCancel),
      m_record(record),
      m_register(record.m_register),
      m_mode(mode) {}

// Controls

template <class Control, class Value>
Control& RegisterForm::add(Control& control, const char* prefix, const char* name, Value& value) {
    const RegisterRecord::Field& field = m_record.fieldOf(&value);
    if (!name && field.place.flag) throw std::logic_error("the control of a flag needs a name");
    const QByteArray ownName = prefix + field.place.column.toLatin1();
    adopt(control, name ? name : ownName.constData());
    prepare(control, field);
    return control;
}

LineEdit& RegisterForm::field(QString& value, const char* name) {
    const RegisterRecord::Field& field = m_record.fieldOf(&value);
    LineEdit& edit = add(*new LineEdit(m_record.columnOf(field).length), "TXT", name, value);
    bind(edit, value);
    if (isDisplay() && field.rules.shown) showAs(edit, field.rules.shown(value));
    if (!isDisplay() && field.rules.isWithoutMarks) edit.dropMarks();
    return edit;
}

LineEdit& RegisterForm::field(QString& value, int length, const char* name) {
    LineEdit& edit = field(value, name);
    if (!isDisplay()) edit.setLength(qMax(length, int(value.size())));
    return edit;
}

TZNGETFLOAT& RegisterForm::field(double& value, const char* name) {
    const Column column = m_record.columnOf(m_record.fieldOf(&value));
    if (column.type != ColumnType::Numeric) return field(value, 10, 2, name);
    // The comma takes one of its characters.
    return field(value, column.length - (column.decimals ? column.decimals + 1 : 0), column.decimals, name);
}

TZNGETFLOAT& RegisterForm::field(double& value, int integers, int decimals, const char* name) {
    TZNGETFLOAT& edit = add(*new TZNGETFLOAT(integers, decimals), "TXT", name, value);
    bind(edit, value);
    return edit;
}

TZNGETINTEGER& RegisterForm::field(int& value, const char* name) {
    const Column column = m_record.columnOf(m_record.fieldOf(&value));
    const int digits = column.type == ColumnType::Numeric ? qMin(column.length, 9) : 9;
    TZNGETINTEGER& edit = add(*new TZNGETINTEGER(digits), "TXT", name, value);
    bind(edit, value);
    return edit;
}

TZNGETDATA& RegisterForm::field(QDate& value, const char* name) {
    TZNGETDATA& edit = add(*new TZNGETDATA, "TXT", name, value);
    bind(edit, value);
    return edit;
}

QCheckBox& RegisterForm::field(bool& value, const QString& caption, const char* name) {
    QCheckBox& box = add(*new QCheckBox(caption), "CHK", name, value);
    bind(box, value);
    return box;
}

static bool fits(const QString& text, const QString& mask) {
    static const QRegularExpression marks("[^\\pL\\pN]");
    return MaskedEdit::formatted(text, mask).remove(marks) == QString(text).remove(marks);
}

MaskedEdit& RegisterForm::masked(QString& value, const QString& mask, const char* name) {
    // What another mask has made longer is shown, and stays, as it is.
    MaskedEdit& edit = add(*new MaskedEdit(fits(value, mask) ? mask : QString()), "TXT", name, value);
    if (edit.mask().isEmpty()) edit.setMaxLength(m_record.columnOf(m_record.fieldOf(&value)).length);
    bind(
        edit, value, [&] { edit.setText(value); },
        [&] {
            if (edit.text() != MaskedEdit::formatted(value, edit.mask()))
                value = edit.isBlank() ? QString() : withoutTrailingBlanks(edit.text());
        });
    return edit;
}

TZNGETMES& RegisterForm::month(QString& value, const char* name) {
    TZNGETMES& edit = add(*new TZNGETMES, "TXT", name, value);
    bind(edit, value);
    return edit;
}

MemoEdit& RegisterForm::memo(QString& value, int lines, const char* name) {
    const int length = m_record.columnOf(m_record.fieldOf(&value)).length;
    MemoEdit& edit = add(*new MemoEdit(lines, length), "TXT", name, value);
    bind(edit, value);
    return edit;
}

CodeChoice::CodeChoice(const CodeDecoder<TtrgerTRADUZ>& codes)
    : placeOf([codes](const QString& code) { return codes(trgerCODIGOtoNUMERICO, code).toInt(); }),
      codeAt([codes](int place) { return codes(trgerNUMERICOtoCODIGO, {}, place).toString(); }) {
    for (int place = 0; placeOf(codeAt(place)) == place; ++place)
        captions << codes(trgerCODIGOtoTEXTO, codeAt(place)).toString();
}

CodeChoice::CodeChoice(std::initializer_list<Option> options) {
    QStringList codes;
    for (const Option& option : options) {
        codes << option.code;
        captions << option.caption;
    }
    placeOf = [codes](const QString& code) { return int(codes.indexOf(code)); };
    codeAt = [codes](int place) { return codes[place]; };
}

RadioGroup& RegisterForm::choice(QString& value, const QString& title, const CodeChoice& codes,
                                 const char* name, RadioGroup::Direction direction) {
    RadioGroup& group = add(*new RadioGroup(title, codes.captions, direction), "RAD", name, value);
    bind(
        group, value, [=, this, &group, &value] { group.setIndex(placeOf(value, codes)); },
        [=, &group, &value] { value = codes.codeAt(qMax(group.index(), 0)); });
    return group;
}

ChoiceBox& RegisterForm::list(QString& value, const CodeChoice& codes, const char* name) {
    ChoiceBox& box = add(*new ChoiceBox(codes.captions), "CMB", name, value);
    bind(
        box, value, [=, this, &box, &value] { box.setCurrentIndex(placeOf(value, codes)); },
        [=, &box, &value] { value = codes.codeAt(qMax(box.currentIndex(), 0)); });
    return box;
}

int RegisterForm::placeOf(const QString& value, const CodeChoice& codes) const {
    const int place = codes.placeOf(value);
    return place >= 0 ? place : codes.placeOf(m_record.fieldOf(&value).rules.whenNew.toString());
}

QCheckBox& RegisterForm::field(QString& value, const QString& caption, const char* name, const char* on,
                               const char* off) {
    QCheckBox& box = add(*new QCheckBox(caption), "CHK", name, value);
    bind(
        box, value, [=, &box, &value] { box.setChecked(value != off); },
        [=, &box, &value] { value = box.isChecked() ? on : off; });
    return box;
}

QLabel& RegisterForm::nameOf(QString& value, const char* name) {
    const RegisterRecord::Field& field = m_record.fieldOf(&value);
    const QByteArray ownName = "LBL" + field.place.column.toLatin1();
    QLabel& label = adopt(*new QLabel, name ? name : ownName.constData());
    m_names.push_back({&label, &value, field.codesOf});
    return label;
}

QLabel& RegisterForm::nameOf(QString& value, const Register& codes) {
    QLabel& label = nameOf(value);
    m_names.back().codesOf = &codes;
    return label;
}

void RegisterForm::showAs(LineEdit& edit, const QString& text) {
    edit.setLength(qMax(edit.maxLength(), int(text.size())));
    m_bindings.push_back({&edit, nullptr, [&edit, text] { edit.setText(text); }, [] {}});
}

// What they do

void RegisterForm::prepare(QWidget& control, const RegisterRecord::Field& field) {
    if (isDisplay()) {
        if (control.metaObject()->indexOfProperty("readOnly") >= 0) {
            control.setProperty("readOnly", true);
            return;
        }
        control.setAttribute(Qt::WA_TransparentForMouseEvents);
        control.setFocusPolicy(Qt::NoFocus);
        for (QWidget* part : control.findChildren<QWidget*>()) part->setFocusPolicy(Qt::NoFocus);
        return;
    }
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
    if (const Register* codesOf = field.codesOf) {
        lookUp(edit, [&edit, codesOf] { codesOf->MANUT(&edit); });
        if (!codesOf->isInUse()) edit.setEnabled(false);
    }
    if (!isOnlyKey && !field.codesOf && !field.rules.valid) return;
    whenLeft(edit, [this, &edit, &field, isOnlyKey] {
        const QString typed = edit.text();
        if (TznOBRVCL::ISSTREMPTY(typed)) return true;
        if (field.codesOf && !field.codesOf->DBSEEK(typed, msgCOM_MENSAGEM)) return false;
        takeFields();
        if (field.rules.valid && !field.rules.valid(typed)) return APRESENTA_KMENS(KMENS_GERAL);
        const Position position(m_register.table);
        if (!isOnlyKey || !m_register.seek({typed})) return true;
        const QString& other = m_register.alreadyExistsWhenTyped;
        return APRESENTA_KMENS(
            QString(other.isEmpty() ? m_register.alreadyExists : other).replace("%1", typed));
    });
}

void RegisterForm::takeFields() {
    for (const Binding& binding : m_bindings) binding.take();
}

// The names beside the codes follow what is typed.
void RegisterForm::followCodes() {
    for (const auto& [label, value, codesOf] : m_names) {
        const auto binding = std::find_if(m_bindings.begin(), m_bindings.end(),
                                          [v = value](const Binding& b) { return b.value == v; });
        auto* edit = binding == m_bindings.end() ? nullptr : qobject_cast<QLineEdit*>(binding->control);
        if (!codesOf || !edit || !codesOf->table.isOpen()) continue;
        const auto showName = [this, name = label, codes = codesOf, edit] {
            const QString code = edit->text();
            const Position position(codes->table);
            if (!TznOBRVCL::ISSTREMPTY(code) && codes->seek({code}))
                name->setText(codes->table.text(codes->nameColumn));
            else
                name->setText(isDisplay() ? INFORMAcodigoINEXISTENTE(code) : QString());
        };
        connect(edit, &QLineEdit::textChanged, label, showName);
        showName();
    }
}

// Running

QString RegisterForm::caption() const {
    Table& table = m_register.table;
    if (isDisplay()) return APRESENTAaCHAVEdoREGISTRO_CONSULTADO(table.text(m_register.keyColumns().first()));
    const QString title = OBTENCAOdoNOMEdoARQUIVO(table);
    if (table.tags().isEmpty()) return title;
    const auto last = table.newCursor();
    last->setFilter("");
    last->setTag(m_register.name());
    if (!isNew() || !last->last()) return title;
    return title + " - Último utilizado: " + last->text(m_register.keyColumns().first());
}

void RegisterForm::addAuditRows() {
    const Table& table = m_register.table;
    const auto row = [&](const char* label, const char* name, const QString& text) {
        body().row(label, adopt(*new QLabel(text), name));
    };
    const auto stamp = [&](const char* day, const char* user) {
        return OBR_DATAALT(table.date(day), table.text(user), deftamTAMANHO_VARIAVEL);
    };
    row("Incluído em - Por", "LBLDATAINC", stamp("DATAINC", "QUEMINC"));
    if (table.columnIndex("DATAALT") >= 0)
        row("Alterado em - Por", "LBLDATAALT", stamp("DATAALT", "QUEMALT"));
    row("Registro", "LBLREGISTRO", ARQ_REGISTROS(table));
}

int RegisterForm::exec() {
    if (windowTitle().isEmpty()) setWindowTitle(caption());
    for (const Binding& binding : m_bindings) binding.show();
    followCodes();
    if (isDisplay()) addAuditRows();
    return Form::exec();
}

bool RegisterForm::confirm() {
    takeFields();
    if (m_record.MANUT_KMENS(m_mode)) return true;
    for (const Binding& binding : m_bindings)
        if (binding.value == m_record.faultyField() && canBeTyped(*binding.control)) {
            showField(*binding.control);
            return false;
        }
    return false;
}
