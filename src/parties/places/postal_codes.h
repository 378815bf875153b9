// Postal codes (CEP): whether they belong to a state, and the address that a web service knows for them.
#pragma once

#include <QString>

#include "framework/state/options.h"

class QLineEdit;

// "99999-999" or eight digits; abroad ("EX") "99999-999" itself. Never shows anything: the reason is in
// KMENS_GERAL.
bool VALIDA_CEP(const QString& cep, const QString& state, TtpinfOBRIG mandatory);

// Whether the installation allows look-ups, and knows a web service for them.
bool TEM_PESQUISAdeCEP();

// What the web service knows of a postal code.
struct PostalAddress {
    // "1": found. Others are the service's own, such as "-1" not found, "-3" too late; empty: no answer.
    QString result = {};
    QString notice = {};  // for the user, when nothing was found
    QString street = {}, district = {}, city = {}, state = {};
    QString ibgeCode = {};  // of the municipality
    bool isFound() const { return result == "1"; }
};
// Asks the service while the windows stay painted, and gives up after a few seconds. With messages, the user
// sees the progress, may stop it, and is told when nothing was found.
PostalAddress PESQUISA_CEP(const QString& cep, TmsgOPCAO option);

// The fields of a form that a postal code fills, as far as they are empty. Null ones are not there.
struct AddressFields {
    QLineEdit *street = nullptr, *district = nullptr, *city = nullptr, *state = nullptr;
};
// What leaving a postal-code field does: checks the code against the state, then, when no field is filled yet, or
// another code has filled them, and the installation allows it, looks the address up. What was typed stays. False:
// the code is wrong in itself, which was shown; one of another state is only warned of. A service that knows nothing,
// or is down, is told to the user and changes no field.
bool VALIDA_PESQUISA_CEP(const QString& cep, const AddressFields& fields, TmsgOPCAO option = msgCOM_MENSAGEM);

// The name as the table has it: people write "sao paulo" for "SÃO PAULO". Empty when there is none like it. The state
// tells "GOIANA" from "GOIANÁ".
QString knownMunicipality(const QString& city, const QString& state = {});

// What leaving a municipality field does: the municipality gets its name as the table has it, and tells the
// state. Among namesakes the postal code decides, then the state that is there, then the user. False, after a
// message, when there is none of that name; the state is emptied with the field.
bool TES_QUALESTADO(QLineEdit& city, QLineEdit& state, const QString& cep = {});

// F8 in a postal-code field: the page on which the postal service finds codes.
void PESQUISA_CEPnaINTERNET();
