#include "finance/commitments/payment_bar_codes.h"

#include "finance/commitments/commitment.h"
#include "framework/state/trace.h"
#include "framework/text/check_digits.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"

namespace {

// The weights repeat from the last digit on.
QString weightsOf(const QString& digits, const QString& cycle) {
    return cycle.repeated(digits.size() / cycle.size() + 1).right(digits.size());
}

QString modulo10(const QString& digits) {
    return OBR_DAC10(weightsOf(digits, "12"), digits, dacSOMA_ALGARISMO);
}
QString modulo11OfBills(const QString& digits) {
    return OBR_DAC11({}, weightsOf(digits, "98765432"), digits);
}
QString generalDigitOfSlip(QString barCode) {
    barCode.remove(4, 1);
    return OBR_DAC11("B", weightsOf(barCode, "98765432"), barCode);
}

QString wrongPart(int part, const QString& typed, const QString& digit) {
    return QString("ERRO NA %1a. PARTE DO CÓDIGO DE BARRAS: %2\r\nDAC calculado pelo sistema: %3\r\n")
        .arg(QString::number(part), typed, digit);
}
QString wrongGeneralDigit(const QString& digit) {
    return "ERRO NO DAC GERAL DO CÓDIGO DE BARRAS DIGITADO.\r\nDAC calculado pelo sistema: " + digit + "\r\n";
}

// A slip is entered in the mask "99999.99999.99999.999999.99999.999999-9-aaaaaaaaaaaaaa". The reader pours
// the digits of the bar code into it; people type three fields with a check digit each, the general one, the
// due date and the value.
constexpr int kMaskLength = 54, kReadLength = 51;

QStringList typedFields(const QString& entered) {
    return {entered.mid(0, 11), entered.mid(12, 12), entered.mid(25, 12)};
}
QString withoutCheckDigit(const QString& field) {
    return field.chopped(1).remove(5, 1);
}

QString objectionToTypedFields(const QString& entered) {
    QString objection;
    const QStringList fields = typedFields(entered);
    for (int i = 0; i < fields.size(); ++i) {
        const QString digit = modulo10(withoutCheckDigit(fields[i]));
        if (digit != fields[i].right(1)) objection += wrongPart(i + 1, fields[i], digit);
    }
    return objection;
}

QString TRATAMENTOdoCODIGOdeBARRAS_BOLETO(const QString& entered, bool isRead) {
    REGISTRA("TRATAMENTOdoCODIGOdeBARRAS_BOLETO");
    if (isRead) return entered.left(kReadLength).remove('.').remove('-');
    const auto digitsOrZeros = [&](int start, int length) {
        const QString digits = EXTRAE_NUMEROS(entered.mid(start, length));
        return digits.size() == length ? digits : QString(length, '0');
    };
    QString digits;
    for (const QString& field : typedFields(entered)) digits += withoutCheckDigit(field);
    return digits.left(4) + entered[38] + digitsOrZeros(40, 4) + digitsOrZeros(44, 10) + digits.mid(4);
}

}  // namespace

QString INT_CONSISTE_CODIGOdeBARRASdosBOLETOS(TmanCONTACOM& commitment) {
    const bool isRead = commitment.ORICODBAR == u"L";
    const QString entered = commitment.CODBARBOL.leftJustified(kMaskLength);
    if (const qsizetype length = entered.trimmed().size(); isRead && length != kReadLength) {
        return "ERRO NA LEITURA DO CÓDIGO DE BARRAS PELO LEITOR ÓTICO. DEVERIA LER 51 CARACTERES. FORAM LIDOS: " +
               QString::number(length);
    }
    if (const QString objection = isRead ? QString() : objectionToTypedFields(entered); !objection.isEmpty())
        return objection;

    QString code = TRATAMENTOdoCODIGOdeBARRAS_BOLETO(entered, isRead);
    if (const QString digit = generalDigitOfSlip(code); digit != code.mid(4, 1))
        return wrongGeneralDigit(digit) + "DAC do boleto: " + code.mid(4, 1);
    if (code.mid(5, 4) == u"0000") {
        code.replace(5, 14,
                     OBR_FATORVECTO(commitment.campVECTOCOM) +
                         TznOBRVCL::FLOATtoSTR_ZEROS(FLOAT_ROUND(commitment.campVALTITCZ, 2), 10, 2));
        code.replace(4, 1, generalDigitOfSlip(code));
    }
    commitment.CODBARCOM = code;
    return {};
}

QString GERACAOdaLINHA_DIGITAVEL(const QString& barCode) {
    if (barCode.trimmed().isEmpty()) return "Não disponível";
    const auto field = [](const QString& digits) {
        return digits.left(5) + "." + digits.mid(5) + modulo10(digits);
    };
    return field(barCode.left(4) + barCode.mid(19, 5)) + " " + field(barCode.mid(24, 10)) + "  " +
           field(barCode.mid(34, 10)) + " " + barCode.mid(4, 1) + " " + barCode.mid(5, 14);
}

QString TRATAMENTOdoCODIGOdeBARRAS_TRIBUTO(TcbrtriFUNCAO function, const QString& typed) {
    const int length = function == cbrtriCODBARDIGtoREMESSAcomDAC ? 12 : 11;
    QString code;
    for (int block = 0; block < 4; ++block) code += typed.mid(13 * block, length);
    return code;
}

QString INT_CONSISTE_CODIGOdeBARRASdosTRIBUTOS(const QString& typed) {
    REGISTRA("INT_CONSISTE_CODIGOdeBARRASdosTRIBUTOS");
    const QString entered = typed.leftJustified(kMaskLength);
    // The third digit of a bill tells by which rule all its check digits are made.
    const auto checkDigit = entered[2] == u'8' || entered[2] == u'9' ? modulo11OfBills : modulo10;
    QString objection, code = TRATAMENTOdoCODIGOdeBARRAS_TRIBUTO(cbrtriCODBARDIGtoREMESSAsemDAC, entered);
    for (int block = 0; block < 4; ++block) {
        const QString digits = code.mid(11 * block, 11), typedDigit = entered.mid(13 * block + 11, 1);
        if (const QString digit = checkDigit(digits); digit != typedDigit)
            objection += wrongPart(block + 1, digits + "  " + typedDigit, digit);
    }
    if (const QString digit = checkDigit(code.remove(3, 1)); digit != entered[3])
        objection += wrongGeneralDigit(digit) + "DAC digitado: " + entered[3];
    return objection;
}
