#include "framework/codes/dates.h"
#include "framework/codes/registration_numbers.h"
#include "framework/text/contact_data.h"
#include "framework/text/conversions.h"
#include "framework/text/states.h"
#include "parties/places/municipalities.h"
#include "parties/places/postal_codes.h"
#include "startup/companies/settings/qualification_fields.h"

namespace {

using namespace TzncnpjieTRATA;

struct AccountantTab : SettingsTab {
    LineEdit& TXTNOMECONTAD = text("NOMECONTAD", 35);
    LineEdit& TXTCPFCONTEMP = text("CPFCONTEMP", 11);
    QualificationFields quality = qualification("CMBQUALIFCONT", "TXT999QUALIFCONT", "QUALIFCONT");
    LineEdit& TXTCRCCONTAD = text("CRCCONTAD", 35);
    MaskedEdit& TXTCRCNUMSEQ = masked("CRCNUMSEQ", "!cc/9999/999999;1; ");
    LineEdit& TXTCNPJESCRIT = text("CNPJESCRIT", 14);
    LineEdit& TXTENDEREECT = text("ENDEREECT", 40);
    LineEdit& TXTBAIRROECT = text("BAIRROECT", 20);
    LineEdit& TXTCIDADEECT = text("CIDADEECT", 25);
    LineEdit& TXTESTADOECT = text("ESTADOECT", 2);
    MaskedEdit& TXTCEPECT = masked("CEPECT", "!99999-999;1; ");
    LineEdit& TXTTELEFOECT = text("TELEFOECT", 20);
    LineEdit& TXTFAXECT = text("FAXECT", 20);

    explicit AccountantTab(SettingsForm& owner) : SettingsTab(owner) {
        Panel page = form.body().tab("Contador");
        Panel person = page.group("Identificação do Contador");
        person.row("Nome do Contador", TXTNOMECONTAD, "CPF do contador", TXTCPFCONTEMP);
        person.row("Qualificação do Contador", quality.list);
        person.row("999 - Pode ser renomeado", quality.ownWords);
        person.row("", yesNo(flg05RESPECDCONT, "CHKRESPECDCONT",
                             "Contador - Responsável pela assinatura do ECD Contábil ?"));
        Panel crc = page.group("C.R.C. do contador");
        crc.row("Número do C.R.C.", TXTCRCCONTAD);
        crc.row("Número Sequencial (ECD)", TXTCRCNUMSEQ, "Data Validade", date("CRCDATVALI"));
        Panel office = page.group("Escritório Contábil");
        office.row("Nome do Escritório Contábil", text("NOMEESCRIT", 40), "CNPJ do Escritório",
                   TXTCNPJESCRIT);
        office.row("Cep", TXTCEPECT);
        office.row("Logradouro", TXTENDEREECT, "Número", text("NUMENDEECT", 20));
        office.row("Complemento", text("COMPENDECT", 20), "Bairro", TXTBAIRROECT);
        office.row("Município", TXTCIDADEECT, "Estado", TXTESTADOECT);
        office.row("Telefone", TXTTELEFOECT, "Fax", TXTFAXECT);
        TXTESTADOECT.setReadOnly(true);
        setMandatory(TXTNOMECONTAD);
        addChecksOfTyping();
    }

    void addChecksOfTyping() {
        completeAddress(TXTCEPECT, {&TXTENDEREECT, &TXTBAIRROECT, &TXTCIDADEECT, &TXTESTADOECT});
        for (LineEdit* field : {&TXTCPFCONTEMP, &TXTCNPJESCRIT}) checkCnpjOrCpf(*field);
    }

    // Older records have the sequence without its leading zeros.
    void show() override {
        quality.show();
        const QString stored = DMARQUIVOS.TBEMPREINS.text("CRCNUMSEQ");
        const QString sequence = stored.mid(8, 6).trimmed();
        if (!stored.isEmpty() && sequence.size() < 6)
            TXTCRCNUMSEQ.setText(stored.left(8) + TznOBRVCL::INTtoSTR_ZEROS(sequence.toInt(), 6));
    }
    void store(Table& record) override { quality.store(record); }

    Fault check() override {
        if (Fault fault = checkSequence()) return fault;
        if (TXTNOMECONTAD.text().trimmed().isEmpty())
            return {TXTNOMECONTAD, "NOME DO CONTADOR RESPONSÁVEL NÃO FOI INFORMADO."};
        if (!VALIDA_CRC_GERAL(TXTCRCCONTAD.text(), tpinfOPCIONAL)) return {TXTCRCCONTAD, KMENS_GERAL};
        for (LineEdit* field : {&TXTCNPJESCRIT, &TXTCPFCONTEMP})
            if (!CGC_VALIDA(field->text(), tpinfOPCIONAL, msgSEM_MENSAGEM)) return {*field, KMENS_GERAL};
        if (!CONSISTENCIAePADRONIZACAO_TELEFONE(TXTTELEFOECT.text(), tpinfOPCIONAL, tiptelTELEFONE))
            return {TXTTELEFOECT, KMENS_GERAL};
        if (!CONSISTENCIAePADRONIZACAO_TELEFONE(TXTFAXECT.text(), tpinfOPCIONAL, tiptelFAX))
            return {TXTFAXECT, KMENS_GERAL};
        if (!VALIDA_CEP(typedIn(TXTCEPECT), TXTESTADOECT.text(), tpinfOPCIONAL))
            return {TXTCEPECT, KMENS_GERAL};
        if (!VALIDA_MUNICIPIO_ESTADO(TXTCIDADEECT.text(), TXTESTADOECT.text(), msgSEM_MENSAGEM,
                                     tpinfOPCIONAL))
            return {TXTCIDADEECT, KMENS_GERAL};
        if (quality.isHeading())
            return {quality.list, "ESCOLHA UMA DAS QUALIFICAÇÕES DO CONTADOR DA TABELA APRESENTADA."};
        return {};
    }

    // "SP/2026/000123"
    Fault checkSequence() const {
        const QString text = typedIn(TXTCRCNUMSEQ).isEmpty() ? QString() : TXTCRCNUMSEQ.text();
        if (text.isEmpty()) return {};
        const QString state = text.left(2), year = text.mid(3, 4), sequence = text.mid(8, 6).trimmed();
        if (!stateOf(state)) {
            return {TXTCRCNUMSEQ,
                    "ESTADO DO NÚMERO SEQUENCIAL DO C.R.C NÃO É UMA SIGLA DE ESTADO VÁLIDA: " + state};
        }
        if (!TznDATAS::STRING_TO_BOOLEAN(dtCONSISTE_ANO, year, tpinfOBRIGATORIO))
            return {TXTCRCNUMSEQ, "ANO DO NÚMERO SEQUENCIAL DO C.R.C NÃO É UMA DATA VÁLIDA: " + year};
        if (sequence.size() != 6) {
            return {TXTCRCNUMSEQ,
                    "SEQUENCIAL DO NÚMERO DO C.R.C DEVE CONTER 6 DÍGITOS - Informado: " + sequence};
        }
        if (sequence == "000000") {
            return {
                TXTCRCNUMSEQ,
                "SEQUENCIAL DO NÚMERO DO C.R.C DEVE ESTAR NO INTERVALO ENTRE 000001 a 999999 - Informado: " +
                    sequence};
        }
        return {};
    }
};

}  // namespace

void addAccountantTab(SettingsForm& form, SettingsTabs& tabs) {
    tabs.push_back(std::make_unique<AccountantTab>(form));
}
