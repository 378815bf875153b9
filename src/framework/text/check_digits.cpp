#include "framework/text/check_digits.h"

#include "framework/state/options.h"
#include "framework/text/conversions.h"

// Letters count on from the digits in the order of their codes: "A" is 17.
static int valueOf(QChar character) {
    return character.unicode() - '0';
}

int OBR_SOMAparaDAC(const QString& weights, const QString& number, TdacTIPOSOMA kind) {
    if (weights.size() != number.size()) {
        TznOBRVCL::MENSAGEM(
            QString("OBR_SOMAparaDAC: PARÂMETROS INFORMADOS NÃO PODEM SER DE TAMANHOS DIFERENTES.\r\n"
                    "Pondera: %1  (%2)\r\nNúmero: %3  (%4)")
                .arg(weights, QString::number(weights.size()), number, QString::number(number.size())),
            somERRO);
        return 0;
    }
    int sum = 0;
    for (qsizetype i = 0; i < number.size(); ++i) {
        const int product = valueOf(number[i]) * valueOf(weights[i]);
        if (kind == dacSOMA_PRODUTO)
            sum += product;
        else if (product < 100)
            sum += product / 10 + product % 10;
    }
    return sum;
}

QString OBR_DAC10(const QString& weights, const QString& number, TdacTIPOSOMA kind) {
    return QString::number((10 - OBR_SOMAparaDAC(weights, number, kind) % 10) % 10);
}

QString OBR_DAC11(const QString& rule, const QString& weights, const QString& number) {
    const int sum = OBR_SOMAparaDAC(weights, number, dacSOMA_PRODUTO);
    if (rule == "001" || rule == "353" || rule == "409") {
        const int rest = (rule == "001" ? sum : sum * 10) % 11;
        return rest < 10 ? QString::number(rest) : rule == "001" ? "X" : "0";
    }
    const int rest = sum % 11;
    if (rest > 1) return QString::number(11 - rest);
    if (rule == "237") return rest == 1 ? "P" : "0";
    if (rule == "347") return rest == 1 ? "0" : "1";
    return rule == "B" ? "1" : "0";
}

int DigitoModulo11(QStringView number, int first, int last) {
    int sum = 0;
    int weight = first;
    for (auto character = number.rbegin(); character != number.rend(); ++character) {
        const bool isDigit = *character >= '0' && *character <= '9';
        if (!isDigit && (*character < 'A' || *character > 'Z')) return -1;
        sum += valueOf(*character) * weight;
        weight = weight >= last ? 2 : weight + 1;
    }
    return sum % 11 < 2 ? 0 : 11 - sum % 11;
}

bool endsInCheckDigits(QStringView number, int last) {
    const int first = DigitoModulo11(number.chopped(2), 2, last);
    const int second = DigitoModulo11(number.chopped(1), 2, last);
    return second >= 0 && number.endsWith(QString::number(first) + QString::number(second));
}

bool OBR_CONSISTE_CODIGOdeBARRAS(const QString& code) {
    const QString digits = code.trimmed();
    if (digits.isEmpty()) return true;
    KMENS_GERAL.clear();
    if (digits.size() != 13) {
        KMENS_GERAL = "CÓDIGO DE BARRAS QUANDO INFORMADO PRECISA TER 13 DÍGITOS.";
        return false;
    }
    const QString dac = OBR_DAC10("131313131313", digits.left(12), dacSOMA_PRODUTO);
    if (digits.right(1) != dac)
        KMENS_GERAL = "CÓDIGO DE BARRAS INFORMADO INVÁLIDO. DAC NÃO ESTÁ BATENDO.\r\nDac informado: " +
                      digits.right(1) + "\r\nDac calculado: " + dac;
    return KMENS_GERAL.isEmpty();
}

QString OBR_FATORVECTO(const QDate& dueDate) {
    qint64 days = QDate(1997, 10, 7).daysTo(dueDate);
    while (days > 9999) days -= 9000;
    return TznOBRVCL::INTtoSTR_ESPACOS(days, 4);
}
