#include "framework/reports/selection_form.h"

#include <QSpinBox>

#include "framework/registers/register.h"
#include "framework/reports/report_titles.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/code_masks.h"
#include "framework/ui/messages.h"
#include "framework/ui/ranges.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "platform/ui/masked_edit.h"

using TznOBRVCL::ISSTREMPTY;

// Ranges

void RangeField::addTo(ReportTitles& titles) const {
    titles.TITESQ_MONTA_GERAL(texts.title, inWords());
}

template <>
bool TextRange::take() {
    // A blank behind a code would leave out the very records of that code.
    from = ISSTREMPTY(first.text()) ? QString() : withoutTrailingBlanks(first.text());
    to = ISSTREMPTY(last.text()) ? from : withoutTrailingBlanks(last.text());
    m_isOpen = to.isEmpty();
    AJUSTA_STRING_LIMITE(to, last.maxLength());
    return files::toAnsi(from) <= files::toAnsi(to);
}

template <>
bool TextRange::contains(const QString& value) const {
    return m_isOpen || SELECIONA_STRINGnoINTERVALO(value, from, to);
}

template <>
QString TextRange::inWords() const {
    return m_isOpen ? QString() : rangeInWords(from, to);
}

template <>
bool NumberRange::take() {
    from = static_cast<TZNGETINTEGER&>(first).ASINTEGER();
    to = static_cast<TZNGETINTEGER&>(last).ASINTEGER();
    if (ALINHA_INTERVALOdeNUMERO(from, to)) return false;
    m_isOpen = to == 0;
    AJUSTA_LIMITEdeNUMERO(to, QString(m_size, '9').toInt());
    return true;
}

template <>
QString NumberRange::inWords() const {
    return m_isOpen ? QString() : rangeInWords(from, to);
}

template <>
bool AmountRange::take() {
    from = static_cast<TZNGETFLOAT&>(first).ASFLOAT();
    to = static_cast<TZNGETFLOAT&>(last).ASFLOAT();
    if (ALINHA_INTERVALOdeNUMERO(from, to)) return false;
    m_isOpen = from == 0 && to == 0;
    if (m_isOpen) to = std::numeric_limits<double>::max();
    return true;
}

template <>
QString AmountRange::inWords() const {
    return m_isOpen ? QString() : rangeInWords(from, to, m_size);
}

template <>
bool DateRange::take() {
    from = static_cast<TZNGETDATA&>(first).ASDATETIME();
    to = static_cast<TZNGETDATA&>(last).ASDATETIME();
    if (ALINHA_INTERVALO_DATA(from, to)) return false;
    m_isOpen = to.isNull();
    AJUSTA_DATAS_LIMITE(from, to);
    return true;
}

template <>
bool DateRange::contains(const QDate& value) const {
    return SELECIONA_DATAnoINTERVALO(value, from, to);
}

template <>
QString DateRange::inWords() const {
    return rangeInWords(from, to);
}

// An open range also takes what is longer than its controls.
template <class Value>
bool Range<Value>::contains(const Value& value) const {
    return m_isOpen || (from <= value && value <= to);
}

template class Range<QString>;
template class Range<int>;
template class Range<double>;
template class Range<QDate>;

bool MonthRange::take() {
    from = QDate::fromString(static_cast<TZNGETMES&>(first).ASSTRING(), "MM/yyyy");
    to = QDate::fromString(static_cast<TZNGETMES&>(last).ASSTRING(), "MM/yyyy");
    if (ALINHA_INTERVALO_DATA(from, to)) return false;
    m_isOpen = to.isNull();
    to = to.addMonths(1).addDays(-1);
    AJUSTA_DATAS_LIMITE(from, to);
    return true;
}

QString MonthRange::inWords() const {
    const QString first = from == TznOBRVCL::KDATAINICIALdoSECULO ? QString() : from.toString("MM/yyyy");
    return isOpen() ? QString() : rangeInWords(first, to.toString("MM/yyyy"));
}

namespace {

// A single one stands in the title with his name.
struct SalesmanRange : TextRange {
    using TextRange::TextRange;
    void addTo(ReportTitles& titles) const override {
        if (!isOpen()) titles.TITESQ_MONTA_COLABORADOR(texts.title, from, to);
    }
};

}  // namespace

// Fields

SelectionForm::SelectionForm(const QString& caption) {
    setWindowTitle(caption);
    letEscapeClose();
}

TextRange& SelectionForm::texts(const RangeTexts& range, int length) {
    return addRange<TextRange>(range, *new LineEdit(length), *new LineEdit(length));
}

TextRange& SelectionForm::daysOfMonth(const RangeTexts& range) {
    TextRange& days = texts(range, 2);
    for (QLineEdit* end : {&days.first, &days.last})
        QObject::connect(end, &QLineEdit::editingFinished, [end] {
            if (const QString day = end->text().trimmed(); day.size() == 1) end->setText("0" + day);
        });
    return days;
}

static int lengthOfCodes(const Register& codes) {
    const Structure& structure = *Structure::expected(codes.name());
    return structure.columns[structure.indexOf(codes.keyColumns().first())].length;
}

// Fiscal codes have their point here, too: between "5101" and "6102" lies no "5.102".
static QLineEdit& fieldForCodes(const Register& of) {
    if (&of.table != &DMLIVROS.TBLIVROFIS) return *new LineEdit(lengthOfCodes(of));
    auto& field = *new MaskedEdit(KMASCARAdoCFOP);
    field.setMaxLength(lengthOfCodes(of));
    return field;
}

// A range may end at a code that nobody has: it stands among the capitals then, as the others do. But an older register may
// have them all in small letters.
static void takeLimit(QLineEdit& field, const Register& codes) {
    QObject::connect(&field, &QLineEdit::editingFinished, [&field, &codes] {
        const QString typed = field.text(),
                      capitals = typed.toUpper().replace("Ÿ", "ÿ");  // the last letter of all
        if (typed == capitals || !files::fileExists(codes.table.path())) return;
        const OpenTables opened(codes.table);
        if (!opened || codes.table.tags().isEmpty()) return;
        const auto place = std::ranges::mismatch(typed, capitals).in1 - typed.begin();
        const auto known = cursorByKey(codes.table);
        if (known->seek({typed})) return;
        known->seekNearest({typed.left(place) + "A"});
        const QString nearest = known->text(codes.keyColumns().first()), letter = nearest.mid(place, 1);
        if (!nearest.startsWith(typed.left(place)) || letter == letter.toUpper()) field.setText(capitals);
    });
}

TextRange& SelectionForm::codes(const RangeTexts& range, const Register& of) {
    QLineEdit &first = fieldForCodes(of), &last = fieldForCodes(of);
    const bool isOfSalesmen = &of.table == &DMFATURA.TBFATURVEN;
    TextRange& field =
        isOfSalesmen ? addRange<SalesmanRange>(range, first, last) : addRange<TextRange>(range, first, last);
    for (QLineEdit* end : {&first, &last}) {
        of.offerIn(*this, *end);
        takeLimit(*end, of);
    }
    return field;
}

NumberRange& SelectionForm::numbers(const RangeTexts& range, int digits) {
    auto& field = addRange<NumberRange>(range, *new TZNGETINTEGER(digits), *new TZNGETINTEGER(digits));
    field.m_size = digits;
    return field;
}

AmountRange& SelectionForm::amounts(const RangeTexts& range, int integers, int decimals) {
    auto& field = addRange<AmountRange>(range, *new TZNGETFLOAT(integers, decimals),
                                        *new TZNGETFLOAT(integers, decimals));
    field.m_size = decimals;
    return field;
}

DateRange& SelectionForm::dates(const RangeTexts& range) {
    return addRange<DateRange>(range, *new TZNGETDATA, *new TZNGETDATA);
}

MonthRange& SelectionForm::months(const RangeTexts& range) {
    return addRange<MonthRange>(range, *new TZNGETMES, *new TZNGETMES);
}

static bool exists(const QLineEdit& edit, const Register& codes) {
    if (ISSTREMPTY(edit.text())) return true;
    const OpenTables opened(codes.table);
    return opened && codes.DBSEEK(edit.text());
}

LineEdit& SelectionForm::code(const char* name, const QString& caption, const Register& of) {
    LineEdit& edit = single(name, caption, *new LineEdit(lengthOfCodes(of)));
    of.offerIn(*this, edit);
    whenLeft(edit, [&edit, &of] { return exists(edit, of); });
    m_codes.emplace_back(&edit, &of);
    return edit;
}

RadioGroup& SelectionForm::choice(const char* name, const QString& title, const QStringList& items,
                                  int chosen) {
    RadioGroup& group = adopt(*new RadioGroup(title, items), name);
    group.setIndex(chosen);
    m_choices << &group;
    return group;
}

QCheckBox& SelectionForm::option(const char* name, const QString& caption, bool isChecked,
                                 const QString& group) {
    QCheckBox& box = adopt(*new QCheckBox(caption), name);
    box.setChecked(isChecked);
    m_options.push_back({group, &box});
    return box;
}

// Layout

void SelectionForm::layOutValues(Panel panel) {
    bool hasHeadings = false;
    for (const auto& range : m_ranges) {
        if (m_leftOut.contains(&range->first)) continue;
        if (!std::exchange(hasHeadings, true)) panel.headings("", "Inicial", "Final");
        panel.cells(range->texts.caption, range->first, range->last);
    }
    for (const auto& [caption, control] : m_singles) {
        if (m_leftOut.contains(control)) continue;
        if (hasHeadings && control->sizeHint().width() < 200) {
            panel.cells(caption, *control);
        } else {
            hasHeadings = false;  // what is wide would push the ranges' ends apart
            panel.row(caption, *control);
        }
    }
}

void SelectionForm::layOutOptions(Panel panel) {
    QHash<QString, Panel> groups{{QString(), panel}};
    for (const auto& [group, box] : m_options) {
        if (m_leftOut.contains(box)) continue;
        if (!groups.contains(group)) groups.insert(group, panel.group(group));
        groups[group].add(*box);
    }
}

void SelectionForm::layOut() {
    constexpr int ChoicesInAColumn = 3;
    m_choices.removeIf([this](const RadioGroup* group) { return m_leftOut.contains(group); });
    const int columnsOfChoices = m_choices.isEmpty() ? 0 : m_choices.size() > ChoicesInAColumn ? 2 : 1;
    const int columnsOfValues = m_ranges.empty() && m_singles.empty() && !m_choices.isEmpty() ? 0 : 1;
    const QList<Panel> columns = body().columnsAsNeeded(columnsOfValues + columnsOfChoices);
    layOutValues(columns.first());
    for (int i = 0; i < m_choices.size(); ++i) {
        Panel column = columns[columnsOfValues + i * columnsOfChoices / m_choices.size()];
        column.add(*m_choices[i]);
    }
    layOutOptions(columns.first());
    layOutRest(body());
}

// Running

void SelectionForm::recall() {
    for (const auto& [control, section, key, file] : m_remembered) {
        const QString value = TiniTRATA(file).LEITURA_INI(section, key);
        if (value.isEmpty()) continue;
        if (auto* box = qobject_cast<QCheckBox*>(control)) box->setChecked(value == "S");
        if (auto* group = qobject_cast<RadioGroup*>(control)) group->setIndex(value.toInt());
        if (auto* counter = qobject_cast<QSpinBox*>(control)) counter->setValue(value.toInt());
        if (auto* edit = qobject_cast<QLineEdit*>(control)) edit->setText(value);
    }
}

static QString settingOf(const QWidget* control) {
    if (auto* box = qobject_cast<const QCheckBox*>(control)) return box->isChecked() ? "S" : "N";
    if (auto* group = qobject_cast<const RadioGroup*>(control)) return QString::number(group->index());
    if (auto* counter = qobject_cast<const QSpinBox*>(control)) return counter->cleanText();
    return static_cast<const QLineEdit*>(control)->text();
}

void SelectionForm::remember() {
    for (const auto& [control, section, key, file] : m_remembered)
        if (!TiniTRATA(file).GRAVACAO_INI(section, key, settingOf(control))) return;
}

int SelectionForm::exec() {
    if (!std::exchange(m_isLaidOut, true)) {
        layOut();
        recall();
    }
    return Form::exec();
}

bool SelectionForm::refuse(QWidget& field, const QString& message) {
    APRESENTA_KMENS(message);
    showField(field);
    return false;
}

bool SelectionForm::confirm() {
    for (const auto& range : m_ranges)
        if (!range->take()) return refuse(range->first, range->texts.reversed);
    for (const auto& [edit, codes] : m_codes) {
        if (exists(*edit, *codes)) continue;
        showField(*edit);
        return false;
    }
    if (!checkSelection()) return false;
    remember();
    return true;
}
