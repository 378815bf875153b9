// Records with an address and what else one needs to reach somebody. Each field comes with its checks, which
// the forms ask too.
//
//   struct TmanCONTAADM : AddressRecord {
//       TmanCONTAADM() : AddressRecord(CONTAADM) {}
//       ...
//       QString& campESTADOADM = text("ESTADOADM");
//       QString& campCEPADM = cep("CEPADM", campESTADOADM);
//       QString& campCIDADEADM = city("CIDADEADM", campESTADOADM, tpinfOBRIGATORIO);
//   };
#pragma once

#include "framework/registers/register_record.h"
#include "framework/text/contact_data.h"

class AddressRecord : public RegisterRecord {
  protected:
    using RegisterRecord::RegisterRecord;

    QString& cep(const FieldPlace& column, const QString& state);
    QString& city(const FieldPlace& column, const QString& state, TtpinfOBRIG needed);
    QString& telephone(const FieldPlace& column, TtiptelDONUMMERO kind = tiptelTELEFONE);
    QString& email(const FieldPlace& column, FieldRules rules = {});
    QString& cnpjOrCpf(const FieldPlace& column, const FieldRules& rules = {});
    QString& stateRegistration(const FieldPlace& column, const QString& state,
                               TtpinfOBRIG needed = tpinfOPCIONAL);
};
