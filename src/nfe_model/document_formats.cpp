#include "nfe_model/document_formats.h"

#include <QCoreApplication>
#include <QStringList>

#include "framework/codes/fiscal/state_registration.h"
#include "framework/text/decimal.h"
#include "framework/text/texts.h"
#include "nfe_model/access_key.h"
#include "nfe_model/code_conversion.h"
#include "nfe_model/document.h"
#include "nfe_model/document_numbers.h"
#include "nfe_model/xml_text.h"
#include "platform/files/stored_path.h"

namespace {

QString inGroupsOfFour(const QString& digits) {
    QStringList groups;
    for (qsizetype i = 0; i < digits.size(); i += 4) groups << digits.mid(i, 4);
    return groups.join(' ');
}

// A year of two digits, from last year to next year
bool isRecentYear(const QString& digits) {
    const int distance = (digits.toInt() - QDate::currentDate().year() % 100 + 100) % 100;
    return distance <= 1 || distance == 99;
}

bool endsInCheckDigit(const QString& digits, int first = 2, int last = 9) {
    return DigitoModulo11(QStringView(digits).chopped(1), first, last) == digits.back().digitValue();
}

}  // namespace

namespace DFeUtil {

void EstaVazio(const QString& text, const QString& message) {
    if (EstaVazio(text)) throw EDFeException(message);
}

void EstaZerado(int number, const QString& message) {
    if (number == 0) throw EDFeException(message);
}

void TamanhoIgual(const QString& text, int length, const QString& message) {
    if (!TamanhoIgual(text, length)) throw EDFeException(message);
}

void TamanhoIgual(int number, int length, const QString& message) {
    TamanhoIgual(QString::number(number), length, message);
}

QString padC(const QString& text, int length, QChar fill) {
    const QString cut = text.left(length);
    return cut.rightJustified(cut.size() + (length - cut.size()) / 2, fill).leftJustified(length, fill);
}

QString FormatarCEP(const QString& code) {
    const QString digits = CompletarZeros(SoDigitos(code), 8);
    return digits.toInt() == 0 ? Espacos(9) : laidOut(digits, u"#####-###");
}

// The newer numbers of companies have letters, and stay as they are.
static bool hasLetters(const QString& number) {
    return std::ranges::any_of(number, [](QChar sign) { return sign.isLetter(); });
}

QString FormatarCNPJ(const QString& number) {
    if (number.isEmpty() || hasLetters(number)) return number;
    return laidOut(SoDigitos(number), u"##.###.###/####-##");
}

QString FormatarCPF(const QString& number) {
    return number.isEmpty() ? QString() : laidOut(SoDigitos(number), u"###.###.###-##");
}

QString FormatarCNPJCPF(const QString& number) {
    if (hasLetters(number)) return number;
    const QString digits = SoDigitos(number);
    return digits.size() == 14 ? FormatarCNPJ(digits) : FormatarCPF(digits);
}

QString FormatarFone(const QString& number) {
    QString digits = SoDigitos(number);
    while (digits.startsWith('0')) digits.remove(0, 1);
    if (digits.isEmpty()) return {};
    if (digits.startsWith("800")) return laidOut(digits, u"0###-###-####");
    switch (digits.size()) {
        case 8:
            return laidOut(digits, u"(  )####-####");
        case 9:
            return laidOut(digits, digits.startsWith('9') ? u"(  )#####-####" : u"(0#)####-####");
        case 12:
            return laidOut(digits, u"(####)####-####");
        case 13:
            return laidOut(digits, u"(####)#####-####");
    }
    const QString filled = AjustarEsquerda(digits, 12, '0');
    return filled.startsWith("00") ? laidOut(filled.mid(2), u"(##)####-####")
                                   : laidOut(filled.mid(1), u"(##)#####-####");
}

QString FormatarIE(const QString& registration, const QString& state) {
    return printedStateRegistration(registration, state);
}

QString FormatarPlaca(const QString& plate) {
    return laidOut(plate, u"###-####");
}

QString FormatarChaveAcesso(const QString& key) {
    QString signs = key.startsWith("NFe") ? key.mid(3) : key;
    signs.removeIf([](QChar sign) { return !sign.isLetterOrNumber(); });
    return inGroupsOfFour(signs.left(44));
}

QString FormatarNumeroDocumentoFiscal(const QString& number) {
    return laidOut(CompletarZeros(number, 9), u"###.###.###");
}

QString FormatarNumeroDocumentoFiscalNFSe(const QString& number) {
    return laidOut(CompletarZeros(number, 15), u"####.###########");
}

QString FormatDate(const QDate& date) {
    return date.toString("dd/MM/yyyy");
}

QString FormatDate(const QString& date) {
    return FormatDate(StringToDate(date));
}

QString FormatDateTime(const QString& moment) {
    return NotaUtil::StringToDateTime(moment).toString("dd/MM/yyyy HH:mm:ss");
}

QDate StringToDate(const QString& text) {
    return TznOBRVCL::CTOD(text);
}

QTime StringToTime(const QString& text) {
    return QTime::fromString(text.trimmed(), text.count(':') > 1 ? "H:m:s" : "H:m");
}

QString FormatFloat(double value, const QString& picture) {
    static const QString places = "0#,.";
    const auto isPlace = [](QChar c) { return places.contains(c); };
    const auto first = std::find_if(picture.begin(), picture.end(), isPlace) - picture.begin();
    const auto last =
        picture.size() - (std::find_if(picture.rbegin(), picture.rend(), isPlace) - picture.rbegin());
    if (first >= last) return picture;
    const QString number = picture.mid(first, last - first);
    const QString wholePlaces = number.section('.', 0, 0);
    const QString decimalPlaces = number.section('.', 1, 1).remove(',');

    QString text = QString::fromStdString(decimalText(value, int(decimalPlaces.size()), Places::Round));
    const QString sign = text.startsWith('-') ? "-" : "";
    text.remove('-');
    QString whole = text.section('.', 0, 0);
    QString decimals = text.section('.', 1, 1);
    while (!decimals.isEmpty() && decimals.endsWith('0') && decimalPlaces[decimals.size() - 1] == '#')
        decimals.chop(1);
    if (whole == "0") whole.clear();
    whole = whole.rightJustified(wholePlaces.count('0'), '0');
    if (number.contains(',')) {
        for (qsizetype i = whole.size() - 3; i > 0; i -= 3) whole.insert(i, '.');
    }
    return picture.left(first) + sign + whole + (decimals.isEmpty() ? "" : ',' + decimals) +
           picture.mid(last);
}

double StringToFloat(const QString& text, bool* ok) {
    return text.trimmed().replace(',', '.').toDouble(ok);
}

double StringToFloatDef(const QString& text, double otherwise) {
    bool ok = false;
    const double value = StringToFloat(text, &ok);
    return ok ? value : otherwise;
}

QString TrataString(const QString& text) {
    return FiltraTextoXML(true, withoutAccents(text), false);
}

QString TrataString(const QString& text, int length) {
    return TrataString(text.left(length));
}

QString CollateBr(const QString& text) {
    return withoutAccents(text).toUpper();
}

QString UpperCase2(const QString& text) {
    return text.toUpper().replace(u'Ý', u'Y').replace(u'Ÿ', u'Y');
}

bool ValidaUFCidade(int state, int municipality) {
    return QString::number(state).left(2) == QString::number(municipality).left(2);
}

void ValidaUFCidade(int state, int municipality, const QString& message) {
    if (!ValidaUFCidade(state, municipality)) throw EDFeException(message);
}

QString Modulo11(const QString& digits, int first, int last) {
    const int digit = DigitoModulo11(digits, first, last);
    return digit < 0 ? QString() : QString::number(digit);
}

bool ValidaDIDSI(const QString& number) {
    const QString digits = SoDigitos(number);
    return (digits.size() == 11 || digits.size() == 12) && (digits[0] == '2' || digits[0] == '4') &&
           isRecentYear(digits.mid(1, 2)) && endsInCheckDigit(digits);
}

bool ValidaDIRE(const QString& number) {
    const QString digits = SoDigitos(number);
    return digits.size() == 12 && isRecentYear(digits.left(2));
}

bool ValidaRE(const QString& number) {
    return ValidaDIRE(number) && SoDigitos(number).right(3) != "000";
}

bool ValidaDrawback(const QString& number) {
    QString digits = SoDigitos(number);
    if (digits.size() == 11) digits.remove(0, 2);
    return digits.size() == 9 && isRecentYear(digits.left(2)) && endsInCheckDigit(digits);
}

bool ValidaSUFRAMA(const QString& number) {
    static const QStringList sectors = {"01", "02", "10", "11", "20", "60"};
    static const QStringList places = {"01", "10", "30"};
    QString digits = SoDigitos(number);
    if (digits.size() < 9) digits.prepend('0');
    return digits.size() == 9 && sectors.contains(digits.left(2)) && places.contains(digits.mid(6, 2)) &&
           endsInCheckDigit(digits);
}

bool ValidaRECOPI(const QString& number) {
    const QString digits = SoDigitos(number);
    return digits.size() == 20 && endsInCheckDigit(digits.left(19), 1, 18) && endsInCheckDigit(digits, 1, 19);
}

QString PathAplication() {
    return DiretorioComBarra(files::storedPath(QCoreApplication::applicationDirPath()));
}

}  // namespace DFeUtil

namespace NotaUtil {

QString ChaveAcesso(int state, const QDate& issued, const QString& cnpj, int series, int number, int code,
                    int model) {
    const QString key = IntToStrZeros(state, 2) + issued.toString("yyMM") + cnpj + IntToStrZeros(model, 2) +
                        IntToStrZeros(series, 3) + IntToStrZeros(number, 9) + IntToStrZeros(code, 9);
    return key + Modulo11(key);
}

QString Modulo11(const QString& digits) {
    return DFeUtil::Modulo11(digits);
}

QString ExtraiCNPJChaveAcesso(const QString& key) {
    return ValidaChave(key) ? SoDigitos(key).mid(6, 14) : QString();
}

QString ExtraiModeloChaveAcesso(const QString& key) {
    return ValidaChave(key) ? SoDigitos(key).mid(20, 2) : QString();
}

QDateTime StringToDateTime(const QString& text) {
    for (const char* picture : {"d/M/yyyy H:m:s", "d/M/yyyy H:m", "d/M/yyyy"}) {
        const QDateTime moment = QDateTime::fromString(text.trimmed(), picture);
        if (moment.isValid()) return moment;
    }
    return {};
}

QString GerarChaveContingencia(const TNFe& note) {
    const TEndereco& place = note.Ide.tpNF == tnSaida ? note.Dest.EnderDest : note.Emit.EnderEmit;
    const bool abroad = note.Dest.EnderDest.UF == "EX";
    QString form = "0";
    for (const TcnvTipoEmissao contingency : {teContingencia, teFSDA, teSVCAN, teSVCRS}) {
        if (note.Ide.tpEmis == contingency) form = TpEmisToStr(contingency);
    }
    const TICMSTot& totals = note.Total.ICMSTot;
    const QString value = SoDigitos(QString::fromStdString(decimalText(totals.vNF, 2, Places::Round)));
    const QString key = (abroad ? "99" : IntToStrZeros(place.cMun / 100000, 2)) + form +
                        CompletarZeros(abroad ? "" : note.Dest.CNPJCPF, 14) + CompletarZeros(value, 14) +
                        (totals.vICMS != 0 ? '1' : '2') + (totals.vST != 0 ? '1' : '2') +
                        note.Ide.dEmi.toString("dd");
    return key + Modulo11(key);
}

QString FormatarChaveContigencia(const QString& key) {
    return inGroupsOfFour(SoDigitos(key).left(36));
}

QString PreparaCasasDecimais(int decimals) {
    return decimals > 0 ? "0." + QString(decimals, '0') : "0";
}

}  // namespace NotaUtil
