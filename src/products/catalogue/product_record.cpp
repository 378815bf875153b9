#include "products/catalogue/product_record.h"

#include <algorithm>

#include "framework/state/rights.h"
#include "framework/tables/opening.h"
#include "framework/text/check_digits.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"

void TmanESTOQMAT::PREPVAR(TfmINCALT mode) {
    RegisterRecord::PREPVAR(mode);
    DESCRMAT1 = withoutTrailingBlanks(m_description.left(KTAMANHOdaDESCRICAO));
    DESCRMAT2 = m_description.mid(KTAMANHOdaDESCRICAO);
    KTBMATPRECOS = isNew(mode) ? PriceRows() : ESTOQMPR_LEITEM(campCODIGOMAT);
    if (isNew(mode)) {
        campCODBARMAT.clear();
        campSITUATIMAT = "A";  // the next used machine is like the last one, which was sold
        campSTRPERMAT = campSTRVALMAT = 0;
        m_purchaseRequest = "N";
    }
    CODBARMATANT = campCODBARMAT;
    PVENREAMATANT = campPVENREAMAT;
    UNIVALMATANT = campUNIVALMAT;
    PVENMOEMATANT = campPVENMOEMAT;
    DESMAXMATANT = campDESMAXMAT;
}

// Checks

bool TmanESTOQMAT::MAT_VALIDA_CODIGO_BARRAS(const QString& barCode) const {
    if (TznOBRVCL::ISSTRSPACE(barCode) || barCode.trimmed() == CODBARMATANT) return true;
    if (!OBR_CONSISTE_CODIGOdeBARRAS(barCode)) return false;
    const auto other = table().newCursor();
    other->setFilter("CODIGOMAT <> " + Cursor::quoted(campCODIGOMAT));
    if (!other->locate({"CODBARMAT"}, {barCode})) return true;
    KMENS_GERAL =
        "CÓDIGO DE BARRAS INFORMADO PARA O PRODUTO JÁ EXISTE NO CADASTRO DE PRODUTOS.\r\n"
        "Produto que já tem o codigo informado: " +
        other->text("CODIGOMAT");
    return false;
}

QString TmanESTOQMAT::faultOfOwnPrice(double inReais, double inCurrency) const {
    if ((inReais == 0 && inCurrency == 0) || std::ranges::none_of(KTBMATPRECOS, &TKTBMATPRECOS::exists))
        return {};
    return "NÃO PODE INFORMAR PREÇO DE VENDA POIS O PRODUTO JÁ TEM VALORES NA TABELA DE PREÇOS.";
}

bool TmanESTOQMAT::check(TfmINCALT) {
    if (!checkStock() || !checkBilling() || !checkTaxes() || !checkRightToPrices()) return false;
    tellOfPricesForFormerUnit();
    return true;
}

bool TmanESTOQMAT::checkStock() {
    if (campPONTOPED != 0 && campPONTOPED < campESTMINMAT)
        return refuse(campPONTOPED, "PONTO DE PEDIDO NÃO PODE SER MENOR QUE ESTOQUE MÍNIMO.");
    if (campESTMAXMAT != 0 && campESTMAXMAT < campESTMINMAT)
        return refuse(campESTMAXMAT, "ESTOQUE MÁXIMO NÃO PODE SER MENOR QUE ESTOQUE MÍNIMO.");
    return true;
}

bool TmanESTOQMAT::checkBilling() {
    const auto passes = [this](const double& field, const QString& fault) {
        return fault.isEmpty() || refuse(field, fault);
    };
    return passes(campPVENMOEMAT, faultOfPrices(campPVENREAMAT, campPVENMOEMAT)) &&
           passes(campPVENREAMAT, faultOfOwnPrice(campPVENREAMAT, campPVENMOEMAT)) &&
           passes(campPESOLIQMAT, faultOfWeights(campPESOBRUMAT, campPESOLIQMAT));
}

bool TmanESTOQMAT::checkTaxes() {
    if (!checkField(campCLASFISMAT)) return false;
    if (!CODIGOdoCEST_VALIDACAO(campCODCESTMAT)) return refuse(campCODCESTMAT);
    if (campPREDIPIMAT < 0 || campPREDIPIMAT > 100)
        return refuse(campPREDIPIMAT, "PERCENTUAL DE REDUÇÃO DO IPI NÃO PODE SER SUPERIOR A 100%.");
    return checkSubstitution() && (MAT_VALIDA_CODIGOdoFCI(campNUMFCIMAT) || refuse(campNUMFCIMAT));
}

// The margin is kept by classification and state. Older products have their own, which taxes nothing and
// which no form can correct: it must not stand in the way of a new price.
bool TmanESTOQMAT::checkSubstitution() {
    if (!hasChanged(campSTRPERMAT) && !hasChanged(campSTRVALMAT)) return true;
    if (campSTRPERMAT != 0 && campSTRVALMAT != 0)
        return refuse(
            campCLASFISMAT,
            "IVA DA SUBSTITUIÇÃO TRIBUTÁRIA PODERÁ SER INFORMADO EM % OU EM VALOR. OS DOIS NÃO PODE.");
    return campSTRVALMAT == 0 || campPVENREAMAT == 0 || campSTRVALMAT > campPVENREAMAT ||
           refuse(
               campCLASFISMAT,
               "VALOR DO IVA DA SUBSTITUIÇÃO TRIBUTÁRIA SE INFORMADO DEVERÁ SER MAIOR QUE O PREÇO DE VENDA EM REAIS DO PRODUTO.");
}

bool TmanESTOQMAT::checkRightToPrices() {
    const auto may = [this](const double& field, const char* refusal) {
        return USUACESSO(kRightToPrices, usumsgSEM_MENSAGEM) || refuse(field, refusal);
    };
    if (campDESMAXMAT != DESMAXMATANT)
        return may(campDESMAXMAT,
                   "ALTERADO O % MÁXIMO DE DESCONTO PARA VENDA POR USUÁRIO SEM PERFIL PARA ISSO.");
    if (campPVENMOEMAT != PVENMOEMATANT)
        return may(campPVENMOEMAT,
                   "ALTERADO O PREÇO DE VENDA EM MOEDA DO PRODUTO POR USUÁRIO SEM PERFIL PARA ISSO.");
    if (campPVENREAMAT != PVENREAMATANT)
        return may(campPVENREAMAT,
                   "ALTERADO O PREÇO DE VENDA EM REAIS DO PRODUTO POR USUÁRIO SEM PERFIL PARA ISSO.");
    const bool hasPrice = campPVENREAMAT != 0 || campPVENMOEMAT != 0 ||
                          std::ranges::any_of(KTBMATPRECOS, &TKTBMATPRECOS::exists);
    if (hasPrice && isForAnotherUnit())
        return may(campPVENREAMAT,
                   "ALTERADA A UNIDADE DO PREÇO DE VENDA DO PRODUTO POR USUÁRIO SEM PERFIL PARA ISSO.");
    const auto hasNewPrice = [](const TKTBMATPRECOS& row) {
        return row.PRE_FLAGALT == fmALTERACAO &&
               row.loadedPrices != std::pair(row.PRE_PREVENMPR, row.PRE_PREMOEMPR);
    };
    if (std::ranges::any_of(KTBMATPRECOS, hasNewPrice))
        return may(campPVENREAMAT,
                   "ALTERADO O PREÇO DO PRODUTO NA TABELA DE PREÇOS POR USUÁRIO SEM PERFIL PARA ISSO.");
    return true;
}

bool TmanESTOQMAT::isForAnotherUnit() const {
    const auto pieces = [](const QString& unit) { return ESTOQMAT_TRUNIVALMAT(unidCODIGOtoUNIDADE, unit); };
    return pieces(campUNIVALMAT) != pieces(UNIVALMATANT);
}

// Nobody knows whether the unit or the price was wrong: what stands elsewhere stays as it is.
void TmanESTOQMAT::tellOfPricesForFormerUnit() const {
    if (!isForAnotherUnit()) return;
    QStringList others;
    for (const TKTBMATPRECOS& row : KTBMATPRECOS)
        if (row.PRE_FLAGALT == fmSEMALTERACAO && row.price() != 0) others << "Tabela: " + row.PRE_CODPREMPR;
    if (const OpenTables opened(DMCONTAS.TBCONTATPR); opened) {
        const auto ofCustomer = DMCONTAS.TBCONTATPR.newCursor();
        ofCustomer->setFilter("CODMATTPR = " + Cursor::quoted(campCODIGOMAT));
        for (bool found = ofCustomer->first(); found; found = ofCustomer->next())
            if (ofCustomer->number("PREVENTPR") != 0) others << "Cliente: " + ofCustomer->text("CODCLITPR");
    }
    if (others.isEmpty()) return;
    APRESENTA_KMENS(
        "A UNIDADE DO PREÇO FOI ALTERADA. ESTES PREÇOS NÃO FORAM CONVERTIDOS, E VALEM AGORA POR " +
        ESTOQMAT_TRUNIVALMAT(unidCODIGOtoTEXTO, campUNIVALMAT).toString().toUpper() + ". CONFIRA-OS.\r\n" +
        others.join("\r\n"));
}

// Writing

bool TmanESTOQMAT::write(TfmINCALT mode) {
    m_description = withoutTrailingBlanks(DESCRMAT1.leftJustified(KTAMANHOdaDESCRICAO, ' ', true) +
                                          DESCRMAT2.left(KTAMANHOdaDESCRICAO));
    keepTogether({&campUNIVALMAT, &campPVENREAMAT, &campPVENMOEMAT});
    return RegisterRecord::write(mode);
}

bool TmanESTOQMAT::writeRelated(TfmINCALT) {
    if (hasComeBack())
        for (TKTBMATPRECOS& row : KTBMATPRECOS)
            if (row.exists()) row.PRE_FLAGALT = fmALTERACAO;
    return ESTOQMPR_GRAVAITEM(campCODIGOMAT, KTBMATPRECOS);
}
