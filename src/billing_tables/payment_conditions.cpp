#include "billing_tables/payment_conditions.h"

#include <QComboBox>

#include "framework/text/conversions.h"

using namespace TznOBRVCL;

namespace {

constexpr int kPackedLength = 72, kDaysWidth = 3, kShareWidth = 6;

// Trade bills are no longer accepted in new notes, and are not offered.
constexpr CodeForms kMeans[] = {
    {u"01", u"0", u"Dinheiro", u"01 - Dinheiro"},
    {u"02", u"1", u"Cheque", u"02 - Cheque"},
    {u"03", u"2", u"Cartão Crédito", u"03 - Cartão de Crédito"},
    {u"04", u"3", u"Cartão Débito", u"04 - Cartão de Débito"},
    {u"05", u"4", u"Crédito Loja", u"05 - Crédito Loja"},
    {u"10", u"5", u"Vale Alimentação", u"10 - Vale Alimentação"},
    {u"11", u"6", u"Vale Refeição", u"11 - Vale Refeição"},
    {u"12", u"7", u"Vale Presente", u"12 - Vale Presente"},
    {u"13", u"8", u"Vale Combustível", u"13 - Vale Combustível"},
    {u"15", u"9", u"Boleto Bancário", u"15 - Boleto Bancário"},
    {u"16", u"10", u"Depósit Bancário", u"16 - Depósito Bancário"},
    {u"17", u"11", u"PIX (Instantâneo", u"17 - PIX pagto instantãneo"},
    {u"18", u"12", u"Transf. Bancária", u"18 - Transferência Bancária"},
    {u"19", u"13", u"Prog. Fidelidade", u"19 - Programa de Fidelidade"},
    {u"90", u"14", u"Sem Pagamento", u"90 - Sem Pagamento"},
    {u"99", u"15", u"Outros", u"99 - Outros"},
    {u"14", u"15", u"Duplic.Mercantil", u"14 - Duplicata Mercantil"},
    {u"99", u"15", u"Outros", u"99 - Outros"},
};
constexpr int kOfferedMeans = 16;

constexpr CodeForms kIndicators[] = {
    {u"V", u"0", u"0", u"a Vista", u"Pagamento a Vista"},
    {u"P", u"1", u"1", u"a Prazo", u"Pagamento a Prazo"},
    {u"N", u"2", u"", u"Não Tem", u"Sem Pagamento"},
    {u"A", u"2", u"", u"Vales", u"Vales"},
    {u"N", u"2", u"", u"Outros", u"Outros"},
};

constexpr CodeForms kKinds[] = {
    {u"D", u"0", u"No. de Dias  "}, {u"S", u"1", u"Fora Semana  "}, {u"Q", u"2", u"Fora Quinzena"},
    {u"M", u"3", u"Fora o Mês   "}, {u"F", u"4", u"Data Fixa    "}, {u"D", u"0", u"Tipo invalido"},
};

// Each gap takes the step between the last two values before it.
template <class Values>
Values continuedBySteps(Values values) {
    typename Values::value_type previous = 0, step = 0;
    for (auto& value : values) {
        if (value != 0)
            step = value - previous;
        else
            value = previous + step;
        previous = value;
    }
    return values;
}

}  // namespace

constinit const CodeDecoder<TtrmeiopagTRADUZ> TRMEIOPAGxxx{kMeans, {{0, 1}, {0, 2}, {0, 3}, {1, 0}}};
constinit const CodeDecoder<TtrinfopagTRADUZ> TRINFOPAGxxx{kIndicators,
                                                           {{0, 1}, {1, 0}, {0, 2}, {0, 3}, {0, 4}}};
constinit const CodeDecoder<TtrgerTRADUZ> FATURTCP_TRTIPOTCP{kKinds, {{0, 1}, {1, 0}, {0, 2}}};

QString meansOfTransportDocument(const QString& payment) {
    return payment == "0" ? "01" : payment == "1" ? "05" : "99";
}

// Older documents have no indicator: their means tells it.
QString spedPaymentOfDocument() {
    const Table& document = DMLIVROS.TBLIVRODOC;
    const QString indicator = document.text("FORMAPGDOC"), means = document.text("INFPAGDOC");
    if (!indicator.isEmpty()) return indicator == "V" ? "0" : indicator == "P" ? "1" : "2";
    return means == "05" ? "1" : means == "90" || means == "99" ? "2" : "0";
}

void PREPARA_COMBOBOXdaFORMAdoPAGTO(QComboBox& box, const QString& means) {
    box.clear();
    for (int place = 0; place < kOfferedMeans; ++place) box.addItem(kMeans[place][3].toString());
    box.setMaxVisibleItems(box.count());
    box.setCurrentIndex(TRMEIOPAGxxx(trmeiopagCODIGOZUNOtoNUMERICO, means).toInt());
}

InstalmentDays unpackDays(const QString& CONDTCP) {
    InstalmentDays days;
    for (int i = 0; i < kMostInstalments; ++i) days[i] = STR_INT(CONDTCP.mid(i * kDaysWidth, kDaysWidth));
    return days;
}

InstalmentShares unpackShares(const QString& PERCONTCP) {
    InstalmentShares shares{};
    for (int i = 0; i < kPackedLength / kShareWidth; ++i)
        shares[i] = STR_FLOAT_GERAL(PERCONTCP.mid(i * kShareWidth, kShareWidth).trimmed());
    return shares;
}

QString packDays(const InstalmentDays& days) {
    QString packed;
    for (const int count : days) packed += INTtoSTR_ESPACOS(count, kDaysWidth);
    return packed;
}

QString packShares(const InstalmentShares& shares) {
    QString packed;
    for (const double share : shares) packed += FLOATtoSTR_ESPACOS(share, kShareWidth, 2);
    return packed.left(kPackedLength);
}

InstalmentDays continuedDays(InstalmentDays days, const QString& TIPOTCP, int count) {
    // A fortnight's second day would be another pay day of a single payment.
    if (TIPOTCP != "F") return count > 1 ? continuedBySteps(days) : days;
    for (int i = 1; i < kMostInstalments; ++i)
        if (days[i] == 0) days[i] = days[i - 1];
    return days;
}

InstalmentShares continuedShares(InstalmentShares shares) {
    return continuedBySteps(shares);
}

QString daysInShort(const QString& CONDTCP) {
    const InstalmentDays days = unpackDays(CONDTCP);
    QString text = CONDTCP.left(kDaysWidth);
    for (int i = 1; i < 4 && days[i] != 0; ++i) text += "-" + CONDTCP.mid(i * kDaysWidth, kDaysWidth);
    return text;
}

std::optional<PaymentCondition> readPaymentCondition(const QString& code) {
    if (ISSTREMPTY(code) || !FATURTCP.seek({code})) return {};
    const Table& terms = FATURTCP.table;
    const QString kind = terms.text("TIPOTCP");
    const int count = terms.integer("TOTPARCTCP");
    return PaymentCondition{
        .TIPOTCP = kind,
        .TOTPARCTCP = count,
        .KTBCONDTCP = continuedDays(unpackDays(terms.text("CONDTCP")), kind, count),
        .KTBPERCONTCP = continuedShares(unpackShares(terms.text("PERCONTCP"))),
        .DIASEMTCP = terms.text("DIASEMTCP"),
        .LIT_NFTCP = terms.text("LIT_NFTCP"),
        .INFOPAGTCP = terms.text("FORMAPGTCP"),
        .MEIOPAGTCP = terms.isEmpty("INFPAGTCP") ? "99" : terms.text("INFPAGTCP"),
        .ISABREFATUTCP = ABREFLAG(flg01ABREFATUTCP) == "S"};
}
