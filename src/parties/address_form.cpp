#include "parties/address_form.h"

#include "parties/municipalities.h"

void AddressForm::completeAddress(QLineEdit& cep, const AddressFields& fields) {
    if (isDisplay()) return;
    lookUp(cep, PESQUISA_CEPnaINTERNET);
    whenLeft(cep, [&cep, fields] { return VALIDA_PESQUISA_CEP(cep.text(), fields); });
    QLineEdit &city = *fields.city, &state = *fields.state;
    lookUp(city, [&] { ESCOLHE_MUNICIPIO(city, state); });
    whenLeft(city, [&] { return TES_QUALESTADO(city, state, cep.text()); });
}
