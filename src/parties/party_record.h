// What the records of customers and suppliers have in common: who they are and where, their documents and
// defaults, extra addresses, texts, and the fiscal history that follows them. Their columns have the same
// names but for the last letters, CLI or FOR; the fields are called without them.
//
//   struct TmanCONTAFOR : PartyRecord {
//       TmanCONTAFOR() : PartyRecord(CONTAFOR) {}
//       QString& campCODVINCFOR = text("CODVINCFOR");
//       ...
//   };
//   TmanCONTAFOR supplier;
//   supplier.PREPVAR(fmALTERACAO);
//   supplier.END_BAIRRO = "CENTRO";
//   supplier.omanCONTAEND.TEXTO(textoFORNECEDOR)[0] = "Entrega às terças";
//
// Classes that override PREPVAR, check or writeRelated call those of this class first.
#pragma once

#include "finance/code_registers.h"
#include "framework/codes/registration_numbers.h"
#include "parties/addresses/address_record.h"
#include "parties/addresses/extra_addresses.h"
#include "parties/areas.h"

class PartyRecord : public AddressRecord {
  public:
    explicit PartyRecord(const Register& parties) : AddressRecord(parties), omanCONTAEND(table()) {}
    void PREPVAR(TfmINCALT mode) override;
    bool isCustomer() const { return &table() == &DMCONTAS.TBCONTACLI; }

    TmanCONTAEND omanCONTAEND;  // extra addresses and texts

    QString& CODIGO = column("CODIGO");
    QString& RAZSOC = column("RAZSOC", {.mandatory = nameMissing()});
    // The principal address, in the order of its checks.
    QString& END_BAIRRO = column("BAIRRO", {.mandatory = "BAIRRO DO ENDEREÇO PRINCIPAL NÃO FOI INFORMADO."});
    QString& END_ENDERECO =
        column("ENDERE", {.mandatory = "LOGRADOURO DO ENDEREÇO PRINCIPAL NÃO FOI INFORMADO."});
    QString& END_NUMERO = column(
        "NUMEND",
        {.mandatory =
             "NÚMERO DO IMÓVEL DO ENDEREÇO PRINCIPAL NÃO FOI INFORMADO. SE NÃO TIVER INFORME \"S/N\""});
    QString& END_ESTADO = column("ESTADO");
    QString& END_CELULAR = telephone(nameOf("CELULAR"), tiptelCELULAR);
    QString& END_CGCCPF = cnpjOrCpf(nameOf("CGC"), {.isNeeded = true});
    QString& END_INSCR = stateRegistration(nameOf("INSCR"), END_ESTADO, tpinfOBRIGATORIO);
    QString& END_EMAILdoCONTATO = email(nameOf("EMAIL"));
    QString& END_CIDADE = column("CIDADE");
    QString& END_CEP = column("CEP");
    QString& END_COMPLEMENTO = column("COMPEND");
    QString& END_TELEFONE = column("TELEFO");
    QString& END_FAX = column("FAX");
    QString& END_NOMEdoCONTATO = column("NOMECON");

    QString& NOMEFAN = column("NOMEFAN");
    QString& SITUATI = column("SITUATI", {.whenNew = "A"});
    QString& HOMEPG = column("HOMEPG");
    QString& OBS = column("OBS");
    QString& RG = column("RG");
    QString& DOCEXTE = column("DOCEXTE");  // the legal document of one abroad
    // Each of the two checks these in its own order, those with codes of other registers too.
    QString& INSCSUF =
        text(isCustomer() ? "INSCSUFRA" : "INSCSUFFOR", {.valid = isSuframaValid, .isCheckedLater = true});
    QString& CCM = column(
        "CCM", {.valid = [this](const QString& text) { return isCcmValid(text); }, .isCheckedLater = true});
    QString& CRC = column("CRC", {.valid = isCrcValid, .isCheckedLater = true});
    QString& CODARE = codeIn("CODARE", CONTAARE);  // area
    QString& CODPRJ = codeIn("CODPRJ", CONTAPRJ);  // project
    QString& CODTCC = codeIn("CODTCC", CONTATCC);  // apportionment
    QString& CODTCO = codeIn("CODCOM", CONTATCO);  // bank entry
    QString& ATIECON = column("ATIECON", {.shown = TzncnpjieTRATA::CNAE_EDITA});
    QString& CONTACTB = text("CONTACTB");  // ledger account
    QString& CENCUS = column("CENCUS");    // cost centre

    bool KISALTTODDOC = false;            // also carries what has changed into documents issued already
    bool KISMUNICIPIOOBRIGATORIO = true;  // false for records from files, which may have none of ours

  protected:
    bool checkFirst(TfmINCALT mode) override;
    bool check(TfmINCALT mode) override;
    // That no other party has this CNPJ or CPF, where the company wants that.
    bool checkDocumentIsNew();
    bool write(TfmINCALT mode) override;
    bool writeRelated(TfmINCALT mode) override;

  private:
    // "BAIRRO" is the column BAIRROCLI or BAIRROFOR.
    QString nameOf(const char* column) const { return QString(column) + (isCustomer() ? "CLI" : "FOR"); }
    QString& column(const char* name, const FieldRules& rules = {}) { return text(nameOf(name), rules); }
    QString& codeIn(const char* name, const Register& codes) {
        return code(nameOf(name), codes, tpinfDEPENDE);
    }
    QString who() const { return isCustomer() ? "CLIENTE" : "FORNECEDOR"; }
    QString nameMissing() const { return "RAZÃO SOCIAL DO " + who() + " NÃO FOI INFORMADA."; }

    static bool isSuframaValid(const QString& registration);
    static bool isCrcValid(const QString& registration);
    bool isCcmValid(const QString& registration) const;
};
