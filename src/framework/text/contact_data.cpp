#include "framework/text/contact_data.h"

#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/states.h"
#include "framework/text/texts.h"

namespace {

bool isNumber(const QString& text) {
    return !text.isEmpty() && EXTRAE_NUMEROS(text) == text;
}

// What is wrong with an accountant's registration such as 1SP123456/O-3; empty when it is valid.
QString faultOfCrc(const QString& crc) {
    if (crc.isEmpty()) return "C.R.C. NÃO FOI INFORMADO.";
    if (crc.size() != 13) return "TAMANHO DO C.R.C. NÃO ESTÁ CORRETO. DEVERÁ TER 13 CARACTERES.";
    const QString kind = crc.left(1), state = crc.mid(1, 2), number = crc.mid(3, 6);
    const QString category = crc.mid(10, 1), digit = crc.mid(12, 1);
    if (kind != "1" && kind != "2")
        return "PRIMEIRO DÍGITO DO C.R.C. DEVERÁ SER 1 (PESSOA FÍSICA) OU 2 (PESSOA JURIDICA): " + kind;
    if (!stateOf(state)) return "ESTADO DE REGISTRO DO C.R.C. NÃO É UMA SIGLA DE ESTADO VÁLIDA: " + state;
    if (!isNumber(number)) return "NÚMERO DO REGISTRO DO C.R.C. CONTÉM CARACTERES NÃO NUMÉRICOS: " + number;
    if (!QStringLiteral("OTPS").contains(category))
        return "REGISTRO PROFISSIONAL (11 CARACTER DO C.R.C.) DEVERÁ SER O,T,P ou S: " + category;
    if (!isNumber(digit)) return "DÍGITO DE CONTROLE DO C.R.C. (13 CARACTER) DEVERÁ SER NUMÉRICO: " + digit;
    return {};
}

QString faultOfMobile(const QString& number) {
    if (number.size() != 9) return "NÚMERO PARA CELULAR DEVERÁ TER 9 DÍGITOS. Informado: " + number;
    if (number[0] != '9')
        return "PARA CELULAR O PRIMEIRO DÍGITO DO NÚMERO DEVERÁ SER IGUAL A \"9\". Informado: " + number;
    return {};
}

}  // namespace

bool VALIDA_CRC_GERAL(const QString& registration, TtpinfOBRIG mandatory, QString* crc11) {
    if (mandatory == tpinfOPCIONAL && TznOBRVCL::ISSTREMPTY(registration)) return true;
    const QString crc = registration.trimmed().right(13).trimmed();
    KMENS_GERAL = faultOfCrc(crc);
    if (!KMENS_GERAL.isEmpty()) {
        KMENS_GERAL += "\r\nEx.1: 1SP123456/O-3   ou   Ex.2: CT CRC 1SP123456/O-3";
        return false;
    }
    if (crc11) *crc11 = crc.left(9) + crc[10] + crc[12];
    return true;
}

bool CONSISTENCIAePADRONIZACAO_TELEFONE(const QString& text, TtpinfOBRIG mandatory, TtiptelDONUMMERO kind,
                                        TELEFONE* parts) {
    TELEFONE unused;
    TELEFONE& phone = parts ? *parts : unused;
    phone = {};
    KMENS_GERAL.clear();
    const QString digits = EXTRAE_NUMEROS(text);
    if (digits.isEmpty()) {
        if (!text.trimmed().isEmpty())
            KMENS_GERAL = "NÚMERO DO TELEFONE INFORMADO COM CARATERES ALFANUMERICOS. NÃO PODE: " + text;
        else if (mandatory == tpinfOBRIGATORIO)
            KMENS_GERAL = "NÚMERO DO TELEFONE NÃO FOI INFORMADO. OBRIGATÓRIO";
        return KMENS_GERAL.isEmpty();
    }
    if (digits.size() < 8 || digits.size() > 11) {
        KMENS_GERAL =
            "NÚMERO DO TELEFONE NÃO ESTÁ NO FORMATO NECESSÁRIO: (DD)-9999-9999 ou DD-9999-9999 (+9 para celular): " +
            text;
        return false;
    }
    const bool hasAreaCode = digits.size() >= 10;
    phone.vtDDDdoTELEFONE = hasAreaCode ? digits.left(2) : "00";
    phone.vtNUMEROdoTELEFONE = digits.mid(hasAreaCode ? 2 : 0);
    if (kind == tiptelCELULAR)
        KMENS_GERAL = faultOfMobile(phone.vtNUMEROdoTELEFONE);
    else
        phone.vtDDDcomTELEFONE_COMPLETO = phone.vtDDDdoTELEFONE + phone.vtNUMEROdoTELEFONE;
    return KMENS_GERAL.isEmpty();
}

QString TRATAMENTOdeCEP(TcepFUNCAO function, const QString& cep, const QString& state) {
    const QString trimmed = cep.trimmed();
    const QString abroad = QStringLiteral("99999-999");
    if (function == cepTRCEP9toCEP8)
        return trimmed.size() == 9 && trimmed != abroad ? trimmed.left(5) + trimmed.mid(6) : "00000000";
    if (state == "EX") return abroad;
    return trimmed.size() == 8 ? trimmed.left(5) + '-' + trimmed.mid(5) : cep;
}

bool EXTRAE_TIPOdeLOGRADOUROdoENDERECO(const QString& street, LOGRADOURO& parts) {
    const QString text = street.trimmed();
    const qsizetype blank = text.indexOf(' ');
    parts = {text.left(qMax<qsizetype>(blank, 0)), text.mid(blank + 1)};
    return blank > 0;
}

bool EXTRAE_NUMEROdoENDERECO(const QString& address, QString& street, QString& number) {
    const QString text = address.trimmed();
    if (text.isEmpty()) return false;
    if (EXTRAE_NUMEROS(text).isEmpty()) {
        street = text;
        number = QStringLiteral("S/N");
        return true;
    }
    const qsizetype comma = text.lastIndexOf(',');
    const QString tail = text.mid(comma + 1).remove(' ');
    if (comma <= 0 || !isNumber(tail.right(1)) || !isNumber(QString(tail).remove('.'))) return false;
    street = text.left(comma);
    number = tail;
    return true;
}

bool EXTRAE_NUMEROdoENDERECO(Table& addresses) {
    static const struct {
        int table;  // its number in the catalogue
        const char* street;
        const char* number;
    } columns[] = {
        {3, "ENDERECLI", "NUMENDCLI"}, {6, "ENDEREFOR", "NUMENDFOR"}, {31, "ENDEREEND", "NUMENDEND"}};
    for (const auto& column : columns) {
        if (column.table != addresses.number()) continue;
        QString street, number;
        if (!EXTRAE_NUMEROdoENDERECO(addresses.text(column.street), street, number)) return false;
        if (!LOCK_REG(addresses)) return false;
        addresses.set(column.street, street);
        addresses.set(column.number, number);
        addresses.post();
        return true;
    }
    return false;
}

bool VERIFICAseMESMO_MUNICIPIO(const QString& first, const QString& second, TmsgOPCAO message) {
    // Some write "EMBU-GUAÇU" and "SANTA BÁRBARA D'OESTE", others leave the signs out.
    const auto letters = [](QString name) { return OBR_STRINGLIMPA(name.remove('-').remove('\'')); };
    if (first == second || letters(first) == letters(second)) return true;
    if (message == msgCOM_MENSAGEM)
        TznOBRVCL::MENSAGEM(
            "ESTA OPÇÃO SOMENTE PODERÁ SER UTILIZADA POR EMPRESAS CUJO MUNICÍPIO INFORMADO NA INSTALAÇÃO DA EMPRESA/IDENTIFICAÇÃO SEJA SÃO PAULO - SP.\r\nInstalação da empresa: " +
                OBR_STRINGLIMPA(second),
            somERRO);
    return false;
}
