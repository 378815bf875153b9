#include "framework/codes/shared_helpers.h"

#include <QTime>
#include <array>
#include <utility>

#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"

namespace TznADM {

namespace {

std::array<QString, 13> mainWindowLines;
bool isFirstPass = true;

// Whether the module takes part, and the words for one that does not.
std::pair<bool, QString> integrationWith(TznSISTEMAS module) {
    const QString masculine = "Não está integrado com o ";
    const QString feminine = "Não está integrado com a ";
    switch (module) {
        case znATIVO:
            return {znGERAL.IS_I_ATIVO, masculine};
        case znCHEQUE:
            return {znGERAL.IS_I_CHEQUE, masculine};
        case znCONTAS:
            return {znGERAL.IS_I_CONTAS, masculine};
        case znESTOQUE:
            return {znGERAL.IS_I_ESTOQUE, masculine};
        case znFATURA:
            return {znGERAL.IS_I_FATURA, masculine};
        case znCTGERAL:
            return {znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO, feminine};
        case znLIVROS:
            return {znGERAL.STR_I_LIVROS != defintSEM_INTEGRACAO, feminine};
        case znRECON:
            return {znGERAL.IS_I_RECON, feminine};
        default:
            return {true, {}};
    }
}

}  // namespace

QString& KTBMENSPRINCIPAL(int line) {
    return mainWindowLines.at(static_cast<size_t>(line) - 1);
}

void INICIALIZA_TBMENSPRINCIPAL() {
    mainWindowLines.fill({});
}

void PRIMEIRA_PASSADA_INICIALIZA() {
    isFirstPass = true;
}

bool PRIMEIRA_PASSADA_VERIFICACAO() {
    return std::exchange(isFirstPass, false);
}

bool PRIMEIRA_PASSADA_ALTERNANDO() {
    return std::exchange(isFirstPass, !isFirstPass);
}

bool NFe_CONSISTE_PROTOCOLO(const QString& protocol, const QString& species) {
    if (species != u"M55" && species != u"M57") return true;
    KMENS_GERAL.clear();
    if (protocol.isEmpty()) {
        KMENS_GERAL =
            "PROTOCOLO DE AUTORIZAÇÃO DO DOCUMENTO ELETRÔNICO NÃO FOI INFORMADA.\r\n"
            "CAMPO OBRIGATÓRIO PARA O MODELO DE DOCUMENTO INFORMADO: " +
            species;
    } else if (protocol.size() != 15) {
        KMENS_GERAL =
            "TAMANHO DO PROTOCOLO DE APROVAÇÃO DIFERENTE DO NECESSÁRIO. DEVERÁ TER 15 DÍGITOS: " + protocol;
    }
    return KMENS_GERAL.isEmpty();
}

bool NFe_ISPROTOCOLOEMPTY(const QString& protocol) {
    const QString text = protocol.trimmed();
    return text.isEmpty() || text == u"Lote_pendente";
}

bool VERIFICA_INTEGRACAOcomMODULO(TznSISTEMAS module) {
    REGISTRA("=1=>VERIFICA_INTEGRACAOcomMODULO");
    const auto [isIntegrated, words] = integrationWith(module);
    if (isIntegrated) return true;
    const QString name = OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO, static_cast<int>(module));
    TznOBRVCL::MENSAGEM(OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO) + ": " + words + name +
                            ".\r\nNÃO PODE EXECUTAR A OPÇÃO SOLICITADA.",
                        somERRO);
    return false;
}

double CALCULA_VALOR_IMPOSTO(TfmINCALT mode, double base, double rate, double typedValue) {
    if (mode == fmALTERACAO && typedValue != 0) return typedValue;
    return FLOAT_ROUND(base * rate / 100, 2);
}

bool CONSISTE_CODIGOdoBANCO(const QString& code, TtpinfOBRIG mandatory) {
    const QString text = code.trimmed();
    if (text.isEmpty() && mandatory == tpinfOPCIONAL) return true;
    KMENS_GERAL.clear();
    if (text.isEmpty()) {
        KMENS_GERAL = "CÓDIGO DO BANCO NÃO FOI INFORMADO.";
    } else if (text.size() != 3) {
        KMENS_GERAL = "CÓDIGO DO BANCO DEVERÁ SER INFORMADO COM 3 DÍGITOS.";
    } else if (text < u"001" || text > u"999") {
        KMENS_GERAL = "CÓDIGO DO BANCO DEVERÁ SER INFORMADO COM 3 DÍGITOS ENTRE 001 E 999.";
    }
    return KMENS_GERAL.isEmpty();
}

QString IDENTIFICA_NUMEROdaNFouRPS(const QString& content, int number, int serviceNumber) {
    if (content != u"S") return "Nota: " + TznOBRVCL::INTtoSTR_ZEROS(number, 6);
    return (serviceNumber != 0 ? "NFeS: " : "RPS.: ") + IDENTIFICA_NUMEROdaNFouRPS(number, serviceNumber);
}

QString IDENTIFICA_NUMEROdaNFouRPS(int number, int serviceNumber) {
    return serviceNumber != 0 ? TznOBRVCL::INTtoSTR_ZEROS(serviceNumber, 8)
                              : TznOBRVCL::INTtoSTR_ZEROS(number, 6);
}

bool IDENTIFICA_FIMdoTRIMESTRE_PRESUMIDO(const QString& month) {
    const OpenedForAWhile company(DMARQUIVOS.TBEMPREINS, ABRE_NAO_TEM_INDICE);
    return DMARQUIVOS.TBEMPREINS.text("PERPRESUM") != u"M" &&
           TznDATAS::STRING_TO_BOOLEAN(dtFIM_TRIMESTRE, month, tpinfOBRIGATORIO);
}

bool ADM_CANCELAMENTOMESMOdaCOTACAOdeVENDA(const QString& situation) {
    REGISTRA("ADM_CANCELAMENTOMESMOdaCOTACAOdeVENDA");
    Table& quotations = DMFATURA.TBFATURCTV;
    if (!LOCK_REG(quotations)) return false;
    quotations.set("SITUACTV", situation);
    quotations.set("DATCANCTV", znGERAL.DATADIA);
    quotations.set("HORACANCTV", QTime::currentTime().toString("HH:mm:ss"));
    quotations.set("QUEMCAN", znGERAL.CODIGOUSU);
    quotations.post();
    return true;
}

bool ATUALIZA_SITUACAO_PROCESSAMENTOdoLIVROS(int changes, const QString& situation) {
    if (changes == 0) return true;
    Table& installation = DMARQUIVOS.TBARQINS;
    const OpenedForAWhile opened(installation, ABRE_SEM_INDICE);
    if (!installation.isOpen() || !LOCK_REG(installation)) return false;
    installation.set("SITUAPRO", situation);
    installation.post();
    return true;
}

}  // namespace TznADM
