#include "parties/party_record.h"

#include "finance/commitments/monthly_totals.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/state.h"
#include "framework/text/contact_data.h"
#include "parties/fiscal_history.h"
#include "parties/places/municipalities.h"
#include "parties/places/postal_codes.h"

// Rules of fields

bool PartyRecord::isSuframaValid(const QString& registration) {
    return TzncnpjieTRATA::SUFRAMA_VALIDA(registration, tpinfOPCIONAL, msgSEM_MENSAGEM);
}
bool PartyRecord::isCcmValid(const QString& registration) const {
    return TzncnpjieTRATA::CCM_VALIDA(registration, END_CIDADE, tpinfOPCIONAL, msgSEM_MENSAGEM);
}
bool PartyRecord::isCrcValid(const QString& registration) {
    return VALIDA_CRC_GERAL(registration, tpinfOPCIONAL);
}

void PartyRecord::PREPVAR(TfmINCALT mode) {
    AddressRecord::PREPVAR(mode);
    omanCONTAEND.LEITURAdosENDERECOS(mode);
    KISALTTODDOC = false;
}

// Nobody sees blanks in front of a code, nor finds it by them. Older codes keep theirs.
bool PartyRecord::checkFirst(TfmINCALT mode) {
    if (isNew(mode)) CODIGO = CODIGO.trimmed();
    for (QString* number : {&END_CGCCPF, &END_INSCR})
        if (hasChanged(*number) && TzncnpjieTRATA::IE_QUAL_CONTEUDO(*number) == inscrestISENTO)
            *number = number->toUpper();
    return AddressRecord::checkFirst(mode);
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

bool PartyRecord::checkDocumentIsNew() {
    const bool isWanted = isCustomer() ? znGERAL.KISVALICNPJCLI : znGERAL.KISVALICNPJFOR;
    if (!isWanted || !hasChanged(END_CGCCPF) || TzncnpjieTRATA::CGC_SEM_EDICAO(END_CGCCPF).isEmpty())
        return true;
    const auto other = table().newCursor();
    other->setFilter(nameOf("CODIGO") + " <> " + Table::quoted(CODIGO));
    if (!other->locate({nameOf("CGC")}, {END_CGCCPF})) return true;
    return refuse(END_CGCCPF, "CNPJ/CPF JÁ CADASTRADO PARA OUTRO " + who() + ".\r\nCÓDIGO DO " + who() +
                                  ": " + other->text(nameOf("CODIGO")));
}

bool PartyRecord::write(TfmINCALT mode) {
    return omanCONTAEND.mayChangeShared(CODIGO) && AddressRecord::write(mode);
}

bool PartyRecord::writeRelated(TfmINCALT mode) {
    if (mode == fmALTERACAO && hasChanged(END_CGCCPF) &&
        !moveTotalsToDocument(CODIGO, isCustomer() ? "C" : "F"))
        return false;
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
    if (hasComeBack()) omanCONTAEND.startAnew();
    return omanCONTAEND.GRAVACAOdosENDERECOS();
}
