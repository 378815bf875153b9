#include "parties/party_record.h"

#include "framework/codes/registration_numbers.h"
#include "framework/net/mail_settings.h"
#include "framework/text/contact_data.h"
#include "parties/fiscal_history.h"
#include "parties/municipalities.h"
#include "parties/postal_codes.h"

QString& PartyRecord::column(const char* name, const FieldRules& rules) {
    return text(QByteArray(name).append(isCustomer() ? "CLI" : "FOR").constData(), rules);
}

PartyRecord::PartyRecord(const Register& parties, const char* nameMissing)
    : RegisterRecord(parties),
      CODIGO(column("CODIGO")),
      RAZSOC(column("RAZSOC", {.mandatory = nameMissing})),
      END_BAIRRO(column("BAIRRO", {.mandatory = "BAIRRO DO ENDEREÇO PRINCIPAL NÃO FOI INFORMADO."})),
      END_ENDERECO(column("ENDERE", {.mandatory = "LOGRADOURO DO ENDEREÇO PRINCIPAL NÃO FOI INFORMADO."})),
      END_NUMERO(column(
          "NUMEND", {.mandatory = "NÚMERO DO IMÓVEL DO ENDEREÇO PRINCIPAL NÃO FOI INFORMADO. SE NÃO TIVER "
                                  "INFORME \"S/N\""})),
      END_CELULAR(column("CELULAR", {.valid =
                                         [](const QString& text) {
                                             return CONSISTENCIAePADRONIZACAO_TELEFONE(text, tpinfOPCIONAL,
                                                                                       tiptelCELULAR);
                                         }})),
      END_CGCCPF(
          column("CGC", {.mandatory = "CNPJ/CPF NÃO FOI INFORMADO. OBRIGATÓRIO. PODERÁ SER \"ISENTO\".",
                         .valid =
                             [](const QString& text) {
                                 return TzncnpjieTRATA::CGC_VALIDA(text, tpinfOBRIGATORIO, msgSEM_MENSAGEM);
                             }})),
      END_INSCR(column(
          "INSCR", {.mandatory = "INSCRIÇÃO ESTADUAL NÃO FOI INFORMADA. OBRIGATÓRIA. PODERÁ SER \"ISENTO\".",
                    .valid =
                        [this](const QString& text) {
                            return TzncnpjieTRATA::IE_VALIDA(text, END_ESTADO, tpinfOBRIGATORIO,
                                                             msgSEM_MENSAGEM);
                        }})),
      END_EMAILdoCONTATO(column(
          "EMAIL", {.valid = [](const QString& text) { return VALIDA_CAMPOdeEMAIL(text, tpinfOPCIONAL); }})),
      END_CIDADE(column("CIDADE")),
      END_ESTADO(column("ESTADO")),
      END_CEP(column("CEP")),
      END_COMPLEMENTO(column("COMPEND")),
      END_TELEFONE(column("TELEFO")),
      END_FAX(column("FAX")),
      END_NOMEdoCONTATO(column("NOMECON")),
      omanCONTAEND(table()) {}

void PartyRecord::PREPVAR(TfmINCALT mode) {
    RegisterRecord::PREPVAR(mode);
    omanCONTAEND.LEITURAdosENDERECOS(mode);
    KISALTTODDOC = false;
}

bool PartyRecord::check(TfmINCALT) {
    if (KISMUNICIPIOOBRIGATORIO &&
        !VALIDA_MUNICIPIO_ESTADO(END_CIDADE, END_ESTADO, msgSEM_MENSAGEM, tpinfOBRIGATORIO))
        return refuse(END_CIDADE);
    if (!VALIDA_CEP(END_CEP, END_ESTADO, isCustomer() ? tpinfOBRIGATORIO : tpinfOPCIONAL))
        return refuse(END_CEP);
    END_CEP = TRATAMENTOdeCEP(cepTRCEP8toCEP9, END_CEP, END_ESTADO);
    return true;
}

bool PartyRecord::writeRelated(TfmINCALT mode) {
    if (mode == fmALTERACAO && KISALTTODDOC) {
        QMap<QString, QString> changes;
        const std::pair<const char*, QString*> columns[] = {
            {"RAZSOCAFI", &RAZSOC},           {"ENDEREAFI", &END_ENDERECO}, {"NUMENDAFI", &END_NUMERO},
            {"COMPENDAFI", &END_COMPLEMENTO}, {"BAIRROAFI", &END_BAIRRO},   {"CIDADEAFI", &END_CIDADE},
            {"ESTADOAFI", &END_ESTADO},       {"CEPAFI", &END_CEP},         {"CGCCPFAFI", &END_CGCCPF},
            {"INSCRAFI", &END_INSCR}};
        for (const auto& [column, value] : columns)
            if (hasChanged(*value)) changes[column] = *value;
        if (!ALTERA_TODOS_OS_REGISTROS(isCustomer() ? "C" : "F", CODIGO, changes)) return false;
    }
    return omanCONTAEND.GRAVACAOdosENDERECOS();
}
