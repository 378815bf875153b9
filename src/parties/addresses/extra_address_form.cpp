// The form of an extra address, to change it and to show it.
#include "framework/codes/registration_numbers.h"
#include "framework/state/trace.h"
#include "framework/ui/messages.h"
#include "parties/addresses/address_form.h"
#include "parties/addresses/address_record.h"
#include "parties/addresses/extra_addresses.h"
#include "parties/places/municipalities.h"

namespace {

// Of whoever gets the goods there.
FieldRules numberOfDelivery() {
    return {.mandatory = "CNPJ/CPF NÃO FOI INFORMADO. OBRIGATÓRIO PARA O ENDEREÇO DE ENTREGA.",
            .valid = [](const QString& number) {
                using namespace TzncnpjieTRATA;
                if (!CGC_VALIDA(number, tpinfOBRIGATORIO, msgSEM_MENSAGEM)) return false;
                const auto kind = CGC_QUAL_CONTEUDO(number);
                return kind == cnpjcpfCNPJ || kind == cnpjcpfCPF ||
                       MENS_DBSEEK(
                           "PARA O ENDEREÇO DE ENTREGA É OBRIGATÓRIO A INFORMAÇÃO DE UM CNPJ OU CPF VÁLIDO.",
                           msgSEM_MENSAGEM);
            }};
}

// Works on an address of the party in memory, not on the table.
struct ExtraAddress : AddressRecord {
    ExtraAddress(TKTBENDERECO& address, int place) : AddressRecord(CONTAEND), target(address), which(place) {
        if (isThere())
            for (const auto& [field, member] : members) *field = target.*member;
    }
    bool isThere() const { return target.END_TIPOEND != "N" && target.END_FLAGALT != fmEXCLUSAO; }

    TKTBENDERECO& target;
    const int which;

    QString& DESCREND = text("DESCREND");
    QString& BAIRROEND = text("BAIRROEND", {.mandatory = "BAIRRO DO ENDEREÇO NÃO FOI INFORMADO."});
    QString& ENDEREEND = text("ENDEREEND", {.mandatory = "LOGRADOURO DO ENDEREÇO NÃO FOI INFORMADO."});
    QString& NUMENDEND =
        text("NUMENDEND", {.mandatory = "NÚMERO DO IMÓVEL NÃO FOI INFORMADO. SE NÃO TIVER INFORME \"S/N\""});
    QString& COMPENDEND = text("COMPENDEND");
    QString& TELEFOEND = telephone("TELEFOEND");
    QString& FAXEND = telephone("FAXEND");
    QString& CELULAREND = telephone("CELULAREND");
    QString& NOMECONEND = text("NOMECONEND");
    QString& EMAILEND = email("EMAILEND");
    QString& ESTADOEND = text("ESTADOEND");
    QString& CEPEND = cep("CEPEND", ESTADOEND);
    QString& CIDADEEND = city("CIDADEEND", ESTADOEND, tpinfOBRIGATORIO);
    QString& CGCEND = cnpjOrCpf("CGCEND", which == endENTREGA ? numberOfDelivery() : FieldRules());
    QString& INSCREND = stateRegistration("INSCREND", ESTADOEND);

    using Address = TKTBENDERECO;
    const std::pair<QString*, QString Address::*> members[15] = {{&DESCREND, &Address::END_DESCREND},
                                                                 {&BAIRROEND, &Address::END_BAIRRO},
                                                                 {&ENDEREEND, &Address::END_ENDERECO},
                                                                 {&NUMENDEND, &Address::END_NUMERO},
                                                                 {&COMPENDEND, &Address::END_COMPLEMENTO},
                                                                 {&TELEFOEND, &Address::END_TELEFONE},
                                                                 {&FAXEND, &Address::END_FAX},
                                                                 {&CELULAREND, &Address::END_CELULAR},
                                                                 {&NOMECONEND, &Address::END_NOMEdoCONTATO},
                                                                 {&EMAILEND, &Address::END_EMAILdoCONTATO},
                                                                 {&ESTADOEND, &Address::END_ESTADO},
                                                                 {&CEPEND, &Address::END_CEP},
                                                                 {&CIDADEEND, &Address::END_CIDADE},
                                                                 {&CGCEND, &Address::END_CGCCPF},
                                                                 {&INSCREND, &Address::END_INSCR}};

  protected:
    bool write(TfmINCALT) override {
        for (const auto& [field, member] : members) target.*member = *field;
        target.END_FLAGALT = target.END_TIPOEND == "N" ? fmINCLUSAO : fmALTERACAO;
        target.END_TIPOEND = TRTIPOEND(trgerNUMERICOtoCODIGO, {}, which).toString();
        return true;
    }
};

class TFRMCONTAENDINCALT : public AddressForm {
  public:
    TFRMCONTAENDINCALT(ExtraAddress& address, int which, TfmINCALT mode)
        : AddressForm(address, mode), m_address(address) {
        setWindowTitle(TRTIPOEND(trgerNUMERICOtoTEXTO, {}, which).toString().trimmed());
        MaskedEdit& cep = masked(address.CEPEND, "99999-999;1; ");
        LineEdit &district = field(address.BAIRROEND), &city = field(address.CIDADEEND),
                 &state = field(address.ESTADOEND), &street = field(address.ENDEREEND);
        Panel page = body();
        page.row("Descrição do Endereço", field(address.DESCREND));
        page.row("Cep", cep, "Bairro", district);
        page.row("Município", city, "Estado", state);
        page.row("Logradouro", street);
        page.row("Número", field(address.NUMENDEND), "Complemento", field(address.COMPENDEND));
        page.row("Telefone", field(address.TELEFOEND), "Fax", field(address.FAXEND));
        page.row("Celular", field(address.CELULAREND));
        page.row("Nome do Contato", field(address.NOMECONEND));
        page.row("E-Mail do Contato", field(address.EMAILEND));
        page.row("CNPJ/C.P.F.", field(address.CGCEND), "Inscrição Estadual", field(address.INSCREND));
        completeAddress(cep, {&street, &district, &city, &state});
        if (isDisplay()) return;
        state.setEnabled(false);  // the municipality tells it
        BTNEXCLUI.setToolTip(" Exclue o endereço selecionado ");
        actions(BTNEXCLUI);
        connect(&BTNEXCLUI, &QPushButton::clicked, this, [this] { remove(); });
    }

  private:
    void remove() {
        if (!m_address.isThere()) {
            APRESENTA_KMENS("ENDEREÇO SOLICITADO PARA EXCLUSÃO AINDA NÃO FOI CADASTRADO.");
        } else if (SIM_NAO("Confirma Eliminação dos Dados do Endereço ? ", "Confirme")) {
            m_address.target.END_FLAGALT = fmEXCLUSAO;
            done(Accepted);
        }
    }

    ExtraAddress& m_address;
    CONTROL(Button, BTNEXCLUI, "&Exclui", "edit-delete");
};

void openForm(TKTBENDERECO& address, int which, TfmINCALT mode) {
    const OpenTables tables(CONTAEND.table, {&CONTAMUN.table, &LIVROEST.table});
    if (!tables) return;
    ExtraAddress record(address, which);
    TFRMCONTAENDINCALT(record, which, mode).exec();
}

}  // namespace

void CONTAEND_INCALT(TmanCONTAEND& addresses, int which) {
    REGISTRA("CONTAEND_INCALT");
    openForm(addresses.KTBENDERECO(which), which, fmALTERACAO);
}

void CONTAEND_CLIFORMOSTRA(Table& party, int which) {
    REGISTRA("CONTAEND_CLIFORMOSTRA");
    const OpenTables opened(CONTAEND.table);
    if (!opened) return;
    TmanCONTAEND addresses(party);
    addresses.LEITURAdosENDERECOS();
    TKTBENDERECO& address = addresses.KTBENDERECO(which);
    const Position position(CONTAEND.table);
    if (address.END_TIPOEND == "N" || !CONTAEND.seek({addresses.CODIGO(), address.END_TIPOEND}))
        APRESENTA_KMENS("ENDEREÇO SOLICITADO AINDA NÃO FOI CADASTRADO.");
    else
        openForm(address, which, fmSEMALTERACAO);
}
