#include "framework/ui/input_controls.h"

#include <QFocusEvent>
#include <QKeyEvent>
#include <QLocale>
#include <QRegularExpression>
#include <QValidator>
#include <limits>

#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/code_masks.h"
#include "framework/ui/dialogs/calculator.h"
#include "platform/ui/left_out.h"
#include "platform/ui/style.h"

using namespace TznOBRVCL;

namespace {

bool staysInWindow(const QFocusEvent& event) {
    return event.reason() != Qt::PopupFocusReason && event.reason() != Qt::ActiveWindowFocusReason;
}

// What was typed stays marked, for the user to see what is wrong with it.
bool refuse(MaskedEdit& edit, const QString& reason) {
    edit.selectAll();
    // The cursor has yet to come back, which takes hints away.
    const auto tell = [&edit, reason] { showHint(edit, reason, Sound::Error); };
    QMetaObject::invokeMethod(&edit, tell, Qt::QueuedConnection);
    return false;
}

}  // namespace

// dates and months

TZNGETDATA::TZNGETDATA() : MaskedEdit("!99/99/9999;1; ") {
    connect(this, &QLineEdit::textChanged, this, [this] { m_typed = true; });
}

QDate TZNGETDATA::ASDATETIME() const {
    return m_typed ? CTOD(text().remove(' ')) : m_date;
}

void TZNGETDATA::SetASDATETIME(const QDate& date) {
    setText(DTOC(date));
    m_date = date;
    m_typed = false;
}

bool TZNGETDATA::leave() {
    // A date of the record that nobody has touched stays, even one that could not be typed.
    if (!m_typed) return true;
    const QString typed = text().remove(' ');
    const QDate date = CTOD(typed);
    const bool isEmpty = ISSTREMPTY(QString(typed).remove('0'));
    if (date.isNull() && !isEmpty) return refuse(*this, "Esta data não existe.");
    SetASDATETIME(date);
    return true;
}

TZNGETMES::TZNGETMES() : MaskedEdit("!99/9999;1; ") {}

// Nobody was born in a month: it is when a card expires or a contract ends, which may be far ahead.
static QString nearestYear(const QString& digits) {
    if (digits.isEmpty()) return digits;
    const int today = QDate::currentDate().year(), year = today / 100 * 100 + digits.toInt();
    return QString::number(year > today + 50 ? year - 100 : year);
}

bool TZNGETMES::leave() {
    const QString month = text().section('/', 0, 0).trimmed();
    const QString year = text().section('/', 1).trimmed();
    if (month.isEmpty()) return true;
    if (month.toInt() < 1 || month.toInt() > 12) return refuse(*this, "Este mês não existe.");
    setText(month.rightJustified(2, '0') + "/" + (year.size() <= 2 ? nearestYear(year) : year));
    return true;
}

// numbers

// Lets through what may be part of a number, without its marks; letters and what would be too long stay out.
class NumberEdit::Filter : public QValidator {
  public:
    explicit Filter(NumberEdit* edit) : QValidator(edit), m_edit(edit) {}

    State validate(QString& text, int& cursor) const override {
        if (m_edit->m_showing) return Acceptable;
        const QLatin1String allowed(m_edit->m_signed ? "0123456789,.-" : "0123456789");
        const bool wasEmpty = text.isEmpty();
        for (qsizetype i = text.size() - 1; i >= 0; --i) {
            if (allowed.contains(text[i])) continue;
            if (text[i].isLetter() || text[i] == ',') return Invalid;
            text.remove(i, 1);
            if (i < cursor) --cursor;
        }
        // A mark does not replace the number that is selected.
        return (wasEmpty || !text.isEmpty()) && m_edit->takes(text) ? Acceptable : Invalid;
    }

  private:
    NumberEdit* m_edit;
};

NumberEdit::NumberEdit(int integers, int decimals, bool isSigned)
    : m_integers(integers), m_decimals(decimals), m_signed(isSigned) {
    setAlignment(Qt::AlignRight);
    setValidator(new Filter(this));
    connect(this, &QLineEdit::textChanged, this, [this] { m_typed |= !m_showing; });
    // This signal comes first, and whoever listens to it must find the typed value already.
    connect(this, &QLineEdit::textEdited, this, [this] { m_typed = true; });
}

QSize NumberEdit::sizeHint() const {
    // Digits and points are narrower than the capitals that fields are measured in.
    const QString longest =
        "-" + QString(m_integers + m_decimals, '0') + QString((m_integers - 1) / 3 + (m_decimals > 0), '.');
    const int capital = fontMetrics().horizontalAdvance('E');
    const int width = fontMetrics().horizontalAdvance(m_signed ? longest : longest.mid(1));
    return fieldSize(*this, (width + capital - 1) / capital);
}

bool NumberEdit::takes(const QString& text) const {
    static const QRegularExpression form(QStringLiteral("^-?[0-9.]*(,[0-9]*)?$"));
    if (!form.match(text).hasMatch()) return false;
    const QString number = semPONTOS(text, m_decimals).remove('-');
    const qsizetype integers = number.section(',', 0, 0).size(), decimals = number.section(',', 1).size();
    // "1.23" is on its way to "1.234,00".
    const bool mayPartThousands = !text.contains(',') && integers <= 3 && decimals <= 2;
    return integers <= m_integers && (decimals <= m_decimals || mayPartThousands) &&
           (m_signed || number.toLongLong() <= std::numeric_limits<int>::max());
}

// "R$ 1.234,5000" comes from another program. A number that has no room is not shortened to another one.
QString NumberEdit::take(const QString& text) {
    static const QRegularExpression form("^\\s*(?:R\\$)?([-0-9.,\\s]+)%?\\s*$"), zeros("(,\\d*?)0+$"),
        blanks("\\s");
    QString number = form.match(text).captured(1).remove(blanks).replace(zeros, "\\1");
    if (number.endsWith(',')) number.chop(1);
    return !number.isEmpty() && MaskedEdit::take(number).isEmpty() ? QString() : text;
}

void NumberEdit::hintAtCapacity() const {
    const QString decimals = m_decimals ? QString(" e %1 decimais").arg(m_decimals) : QString();
    showHint(*this,
             QString("Este campo recebe números de até %1 algarismos%2.").arg(m_integers).arg(decimals));
}

double NumberEdit::typedValue() const {
    return FLOAT_ROUND(STR_FLOAT_GERAL(semPONTOS(text(), m_decimals)), m_decimals);
}

double NumberEdit::value() const {
    return m_typed ? typedValue() : m_value;
}

QString NumberEdit::shownAs(double value) const {
    static const QLocale brazilian(QLocale::Portuguese, QLocale::Brazil);
    return brazilian.toString(FLOAT_ROUND(value, m_decimals), 'f', m_decimals);
}

void NumberEdit::setValue(double value) {
    const QString text = shownAs(value);
    show(hasFocus() ? QString(text).remove('.') : text);
    m_value = value;
    m_typed = false;
}

bool NumberEdit::typeValue(double value) {
    const QString typed = shownAs(value).remove('.');
    if (!takes(typed)) return false;
    selectAll();
    insert(typed);
    selectAll();
    return true;
}

void NumberEdit::show(const QString& text) {
    m_showing = true;
    setText(text);
    m_showing = false;
}

void NumberEdit::focusInEvent(QFocusEvent* event) {
    // Without its points, so that one that is there has been typed.
    if (!m_typed && text().contains('.')) show(text().remove('.'));
    MaskedEdit::focusInEvent(event);
    m_clicked = event->reason() == Qt::MouseFocusReason;
}

void NumberEdit::mouseReleaseEvent(QMouseEvent* event) {
    MaskedEdit::mouseReleaseEvent(event);
    // The first click means the whole number, the next one a place in it.
    if (std::exchange(m_clicked, false) && !hasSelectedText()) selectAll();
}

void NumberEdit::focusOutEvent(QFocusEvent* event) {
    if (staysInWindow(*event)) setValue(value());
    MaskedEdit::focusOutEvent(event);
}

void TZNGETFLOAT::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_F4 || event->modifiers() || isReadOnly())
        return NumberEdit::keyPressEvent(event);
    TFRMCALCULADORA calculator;
    if (calculator.exec() && !typeValue(calculator.vtVALRESULT)) SIS_BEEP(somERRO);
}

// codes

void TznGETCODIGO::SetTipoEdicao(TtpediEDICOES kind) {
    setMask(levelsOf(kind));
    clear();
}
