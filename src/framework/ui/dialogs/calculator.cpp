#include "framework/ui/dialogs/calculator.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <cmath>

#include "framework/text/conversions.h"
#include "platform/ui/controls.h"
#include "platform/ui/dialogs.h"

namespace {

constexpr int MostCharacters = 25;

// All digits that a number is sure of, never with an exponent.
QString plainNumber(double value) {
    QString text = QString::number(value, 'g', 15);
    if (text.contains('e')) {
        text = QString::number(value, 'f', std::abs(value) < 1 ? MostCharacters - 3 : 0);
        while (text.contains('.') && (text.endsWith('0') || text.endsWith('.'))) text.chop(1);
    }
    return text.replace('.', ',');
}

struct Key {
    const char *name, *caption;
    char16_t key;
    int row, column;
    const char* hint = "";
};

constexpr Key Keys[] = {{"BTNINICIALIZA", "C", 'C', 0, 0, " Inicializa todos os valores "},
                        {"BTNCE", "CE", 'X', 0, 1, " Limpa o campo de entrada "},
                        {"BTNPERC", "%", '%', 0, 2},
                        {"BTNDIVIDE", "/", '/', 0, 3},
                        {"BTN7", "7", '7', 1, 0},
                        {"BTN8", "8", '8', 1, 1},
                        {"BTN9", "9", '9', 1, 2},
                        {"BTNMULT", "*", '*', 1, 3},
                        {"BTN4", "4", '4', 2, 0},
                        {"BTN5", "5", '5', 2, 1},
                        {"BTN6", "6", '6', 2, 2},
                        {"BTNMENOS", "-", '-', 2, 3},
                        {"BTN1", "1", '1', 3, 0},
                        {"BTN2", "2", '2', 3, 1},
                        {"BTN3", "3", '3', 3, 2},
                        {"BTNMAIS", "+", '+', 3, 3},
                        {"BTNSINAL", "±", u'±', 4, 0},
                        {"BTN0", "0", '0', 4, 1},
                        {"BTNDECI", ",", ',', 4, 2},
                        {"BTNIGUAL", "=", '=', 4, 3}};

}  // namespace

double Calculator::value() const {
    return QString(m_display).replace(',', '.').toDouble();
}

bool Calculator::press(QChar key) {
    key = key.toUpper();
    if (key == 'C') *this = Calculator();
    if (m_state == Error || key == 'C') return true;
    if (key == '.') key = ',';
    if (key.isDigit() || key == ',') return type(key);
    if (key == 'X') {
        m_display = "0";
    } else if (key == '\b') {
        m_display.chop(1);
        if (m_display.isEmpty() || m_display == "-") m_display = "0";
        m_state = Typing;
    } else if (key == u'±') {
        if (value() != 0) m_display = m_display.startsWith('-') ? m_display.mid(1) : "-" + m_display;
    } else if (key == '%') {
        show(value() * m_operand / 100);
        calculate(key);
    } else if (QStringLiteral("+-*/=").contains(key)) {
        calculate(key);
    }
    return true;
}

bool Calculator::type(QChar character) {
    if (m_state == First) m_display = "0";
    m_state = Typing;
    if (character == ',' && m_display.contains(',')) return true;
    if (character != ',' && m_display == "0") m_display.clear();
    if (m_display.size() >= MostCharacters) return false;
    m_display += character;
    return true;
}

void Calculator::calculate(QChar next) {
    if (m_state == Error) return;
    const double second = value();
    if (m_operator == '+') show(m_operand + second);
    if (m_operator == '-') show(m_operand - second);
    if (m_operator == '*') show(m_operand * second);
    if (m_operator == '/') show(m_operand / second);
    if (m_state == Error) return;
    m_state = First;
    m_operand = value();
    m_operator = next;
}

// A division by zero, or more than the display can hold, is no result.
void Calculator::show(double result) {
    const QString text = std::isfinite(result) ? plainNumber(result) : QString();
    const bool fits = !text.isEmpty() && text.size() <= MostCharacters;
    m_display = fits ? text : "Erro";
    if (!fits) m_state = Error;
}

TFRMCALCULADORA::TFRMCALCULADORA() : m_result(new QLabel("0")) {
    setWindowTitle("Calculadora ZUNO");
    auto* layout = new QGridLayout(this);
    layout->setSpacing(4);
    m_result->setObjectName("LBLRESULTADO");
    m_result->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_result->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    m_result->setAutoFillBackground(true);
    m_result->setBackgroundRole(QPalette::Base);
    m_result->setMargin(6);
    QFont digits = m_result->font();
    digits.setPointSizeF(digits.pointSizeF() * 1.5);
    m_result->setFont(digits);
    m_result->setMinimumWidth(QFontMetrics(digits).horizontalAdvance(QString(MostCharacters, '0')) + 20);
    layout->addWidget(m_result, 0, 0, 1, 4);

    // The keyboard always works on the display, never on a button: Enter is "=".
    m_result->setFocusPolicy(Qt::StrongFocus);
    m_result->setFocus();
    const auto add = [&](const char* name, const QString& caption, int row, int column, int columns) {
        auto* button = new Button(caption);
        button->setObjectName(name);
        button->setFocusPolicy(Qt::NoFocus);
        button->setAutoDefault(false);
        layout->addWidget(button, row, column, 1, columns);
        return button;
    };
    for (const Key& key : Keys) {
        Button* button = add(key.name, key.caption, key.row + 1, key.column, 1);
        button->setMinimumHeight(30);
        button->setToolTip(key.hint);
        connect(button, &QPushButton::clicked, this, [this, &key] { press(key.key); });
    }
    layout->setRowMinimumHeight(6, 6);
    Button* transfer = add("BTNTRANSF", "&Transferir Valor", 7, 0, 2);
    transfer->setToolTip(" Transfere o valor obtido para o campo ");
    connect(transfer, &QPushButton::clicked, this, [this] {
        if (m_calculator.isInError()) return TznOBRVCL::SIS_BEEP(somERRO);
        vtVALRESULT = m_calculator.value();
        accept();
    });
    connect(add("BTNFECHAR", "&Fechar Calculadora", 7, 2, 2), &QPushButton::clicked, this, &QDialog::reject);
    layout->setSizeConstraint(QLayout::SetFixedSize);
}

int TFRMCALCULADORA::exec() {
    return dialogs::run(*this);
}

void TFRMCALCULADORA::press(QChar key) {
    if (!m_calculator.press(key)) TznOBRVCL::SIS_BEEP(somERRO);
    m_result->setText(m_calculator.display());
}

void TFRMCALCULADORA::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape) return reject();
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) return press('=');
    if (!event->text().isEmpty()) press(event->text().at(0));
}
