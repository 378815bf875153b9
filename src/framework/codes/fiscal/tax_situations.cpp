#include "framework/codes/fiscal/tax_situations.h"

#include "framework/codes/code_list.h"
#include "framework/codes/code_tables.h"

namespace {

constexpr CodeListMessages kIpiMessages{
    u"CÓDIGO DA CST DO IPI NÃO FOI INFORMADO.",
    u"CÓDIGO DA CST DO IPI INEXISTENTE NA TABELA DE CÓDIGOS DE CST VÁLIDOS: "};
constexpr CodeListMessages kPisCofinsMessages{
    u"CÓDIGO DA CST DO PIS/COFINS NÃO FOI INFORMADO.",
    u"CÓDIGO DA CST DO PIS/COFINS INEXISTENTE NA TABELA DE CÓDIGOS DE CST VÁLIDOS: "};
constexpr CodeListMessages kCreditBaseMessages{
    u"CÓDIGO DA BASE DE CÁLCULO DO CRÉDITO DO PIS/COFINS NÃO FOI INFORMADO.",
    u"CÓDIGO DA BASE DE CÁLCULO DO CRÉDITO DO PIS/COFINS INEXISTENTE NA TABELA DE CÓDIGOS VÁLIDOS: "};

// An unknown code or direction is somebody else's message.
template <class Rows>
bool directionFits(const Rows& rows, const QString& direction, const QString& code, const QString& tax) {
    const int row = codeListRow(rows, code);
    if (direction.isEmpty() || row == 0 || rows[row - 1].direction == direction) return true;
    KMENS_GERAL =
        "SITUAÇÃO TRIBUTÁRIA DO " + tax +
        " INFORMADA INCOMPATÍVEL COM TIPO DO DOCUMENTO (ENTRADA x SAIDA).\r\nInformado: " + direction +
        " - " + code;
    return false;
}

}  // namespace

bool TmanCST_IPI::CST_IPI_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    return seekCodeList(KTBCSTIPI, code, option, mandatory, kIpiMessages, KINDCSTIPI);
}

QString TmanCST_IPI::CST_IPI_PESQNOME(const QString& code, TsdaGERAL output) const {
    const QString description = describeCode(KTBCSTIPI, code, output);
    const int row = codeListRow(KTBCSTIPI, code);
    return row == 0 ? description : description + " - " + KTBCSTIPI[row - 1].bookClass.toString();
}

bool TmanCST_IPI::isRelief(const QString& code) const {
    return QStringList{"Isento", "Imune", "Com Suspensão"}.contains(CST_IPI_TRADUZ_CODIGO(code, 4));
}

QString TmanCST_IPI::CST_IPI_TRADUZ_CODIGO(const QString& code, int column) const {
    const int row = codeListRow(KTBCSTIPI, code);
    if (row == 0 || column < 1 || column > 5) return {};
    const IpiSituation& found = KTBCSTIPI[row - 1];
    const QStringView columns[] = {found.code, found.description, found.direction, found.bookClass,
                                   found.counterpart};
    return columns[column - 1].toString();
}

bool TmanCST_IPI::CST_IPI_VALIDA_ENTRADAouSAIDA(const QString& cfop, const QString& code) {
    if (cfop.isEmpty()) return true;
    const QString direction = TznADM::ADM_TRCODFISxxx(trcodfisCODFIStoENTRADAouSAIDA, cfop);
    return directionFits(KTBCSTIPI, direction, code, "IPI");
}

void TmanCST_IPI::CST_IPI_SELECIONA(QLineEdit& field) const {
    chooseCode(KTBCSTIPI, field);
}

QString TmanCST_IPI::CODENQ_IPI_PESQNOME(const QString& code, TsdaGERAL output) const {
    static constexpr struct {
        QStringView first, last, text;
    } kRanges[] = {
        {u"001", u"099", u"Imune de IPI: de 001 a 099"},
        {u"101", u"199", u"Com Suspensão de IPI: de 101 a 199"},
        {u"301", u"399", u"Isento de IPI: de 301 a 399"},
    };
    if (TznOBRVCL::ISSTREMPTY(code)) return INFORMAcodigoINEXISTENTE(code);
    for (const auto& range : kRanges) {
        if (code >= range.first && code <= range.last) return withCode(code, range.text.toString(), output);
    }
    return withCode(code, INFORMAcodigoINEXISTENTE(code), output);
}

bool TmanCST_PISCOFINS::CST_PIS_COFINS_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    return seekCodeList(KTBCSTPISCOFINS, code, option, mandatory, kPisCofinsMessages, KINDCSTPISCOFINS);
}

QString TmanCST_PISCOFINS::CST_PIS_COFINS_PESQNOME(const QString& code, TsdaGERAL output) const {
    return describeCode(KTBCSTPISCOFINS, code, output);
}

void TmanCST_PISCOFINS::CST_PC_SELECIONA(QLineEdit& field) const {
    chooseCode(KTBCSTPISCOFINS, field);
}

bool TmanCST_PISCOFINS::CST_PC_VALIDA_ENTRADAouSAIDA(const QString& direction, const QString& code) {
    return directionFits(KTBCSTPISCOFINS, direction, code, "PIS/COFINS");
}

QString TmanCST_PISCOFINS::CST_PC_TIPOdaTRIBUTACAO(const QString& code, double rate) const {
    const int row = codeListRow(KTBCSTPISCOFINS, code);
    if (row == 0) return {};
    const QString taxation = KTBCSTPISCOFINS[row - 1].taxation.toString();
    if (taxation != u"Depende(*)" || rate == -1) return taxation;
    return rate == 0 ? "Isento" : "Tributado";
}

bool hasNoContribution(const QString& situation) {
    return situation >= u"04" && situation <= u"09";
}

bool isImportedOrigin(const QString& origin) {
    return QStringList{"1", "2", "3", "8"}.contains(origin);
}

QString TmanCST_PISCOFINS::CST_PC_TIPOdeALIQUOTA(const QString& code, const QString& defaultKind) const {
    if (code == u"01" || code == u"02") return "P";
    if (code == u"03") return "V";
    return code == u"99" ? defaultKind : "N";
}

bool TmanCST_PISCOFINS::BC_PC_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    return seekCodeList(KTBBCPISCOFINS, code, option, mandatory, kCreditBaseMessages, KINDBCPISCOFINS);
}

QString TmanCST_PISCOFINS::BC_PC_PESQNOME(const QString& code, TsdaGERAL output) const {
    return describeCode(KTBBCPISCOFINS, code, output);
}

void TmanCST_PISCOFINS::BC_PC_SELECIONA(QLineEdit& field) const {
    chooseCode(KTBBCPISCOFINS, field);
}

bool TmanCST_PISCOFINS::BC_PC_VALIDA_CODIGOdeCREDITO(const QString& code, const QString& cfop) {
    const int row = codeListRow(KTBBCPISCOFINS, code);
    if (row == 0 || TznOBRVCL::ISSTREMPTY(cfop)) return true;
    const QStringView endings = KTBBCPISCOFINS[row - 1].cfopEndings;
    // "5.102" is listed as "102".
    if (endings.isEmpty() || endings.toString().split(',').contains(cfop.mid(2, 3))) return true;
    KMENS_GERAL =
        "CÓDIGO DA BASE DE CÁLCULO DO CRÉDITO DO PIS/COFINS NÃO É VALIDO PARA O CFOP INFORMADO: " + code +
        " - " + cfop;
    return false;
}
