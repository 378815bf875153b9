#include "finance/commitments/commitment_codes.h"

#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/text/conversions.h"
#include "platform/tables/table.h"
#include "platform/ui/style.h"

namespace {

// Code, number and text; the last row is for whatever is not in the table.
constexpr CodeWay kWays[] = {{0, 1}, {1, 0}, {0, 2}, {1, 2}};
constexpr CodeForms kNotices[] = {
    {u"N", u"0", u"Emitiu - Não Identificado"},
    {u"1", u"1", u"1o. Aviso"},
    {u"2", u"2", u"2o. Aviso"},
    {u"N", u"0", u"Não emitiu"},
};
// With the letters of parties, of the bank account and of accounting.
constexpr CodeForms kTypes[] = {
    {u"P", u"0", u"Pagamentos", u"F", u"D", u"D"},
    {u"R", u"1", u"Recebimentos", u"C", u"C", u"R"},
    {u"A", u"2", u"Pagamentos e Recebimentos", u"C", u"C", u"R"},
    {u"A", u"2", u"Inválido", u"C", u"C", u"R"},
};
// With the banks' codes.
constexpr CodeForms kTaxForms[] = {
    {u"00", u"1", u"Concessionária", u"13"},   {u"01", u"2", u"01 - GPS", u"17"},
    {u"02", u"3", u"02 - DARF Normal", u"16"}, {u"03", u"4", u"03 - DARF Simples", u"18"},
    {u"05", u"5", u"05 - GARE ICMS", u"22"},   {u"07", u"6", u"07 - IPVA", u"25"},
    {u"08", u"7", u"08 - DPVAT", u"27"},       {u"11", u"8", u"11 - FTGS - GFIP", u"35"},
    {u"NN", u"0", u"Não se aplica", u"91"},
};
constexpr CodeForms kBarCodeOrigins[] = {
    {u"D", u"0", u"Digitado"},
    {u"L", u"1", u"Leitor ótico"},
    {u"D", u"0", u"Inválido"},
};
constexpr CodeForms kVehiclePayments[] = {
    {u"1", u"0", u"Única Com desconto"}, {u"2", u"1", u"Única Sem desconto"}, {u"3", u"2", u"Parcela No. 1"},
    {u"4", u"3", u"Parcela No. 2"},      {u"5", u"4", u"Parcela No. 3"},      {u"1", u"0", u"Não se aplica"},
};
constexpr CodeForms kCollections[] = {
    {u"A", u"0", u"Em Atraso"},
    {u"1", u"1", u"1a. Carta Cobrança"},
    {u"2", u"2", u"2a. Carta Cobranca"},
    {u"C", u"3", u"Enviado para Cartório"},
    {u"J", u"4", u"Rejeitado pelo Cartório"},
    {u"I", u"5", u"Protestado-Cobrança Interna"},
    {u"E", u"6", u"Protestado-Cobrança Externa"},
    {u"N", u"7", u"Título em negociação"},
    {u"S", u"0", u"Não se aplica"},
    {u"A", u"0", u"Não Identificado"},
};

// These have code and text only.
constexpr CodeForms kOrigins[] = {
    {u"H", u"Agrupamento de Pagamentos"},
    {u"A", u"Leitura de Arquivo Externo"},
    {u"P", u"Baixa Parcial"},
    {u"G", u"Geração automática"},
    {u"L", u"Leitura de compromisso"},
    {u"C", u"Contas-Digitação"},
    {u"S", u"Pagamento Simplificado"},
    {u"E", u"Estoque-Movimentação"},
    {u"F", u"Faturamento"},
    {u"B", u"Escrita Fiscal"},
    {u"D", u"Pedido de Compra"},
    {u"", u"Não disponível"},
    {u"", u"Código Inválido"},
};
constexpr CodeForms kSettlers[] = {
    {u"I", u"Individual"},        {u"T", u"por Intervalo"},   {u"S", u"Na Inclusão"},
    {u"R", u"Arquivo Retorno"},   {u"E", u"Arquivo Externo"}, {u"A", u"Débito Automático"},
    {u"C", u"Cartão de Crédito"}, {u"V", u"Reversão Baixa"},  {u"", u"Não disponível"},
    {u"", u"Código Inválido"},
};
constexpr CodeForms kSituations[] = {{u"A", u"Em Aberto"},
                                     {u"T", u"Já Liquidado"},
                                     {u"N", u"Não Pago - Já baixado"},
                                     {u"", u"Status Inválido"}};
constexpr CodeForms kSlips[] = {{u"N", u"Não emitiu"}, {u"J", u"Já emitiu"}, {u"", u"Inválido"}};
constexpr CodeForms kAuthorisations[] = {
    {u"S", u"Deve emitir"}, {u"J", u"Já emitiu"}, {u"N", u"Não emite"}, {u"", u"Inválido"}};

template <size_t N>
QString textOf(const CodeForms (&codes)[N], const QString& code) {
    return CodeTable(codes, 0).decode({0, 1}, code, 0).toString();
}

}  // namespace

const CodeDecoder<TtrgerTRADUZ> CONTACOM_TRAVISOCOBCOM(kNotices, kWays);
const CodeDecoder<TtrtipocomTRADUZ> CONTACOM_TRTIPOCOMxxx(kTypes,
                                                          {{0, 1}, {1, 0}, {0, 2}, {0, 3}, {0, 4}, {0, 5}});
const CodeDecoder<TtrtribcomTRADUZ> CONTACOM_TRCODTRIBCOM(kTaxForms, {{0, 1}, {1, 0}, {0, 2}, {0, 3}});
const CodeDecoder<TtrgerTRADUZ> CONTACOM_TRORICODBAR(kBarCodeOrigins, kWays);
const CodeDecoder<TtrgerTRADUZ> TRIPVA_OPCAOPG(kVehiclePayments, kWays);
const CodeDecoder<TtrgerTRADUZ> TRSITCOBRCOM(kCollections, kWays);

QColor SITCOBRCOM_QUALCOLOR(const QString& situation) {
    if (situation == u"1" || situation == u"2" || situation == u"C") return colors::Purple;
    return situation == u"N" ? colors::Green : situation == u"S" ? colors::Blue : colors::Red;
}

QString CONTACOM_TRORIGEMCOM(const QString& origin) {
    return textOf(kOrigins, origin);
}

QString CONTACOM_TRORIGEMBAI(const QString& origin) {
    return textOf(kSettlers, origin);
}

QString CONTACOM_TRSITUACOM(TtrsitcomTRADUZ form, const QString& situation, int selection) {
    if (form == trsitcomCODIGOtoCONSULTALIVROS) return situation == u"A" ? "Em Aberto" : "Liquidado";
    if (form == trsitcomNUMERICOtoTEXTO)
        return selection == 1 ? "Só Liquidados" : selection == 2 ? "Só em Aberto" : "Abertos e Liquidados";
    return situation + " - " + textOf(kSituations, situation);
}

bool SELECIONA_STATUSdoCOMPROMISSO(int selection, const QString& situation) {
    const bool isOpen = situation == u"A";
    return selection == 1 ? !isOpen : selection != 2 || isOpen;
}

bool SELECIONA_TIPOdoCOMPROMISSO(const QString& selection, const QString& type) {
    return selection == u"A" || selection == type;
}

QString TREMIBLOQCOM(const QString& code) {
    return code + " - " + textOf(kSlips, code);
}

QString CONTACOM_TREMIFICHCOM(const QString& code) {
    return code + " - " + textOf(kAuthorisations, code);
}

QString CONTACOM_TRATRFLAGCO(const QString& lateFlag, int days, TtratrcomTRADUZ form) {
    if (form == tratrcomNUMERICOtoTEXTO)
        return days == 0 ? QString("--") : QString::number(days) + (days == 1 ? " dia" : " dias");
    if (form == tratrcomCODIGOto4CARACTERES)
        return lateFlag == u"N" ? QString("  --") : days == 0 ? QString("Hoje") : QString(" %1").arg(days, 3);
    if (lateFlag == u"N") return {};
    return days == 0 ? QString("VENCE HOJE") : QString("Atraso de %1 dias").arg(days, 3);
}

QString APURA_NUMERO_DOCUMENTO_COMPROMISSO(int serviceInvoice, const QString& reference) {
    if (serviceInvoice == 0) return reference;
    const qsizetype slash = reference.indexOf('/');
    const bool hasInstalment = slash >= 3 && reference[slash - 3] == u'-';
    return "NFe:" + TznADM::noteNumber(serviceInvoice) +
           (hasInstalment ? reference.mid(slash - 3, 6) : QString());
}

QString AJUSTA_NUMERO_DOCUMENTO10(const QString& number) {
    QString fitted = number.trimmed();
    if (fitted.size() > 10) fitted.removeIf([](QChar c) { return !c.isLetterOrNumber(); });
    return fitted.leftJustified(10, ' ', true);
}

QString PREPARA_TEXTOdoCOMPROMISSO(const Cursor& commitment) {
    const QString type = commitment.text("TIPOCOMCOM"), authorisation = commitment.text("EMIFICHCOM");
    if (type == u"R" && commitment.text("EMIBLOQCOM") == u"J")
        return "Data da emissão do Boleto de cobrança: " + TznOBRVCL::DTOC(commitment.date("DTEMBLOCOM"));
    if (type != u"P") return "---";
    const QString text = "Emite Autorização de Pagto ?: " + CONTACOM_TREMIFICHCOM(authorisation);
    if (authorisation != u"J") return text;
    return text + " No.: " + QString::number(commitment.integer("NUMFICHCOM")) +
           " - Data: " + TznOBRVCL::DTOC(commitment.date("DTEMFICCOM"));
}
