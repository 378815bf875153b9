// The calculator that amounts open with F4.
#pragma once

#include <QDialog>
#include <QLabel>

// What happens to the display, key by key; each operator works out the one before it.
class Calculator {
  public:
    // Digits, comma or point, "+-*/=%", "±", "C" for everything, "X" for the display, backspace. False: the
    // display is full.
    [[nodiscard]] bool press(QChar key);
    const QString& display() const { return m_display; }
    double value() const;  // 0 while it shows "Erro"
    bool isInError() const { return m_state == Error; }

  private:
    enum State { First, Typing, Error };  // First: the next digit begins a new number
    bool type(QChar character);
    void calculate(QChar next);
    void show(double result);

    QString m_display = "0";
    double m_operand = 0;
    QChar m_operator;
    State m_state = First;
};

// Accepted when the value is to go into the field.
class TFRMCALCULADORA : public QDialog {
  public:
    TFRMCALCULADORA();
    int exec() override;
    double vtVALRESULT = 0;

  protected:
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void press(QChar key);

    Calculator m_calculator;
    QLabel* m_result;
};
