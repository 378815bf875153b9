#include "nfe_model/access_key.h"

#include <QRandomGenerator>
#include <QRegularExpression>

#include "nfe_model/document_numbers.h"
#include "nfe_model/key_reading.h"
#include "nfe_model/text_utilities.h"

namespace {

// Without "NFe" before it and marks between: digits, and the capitals that a CNPJ may have.
QString bare(QString key) {
    static const QRegularExpression others("^(NFe|CTe)|[^0-9A-Z]");
    return key.remove(others);
}

int codeFor(int code, int number, int digits) {
    if (code == codeZero) return 0;
    if (code == codeFromNumber) return CodigoNumericoDoNumero(number);
    if (code != randomCode) return code;
    return QRandomGenerator::global()->bounded(1, digits == 8 ? 99999999 : 999999999);
}

QString beginning(int state, const QString& cnpj, const QDate& issued, int number, int series, int model) {
    return IntToStrZeros(state, 2) + issued.toString("yyMM") + bare(cnpj).leftJustified(14, '0', true) +
           IntToStrZeros(model, 2) + IntToStrZeros(series, 3) + IntToStrZeros(number, 9);
}

// Without a date, or with a negative number, it has other than 43 digits and there is no key.
QString withCheckDigit(const QString& prefix, const QString& key) {
    const int digit = DigitoDaChave(key);
    return digit < 0 ? QString() : prefix + key + QString::number(digit);
}

}  // namespace

QString GeraChaveNFe(int state, int code, const QString& cnpj, const QDate& issued, int issueForm, int number,
                     int series, int model) {
    return withCheckDigit("NFe", beginning(state, cnpj, issued, number, series, model) +
                                     IntToStrZeros(issueForm, 1) +
                                     IntToStrZeros(codeFor(code, number, 8), 8));
}

QString GeraChaveLayout1(int state, int code, const QString& cnpj, const QDate& issued, int number,
                         int series, int model) {
    return withCheckDigit("CTe", beginning(state, cnpj, issued, number, series, model) +
                                     IntToStrZeros(codeFor(code, number, 9), 9));
}

int CodigoNumericoDoNumero(int number) {
    QString text = QString::number(number).repeated(10);
    for (int round = 0; round < 9; ++round) {
        int sum = 0;
        for (int i = 0; i < 9; ++i) sum += text[i].digitValue() * (i + 2);
        text.prepend(QString::number(sum % 11));
    }
    return text.left(8).toInt();
}

static bool isTaxNumber(const QString& issuer) {
    return issuer.size() == 11 ? ValidaCPF(issuer) : ValidaCNPJ(issuer);
}

bool ValidaChave(const QString& key) {
    const QString whole = bare(key);
    return whole.size() == 44 && DigitoDaChave(whole.left(43)) == whole[43].digitValue() &&
           ValidaCodigoUF(whole.left(2).toInt()) && ValidaAAMM(whole.mid(2, 4)) &&
           isTaxNumber(TchaveNfeTRATA::EMITENTEdaCHAVE(whole));
}

int DigitoDaChave(const QString& key) {
    const QString body = bare(key);
    return body.size() == 43 ? DigitoModulo11(body) : -1;
}

int DigitoFinalDaChave(const QString& key) {
    return key.right(1).toInt();
}

int CodigoNumericoDaChave(const QString& key, double version) {
    const QString whole = bare(key);
    return version >= 2 ? whole.mid(35, 8).toInt() : whole.mid(34, 9).toInt();
}
