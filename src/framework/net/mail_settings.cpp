#include "framework/net/mail_settings.h"

#include "framework/state/ini.h"
#include "framework/state/trace.h"

bool TtrataEMAIL::IDENTIFICA_EMAILdaEMPRESA() {
    REGISTRA("IDENTIFICA_EMAILdaEMPRESA");
    static const QString section = "SERVIDOREMAIL";
    TiniTRATA company(iniCONFIG_EMPRESA), installation(iniZUNOINST);
    vtEMAILdaEMPRESA = company.LEITURA_INI(section, "EMAILEMPRESA");
    const bool isOwn = !vtEMAILdaEMPRESA.isEmpty();
    TiniTRATA& ini = isOwn ? company : installation;
    if (!isOwn) vtEMAILdaEMPRESA = ini.LEITURA_INI(section, "EMAILEMPRESA");
    vtHOSTdoSMTP = ini.LEITURA_INI(section, "HOST");
    vtPORTAdoSMTP = ini.LEITURA_INI(section, "PORTASMTP", "0").toInt();
    vtUSERNAMEdoEMAIL = ini.LEITURA_INI(section, "USERNAME");
    vtSENHAdoEMAIL = ini.LEITURA_INI(section, "PASSWORD");
    vtISSMTPAUTENTICA = ini.LEITURA_INI(section, "SMTPAUTENTICA", "S") == "S";
    // The two files have always had different names for this one.
    vtISSMTPPORTASEGURA = ini.LEITURA_INI(section, isOwn ? "SMTPAPTSEGURA" : "SMTPPTSEGURA", "N") == "S";
    vtPPROTOCOLOportaSEGURA = ini.LEITURA_INI(section, "SMTPPROTOCOLO", "0");
    vtEMAILdoSUPORTE = company.LEITURA_INI(section, "EMAILSUPORTE");
    if (vtEMAILdoSUPORTE.isEmpty()) vtEMAILdoSUPORTE = installation.LEITURA_INI(section, "EMAILSUPORTE");
    return !vtEMAILdaEMPRESA.isEmpty();
}

void TtrataEMAIL::IDENTIFICA_EMAILdaZUNO() {
    const auto setting = [](const char* key) { return LEITURA_PARAMETRO("SUPORTE", key); };
    if (vtEMAILdaZUNO_PUBLICADO) {
        *this = *vtEMAILdaZUNO_PUBLICADO;
    } else {
        vtEMAILdaEMPRESA = vtUSERNAMEdoEMAIL = setting("EMAIL");
        vtHOSTdoSMTP = setting("HOST");
        vtPORTAdoSMTP = setting("PORTA").toInt();
        vtISSMTPAUTENTICA = setting("AUTENTICA") == "S";
        vtISSMTPPORTASEGURA = setting("PORTASEGURA") == "S";
        vtPPROTOCOLOportaSEGURA = setting("PROTOCOLO");
    }
    vtSENHAdoEMAIL = setting("SENHA");
}

bool isNoAddress(const QString& address) {
    return address.compare("NAO_TEM_EMAIL", Qt::CaseInsensitive) == 0;
}

QStringList ENDERECOSdeEMAIL(const QString& field) {
    QStringList addresses;
    for (const QString& part : field.split(';')) {
        const QString address = part.trimmed();
        if (!address.isEmpty() && !isNoAddress(address)) addresses.append(address);
    }
    return addresses;
}

// The fault of a single address; the last one counts when there are several.
static QString addressFault(const QString& address) {
    if (!address.contains('@')) return "E-MAIL DEVE CONTER O CARACTER \"@\" SEPARANDO O DESTINATÁRIO.";
    if (address.startsWith('@'))
        return "NÃO FOI INFORMADO O DESTINATÁRIO DO E-MAIL. DEVE ESTAR ANTES DO CARACTER \"@\".";
    if (address.endsWith('@') && address.count('@') == 1)
        return "NÃO FOI INFORMADA A EMPRESA DO ENDEREÇO DO E-MAIL. DEVE ESTAR APÓS O CARACTER \"@\".";
    if (address.count('@') > 1)
        return "E-MAIL DEVE CONTER APENAS UM CARACTER \"@\" SEPARANDO O DESTINATÁRIO.";
    for (auto letter = address.rbegin(); letter != address.rend(); ++letter) {
        const char c = letter->toLatin1();
        if (!std::isalnum(uchar(c)) && !(c && std::strchr(".@&_-", c))) {
            return "E-MAIL NÃO PODE CONTER CARACTERES ESPECIAIS. SOMENTE LETRAS, NÚMEROS, \".\", \"@\", \"&\" e \"_\": " +
                   QString(*letter);
        }
    }
    return {};
}

bool VALIDA_CAMPOdeEMAIL(const QString& field, TtpinfOBRIG mandatory) {
    const QString addresses = field.trimmed();
    KMENS_GERAL.clear();
    if (addresses.isEmpty() || isNoAddress(addresses)) {
        if (mandatory == tpinfOBRIGATORIO) KMENS_GERAL = "E-MAIL NÃO FOI INFORMADO. CAMPO OBRIGATÓRIO.";
        return mandatory == tpinfOPCIONAL;
    }
    if (field.startsWith(' ')) {
        KMENS_GERAL = "E-MAIL NÃO PODE COMEÇAR COM ESPAÇO.";
    } else if (addresses.contains(' ')) {
        KMENS_GERAL = "E-MAIL NÃO PODE CONTER ESPAÇOS.";
    } else if (!addresses.contains('@') || addresses.startsWith('@')) {
        KMENS_GERAL = addressFault(addresses);
    } else {
        for (const QString& address : addresses.split(';', Qt::SkipEmptyParts)) {
            const QString fault = addressFault(address);
            if (!fault.isEmpty()) KMENS_GERAL = fault;
        }
    }
    return KMENS_GERAL.isEmpty();
}
