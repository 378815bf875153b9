#include "framework/ui/ranges.h"

#include "framework/text/conversions.h"
#include "framework/ui/input_controls.h"
#include "platform/files/ansi_text.h"

using namespace TznOBRVCL;

// aligning

bool ALINHA_INTERVALO_DATA(TZNGETDATA& start, TZNGETDATA& end) {
    if (end.ASDATETIME().isNull())
        end.SetASDATETIME(start.ASDATETIME());
    else if (start.ASDATETIME().isNull())
        start.SetASDATETIME(KDATAINICIALdoSECULO);
    return start.ASDATETIME() > end.ASDATETIME();
}

bool ALINHA_INTERVALO_DATA(QDate& start, QDate& end) {
    if (end.isNull()) end = start;
    return start > end;
}

bool ALINHA_INTERVALO_FLOAT(TZNGETFLOAT& start, TZNGETFLOAT& end) {
    if (end.ASFLOAT() == 0) end.SetASFLOAT(start.ASFLOAT());
    return start.ASFLOAT() > end.ASFLOAT();
}

bool ALINHA_INTERVALOdeNUMERO(TZNGETINTEGER& start, TZNGETINTEGER& end) {
    if (end.ASINTEGER() == 0) end.SetASINTEGER(start.ASINTEGER());
    return start.ASINTEGER() > end.ASINTEGER();
}

bool ALINHA_INTERVALOdeNUMERO(int& start, int& end) {
    if (end == 0) end = start;
    return start > end;
}

bool ALINHA_INTERVALOdeNUMERO(double& start, double& end) {
    if (end == 0) end = start;
    return start > end;
}

bool ALINHA_INTERVALO_STRING(QLineEdit& start, QLineEdit& end) {
    if (!ISSTREMPTY(start.text()) && ISSTREMPTY(end.text())) end.setText(start.text());
    return start.text() > end.text();
}

bool ALINHA_INTERVALO_STRING(QString& start, QString& end) {
    if (!ISSTREMPTY(start) && ISSTREMPTY(end)) end = start;
    return start > end;
}

// filling open ends

void AJUSTA_STRING_LIMITE(QLineEdit& end, int width) {
    if (ISSTREMPTY(end.text())) end.setText(REPL("ÿ", width));
    // A mask may take nothing but digits.
    if (ISSTREMPTY(end.text())) end.setText(REPL("9", width));
}

void AJUSTA_STRING_LIMITE(QString& end, int width) {
    if (ISSTREMPTY(end)) end = REPL("ÿ", width);
}

void AJUSTA_LIMITEdeNUMERO(TZNGETINTEGER& end, int maximum) {
    if (end.ASINTEGER() == 0) end.SetASINTEGER(maximum);
}

void AJUSTA_LIMITEdeNUMERO(int& end, int maximum) {
    if (end == 0) end = maximum;
}

void AJUSTA_LIMITEdeNUMERO(double& end, double maximum) {
    if (end == 0) end = maximum;
}

void AJUSTA_DATAS_LIMITE(TZNGETDATA& start, TZNGETDATA& end) {
    if (start.ASDATETIME().isNull()) start.SetASDATETIME(KDATAINICIALdoSECULO);
    if (end.ASDATETIME().isNull()) end.SetASDATETIME(KDATAFINALdoSECULO);
}

void AJUSTA_DATAS_LIMITE(QDate& start, QDate& end) {
    if (start.isNull()) start = KDATAINICIALdoSECULO;
    if (end.isNull()) end = KDATAFINALdoSECULO;
}

// testing and naming

// Texts are ordered as in the tables, by page 1252, where nothing stands behind "ÿ".
bool SELECIONA_STRINGnoINTERVALO(const QString& text, const QString& start, const QString& end) {
    if (end == "QQ") return !text.isEmpty();
    const QByteArray key = files::toAnsi(text);
    return files::toAnsi(start) <= key && key <= files::toAnsi(end);
}

bool SELECIONA_DATAnoINTERVALO(const QDate& date, const QDate& start, const QDate& end) {
    const bool isEverything =
        start == KDATAINICIALdoSECULO && (end == KDATAFINALdoSECULO || end == KDATAINICIALdoSECULO);
    return isEverything || (!date.isNull() && start <= date && date <= end);
}

// Open ends are empty here. A day is told as one: "Dia 03/02/2026", "Até Dia 03/02/2026".
static QString inWords(const QString& first, const QString& last, const QString& unit = {}) {
    if (first.isEmpty()) return last.isEmpty() ? QString() : "Até " + unit + last;
    if (last.isEmpty()) return "A partir de " + first;
    return first == last ? unit + first : first + " a " + last;
}

QString rangeInWords(const QString& start, const QString& end) {
    if (start == "QQ") return "Todos";
    const QString first = ISSTREMPTY(start) ? QString() : start;
    return inWords(first, ISSTREMPTY(end) ? first : end.startsWith("ÿ") ? QString() : end);
}

// A dialog makes -999 to 999 of a range that was left open.
QString rangeInWords(int start, int end) {
    const auto text = [](int number) { return number > 0 ? QString::number(number) : QString(); };
    return start < 0 ? QString() : rangeInWords(text(start), text(end));
}

QString rangeInWords(double start, double end, int decimals) {
    const auto text = [=](double amount) {
        return amount == 0 ? QString() : FLOATtoSTR_ESPACOS(amount, 0, decimals);
    };
    return rangeInWords(text(start), text(end));
}

QString rangeInWords(const QDate& start, const QDate& end) {
    const auto text = [](const QDate& day) {
        return day == KDATAINICIALdoSECULO || day == KDATAFINALdoSECULO ? QString() : DtoBRANCO(day);
    };
    return inWords(text(start), text(end.isNull() ? start : end), "Dia ");
}

static QString behind(const QString& title, const QString& words) {
    return title.isEmpty() ? words : title + ": " + words;
}

QString MONTA_TEXTO(const QString& title, const QString& start, const QString& end) {
    const QString words = rangeInWords(start, end);
    return behind(title, words.isEmpty() ? "Não informado" : words);
}

QString MONTA_TEXTO(const QString& title, const QDate& start, const QDate& end) {
    const QString words = rangeInWords(start, end);
    return behind(title, words.isEmpty() ? "Não informada" : words);
}
