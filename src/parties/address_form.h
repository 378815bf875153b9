// Forms of registers whose records have an address.
//
//   class TFRMCONTAADMINCALT : public AddressForm {
//     public:
//       TFRMCONTAADMINCALT(TmanCONTAADM& administrator, TfmINCALT mode) : AddressForm(administrator, mode) {
//           MaskedEdit& cep = masked(administrator.campCEPADM, "99999-999;1; ");
//           ...
//           completeAddress(cep, {&street, &district, &city, &state});
#pragma once

#include "framework/registers/register_form.h"
#include "parties/postal_codes.h"

class AddressForm : public RegisterForm {
  protected:
    using RegisterForm::RegisterForm;

    // The postal code is checked and fills an empty address, the municipality tells its state, and F8 finds
    // all three. City and state are needed.
    void completeAddress(QLineEdit& cep, const AddressFields& fields);
};
