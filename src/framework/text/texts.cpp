#include "framework/text/texts.h"

#include "framework/text/conversions.h"

namespace {

bool isDigit(QChar c) {
    return c >= '0' && c <= '9';
}
bool isLetter(QChar c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

QString withoutLeadingBlanks(QString text) {
    while (!text.isEmpty() && text[0] <= ' ') text.remove(0, 1);
    return text;
}

// Codes are filled with zeros or keep their last characters; a width of 0 leaves them.
QString fitCode(const QString& code, int width) {
    return width > 0 ? TznOBRVCL::STRtoSTR_ZEROS(code, width) : code;
}

// Counts a code character up, digits before letters. True when it starts again at "0".
bool countUp(QChar& c) {
    const char16_t next = c.unicode() + 1;
    const bool isOver = next > u'Z';
    c = isOver || next < u'0' ? u'0' : next > u'9' && next < u'A' ? u'A' : next;
    return isOver;
}

}  // namespace

QString withoutTrailingBlanks(QString text) {
    while (!text.isEmpty() && text.back() <= ' ') text.chop(1);
    return text;
}

QString STR_AJUSTA(const QString& text, int width, TladoPOSICAO alignment, TladoPOSICAO trim,
                   TcontCAMPO empty) {
    QString result = trim == ladoDIREITO    ? withoutTrailingBlanks(text)
                     : trim == ladoESQUERDO ? withoutLeadingBlanks(text)
                                            : text.trimmed();
    if (TznOBRVCL::ISSTREMPTY(result)) {
        if (empty == contRETORNA_VAZIO) return {};
        if (empty == contCOMPLEMENTO_PADRAO) result = QStringLiteral("-----");
    }
    if (alignment == ladoDIREITO) return TznOBRVCL::COPY_RIGHT(result, width).rightJustified(width);
    return SIS_LEFTF(result, width);
}

QString SPACE(int count) {
    return QString(qMax(count, 0), ' ');
}

QString SIS_LEFTF(const QString& text, int width) {
    return text.leftJustified(width, ' ', true);
}

QString SUBSTRF(const QString& text, int start, int width) {
    return SIS_LEFTF(text.mid(start - 1, width), width);
}

QString SUBSTRV(const QString& text, int start, int width) {
    return withoutTrailingBlanks(text.mid(start - 1, width));
}

QString OBR_CENTRALIZA(const QString& text, int width) {
    const QString trimmed = text.trimmed();
    const int room = width - static_cast<int>(trimmed.size());
    return room <= 0 ? trimmed : SPACE(room / 2) + trimmed + SPACE(room - room / 2);
}

QString JUNCAOdeSTRINGS(const QString& text, const QString& appended, const QString& separator) {
    const QString start = text.trimmed();
    return start + (start.isEmpty() || appended.isEmpty() ? QString() : separator) + appended;
}

QString ifGiven(const QString& caption, const QString& value) {
    return value.isEmpty() ? QString() : caption + value;
}

QString laidOut(const QString& text, QStringView mask) {
    QString result;
    qsizetype next = 0;
    for (const QChar c : mask) {
        if (c != '#')
            result += c;
        else if (next < text.size())
            result += text[next++];
    }
    return result;
}

int POS_RIGHT(const QString& part, const QString& text) {
    return part.isEmpty() ? 0 : static_cast<int>(text.lastIndexOf(part)) + 1;
}

int QTDEdeOCORRENCIAS(QChar character, const QString& text) {
    return static_cast<int>(text.count(character));
}

QString STUFF_COMPLEMENTA(const QString& text, const QString& substitute, const QString& replaced,
                          int maximum) {
    QString result = text;
    const qsizetype position = replaced.isEmpty() ? -1 : text.indexOf(replaced);
    if (position >= 0) result.replace(position, replaced.size(), substitute);
    return result.left(maximum);
}

QString STUFF_BASICO(const QString& text, const QString& part, int column, int count) {
    // Only a replacement starts at the column itself; cutting out and inserting happen behind it.
    const bool isReplacement = count > 0 && !part.isEmpty();
    const int start = qMax(isReplacement ? column - 1 : column, 0);
    return text.left(start) + part + text.mid(start + count);
}

QString SIS_TIRA_CRLF(const QString& text) {
    return QString(text).remove("\r\n");
}

QString SIS_TIRASTRING(const QString& text, int width) {
    QString letters;
    std::copy_if(text.begin(), text.end(), std::back_inserter(letters), isLetter);
    return width < 0 ? letters : SIS_LEFTF(letters, width);
}

QString SIS_TIRANUMERO(const QString& text, TladoPOSICAO side, int width) {
    const QString trimmed = text.trimmed();
    const bool fromStart = side == ladoESQUERDO;
    QString digits;
    for (qsizetype i = 0; i < trimmed.size(); ++i) {
        const QChar c = fromStart ? trimmed[i] : trimmed[trimmed.size() - 1 - i];
        if (c == '.') continue;
        if (!isDigit(c)) break;
        digits.insert(fromStart ? digits.size() : 0, c);
    }
    return fitCode(digits, width);
}

QString SIS_CHRLIMPA(const QString& text, int width, TchrFUNCAO part) {
    const qsizetype hyphen = text.lastIndexOf('-');
    QString chosen = text;
    if (part == chrSO_PRINCIPAL) chosen = text.left(hyphen);
    if (part == chrSO_DAC) chosen = hyphen < 0 ? QString() : text.mid(hyphen + 1);
    QString code;
    for (const QChar c : chosen)
        if (isDigit(c) || isLetter(c)) code += c;
    return fitCode(code, width);
}

QString EXTRAE_NUMEROS(const QString& text) {
    QString digits;
    digits.reserve(text.size());
    std::copy_if(text.begin(), text.end(), std::back_inserter(digits), isDigit);
    return digits;
}

int CAMPOEDITADOtoINTEIRO(const QString& text) {
    return EXTRAE_NUMEROS(text).toInt();
}

QString CAMPOEDITADOtoSTRING(const QString& text, int maximum) {
    return text.trimmed().remove('.').remove(' ').left(maximum);
}

QString withoutAccents(QString text) {
    for (QChar& c : text)
        if (c.unicode() >= 0xC0 && c.decompositionTag() == QChar::Canonical) c = c.decomposition()[0];
    return text;
}

QString SUBSTITUI_CARACTERES_ESPECIAIS(const QString& text) {
    QString result = withoutAccents(text);
    for (QChar& c : result) {
        if (c == '&') c = 'e';
        if (c == '\'') c = '"';
        if (c.unicode() > 160) c = '.';
    }
    return result;
}

QString OBR_STRINGLIMPA(const QString& text) {
    return SUBSTITUI_CARACTERES_ESPECIAIS(text).remove(' ').toUpper();
}

bool VERIFICAseEhDIGITO(const QString& text) {
    return !text.isEmpty() && isDigit(text[0]);
}
bool VERIFICAseEhALFA(const QString& text) {
    return !text.isEmpty() && isLetter(text[0]);
}
bool VERIFICAseEhLOWER(const QString& text) {
    return !text.isEmpty() && text[0] >= 'a' && text[0] <= 'z';
}

bool VERIFICAseCAMPOREDUNDANTE(const QString& text) {
    const QString digits = EXTRAE_NUMEROS(text);
    return digits.size() >= 2 && digits.count(digits[0]) == digits.size();
}

bool VERIFICAseCAMPONUMERICO(const QString& text) {
    return std::all_of(text.begin(), text.end(), isDigit) && text.count('0') < text.size();
}

QString OBR_SOMA_STRING(const QString& code) {
    QString next = code.rightJustified(2, '0');
    if (countUp(next[1])) countUp(next[0]);
    return next;
}

QString APURA_PROXIMA_CHAVE_GERAL(const QString& key) {
    QString next = key;
    qsizetype i = next.size() - 1;
    while (i >= 0 && !isDigit(next[i])) --i;
    while (i >= 0 && next[i] == '9') next[i--] = '0';
    if (i < 0 || !isDigit(next[i])) return next;
    next[i] = QChar(next[i].unicode() + 1);

    // Keys that end in a month go on in January.
    if (i >= 6 && next.mid(i - 2, 3) == "/13") {
        const int year = next.mid(i - 6, 4).toInt();
        if (year >= 2000 && year <= 2049) next.replace(i - 6, 7, QString::number(year + 1) + "/01");
    }
    return next;
}

QString INFORMAcodigoINEXISTENTE(const QString& code) {
    return TznOBRVCL::ISSTREMPTY(code) ? "<== Não informado" : code + " - CÓDIGO INEXISTENTE";
}

QString BOLtoSTR(bool value) {
    return value ? "S" : "N";
}
