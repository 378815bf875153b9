#include "framework/codes/fiscal/state_registration.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "framework/text/states.h"
#include "framework/text/texts.h"

namespace {

// All sums run over the last 14 digits, zeros in front; weights are written in hexadecimal.
constexpr int kPositions = 14;
constexpr std::string_view kTwoToNine = "65432987654320";
constexpr std::string_view kTwoToNineOfFirst = "54329876543200";
constexpr std::string_view kTwoToSeven = "87654327654320";

enum class Method {
    Complement,  // modulus less the remainder
    Remainder,
    TimesTen,   // remainder of ten times the sum
    DigitSums,  // complement; a product of two digits counts as the sum of them
};

struct CheckDigit {
    std::string_view weights = {};  // empty: there is no such digit
    int position = kPositions;
    Method method = Method::Complement;
    int modulus = 11;
};

enum Use : unsigned { Registers = 1, RuralProducers = 2, Documents = 4 };

struct DigitRule {
    std::string_view state;
    int length;
    CheckDigit check;
    CheckDigit secondCheck = {};
    int ten = 0;  // the digit written for a result of ten, and of eleven
    int eleven = 0;
    int added = 0;  // to the sum
    // First and second digits that documents accept; empty for any.
    std::string_view first = {};
    std::string_view second = {};
    unsigned use = Registers | Documents;
    // The numbers, without their last digit, for which the rule was made.
    int from = 0;
    int upTo = 99999999;
};

// Registers take the first rule that fits a number, documents any of them.
constexpr DigitRule kDigitRules[] = {
    {.state = "AC", .length = 9, .check = {kTwoToNine}, .first = "0", .use = Documents},
    {.state = "AC",
     .length = 13,
     .check = {kTwoToNineOfFirst, 13},
     .secondCheck = {kTwoToNine},
     .first = "0",
     .second = "1"},
    {.state = "AL", .length = 9, .check = {kTwoToNine, 14, Method::TimesTen}, .first = "2"},
    {.state = "AP", .length = 9, .check = {kTwoToNine}, .eleven = 9, .use = Registers, .upTo = 3000000},
    {.state = "AP", .length = 9, .check = {kTwoToNine}, .added = 5, .first = "0", .upTo = 3017000},
    {.state = "AP",
     .length = 9,
     .check = {kTwoToNine},
     .eleven = 1,
     .added = 9,
     .first = "0",
     .from = 3017001,
     .upTo = 3019022},
    {.state = "AP", .length = 9, .check = {kTwoToNine}, .first = "0", .from = 3019023},
    {.state = "AM", .length = 9, .check = {kTwoToNine}, .first = "0"},
    {.state = "BA",
     .length = 8,
     .check = {kTwoToNineOfFirst, 14, Method::Complement, 10},
     .secondCheck = {"65432987654302", 13, Method::Complement, 10},
     .first = "0123458",
     .use = Documents},
    {.state = "BA",
     .length = 8,
     .check = {kTwoToNineOfFirst},
     .secondCheck = {"65432987654302", 13},
     .first = "679",
     .use = Documents},
    {.state = "CE", .length = 9, .check = {kTwoToNine}, .first = "0"},
    {.state = "DF",
     .length = 13,
     .check = {kTwoToNineOfFirst, 13},
     .secondCheck = {kTwoToNine},
     .first = "0",
     .second = "7"},
    {.state = "ES", .length = 9, .check = {kTwoToNine}, .first = "0"},
    {.state = "GO",
     .length = 9,
     .check = {kTwoToNine},
     .ten = 1,
     .use = Registers,
     .from = 10103105,
     .upTo = 10119997},
    {.state = "GO", .length = 9, .check = {kTwoToNine}, .first = "1"},
    {.state = "GO", .length = 9, .check = {kTwoToNine}, .eleven = 1, .first = "1", .use = Documents},
    {.state = "MA", .length = 9, .check = {kTwoToNine}, .first = "1"},
    {.state = "MT", .length = 11, .check = {kTwoToNine}},
    {.state = "MS", .length = 9, .check = {kTwoToNine}, .first = "2"},
    {.state = "MG",
     .length = 13,
     .check = {"01211212121200", 13, Method::DigitSums, 10},
     .secondCheck = {"032BA987654320"}},
    {.state = "PA", .length = 9, .check = {kTwoToNine}, .first = "1"},
    {.state = "PB", .length = 9, .check = {kTwoToNine}, .first = "1"},
    {.state = "PR", .length = 10, .check = {"76543276543200", 13}, .secondCheck = {kTwoToSeven}},
    {.state = "PE", .length = 14, .check = {"54321987654320"}, .eleven = 1, .first = "1"},
    {.state = "PE", .length = 9, .check = {kTwoToNineOfFirst, 13}, .secondCheck = {kTwoToNine}},
    {.state = "PI", .length = 9, .check = {kTwoToNine}, .first = "1"},
    {.state = "RJ", .length = 8, .check = {kTwoToSeven}},
    {.state = "RN", .length = 9, .check = {kTwoToNine, 14, Method::TimesTen}, .first = "2"},
    {.state = "RN", .length = 10, .check = {"0000A987654320", 14, Method::TimesTen}, .first = "2"},
    {.state = "RS", .length = 10, .check = {kTwoToNine}},
    // The first three digits of the short form name the municipality and do not count.
    {.state = "RO", .length = 9, .check = {"00000000654320"}, .eleven = 1, .use = Documents},
    {.state = "RO", .length = 14, .check = {kTwoToNine}, .eleven = 1},
    {.state = "RR", .length = 9, .check = {"00000123456780", 14, Method::Remainder, 9}, .first = "2"},
    {.state = "SC", .length = 9, .check = {kTwoToNine}},
    {.state = "SP",
     .length = 12,
     .check = {"001345678A0000", 11, Method::Remainder},
     .secondCheck = {"0032A987654320", 14, Method::Remainder}},
    {.state = "SP",
     .length = 12,
     .check = {"001345678A0000", 11, Method::Remainder},
     .use = RuralProducers | Documents},
    {.state = "SE", .length = 9, .check = {kTwoToNine}, .use = Documents},
    {.state = "SE", .length = 10, .check = {"00000987654320"}, .use = Registers},
    // The third and fourth digits of the long form tell the kind of taxpayer and do not count.
    {.state = "TO", .length = 11, .check = {"00098007654320"}, .use = Registers},
    {.state = "TO", .length = 9, .check = {kTwoToNine}},
};

int digitAt(const QString& digits, int position) {
    return digits.at(position - 1).unicode() - '0';
}

int weightAt(std::string_view weights, int position) {
    const char weight = weights[static_cast<size_t>(position) - 1];
    return weight >= 'A' ? weight - 'A' + 10 : weight - '0';
}

bool checkMatches(const DigitRule& rule, const CheckDigit& check, const QString& digits) {
    if (check.weights.empty()) return true;
    int sum = rule.added;
    for (int position = 1; position <= kPositions; ++position) {
        const int product = digitAt(digits, position) * weightAt(check.weights, position);
        sum += check.method == Method::DigitSums && product > 9 ? product - 9 : product;
    }
    int digit = 0;
    switch (check.method) {
        case Method::Remainder:
            digit = sum % check.modulus;
            break;
        case Method::TimesTen:
            digit = sum * 10 % check.modulus;
            break;
        default:
            digit = check.modulus - sum % check.modulus;
    }
    if (digit == 10) digit = check.modulus == 10 ? 0 : rule.ten;
    if (digit == 11) digit = rule.eleven;
    return digit == digitAt(digits, check.position);
}

bool fits(const DigitRule& rule, const QString& digits) {
    const int number = digits.chopped(1).right(8).toInt();
    return number >= rule.from && number <= rule.upTo;
}

bool digitsMatch(const DigitRule& rule, const QString& digits) {
    return checkMatches(rule, rule.check, digits) && checkMatches(rule, rule.secondCheck, digits);
}

struct Layout {
    QStringView state;
    int length;
    QStringView mask;  // each "#" takes the next character
    bool beginsWithStateCode = false;
};

// Of two layouts the last one also serves numbers of any other length.
constexpr Layout kLayouts[] = {
    {u"AC", 13, u"#####.###/###-##", true},
    {u"AL", 9, u"##.#.#####-#"},
    {u"AP", 9, u"##.######-#", true},
    {u"AM", 9, u"##.###.###-#"},
    {u"BA", 8, u"######-##"},
    {u"BA", 9, u"#######-##"},
    {u"CE", 9, u"########-#"},
    {u"DF", 13, u"##.######.###-##", true},
    {u"ES", 9, u"########-#"},
    {u"GO", 9, u"##.###.###-#"},
    {u"MA", 9, u"##.######-#", true},
    {u"MT", 11, u"##########-#"},
    {u"MS", 9, u"########-#", true},
    {u"MG", 13, u"###.###.###/####"},
    {u"PA", 9, u"##.######-#", true},
    {u"PB", 9, u"########-#"},
    {u"PR", 10, u"###.#####-##"},
    {u"PE", 14, u"######.#######-#"},
    {u"PE", 9, u"#######-##"},
    {u"PI", 9, u"########-#"},
    {u"RJ", 8, u"##.###.##-#"},
    {u"RN", 10, u"##.#.###.###-#"},
    {u"RN", 9, u"##.###.###-#"},
    {u"RS", 10, u"###/######-#"},
    {u"RO", 14, u"#############-#"},
    {u"RR", 9, u"########-#", true},
    {u"SC", 9, u"###.###.###"},
    {u"SE", 10, u"###.###.###-#"},
    {u"SP", 12, u"###.###.###.###"},
    {u"TO", 11, u"##.##.######-#"},
    {u"TO", 9, u"##.######-#"},
};
constexpr Layout kRuralProducerLayout{u"SP", 13, u"#-########.#/###"};

// Old registrations are written shorter than the form that the rules know.
QString inCurrentForm(const QString& text, const QString& state) {
    if (text.size() != 9) return text;
    if (state == u"MT") return "00" + text;
    if (state == u"SE") return u'0' + text;
    if (state == u"RO") return "00000000" + text.mid(3);
    if (state == u"BA" && text.startsWith(u'0')) return text.mid(1);
    return text;
}

const Layout* layoutOf(const QString& text, const QString& state, bool ruralProducer) {
    if (ruralProducer) return &kRuralProducerLayout;
    const Layout* found = nullptr;
    for (const Layout& layout : kLayouts) {
        if (layout.state != state) continue;
        found = &layout;
        if (layout.length == text.size()) break;
    }
    return found;
}

// A state's own code. Those of farmers in Goiás begin with 11; others came when a state ran out of numbers.
QStringList firstDigitsOf(const QString& state) {
    const QStringList own{stateOf(state)->registrationCode.toString()};
    if (state == u"GO") return own + QStringList{"11", "15", "20"};
    if (state == u"MS") return own + QStringList{"50"};
    if (state == u"PA") return own + QStringList{"75", "76", "77", "78", "79"};
    return own;
}

// The message for a number that cannot belong to the state, whatever its check digits; empty when it can.
QString formMessage(const QString& text, const QString& state, const Layout& layout) {
    if (state == u"TO" && !text.startsWith(u"29")) return "CÓDIGO DO ESTADO DEVE SER 29 (EE999999D).";
    if (text.size() != layout.length) {
        const QString length = state == u"TO" ? QString("9 ou 11") : QString::number(layout.length);
        return "INSCRIÇÃO ESTADUAL COM TAMANHO INCORRETO (" + length + ").";
    }
    const QStringList codes = firstDigitsOf(state);
    if ((layout.beginsWithStateCode || state == u"GO") && !codes.contains(text.left(2)))
        return (state == u"GO" ? "CÓDIGO DO ESTADO DEVE SER %1 (EE9999999)."
                               : QString("INSCRIÇÃO ESTADUAL - CÓDIGO DO ESTADO DEVE SER %1 (EE999...)."))
            .arg(codes.join(u" ou "));
    if (state == u"RS" && text.startsWith(u"000")) {
        return "CÓDIGO DO MUNICÍPIO INCORRETO (MMM9999999): 000\r\nDEVERÁ ESTAR ENTRE 001 E 999";
    }
    return {};
}

struct PrintedMask {
    QStringView state;
    int upToLength;  // of the registration
    QStringView mask;
};

constexpr int kAnyLength = 9999;
constexpr PrintedMask kPrintedMasks[] = {
    {u"AC", kAnyLength, u"##.###.###/###-##"},
    {u"AL", kAnyLength, u"#########"},
    {u"AP", kAnyLength, u"#########"},
    {u"AM", kAnyLength, u"##.###.###-#"},
    {u"BA", kAnyLength, u"#######-##"},
    {u"CE", kAnyLength, u"########-#"},
    {u"DF", kAnyLength, u"###########-##"},
    {u"ES", kAnyLength, u"#########"},
    {u"GO", kAnyLength, u"##.###.###-#"},
    {u"MA", kAnyLength, u"#########"},
    {u"MT", kAnyLength, u"##########-#"},
    {u"MS", kAnyLength, u"##.###.###-#"},
    {u"MG", kAnyLength, u"###.###.###/####"},
    {u"PA", kAnyLength, u"##-######-#"},
    {u"PB", kAnyLength, u"########-#"},
    {u"PR", kAnyLength, u"###.#####-##"},
    {u"PE", 9, u"#######-##"},
    {u"PE", kAnyLength, u"##.#.###.#######-#"},
    {u"PI", kAnyLength, u"#########"},
    {u"RJ", kAnyLength, u"##.###.##-#"},
    {u"RN", 9, u"##.###.###-#"},
    {u"RN", kAnyLength, u"##.#.###.###-#"},
    {u"RS", kAnyLength, u"###/#######"},
    {u"RO", 13, u"###.#####-#"},
    {u"RO", kAnyLength, u"#############-#"},
    {u"RR", kAnyLength, u"########-#"},
    {u"SC", kAnyLength, u"###.###.###"},
    {u"SE", kAnyLength, u"##.###.###-#"},
    {u"SP", kAnyLength, u"###.###.###.###"},
    {u"TO", 10, u"##.###.###-#"},
    {u"TO", 11, u"##.##.######-#"},
    {u"TO", kAnyLength, u"##.###.###-#"},
};

}  // namespace

StateRegistrationResult checkStateRegistration(const QString& registration, const QString& state) {
    const bool ruralProducer = state == u"SP" && registration.startsWith(u'P', Qt::CaseInsensitive);
    const QString text = inCurrentForm(registration, state);
    const Layout* layout = layoutOf(text, state, ruralProducer);
    StateRegistrationResult result;
    if (!layout) {
        result.message = "ESTADO INFORMADO NÃO IDENTIFICADO.";
        return result;
    }

    const bool severalForms = state == u"PE" || state == u"TO";
    if (!severalForms || layout->length == text.size()) result.layout = laidOut(text, layout->mask);
    if (state == u"PE" && layout->length != text.size()) return result;
    result.message = formMessage(text, state, *layout);
    if (!result.message.isEmpty()) {
        if (state == u"TO" && !text.startsWith(u"29")) result.layout = QString();
        return result;
    }
    if (state == u"BA") {
        // Bahia's numbers came with several digit rules over the years; none is enforced.
        result.valid = true;
        return result;
    }
    const QString digits = EXTRAE_NUMEROS(text);
    const QString aligned = digits.rightJustified(kPositions, u'0');
    for (const DigitRule& rule : kDigitRules) {
        if (state == rule.state.data() && rule.length == digits.size() && fits(rule, digits) &&
            rule.use & (ruralProducer ? RuralProducers : Registers)) {
            result.valid = digitsMatch(rule, aligned);
            break;
        }
    }
    return result;
}

bool isDocumentStateRegistration(const QString& registration, const QString& state, bool anyFirstDigits) {
    const QString text = registration.trimmed().toUpper();
    if (text == u"ISENTO" || text == u"EM ANDAMENTO") return true;
    if (state == u"EX" && (text.isEmpty() || text == QString(14, u'0'))) return true;
    if (text.isEmpty()) return false;

    const QString digits = EXTRAE_NUMEROS(text.left(30));
    return std::any_of(std::begin(kDigitRules), std::end(kDigitRules), [&](const DigitRule& rule) {
        if (state != rule.state.data() || !(rule.use & Documents) || digits.size() > rule.length)
            return false;
        const QString significant = digits.rightJustified(rule.length, u'0');
        const auto accepts = [&](std::string_view allowed, int position) {
            return anyFirstDigits || allowed.empty() ||
                   allowed.find(significant.at(position).toLatin1()) != std::string_view::npos;
        };
        return fits(rule, significant) && accepts(rule.first, 0) && accepts(rule.second, 1) &&
               digitsMatch(rule, significant.rightJustified(kPositions, u'0'));
    });
}

QString printedStateRegistration(const QString& registration, const QString& state) {
    if (registration.trimmed().toUpper() == u"ISENTO") return registration;
    const QString initials = state.toUpper();
    QStringView mask;
    if (initials == u"SP" && registration.size() >= 2 && registration.startsWith(u'P')) {
        mask = kRuralProducerLayout.mask;
    } else {
        const auto found = std::find_if(
            std::begin(kPrintedMasks), std::end(kPrintedMasks), [&](const PrintedMask& candidate) {
                return candidate.state == initials && registration.size() <= candidate.upToLength;
            });
        if (found == std::end(kPrintedMasks)) return registration.trimmed();
        mask = found->mask;
    }
    QString result(mask.size(), u' ');
    qsizetype next = registration.size();
    for (qsizetype i = mask.size() - 1; i >= 0; --i) {
        const QChar filler = next > 0 ? registration.at(next - 1) : QChar(u'0');
        result[i] = mask[i] == u'#' ? filler : mask[i];
        if (mask[i] == u'#') --next;
    }
    return result.trimmed();
}
