#include "framework/ui/input_controls.h"

#include <QFocusEvent>
#include <QKeyEvent>
#include <QLocale>
#include <QRegularExpression>
#include <QScopedValueRollback>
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

// Points between thousands, and a comma.
static bool isGrouped(const QString& number) {
    static const QRegularExpression form(QStringLiteral("^-?[1-9]\\d{0,2}(\\.\\d{3})+(,\\d*)?$"));
    return form.match(number).hasMatch();
}

// Whether the text means one number. 12.5 is no whole one, and 1.500.00 may be more than one.
static bool isClear(const QString& text, bool isSigned) {
    static const QRegularExpression whole(QStringLiteral("^(\\d*|\\d{1,3}(\\.\\d{3})+)(,0*)?$"));
    static const QRegularExpression amount(QStringLiteral("^-?(\\d*[.,]?\\d*)$"));
    return (isSigned ? amount : whole).match(text).hasMatch() || (isSigned && isGrouped(text));
}

// Lets through what may be part of a number, without its marks; letters and what would be too long stay out.
class NumberEdit::Filter : public QValidator {
  public:
    explicit Filter(NumberEdit* edit) : QValidator(edit), m_edit(edit) {}

    State validate(QString& text, int& cursor) const override {
        if (m_edit->m_showing) return Acceptable;
        const bool wasEmpty = text.isEmpty();
        for (qsizetype i = text.size() - 1; i >= 0; --i) {
            const bool isDash = text[i] == '-' && i > 0 && !m_edit->m_signed;
            if (QLatin1String("0123456789,.-").contains(text[i]) && !isDash) continue;
            if (text[i].isLetter()) return Invalid;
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
    connect(this, &QLineEdit::textChanged, this, [this] {
        m_typed |= !m_showing;
        m_lacksDigit &= m_hasKey;  // the menu of the mouse and lists put another number there
    });
    // This signal comes first, and whoever listens to it must find the typed value already.
    connect(this, &QLineEdit::textEdited, this, [this] { m_typed = true; });
    connect(this, &QLineEdit::inputRejected, this, [this] { m_lacksDigit |= m_isTypingWhole; });
}

QSize NumberEdit::sizeHint() const {
    // Digits and points are narrower than the capitals that fields are measured in.
    const QString longest =
        "-" + QString(m_integers + m_decimals, '0') + QString((m_integers - 1) / 3 + (m_decimals > 0), '.');
    const int capital = fontMetrics().horizontalAdvance('E');
    const int width = fontMetrics().horizontalAdvance(m_signed ? longest : longest.mid(1));
    return fieldSize(*this, (width + capital - 1) / capital);
}

// In whole numbers all points stand between thousands.
QString NumberEdit::withComma(const QString& typed) const {
    return m_signed ? semPONTOS(typed, m_decimals) : QString(typed).remove('.');
}

bool NumberEdit::takes(const QString& text) const {
    static const QRegularExpression form(QStringLiteral("^-?[0-9.]*(,[0-9]*)?$"));
    if (!form.match(text).hasMatch()) return false;
    const QString number = withComma(text).remove('-');
    const QString whole = number.section(',', 0, 0);
    const qsizetype decimals = number.section(',', 1).size();
    if (!m_signed) return whole.size() <= m_integers && whole.toLongLong() <= std::numeric_limits<int>::max();
    // "1.23" is on its way to "1.234,00".
    const bool mayPartThousands = !text.contains(',') && whole.size() <= 3 && decimals <= 2;
    return whole.size() <= m_integers && (decimals <= m_decimals || mayPartThousands);
}

// "R$ 1.234,5000" comes from another program. A number that has no room is not shortened to another one.
QString NumberEdit::take(const QString& text) {
    static const QRegularExpression form("^\\s*(-?)\\s*(R\\$)?\\s*(-?[0-9., ]+)%?\\s*$"),
        zeros(",(\\d*?)0*$");
    const auto parts = form.match(text);
    QString number = parts.captured(1) + parts.captured(3).trimmed();
    const bool hasBlanks = number.contains(' ');  // as points have them: "1 500,00"
    number.replace(' ', '.');
    if (!isClear(number, m_signed) || (hasBlanks && !isGrouped(number))) return text;
    // A point alone is read as if it had been typed, unless there is more that tells what it means.
    const bool isAmount = hasBlanks || !parts.captured(2).isEmpty() || number.contains(',');
    if (!m_signed || (isGrouped(number) && isAmount)) number.remove('.');
    if (!isGrouped(number)) number.replace('.', ',');
    number.replace(zeros, ",\\1");
    if (number.endsWith(',')) number.chop(1);
    return !number.isEmpty() && MaskedEdit::take(number).isEmpty() ? QString() : text;
}

QString NumberEdit::capacity() const {
    const QString decimals = m_decimals ? QString(" e %1 decimais").arg(m_decimals) : QString();
    return QString("Este campo recebe números de até %1 algarismos%2.").arg(m_integers).arg(decimals);
}

void NumberEdit::hintAtCapacity() const {
    showHint(*this, capacity());
}

void NumberEdit::keyPressEvent(QKeyEvent* event) {
    const QString before = text();
    const bool isReplaced = hasSelectedText(),
               isDigit = event->text().size() == 1 && event->text()[0].isDigit();
    if (isReplaced && isDigit) m_lacksDigit = false;  // it may be the same again
    {
        const QScopedValueRollback pressing(m_hasKey, true),
            typing(m_isTypingWhole, isDigit && !withComma(before.left(cursorPosition())).contains(','));
        MaskedEdit::keyPressEvent(event);
    }
    if (text() != before && (isReplaced || text().size() < before.size())) m_lacksDigit = false;
}

double NumberEdit::typedValue() const {
    return FLOAT_ROUND(STR_FLOAT_GERAL(withComma(text())), m_decimals);
}

double NumberEdit::value() const {
    return m_typed ? typedValue() : m_value;
}

QString NumberEdit::shownAs(double value) const {
    static const QLocale brazilian(QLocale::Portuguese, QLocale::Brazil);
    return brazilian.toString(FLOAT_ROUND(value, m_decimals), 'f', m_decimals);
}

void NumberEdit::setValue(double value) {
    // First, for whoever follows the text reads the value.
    m_value = value;
    m_typed = m_lacksDigit = false;
    const QString text = shownAs(value);
    show(hasFocus() ? QString(text).remove('.') : text);
}

bool NumberEdit::typeValue(double value) {
    const QString typed = shownAs(value).remove('.');
    if (!takes(typed)) return false;
    selectAll();
    insert(typed);
    selectAll();
    m_lacksDigit = false;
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
}

void NumberEdit::focusOutEvent(QFocusEvent* event) {
    if (staysInWindow(*event) && isClear(text(), m_signed) && !mayBeThousands() && !m_lacksDigit)
        setValue(value());
    MaskedEdit::focusOutEvent(event);
}

// 1.500 bricks, or 1.500 kg as scales show it: a thousand times as much.
bool NumberEdit::mayBeThousands() const {
    return m_typed && isGrouped(text()) && !text().contains(',') && withComma(text()).contains(',');
}

// 1250 km are not 125, whoever types without looking.
bool NumberEdit::leave() {
    if (m_lacksDigit) return refuse(*this, capacity() + " Corrija-o.");
    if (mayBeThousands())
        return refuse(*this,
                      QString("Digite %1 ou %2.").arg(QString(text()).remove('.'), withComma(text())));
    if (!m_typed || isClear(text(), m_signed)) return true;
    return refuse(*this, m_signed ? "Confira os pontos e a vírgula deste número."
                                  : "Este campo recebe só números inteiros.");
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
