#include "products/catalogue/products.h"

#include <QLineEdit>
#include <algorithm>

#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "products/fiscal/ncm.h"

using TznOBRVCL::ISSTRSPACE;

namespace {

Table& products = DMESTOQUE.TBESTOQmat;

constexpr CodeForms kPriceUnits[] = {
    {u"D", u"1", u"Dezena", u"10"},
    {u"C", u"2", u"Centena", u"100"},
    {u"M", u"3", u"Milhar", u"1000"},
    {u"U", u"0", u"Unidade", u"1"},
};
constexpr CodeForms kFciOrigins[] = {{u"T", u"1", u"de Terceiros"}, {u"E", u"0", u"da Própria Empresa"}};
constexpr CodeForms kCompositionSituations[] = {{u"N", u"1", u"Inativa"}, {u"A", u"0", u"Ativa  "}};

bool isInactive() {
    return products.text("SITUATIMAT") == "N";
}

// The product that has this bar code, as its own or from one of its manufacturers.
std::optional<QString> ownerOfBarCode(const QString& barCode) {
    if (products.locate({"CODBARMAT"}, {barCode})) return products.text("CODIGOMAT");
    Table& manufacturers = DMESTOQUE.TBESTOQbar;
    const OpenTables opened(manufacturers);
    if (opened && manufacturers.locate({"CODBARBAR"}, {barCode})) return manufacturers.text("CODMATBAR");
    return {};
}

// A column of the fiscal classification of the current product.
QVariant ofClassification(const char* column) {
    const OpenTables opened(ESTOQCLF.table);
    return opened && ESTOQCLF.seek({products.text("CLASFISMAT")}) ? ESTOQCLF.table.value(column) : QVariant();
}

bool hasAny(const QString& text, char from, char to) {
    return std::ranges::any_of(text, [=](QChar character) { return character >= from && character <= to; });
}

QString faultOfFci(const QString& number) {
    if (number.size() != 36) return "O NÚMERO DA F.C.I. QUANDO INFORMADO DEVERÁ TER 36 CARACTERES.";
    if (number.contains(' ')) return "O NÚMERO DA F.C.I. NÃO PODERÁ CONTER ESPAÇOS EM SEU CONTEÚDO.";
    for (const int position : {9, 14, 19, 24})
        if (number[position - 1] != '-')
            return "O NÚMERO DA F.C.I. DEVERÁ CONTER HIFEN NAS POSIÇÕES 9, 14, 19 E 24.";
    if (!hasAny(number, '0', '9'))
        return "O NÚMERO DA F.C.I. DEVERÁ CONTER LETRAS E NÚMEROS. O INFORMADO NÃO CONTÉM NENHUM NÚMERO.";
    if (!hasAny(number, 'A', 'Z'))
        return "O NÚMERO DA F.C.I. DEVERÁ CONTER LETRAS E NÚMEROS. O INFORMADO NÃO CONTÉM NENHUMA LETRA.";
    return {};
}

QString faultOfCest(const QString& cest) {
    if (cest.size() != 7)
        return "O CÓDIGO ESPECIFICADOR DA S.T. (CEST) QUANDO INFORMADO DEVERÁ TER 7 DÍGITOS.";
    if (EXTRAE_NUMEROS(cest) != cest)
        return "O CÓDIGO ESPECIFICADOR DA S.T. (CEST) DEVERÁ CONTER SOMENTE NÚMEROS. O INFORMADO NÃO CONTÉM NENHUM NÚMERO.";
    return {};
}

}  // namespace

constinit const CodeDecoder<TunidTRADUZ> ESTOQMAT_TRUNIVALMAT{{kPriceUnits, 0b1010},
                                                              {{0, 1}, {1, 0}, {0, 2}, {0, 3}}};
constinit const CodeDecoder<TtrgerTRADUZ> ESTOQMAT_TRORIGFCIMAT{kFciOrigins, {{0, 1}, {1, 0}, {0, 2}}};
constinit const CodeDecoder<TtrgerTRADUZ> ESTOQMAT_TRSITCOMPMAT{kCompositionSituations,
                                                                {{0, 1}, {1, 0}, {0, 2}}};

QString piecesOfPrice(const QString& priceUnit) {
    const bool isForMany = QStringList{"D", "C", "M"}.contains(priceUnit);
    return isForMany ? "por " + ESTOQMAT_TRUNIVALMAT(unidCODIGOtoTEXTO, priceUnit).toString() : QString();
}

// Look-ups

bool ESTOQMAT_DBSEEK_VALIDANDO_SITUACAO(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    if (!ESTOQMAT.DBSEEK(code, option, mandatory)) return false;
    if (TznOBRVCL::ISSTREMPTY(code) || !isInactive()) return true;
    return MENS_DBSEEK(
        "CÓDIGO DO PRODUTO INFORMADO ESTÁ INATIVO PARA UTILIZAÇÃO NO CADASTRO DE PRODUTOS: " + code, option);
}

bool ESTOQMAT_DBSEEK_COM_CODIGOdeBARRAS(QLineEdit& field) {
    const QString typed = field.text().trimmed();
    if (typed.size() == 13 && !ESTOQMAT.seek({field.text()})) {
        const std::optional<QString> product = ownerOfBarCode(typed);
        if (!product)
            return APRESENTA_KMENS(
                "CÓDIGO DE BARRAS INFORMADO INEXISTENTE NO CADASTRO DE PRODUTOS E NO ARQUIVO DE FABRICANTES POR PRODUTO: " +
                typed);
        field.setText(*product);
    }
    return ESTOQMAT_DBSEEK_VALIDANDO_SITUACAO(field.text(), msgCOM_MENSAGEM, tpinfOPCIONAL);
}

bool MAT_VERIFICAseLIBERADOparaFATURAMENTO(TsdaGERAL output) {
    const QString product = output == sdaCOM_CODIGO ? "\r\nProduto: " + products.text("CODIGOMAT") : "";
    const QString refusal =
        "\r\nNÃO PODERÁ SER LIBERADO PARA UMA NOVA COTAÇÃO DE VENDA OU PEDIDO DE VENDA." + product;
    if (isInactive()) return APRESENTA_KMENS("PRODUTO ESTÁ INATIVO NO CADASTRO DE PRODUTOS." + refusal);
    const QString block = ABREFLAG(flg12BLOQFATMAT);
    if (block == "B") return APRESENTA_KMENS("PRODUTO ESTÁ BLOQUEADO PARA FATURAMENTO." + refusal);
    return block != "S" ||
           SIM_NAO(
               "PRODUTO ESTÁ BLOQUEADO PARA FATURAMENTO.\r\nPODERÁ SER LIBERADO NESTE INSTANTE, SE CONFIRMADO." +
                   product,
               "Libera Produto para Faturamento ?");
}

// What documents say of a product

QStringList DESCRICAOdoPRODUTO_PREPARA_MATRIZ(const QString& code, const QString& shortForm) {
    if (!code.isEmpty() && !ESTOQMAT.seek({code})) return {};
    QStringList lines{products.text("NOMEMAT")};
    if (shortForm == "S") return lines;
    const QString description = products.text("DESCRMAT");
    for (qsizetype start = 0; start < description.size(); start += KTAMANHOdaDESCRICAO)
        lines << withoutTrailingBlanks(description.mid(start, KTAMANHOdaDESCRICAO));
    // Notes join a full line to the next one as it stands, and the description is no part of the name's last word.
    const bool wouldBeJoined = lines.size() > 1 && lines[0].size() == KTAMANHOdaDESCRICAO &&
                               !lines[1].isEmpty() && lines[1].size() < KTAMANHOdaDESCRICAO;
    if (wouldBeJoined) lines[1].prepend(' ');
    return lines;
}

QString CODIGOdoCEST_IDENTIFICACAO(const QString& code) {
    if (!ESTOQMAT.seek({code})) return {};
    return products.isEmpty("CODCESTMAT") ? ofClassification("CODCESTCLF").toString()
                                          : products.text("CODCESTMAT");
}

double IDENTIFICA_ALIQUOTAdoIPI(const QString& code) {
    if (!ESTOQMAT.seek({code})) return 0;
    const double own = products.number("ALIQIPIMAT");
    const double rate = own != 0 ? own : ofClassification("ALIIPICLF").toDouble();
    return standsForZero(rate) ? 0 : rate;
}

double IDENTIFICA_ULTIMO_CUSTOdoPRODUTO() {
    const double tableCost = products.number("CUSTABMAT");
    return tableCost != 0 ? tableCost : products.number("ULTCUSENT");
}

double APURA_SALDO_TOTAL_QTDE_GERAL() {
    return FLOAT_ROUND(products.number("QTDEATU") + products.number("QTDEPED") +
                           products.number("QTDEJACOT") + products.number("QTDEJACOM"),
                       3);
}

double CALCULA_VALORdeREPOSICAO() {
    return FLOAT_ROUND(std::max(products.number("QTDEATU"), 0.0) * IDENTIFICA_ULTIMO_CUSTOdoPRODUTO(), 2);
}

int APURA_DIASsemMOVIMENTACAO() {
    QDate last = std::max(products.date("DTULTENT"), products.date("DTULTSAI"));
    if (last.isNull()) last = products.date("DATAINC");
    return last.isNull() ? 0 : int(last.daysTo(znGERAL.DATADIA));
}

bool VERIFICA_PRODUTOouDEPOSICO_COM_SALDO(bool usesMinimum) {
    const double orderPoint = products.number("PONTOPED"), minimum = products.number("ESTMINMAT");
    if (orderPoint == 0 && minimum == 0) return true;
    return products.number("QTDEATU") > (orderPoint == 0 && usesMinimum ? minimum : orderPoint);
}

bool SITSOLCMAT_ATUALIZA_SITUACAOdaSOLICITACAO(const QString& situation, std::optional<int> quotation,
                                               const QDate& settled) {
    if (!LOCK_REG(products)) return false;
    products.set("SITSOLCMAT", situation);
    products.set("DTSOLBAI", settled);
    if (quotation) products.set("NUMCTCMAT", *quotation);
    products.post();
    return true;
}

// Checks

bool CODIGOdoCEST_VALIDACAO(const QString& cest) {
    return ISSTRSPACE(cest) || MENS_DBSEEK(faultOfCest(cest), msgSEM_MENSAGEM);
}

bool MAT_VALIDA_CODIGOdoFCI(const QString& number) {
    return ISSTRSPACE(number) || MENS_DBSEEK(faultOfFci(number), msgSEM_MENSAGEM);
}
