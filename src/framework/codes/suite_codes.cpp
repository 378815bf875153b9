#include "framework/codes/suite_codes.h"

#include "framework/codes/note_situation.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "platform/ui/style.h"

namespace {

// In all tables the first column is the code and the second one its number; the last row is for whatever is
// not in the table.
constexpr CodeForms kBuyerPresence[] = {
    {u"0", u"0", u"0 - Não se aplica"},
    {u"1", u"1", u"1 - Operação Presencial"},
    {u"2", u"2", u"2 - Não presencial - Internet"},
    {u"3", u"3", u"3 - Não presencial - Teleatendimento"},
    {u"4", u"4", u"4 - NFCe entrega a domicilio"},
    {u"5", u"5", u"5 - Presencial fora estabelecimento"},
    {u"9", u"6", u"9 - Não presencial - Outros"},
};
// Digital books, SINTEGRA, text. The last row answers for numbers and books, the text has its own.
constexpr CodeForms kStockOwners[] = {
    {u"E", u"0", u"0", u"1", u"E-Da empresa e em seu poder"},
    {u"P", u"1", u"1", u"2", u"P-Da empresa e em poder de terceiros"},
    {u"T", u"2", u"2", u"3", u"T-De terceiros em poder da empresa"},
    {u"E", u"0", u"0", u"1", u"Código Inválido"},
};
constexpr CodeForms kPartyKinds[] = {
    {u"C", u"0", u"Cli", u"Cliente"},
    {u"F", u"1", u"For", u"Fornecedor"},
    {u"N", u"2", u"NsA", u"Não se aplica"},
    {u"N", u"2", u"NsA", u"Código Inválido"},
};
constexpr CodeForms kPurchaseRequests[] = {
    {u"A", u"0", u"Em Aberto"},
    {u"N", u"1", u"Em Análise"},
    {u"L", u"2", u"Cancelada"},
    {u"C", u"3", u"Em Cotação de Compra"},
    {u"P", u"4", u"Em Pedido de Compra"},
    {u"R", u"5", u"Pedido Recebido"},
    {u"E", u"6", u"Solicitação Entregue"},
    {u"A", u"0", u"Inválido"},
};
constexpr CodeForms kBlocking[] = {
    {u"B", u"0", u"Sim"},
    {u"S", u"2", u"Confirma"},
    {u"N", u"1", u"Não"},
};
// Purpose in the NF-e, description, short text, and the code that a purpose read from an NF-e becomes.
constexpr CodeForms kPurposes[] = {
    {u"N", u"0", u"1", u"NFe Normal", u"Normal", u"N"},
    {u"S", u"1", u"2", u"NFe complementar de ICMS", u"ICMS", u"S"},
    {u"T", u"2", u"2", u"NFe complementar de SubTr", u"SubTr"},
    {u"P", u"3", u"2", u"NFe complementar de IPI", u"IPI"},
    {u"O", u"4", u"2", u"NFe complementar de OBS.", u"OBS."},
    {u"U", u"5", u"2", u"NFe complementar de Valor Unitário", u"Valor"},
    {u"Q", u"6", u"2", u"NFe complementar de Quantidade", u"Qtde."},
    {u"A", u"7", u"3", u"Ativo Permanente - ICMS a ser apropriado", u"Ajuste", u"A"},
    {u"D", u"8", u"4", u"NFe de Devolução de mercadoria", u"Devolução", u"D"},
    {u"N", u"0", u"2", u"Não se aplica", u"Normal", u"S"},
};
constexpr CodeForms kColumnTypes[] = {
    {u"D", u"0", u"Data    "}, {u"N", u"2", u"Numérico"}, {u"L", u"3", u"Lógico  "},
    {u"M", u"4", u"Memo    "}, {u"B", u"5", u"Double  "}, {u"I", u"6", u"Inteiro "},
    {u"C", u"1", u"Caracter"}, {u"C", u"1", u"%1"},
};
constexpr CodeWay kNumberAndText[] = {{0, 1}, {1, 0}, {0, 2}, {1, 2}};

}  // namespace

constinit const CodeDecoder<TtrgerTRADUZ> TRINDPRESxxx{kBuyerPresence, kNumberAndText};
constinit const CodeDecoder<TcodposTRADUZ> OBR_TRCODPOSxxx{kStockOwners,
                                                           {{0, 1}, {1, 0}, {2, 0}, {0, 2}, {0, 3}, {0, 4}}};
constinit const CodeDecoder<TtipcodTRADUZ> OBR_TRTIPCODxxx{kPartyKinds, {{0, 1}, {0, 2}, {1, 0}, {0, 3}}};
constinit const CodeDecoder<TtrgerTRADUZ> TRSITUASOL{kPurchaseRequests, kNumberAndText};
constinit const CodeDecoder<TtrgerTRADUZ> ESP_TRTIPOCAM{kColumnTypes, kNumberAndText};
constinit const CodeDecoder<TtrgerTRADUZ> OBR_TRBLOQxxx{kBlocking, kNumberAndText};
constinit const CodeDecoder<TnotcmlTRADUZ> OBR_TRFINANFExxx{kPurposes,
                                                            {{0, 2}, {2, 5}, {0, 1}, {1, 0}, {0, 3}, {0, 4}}};

QString OBR_TRFORMATOARQ(int format) {
    static const QStringList formats = {"Texto - Tamanho Fixo", "Texto - Tamanho Variável",
                                        "Formato Excel - XLS"};
    return formats.value(format, "Não Identificado");
}

TdefintSISTEMAS INTEGRACAOfromCODIGO(const QString& code) {
    if (code == "S") return defintCOM_INTEGRACAO_LOCAL;
    return code == "N" ? defintSEM_INTEGRACAO : defintCOM_INTEGRACACAO_REMOTA;
}

QString INTEGRACAOtoCODIGO(TdefintSISTEMAS integration, bool used) {
    if (integration == defintCOM_INTEGRACACAO_REMOTA) return "R";
    const bool on = integration == defintCOM_INTEGRACAO_LOCAL || (integration == defintNAO_UTILIZADO && used);
    return on ? "S" : "N";
}

QString INTEGRACAOtoTEXTO(TdefintSISTEMAS integration, bool used) {
    if (integration == defintCOM_INTEGRACAO_LOCAL) return "Sim - Local";
    if (integration == defintCOM_INTEGRACACAO_REMOTA) return "Sim - Remota";
    return integration == defintNAO_UTILIZADO && used ? "Sim" : "Não";
}

QString TRSIMNAO(const QString& code, TsdaGERAL withCode, TtrsnOPCAO whenBlank) {
    QString answer = code.trimmed();
    if (answer.isEmpty() && whenBlank != trsnNAOASSUMENADA) answer = whenBlank == trsnASSUME_SIM ? "S" : "N";
    const QString text = answer == "S" ? "Sim" : answer == "N" ? "Não" : "***";
    return withCode == sdaCOM_CODIGO ? answer + " - " + text : text;
}

bool OBR_SELECIONA_ITEM_BLOQUEADO(int wanted, const QString& flag) {
    static const QStringList flags = {"B", "N", "S"};
    return wanted > 2 || flags.value(wanted) == flag;
}

QString OBR_TRTprgFUNCAO(TprgFUNCAO function) {
    static const QStringList names = {"prgINICIALIZA", "prgSO_CONTA", "prgENCERRA", "prgCOM_MENSAGEM",
                                      "prgSEM_MENSAGEM"};
    return names.value(int(function), "Não Identificado");
}

QChar IDENTIFICA_TIPOdoCAMPO(ColumnType type) {
    REGISTRA("IDENTIFICA_TIPOdoCAMPO");
    const QChar letter(static_cast<char>(type == ColumnType::Float ? ColumnType::Numeric : type));
    return QString("LNDCMBI").contains(letter) ? letter : QChar('X');
}

static QString known(const QString& text) {
    return text.isEmpty() ? QString("n.d.") : text;
}

QString OBR_DATAALT(const QDate& date, const QString& user, TdeftamSAIDA size) {
    const QString text = date.isNull() ? QString("n.d.") : TznOBRVCL::DTOC(date) + " - " + user;
    return size == deftamTAMANHO_FIXO ? SIS_LEFTF(text, 23) : text;
}

QString OBR_DATAALT(const QDate& date, const QString& time, const QString& user, TdeftamSAIDA size) {
    const QString text = date.isNull() && time.isEmpty() && user.isEmpty()
                             ? QString("n.d.")
                             : known(TznOBRVCL::DtoBRANCO(date)) + " - " + known(time) + " - " + known(user);
    return size == deftamTAMANHO_FIXO ? SIS_LEFTF(text, 34) : text;
}

QColor SITUAxxx_QUALCOLOR(const QString& situation) {
    if (situation == "S") return colors::Green;
    if (isCancelledSituation(situation)) return colors::Blue;
    return situation == "N" ? colors::Red : colors::Purple;
}

// The first colour whose codes hold the situation.
static QColor colorOf(const QString& situation, const char* purple, const char* blue, const char* green) {
    if (situation.isEmpty()) return colors::Red;
    if (QString(purple).contains(situation)) return colors::Purple;
    if (QString(blue).contains(situation)) return colors::Blue;
    return QString(green).contains(situation) ? colors::Green : colors::Red;
}

QColor SITUACTC_QUALCOLOR(const QString& situation) {
    return colorOf(situation, "F", "CN", "PR");
}
QColor SITUASOL_QUALCOLOR(const QString& situation) {
    return colorOf(situation, "CP", "L", "RE");
}

QColor SITUATIxxx_QUALCOLOR(const QString& situation) {
    return situation == "N" ? colors::Red : situation == "I" ? colors::Blue : colors::Green;
}

QColor SITUACOM_QUALCOLOR(const QString& situation, const QString& lateFlag) {
    if (situation != "A") return colors::Blue;
    return VERIFICA_CONDICAO_QUALCOLOR(lateFlag == "S");
}

QColor VERIFICA_CONDICAO_QUALCOLOR(bool condition) {
    return condition ? colors::Red : colors::Green;
}

// Sums leave residues such as 1e-13 that are no balance.
QColor VERIFICA_SALDO_QUALCOLOR(double balance) {
    balance = FLOAT_ROUND(balance, 4);
    return balance > 0 ? colors::Green : balance < 0 ? colors::Red : colors::Blue;
}

QColor VALORES_QUALCOLOR(double reference, double compared) {
    if (COMPARACAO_DOIS_DOUBLES(reference, compared) == compPRIMEIRO_IGUAL_SEGUNDO) return colors::Green;
    return FLOAT_ROUND(compared, 4) == 0 ? colors::Blue : colors::Red;
}
