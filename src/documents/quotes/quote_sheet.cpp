#include "documents/quotes/quote_sheet.h"

#include <QTime>

#include "billing_tables/carriers.h"
#include "company/tax_data.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/report_totals.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "orders/quotes/quote_codes.h"
#include "orders/quotes/quote_lines.h"
#include "orders/texts/unit_price.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/catalogue/related_codes.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/ncm.h"

using namespace TznOBRVCL;
using namespace TzncnpjieTRATA;

namespace {

constexpr double KCOLESQDET = 13;  // where texts begin inside their boxes
constexpr int kEndOfItems = 225;   // on the page that has the footer
constexpr int kInstalmentsInARow = 8;
constexpr int kLinesOfServiceHeadings = 3;
constexpr int kLinesKeptTogether = 10;  // of one item's description

const QStringList kProductHeadings = {
    "Produtos ==>                                                                                (%)       Valor",
    "    Nosso Código   Código Cliente  Descrição do Produto                   Unidade     Qtde  IPI      Unitário    Valor Total",
    "    ------------   --------------  --------------------                   -------     ----  ---      --------    -----------"};
const QStringList kProductHeadingsWithNcm = {
    "Produtos ==>                                                              (%)       Valor",
    "              Nosso Código   Código Cliente  N.C.M.     Unidade     Qtde  IPI      Unitário    Valor Total",
    "              ------------   --------------  ------     -------     ----  ---      --------    -----------"};
const QStringList kServiceHeadings = {
    "Serviços ==>  Qtde   Custo Unitário    Valor Total   Descrição do Serviço",
    "              ----   --------------    -----------   --------------------"};

}  // namespace

Tables QuoteSheet::tables() {
    return {&DMARQUIVOS.TBEMPREINS, &CONTACLI.table,      &CONTAEND.table,      &DMESTOQUE.TBESTOQclf,
            &ESTOQCRE.table,        &ESTOQMAT.table,      &FATURTCP.table,      &FATURTRA.table,
            &FATURVEN.table,        &DMFATURA.TBFATURPED, &DMFATURA.TBFATURPEM, &DMFATURA.TBFATUROPE,
            &LIVROFIS.table};
}

// Small steps

// Below the box before, across the page.
void QuoteSheet::beginBox(int height, int firstLine) {
    LINATU = LINHAFINALdoBOX + 2;
    CAIXABOX(COLESQ, height, rvQTDCOLUNAS);
    LINATU += firstLine;
}

void QuoteSheet::labelled(double column, const QString& label, const QString& value, double nextColumn) {
    CHARSAY(column, label);
    CHARSAY_AJUSTADO(nextColumn - COLATU - 2, COLATU + 1, value, NEGRITOrv);
}

void QuoteSheet::append(double gap, const QString& text) {
    CHARSAY(COLATU + gap, text, NEGRITOrv);
}

// The head of each page

void QuoteSheet::drawCompany() {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const StoredQuote& quote = *m_quote;
    IMPIMAGEcomJPG(11, 6);  // first: it reaches down to the frame
    CAIXABOX(COLESQ, 26, rvQTDCOLUNAS);
    IMPBOX(170, 200, 13, "Data/hora da Emissão:", {});
    IMPCON(176, 12, DTOC(znGERAL.DATADIA));
    IMPCON(176, 17, KHORAdaEMISSAO + "hs");
    LINATU = 18;
    IMPBOX(170, 200, 13, "Telefone:", company.text("TELEMPINS"), ladoCENTRALIZA);

    IMPCON_AJUSTADO(126, 100, 10, company.text("RAZAOSOC"), ladoCENTRALIZA);
    const QString number = company.text("CGCINS");
    labelled(43, number.size() == 11 ? "CPF:" : "CNPJ:", CGC_EDITA(number));
    labelled(COLATU + 20,
             "I.E.:", IE_EDITA(company.text("INSCRINS"), company.text("ESTADOINS"), deftamTAMANHO_FIXO));
    DEFINE_TAMANHOdaFONTE(9);
    const QString street = ARRAYtoSTRING({company.text("ENDEREINS"), company.text("NUMEROINS")}, ", ");
    IMPCON_AJUSTADO(125, 43, 14,
                    ARRAYtoSTRING({street, company.text("CIDADEINS"), company.text("ESTADOINS")}, " - "));
    DEFINE_TAMANHOdaFONTE(14);
    IMPCON(100, 26,
           QString(quote.CONTEUDCTV == "S" ? "Cotação de Serviço" : "Cotação de Venda") + " No.: " +
               QString::number(quote.NUMCOTCTV).rightJustified(6, '0') + quote.DATSOLCTV.toString("/yyyy"),
           ladoCENTRALIZA);
    DEFINE_TAMANHOdaFONTE(10);
    if (!quote.DATVALCTV.isNull()) IMPCON(100, 30, "Validade: " + DTOC(quote.DATVALCTV), ladoCENTRALIZA);
}

void QuoteSheet::drawCustomer() {
    const Table& customer = CONTACLI.table;
    // One who has been deleted must not be shown with the data of whoever is the current one.
    const bool isKnown = CONTACLI.seek({m_quote->CODCLICTV});
    const auto text = [&](const char* column) { return isKnown ? customer.text(column) : QString(); };
    TmanCONTAEND addresses(CONTACLI.table);
    if (isKnown) addresses.LEITURAdosENDERECOS();

    beginBox(22, 4);
    labelled(KCOLESQDET, "Cliente:",
             ARRAYtoSTRING({m_quote->CODCLICTV, isKnown ? IDENTIFICA_NOMEdeFANTASIAdoCLIENTE() : ""}, " / "));
    INCLINHAsemCABEC(1);
    labelled(KCOLESQDET, "CPF/CNPJ:", CGC_EDITA(text("CGCCLI")));
    labelled(COLATU + 40, "Telefone:", m_quote->TELEFOCTV);
    INCLINHAsemCABEC(1);
    labelled(KCOLESQDET, "Solicitante:", m_quote->NOMSOLCTV);
    INCLINHAsemCABEC(1);
    labelled(
        KCOLESQDET, "Endereço:",
        ARRAYtoSTRING({addresses.KTBENDERECO(endPRINCIPAL).END_ENDCOMPLETOxx().trimmed(), text("BAIRROCLI")},
                      " - "));
    INCLINHAsemCABEC(1);
    labelled(KCOLESQDET, "Município:", text("CIDADECLI"));
    labelled(COLATU + 20, "UF:", text("ESTADOCLI"));
    labelled(COLATU + 10, "CEP:", text("CEPCLI"));
    if (addresses.KTBENDERECO(endENTREGA).END_TIPOEND != "E") return;
    LINATU = LINHAFINALdoBOX + 2;
    EMITE_TB_EM_BOX_COM_AJUSTE({addresses.PREP_ENDERECOdeENTREGA()}, "Local de Entrega:");
}

// What is lent with a rented tent, or given away, stands in the total, but nobody pays for it.
void QuoteSheet::drawPayment() {
    const StoredQuote& quote = *m_quote;
    StoredQuote owed = quote;
    owed.TOTALCTV = valueToPay(quote);
    const bool isDue = !quote.CODTCPCTV.isEmpty() && owed.TOTALCTV != 0;
    const QList<QuoteInstalment> instalments =
        isDue ? APURA_VALORESdasPARCELAS(owed, m_ofOrder) : QList<QuoteInstalment>();
    const int count = int(instalments.size()), rows = (count + kInstalmentsInARow - 1) / kInstalmentsInARow;
    beginBox(8 + KALTURAdaLINHA * (count < 2 ? count : 2 * rows), instalments.isEmpty() ? 5 : 4);
    const QString baseDate =
        instalments.isEmpty() || quote.DBASFATCTV.isNull() ? "" : "Data Base: " + DTOC(quote.DBASFATCTV);
    labelled(KCOLESQDET, "Condições de pagamento:", quote.OBSPAGCTV,
             rvQTDCOLUNAS - 2 - widthOf(baseDate, NEGRITOrv));
    IMPCON(rvQTDCOLUNAS - 2, LINATU, baseDate, ladoDIREITO, NEGRITOrv);
    if (instalments.isEmpty()) return;
    LINATU += 5;
    if (instalments.size() == 1)
        return CHARSAY(
            KCOLESQDET,
            "Vencimento: " + DTOC(instalments[0].due) + " - Valor: " + moneyText(instalments[0].value),
            NEGRITOrv);

    // Seven and eight of them stand closer, to stay on the sheet.
    const double pitch = qMin(28.0, 183.0 / qMin(count, kInstalmentsInARow));
    DEFINE_TAMANHOdaFONTE(rows > 1 ? 8 : pitch < 26 ? 9 : 10);
    for (int i = 0; i < count; ++i) {
        const int column = i % kInstalmentsInARow;
        if (i != 0 && column == 0) INCLINHAsemCABEC(2);
        CHARSAY(16 + column * pitch, QString("%1) ").arg(i + 1) + DTOC(instalments[i].due));
        IMPCON(COLATU, LINATU + KALTURAdaLINHA, moneyText(instalments[i].value), ladoDIREITO, NEGRITOrv);
    }
    DEFINE_TAMANHOdaFONTE(10);
}

// The quote knows the last percentage alone. What was given before it is in the prices, too.
static double percentOfDiscounts(const StoredQuote& quote) {
    StoredQuote once = quote;
    applyDiscount(once, DiscountBase::TypedPrice);
    once.CALCULA_VALOR_TOTALdaCOTACAO();
    const double discount = quote.campVALDESCCTV;
    if (discount <= once.campVALDESCCTV) return quote.campPERDESCTV;
    return FLOAT_ROUND(100 * discount / (quote.VALMATCTV + quote.VALSERCTV + discount), 2);
}

void QuoteSheet::drawConditions() {
    const StoredQuote& quote = *m_quote;
    beginBox(8, 5);
    labelled(KCOLESQDET, "Prazo de Entrega:",
             ARRAYtoSTRING({DtoBRANCO(quote.DATPRACTV).trimmed(), quote.OBSPRACTV}, " - "));

    const bool isInReais = quote.CODMOECTV.isEmpty();
    const QString currency = isInReais ? "R$" : quote.CODMOECTV;
    const double columnOfOrder = isInReais ? 103 : 78, columnOfCurrency = isInReais ? 173 : 155;
    beginBox(8, 5);
    labelled(KCOLESQDET, "Destino mercadoria:",
             INS_TRDESTMERxxx(destmerCODIGOVARIADOtoTEXTO, quote.DESTMERCTV).toString(), columnOfOrder);
    labelled(columnOfOrder, "No. pedido de Compra:", quote.NUMPCOCTV, columnOfCurrency);
    labelled(columnOfCurrency, "Moeda:", currency);
    if (!isInReais) {
        DEFINE_TAMANHOdaFONTE(6);
        IMPCON(rvQTDCOLUNAS - 1, LINATU, "cotada em: " + DTOC(quote.DATCOTCTV), ladoDIREITO);
        DEFINE_TAMANHOdaFONTE(10);
    }

    if (quote.campVALDESCCTV != 0) {
        beginBox(8, 4);
        const QString percent =
            "% Desconto concedido: " + TRANSF(percentOfDiscounts(quote), "@T 999.9999") + "% - ";
        CHARSAY(KCOLESQDET,
                (quote.campPERDESCTV != 0 ? percent : "") + "Valor do Desconto(" + currency +
                    "): " + moneyText(quote.campVALDESCCTV),
                NEGRITOrv);
    }

    const bool hasCarrier = !quote.campCODTRANCTV.isEmpty();
    beginBox(hasCarrier ? 12 : 8, 4);
    labelled(KCOLESQDET, "Informações sobre frete:", quote.campOBFRETECTV);
    LINATU += 5;
    if (hasCarrier) labelled(KCOLESQDET, "Transportadora:", FATURTRA.PESQNOME(quote.campCODTRANCTV));
}

// Above the items of each page. Remarks that leave these no room fill the first pages instead, and stand there only
// once. False: nothing more fits on this page.
bool QuoteSheet::drawRemarks() {
    const QString caption = "Observações:";
    if (KTOTALdePAGINAS == 1) m_remarks = PREPARA_LINHASdoBOX(m_quote->KTBOBSCTVEMPRESA, caption);
    const QStringList left = m_remarks.mid(m_remarksDone);
    if (left.isEmpty()) return true;
    LINATU = LINHAFINALdoBOX + 2;
    const auto linesDownTo = [this](int end) { return (end - LINATU) / KALTURAdaLINHA - 1; };
    const int linesOfItems = qMin(m_linesLeft, kLinesKeptTogether) + int(KTBCABEC.size()) + 3;
    if (left.size() <= linesDownTo(kEndOfItems - KALTURAdaLINHA * linesOfItems)) {
        EMITE_LINHASemBOX(left, caption);
        if (m_remarksDone > 0) m_remarksDone = int(m_remarks.size());
        return true;
    }
    const QStringList here = left.mid(0, linesDownTo(LIMITEPAG));
    EMITE_LINHASemBOX(here, caption);
    m_remarksDone += int(here.size());
    LIMITE_PAGINA_DETALHES = LIMITEPAG;
    return false;
}

// Leaves the font of the items, and LINATU on the line before the first of them.
void QuoteSheet::IMPRIME_CABECALHO() {
    REGISTRA("IMPRIME_CABECALHO");
    DEFINE_NOMEdaFONTE(rvArial);
    DEFINE_TAMANHOdaFONTE(10);
    do {
        if (KTOTALdePAGINAS > 0)
            IMPCON(COLESQ + 4, LIMITE_PAGINA_DETALHES + KALTURAdaLINHA,
                   QString("Página: %1. Continua na página seguinte...").arg(KTOTALdePAGINAS));
        FAZCABECALHO();
        IMPCOMENTARIO(m_quote->SITUACTV == "N" ? "COTAÇÃO JÁ ESTÁ CANCELADA - SEM VALIDADE"
                                               : KMENSAGEMdeFUNDO);
        drawCompany();
        drawCustomer();
        drawPayment();
        drawConditions();
    } while (!drawRemarks());

    DEFINE_TAMANHOdaFONTE(KTBCABEC == kServiceHeadings ? 9 : KISLISTAoNCM ? 8 : 7);
    // A later page tells above its items that it continues another.
    LINATU = LINHAFINALdoBOX + (KTOTALdePAGINAS > 1 ? 3 : 0);
    if (m_linesLeft == 0) INICIALIZA_TBCABEC();
    // The block counts one line by itself; the last one stays a millimetre clear of its edge.
    KTOTALLINHASaEMITIR = KALTURAdaLINHA * (m_linesLeft + int(KTBCABEC.size()) - 1) + 1;
    EMITE_BLOCOdeDETALHES(kEndOfItems, KCOLESQDET, NEGRITOrv);
    INCLINHAsemCABEC(-1);
    DEFINE_NOMEdaFONTE(rvCourierNew);
}

// Items

// Begins a page unless so many lines fit on this one; whether it has.
bool QuoteSheet::makeRoom(int lines) {
    const bool isFull = KTOTALdePAGINAS == 0 || LINATU + KALTURAdaLINHA * lines >= LIMITE_PAGINA_DETALHES;
    if (isFull) IMPRIME_CABECALHO();
    return isFull;
}

int QuoteSheet::linesOf(const Line& product) const {
    return KISLISTAoNCM ? 2 : qMax(1, int(product.CTV_TBDESCRMATSER.size()));
}

// What is only sold on, or suspended, bears none on its note, whatever its classification says. The Simples
// Nacional covers that of all others.
double QuoteSheet::ipiRateOf(const Line& product) const {
    if (znGERAL.isInSimples()) return 0;
    const bool isKnown = LIVROFIS.seek({m_quote->cfopOf(product)});
    const QString situation = isKnown ? LIVROFIS.table.text("CSTIPIFIS") : QString();
    const bool isTaxed =
        situation.isEmpty() || TmanCST_IPI().CST_IPI_TRADUZ_CODIGO(situation, 4) == "Tributado";
    return isTaxed ? IDENTIFICA_ALIQUOTAdoIPI(product.PEM_CODMATPEM) : 0;
}

void QuoteSheet::drawProduct(const Line& line, int number) {
    const QString& code = line.PEM_CODMATPEM;
    const double column = KCOLESQDET + (KISLISTAoNCM ? 18 : 0);
    const QString customersCode =
        PESQ_CODIGO_RELACIONADO(code, "C", m_quote->CODCLICTV, tpinfOPCIONAL, contCOMPLEMENTO_PADRAO);
    const QString ncm = PESQUISA_CLASFIStoNCM(ESTOQMAT.table.text("CLASFISMAT"), clfncmCOM_EDICAO);
    makeRoom(qMin(linesOf(line), kLinesKeptTogether));
    INCLINHAsemCABEC(1);
    IMPCON(column + widthOf("99)"), LINATU, QString("%1)").arg(number), ladoDIREITO);
    COLATU = column + widthOf("99)");
    append(1, SIS_LEFTF(code, 14));
    append(1, SIS_LEFTF(customersCode, 14));
    const double descriptionColumn = COLATU + 2;
    append(2, KISLISTAoNCM ? SIS_LEFTF(ncm, 12) : SIS_LEFTF(line.CTV_TBDESCRMATSER.value(0), 40));
    append(1, SIS_LEFTF(ESTOQMAT.table.text("CODUNIMAT"), 2));
    append(1, numberInColumn(line.PEM_QTDITEPEM, "@E 999,999.9999"));
    // A rate such as 9,75 takes blanks from before the price.
    const double ipi = ipiRateOf(line), afterIpi = COLATU + 2 + widthOf("99");
    append(2, TRANSF(ipi, ipi == std::trunc(ipi) ? "@E 99" : "@T 99.99"));
    COLATU = afterIpi;
    const double price = unitPriceOf(line);
    append(1, numberInColumn(price, pictureOfUnitPrice(price)));
    append(1, moneyInColumn(line.PEM_VALITEPEM));
    --m_linesLeft;
    if (!KISLISTAoNCM) return drawFurtherLines(descriptionColumn, line);
    EMITE_TB_SEM_AJUSTE(1, column + 4, {line.CTV_TBDESCRMATSER.join(' ').left(80)}, imptbhistLISTA_COMPLETA,
                        NEGRITOrv);
    --m_linesLeft;
}

// A description that is longer than a page goes on on the next one.
void QuoteSheet::drawFurtherLines(double column, const Line& line) {
    for (const QString& text : line.CTV_TBDESCRMATSER.mid(1)) {
        makeRoom(1);
        INCLINHAsemCABEC(1);
        CHARSAY(column, text, NEGRITOrv);
        --m_linesLeft;
    }
}

void QuoteSheet::drawServices() {
    KTBCABEC = kServiceHeadings;
    bool needsHeadings = KTOTALdePAGINAS > 0;
    for (const Line& line : liveLines(m_quote->KTBCTVSERVICOS)) {
        if (std::exchange(needsHeadings, false)) {
            m_linesLeft -= kLinesOfServiceHeadings;
            if (!makeRoom(kLinesOfServiceHeadings + 1)) {
                DEFINE_TAMANHOdaFONTE(9);
                INCLINHAsemCABEC(1);
                EMITE_TB_SEM_AJUSTE(1, KCOLESQDET, KTBCABEC, imptbhistLISTA_COMPLETA, NEGRITOrv);
            }
        }
        makeRoom(qBound(1, int(line.CTV_TBDESCRMATSER.size()), kLinesKeptTogether));
        INCLINHAsemCABEC(1);
        CHARSAY(KCOLESQDET + 4, PREPARA_NUMEROdoITEM(line.PEM_CODMATPEM), NEGRITOrv);
        append(2, numberInColumn(line.PEM_QTDITEPEM, "@E 999,999.999"));
        append(1, TRANSF(line.PEM_CUSUNIPEM, "@E 999,999,999.9999"));
        append(1, moneyInColumn(line.PEM_VALITEPEM));
        const double descriptionColumn = COLATU + 6;
        append(6, line.CTV_TBDESCRMATSER.value(0));
        --m_linesLeft;
        drawFurtherLines(descriptionColumn, line);
    }
}

void QuoteSheet::IMPRIME_RODAPE() {
    REGISTRA("IMPRIME_RODAPE");
    const StoredQuote& quote = *m_quote;
    DEFINE_NOMEdaFONTE(rvArial);
    DEFINE_TAMANHOdaFONTE(10);
    LINATU = 227;
    IMPRETANGULO(10, 120, 253);
    IMPRETANGULO(120, 200, 235);
    EMITE_TB_SEM_AJUSTE(1, KCOLESQDET,
                        {"Conforme nosso contato anterior, em atendimento a sua",
                         "solicitação de Cotação para os Produtos e/ou Serviços",
                         "aqui apresentados, segue nosso orçamento para o(s)", "mesmo(s)."},
                        imptbhistLISTA_COMPLETA, NEGRITOrv);
    IMPCON(KCOLESQDET, 251,
           quote.SITUACTV == "A" ? "Agradecemos a consulta e aguardamos um breve retorno."
                                 : "Situação da cotação: " + TRSITUACTV.textOf(quote.SITUACTV),
           ladoESQUERDO, NEGRITOrv);

    const QString currency = quote.CODMOECTV.isEmpty() ? "R$" : quote.CODMOECTV + " ";
    IMPCON(138, 232, "Valores (" + currency + " sem impostos)", ladoESQUERDO, NEGRITOrv);
    LINATU = 235;
    IMPBOX(120, 145, 9, "Produtos:", moneyText(quote.VALMATCTV), ladoCENTRALIZA);
    IMPBOX(145, 170, 9, "Serviços:", moneyText(quote.VALSERCTV), ladoCENTRALIZA);
    IMPBOX(170, 200, 9, "Acessórias:", moneyText(quote.expenses()), ladoCENTRALIZA);
    LINATU = 244;
    // The total has what is lent or given away, too, and terms may not be agreed on yet.
    const double toPay = valueToPay(quote);
    IMPBOX(120, 200, 9, "Valor total:",
           moneyText(quote.TOTALCTV) + (toPay == quote.TOTALCTV ? "" : " - A pagar: " + moneyText(toPay)),
           ladoCENTRALIZA);

    LINATU = 255;
    IMPRETANGULO(10, 80, 285);
    IMPRETANGULO(80, 200, 285);
    IMPCON(KCOLESQDET, 259, "Observações:");
    IMPCON(16, 274, QString(40, '-'));
    const QString salesman =
        quote.CODVENCTV.isEmpty() ? "Vendedor" : FATURVEN.PESQNOME(quote.CODVENCTV, sdaSEM_CODIGO);
    LINATU = 278;
    EMITE_TB_SEM_AJUSTE(0, 16, QUEBRA_TEXTOemLINHAS(salesman, NORMALrv, 62).mid(0, 2));
    IMPCON(130, 259, "Aceite do Cliente", ladoESQUERDO, NEGRITOrv);
    IMPCON(82, 269, "Nome:");
    IMPCON(82, 278, "Assinatura:");
    IMPCON(175, 278, "Data:   /   /");
}

void QuoteSheet::IMPRIME_MESMOCOTACAOdeVENDA(const StoredQuote& quote, const QList<TKTBFATURA>& ofOrder) {
    REGISTRA("IMPRIME_MESMOCOTACAOdeVENDA");
    m_quote = &quote;
    m_ofOrder = ofOrder;
    KHORAdaEMISSAO = QTime::currentTime().toString("HH:mm:ss");
    COLESQ = 10;
    KTOTALdePAGINAS = m_remarksDone = 0;

    TKTBPEMSERePRO products = quote.KTBCTVPRODUTOS;
    products.removeIf(
        [](const Line& line) { return !line.isLive() || !ESTOQMAT.seek({line.PEM_CODMATPEM}); });
    m_linesLeft = quote.CTV_APURACAOdoTOTALdeLINHAS("R");
    if (m_linesLeft > 0 && !products.isEmpty()) m_linesLeft += kLinesOfServiceHeadings;
    for (const Line& line : std::as_const(products)) m_linesLeft += linesOf(line);

    KTBCABEC = KISLISTAoNCM ? kProductHeadingsWithNcm : kProductHeadings;
    int number = 0;
    for (const Line& line : std::as_const(products))
        if (ESTOQMAT.seek({line.PEM_CODMATPEM})) drawProduct(line, ++number);
    drawServices();
    if (KTOTALdePAGINAS == 0 || LIMITE_PAGINA_DETALHES > kEndOfItems) IMPRIME_CABECALHO();
    IMPRIME_RODAPE();
}
