// The checks of an order's products and of what was computed from them. Of several faults the last one is
// told.
#include "framework/codes/fiscal/state_rules.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/purpose_checks.h"
#include "orders/saving/referenced_note.h"
#include "orders/saving/returned_goods.h"
#include "orders/saving/sold_goods.h"
#include "parties/customers.h"
#include "parties/places/states_register.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_destination.h"
#include "products/fiscal/icms_rates.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/ncm.h"
#include "products/fiscal/simples_situations.h"
#include "products/stock/deposits.h"

using Line = TTKTBPEMSERePRO;

QString ipiFramingOf(const Line& line) {
    const bool isRelieved = TmanCST_IPI().isRelief(line.PEM_CSTIPIPEM);
    return isRelieved && LIVROFIS.seek({line.PEM_CODFISPEM}) ? LIVROFIS.table.text("CENQIPIFIS") : "999";
}

namespace {

struct Contribution {
    bool Line::*isTyped;
    QString Line::*situation, Line::*kind;
    double Line::*rate;
    const char *percentOfCompany, *valueOfProduct;  // columns
    const char *withoutSituation, *withoutRate, *situationLabel;
};
constexpr Contribution kContributions[] = {
    {&Line::PEM_ISPISINFORMADO, &Line::PEM_CSTPISPEM, &Line::PEM_TIPPISCPEM, &Line::PEM_ALIPISCPEM,
     "ALIQPISCAL", "ALIPISVMAT", "NÃO FOI INFORMADO O CST DO PIS.",
     "NÃO FOI IDENTIFICADA A ALÍQUOTA DO PIS PARA CST QUE INDICA CÁLCULO DO IMPOSTO.", " - CST do PIS: "},
    {&Line::PEM_ISFININFORMADO, &Line::PEM_CSTFINPEM, &Line::PEM_TIPFINCPEM, &Line::PEM_ALIFINCPEM,
     "ALIQFINCAL", "ALIFINVMAT", "NÃO FOI INFORMADO O CST DO COFINS.",
     "NÃO FOI IDENTIFICADA A ALÍQUOTA DA COFINS PARA CST QUE INDICA CÁLCULO DO IMPOSTO.",
     " - CST da COFINS: "},
};

// Of the current product.
void takeRate(Line& line, const Contribution& tax) {
    QString& kind = line.*tax.kind;
    kind = TmanCST_PISCOFINS().CST_PC_TIPOdeALIQUOTA(line.*tax.situation, kind);
    if (line.*tax.isTyped) return;
    line.*tax.rate = kind == "P"   ? DMARQUIVOS.TBEMPREINS.number(tax.percentOfCompany)
                     : kind == "V" ? ESTOQMAT.table.number(tax.valueOfProduct)
                                   : 0;
}

void complete(Line& line, const TmanFATURPED& order) {
    if (line.PEM_NUMPCOPEM.isEmpty()) line.PEM_NUMPCOPEM = order.campNUMPCOPED;
    if (line.PEM_CODFISPEM.isEmpty()) line.PEM_CODFISPEM = order.campCODFISPED1;
    // The company may have joined the Simples since the line was typed.
    if (line.PEM_CSOSNPEM.isEmpty()) line.PEM_CSOSNPEM = RECUPERA_CSOdoSN(line.PEM_CODFISPEM);
    for (const Contribution& tax : kContributions) takeRate(line, tax);
    line.PEM_CENQIPIPEM = ipiFramingOf(line);
}

void checkTaxes(const Line& line, const Line& returned, const TmanFATURPED& order, QString& fault) {
    if (const QString found = faultOfTaxes(order, line, returned); !found.isEmpty())
        fault = found + "\r\nProduto: " + line.PEM_CODMATPEM + " - CFOP: " + line.PEM_CODFISPEM;
}

void checkDescription(const Line& line, const Line& returned, QString& fault) {
    const QString product = "Produto: " + line.PEM_CODMATPEM + "\r\n";
    if (!ESTOQTRI.DBSEEK(line.PEM_CSTICMPEM, msgSEM_MENSAGEM)) fault = product + KMENS_GERAL;
    if (!CONSISTENCIAdoCODIGO_NCM(line.PEM_CODNCMPEM)) fault = product + KMENS_GERAL;
    if (line.PEM_TBDESCRMATSER.value(0).trimmed().isEmpty())
        fault = product + "DESCRIÇÃO DO PRODUTO NÃO FOI INFORMADA.";
    if (lacksPrice(line, returned)) fault = product + "VALOR UNITÁRIO DO PRODUTO NÃO FOI INFORMADO.";
    const QString mismatch = faultOfPurchaseOrder(line);
    if (!mismatch.isEmpty()) fault = mismatch;
}

// A note either goes out or comes in, and to or from one place: their first digits tell.
bool isOfAnotherNote(const QString& cfop, const QString& mainCfop) {
    return !mainCfop.isEmpty() && cfop.left(1) != mainCfop.left(1);
}

// What was sold from a deposit stays so after that was blocked.
bool mayBeSold(const Line& line, const TmanFATURPED& order) {
    const auto isSale = [](const QString& cfop) { return RECUPERA_TIPO_OPERACAO(cfop) == "V"; };
    const StoredOrder* former = order.asLoaded.get();
    const Line* stored =
        former ? PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(former->KTBPEDPRODUTOS, line.PEM_CODMATPEM) : nullptr;
    const bool wasSold =
        stored && stored->PEM_CODTDEPEM == line.PEM_CODTDEPEM && isSale(former->cfopOf(*stored));
    return wasSold || !isSale(line.PEM_CODFISPEM) || !ESTOQTDE.seek({line.PEM_CODTDEPEM}) ||
           TDE_VERIFICAseLIBERADOparaFATURAMENTO();
}

void checkOperation(const Line& line, const TmanFATURPED& order, QString& fault) {
    const QString &code = line.PEM_CODMATPEM, &cfop = line.PEM_CODFISPEM;
    if (!LIVROFIS.DBSEEK(cfop, msgSEM_MENSAGEM) ||
        !VALIDA_CFOPxESTADO(cfop, DMCONTAS.TBCONTACLI.text("ESTADOCLI")))
        fault = KMENS_GERAL;
    else if (becomesNfe(order) && isOfAnotherNote(cfop, order.campCODFISPED1))
        fault =
            "O CFOP DO PRODUTO NÃO PODE ESTAR NA MESMA NOTA QUE O CFOP PRINCIPAL: UM É DE ENTRADA E O OUTRO DE SAÍDA, OU O DESTINO É OUTRO.\r\n"
            "Faça um pedido para cada operação. Numa troca, um para a devolução e outro para a venda.\r\nProduto: " +
            code + " - CFOP: " + cfop + " - CFOP principal: " + order.campCODFISPED1;
    else if (const QString mismatch = faultOfCounterpart(line); !mismatch.isEmpty())
        fault = mismatch;
    else if (!mayBeSold(line, order))
        fault = KMENS_GERAL + "\r\nProduto: " + code;
    if (znGERAL.KISCESTehOBRIG && line.PEM_CODCESTPEM.isEmpty() && IDENTIFICAseCALCULA_SUBSTITUICAO(cfop))
        fault = "CÓDIGO CEST NÃO FOI INFORMADO PARA CFOP QUE CALCULA SUBSTITUIÇÃO TRIBUTÁRIA: " + code;
    if (!CONSISTENCIAdosTRIBUTOS_DEVOLVIDOS(order.campFINANFEPED, line.PEM_PDEVMATPEM, line.PEM_VDEVIPIPEM))
        fault = KMENS_GERAL;
    if (!order.KIS_NFdeIMPORTACAO) return;
    if (line.PEM_NUMADICPEM == 0)
        fault = "NÚMERO DA ADIÇÃO DO PRODUTO DE IMPORTAÇÃO NÃO FOI INFORMADO: " + code;
    else if (line.PEM_SEQADICPEM == 0)
        fault =
            "NÚMERO SEQUENCIAL DO ITEM DENTRO DA ADIÇÃO DO PRODUTO DE IMPORTAÇÃO NÃO FOI INFORMADO: " + code;
}

// Its note would go out without what it owes the state of a consumer.
bool lacksRateOfDestination(const Line& line, const Line& returned, const TmanFATURPED& order) {
    return order.campREGITRIPED == "3" && line.PEM_AICMUFDPEM_AliquotaInterna == 0 &&
           returned.PEM_CODMATPEM.isEmpty() && !isPurchaseElsewhere(order.campCODFISPED1) &&
           CST_ICMS_TIPOdaTRIBUTACAO(line.PEM_CSTICMPEM) == "Tributado" &&
           VERIFICAseOPERACAO_INTERESTADUAL(order, line.PEM_ALIQICMPEM_AliquotaPropria);
}

bool withholds(const TmanFATURPED& order, const Line& line) {
    return order.campREGITRIPED == "1" ? VERIFICAseCSOSN_COM_ST(line.PEM_CSOSNPEM)
                                       : VERIFICAseICMS_COM_ST(line.PEM_CSTICMPEM);
}

// What is withheld for another state would be computed with the rate between both. Consumers pay none of it.
bool lacksRateOfSubstitution(const Line& line, const Line& returned, const TmanFATURPED& order) {
    return withholds(order, line) && !line.PEM_ISSTRINFORMADO && line.PEM_AICMUFDPEM_AliquotaInterna == 0 &&
           returned.PEM_CODMATPEM.isEmpty() && line.PEM_CODFISPEM.startsWith('6') && !customerIsNoTaxpayer();
}

// The table may have its line for the rate or the margin alone.
bool lacksReduction(const Line& line, const Line& returned, const TmanFATURPED& order) {
    return order.campREGITRIPED == "3" && VERIFICAseICMS_COM_REDUCAO_BASE(line.PEM_CSTICMPEM) &&
           !line.PEM_ISICMSINFORMADO && returned.PEM_CODMATPEM.isEmpty() &&
           LOCALIZA_TABELAdeALIQUOTASdoICMS(line.PEM_CLASFISPEM, DMCONTAS.TBCONTACLI.text("ESTADOCLI")) &&
           ESTOQRED.table.number("PERICMCRED") == 0;
}

// Nor with the tax that a company of the Simples owes for its customer. Of the current product.
bool lacksSubstitution(const Line& line, const Line& returned, const TmanFATURPED& order) {
    return order.campREGITRIPED == "1" && VERIFICAseCSOSN_COM_ST(line.PEM_CSOSNPEM) &&
           lacksMargin(line, returned);
}

void checkRates(const Line& line, const Line& returned, const TmanFATURPED& order, ProductCheck& result) {
    const QString product = "\r\nProduto: " + line.PEM_CODMATPEM;
    for (const Contribution& tax : kContributions) {
        if ((line.*tax.situation).isEmpty())
            result.fault = tax.withoutSituation + product;
        else if (line.*tax.kind != "N" && line.*tax.rate == 0)
            result.warning = tax.withoutRate + product + tax.situationLabel + line.*tax.situation +
                             "\r\nATENÇÃO: A FALTA DE ALÍQUOTA NÃO IMPEDE O CADASTRAMENTO DO PEDIDO DE VENDA."
                             "\r\nPORÉM PRECISA SER CORRIGIDO POIS DARÁ ERRO SE ENVIADO AO SEFAZ."
                             "\r\nDEVERÁ SER CORRIGIDO NA INSTALAÇÃO DA EMPRESA OU NO CADASTRO DE PRODUTOS.";
    }
    if (const MisplacedTax misplaced = misplacedTax(line); !misplaced.reason.isEmpty())
        result.fault = misplaced.reason + product;
    if (lacksRateOfDestination(line, returned, order))
        result.warning =
            "NÃO FOI INFORMADA A ALÍQUOTA INTERNA NO DESTINO, PARA VENDA A CONSUMIDOR DE OUTRO ESTADO." +
            product + " - Classificação fiscal: " + line.PEM_CLASFISPEM +
            "\r\nATENÇÃO: A NOTA FISCAL SAIRÁ SEM O ICMS DEVIDO AO ESTADO DO CLIENTE, E SERÁ RECUSADA. INFORME A ALÍQUOTA NA TABELA DE ALÍQUOTAS DO ICMS E GRAVE O PEDIDO NOVAMENTE.";
    if (lacksRateOfSubstitution(line, returned, order))
        result.warning =
            "NÃO FOI INFORMADA A ALÍQUOTA INTERNA NO DESTINO, PARA VENDA COM SUBSTITUIÇÃO TRIBUTÁRIA A OUTRO ESTADO." +
            product + " - Classificação fiscal: " + line.PEM_CLASFISPEM +
            "\r\nATENÇÃO: O ICMS S.T. SAIRÁ MENOR QUE O DEVIDO. INFORME A ALÍQUOTA NA TABELA DE ALÍQUOTAS DO ICMS E GRAVE O PEDIDO NOVAMENTE.";
    if (lacksReduction(line, returned, order))
        result.warning =
            "CST DO ICMS INDICA REDUÇÃO DE BASE DE CÁLCULO. O % DE REDUÇÃO É ZERO NA TABELA DE ALÍQUOTAS DO ICMS." +
            product + " - Classificação fiscal: " + line.PEM_CLASFISPEM +
            "\r\nATENÇÃO: O ICMS SAIRÁ SEM A REDUÇÃO. INFORME O % E GRAVE O PEDIDO NOVAMENTE."
            "\r\nSe não há redução para o estado do cliente, informe no produto um CFOP sem ela.";
    if (lacksSubstitution(line, returned, order))
        result.warning =
            "CST DO ICMS INDICA CÁLCULO DE SUBSTITUIÇÃO TRIBUTÁRIA. NÃO FOI LOCALIZADO O IVA." + product +
            " - Classificação fiscal: " + line.PEM_CLASFISPEM +
            "\r\nATENÇÃO: O ICMS S.T. SAIRÁ MENOR QUE O DEVIDO. INFORME O IVA NA TABELA DE ALÍQUOTAS DO ICMS E GRAVE O PEDIDO NOVAMENTE."
            "\r\nSe não há substituição para o estado do cliente, informe no produto um CFOP sem ela.";
    if (order.campREGITRIPED == "1" && becomesNfe(order) && line.PEM_CSOSNPEM.isEmpty())
        result.fault =
            "CSO DO SIMPLES NACIONAL NÃO FOI INFORMADO. PARA EMPRESA ENQUADRADA NO SIMPLES É OBRIGATÓRIO." +
            product + "\r\nInforme o CSO no CFOP " + line.PEM_CODFISPEM + ", aba \"Parâmetros\".";
    if (!order.INSSUBTPED.isEmpty() && line.PEM_AICMUFDPEM_AliquotaInterna == 0 && withholds(order, line))
        result.fault =
            "ALÍQUOTA INTERNA DO DESTINATÁRIO NÃO FOI INFORMADA. QUANTO TEM CONVÊNIO INTERESTADUAL É OBRIGATÓRIA." +
            product;
}

// Whether the note has fields of the substitution for the line.
bool statesSubstitution(const Line& line, const QString& situation) {
    return QStringList{"10", "30", "60", "70", "201", "202", "203", "500"}.contains(situation) ||
           (line.PEM_ISSTRINFORMADO && QStringList{"90", "900"}.contains(situation));
}

// The CFOP has the origin, and that of the national ones was typed for goods whose rate is that of imports.
bool isSaidToBeNational(const TmanFATURPED& order, const Line& line) {
    return order.purposeNumber() == 1 && line.PEM_CODFISPEM.startsWith('6') &&
           !isImportedOrigin(line.PEM_CSTICM_TAB_A()) &&
           line.PEM_ALIQICMPEM_AliquotaPropria == kInterstateRateOfImports;
}

// At which the company's goods go to the customer's state; 0: to his own, or nobody knows. What goes back has the rate at
// which it came.
double highestRateOf(const TmanFATURPED& order) {
    const bool isSoldElsewhere = order.purposeNumber() == 1 && order.campCODFISPED1.startsWith('6');
    return isSoldElsewhere && LIVROEST.seek({DMCONTAS.TBCONTACLI.text("ESTADOCLI")})
               ? LIVROEST.table.number("ALIQICM")
               : 0;
}

// What was sold within the state comes back with its rate, which goods from another one may not have.
bool isAboveRateOfReturn(const TmanFATURPED& order, const Line& line) {
    return order.purposeNumber() == 4 && destinationOfCfop(line.PEM_CODFISPEM) == "2" &&
           line.PEM_ALIQICMPEM_AliquotaPropria > kHighestInterstateRate;
}

// Who comes from abroad may take his goods over the counter.
bool isSentAbroadAsWithinCountry(const TmanFATURPED& order) {
    const QString place = destinationOfCfop(order.campCODFISPED1);
    return DMCONTAS.TBCONTACLI.text("ESTADOCLI") == "EX" &&
           (place == "2" || (place == "1" && order.INDPRESPED != "1"));
}

// Such an order can be saved, but its note will come back, or tell something else than it should.
QStringList warningsOfRefusals(const TmanFATURPED& order) {
    const QString state = DMARQUIVOS.TBEMPREINS.text("ESTADOINS");
    const bool isInSimples = order.campREGITRIPED == "1";
    const QStringList reliefs = {"20", "30", "40", "41", "50", "51", "70", "90"};
    const double highestRate = highestRateOf(order);
    QStringList withoutCest, withoutBenefit, aboveImportedRate, withoutOrigin, aboveRateOfState,
        aboveRateOfReturn;
    for (const Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const QString situation = isInSimples ? line.PEM_CSOSNPEM : line.PEM_CSTICM_TAB_B();
        const QString product = line.PEM_CODMATPEM + " (" + situation + ')';
        if (statesSubstitution(line, situation) && line.PEM_CODCESTPEM.isEmpty()) withoutCest << product;
        if (isInSimples) continue;
        if (reliefs.contains(situation)) withoutBenefit << product;
        if (!bearsIcms(line)) continue;
        if (isAboveRateOfReturn(order, line))
            aboveRateOfReturn << product;
        else if (isAboveImportedRate(line))
            aboveImportedRate << product;
        else if (isSaidToBeNational(order, line))
            withoutOrigin << product;
        else if (highestRate != 0 && line.PEM_ALIQICMPEM_AliquotaPropria > highestRate)
            aboveRateOfState << product;
    }
    if (order.campFINANFEPED == "A" && !isInSimples) withoutBenefit << "NFe de Ajuste (90)";
    QStringList warnings;
    const auto tell = [&warnings](const QString& text, const QStringList& products) {
        if (!products.isEmpty()) warnings << text + "\r\nProduto (CST): " + products.join(", ");
    };
    tell(
        "A SEFAZ RECUSARÁ A NOTA FISCAL: FALTA O CÓDIGO CEST EM PRODUTO COM SUBSTITUIÇÃO TRIBUTÁRIA.\r\n"
        "Informe-o na Tabela de Classificação Fiscal.\r\n"
        "Se o produto não está sujeito a ela, informe em CFOP do produto o da venda comum, como 5.102.",
        withoutCest);
    tell("A SEFAZ RECUSARÁ A NOTA FISCAL: O ICMS DE PRODUTO IMPORTADO PARA OUTRO ESTADO É DE NO MÁXIMO 4%.",
         aboveImportedRate);
    tell(
        "O ICMS DE 4% PARA OUTRO ESTADO É SÓ DE PRODUTO IMPORTADO, E O CST DIZ QUE ELE É NACIONAL.\r\n"
        "Informe no produto do pedido um CFOP com o CST de importado, ou corrija a alíquota.",
        withoutOrigin);
    tell("A SEFAZ RECUSARÁ A NOTA FISCAL: O ICMS PARA O ESTADO DO CLIENTE É DE NO MÁXIMO " +
             QString::number(highestRate) + "%.",
         aboveRateOfState);
    tell(
        "A SEFAZ RECUSARÁ A NOTA FISCAL: OS PRODUTOS FORAM VENDIDOS DENTRO DO ESTADO, E O ICMS DA VENDA NÃO PODE SER DEVOLVIDO DE OUTRO. INFORME O CLIENTE DA NOTA DEVOLVIDA, COM O ENDEREÇO QUE TINHA, E O CFOP DO PRÓPRIO ESTADO.",
        aboveRateOfReturn);
    if (order.INDPRESPED == "5" && order.purposeNumber() == 1)
        warnings
            << "A SEFAZ RECUSARÁ A NOTA FISCAL: A VENDA FORA DO ESTABELECIMENTO PRECISA REFERENCIAR A NOTA DE REMESSA, E O SISTEMA NÃO A INFORMA.";
    if (order.INDPRESPED == "4")
        warnings
            << "A SEFAZ RECUSARÁ A NOTA FISCAL: A ENTREGA A DOMICÍLIO É SÓ DA NFC-e. ESCOLHA OUTRO INDICADOR DE PRESENÇA DO COMPRADOR.";
    if (isSentAbroadAsWithinCountry(order)) {
        const QString atCounter =
            " SE ELE COMPROU NO BALCÃO, ESCOLHA A OPERAÇÃO PRESENCIAL NO INDICADOR DE PRESENÇA DO COMPRADOR.";
        warnings << "A SEFAZ RECUSARÁ A NOTA FISCAL: O CLIENTE É DO EXTERIOR, E O CFOP " +
                        order.campCODFISPED1 + " É DE OPERAÇÃO DENTRO DO PAÍS." +
                        (destinationOfCfop(order.campCODFISPED1) == "1" ? atCounter : QString());
    }
    if (hasRule(state, StateRule::BenefitCode))
        tell(
            "A SEFAZ DE " + state +
                " RECUSARÁ A NOTA FISCAL: ELA EXIGE O CÓDIGO DO BENEFÍCIO FISCAL (cBenef) PARA ESTE CST DO ICMS, E O SISTEMA NÃO O INFORMA.",
            withoutBenefit);
    return warnings;
}

// Goods that owe IPI have the code of those without. That is the usual one where only imports owe it, and in
// some factories.
QString warningOfForgottenIpi(const TmanFATURPED& order, const std::optional<ReferencedNote>& note) {
    QStringList products;
    for (const Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const auto fittingCode = line.PEM_CSTIPIPEM == "51"   ? cfopForIpiOf
                                 : line.PEM_CSTIPIPEM == "53" ? cfopOfImports
                                                              : nullptr;
        if (!fittingCode || !lineOf(note, line.PEM_CODMATPEM).PEM_CODMATPEM.isEmpty()) continue;
        const QString fitting = fittingCode(line.PEM_CODMATPEM, line.PEM_CODFISPEM);
        if (fitting != line.PEM_CODFISPEM) products << line.PEM_CODMATPEM + " (" + fitting + ')';
    }
    if (order.campREGITRIPED != "3" || products.isEmpty()) return {};
    return "O IPI NÃO SERÁ COBRADO: O CST INDICA QUE NÃO HÁ, MAS O PRODUTO TEM ALÍQUOTA.\r\n"
           "INFORME NO PRODUTO O CFOP: " +
           products.join(", ") + "\r\nSe ele não paga IPI, informe 99 como alíquota no cadastro do produto.";
}

QString valueLine(const QString& label, double value) {
    return "\r\n" + label + ": " + moneyInColumn(value);
}

QString negativeBase(const QString& ofTax) {
    return "BASE DE CÁLCULO " + ofTax + " ESTÁ COM VALOR NEGATIVO. NÃO PODE SER EMITIDO.";
}

}  // namespace

bool bearsIcms(const Line& line) {
    return line.PEM_ISICMSINFORMADO || CST_ICMS_TIPOdaTRIBUTACAO(line.PEM_CSTICMPEM) == "Tributado";
}

bool isAboveImportedRate(const Line& line) {
    return isImportedOrigin(line.PEM_CSTICM_TAB_A()) && destinationOfCfop(line.PEM_CODFISPEM) == "2" &&
           line.PEM_ALIQICMPEM_AliquotaPropria > kInterstateRateOfImports;
}

bool lacksPrice(const Line& line, const Line& returned) {
    const bool wasFree = returned.PEM_VALITEPEM != 0 && returned.PEM_VALDCOMPEM == returned.PEM_VALITEPEM;
    return line.PEM_CUSDIGPEM < 0 || (line.PEM_CUSDIGPEM == 0 && !wasFree);
}

MisplacedTax misplacedTax(const Line& line) {
    const bool isForNfe = znGERAL.KNFEmAMBIENTE != "N";
    const QString icms = znGERAL.isInSimples() ? line.PEM_CSOSNPEM : line.PEM_CSTICM_TAB_B();
    const auto isOneOf = [](const QString& situation, const char* codes) {
        return QString(codes).split(' ').contains(situation);
    };
    const struct {
        const char *name, *lacking;
        bool Line::*isTyped;
        QString situation;
        bool hasPlace;
    } taxes[] = {{"ICMS", "TRIBUTAÇÃO", &Line::PEM_ISICMSINFORMADO, icms,
                  !isForNfe || isOneOf(icms, "00 10 20 51 70 90 900")},
                 {"ICMS S.T.", "SUBSTITUIÇÃO TRIBUTÁRIA", &Line::PEM_ISSTRINFORMADO, icms,
                  !isForNfe || isOneOf(icms, "10 30 60 70 90 201 202 203 500 900")},
                 {"PIS", "TRIBUTAÇÃO", &Line::PEM_ISPISINFORMADO, line.PEM_CSTPISPEM,
                  !hasNoContribution(line.PEM_CSTPISPEM)},
                 {"COFINS", "TRIBUTAÇÃO", &Line::PEM_ISFININFORMADO, line.PEM_CSTFINPEM,
                  !hasNoContribution(line.PEM_CSTFINPEM)},
                 {"IPI", "TRIBUTAÇÃO", &Line::PEM_ISIPIINFORMADO, line.PEM_CSTIPIPEM,
                  !isForNfe || isOneOf(line.PEM_CSTIPIPEM, "00 49 50 99")}};
    for (const auto& [name, lacking, isTyped, situation, hasPlace] : taxes)
        if (line.*isTyped && !hasPlace)
            return {isTyped,
                    QString("FOI INFORMADO VALOR DO %1 PARA UM CST SEM %2. NÃO PODE.\r\nCST do %1: %3")
                        .arg(name, lacking, situation)};
    return {};
}

QString faultOfCounterpart(const QString& deposit) {
    return LIVROFIS.table.text("DEPCPARFIS") != deposit
               ? ""
               : "DEPÓSITO INFORMADO IGUAL AO DEPÓSITO DE CONTRA-PARTIDA INFORMADO NO CÓDIGO FISCAL. NÃO PODE TRANSFERIR PARA O MESMO DEPÓSITO.";
}

QString faultOfCounterpart(const Line& line) {
    const QString fault =
        znGERAL.IS_I_ESTOQUE && line.PEM_ISMOVESTPEM ? faultOfCounterpart(line.PEM_CODTDEPEM) : QString();
    return fault.isEmpty() ? fault : fault + "\r\nProduto: " + line.PEM_CODMATPEM;
}

bool areReleasedForBilling(const TKTBPEMSERePRO& lines) {
    return std::ranges::all_of(liveLines(lines), [](const Line& line) {
        return !ESTOQMAT.seek({line.PEM_CODMATPEM}) || MAT_VERIFICAseLIBERADOparaFATURAMENTO(sdaCOM_CODIGO);
    });
}

QString faultOfPurchaseOrder(const Line& product, const QString& ofDocument) {
    const bool hasItem = product.PEM_ITEMPCOPEM != 0,
               hasNumber = !product.PEM_NUMPCOPEM.isEmpty() || (hasItem && !ofDocument.isEmpty());
    if (hasNumber == hasItem) return {};
    return hasItem
               ? "INFORMADO O No. DO ÍTEM SEM O RESPECTIVO NÚMERO DO PEDIDO DE COMPRA DO CLIENTE."
               : "NÃO FOI INFORMADO O No. DO ÍTEM PARA O RESPECTIVO NÚMERO DO PEDIDO DE COMPRA DO CLIENTE.";
}

ProductCheck checkProducts(TmanFATURPED& order) {
    ProductCheck result;
    QStringList unknown, cfops;
    QList<QVariantList> products;
    for (const Line& line : liveLines(std::as_const(order.KTBPEDPRODUTOS)))
        products << QVariantList{line.PEM_CODMATPEM};
    ESTOQMAT.readAhead(products);
    renewRatesOfReturn(order);
    const auto& note = result.returned = returnedNote(order);
    for (Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        if (!ESTOQMAT.seek({line.PEM_CODMATPEM})) {
            unknown << line.PEM_CODMATPEM;
            continue;
        }
        complete(line, order);
        if (note) takeTaxesOfReturnedNote(order, *note, line);
        cfops << line.PEM_CODFISPEM;
        const Line returned = lineOf(note, line.PEM_CODMATPEM);
        checkTaxes(line, returned, order, result.fault);
        checkDescription(line, returned, result.fault);
        checkOperation(line, order, result.fault);
        checkRates(line, returned, order, result);
    }
    QStringList warnings{result.warning, warningOfForgottenIpi(order, note)};
    if (becomesNfe(order)) warnings << warningsOfRefusals(order);
    if (note) warnings << warningOfReturnedNote(order, *note);
    result.warning = ARRAYtoSTRING(warnings, "\r\n\r\n");
    if (!unknown.isEmpty())
        result.fault = "PRODUTO(S) INEXISTENTE(S) NO CADASTRO DE PRODUTOS: " + unknown.join(", ");
    else if (!cfops.isEmpty() && !order.campCODFISPED1.isEmpty() && !cfops.contains(order.campCODFISPED1))
        result.fault =
            "CFOP PRINCIPAL É DIFERENTE DE TODOS OS CFOPS INFORMADOS NOS PRODUTOS. NÃO PODE.\r\nCFOP principal: " +
            order.campCODFISPED1;
    return result;
}

QString checkBasesOfProducts(const TmanFATURPED& order) {
    QString fault;
    for (const Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const QString product = "\r\nProduto: " + line.PEM_CODMATPEM;
        if (line.PEM_INCICMPEM < 0)
            fault = "BASE DE CÁLCULO DO ICMS DO PRODUTO ESTÁ COM VALOR NEGATIVO." +
                    valueLine("Base de cálculo do ICMS", line.PEM_INCICMPEM) + product;
        else if (line.PEM_INCSTRPEM < 0)
            fault = "BASE DE CÁLCULO DO ICMS ST DO PRODUTO ESTÁ COM VALOR NEGATIVO." +
                    valueLine("Base de cálculo do ICMS ST", line.PEM_INCSTRPEM) +
                    valueLine("Valor do ICMS ST", line.PEM_VALSTRPEM) + product;
        else if (line.PEM_VALDCOMPEM > line.PEM_VALITEPEM)  // untaxed goods have no base
            fault = "DESCONTO COMERCIAL MAIOR QUE O VALOR DO PRODUTO. NÃO PODE." +
                    valueLine("Valor do produto", line.PEM_VALITEPEM) + product;
    }
    return fault;
}

QString warningOfOtherUnits(const TKTBPEMSERePRO& products) {
    QString changed;
    for (const Line& line : liveLines(products)) {
        const QString& former = line.PEM_CODUNIPEM;
        const QString unit = ESTOQMAT.seek({line.PEM_CODMATPEM}) ? ESTOQMAT.table.text("CODUNIMAT") : former;
        // Where the list still has that price, the unit only got another name.
        if (!former.isEmpty() && unit != former &&
            listPriceOf(line, {}, {}, Quotations::OrTheLast) != line.PEM_CUSUNIPEM)
            changed += "\r\nProduto " + line.PEM_CODMATPEM + ": " + former + ", agora " + unit;
    }
    if (changed.isEmpty()) return {};
    return "A UNIDADE MUDOU NO CADASTRO DE PRODUTOS, MAS A QUANTIDADE E O PREÇO CONTINUAM OS DE ANTES. CONFIRA-OS." +
           changed;
}

static QStringList productsAboveListedPrice(const StoredOrder& order) {
    QStringList dearer;
    for (const Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const double listed = cents(line.PEM_STRPERPEM_IVAdoST * line.PEM_QTDITEPEM),
                     charged = line.PEM_VALITEPEM + line.PEM_VALIPIPEM + line.PEM_TOTALdeACESSORIAS();
        if (line.PEM_TIPSTRCPEM == "V" && listed < cents(charged)) dearer << line.PEM_CODMATPEM;
    }
    return dearer;
}

QString warningOfListedPrices(const TmanFATURPED& order) {
    const QStringList dearer = productsAboveListedPrice(order);
    const bool wasTold = order.asLoaded && productsAboveListedPrice(*order.asLoaded) == dearer;
    return dearer.isEmpty() || wasTold || order.campTIPONFPED == "E" || order.purposeNumber() == 4
               ? QString()
               : "O PREÇO PASSA DO QUE O ESTADO FIXOU PARA O CONSUMIDOR: " + dearer.join(", ") +
                     "\r\nPor esse valor a substituição tributária sai menor, ou não sai. Onde vale então a margem, digite no item a base e o valor do ICMS S.T.";
}

QString warningOfForgottenTaxes(TmanFATURPED& order) {
    if (order.purposeNumber() != 1) return {};  // what comes back has those of its sale
    const auto isForgotten = [](bool& wasLost, bool isDue, bool isTyped) {
        return isDue && std::exchange(wasLost, false) && !isTyped;
    };
    QStringList icms, others;
    for (Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const bool isOwn = isForgotten(line.hasLostTypedIcms, bearsIcms(line), line.PEM_ISICMSINFORMADO),
                   isWithheld = isForgotten(line.hasLostTypedSubstitution, withholds(order, line),
                                            line.PEM_ISSTRINFORMADO);
        if (isOwn || isWithheld) icms << line.PEM_CODMATPEM;
        const bool isIpi = isForgotten(line.hasLostTypedIpi, owesIpi(line.PEM_CODFISPEM),
                                       line.PEM_ISIPIINFORMADO),
                   isContribution =
                       isForgotten(line.hasLostTypedContributions, !hasNoContribution(line.PEM_CSTPISPEM),
                                   line.PEM_ISPISINFORMADO || line.PEM_ISFININFORMADO);
        if (isIpi || isContribution) others << line.PEM_CODMATPEM;
    }
    QStringList remarks;
    if (!icms.isEmpty())
        remarks
            << "O ICMS DIGITADO ERA DE OUTRO CLIENTE, ESTADO OU CFOP, E FOI CALCULADO DE NOVO: " +
                   icms.join(", ") +
                   "\r\nSe vale também para este, como o da pauta do gado ou o de outra margem, digite-o outra vez no item.";
    if (!others.isEmpty())
        remarks << "O PIS, A COFINS OU O IPI DIGITADO ERA DE OUTRO CFOP, E FOI CALCULADO DE NOVO: " +
                       others.join(", ") + "\r\nSe vale também para este, digite-o outra vez no item.";
    return remarks.join("\r\n");
}

// What is withheld of a contract is by its registers, and they make a note for each case. Of the work beside
// it, it is as somebody has typed.
static bool areContractsTaxedApart(const StoredOrder& order) {
    QSet<bool> withheld;
    for (const Line& line : liveLines(order.KTBPEDSERVICOS))
        if (const QString service = serviceOfItem(line.PEM_CODMATPEM);
            !service.isEmpty() && service != line.PEM_CODMATPEM)
            withheld << line.PEM_ISCODBASISS;
    return withheld.size() > 1;
}

QString checkTotals(const TmanFATURPED& order) {
    if (order.campTIPONFPED == "S" && order.campEMITENFPED != "M" && order.campVALLIQPED < 0)
        return "PEDIDO COM VALOR LÍQUIDO NEGATIVO. VERIFIQUE AS RETENÇÕES. NÃO PODE SER EMITIDO." +
               valueLine("Valor Total do pedido", order.campVALCONTPED) +
               valueLine("Valor Líquido do pedido", order.campVALLIQPED);
    if (order.campINCICMPED < 0)
        return negativeBase("DO ICMS") + valueLine("Base de cálculo do ICMS", order.campINCICMPED) +
               valueLine("Outras de ICMS(informado)", order.campOUTICMPED);
    if (order.campINCSTRPED < 0)
        return negativeBase("DO ICMS ST") + valueLine("Base de cálculo do ICMS ST", order.campINCSTRPED) +
               valueLine("Valor do ICMS ST", order.campVALSTRPED);
    // Who types his notes on the city's own site takes material off their base there.
    const bool hasDeductions = znGERAL.KNFEsAMBIENTE == "N" && !areContractsTaxedApart(order);
    if (!hasDeductions && order.campTIPOSERPED != "L" && order.INCISSPED != 0 &&
        order.INCISSPED != order.campVALSERPED)
        return "O I.S.S. É RETIDO EM ALGUNS DOS SERVIÇOS E EM OUTROS NÃO. A NOTA TEM UMA SÓ MARCA PARA TODOS, E A PREFEITURA COBRARIA DO CLIENTE MAIS DO QUE ELE RETEVE." +
               valueLine("Valor dos serviços com retenção", order.INCISSPED) +
               valueLine("Valor de todos os serviços", order.campVALSERPED) +
               "\r\nMarque a retenção em todos os serviços ou em nenhum, ou faça dois pedidos." +
               (order.isOfContract()
                    ? "\r\nO contrato faturado novamente, em lugar deste pedido, terá uma nota para cada caso."
                    : "");
    const std::tuple<QString, double, double> withholdings[] = {
        {"do PIS", order.VALBASPISP, order.VRETPISPED},
        {"do COFINS", order.VALBASFINP, order.VRETFINPED},
        {"da CSSL", order.VALBASCSOP, order.VRETCSOPED}};
    for (const auto& [ofTax, base, value] : withholdings)
        if (base < 0)
            return negativeBase(ofTax.toUpper() + " RETENÇÃO") +
                   valueLine("Base de cálculo " + ofTax + " Retenção", base) +
                   valueLine("Valor da Retenção " + ofTax, value);
    return {};
}
