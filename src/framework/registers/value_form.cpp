#include "framework/registers/value_form.h"

#include <QRegularExpression>

#include "framework/codes/suite_codes.h"
#include "framework/registers/register.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/marked_numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/edit_grid.h"
#include "framework/ui/messages.h"
#include "platform/ui/field_order.h"

ValueForm::ValueForm(const char* table, TfmINCALT mode)
    : Form(mode == fmSEMALTERACAO ? Close : OkCancel),
      m_structure(*table ? Structure::expected(table) : nullptr),
      m_formMode(mode) {}

ValueForm::Source ValueForm::sourceOf(const void* value, const char* name) const {
    const int place = m_structure && name ? m_structure->indexOf(QString(name).mid(3)) : -1;
    return {.column = place < 0 ? Column() : m_structure->columns[place],
            .codesOf = m_registers.value(value)};
}

// Controls

static void makeReadOnly(QWidget& control) {
    if (control.metaObject()->indexOfProperty("readOnly") >= 0) {
        control.setProperty("readOnly", true);
        return;
    }
    control.setAttribute(Qt::WA_TransparentForMouseEvents);
    control.setFocusPolicy(Qt::NoFocus);
    for (QWidget* part : control.findChildren<QWidget*>()) part->setFocusPolicy(Qt::NoFocus);
}

template <class Control>
Control& ValueForm::add(Control& control, const char* prefix, const char* name, const void* value) {
    const Source source = sourceOf(value, name);
    if (!name && source.needsName) throw std::logic_error("this control needs a name");
    adopt(control, name ? name : qPrintable(prefix + source.column.name));
    if (isDisplay()) makeReadOnly(control);
    prepare(control, value);
    return control;
}

LineEdit& ValueForm::field(QString& value, const char* name) {
    const Column column = sourceOf(&value, name).column;
    LineEdit& edit = add(*new LineEdit(column.length), "TXT", name, &value);
    if (!isDisplay() && storesDigitsOnly(column.name.isEmpty() ? QString(name).mid(3) : column.name))
        edit.dropMarks();
    bind(edit, value);
    return edit;
}

LineEdit& ValueForm::field(QString& value, int length, const char* name) {
    LineEdit& edit = field(value, name);
    if (!isDisplay() || sourceOf(&value, name).column.name.isEmpty())
        edit.setLength(qMax(length, int(value.size())));
    return edit;
}

TZNGETFLOAT& ValueForm::field(double& value, const char* name) {
    const Column column = sourceOf(&value, name).column;
    if (column.type != ColumnType::Numeric) return field(value, 10, 2, name);
    // The comma takes one of its characters.
    return field(value, column.length - (column.decimals ? column.decimals + 1 : 0), column.decimals, name);
}

TZNGETFLOAT& ValueForm::field(double& value, int integers, int decimals, const char* name) {
    TZNGETFLOAT& edit = add(*new TZNGETFLOAT(integers, decimals), "TXT", name, &value);
    bind(edit, value);
    return edit;
}

TZNGETINTEGER& ValueForm::field(int& value, const char* name) {
    const Column column = sourceOf(&value, name).column;
    return field(value, column.type == ColumnType::Numeric ? qMin(column.length, 9) : 9, name);
}

TZNGETINTEGER& ValueForm::field(int& value, int digits, const char* name) {
    TZNGETINTEGER& edit = add(*new TZNGETINTEGER(digits), "TXT", name, &value);
    bind(edit, value);
    return edit;
}

TZNGETDATA& ValueForm::field(QDate& value, const char* name) {
    TZNGETDATA& edit = add(*new TZNGETDATA, "TXT", name, &value);
    bind(edit, value);
    return edit;
}

QCheckBox& ValueForm::field(bool& value, const QString& caption, const char* name) {
    QCheckBox& box = add(*new QCheckBox(caption), "CHK", name, &value);
    bind(box, value);
    return box;
}

static bool fits(const QString& text, const QString& mask) {
    static const QRegularExpression marks("[^\\pL\\pN]");
    return MaskedEdit::formatted(text, mask).remove(marks) == QString(text).remove(marks);
}

MaskedEdit& ValueForm::masked(QString& value, const QString& mask, const char* name) {
    // What another mask has made longer is shown, and stays, as it is.
    MaskedEdit& edit = add(*new MaskedEdit(fits(value, mask) ? mask : QString()), "TXT", name, &value);
    const int length = sourceOf(&value, name).column.length;
    if (edit.mask().isEmpty() && length) edit.setMaxLength(length);
    bind(
        edit, value, [&] { edit.setText(value); },
        [&] {
            if (edit.text() != MaskedEdit::formatted(value, edit.mask()))
                value = edit.isBlank() ? QString() : withoutTrailingBlanks(edit.text());
        });
    return edit;
}

TZNGETMES& ValueForm::month(QString& value, const char* name) {
    TZNGETMES& edit = add(*new TZNGETMES, "TXT", name, &value);
    bind(edit, value);
    return edit;
}

MemoEdit& ValueForm::memo(QString& value, int lines, const char* name) {
    const int length = sourceOf(&value, name).column.length;
    MemoEdit& edit = add(*new MemoEdit(lines, length), "TXT", name, &value);
    bind(edit, value);
    return edit;
}

CodeChoice::CodeChoice(const CodeDecoder<TtrgerTRADUZ>& codes)
    : placeOf([codes](const QString& code) { return codes(trgerCODIGOtoNUMERICO, code).toInt(); }),
      codeAt([codes](int place) { return codes(trgerNUMERICOtoCODIGO, {}, place).toString(); }),
      textOf([codes](const QString& code) { return codes.textOf(code); }) {
    for (int place = 0; placeOf(codeAt(place)) == place; ++place) captions << codes.textOf(codeAt(place));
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

static int placeOf(const QString& value, const CodeChoice& codes, const QString& whenUnknown) {
    const int place = codes.placeOf(value);
    return place >= 0 ? place : codes.placeOf(whenUnknown);
}

// A code without a place of its own gets one for its text.
static CodeChoice withPlaceOf(const QString& value, CodeChoice codes) {
    const int place = codes.placeOf(value);
    if (value.trimmed().isEmpty() || !codes.textOf || (place >= 0 && codes.codeAt(place) == value))
        return codes;
    const QString text = codes.textOf(value).trimmed();
    if (!codes.captions.contains(text)) codes.captions << text;
    codes.placeOf = [own = int(codes.captions.indexOf(text))](const QString&) { return own; };
    return codes;
}

RadioGroup& ValueForm::choice(QString& value, const QString& title, const CodeChoice& choices,
                              const char* name, RadioGroup::Direction direction) {
    const CodeChoice codes = isDisplay() ? withPlaceOf(value, choices) : choices;
    RadioGroup& group = add(*new RadioGroup(title, codes.captions, direction), "RAD", name, &value);
    const QString whenUnknown = sourceOf(&value, name).whenUnknown;
    bind(
        group, value, [=, &group, &value] { group.setIndex(placeOf(value, codes, whenUnknown)); },
        [=, &group, &value] { value = codes.codeAt(qMax(group.index(), 0)); });
    return group;
}

ChoiceBox& ValueForm::list(QString& value, const CodeChoice& choices, const char* name) {
    const CodeChoice codes = isDisplay() ? withPlaceOf(value, choices) : choices;
    ChoiceBox& box = add(*new ChoiceBox(codes.captions), "CMB", name, &value);
    const QString whenUnknown = sourceOf(&value, name).whenUnknown;
    bind(
        box, value, [=, &box, &value] { box.setCurrentIndex(placeOf(value, codes, whenUnknown)); },
        [=, &box, &value] { value = codes.codeAt(qMax(box.currentIndex(), 0)); });
    return box;
}

QCheckBox& ValueForm::field(QString& value, const QString& caption, const char* name, const char* on,
                            const char* off) {
    QCheckBox& box = add(*new QCheckBox(caption), "CHK", name, &value);
    bind(
        box, value, [=, &box, &value] { box.setChecked(value != off); },
        [=, &box, &value] { value = box.isChecked() ? on : off; });
    return box;
}

TZNEDITGRID& ValueForm::textLines(QStringList& value, TZNEDITGRID& grid, const char* name) {
    adopt(grid, name).setEnabled(!isDisplay());
    const auto typed = [&grid] { return grid.RECUPERA_GRIDdeEDICAOcomCOMPLEMENTO(saidaCOMPLETA); };
    bind(
        grid, value,
        [=, &grid, &value] {
            if (!grid.rowCount() || typed() != value) grid.PREPARA_GRIDdeEDICAO(value);
        },
        [=, &value] { value = typed(); });
    return grid;
}

void ValueForm::offerCodes(QLineEdit& edit, const Register& codes) {
    codes.offerIn(*this, edit);
    if (!codes.isInUse()) edit.setEnabled(false);
}

LineEdit& ValueForm::code(QString& value, const Register& of, const char* name) {
    m_registers[&value] = &of;
    LineEdit& edit = field(value, name);
    if (sourceOf(&value, name).column.name.isEmpty()) {
        const Structure& codes = *Structure::expected(of.name());
        edit.setLength(codes.columns[codes.indexOf(of.keyColumns().first())].length);
    }
    if (isDisplay()) return edit;
    offerCodes(edit, of);
    whenLeft(edit, [&edit, &of] { return of.DBSEEK(edit.text(), msgCOM_MENSAGEM, tpinfOPCIONAL); });
    return edit;
}

QLabel& ValueForm::nameOf(QString& value, const char* name) {
    const QWidget* control = controlOf(&value);
    const Source source = sourceOf(&value, control ? qPrintable(control->objectName()) : nullptr);
    const QString subject =
        source.column.name.isEmpty() && control ? control->objectName().mid(3) : source.column.name;
    QLabel& label = adopt(*new QLabel, name ? name : qPrintable("LBL" + subject));
    m_names.push_back({&label, &value, source.codesOf});
    return label;
}

QLabel& ValueForm::nameOf(QString& value, const Register& codes) {
    QLabel& label = nameOf(value);
    m_names.back().codesOf = &codes;
    return label;
}

void ValueForm::showAs(LineEdit& edit, const QString& text) {
    edit.setLength(qMax(edit.maxLength(), int(text.size())));
    m_bindings.push_back({&edit, nullptr, [&edit, text] { edit.setText(text); }, [] {}});
}

void ValueForm::addAuditRows(const Table& table) {
    const auto row = [&](const char* label, const char* name, const QString& text) {
        body().row(label, adopt(*new QLabel(text), name));
    };
    const auto stamp = [&](const char* day, const char* user) {
        return OBR_DATAALT(table.date(day), table.text(user), deftamTAMANHO_VARIAVEL);
    };
    if (table.columnIndex("DATAINC") >= 0)
        row("Incluído em - Por", "LBLDATAINC", stamp("DATAINC", "QUEMINC"));
    if (table.columnIndex("DATAALT") >= 0)
        row("Alterado em - Por", "LBLDATAALT", stamp("DATAALT", "QUEMALT"));
    row("Registro", "LBLREGISTRO", ARQ_REGISTROS(table));
}

// Running

void ValueForm::showValues() {
    // The field that Tab has just reached stays selected, so that typing replaces what it holds.
    auto* reached = qobject_cast<QLineEdit*>(focusWidget());
    const bool isSelected = reached && reached->hasSelectedText();
    for (const Binding& binding : m_bindings) binding.show();
    if (isSelected) selectWhole(*reached);
}

void ValueForm::takeValues() {
    for (const Binding& binding : m_bindings) binding.take();
}

void ValueForm::whenChanged(QWidget& control, std::function<bool()> follow) {
    const auto binding = std::ranges::find(m_bindings, &control, &Binding::control);
    const void* value = binding == m_bindings.end() ? nullptr : binding->value;
    const Register* codes = m_registers.value(value);
    whenLeft(control, [this, follow, value, codes] {
        takeValues();
        if (codes && !codes->DBSEEK(*static_cast<const QString*>(value), msgCOM_MENSAGEM, tpinfOPCIONAL))
            return false;
        const bool isRight = follow();
        showValues();
        return isRight;
    });
}

QWidget* ValueForm::controlOf(const void* value) const {
    const auto binding = std::ranges::find(m_bindings, value, &Binding::value);
    return binding == m_bindings.end() ? nullptr : binding->control;
}

// The names beside the codes follow what is typed.
void ValueForm::followCodes() {
    for (const auto& [label, value, codesOf] : m_names) {
        auto* edit = qobject_cast<QLineEdit*>(controlOf(value));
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
        connect(edit, &QLineEdit::editingFinished, label, showName);  // F8 may have added the code
        showName();
    }
}

int ValueForm::exec() {
    showValues();
    followCodes();
    return Form::exec();
}

bool ValueForm::confirm() {
    takeValues();
    return confirmValues();
}

void ValueForm::showFieldOf(const void* value) {
    for (const Binding& binding : m_bindings)
        if (value && binding.value == value && canBeTyped(*binding.control))
            return showField(*binding.control);
}

bool ValueForm::refuseAt(const void* value, const QString& message) {
    APRESENTA_KMENS(message);
    showFieldOf(value);
    return false;
}
