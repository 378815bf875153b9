// Postal codes (CEP): whether they belong to a state, and the address that a web service knows for them.
#pragma once

#include <QString>
#include <optional>

#include "framework/state/options.h"

class QLineEdit;

// "99999-999" or eight digits; abroad ("EX") "99999-999" itself. Never shows anything: the reason is in
// KMENS_GERAL.
bool VALIDA_CEP(const QString& cep, const QString& state, TtpinfOBRIG mandatory);

struct PostalAddress {
    QString street = {}, district = {}, city = {}, state = {};
    QString ibgeCode = {};  // of the municipality
    QString result = {};    // "1": found; others are the service's own, such as "-1" not found, "-3" too late
    QString notice = {};    // what it says to that
};
// Asks the service while the windows stay painted. Nothing when it can't be reached in a few seconds.
std::optional<PostalAddress> PESQUISA_CEP(const QString& cep);

// The fields of a form that a postal code fills, as far as they are empty. Null ones are not there.
struct AddressFields {
    QLineEdit *street = nullptr, *district = nullptr, *city = nullptr, *state = nullptr;
};
// What leaving a postal-code field does: checks the code against the state, then, when no field is filled yet
// and the installation allows it, looks the address up. False: the code is wrong, which was shown. A service
// that knows nothing, or is down, is told to the user and changes no field.
bool VALIDA_PESQUISA_CEP(const QString& cep, const AddressFields& fields, TmsgOPCAO option = msgCOM_MENSAGEM);

// What leaving a municipality field does: the municipality tells the state. False, after a message, when it
// is in no state; the state is emptied with it.
bool TES_QUALESTADO(const QString& city, QLineEdit& state);

// F8 in a postal-code field: the page on which the postal service finds codes.
void PESQUISA_CEPnaINTERNET();
