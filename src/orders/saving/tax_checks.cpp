// What the taxes of a product line need: tax situations that suit its CFOP, and the rates and margins that these ask for.
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "orders/calculation/order_rates.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/icms_rates.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/ncm.h"
#include "products/fiscal/simples_situations.h"

namespace {

using Line = TTKTBPEMSERePRO;
const Table& product = DMESTOQUE.TBESTOQmat;
const Table& customer = DMCONTAS.TBCONTACLI;

// A rate that was missing when the line was made may be in the tables by now: its ICMS is computed with that.
bool hasIcmsRate(const TmanFATURPED& order, const Line& line) {
    return line.PEM_ISICMSINFORMADO || line.PEM_ALIQICMPEM_AliquotaPropria != 0 ||
           icmsRatesFor(order, line).own != 0;
}

QString faultOfIcms(const TmanFATURPED& order, const Line& line, const Line& returned) {
    const QString& situation = line.PEM_CSTICMPEM;
    if (!ESTOQTRI.DBSEEK(situation, msgSEM_MENSAGEM)) return KMENS_GERAL;
    if (CST_ICMS_TIPOdaTRIBUTACAO(situation) != "Tributado" || !returned.PEM_CSTICMPEM.isEmpty() ||
        hasIcmsRate(order, line))
        return {};
    return "CST DO ICMS INDICA QUE TEM TRIBUTAÇÃO PORÉM NÃO FOI INFORMADA UMA ALÍQUOTA PARA CÁLCULO DO ICMS.\r\n"
           "CST pesquisado: " +
           situation + "\r\nEstado do Cliente: " + customer.text("ESTADOCLI") +
           "\r\nClassificação fiscal do Produto: " + product.text("CLASFISMAT") +
           "\r\nInforme-a na Tabela de Alíquotas do ICMS: no produto do pedido, F6.";
}

QString faultOfContributions(const Line& line, const QString& cfop) {
    const QString direction = TznADM::ADM_TRCODFISxxx(trcodfisCODFIStoENTRADAouSAIDA, cfop);
    TmanCST_PISCOFINS situations;
    for (const QString& situation : {line.PEM_CSTPISPEM, line.PEM_CSTFINPEM})
        if (!situations.CST_PIS_COFINS_DBSEEK(situation, msgSEM_MENSAGEM, tpinfOBRIGATORIO) ||
            !situations.CST_PC_VALIDA_ENTRADAouSAIDA(direction, situation))
            return KMENS_GERAL;
    return {};
}

QString faultOfIpi(const Line& line, const Line& returned, const QString& cfop, TaxesOf taxes) {
    const QString& situation = line.PEM_CSTIPIPEM;
    const bool isTyped = taxes == TaxesOf::TypedProduct;
    if (!isTyped && situation.isEmpty()) return {};
    TmanCST_IPI situations;
    if (!situations.CST_IPI_DBSEEK(situation, msgSEM_MENSAGEM, tpinfOBRIGATORIO) ||
        !situations.CST_IPI_VALIDA_ENTRADAouSAIDA(cfop, situation))
        return KMENS_GERAL;
    if (situations.CST_IPI_TRADUZ_CODIGO(situation, 4) != "Tributado" || returned.PEM_VALIPIPEM != 0 ||
        !returned.PEM_CSTIPIPEM.isEmpty())
        return {};
    const bool hasRate = IDENTIFICA_ALIQUOTAdoIPI(line.PEM_CODMATPEM) != 0,
               isOther = situation == "49" || situation == "99";
    if (!isTyped && !hasRate && (isOther || line.PEM_ISIPIINFORMADO)) return {};
    if (ABREFLAG(flg15PCLIISEIPI) == "S")
        return "CST DO IPI INDICA QUE TEM TRIBUTAÇÃO PORÉM ESSE CLIENTE É ISENTO/SUSPENSO DE IPI. UM DOS DOIS PRECISA SER CORRIGIDO.";
    if (hasRate) return {};
    return "CST DO IPI INDICA QUE TEM TRIBUTAÇÃO PORÉM NÃO FOI IDENTIFICA UMA ALÍQUOTA PARA CÁLCULO DO IPI.";
}

QString faultOfSimples(const Line& line) {
    if (line.PEM_CSOSNPEM.isEmpty() && znGERAL.isInSimples())
        return "CSO DO SIMPLES NACIONAL NÃO FOI INFORMADO. PARA EMPRESA ENQUADRADA NO SIMPLES É OBRIGATÓRIO.";
    return CSOSN_DBSEEK(line.PEM_CSOSNPEM, msgSEM_MENSAGEM, tpinfOPCIONAL) ? QString() : KMENS_GERAL;
}

}  // namespace

QString faultOfTaxSituations(const TmanFATURPED& order, const Line& line, const Line& returned,
                             TaxesOf taxes) {
    QString fault = faultOfIcms(order, line, returned);
    if (fault.isEmpty()) fault = faultOfContributions(line, order.cfopOf(line));
    if (fault.isEmpty()) fault = faultOfIpi(line, returned, order.cfopOf(line), taxes);
    if (fault.isEmpty()) fault = faultOfSimples(line);
    QStringList situations = {line.PEM_CSTICMPEM, line.PEM_CSTPISPEM, line.PEM_CSTFINPEM, line.PEM_CSTIPIPEM};
    if (znGERAL.isInSimples()) situations << line.PEM_CSOSNPEM;
    if (!fault.isEmpty() && situations.contains(QString()))
        fault += QString(
                     "\r\nInforme os CSTs%1 no CFOP %2: F8, \"Altera\", aba \"Parâmetros\"."
                     "\r\nQuais são, diz o manual em \"Usar um CFOP pela primeira vez\".")
                     .arg(znGERAL.isInSimples() ? " e o CSO" : "", order.cfopOf(line));
    return fault;
}

QString faultOfClassification(const Line& line, const Line& returned) {
    const QString& situation = line.PEM_CSTICMPEM;
    const QString classification = product.text("CLASFISMAT"), state = customer.text("ESTADOCLI");
    const QString ofProduct = "\r\nClassificação fiscal do produto: " + classification;
    const QString ofBoth = ofProduct + "\r\nEstado do cliente: " + state;
    if (VERIFICAseICMS_COM_REDUCAO_BASE(situation) && returned.PEM_CODMATPEM.isEmpty() &&
        !LOCALIZA_TABELAdeALIQUOTASdoICMS(classification, state))
        return "CST DO ICMS INDICA REDUÇÃO DE BASE DE CÁLCULO. O % DE REDUÇÃO NÃO FOI LOCALIZADO NA TABELA DE ALÍQUOTAS DO ICMS.\r\nCST do ICMS do produto: " +
               situation + ofBoth;
    if (VERIFICAseICMS_COM_ST(situation) && lacksMargin(line, returned))
        return "CST DO ICMS INDICA CÁLCULO DE SUBSTITUIÇÃO TRIBUTÁRIA. NÃO FOI LOCALIZADO O IVA PARA O PRODUTO NO CADASTRO DE PRODUTOS NEM NA TABELA DE ALÍQUOTAS DO ICMS."
               "\r\nSe não há substituição para o estado do cliente, informe no produto um CFOP sem ela." +
               ofBoth;
    if (classification.isEmpty())
        return "NÃO INFORMADA A CLASSIFICAÇÃO FISCAL PARA O PRODUTO. NÃO PODE SER USADO PARA FATURAMENTO.";
    const QString ncm =
        ESTOQCLF.seek({classification}) ? PESQUISA_CLASFIStoNCM(classification, clfncmSEM_EDICAO) : QString();
    if (ncm == "00000000")
        return "CLASSIFICAÇÃO FISCAL INFORMADA PARA O PRODUTO TEM COMO NCM SOMENTE ZEROS. DEVERÁ SER INFORMADO UM NCM VÁLIDO." +
               ofProduct;
    if (!ncm.trimmed().isEmpty()) return {};
    return "CLASSIFICAÇÃO FISCAL INFORMADA PARA O PRODUTO NÃO CONTÉM A DEFINIÇÃO DO NCM CORRESPONDENTE." +
           ofProduct;
}

QString faultOfTaxes(const TmanFATURPED& order, const Line& line, const Line& returned) {
    if (currentRegime() == "1") return {};
    const QString fault = faultOfClassification(line, returned);
    return fault.isEmpty() ? faultOfTaxSituations(order, line, returned, TaxesOf::SavedOrder) : fault;
}

bool lacksMargin(const Line& line, const Line& returned) {
    return !line.PEM_ISSTRINFORMADO && returned.PEM_CODMATPEM.isEmpty() &&
           !IDENTIFICA_IVAdoPRODUTO(customer.text("ESTADOCLI"));
}
