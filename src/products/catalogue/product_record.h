// A product while it is included or altered, with its prices in the price tables.
#pragma once

#include "finance/code_registers.h"
#include "framework/registers/register_record.h"
#include "products/catalogue/prices.h"
#include "products/catalogue/product_codes.h"
#include "products/catalogue/products.h"
#include "products/fiscal/ncm.h"

class TmanESTOQMAT : public RegisterRecord {
  public:
    TmanESTOQMAT() : RegisterRecord(ESTOQMAT) {}

    void PREPVAR(TfmINCALT mode) override;
    // Writes without checking: check-ups make a product that movements or items name and that is missing.
    [[nodiscard]] bool ESTOQMAT_ATUALIZA_MANUT() { return write(fmALTERACAO); }

    // Whether the bar code is well formed and no other product's; the reason in KMENS_GERAL.
    bool MAT_VALIDA_CODIGO_BARRAS(const QString& barCode) const;
    // A product in a price table has no price of its own. Empty when these prices may stand.
    QString faultOfOwnPrice(double inReais, double inCurrency) const;

    // General
    QString& campCODIGOMAT = text("CODIGOMAT");
    QString& campGRUPOMAT = code("GRUPOMAT", ESTOQGRU);
    QString& campCODBARMAT = text(
        "CODBARMAT", {.valid = [this](const QString& typed) { return MAT_VALIDA_CODIGO_BARRAS(typed); }});
    QString& campNOMEMAT = text("NOMEMAT", {.mandatory = "NOME DO PRODUTO NÃO FOI INFORMADO."});
    QString& campCODUNIMAT = code("CODUNIMAT", ESTOQUNI, tpinfOBRIGATORIO);
    QString& campCODTMAMAT = code("CODTMAMAT", ESTOQTMA, tpinfOBRIGATORIO);
    QString DESCRMAT1, DESCRMAT2;
    QString& campSITUATIMAT = text("SITUATIMAT", {.whenNew = "A"});
    QString& campIMAGEMMAT = text("IMAGEMMAT");

    // Stock
    double& campESTMINMAT = number("ESTMINMAT");
    double& campESTMAXMAT = number("ESTMAXMAT");
    double& campPONTOPED = number("PONTOPED");
    double& campLOTECOMP = number("LOTECOMP");
    double& campCUSTABMAT = number("CUSTABMAT");
    double& campFATCORMAT = number("FATCORMAT");
    QString& campCODTCCMAT = code("CODTCCMAT", CONTATCC, tpinfDEPENDE);
    QString& campCODPRJMAT = code("CODPRJMAT", CONTAPRJ, tpinfDEPENDE);

    // Billing
    QString& campOBSPADMAT = text("OBSPADMAT");
    QString& campUNIVALMAT = text(flg04UNIVALMAT, {.whenNew = "U"});
    QString& campBLOQFATMAT = text(flg12BLOQFATMAT, {.whenNew = "N"});
    double& campPVENREAMAT = number("PRECOVEN");
    double& campPVENMOEMAT = number("PREVENMOE");
    double& campDESMAXMAT = number("DESMAXMAT");
    double& campPESOBRUMAT = number("PESOBRUMAT");
    double& campPESOLIQMAT = number("PESOLIQMAT");
    PriceRows KTBMATPRECOS;

    // Taxes
    QString& campCLASFISMAT = code("CLASFISMAT", ESTOQCLF, tpinfOBRIGATORIO, {.isCheckedLater = true});
    QString& campCODCESTMAT = text("CODCESTMAT");
    double& campALIQIPIMAT = number("ALIQIPIMAT");
    double& campPREDIPIMAT = number("PERREDIPI");
    double& campALIPISVMAT = number("ALIPISVMAT");
    double& campALIFINVMAT = number("ALIFINVMAT");
    double& campSTRPERMAT = number("STRPERMAT");
    double& campSTRVALMAT = number("STRVALMAT");
    QString& campNUMFCIMAT = text("NUMFCIMAT");
    QString& campORIGFCIMAT = text(flg16ORIGFCIMAT, {.whenNew = "E"});
    double& campPERCFCIMAT = number("MATVALOR1");

    // Accounting
    QString& campCONTAMAT = text("CONTAMAT");
    QString& campCTBMATDEB = text("CTBMATDEB");
    bool& ISECONFCTB = yesNo(flg05ECONFCTB);
    bool& ISSCONFCTB = yesNo(flg06SCONFCTB);

  protected:
    bool check(TfmINCALT mode) override;
    bool write(TfmINCALT mode) override;
    bool writeRelated(TfmINCALT mode) override;

  private:
    bool checkStock();
    bool checkBilling();
    bool checkTaxes();
    bool checkSubstitution();
    bool checkRightToPrices();
    bool isForAnotherUnit() const;
    void tellOfPricesForFormerUnit() const;

    QString& m_description = text("DESCRMAT");
    QString& m_purchaseRequest = text("SITSOLCMAT");
    // The stock module tells where goods come from. A copy, such as another size of a shoe, comes from there, too.
    QString& m_icmsSituation = text("SITTRI1MAT");

    // As they were loaded
    QString CODBARMATANT;
    double PVENREAMATANT = 0, PVENMOEMATANT = 0, DESMAXMATANT = 0;
    QString UNIVALMATANT;
};
