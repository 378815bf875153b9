// A party's own code of a product while it is included or altered. One party may have several codes for a
// product, but none twice.
#pragma once

#include "framework/registers/register_record.h"
#include "products/catalogue/product_codes.h"
#include "products/catalogue/products.h"
#include "products/catalogue/related_codes.h"

class TmanESTOQCRE : public RegisterRecord {
  public:
    TmanESTOQCRE() : RegisterRecord(ESTOQCRE) {}
    QString& campCODMATCRE =
        code("CODMATCRE", ESTOQMAT, tpinfDEPENDE,
             {.mandatory = "CÓDIGO DO PRODUTO DA EMPRESA (NOSSO CÓDIGO) NÃO FOI INFORMADO."});
    QString& campTIPCODCRE = text("TIPCODCRE", {.whenNew = "C"});
    QString& campCLIFORCRE =
        text("CLIFORCRE", {.mandatory = "CÓDIGO DO CLIENTE/FORNECEDOR NÃO FOI INFORMADO."});
    QString& campCODMATREL =
        text("CODMATREL",
             {.mandatory = "CÓDIGO DO PRODUTO RELACIONADO (DO CLIENTE OU DO FORNECEDOR) NÃO FOI INFORMADO."});
    QString& campCODUNICRE = code("CODUNICRE", ESTOQUNI, tpinfDEPENDE);
    QString& campCODRELACRE = text("CODRELACRE");
    double& campFATCORCRE = number("FATCORCRE");

    // Only checks, and asks before a party gets one more code for a product.
    bool CONSISTE_RELACIONAMENTO(TfmINCALT mode);

  protected:
    bool check(TfmINCALT) override;
    bool write(TfmINCALT) override;

  private:
    [[nodiscard]] bool seekSameCode() const;
};
