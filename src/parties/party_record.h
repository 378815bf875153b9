// What the records of customers and suppliers have in common: code, name, principal address, extra addresses,
// texts, and the fiscal history that follows them.
//
//   struct TmanCONTAFOR : PartyRecord {
//       TmanCONTAFOR() : PartyRecord(CONTAFOR, "RAZÃO SOCIAL DO FORNECEDOR NÃO FOI INFORMADA.") {}
//       QString& campHOMEPGFOR = text("HOMEPGFOR");
//       ...
//   };
//   TmanCONTAFOR supplier;
//   supplier.PREPVAR(fmALTERACAO);
//   supplier.END_BAIRRO = "CENTRO";
//   supplier.omanCONTAEND.TEXTO(textoFORNECEDOR)[0] = "Entrega às terças";
//
// Classes that override PREPVAR, check or writeRelated call those of this class first.
#pragma once

#include "framework/registers/register_record.h"
#include "parties/extra_addresses.h"

class PartyRecord : public RegisterRecord {
  public:
    PartyRecord(const Register& parties, const char* nameMissing);
    void PREPVAR(TfmINCALT mode) override;
    bool isCustomer() const { return &table() == &DMCONTAS.TBCONTACLI; }

    QString &CODIGO, &RAZSOC;
    // The principal address, in the order of its checks.
    QString &END_BAIRRO, &END_ENDERECO, &END_NUMERO, &END_CELULAR, &END_CGCCPF, &END_INSCR,
        &END_EMAILdoCONTATO, &END_CIDADE, &END_ESTADO, &END_CEP;
    QString &END_COMPLEMENTO, &END_TELEFONE, &END_FAX, &END_NOMEdoCONTATO;

    TmanCONTAEND omanCONTAEND;  // extra addresses and texts

    bool KISALTTODDOC = false;            // also carries what has changed into documents issued already
    bool KISMUNICIPIOOBRIGATORIO = true;  // false for records from files, which may have none of ours

  protected:
    bool check(TfmINCALT mode) override;
    bool writeRelated(TfmINCALT mode) override;

  private:
    // "BAIRRO" is the column BAIRROCLI or BAIRROFOR.
    QString& column(const char* name, const FieldRules& rules = {});
};
