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
#include "parties/places/municipalities.h"
#include "parties/places/postal_codes.h"

// Also for forms of plain values: FormWithAddress<ValueForm>.
template <class Base>
class FormWithAddress : public Base {
  protected:
    using Base::Base;

    // The postal code is checked and fills an empty address, the municipality tells its state, and F8 finds
    // all three. City and state are needed.
    void completeAddress(QLineEdit& cep, const AddressFields& fields) {
        if (this->isDisplay()) return;
        this->lookUp(cep, PESQUISA_CEPnaINTERNET);
        this->whenLeft(cep, [&cep, fields] { return VALIDA_PESQUISA_CEP(cep.text(), fields); });
        QLineEdit &city = *fields.city, &state = *fields.state;
        this->lookUp(city, [&] { ESCOLHE_MUNICIPIO(city, state); });
        this->whenLeft(city, [&] { return TES_QUALESTADO(city, state, cep.text()); });
    }
};

class AddressForm : public FormWithAddress<RegisterForm> {
  protected:
    using FormWithAddress::FormWithAddress;
};
