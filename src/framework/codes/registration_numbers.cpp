#include "framework/codes/registration_numbers.h"

#include "framework/codes/fiscal/state_registration.h"
#include "framework/codes/fiscal/state_rules.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/check_digits.h"
#include "framework/text/contact_data.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"

namespace TzncnpjieTRATA {

namespace {

// Nobody has to think of Caps Lock for "isento".
QString inCapitals(const QString& number) {
    return number.trimmed().toUpper();
}

bool isMissingNumber(const QString& number) {
    const QString text = inCapitals(number);
    return text == u"ISENTO" || text == u"ILEGIVEL" || text == u".";
}

// Whether there is no message; an empty one leaves KMENS_GERAL alone.
bool answer(const QString& message, TmsgOPCAO option) {
    return message.isEmpty() || MENS_DBSEEK(message, option);
}

bool isZeros(const QString& text) {
    return text.count('0') == text.size();
}

QString cpfMessage(const QString& text) {
    if (EXTRAE_NUMEROS(text) != text) {
        return "C.P.F. CONTÉM CARACTERES NÃO NUMÉRICOS. DEVERÃO SER INFORMADOS SOMENTE NÚMEROS. INFORMADO: " +
               text;
    }
    if (endsInCheckDigits(text, 11) && !isZeros(text)) return {};
    return "C.P.F. INFORMADO ESTÁ INCORRETO: " + text + " DAC NÃO CONFERE.";
}

QString cnpjMessage(const QString& text) {
    const QString first = OBR_DAC11("G", "543298765432", text.left(12));
    const QString digits = first + OBR_DAC11("G", "6543298765432", text.left(12) + first);
    if (text.right(2) != digits) {
        return "C.N.P.J. INFORMADO ESTÁ INCORRETO: " + text + " DAC NÃO CONFERE(" + digits + ").";
    }
    return isZeros(text) ? "CNPJ NÃO PODE SER INFORMADO TODO ZERADO: " + text : QString();
}

// The message of a number whose last digit checks the others; empty when it is right.
QString lastDigitMessage(const QString& text, const QString& weights, const QString& name,
                         const QString& zeros) {
    if (isZeros(text)) return zeros;
    const QString digit = OBR_DAC11("G", weights, text.chopped(1));
    if (text.right(1) == digit) return {};
    return name + " DAC NÃO CONFERE.\r\nDac informado: " + text.right(1) + "\r\nDac calculado: " + digit;
}

struct RegistrationCheck {
    QString message;
    QString edited;
};

RegistrationCheck checkRegistration(const QString& registration, const QString& state,
                                    TtpinfOBRIG mandatory) {
    QString text = withoutTrailingBlanks(registration);
    const bool ruralProducer = state == u"SP" && text.startsWith('P', Qt::CaseInsensitive);
    if (ruralProducer) {
        text = 'P' + EXTRAE_NUMEROS(text);
    } else if (!isMissingNumber(text)) {
        text = SIS_CHRLIMPA(text, 0, chrCOMPLETO);
    }
    const QString digits = ruralProducer ? text.mid(1) : text;

    if (text.isEmpty()) {
        if (mandatory != tpinfOBRIGATORIO) return {{}, registration};
        return {"INSCRIÇÃO ESTADUAL NÃO FOI INFORMADA. OBRIGATÓRIA. PODERÁ SER \"ISENTO\".", registration};
    }
    if (isMissingNumber(text)) return {{}, registration};
    if (state.trimmed().isEmpty()) {
        return {"NÃO FOI INFORMADO O ESTADO PARA VALIDAR A INSCRIÇÃO ESTADUAL: " + registration,
                registration};
    }
    if (isZeros(text)) {
        return {"INSCRIÇÃO ESTADUAL NÃO PODE SER INFORMADA COM ZEROS. PODERÁ SER \"ISENTO\": " + registration,
                registration};
    }
    if (state == u"EX") {
        return {"PARA ESTADO \"EXTERIOR\" INSCRIÇÃO ESTADUAL DEVERÁ SER SEMPRE \"ISENTO\": " + registration,
                registration};
    }
    if (EXTRAE_NUMEROS(digits) != digits) {
        return {"INSCRIÇÃO ESTADUAL NÃO PODE CONTER LETRAS. PODERÁ SER \"ISENTO\": " + registration,
                registration};
    }

    const StateRegistrationResult result = checkStateRegistration(text, state);
    const QString edited = result.layout.isNull() ? registration : result.layout;
    if (result.valid) return {{}, edited};
    const QString reason = !result.message.isEmpty()
                               ? result.message
                               : "INSCRIÇÃO ESTADUAL INFORMADA ESTÁ INCORRETA - DAC NÃO CONFERE: " + text;
    return {"ESTADO: " + state + " - " + reason, edited};
}

}  // namespace

bool CGC_VALIDA(const QString& number, TtpinfOBRIG mandatory, TmsgOPCAO option) {
    REGISTRA("CGC_VALIDA");
    const QString text = number.trimmed();
    if (isMissingNumber(text)) return true;
    if (text.isEmpty()) {
        return mandatory != tpinfOBRIGATORIO ||
               answer("CNPJ/CPF NÃO FOI INFORMADO. OBRIGATÓRIO. PODERÁ SER \"ISENTO\".", option);
    }
    if (text.size() == 11) return answer(cpfMessage(text), option);
    if (text.size() == 14) return answer(cnpjMessage(text), option);
    return answer("NÃO IDENTIFICADO COMO C.P.F. NEM COMO C.N.P.J.: " + text, option);
}

TcnpjcpfCONTEUDO CGC_QUAL_CONTEUDO(const QString& number) {
    const QString text = inCapitals(number);
    if (text == u"ISENTO") return cnpjcpfISENTO;
    if (text.size() == 11) return cnpjcpfCPF;
    return text.size() == 14 ? cnpjcpfCNPJ : cnpjcpfOUTROS;
}

QString CGC_EDITA(const QString& number, TsaidaDIMENSAO size, TcnpjcpfSAIDAEDICAO prefix) {
    const bool reduced = size == saidaREDUZIDA;
    const QString text = number.trimmed();
    QString edited = number.isEmpty() ? "ISENTO" : number;
    QString kind;
    if (text.size() == 11) {
        edited = laidOut(text, u"###.###.###/##");
        kind = "CPF: ";
    } else if (text.size() == 14) {
        edited = laidOut(text, reduced ? u"############-##" : u"##.###.###/####-##");
        kind = "CNPJ: ";
    }
    if (prefix == cnpjcpfSEM_PREFIXO) kind.clear();
    return kind + SIS_LEFTF(edited, reduced ? 15 : 18);
}

QString CGC_SEM_EDICAO(const QString& number) {
    const QString text = number.trimmed();
    return text.size() == 11 || text.size() == 14 ? text : QString();
}

CGC_FISCAL CGC_FORMATA_FISCAL(const QString& number, TcgcFISCALSAIDA missing) {
    const QString text = inCapitals(number);
    const bool blanks = missing == cgcEMBRANCO;
    if (text.size() == 11) return {blanks ? text + "   " : "000" + text, "1", "01"};
    const QString nothing(14, blanks ? ' ' : '0');
    if (text.size() == 14) return {isZeros(text) ? nothing : text, "2", "02"};
    return {nothing, "3", text.startsWith(u"ISENTO") || text.startsWith(u"ILEGIVEL") ? "98" : "99"};
}

CGC_CAMPOS CGC_EXTRACAOdeCAMPOS(const QString& number, const QString& other) {
    const QString text = number.trimmed();
    if (text.size() == 11) return {text.left(9), "", text.right(2), "CPF", "Pessoa Fisica", "F"};
    if (text.size() == 14) {
        return {text.left(8), text.mid(8, 4), text.right(2), "CNPJ", "Pessoa Juridica", "J"};
    }
    return {other, "", "", text, "", ""};
}

bool IE_VALIDA(const QString& registration, const QString& state, TtpinfOBRIG mandatory, TmsgOPCAO option,
               QString* edited) {
    const RegistrationCheck check = checkRegistration(registration, state, mandatory);
    if (edited) *edited = check.message.isEmpty() ? SIS_LEFTF(check.edited, 16) : check.edited;
    return answer(check.message, option);
}

QString IE_EDITA(const QString& registration, const QString& state, TdeftamSAIDA size) {
    const QString edited = checkRegistration(registration, state, tpinfOPCIONAL).edited;
    return size == deftamTAMANHO_VARIAVEL ? edited.trimmed() : SIS_LEFTF(edited, 16);
}

TinscrestCONTEUDO IE_QUAL_CONTEUDO(const QString& registration) {
    const QString text = inCapitals(registration);
    if (text == u"ISENTO") return inscrestISENTO;
    return isMissingNumber(text) ? inscrestOUTROS : inscrestIE;
}

QString IE_FORMATA_FISCAL(const QString& registration) {
    const QString text = SIS_CHRLIMPA(inCapitals(registration), 0, chrCOMPLETO);
    return text.startsWith(u"ISENTO") || text.startsWith(u"ILEGIVEL") ? QString() : text;
}

INDICADOR_IE IDENTIFICA_INDICADORdaIEdoDESTINATARIO(const QString& state, const QString& registration,
                                                    const QString& taxpayer) {
    REGISTRA("IDENTIFICA_INDICADORdaIEdoDESTINATARIO");
    // Test notes go to a recipient without registration.
    const bool carriesNumber = state != u"EX" && znGERAL.KNFEmAMBIENTE != u"H";
    const QString text = inCapitals(registration);
    // The authority refuses a taxpayer without a number, and an identity card is none.
    const bool hasNone = text.isEmpty() || text == u"ILEGIVEL" || text == u"." || text.startsWith(u"RG") ||
                         (text == u"ISENTO" && hasRule(state, StateRule::NoExemptTaxpayers));
    if (carriesNumber && taxpayer != u"N" && !hasNone) {
        if (text == u"ISENTO") return {"2", "Contribuinte Isento de Inscrição", ""};
        return {"1", "Contribuinte de ICMS", SIS_CHRLIMPA(text, 0, chrCOMPLETO)};
    }
    return {"9", "Não Contribuinte", carriesNumber && !hasNone ? IE_FORMATA_FISCAL(text) : QString()};
}

QString VERIFICAseCONTRIBUINTEdeICMS(TcliCONTRIB function, const QString& registration,
                                     const QString& taxpayer) {
    const QString text = inCapitals(registration);
    if (taxpayer == u"N" || text.contains(u"ISENTO") || text.startsWith(u"RG")) return "N";
    const bool unknown = text.contains(u"ILEGIVEL") || text == u"." || text.isEmpty();
    return function == ctrCNPJGERAL && unknown ? "N" : "S";
}

bool SUFRAMA_VALIDA(const QString& registration, TtpinfOBRIG mandatory, TmsgOPCAO option) {
    REGISTRA("SUFRAMA_VALIDA");
    KMENS_GERAL.clear();
    const QString text = registration.trimmed();
    QString message;
    if (text.size() == 9) {
        message = lastDigitMessage(text, "98765432", "INSCRIÇÃO NA SUFRAMA INFORMADO ESTÁ INCORRETA.",
                                   "INSCRIÇÃO NA SUFRAMA NÃO PODE SER INFORMADO TODO ZERADO.");
    } else if (!registration.isEmpty()) {
        message =
            "NÃO IDENTIFICADO COMO INSCRIÇÃO NA SUFRAMA. DEVERÁ SER INFORMADO COM 9 DÍGITOS. INFORMADO: " +
            text;
    } else if (mandatory == tpinfOBRIGATORIO) {
        message = "INSCRIÇÃO NA SUFRAMA NÃO FOI INFORMADO. OBRIGATÓRIO.";
    }
    return answer(message, option);
}

bool CCM_VALIDA(const QString& registration, const QString& municipality, TtpinfOBRIG mandatory,
                TmsgOPCAO option) {
    REGISTRA("CCM_VALIDA");
    const QString text = registration.trimmed();
    if (isMissingNumber(text) || !VERIFICAseMESMO_MUNICIPIO(municipality, "SÃO PAULO", msgSEM_MENSAGEM))
        return true;
    KMENS_GERAL.clear();
    QString message;
    if (text.size() == 8) {
        message = lastDigitMessage(text, "8765432", "C.C.M. INFORMADO ESTÁ INCORRETO.",
                                   "C.C.M. NÃO PODE SER INFORMADO TODO ZERADO.");
    } else if (!text.isEmpty()) {
        message =
            "NÃO IDENTIFICADO COMO C.C.M. DE SÃO PAULO. DEVERÁ SER INFORMADO COM 8 DÍGITOS. Informado: " +
            text;
    } else if (mandatory == tpinfOBRIGATORIO) {
        message = "C.C.M. NÃO FOI INFORMADO. OBRIGATÓRIO.";
    }
    return answer(message, option);
}

QString CCM_EDITA(const QString& registration) {
    const QString text = registration.trimmed();
    if (text.size() == 8) return laidOut(text, u"#.###.###-#");
    return SIS_LEFTF(registration.isEmpty() ? "----" : registration, 11);
}

QString CNAE_EDITA(const QString& code) {
    const QString text = code.trimmed();
    if (text.isEmpty()) return "----";
    return text.size() == 7 ? laidOut(text, u"####-#/##") : text;
}

}  // namespace TzncnpjieTRATA
