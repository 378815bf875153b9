#include "framework/text/amount_in_words.h"

#include "framework/text/conversions.h"
#include "framework/text/numbers.h"

namespace {

struct Words {
    const char* one;
    const char* many;
};

const char* const UNITS[] = {"",        "um ",        "dois ",      "tres ",    "quatro ",
                             "cinco ",  "seis ",      "sete ",      "oito ",    "nove ",
                             "dez ",    "onze ",      "doze ",      "treze ",   "quatorze ",
                             "quinze ", "dezesseis ", "dezessete ", "dezoito ", "dezenove "};
const char* const TENS[] = {"",           "dez ",      "vinte ",   "trinta ",  "quarenta ",
                            "cinquenta ", "sessenta ", "setenta ", "oitenta ", "noventa "};
const char* const HUNDREDS[] = {"",
                                "cento ",
                                "duzentos ",
                                "trezentos ",
                                "quatrocentos ",
                                "quinhentos ",
                                "seiscentos ",
                                "setecentos ",
                                "oitocentos ",
                                "novecentos "};

// Billions, millions, thousands; the currency and its cents follow.
const Words SCALES[] = {{"bilhao ", "bilhoes "}, {"milhao ", "milhoes "}, {"mil ", "mil "}};

// In the order of TtpmMOEDAS.
const Words CURRENCIES[] = {{"real ", "reais "},         {"cruzeiro real ", "cruzeiros reais "},
                            {"cruzeiro ", "cruzeiros "}, {"cruzado novo ", "cruzados novos "},
                            {"cruzado ", "cruzados "},   {"unidade de URV ", "unidades de URV "}};

QString groupInWords(int number) {
    if (number == 100) return "cem ";
    QString words = HUNDREDS[number / 100];
    const int rest = number % 100;
    if (!words.isEmpty() && rest != 0) words += "e ";
    if (rest < 20) return words + UNITS[rest];
    words += TENS[rest / 10];
    if (rest % 10 != 0) words += "e ";
    return words + UNITS[rest % 10];
}

QString amountInWords(double value, TtpmMOEDAS currency, TtipSOBRECENTAVOS cents) {
    const QString digits = TznOBRVCL::FLOATtoSTR_ESPACOS(value, 15, 2);
    QString text;
    const auto add = [&text](int number, const Words& unit) {
        if (number == 0) return;
        if (!text.isEmpty()) text += "e ";
        text += groupInWords(number) + (number == 1 ? unit.one : unit.many);
    };
    for (int i = 0; i < 3; ++i) add(digits.mid(3 * i, 3).toInt(), SCALES[i]);
    add(digits.mid(9, 3).toInt(), {"", ""});

    const double whole = FLOAT_TRUNCA(value, 0);
    const Words& unit = CURRENCIES[static_cast<int>(currency)];
    if (whole != 0) text += whole == 1 ? unit.one : unit.many;
    const bool isUrv = currency == tpmNAOIDENTIFICADA;
    if (cents == tipCOMCENTAVOS)
        add(digits.right(2).toInt(), isUrv ? Words{"centesimo", "centesimos"} : Words{"centavo", "centavos"});
    return text;
}

}  // namespace

void TvalEXTENSO::SIS_EXTENSO(double value, int width, TtipSOBRECENTAVOS cents) {
    if (width <= 0) width = 60;
    value = FLOAT_ROUND(value, 2);
    QString text = value > 999999999999.99 ? "VALOR NÃO COMPORTADO PELA CRIAÇÃO DE EXTENSO"
                   : value < 0             ? "VALOR NEGATIVO NÃO É TRATADO PELA CRIAÇÃO DE EXTENSO"
                                           : amountInWords(value, KQUALMOEDA, cents);
    text = '(' + text.trimmed() + ')';
    if (KTAMANHOdaLETRA == tamMAIUSCULO) text = text.toUpper();

    const auto takeLine = [&] {
        qsizetype end = text.size(), next = end;
        if (text.size() > width) {
            end = text.lastIndexOf(' ', width - 1);
            next = end + 1;
            if (end < 0) end = next = width;
        }
        const QString line = text.left(end).leftJustified(width, '*');
        text.remove(0, next);
        return line;
    };
    for (QString& line : vtTBEXTENSO) line = takeLine();
    for (furtherLines.clear(); !text.isEmpty();) furtherLines << takeLine();
}
