#include "nfe_model/key_reading.h"

#include "framework/state/options.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "nfe_model/access_key.h"

namespace TchaveNfeTRATA {

static constexpr int keyLength = 44;

QString NFe_CALCULA_DACdaCHAVEdeACESSO(const QString& key) {
    if (key.size() > keyLength) return "0";
    return QString::number(std::max(DigitoDaChave(key.left(keyLength - 1)), 0));
}

QString NFe_EDITA_CHAVEdeACESSO(const QString& key) {
    return TRANSFGERAL(key, "00.0000.00000000000000.00.000.000000000.000000000-0");
}

static QString faultOf(const QString& key, int number, const QString& species, const QDate& issued) {
    if (key.isEmpty())
        return "CHAVE DE ACESSO DO DOCUMENTO ELETRÔNICO NÃO FOI INFORMADA.\r\n"
               "CAMPO OBRIGATÓRIO PARA O MODELO DE DOCUMENTO INFORMADO: " +
               species;
    if (key.size() != keyLength)
        return "TAMANHO DA CHAVE DE ACESSO DIFERENTE DO NECESSÁRIO. DEVERÁ TER 44 DÍGITOS: " + key;
    if (number && NUMEROdaCHAVE(key) != number)
        return "CHAVE DE ACESSO NÃO PERTENCE AO NÚMERO DO DOCUMENTO INFORMADO.\r\nNo. do DOCUMENTO: " +
               QString::number(number);
    if (issued.isValid() && issued.toString("yyMM") != key.mid(2, 4))
        return "DATA DA EMISSÃO DO DOCUMENTO NÃO CONFERE COM A DATA INFORMADA NA CHAVE DE ACESSO.\r\n"
               "Data do Documento: " +
               TznOBRVCL::DTOC(issued) + " - Chave de acesso: " + key.mid(2, 4);
    const QString digit = NFe_CALCULA_DACdaCHAVEdeACESSO(key);
    if (digit != key.right(1))
        return "DIGITO VERIFICADOR DA CHAVE DE ACESSO NÃO CONFERE COM O CALCULADO.\r\nDigito calculado: " +
               digit + " - Chave de acesso: " + key.right(1);
    return {};
}

bool NFe_CONSISTE_CHAVEdeACESSO(const QString& key, int number, const QString& species, const QDate& issued) {
    if (species != "M55" && species != "M57") return true;
    KMENS_GERAL = faultOf(key, number, species, issued);
    return KMENS_GERAL.isEmpty();
}

QDate MESdaCHAVE(const QString& key) {
    return QDate(2000 + key.mid(2, 2).toInt(), key.mid(4, 2).toInt(), 1);
}

int SERIEdaCHAVE(const QString& key) {
    return key.mid(22, 3).toInt();
}

QString EMITENTEdaCHAVE(const QString& key) {
    const int series = SERIEdaCHAVE(key);
    return series >= 920 && series <= 969 ? key.mid(9, 11) : key.mid(6, 14);
}

int NUMEROdaCHAVE(const QString& key) {
    return key.mid(25, 9).toInt();
}

QString TIPOdeEMISSAOdaCHAVE(const QString& key) {
    return key.mid(34, 1);
}

bool ehCHAVEdeCONTINGENCIA(const QString& key) {
    return TIPOdeEMISSAOdaCHAVE(key) == "6" || TIPOdeEMISSAOdaCHAVE(key) == "7";
}

}  // namespace TchaveNfeTRATA
