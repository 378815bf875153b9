#include "parties/addresses/address_record.h"

#include "framework/codes/registration_numbers.h"
#include "framework/net/mail_settings.h"
#include "parties/places/municipalities.h"
#include "parties/places/postal_codes.h"

QString& AddressRecord::cep(const FieldPlace& column, const QString& state) {
    return text(column,
                {.valid = [&state](const QString& code) { return VALIDA_CEP(code, state, tpinfOPCIONAL); }});
}

QString& AddressRecord::city(const FieldPlace& column, const QString& state, TtpinfOBRIG needed) {
    return text(column, {.valid =
                             [&state, needed](const QString& name) {
                                 return VALIDA_MUNICIPIO_ESTADO(name, state, msgSEM_MENSAGEM, needed);
                             },
                         .isNeeded = needed == tpinfOBRIGATORIO});
}

QString& AddressRecord::telephone(const FieldPlace& column, TtiptelDONUMMERO kind) {
    return text(column, {.valid = [kind](const QString& number) {
                    return CONSISTENCIAePADRONIZACAO_TELEFONE(number, tpinfOPCIONAL, kind);
                }});
}

QString& AddressRecord::email(const FieldPlace& column, FieldRules rules) {
    rules.valid = [](const QString& address) { return VALIDA_CAMPOdeEMAIL(address, tpinfOPCIONAL); };
    return text(column, rules);
}

QString& AddressRecord::cnpjOrCpf(const FieldPlace& column, const FieldRules& rules) {
    FieldRules all = rules;
    if (!all.valid)
        all.valid = [needed = rules.isNeeded ? tpinfOBRIGATORIO : tpinfOPCIONAL](const QString& number) {
            return TzncnpjieTRATA::CGC_VALIDA(number, needed, msgSEM_MENSAGEM);
        };
    all.shown = [](const QString& number) { return TzncnpjieTRATA::CGC_EDITA(number).trimmed(); };
    all.isWithoutMarks = true;
    return text(column, all);
}

QString& AddressRecord::stateRegistration(const FieldPlace& column, const QString& state,
                                          TtpinfOBRIG needed) {
    return text(column, {.valid =
                             [&state, needed](const QString& number) {
                                 return TzncnpjieTRATA::IE_VALIDA(number, state, needed, msgSEM_MENSAGEM);
                             },
                         .shown =
                             [&state](const QString& number) {
                                 return TzncnpjieTRATA::IE_EDITA(number, state, deftamTAMANHO_VARIAVEL);
                             },
                         .isNeeded = needed == tpinfOBRIGATORIO});
}
