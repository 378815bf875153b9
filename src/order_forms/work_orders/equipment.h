// The units that the company has sold or services, by serial number: where they stand, and their warranties.
#pragma once

#include "parties/addresses/address_record.h"

extern const Register FATUREQU;

// The columns about its work orders are kept by these.
struct TmanFATUREQU : AddressRecord {
    TmanFATUREQU();
    void PREPVAR(TfmINCALT mode) override;

    // From the current customer, what is still blank of the place of installation, or came from the former one.
    void takePlaceOfCustomer(const QString& former = {});
    // From the current maintenance contract: supplier, invoices and periods. What it doesn't tell stays, unless it
    // came from the former one. A stored one may have got its next contract: only what came from the former
    // gives way, to what the next one tells.
    void takeWarrantyOfContract(const QString& formerContract = {}, bool isStored = false);
    // Includes it as it is: what comes from a file need not be complete. False: as MANUT_KMENS.
    [[nodiscard]] bool FATUREQU_ATUALIZA_MANUT() { return write(fmINCLUSAO); }

    QString &NUMSEREQU, &CODCONEQU, &CODCLIEQU, &CODMATEQU;
    QString& ENDEREEQU = text("ENDEREEQU", {.mandatory = "ENDEREÇO DE INSTALAÇÃO NÃO FOI INFORMADO."});
    QString& TELEFOEQU =
        text("TELEFONEQU", {.mandatory = "TELEFONE DO LOCAL DE INSTALAÇÃO NÃO FOI INFORMADO."});
    QString& ESTADOEQU = text("ESTADOEQU");
    QString& CEPEQU = cep("CEPEQU", ESTADOEQU);
    QString& CIDADEEQU = city("CIDADEEQU", ESTADOEQU, tpinfOBRIGATORIO);
    QString& OBSERVEQU = text("OBSERVEQU");

    QString& CODFOREQU;
    QString& FORGRTEQU = text("FORGRTEQU", {.whenNew = "O"});
    int& PRZEMPEQU = integer("PRZEMPEQU", {.mandatory = "PRAZO DE GARANTIA DA EMPRESA NÃO FOI INFORMADO."});
    int& PRZFOREQU = integer("PRZFOREQU");
    int& PRZPRVEQU = integer("PRZPRVEQU");
    int& NUMNFVEQU = integer("NUMNFVEQU");
    int& NUMNFCEQU = integer("NUMNFCEQU");
    QDate& DTCOMPEQU = date("DTCOMPEQU");
    int& NUMNFEEQU = integer("NUMNFEEQU");
    QDate& DTEMISEQU = date("DTEMISEQU");
    int& PRZEXTEQU = integer("PRZEXTEQU");

  protected:
    bool checkFirst(TfmINCALT mode) override;
    bool check(TfmINCALT mode) override;
};

// Why an equipment can't name this contract; empty when it can.
QString objectionToContractOfEquipment(const QString& contract);
